#pragma once

#include "gui/component.h"

namespace qor {

// Shows important messages, one at a time, in a large line.
class BigMassanger : public Component {
public:
    BigMassanger();

    // The new message begins to fade out after `frames`.
    void _addMassage(const std::string& html, int frames);

private:
    Own<Container> m_message;
};

}  // namespace qor
