#pragma once

#include "gui/component.h"

namespace qor {

// Shows important messages, one at a time, in a large line that zooms in and later fades out.
class BigMassanger : public Component {
public:
    BigMassanger();

    // Replaces the previous message. The new one begins to fade out after `frames`.
    void _addMassage(const std::string& html, int frames);

private:
    Own<Container> m_message;
};

}  // namespace qor
