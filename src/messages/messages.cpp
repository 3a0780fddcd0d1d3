#include "messages/messages.h"

#include "messages/remoting.h"
#include "messages/services.h"

namespace qor {

// The fields of each record, in the order in which they travel.

void LoginRequest::own(amf::Members& members) {
    members("Username", Username);
    members("Password", Password);
}
void RegisterUserRequest::own(amf::Members& members) {
    members("UserName", UserName);
    members("Password", Password);
    members("Email", Email);
}
void RefusableResponse::own(amf::Members& members) { listMember(members, "ErrorList", ErrorList); }
void GetCurrentPlayerResponse::own(amf::Members& members) {
    amf::Value none;  // avatars come by their own address
    members("UserName", UserName);
    members("ProfileName", ProfileName);
    members("Avatar", none);
}
void SaveAvatarRequest::own(amf::Members& members) { members("Avatar", Avatar); }
void ReportUserRequest::own(amf::Members& members) {
    members("ReportedUserName", ReportedUserName);
    members("Reason", Reason);
}

void LobbyGameItemVO::members(amf::Members& members) {
    members("Host", Host);
    members("GameId", GameId);
    members("MatchName", MatchName);
    members("MapId", MapId);
    members("PlayersCount", PlayersCount);
    members("IsPublished", IsPublished);
}
void CreateGameRequest::own(amf::Members& members) {
    members("MatchName", MatchName);
    members("MapId", MapId);
}
void CreateGameResponse::own(amf::Members& members) { members("LobbyGameId", LobbyGameId); }
void LobbyGameRequest::own(amf::Members& members) { members("LobbyGameID", LobbyGameID); }
void GetLobbyGamesResponse::own(amf::Members& members) { listMember(members, "Items", Items); }
void UpdateLobbyGameRequest::own(amf::Members& members) { members("GameInfo", GameInfo); }

void MatchHistoryPlayer::own(Fields& fields) { fields(PlayerName, Position, Color); }
void SendBattleStartRequest::own(Fields& fields) { fields(GameID, HostID, MapID, GameSpeed, Players); }
void BattleRecord::own(Fields& fields) {
    fields(ProfileName, IsWinner, ResourcesAcquired, MaxTowersCount, MaxUnitsCount, TicksCount, LivesLost,
           FinishType, UnitsCreated, TowersCreated, EnemyUnitsDestroyed, EnemyTowersDestroyed,
           MyUnitsDestroyed, MyTowersDestroyed, LevelsReachedTicks);
}
void SendBattleEndRequest::own(Fields& fields) { fields(GameID, BattleRecordList); }

void MatchArchivePlayerVO::own(Fields& fields) {
    fields(ProfileName, ClientVersion, Color, IsWinner, FinishType, LevelsReachedTicks, LivesLost,
           MaxTowersCount, MaxUnitsCount, Position, ResourcesAquired, UnitsCreatedCount, UnitsDestroyedCount,
           UnitsLostCount, TowersCreatedCount, TowersDestroyedCount, TowersLostCount);
}
void MatchArchiveVO::own(Fields& fields) {
    fields(HostProfileName, MapID, TimeStart, TimeEnd, GameSpeed, TicksCount, IsConfirmed, GameID,
           MatchArchivePlayerList);
}
void ProfileStatisticsVO::own(Fields& fields) {
    fields(ProfileName, WonBattlesCount, LostBattlesCount, LeavedBattlesCount, TowersBuilt, UnitsBuilt,
           TowersDestroyed, UnitsDestroyed, TowersLost, UnitsLost, ResourcesAquired, TimeSpent,
           MatchArchiveList);
}
void GetProfileStatisticsRequest::own(Fields& fields) { fields(ProfileName); }
void GetProfileStatisticsResponse::own(Fields& fields) { fields(ProfileStatistics); }

void NewsVO::own(Fields& fields) {
    bool hasNoPicture = !Image;
    fields(Id, hasNoPicture);
    if (!hasNoPicture) fields(Image);
    fields(Text, Title, DateCreated, Size, Aggresive);
}
void GetNewsRequest::own(Fields& fields) { fields(Limit, Offset); }
void GetNewsResponse::own(Fields& fields) { fields(NewsList, PageCount); }

void LoggedBattleRequest::own(amf::Members& members) { members("GameSessionID", GameSessionID); }
void SendGameModelRequest::own(amf::Members& members) {
    LoggedBattleRequest::own(members);
    members("GameModel", GameModel);
}
void SendOperationRequest::own(amf::Members& members) {
    LoggedBattleRequest::own(members);
    members("Number", Number);
    members("OperationData", OperationData);
}
void GetGameModelResponse::own(amf::Members& members) { members("GameModelData", GameModelData); }
void GetGameOperationsResponse::own(amf::Members& members) {
    listMember(members, "OperationsList", OperationsList);
}

void ExceptionVO::own(Fields& fields) { fields(ErrorID, Message, Name, CallStack); }
void CrashReportRequest::own(Fields& fields) { fields(UncaughtException); }

void registerMessages() {
    const std::string messages = "Orvantia.Server.FluorineFxServices.Messages.", records = messages + "VO.";
    for (const AnyService& service : AnyService::all()) service.registerMessages(messages);
    amf::Aliases& all = amf::aliases();
    all.addAll<LobbyGameItemVO, MatchArchivePlayerVO, MatchArchiveVO, ProfileStatisticsVO, ExceptionVO>(
        records);
    all.add<MatchHistoryPlayer>(records + "MatchHistoryPlayerVO", "MatchHistoryPlayer");
    all.add<BattleRecord>(records + "BattleRecordVO", "BattleRecord");
    all.add<NewsVO>(records + "NewsItemVO", "NewsVO");
    all.addAll<RemotingMessage, AcknowledgeMessage, ErrorMessage, CommandMessage>("flex.messaging.messages.");
}

}  // namespace qor
