#pragma once

#include <array>

#include "display/bitmap.h"
#include "display/container.h"
#include "stage/pictures/render_manager.h"

namespace qor {

// Dust particles that drift from the middle of the battlefield to its left and right edges.
class WorldParticleManger : public Container {
public:
    WorldParticleManger(RenderManager& pictures, int mapWidth);

    void _update();

private:
    struct WorldParticle {
        SheetBitmap picture;
        int direction;  // -1: left, 1: right
        double speed;   // pixels per update
        double phase;   // phase of the up and down movement, in radians
        int height;     // middle of the up and down movement
    };

    // Sets a random height, and a random speed from `minSpeed` to `minSpeed` + `range`.
    static void restart(WorldParticle& particle, double minSpeed, double range);

    const int m_mapWidth;
    std::array<WorldParticle, 60> m_particles;
};

}  // namespace qor
