#pragma once

#include "stage/gstage.h"
#include "stage/looks/shots.h"

namespace qor {

// The layers of a shot's animations: at the muzzle, at the target, and between them.
struct ShotLayers {
    StageLayer start, goal, between;
};

// A beam between a gun and its target. Some beams end by themselves, the others last until `_remove`.
class FreeShot {
public:
    FreeShot(Gstage& stage, const FreeShotSettings& settings, IntPoint start, IntPoint goal,
             ShotLayers layers);

    void _updatePosition(IntPoint start, IntPoint goal);
    void _remove();
    bool endsByItself() const { return m_endsByItself; }

private:
    IntPoint m_startShift, m_goalShift;
    double m_length = 0;  // length of the unstretched picture, in pixels
    bool m_endsByItself = true;
    WeakRef<Animation> m_start, m_main, m_end;
};

// A projectile that flies to its target.
class FlyShot {
public:
    // `duration`: the flight time in ticks.
    FlyShot(Gstage& stage, const FlyShotSettings& settings, IntPoint gun, IntPoint target, ShotLayers layers,
            int duration);
    ~FlyShot();
    FlyShot(const FlyShot&) = delete;

    // Moves the projectile by one tick towards `target`. Returns false once it has hit.
    bool _update(IntPoint target);

private:
    IntPoint currentPosition() const;

    Gstage& m_stage;
    const FlyShotSettings& m_settings;
    const StageLayer m_goalLayer;
    const int m_duration;
    int m_elapsedTicks = 0;
    IntPoint m_goalShift;
    std::vector<Point> m_way;  // the flight path: control points of a Bezier curve
    IntPoint m_position;
    WeakRef<Animation> m_fly;
    uint32_t m_trailColor;  // ARGB; 0: no trail
};

}  // namespace qor
