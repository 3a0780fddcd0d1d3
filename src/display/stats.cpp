/*
 * Measures frame rate, frame time and memory, and shows them as text and as a scrolling graph
 * beside three buttons for the frame rate. onFrame() counts frames and, about once per second, has
 * addSample() extend the graph and refresh the texts. The listeners are connected when the panel
 * reaches the stage, since the keys, frames and frame rate belong to the stage.
 */
#include "display/stats.h"

#include <fmt/format.h>

#include <cmath>

#include "base/memory.h"
#include "display/stage.h"

namespace qor {
namespace {

constexpr int WIDTH = 70, HEIGHT = 50, BUTTON = 25;
constexpr double MIN_FRAME_RATE = 2, MAX_FRAME_RATE = 200;
constexpr uint32_t BACKGROUND = 0xFF000033;
// Each line of text has the colour of its curve in the graph.
constexpr uint32_t COLORS[] = {0xFFFF00, 0x00FF00, 0x00FFFF, 0xFF0070};

TextField line(int i) { return TextField(PLAIN_FONT, 9, COLORS[i]); }

}  // namespace

Stats2::Button::Button(uint32_t color, double top) : area(BUTTON, BUTTON, color) {
    y = top;
    add(area);
}

Stats2::Stats2()
    : m_background(WIDTH, HEIGHT, BACKGROUND),
      m_lines{line(0), line(1), line(2), line(3)},
      m_graph(std::make_shared<BitmapData>(WIDTH, HEIGHT, BACKGROUND)),
      m_graphView(m_graph),
      m_maxRateButton(0xFF009900, 0),
      m_defaultRateButton(0xFFFFCC00, BUTTON),
      m_minRateButton(0xFFFF0000, 2 * BUTTON) {
    for (Button* button : {&m_maxRateButton, &m_defaultRateButton, &m_minRateButton}) add(*button);
    add(m_panel);
    // Leaves room for the column of buttons on the left.
    m_panel.x = BUTTON;
    m_panel.add(m_background);
    for (size_t i = 0; i < m_lines.size(); ++i) {
        m_panel.add(m_lines[i]);
        m_lines[i].y = static_cast<double>(i) * 11;
    }
    m_panel.add(m_graphView);
    m_graphView.y = HEIGHT;
    addedToStage.add(*this, &Stats2::onAddedToStage);
}

void Stats2::onAddedToStage() {
    // The middle button returns to this value, so the stage needs its intended frame rate before
    // the panel is added.
    m_defaultFrameRate = stage()->frameRate;
    stage()->keyDown.add(*this, &Stats2::onKey);
    stage()->enterFrame.add(*this, &Stats2::onFrame);
    click.add(*this, &Stats2::onClick);
    updateTexts();
}

void Stats2::onFrame() {
    // Without a stage, addSample() couldn't read the frame rate.
    if (!stage()) return;
    const int64_t now = m_clock.now();
    // The sample comes before the two updates below: it needs the previous frame's time in
    // m_lastFrame, and it resets m_frames, so the current frame counts towards the next sample.
    if (now - 1000 > m_lastSample) addSample(now);
    ++m_frames;
    m_lines[1].setText(fmt::format("MS: {}", now - m_lastFrame));
    m_lastFrame = now;
}

void Stats2::addSample(int64_t now) {
    m_lastSample = now;
    m_memory = std::round(privateMemory() * 1000) / 1000;
    m_peakMemory = std::max(m_peakMemory, m_memory);
    const auto height = [](double memory) {
        // The fourth root flattens the curve, so that 16 times the memory only doubles the root.
        // For 100 MiB it is about 26.6, which gives a height of 24 pixels; the limit is 50 - 2 =
        // 48.
        return static_cast<int>(std::min<double>(HEIGHT, std::sqrt(std::sqrt(memory * 5000))) - 2);
    };
    // 15 frames at a frame rate of 30 give 15 / 30 * 50 = 25 pixels. The frame time is drawn at
    // half a pixel per millisecond, so 40 ms give 20.
    const int tops[] = {static_cast<int>(std::min<double>(HEIGHT, m_frames / stage()->frameRate * HEIGHT)),
                        static_cast<int>((now - m_lastFrame) >> 1), height(m_memory), height(m_peakMemory)};
    // Older samples move one pixel to the right, and the cleared column 0 takes the newest.
    m_graph->copy(*m_graph, m_graph->area(), {1, 0});
    m_graph->fill({0, 0, 1, HEIGHT}, BACKGROUND);
    // Rows are counted from the top, so a height of 24 is drawn in row 50 - 24 = 26. COLORS has no
    // alpha, which is added here. Where curves meet, the later one covers the earlier.
    for (int i = 0; i < 4; ++i) m_graph->setPixel(0, HEIGHT - tops[i], 0xFF000000 | COLORS[i]);
    updateTexts();
    // Reset only after updateTexts(), which shows the count.
    m_frames = 0;
}

void Stats2::updateTexts() {
    m_lines[0].setText(fmt::format("FPS: {} / {}", m_frames, stage()->frameRate));
    m_lines[2].setText(fmt::format("MEM: {}", m_memory));
    m_lines[3].setText(fmt::format("MAX: {}", m_peakMemory));
}

void Stats2::onKey(KeyEvent& event) {
    if (event.code == 'X') visible = !visible;
}

void Stats2::onClick(PointerEvent& event) {
    double& rate = stage()->frameRate;
    if (&event.target == &m_maxRateButton) rate = MAX_FRAME_RATE;
    if (&event.target == &m_defaultRateButton) rate = m_defaultFrameRate;
    if (&event.target == &m_minRateButton) rate = MIN_FRAME_RATE;
    // y grows downwards, so a click in the upper half adds 1 and one in the lower half subtracts
    // 1.
    rate += stageToLocal(event.stagePosition).y > localBounds().height / 2 ? -1 : 1;
    updateTexts();
}

}  // namespace qor
