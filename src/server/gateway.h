#pragma once

#include <chrono>
#include <functional>

#include "messages/messages.h"
#include "messages/remoting.h"
#include "server/accounts.h"
#include "server/battle_logs.h"
#include "server/battles.h"
#include "server/lobby.h"
#include "server/news.h"

namespace qor::server {

// Who asks.
struct Caller {
    std::string address;
    std::string player = {};            // as he spells his name; empty without a good ticket
    std::chrono::milliseconds wait{0};  // before he gets the answer
};

// Answers what the game asks: one operation for each call. Several threads may ask at once.
class Gateway {
public:
    Gateway(Database& database, const std::string& dataFolder);

    // Throws DataError for what is no call at all.
    amf::Bytes answer(std::span<const uint8_t> call, Caller& caller);

    // A JPEG file, or nothing.
    amf::Bytes avatar(const std::string& player);

    Accounts& accounts() { return m_accounts; }
    Lobby& lobby() { return m_lobby; }

private:
    enum Needs { nothing, version, ticket };
    using Operation = std::function<amf::Value(const amf::Value& request, Caller& caller)>;

    template <class Request, class Response>
    void add(const char* destination, const char* operation, Needs needs,
             void (Gateway::*handle)(const Request&, Caller&, Response&));

    bool mayTry(const std::string& name, Caller& caller);
    void login(const LoginRequest&, Caller&, LoginResponse&);
    void registerUser(const RegisterUserRequest&, Caller&, RegisterUserResponse&);
    void getCurrentPlayer(const GetCurrentPlayerRequest&, Caller&, GetCurrentPlayerResponse&);
    void saveAvatar(const SaveAvatarRequest&, Caller&, SaveAvatarResponse&);
    void reportUser(const ReportUserRequest&, Caller&, ReportUserResponse&);
    void createGame(const CreateGameRequest&, Caller&, CreateGameResponse&);
    void publishGame(const PublishLobbyGameRequest&, Caller&, PublishLobbyGameResponse&);
    void unpublishGame(const UnpublishLobbyGameRequest&, Caller&, UnpublishLobbyGameResponse&);
    void stillAlive(const StillAliveRequest&, Caller&, StillAliveResponse&);
    void getLobbyGames(const GetLobbyGamesRequest&, Caller&, GetLobbyGamesResponse&);
    void updateGame(const UpdateLobbyGameRequest&, Caller&, UpdateLobbyGameResponse&);
    void getStatistics(const GetProfileStatisticsRequest&, Caller&, GetProfileStatisticsResponse&);
    void battleStart(const SendBattleStartRequest&, Caller&, SendBattleStartResponse&);
    void battleEnd(const SendBattleEndRequest&, Caller&, SendBattleEndResponse&);
    void sendGameModel(const SendGameModelRequest&, Caller&, SendGameModelResponse&);
    void sendOperation(const SendOperationRequest&, Caller&, SendOperationResponse&);
    void getGameModel(const GetGameModelRequest&, Caller&, GetGameModelResponse&);
    void getGameOperations(const GetGameOperationsRequest&, Caller&, GetGameOperationsResponse&);
    void crashReport(const CrashReportRequest&, Caller&, CrashReportResponse&);
    void getNews(const GetNewsRequest&, Caller&, GetNewsResponse&);

    void note(const std::string& file, const std::string& text);

    Database& m_database;
    std::string m_dataFolder;
    std::mutex m_notes;
    Accounts m_accounts{m_database};
    Lobby m_lobby{m_database};
    Battles m_battles{m_database};
    BattleLogs m_logs{m_database};
    News m_news;
    std::map<std::string, Operation, std::less<>> m_operations;  // by "LoginService.Login"
};

}  // namespace qor::server
