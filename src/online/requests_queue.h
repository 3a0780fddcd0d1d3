#pragma once

#include <deque>

#include "base/clock.h"
#include "online/services.h"
#include "store/cookies.h"

namespace qor {

// Sends reports of battles and errors to the server. They are stored on disk until the server has accepted
// them.
class RequestsQueueModel : public Listener {
public:
    RequestsQueueModel(WebServices& services, CookieModel& store, Timers& timers);

    void _offer(const SendBattleEndRequest& request);
    void _offer(const CrashReportRequest& request);

    size_t _size() const { return m_queue.size(); }
    using Queue = std::deque<amf::Bytes>;  // serialized requests

private:
    template <class Request>
    void add(Request request);
    void sendFirst();
    template <class Request, class Response>
    bool sendIfType(const Service<Request, Response>& service,
                    const std::shared_ptr<OrderedRequest>& request);
    void resultReceived(const RequestResult& result);
    void removeFirst();
    void change(const std::function<void(Queue&)>& edit);

    WebServices& m_services;
    CookieModel& m_store;
    Timers& m_timers;
    int m_timer = -1;
    bool m_isSending = false;
    Queue m_queue;
};

}  // namespace qor
