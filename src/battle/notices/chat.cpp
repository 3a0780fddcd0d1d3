/*
 * Collects the opponent's chat, the player's own, notices and user notifications into one stream
 * of HTML lines. addLine() puts a line into the history and a short queue; onFrame() moves the
 * queue to the battlefield, where lines count down and vanish. Names and chat texts pass through
 * limitAndEscape() before they become HTML. `m_opened` and `m_large` decide which parts of the
 * console are visible, so refresh() must follow a change to either.
 */
#include "battle/notices/chat.h"

#include <algorithm>

#include "display/html_text.h"
#include "gui/texts.h"
#include "sound/sound_names.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr int SHOWN_FRAMES = 120;
constexpr size_t MAX_LINES = 5;
constexpr int MAX_ROWS = 2;  // longer messages are cut on the battlefield, but not in the console
constexpr int BOARD_Y_OVER_UPGRADES = -58;
constexpr int FIRST_LINE = 30, LINE_HEIGHT = 20, LINE_WIDTH = 351, LINE_MARGIN = 5;

constexpr int MAX_TEXT_LENGTH = ChatMessageStructure::LONGEST;

// Rate limit for the opponent's chat messages: two a second, with bursts of five.
constexpr int FRAMES_PER_LINE = 15, MAX_RATE_FRAMES = 5 * FRAMES_PER_LINE;

// Counts characters, not bytes: in UTF-8, a byte of the form 10xxxxxx continues a character, so
// "é" (C3 A9) counts once. The loop stops only at a first byte, which keeps characters whole.
// Escaping comes last, so an escaped character still counts as one and can't be cut in half.
std::string limitAndEscape(const std::string& written) {
    constexpr int MAX_CHARACTER_BYTES = 4;
    std::string text;
    int characters = 0;
    for (const char c : written.substr(0, MAX_TEXT_LENGTH * MAX_CHARACTER_BYTES)) {
        const bool isContinuation = (c & 0xC0) == 0x80;
        if (!isContinuation && ++characters > MAX_TEXT_LENGTH) break;
        text += c;
    }
    return escapeHtml(text);
}

}  // namespace

InstantMassanger::Line::Line(const std::string& html) : framesLeft(SHOWN_FRAMES) {
    text.setMultiline(LINE_WIDTH - LINE_MARGIN, 0, LINE_MARGIN);
    text.setMaxLines(MAX_ROWS);
    text.setHtml(html);
    text.x = LINE_MARGIN;
    // A text 15 pixels high gets the usual ground of 20, one of 33 pixels a ground of 34.
    ground.area = {0, 0, LINE_WIDTH, std::max<double>(LINE_HEIGHT, text.height() + 1)};
    add(ground);
    add(text);
    pointerEnabled = false;
}

// `m_input` refers to a field inside `m_texts`, so `m_texts` must stay declared before it.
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
    // Pointer events between the buttons and texts go to the battlefield behind the chat.
    pointerEnabled = m_boardPlace.pointerEnabled = m_console.pointerEnabled = false;
    for (Clip* const part : {m_smallGround.get(), m_largeGround.get(), m_texts.get()})
        part->pointerEnabled = false;
    m_input.setInput(InputRules{.maxLength = MAX_TEXT_LENGTH, .forbiddenCharacters = "<"});
    refresh();

    m_input.keyDown.add(*this, &InstantMassanger::onKeyInField);
    gui.stage._keyDown.add(*this, &InstantMassanger::onKey);
    gui.stage._onEnterFrame.add(*this, &InstantMassanger::onFrame);
    m_chat._received.add(*this, &InstantMassanger::onChat);
    gui.notifier._guiCoordAskedWriteToConsole.add(*this, &InstantMassanger::onNotice);
    gui.notifier._guiNotifActionNotifUser.add(*this, &InstantMassanger::onNotification);
    gui.panels._panelChanged.add(*this, &InstantMassanger::onPanel);
}

// Ignores the sender's name in the message, because a modified program could send a wrong name.
void InstantMassanger::onChat(const ChatMessageStructure& line) {
    // Messages over the limit are dropped, not delayed. Five within one frame raise the count from
    // 0 to 75, and a sixth is lost. One frame later, 74 lets another through and becomes 89, so
    // the next has to wait 15 frames.
    if (m_rateFrames >= MAX_RATE_FRAMES) return;
    m_rateFrames += FRAMES_PER_LINE;
    showMessage(m_gui.opponent._getOwner()._getName(), line._message);
}

