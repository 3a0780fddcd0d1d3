#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <string>

// What each folder of src/ may include beside itself.
static const std::map<std::string, std::set<std::string>> MAY_USE{
    {"base", {}},
    {"world", {"base"}},
    {"lockstep", {"base", "world"}},
    {"campaign", {"base"}},
    {"store", {"base", "campaign"}},
    {"messages", {"base"}},
    {"server", {"base", "messages"}},
    {"display", {"base"}},
    {"sound", {"base"}},
    {"stage", {"base", "display", "sound", "world"}},
    {"gui", {"base", "display"}},
    {"battle",
     {"base", "campaign", "display", "gui", "lockstep", "messages", "sound", "stage", "store", "world"}},
    {"online", {"base", "campaign", "display", "gui", "lockstep", "messages", "store", "world"}},
    {"menu", {"base", "campaign", "display", "gui", "messages", "online", "sound", "store"}},
    {"app", {"base", "battle", "campaign", "display", "menu", "online", "sound", "store"}},
};

TEST(Floors, IncludeOnlyWhatTheyMayUse) {
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        if (!file.is_regular_file()) continue;
        const std::string folder = *std::next(file.path().begin());
        const auto uses = MAY_USE.find(folder);
        ASSERT_NE(uses, MAY_USE.end()) << "src/" << folder << " has no row in this test's table";

        std::ifstream text(file.path());
        for (std::string line; std::getline(text, line);) {
            const std::string start = "#include \"";
            if (!line.starts_with(start)) continue;
            const std::string used = line.substr(start.size(), line.find('/') - start.size());
            EXPECT_TRUE(used == folder || uses->second.contains(used)) << file.path() << ": " << line;
        }
    }
}
