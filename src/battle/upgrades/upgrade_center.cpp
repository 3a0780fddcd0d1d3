/*
 * Runs the sliding panel in which the player spends skill points, and the button that opens it and
 * shows the experience. makeTiles() gives a tile to every upgrade group in the enabled categories;
 * a first tap selects a tile and a second one buys. A purchase leaves as an order through
 * BattleGui, so the tile is only greyed at first, and signals from the groups, the points and the
 * level refresh the display later. refreshInfo() and refreshSelected() derive the info box and the
 * buy strip from m_pointed and m_selected, so code that changes these must call them.
 */
#include "battle/upgrades/upgrade_center.h"

#include <fmt/format.h>

#include "display/tween.h"
#include "lockstep/orders.h"
#include "sound/sound_names.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

constexpr int COLUMNS = 6;
constexpr int STRIP_SIZE = 100;
constexpr int STAR_CENTER = 73;
constexpr int OPEN_Y = 75, MAX_ROWS_AT_OPEN_Y = 2, OPEN_Y_OF_MORE_ROWS = -14;
constexpr int OPEN_FRAMES = 15, CLOSE_FRAMES = 10, STRIP_FRAMES = 5, PULSE_FRAMES = 5;
constexpr uint32_t MET_COLOR = 0x99FF00, MISSING_COLOR = 0xFC6355, COMPLETE_COLOR = 0xFFCC00,
                   PRICE_COLOR = 0xFFFF00;

}  // namespace

UpgradeInfoPanelV2::UpgradeInfoPanelV2()
    : m_price(DISPLAY_FONT, 18, PRICE_COLOR),
      m_required(DISPLAY_FONT, 14),
      m_about(PLAIN_FONT, 12, 0xCCCCCC) {
    childrenPointerEnabled = false;
    addOwned(makeSymbol("InfoBox_BackGround"));
    addAt(m_about, {213, 7});
    m_about.setMultiline(432, 60);
    addAt(m_price, {21, 22});
    addAt(m_required, {57, 24});
    m_required.setSize(153, 22);
    m_required.setAlign(TextField::Align::center);
}

