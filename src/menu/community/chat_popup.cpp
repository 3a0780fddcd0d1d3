/*
 * Shows a chat room as a column of text lines, an input field and a list of players. The room
 * model drives it: its signals append lines or mark the player list as outdated, and the list is
 * rebuilt at the next frame. Typed text goes to the model and is not written to the lines here, so
 * what the user sees comes from the model's messages. The constructor first replays the messages
 * that the model already holds.
 */
#include <fmt/format.h>

#include "base/texts.h"
#include "display/html_text.h"
#include "display/stage.h"
#include "gui/lists/item_slider.h"
#include "gui/lists/text_lines.h"
#include "gui/texts.h"
#include "menu/community/popup_screen.h"
#include "menu/main_menu.h"
#include "sound/sound_names.h"

namespace qor {
namespace {

constexpr MenuPlace PANEL{{28, 7}, {28, 7}, {28, 7}, {156, 7}};

// Layout of the chat's panel
constexpr Point LINES{12, 10}, INPUT{12, 521}, PLAYERS{737, 10};
constexpr int LINES_WIDTH = 708, LINES_HEIGHT = 498, INPUT_HEIGHT = 24, PLAYERS_WIDTH = 222,
              PLAYERS_HEIGHT = 534;

constexpr int PLAYER_HEIGHT = 24;

}  // namespace

// The lobby's chat.
class ChatPopUp : public PopUpScreen {
public:
    explicit ChatPopUp(QORMainMenu& menu)
        : PopUpScreen(menu),
          m_room(menu.online.lobbyRoom),
          m_players(
              PLAYERS_WIDTH, PLAYERS_HEIGHT, PLAYER_HEIGHT, [this](int i) { return newPlayer(i); }, true) {
        Clip& panel = addOwnedAt(makeSymbol("GUI_ChatRoom_Lobby_BackGround"), PANEL.current());
        panel.addAt(m_lines, LINES);
        panel.addAt(m_players, PLAYERS);
        m_input.setSize(LINES_WIDTH, INPUT_HEIGHT);
        // The length limit is the model's own, so the field can't hold more than a message may
        // have.
        m_input.setInput(
            InputRules{.maxLength = JabberRoomModel::MAX_MESSAGE_LENGTH, .forbiddenCharacters = "<"});
        panel.addAt(m_input, INPUT);

        m_input.keyDown.add(*this, &ChatPopUp::onKey);
        addedToStage.add(*this, &ChatPopUp::onArrived);
        m_room._groupMessage.add(*this, &ChatPopUp::onMessage);
        m_room._userJoined.add(*this, &ChatPopUp::onJoined);
        m_room._userLeft.add(*this, &ChatPopUp::onLeft);
        m_room._occupantsChanged.add(*this, &ChatPopUp::onPlayers);
        m_room._disconnected.add(*this, &ChatPopUp::writeOffline);
        // Stored messages go straight to write() and not through onMessage(), so opening the chat
        // plays no sounds.
        for (const GroupMessageVO& message : m_room._messages()) write(message);
        if (!m_room._connected()) writeOffline();
    }

private:
    void onArrived() {
        // The stage can't be reached in the constructor, so the focus and the frame handler wait
        // until the panel has been added to it.
        stage()->input.focus(&m_input);
        stage()->enterFrame.add(*this, &ChatPopUp::showPlayers);
    }

    void onKey(KeyEvent& event) {
        // The field is emptied only if the model accepts the message. After a refusal the text
        // stays, and the user can send it again.
        if (event.code == Key::ENTER && m_room._sendMessage(m_input.text())) m_input.setText("");
    }

    void onMessage(const GroupMessageVO& message) {
        write(message);
        // The sound is for new messages from others. The player's own messages come back through
        // the same signal and stay silent.
        if (message._isNew && message._nickname != m_menu.profile._profileName)
            m_menu.sounds._addSound(ExternalSoundDataNames::GUI_CHAT);
    }
    void onJoined(const std::string& player) {
        m_lines._addLine(fmt::format("<i>{} has joined the room.</i>", escapeHtml(player)));
    }
    void onLeft(const std::string& player) {
        m_lines._addLine(fmt::format("<i>{} has left the room.</i>", escapeHtml(player)));
    }
    void writeOffline() { m_lines._addLine("<i>Chat is offline. Log out and reconnect.</i>"); }
    void write(const GroupMessageVO& message) {
        // The line is markup, so the name and the message are escaped. Otherwise a "<" in them
        // would be read as the start of a tag.
        m_lines._addLine(fmt::format("({}) <b>{}:</b> {}", localTime(message._time, "%H:%M:%S"),
                                     escapeHtml(message._nickname), escapeHtml(message._message)));
    }

    // Updates the list only once a frame, because many players may join at the same time.
    void onPlayers() { m_playersChanged = true; }
    void showPlayers() {
        // Reads and clears the flag in one step. Ten joins between two frames cause one rebuild,
        // and a frame without changes costs only this test.
        if (!std::exchange(m_playersChanged, false)) return;
        // newPlayer() looks up its index in this copy, so the copy must be replaced before the
        // list is told the new count.
        m_shownPlayers = m_room._roomOccupants();
        m_players._setItems(static_cast<int>(m_shownPlayers.size()));
    }
    Own<GItemLineRenderer> newPlayer(int index) const {
        const RoomOccupantVO& player = m_shownPlayers[index];
        Own<GItemLineRenderer> line = make<GItemLineRenderer>();
        Clip& drawing = line->addOwned(makeSymbol("GUI_RoomChat_PlayerOccupant"));
        TextField& nickname = findTextField(drawing, "_name");
        nickname.setText(player._displayName);
        // Frame 1 stands for a player in battle and 2 for one hosting a game. Any other status
        // falls to frame 3.
        dynamic_cast<Clip&>(*drawing.child("_status"))
            .showFrame(player._show == IN_BATTLE._show      ? 1
                       : player._show == HOSTING_GAME._show ? 2
                                                            : 3);
        return line;
    }

    JabberRoomModel& m_room;
    TextLines m_lines{LINES_WIDTH, LINES_HEIGHT, 13, TextLines::LAST};
    TextField m_input{PLAIN_FONT, 14, 0xFFFFFF};
    // Declared before the list that reads it through newPlayer(), so it is created earlier and
    // destroyed later.
    std::vector<RoomOccupantVO> m_shownPlayers;
    GItemSlider m_players;
    // Starts as true, so the first frame fills the list even if nobody joins or leaves.
    bool m_playersChanged = true;
};

Own<PopUpScreen> newChatPopUp(QORMainMenu& menu) { return make<ChatPopUp>(menu); }

}  // namespace qor
