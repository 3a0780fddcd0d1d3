#pragma once

#include <cstddef>
#include <vector>

namespace qor {

// Defines which frames a Render plays, and how often. Some animations repeat a segment until their owner ends
// it, for example a beam while its weapon fires.
class RenderLoopDefinition {
public:
    enum Type {
        ONCE,                     // plays all frames except the last, then ends
        SIMPLE_LOOP,              // plays all frames again and again
        ADVANCED_LOOP_NO_REPEAT,  // plays the segments, then the frames after them; stays at the last frame
        ADVANCED_LOOP,            // plays the segments again and again, but skips every second frame
    };
    // A range of frames that can be repeated.
    struct RenderLoop {
        int first, last;     // frames
        int repeats = 0;     // 0: the segment plays once
        int left = repeats;  // remaining repeats
    };

    RenderLoopDefinition(Type type = ONCE, std::vector<RenderLoop> segments = {});

    Type _getLoopType() const { return m_type; }
    int _getStartLoop() const { return m_segments[m_shown].first; }
    int _getEndLoop() const { return m_segments[m_shown].last; }

    // Call this after the last frame of a segment. Repeats the segment, or selects the next one. Returns
    // false after the last segment.
    bool _nextLoopDefinition();
    void _resetLoobs();
    // Stops repeating the segments from index `from` to `to`. The current segment still plays to its end.
    void _removeLoopFromToIndex(int from, int to);
    void _startSegment(size_t segment) { m_actual = m_shown = segment; }

private:
    Type m_type;
    std::vector<RenderLoop> m_segments;
    size_t m_actual = 0;  // index of the current segment; m_segments.size() if all have ended
    size_t m_shown = 0;   // index of the current segment; the last one if all have ended
};

}  // namespace qor
