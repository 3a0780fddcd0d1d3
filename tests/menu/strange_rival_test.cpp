/*
 * Lets an unmodified game play against a series of opponents that send damaged, repeated,
 * misplaced and very large messages, and checks that no frame takes too much processor time and
 * that memory stays limited. The test forks before it creates the game; that child forks one
 * process per seed, each playing up to five games as a StrangeRival, while the parent runs
 * HonestPlayer until the time is over. StrangeRival overrides send and received, so messages of
 * both sides pass through it, are remembered and serve as material for changed ones.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <time.h>

#include <fstream>

#include "base/progressive_jpeg.h"
#include "menu/rival.h"
#include "online/direct_link.h"
#include "online/game/member.h"
#include "server/temporary_folder.h"
#include "tools/drive/multiplayer_bot.h"

namespace qor {
namespace {

constexpr const char* HONEST = "Honest";

// Floods the direct connection with empty messages and with repetitions.
struct DirectFlooder : IDirectLink::ICallbacks {
    DirectFlooder(tools::Player& player, std::string to)
        : sender(player), receiver(std::move(to)), link(player.network, player.room->addresses(), *this) {}

    void sendInvitation(const std::string& invitation) override {
        sender.room->_send("REQUEST_PEERID_CALLBACK", {sender.name, receiver, invitation});
    }
    amf::Bytes writePacket() override {
        amf::Output out;
        // The second number grows by 250, as many as the zeros that follow, and returns to 0 after
        // 400 packets (99750 + 250), so later packets repeat earlier ones.
        for (const int number : {0, std::exchange(m_said, (m_said + 250) % 100000)}) out.writeInt(number);
        for (int i = 0; i < 250; ++i) out.writeInt(0);
        return out.take();
    }
    void readPacket(const amf::Bytes&) override {}
    void linkLost() override {}

    tools::Player& sender;
    const std::string receiver;
    int m_said = 0;
    // Declared last because it receives *this: the members that the callbacks use exist before it
    // and outlive it.
    DirectLink link;
};

// Sends the messages of a real game, some of them modified or at the wrong time.
class StrangeRival : public Rival {
public:
    StrangeRival(const std::string& server, int seed)
        : Rival(server, fmt::format("Strange{}", seed)), m_random(static_cast<uint64_t>(seed)) {}

    void play() {
        // Both bounds of between are included, so 0 to 4 gives a chance of one in five. The
        // choices are made anew for each game, but remembered messages stay.
        m_modifiedPercent = m_random.between(0, 30);
        m_repeats = m_random.between(0, 4) == 0;
        m_floodsDirectly = m_random.between(0, 4) == 0;
        if (m_random.between(0, 3) == 0) uploadStrangeAvatar();
        if (m_random.between(0, 1) == 0)
            host("Strange game");
        else
            join(HONEST);
        const int floodWhen = m_random.between(0, 2000), battle = m_random.between(0, 8000);
        const int flood = m_random.between(0, 9);
        until([this] { return !isAlone(); }, 5000);
        int pollsLeft = 2000;  // each call of `poll` takes a millisecond or more
        bool fought = false;
        while (!isAlone() && pollsLeft-- > 0) {
            poll();
            // When the battle starts, the remaining polls are set once to the battle's random
            // length; exchange prevents a second time.
            if (isFighting() && !std::exchange(fought, true)) pollsLeft = battle;
            // Per thousand here, but per hundred in send: with 20, about one poll in 50 adds a
            // message and one sent message in five is changed.
            if (m_random.between(0, 999) < m_modifiedPercent) sendRandomMessage();
            for (int i = 0; m_flooder && i < 100; ++i) m_flooder->link.sendNow();
            // The countdown can pass floodWhen twice, before the battle and in it, because the
            // battle's start resets it.
            if (pollsLeft != floodWhen) continue;
            if (flood == 0) sendFutureMessages();
            if (flood == 1)
                repeat({GameMessage::CHAT_MESSAGE,
                        amf::toBytes(ChatMessageStructure(player().name, std::string(300, 'x')))});
        }
        // Destroyed before leave, because its callbacks send through the room, which leave resets.
        m_flooder = nullptr;
        leave();
    }

    void send(const std::string& method, const amf::Bytes& payload) override {
        // Remembered first, so that the list isn't empty when change picks from it.
        remember({method, payload});
        if (m_repeats && m_random.between(0, 4) == 0) return repeat({method, payload});
        if (m_random.between(0, 99) >= m_modifiedPercent) return Rival::send(method, payload);
        Message message{method, payload};
        change(message);
        Rival::send(message.method, message.payload);
    }

private:
    void received(const Message& message) override { remember(message); }
    void invitationReceived(const std::string& invitation) override {
        if (!m_floodsDirectly) return;
        if (!m_flooder) m_flooder = std::make_unique<DirectFlooder>(player(), other());
        m_flooder->link.acceptInvitation(invitation);
    }

    void remember(const Message& message) {
        if (m_knownMessages.size() < 300)
            m_knownMessages.push_back(message);
        else
            m_knownMessages[randomIndex(m_knownMessages)] = message;
    }
    template <class List>
    size_t randomIndex(const List& list) {
        // The list must not be empty, or the upper bound would be -1.
        return static_cast<size_t>(m_random.between(0, static_cast<int>(list.size()) - 1));
    }

    void sendRandomMessage() {
        if (m_knownMessages.empty()) return;
        Message message = m_knownMessages[randomIndex(m_knownMessages)];
        for (int changes = m_random.between(0, 3); changes > 0; --changes) change(message);
        Rival::send(message.method, message.payload);
    }
    void change(Message& message) {
        if (message.method == GameMessage::UPDATE_GAME && m_random.between(0, 1)) return changeGame(message);
        amf::Bytes& bytes = message.payload;
        // An empty payload has no byte to choose, so only the method can be exchanged.
        switch (bytes.empty() ? 3 : m_random.between(0, 5)) {
            case 0:
                bytes[randomIndex(bytes)] = static_cast<uint8_t>(m_random.between(0, 255));
                break;
            case 1:
                bytes[randomIndex(bytes)] ^= static_cast<uint8_t>(1 << m_random.between(0, 7));
                break;
            case 2:
                bytes.resize(randomIndex(bytes));
                break;
            case 3:
                message.method = m_knownMessages[randomIndex(m_knownMessages)].method;
                break;
            case 4: {
                // The remainder keeps the end inside the payload: with 10 bytes, from = 7 and a
                // second index of 8, to is 7 + 8 % 3 = 9, which selects bytes 7 and 8.
                const size_t from = randomIndex(bytes),
                             to = from + randomIndex(bytes) % (bytes.size() - from);
                // Copied because a vector's own range must not be inserted into itself.
                const amf::Bytes part(bytes.begin() + from, bytes.begin() + to);
                bytes.insert(bytes.begin() + randomIndex(bytes), part.begin(), part.end());
                break;
            }
            default: {
                const amf::Bytes& other = m_knownMessages[randomIndex(m_knownMessages)].payload;
                bytes.insert(bytes.begin() + randomIndex(bytes), other.begin(), other.end());
            }
        }
    }

    // Sends valid data of a game with another map or a missing player.
    void changeGame(Message& message) {
        try {
            const auto game = GameModel::unpacked(message.payload);
            if (m_random.between(0, 1))
                game->_players.erase(game->_players.begin() + randomIndex(game->_players));
            else
                game->_map = allMaps()[randomIndex(allMaps())];
            message.payload = game->packed();
        } catch (const DataError&) {  // the message was already damaged
        }
    }

    void sendFutureMessages() {
        const amf::Bytes large(1 << 20);
        for (int i = 2; i < 1000 && !isAlone(); ++i) {
            // Skips far ahead, to 100002 and 18 in the first round, with 1 MiB each, while m_sent
            // stays unchanged. A receiver that takes messages in order can't use them yet.
            sendNumbered(100000 + i, "later", large);
            sendNumbered(i * 9, "later", large);
            poll();
        }
    }
    void repeat(const Message& message) {
        for (int i = 0; i < 20000 && !isAlone(); ++i) {
            // Uses the base, since the override could start another repetition. Each copy gets its
            // own number, so by its number it is a new message, not a duplicate.
            Rival::send(message.method, message.payload);
            if (i % 100 == 0) poll();
        }
    }

    // Uploads a large or damaged avatar, which the opponent's game loads before the battle.
    void uploadStrangeAvatar() {
        SaveAvatarRequest request;
        request.Avatar = std::make_shared<amf::ByteArray>(
            m_random.between(0, 1) ? progressiveJpeg(2048, 50000) : progressiveJpeg(50, 2));
        auto& bytes = request.Avatar->bytes;
        if (m_random.between(0, 1))
            bytes[randomIndex(bytes)] ^= static_cast<uint8_t>(m_random.between(1, 255));
        player().call(SAVE_AVATAR, request);
    }

    Random m_random;
    int m_modifiedPercent = 0;
    bool m_repeats = false, m_floodsDirectly = false;
    std::unique_ptr<DirectFlooder> m_flooder;
    std::vector<Message> m_knownMessages;
};

double cpuSeconds() {
    timespec time{};
    // Counts only this thread's processor time, so waiting, for example for the server, doesn't
    // make a frame look longer.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

int megabytes() {
    // VmHWM is this process's peak resident memory in kB: 204800 kB gives 200.
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:")) return std::atoi(line.c_str() + 6) / 1024;
    return 0;
}

// Plays the unmodified game, with random input.
struct HonestPlayer {
    explicit HonestPlayer(const std::string& server) { driver.run("server " + server); }

    void play() {
        const double before = cpuSeconds();
        driver.frame();
        if (++frames % 15 == 0) duelist.takeNextStep();
        longestFrame = std::max(longestFrame, cpuSeconds() - before);
        if (driver.game().battle()) ++framesInBattle;
    }

    Driver driver;
    MultiplayerBot duelist{driver, HONEST};
    int frames = 0, framesInBattle = 0;
    double longestFrame = 0;
};

[[noreturn]] void playModified(const std::string& server, int seed) {
    // The end of the parent ends this process too. A fork doesn't inherit the setting, so each
    // process makes it itself.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    alarm(60);  // ends this process if it hangs
    try {
        StrangeRival strange(server, seed);
        for (int games = 0; games < 5; ++games) strange.play();
    } catch (const std::exception& error) {
        fmt::print(stderr, "the rival: {}\n", error.what());
    }
    // Ends the child without returning to the seed loop or running the test program's exit
    // handlers.
    _exit(0);
}

// To run it for longer: QOR_SECONDS=600 build/bin/test_menu --gtest_filter='StrangeRival*'
TEST(StrangeRivalTest, ModifiedMessagesNeitherStopNorSlowTheGame) {
    const char* const wanted = std::getenv("QOR_SECONDS");
    const int seconds = wanted ? std::atoi(wanted) : 10;
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    const int rival = fork();
    if (rival == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        registerMessages();
        for (int seed = 1;; ++seed) {
            if (fork() == 0) playModified(server.address(), seed);
            // One seed at a time: the next starts when this process has ended, by itself or by its
            // alarm.
            wait(nullptr);
        }
    }
    HonestPlayer honest(server.address());
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    while (std::chrono::steady_clock::now() < end) honest.play();
    // The current seed's process dies with it through PR_SET_PDEATHSIG.
    kill(rival, SIGKILL);
    waitpid(rival, nullptr, 0);
    fmt::print("{} of {} frames in battle, the longest {:.2f} s, {} MB\n", honest.framesInBattle,
               honest.frames, honest.longestFrame, megabytes());
#ifndef __SANITIZE_ADDRESS__
    // AddressSanitizer makes the program slower and larger, so the limits are checked only without
    // it.
    EXPECT_LT(honest.longestFrame, 1);
    EXPECT_LT(megabytes(), 300);
#endif
}

}  // namespace
}  // namespace qor
