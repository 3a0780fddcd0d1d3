#include "stage/pictures/world_particles.h"

namespace qor {
namespace {

constexpr int HEIGHT = 560;
constexpr double SWAY = 60;

// By size, the small ones more often.
std::string_view anySpeck() {
    static constexpr std::string_view SPECKS[][5] = {
        {"lev_1px01", "lev_1px02", "lev_1px03"},
        {"lev_2px02", "lev_2px03"},
        {"lev_3px01", "lev_3px02", "lev_3px04", "lev_3px05", "lev_3px06"},
        {"lev_4px01", "lev_4px02", "lev_4px04", "lev_4px05", "lev_4px06"},
    };
    static constexpr int COUNTS[] = {3, 2, 5, 5};
    const int chance = screenDice().between(0, 99);
    const int size = chance < 40 ? 0 : chance < 70 ? 1 : chance < 90 ? 2 : 3;
    return SPECKS[size][screenDice().between(0, COUNTS[size] - 1)];
}

}  // namespace

WorldParticleManger::WorldParticleManger(RenderManager& pictures, int mapWidth) : m_mapWidth(mapWidth) {
    for (size_t i = 0; i < m_particles.size(); ++i) {
        WorldParticle& speck = m_particles[i];
        speck.direction = i < m_particles.size() / 2 ? -1 : 1;
        startAnew(speck, 3, 5);
        speck.picture.x = m_mapWidth / 2.0 * (1 + speck.direction * screenDice().real());
        const auto prototype = pictures._getRenderPrototype(anySpeck());
        speck.picture.sheet = prototype->sheet;
        speck.picture.sourceRect = prototype->frame(1).part;
        add(speck.picture);
    }
}

void WorldParticleManger::startAnew(WorldParticle& speck, double slowest, double range) {
    speck.height = screenDice().between(0, HEIGHT - 1);
    speck.phase = screenDice().real() * 2 * PI;
    speck.speed = slowest + screenDice().real() * range;
}

void WorldParticleManger::_update() {
    for (WorldParticle& speck : m_particles) {
        speck.picture.x += speck.speed * speck.direction;
        speck.picture.y = sine(speck.phase) * SWAY + speck.height;
        speck.phase += 0.05;
        if (speck.picture.x < 0 || speck.picture.x > m_mapWidth) {
            speck.picture.x = m_mapWidth / 2;
            startAnew(speck, 2, 3);
        }
    }
}

}  // namespace qor
