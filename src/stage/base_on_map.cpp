/*
 * Shows a base on the battlefield and lets it decay as lives are lost. _updateLifes() turns the
 * remaining lives into a damage state, and _gotoAnimationScene() adapts the building's picture,
 * smoke, light and radar to that state. Explosions are only queued there; _update() counts down
 * their delays and starts them, so it has to be called regularly. It also keeps the health bar
 * visible while the pointer is over the base.
 */
#include "stage/base_on_map.h"

#include "base/files.h"
#include "display/stage.h"
#include "stage/pictures/bitmap_cache.h"

namespace qor {
namespace {

constexpr IntPoint LIVES_POSITION{44, -9};  // pixels from the middle of the health bar
constexpr Point CENTRE{0.5, 0.5}, CORNER{0, 0};

}  // namespace

BaseOnMap::BaseOnMap(Gstage& stage, const BaseGraphics& look, IntPoint at, std::string_view color, int lives)
    : m_stage(stage),
      m_graphics(look),
      m_position(at),
      m_color(color),
      m_initialLifes(lives),
      m_smoke(look.smoke.size()),
      m_health(stage, HealthBar::BASE) {
    // `at` is where the registration point lies, so the corner is found by going back from it.
    // With x 400, a width of 200 and a registration of 0.5, the left edge is at 300.
    m_building.x = at._x - look.registrationPoint.x * look.size._x;
    m_building.y = at._y - look.registrationPoint.y * look.size._y;
    stage._addGraphicsContainerToStage(m_building, look.layer);
    for (const auto& lamp : look.lamps)
        m_lamps.push_back(addLoopingPicture(lamp.picture, lamp.at, CENTRE, lamp.startFrame));
    // No sheet is loaded yet, so this call loads the first one whatever m_state holds.
    _gotoAnimationScene(0);
    m_lives.setBackground(0xD0000000);
    m_lives.setText(std::to_string(lives));
    m_lives.moveTo(LIVES_POSITION);
    m_health._add(m_lives);
    // A registration x of 0.5 leaves the bar at at._x, and 0 moves it 100 pixels to the right.
    m_health._setPostion({at._x + toInt32(100 - 200 * look.registrationPoint.x), at._y});
}

// If `startFrame` is 0, the loop starts at a random frame.
Own<Render> BaseOnMap::addLoopingPicture(std::string_view picture, IntPoint fromOrigin, Point registration,
                                         int startFrame) {
    Own<Render> render = m_stage._getPictures()._getRender(picture);
    render->_setRegistrationPoint(registration);
    render->_setLoobDefinition({RenderLoopDefinition::SIMPLE_LOOP});
    render->moveTo(at(fromOrigin));
    startFrame > 0 ? render->gotoAndPlay(startFrame) : render->gotoAndPlayRandomFrame();
    m_stage._addGraphicsContainerToStage(*render, EFFECT_EARTH);
    return render;
}

void BaseOnMap::_updateLifes(int lives) {
    if (lives == m_initialLifes) return;
    constexpr int LAST_STATE = BaseGraphics::STATES - 1;
    // Without initial lives, the base counts as undamaged, which also avoids a division by zero.
    const double left = m_initialLifes == 0 ? 1 : static_cast<double>(lives) / m_initialLifes;
    // Rounding up reserves the last state for a base without lives. If STATES were 5, 13 of 20
    // lives would give 0.65 * 4 = 2.6, rounded up to 3, so state 1. A single life would give state
    // 3. The minimum keeps extra lives at state 0.
    _gotoAnimationScene(LAST_STATE - std::min(LAST_STATE, toInt32(std::ceil(left * LAST_STATE))));
    m_lives.setText(std::to_string(lives));
    m_health._setHealth(toInt32(left * 100));
}

void BaseOnMap::_gotoAnimationScene(int state) {
    // States count from 0, but the picture files from 1.
    if (!m_building.sheet || state != m_state)
        m_building.sheet = readSheet(
            dataFolder() + "/" + basePictureFile(m_graphics.building, m_color, state + 1), m_graphics.size);
    if (state < m_state) m_pendingExplosions.clear();
    // Only the new state's explosions are queued, even if states were skipped. The random delays
    // spread them over several updates.
    if (state > m_state)
        for (const auto& [animation, position] : m_graphics.explosions[state])
            m_pendingExplosions.push_back({animation, at(position), screenRandom().between(0, 19)});
    m_state = state;

    // The first smokeCounts[state] places burn: a count of 2 means places 0 and 1. Smoke that is
    // no longer needed plays to its end, and forgetting it here lets a later state light that
    // place again.
    for (size_t i = 0; i < m_smoke.size(); ++i) {
        const bool isBurning = static_cast<int>(i) < m_graphics.smokeCounts[state];
        if (isBurning && !m_smoke[i])
            m_smoke[i] =
                m_stage._addAmimation("EFFECT_SMOKE_ANIMATION2", EFFECT_EARTH, at(m_graphics.smoke[i]));
        if (isBurning || !m_smoke[i]) continue;
        m_smoke[i]->_finish();
        m_smoke[i] = nullptr;
    }
    if (m_graphics.lamps.empty()) return;
    // Acts only on a change, else each call would restart a running loop at another random frame.
    const auto setShown = [&](Own<Render>& render, std::string_view picture, IntPoint position, bool on) {
        if (on != static_cast<bool>(render))
            render = on ? addLoopingPicture(picture, position, CORNER, 0) : nullptr;
    };
    setShown(m_light, "BUILDING_BIG_PAREZ_LIGHT", m_graphics.light, state < BaseGraphics::LIGHT_OFF_STATE);
    setShown(m_radar, "BUILDING_BASE_RADAR", m_graphics.radar, state < BaseGraphics::RADAR_OFF_STATE);
}

void BaseOnMap::_update() {
    std::erase_if(m_pendingExplosions, [&](PendingExplosion& explosion) {
        // A delay of 0 fires on the next update, a delay of 3 on the fourth.
        if (explosion.delay-- > 0) return false;
        m_stage._addAmimation(explosion.animation, EFFECT_EARTH, explosion.at);
        return true;
    });
    m_health._update();
    if (isPointerOver() == m_wasPointerOver) return;
    m_wasPointerOver = !m_wasPointerOver;
    m_health._setHealthBarView(m_wasPointerOver ? HealthBar::PERNAMENT_ON : HealthBar::AUTOMATIC);
}

// The area is centred on m_position, whatever the registration point is. With a width of 200, the
// pointer must be less than 100 pixels away horizontally.
bool BaseOnMap::isPointerOver() const {
    const Stage* const stage = m_stage.stage();
    if (!stage || !stage->input.isOver(m_stage)) return false;
    const Point pointer = m_stage.stageToLocal(stage->pointer());
    return std::abs(pointer.x - m_position._x) < m_graphics.size._x / 2.0 &&
           std::abs(pointer.y - m_position._y) < m_graphics.size._y / 2.0;
}

}  // namespace qor
