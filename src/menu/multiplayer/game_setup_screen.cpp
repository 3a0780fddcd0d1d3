/*
 * Shows a game before its battle: the players, the map, a chat and a button to start or to report
 * ready. Everything shown comes from the game held by Multiplayer; the screen sends requests there
 * and redraws when _gameChanged tells of a change. onChange only sets a flag, and refresh, run on
 * enterFrame, calls show if the flag is set. The host and the joiner share the class, and m_isHost
 * picks what each may do.
 */
#include <fmt/format.h>

#include "base/colors.h"
#include "display/html_text.h"
#include "display/stage.h"
#include "gui/lists/data_grid.h"
#include "gui/lists/drop_down_list.h"
#include "gui/lists/text_lines.h"
#include "menu/main_menu.h"
#include "sound/sound_names.h"

namespace qor {
namespace {

constexpr MenuPlace PANEL{{100, 209}, {100, 163}, {100, 209}, {228, 209}},
    BACK{{100, 596}, {100, 534}, {100, 596}, {228, 596}},
    START_TOP_RIGHT{{922, 596}, {922, 534}, {922, 596}, {1050, 596}};

// Layout of the panel with the players, the maps and the chat
constexpr Point PLAYERS{1, 1}, MAPS{546, 1}, PICTURE{546, 46}, CHAT{8, 198};
constexpr double CHAT_WIDTH = 516, CHAT_HEIGHT = 136, CHAT_TEXT = 12;

constexpr GDataGridColumn COLUMNS[] = {
    {"Profile name", 10}, {"Color", 285}, {"Position", 370}, {"Ready", 464}};
constexpr double WIDTH = 531, HEIGHT = 154, ROW = 40, HEADER = 33;

class PlayerRow : public GItemLineRenderer {
public:
    explicit PlayerRow(const PlayerItemVO& player) {
        constexpr double TEXT_Y = 8;
        addText(player._gameProfileName, 15, {10, TEXT_Y}, 250);
        // The bitwise OR sets the top byte, alpha, to full, so the colour field is opaque:
        // 0x3366CC becomes 0xFF3366CC.
        addOwnedAt(make<FilledRectangle>(90, 38, 0xFF000000 | ColorDefinition::_getColor(player._color)),
                   {266, 2});
        addText(player._position, 15, {383, TEXT_Y}, 97);
        addOwned(makeSymbol(player._ready ? "ready_green" : "ready_red")).x = 480;
    }
};

}  // namespace

// The host chooses the map, and starts the battle once the joiner is ready.
class ScreenMultiplayerGameSetup : public MenuScreen {
public:
    explicit ScreenMultiplayerGameSetup(QORMainMenu& menu)
        : MenuScreen(menu),
          m_setup(menu.online.multiplayer),
          m_isHost(m_setup._isHost()),
          m_texts(makeSymbol("_MainMenu_Multiplayer_GameSetup_TextLayout")),
          m_players({COLUMNS, HEADER, 14}, WIDTH, HEIGHT, ROW,
                    [this](int player) { return make<PlayerRow>(*m_setup._game()._players[player]); }),
          m_input(findTextField(*m_texts, "_chatInput")) {
        Clip& panel = addOwnedAt(makeSymbol("game_setup_panel"), PANEL.current());
        panel.add(*m_texts);
        panel.addAt(m_players, PLAYERS);
        panel.addAt(m_chat, CHAT);
        panel.addAt(m_maps, MAPS);  // added last, because the open list of maps covers other parts

        addButtonWithSound(SMALL_BUTTON, "Back", BACK, [this] {
            // Doesn't change the screen itself. QORMainMenu returns to the lobby when _setUpLeft
            // arrives. Once the battle is starting, the press is ignored.
            if (!m_setup._isStarting()) m_setup._leaveGame();
        });
        m_start = &addButtonWithSound(LARGE_BUTTON, m_isHost ? "Start Game" : "ready", START_TOP_RIGHT,
                                      [this] { m_isHost ? m_setup._startGame() : makeReady(); });
        // START_TOP_RIGHT gives the right edge, so the button moves left by its own width, which
        // depends on the caption.
        m_start->x -= m_start->width();

        m_maps._setEnabled(m_isHost);
        std::vector<std::string> titles;
        for (const auto& map : multiplayerMaps()) titles.push_back(map->_title);
        m_maps._setItems(std::move(titles));
        m_maps._changeSelectedObjet = [this](int map) { m_setup._changeMap(multiplayerMaps()[map]); };
        m_input.setInput(InputRules{.maxLength = ChatMessageStructure::LONGEST, .forbiddenCharacters = "<"});
        m_input.keyDown.add(*this, &ScreenMultiplayerGameSetup::onKey);
        click.add(*this, &ScreenMultiplayerGameSetup::onClick);
        // The menu adds the screen only after this constructor has returned, so whatever needs
        // stage() waits in begin.
        addedToStage.add(*this, &ScreenMultiplayerGameSetup::begin);

        addTitle("title_game_settings");

        m_setup._gameChanged.add(*this, &ScreenMultiplayerGameSetup::onChange);
        m_setup._chatMessageRecieved.add(*this, &ScreenMultiplayerGameSetup::write);
        show();
    }

private:
    // The screen is updated only once a frame, because many changes may arrive together.
    void onChange() { m_isChanged = true; }
    void refresh() {
        // Reads and clears the flag in one step: five changes within a frame cause one redraw, and
        // a frame without changes costs nothing.
        if (!std::exchange(m_isChanged, false)) return;
        const size_t before = m_count;
        show();
        // Compares the count shown before with the new one: from 1 to 2 plays the entering sound,
        // from 2 to 1 the leaving one. If one player leaves and another enters within the same
        // frame, the counts are equal and the host hears nothing.
        if (m_isHost && m_count != before)
            m_menu.sounds._addSound(m_count > before ? ExternalSoundDataNames::PLAYER_ENTERED_LOBBY
                                                     : ExternalSoundDataNames::PLAYER_LEAVED_LOBBY);
    }

