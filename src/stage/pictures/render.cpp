/*
 * Plays the frames of a prototype and draws the one that is due. Each _update first lets
 * followLoop apply the loop type, which wraps or clamps m_current and hands it to goTo; then it
 * runs a callback that is due, and at last steps m_current onward. Painting reads m_shown instead,
 * so m_current can already point at a coming frame. _ended is emitted in the middle of an update,
 * so its handlers can still change the frame or stop the animation.
 */
#include "stage/pictures/render.h"

#include <chrono>

#include "display/painter.h"
#include "stage/pictures/render_manager.h"

namespace qor {

Random& screenRandom() {
    static Random random(static_cast<uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
    return random;
}

// m_topLeft is computed from the member, because the parameter has been moved from by then. This
// needs m_prototype to be declared before m_topLeft.
Render::Render(std::shared_ptr<const RenderPrototype> prototype)
    : m_prototype(std::move(prototype)), m_topLeft{-m_prototype->origin.x, -m_prototype->origin.y} {}

Render::~Render() {
    if (m_updater) m_updater->_removeRenderFromUpdating(*this);
}

void Render::detach() {
    if (m_updater) m_updater->_removeRenderFromUpdating(*this);
    _ended.removeAll();
    m_callbackFrames.clear();
    DisplayObject::detach();
}

void Render::_setCallBackWhenRenderOnFrame(std::function<void()> callback, std::vector<int> frames) {
    m_callback = std::move(callback);
    m_callbackFrames = std::move(frames);
    m_nextCallback = 0;
}

void Render::_setRegistrationPoint(Point fraction) {
    m_topLeft = {-m_prototype->_sizeOfRender._x * fraction.x, -m_prototype->_sizeOfRender._y * fraction.y};
}

void Render::gotoAndStop(int frame) {
    goTo(frame);
    stop();
}

void Render::gotoAndPlay(int frame) {
    goTo(frame);
    play();
}

void Render::gotoAndPlayRandomFrame() { gotoAndPlay(screenRandom().between(1, totalFrames())); }

void Render::goTo(int frame) {
    // Example in a simple loop: after the tick that showed frame 4, m_current is 5. goTo(4) then
    // returns, and the next tick goes on with 5 instead of repeating 4.
    if (frame == m_current - m_playing) return;  // the picture already shows this frame
    m_current = m_shown = frame;
}

void Render::_update() {
    followLoop();
    if (m_nextCallback < m_callbackFrames.size() && m_callbackFrames[m_nextCallback] == m_current) {
        // The index moves on before the call, so that a callback which sets a new list keeps its
        // index of 0.
        m_nextCallback = (m_nextCallback + 1) % m_callbackFrames.size();
        const auto callback = m_callback;  // a copy, because the callback may replace m_callback
        callback();
    }
    m_current += m_playing;
}

void Render::followLoop() {
    switch (m_loop._getLoopType()) {
        case RenderLoopDefinition::ONCE:
            if (m_playing && m_current < totalFrames())
                goTo(m_current);
            else
                _ended();
            break;
        case RenderLoopDefinition::SIMPLE_LOOP:
            if (!m_playing) break;
            if (m_current > totalFrames()) {
                // m_shown is set here too, because a handler of _ended may call stop(), and
                // goTo(m_current) then returns early.
                m_current = m_shown = 1;
                _ended();
            }
            goTo(m_current);
            break;
        default:
            followSegments();
    }
}

void Render::followSegments() {
    if (m_current > m_loop._getEndLoop() && m_loop._nextLoopDefinition()) m_current = m_loop._getStartLoop();
    if (m_loop._getLoopType() == RenderLoopDefinition::ADVANCED_LOOP) {
        if (m_current >= totalFrames()) {
            m_loop._resetLoobs();
            m_current = 1;
            _ended();
        }
        goTo(m_current);
        m_current += m_playing;
    } else {
        // Once no segment is left, a playing animation steps past the end after every tick: with
        // 20 frames, m_current goes to 21, is put back to 20, and _ended is emitted again.
        if (m_current > totalFrames()) {
            m_current = totalFrames();
            _ended();
        }
        goTo(m_current);
    }
}

Rectangle Render::localBounds() const {
    return {m_topLeft.x, m_topLeft.y, static_cast<double>(m_prototype->_sizeOfRender._x),
            static_cast<double>(m_prototype->_sizeOfRender._y)};
}

void Render::paint(Painter& painter, const RenderState& state) const {
    const RenderPrototype::Frame& frame = m_prototype->frame(m_shown);
    if (frame.sheetArea.empty()) return;
    // The sheet holds frames without their transparent margins; the offset puts the trimmed part
    // back where it was in the full frame.
    painter.drawPicture(*m_prototype->sheet, frame.sheetArea, state,
                        Matrix::translation(m_topLeft.x + frame.offset._x, m_topLeft.y + frame.offset._y),
                        smooth);
}

}  // namespace qor
