/*
 * Plays battles with random orders between two processes that simulate the same world, and
 * compares a hash of both worlds for each tick. By default, the program starts the given
 * executable with "--joiner", connects to it through two pipes and sends it one command per
 * battle; both processes then run the same frame loop in step. If the worlds differ, the same seed
 * is played again up to that tick, so that both worlds can be compared as text. Other arguments
 * choose battles over a server or the recording of a scripted duel.
 */
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "tools/battle/scripted_player.h"
#include "tools/peers/online_peer.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: peers PROGRAM [BATTLES] [TICKS] [FIRST_SEED]\n"
    "Plays random battles between this program and another build of it, which runs in a separate process.\n"
    "Checks that both worlds are equal after every tick.\n"
    "       peers SERVER host NAME [BATTLES] [TICKS] [FIRST_SEED] [SPEED]\n"
    "       peers SERVER join NAME HOST [BATTLES]\n"
    "The same over a server, also between different machines. SERVER is the address that the server prints\n"
    "at its start. SPEED is in ticks per second; by default, the battles run as fast as possible.\n"
    "       peers --record HOST_FILE JOINER_FILE\n"
    "Plays one battle between two scripted players and writes their orders to these files.\n";

int numberAt(const std::vector<std::string>& arguments, size_t index, int defaultValue) {
    return arguments.size() > index ? numberOf(arguments[index]) : defaultValue;
}

constexpr int MAP = 1;
// A message arrives 4 to 7 frames after it was handed over: the fixed delay plus 0 to 3 random
// frames.
constexpr LinkQuality LINK{.delay = 4, .jitter = 3};

// Exchanges packets with the other process.
class Pipe {
public:
    Pipe(int in, int out) : m_in(fdopen(in, "r")), m_out(fdopen(out, "w")) {}

    // A packet is its size as a 4-byte integer, then the body, so that the reader can find its end
    // in the byte stream. The flush is needed because the other process waits for the packet
    // before it goes on.
    void writePacket(const amf::Output& body) {
        amf::Output packet;
        packet.writeInt(static_cast<int>(body.bytes().size()));
        packet.writeRaw(body.bytes().data(), body.bytes().size());
        const size_t size = packet.bytes().size();
        if (std::fwrite(packet.bytes().data(), 1, size, m_out) != size || std::fflush(m_out) != 0)
            throw DataError("the other process has ended");
    }
    amf::Bytes readPacket() { return read(static_cast<size_t>(amf::Input(read(4)).readInt())); }

private:
    // Blocks until all bytes are there. A short count means that the stream has ended or failed,
    // which happens when the other process exits.
    amf::Bytes read(size_t size) {
        amf::Bytes bytes(size);
        if (std::fread(bytes.data(), 1, size, m_in) != size) throw DataError("the other process has ended");
        return bytes;
    }

    FILE *m_in, *m_out;
};

struct Outcome {
    int tick = -1;      // when the worlds first differed or an error occurred; -1 if neither happened
    std::string state;  // the world as text, at the tick `describeAt`
    std::string error;
    size_t bytes = 0;  // sent by this side
    size_t entities = 0;
};

// Plays one battle. In each frame, both processes exchange their messages and the hash of their latest tick.
// Stops when the worlds differ, unless `describeAt` is the tick at which to describe the world.
Outcome fight(int side, uint64_t seed, int ticks, int describeAt, Pipe& pipe) {
    // The seeds depend only on the battle and the side, so a second run with the same command
    // repeats the battle. For seed 3, the peers get 3000 and 3100.
    Peer peer(side, MAP, LINK, seed * 1000 + static_cast<uint64_t>(side) * 100);
    Random random(seed * 77 + static_cast<uint64_t>(side));
    // The index in these lists is the tick. Slot 0 is a placeholder that is equal on both sides,
    // so the comparison starts at 1.
    std::vector<uint64_t> hashes{0}, peerHashes{0};
    Outcome outcome;
    for (size_t compared = 1; static_cast<int>(compared) <= ticks;) {
        amf::Output out;
        const bool hasTicked = peer.frame();
        const int tick = peer.world()._getCurrentTick();
        // A frame may pass without a tick. Random numbers are drawn only after a tick, which ties
        // the orders to ticks and not to frames.
        if (hasTicked) {
            if (tick == describeAt) outcome.state = describeState(peer.world());
            if (random.between(0, 9) == 0) peer.giveRandomOrder();
            hashes.push_back(peer.world().hash());
        }
        // Without a new tick, the latest hash is sent again, which keeps the packet layout
        // constant. The flag tells the reader to ignore it.
        out.writeBool(hasTicked);
        out.writeLong(hashes.back());
        const std::vector<Message> sent = peer.room().takeSent();
        out.writeInt(static_cast<int>(sent.size()));
        for (const Message& message : sent) {
            out.writeText(message.method);
            out.writeInt(static_cast<int>(message.payload.size()));
            out.writeRaw(message.payload.data(), message.payload.size());
        }
        // Both sides write before they read. If both read first, each would wait for the other
        // forever.
        pipe.writePacket(out);

        const amf::Bytes packet = pipe.readPacket();
        amf::Input in(packet);
        const bool peerHasTicked = in.readBool();
        const uint64_t hash = in.readLong();
        if (peerHasTicked) peerHashes.push_back(hash);
        std::vector<Message> received;
        for (int count = in.readInt(); count > 0; --count) {
            std::string method = in.readText();
            const auto payload = in.readRaw(static_cast<size_t>(in.readInt()));
            received.push_back({std::move(method), {payload.begin(), payload.end()}});
        }
        // The messages aren't delivered here. They wait in the room until their simulated delay is
        // over.
        peer.room().receiveLater(std::move(received));

        // One side can be ahead, so only ticks that both have finished are compared. With own
        // hashes up to tick 12 and the peer's up to 10, this stops after 10. Both processes hold
        // the same two lists, just swapped, so `compared` advances equally in both.
        for (; compared < std::min(hashes.size(), peerHashes.size()); ++compared)
            if (hashes[compared] != peerHashes[compared] && outcome.tick < 0)
                outcome.tick = static_cast<int>(compared);
        outcome.error = peer.error();
        if (!outcome.error.empty() && outcome.tick < 0) outcome.tick = tick;
        // A run that describes a world goes on after a difference, because it has to reach the
        // tick `describeAt` in both processes.
        if (outcome.tick >= 0 && describeAt < 0) break;
    }
    outcome.bytes = peer.room().bytesSent();
    outcome.entities = peer.world()._getReferencesDictionary().entities().size();
    return outcome;
}