    void show() {
        const GameModel& game = m_setup._game();
        m_count = game._players.size();
        // The list gets only a number. The row builder given to m_players reads each player from
        // the game by index, so m_count must be the size of that same list.
        m_players.list._setItems(static_cast<int>(m_count));

        const MapVO& map = *game._map;
        if (m_isHost) {
            const auto& maps = multiplayerMaps();
            // The host's list holds all maps in the order of multiplayerMaps, so the distance from
            // the beginning is the item's index: the third map gives 2.
            m_maps._selectObject(static_cast<int>(std::ranges::find(maps, game._map) - maps.begin()));
        } else {
            // The joiner can't choose, so the list is cut down to the host's map, which is then
            // item 0.
            m_maps._setItems({map._title});
            m_maps._selectObject(0);
        }
        findTextField(*m_texts, "_mapTitle").setText(map._title);
        findTextField(*m_texts, "_mapInfo").setText(map._description);
        // The assignment releases the previous picture before the new one is added. A map without
        // an icon leaves m_picture null and the place empty.
        m_picture = map._mapRenderIconId == MapVO::NO_ICON ? nullptr : makeSymbol(map._mapRenderIconId);
        if (m_picture) m_texts->addAt(*m_picture, PICTURE);
    }

    void write(const std::string& sender, const std::string& text) {
        // The line is HTML, so the name and the message are escaped; only the bold tags of this
        // format may act as markup.
        m_chat._addLine(fmt::format("<b>{}</b>: {}", escapeHtml(sender), escapeHtml(text)));
    }

    void onKey(KeyEvent& event) {
        const std::string text = m_input.text();
        if (event.code != Key::ENTER || text.empty()) return;
        m_input.setText("");
        // The text was copied before the field was cleared. The player's own message is written
        // here directly, while those of others come through _chatMessageRecieved.
        write(m_menu.profile._profileName, text);
        m_setup._sendChatMessage(text);
    }

    // Being ready can't be undone.
    void makeReady() {
        m_start->clicked = nullptr;
        m_start->_disabled();
        m_setup._makeReady();
    }

    void begin() {
        stage()->input.focus(&m_input);
        stage()->keyDown.add(*this, &ScreenMultiplayerGameSetup::onKeyAnywhere);
        stage()->enterFrame.add(*this, &ScreenMultiplayerGameSetup::refresh);
    }

    void onKeyAnywhere(KeyEvent& event) {
        // An Enter typed in a text field belongs to that field: in the chat it sends the message.
        // Only otherwise does it bring the focus to the chat.
        if (event.code == Key::ENTER && !event.propagationStopped && !stage()->input.isEditingText())
            stage()->input.focus(&m_input);
    }

    // Removing the focus closes the keyboard of a tablet.
    void onClick(PointerEvent& event) {
        if (&event.target != &m_input) stage()->input.focus(nullptr);
    }

    // The order of these members matters, as they are initialised in it: m_isHost reads m_setup,
    // and m_input refers to a field inside m_texts.
    Multiplayer& m_setup;
    const bool m_isHost;
    size_t m_count = 0;  // number of players
    bool m_isChanged = false;
    Own<Clip> m_texts, m_picture;
    GDataGrid m_players;
    GDropDownList m_maps{"map"};
    TextLines m_chat{CHAT_WIDTH, CHAT_HEIGHT, CHAT_TEXT, TextLines::FIRST};
    TextField& m_input;
    MenuButton* m_start;
};

Own<MenuScreen> newGameSetupScreen(QORMainMenu& menu) { return make<ScreenMultiplayerGameSetup>(menu); }

}  // namespace qor
