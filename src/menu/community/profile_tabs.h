#pragma once

#include "display/container.h"
#include "gui/lists/table_layout.h"

namespace qor {

class QORMainMenu;

// A table of names and numbers: each line a name and its values.
Own<TableLayout> newStatisticsTable(size_t valuesInLine);

// What the pop-up about a player shows of him, one at a time.
Own<Container> newProfileScreen(QORMainMenu& menu);
Own<Container> newMatchHistoryScreen(QORMainMenu& menu);

}  // namespace qor
