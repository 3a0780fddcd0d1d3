#pragma once

#include "display/stage_view.h"

namespace qor {

// Draws a stage to a bitmap in memory, for tests, tools and windows without a graphics card.
class SoftwareRenderer {
public:
    explicit SoftwareRenderer(const Stage& stage) : m_stage(stage), m_view(stage) {}

    // Sets the bitmap's size in pixels. Without this call it is that of the stage.
    void setSize(IntPoint size) { m_size = size; }

    // Redraws the bitmap if the stage has changed. Returns false if it hasn't.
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
