/*
 * Turns the command line into a running server. `main` passes the options from `read` to `run`,
 * which prepares the process and the data folder, completes the options, starts the web server and
 * the chat, and announces the address. Control then stays in `web.run()` until the server is
 * stopped. Errors at any stage are thrown up to `main`, which turns them into a message and an
 * exit code.
 */
#include <fmt/format.h>
#include <malloc.h>
#include <signal.h>
#include <sodium.h>
#include <sys/resource.h>

#include <filesystem>
#include <regex>

#include "base/files.h"
#include "base/log.h"
#include "messages/connection.h"
#include "server/chat.h"
#include "server/web.h"

namespace qor::server {
namespace {

// The default ports in this text are typed by hand, so change them together with the defaults in
// the option types.
constexpr const char* HELP =
    R"(Usage: serve [OPTION VALUE]...
  --host NAME          this machine's name or address, as players on other machines enter it;
                       without this option, only players on this machine can connect
  --port NUMBER        port of the server, TCP and UDP (default: 8400)
  --chat-port NUMBER   port of the chat, TCP (default: 5222); 0 starts no chat
  --data FOLDER        folder for all data of the server (default: ~/.local/share/qor-server)
  --certificate FILE   certificate for the host's name; needs --key. To renew it, replace the key's
                       file first, then the certificate's: the running server loads both.
                       Without this option, the server creates a self-signed certificate
  --key FILE           private key of the certificate
  --database ADDRESS   database that several servers share, such as "postgresql://dbname=qor host=..."
  --proxy ADDRESS      address of a proxy that passes on players' addresses in X-Forwarded-For,
                       such as 127.0.0.1
)";

struct Options {
    std::string host, data = defaultServerFolder(), database;
    WebOptions web;
    ChatOptions chat;
};

// Checks digits and length before `std::stoi`, which would throw exceptions of its own for an
// empty or a very long text. "70000" has only five digits and fails at the comparison; "-1" fails
// because of its sign; "0" is accepted.
unsigned short portOf(const std::string& text) {
    const bool isNumber = !text.empty() && text.find_first_not_of("0123456789") == text.npos;
    if (!isNumber || text.size() > 5 || std::stoi(text) > 65535) throw ArgumentError("invalid port: " + text);
    return static_cast<unsigned short>(std::stoi(text));
}

Options read(int count, char** texts) {
    Options options;
    // Names and values alternate: for `serve --port 9000 --host box`, `count` is 5 and `i` takes
    // the values 1 and 3.
    for (int i = 1; i < count; i += 2) {
        const std::string name = texts[i];
        // A final `--help` gives an error with no text, so that `main` prints just the help.
        if (i + 1 == count) throw ArgumentError(name == "--help" ? "" : name + " needs a value");
        const std::string value = texts[i + 1];
        if (name == "--host")
            options.host = value;
        else if (name == "--port")
            options.web.port = portOf(value);
        else if (name == "--chat-port")
            options.chat.port = portOf(value);
        else if (name == "--data")
            options.data = value;
        else if (name == "--certificate")
            options.web.certificate.chain = value;
        else if (name == "--key")
            options.web.certificate.key = value;
        else if (name == "--database")
            options.database = value;
        else if (name == "--proxy")
            options.web.proxies.insert(value);
        else
            throw ArgumentError("unknown option " + name);
    }
    if (options.data.empty())
        throw ArgumentError("there is no home folder: use --data to name a folder for the server's data");
    // The host becomes part of a URL and of a shell command in single quotes, so the whole text
    // must match the pattern.
    if (!options.host.empty() && !std::regex_match(options.host, std::regex(HOST_NAME_PATTERN)))
        throw ArgumentError("the host must be a plain name or an address like 192.168.1.5, not " +
                            options.host);
    if (options.web.certificate.chain.empty() != options.web.certificate.key.empty())
        throw ArgumentError("--certificate and --key must be used together");
    return options;
}

// Takes the options by value, because it fills in the database, the certificate and the chat's
// settings.
void run(Options options) {
    // A positive result only means that the library was initialized before, so just negative ones
    // are failures.
    if (sodium_init() < 0) throw Error("libsodium can't be initialized");
    // Each password check needs 32 MB. Keep freed memory, because requesting it from the kernel blocks all
    // threads.
    mallopt(M_TOP_PAD, 16 << 20);
    // The heap shrinks only when more than 1 GiB lies free at its end.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);

    signal(SIGPIPE, SIG_IGN);  // else a closed log pipe would end the server
    // Without special rights, a process can raise its soft limit only as far as the hard one.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;  // raises the limit, because each player needs a descriptor
    setrlimit(RLIMIT_NOFILE, &files);

    std::filesystem::create_directories(options.data);
    // Takes access from everybody but the owner, at each start and before this function writes to
    // the folder.
    std::filesystem::permissions(options.data, std::filesystem::perms::owner_all);
    if (options.database.empty())
        options.database = "sqlite3://db=\"" + options.data + "/players.db\" timeout=10";
    std::string fingerprintPart;
    // No authority vouches for a self-signed certificate, so its fingerprint becomes part of the
    // address that players receive. For a certificate from the options, that part stays empty.
    if (options.web.certificate.chain.empty()) {
        options.web.certificate = ownCertificate(options.data);
        fingerprintPart = "#" + fingerprint(options.web.certificate);
    }
    options.web.isPublic = !options.host.empty();

    registerMessages();
    Database database(options.database);
    Gateway gateway(database, options.data);
    // Binds the port in its constructor. If another server has the port, this throws before the
    // address file is overwritten. `Web` keeps a reference to the gateway, so the gateway must be
    // declared first and destroyed later.
    Web web(options.web, gateway);
    std::unique_ptr<Chat> chat;
    options.chat.host = options.host;
    options.chat.certificate = options.web.certificate;
    if (options.chat.port) chat = std::make_unique<Chat>(options.chat, web.ticketCheckUrl(), options.data);
    // The address names the chat port only if it isn't the default: 6000 gives "?chat=6000", and 0
    // gives "?chat=0".
    const std::string chatPart =
        options.chat.port == ChatOptions().port ? "" : fmt::format("?chat={}", options.chat.port);
    // Asks `web` for the port, because with `--port 0` the system chooses one.
    const std::string address =
        fmt::format("https://{}:{}/{}{}", options.host.empty() ? "localhost" : options.host, web.port(),
                    chatPart, fingerprintPart);
    writeFile(options.data + ADDRESS_FILE, address);
    if (options.host.empty())
        fmt::print("Only players on this machine are served: {}\n", address);
    else
        fmt::print("Players on other machines start: ./play --server '{}'\n", address);
    // Output to a pipe or a file is buffered, and `run` blocks, so without this a reader wouldn't
    // see the address while the server runs.
    std::fflush(stdout);
    web.run();
}

}  // namespace
}  // namespace qor::server

// Exits with 2 for a wrong command line, 1 if the server fails, and 0 after a normal stop.
int main(int count, char** texts) {
    using namespace qor;
    // Comes first so that messages during the start are logged. They go to stderr, which leaves
    // stdout to the address.
    addLogTarget(LogLevel::info, logToStderr());
    try {
        server::run(server::read(count, texts));
    } catch (const ArgumentError& error) {
        fmt::print(stderr, "{}\n{}", error.what(), server::HELP);
        return 2;
    } catch (const std::exception& error) {
        fmt::print(stderr, "The server can't run: {}\n", error.what());
        return 1;
    }
}
