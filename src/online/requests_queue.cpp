#include "online/requests_queue.h"

#include <algorithm>

#include "base/amf/queue.h"
#include "base/texts.h"
#include "store/requests_queue_item.h"

namespace qor {
namespace {

constexpr const char* KEY = "requestsQueue";
constexpr int PAUSE = 5000;            // ms
constexpr int MOST_CRASHES = 200;      // an error in every frame makes thousands
constexpr size_t LONGEST_TEXT = 8192;  // of an error

// Kept as mere bytes: other versions of the game read them too.
RequestsQueueModel::Queue queueOf(const amf::Value& kept) {
    RequestsQueueModel::Queue queue;
    if (const auto list = kept.object<amf::Array>())
        for (const amf::Value& item : list->items)
            if (const auto request = item.object<amf::ByteArray>()) queue.push_back(request->bytes);
    if (const auto former = kept.object<Queue>())
        while (former->length() > 0)
            if (const auto item = former->_poll().object<RequestsQueueItem>())
                queue.push_back(amf::toBytes(item->request));
    return queue;
}

std::shared_ptr<OrderedRequest> requestOf(const amf::Bytes& kept) {
    try {
        return amf::Input(kept).readOptional<OrderedRequest>();
    } catch (const DataError&) {
        return nullptr;
    }
}

}  // namespace

RequestsQueueModel::RequestsQueueModel(WebServices& services, CookieModel& store, Timers& timers)
    : m_services(services), m_store(store), m_timers(timers), m_queue(queueOf(store.getCookie(KEY))) {
    m_timer = m_timers.interval(*this, PAUSE, [this] { sendFirst(); });
}

void RequestsQueueModel::_offer(const SendBattleEndRequest& request) { add(request); }

void RequestsQueueModel::_offer(const CrashReportRequest& request) {
    const auto isCrash = [](const amf::Bytes& kept) {
        return std::dynamic_pointer_cast<CrashReportRequest>(requestOf(kept)) != nullptr;
    };
    if (std::ranges::count_if(m_queue, isCrash) >= MOST_CRASHES || !request.UncaughtException) return;
    CrashReportRequest report = request;
    report.UncaughtException = std::make_shared<ExceptionVO>(*request.UncaughtException);
    std::string& text = report.UncaughtException->Message;
    text = truncateUtf8(std::move(text), LONGEST_TEXT);
    add(std::move(report));
}

// The player and the game's version may have changed by the time it is sent.
template <class Request>
void RequestsQueueModel::add(Request request) {
    if (request.Ticket.empty()) request.Ticket = m_services._ticket();
    request.V2 = SettingsMaster::_registrationSource;
    const amf::Bytes added = amf::toBytes(std::make_shared<Request>(std::move(request)));
    change([&](Queue& queue) { queue.push_back(added); });
    m_timers.clear(m_timer);
    m_timer = m_timers.interval(*this, PAUSE, [this] { sendFirst(); });
}

void RequestsQueueModel::sendFirst() {
    if (m_queue.empty() || m_isSending) return;
    const auto first = requestOf(m_queue.front());
    m_isSending =
        sendAs(SEND_BATTLE_START, first) || sendAs(SEND_BATTLE_END, first) || sendAs(CRASH_REPORT, first);
    if (!m_isSending) takeFirst();  // of a later version of the game
}

template <class Request, class Response>
bool RequestsQueueModel::sendAs(const Service<Request, Response>& service,
                                const std::shared_ptr<OrderedRequest>& first) {
    const auto request = std::dynamic_pointer_cast<Request>(first);
    if (request) m_services._invoke(service, *request, *this, &RequestsQueueModel::answered);
    return request != nullptr;
}

// What the server doesn't take goes behind the others, but only here: without a server the store would be
// written every few seconds.
void RequestsQueueModel::answered(const AnyAnswer& answer) {
    m_isSending = false;
    if (answer.end == End::done || answer.end == End::notAuthenticated)
        takeFirst();
    else
        std::rotate(m_queue.begin(), m_queue.begin() + 1, m_queue.end());
}

void RequestsQueueModel::takeFirst() {
    const amf::Bytes first = m_queue.front();
    change([&](Queue& queue) {
        const auto found = std::ranges::find(queue, first);
        if (found != queue.end()) queue.erase(found);  // else another window has sent it
    });
}

// Here and in the store, to which other windows add theirs.
void RequestsQueueModel::change(const std::function<void(Queue&)>& act) {
    act(m_queue);
    m_store.changeCookie(KEY, [&](const amf::Value& kept) {
        Queue queue = queueOf(kept);
        act(queue);
        const auto list = std::make_shared<amf::Array>();
        for (amf::Bytes& request : queue)
            list->items.push_back(std::make_shared<amf::ByteArray>(std::move(request)));
        return list;
    });
}

}  // namespace qor
