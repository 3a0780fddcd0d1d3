#include "battle/boxes/players_strip.h"

#include "base/colors.h"

namespace qor {
namespace {

constexpr double NAME_SIZE = 20, SMALLEST = 8;  // a long one is written in smaller letters

}  // namespace

struct InfoBoxInGameProfile::Layout {
    Rectangle ground;
    uint32_t shade;
    double avatar, heart, lives, name, nameWidth;  // from the left
    TextField::Align align;
};
const InfoBoxInGameProfile::Layout InfoBoxInGameProfile::LEFT{
    {2, 32, 242, 83}, 0x4F000000, 167, 111, 133, 0, 159, TextField::Align::right};
const InfoBoxInGameProfile::Layout InfoBoxInGameProfile::RIGHT{
    {347, 32, 248, 83}, 0x7F000000, 354, 432, 455, 431, 163, TextField::Align::left};

InfoBoxInGameProfile::Side::Side(const Layout& layout, Player& of, IAvatarCacheModel& avatars)
    : player(of),
      ground(layout.ground.width, layout.ground.height, layout.shade),
      avatar(avatars._getAvatar(of._getOwner()._getName()), 70),
      heart(symbol("HealthIcon")),
      lives(DISPLAY_FONT, 20, 0x51BA4F),
      name(DISPLAY_FONT, NAME_SIZE, ColorDefinition::_getColor(of._getOwner()._getColor())) {
    name.setText(of._getOwner()._getName());
    const double fits = (layout.nameWidth - 2 * TextField::MARGIN) / name.textWidth();
    name.setFont(DISPLAY_FONT, std::clamp(std::floor(NAME_SIZE * fits), SMALLEST, NAME_SIZE));
    name.setLines(layout.nameWidth);
    name.setAlign(layout.align);
}

InfoBoxInGameProfile::InfoBoxInGameProfile(BattleGui& gui)
    : Component(CSSDatabase::_infoBoxAboutPlayersCSS),
      m_panels(gui.panels),
      m_background(symbol("InGameProfile")) {
    takesPointer = childrenTakePointer = false;
    add(*m_background);

    const auto& players = gui.engine._getPlayers();
    const auto baseOf = [&](const Player& player) {
        return gui.world._getMapLogic()._getMapDefinition().positionOf(player._getMapPosition()).basePosition;
    };
    const bool inOrder = baseOf(*players[0])._x < baseOf(*players[1])._x;
    for (const Layout* const layout : {&LEFT, &RIGHT}) {
        Player& player = *players[(layout == &LEFT) == inOrder ? 0 : 1];
        Side& side = *m_sides.emplace_back(std::make_unique<Side>(*layout, player, gui.avatars));
        addAt(side.ground, {layout->ground.x, layout->ground.y});
        addAt(side.avatar, {layout->avatar, 37});
        addAt(*side.heart, {layout->heart, 42});
        addAt(side.lives, {layout->lives, 37});
        addAt(side.name, {layout->name, 83});
        player._getResources()._lifesChanged.add(*this, &InfoBoxInGameProfile::refreshLives);
    }
    refreshLives();
    gui.panels._panelChanged.add(*this, &InfoBoxInGameProfile::onPanel);
}

void InfoBoxInGameProfile::refreshLives(int) {
    for (const auto& side : m_sides)
        side->lives.setText(std::to_string(side->player._getResources()._lifes()));
}

// The chat lies elsewhere.
void InfoBoxInGameProfile::onPanel(GuiCoordinator::Panel, bool) {
    visible = true;
    for (int panel = 0; panel < GuiCoordinator::INSTANT_MESSENGER; ++panel)
        visible &= !m_panels._isOpened(GuiCoordinator::Panel(panel));
}

}  // namespace qor
