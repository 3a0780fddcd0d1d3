#include "server/chat.h"

#include <fmt/format.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace qor::server {
namespace {

// 0: interface, 1: port, 2: data, 3: modules, 4: certificate, 5: key, 6: whether all must encrypt,
// 7: whether nobody needs to, 8: the game's server, 9: host
constexpr const char* CONFIGURATION = R"(
interfaces = {{ "{0}" }}
c2s_ports = {{ {1} }}
c2s_direct_tls_ports = {{}}
data_path = "{2}"
pidfile = "{2}/prosody.pid"
plugin_paths = {{ "{3}" }}
run_as_root = true
log = {{ warn = "*console" }}
storage = "memory"

modules_enabled = {{ "disco", "limits", "ping", "qor_presence", "saslauth", "tls" }}
modules_disabled = {{ "offline", "s2s" }}
limits = {{ c2s = {{ rate = "10kb/s" }} }}
c2s_stanza_size_limit = 65536
ssl = {{ certificate = "{4}", key = "{5}" }}
c2s_require_encryption = {6}
allow_unencrypted_plain_auth = {7}
authentication = "qor"
qor_server = "{8}"

VirtualHost "{9}"
Component "conference.{9}" "muc"
    modules_enabled = {{ "qor_lobby" }}
    restrict_room_creation = true
    muc_room_default_history_length = 10
)";

}  // namespace

Chat::Chat(const ChatOptions& options, unsigned short serverPort, const std::string& dataFolder) {
    const bool isPublic = !options.host.empty();
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string folder = std::filesystem::absolute(dataFolder).string() + "/chat";
    const std::string configuration = folder + "/prosody.cfg.lua";
    std::filesystem::create_directories(folder);
    std::ofstream(configuration) << fmt::format(
        CONFIGURATION, isPublic ? "0.0.0.0" : "127.0.0.1", options.port, folder,
        (program.parent_path().parent_path() / "chat").string(),
        std::filesystem::absolute(options.certificate.chain).string(),
        std::filesystem::absolute(options.certificate.key).string(), isPublic, !isPublic,
        fmt::format("https://127.0.0.1:{}", serverPort), isPublic ? options.host : "localhost");

    m_process = fork();
    if (m_process != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    execlp("prosody", "prosody", "-F", "--config", configuration.c_str(), nullptr);
    constexpr std::string_view MISSING = "There is no chat: prosody isn't installed.\n";
    [[maybe_unused]] const auto written = write(STDERR_FILENO, MISSING.data(), MISSING.size());
    _exit(127);
}

Chat::~Chat() {
    kill(m_process, SIGTERM);
    waitpid(m_process, nullptr, 0);
}

}  // namespace qor::server
