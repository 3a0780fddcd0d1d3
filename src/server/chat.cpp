#include "server/chat.h"

#include <fmt/format.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "base/files.h"
#include "base/log.h"

namespace qor::server {
namespace {

constexpr Logger logger("server.Chat");

// A format string for the configuration of Prosody, the chat server.
constexpr const char* CONFIGURATION = R"(
interfaces = {{ {0} }}
c2s_ports = {{ {1} }}
c2s_direct_tls_ports = {{}}
data_path = "{2}"
pidfile = "{2}/prosody.pid"
plugin_paths = {{ "{3}" }}
run_as_root = true
log = {{ error = "*console" }} -- warnings would contain players' tickets
storage = "memory"

modules_enabled = {{ "disco", "limits", "ping", "qor_presence", "qor_restrictions", "saslauth", "tls" }}
modules_disabled = {{ "offline", "s2s" }}
limits = {{ c2s = {{ rate = "10kb/s" }} }}
c2s_stanza_size_limit = 65536
c2s_timeout = 30 -- seconds until login
ssl = {{ certificate = "{4}", key = "{5}" }}
c2s_require_encryption = {6}
allow_unencrypted_plain_auth = {7}
authentication = "qor"
qor_ticket_url = "{8}"

VirtualHost "{9}"
Component "conference.{9}" "muc"
    modules_enabled = {{ "qor_lobby" }}
    restrict_room_creation = true
    muc_room_default_history_length = 10
)";

constexpr int NOT_INSTALLED = 127;

int startProsody(const std::string& configuration) {
    const int process = fork();
    if (process != 0) return process;
    prctl(PR_SET_PDEATHSIG, SIGKILL);    // kills Prosody when the server ends, so that its port is free
    dup2(STDERR_FILENO, STDOUT_FILENO);  // Prosody logs to stdout, we log to stderr
    close_range(3, ~0U, 0);              // inherited sockets would keep our ports in use
    execlp("prosody", "prosody", "-F", "--config", configuration.c_str(), nullptr);
    _exit(NOT_INSTALLED);
}

void superviseProsody(const std::stop_token& end, const std::string& configuration,
                      const std::string& certificate) {
    std::error_code none;
    while (!end.stop_requested()) {
        const auto written = std::filesystem::last_write_time(certificate, none);
        const int process = startProsody(configuration);
        int status = 0;
        while (waitpid(process, &status, WNOHANG) == 0) {
            const bool isRenewed = std::filesystem::last_write_time(certificate, none) != written;
            if (end.stop_requested() || isRenewed)
                kill(process, SIGKILL);  // SIGTERM doesn't always work, and Prosody has no data to lose
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        if (end.stop_requested()) return;
        if (WIFEXITED(status) && WEXITSTATUS(status) == NOT_INSTALLED)
            return logger.error("no chat: Prosody isn't installed");
        logger.error("Prosody has ended and is restarted");
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
}

}  // namespace

Chat::Chat(const ChatOptions& options, const std::string& ticketCheckUrl, const std::string& dataFolder) {
    const bool isPublic = !options.host.empty();
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string folder = std::filesystem::absolute(dataFolder).string() + "/chat";
    const std::string configuration = folder + "/prosody.cfg.lua";
    std::filesystem::create_directories(folder + "/certs");  // Prosody logs an error if this doesn't exist
    // Listen on IPv4 and IPv6, because a client may try only one address of a host.
    std::string interfaces = isPublic ? R"("0.0.0.0")" : R"("127.0.0.1")";
    if (std::ifstream("/proc/net/if_inet6").peek() != EOF)
        interfaces += isPublic ? R"(, "::")" : R"(, "::1")";
    writeFile(configuration,
              fmt::format(CONFIGURATION, interfaces, options.port, folder,
                          (program.parent_path().parent_path() / "chat").string(),
                          std::filesystem::absolute(options.certificate.chain).string(),
                          std::filesystem::absolute(options.certificate.key).string(), isPublic, !isPublic,
                          ticketCheckUrl, isPublic ? options.host : "localhost"));
    m_supervisor = std::jthread(superviseProsody, configuration, options.certificate.chain);
}

}  // namespace qor::server
