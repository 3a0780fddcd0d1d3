#include "online/requests_queue.h"

#include <algorithm>

#include "base/texts.h"

namespace qor {
namespace {

constexpr const char* KEY = "requestsQueue";
constexpr int PAUSE = 5000;            // ms
constexpr int MOST_CRASHES = 200;      // an error in every frame makes thousands
constexpr size_t LONGEST_TEXT = 8192;  // of an error

// Kept as mere bytes: the store is read before the messages are known, and by other versions of the game.
amf::Value toKeep(const std::shared_ptr<OrderedRequest>& request) {
    return std::make_shared<amf::ByteArray>(amf::toBytes(request));
}
std::shared_ptr<OrderedRequest> fromKept(const amf::Value& kept) {
    const auto bytes = kept.object<amf::ByteArray>();
    try {
        return bytes ? amf::Input(bytes->bytes).readOptional<OrderedRequest>() : nullptr;
    } catch (const DataError&) {
        return nullptr;
    }
}

}  // namespace

RequestsQueueModel::RequestsQueueModel(WebServices& services, CookieModel& store, Timers& timers)
    : m_services(services), m_store(store), m_timers(timers) {
    if (const auto list = store.getCookie(KEY).object<amf::Array>())
        for (const amf::Value& item : list->items)
            if (auto request = fromKept(item)) m_queue.push_back(std::move(request));
    m_timer = m_timers.interval(*this, PAUSE, [this] { sendFirst(); });
}

void RequestsQueueModel::_offer(const SendBattleStartRequest& request) { add(request); }
void RequestsQueueModel::_offer(const SendBattleEndRequest& request) { add(request); }

void RequestsQueueModel::_offer(const CrashReportRequest& request) {
    const auto isCrash = [](const auto& kept) {
        return std::dynamic_pointer_cast<CrashReportRequest>(kept) != nullptr;
    };
    if (std::ranges::count_if(m_queue, isCrash) >= MOST_CRASHES || !request.UncaughtException) return;
    CrashReportRequest report = request;
    report.UncaughtException = std::make_shared<ExceptionVO>(*request.UncaughtException);
    std::string& text = report.UncaughtException->Message;
    text = shortened(std::move(text), LONGEST_TEXT);
    add(std::move(report));
}

// The player may have changed by the time it is sent.
template <class Request>
void RequestsQueueModel::add(Request request) {
    if (request.Ticket.empty()) request.Ticket = m_services._ticket();
    m_queue.push_back(std::make_shared<Request>(std::move(request)));
    save();
    m_timers.clear(m_timer);
    m_timer = m_timers.interval(*this, PAUSE, [this] { sendFirst(); });
}

void RequestsQueueModel::sendFirst() {
    if (m_queue.empty() || m_isSending) return;
    m_isSending = sendAs(SEND_BATTLE_START) || sendAs(SEND_BATTLE_END) || sendAs(CRASH_REPORT);
    if (m_isSending) return;
    m_queue.pop_front();  // of a later version of the game
    save();
}

template <class Request, class Response>
bool RequestsQueueModel::sendAs(const Service<Request, Response>& service) {
    const auto request = std::dynamic_pointer_cast<Request>(m_queue.front());
    if (request) m_services._invoke(service, *request, *this, &RequestsQueueModel::answered<Response>);
    return request != nullptr;
}

// What the server can't take now goes behind the others.
void RequestsQueueModel::answered(End end) {
    m_isSending = false;
    if (end == End::refused || end == End::fault) return;
    if (end != End::done && end != End::notAuthenticated) m_queue.push_back(m_queue.front());
    m_queue.pop_front();
    save();
}

void RequestsQueueModel::save() {
    const auto list = std::make_shared<amf::Array>();
    for (const auto& request : m_queue) list->items.push_back(toKeep(request));
    m_store.setCookie(KEY, list);
}

}  // namespace qor
