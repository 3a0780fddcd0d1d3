/*
 * Checks how a battle's ending is settled, first for one player and then between the reports of
 * both. RecordedEnd feeds BattleEnd with simulated frames and events and stores the ending it
 * announces; the tests compare this, or the right to leave without losing, with what each case
 * expects. The last test needs no BattleEnd: it builds each player's report from an ending and
 * gives them to winnerOf.
 */
#include "messages/battle_end.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>

namespace qor {
namespace {

// Records how a battle ends for one player. Time advances only when a test calls `frame` or `pass`.
struct RecordedEnd : BattleEnd, Listener {
    RecordedEnd() { known.add(*this, &RecordedEnd::onKnown); }
    void onKnown(Ending ending) {
        // An ending must be announced only once, so this also fails if a later event produces
        // another.
        EXPECT_FALSE(recorded);
        recorded = ending;
    }
    void pass(double seconds, bool waits) {
        // Frames of 0.1 s: 0.5 s gives five of them. The first argument says whether the battle
        // waits for the opponent.
        for (int i = 0; i < seconds * 10; ++i) frame(waits, 0.1);
    }
    void checkOpponent(std::initializer_list<bool> seconds) {
        for (const bool isResponding : seconds) opponentChecked(isResponding);
    }
    void alternate(double waiting, double running, double seconds) {
        // Only whole cycles are run, so the last can go past the end: 10 + 2.2 s up to 200 s makes
        // 17 cycles, or 207.4 s.
        for (double passed = 0; passed < seconds; passed += waiting + running) {
            pass(waiting, true);
            pass(running, false);
        }
    }
    std::optional<Ending> recorded;
};

TEST(BattleEndTest, FirstCertainEndingIsKept) {
    const struct {
        const char* what;
        std::function<void(RecordedEnd&)> happens;
        std::optional<Ending> ending;
    } cases[] = {
        {"the opponent leaves 3 s before the own connection breaks",
         [](RecordedEnd& end) {
             // After 3 s of waiting the departure is final, and the own disconnection no longer
             // changes it. The next case allows just 1 s, and there the disconnection decides.
             end.opponentLeft();
             end.pass(3, true);
             end.disconnected();
             end.pass(3, true);
         },
         Ending::opponentLeft},
        {"the server fails, which looks at first as if the opponent had left",
         [](RecordedEnd& end) {
             end.opponentLeft();
             end.pass(1, true);
             end.disconnected();
             end.pass(1, true);
         },
         Ending::disconnected},
        {"the opponent wins and leaves at once, before all orders are carried out",
         [](RecordedEnd& end) {
             end.opponentLeft();
             // The battle isn't waiting: it still carries out orders that have arrived, so the
             // departure must not end it before the result is known.
             end.pass(3, false);
             end.decided(false);
         },
         Ending::lost},
        {"the opponent sends orders only every 29 s",
         [](RecordedEnd& end) {
             // Each pause lasts 29 s, and in total 87 s of waiting stand against 1.5 s of running,
             // so short runs must not clear the count.
             for (int i = 0; i < 3; ++i) {
                 end.pass(29, true);
                 end.pass(0.5, false);
             }
         },
         Ending::opponentLeft},
        {"a bad connection, or a machine with half of the speed",
         [](RecordedEnd& end) { end.alternate(6, 6, 1200); },
         {}},
        {"a third of the speed for five minutes", [](RecordedEnd& end) { end.alternate(2, 1, 300); }, {}},
        {"the opponent lets the battle run for one second in six",
         [](RecordedEnd& end) { end.alternate(5, 1, 200); }, Ending::opponentLeft},
        {"the opponent stops it for 10 s and lets it run for 2.2 s",
         [](RecordedEnd& end) { end.alternate(10, 2.2, 200); }, Ending::opponentLeft},
        {"the own machine was frozen for 40 s, so the opponent has left",
         [](RecordedEnd& end) {
             // One frame of 40 s in which the battle wasn't waiting: the delay is the player's
             // own, so the departure counts as the own disconnection.
             end.frame(false, 40);
             end.opponentLeft();
             end.pass(3, true);
         },
         Ending::disconnected},
        {"the own game is very slow, so the opponent has left",
         [](RecordedEnd& end) {
             // Quick frames between the slow ones must not hide the slowness: 60 pairs take 56.4
             // s, on average 0.47 s a frame. The next case has 0.18 s a frame, which is still
             // accepted.
             for (int i = 0; i < 60; ++i) {
                 end.frame(false, 0.9);
                 end.frame(false, 0.04);
             }
             end.opponentLeft();
             end.pass(3, true);
         },
         Ending::disconnected},
        {"the own game is a little slow, and the opponent leaves",
         [](RecordedEnd& end) {
             for (int i = 0; i < 600; ++i) end.frame(false, 0.18);
             end.opponentLeft();
             end.pass(3, true);
         },
         Ending::opponentLeft},
        {"the own machine is frozen for a minute",
         [](RecordedEnd& end) {
             // The frozen minute must not count as the opponent's silence, and the 10 s after it
             // are too short to end the battle.
             end.frame(true, 60);
             end.pass(10, true);
         },
         {}},
        {"the player gives up while the opponent is silent",
         [](RecordedEnd& end) {
             end.pass(10, true);
             end.decided(false);
             end.pass(100, true);
         },
         Ending::lost},
        {"the worlds differ, then the opponent leaves",
         [](RecordedEnd& end) {
             end.failed();
             end.opponentLeft();
             end.pass(3, true);
         },
         Ending::failed},
    };
    for (const auto& [what, happens, ending] : cases) {
        RecordedEnd end;
        // Waiting before begin must neither end the battle nor count afterwards. The limit lies
        // higher: 301 s give neverBegan in a later test.
        end.pass(200, true);  // loading takes 200 seconds
        end.begin();
        end.pass(1, false);
        happens(end);
        EXPECT_EQ(end.recorded, ending) << what;
    }
}

// If the player's own program was frozen before, leaving is a defeat, because the opponent had to wait.
TEST(BattleEndTest, LeavingWhileTheOpponentIsSilentIsNoDefeat) {
    const struct {
        const char* what;
        std::function<void(RecordedEnd&)> happens;
        bool canLeaveWithoutLosing;
    } cases[] = {
        {"the opponent is silent",
         [](RecordedEnd& end) {
             // Three failed checks in a row are enough; the next case has only two.
             end.checkOpponent({false, false, false});
         },
         true},
        {"the opponent is silent only for a moment",
         [](RecordedEnd& end) {
             end.checkOpponent({false, false});
         },
         false},
        {"the server doesn't answer either", [](RecordedEnd&) {}, false},
        {"the opponent responds again",
         [](RecordedEnd& end) {
             // The response in the middle starts the count again, so the two failures after it
             // aren't enough.
             end.checkOpponent({false, false, false, true, false, false});
         },
         false},
        {"the own machine was frozen",
         [](RecordedEnd& end) {
             end.frame(true, 40);
             end.checkOpponent({false, false, false});
         },
         false},
        {"the battle has ended",
         [](RecordedEnd& end) {
             end.checkOpponent({false, false, false});
             end.pass(30, true);
         },
         false},
    };
    for (const auto& [what, happens, canLeaveWithoutLosing] : cases) {
        RecordedEnd end;
        end.begin();
        end.pass(5, true);
        happens(end);
        EXPECT_EQ(end.canLeaveWithoutLosing(), canLeaveWithoutLosing) << what;
    }
}

TEST(BattleEndTest, BattleThatNeverBeganHasNoWinner) {
    // Without begin, each event leads to the same ending. The first element names std::function,
    // from which the list's type is deduced; the braced lambdas are converted to it.
    for (const auto& happens : {std::function([](RecordedEnd& end) { end.opponentLeft(); }),
                                {[](RecordedEnd& end) { end.disconnected(); }},
                                {[](RecordedEnd& end) { end.opponentBrokeRules(); }},
                                {[](RecordedEnd& end) { end.pass(301, true); }}}) {
        RecordedEnd end;
        happens(end);
        end.pass(3, true);
        EXPECT_EQ(end.recorded, Ending::neverBegan);
    }
}

TEST(BattleEndTest, ContradictingReportsGiveNoWinner) {
    const auto report = [](Ending ending, bool isAlice) {
        const auto made = std::make_shared<SendBattleEndRequest>();
        for (const bool alice : {true, false}) {
            const auto record = std::make_shared<BattleRecord>();
            record->ProfileName = alice ? "alice" : "robert";
            // The second argument tells whether the record is the reporter's own: in robert's
            // report of won, his own record is the winner's and alice's isn't.
            record->IsWinner = isWinner(ending, alice == isAlice);
            record->FinishType = finishOf(ending, alice == isAlice);
            made->BattleRecordList.push_back(record);
        }
        return made;
    };
    using enum Ending;
    const struct {
        // An empty value means that this player sent no report. A lone opponentLeft is believed,
        // but two of them contradict each other; a lone disconnected names no winner.
        std::optional<Ending> alice, robert;
        const char* winner;
    } cases[] = {
        {won, lost, "alice"},
        {opponentLeft, {}, "alice"},
        {{}, lost, "alice"},
        {opponentLeft, lost, "alice"},
        {opponentLeft, disconnected, "alice"},
        {disconnected, won, "robert"},
        {disconnected, {}, ""},
        {disconnected, disconnected, ""},
        {opponentLeft, opponentLeft, ""},
        {won, won, ""},
        {failed, opponentLeft, ""},
        {neverBegan, opponentLeft, ""},
        {neverBegan, disconnected, ""},
        {lost, lost, ""},
        {{}, {}, ""},
    };
    for (const auto& [alice, robert, winner] : cases) {
        EndReports reports;
        if (alice) reports["alice"] = report(*alice, true);
        if (robert) reports["robert"] = report(*robert, false);
        EXPECT_EQ(winnerOf(reports), winner) << (alice ? int(*alice) : -1) << (robert ? int(*robert) : -1);
    }
    // Alice's report has no records, so nobody wins although robert's report claims victory.
    EXPECT_EQ(winnerOf({{"alice", std::make_shared<SendBattleEndRequest>()}, {"robert", report(won, false)}}),
              "");
}

}  // namespace
}  // namespace qor
