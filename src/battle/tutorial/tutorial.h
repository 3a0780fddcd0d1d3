#pragma once

#include <array>

#include "battle/gui.h"
#include "battle/tutorial/lessons.h"
#include "display/shape.h"
#include "gui/menu_button.h"

namespace qor {

// The window of the tutorial, which pauses the battle while it is open. Some lessons give the player a task,
// and the next lesson opens when the task is completed.
class BasicTutorial : public Container {
public:
    explicit BasicTutorial(BattleGui& gui);

    void _close();
    bool _isOpened() const { return m_all.visible; }

private:
    // A button above the tutorial's window. It shows a lesson or closes the window.
    class Tab : public Button {
    public:
        enum Style { SELECTED, DISABLED, NORMAL };
        Tab(const char* caption, double size, double top, std::function<void()> onClick);

    private:
        void refresh() override;

        const Own<Clip> m_ground;  // the background picture, with one frame for each `Style`
        TextField m_caption;
    };

    void makeWindow();
    void show(int index);
    void goTo(int lesson);
    void next();
    void open();
    void openWhenReleased();
    void finish();
    void onTaskDone(int lesson);
    void remind();
    void remind(const std::string& text);
    void onDecided(bool won);

    void onAnnouncement(const AnonymousAnnouncement& said);
    void onNotification(const std::string& player, const UserNotificationSettings& message);
    void onEnemyLives(int lives);

    BattleGui& m_gui;
    ResourcesContainer& m_enemy;
    std::optional<FlagHold> m_pause;
    int m_shown = 0, m_reached = 0;  // the displayed lesson, and the last lesson reached
    std::array<bool, Lesson::COUNT> m_isTaskDone{};
    int m_unitsBuilt = 0;
    int m_openTimer = -1;
    bool m_finished = false;

    Button m_help;
    Container m_reminder;  // tells the player what to do next
    FilledRectangle m_reminderGround{0, 32, 0xE60C121A};
    TextField m_reminderText;
    Container m_all, m_window, m_lesson;  // `m_all` is hidden while the window is closed
    Own<Clip> m_picture;
    TextField m_title, m_text, m_objective;
    Shape m_line;
    std::vector<Own<Tab>> m_tabs;
    Own<Tab> m_close;
    MenuButton m_next;
};

}  // namespace qor
