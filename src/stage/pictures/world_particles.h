#pragma once

#include <array>

#include "display/bitmap.h"
#include "display/container.h"
#include "stage/pictures/render_manager.h"

namespace qor {

// Dust that drifts from the middle of the battlefield to both sides.
class WorldParticleManger : public Container {
public:
    WorldParticleManger(RenderManager& pictures, int mapWidth);

    void _update();

private:
    struct WorldParticle {
        SheetBitmap picture;
        int direction;
        double speed;  // pixels each update
        double phase;  // of its sway
        int height;    // about which it sways
    };

    static void startAnew(WorldParticle& speck, double slowest, double range);

    const int m_mapWidth;
    std::array<WorldParticle, 60> m_particles;
};

}  // namespace qor
