#pragma once

#include <deque>

#include "base/clock.h"
#include "online/services.h"
#include "store/cookies.h"

namespace qor {

// What must reach the server even if it is away now and the game is closed before: reports of battles and
// errors. One after another is sent, every few seconds.
class RequestsQueueModel : public Listener {
public:
    RequestsQueueModel(WebServices& services, CookieModel& store, Timers& timers);

    void _offer(const SendBattleEndRequest& request);
    void _offer(const CrashReportRequest& request);

    size_t _size() const { return m_queue.size(); }
    using Queue = std::deque<amf::Bytes>;  // each request by itself

private:
    template <class Request>
    void add(Request request);
    void sendFirst();
    template <class Request, class Response>
    bool sendAs(const Service<Request, Response>& service, const std::shared_ptr<OrderedRequest>& first);
    void answered(const AnyAnswer& answer);
    void takeFirst();
    void change(const std::function<void(Queue&)>& act);

    WebServices& m_services;
    CookieModel& m_store;
    Timers& m_timers;
    int m_timer = -1;
    bool m_isSending = false;
    Queue m_queue;
};

}  // namespace qor
