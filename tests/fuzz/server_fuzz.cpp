// Sends random bytes to the server, as a client that isn't logged in. Each request must be answered or
// refused.
#include <sodium.h>

#include <cstdlib>

#include "messages/stun.h"
#include "server/gateway.h"
#include "server/rooms.h"

using namespace qor;
using namespace qor::server;

namespace {

struct FakeMember : Member {
    using Member::Member;
    void send(const amf::Bytes& message) override { readRoomCalls(message); }
    size_t queuedBytes() const override { return 0; }
    void disconnect() override {}
};

struct TestServer {
    TestServer() {
        if (sodium_init() < 0 || !mkdtemp(folder.data())) std::abort();
        registerMessages();
        rooms.enter("room", alice);
        rooms.enter("room", robert);
    }
    std::string folder = "/tmp/qor-fuzz-XXXXXX";
    Database database{"sqlite3://db=:memory:"};
    Gateway gateway{database, folder};
    Rooms rooms;
    FakeMember alice{"Alice"}, robert{"Robert"};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static TestServer server;
    if (size == 0) return 0;
    const std::span<const uint8_t> bytes(data + 1, size - 1);
    static int callers = 0;
    Caller caller{std::to_string(++callers)};  // a new address each time, because of the rate limits
    try {
        if (data[0] % 3 == 0) readAnswer(server.gateway.answer(bytes, caller));
        size_t relayedBytes = 0;
        if (data[0] % 3 == 1)
            for (const RoomCall& call : readRoomCalls(bytes))
                server.rooms.receive("room", server.alice, call, relayedBytes);
        if (data[0] % 3 == 2) answerStunRequest(bytes, {10, 0, 0, 1}, 1);
    } catch (const DataError&) {
    }
    if (!caller.player.empty()) std::abort();
    return 0;
}
