#pragma once

#include <string>
#include <vector>

#include "gui/button.h"
#include "gui/lists/item_slider.h"

namespace qor {

class GDropDownList : public Container {
public:
    // The names of the list's pictures begin with `kind`: KIND_header_Normal, KIND_header_Selected,
    // KIND_header_Disabled, KIND_item_Normal, KIND_item_Over, KIND_item_Selected and KIND_list_background.
    explicit GDropDownList(const std::string& kind);

    void _setItems(std::vector<std::string> titles);
    void _selectObject(int item);  // doesn't call _changeSelectedObjet
    void _setEnabled(bool enabled);
    void _open();
    void _close();

    // Called when the player selects an item, even if it was selected already.
    std::function<void(int item)> _changeSelectedObjet;

private:
    enum HeaderState { CLOSED, OPEN, DISABLED };

    std::vector<std::string> m_titles;
    Button m_header;
    TextField m_title{DISPLAY_FONT, 16, 0xFFFFFF};
    Container m_opened;
    GItemSlider m_list;
};

}  // namespace qor
