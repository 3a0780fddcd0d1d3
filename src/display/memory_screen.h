#pragma once

#include "display/view.h"

namespace qor {

// Shows a stage in memory, as tests and tools look at it.
class MemoryScreen {
public:
    explicit MemoryScreen(const Stage& stage) : m_stage(stage), m_view(stage) {}

    // As in a window of so many pixels; otherwise it is as large as the stage.
    void setSize(IntPoint size) { m_size = size; }

    // Brings the picture up to date; false when nothing had changed.
    bool draw();
    const BitmapData& pixels() const { return *m_pixels; }

private:
    const Stage& m_stage;
    View m_view;
    IntPoint m_size;
    DrawList m_list;
    std::unique_ptr<BitmapData> m_pixels;
};

}  // namespace qor
