#pragma once

#include "display/container.h"
#include "gui/lists/table_layout.h"

namespace qor {

class QORMainMenu;

// Each line has a caption and `valuesInLine` values.
Own<TableLayout> newStatisticsTable(size_t valuesInLine);

// The tabs of the popup with a player's statistics.
Own<Container> newProfileScreen(QORMainMenu& menu);
Own<Container> newMatchHistoryScreen(QORMainMenu& menu);

}  // namespace qor
