/*
 * Moves a fixed set of particles sideways from the middle of the map while they swing up and down
 * on a sine curve. The constructor gives each one a picture and a direction, which it keeps, and
 * spreads them over the map so that it isn't empty at first. `_update` moves them and sends those
 * that have left the map back to the middle with a new height, phase and speed.
 */
#include "stage/pictures/world_particles.h"

namespace qor {
namespace {

constexpr int HEIGHT = 560;
constexpr double AMPLITUDE = 60;  // pixels; the particles move up and down by this distance

// Small particles are more frequent.
std::string_view randomPicture() {
    static constexpr std::string_view PICTURES[][5] = {
        {"lev_1px01", "lev_1px02", "lev_1px03"},
        {"lev_2px02", "lev_2px03"},
        {"lev_3px01", "lev_3px02", "lev_3px04", "lev_3px05", "lev_3px06"},
        {"lev_4px01", "lev_4px02", "lev_4px04", "lev_4px05", "lev_4px06"},
    };
    // Numbers of names in the rows above. They must match, because shorter rows are filled up with
    // empty names.
    static constexpr int COUNTS[] = {3, 2, 5, 5};
    const int chance = screenRandom().between(0, 99);
    // The rows are chosen with 40, 30, 20 and 10 percent; a chance of 75, for example, selects row
    // 2.
    const int size = chance < 40 ? 0 : chance < 70 ? 1 : chance < 90 ? 2 : 3;
    return PICTURES[size][screenRandom().between(0, COUNTS[size] - 1)];
}

}  // namespace

WorldParticleManger::WorldParticleManger(RenderManager& pictures, int mapWidth) : m_mapWidth(mapWidth) {
    for (size_t i = 0; i < m_particles.size(); ++i) {
        WorldParticle& particle = m_particles[i];
        particle.direction = i < m_particles.size() / 2 ? -1 : 1;
        restart(particle, 3, 5);
        // With a width of 1000, direction -1 and a random value of 0.5, x is 500 * (1 - 0.5) =
        // 250, in the left half.
        particle.picture.x = m_mapWidth / 2.0 * (1 + particle.direction * screenRandom().real());
        const auto prototype = pictures._getRenderPrototype(randomPicture());
        particle.picture.sheet = prototype->sheet;
        particle.picture.sourceRect = prototype->frame(1).sheetArea;
        add(particle.picture);
    }
}

void WorldParticleManger::restart(WorldParticle& particle, double minSpeed, double range) {
    particle.height = screenRandom().between(0, HEIGHT - 1);
    particle.phase = screenRandom().real() * 2 * PI;
    particle.speed = minSpeed + screenRandom().real() * range;
}

void WorldParticleManger::_update() {
    for (WorldParticle& particle : m_particles) {
        particle.picture.x += particle.speed * particle.direction;
        particle.picture.y = sine(particle.phase) * AMPLITUDE + particle.height;
        // In radians: a full swing takes about 126 updates.
        particle.phase += 0.05;
        if (particle.picture.x < 0 || particle.picture.x > m_mapWidth) {
            particle.picture.x = m_mapWidth / 2;
            restart(particle, 2, 3);
        }
    }
}

}  // namespace qor
