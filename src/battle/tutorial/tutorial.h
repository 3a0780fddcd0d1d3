#pragma once

#include <array>

#include "battle/gui.h"
#include "battle/tutorial/lessons.h"
#include "display/shape.h"
#include "gui/menu_button.h"

namespace qor {

// Eight lessons in a window. While it is open, the battle stands still; some lessons set a task, and the next
// one comes when it is done. What was done before it was asked counts. While it is closed, a line says what
// to do next.
class BasicTutorial : public Container {
public:
    explicit BasicTutorial(BattleGui& gui);

    void _close();
    bool _isOpened() const { return m_all.visible; }

private:
    // A key above the window: a lesson, once the player has got that far, or its end.
    class Tab : public Button {
    public:
        enum Style { SELECTED, DISABLED, NORMAL };
        Tab(const char* caption, double size, double top, std::function<void()> onClick);

    private:
        void refresh() override;

        const Own<Clip> m_ground;  // a frame for each style
        TextField m_caption;
    };

    void makeWindow();
    void show(int lesson);
    void goTo(int lesson);
    void next();
    void open();
    void openSoon();
    void finish();
    void done(int lesson);
    void remind();
    void remind(const std::string& text);
    void onDecided(bool won);

    void announced(const AnonymousAnnouncement& said);
    void notified(const std::string& player, const UserNotificationSettings& message);
    void enemyHit(int lives);

    BattleGui& m_gui;
    ResourcesContainer& m_enemy;
    std::optional<FlagHold> m_pause;
    int m_shown = 0, m_reached = 0;  // lessons
    std::array<bool, Lesson::COUNT> m_done{};
    int m_unitsBuilt = 0;
    int m_opening = -1;  // timer
    bool m_finished = false;

    Button m_help;
    Container m_reminder;  // beside it
    FilledRectangle m_reminderGround{0, 32, 0xE60C121A};
    TextField m_reminderText;
    Container m_all, m_window, m_lesson;  // m_all comes and goes; the lesson lies in the window
    Own<Clip> m_picture;
    TextField m_title, m_text, m_objective;
    Shape m_line;
    std::vector<Own<Tab>> m_tabs;
    Own<Tab> m_close;
    MenuButton m_next;
};

}  // namespace qor
