/*
 * Holds the tutorial's texts, picture names and line coordinates in one constant table, with one
 * entry for each lesson. tutorialLessons() builds it on the first call and gives every caller a
 * view of the same entries. The table only describes the lessons: tasks are written out as text
 * for the player, and nothing here checks whether they are done.
 */
#include "battle/tutorial/lessons.h"

namespace qor {

// The fixed extent ties the table to Lesson::COUNT: adding or removing an entry without changing
// the count doesn't compile. The order isn't checked, and neither are the numbers in the first
// strings, so moving an entry means renumbering by hand.
std::span<const TutorialLesson, Lesson::COUNT> tutorialLessons() {
    using Line = TutorialLine;
    // Adjacent string literals join into one, so the comma after the last line of a text is what
    // separates it from the task. Each list of lines has four places whose positions count: `{}`
    // leaves a place unused, as in the second lesson, which fills only the first and the last. An
    // entry without a list leaves its lines at their defaults.
    static const TutorialLesson LESSONS[] = {
        {"1.<br></br>welcome", "Welcome", "Tutorial_0_Welcome",
         "Welcome to Qor!<br></br>"
         "You learn it in a few minutes, and master it in a lifetime.<br></br>"
         "Drag the ground, or press A and D, to look around.",
         ""},
        {"2.<br></br>info panels",
         "Info Panel",
         "Tutorial_3_Bars",
         "<font color='#57B64E'>Lives</font>: how many your base has left.<br></br>"
         "<font color='#FF8000'>Coondie</font>: what you can spend.<br></br>"
         "<font color='#EE0032'>Income</font>: what each payment brings.",
         "",
         {Line{{195, 436}, {93, 600}}, {}, {}, Line{{327, 427}, {117, 564}}}},
        {"3.<br></br>towers",
         "Towers",
         "Tutorial_1_Towers",
         "Open the Tower menu and choose a tower.<br></br>"
         "Drag it to your side of the map, or press where it shall stand:<br></br>"
         "in the enemy's way too, as long as another way stays open.<br></br>"
         "Press a tower that stands to make it stronger, or to sell it.",
         "Build a laser tower to see the next screen.",
         {Line{{342, 429}, {947, 731}}, {}, Line{{342, 429}, {947, 619}}, Line{{477, 428}, {948, 703}}}},
        {"4.<br></br>economy", "Economy", "Tutorial_2_Economy",
         "Parez is a mine: it raises your coondie income.<br></br>"
         "You find it in the Tower menu. Build it on a harvest plant,<br></br>"
         "one of the golden ones, and defend it: it can't shoot.",
         "Build parez to see the next screen."},
        {"5.<br></br>units",
         "Units",
         "Tutorial_4_Units",
         "Open the Unit menu and press a unit to build it.<br></br>"
         "Press it again to order more,<br></br>"
         "or hold it and swipe to the right.",
         "Build 3 units to see the next screen.",
         {Line{{411, 390}, {947, 677}}, {}, Line{{411, 390}, {947, 556}}, Line{{535, 390}, {947, 638}}}},
        {"6.<br></br>send Units",
         "Portals",
         "Tutorial_5_SendUnits",
         "The Portals menu is for attacks.<br></br>"
         "Choose one of the portals A, B, C and D.<br></br>"
         "Press the units that shall leave through it, or the arrow for all.<br></br>"
         "The big portal button sends them out,<br></br>"
         "the one below it attacks from all portals at once.",
         "",
         {Line{{481, 355}, {947, 618}}, {}, Line{{481, 355}, {947, 503}}, Line{{603, 356}, {947, 580}}}},
        {"7.<br></br>path editing", "Setting the path", "Tutorial_6_EditingPath",
         "The open Portals menu shows the way to the enemy base.<br></br>"
         "Pull the line to bend it; press a point to remove it.<br></br>"
         "Zabaks explode only at a tower onto which you pulled a point.",
         "Send 3 units to the enemy base to see the last screen."},
        {"8.<br></br>upgrades",
         "Upgrades",
         "Tutorial_7_Upgrades",
         "What you destroy, and hits on the enemy base, bring experience.<br></br>"
         "It brings points, and these buy upgrades in the upgrade centre:<br></br>"
         "better towers and stronger units.",
         "Unlock Raptor (airplane).",
         {Line{{355, 407}, {252, 600}}, {}, {}, Line{{486, 408}, {250, 564}}}},
    };
    // The table is static, so the view stays valid after the function returns.
    return LESSONS;
}

}  // namespace qor
