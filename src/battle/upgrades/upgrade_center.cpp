#include "battle/upgrades/upgrade_center.h"

#include <fmt/format.h>

#include "display/tween.h"
#include "lockstep/orders.h"
#include "sound/sound_names.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

constexpr int COLUMNS = 6;
constexpr int STRIP_WINDOW = 100;
constexpr int STAR_CENTER = 73;
constexpr int OPEN_Y = 75, LINES_THERE = 2, HIGHEST_Y = -14;
constexpr int OPENING = 15, CLOSING = 10, STRIP = 5, PULSE = 5;  // frames
constexpr uint32_t MET = 0x99FF00, MISSING = 0xFC6355, COMPLETE = 0xFFCC00, PRICE = 0xFFFF00;

}  // namespace

UpgradeInfoPanelV2::UpgradeInfoPanelV2()
    : m_price(DISPLAY_FONT, 18, PRICE), m_required(DISPLAY_FONT, 14), m_about(PLAIN_FONT, 12, 0xCCCCCC) {
    childrenPointerEnabled = false;
    addOwned(makeSymbol("InfoBox_BackGround"));
    addAt(m_about, {213, 7});
    m_about.setMultiline(432, 60);
    addAt(m_price, {21, 22});
    addAt(m_required, {57, 24});
    m_required.setSize(153, 22);
    m_required.setAlign(TextField::Align::center);
}

void UpgradeInfoPanelV2::show(const RpgUpgradeGroup& group, bool canBePaid) {
    const RpgUpgradeBacis* const next = group._getCurrentUpgrade();
    const RpgUpgradeBacis& told = next ? *next : *group.upgrades.back();
    m_about.setHtml(told.description);
    m_price.setText(std::to_string(next ? told.prices.front()->skillPoints : 0));
    m_price.setColor(canBePaid ? PRICE : MISSING);
    m_required.setText(next ? told.requirements.front()->needs.front()->_getDesctiprion() : "fully upgraded");
    m_required.setColor(!next ? COMPLETE : told.locked ? MISSING : MET);
}

UpgradeCenterV2::UpgradeCenterV2(BattleGui& gui)
    : m_gui(gui),
      m_rpg(gui.player._getRpgLogic()),
      m_button({{"Button_Normal"}}, [this] { m_open ? _closeCenter() : _openCenter(); }),
      m_fill(makeSymbol("Button_Progress")),
      m_glow(makeSymbol("StarLigth")),
      m_experience(makeSymbol("Upgrade_Line_Progress")),
      m_level(DISPLAY_FONT, 16, 0xFFFFFF),
      m_points(DISPLAY_FONT, 80),
      m_close({{"Close_Button_Normal", {}, "Close_Button_Down"}}, [this] { _closeCenter(); }),
      m_buy(makeSymbol("Icon_Buy_Upgrade")),
      m_buyStrip(*m_buy, STRIP_WINDOW, STRIP_WINDOW, HoldSlider::TYPE_TOP) {
    pointerEnabled = m_panel.pointerEnabled = m_buttonPlace.pointerEnabled = false;
    add(m_panel);
    add(m_buttonPlace);
    m_buttonPlace.add(m_button);
    m_button.add(*m_fill);
    m_button.addAt(*m_glow, {104, -8});
    m_glow->visible = false;

    makeHeader();
    makeTiles();
    m_panel.add(m_screen);
    m_screen.visible = false;
    m_buyStrip.pointerEnabled = m_buyStrip.childrenPointerEnabled = false;
    m_buyStrip._slideProgress(0);
    m_screen.add(m_buyStrip);
    m_panel.addAt(m_info, {-27, openY() + m_lines * UpgradeTile::PITCH - 1});
    m_info.visible = false;

    ResourcesContainer& resources = gui.player._getResources();
    resources._skillPointsChanged.add(*this, &UpgradeCenterV2::refreshPoints);
    resources._xpChanged.add(*this, &UpgradeCenterV2::refreshExperience);
    m_rpg._levelChanged.add(*this, &UpgradeCenterV2::levelChanged);
    m_rpg._notEnoughtSkillPoints.add(*this, &UpgradeCenterV2::refuse);
    gui.panels._askedClose.add(*this, &UpgradeCenterV2::onAskedClose);
    refreshPoints(resources._skillPoints());
    refreshExperience();
}

