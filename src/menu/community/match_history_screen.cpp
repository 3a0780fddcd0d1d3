/*
 * Lists matches as cards on the left and compares the two players of the selected match in a table
 * on the right. The screen keeps a reference to the matches, and both the list and the click
 * handler find a match by its index. A click builds a new detail table. At the start the details
 * show the first match, or placeholders if there is none.
 */
#include "base/texts.h"
#include "gui/lists/item_slider.h"
#include "menu/community/profile_tabs.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr Point TITLE{5, 10}, NOTE{5, 50}, LIST{0, 45}, DETAIL{305, 45};
constexpr PerLayout<double> LIST_HEIGHT{525, 510, 525, 525};
// The list is as wide as the x position of the details, 305, so a card that fills it touches the
// detail panel. A line is 5 higher than its card, which leaves a gap between cards.
constexpr int LIST_WIDTH = 305, LINE_HEIGHT = 75;
constexpr int DETAIL_WIDTH = 473, DETAIL_HEIGHT = 550, DETAIL_MARGIN = 11;
constexpr uint32_t DETAIL_GROUND = 0xFF3A4366;

constexpr int CARD_WIDTH = 300, CARD_HEIGHT = 70;
constexpr Point AVATAR{7, 7}, NAME{70, 3}, MAP{70, 25}, AGE{70, 44}, RESULT{165, 21};
constexpr int AVATAR_SIZE = 55, NAME_WIDTH = 225, MAP_WIDTH = 118, RESULT_WIDTH = 130;

GStyle cardStyle(uint32_t color) {
    constexpr uint32_t BORDER = 0x2D2F4A;
    return {color, 1, BORDER, BORDER, BORDER, BORDER, 0, 0};
}

}  // namespace

class MathHistoryGItemLineRenderer : public GItemLineRenderer {
public:
    // The match is read only here. The card keeps its texts and its avatar, but no reference to
    // the match.
    MathHistoryGItemLineRenderer(const MatchHistoryVO& match, IAvatarCacheModel& avatars)
        : m_card(CARD_WIDTH, CARD_HEIGHT),
          m_avatar(avatars._getAvatar(match._oponent.ProfileName), AVATAR_SIZE) {
        m_card.pointerEnabled = false;
        add(m_card);
        addAt(m_avatar, AVATAR);
        addText(match._oponent.ProfileName, 16, NAME, NAME_WIDTH);
        addText(match._mapName, 12, MAP, MAP_WIDTH, 0x999999);
        addText(_dateValidator(match._date, currentDate()), 12, AGE, NAME_WIDTH, 0x999999);
        // An empty winner name means a draw and has to be tested first, because IsWinner alone
        // can't tell a draw from a defeat. The result is seen from the side of match._player,
        // while the card shows the opponent's name and avatar.
        const auto [result, color] = match._winnerProfileName.empty() ? std::pair("DRAW", 0xCCCCCC)
                                     : match._player.IsWinner         ? std::pair("VICTORY", 0x01D95C)
                                                                      : std::pair("DEFEAT", 0xA1C8FF);
        addText(result, 20, RESULT, RESULT_WIDTH, color).setAlign(TextField::Align::right);
        handCursor = true;
    }

protected:
    // A selected card grows from 300 to 305, loses its border and takes the colour of the details,
    // so the two look like one surface. Other cards get their normal width back, with a lighter
    // ground under the pointer.
    void _setState(State state) override {
        m_card._resize(state == SELECTED ? LIST_WIDTH : CARD_WIDTH, CARD_HEIGHT);
        m_card._setStyle(state == SELECTED ? GStyle{DETAIL_GROUND, 0, 0, 0, 0, 0, 0, 0}
                                           : cardStyle(state == OVER ? 0xFF3A3B4F : 0xFF24253B));
    }

private:
    GContainer m_card;
    AvatarSprite m_avatar;
};

