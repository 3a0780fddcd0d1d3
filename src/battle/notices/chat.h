#pragma once

#include <deque>

#include "battle/notices/announcement.h"
#include "battle/player_message.h"
#include "gui/button.h"
#include "gui/component.h"
#include "gui/lists/text_lines.h"
#include "messages/chat_message.h"

namespace qor {

// Shows the messages of players, missions and the battle itself. Each line appears on the battlefield for a
// moment, and stays in the console, where the player can also write to the opponent.
class InstantMassanger : public Container {
public:
    explicit InstantMassanger(BattleGui& gui);

    Container& board() { return m_boardPlace; }  // contains the announcements

private:
    // A line on the battlefield.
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
    int m_rateFrames = 0;                // rises with each line of the opponent, and falls by 1 in each frame

    Component m_console, m_chatButton;
    std::vector<Own<Line>> m_lines;  // the newest last
    Own<Clip> m_smallGround, m_largeGround, m_texts;
    TextField& m_input;
    TextLines m_history{348, 205, 12, TextLines::FIRST};
    Button m_size, m_close, m_switch;
    Container m_boardPlace;  // higher while the upgrade centre is open
    BigMassanger m_board;
};

}  // namespace qor
