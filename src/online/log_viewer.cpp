/*
 * Formats log events and sends them to a viewer over one TCP connection. logEvent() formats the
 * text on the caller's thread and posts it to the io_context; the queue and the socket are touched
 * only when poll() or the destructor runs that context. The first message starts the connection,
 * and each finished write starts the next, so messages arrive in order.
 */
#include "online/log_viewer.h"

#include <fmt/chrono.h>

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/write.hpp>
#include <deque>
#include <regex>

#include "base/errors.h"
#include "display/html_text.h"
#include "messages/encoding.h"

namespace qor {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

constexpr const char* LOGGER_NAME = "online.SOSLoggingTarget";

// Marks the lines of this run with a random id until _setId() replaces it with the player's name.
std::string& id() {
    static std::string id = randomId(8);
    return id;
}

// Returns the event as XML for the log viewer. If the text has several lines, the first becomes a title.
std::string format(const LogEvent& event) {
    using namespace std::chrono;
    // Indexed by the event's level, so the order must match LogLevel.
    static constexpr const char* LEVELS[] = {"DEBUG", "INFO", "WARN", "ERROR", "FATAL"};
    const auto now = time_point_cast<milliseconds>(system_clock::now());
    const std::time_t second = system_clock::to_time_t(now);
    // Escape the whole text before it is put between the tags, so that characters such as < in a
    // message can't break the XML.
    const std::string text =
        escapeHtml(fmt::format("{:%H:%M:%S}.{:03} {} {} {}", fmt::localtime(second),
                               now.time_since_epoch().count() % 1000, event.logger, id(), event.text));
    const size_t end = text.find('\n');
    const char* const level = LEVELS[static_cast<int>(event.level)];
    std::string message = end == text.npos
                              ? fmt::format("!SOS<showMessage key=\"{}\">{}</showMessage>\n", level, text)
                              : fmt::format(
                                    "!SOS<showFoldMessage "
                                    "key=\"{}\"><title>{}</title><message>{}</message></showFoldMessage>\n",
                                    level, text.substr(0, end), text.substr(end + 1));
    // The zero character is part of the message, so it is appended to the string explicitly.
    return message + '\0';
}

}  // namespace

struct SOSLoggingTarget::Connection {
    void add(std::string text) {
        unsent.push_back(std::move(text));
        // exchange() returns the old value, so only the first message starts connecting, and a
        // failed connection isn't tried again.
        if (!std::exchange(hasStarted, true))
            asio::async_connect(socket, endpoints, [this](error_code error, const tcp::endpoint&) {
                isConnected = !error;
                if (error)
                    logToStderr()(
                        {LogLevel::warn, LOGGER_NAME, "The log viewer can't be reached: " + error.message()});
                send();
            });
        // Without a connection only the newest messages are kept: with a limit of 20, the 21st
        // pushes out the first. While connected, nothing is dropped here, because a running write
        // still uses the front of the queue.
        if (!isConnected && unsent.size() > maxHistory) unsent.pop_front();
        // With more than one message in the queue, a write is already running and its handler will
        // continue. Starting a second one would mix their bytes.
        if (unsent.size() == 1) send();
    }
    void send() {
        if (!isConnected || unsent.empty()) return;
        // The buffer only refers to the string, so the message stays in the queue until the write
        // has finished. Adding to the end of a deque doesn't move it.
        asio::async_write(socket, asio::buffer(unsent.front()), [this](error_code error, size_t) {
            isConnected = !error;
            unsent.pop_front();
            send();
        });
    }

    asio::io_context io{1};
    tcp::socket socket{io};
    tcp::resolver::results_type endpoints;
    size_t maxHistory;
    std::deque<std::string> unsent;
    bool hasStarted = false, isConnected = false;
};

SOSLoggingTarget::SOSLoggingTarget(const std::string& viewer, size_t maxHistory)
    : m_connection(std::make_unique<Connection>()) {
    std::smatch parts;
    // The third group is the port without its colon. At most five digits are accepted, so stoi()
    // below can't overflow.
    if (!std::regex_match(viewer, parts, std::regex("([^:]+)(:([0-9]{1,5}))?")))
        throw ArgumentError("'" + viewer + "' isn't a log viewer's address, such as localhost:4444");
    const std::string port = parts[3].matched ? parts[3].str() : "4444";
    if (std::stoi(port) <= 1024) throw ArgumentError("port <= 1024 is not allowed");
    m_connection->maxHistory = maxHistory;
    error_code error;
    m_connection->endpoints = tcp::resolver(m_connection->io).resolve(parts[1].str(), port, error);
    if (error) throw ArgumentError("the log viewer's host can't be found: " + error.message());
}

// Sends the last messages, which often tell why the game has ended.
SOSLoggingTarget::~SOSLoggingTarget() {
    // An io_context that has run out of work stays stopped until restart(). run_for() returns
    // early when nothing is left, so 100 ms is only the longest delay.
    m_connection->io.restart();
    m_connection->io.run_for(std::chrono::milliseconds(100));
}

void SOSLoggingTarget::logEvent(const LogEvent& event) {
    asio::post(m_connection->io, [this, text = format(event)] { m_connection->add(text); });
}

void SOSLoggingTarget::poll() {
    // Without restart(), poll() would do nothing once the context had run out of work.
    m_connection->io.restart();
    m_connection->io.poll();
}

void SOSLoggingTarget::_setId(const std::string& player) { id() = "#" + player; }

}  // namespace qor