void UpgradeCenterV2::makeHeader() {
    m_screen.addAt(m_header, {-173, -31});
    m_header.addOwned(makeSymbol("Upgrade_Line_Background"));
    m_header.addAt(*m_experience, {147, 2});
    m_header.addAt(m_level, {5, 2});
    m_header.addAt(m_points, {0, 50});
    m_header.addAt(m_close, {691, 0});
}

void UpgradeCenterV2::makeTiles() {
    if (m_gui.level.towersInGui)
        addCategory(RpgUpgradeGroup::TOWER_UPGRADES, "Tab_Tower", "Icon_Empty_Tower_Upgrade_104x104");
    if (m_gui.level.unitsInGui)
        addCategory(RpgUpgradeGroup::UNIT_UPGRADES, "Tab_Unit", "Icon_Empty_Unit_Upgrade_104x104");
}

// Each begins with a line of its own.
void UpgradeCenterV2::addCategory(RpgUpgradeGroup::Category category, const char* tab,
                                  const char* emptyTile) {
    std::vector<RpgUpgradeGroup*> groups;
    for (const auto& group : m_rpg._getUpgradeGroups())
        if (group->category == category) groups.push_back(group.get());
    if (groups.empty()) return;

    m_header.addOwnedAt(makeSymbol(tab), {147, 31 + m_lines * UpgradeTile::PITCH});
    const size_t lines = (groups.size() + COLUMNS - 1) / COLUMNS;
    for (size_t cell = 0; cell < lines * COLUMNS; ++cell) {
        const Point corner{cell % COLUMNS * UpgradeTile::PITCH,
                           (m_lines + cell / COLUMNS) * UpgradeTile::PITCH};
        if (cell >= groups.size()) {
            m_screen.addOwnedAt(makeSymbol(emptyTile), corner);
            continue;
        }
        RpgUpgradeGroup& group = *groups[cell];
        UpgradeTile& tile = *m_tiles.emplace_back(make<UpgradeTile>(group));
        tile.tapped = [this, &tile] { tapped(tile); };
        tile.enter.add(*this, &UpgradeCenterV2::onEnter);
        tile.leave.add(*this, &UpgradeCenterV2::onLeave);
        m_screen.addAt(tile, corner);
        group._signalCurrentItemChanged.add(*this, &UpgradeCenterV2::groupChanged);
        for (const auto& upgrade : group.upgrades)
            upgrade->_lockChanged.add(*this, &UpgradeCenterV2::groupChanged);
    }
    m_lines += static_cast<int>(lines);
}

// More lines begin below the keys at the top, so that the smallest screen has room for a third.
double UpgradeCenterV2::openY() const { return m_lines > LINES_THERE ? HIGHEST_Y : OPEN_Y; }

void UpgradeCenterV2::_openCenter() {
    m_open = true;
    m_glow->visible = false;
    if (m_pulse) m_pulse->stop();
    if (!m_screen.visible) m_screen.y = hiddenY();
    m_screen.visible = m_screen.childrenPointerEnabled = true;
    m_gui.sounds._addSound(ExternalSoundDataNames::GUI_UPGRADE_CENTER);
    tween(m_screen, OPENING, {{&DisplayObject::y, openY()}}, {.ease = ease::exponentialOut});
    m_gui.panels._opened(GuiCoordinator::UPGRADE_CENTER);
}

void UpgradeCenterV2::_closeCenter() {
    deselect();
    m_open = m_screen.childrenPointerEnabled = false;  // while it still slides away
    tween(m_screen, CLOSING, {{&DisplayObject::y, hiddenY()}},
          {.ease = ease::exponentialIn, .done = [this] { m_screen.visible = false; }});
    m_gui.panels._closed(GuiCoordinator::UPGRADE_CENTER);
}

void UpgradeCenterV2::onAskedClose(GuiCoordinator::Panel panel) {
    if (panel == GuiCoordinator::UPGRADE_CENTER) _closeCenter();
}

