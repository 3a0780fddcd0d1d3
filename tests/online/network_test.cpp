#include "online/network.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <thread>

constexpr std::string_view UNKNOWN = "silent.example";

// Who looks for this name has a server of names that doesn't answer.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
    if (name == UNKNOWN) {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        return EAI_AGAIN;
    }
    static const auto ask = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return ask(name, service, wanted, found);
}

namespace qor {
namespace {

TEST(NetworkTest, EndsWithoutWaitingForTheServersName) {
    const auto start = std::chrono::steady_clock::now();
    {
        Network network("https://" + std::string(UNKNOWN));
        network.get("/", [](int, const amf::Bytes&) {});
        while (network.wait(100)) continue;
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

}  // namespace
}  // namespace qor
