#include "stage/gentity.h"

#include "base/angles.h"
#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("stage.GEntity");

constexpr GEntitySettings NO_LOOK{.id = ""};
constexpr int FLASH = 24;  // ticks

void showBearing(Render* picture, int bearing) {
    if (picture)
        picture->gotoAndStop(_getFrame(bearing, 360 / picture->totalFrames(), picture->totalFrames()));
}

}  // namespace

GEntity::GEntity(Gstage& stage, std::string_view look, std::string_view color, IntPoint at, IUserData object)
    : m_stage(stage),
      m_look(_getGEntitySettings(look)),
      m_color(color),
      m_position(at),
      m_button(make<GuiButton>(stage, std::move(object))),
      m_health(stage, HealthBar::GENTITY) {
    if (m_look) {
        if (stage._getQuality()._getShowedGraphics(m_look->shadowKind)) {
            m_shadow = picture("_shadow");
            stage._addGraphicsContainerToStage(*m_shadow, SHADOWS);
        }
        m_body = picture("_comp");
        m_standing.add(*m_body);
        if (m_look->hasTop) {
            m_top = picture("_comp_top");
            m_standing.add(*m_top);
        }
        m_standing.y = at._y;
        stage._addGraphicsContainerToStage(m_standing, m_look->layer);
    } else {
        logger.error("There is no look '{}'", look);
        m_look = &NO_LOOK;
    }
    m_health._setWidth(m_look->barWidth);
    stage._addGraphicsContainerToStage(*m_button, GRAPHICS_GUI_CLICK);
    _setPosition(at);
}

GEntity::~GEntity() {
    if (m_mining) m_mining->_remove();
}

Own<Render> GEntity::picture(std::string_view suffix) const {
    const std::string name = std::string(m_look->id).append(suffix);
    Own<Render> made = m_stage._getPictures()._getRender(name, m_color, m_look->animated);
    if (m_look->animated)
        made->_setLoobDefinition({RenderLoopDefinition::SIMPLE_LOOP});
    else
        made->gotoAndStop(1);
    return made;
}

void GEntity::_setPosition(IntPoint at) {
    m_position = at;
    for (DisplayObject* part :
         std::initializer_list<DisplayObject*>{&m_standing, m_shadow.get(), m_button.get()})
        if (part) part->moveTo(at);
    m_health._setPostion({at._x, at._y - 15});
}

void GEntity::_setAngle(int bearing) {
    if (bearing == m_angle) return;
    m_angle = bearing;
    if (m_look->animated) return;
    showBearing(m_body.get(), bearing);
    showBearing(m_shadow.get(), bearing);
}

void GEntity::_setGunAngle(double bearing) {
    if (m_look->gun.radius == 0) return;
    m_gunAngle = std::fmod(bearing, 360);
    const int whole = toInt32(m_gunAngle);
    if (m_top) return showBearing(m_top.get(), whole);
    showBearing(m_body.get(), whole);
    showBearing(m_shadow.get(), whole);
}

void GEntity::_setGunAngleByPoint(IntPoint target, int ticks) {
    const int goal = toInt32(_getAngle(m_position + m_look->gun.pivot, target));
    _setGunAngle(ticks < 2 ? goal
                           : _getRotationAngle(m_gunAngle, _getAnglesDiff(m_gunAngle, goal), 1.0 / ticks));
}

IntPoint GEntity::_getGunPostion() const {
    const auto& [pivot, radius, flatness, shiftAngle] = m_look->gun;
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
    m_badge->gotoAndStop(std::min(level, m_badge->totalFrames()));
    m_badge->moveTo(m_position);
    m_stage._addGraphicsContainerToStage(*m_badge, EFFECT_EARTH);
}

void GEntity::_setGraphicsShowCriticalShot() { signal("EFFECT_TOWER_CRYTICAL", {255, 190, 0, 20}); }
void GEntity::_setGraphicsHealing() { signal("EFFECT_TOWER_HEAL", {100, 100, 100, FLASH}); }
void GEntity::_setGraphicsShowUpgreat() { signal("EFFECT_TOWER_UPGREAT", {200, 150, 0, 20}); }

void GEntity::signal(std::string_view animation, const Flash& flash) {
    m_stage._addAmimation(animation, EFFECT_EARTH, m_position);
    if (m_stage._getQuality()._getQualitySettings() == Quality::IPAD) return;
    m_flash = flash;
    m_flashLeft = FLASH;
}

void GEntity::applyTint() {
    ColorTransform tint;
    if (m_flashLeft < m_flash.from) {
        const float strength = static_cast<float>(m_flashLeft) / FLASH;
        tint.redOffset = m_flash.red * strength;
        tint.greenOffset = m_flash.green * strength;
        tint.blueOffset = m_flash.blue * strength;
    }
    // No stronger: the player's colour must stay what it is.
    constexpr ColorTransform ICE{0.75, 0.75, 0.75, 1, 0, 38, 64, 0};
    if (m_frozen) tint = ICE * tint;
    if (m_body) m_body->tint = tint;
    if (m_top) m_top->tint = tint;
    if (m_shadow && m_look->shadowTakesTint) m_shadow->tint = tint;
}

void GEntity::_update() {
    if (m_flashLeft > 0) {
        --m_flashLeft;
        applyTint();
    }
    m_health._update();
}

}  // namespace qor
