#pragma once

#include <array>
#include <memory>

#include "base/clock.h"
#include "display/bitmap.h"
#include "display/container.h"
#include "display/text_field.h"

namespace qor {

// Shows developers the frame rate, frame time and memory usage. Clicks change the frame rate; the X key shows
// or hides the panel.
class Stats2 : public Container {
public:
    Stats2();

private:
    void onAddedToStage();
    void onFrame();
    void addSample(int64_t now);
    void onKey(KeyEvent& event);
    void onClick(PointerEvent& event);
    void updateTexts();

    struct Button : Container {
        Button(uint32_t color, double y);
        FilledRectangle area;
    };

    Clock m_clock;
    Container m_panel;
    FilledRectangle m_background;
    std::array<TextField, 4> m_lines;  // frame rate, frame time, memory, peak memory
    std::shared_ptr<BitmapData> m_graph;
    Bitmap m_graphView;
    Button m_maxRateButton, m_defaultRateButton, m_minRateButton;
    double m_defaultFrameRate = 0;
    int m_frames = 0;  // displayed frames since the graph was last updated
    int64_t m_lastFrame = 0, m_lastSample = 0;
    double m_memory = 0, m_peakMemory = 0;  // mebibytes
};

}  // namespace qor
