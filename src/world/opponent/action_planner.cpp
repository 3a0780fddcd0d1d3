/*
 * Plays one side's script. Each call of ActionPlanner::_execute() covers one tick: it creates the
 * actions that are due and hands each due wave to an ActionRunWave, which sends the units at their
 * own ticks. _offerOwners() must have picked the side before the first of these calls, which also
 * completes the lanes. Both classes walk sorted lists and remember only the index of the next
 * entry. Lane::_generateWaypoints() turns the points of a lane into targets in the world.
 */
#include "world/opponent/action_planner.h"

#include <algorithm>

#include "base/log.h"
#include "world/config/entity_factory.h"
#include "world/core/player.h"
#include "world/map/map_logic.h"
#include "world/opponent/mission_actions.h"
#include "world/opponent/tower_logic.h"

namespace qor {
namespace {

constexpr Logger logger("world.opponent");

constexpr int VERSION = 1;

void checkTick(int tick, int min, const std::string& what) {
    if (tick < min || tick > MAX_TICK)
        throw DataError(what + ": tick " + std::to_string(tick) + " isn't between " + std::to_string(min) +
                        " and " + std::to_string(MAX_TICK));
}

void checkWave(const Wave& wave, int firstTick) {
    const std::string name = "wave " + wave.name;
    checkTick(wave.start, firstTick, name);
    for (const WaveItem& item : wave.items) {
        checkTick(item.offset, 0, "a unit of " + name);
        if (item.lane < 0 || item.lane >= std::ssize(wave.lanes))
            throw DataError("a unit of " + name + " has no lane");
    }
    // All actions of a wave are created when it starts, so an absolute tick can't lie before that.
    for (const MissionAction& action : wave.actions)
        checkTick(action.tick, action.isRelative ? 0 : wave.start, name + ": " + action.make.name);
}

void run(const MissionAction& action, const ActionContext& context) {
    // If the template can't make its action, the result is null and the script goes on without it.
    if (auto made = action.make(context)) context.owner._getLogicalWorld()._addAction(std::move(made));
}

// Sends the units of a wave, each at its own tick.
class ActionRunWave : public IAction {
public:
    // Keeps references into the planner's script, so the waves must not move in memory while this
    // action is in use.
    ActionRunWave(int tick, Owner& owner, Wave& wave, Script& script)
        : IAction(tick), m_owner(owner), m_wave(wave), m_script(script) {}

    // Returns true while units remain, with m_tick moved to the next one. With start 100 and
    // offsets 0, 0 and 30, the run at 100 sends two units and sets m_tick to 130; the run at 130
    // sends the third and returns false.
    bool _execute() override {
        if (!m_started) runActions();
        m_started = true;
        while (m_wave.sent < m_wave.items.size() && nextTick() == m_tick) send(m_wave.items[m_wave.sent++]);
        if (m_wave.sent == m_wave.items.size()) return false;
        m_tick = nextTick();
        return true;
    }

private:
    int nextTick() const { return m_wave.start + m_wave.items[m_wave.sent].offset; }

    void runActions() {
        // In a wave that starts at 100, a relative tick of 60 gives 160. An absolute tick of 150
        // with a delay of 20 gives 170.
        for (const MissionAction& action : m_wave.actions)
            run(action,
                {m_owner, action.tick + (action.isRelative ? m_wave.start : action.startDelay), &m_script});
    }

    void send(const WaveItem& item) {
        BaseEntityFactory* factory = m_owner._getPlayer()._getEntityFactoryByFactoryName(item.factoryName);
        // The unit is already counted in `sent`, so a wrong name costs one unit and not the rest
        // of the wave.
        if (!factory || factory->isTowerFactory()) {
            logger.error("wave {0}: the side has no unit type '{1}'", m_wave.name, item.factoryName);
            return;
        }
        if (Entity* unit = sendUnit(m_owner, *factory, m_wave.lanes[item.lane], m_tick))
            item.reactions.addTo(unit->_getEntityActionKeepers(), &m_script);
    }

