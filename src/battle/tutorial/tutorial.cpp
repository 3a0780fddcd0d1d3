/*
 * Runs the tutorial of a battle: a tabbed window of lessons that keeps the battle paused while it
 * is open, and a reminder for the time in between. Signals about buildings, purchases and the
 * enemy's lives report completed tasks to onTaskDone(), which unlocks the next lesson through
 * goTo() and starts a timer that opens the window. open() and _close() keep the window, the
 * reminder, the pause, the timer and the panel coordinator in step, so the window should be shown
 * and hidden only through them. After the last lesson, finish() turns the reminder into a count of
 * the enemy's lives.
 */
#include "battle/tutorial/tutorial.h"

#include <fmt/format.h>

#include "base/maths.h"
#include "display/settings.h"
#include "display/stage.h"
#include "world/config/entity_factory.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr int WIDTH = 824;
// On 1024x600 screens, the window must not cover the player's resources.
constexpr PerLayout<int> TOP{95, 60, 95, 95};
constexpr double TAB_WIDTH = 85, TAB_HEIGHT = 35;
constexpr const char *LASER = "TowerFactoryNoMetalLevel1Continual", *MINE = "TowerFactoryParez",
                     *RAPTOR_BOUGHT = "RAPTOR_BOUGHT";
constexpr int UNITS_TO_BUILD = 3, LIVES_TO_TAKE = 3;  // tasks of the lessons UNITS and EDITING_PATH
constexpr int OPEN_DELAY = 1500;                      // milliseconds from a completed task to the next lesson

void placeCentred(TextField& text, double x, double y, double width) {
    text.x = x;
    text.y = y;
    text.setMultiline(width);
    text.setAlign(TextField::Align::center);
}

}  // namespace

BasicTutorial::Tab::Tab(const char* caption, double size, double top, std::function<void()> onClick)
    : Button(std::move(onClick)),
      m_ground(makeSymbol("Tutorial_Tab")),
      m_caption(DISPLAY_FONT, size, 0xDDDDDD) {
    add(*m_ground);
    add(m_caption);
    placeCentred(m_caption, 0, top, TAB_WIDTH);
    m_caption.setHtml(caption);
    // The button's constructor cannot reach this override, so the first frame is set here, once
    // the ground exists.
    Tab::refresh();
}

void BasicTutorial::Tab::refresh() {
    pointerEnabled = _getState() != DISABLED;
    // Frames count from 1 and states from 0: SELECTED shows frame 1, DISABLED frame 2 and NORMAL
    // frame 3.
    m_ground->showFrame(_getState() + 1);
}

BasicTutorial::BasicTutorial(BattleGui& gui)
    : m_gui(gui),
      m_enemy(gui.opponent._getResources()),
      m_help({{"Tutorial_Help_Button"}}, [this] { open(); }),
      m_reminderText(DISPLAY_FONT, 16, 0xFFCC00),
      m_title(DISPLAY_FONT, 26, 0xFFFFFF),
      m_text(DISPLAY_FONT, 20, 0xC9CDDE),
      m_objective(DISPLAY_FONT, 26, 0xFFCC00),
      m_close(make<Tab>("Close", 18, 4, [this] { _close(); })),
      m_next(SMALL_BUTTON, "Next", [this] { next(); }) {
    pointerEnabled = m_all.pointerEnabled = false;
    m_help.x = 140;
    add(m_help);
    m_reminder.pointerEnabled = m_reminder.visible = false;
    m_reminder.add(m_reminderGround);
    m_reminder.addAt(m_reminderText, {8, 5});
    addAt(m_reminder, {280, 1});
    // show() sets the states of the tabs that makeWindow() creates, so the order matters. The
    // window stays hidden until open().
    makeWindow();
    show(Lesson::WELCOME);

    gui._battleDecided.add(*this, &BasicTutorial::onDecided);
    gui.notifier._guiNotifObjectForSignal.add(*this, &BasicTutorial::onAnnouncement);
    gui.notifier._guiNotifActionNotifUser.add(*this, &BasicTutorial::onNotification);
    m_enemy._lifesChanged.add(*this, &BasicTutorial::onEnemyLives);
}