// The first tap tells of an upgrade, the second buys it.
void UpgradeCenterV2::tapped(UpgradeTile& tile) {
    if (m_selected == &tile) {
        buy(tile);
        return;
    }
    m_selected = &tile;
    m_buyStrip.x = tile.x + 2;
    m_buyStrip.y = tile.y + UpgradeTile::PITCH - 2;
    m_buyStrip._slideProgress(0);
    refreshSelected();
}

void UpgradeCenterV2::deselect() {
    m_selected = nullptr;
    m_buyStrip._slideProgress(0);
    refreshInfo();
}

void UpgradeCenterV2::refreshSelected() {
    refreshInfo();
    if (!m_selected) return;
    const RpgUpgradeBacis* const upgrade = m_selected->group._getCurrentUpgrade();
    m_buyStrip._slideProgress(upgrade && !upgrade->locked, STRIP);
}

void UpgradeCenterV2::onEnter(PointerEvent& event) {
    m_pointed = static_cast<UpgradeTile*>(event.currentTarget);
    refreshInfo();
}

void UpgradeCenterV2::onLeave(PointerEvent&) {
    m_pointed = nullptr;
    refreshInfo();
}

void UpgradeCenterV2::refreshInfo() {
    const UpgradeTile* const told = m_pointed ? m_pointed : m_selected;
    m_info.visible = told;
    if (!told) return;
    const RpgUpgradeBacis* const upgrade = told->group._getCurrentUpgrade();
    m_info.show(told->group, !upgrade || m_rpg._canBuyUpgrade(*upgrade));
}

void UpgradeCenterV2::buy(UpgradeTile& tile) {
    const RpgUpgradeBacis* const upgrade = tile.group._getCurrentUpgrade();
    if (!upgrade || upgrade->locked) return;
    if (!m_rpg._canBuyUpgrade(*upgrade)) {
        refuse(*upgrade);
        return;
    }
    deselect();
    tile.showRequested();
    m_gui.order(OperationUpgradePurchase(*upgrade, m_gui.player._getOwner()));
}

void UpgradeCenterV2::refuse(const RpgUpgradeBacis& upgrade) {
    groupChanged(upgrade.groupId);
    m_gui.sounds._addSound(ExternalSoundDataNames::CLICK_NOSKILLPOINTS);
}

void UpgradeCenterV2::groupChanged(const std::string& groupId) {
    for (const auto& tile : m_tiles)
        if (tile->group.groupId == groupId) tile->refresh();
    refreshSelected();
}

void UpgradeCenterV2::levelChanged() {
    refreshExperience();
    if (m_rpg._getCurrentLevel()->level <= 1) return;
    if (!m_open) {
        m_glow->visible = true;
        m_glow->alpha = 0;
        m_pulse = tween(*m_glow, PULSE, {{&DisplayObject::alpha, 1}}, {.pingPong = true});
    }
    m_levelUp = makeSymbol("Animation_Player_Level_Up");
    m_levelUp->pointerEnabled = m_levelUp->childrenPointerEnabled = false;
    m_buttonPlace.add(*m_levelUp);
    m_levelUp->play(1, false);
    m_gui.sounds._addSound(ExternalSoundDataNames::LEVEL_UP_HRACA);
}

void UpgradeCenterV2::refreshPoints(int points) {
    m_button.tooltip = points > 0 ? fmt::format("Upgrades: {} to spend", points) : "Upgrades";
    m_points.setText(std::to_string(points));
    m_points.x = STAR_CENTER - m_points.width() / 2;
    m_points.setColor(points > 0 ? 0xFFFFFF : 0xCCCCCC);
    m_star = makeSymbol(points > 0 ? "Big_Star_Upgrade_Ready" : "Big_Star_Upgrade_Empty");
    m_header.addAt(*m_star, {0, 31});
    m_header.add(m_points);
    refreshSelected();
}

void UpgradeCenterV2::refreshExperience(int) {
    const RpgLevelTemplate* const now = m_rpg._getCurrentLevel();
    const int level = now ? now->level : 0;
    m_level.setFont(DISPLAY_FONT, level < 10 ? 16 : 15);
    m_level.setText(fmt::format("Player level: {}", level));
    const double share = std::floor(m_rpg._getExperienceProgress() * 100) / 100;
    m_experience->cropWidth(share);
    m_fill->cropWidth(share);
}

}  // namespace qor
