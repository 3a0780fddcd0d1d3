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
    "Two peers fight random battles, each in a program of its own: this one, and another build of it. After\n"
    "every tick both worlds must be the same.\n"
    "       peers SERVER host NAME [BATTLES] [TICKS] [FIRST_SEED] [SPEED]\n"
    "       peers SERVER join NAME HOST [BATTLES]\n"
    "The same over a server, which has told its address at its start, from any machines. A speed is in "
    "ticks\n"
    "a second; without one they fight as fast as they can.\n"
    "       peers --record HOST_FILE JOINER_FILE\n"
    "Two scripted players fight to the end, and their orders are written down.\n";

int numberAt(const std::vector<std::string>& words, size_t index, int otherwise) {
    return words.size() > index ? numberOf(words[index]) : otherwise;
}

constexpr int MAP = 1;
constexpr LinkQuality LINK{.delay = 4, .jitter = 3};

// The other process, or the one that began it.
class Pipe {
public:
    Pipe(int in, int out) : m_in(fdopen(in, "r")), m_out(fdopen(out, "w")) {}

    void writePacket(const amf::Output& body) {
        amf::Output packet;
        packet.writeInt(static_cast<int>(body.bytes().size()));
        packet.writeRaw(body.bytes().data(), body.bytes().size());
        const size_t size = packet.bytes().size();
        if (std::fwrite(packet.bytes().data(), 1, size, m_out) != size || std::fflush(m_out) != 0)
            throw DataError("the other peer is gone");
    }
    amf::Bytes readPacket() { return read(static_cast<size_t>(amf::Input(read(4)).readInt())); }

private:
    amf::Bytes read(size_t size) {
        amf::Bytes bytes(size);
        if (std::fread(bytes.data(), 1, size, m_in) != size) throw DataError("the other peer is gone");
        return bytes;
    }

    FILE *m_in, *m_out;
};

struct Outcome {
    int tick = -1;      // of the first difference
    std::string state;  // there
    std::string error;
    size_t bytes = 0;
    size_t entities = 0;
};

// Each frame both tell the other their messages and the hash of their latest tick.
Outcome fight(int side, uint64_t seed, int ticks, int describeAt, Pipe& pipe) {
    Peer peer(side, MAP, LINK, seed * 1000 + static_cast<uint64_t>(side) * 100);
    Random moments(seed * 77 + static_cast<uint64_t>(side));
    std::vector<uint64_t> hashes{0}, others{0};
    Outcome outcome;
    for (size_t compared = 1; static_cast<int>(compared) <= ticks;) {
        amf::Output out;
        const bool ran = peer.frame();
        const int tick = peer.world()._getCurrentTick();
        if (ran) {
            if (tick == describeAt) outcome.state = describeState(peer.world());
            if (moments.between(0, 9) == 0) peer.giveRandomOrder();
            hashes.push_back(peer.world().hash());
        }
        out.writeBool(ran);
        out.writeLong(hashes.back());
        const std::vector<Message> sent = peer.room().takeSent();
        out.writeInt(static_cast<int>(sent.size()));
        for (const Message& message : sent) {
            out.writeText(message.method);
            out.writeInt(static_cast<int>(message.payload.size()));
            out.writeRaw(message.payload.data(), message.payload.size());
        }
        pipe.writePacket(out);

        const amf::Bytes packet = pipe.readPacket();
        amf::Input in(packet);
        const bool otherRan = in.readBool();
        const uint64_t hash = in.readLong();
        if (otherRan) others.push_back(hash);
        std::vector<Message> received;
        for (int count = in.readInt(); count > 0; --count) {
            std::string method = in.readText();
            const auto payload = in.readRaw(static_cast<size_t>(in.readInt()));
            received.push_back({std::move(method), {payload.begin(), payload.end()}});
        }
        peer.room().arrive(std::move(received));

        for (; compared < std::min(hashes.size(), others.size()); ++compared)
            if (hashes[compared] != others[compared] && outcome.tick < 0)
                outcome.tick = static_cast<int>(compared);
        outcome.error = peer.error();
        if (!outcome.error.empty() && outcome.tick < 0) outcome.tick = tick;
        if (outcome.tick >= 0 && describeAt < 0) break;
    }
    outcome.bytes = peer.room().bytesSent();
    outcome.entities = peer.world()._getReferencesDictionary().entities().size();
    return outcome;
}

struct Command {
    int seed, ticks, describeAt;
};

void obey(Pipe& host) {
    while (true) {
        const amf::Bytes packet = host.readPacket();
        amf::Input in(packet);
        const Command command{in.readInt(), in.readInt(), in.readInt()};
        if (command.ticks == 0) return;
        const Outcome outcome = fight(1, command.seed, command.ticks, command.describeAt, host);
        amf::Output out;
        out.writeRaw(outcome.state.data(), outcome.state.size());
        host.writePacket(out);
    }
}

std::string firstDifference(const std::string& a, const std::string& b) {
    size_t lineA = 0, lineB = 0;
    while (lineA < a.size() || lineB < b.size()) {
        const std::string one = a.substr(lineA, a.find('\n', lineA) - lineA);
        const std::string two = b.substr(lineB, b.find('\n', lineB) - lineB);
        if (one != two) return "here   " + one + "\nthere  " + two;
        lineA += one.size() + 1;
        lineB += two.size() + 1;
    }
    return "no value that is written down";
}

