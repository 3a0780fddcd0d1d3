#include "stage/pictures/render.h"

#include <chrono>

#include "display/painter.h"
#include "stage/pictures/render_manager.h"

namespace qor {

Random& screenDice() {
    static Random dice(static_cast<uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
    return dice;
}

Render::Render(std::shared_ptr<const RenderPrototype> prototype)
    : m_prototype(std::move(prototype)), m_corner{-m_prototype->origin.x, -m_prototype->origin.y} {}

Render::~Render() {
    if (m_updating) m_updating->_removeRenderFromUpdating(*this);
}

void Render::detach() {
    if (m_updating) m_updating->_removeRenderFromUpdating(*this);
    _ended.removeAll();
    m_frames.clear();
    DisplayObject::detach();
}

void Render::_setCallBackWhenRenderOnFrame(std::function<void()> call, std::vector<int> frames) {
    m_frameReached = std::move(call);
    m_frames = std::move(frames);
    m_nextFrame = 0;
}

void Render::_setRegistrationPoint(Point part) {
    m_corner = {-m_prototype->_sizeOfRender._x * part.x, -m_prototype->_sizeOfRender._y * part.y};
}

void Render::gotoAndStop(int frame) {
    goTo(frame);
    stop();
}

void Render::gotoAndPlay(int frame) {
    goTo(frame);
    play();
}

void Render::gotoAndPlayRandomFrame() { gotoAndPlay(screenDice().between(1, totalFrames())); }

void Render::goTo(int frame) {
    if (frame == m_current - m_playing) return;  // it is on display: neither restarted nor repeated
    m_current = m_shown = frame;
}

void Render::_update() {
    followLoop();
    if (m_nextFrame < m_frames.size() && m_frames[m_nextFrame] == m_current) {
        m_nextFrame = (m_nextFrame + 1) % m_frames.size();
        const auto call = m_frameReached;  // it may set another
        call();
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
        if (m_current > totalFrames()) {
            m_current = totalFrames();
            _ended();
        }
        goTo(m_current);
    }
}

Rectangle Render::localBounds() const {
    return {m_corner.x, m_corner.y, static_cast<double>(m_prototype->_sizeOfRender._x),
            static_cast<double>(m_prototype->_sizeOfRender._y)};
}

void Render::paint(Painter& painter, const RenderState& state) const {
    const RenderPrototype::Frame& frame = m_prototype->frame(m_shown);
    if (frame.part.empty()) return;
    painter.drawPicture(*m_prototype->sheet, frame.part, state,
                        Matrix::translation(m_corner.x + frame.corner._x, m_corner.y + frame.corner._y),
                        smooth);
}

}  // namespace qor
