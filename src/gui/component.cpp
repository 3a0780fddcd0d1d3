/*
 * Keeps panels at fixed distances from the screen's edges. A Component picks its anchor for the
 * current layout once, when it is made. On reaching the stage it starts to listen for resizes, and
 * it works out its position then and after each resize. The tables hold the anchors of the battle
 * panels.
 */
#include "gui/component.h"

#include "display/stage.h"

namespace qor {
namespace {

// Names for the flags of AlignObject, so a row reads as x and its edge, then y and its edge.
constexpr bool RIGHT = true, LEFT = false, BOTTOM = true, TOP = false;

}  // namespace

// Where there are three positions, the first is for the screen layouts 1024 x 768 and 1024 x 600, the second
// for 1024 x 912, and the third for 1280 x 752.
namespace CSSDatabase {
const AnchorPerLayout _controlPanelCSS{{0, LEFT, 0, BOTTOM}, {0, LEFT, 653, TOP}, {0, LEFT, 19, BOTTOM}};
const AnchorPerLayout _infoBoxCSS{
    {331, LEFT, 173, BOTTOM}, {331, LEFT, 431, BOTTOM}, {331, LEFT, 192, BOTTOM}};
const AnchorPerLayout _infoBoxAboutPlayersCSS{
    {331, LEFT, 140, BOTTOM}, {331, LEFT, 398, BOTTOM}, {331, LEFT, 159, BOTTOM}};
const AnchorPerLayout _infoPanelProductionCSS{
    {681, LEFT, 141, BOTTOM}, {681, LEFT, 510, TOP}, {681, LEFT, 591, TOP}};
const AnchorPerLayout _minimapCSS{{3, LEFT, 140, BOTTOM}, {3, LEFT, 398, BOTTOM}, {3, LEFT, 159, BOTTOM}};
const AnchorPerLayout _resourceCSS{{0, LEFT, 170, BOTTOM}, {0, LEFT, 428, BOTTOM}, {0, LEFT, 189, BOTTOM}};
const AnchorPerLayout _upgradeCenterButton{
    {182, LEFT, 173, BOTTOM}, {182, LEFT, 431, BOTTOM}, {182, LEFT, 192, BOTTOM}};
const AnchorPerLayout _upgradeCenterPanel({300, LEFT, 80, TOP});
const AnchorPerLayout _instantMassanger{{664, LEFT, 36, TOP}, {664, LEFT, 36, TOP}, {784, LEFT, 1, TOP}};
const AnchorPerLayout _instantMassangerChatButton({138, RIGHT, 0, TOP});
const AnchorPerLayout _bigMassanger({200, LEFT, 150, TOP});
}  // namespace CSSDatabase

Component::Component(const AnchorPerLayout& place) : m_anchor(place.current()) {
    addedToStage.add(*this, &Component::onAddedToStage);
}

void Component::onAddedToStage() {
    stage()->resized.add(*this, &Component::updatePosition);
    updatePosition();
}

void Component::updatePosition() {
    // A resize may be heard while the panel is off the stage.
    if (!stage()) return;
    x = m_anchor._alignX ? stage()->stageWidth() - m_anchor._x : m_anchor._x;
    // With {173, BOTTOM} on a stage 768 high, y is 768 - 173 = 595; with TOP it would be 173.
    y = m_anchor._alignY ? stage()->stageHeight() - m_anchor._y : m_anchor._y;
}

}  // namespace qor
