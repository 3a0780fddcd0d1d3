#pragma once

#include "messages/envelope.h"

// Requests and responses between the game and its server. Older games must work with newer servers:
// - Named records are sent with the names of their fields, and readers skip unknown fields. So fields can be
//   added, but never renamed.
// - Ordered records are sent without names. If you change their fields, also increase PROTOCOL_VERSION: the
//   server then tells older games to update.
namespace qor {

// Call once at program start.
void registerMessages();

struct LoginRequest : NamedRequest {
    std::string Username, Password;
    void serialize(amf::Members& members) override;
};
struct RegisterUserRequest : NamedRequest {
    std::string UserName, Password, Email;
    void serialize(amf::Members& members) override;
};
struct RefusableResponse : NamedResponse {
    std::vector<std::string> ErrorList;  // reasons for a refusal, from refusals.h
    void serialize(amf::Members& members) override;
};
struct LoginResponse : RefusableResponse {};
struct RegisterUserResponse : RefusableResponse {};

struct GetCurrentPlayerRequest : NamedRequest {};
struct GetCurrentPlayerResponse : NamedResponse {
    std::string UserName, ProfileName;
    void serialize(amf::Members& members) override;
};
struct SaveAvatarRequest : NamedRequest {
    std::shared_ptr<amf::ByteArray> Avatar;  // a JPEG file
    void serialize(amf::Members& members) override;
};
struct SaveAvatarResponse : NamedResponse {};
struct ReportUserRequest : NamedRequest {
    std::string ReportedUserName, Reason;
    void serialize(amf::Members& members) override;
};
struct ReportUserResponse : NamedResponse {};

// A game that waits in the lobby for a second player.
struct LobbyGameItemVO : amf::NamedRecord {
    std::string Host, GameId, MatchName;
    int MapId = 0, PlayersCount = 0;
    bool IsPublished = false;