// Tells the joiner's process to play a battle. With 0 ticks, that process ends.
struct Command {
    int seed, ticks, describeAt;
};

void runJoiner(Pipe& host) {
    while (true) {
        const amf::Bytes packet = host.readPacket();
        amf::Input in(packet);
        // Braces guarantee evaluation from left to right, so the numbers are read in the order in
        // which play() writes them.
        const Command command{in.readInt(), in.readInt(), in.readInt()};
        if (command.ticks == 0) return;
        const Outcome outcome = fight(1, command.seed, command.ticks, command.describeAt, host);
        amf::Output out;
        // The state is sent after each battle, even if nothing was described, because play() reads
        // exactly one packet after its own fight().
        out.writeRaw(outcome.state.data(), outcome.state.size());
        host.writePacket(out);
    }
}

// Compares line by line. Each line of both texts ends with a newline, so a text that is used up
// yields an empty line, which differs from the next line of the longer one.
std::string firstDifference(const std::string& a, const std::string& b) {
    size_t lineA = 0, lineB = 0;
    while (lineA < a.size() || lineB < b.size()) {
        const std::string valueA = a.substr(lineA, a.find('\n', lineA) - lineA);
        const std::string valueB = b.substr(lineB, b.find('\n', lineB) - lineB);
        if (valueA != valueB) return "host    " + valueA + "\njoiner  " + valueB;
        lineA += valueA.size() + 1;
        lineB += valueB.size() + 1;
    }
    return "no difference in the described values";
}

struct Round {
    Outcome host;
    std::string joinerState;
};

// Runs the host's half of a battle. The joiner starts its half when it gets the command, so
// fight() must follow at once: its first packet is the next thing the joiner reads.
Round play(Pipe& joiner, const Command& command) {
    amf::Output out;
    out.writeInt(command.seed);
    out.writeInt(command.ticks);
    out.writeInt(command.describeAt);
    joiner.writePacket(out);
    // The joiner ends without an answer to this command, so there is no packet to read.
    if (command.ticks == 0) return {};
    Round round;
    round.host = fight(0, command.seed, command.ticks, command.describeAt, joiner);
    const amf::Bytes state = joiner.readPacket();
    round.joinerState.assign(state.begin(), state.end());
    return round;
}

// Starts the joiner with its standard input and output connected to two pipes, one for each
// direction. The result holds the ends that this process keeps.
Pipe start(const std::string& program) {
    int toJoiner[2], fromJoiner[2];
    if (pipe(toJoiner) || pipe(fromJoiner)) throw DataError("can't create pipes");
    if (fork() == 0) {
        dup2(toJoiner[0], 0);
        dup2(fromJoiner[1], 1);
        // After dup2, the joiner needs none of the original descriptors. If it kept the write end
        // of its own input, it would never see the end of that input when the host exits.
        for (const int end : {toJoiner[0], toJoiner[1], fromJoiner[0], fromJoiner[1]}) close(end);
        execl(program.c_str(), program.c_str(), "--joiner", nullptr);
        // Reached only if execl fails. _exit skips the exit handlers and the buffered output that
        // were copied from the parent.
        _exit(127);
    }
    // Without closing these copies, the parent would hold a write end of the pipe that it reads
    // from, and would wait forever after the joiner has ended.
    close(toJoiner[0]);
    close(fromJoiner[1]);
    return {fromJoiner[0], toJoiner[1]};
}

