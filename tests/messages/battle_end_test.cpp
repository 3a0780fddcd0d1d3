#include "messages/battle_end.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>

namespace qor {
namespace {

// One program's end, with time pushed by hand.
struct Watched : BattleEnd, Listener {
    Watched() { known.add(*this, &Watched::onKnown); }
    void onKnown(Ending ending) {
        EXPECT_FALSE(told);
        told = ending;
    }
    void pass(double seconds, bool waits) {
        for (int i = 0; i < seconds * 10; ++i) frame(waits, 0.1);
    }
    void hear(std::initializer_list<bool> seconds) {
        for (const bool wentOn : seconds) otherWasHeard(wentOn);
    }
    void alternate(double waiting, double running, double seconds) {
        for (double passed = 0; passed < seconds; passed += waiting + running) {
            pass(waiting, true);
            pass(running, false);
        }
    }
    std::optional<Ending> told;
};

TEST(BattleEndTest, TheFirstEndThatIsSureStays) {
    const struct {
        const char* what;
        std::function<void(Watched&)> happens;
        std::optional<Ending> ending;
    } cases[] = {
        {"the other leaves, and 3 s later the own line breaks",
         [](Watched& end) {
             end.otherIsGone();
             end.pass(3, true);
             end.lineIsGone();
             end.pass(3, true);
         },
         Ending::otherLeft},
        {"the server goes: one hears first that the other did",
         [](Watched& end) {
             end.otherIsGone();
             end.pass(1, true);
             end.lineIsGone();
             end.pass(1, true);
         },
         Ending::lineBroke},
        {"the other wins and leaves at once, with orders still to be carried out",
         [](Watched& end) {
             end.otherIsGone();
             end.pass(3, false);
             end.decided(false);
         },
         Ending::lost},
        {"the other says something every 29 s",
         [](Watched& end) {
             for (int i = 0; i < 3; ++i) {
                 end.pass(29, true);
                 end.pass(0.5, false);
             }
         },
         Ending::otherLeft},
        {"a bad line, or a machine that keeps half of the pace",
         [](Watched& end) { end.alternate(6, 6, 1200); },
         {}},
        {"a third of it, for five minutes", [](Watched& end) { end.alternate(2, 1, 300); }, {}},
        {"he lets it run for one second in six", [](Watched& end) { end.alternate(5, 1, 200); },
         Ending::otherLeft},
        {"he stops for 10 s and goes on for 2.2", [](Watched& end) { end.alternate(10, 2.2, 200); },
         Ending::otherLeft},
        {"the own machine stood still, and the other takes its player for gone",
         [](Watched& end) {
             end.frame(false, 40);
             end.otherIsGone();
             end.pass(3, true);
         },
         Ending::lineBroke},
        {"the own program hardly runs, and the other takes its player for gone",
         [](Watched& end) {
             for (int i = 0; i < 60; ++i) {
                 end.frame(false, 0.9);
                 end.frame(false, 0.04);
             }
             end.otherIsGone();
             end.pass(3, true);
         },
         Ending::lineBroke},
        {"it is slow, but the other leaves",
         [](Watched& end) {
             for (int i = 0; i < 600; ++i) end.frame(false, 0.18);
             end.otherIsGone();
             end.pass(3, true);
         },
         Ending::otherLeft},
        {"the own machine stands still for a minute",
         [](Watched& end) {
             end.frame(true, 60);
             end.pass(10, true);
         },
         {}},
        {"he gives up while the other is silent",
         [](Watched& end) {
             end.pass(10, true);
             end.decided(false);
             end.pass(100, true);
         },
         Ending::lost},
        {"the worlds differ, then the other leaves",
         [](Watched& end) {
             end.failed();
             end.otherIsGone();
             end.pass(3, true);
         },
         Ending::failed},
    };
    for (const auto& [what, happens, ending] : cases) {
        Watched end;
        end.pass(200, true);  // to load
        end.begin();
        end.pass(1, false);
        happens(end);
        EXPECT_EQ(end.told, ending) << what;
    }
}

// Not so who halts his program until the other takes him for gone.
TEST(BattleEndTest, WhoLeavesWhileTheOtherIsSilentHasntLost) {
    const struct {
        const char* what;
        std::function<void(Watched&)> happens;
        bool mayLeave;
    } cases[] = {
        {"the other says nothing",
         [](Watched& end) {
             end.hear({false, false, false});
         },
         true},
        {"for a moment",
         [](Watched& end) {
             end.hear({false, false});
         },
         false},
        {"nobody knows whose line is silent", [](Watched&) {}, false},
        {"the other is back",
         [](Watched& end) {
             end.hear({false, false, false, true, false, false});
         },
         false},
        {"the own machine stood still",
         [](Watched& end) {
             end.frame(true, 40);
             end.hear({false, false, false});
         },
         false},
        {"it is decided",
         [](Watched& end) {
             end.hear({false, false, false});
             end.pass(30, true);
         },
         false},
    };
    for (const auto& [what, happens, mayLeave] : cases) {
        Watched end;
        end.begin();
        end.pass(5, true);
        happens(end);
        EXPECT_EQ(end.mayLeave(), mayLeave) << what;
    }
}

TEST(BattleEndTest, NobodyWinsWhatHasntBegun) {
    for (const auto& happens : {std::function([](Watched& end) { end.otherIsGone(); }),
                                {[](Watched& end) { end.lineIsGone(); }},
                                {[](Watched& end) { end.otherBrokeRules(); }},
                                {[](Watched& end) { end.pass(301, true); }}}) {
        Watched end;
        happens(end);
        end.pass(3, true);
        EXPECT_EQ(end.told, Ending::neverBegan);
    }
}

TEST(BattleEndTest, WhatBothSayCounts) {
    const auto report = [](Ending ending, bool isAlice) {
        const auto made = std::make_shared<SendBattleEndRequest>();
        for (const bool alice : {true, false}) {
            const auto record = std::make_shared<BattleRecord>();
            record->ProfileName = alice ? "alice" : "robert";
            record->IsWinner = isWinner(ending, alice == isAlice);
            record->FinishType = finishOf(ending, alice == isAlice);
            made->BattleRecordList.push_back(record);
        }
        return made;
    };
    using enum Ending;
    const struct {
        std::optional<Ending> alice, robert;
        const char* winner;
    } cases[] = {
        {won, lost, "alice"},
        {otherLeft, {}, "alice"},
        {{}, lost, "alice"},
        {otherLeft, lost, "alice"},
        {otherLeft, lineBroke, "alice"},
        {lineBroke, won, "robert"},
        {lineBroke, {}, ""},
        {lineBroke, lineBroke, ""},
        {otherLeft, otherLeft, ""},
        {won, won, ""},
        {failed, otherLeft, ""},
        {neverBegan, otherLeft, ""},
        {neverBegan, lineBroke, ""},
        {lost, lost, ""},
        {{}, {}, ""},
    };
    for (const auto& [alice, robert, winner] : cases) {
        EndReports reports;
        if (alice) reports["alice"] = report(*alice, true);
        if (robert) reports["robert"] = report(*robert, false);
        EXPECT_EQ(winnerOf(reports), winner) << (alice ? int(*alice) : -1) << (robert ? int(*robert) : -1);
    }
    EXPECT_EQ(winnerOf({{"alice", std::make_shared<SendBattleEndRequest>()}, {"robert", report(won, false)}}),
              "");
}

}  // namespace
}  // namespace qor
