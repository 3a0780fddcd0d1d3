#pragma once

#include <string_view>
#include <vector>

#include "base/release.h"
#include "stage/looks/animations.h"

namespace qor {

class Gstage;

// An effect on the battlefield: its pictures at a place, turned together. The stage owns it and lets it go
// when all of its pictures are gone.
class Animation : public Releasable {
public:
    Animation(Gstage& stage, const AnimationSettings& settings, StageLayer layer, IntPoint at, double angle,
              std::string_view color);
    ~Animation() override;
    void detach() override;

    void _setPosition(IntPoint at);
    void _setAngle(double bearing);
    void _setScale(double x, double y);  // of pictures that stretch

    int _getTotalLoop() const { return static_cast<int>(m_settings.loopIndexs.size()); }
    // Lets the loops up to one of them run out.
    void _skipAllLoopsOnTimeLine(int loop);
    // Plays to the end where it has loops to leave, else it is gone at once.
    void _finish();
    // The same, but at once, wherever in its loops it is.
    void _breakOff();

    void _remove();
    bool _removedAnimation() const { return m_parts.empty(); }

private:
    struct Part;

    void place(const ComplexElement& look, StageLayer layer, std::string_view color);
    void partEnded(const Part& part);

    Gstage& m_stage;
    const AnimationSettings& m_settings;
    IntPoint m_position;
    std::vector<Own<Part>> m_parts;
};

}  // namespace qor
