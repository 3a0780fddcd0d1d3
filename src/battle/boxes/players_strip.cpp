/*
 * Draws one panel per player with avatar, lives and name. The constructor finds out whose base
 * lies further left and passes each player to `addSide` with the matching layout. After that,
 * signals drive the strip: a change of lives rewrites both numbers, and a change of any panel
 * decides anew whether the strip is visible.
 */
#include "battle/boxes/players_strip.h"

#include "base/colors.h"

namespace qor {
namespace {

constexpr double NAME_SIZE = 20, MIN_NAME_SIZE = 8;  // font sizes; long names are written smaller

}  // namespace

struct InfoBoxInGameProfile::Layout {
    Rectangle ground;
    uint32_t shade;
    double avatar, heart, lives, name, nameWidth;  // x coordinates, and the width of the name
    TextField::Align align;
};
const InfoBoxInGameProfile::Layout InfoBoxInGameProfile::LEFT{
    {2, 32, 242, 83}, 0x4F000000, 167, 111, 133, 0, 159, TextField::Align::right};
const InfoBoxInGameProfile::Layout InfoBoxInGameProfile::RIGHT{
    {347, 32, 248, 83}, 0x7F000000, 354, 432, 455, 431, 163, TextField::Align::left};

InfoBoxInGameProfile::InfoBoxInGameProfile(BattleGui& gui)
    : Component(CSSDatabase::_infoBoxAboutPlayersCSS), m_panels(gui.panels) {
    pointerEnabled = childrenPointerEnabled = false;
    addOwned(makeSymbol("InGameProfile"));

    const auto& players = gui.engine._getPlayers();
    const auto baseOf = [&](const Player& player) {
        return gui.world._getMapLogic()
            ._getMapDefinition()
            .positionOf(player._getMapPosition())
            .initialView();
    };
    // Compares where the initial views of the two bases begin. With x at 300 for the first player
    // and 900 for the second, the first goes left; if both are equal, the second does.
    const bool inOrder = baseOf(*players[0])._x < baseOf(*players[1])._x;
    addSide(LEFT, *players[inOrder ? 0 : 1], gui.avatars);
    addSide(RIGHT, *players[inOrder ? 1 : 0], gui.avatars);
    refreshLives();
    gui.panels._panelChanged.add(*this, &InfoBoxInGameProfile::onPanel);
}

void InfoBoxInGameProfile::addSide(const Layout& layout, Player& player, IAvatarCacheModel& avatars) {
    const Owner& owner = player._getOwner();
    addOwnedAt(make<FilledRectangle>(layout.ground.width, layout.ground.height, layout.shade),
               {layout.ground.x, layout.ground.y});
    addOwnedAt(make<AvatarSprite>(avatars._getAvatar(owner._getName()), 70), {layout.avatar, 37});
    addOwnedAt(makeSymbol("HealthIcon"), {layout.heart, 42});
    m_sides.push_back({player, addOwnedAt(make<TextField>(DISPLAY_FONT, 20, 0x51BA4F), {layout.lives, 37})});
    player._getResources()._lifesChanged.add(*this, &InfoBoxInGameProfile::refreshLives);

    const uint32_t color = ColorDefinition::_getColor(owner._getColor());
    TextField& title = addOwnedAt(make<TextField>(DISPLAY_FONT, NAME_SIZE, color), {layout.name, 83});
    title.setText(owner._getName());
    // Measured at full size and before `setMultiline`, while the name is still on one line. A name
    // twice as wide as the room gives 0.5 and thus size 10; a factor of 0.3 would give 6, which is
    // raised to 8.
    const double fits = (layout.nameWidth - 2 * TextField::MARGIN) / title.textWidth();
    title.setFont(DISPLAY_FONT, std::clamp(std::floor(NAME_SIZE * fits), MIN_NAME_SIZE, NAME_SIZE));
    title.setMultiline(layout.nameWidth);
    title.setAlign(layout.align);
}

void InfoBoxInGameProfile::refreshLives(int) {
    for (const Side& side : m_sides) side.lives.setText(std::to_string(side.player._getResources()._lifes()));
}

// Hides this panel while another would overlap it. The chat, the tutorial and the options menu never do.
void InfoBoxInGameProfile::onPanel(GuiCoordinator::Panel, bool) {
    visible = true;
    // Reads all flags instead of the signal's arguments. When one panel replaces another, the
    // closing is announced first, but the new panel is already marked as open, so the strip
    // doesn't flash up in between.
    for (int panel = 0; panel < GuiCoordinator::INSTANT_MESSENGER; ++panel)
        visible &= !m_panels._isOpened(GuiCoordinator::Panel(panel));
}

}  // namespace qor
