#pragma once

#include "stage/gstage.h"
#include "stage/looks/shots.h"

namespace qor {

// The layers of a shot's parts: at the gun, at the target, and between them.
struct ShotLayers {
    StageLayer start, goal, between;
};

// A beam. It stands until its owner ends it, unless its parts play once and are gone.
class FreeShot {
public:
    FreeShot(Gstage& stage, const FreeShotSettings& settings, IntPoint start, IntPoint goal,
             ShotLayers layers);

    void _updatePosition(IntPoint start, IntPoint goal);
    void _remove();
    bool endsByItself() const { return m_endsByItself; }

private:
    IntPoint m_startShift, m_goalShift;
    double m_length = 0;  // of the unstretched beam
    bool m_endsByItself = true;
    WeakRef<Animation> m_start, m_main, m_end;
};

// A projectile on its way.
class FlyShot {
public:
    FlyShot(Gstage& stage, const FlyShotSettings& settings, IntPoint gun, IntPoint target, ShotLayers layers,
            int duration);
    ~FlyShot();
    FlyShot(const FlyShot&) = delete;

    // One tick on the way to where the target is now. False: it has hit.
    bool _update(IntPoint target);

private:
    IntPoint place() const;

    Gstage& m_stage;
    const FlyShotSettings& m_settings;
    const StageLayer m_goalLayer;
    const int m_duration;
    int m_passed = 0;
    IntPoint m_goalShift;
    std::vector<Point> m_way;  // the first and last point, and between them what bends the way
    IntPoint m_position;
    WeakRef<Animation> m_fly;
    uint32_t m_trail;
};

}  // namespace qor
