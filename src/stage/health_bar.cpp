/*
 * Shows a health bar while it is needed. _setHealth creates the pictures if the bar is hidden and
 * sets goals for two transitions, the bar's opacity and the red part's width. _update moves both
 * by one step per tick and drops the pictures after the fade-out.
 */
#include "stage/health_bar.h"

namespace qor {
namespace {

constexpr int VISIBLE_TICKS = 100, FADE_IN_TICKS = 5, FADE_OUT_TICKS = 20;
constexpr int LOW_HEALTH = 30;  // percent; below this, the health bar stays visible

constexpr struct {
    std::string_view background, alert, life;
} PICTURES[] = {
    {"guiHealthBarBackground", "guiHealthBarAlert", "guiHealthBarLife"},
    {"guiHealthBarBaseBackground", "guiHealthBarBaseAlert", "guiHealthBarBaseLife"},
};

}  // namespace

// Dividing the remaining distance by the remaining steps gives equal steps that end on the goal:
// from 0 to 1 in 5 steps adds 0.2 each time.
void HealthBar::Transition::step() {
    if (delay > 0)
        --delay;
    else if (steps > 0)
        value += (goal - value) / steps--;
}

void HealthBar::_setHealth(int percent) {
    percent = std::clamp(percent, 0, 100);
    const double width = percent / 100.0;
    // The red bar shrinks a little later, so the player sees how much health was lost.
    if (isShown() && percent < m_health)
        m_width = {m_width.value, width, 5, 20};
    else
        m_width = {width, width};
    m_health = percent;
    m_ticksSinceChange = 0;
    // Must precede the lines below, because m_life and m_alert are null while the bar is hidden.
    if (!isShown()) show();
    // Frame 1 is full health, frame 101 is none.
    m_life->gotoAndStop(101 - percent);
    m_alert->scaleX = m_width.value;
    m_alpha = {m_alpha.value, 1, 0, FADE_IN_TICKS};
}

void HealthBar::_setHealthBarView(Mode mode) {
    m_mode = mode;
    // Setting the same health again shows the bar in either mode and restarts its timer.
    _setHealth(m_health);
}

void HealthBar::show() {
    const auto& names = PICTURES[m_size];
    RenderManager& pictures = m_stage._getPictures();
    const auto add = [&](std::string_view name, double registration, bool plays) {
        Own<Render> part = pictures._getRender(name, {}, plays);
        part->_setRegistrationPoint({registration, 0.5});
        m_bar.add(*part);
        return part;
    };
    m_background = add(names.background, 0.5, false);
    m_alert = add(names.alert, 0, true);
    m_alert->_setLoobDefinition({RenderLoopDefinition::SIMPLE_LOOP});
    // Pinned at its left end, so that scaling shrinks it to the left.
    m_alert->x = -m_alert->prototype()._sizeOfRender._x / 2;
    m_life = add(names.life, 0.5, false);
    m_alpha = {0, 0};
    m_stage._addGraphicsContainerToStage(m_bar, GRAPHICS_GUI);
}

void HealthBar::hide() {
    m_bar.removeFromParent();
    m_background.reset();
    m_alert.reset();
    m_life.reset();
}

void HealthBar::_update() {
    if (!isShown()) return;
    // The tick count matches once per change, so a bar that is kept at that moment stays until the
    // next change. Health 30 fades, 29 doesn't.
    if (m_ticksSinceChange++ == VISIBLE_TICKS && m_mode == AUTOMATIC && m_health >= LOW_HEALTH)
        m_alpha = {m_alpha.value, 0, 0, FADE_OUT_TICKS};
    m_alpha.step();
    m_width.step();
    m_bar.alpha = m_alpha.value;
    m_alert->scaleX = m_width.value;
    if (m_alpha.goal == 0 && m_alpha.steps == 0) hide();
}

}  // namespace qor
