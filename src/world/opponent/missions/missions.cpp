/*
 * Turns a mission id into a Mission. createMission() compares the id with a table of ids and
 * builder functions and runs only the builder that matches, so the other missions in the table
 * aren't built. An id without an entry isn't reported here: it gives the mission that
 * readMission() makes from the bytes of EMPTY_MISSION.
 */
#include "world/opponent/missions/missions.h"

#include <functional>

namespace qor {

using namespace std::string_view_literals;

// A mission file without scripts, for unknown ids.
constexpr std::string_view EMPTY_MISSION =
    "\x0A\x07\x49singleplayer.ActionInitializerKeeper\0\0\0\1\0\0\0\0\0\0"sv;

Mission createMission(const std::string& id) {
    static const struct {
        const char* id;
        std::function<Mission()> create;
    } MISSIONS[] = {
        {"Level_01_easy", [] { return practice1(EASY); }},
        {"Level_01_normal", [] { return practice1(NORMAL); }},
        {"Level_02_easy", [] { return practice2(EASY); }},
        {"Level_02_normal", [] { return practice2(NORMAL); }},
        {"Level_03_easy", [] { return practice3(EASY); }},
        {"Level_03_normal", [] { return practice3(NORMAL); }},
        {"Level_04_easy", [] { return practice4(EASY); }},
        {"Level_04_normal", [] { return practice4(NORMAL); }},
        {"Level_05_easy", [] { return practice5(EASY); }},
        {"Level_05_easy_new", [] { return practice5(EASY); }},
        {"Level_05_normal", [] { return practice5(NORMAL); }},
        {"testLevel_easy", tutorialMission},
        {"testLevel_hard", tutorialMission},
        {"pure_test", sandboxMission},
        {"CAMP_02_easy", secondCampaignMission},
    };
    for (const auto& mission : MISSIONS)
        if (mission.id == id) return mission.create();
    // The data contains zero bytes, so its length must come from the string_view and not from
    // strlen().
    return readMission({reinterpret_cast<const uint8_t*>(EMPTY_MISSION.data()), EMPTY_MISSION.size()});
}

}  // namespace qor
