/*
 * Shows the open games as a table and lets the player join one, host a new one or reload the list.
 * Requests go to Multiplayer, whose signals come back to show or endRefresh. m_shownGames holds
 * the texts of the rows on display, in the same order as _lobbyGames, so an item's index fits
 * both. m_chosen and the Join button change together: the button is enabled while a game is
 * chosen.
 */
#include <fmt/format.h>

#include <algorithm>

#include "gui/lists/data_grid.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace TABLE{{100, 209}, {100, 163}, {100, 209}, {228, 209}},
    BACK{{100, 596}, {100, 534}, {100, 596}, {228, 596}},
    JOIN_TOP_RIGHT{{922, 596}, {922, 534}, {922, 596}, {1050, 596}};
constexpr int BUTTON_GAP = 4;

constexpr GDataGridColumn COLUMNS[] = {{"MatchName", 20}, {"Host", 320}, {"Players", 620}};
constexpr double WIDTH = 824, HEIGHT = 335, ROW = 50, HEADER = 35, COLUMN = 280, FRAME = 3;
constexpr Point WAITING{353, 126};  // position of the loading animation on the table

// Twenty refreshes, 30 seconds apart, last ten minutes; after that the list is reloaded by timer
// no more.
constexpr int REFRESH_MILLISECONDS = 30000, AUTOMATIC_REFRESHES = 20;
// The list of games is soon loaded a second time. If the player has just left a game, the first list may
// still count them, because the server learns of it only from the game's host.
constexpr int SECOND_REFRESH_MILLISECONDS = 1500;

using GameTexts = std::array<std::string, std::size(COLUMNS)>;
GameTexts textsOf(const std::shared_ptr<LobbyGameItemVO>& game) {
    // The number of places comes from the map, not from the game: one player on a map with two
    // positions gives "1 / 2".
    const size_t places = _getMapVOById(game->MapId)->_positions.size();
    return {game->MatchName, game->Host, fmt::format("{} / {}", game->PlayersCount, places)};
}

class GameRow : public GItemLineRenderer {
public:
    explicit GameRow(const GameTexts& texts) {
        addAt(m_ground, {FRAME, 0});
        handCursor = true;
        for (size_t i = 0; i < texts.size(); ++i) addText(texts[i], 15, {COLUMNS[i].x, 10}, COLUMN);
    }

private:
    // States other than SELECTED share one translucent colour.
    void _setState(State state) override { m_ground.color = state == SELECTED ? 0xFF3A3B5C : 0x77000000; }

    // Leaves the table's frame free at both sides, 824 - 6 = 818 wide, and a line of one pixel
    // between rows.
    FilledRectangle m_ground{WIDTH - 2 * FRAME, ROW - 1, 0};
};

}  // namespace

