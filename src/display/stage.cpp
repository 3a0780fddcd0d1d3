/*
 * Makes the stage the root of its own display tree and reports changes of its size.
 */
#include "display/stage.h"

namespace qor {

Stage::Stage(int width, int height) : m_width(width), m_height(height) {
    pointerEnabled = true;
    setStage(this);
}

Stage::~Stage() { removeAll(); }

void Stage::setSize(int width, int height) {
    if (width == m_width && height == m_height) return;
    m_width = width;
    m_height = height;
    // Listeners read the new size, so both fields are set before this.
    resized();
}

}  // namespace qor
