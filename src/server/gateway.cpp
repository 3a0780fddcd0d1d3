#include "server/gateway.h"

#include <filesystem>
#include <fstream>

#include "base/amf/remoting.h"
#include "base/log.h"

namespace qor::server {
namespace {

constexpr Logger logger("server.Gateway");
constexpr int OLDEST_VERSION = 6;
constexpr size_t LARGEST_AVATAR = 1 << 20;
constexpr size_t LARGEST_NOTES = 10 << 20;

// What the game shows as an error of the call itself; it knows the texts.
struct Fault : Error {
    using Error::Error;
};

std::shared_ptr<ErrorMessage> faultMessage(const std::string& text) {
    const auto message = std::make_shared<ErrorMessage>();
    message->faultCode = "Server.Processing";
    message->faultString = text;
    return message;
}

}  // namespace

Gateway::Gateway(Database& database, const std::string& dataFolder)
    : m_database(database), m_dataFolder(dataFolder), m_news(dataFolder + "/news") {
    add("LoginService", "Login", version, &Gateway::login);
    add("RegistrationService", "RegisterUser", version, &Gateway::registerUser);
    add("UserService2", "GetCurrentPlayer", ticket, &Gateway::getCurrentPlayer);
    add("UserService2", "SaveAvatar", ticket, &Gateway::saveAvatar);
    add("UserService2", "ReportUser", ticket, &Gateway::reportUser);
    add("LobbyService2", "CreateGame", ticket, &Gateway::createGame);
    add("LobbyService2", "PublishLobbyGame", ticket, &Gateway::publishGame);
    add("LobbyService2", "StillAlive", ticket, &Gateway::stillAlive);
    add("LobbyService2", "GetLobbyGames", ticket, &Gateway::getLobbyGames);
    add("LobbyService2", "UpdateLobbyGame", ticket, &Gateway::updateGame);
    add("LobbyService2", "GetProfileStatistics", ticket, &Gateway::getStatistics);
    add("LoggingService", "SendGameModel", ticket, &Gateway::sendGameModel);
    add("LoggingService", "SendOperation", ticket, &Gateway::sendOperation);
    add("LoggingService", "GetGameModel", version, &Gateway::getGameModel);
    add("LoggingService", "GetGameOperations", version, &Gateway::getGameOperations);

    // A game that gets anything but a success here doesn't start its battle, or never sends its other
    // reports.
    add("LobbyService2", "UnpublishLobbyGame", nothing, &Gateway::unpublishGame);
    add("LobbyService2", "SendBattleStart", nothing, &Gateway::battleStart);
    add("LobbyService2", "SendBattleEnd", nothing, &Gateway::battleEnd);
    add("LoggingService", "CrashReport", nothing, &Gateway::crashReport);
    add("NewsService", "GetNews", nothing, &Gateway::getNews);
}

template <class Request, class Response>
void Gateway::add(const char* destination, const char* operation, Needs needs,
                  void (Gateway::*handle)(const Request&, Caller&, Response&)) {
    m_operations[std::string(destination) + "." + operation] = [=, this](const amf::Value& value,
                                                                         Caller& caller) -> amf::Value {
        const auto request = value.object<Request>();
        if (!request) throw DataError(value.describe() + " is no request for " + operation);
        if (needs != nothing && request->V < OLDEST_VERSION) throw Fault("ClientVersionObsolete");

        const auto response = std::make_shared<Response>();
        try {
            if (!request->Ticket.empty()) caller.player = m_accounts.playerOf(request->Ticket);
            if (needs == ticket && caller.player.empty())
                response->StatusCode = 401;
            else
                (this->*handle)(*request, caller, *response);
        } catch (const Fault&) {
            throw;
        } catch (const std::exception& error) {
            logger.error("{}: {}", operation, error.what());
            *response = {};
            response->StatusCode = 500;
        }
        return response;
    };
}

amf::Bytes Gateway::answer(std::span<const uint8_t> call, Caller& caller) {
    amf::Packet packet;
    amf::Input in(call);
    packet.read(in);
    if (packet.messages.size() != 1) throw DataError("a packet that isn't one call");
    const std::string& response = packet.messages[0].response;
    const auto envelope = amf::listOf(packet.messages[0].value);
    if (envelope.size() != 1) throw DataError("a call with more or less than one message");

    auto answer = std::make_shared<AcknowledgeMessage>();
    if (const auto ping = envelope[0].object<CommandMessage>()) {
        answer->correlationId = ping->messageId;
        return writeAnswer(response, answer);
    }
    const auto message = envelope[0].object<RemotingMessage>();
    if (!message) throw DataError("a call without a message");
    try {
        const auto operation = m_operations.find(message->destination + "." + message->operation);
        if (operation == m_operations.end())
            throw Fault("The requested destination '" + message->destination + "' is not accessible");
        const auto arguments = amf::listOf(message->body);
        if (arguments.size() != 1) throw DataError("a call without a request");
        answer->body = operation->second(arguments[0], caller);
    } catch (const Fault& fault) {
        answer = faultMessage(fault.what());
    }
    answer->correlationId = message->messageId;
    return writeAnswer(response, answer);
}

bool Gateway::mayTry(const std::string& name, Caller& caller) {
    const auto wait = m_accounts.wait(name, caller.address);
    caller.wait = std::min<std::chrono::milliseconds>(wait, Accounts::longestWait);
    return wait <= Accounts::longestWait;
}

void Gateway::login(const LoginRequest& request, Caller& caller, LoginResponse& response) {
    if (!mayTry(request.Username, caller)) throw Fault("invalid username/password");
    auto [newTicket, refusals] = m_accounts.login(request.Username, request.Password);
    if (newTicket.empty() && refusals.empty()) throw Fault("invalid username/password");
    if (newTicket.empty()) response.StatusCode = 403;
    response.Ticket = newTicket;
    response.ErrorList = refusals;
}

void Gateway::registerUser(const RegisterUserRequest& request, Caller& caller,
                           RegisterUserResponse& response) {
    if (!mayTry("", caller)) {
        response.StatusCode = 500;
        return;
    }
    auto [newTicket, refusals] = m_accounts.registerUser(request.UserName, request.Password, request.Email);
    if (newTicket.empty()) response.StatusCode = 400;
    response.Ticket = newTicket;
    response.ErrorList = refusals;
}

void Gateway::getCurrentPlayer(const GetCurrentPlayerRequest&, Caller& caller,
                               GetCurrentPlayerResponse& response) {
    response.UserName = response.ProfileName = caller.player;
}

void Gateway::saveAvatar(const SaveAvatarRequest& request, Caller& caller, SaveAvatarResponse& response) {
    const amf::Bytes picture = request.Avatar ? request.Avatar->bytes : amf::Bytes();
    const bool isJpeg = picture.size() > 3 && picture[0] == 0xFF && picture[1] == 0xD8 && picture[2] == 0xFF;
    if (!isJpeg || picture.size() > LARGEST_AVATAR) {
        response.StatusCode = 400;
        return;
    }
    const std::string player = lowerCase(caller.player), text = toText(picture);
    m_database.transact([&](soci::session& sql) {
        sql << "delete from avatars where player = :player", soci::use(player);
        sql << "insert into avatars (player, jpeg) values (:player, :jpeg)", soci::use(player),
            soci::use(text);
        return true;
    });
}

amf::Bytes Gateway::avatar(const std::string& player) {
    const std::string name = lowerCase(player);
    std::string text;
    m_database.transact([&](soci::session& sql) {
        sql << "select jpeg from avatars where player = :player", soci::into(text), soci::use(name);
        return true;
    });
    return fromText(text);
}

void Gateway::reportUser(const ReportUserRequest& request, Caller& caller, ReportUserResponse&) {
    note("reported players", caller.player + " reports " + request.ReportedUserName + ": " + request.Reason);
}

void Gateway::crashReport(const CrashReportRequest& request, Caller& caller, CrashReportResponse&) {
    if (const auto& error = request.UncaughtException)
        note("crashes", fmt::format("{} {} {} {}: {} {}", request.V2, caller.player, error->ErrorID,
                                    error->Name, error->Message, error->CallStack));
}

// One line each. Anybody may send these, so only the newest are kept.
void Gateway::note(const std::string& file, const std::string& text) {
    const std::lock_guard alone(m_notes);
    const std::string path = m_dataFolder + "/" + file + ".log";
    std::error_code none;
    if (std::filesystem::file_size(path, none) > LARGEST_NOTES && !none)
        std::filesystem::rename(path, path + ".old", none);
    std::string line = text.substr(0, 4096);
    for (char& c : line)
        if (static_cast<unsigned char>(c) < ' ' || c == 127) c = ' ';
    std::ofstream(path, std::ios::app) << now() / 1000 << ' ' << line << '\n';
}

void Gateway::createGame(const CreateGameRequest& request, Caller& caller, CreateGameResponse& response) {
    response.LobbyGameId = m_lobby.createGame(caller.player, request.MatchName, request.MapId);
}

void Gateway::publishGame(const PublishLobbyGameRequest& request, Caller& caller, PublishLobbyGameResponse&) {
    m_lobby.publish(caller.player, request.LobbyGameID);
}

void Gateway::unpublishGame(const UnpublishLobbyGameRequest& request, Caller& caller,
                            UnpublishLobbyGameResponse&) {
    m_lobby.unpublish(caller.player, request.LobbyGameID);
}

void Gateway::stillAlive(const StillAliveRequest& request, Caller& caller, StillAliveResponse&) {
    m_lobby.stillAlive(caller.player, request.LobbyGameID);
}

void Gateway::getLobbyGames(const GetLobbyGamesRequest&, Caller&, GetLobbyGamesResponse& response) {
    response.Items = m_lobby.games();
}

void Gateway::updateGame(const UpdateLobbyGameRequest& request, Caller& caller, UpdateLobbyGameResponse&) {
    if (request.GameInfo) m_lobby.update(caller.player, *request.GameInfo);
}

void Gateway::getStatistics(const GetProfileStatisticsRequest& request, Caller&,
                            GetProfileStatisticsResponse& response) {
    response.ProfileStatistics = m_battles.statistics(request.ProfileName);
    if (response.ProfileStatistics) return;
    response.ProfileStatistics = std::make_shared<ProfileStatisticsVO>();
    response.StatusCode = 404;
    response.Message = "User not exist";
}

void Gateway::battleStart(const SendBattleStartRequest& request, Caller& caller, SendBattleStartResponse&) {
    m_battles.start(caller.player, request);
}

void Gateway::battleEnd(const SendBattleEndRequest& request, Caller& caller, SendBattleEndResponse&) {
    m_battles.end(caller.player, request);
}

void Gateway::sendGameModel(const SendGameModelRequest& request, Caller& caller,
                            SendGameModelResponse& response) {
    if (!m_logs.begin(caller.player, request)) response.StatusCode = 400;
}

void Gateway::sendOperation(const SendOperationRequest& request, Caller& caller,
                            SendOperationResponse& response) {
    if (!m_logs.add(caller.player, request)) response.StatusCode = 400;
}

void Gateway::getGameModel(const GetGameModelRequest& request, Caller&, GetGameModelResponse& response) {
    response.GameModelData = m_logs.model(request.GameSessionID);
    if (!response.GameModelData) response.StatusCode = 404;
}

void Gateway::getGameOperations(const GetGameOperationsRequest& request, Caller&,
                                GetGameOperationsResponse& response) {
    response.OperationsList = m_logs.operations(request.GameSessionID);
}

void Gateway::getNews(const GetNewsRequest& request, Caller&, GetNewsResponse& response) {
    m_news.answer(request.Limit, request.Offset, response);
}

}  // namespace qor::server
