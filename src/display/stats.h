#pragma once

#include <array>
#include <memory>

#include "base/clock.h"
#include "display/bitmap.h"
#include "display/container.h"
#include "display/text_field.h"

namespace qor {

// For developers: frame rate, duration of a frame and memory, as text and as a graph. Clicks change the frame
// rate, the key X shows and hides it.
class Stats2 : public Container {
public:
    Stats2();

private:
    void begin();
    void frame();
    void sample(int64_t now);
    void key(KeyEvent& event);
    void clicked(PointerEvent& event);
    void write();

    struct Button : Container {
        Button(uint32_t color, double y);
        FilledRectangle area;
    };

    Clock m_clock;
    Container m_panel;
    FilledRectangle m_ground;
    std::array<TextField, 4> m_lines;  // frame rate, frame time, memory, most memory
    std::shared_ptr<BitmapData> m_graph;
    Bitmap m_graphView;
    Button m_highest, m_initial, m_lowest;
    double m_defaultRate = 0;
    int m_frames = 0;  // since the last sample
    int64_t m_lastFrame = 0, m_lastSample = 0;
    double m_memory = 0, m_mostMemory = 0;  // mebibytes
};

}  // namespace qor
