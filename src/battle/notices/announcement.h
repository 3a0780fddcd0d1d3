#pragma once

#include "gui/component.h"

namespace qor {

// The board for what everyone must read: one line in large letters, which zooms in and fades by itself.
class BigMassanger : public Component {
public:
    BigMassanger();

    void _addMassage(const std::string& html, int frames);  // until it fades; a newer one replaces it

private:
    Own<Container> m_message;
};

}  // namespace qor