// Lists the games that the player can join.
class ScreenMultiplayerGamesList : public MenuScreen {
public:
    explicit ScreenMultiplayerGamesList(QORMainMenu& menu)
        : MenuScreen(menu),
          m_lobby(menu.online.multiplayer),
          m_games({COLUMNS, HEADER, 18}, WIDTH, HEIGHT, ROW,
                  [this](int item) { return make<GameRow>(m_shownGames[item]); }),
          m_waiting(makeSymbol("loading")) {
        Clip& table = addOwnedAt(makeSymbol("table_background"), TABLE.current());
        table.addAt(m_games, {1, 1});
        table.addAt(*m_waiting, WAITING);
        m_waiting->pointerEnabled = m_waiting->childrenPointerEnabled = false;
        m_waiting->play();
        m_games.list.clicked = [this](int item) { choose(*m_lobby._lobbyGames()[item]); };
        m_games.list.doubleClicked = [this](int) { join(); };

        addButtonWithSound(SMALL_BUTTON, "Back", BACK,
                           [&menu] { menu._gotoScreen(QORMenuScreens::MAIN_MENU); });
        double right = JOIN_TOP_RIGHT.current().x;
        // Lays the buttons from right to left, so the first call gives the rightmost one. With the
        // edge at 922, a button 150 wide stands at 772, and the next one ends at 768.
        const auto next = [&](const char* caption, std::function<void()> onClick) -> MenuButton& {
            MenuButton& button =
                addButtonWithSound(MEDIUM_BUTTON, caption, JOIN_TOP_RIGHT, std::move(onClick));
            button.x = right - button.width();
            right = button.x - BUTTON_GAP;
            return button;
        };
        m_join = &next("Join", [this] { join(); });
        m_join->_disabled();
        // Wraps the handler the button already has. The old one is copied into the capture before
        // the assignment replaces it, and it runs only while a game is chosen.
        m_join->clicked = [this, click = m_join->clicked] {
            if (m_chosen) click();
        };
        next("Host", [&menu] { menu._gotoScreen(QORMenuScreens::MULTIPLAYER_CREATE_NEW_GAME); });
        next("Refresh", [this] { refresh(); });

        addTitle("title_multiplayer");

        m_lobby._lobbyGamesChanged.add(*this, &ScreenMultiplayerGamesList::show);
        m_lobby._lobbyGamesFault.add(*this, &ScreenMultiplayerGamesList::endRefresh);
        m_lobby._processing.add(*this, &ScreenMultiplayerGamesList::onJoining);
        const auto refreshByTimer = [this] { m_lobby._refreshLobby(Multiplayer::byTimer); };
        m_lobby.context.timers.interval(*this, REFRESH_MILLISECONDS, refreshByTimer, AUTOMATIC_REFRESHES);
        m_lobby.context.timers.timeout(*this, SECOND_REFRESH_MILLISECONDS, refreshByTimer);
        // Shows the games already known, before the answer to the request below arrives.
        show();
        m_lobby._refreshLobby();
    }

private:
    void choose(const LobbyGameItemVO& game) {
        m_chosen = game;
        m_join->_enabled();
    }
    // Needs a chosen game, because an empty optional must not be dereferenced.
    void join() { m_lobby._joinGame(*m_chosen); }

    // If joining has failed, the game may be full or gone, so the list of games is loaded again.
    void onJoining(bool waits) {
        if (!waits && !m_lobby._isInGame()) m_lobby._refreshLobby(Multiplayer::byTimer);
    }

    void refresh() {
        // The animation's visibility is also the flag for a running refresh, so more presses are
        // ignored until show or endRefresh hides it. Refreshes by timer don't touch the animation.
        if (m_waiting->visible) return;
        m_waiting->visible = true;
        m_lobby._refreshLobby();
    }
    void endRefresh() { m_waiting->visible = false; }

    // The selected game stays selected while it is in the list.
    void show() {
        endRefresh();
        const auto& games = m_lobby._lobbyGames();
        std::vector<GameTexts> texts(games.size());
        std::ranges::transform(games, texts.begin(), textsOf);
        // Keep the rows if nothing has changed: new rows would ignore a click that has already begun.
        if (texts != m_shownGames) {
            // Must come before _setItems, because the row builder reads its texts from
            // m_shownGames.
            m_shownGames = std::move(texts);
            m_games.list._setItems(static_cast<int>(games.size()));
        }
        if (!m_chosen) return;
        // Looks the game up by id, because its position may have moved: if a game above it has
        // gone, item 4 is now item 3.
        const auto same = std::find_if(games.begin(), games.end(),
                                       [&](const auto& game) { return game->GameId == m_chosen->GameId; });
        if (same != games.end()) return m_games.list._select(static_cast<int>(same - games.begin()));
        // The chosen game has gone. Selection, choice and button are cleared together, so Join
        // can't ask for it.
        m_games.list._select(-1);
        m_chosen.reset();
        m_join->_disabled();
    }

    Multiplayer& m_lobby;
    GDataGrid m_games;
    std::vector<GameTexts> m_shownGames;
    Own<Clip> m_waiting;
    MenuButton* m_join;
    // A copy, so it outlives the list it was chosen from when a refresh replaces that list.
    std::optional<LobbyGameItemVO> m_chosen;
};

Own<MenuScreen> newLobbyScreen(QORMainMenu& menu) { return make<ScreenMultiplayerGamesList>(menu); }

}  // namespace qor
