/*
 * Counts how often each segment of an animation still repeats, and moves on to the next segment
 * when its count is used up.
 */
#include "stage/pictures/render_loop.h"

#include "base/errors.h"

namespace qor {

RenderLoopDefinition::RenderLoopDefinition(Type type, std::vector<RenderLoop> segments)
    : m_type(type), m_segments(std::move(segments)) {
    // Relies on the order of the enumerators: the types from ADVANCED_LOOP_NO_REPEAT onward need
    // segments.
    if (type >= ADVANCED_LOOP_NO_REPEAT && m_segments.empty())
        throw ArgumentError("a loop of this type needs segments");
}

bool RenderLoopDefinition::_nextLoopDefinition() {
    if (m_actual == m_segments.size()) return false;
    RenderLoop& segment = m_segments[m_actual];
    // With `left` at 2, two calls stay in this segment; the third restores the count and moves on.
    // The -1 set by _removeLoopFromToIndex makes the next call move on at once.
    if (--segment.left < 0) {
        segment.left = segment.repeats;
        ++m_actual;
    }
    if (m_actual == m_segments.size()) return false;
    m_shown = m_actual;
    return true;
}

void RenderLoopDefinition::_resetLoobs() {
    for (RenderLoop& segment : m_segments) segment.left = segment.repeats;
    m_actual = m_shown = 0;
}

void RenderLoopDefinition::_removeLoopFromToIndex(int from, int to) {
    for (int i = from; i <= to && i < static_cast<int>(m_segments.size()); ++i) m_segments[i].left = -1;
}

}  // namespace qor
