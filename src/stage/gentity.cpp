/*
 * Draws one entity from separate parts: shadow, body, optional gun top, button, health bar and
 * marks. Parts that the settings or the quality rule out stay null, so methods test them before
 * use. BattleView sets position and angles first and then calls _update, which counts down the
 * flash and updates the health bar. Freezing and flashing share one tint, which applyTint rebuilds
 * from both.
 */
#include "stage/gentity.h"

#include "base/angles.h"
#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("stage.GEntity");

// Used for an unknown look, so that m_settings is never null once the constructor is done. Such an
// entity has no body or shadow but keeps its button and health bar.
constexpr GEntitySettings NO_SETTINGS{.id = ""};
constexpr int FLASH_TICKS = 24;

void showDirection(Render* render, int degrees) {
    // A render with 36 frames gets 10 degrees per frame. The render must have at least one frame,
    // or the division fails.
    if (render) render->gotoAndStop(_getFrame(degrees, 360 / render->totalFrames(), render->totalFrames()));
}

}  // namespace

GEntity::GEntity(Gstage& stage, std::string_view look, std::string_view color, IntPoint at, IUserData object)
    : m_stage(stage),
      m_settings(_getGEntitySettings(look)),
      m_color(color),
      m_position(at),
      m_button(make<GuiButton>(stage, std::move(object))),
      m_health(stage, HealthBar::GENTITY) {
    if (m_settings) {
        if (stage._getQuality()._getShowedGraphics(m_settings->shadowKind)) {
            m_shadow = createRender("_shadow");
            stage._addGraphicsContainerToStage(*m_shadow, SHADOWS);
        }
        m_body = createRender("_comp");
        m_bodyAndGun.add(*m_body);
        if (m_settings->hasTop) {
            m_top = createRender("_comp_top");
            m_bodyAndGun.add(*m_top);
        }
        m_bodyAndGun.y = at._y;
        stage._addGraphicsContainerToStage(m_bodyAndGun, m_settings->layer);
    } else {
        logger.error("There are no settings for the look '{}'", look);
        m_settings = &NO_SETTINGS;
    }
    m_health._setWidth(m_settings->barWidth);
    stage._addGraphicsContainerToStage(*m_button, GRAPHICS_GUI_CLICK);
    // This comes last because it moves only parts that already exist.
    _setPosition(at);
}

GEntity::~GEntity() {
    // The mining animation runs on the stage, so it has to be ended explicitly when the picture
    // goes.
    if (m_mining) m_mining->_remove();
}

Own<Render> GEntity::createRender(std::string_view suffix) const {
    const std::string name = std::string(m_settings->id).append(suffix);
    Own<Render> made = m_stage._getPictures()._getRender(name, m_color, m_settings->animated);
    if (m_settings->animated)
        made->_setLoobDefinition({RenderLoopDefinition::SIMPLE_LOOP});
    else
        made->gotoAndStop(1);
    return made;
}

void GEntity::_setPosition(IntPoint at) {
    m_position = at;
    for (DisplayObject* part :
         std::initializer_list<DisplayObject*>{&m_bodyAndGun, m_shadow.get(), m_button.get()})
        if (part) part->moveTo(at);
    m_health._setPostion({at._x, at._y - 15});
}

void GEntity::_setAngle(int degrees) {
    if (degrees == m_angle) return;
    m_angle = degrees;
    // An animated body uses its frames for its loop, so they can't show a direction.
    if (m_settings->animated) return;
    showDirection(m_body.get(), degrees);
    showDirection(m_shadow.get(), degrees);
}

void GEntity::_setGunAngle(double degrees) {
    if (m_settings->gun.radius == 0) return;
    // fmod keeps the sign: 370 becomes 10, but -30 stays -30.
    m_gunAngle = std::fmod(degrees, 360);
    const int whole = toInt32(m_gunAngle);
    // With a separate top only that part turns; otherwise the whole body and its shadow follow the
    // gun.
    if (m_top) return showDirection(m_top.get(), whole);
    showDirection(m_body.get(), whole);
    showDirection(m_shadow.get(), whole);
}

void GEntity::_setGunAngleByPoint(IntPoint target, int ticks) {
    const int goal = toInt32(_getAngle(m_position + m_settings->gun.pivot, target));
    // Below 2 ticks the gun jumps to the goal. Otherwise each call passes on a fraction of the
    // difference that is left at that moment, for example 0.25 for 4 ticks.
    _setGunAngle(ticks < 2 ? goal
                           : _getRotationAngle(m_gunAngle, _getAnglesDiff(m_gunAngle, goal), 1.0 / ticks));
}

