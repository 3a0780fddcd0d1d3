#include "battle/notices/chat.h"

#include <algorithm>

#include "display/html_text.h"
#include "gui/texts.h"
#include "sound/sound_names.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr int SHOWN_FRAMES = 120;
constexpr size_t LINES_AT_ONCE = 5;
constexpr int MOST_ROWS = 2;  // of a line; the console has all
constexpr int ABOVE_UPGRADES = -58;
constexpr int FIRST_LINE = 30, LINE_HEIGHT = 20, LINE_WIDTH = 351, LINE_MARGIN = 5;

// Others write as much and as often as they like. They are heard twice a second, or a few lines at once.
constexpr int LONGEST_TEXT = ChatMessageStructure::LONGEST;
constexpr int FRAMES_OF_LINE = 15, MOST_FRAMES_HEARD = 5 * FRAMES_OF_LINE;

std::string safe(const std::string& written) {
    constexpr int LONGEST_LETTER = 4;  // bytes
    std::string text;
    int letters = 0;
    for (const char c : written.substr(0, LONGEST_TEXT * LONGEST_LETTER)) {
        const bool goesOn = (c & 0xC0) == 0x80;
        if (!goesOn && ++letters > LONGEST_TEXT) break;
        text += c;
    }
    return escapeHtml(text);
}

}  // namespace

InstantMassanger::Line::Line(const std::string& html) : framesLeft(SHOWN_FRAMES) {
    text.setMultiline(LINE_WIDTH - LINE_MARGIN, 0, LINE_MARGIN);
    text.setMaxLines(MOST_ROWS);
    text.setHtml(html);
    text.x = LINE_MARGIN;
    ground.area = {0, 0, LINE_WIDTH, std::max<double>(LINE_HEIGHT, text.height() + 1)};
    add(ground);
    add(text);
    pointerEnabled = false;
}

InstantMassanger::InstantMassanger(BattleGui& gui)
    : m_gui(gui),
      m_chat(gui, GameMessage::CHAT_MESSAGE),
      m_console(CSSDatabase::_instantMassanger),
      m_chatButton(CSSDatabase::_instantMassangerChatButton),
      m_smallGround(makeSymbol("GUI_Chat_Micro")),
      m_largeGround(makeSymbol("GUI_Chat_Background")),
      m_texts(makeSymbol("GUI_Chat_TextLayOut")),
      m_input(findTextField(*m_texts, "_chatInput")),
      m_size({{"Max_Close_Normal"}, {"Max_Open_Normal"}},
             [this] {
                 m_large = !m_large;
                 refresh();
             }),
      m_close({{"Close_Normal"}}, [this] { close(); }),
      m_switch({{"Button_Chat_Normal"}}, [this] { m_opened ? close() : open(); }) {
    m_console.addAt(*m_smallGround, {-1, 3});
    m_console.addAt(*m_largeGround, {0, 0});
    m_console.addAt(*m_texts, {0, 0});
    m_console.addAt(m_history, {5, 35});
    m_console.addAt(m_size, {300, 4});
    m_console.addAt(m_close, {330, 4});
    m_chatButton.add(m_switch);
    add(m_console);
    add(m_chatButton);
    add(m_boardPlace);
    m_boardPlace.add(m_board);
    // What isn't a button or a text lets the pointer through to the battlefield.
    pointerEnabled = m_boardPlace.pointerEnabled = m_console.pointerEnabled = false;
    for (Clip* const part : {m_smallGround.get(), m_largeGround.get(), m_texts.get()})
        part->pointerEnabled = false;
    m_input.setInput(InputRules{.maxLength = LONGEST_TEXT, .forbiddenCharacters = "<"});
    refresh();

    m_input.keyDown.add(*this, &InstantMassanger::onKeyInField);
    gui.stage._keyDown.add(*this, &InstantMassanger::onKey);
    gui.stage._onEnterFrame.add(*this, &InstantMassanger::onFrame);
    m_chat._received.add(*this, &InstantMassanger::onChat);
    gui.notifier._guiCoordAskedWriteToConsole.add(*this, &InstantMassanger::onNotice);
    gui.notifier._guiNotifActionNotifUser.add(*this, &InstantMassanger::onNotification);
    gui.panels._panelChanged.add(*this, &InstantMassanger::onPanel);
}

// Whatever he calls himself.
void InstantMassanger::onChat(const ChatMessageStructure& line) {
    if (m_framesHeard >= MOST_FRAMES_HEARD) return;
    m_framesHeard += FRAMES_OF_LINE;
    onMessage(m_gui.opponent._getOwner()._getName(), line._message);
}

