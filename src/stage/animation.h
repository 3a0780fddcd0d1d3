#pragma once

#include <string_view>
#include <vector>

#include "base/release.h"
#include "stage/looks/animations.h"

namespace qor {

class Gstage;

// An effect on the battlefield, such as an explosion: pictures that move and rotate together. Gstage owns the
// animation and frees it once all its pictures are removed.
class Animation : public Releasable {
public:
    // The settings must outlive the animation. `color` is a player's colour, "1" to "5", or empty.
    Animation(Gstage& stage, const AnimationSettings& settings, StageLayer layer, IntPoint at, double angle,
              std::string_view color);
    ~Animation() override;
    void detach() override;

    void _setPosition(IntPoint at);
    void _setAngle(double bearing);
    void _setScale(double x, double y);  // affects only pictures whose `stretches` is true

    // Returns how many segments repeat until the animation's owner ends them.
    int _getTotalLoop() const { return static_cast<int>(m_settings.heldSegments.size()); }
    // `loop` is the index of a repeating segment. Stops repeating this segment and all before it. The current
    // segment still plays to its end.
    void _skipAllLoopsOnTimeLine(int loop);
    // Stops all repeating, so that the animation plays to its end. An animation without repeating segments is
    // removed immediately.
    void _finish();
    // Jumps to the frames after the last repeating segment. An animation without repeating segments is
    // removed immediately.
    void _breakOff();

    void _remove();
    bool _removedAnimation() const { return m_elements.empty(); }

private:
    struct Element;

    void addElement(const ComplexElement& settings, StageLayer layer, std::string_view color);
    void removeElement(const Element& element);

    Gstage& m_stage;
    const AnimationSettings& m_settings;
    IntPoint m_position;
    std::vector<Own<Element>> m_elements;
};

}  // namespace qor
