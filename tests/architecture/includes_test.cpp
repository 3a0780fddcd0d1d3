/*
 * Checks the includes in src/ against the table in ARCHITECTURE.md. Both paths are relative, so
 * the test must run in the directory that contains them.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <string>

// Returns which other folders each folder of src/ may include. They are in the last column of a table in
// ARCHITECTURE.md:
// | `messages` | messages between the game and the server | `base` |
static std::map<std::string, std::set<std::string>> readAllowedIncludes() {
    std::map<std::string, std::set<std::string>> allowed;
    std::ifstream text("ARCHITECTURE.md");
    // The greedy `.*` swallows the middle columns, so the second group holds just the last one.
    const std::regex row(R"(\| `(\w+)` \|.*\|([^|]*)\|)"), name("`(\\w+)`");
    std::smatch cells;
    for (std::string line; std::getline(text, line);) {
        if (!std::regex_match(line, cells, row)) continue;
        const std::string column = cells[2];
        // This creates the entry even if the column names no folder, so such a folder still has a
        // row.
        std::set<std::string>& folders = allowed[cells[1]];
        for (std::sregex_iterator each(column.begin(), column.end(), name), end; each != end; ++each)
            folders.insert((*each)[1]);
    }
    return allowed;
}

TEST(SourceFolders, FoldersIncludeOnlyWhatTheArchitectureAllows) {
    const auto allowed = readAllowedIncludes();
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        if (!file.is_regular_file()) continue;
        const std::string folder = *std::next(file.path().begin());
        const auto row = allowed.find(folder);
        // The assertion must end the test here, because `row` is dereferenced below.
        ASSERT_NE(row, allowed.end()) << "ARCHITECTURE.md has no row for src/" << folder;

        std::ifstream text(file.path());
        for (std::string line; std::getline(text, line);) {
            const std::string start = "#include \"";
            if (!line.starts_with(start)) continue;
            // For "world/core/player.h" the slash is at 15 and the name starts at 10, which gives
            // "world". Without a slash the rest of the line is taken, which matches no folder.
            const std::string included = line.substr(start.size(), line.find('/') - start.size());
            EXPECT_TRUE(included == folder || row->second.contains(included)) << file.path() << ": " << line;
        }
    }
}