int host(const std::string& program, int battles, int ticks, int firstSeed) {
    Pipe joiner = start(program);
    size_t bytes = 0, entities = 0;
    for (int seed = firstSeed; seed < firstSeed + battles; ++seed) {
        const Round round = play(joiner, {seed, ticks, -1});
        bytes += round.host.bytes;
        entities += round.host.entities;
        if (round.host.tick < 0) continue;
        fmt::print("seed {}: the worlds differ after tick {} {}\n", seed, round.host.tick, round.host.error);
        // If the worlds first differ after tick 120, the second run has 121 ticks and describes
        // the world at 120. The additional tick also keeps the number above 0, which would end the
        // joiner.
        const Round again = play(joiner, {seed, round.host.tick + 1, round.host.tick});
        fmt::print("{}\n", firstDifference(again.host.state, again.joinerState));
        return 1;
    }
    // Ends the joiner, then waits for its exit.
    play(joiner, {0, 0, 0});
    wait(nullptr);
    // The average is per battle and tick, then multiplied by the ticks per second. For example,
    // 1,000,000 bytes in 10 battles of 5000 ticks are 20 bytes per tick.
    fmt::print(
        "{} battles of {} ticks with {} units and towers: equal after every tick; the host sent {:.0f} "
        "bytes per second\n",
        battles, ticks, entities,
        static_cast<double>(bytes) / battles / ticks * GameConfig::REFERENCE_GAME_SPEED);
    return 0;
}

// Runs both players in this process. Each line of a file is the tick at which the script gave an
// order, a space and the order.
int record(const std::string& hostFile, const std::string& joinerFile) {
    Duel duel(MAP, LINK, LINK, 1);
    struct RecordedPlayer {
        Peer& peer;
        ScriptedPlayer script;
        std::ofstream file;
    } players[] = {{duel.host,
                    {"newcomer", 1, duel.host.me(), duel.host.enemy(), duel.host.dispatcher()},
                    std::ofstream(hostFile)},
                   {duel.joiner,
                    {"steady", 2, duel.joiner.me(), duel.joiner.enemy(), duel.joiner.dispatcher()},
                    std::ofstream(joinerFile)}};
    for (RecordedPlayer& player : players) player.script.firstAttackTick = 9000;
    // The loop goes on until both peers know the loser, as messages are delayed and one may learn
    // it some frames later.
    while (!duel.host.loser() || !duel.joiner.loser()) {
        for (RecordedPlayer& player : players) {
            // The script thinks once per tick. In a frame without a tick, it would see the same
            // world again.
            if (!player.peer.frame()) continue;
            const int tick = player.peer.world()._getCurrentTick();
            for (const std::string& order : player.script.think())
                player.file << tick << " " << order << "\n";
        }
        duel.exchangeMessages();
    }
    fmt::print("{} lost at tick {}\n", Peer::NAMES[*duel.host.loser()], duel.host.world()._getCurrentTick());
    return 0;
}

// Plays battles over a server, as host or joiner.
int fightOnline(const std::vector<std::string>& arguments) {
    registerMessages();
    const bool isHost = arguments[1] == "host";
    // The joiner has the host's name at index 3, so its number of battles comes one place later.
    // It needs no further numbers, because the host sends the rules of each battle.
    const int battles = numberAt(arguments, isHost ? 3 : 4, 1);
    const int firstSeed = numberAt(arguments, 5, 1);
    OnlinePeer peer(arguments[0], arguments[2]);
    size_t entities = 0;
    int ticks = 0, direct = 0;
    for (int i = 0; i < battles; ++i) {
        const OnlinePeer::Outcome outcome =
            isHost ? peer.host({firstSeed + i, numberAt(arguments, 4, 5000), numberAt(arguments, 6, 0)})
                   : peer.join(arguments[3]);
        if (outcome.difference)
            fmt::print("battle {}: the worlds differ after tick {}\n", i, outcome.difference);
        if (!outcome.error.empty())
            fmt::print("battle {} ended after {} ticks: {}\n", i, outcome.ticks, outcome.error);
        if (outcome.difference || !outcome.error.empty()) return 1;
        entities += outcome.entities;
        ticks += outcome.ticks;
        direct += outcome.isDirect;
    }
    fmt::print(
        "{} battles, {} ticks with {} units and towers: equal after every tick; {} with a direct "
        "connection\n",
        battles, ticks, entities, direct);
    return 0;
}

int run(const std::vector<std::string>& arguments) {
    if (arguments.size() >= 3 && arguments[0].starts_with("https://")) return fightOnline(arguments);
    if (arguments.size() == 1 && arguments[0] == "--joiner") {
        // Packets use a copy of the original standard output. Then descriptor 1 is redirected to
        // the error stream, so that printed text can't get between the packets. The copy has to be
        // made first.
        Pipe pipe(0, dup(1));
        dup2(2, 1);
        runJoiner(pipe);
        return 0;
    }
    if (arguments.size() == 3 && arguments[0] == "--record") return record(arguments[1], arguments[2]);
    if (arguments.empty()) throw ArgumentError(USAGE);
    return host(arguments[0], numberAt(arguments, 1, 10), numberAt(arguments, 2, 5000),
                numberAt(arguments, 3, 1));
}

}  // namespace

int main(int count, char** values) { return runProgram(count, values, run); }