// An empty `sender` marks a notice, which gets no name in front. Name and text are limited
// separately.
void InstantMassanger::showMessage(const std::string& sender, const std::string& text) {
    addLine(sender.empty() ? limitAndEscape(text) : limitAndEscape(sender) + ": " + limitAndEscape(text));
    m_gui.sounds._addSound(ExternalSoundDataNames::GUI_CHAT);
}

void InstantMassanger::addLine(std::string line) {
    // The battlefield holds five lines, so a sixth within one frame pushes out the oldest one
    // waiting. The history still receives it.
    if (m_newLines.size() == MAX_LINES) m_newLines.pop_front();
    m_newLines.push_back(line);
    m_history._addLine(std::move(line));
}

// If the same message is still visible, it stays longer instead of appearing twice.
void InstantMassanger::onNotice(const std::string& text) {
    const auto same = std::find_if(m_lines.begin(), m_lines.end(),
                                   [&](const Own<Line>& line) { return line->text.text() == text; });
    if (same == m_lines.end())
        showMessage({}, text);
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
    // `messageText` goes into the line as HTML, so only the inserted name is escaped. Just the
    // first placeholder is replaced.
    if (const size_t at = line.find(U::OWNER_NAME); at != std::string::npos)
        line.replace(at, std::string_view(U::OWNER_NAME).size(), limitAndEscape(owner));
    if (message.messageSender != U::SENDER_EMPTY)
        line = (message.messageSender == U::OWNER_NAME ? limitAndEscape(owner) : message.messageSender) +
               ": " + line;
    // Bypasses showMessage(), which would escape the HTML and play the chat sound instead of the
    // notification's own.
    addLine(line);
    m_board._addMassage(line, SHOWN_FRAMES);
    if (!message.soundId.empty()) m_gui.sounds._addSound(message.soundId);
}

void InstantMassanger::onPanel(GuiCoordinator::Panel panel, bool open) {
    if (panel == GuiCoordinator::UPGRADE_CENTER) m_boardPlace.y = open ? BOARD_Y_OVER_UPGRADES : 0;
}

// While the battle waits for the opponent, messages stay visible, because one of them explains the delay.
void InstantMassanger::onFrame() {
    m_rateFrames = std::max(0, m_rateFrames - 1);
    // A line starts at 120 and goes when its count falls below 0, on the 121st frame counted.
    // `m_rateFrames` above keeps falling even while the battle waits.
    if (!m_gui.world._isWaiting())
        std::erase_if(m_lines, [](const Own<Line>& line) { return --line->framesLeft < 0; });
    if (!m_newLines.empty()) showNewLines();
}

void InstantMassanger::showNewLines() {
    for (const std::string& html : m_newLines) {
        if (m_lines.size() == MAX_LINES) m_lines.erase(m_lines.begin());
        m_lines.push_back(make<Line>(html));
        // Index 0 puts the line behind the console's other parts.
        m_console.add(*m_lines.back(), 0);
    }
    m_newLines.clear();
    // The newest line is at the top: if it is 34 pixels high, the next one begins at 30 + 34 = 64.
    double top = FIRST_LINE;
    for (auto line = m_lines.rbegin(); line != m_lines.rend(); ++line) {
        (*line)->y = top;
        top += (*line)->ground.area.height;
    }
}

// Enter also leads here while the console is open but its field has lost the focus; the call then
// brings the focus back.
void InstantMassanger::open() {
    m_opened = true;
    refresh();
    m_gui.panels._opened(GuiCoordinator::INSTANT_MESSENGER);
    m_gui.stage._setStageFocus(&m_input);
}

// Discards an unsent text but keeps `m_large`, so the console reopens in its last size.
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
    // The chat can't be opened behind the options menu.
    if (event.code == Key::ENTER && !m_gui.panels._isOpened(GuiCoordinator::OPTIONS)) open();
}

void InstantMassanger::onKeyInField(KeyEvent& event) {
    // Escape closes other panels too, in BattleScreen::onKeyDown().
    if (event.code == Key::ESCAPE) close();
    if (event.code != Key::ENTER) return;
    // Otherwise the same Enter would go on to onKey() and reopen the console that is closed below.
    event.propagationStopped = true;
    // Read before send(), which empties the field. Enter closes the small console, and the large
    // one if there is nothing to send.
    const bool stays = m_large && !m_input.text().empty();
    send();
    if (!stays) close();
}

void InstantMassanger::send() {
    const std::string text = m_input.text();
    if (text.empty()) return;
    m_input.setText("");
    const ChatMessageStructure line(m_gui.player._getOwner()._getName(), text);
    // The player's own line appears at once and doesn't count towards `m_rateFrames`.
    showMessage(line._sender, text);
    m_chat._send(line);
}

}  // namespace qor
