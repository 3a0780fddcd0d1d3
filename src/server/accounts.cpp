#include "server/accounts.h"

#include <sodium.h>

#include <algorithm>

#include "messages/encoding.h"
#include "messages/refusals.h"

namespace qor::server {
namespace {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

// Hard enough for who steals the table, and light enough for a small server: 32 MB and about 50 ms a try.
constexpr unsigned long long HASH_ROUNDS = 2;
constexpr size_t HASH_MEMORY = 32 << 20;
constexpr size_t LONGEST_PASSWORD = 1024;

constexpr size_t MOST_KNOWN = 100000;  // then all are strangers again

constexpr milliseconds ANSWER_TIME = 60s;       // the game waits no longer
constexpr milliseconds TICKET_LIFE = 24h * 30;  // reports of battles wait that long for a connection

// The player of all who aren't logged in, the computer, and who signs the game's own lines of chat.
constexpr std::string_view TAKEN_NAMES[] = {"player", "player2", "system"};

std::string hashPassword(const std::string& password) {
    char hash[crypto_pwhash_STRBYTES];
    if (crypto_pwhash_str(hash, password.data(), password.size(), HASH_ROUNDS, HASH_MEMORY) != 0)
        throw std::bad_alloc();
    return hash;
}

// Stored instead of the ticket: who reads the table can't log in with it.
std::string hashTicket(const std::string& ticket) {
    unsigned char hash[32];
    crypto_generichash(hash, sizeof hash, reinterpret_cast<const unsigned char*>(ticket.data()),
                       ticket.size(), nullptr, 0);
    return toHex(hash);
}

// On most screens a small L and a large I are the same: nobody takes a name that looks like another's.
constexpr const char* LOOKS = "replace(name, 'i', 'l')";
std::string looksOf(const std::string& name) {
    std::string looks = lowerCase(name);
    std::ranges::replace(looks, 'i', 'l');
    return looks;
}

bool isName(const std::string& name) {
    const auto isAllowed = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    };
    return name.size() >= 5 && name.size() <= 25 && std::ranges::all_of(name, isAllowed) &&
           !std::ranges::count(TAKEN_NAMES, looksOf(name));
}

// Only what can't be an address at all: nobody writes to it yet.
bool isEmail(std::string_view email) {
    const size_t at = email.find('@');
    return email.size() <= 254 && at != email.npos && at > 0 && at + 1 < email.size() &&
           email.rfind('@') == at && std::ranges::all_of(email, [](char c) { return c > ' ' && c < 127; });
}

bool fits(const std::string& hash, const std::string& password) {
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

Accounts::Admission Accounts::registerUser(const std::string& name, const std::string& password,
                                           const std::string& email) {
    const std::string key = lowerCase(name), address = lowerCase(email);
    Admission admission;
    const auto refuse = [&](const char* reason) { admission.refusals.push_back(reason); };
    if (!isName(name)) refuse(INVALID_NAME);
    if (password.empty() || password.size() > LONGEST_PASSWORD) refuse(INVALID_PASSWORD);
    if (!isEmail(email)) refuse(INVALID_EMAIL);
    if (!admission.refusals.empty()) return admission;

    // He asks again where the answer got lost.
    std::string ownHash;
    const Time latest = now() - ANSWER_TIME.count();
    m_database.transact([&](soci::session& sql) {
        sql << "select password from players where name = :name and email = :email and since > :latest",
            soci::into(ownHash), soci::use(key), soci::use(address), soci::use(latest);
    });
    if (!ownHash.empty() && fits(ownHash, password)) return login(name, password);

    const std::string hash = hashPassword(password);
    return m_database.transact([&](soci::session& sql) {
        if (!isFree(sql, LOOKS, looksOf(name))) refuse(NAME_TAKEN);
        if (!isFree(sql, "email", address)) refuse(EMAIL_TAKEN);
        if (!admission.refusals.empty()) return admission;
        const Time since = now();
        sql << "insert into players (name, spelling, email, password, refusal, since)"
               " values (:name, :spelling, :email, :password, '', :since)",
            soci::use(key), soci::use(name), soci::use(address), soci::use(hash), soci::use(since);
        admission.ticket = issueTicket(sql, key);
        return admission;
    });
}

Accounts::Admission Accounts::login(const std::string& name, const std::string& password) {
    // Some databases end a text there: each guess at a password could have a name of its own.
    if (name.find('\0') != name.npos) return {};
    const std::string key = lowerCase(name);
    std::string hash, refusal;
    const bool isKnown = m_database.transact([&](soci::session& sql) {
        sql << "select password, refusal from players where name = :name", soci::into(hash),
            soci::into(refusal), soci::use(key);
        return sql.got_data();
    });
    if (!isKnown || password.size() > LONGEST_PASSWORD || !fits(hash, password)) return {};
    if (!refusal.empty()) return {"", {refusal}};
    return m_database.transact([&](soci::session& sql) { return Admission{issueTicket(sql, key), {}}; });
}

std::string Accounts::issueTicket(soci::session& sql, const std::string& player) {
    const std::string ticket = randomId(32), hash = hashTicket(ticket);
    const Time present = now(), expires = present + TICKET_LIFE.count();
    sql << "delete from tickets where expires < :now", soci::use(present);
    sql << "insert into tickets (hash, player, expires) values (:hash, :player, :expires)", soci::use(hash),
        soci::use(player), soci::use(expires);
    return ticket;
}

std::string Accounts::playerOf(const std::string& ticket) {
    const std::string hash = hashTicket(ticket);
    return m_database.transact([&](soci::session& sql) {
        std::string spelling;
        const Time present = now();
        sql << "select spelling from tickets join players on name = player"
               " where hash = :hash and expires >= :now and refusal = ''",
            soci::into(spelling), soci::use(hash), soci::use(present);
        return spelling;
    });
}

// Each address has some tries at each name for itself: however many strangers guess, the owner comes in. Who
// has logged in there before has some that his neighbours can't use up by guesses at other names.
std::optional<milliseconds> Accounts::mayTry(const std::string& name, const std::string& address) {
    const std::string key = lowerCase(name).substr(0, 25), here = key + "@" + address;
    milliseconds longest{0};
    const auto isLeft = [&](Budget& budget, const std::string& who) {
        const auto wait = budget.spend(who);
        longest = std::max(longest, wait.value_or(longest));
        return wait.has_value();
    };
    if (!isLeft(m_triesAtName, here)) return std::nullopt;
    if (longest > 0ms && !isLeft(m_triesOfStrangers, key)) return std::nullopt;
    if (isKnown(here) && m_triesOfKnown.spend(here)) return longest;
    if (!isLeft(m_triesOfAddress, address) || !m_passwords.spend(address)) return std::nullopt;
    return longest;
}

void Accounts::hasLoggedIn(const std::string& name, const std::string& address) {
    const std::string here = lowerCase(name) + "@" + address;
    m_triesAtName.giveBack(here);
    const std::lock_guard alone(m_knowing);
    if (m_known.size() == MOST_KNOWN) m_known.clear();
    const bool wasStranger = m_known.insert(here).second;
    if (wasStranger) m_triesOfAddress.giveBack(address);
}

bool Accounts::isKnown(const std::string& here) {
    const std::lock_guard alone(m_knowing);
    return m_known.contains(here);
}

}  // namespace qor::server
