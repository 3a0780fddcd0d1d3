#pragma once

#include <string>
#include <vector>

#include "gui/button.h"
#include "gui/lists/item_slider.h"

namespace qor {

// Shows what is chosen. A click on it opens the list of all that can be chosen, and closes it again.
class GDropDownList : public Container {
public:
    // The pictures: KIND_header_Normal, _Selected and _Disabled, KIND_item_Normal, _Over and _Selected,
    // KIND_list_background.
    explicit GDropDownList(const std::string& kind);

    void _setItems(std::vector<std::string> titles);
    void _selectObject(int item);    // tells nobody
    void _setEnabled(bool enabled);  // else it only shows
    void _open();
    void _close();

    std::function<void(int item)> _changeSelectedObjet;  // chosen by the player, maybe the same again

private:
    enum HeaderState { CLOSED, OPEN, DISABLED };

    std::vector<std::string> m_titles;
    Button m_header;
    TextField m_title{DISPLAY_FONT, 16, 0xFFFFFF};
    Container m_opened;
    GItemSlider m_list;
};

}  // namespace qor
