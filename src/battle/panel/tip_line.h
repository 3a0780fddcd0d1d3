#pragma once

#include "battle/gui.h"
#include "display/text_field.h"

namespace qor {

// What lies under the pointer, in a few words above the console.
class GTipHelper : public TextField {
public:
    explicit GTipHelper(BattleGui& gui);

private:
    void onFrame();

    int m_shownFor = 0;  // frames
};

}  // namespace qor
