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

void check(int tick, int first, const std::string& what) {
    if (tick < first || tick > LAST_TICK)
        throw DataError(what + " comes at tick " + std::to_string(tick) + ", and not from " +
                        std::to_string(first) + " on");
}

void checkWave(const Wave& wave, int firstTick) {
    const std::string name = "wave " + wave.name;
    check(wave.start, firstTick, name);
    for (const WaveItem& item : wave.items) {
        check(item.offset, 0, name + ": a unit");
        if (item.lane < 0 || item.lane >= std::ssize(wave.lanes))
            throw DataError(name + ": a unit without a lane");
    }
    for (const MissionAction& action : wave.actions)
        check(action.tick, action.isRelative ? 0 : wave.start, name + ": " + action.make.name);
}

void run(const MissionAction& action, const Occasion& occasion) {
    if (auto made = action.make(occasion)) occasion.owner._getLogicalWorld()._addAction(std::move(made));
}

// Sends the units of a wave that has started, each at its tick.
class ActionRunWave : public IAction {
public:
    ActionRunWave(int tick, Owner& owner, Wave& wave, Script& script)
        : IAction(tick), m_owner(owner), m_wave(wave), m_script(script) {}

    bool _execute() override {
        if (m_first) announce();
        m_first = false;
        while (m_wave.sent < m_wave.items.size() && nextTick() == m_tick) send(m_wave.items[m_wave.sent++]);
        if (m_wave.sent == m_wave.items.size()) return false;
        m_tick = nextTick();
        return true;
    }

private:
    int nextTick() const { return m_wave.start + m_wave.items[m_wave.sent].offset; }

    void announce() {
        for (const MissionAction& action : m_wave.actions)
            run(action,
                {m_owner, action.tick + (action.isRelative ? m_wave.start : action.startDelay), &m_script});
    }

    void send(const WaveItem& item) {
        BaseEntityFactory* factory = m_owner._getPlayer()._getEntityFactoryByFactoryName(item.factoryName);
        if (!factory || factory->isTowerFactory()) {
            logger.error("wave {0}: '{1}' makes no units here", m_wave.name, item.factoryName);
            return;
        }
        if (Entity* unit = sendUnit(m_owner, *factory, m_wave.lanes[item.lane], m_tick))
            item.reactions.addTo(unit->_getEntityActionKeepers(), &m_script);
    }

    Owner& m_owner;
    Wave& m_wave;
    Script& m_script;
    bool m_first = true;
};

}  // namespace

ActionPlanner::ActionPlanner(Script script) : IActionInitializer(FIRST_TICK), m_script(std::move(script)) {
    prepare();
}

void ActionPlanner::own(Fields& fields) {
    fields.version(VERSION);
    auto script = std::make_shared<RecordOf<Script>>(m_script);
    fields(m_tick, m_playerName);
    fields.required(script);
    if (!fields.reading()) return;
    m_script = script->value;
    prepare();
}

void ActionPlanner::prepare() {
    check(m_tick, 1, "a script");
    for (const MissionAction& action : m_script.actions) {
        check(action.tick, m_tick, action.make.name);
    }
    for (const Wave& wave : m_script.waves) checkWave(wave, m_tick);
    std::ranges::stable_sort(m_script.actions, {}, &MissionAction::tick);
    std::ranges::stable_sort(m_script.waves, {}, &Wave::start);
    for (Wave& wave : m_script.waves) std::ranges::stable_sort(wave.items, {}, &WaveItem::offset);
}

bool ActionPlanner::plays(const Owner& owner) const { return owner._getName() == m_playerName; }

void ActionPlanner::_offerOwners(const std::vector<Owner*>& owners) {
    const auto mine = std::ranges::find_if(owners, [this](const Owner* owner) { return plays(*owner); });
    if (mine == owners.end())
        throw ArgumentError("Predpokladane jmeno singleplayer hrace nebylo nalezeno mezi hraci.");
    m_owner = *mine;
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
    ++m_tick;
    return true;
}

// Every lane ends where the side's units finish. One that begins nowhere begins at the side's first portal.
void ActionPlanner::start() {
    const MapDefinition& map = m_owner->_getLogicalWorld()._getMapLogic()._getMapDefinition();
    const PositionDefinition& side = map.positionOf(m_owner->_getPlayer()._getMapPosition());
    const FinishPlace& finish = *side.finishPlaces.front();
    for (Wave& wave : m_script.waves)
        for (Lane& lane : wave.lanes) {
            if (lane.points.empty()) lane.points.push_back({side.portals.front()->firstGridTile});
            lane.points.push_back({finish.gridCoordinate, finish.finishAnimPoint, true, true, {}});
        }
    if (m_script.towers) m_script.towers->_start(*m_owner, m_tick, m_script);
}

std::vector<std::shared_ptr<IActionInitializer>> initializersOf(Mission mission) {
    return {mission.sides.begin(), mission.sides.end()};
}

Waypoints Lane::_generateWaypoints(const Owner& owner) const {
    const MapDefinition& map = owner._getLogicalWorld()._getMapLogic()._getMapDefinition();
    Waypoints waypoints;
    for (const LanePoint& point : points) {
        std::shared_ptr<IWaypointTarget> target;
        if (point.entityName.empty()) {
            if (!map.tileAt(point.cell)) {
                logger.error("{0} leaves the map", name);
                continue;
            }
            const IntPoint pixel =
                point.pixel ? *point.pixel : _gridToScreenCenter(point.cell, MapConfig::TILE_WIDTH);
            target = std::make_shared<WaypointTargetPoint>(pixel, point.cell);
        } else {
            const auto& named = owner._getLogicalWorld()._getEntityKeeper().named;
            const auto found = named.find(point.entityName);
            if (found == named.end()) {
                logger.error("{0}: there is no '{1}' to follow", name, point.entityName);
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
