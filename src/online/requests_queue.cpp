#include "online/requests_queue.h"

#include <algorithm>

#include "base/amf/queue.h"
#include "base/texts.h"
#include "store/requests_queue_item.h"

namespace qor {
namespace {

constexpr const char* KEY = "requestsQueue";
constexpr int SEND_INTERVAL = 5000;      // ms
constexpr int MAX_ERROR_REPORTS = 200;   // limited because an error may occur in every frame
constexpr size_t MAX_ERROR_SIZE = 8192;  // bytes of an error's text

// Reads the stored queue, also in the format of older versions. Each request is a separate byte array, so
// that versions of the game that don't know one request can still read the others.
RequestsQueueModel::Queue readQueue(const amf::Value& stored) {
    RequestsQueueModel::Queue queue;
    if (const auto list = stored.object<amf::Array>())
        for (const amf::Value& item : list->items)
            if (const auto request = item.object<amf::ByteArray>()) queue.push_back(request->bytes);
    if (const auto oldQueue = stored.object<Queue>())
        while (oldQueue->length() > 0)
            if (const auto item = oldQueue->_poll().object<RequestsQueueItem>())
                queue.push_back(amf::toBytes(item->request));
    return queue;
}

std::shared_ptr<OrderedRequest> readRequest(const amf::Bytes& stored) {
    try {
        return amf::Input(stored).readOptional<OrderedRequest>();
    } catch (const DataError&) {
        return nullptr;
    }
}

}  // namespace

RequestsQueueModel::RequestsQueueModel(WebServices& services, CookieModel& store, Timers& timers)
    : m_services(services), m_store(store), m_timers(timers), m_queue(readQueue(store.getCookie(KEY))) {
    m_timer = m_timers.interval(*this, SEND_INTERVAL, [this] { sendFirst(); });
}

void RequestsQueueModel::_offer(const SendBattleEndRequest& request) { add(request); }

void RequestsQueueModel::_offer(const CrashReportRequest& request) {
    const auto isCrash = [](const amf::Bytes& stored) {
        return std::dynamic_pointer_cast<CrashReportRequest>(readRequest(stored)) != nullptr;
    };
    if (std::ranges::count_if(m_queue, isCrash) >= MAX_ERROR_REPORTS || !request.UncaughtException) return;
    CrashReportRequest report = request;
    report.UncaughtException = std::make_shared<ExceptionVO>(*request.UncaughtException);
    std::string& text = report.UncaughtException->Message;
    text = truncateUtf8(std::move(text), MAX_ERROR_SIZE);
    add(std::move(report));
}

// Stores the ticket and game version with the request, because they may change before it is sent.
template <class Request>
void RequestsQueueModel::add(Request request) {
    if (request.Ticket.empty()) request.Ticket = m_services._ticket();
    request.V2 = SettingsMaster::_registrationSource;
    const amf::Bytes added = amf::toBytes(std::make_shared<Request>(std::move(request)));
    change([&](Queue& queue) { queue.push_back(added); });
    m_timers.clear(m_timer);
    m_timer = m_timers.interval(*this, SEND_INTERVAL, [this] { sendFirst(); });
}

void RequestsQueueModel::sendFirst() {
    if (m_queue.empty() || m_isSending) return;
    const auto first = readRequest(m_queue.front());
    m_isSending = sendIfType(SEND_BATTLE_START, first) || sendIfType(SEND_BATTLE_END, first) ||
                  sendIfType(CRASH_REPORT, first);
    if (!m_isSending) removeFirst();  // an unknown request, stored by a later version of the game
}

template <class Request, class Response>
bool RequestsQueueModel::sendIfType(const Service<Request, Response>& service,
                                    const std::shared_ptr<OrderedRequest>& request) {
    const auto typed = std::dynamic_pointer_cast<Request>(request);
    if (typed) m_services._invoke(service, *typed, *this, &RequestsQueueModel::resultReceived);
    return typed != nullptr;
}

// Moves a failed request to the end of the queue in memory, but not on disk: otherwise the file would be
// written every few seconds while the server is unavailable.
void RequestsQueueModel::resultReceived(const RequestResult& result) {
    m_isSending = false;
    if (result.code == ResultCode::success || result.code == ResultCode::notAuthenticated)
        removeFirst();
    else
        std::rotate(m_queue.begin(), m_queue.begin() + 1, m_queue.end());
}

void RequestsQueueModel::removeFirst() {
    const amf::Bytes first = m_queue.front();
    change([&](Queue& queue) {
        const auto found = std::ranges::find(queue, first);
        if (found != queue.end()) queue.erase(found);  // another running copy of the game may have removed it
    });
}

// Changes the queue in memory and on disk. The stored queue may also contain requests from other running
// copies of the game.
void RequestsQueueModel::change(const std::function<void(Queue&)>& edit) {
    edit(m_queue);
    m_store.changeCookie(KEY, [&](const amf::Value& stored) {
        Queue queue = readQueue(stored);
        edit(queue);
        const auto list = std::make_shared<amf::Array>();
        for (amf::Bytes& request : queue)
            list->items.push_back(std::make_shared<amf::ByteArray>(std::move(request)));
        return list;
    });
}

}  // namespace qor