    Owner& m_owner;
    Wave& m_wave;
    Script& m_script;
    bool m_started = false;
};

}  // namespace

ActionPlanner::ActionPlanner(Script script) : IActionInitializer(FIRST_TICK), m_script(std::move(script)) {
    validateAndSort();
}

void ActionPlanner::serialize(Fields& fields) {
    fields.version(VERSION);
    auto script = std::make_shared<RecordOf<Script>>(m_script);
    fields(m_tick, m_playerName);
    fields.required(script);
    if (!fields.reading()) return;
    m_script = script->value;
    // Must follow the reading of m_tick, which is the lower limit for the ticks in the script.
    validateAndSort();
}

void ActionPlanner::validateAndSort() {
    checkTick(m_tick, 1, "the script");
    for (const MissionAction& action : m_script.actions) {
        checkTick(action.tick, m_tick, action.make.name);
    }
    for (const Wave& wave : m_script.waves) checkWave(wave, m_tick);
    // _execute() stops at the first entry that isn't due, so one that is out of order or too early
    // would hold up those behind it. Stable sorting keeps the script's order within a tick.
    std::ranges::stable_sort(m_script.actions, {}, &MissionAction::tick);
    std::ranges::stable_sort(m_script.waves, {}, &Wave::start);
    for (Wave& wave : m_script.waves) std::ranges::stable_sort(wave.items, {}, &WaveItem::offset);
}

bool ActionPlanner::controls(const Owner& owner) const { return owner._getName() == m_playerName; }

void ActionPlanner::_offerOwners(const std::vector<Owner*>& owners) {
    // HumanPlanner reverses controls(), so it gets the first owner with a different name.
    const auto own = std::ranges::find_if(owners, [this](const Owner* owner) { return controls(*owner); });
    if (own == owners.end())
        throw ArgumentError("Predpokladane jmeno singleplayer hrace nebylo nalezeno mezi hraci.");
    m_owner = *own;
}

bool ActionPlanner::_execute() {
    if (!m_started) start();
    m_started = true;
    std::vector<Wave>& waves = m_script.waves;
    const std::vector<MissionAction>& actions = m_script.actions;
    for (; m_nextAction < actions.size() && actions[m_nextAction].tick == m_tick; ++m_nextAction)
        run(actions[m_nextAction], {*m_owner, m_tick + actions[m_nextAction].startDelay, &m_script});
    for (; m_nextWave < waves.size() && waves[m_nextWave].start == m_tick; ++m_nextWave)
        m_owner->_getLogicalWorld()._addAction(
            std::make_shared<ActionRunWave>(m_tick, *m_owner, waves[m_nextWave], m_script));
    // The planner counts ticks itself, so its times are right only if it runs once in each tick.
    ++m_tick;
    return true;
}

// Adds the finish to each lane, and the side's first portal to lanes without waypoints.
void ActionPlanner::start() {
    const MapDefinition& map = m_owner->_getLogicalWorld()._getMapLogic()._getMapDefinition();
    const PositionDefinition& side = map.positionOf(m_owner->_getPlayer()._getMapPosition());
    const FinishPlace& finish = *side.finishPlaces.front();
    // The lanes are extended in place, so a second run would add a second finish; m_started
    // prevents that.
    for (Wave& wave : m_script.waves)
        for (Lane& lane : wave.lanes) {
            if (lane.points.empty()) lane.points.push_back({side.portals.front()->firstGridTile});
            lane.points.push_back({finish.gridCoordinate, finish.finishAnimPoint, true, true, {}});
        }
    if (m_script.towers) m_script.towers->_start(*m_owner, m_tick, m_script);
}

std::vector<std::shared_ptr<IActionInitializer>> initializersOf(Mission mission) {
    // Only pointers are copied: the battle works on the same planners that the mission holds.
    return {mission.sides.begin(), mission.sides.end()};
}

Waypoints Lane::_generateWaypoints(const Owner& owner) const {
    const MapDefinition& map = owner._getLogicalWorld()._getMapLogic()._getMapDefinition();
    Waypoints waypoints;
    for (const LanePoint& point : points) {
        std::shared_ptr<IWaypointTarget> target;
        // A name takes precedence over the cell. It is looked up at the time of the call, so the
        // entity must exist by then.
        if (point.entityName.empty()) {
            if (!map.tileAt(point.cell)) {
                logger.error("lane {0} leaves the map", name);
                continue;
            }
            const IntPoint pixel =
                point.pixel ? *point.pixel : _gridToScreenCenter(point.cell, MapConfig::TILE_WIDTH);
            target = std::make_shared<WaypointTargetPoint>(pixel, point.cell);
        } else {
            const auto& named = owner._getLogicalWorld()._getEntityKeeper().named;
            const auto found = named.find(point.entityName);
            if (found == named.end()) {
                logger.error("lane {0}: there is no entity '{1}'", name, point.entityName);
                continue;
            }
            target = std::make_shared<WaypointTargetEntity>(*found->second);
        }
        waypoints.push_back(std::make_shared<WaypointBasic>(std::move(target), point.finishPlace));
        waypoints.back()->userVisible = point.visible;
    }
    return waypoints;
}

}  // namespace qor
