#pragma once

#include <deque>

#include "base/clock.h"
#include "campaign/progress.h"
#include "lockstep/operation.h"
#include "online/game/model.h"
#include "online/services.h"

namespace qor {

// How a recorded battle was set up. With the recorded orders, the same version of the game can replay it.
struct RecordedBattleSetup : amf::Record {
    RecordedBattleSetup(std::shared_ptr<PlayedLevelInfo> playedLevel = nullptr,
                        std::shared_ptr<GameModel> multiplayerGame = nullptr)
        : level(std::move(playedLevel)), game(std::move(multiplayerGame)) {}
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;  // throws DataError if this version can't replay the battle

    std::shared_ptr<PlayedLevelInfo> level;  // null for a multiplayer battle
    std::shared_ptr<GameModel> game;         // null for a battle against the computer
};

// Records battles on the server, and retries while the server is unavailable.
class BattleLog : public Listener {
public:
    BattleLog(WebServices& services, Timers& timers);

    void _begin(const RecordedBattleSetup& setup);
    void _add(const Operations& orders);             // adds orders to the latest battle
    const std::string& _id() const { return m_id; }  // the latest battle's id, for BattleLogLoader
    bool _isSent() const { return m_unsent.empty(); }

private:
    template <class Request, class Response>
    void send(const Service<Request, Response>& service, Request request);
    void answered(const RequestResult& result);

    WebServices& m_services;
    Timers& m_timers;
    std::string m_id;
    int m_orderCount = 0;
    std::deque<std::function<void()>> m_unsent;  // each sends a request; the first is in progress
};

class BattleLogLoader : public Listener {
public:
    BattleLogLoader(WebServices& services, const std::string& id);

    // One of these signals is emitted when the server has responded.
    Signal<const RecordedBattleSetup&, const Operations&> _arrived;
    Signal<const std::string& /*reason*/> _failed;

private:
    void setupReceived(const ServiceResult<GetGameModelResponse>& result);
    void ordersReceived(const ServiceResult<GetGameOperationsResponse>& result);

    std::shared_ptr<amf::ByteArray> m_setup;
};

}  // namespace qor
