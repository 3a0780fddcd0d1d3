/*
 * Compares the includes in src/ with the table of permitted uses in ARCHITECTURE.md. Both paths
 * are relative, so the test must run in the project's root folder.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <string>

// What each folder of src/ may include beside itself, as the table in ARCHITECTURE.md says:
// | `messages` | what the game and its server say to each other | `base` |
static std::map<std::string, std::set<std::string>> readFloors() {
    std::map<std::string, std::set<std::string>> floors;
    std::ifstream text("ARCHITECTURE.md");
    const std::regex row(R"(\| `(\w+)` \|.*\|([^|]*)\|)"), name("`(\\w+)`");
    std::smatch cells;
    for (std::string line; std::getline(text, line);) {
        if (!std::regex_match(line, cells, row)) continue;
        // A copy, because the iterators below point into this string and need it until the loop
        // ends.
        const std::string uses = cells[2];
        // Creates the entry even if the last cell names no folder, so a folder that may use
        // nothing still has a row.
        std::set<std::string>& used = floors[cells[1]];
        for (std::sregex_iterator each(uses.begin(), uses.end(), name), end; each != end; ++each)
            used.insert((*each)[1]);
    }
    return floors;
}

TEST(Floors, IncludeOnlyWhatTheyMayUse) {
    const auto floors = readFloors();
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        if (!file.is_regular_file()) continue;
        // The second part of the path: "gui" for src/gui/gestures.h.
        const std::string folder = *std::next(file.path().begin());
        const auto uses = floors.find(folder);
        ASSERT_NE(uses, floors.end()) << "ARCHITECTURE.md has no row for src/" << folder;

        std::ifstream text(file.path());
        for (std::string line; std::getline(text, line);) {
            const std::string start = "#include \"";
            if (!line.starts_with(start)) continue;
            // In `#include "gui/gestures.h"` the slash is at index 13 and the name starts at 10,
            // which gives "gui". Without a slash the rest of the line is taken, which matches no
            // folder.
            const std::string used = line.substr(start.size(), line.find('/') - start.size());
            EXPECT_TRUE(used == folder || uses->second.contains(used)) << file.path() << ": " << line;
        }
    }
}
