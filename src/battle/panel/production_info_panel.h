/*
 * Declares a panel whose text fields are overwritten by each `_open`, so that one instance can
 * serve many items.
 */
#pragma once

#include "battle/gui.h"
#include "display/text_field.h"
#include "gui/component.h"

namespace qor {

// Describes the tower or unit under the pointer.
class ProductionInfoPanel : public Component {
public:
    ProductionInfoPanel();

    void _open(const BaseEntityFactory& kind);
    void _close() { visible = false; }

private:
    FilledRectangle m_shade{245, 109, 0x4F000000};
    TextField m_title{DISPLAY_FONT, 14, 0xF9E29E}, m_description{PLAIN_FONT, 12, 0xFFFFFF},
        m_gold{DISPLAY_FONT, 12, 0xFF7D00}, m_time{DISPLAY_FONT, 12, 0x00CCFF},
        m_population{DISPLAY_FONT, 12}, m_locked{DISPLAY_FONT, 12, 0xFC6355};
    // Holds the lock picture and its text, so that one flag shows or hides both.
    Container m_lock;
};

}  // namespace qor
