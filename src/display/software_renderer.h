#pragma once

#include "display/stage_view.h"

namespace qor {

// Shows a stage in memory, as tests and tools look at it.
class SoftwareRenderer {
public:
    explicit SoftwareRenderer(const Stage& stage) : m_stage(stage), m_view(stage) {}

    // As in a window of so many pixels; otherwise it is as large as the stage.
    void setSize(IntPoint size) { m_size = size; }

    // Brings the picture up to date; false when nothing had changed.
    bool draw();
    const BitmapData& pixels() const { return *m_pixels; }

private:
    const Stage& m_stage;
    StageView m_view;
    IntPoint m_size;
    DrawList m_list;
    std::unique_ptr<BitmapData> m_pixels;
};

}  // namespace qor
