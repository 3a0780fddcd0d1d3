#pragma once

#include <deque>

#include "battle/notices/announcement.h"
#include "battle/player_message.h"
#include "gui/button.h"
#include "gui/component.h"
#include "gui/lists/text_lines.h"
#include "messages/chat_message.h"

namespace qor {

// Shows all messages on the battlefield for a moment, and keeps them in the console, where the player can
// also write to the opponent.
class InstantMassanger : public Container {
public:
    explicit InstantMassanger(BattleGui& gui);

    Container& board() { return m_boardPlace; }  // the container of the large announcements

private:
    // A message that the battlefield shows for a moment.
    struct Line : Container {
        explicit Line(const std::string& html);

        FilledRectangle ground{0, 0, 0xFF000000};
        TextField text{PLAIN_FONT, 12, 0xCCCCCC};
        int framesLeft;
    };

    void onChat(const ChatMessageStructure& line);
    void showMessage(const std::string& sender, const std::string& text);
    void addLine(std::string line);
    void onNotice(const std::string& text);
    void onNotification(const std::string& owner, const UserNotificationSettings& message);
    void onPanel(GuiCoordinator::Panel panel, bool open);
    void send();

    void open();
    void close();
    void refresh();
    void onKey(KeyEvent& event);
    void onKeyInField(KeyEvent& event);

    void onFrame();
    void showNewLines();

    BattleGui& m_gui;
    PlayerMessage<ChatMessageStructure> m_chat;
    bool m_opened = false, m_large = false;
    std::deque<std::string> m_newLines;  // received since the last frame
    // Limits the opponent's messages: rises with each message, and falls by 1 in each frame.
    int m_rateFrames = 0;

    Component m_console, m_chatButton;
    std::vector<Own<Line>> m_lines;  // the newest last
    Own<Clip> m_smallGround, m_largeGround, m_texts;
    TextField& m_input;
    TextLines m_history{348, 205, 12, TextLines::FIRST};
    Button m_size, m_close, m_switch;
    Container m_boardPlace;  // moves up while the upgrade centre is open
    BigMassanger m_board;
};

}  // namespace qor
