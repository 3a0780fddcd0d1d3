/*
 * Builds the profile tab, a table of one player's totals, and the table style that it shares with
 * the match history. The values are copied from the model into text in the constructor. The screen
 * doesn't listen for changes, so new statistics need a new screen.
 */
#include <fmt/format.h>

#include <cmath>

#include "base/texts.h"
#include "menu/community/profile_tabs.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr Point TITLE{5, 10}, TABLE{11, 45};
constexpr int LINE_WIDTH = 451, LINE_HEIGHT = 32;

constexpr GStyle whole(uint32_t color) {
    return {._backgroundColor = color, ._border = 0, ._cornerWidth = 0, ._cornerHeight = 0};
}

}  // namespace

// A line has one caption cell and the given number of value cells: 1 for the profile, 2 to compare
// two players. Callers must pass as many texts to _addLine(), captions included.
Own<TableLayout> newStatisticsTable(size_t valuesInLine) {
    using Align = TextField::Align;
    // Every cell first gets the white, right-aligned style of a value. The first is then replaced
    // by the grey caption style, which is shifted to the right instead of the left.
    std::vector<InfoLineTextStyle> cells(
        1 + valuesInLine,
        {._color = 0xFFFFFF, ._textSize = 12, ._align = Align::right, ._shiftPosition = {-7, 7}});
    cells[0] = {._color = 0x999999, ._textSize = 12, ._shiftPosition = {7, 7}};
    // The first set of rows styles the lines, with two grounds. The second styles the titles,
    // which have a single, larger cell.
    return make<TableLayout>(
        TableLayout::Rows{LINE_WIDTH, LINE_HEIGHT, cells, {whole(0xFF1D1B2C), whole(0xFF171422)}},
        TableLayout::Rows{LINE_WIDTH,
                          LINE_HEIGHT,
                          {{._color = 0xFFFFFF, ._textSize = 16, ._shiftPosition = {7, 4}}},
                          {whole(0xFF24253B)}});
}

class ProfileScreen : public Container {
public:
    explicit ProfileScreen(const ProfileStatisticsModel& model) : m_table(newStatisticsTable(1)) {
        m_title.setText("Player profile");
        addAt(m_title, TITLE);
        addAt(*m_table, TABLE);

        const ProfileStatisticsVO& statistics = model._getCurrent();
        const auto line = [this](const char* caption, int count) {
            m_table->_addLine({caption, std::to_string(count)});
        };
        m_table->_addTitle("Primary stats:");
        line("Wins:", statistics.WonBattlesCount);
        line("Losses:", statistics.LostBattlesCount);
        line("Quits:", statistics.LeavedBattlesCount);
        // Rounds to two digits with halves going up: 0.125 becomes 12.5, then 13, and is shown as
        // 0.13.
        m_table->_addLine(
            {"W/L Ratio:", fmt::format("{:.2f}", std::floor(model._getRatio() * 100 + 0.5) / 100)});
        m_table->_addLine({"Total time played:", _formatTimeInterval(statistics.TimeSpent)});
        m_table->_addTitle("Secondary stats:");
        line("Towers destroyed:", statistics.TowersDestroyed);
        line("Units destroyed:", statistics.UnitsDestroyed);
        line("Towers built:", statistics.TowersBuilt);
        line("Units built:", statistics.UnitsBuilt);
        line("Zuvar mined:", statistics.ResourcesAquired);
    }

private:
    TextField m_title{DISPLAY_FONT, 20, 0xCCCCCC};
    Own<TableLayout> m_table;
};

// The screen needs only the statistics, which it reads while it is being built.
Own<Container> newProfileScreen(QORMainMenu& menu) { return make<ProfileScreen>(menu.online.statistics); }

}  // namespace qor
