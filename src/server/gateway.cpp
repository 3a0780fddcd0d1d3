/*
 * Decodes the calls of game clients, runs the matching handler and encodes its response. The
 * constructor fills a table of operations, and `add` wraps each handler in the same checks of
 * version and ticket and the same error handling. A call passes from `answer` through `answerCall`
 * to that wrapper, which fills in the caller's player before the handler turns to the accounts,
 * lobby, battles or logs. A Fault becomes an error message, another exception in a handler becomes
 * status 500, and an unreadable call raises DataError, which `answer` turns into the request to
 * update.
 */
#include "server/gateway.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "base/amf/remoting.h"
#include "base/jpeg.h"
#include "base/log.h"
#include "base/texts.h"
#include "messages/encoding.h"
#include "messages/refusals.h"

namespace qor::server {
namespace {

constexpr Logger logger("server.Gateway");
constexpr size_t LARGEST_AVATAR = 256 << 10;
// Smaller avatars count as this many bytes in the rate limit, because they can be slow to decode too.
constexpr size_t MIN_AVATAR_COST = 64 << 10;
constexpr size_t LONGEST_REPORT = 500;
constexpr size_t LONGEST_CRASH = 8 << 10;
constexpr size_t MAX_LOG_SIZE = 10 << 20;

// An error that the client gets instead of a response.
struct Fault : Error {
    using Error::Error;
};

// An ErrorMessage can take the place of the AcknowledgeMessage in `answerCall`, which then sets
// the correlation id of either in the same way.
std::shared_ptr<ErrorMessage> faultMessage(const std::string& text) {
    const auto message = std::make_shared<ErrorMessage>();
    message->faultCode = "Server.Processing";
    message->faultString = text;
    return message;
}

// Avatars must be valid, because they are shown to other players too.
bool isReadableJpeg(const amf::Bytes& jpeg) {
    try {
        // The size is compared first, so that an oversized file is refused without being decoded.
        if (jpeg.size() <= LARGEST_AVATAR) return readJpeg(jpeg).width > 0;
    } catch (const DataError& error) {
        logger.warn("refused an avatar: {}", error.what());
    }
    return false;
}

}  // namespace

Gateway::Gateway(Database& database, const std::string& dataFolder)
    : m_database(database), m_dataFolder(dataFolder), m_news(dataFolder + "/news") {
    addAccounts();
    addLobby();
    addBattles();
    addLogs();
    // A service without a handler stops the server at startup, rather than failing when a client
    // first calls it.
    for (const AnyService& service : AnyService::all())
        if (!m_operations.contains(service.name())) throw Error("no handler for " + service.name());
}

// Stores a wrapper that casts the request to its type, checks what the operation needs and then
// calls `handle`. `ticket` includes the version check, because only `nothing` skips it.
template <class Request, class Response, class Handle>
void Gateway::add(const Service<Request, Response>& service, Needs needs, Handle handle) {
    const std::string operation = service.operation;
    m_operations[service.name()] = [=, this](const amf::Value& value, Caller& caller) -> amf::Value {
        const auto request = value.object<Request>();
        // This is thrown outside the inner `try`, so it reaches `answer` and the client is told to
        // update. A DataError from within a handler gives status 500 instead.
        if (!request) throw DataError(value.describe() + " is no request for " + operation);
        if (needs != nothing && request->V < PROTOCOL_VERSION) throw Fault(TOO_OLD);

        const auto response = std::make_shared<Response>();
        try {
            // The ticket is looked up even for operations that don't need one, so their handlers
            // know the player if they can. With an invalid ticket, `ticket` operations get 401,
            // while the others run with an empty player.
            if (!request->Ticket.empty()) caller.player = m_accounts.playerOf(request->Ticket);
            if (needs == ticket && caller.player.empty())
                response->StatusCode = 401;
            else
                handle(*request, caller, *response);
        } catch (const Fault&) {
            // Without this clause, the next one would turn the Fault into status 500 and the
            // client would lose its text.
            throw;
        } catch (const std::exception& error) {
            // The details go only to the log. The response is then reset, so that no fields from a
            // half-finished handler are sent.
            logger.error("{}: {}", operation, error.what());
            *response = {};
            response->StatusCode = 500;
        }
        return response;
    };
}

void Gateway::addAccounts() {
    add(LOGIN, version, [this](const auto& request, Caller& caller, auto& response) {
        // The attempt is counted before the password is checked. The delay it returns only reaches
        // the caller if the login fails.
        const auto delay = m_accounts.startLoginAttempt(request.Username, caller.address);
        if (!delay) throw Fault(TOO_MANY_TRIES);
        auto [newTicket, refusals] = m_accounts.login(request.Username, request.Password);
        // No ticket and no refusals means a wrong login. Refusals without a ticket mean that the
        // login was right but the player is shut out, so this still counts as a success for the
        // limiter and gives 403.
        if (newTicket.empty() && refusals.empty()) {
            caller.delay = *delay;
            throw Fault(WRONG_LOGIN);
        }
        m_accounts.loginSucceeded(request.Username, caller.address);
        if (newTicket.empty()) response.StatusCode = 403;
        response.Ticket = newTicket;
        response.ErrorList = refusals;
    });
    // Repeating a registration with the right password is a login, so each registration counts as a login
    // attempt.
    add(REGISTER_USER, version, [this](const auto& request, Caller& caller, auto& response) {
        const auto delay = m_accounts.startLoginAttempt(request.UserName, caller.address);
        // `acquire` only runs if the login attempt was allowed, so a blocked attempt doesn't use
        // up the address's registrations.
        if (!delay || !m_newPlayers.acquire(caller.address)) throw Fault(TOO_MANY_TRIES);
        auto [newTicket, refusals] =
            m_accounts.registerUser(request.UserName, request.Password, request.Email);
        if (newTicket.empty()) {
            // A failed registration waits as long as a failed login, but gets status 400 with the
            // list of refusals instead of a Fault.
            caller.delay = *delay;
            response.StatusCode = 400;
        } else {
            m_accounts.loginSucceeded(request.UserName, caller.address);
        }
        response.Ticket = newTicket;
        response.ErrorList = refusals;
    });
    add(GET_CURRENT_PLAYER, ticket, [](const auto&, Caller& caller, auto& response) {
        response.UserName = response.ProfileName = caller.player;
    });
    add(SAVE_AVATAR, ticket, [this](const auto& request, Caller& caller, auto& response) {
        const amf::Bytes jpeg = request.Avatar ? request.Avatar->bytes : amf::Bytes();
        const auto size = static_cast<double>(std::max(jpeg.size(), MIN_AVATAR_COST));
        // The cost is charged before decoding, so refused images count too. A 10 KiB avatar counts
        // as 64 KiB, so 160 of them use up the full 10 MiB.
        if (!m_avatarBytes.acquire(caller.address, size)) throw Fault(TOO_MANY_TRIES);
        if (isReadableJpeg(jpeg))
            saveAvatar(caller.player, jpeg);
        else
            response.StatusCode = 400;
    });
}

void Gateway::addLobby() {
    add(CREATE_GAME, ticket, [this](const auto& request, Caller& caller, auto& response) {
        if (!tryAcquire(m_newGames, caller)) throw Fault(TOO_MANY_TRIES);
        response.LobbyGameId = m_lobby.createGame(caller.player, request.MatchName, request.MapId);
    });
    add(PUBLISH_GAME, ticket, [this](const auto& request, Caller& caller, auto&) {
        m_lobby.publish(caller.player, request.LobbyGameID);
    });
    add(STILL_ALIVE, ticket, [this](const auto& request, Caller& caller, auto&) {
        m_lobby.stillAlive(caller.player, request.LobbyGameID);
    });
    add(UPDATE_GAME, ticket, [this](const auto& request, Caller& caller, auto&) {
        // A request without game info changes nothing and still gets a normal response.
        if (request.GameInfo) m_lobby.update(caller.player, *request.GameInfo);
    });
    // Don't check version and ticket: the host would see the error message while the battle begins.
    add(UNPUBLISH_GAME, nothing, [this](const auto& request, Caller& caller, auto&) {
        // Without a valid ticket the player is empty and matches no host, because creating a game
        // needs a ticket. Such a call gets a normal response but closes nothing.
        m_lobby.unpublish(caller.player, request.LobbyGameID);
    });
    add(GET_LOBBY_GAMES, ticket,
        [this](const auto&, Caller&, auto& response) { response.Items = m_lobby.games(); });
    add(GET_NEWS, version, [this](const auto& request, Caller&, auto& response) {
        m_news.answer(request.Limit, request.Offset, response);
    });
}

void Gateway::addBattles() {
    add(SEND_BATTLE_START, nothing, [this](const auto& request, Caller& caller, auto& response) {
        if (!m_battles.start(caller.player, request, reportLimit(caller)))
            response.Message = OPPONENT_NOT_READY;
    });
    add(SEND_BATTLE_END, nothing, [this](const auto& request, Caller& caller, auto&) {
        m_battles.end(caller.player, request, reportLimit(caller));
    });

    add(GET_STATISTICS, ticket, [this](const auto& request, Caller&, auto& response) {
        response.ProfileStatistics = m_battles.statistics(request.ProfileName);
        if (response.ProfileStatistics) return;
        // The client gets an empty statistics object along with the 404, so the field is never
        // null in a response from here.
        response.ProfileStatistics = std::make_shared<ProfileStatisticsVO>();
        response.StatusCode = 404;
        response.Message = NO_SUCH_PLAYER;
    });

    add(SEND_GAME_MODEL, ticket, [this](const auto& request, Caller& caller, auto& response) {
        // The rate limit comes first, so `begin` stores nothing for a caller beyond it. Both
        // refusals look the same to the client.
        if (!m_newBattleLogs.acquire(caller.address) || !m_logs.begin(caller.player, request))
            response.StatusCode = 400;
    });
    add(SEND_OPERATION, ticket, [this](const auto& request, Caller& caller, auto& response) {
        if (!m_logs.add(caller.player, request)) response.StatusCode = 400;
    });
    // Recorded battles can be read without logging in: the model and the operations need only a
    // current client.
    add(GET_GAME_MODEL, version, [this](const auto& request, Caller&, auto& response) {
        response.GameModelData = m_logs.model(request.GameSessionID);
        if (!response.GameModelData) response.StatusCode = 404;
    });
    add(GET_GAME_OPERATIONS, version, [this](const auto& request, Caller& caller, auto& response) {
        if (!m_replays.acquire(caller.address)) throw Fault(TOO_MANY_TRIES);
        response.OperationsList = m_logs.operations(request.GameSessionID);
    });
}

// A refused report isn't lost: the client sends it again later.
Battles::ReportLimit Gateway::reportLimit(const Caller& caller) {
    // The callback refers to `caller`, so it must not be kept after the request has been handled.
    // It is mutable because it remembers whether it has already counted.
    return [this, &caller, isCounted = false](size_t bytes) mutable {
        if (std::exchange(isCounted, true)) return;  // count only once if the transaction is repeated
        // `transact` only catches database errors, so this Fault ends the transaction without
        // another try and without a commit.
        if (!tryAcquire(m_reportBytes, caller, static_cast<double>(bytes))) throw Fault(TOO_MANY_TRIES);
    };
}

// Each player can use a fifth of their address's limit, so that one player can't block all others there.
bool Gateway::tryAcquire(RateLimiter& limiter, const Caller& caller, double amount) {
    // The player is asked first, so one beyond their share takes nothing from the address. Of the
    // 300 units for new games, each game costs a player 5 and the address 1: a player can create
    // 60 in a row, an address 300.
    return limiter.acquire(lowerCase(caller.player), 5 * amount) && limiter.acquire(caller.address, amount);
}

void Gateway::addLogs() {
    add(REPORT_USER, ticket, [this](const auto& request, Caller& caller, auto&) {
        const std::string text =
            caller.player + " reports " + request.ReportedUserName + ": " + request.Reason;
        if (!appendToLog("reported players", caller, singleLine(text, LONGEST_REPORT)))
            throw Fault(TOO_MANY_TRIES);
    });
    add(CRASH_REPORT, nothing, [this](const auto& request, Caller& caller, auto&) {
        const auto& error = request.UncaughtException;
        if (!error) return;
        const std::string text = fmt::format("{} {} {} {}: {} {}", request.V2, caller.player, error->ErrorID,
                                             error->Name, error->Message, error->CallStack);
        // The result is ignored, so a crash report beyond the limit is dropped and the client
        // still gets a normal response.
        appendToLog("crashes", caller, singleLine(text, LONGEST_CRASH));
    });
}

// A client whose call can't be read is told to update.
amf::Bytes Gateway::answer(std::span<const uint8_t> call, Caller& caller) {
    try {
        return answerCall(call, caller);
    } catch (const DataError&) {
        // The call may have failed before its response name was read, so the answer uses a fixed
        // one.
        return writeAnswer("/1", faultMessage(TOO_OLD));
    }
}

amf::Bytes Gateway::answerCall(std::span<const uint8_t> call, Caller& caller) {
    amf::Packet packet;
    amf::Input in(call);
    packet.read(in);
    if (packet.messages.size() != 1) throw DataError("a packet must hold one call");
    const std::string& response = packet.messages[0].response;
    const auto envelope = amf::toList(packet.messages[0].value);
    if (envelope.size() != 1) throw DataError("a call must hold one message");

    auto answer = std::make_shared<AcknowledgeMessage>();
    // A CommandMessage is acknowledged at once, without a lookup of an operation or any check of
    // version or ticket.
    if (const auto ping = envelope[0].object<CommandMessage>()) {
        answer->correlationId = ping->messageId;
        return writeAnswer(response, answer);
    }
    const auto message = envelope[0].object<RemotingMessage>();
    if (!message) throw DataError("a call without a message");
    try {
        // The key has the form of `service.name()`, such as "LoginService.Login".
        const auto operation = m_operations.find(message->destination + "." + message->operation);
        if (operation == m_operations.end())
            throw Fault(NO_SUCH_SERVICE + message->destination + IS_NOT_ACCESSIBLE);
        const auto arguments = amf::toList(message->body);
        if (arguments.size() != 1) throw DataError("a call without a request");
        answer->body = operation->second(arguments[0], caller);
    } catch (const Fault& fault) {
        answer = faultMessage(fault.what());
    }
    // This is set after the `catch`, so that a fault also carries the id of the message it
    // answers.
    answer->correlationId = message->messageId;
    return writeAnswer(response, answer);
}

void Gateway::saveAvatar(const std::string& player, const amf::Bytes& jpeg) {
    const std::string name = lowerCase(player), text = toBase64(jpeg);
    // Both statements share a transaction, so a failed insert leaves the old avatar in place. For
    // a first avatar, the delete matches nothing.
    m_database.transact([&](soci::session& sql) {
        sql << "delete from avatars where player = :player", soci::use(name);
        sql << "insert into avatars (player, jpeg) values (:player, :jpeg)", soci::use(name), soci::use(text);
    });
}

amf::Bytes Gateway::avatar(const std::string& player) {
    const std::string name = lowerCase(player);
    // This stays empty if there is no row, which gives the empty result for a player without an
    // avatar.
    std::string text;
    m_database.transact([&](soci::session& sql) {
        sql << "select jpeg from avatars where player = :player", soci::into(text), soci::use(name);
    });
    return fromBase64(text);
}

// Anybody can send log entries, so a full file takes no more until an administrator moves it away.
bool Gateway::appendToLog(const std::string& file, const Caller& caller, const std::string& line) {
    // The key joins file and address, so crash reports don't use up the entries for reported
    // players. Each pair has 20 entries and regains one every 10 minutes.
    if (!m_newLogEntries.acquire(file + caller.address)) return false;
    // Covers both the size check and the append, so that entries from several threads don't mix.
    const std::lock_guard lock(m_logMutex);
    const std::string path = m_dataFolder + "/" + file + ".log";
    std::error_code none;
    // For a missing file, `file_size` returns the largest possible number and sets `none`. Without
    // `!none`, a new log would count as full and never be created.
    if (std::filesystem::file_size(path, none) > MAX_LOG_SIZE && !none)
        logger.warn("{} is full and takes no more entries: read it and move it away", path);
    else
        std::ofstream(path, std::ios::app) << now() / 1000 << ' ' << line << '\n';
    // True means only that the rate limit allowed the entry: it is also returned when a full file
    // has left the entry out.
    return true;
}

}  // namespace qor::server