IntPoint GEntity::_getGunPostion() const {
    const auto& [pivot, radius, flatness, shiftAngle] = m_settings->gun;
    // The muzzle lies on an ellipse with half-axes 1 and flatness, scaled by the radius. At
    // position (100, 200) with pivot (0, -5) and radius 20, a muzzle of (1, 0) gives (120, 195).
    const Point muzzle = _angleToPointInElipse(toInt32(m_gunAngle) + shiftAngle, {1, flatness});
    return {toInt32(m_position._x + muzzle.x * radius + pivot._x),
            toInt32(m_position._y + muzzle.y * radius + pivot._y)};
}

void GEntity::_setGraphicsFreeze(bool frozen) {
    m_frozen = frozen;
    applyTint();
}

void GEntity::_setGraphicsGoldMining() {
    if (!m_mining) m_mining = m_stage._addAmimation("Effect_Gold_Mining", EFFECT_EARTH, m_position);
}

void GEntity::_setGraphicsSwithMode(int mode) {
    // The old mark goes first, so any mode other than 2 simply clears it.
    m_modeMark.reset();
    if (mode != 2) return;
    m_modeMark = m_stage._getPictures()._getRender("Tower_Mode_2", {}, false);
    m_modeMark->moveTo(m_position + IntPoint{-17, 5});
    m_stage._addGraphicsContainerToStage(*m_modeMark, EFFECT_EARTH);
}

void GEntity::_setGraphicsShowPromotion(int level) {
    m_badge.reset();
    if (level <= 0) return;
    m_badge = m_stage._getPictures()._getRender("Animation_Update_Tower_Level_Up", {}, false);
    // Levels beyond the last frame show the last frame: with 3 frames, level 5 shows frame 3.
    m_badge->gotoAndStop(std::min(level, m_badge->totalFrames()));
    m_badge->moveTo(m_position);
    m_stage._addGraphicsContainerToStage(*m_badge, EFFECT_EARTH);
}

void GEntity::_setGraphicsShowCriticalShot() { showEvent("EFFECT_TOWER_CRYTICAL", {255, 190, 0, 20}); }
void GEntity::_setGraphicsHealing() { showEvent("EFFECT_TOWER_HEAL", {100, 100, 100, FLASH_TICKS}); }
void GEntity::_setGraphicsShowUpgreat() { showEvent("EFFECT_TOWER_UPGREAT", {200, 150, 0, 20}); }

void GEntity::showEvent(std::string_view animation, const Flash& flash) {
    m_stage._addAmimation(animation, EFFECT_EARTH, m_position);
    // At this quality the animation plays but the entity doesn't flash. Elsewhere a new event
    // replaces a running flash and restarts its countdown.
    if (m_stage._getQuality()._getQualitySettings() == Quality::IPAD) return;
    m_flash = flash;
    m_flashTicksLeft = FLASH_TICKS;
}

void GEntity::applyTint() {
    ColorTransform tint;
    // The countdown starts at 24. With 20 visible ticks, the first four updates (23 to 20) show no
    // flash, the fifth starts at 19 / 24 of full strength, and it then fades to 0.
    if (m_flashTicksLeft < m_flash.visibleTicks) {
        const float strength = static_cast<float>(m_flashTicksLeft) / FLASH_TICKS;
        tint.redOffset = m_flash.red * strength;
        tint.greenOffset = m_flash.green * strength;
        tint.blueOffset = m_flash.blue * strength;
    }
    // The tint is weak, so that the player's colour stays recognisable.
    constexpr ColorTransform ICE{0.75, 0.75, 0.75, 1, 0, 38, 64, 0};
    if (m_frozen) tint = ICE * tint;
    if (m_body) m_body->tint = tint;
    if (m_top) m_top->tint = tint;
    if (m_shadow && m_settings->shadowTakesTint) m_shadow->tint = tint;
}

void GEntity::_update() {
    if (m_flashTicksLeft > 0) {
        // Counting down before tinting makes the last call use strength 0, which clears the flash.
        // After that the tint is left alone until something changes.
        --m_flashTicksLeft;
        applyTint();
    }
    m_health._update();
}

}  // namespace qor
