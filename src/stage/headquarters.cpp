/*
 * Draws a headquarters that decays through numbered states as lives are lost. _updateLifes turns
 * the share of lives left into a state and a health percentage, and _gotoAnimationScene swaps the
 * building's picture, queues bursts and switches smoke and lights to match. _update releases the
 * queued bursts, runs the health bar and keeps it visible while the pointer is near.
 */
#include "stage/headquarters.h"

#include "base/files.h"
#include "display/stage.h"
#include "stage/pictures/bitmap_cache.h"

namespace qor {
namespace {

constexpr IntPoint LIVES{44, -9};  // from the middle of the bar
constexpr Point CENTRE{0.5, 0.5}, CORNER{0, 0};

}  // namespace

BaseOnMap::BaseOnMap(Gstage& stage, const HeadquartersLook& look, IntPoint at, std::string_view color,
                     int lives)
    : m_stage(stage),
      m_look(look),
      m_position(at),
      m_color(color),
      m_initialLifes(lives),
      m_smoke(look.smoke.size()),
      m_health(stage, HealthBar::BASE) {
    // The registration point is a fraction of the size: at x 100, with 0.5 and a width of 80, the
    // left edge is at 60.
    m_building.x = at._x - look.registrationPoint.x * look.size._x;
    m_building.y = at._y - look.registrationPoint.y * look.size._y;
    stage._addGraphicsContainerToStage(m_building, look.layer);
    for (const auto& lamp : look.lamps)
        m_lamps.push_back(glow(lamp.picture, lamp.at, CENTRE, lamp.startFrame));
    // m_state is already 0, but the sheet is still null, so this loads the first picture and
    // queues no bursts.
    _gotoAnimationScene(0);
    m_lives.setBackground(0xD0000000);
    m_lives.setText(std::to_string(lives));
    m_lives.moveTo(LIVES);
    m_health._add(m_lives);
    m_health._setPostion({at._x + toInt32(100 - 200 * look.registrationPoint.x), at._y});
}

// Without a start frame: any.
Own<Render> BaseOnMap::glow(std::string_view picture, IntPoint from, Point registration, int startFrame) {
    Own<Render> made = m_stage._getPictures()._getRender(picture);
    made->_setRegistrationPoint(registration);
    made->_setLoobDefinition({RenderLoopDefinition::SIMPLE_LOOP});
    made->moveTo(at(from));
    startFrame > 0 ? made->gotoAndPlay(startFrame) : made->gotoAndPlayRandomFrame();
    m_stage._addGraphicsContainerToStage(*made, EFFECT_EARTH);
    return made;
}

void BaseOnMap::_updateLifes(int lives) {
    if (lives == m_initialLifes) return;
    constexpr int WORST = HeadquartersLook::STATES - 1;
    const double left = m_initialLifes == 0 ? 1 : static_cast<double>(lives) / m_initialLifes;
    // Rounding up favours the better state. If there were five states, WORST would be 4: 11 of 20
    // lives give 2.2, rounded to 3, so state 1, and no lives give state 4. The min keeps surplus
    // lives at state 0.
    _gotoAnimationScene(WORST - std::min(WORST, toInt32(std::ceil(left * WORST))));
    m_lives.setText(std::to_string(lives));
    m_health._setHealth(toInt32(left * 100));
}

void BaseOnMap::_gotoAnimationScene(int state) {
    if (!m_building.sheet || state != m_state)
        m_building.sheet = readSheet(
            dataFolder() + "/" + headquartersFile(m_look.building, m_color, state + 1), m_look.size);
    if (state < m_state) m_fires.clear();
    // Takes the bursts of the state reached; states that were jumped over add none. The random
    // delays keep them from starting all at once.
    if (state > m_state)
        for (const auto& [animation, place] : m_look.bursts[state])
            m_fires.push_back({animation, at(place), screenDice().between(0, 19)});
    m_state = state;

    for (size_t i = 0; i < m_smoke.size(); ++i) {
        const bool burns = static_cast<int>(i) < m_look.smokes[state];
        if (burns && !m_smoke[i])
            m_smoke[i] = m_stage._addAmimation("EFFECT_SMOKE_ANIMATION2", EFFECT_EARTH, at(m_look.smoke[i]));
        if (burns || !m_smoke[i]) continue;
        // The held smoke runs out and Gstage frees it later. The reference is dropped at once, so
        // that a worse state can start new smoke here.
        m_smoke[i]->_finish();
        m_smoke[i] = nullptr;
    }
    if (m_look.lamps.empty()) return;
    const auto light = [&](Own<Render>& lit, std::string_view picture, IntPoint place, bool on) {
        if (on != static_cast<bool>(lit)) lit = on ? glow(picture, place, CORNER, 0) : nullptr;
    };
    light(m_light, "BUILDING_BIG_PAREZ_LIGHT", m_look.light, state < HeadquartersLook::LIGHT_OUT);
    light(m_radar, "BUILDING_BASE_RADAR", m_look.radar, state < HeadquartersLook::RADAR_OUT);
}

void BaseOnMap::_update() {
    std::erase_if(m_fires, [&](Fire& fire) {
        // Delay 0 fires in this update, delay 3 in the fourth.
        if (fire.delay-- > 0) return false;
        m_stage._addAmimation(fire.animation, EFFECT_EARTH, fire.at);
        return true;
    });
    m_health._update();
    // Acts on changes alone: _setHealthBarView restarts the bar's timer, so calling it in each
    // frame would keep the bar from fading.
    if (isPointed() == m_pointed) return;
    m_pointed = !m_pointed;
    m_health._setHealthBarView(m_pointed ? HealthBar::PERNAMENT_ON : HealthBar::AUTOMATIC);
}

bool BaseOnMap::isPointed() const {
    const Stage* const stage = m_stage.stage();
    if (!stage || !stage->input.isOver(m_stage)) return false;
    const Point pointer = m_stage.stageToLocal(stage->pointer());
    return std::abs(pointer.x - m_position._x) < m_look.size._x / 2.0 &&
           std::abs(pointer.y - m_position._y) < m_look.size._y / 2.0;
}

}  // namespace qor