void BasicTutorial::makeWindow() {
    m_all.visible = false;
    add(m_all);
    m_window.x = (SettingsMaster::_screenWidth - WIDTH) / 2.0;
    m_window.y = TOP.current();
    m_all.add(m_window);
    m_window.addOwned(makeSymbol("Background_Avatar"));
    m_lesson.pointerEnabled = m_lesson.childrenPointerEnabled = false;
    m_window.add(m_lesson);
    for (const auto& [text, top] : {std::pair(&m_title, 10), {&m_text, 62}, {&m_objective, 160}}) {
        placeCentred(*text, 0, top, WIDTH - 2);
        m_lesson.add(*text);
    }
    for (int i = 0; i < Lesson::COUNT; ++i) {
        m_tabs.push_back(make<Tab>(tutorialLessons()[i].tab, 12, 2, [this, i] { show(i); }));
        m_window.addAt(*m_tabs.back(), {(TAB_WIDTH + 1) * i, -TAB_HEIGHT});
    }
    m_close->_setState(Tab::NORMAL);
    m_window.addAt(*m_close, {WIDTH - TAB_WIDTH, -TAB_HEIGHT});
    m_window.addAt(m_next, {664, 292});
    // The line belongs to m_all and not to m_window, so its points aren't shifted by the window's
    // position.
    m_all.add(m_line);
}

void BasicTutorial::show(int index) {
    const TutorialLesson& lesson = tutorialLessons()[index];
    m_shown = index;
    m_picture = makeSymbol(lesson.picture);
    m_lesson.add(*m_picture, 0);
    m_title.setText(lesson.title);
    m_text.setHtml(lesson.text);
    m_objective.setText(lesson.task);
    // With m_reached 2 and index 1, tab 1 is selected, tabs 0 and 2 can be clicked, and the tabs
    // from 3 on are disabled.
    for (int i = 0; i < Lesson::COUNT; ++i)
        m_tabs[i]->_setState(i == index ? Tab::SELECTED : i <= m_reached ? Tab::NORMAL : Tab::DISABLED);
    // Clears before the early return, or a lesson without a line would keep the line of the
    // previous lesson.
    m_line.clear();
    const auto line = lesson.line.current();
    if (!line) return;
    cairo_t* const pen = m_line.pen();
    setColor(pen, 0xFFFFFFFF);
    cairo_set_line_width(pen, 3);
    cairo_move_to(pen, line->from._x, line->from._y);
    cairo_line_to(pen, line->to._x, line->to._y);
    cairo_stroke(pen);
    for (const IntPoint end : {line->from, line->to}) {
        // Stroking and filling both empty cairo's path, so each end gets a separate disc that
        // isn't joined to the line.
        cairo_arc(pen, end._x, end._y, 7, 0, 2 * PI);
        cairo_fill(pen);
    }
}

void BasicTutorial::goTo(int lesson) {
    // The maximum keeps later lessons unlocked when the player presses Next on an earlier one.
    m_reached = std::max(m_reached, lesson);
    show(lesson);
}

void BasicTutorial::next() {
    const bool asks = *tutorialLessons()[m_shown].task != 0;
    if (asks && !m_isTaskDone[m_shown]) {
        _close();  // the next lesson opens when the player has completed the task
    } else if (m_shown < Lesson::COUNT - 1) {
        goTo(m_shown + 1);
    } else {
        _close();
        finish();
    }
}

void BasicTutorial::open() {
    m_gui.timers.clear(m_openTimer);
    m_all.visible = true;
    m_reminder.visible = false;
    // Replacing the hold in the optional means that a second open() still leaves just one, which a
    // single _close() releases.
    m_pause.emplace(m_gui.paused);
    m_gui.panels._opened(GuiCoordinator::LESSON);
}

void BasicTutorial::_close() {
    m_gui.timers.clear(m_openTimer);
    m_all.visible = false;
    remind();
    m_pause.reset();
    m_gui.panels._closed(GuiCoordinator::LESSON);
}