struct Round {
    Outcome mine;
    std::string theirs;
};

Round play(Pipe& joiner, const Command& command) {
    amf::Output out;
    out.writeInt(command.seed);
    out.writeInt(command.ticks);
    out.writeInt(command.describeAt);
    joiner.writePacket(out);
    if (command.ticks == 0) return {};
    Round round;
    round.mine = fight(0, command.seed, command.ticks, command.describeAt, joiner);
    const amf::Bytes state = joiner.readPacket();
    round.theirs.assign(state.begin(), state.end());
    return round;
}

Pipe start(const std::string& program) {
    int there[2], back[2];
    if (pipe(there) || pipe(back)) throw DataError("no pipes");
    if (fork() == 0) {
        dup2(there[0], 0);
        dup2(back[1], 1);
        for (const int end : {there[0], there[1], back[0], back[1]}) close(end);
        execl(program.c_str(), program.c_str(), "--joiner", nullptr);
        _exit(127);
    }
    close(there[0]);
    close(back[1]);
    return {back[0], there[1]};
}

int host(const std::string& program, int battles, int ticks, int firstSeed) {
    Pipe joiner = start(program);
    size_t bytes = 0, entities = 0;
    for (int seed = firstSeed; seed < firstSeed + battles; ++seed) {
        const Round round = play(joiner, {seed, ticks, -1});
        bytes += round.mine.bytes;
        entities += round.mine.entities;
        if (round.mine.tick < 0) continue;
        fmt::print("seed {}: the worlds part at tick {} {}\n", seed, round.mine.tick, round.mine.error);
        const Round again = play(joiner, {seed, round.mine.tick + 1, round.mine.tick});
        fmt::print("{}\n", firstDifference(again.mine.state, again.theirs));
        return 1;
    }
    play(joiner, {0, 0, 0});
    wait(nullptr);
    fmt::print(
        "{} battles of {} ticks with {} units and towers: the same after every tick; the host sent {:.0f} "
        "bytes a second\n",
        battles, ticks, entities,
        static_cast<double>(bytes) / battles / ticks * GameConfig::REFERENCE_GAME_SPEED);
    return 0;
}

int record(const std::string& hostFile, const std::string& joinerFile) {
    Duel duel(MAP, LINK, LINK, 1);
    struct Seat {
        Peer& peer;
        ScriptedPlayer player;
        std::ofstream file;
    } seats[] = {{duel.host,
                  {"newcomer", 1, duel.host.me(), duel.host.enemy(), duel.host.dispatcher()},
                  std::ofstream(hostFile)},
                 {duel.joiner,
                  {"steady", 2, duel.joiner.me(), duel.joiner.enemy(), duel.joiner.dispatcher()},
                  std::ofstream(joinerFile)}};
    for (Seat& seat : seats) seat.player.firstAttackTick = 9000;
    while (!duel.host.loser() || !duel.joiner.loser()) {
        for (Seat& seat : seats) {
            if (!seat.peer.frame()) continue;
            const int tick = seat.peer.world()._getCurrentTick();
            for (const std::string& order : seat.player.think()) seat.file << tick << " " << order << "\n";
        }
        duel.carry();
    }
    fmt::print("{} lost at tick {}\n", Peer::NAMES[*duel.host.loser()], duel.host.world()._getCurrentTick());
    return 0;
}

// Both say how it went; only the first of them to be told of trouble may stop the other.
int fightOnline(const std::vector<std::string>& words) {
    registerMessages();
    const bool isHost = words[1] == "host";
    const int battles = numberAt(words, isHost ? 3 : 4, 1);
    const int firstSeed = numberAt(words, 5, 1);
    OnlinePeer peer(words[0], words[2]);
    size_t entities = 0;
    int ticks = 0, direct = 0;
    for (int i = 0; i < battles; ++i) {
        const OnlinePeer::Outcome outcome =
            isHost ? peer.host({firstSeed + i, numberAt(words, 4, 5000), numberAt(words, 6, 0)})
                   : peer.join(words[3]);
        if (outcome.difference) fmt::print("battle {}: the worlds part at tick {}\n", i, outcome.difference);
        if (!outcome.trouble.empty())
            fmt::print("battle {} ends after {} ticks: {}\n", i, outcome.ticks, outcome.trouble);
        if (outcome.difference || !outcome.trouble.empty()) return 1;
        entities += outcome.entities;
        ticks += outcome.ticks;
        direct += outcome.isDirect;
    }
    fmt::print(
        "{} battles, {} ticks with {} units and towers: the same after every tick; {} of them past the "
        "server\n",
        battles, ticks, entities, direct);
    return 0;
}

int run(const std::vector<std::string>& words) {
    if (words.size() >= 3 && words[0].starts_with("https://")) return fightOnline(words);
    if (words.size() == 1 && words[0] == "--joiner") {
        Pipe pipe(0, dup(1));
        dup2(2, 1);
        obey(pipe);
        return 0;
    }
    if (words.size() == 3 && words[0] == "--record") return record(words[1], words[2]);
    if (words.empty()) throw ArgumentError(USAGE);
    return host(words[0], numberAt(words, 1, 10), numberAt(words, 2, 5000), numberAt(words, 3, 1));
}

}  // namespace

int main(int count, char** values) { return runProgram(count, values, run); }