// Lists a player's battles, with details of the selected battle.
class MatchHistoryScreen : public Container {
public:
    // Only a reference to the matches is kept. The vector must outlive the screen and must not get
    // shorter while the list can still ask for its items.
    MatchHistoryScreen(const std::vector<MatchHistoryVO>& matches, IAvatarCacheModel& avatars)
        : m_matches(matches),
          m_list(LIST_WIDTH, LIST_HEIGHT.current(), LINE_HEIGHT,
                 [this, &avatars](int item) {
                     return make<MathHistoryGItemLineRenderer>(m_matches[item], avatars);
                 }),
          m_detail(DETAIL_WIDTH, DETAIL_HEIGHT, {._backgroundColor = DETAIL_GROUND, ._border = 0}) {
        m_title.setText("Match History");
        m_note.setText("No matches played");
        m_note.visible = matches.empty();
        addAt(m_note, NOTE);
        addAt(m_list, LIST);
        addAt(m_detail, DETAIL);
        addAt(m_title, TITLE);

        m_list.clicked = [this](int item) { showDetail(m_matches[item]); };
        m_list._setItems(static_cast<int>(matches.size()));
        // Stands in for a match when the list is empty. With empty names the table shows dashes,
        // and the date is set so that the date line has a current value. It can be a local
        // variable, because showDetail() keeps no reference to it.
        MatchHistoryVO none;
        none._date = currentDate();
        showDetail(matches.empty() ? none : matches.front());
    }

private:
    void showDetail(const MatchHistoryVO& match) {
        // The table is built anew for each match, so no lines of the match shown before remain.
        m_table = newStatisticsTable(2);
        m_detail.addAt(*m_table, {DETAIL_MARGIN, DETAIL_MARGIN});
        const auto known = [](const std::string& text) { return text.empty() ? "-" : text; };
        m_table->_addTitle("Match detail");
        // The table has a caption and two value columns. Facts about the match as a whole leave
        // the first value empty and use the last column.
        m_table->_addLine({"Winner:", "", known(match._winnerProfileName)});
        m_table->_addLine({"Date:", "", _dateFormater(match._date)});
        m_table->_addLine({"Map:", "", known(match._mapName)});
        m_table->_addLine({"Time Played:", "", _formatTimeInterval(match._timeSpentInSeconds)});

        const MatchArchivePlayerVO &player = match._player, &oponent = match._oponent;
        // Takes a pointer to a member, so one call reads the same counter from both players: the
        // left value is the player's and the right one the opponent's.
        const auto compare = [&](const char* caption, int MatchArchivePlayerVO::*count) {
            m_table->_addLine({caption, std::to_string(player.*count), std::to_string(oponent.*count)});
        };
        m_table->_addTitle("Total statistics");
        m_table->_addLine({"Players:", known(player.ProfileName), known(oponent.ProfileName)});
        compare("Zuvar mined:", &MatchArchivePlayerVO::ResourcesAquired);
        compare("Towers Built:", &MatchArchivePlayerVO::TowersCreatedCount);
        compare("Towers Lost:", &MatchArchivePlayerVO::TowersLostCount);
        compare("Towers Destroyed:", &MatchArchivePlayerVO::TowersDestroyedCount);
        compare("Units Built:", &MatchArchivePlayerVO::UnitsCreatedCount);
        compare("Units Lost:", &MatchArchivePlayerVO::UnitsLostCount);
        compare("Units Destroyed:", &MatchArchivePlayerVO::UnitsDestroyedCount);
        compare("Lives Lost:", &MatchArchivePlayerVO::LivesLost);
    }

    const std::vector<MatchHistoryVO>& m_matches;
    TextField m_title{DISPLAY_FONT, 20, 0xCCCCCC}, m_note{DISPLAY_FONT, 16, 0x00CCFF};
    GItemSlider m_list;
    GContainer m_detail;
    Own<TableLayout> m_table;
};

Own<Container> newMatchHistoryScreen(QORMainMenu& menu) {
    return make<MatchHistoryScreen>(menu.online.statistics._getMatches(), menu.online.avatars);
}

}  // namespace qor