void UpgradeInfoPanelV2::show(const RpgUpgradeGroup& group, bool isAffordable) {
    const RpgUpgradeBacis* const next = group._getCurrentUpgrade();
    // When nothing is left to buy, the last upgrade is described with price 0, so the group must
    // hold at least one upgrade. Only the first price and the first need are shown.
    const RpgUpgradeBacis& shown = next ? *next : *group.upgrades.back();
    m_about.setHtml(shown.description);
    m_price.setText(std::to_string(next ? shown.prices.front()->skillPoints : 0));
    m_price.setColor(isAffordable ? PRICE_COLOR : MISSING_COLOR);
    m_required.setText(next ? shown.requirements.front()->needs.front()->_getDesctiprion()
                            : "fully upgraded");
    m_required.setColor(!next ? COMPLETE_COLOR : shown.locked ? MISSING_COLOR : MET_COLOR);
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
      m_buyStrip(*m_buy, STRIP_SIZE, STRIP_SIZE, HoldSlider::TYPE_TOP) {
    pointerEnabled = m_panel.pointerEnabled = m_buttonPlace.pointerEnabled = false;
    add(m_panel);
    add(m_buttonPlace);
    m_buttonPlace.add(m_button);
    m_button.add(*m_fill);
    m_button.addAt(*m_glow, {104, -8});
    m_glow->visible = false;

    makeHeader();
    // The tiles set m_rows, on which openY() and the place of the info box depend. Three rows put
    // the box at -14 + 3 * 104 - 1 = 297.
    makeTiles();
    m_panel.add(m_slidingPart);
    m_slidingPart.visible = false;
    // The strip takes no pointer events, so it can't come between the player and the tile whose
    // second tap buys.
    m_buyStrip.pointerEnabled = m_buyStrip.childrenPointerEnabled = false;
    m_buyStrip._slideProgress(0);
    m_slidingPart.add(m_buyStrip);
    m_panel.addAt(m_info, {-27, openY() + m_rows * UpgradeTile::PITCH - 1});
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
    m_slidingPart.addAt(m_header, {-173, -31});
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

// The category's tiles begin in a new row.
void UpgradeCenterV2::addCategory(RpgUpgradeGroup::Category category, const char* tab,
                                  const char* emptyTile) {
    std::vector<RpgUpgradeGroup*> groups;
    for (const auto& group : m_rpg._getUpgradeGroups())
        if (group->category == category) groups.push_back(group.get());
    if (groups.empty()) return;

    // The header lies at y = -31 in the sliding part, so adding 31 brings the tab level with the
    // category's first row.
    m_header.addOwnedAt(makeSymbol(tab), {147, 31 + m_rows * UpgradeTile::PITCH});
    // Rounds up to whole rows: 8 groups give (8 + 5) / 6 = 2 rows, and the 4 cells left over get
    // empty tiles.
    const size_t rows = (groups.size() + COLUMNS - 1) / COLUMNS;
    for (size_t cell = 0; cell < rows * COLUMNS; ++cell) {
        const Point corner{cell % COLUMNS * UpgradeTile::PITCH,
                           (m_rows + cell / COLUMNS) * UpgradeTile::PITCH};
        if (cell >= groups.size()) {
            m_slidingPart.addOwnedAt(makeSymbol(emptyTile), corner);
            continue;
        }
        RpgUpgradeGroup& group = *groups[cell];
        UpgradeTile& tile = *m_tiles.emplace_back(make<UpgradeTile>(group));
        // Capturing the tile by reference works because the vector holds owning pointers: when it
        // grows, the tiles stay where they are.
        tile.tapped = [this, &tile] { tapped(tile); };
        tile.enter.add(*this, &UpgradeCenterV2::onEnter);
        tile.leave.add(*this, &UpgradeCenterV2::onLeave);
        m_slidingPart.addAt(tile, corner);
        group._signalCurrentItemChanged.add(*this, &UpgradeCenterV2::groupChanged);
        // Listens to every upgrade of the group, because each may become the next one and then
        // show its lock.
        for (const auto& upgrade : group.upgrades)
            upgrade->_lockChanged.add(*this, &UpgradeCenterV2::groupChanged);
    }
    m_rows += static_cast<int>(rows);
}

// A panel with many rows opens higher up, so that it fits on the smallest screen.
double UpgradeCenterV2::openY() const { return m_rows > MAX_ROWS_AT_OPEN_Y ? OPEN_Y_OF_MORE_ROWS : OPEN_Y; }

void UpgradeCenterV2::_openCenter() {
    m_open = true;
    m_glow->visible = false;
    if (m_pulse) m_pulse->stop();
    // Starts above the screen only when fully closed; if reopened while still sliding out, the
    // panel continues from where it is.
    if (!m_slidingPart.visible) m_slidingPart.y = hiddenY();
    m_slidingPart.visible = m_slidingPart.childrenPointerEnabled = true;
    m_gui.sounds._addSound(ExternalSoundDataNames::GUI_UPGRADE_CENTER);
    tween(m_slidingPart, OPEN_FRAMES, {{&DisplayObject::y, openY()}}, {.ease = ease::exponentialOut});
    m_gui.panels._opened(GuiCoordinator::UPGRADE_CENTER);
}

void UpgradeCenterV2::_closeCenter() {
    deselect();
    m_open = m_slidingPart.childrenPointerEnabled = false;  // ignores the pointer while the panel closes
    // The panel stays visible until the tween ends, while m_open is already false, so a click on
    // the button in between opens it again.
    tween(m_slidingPart, CLOSE_FRAMES, {{&DisplayObject::y, hiddenY()}},
          {.ease = ease::exponentialIn, .done = [this] { m_slidingPart.visible = false; }});
    m_gui.panels._closed(GuiCoordinator::UPGRADE_CENTER);
}

void UpgradeCenterV2::onAskedClose(GuiCoordinator::Panel panel) {
    if (panel == GuiCoordinator::UPGRADE_CENTER) _closeCenter();
}

// A second tap on the selected tile buys. Sending the order deselects the tile, so a further
// purchase takes two taps again; a refusal for lack of points keeps the selection.
void UpgradeCenterV2::tapped(UpgradeTile& tile) {
    if (m_selected == &tile) {
        buy(tile);
        return;
    }
    m_selected = &tile;
    m_buyStrip.x = tile.x + 2;
    m_buyStrip.y = tile.y + UpgradeTile::PITCH - 2;
    // Closes the strip at once at its new place, so that it slides in afresh instead of arriving
    // open from the last tile.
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
    // The condition turns into a progress of 1 or 0. Lack of points doesn't matter here: the strip
    // still shows, and buy() refuses.
    m_buyStrip._slideProgress(upgrade && !upgrade->locked, STRIP_FRAMES);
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
    const UpgradeTile* const shown = m_pointed ? m_pointed : m_selected;
    m_info.visible = shown;
    if (!shown) return;
    const RpgUpgradeBacis* const upgrade = shown->group._getCurrentUpgrade();
    m_info.show(shown->group, !upgrade || m_rpg._canBuyUpgrade(*upgrade));
}

void UpgradeCenterV2::buy(UpgradeTile& tile) {
    const RpgUpgradeBacis* const upgrade = tile.group._getCurrentUpgrade();
    if (!upgrade || upgrade->locked) return;
    if (!m_rpg._canBuyUpgrade(*upgrade)) {
        refuse(*upgrade);
        return;
    }
    // showRequested() needs a next upgrade, which the checks above ensure. The tile stays grey
    // until the group's signal or refuse() refreshes it.
    deselect();
    tile.showRequested();
    m_gui.order(OperationUpgradePurchase(*upgrade, m_gui.player._getOwner()));
}

void UpgradeCenterV2::refuse(const RpgUpgradeBacis& upgrade) {
    // Also runs on the signal for missing skill points: the refresh then restores a tile that
    // showRequested() has greyed.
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
        m_pulse = tween(*m_glow, PULSE_FRAMES, {{&DisplayObject::alpha, 1}}, {.pingPong = true});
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
    // Centres the number on the star once its text is set: a width of 40 gives x = 73 - 20 = 53.
    m_points.x = STAR_CENTER - m_points.width() / 2;
    m_points.setColor(points > 0 ? 0xFFFFFF : 0xCCCCCC);
    m_star = makeSymbol(points > 0 ? "Big_Star_Upgrade_Ready" : "Big_Star_Upgrade_Empty");
    m_header.addAt(*m_star, {0, 31});
    // Added again so that the number lies in front of the new star.
    m_header.add(m_points);
    refreshSelected();
}

void UpgradeCenterV2::refreshExperience(int) {
    const RpgLevelTemplate* const now = m_rpg._getCurrentLevel();
    const int level = now ? now->level : 0;
    m_level.setFont(DISPLAY_FONT, level < 10 ? 16 : 15);
    m_level.setText(fmt::format("Player level: {}", level));
    // Rounds down to whole percents, so 0.678 crops at 0.67, and the bars look full only at the
    // full share.
    const double share = std::floor(m_rpg._getExperienceProgress() * 100) / 100;
    m_experience->cropWidth(share);
    m_fill->cropWidth(share);
}

}  // namespace qor
