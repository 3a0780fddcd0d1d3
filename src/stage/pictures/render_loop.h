#pragma once

#include <cstddef>
#include <vector>

namespace qor {

// Which frames a Render plays, and how often: some effects hold a stretch of frames until their owner lets
// them run out.
class RenderLoopDefinition {
public:
    enum Type {
        ONCE,                     // all but the last frame, then the end
        SIMPLE_LOOP,              // all frames, again and again
        ADVANCED_LOOP_NO_REPEAT,  // the segments, the rest, and the last frame for good
        ADVANCED_LOOP,            // the segments again and again, two frames at a time
    };
    struct RenderLoop {
        int first, last;
        int repeats = 0;     // 0: played once
        int left = repeats;  // -1: not repeated any more
    };

    RenderLoopDefinition(Type type = ONCE, std::vector<RenderLoop> segments = {});

    Type _getLoopType() const { return m_type; }
    int _getStartLoop() const { return m_segments[m_shown].first; }
    int _getEndLoop() const { return m_segments[m_shown].last; }

    // After the last frame of a segment: true when playing goes on at _getStartLoop().
    bool _nextLoopDefinition();
    void _resetLoobs();
    // The present pass is the last one.
    void _removeLoopFromToIndex(int from, int to);
    void _startSegment(size_t segment) { m_actual = m_shown = segment; }

private:
    Type m_type;
    std::vector<RenderLoop> m_segments;
    size_t m_actual = 0;  // may be past the last one
    size_t m_shown = 0;
};

}  // namespace qor
