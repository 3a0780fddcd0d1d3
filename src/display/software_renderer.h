#pragma once

#include "display/stage_view.h"

namespace qor {

// Draws a stage to a bitmap, for tests, tools and windows without a graphics card.
class SoftwareRenderer {
public:
    explicit SoftwareRenderer(const Stage& stage) : m_stage(stage), m_view(stage) {}

    // The bitmap's size in pixels; by default, that of the stage.
    void setSize(IntPoint size) { m_size = size; }

    // Redraws the bitmap and returns true if the stage has changed.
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
