/*
 * Defines the server's services and the wire format of their messages. Each service constant ties
 * a request and a response type to a remote service, a method and a rule for which errors are
 * shown. The serialize() and members() functions list the fields, and one list serves both reading
 * and writing. Lists on amf::Members send names with the values, while lists on Fields rely on
 * position alone. registerMessages() connects the types to the class names under which they
 * travel.
 */
#include "messages/messages.h"

#include "messages/remoting.h"
#include "messages/services.h"

namespace qor {

// Services aren't defined in the header, so that the code for all messages is compiled only once.
// clang-format off
const Service<LoginRequest, LoginResponse>
    LOGIN{"LoginService", "Login", ShownErrors::allButSessionEnd};
const Service<RegisterUserRequest, RegisterUserResponse>
    REGISTER_USER{"RegistrationService", "RegisterUser", ShownErrors::allButSessionEnd};
const Service<GetCurrentPlayerRequest, GetCurrentPlayerResponse>
    GET_CURRENT_PLAYER{"UserService2", "GetCurrentPlayer", ShownErrors::allButSessionEnd};
const Service<SaveAvatarRequest, SaveAvatarResponse>
    SAVE_AVATAR{"UserService2", "SaveAvatar", ShownErrors::all};
const Service<ReportUserRequest, ReportUserResponse>
    REPORT_USER{"UserService2", "ReportUser", ShownErrors::all};
const Service<GetLobbyGamesRequest, GetLobbyGamesResponse>
    GET_LOBBY_GAMES{"LobbyService2", "GetLobbyGames", ShownErrors::all};
const Service<CreateGameRequest, CreateGameResponse>
    CREATE_GAME{"LobbyService2", "CreateGame", ShownErrors::all};
const Service<PublishLobbyGameRequest, PublishLobbyGameResponse>
    PUBLISH_GAME{"LobbyService2", "PublishLobbyGame", ShownErrors::all};
const Service<UnpublishLobbyGameRequest, UnpublishLobbyGameResponse>
    UNPUBLISH_GAME{"LobbyService2", "UnpublishLobbyGame", ShownErrors::all};
const Service<StillAliveRequest, StillAliveResponse>
    STILL_ALIVE{"LobbyService2", "StillAlive", ShownErrors::all};
// The service name doesn't settle which errors are shown. Within LobbyService2, this method uses
// allButSessionEnd, the two battle reports use none, and the others use all.
const Service<UpdateLobbyGameRequest, UpdateLobbyGameResponse>
    UPDATE_GAME{"LobbyService2", "UpdateLobbyGame", ShownErrors::allButSessionEnd};
const Service<GetProfileStatisticsRequest, GetProfileStatisticsResponse>
    GET_STATISTICS{"LobbyService2", "GetProfileStatistics", ShownErrors::all};
const Service<GetNewsRequest, GetNewsResponse>
    GET_NEWS{"NewsService", "GetNews", ShownErrors::allButSessionEnd};
const Service<SendBattleStartRequest, SendBattleStartResponse>
    SEND_BATTLE_START{"LobbyService2", "SendBattleStart", ShownErrors::none};
const Service<SendBattleEndRequest, SendBattleEndResponse>
    SEND_BATTLE_END{"LobbyService2", "SendBattleEnd", ShownErrors::none};
const Service<SendGameModelRequest, SendGameModelResponse>
    SEND_GAME_MODEL{"LoggingService", "SendGameModel", ShownErrors::none};
const Service<SendOperationRequest, SendOperationResponse>
    SEND_OPERATION{"LoggingService", "SendOperation", ShownErrors::none};
const Service<GetGameModelRequest, GetGameModelResponse>
    GET_GAME_MODEL{"LoggingService", "GetGameModel", ShownErrors::none};
const Service<GetGameOperationsRequest, GetGameOperationsResponse>
    GET_GAME_OPERATIONS{"LoggingService", "GetGameOperations", ShownErrors::none};
const Service<CrashReportRequest, CrashReportResponse>
    CRASH_REPORT{"LoggingService", "CrashReport", ShownErrors::none};
// clang-format on

// The fields are sent in this order.

void LoginRequest::serialize(amf::Members& members) {
    // NamedRequest::members() calls this first and then adds the envelope, so a login sends
    // Username, Password, Ticket, V and V2.
    members("Username", Username);
    members("Password", Password);
}
void RegisterUserRequest::serialize(amf::Members& members) {
    // The strings are part of the protocol, so their spelling must stay: "UserName" here, but
    // "Username" in the login.
    members("UserName", UserName);
    members("Password", Password);
    members("Email", Email);
}
// listMember() wraps the vector in a collection, passes it through `members` and converts the
// result back. When reading, the received list thus replaces the old content.
void RefusableResponse::serialize(amf::Members& members) { listMember(members, "ErrorList", ErrorList); }
void GetCurrentPlayerResponse::serialize(amf::Members& members) {
    amf::Value none;  // always null, because the game downloads avatars separately
    members("UserName", UserName);
    members("ProfileName", ProfileName);
    members("Avatar", none);
}
void SaveAvatarRequest::serialize(amf::Members& members) { members("Avatar", Avatar); }
void ReportUserRequest::serialize(amf::Members& members) {
    members("ReportedUserName", ReportedUserName);
    members("Reason", Reason);
}

// This overrides members() itself instead of serialize(), because a game item is a part of other
// messages and carries no ticket or status of its own.
void LobbyGameItemVO::members(amf::Members& members) {
    members("Host", Host);
    members("GameId", GameId);
    members("MatchName", MatchName);
    members("MapId", MapId);
    members("PlayersCount", PlayersCount);
    members("IsPublished", IsPublished);
}
void CreateGameRequest::serialize(amf::Members& members) {
    members("MatchName", MatchName);
    members("MapId", MapId);
}
void CreateGameResponse::serialize(amf::Members& members) { members("LobbyGameId", LobbyGameId); }
// Written "LobbyGameID" here but "LobbyGameId" in the response above, although both name a lobby
// game.
void LobbyGameRequest::serialize(amf::Members& members) { members("LobbyGameID", LobbyGameID); }
void GetLobbyGamesResponse::serialize(amf::Members& members) { listMember(members, "Items", Items); }
void UpdateLobbyGameRequest::serialize(amf::Members& members) { members("GameInfo", GameInfo); }

// From here on, many records use Fields, which sends no names. Swapping Position and Color, for
// example, would make the other end read each as the other, so both ends must change together.
void MatchHistoryPlayer::serialize(Fields& fields) { fields(PlayerName, Position, Color); }
// A field appended to a request's list still comes before Ticket, since
// OrderedRequest::serializeAll() writes the envelope last.
void SendBattleStartRequest::serialize(Fields& fields) { fields(GameID, HostID, MapID, GameSpeed, Players); }
// winnerOf() decides by ProfileName, IsWinner and FinishType; the other values don't affect who
// has won.
void BattleRecord::serialize(Fields& fields) {
    fields(ProfileName, IsWinner, ResourcesAcquired, MaxTowersCount, MaxUnitsCount, TicksCount, LivesLost,
           FinishType, UnitsCreated, TowersCreated, EnemyUnitsDestroyed, EnemyTowersDestroyed,
           MyUnitsDestroyed, MyTowersDestroyed, LevelsReachedTicks);
}
void SendBattleEndRequest::serialize(Fields& fields) { fields(GameID, BattleRecordList); }

// Shares many fields with BattleRecord but not their order: IsWinner is fourth here and second
// there.
void MatchArchivePlayerVO::serialize(Fields& fields) {
    fields(ProfileName, ClientVersion, Color, IsWinner, FinishType, LevelsReachedTicks, LivesLost,
           MaxTowersCount, MaxUnitsCount, Position, ResourcesAquired, UnitsCreatedCount, UnitsDestroyedCount,
           UnitsLostCount, TowersCreatedCount, TowersDestroyedCount, TowersLostCount);
}
void MatchArchiveVO::serialize(Fields& fields) {
    fields(HostProfileName, MapID, TimeStart, TimeEnd, GameSpeed, TicksCount, IsConfirmed, GameID,
           MatchArchivePlayerList);
}
void ProfileStatisticsVO::serialize(Fields& fields) {
    fields(ProfileName, WonBattlesCount, LostBattlesCount, LeavedBattlesCount, TowersBuilt, UnitsBuilt,
           TowersDestroyed, UnitsDestroyed, TowersLost, UnitsLost, ResourcesAquired, TimeSpent,
           MatchArchiveList);
}
void GetProfileStatisticsRequest::serialize(Fields& fields) { fields(ProfileName); }
void GetProfileStatisticsResponse::serialize(Fields& fields) { fields(ProfileStatistics); }

void NewsVO::serialize(Fields& fields) {
    // The flag tells the reader whether a picture follows. Without one, the sequence is Id, true,
    // Text; with one, it is Id, false, Image, Text. When reading, the received flag overwrites
    // this initial value before it is tested.
    bool hasNoPicture = !Image;
    fields(Id, hasNoPicture);
    if (!hasNoPicture) fields(Image);
    fields(Text, Title, DateCreated, Size, Aggresive);
}
void GetNewsRequest::serialize(Fields& fields) { fields(Limit, Offset); }
void GetNewsResponse::serialize(Fields& fields) { fields(NewsList, PageCount); }

void LoggedBattleRequest::serialize(amf::Members& members) { members("GameSessionID", GameSessionID); }
void SendGameModelRequest::serialize(amf::Members& members) {
    // The override replaces the base version, so without this call GameSessionID wouldn't be sent.
    LoggedBattleRequest::serialize(members);
    members("GameModel", GameModel);
}
void SendOperationRequest::serialize(amf::Members& members) {
    // With the envelope, the order on the wire is GameSessionID, Number, OperationData, Ticket, V,
    // V2.
    LoggedBattleRequest::serialize(members);
    members("Number", Number);
    members("OperationData", OperationData);
}
void GetGameModelResponse::serialize(amf::Members& members) { members("GameModelData", GameModelData); }
void GetGameOperationsResponse::serialize(amf::Members& members) {
    listMember(members, "OperationsList", OperationsList);
}

void ExceptionVO::serialize(Fields& fields) { fields(ErrorID, Message, Name, CallStack); }
void CrashReportRequest::serialize(Fields& fields) { fields(UncaughtException); }

// Call this before the first message is read or written, because AMF identifies a typed object by
// its registered class name.
void registerMessages() {
    const std::string messages = "Orvantia.Server.FluorineFxServices.Messages.", records = messages + "VO.";
    for (const AnyService& service : AnyService::all()) service.registerMessages(messages);
    amf::Aliases& all = amf::aliases();
    // addAll() receives only a prefix, so the rest of each name has to come from the type.
    // Renaming one of these types would therefore change the protocol.
    all.addAll<LobbyGameItemVO, MatchArchivePlayerVO, MatchArchiveVO, ProfileStatisticsVO, ExceptionVO>(
        records);
    // These three are added singly because their names on the wire differ from the C++ types:
    // NewsVO, for example, travels as "NewsItemVO".
    all.add<MatchHistoryPlayer>(records + "MatchHistoryPlayerVO", "MatchHistoryPlayer");
    all.add<BattleRecord>(records + "BattleRecordVO", "BattleRecord");
    all.add<NewsVO>(records + "NewsItemVO", "NewsVO");
    // The remoting messages belong to Flex's own package, not to the game's.
    all.addAll<RemotingMessage, AcknowledgeMessage, ErrorMessage, CommandMessage>("flex.messaging.messages.");
}

}  // namespace qor
