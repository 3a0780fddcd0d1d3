/*
 * Sends an order from one player to another and waits until it has arrived, once per iteration.
 * The benchmark starts its own server in a temporary folder, registers two players, brings them
 * into one room and only then begins to measure.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "messages/messages.h"
#include "online/room_proxy.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// Measures how long a message takes from one player to another on this machine, directly or through the
// server.
void messageToOther(benchmark::State& state, bool direct) {
    struct Guest : Listener {
        Guest(Network& network, const std::string& name) : player(network, name), room(network) {
            player.registerUser();
            room._clientAdded.add(*this, &Guest::added);
            room._messages("order").add(*this, &Guest::received);
        }
        void added(const std::string&) { otherHasJoined = true; }
        void received(const std::string&, const std::string&, const amf::Bytes&) { ++messages; }
        tools::Player player;
        RoomProxyV4 room;
        bool otherHasJoined = false;
        int messages = 0;
    };
    registerMessages();
    // mkdtemp replaces the X characters in this string itself, so the string is the real path when
    // the folder is removed at the end.
    std::string folder = std::filesystem::temp_directory_path() / "qor-server-XXXXXX";
    tools::RunningServer server(mkdtemp(folder.data()));
    Network network(server.address());
    Guest alice(network, "Alice"), robert(network, "Robert");
    const std::string game = alice.player.createGame();
    alice.room._connect(game, "Alice", alice.player.ticket);
    robert.room._connect(game, "Robert", robert.player.ticket);
    // Both guests use the same network object, so waiting through Alice's player also lets
    // Robert's events arrive.
    alice.player.waitFor([&] { return alice.otherHasJoined && robert.otherHasJoined; });
    if (direct) {
        alice.room._speakDirectly("Robert");
        robert.room._speakDirectly("Alice");
        // Only Alice's side is checked, because she is the one who sends.
        alice.player.waitFor([&] { return alice.room.isDirect("Robert"); });
    }
    const amf::Bytes order(100);
    for (auto _ : state) {
        // The count is read before sending, so that the loop ends with the arrival of this
        // message.
        const int before = robert.messages;
        alice.room._send("Robert", "order", order);
        while (robert.messages == before) network.wait(1000);
    }
    server.stop();
    std::filesystem::remove_all(folder);
}
BENCHMARK_CAPTURE(messageToOther, direct, true)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(messageToOther, relayed, false)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace qor
