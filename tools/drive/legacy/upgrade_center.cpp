/*
 * Shows a panel with the player's level, experience, skill points and a grid of upgrade tiles. The
 * key button toggles it and GuiCoordinator can ask to close it; opening and closing are both
 * reported to the coordinator. Level, points and progress are read again each frame while the
 * panel is open, but a tile is refreshed only when its group or one of the group's upgrades
 * signals a change. Entering a tile fills the shared m_info, and leaving hides it.
 */
#include "tools/drive/legacy/upgrade_center.h"

#include <fmt/format.h>

#include "world/upgrades/rpg_logic.h"

namespace qor::legacy {
namespace {

constexpr Point KEY{150, 0}, PANEL{150, 36}, PROGRESS{147, 2}, LEVEL{5, 2}, POINTS{115, 2};
constexpr int COLUMNS = 6;
constexpr Point TILES{147, 31}, INFO{147, 245};

}  // namespace

UpgradeCenter::UpgradeCenter(BattleGui& gui)
    : m_gui(gui),
      m_rpg(gui.player._getRpgLogic()),
      m_key({{"Button_Normal"}}, [this] { m_panel.visible ? _closeCenter() : _openCenter(); }),
      m_ground(makeSymbol("Upgrade_Line_Background")),
      m_progress(makeSymbol("Upgrade_Line_Progress")),
      m_level(DISPLAY_FONT, 16, 0xFFFFFF),
      m_points(DISPLAY_FONT, 16, 0xFFD75A) {
    pointerEnabled = m_panel.pointerEnabled = false;
    addAt(m_key, KEY);
    addAt(m_panel, PANEL);
    m_panel.add(*m_ground);
    m_panel.addAt(*m_progress, PROGRESS);
    m_panel.addAt(m_level, LEVEL);
    m_panel.addAt(m_points, POINTS);
    for (const auto& group : m_rpg._getUpgradeGroups()) {
        // Taken before the tile is added, so it counts from 0. Place 7 is in column 7 % 6 = 1 and
        // row 7 / 6 = 1. The division must come before the multiplication, because it rounds down.
        const size_t place = m_tiles.size();
        UpgradeTile& tile = *m_tiles.emplace_back(make<UpgradeTile>(*group));
        tile.enter.add(*this, &UpgradeCenter::onEnter);
        tile.leave.add(*this, &UpgradeCenter::onLeave);
        m_panel.addAt(tile, {TILES.x + place % COLUMNS * UpgradeTile::PITCH,
                             TILES.y + place / COLUMNS * UpgradeTile::PITCH});
        group->_signalCurrentItemChanged.add(*this, &UpgradeCenter::groupChanged);
        for (const auto& upgrade : group->upgrades)
            upgrade->_lockChanged.add(*this, &UpgradeCenter::groupChanged);
    }
    m_info.pointerEnabled = false;  // it may cover buttons
    m_panel.addAt(m_info, INFO);
    m_panel.visible = m_info.visible = false;
    gui.panels._askedClose.add(*this, &UpgradeCenter::onAskedClose);
    gui.stage._onEnterFrame.add(*this, &UpgradeCenter::onFrame);
}

void UpgradeCenter::_openCenter() {
    m_gui.panels._opened(GuiCoordinator::UPGRADE_CENTER);
    m_panel.visible = true;
}

void UpgradeCenter::_closeCenter() {
    m_panel.visible = false;
    m_gui.panels._closed(GuiCoordinator::UPGRADE_CENTER);
}

void UpgradeCenter::onAskedClose(GuiCoordinator::Panel panel) {
    // Without the check for visibility, a closed panel would report its closing again.
    if (panel == GuiCoordinator::UPGRADE_CENTER && m_panel.visible) _closeCenter();
}

void UpgradeCenter::onFrame() {
    if (!m_panel.visible) return;
    const RpgLevelTemplate* const level = m_rpg._getCurrentLevel();
    // There may be no current level, which is shown as 0.
    m_level.setText(fmt::format("Level {}", level ? level->level : 0));
    m_points.setText(std::to_string(m_gui.player._getResources()._skillPoints()));
    m_progress->scaleX = m_rpg._getExperienceProgress();
}

void UpgradeCenter::groupChanged(const std::string& groupId) {
    for (const auto& tile : m_tiles)
        if (tile->group.groupId == groupId) tile->refresh();
}

void UpgradeCenter::onEnter(PointerEvent& event) {
    const RpgUpgradeGroup& group = static_cast<UpgradeTile*>(event.currentTarget)->group;
    const RpgUpgradeBacis* const next = group._getCurrentUpgrade();
    // A group without a next upgrade passes true, and the test for null comes first so that `next`
    // isn't dereferenced then.
    m_info.show(group, !next || m_rpg._canBuyUpgrade(*next));
    m_info.visible = true;
}

}  // namespace qor::legacy
