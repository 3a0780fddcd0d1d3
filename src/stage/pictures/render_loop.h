#pragma once

#include <cstddef>
#include <vector>

namespace qor {

// Defines which frames a Render plays, and how often. A loop may consist of segments. Some animations repeat
// a segment until their owner ends it, for example a beam while its weapon fires.
class RenderLoopDefinition {
public:
    enum Type {
        ONCE,                     // plays all frames except the last, then ends
        SIMPLE_LOOP,              // plays all frames again and again
        ADVANCED_LOOP_NO_REPEAT,  // plays the segments and the remaining frames, then stays at the last frame
        ADVANCED_LOOP,            // plays the segments again and again, and skips every second frame
    };
    // A segment of the loop.
    struct RenderLoop {
        int first, last;     // frames
        int repeats = 0;     // 0: the segment plays once
        int left = repeats;  // remaining repeats; 0 or less: this is the last pass
    };

    RenderLoopDefinition(Type type = ONCE, std::vector<RenderLoop> segments = {});

    Type _getLoopType() const { return m_type; }
    int _getStartLoop() const { return m_segments[m_shown].first; }
    int _getEndLoop() const { return m_segments[m_shown].last; }

    // Call it after the last frame of a segment: repeats the segment or selects the next one. Returns false
    // if none is left.
    bool _nextLoopDefinition();
    void _resetLoobs();
    // Ends the repeats of the segments from index `from` to `to`. The current segment still plays to its end.
    void _removeLoopFromToIndex(int from, int to);
    void _startSegment(size_t segment) { m_actual = m_shown = segment; }

private:
    Type m_type;
    std::vector<RenderLoop> m_segments;
    size_t m_actual = 0;  // current segment; m_segments.size() after the last one
    size_t m_shown = 0;   // like m_actual, but stays at the last segment
};

}  // namespace qor
