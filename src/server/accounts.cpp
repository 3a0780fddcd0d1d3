#include "server/accounts.h"

#include <sodium.h>

#include <algorithm>

#include "messages/encoding.h"
#include "messages/refusals.h"

namespace qor::server {
namespace {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

// Argon2 takes 32 MB and about 50 ms for each password.
constexpr unsigned long long HASH_ROUNDS = 2;
constexpr size_t HASH_MEMORY = 32 << 20;
constexpr size_t LONGEST_PASSWORD = 1024;

constexpr size_t MAX_KNOWN_LOGINS = 100000;  // when there are more, all are forgotten

constexpr milliseconds CALL_TIMEOUT = 60s;      // the game gives up a request after this time
constexpr milliseconds TICKET_LIFE = 24h * 30;  // long enough to report a battle after weeks offline

// The game uses these names before login, for the computer, and for its own chat messages.
constexpr std::string_view RESERVED_NAMES[] = {"player", "player2", "system"};

std::string hashPassword(const std::string& password) {
    char hash[crypto_pwhash_STRBYTES];
    if (crypto_pwhash_str(hash, password.data(), password.size(), HASH_ROUNDS, HASH_MEMORY) != 0)
        throw std::bad_alloc();
    return hash;
}

// The database stores only this hash, so that nobody can log in with stolen data.
std::string hashTicket(const std::string& ticket) {
    unsigned char hash[32];
    crypto_generichash(hash, sizeof hash, reinterpret_cast<const unsigned char*>(ticket.data()),
                       ticket.size(), nullptr, 0);
    return toHex(hash);
}

// A small L and a large I look the same, so names that differ only there count as equal.
constexpr const char* LOOK_ALIKE_COLUMN = "replace(name, 'i', 'l')";
std::string lookAlikeKey(const std::string& name) {
    std::string key = lowerCase(name);
    std::ranges::replace(key, 'i', 'l');
    return key;
}

bool isValidName(const std::string& name) {
    const auto isAllowed = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    };
    return name.size() >= 5 && name.size() <= 25 && std::ranges::all_of(name, isAllowed) &&
           !std::ranges::count(RESERVED_NAMES, lookAlikeKey(name));
}

bool isPlausibleEmail(std::string_view email) {
    const size_t at = email.find('@');
    return email.size() <= 254 && at != email.npos && at > 0 && at + 1 < email.size() &&
           email.rfind('@') == at && std::ranges::all_of(email, [](char c) { return c > ' ' && c < 127; });
}

bool isCorrectPassword(const std::string& hash, const std::string& password) {
    return crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

bool isFree(soci::session& sql, const char* column, const std::string& value) {
    int count = 0;
    sql << "select count(*) from players where " << column << " = :value", soci::into(count),
        soci::use(value);
    return count == 0;
}

}  // namespace

std::string lowerCase(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    return text;
}

Accounts::LoginResult Accounts::registerUser(const std::string& name, const std::string& password,
                                             const std::string& email) {
    const std::string key = lowerCase(name), address = lowerCase(email);
    LoginResult result;
    const auto refuse = [&](const char* reason) { result.refusals.push_back(reason); };
    if (!isValidName(name)) refuse(INVALID_NAME);
    if (password.empty() || password.size() > LONGEST_PASSWORD) refuse(INVALID_PASSWORD);
    if (!isPlausibleEmail(email)) refuse(INVALID_EMAIL);
    if (!result.refusals.empty()) return result;

    // The client may be repeating a request whose response got lost.
    std::string ownHash;
    const Time latest = now() - CALL_TIMEOUT.count();
    m_database.transact([&](soci::session& sql) {
        sql << "select password from players where name = :name and email = :email and since > :latest",
            soci::into(ownHash), soci::use(key), soci::use(address), soci::use(latest);
    });
    if (!ownHash.empty() && isCorrectPassword(ownHash, password)) return login(name, password);

    const std::string hash = hashPassword(password);
    return m_database.transact([&](soci::session& sql) {
        if (!isFree(sql, LOOK_ALIKE_COLUMN, lookAlikeKey(name))) refuse(NAME_TAKEN);
        if (!isFree(sql, "email", address)) refuse(EMAIL_TAKEN);
        if (!result.refusals.empty()) return result;
        const Time since = now();
        sql << "insert into players (name, spelling, email, password, refusal, since)"
               " values (:name, :spelling, :email, :password, '', :since)",
            soci::use(key), soci::use(name), soci::use(address), soci::use(hash), soci::use(since);
        result.ticket = issueTicket(sql, key);
        return result;
    });
}

Accounts::LoginResult Accounts::login(const std::string& name, const std::string& password) {
    // Some databases cut texts at a null character, so an attacker could evade the limits of login attempts
    // by adding a different end to the name each time.
    if (name.find('\0') != name.npos) return {};
    const std::string key = lowerCase(name);
    std::string hash, refusal;
    const bool isKnown = m_database.transact([&](soci::session& sql) {
        sql << "select password, refusal from players where name = :name", soci::into(hash),
            soci::into(refusal), soci::use(key);
        return sql.got_data();
    });
    if (!isKnown || password.size() > LONGEST_PASSWORD || !isCorrectPassword(hash, password)) return {};
    if (!refusal.empty()) return {"", {refusal}};
    return m_database.transact([&](soci::session& sql) { return LoginResult{issueTicket(sql, key), {}}; });
}

std::string Accounts::issueTicket(soci::session& sql, const std::string& player) {
    const std::string ticket = randomId(32), hash = hashTicket(ticket);
    const Time time = now(), expires = time + TICKET_LIFE.count();
    sql << "delete from tickets where expires < :now", soci::use(time);
    sql << "insert into tickets (hash, player, expires) values (:hash, :player, :expires)", soci::use(hash),
        soci::use(player), soci::use(expires);
    return ticket;
}

std::string Accounts::playerOf(const std::string& ticket) {
    const std::string hash = hashTicket(ticket);
    return m_database.transact([&](soci::session& sql) {
        std::string spelling;
        const Time time = now();
        sql << "select spelling from tickets join players on name = player"
               " where hash = :hash and expires >= :now and refusal = ''",
            soci::into(spelling), soci::use(hash), soci::use(time);
        return spelling;
    });
}

// The strictest limit is for each pair of player name and client address, so that attackers at other
// addresses can't lock the player out. Players who have logged in from an address before can still log in
// there when others have used up the address's limit.
std::optional<milliseconds> Accounts::startLoginAttempt(const std::string& name, const std::string& address) {
    const std::string player = lowerCase(name).substr(0, 25), nameAndAddress = player + "@" + address;
    milliseconds longestDelay{0};
    const auto tryAcquire = [&](RateLimiter& limiter, const std::string& key) {
        const auto delay = limiter.acquire(key);
        longestDelay = std::max(longestDelay, delay.value_or(longestDelay));
        return delay.has_value();
    };
    if (!tryAcquire(m_attemptsPerLogin, nameAndAddress)) return std::nullopt;
    if (longestDelay > 0ms && !tryAcquire(m_attemptsPerName, player)) return std::nullopt;
    if (isKnownLogin(nameAndAddress) && m_attemptsPerKnownLogin.acquire(nameAndAddress)) return longestDelay;
    if (!tryAcquire(m_attemptsPerAddress, address) || !m_passwordChecks.acquire(address)) return std::nullopt;
    return longestDelay;
}

void Accounts::loginSucceeded(const std::string& name, const std::string& address) {
    const std::string nameAndAddress = lowerCase(name) + "@" + address;
    m_attemptsPerLogin.refund(nameAndAddress);
    const std::lock_guard lock(m_knownLoginsMutex);
    if (m_knownLogins.size() == MAX_KNOWN_LOGINS) m_knownLogins.clear();
    const bool isNew = m_knownLogins.insert(nameAndAddress).second;
    if (isNew) m_attemptsPerAddress.refund(address);
}

bool Accounts::isKnownLogin(const std::string& nameAndAddress) {
    const std::lock_guard lock(m_knownLoginsMutex);
    return m_knownLogins.contains(nameAndAddress);
}

}  // namespace qor::server
