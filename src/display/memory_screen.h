#pragma once

#include "display/painter.h"
#include "display/stage.h"

namespace qor {

// Shows a stage in memory, as tests and tools look at it.
class MemoryScreen {
public:
    explicit MemoryScreen(const Stage& stage) : m_stage(stage) {}

    // Brings the picture up to date; false when nothing had changed.
    bool draw();
    const BitmapData& pixels() const { return *m_pixels; }

private:
    const Stage& m_stage;
    DrawList m_list;
    std::unique_ptr<BitmapData> m_pixels;
};

}  // namespace qor
