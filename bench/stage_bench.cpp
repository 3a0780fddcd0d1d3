/*
 * Measures a crowded battlefield, once with only its tick and once with the drawing too, so that
 * the difference shows the cost of the renderer. Battlefield creates its units, towers and beams
 * in the constructor. Its tick() moves them by one step and adds explosions, and draw() paints the
 * result. The positions follow from an index and m_tick, so the units take the same ways in each
 * run.
 */
#include <benchmark/benchmark.h>

#include "base/files.h"
#include "display/software_renderer.h"
#include "stage/gentity.h"
#include "stage/shots.h"
#include "world/map/map_definition.h"

using namespace qor;

namespace {

constexpr int WIDTH = 1280, HEIGHT = 752, FIELD = 560;
constexpr int UNITS = 300, TOWERS = 60, EFFECTS = 100;

// A battlefield with more units, towers and effects than a real battle has. All of them are visible, moving
// and firing, and many have health bars.
class Battlefield {
public:
    Battlefield() : m_stage(m_pictures, {WIDTH, FIELD}, Quality()), m_screen(m_view) {
        m_stage._setMap(*readMap(readFile(dataFolder() + "/maps/m_map_00_Roded.mapDef")));
        m_view.add(m_stage);
        constexpr std::string_view UNIT_LOOKS[] = {"GEntity_Light_Level1",  "GEntity_Light_Level3",
                                                   "GEntity_Medium_Level1", "GEntity_Heavy_Level1",
                                                   "GEntity_Air_Level1",    "GEntity_Air_Level2"};
        constexpr std::string_view TOWER_LOOKS[] = {
            "GEntity_tower_metal_level1", "GEntity_tower_nometal_level1", "GEntity_tower_antiAir_level1",
            "GEntity_tower_parez_slow"};
        for (int i = 0; i < UNITS; ++i) add(m_units, UNIT_LOOKS[i % 6], "1", unitAt(i));
        // The towers stand in twelve columns and five rows. Tower 13 is at (190, 165).
        for (int i = 0; i < TOWERS; ++i)
            add(m_towers, TOWER_LOOKS[i % 4], "3", {100 + i % 12 * 90, 60 + i / 12 * 105});
        // Makes 33 beams, each from tower i to unit i. The towers must exist already, and there
        // must be at least as many of them as beams.
        for (int i = 0; i < EFFECTS / 3; ++i)
            m_beams.emplace_back(m_stage, *_getFreeShotSettings("laserPernament"),
                                 m_towers[i]->_getGunPostion(), unitAt(i),
                                 ShotLayers{EFFECT_EARTH, EFFECT_EARTH, EFFECT_EARTH});
    }

    void tick() {
        ++m_tick;
        for (int i = 0; i < UNITS; ++i) {
            m_units[i]->_setPosition(unitAt(i));
            m_units[i]->_setAngle((i * 10 + m_tick) % 360);
            m_units[i]->_setGunAngle(m_tick * 3 % 360);
            m_units[i]->_update();
        }
        for (int i = 0; i < TOWERS; ++i) {
            m_towers[i]->_setGunAngleByPoint(unitAt(i), 3);
            m_towers[i]->_update();
        }
        // The ends of the beams are set after the units and towers have moved, so that they follow
        // the new positions.
        for (size_t i = 0; i < m_beams.size(); ++i)
            m_beams[i]._updatePosition(m_towers[i]->_getGunPostion(), unitAt(static_cast<int>(i)));
        // An explosion lasts about 17 ticks, so about 68 of them are always visible.
        for (int i = 0; i < 4; ++i)
            m_stage._addAmimation("EFFECT_EXPLOSTION_3", EFFECT_EARTH, unitAt(m_tick * 7 + i * 61));
        m_stage._update();
        deleteReleased();
    }
    void draw() { m_screen.draw(); }

private:
    void add(std::vector<std::unique_ptr<GEntity>>& to, std::string_view look, std::string_view color,
             IntPoint at) {
        to.push_back(std::make_unique<GEntity>(m_stage, look, color, at, IUserData{}));
        // The size already counts the new entity. Every second one gets a health bar, and every
        // tenth is also frozen, which makes 30 units and 6 towers.
        if (to.size() % 2 == 0) to.back()->_setHealthBar(20);
        if (to.size() % 10 == 0) to.back()->_setGraphicsFreeze(true);
    }
    IntPoint unitAt(int i) const {
        // With m_tick 5, unit 2 is at (272, 167). The remainders keep x inside the stage and y
        // from 20 to 539.
        return {(i * 131 + m_tick * 2) % WIDTH, 20 + (i * 71 + m_tick) % (FIELD - 40)};
    }

    struct Pictures : RenderManager {
        Pictures() { _load(); }
    };

    // The order of the members matters: m_stage takes the pictures and m_screen the view, so both
    // must be declared after them. The entities and beams are built on m_stage and come last, so
    // that they are destroyed before it.
    int m_tick = 0;
    Stage m_view{WIDTH, HEIGHT};
    Pictures m_pictures;
    Gstage m_stage;
    SoftwareRenderer m_screen;
    std::vector<std::unique_ptr<GEntity>> m_units, m_towers;
    std::vector<FreeShot> m_beams;
};

void animations_busy(benchmark::State& state) {
    Battlefield field;
    for (auto _ : state) field.tick();
}
BENCHMARK(animations_busy)->Unit(benchmark::kMillisecond);

void frame_busy(benchmark::State& state) {
    Battlefield field;
    for (auto _ : state) {
        field.tick();
        field.draw();
    }
}
BENCHMARK(frame_busy)->Unit(benchmark::kMillisecond);

}  // namespace