void InstantMassanger::onMessage(const std::string& sender, const std::string& text) {
    remember(sender.empty() ? safe(text) : safe(sender) + ": " + safe(text));
    m_gui.sounds._addSound(ExternalSoundDataNames::GUI_CHAT);
}

void InstantMassanger::remember(std::string line) {
    if (m_unread.size() == LINES_AT_ONCE) m_unread.pop_front();
    m_unread.push_back(line);
    m_history._addLine(std::move(line));
}

// What is said again while it stands there only stands longer.
void InstantMassanger::onNotice(const std::string& text) {
    const auto same = std::find_if(m_lines.begin(), m_lines.end(),
                                   [&](const Own<Line>& line) { return line->text.text() == text; });
    if (same == m_lines.end())
        onMessage({}, text);
    else
        (*same)->framesLeft = SHOWN_FRAMES;
}

void InstantMassanger::onNotification(const std::string& owner, const UserNotificationSettings& message) {
    using U = UserNotificationSettings;
    const bool mine = owner == m_gui.player._getOwner()._getName();
    if (!(mine ? message.toOwner : message.toOponents) ||
        message.messageType != U::CLASSICAL_BOTH_CHAT_SCREENS)
        return;
    std::string line = message.messageText;
    if (const size_t at = line.find(U::OWNER_NAME); at != std::string::npos)
        line.replace(at, std::string_view(U::OWNER_NAME).size(), safe(owner));
    if (message.messageSender != U::SENDER_EMPTY)
        line = (message.messageSender == U::OWNER_NAME ? safe(owner) : message.messageSender) + ": " + line;
    remember(line);
    m_board._addMassage(line, SHOWN_FRAMES);
    if (!message.soundId.empty()) m_gui.sounds._addSound(message.soundId);
}

void InstantMassanger::onPanel(GuiCoordinator::Panel panel, bool open) {
    if (panel == GuiCoordinator::UPGRADE_CENTER) m_boardPlace.y = open ? ABOVE_UPGRADES : 0;
}

// What came since the frame before is shown once, however much it is. While the others are waited for, the
// line that says so stays.
void InstantMassanger::onFrame() {
    m_framesHeard = std::max(0, m_framesHeard - 1);
    if (!m_gui.world._isWaiting())
        std::erase_if(m_lines, [](const Own<Line>& line) { return --line->framesLeft < 0; });
    if (!m_unread.empty()) showNewLines();
}

void InstantMassanger::showNewLines() {
    for (const std::string& html : m_unread) {
        if (m_lines.size() == LINES_AT_ONCE) m_lines.erase(m_lines.begin());
        m_lines.push_back(make<Line>(html));
        m_console.add(*m_lines.back(), 0);
    }
    m_unread.clear();
    double top = FIRST_LINE;
    for (auto line = m_lines.rbegin(); line != m_lines.rend(); ++line) {
        (*line)->y = top;
        top += (*line)->ground.area.height;
    }
}

void InstantMassanger::open() {
    m_opened = true;
    refresh();
    m_gui.panels._opened(GuiCoordinator::INSTANT_MESSENGER);
    m_gui.stage._setStageFocus(&m_input);
}

void InstantMassanger::close() {
    m_opened = false;
    refresh();
    m_gui.stage._setStageFocus(nullptr);
    m_input.setText("");
    m_gui.panels._closed(GuiCoordinator::INSTANT_MESSENGER);
}

void InstantMassanger::refresh() {
    m_smallGround->visible = m_opened && !m_large;
    m_largeGround->visible = m_history.visible = m_opened && m_large;
    m_input.visible = m_size.visible = m_close.visible = m_opened;
    m_size._setState(m_large);
}

void InstantMassanger::onKey(KeyEvent& event) {
    // The options may ask something: that isn't answered by a line.
    if (event.code == Key::ENTER && !m_gui.panels._isOpened(GuiCoordinator::OPTIONS)) open();
}

void InstantMassanger::onKeyInField(KeyEvent& event) {
    // Escape also closes the panels.
    if (event.code == Key::ESCAPE) close();
    if (event.code != Key::ENTER) return;
    event.propagationStopped = true;
    const bool stays = m_large && !m_input.text().empty();
    send();
    if (!stays) close();
}

void InstantMassanger::send() {
    const std::string text = m_input.text();
    if (text.empty()) return;
    m_input.setText("");
    const ChatMessageStructure line(m_gui.player._getOwner()._getName(), text);
    onMessage(line._sender, text);
    m_chat._send(line);
}

}  // namespace qor