// Opens the next lesson if the task belongs to the last lesson reached.
void BasicTutorial::onTaskDone(int lesson) {
    // Records the task even when its lesson isn't the last one reached. If the mine is built while
    // m_reached is 2, ECONOMY is marked as done, and Next later passes it without waiting. A
    // repeated report changes nothing.
    if (std::exchange(m_isTaskDone[lesson], true) || lesson != m_reached) return;
    if (lesson == Lesson::UPGRADES) {
        finish();
    } else {
        goTo(lesson + 1);
        remind("Well done!");
        openWhenReleased();
    }
}

// Opens the tutorial's window after a moment, but not while the player is dragging something.
void BasicTutorial::openWhenReleased() {
    // While the pointer is pressed, the timer starts again for another 1500 ms. m_openTimer holds
    // the newest id, so that open() and _close() can cancel it.
    m_openTimer = m_gui.timers.timeout(*this, OPEN_DELAY,
                                       [this] { stage()->input.pressed() ? openWhenReleased() : open(); });
}

void BasicTutorial::remind() {
    if (m_finished) {
        remind(fmt::format("Your task: destroy the enemy base. Lives left: {}", m_enemy._lifes()));
        return;
    }
    const char* const task = m_isTaskDone[m_reached] ? "" : tutorialLessons()[m_reached].task;
    remind(*task ? task : "The next lesson: press ?");
}

void BasicTutorial::remind(const std::string& text) {
    m_reminderText.setText(text);
    m_reminderGround.area.width = m_reminderText.width() + 16;
    m_reminder.visible = true;
}

void BasicTutorial::onDecided(bool won) {
    // _close() shows the reminder again, so it must run before the reminder gets its last text or
    // is hidden.
    _close();
    Listener::detach();  // tasks completed after the battle don't count
    if (won)
        remind("Well done! Level 01 is open now.");
    else
        m_reminder.visible = false;
}

void BasicTutorial::finish() {
    // remind() reads this flag, so it is set first.
    m_finished = true;
    remind();
    const auto say = [this](double after, const char* text) {
        m_gui.timers.timeout(*this, after, [this, text] {
            UserNotificationSettings message;
            message.toOwner = true;
            message.messageText = text;
            message.messageColor = 0;
            message.messageSender = UserNotificationSettings::SENDER_EMPTY;
            m_gui.notifier._guiNotifActionNotifUser(m_gui.player._getOwner()._getName(), message);
        });
    };
    say(1000, "All objectives have been finished.");
    say(6000, "Now destroy the enemy base to finish this mission.");
}

void BasicTutorial::onAnnouncement(const AnonymousAnnouncement& said) {
    if (said.kind == AnonymousAnnouncement::MESSAGE_ANOUNCER && said.subject == "start_tutorial") open();
    if (said.kind != AnonymousAnnouncement::EVENT_ANOUNCER || said.owner != &m_gui.player._getOwner() ||
        said.eventType != EntityActionKeepers::BUILD_FINISH_ACTIONS)
        return;
    if (said.subject == LASER) onTaskDone(Lesson::TOWERS);
    if (said.subject == MINE) onTaskDone(Lesson::ECONOMY);
    // Units count from the start of the battle, not from their lesson. The test for equality
    // reports the third unit once, and later units do nothing.
    const BaseEntityFactory* factory = m_gui.player._getEntityFactoryByFactoryName(said.subject);
    if (factory && !factory->isTowerFactory() && ++m_unitsBuilt == UNITS_TO_BUILD) onTaskDone(Lesson::UNITS);
}

void BasicTutorial::onNotification(const std::string&, const UserNotificationSettings& message) {
    if (message.messageSender == "TUTORIAL" && message.messageText == RAPTOR_BOUGHT)
        onTaskDone(Lesson::UPGRADES);
}

void BasicTutorial::onEnemyLives(int lives) {
    // Compares the total loss, so several lives lost at once also count: of 20 lives, 17 or fewer
    // left complete the task.
    if (m_enemy._totalLifes() - lives >= LIVES_TO_TAKE) onTaskDone(Lesson::EDITING_PATH);
    if (m_finished) remind();
}

}  // namespace qor
