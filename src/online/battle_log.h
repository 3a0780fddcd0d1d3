#pragma once

#include <deque>

#include "base/clock.h"
#include "campaign/progress.h"
#include "lockstep/operation.h"
#include "online/game/model.h"
#include "online/services.h"

namespace qor {

// What a battle was made of: the same game makes the same of it.
struct BattleOrigin : amf::Record {
    BattleOrigin(std::shared_ptr<PlayedLevelInfo> played = nullptr,
                 std::shared_ptr<GameModel> betweenPeople = nullptr)
        : level(std::move(played)), game(std::move(betweenPeople)) {}
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;  // refuses what can't be fought here

    std::shared_ptr<PlayedLevelInfo> level;  // against the computer; else:
    std::shared_ptr<GameModel> game;
};

// Tells the server how battles go, so that they can be seen again. One thing after another, in their order:
// what the server can't take now, it gets later.
class BattleLog : public Listener {
public:
    BattleLog(WebServices& services, Timers& timers);

    void _begin(const BattleOrigin& origin);
    void _add(const Operations& orders);             // of the latest battle
    const std::string& _id() const { return m_id; }  // by which it is found
    bool _isSent() const { return m_unsent.empty(); }

private:
    template <class Request, class Response>
    void send(const Service<Request, Response>& service, Request request);
    void answered(const AnyAnswer& answer);

    WebServices& m_services;
    Timers& m_timers;
    std::string m_id;
    int m_orders = 0;
    std::deque<std::function<void()>> m_unsent;  // the first is on its way
};

// A battle that comes back from the server.
class LoggedBattle : public Listener {
public:
    LoggedBattle(WebServices& services, const std::string& id);

    // Ends with one of them:
    Signal<const BattleOrigin&, const Operations&> _arrived;
    Signal<const std::string& /*why*/> _failed;

private:
    void originAnswered(const Answer<GetGameModelResponse>& answer);
    void ordersAnswered(const Answer<GetGameOperationsResponse>& answer);

    std::shared_ptr<amf::ByteArray> m_origin;
};

}  // namespace qor
