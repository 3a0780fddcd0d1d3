#pragma once

#include "battle/gui.h"
#include "display/text_field.h"

namespace qor {

// Shows the tooltip of the object under the pointer, in a line above the control panel.
class GTipHelper : public TextField {
public:
    explicit GTipHelper(BattleGui& gui);

private:
    void onFrame();

    int m_shownFrames = 0;
};

}  // namespace qor
