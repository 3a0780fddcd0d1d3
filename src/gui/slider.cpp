#include "gui/slider.h"

#include "display/stage.h"

namespace qor {

SliderConroler::SliderConroler(Interactive& knob, Interactive& line, double position, int reportInterval)
    : m_knob(knob), m_line(line), m_reportInterval(reportInterval) {
    knob.handCursor = true;
    knob.press.add(*this, &SliderConroler::onKnob);
    line.press.add(*this, &SliderConroler::onLine);
    _setPosition(position);
}

void SliderConroler::_setPosition(double position) {
    if (position >= -1) m_knob.x = m_line.x + m_line.width() * position;
}

double SliderConroler::_getPosition() const { return (m_knob.x - m_line.x) / m_line.width(); }

void SliderConroler::onKnob(PointerEvent&) {
    Stage& stage = *m_knob.stage();
    stage.input.startDrag(m_knob, {m_line.x, m_knob.y, m_line.width(), 0});
    stage.enterFrame.add(*this, &SliderConroler::onFrame);
    stage.release.addOnce(*this, &SliderConroler::onRelease);
}

void SliderConroler::onLine(PointerEvent& event) {
    m_knob.x = m_knob.parent()->stageToLocal(event.stagePosition).x;
    report();
}

void SliderConroler::onFrame() {
    if (m_reportInterval > 0 && ++m_dragFrames % m_reportInterval == 0) report();
}

// Uses the event's stage, because the knob may have been removed from the stage.
void SliderConroler::onRelease(PointerEvent& event) {
    Stage& stage = *event.currentTarget->stage();
    stage.input.stopDrag();
    stage.enterFrame.remove(*this, &SliderConroler::onFrame);
    if (m_reportInterval > 0) m_lastReported = -1;  // report the final position even if it is unchanged
    report();
}

void SliderConroler::report() {
    const double position = _getPosition();
    if (position == m_lastReported) return;
    m_lastReported = position;
    if (moved) moved(position);
}

}  // namespace qor
