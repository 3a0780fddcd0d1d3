#pragma once

#include <string_view>
#include <vector>

#include "base/release.h"
#include "stage/looks/animations.h"

namespace qor {

class Gstage;

// An effect on the battlefield, such as an explosion. It consists of pictures that move and rotate together.
// Gstage owns the animation and frees it once all its pictures are removed.
class Animation : public Releasable {
public:
    // The settings must outlive the animation. `color` is a player's colour, "1" to "5", or empty.
    Animation(Gstage& stage, const AnimationSettings& settings, StageLayer layer, IntPoint at, double angle,
              std::string_view color);
    ~Animation() override;
    void detach() override;

    void _setPosition(IntPoint at);
    void _setAngle(double bearing);
    void _setScale(double x, double y);  // only scales the pictures that have `stretches` set

    // The number of segments that repeat until the owner ends them.
    int _getTotalLoop() const { return static_cast<int>(m_settings.heldSegments.size()); }
    // Ends the repeating segments up to number `loop`, counted from 0. The current segment plays to its end.
    void _skipAllLoopsOnTimeLine(int loop);
    // Ends all repeating segments and lets the rest play. Removes an animation without such segments.
    void _finish();
    // Like _finish, but jumps to the frames after the last repeating segment immediately.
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