    void members(amf::Members& members) override;
};
struct CreateGameRequest : NamedRequest {
    std::string MatchName;
    int MapId = 1;
    void serialize(amf::Members& members) override;
};
struct CreateGameResponse : NamedResponse {
    std::string LobbyGameId;
    void serialize(amf::Members& members) override;
};
struct LobbyGameRequest : NamedRequest {
    std::string LobbyGameID;
    void serialize(amf::Members& members) override;
};
struct PublishLobbyGameRequest : LobbyGameRequest {};
struct PublishLobbyGameResponse : NamedResponse {};
struct UnpublishLobbyGameRequest : LobbyGameRequest {};
struct UnpublishLobbyGameResponse : NamedResponse {};
struct StillAliveRequest : LobbyGameRequest {};
struct StillAliveResponse : NamedResponse {};
struct GetLobbyGamesRequest : NamedRequest {};
struct GetLobbyGamesResponse : NamedResponse {
    std::vector<std::shared_ptr<LobbyGameItemVO>> Items;
    void serialize(amf::Members& members) override;
};
struct UpdateLobbyGameRequest : NamedRequest {
    std::shared_ptr<LobbyGameItemVO> GameInfo;
    void serialize(amf::Members& members) override;
};
struct UpdateLobbyGameResponse : NamedResponse {};

struct MatchHistoryPlayer : OrderedRecord {
    std::string PlayerName, Position;
    int Color = 0;
    void serialize(Fields& fields) override;
};
// Both players send this request when their battle begins.
struct SendBattleStartRequest : OrderedRequest {
    std::string GameID, HostID;
    int MapID = 0, GameSpeed = 0;  // GameSpeed: ticks a second
    std::vector<std::shared_ptr<MatchHistoryPlayer>> Players;
    void serialize(Fields& fields) override;
};
struct SendBattleStartResponse : OrderedResponse {};

enum FinishType { undefinedFinish, finishedCorrectly, enemyLeft, connectionLost, disconnectedBeforeStart };

struct BattleRecord : OrderedRecord {
    std::string ProfileName;
    bool IsWinner = false;
    int ResourcesAcquired = 0, MaxTowersCount = 0, MaxUnitsCount = 0, TicksCount = 0, LivesLost = 0;
    int FinishType = 0;
    std::map<std::string, int> UnitsCreated, TowersCreated, EnemyUnitsDestroyed, EnemyTowersDestroyed,
        MyUnitsDestroyed, MyTowersDestroyed;
    std::vector<int> LevelsReachedTicks;
    void serialize(Fields& fields) override;
};
struct SendBattleEndRequest : OrderedRequest {
    std::string GameID;
    std::vector<std::shared_ptr<BattleRecord>> BattleRecordList;
    void serialize(Fields& fields) override;
};
struct SendBattleEndResponse : OrderedResponse {};

// One player's results in a past battle.
struct MatchArchivePlayerVO : OrderedRecord {
    std::string ProfileName, ClientVersion;
    int Color = 0;
    bool IsWinner = false;
    int FinishType = 0;
    std::vector<int> LevelsReachedTicks;
    int LivesLost = 0, MaxTowersCount = 0, MaxUnitsCount = 0;
    std::string Position;
    int ResourcesAquired = 0;
    int UnitsCreatedCount = 0, UnitsDestroyedCount = 0, UnitsLostCount = 0;
    int TowersCreatedCount = 0, TowersDestroyedCount = 0, TowersLostCount = 0;
    void serialize(Fields& fields) override;
};
struct MatchArchiveVO : OrderedRecord {
    std::string HostProfileName;
    int MapID = 0;
    std::shared_ptr<amf::Date> TimeStart, TimeEnd;
    int GameSpeed = 0, TicksCount = 0;
    bool IsConfirmed = false;
    std::string GameID;
    std::vector<std::shared_ptr<MatchArchivePlayerVO>> MatchArchivePlayerList;
    void serialize(Fields& fields) override;
};
struct ProfileStatisticsVO : OrderedRecord {
    std::string ProfileName;
    int WonBattlesCount = 0, LostBattlesCount = 0, LeavedBattlesCount = 0;
    int TowersBuilt = 0, UnitsBuilt = 0, TowersDestroyed = 0, UnitsDestroyed = 0, TowersLost = 0,
        UnitsLost = 0;
    int ResourcesAquired = 0;
    double TimeSpent = 0;  // seconds
    std::vector<std::shared_ptr<MatchArchiveVO>> MatchArchiveList;
    void serialize(Fields& fields) override;
};
struct GetProfileStatisticsRequest : OrderedRequest {
    std::string ProfileName;
    void serialize(Fields& fields) override;
};
struct GetProfileStatisticsResponse : OrderedResponse {
    std::shared_ptr<ProfileStatisticsVO> ProfileStatistics;
    void serialize(Fields& fields) override;
};

struct NewsVO : OrderedRecord {
    std::string Id;
    std::shared_ptr<amf::ByteArray> Image;  // a JPEG file, or null
    std::string Text, Title;                // Text is simple HTML, Title plain text
    std::shared_ptr<amf::Date> DateCreated;
    int Size = 1;  // share of a page, in units of 1/NewsPages::SIZE
    bool Aggresive = false;
    void serialize(Fields& fields) override;
};
struct GetNewsRequest : OrderedRequest {
    int Limit = 0, Offset = 0;
    void serialize(Fields& fields) override;
};
struct GetNewsResponse : OrderedResponse {
    std::vector<std::shared_ptr<NewsVO>> NewsList;
    int PageCount = 1;
    void serialize(Fields& fields) override;
};

// A request about a recorded battle. The client chooses the battle's id.
struct LoggedBattleRequest : NamedRequest {
    std::string GameSessionID;
    void serialize(amf::Members& members) override;
};
struct SendGameModelRequest : LoggedBattleRequest {
    std::shared_ptr<amf::ByteArray> GameModel;  // describes the battle; the server only stores it
    void serialize(amf::Members& members) override;
};
struct SendGameModelResponse : NamedResponse {};
struct SendOperationRequest : LoggedBattleRequest {
    int Number = 0;  // the order's number, from 0; the server ignores repeated numbers
    std::shared_ptr<amf::ByteArray> OperationData;
    void serialize(amf::Members& members) override;
};
struct SendOperationResponse : NamedResponse {};
struct GetGameModelRequest : LoggedBattleRequest {};
struct GetGameModelResponse : NamedResponse {
    std::shared_ptr<amf::ByteArray> GameModelData;
    void serialize(amf::Members& members) override;
};
struct GetGameOperationsRequest : LoggedBattleRequest {};
struct GetGameOperationsResponse : NamedResponse {
    std::vector<std::shared_ptr<amf::ByteArray>> OperationsList;
    void serialize(amf::Members& members) override;
};

struct ExceptionVO : OrderedRecord {
    int ErrorID = 0;
    std::string Message, Name, CallStack;
    void serialize(Fields& fields) override;
};
struct CrashReportRequest : OrderedRequest {
    std::shared_ptr<ExceptionVO> UncaughtException;
    void serialize(Fields& fields) override;
};
struct CrashReportResponse : OrderedResponse {};

}  // namespace qor
