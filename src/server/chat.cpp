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

// 0: interfaces, 1: port, 2: data, 3: modules, 4: certificate, 5: key, 6: whether all must encrypt,
// 7: whether nobody needs to, 8: where it asks the game's server, 9: host
constexpr const char* CONFIGURATION = R"(
interfaces = {{ {0} }}
c2s_ports = {{ {1} }}
c2s_direct_tls_ports = {{}}
data_path = "{2}"
pidfile = "{2}/prosody.pid"
plugin_paths = {{ "{3}" }}
run_as_root = true
log = {{ error = "*console" }} -- warnings quote what players send, with their tickets
storage = "memory"

modules_enabled = {{ "disco", "limits", "ping", "qor_presence", "qor_ways", "saslauth", "tls" }}
modules_disabled = {{ "offline", "s2s" }}
limits = {{ c2s = {{ rate = "10kb/s" }} }}
c2s_stanza_size_limit = 65536
c2s_timeout = 30 -- for who doesn't log in
ssl = {{ certificate = "{4}", key = "{5}" }}
c2s_require_encryption = {6}
allow_unencrypted_plain_auth = {7}
authentication = "qor"
qor_gate = "{8}"

VirtualHost "{9}"
Component "conference.{9}" "muc"
    modules_enabled = {{ "qor_lobby" }}
    restrict_room_creation = true
    muc_room_default_history_length = 10
)";

constexpr int NOT_INSTALLED = 127;

int start(const std::string& configuration) {
    const int process = fork();
    if (process != 0) return process;
    prctl(PR_SET_PDEATHSIG, SIGKILL);    // the next one needs its port at once
    dup2(STDERR_FILENO, STDOUT_FILENO);  // where logs go
    close_range(3, ~0U, 0);              // the next server needs its own ports too
    execlp("prosody", "prosody", "-F", "--config", configuration.c_str(), nullptr);
    _exit(NOT_INSTALLED);
}

void keep(const std::stop_token& end, const std::string& configuration, const std::string& certificate) {
    std::error_code none;
    while (!end.stop_requested()) {
        const auto written = std::filesystem::last_write_time(certificate, none);
        const int process = start(configuration);
        int status = 0;
        while (waitpid(process, &status, WNOHANG) == 0) {
            const bool isRenewed = std::filesystem::last_write_time(certificate, none) != written;
            if (end.stop_requested() || isRenewed) kill(process, SIGKILL);  // it keeps nothing, and may hang
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        if (end.stop_requested()) return;
        if (WIFEXITED(status) && WEXITSTATUS(status) == NOT_INSTALLED)
            return logger.error("there is no chat: prosody isn't installed");
        logger.error("the chat has ended, and is started again");
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
}

}  // namespace

Chat::Chat(const ChatOptions& options, const std::string& gate, const std::string& dataFolder) {
    const bool isPublic = !options.host.empty();
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string folder = std::filesystem::absolute(dataFolder).string() + "/chat";
    const std::string configuration = folder + "/prosody.cfg.lua";
    std::filesystem::create_directories(folder + "/certs");  // it looks there too
    // Players may try only one address of a host, also of "localhost".
    std::string interfaces = isPublic ? R"("0.0.0.0")" : R"("127.0.0.1")";
    if (std::ifstream("/proc/net/if_inet6").peek() != EOF)
        interfaces += isPublic ? R"(, "::")" : R"(, "::1")";
    writeFile(configuration, fmt::format(CONFIGURATION, interfaces, options.port, folder,
                                         (program.parent_path().parent_path() / "chat").string(),
                                         std::filesystem::absolute(options.certificate.chain).string(),
                                         std::filesystem::absolute(options.certificate.key).string(),
                                         isPublic, !isPublic, gate, isPublic ? options.host : "localhost"));
    m_keeper = std::jthread(keep, configuration, options.certificate.chain);
}

}  // namespace qor::server
