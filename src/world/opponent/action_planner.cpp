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

constexpr int FIRST_TICK = 2;

void run(const MissionAction& action, const Occasion& occasion) {
    if (auto made = action.make(occasion)) occasion.owner._getLogicalWorld()._addAction(std::move(made));
}

// Sends the units of a wave that has started, each at its tick.
class ActionRunWave : public IAction {
public:
    ActionRunWave(int tick, Owner& owner, Wave& wave) : IAction(tick), m_owner(owner), m_wave(wave) {}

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
            run(action, {m_owner, m_wave.start + action.tick, &m_wave});
        run({0, showMessage("Wave " + m_wave.name + " started!")}, {m_owner, m_tick, &m_wave});
    }

    void send(const WaveItem& item) {
        BaseEntityFactory* factory = m_owner._getPlayer()._getEntityFactoryByFactoryName(item.factoryName);
        if (!factory || factory->isTowerFactory()) {
            logger.error("wave {0}: '{1}' makes no units here", m_wave.name, item.factoryName);
            return;
        }
        sendUnit(m_owner, *factory, m_wave.lanes[item.lane], m_tick);
    }

    Owner& m_owner;
    Wave& m_wave;
    bool m_first = true;
};

}  // namespace

ActionPlanner::ActionPlanner(Side side, Script script)
    : IActionInitializer(FIRST_TICK), m_side(side), m_script(std::move(script)) {
    std::stable_sort(m_script.actions.begin(), m_script.actions.end(),
                     [](const MissionAction& a, const MissionAction& b) { return a.tick < b.tick; });
    std::stable_sort(m_script.waves.begin(), m_script.waves.end(),
                     [](const Wave& a, const Wave& b) { return a.start < b.start; });
    for (Wave& wave : m_script.waves)
        std::stable_sort(wave.items.begin(), wave.items.end(),
                         [](const WaveItem& a, const WaveItem& b) { return a.offset < b.offset; });
}

void ActionPlanner::_offerOwners(const std::vector<Owner*>& owners) {
    const auto mine = std::find_if(owners.begin(), owners.end(), [this](const Owner* owner) {
        return (owner->_getName() == COMPUTER_NAME) == (m_side == COMPUTER);
    });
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
        run(actions[m_nextAction], {*m_owner, m_tick, nullptr});
    for (; m_nextWave < waves.size() && waves[m_nextWave].start == m_tick; ++m_nextWave)
        m_owner->_getLogicalWorld()._addAction(
            std::make_shared<ActionRunWave>(m_tick, *m_owner, waves[m_nextWave]));
    ++m_tick;
    return true;
}

// Every lane ends where the side's units finish.
void ActionPlanner::start() {
    const MapDefinition& map = m_owner->_getLogicalWorld()._getMapLogic()._getMapDefinition();
    const FinishPlace& finish = *map.positionOf(m_owner->_getPlayer()._getMapPosition()).finishPlaces.front();
    for (Wave& wave : m_script.waves)
        for (Lane& lane : wave.lanes)
            lane.points.push_back({finish.gridCoordinate, finish.finishAnimPoint, true, true, {}});
    if (m_script.towers) m_script.towers->_start(*m_owner, m_tick);
}

std::vector<std::shared_ptr<IActionInitializer>> initializersOf(Mission mission) {
    std::vector<std::shared_ptr<IActionInitializer>> initializers;
    initializers.push_back(
        std::make_shared<ActionPlanner>(ActionPlanner::COMPUTER, std::move(mission.computer)));
    if (mission.human)
        initializers.push_back(
            std::make_shared<ActionPlanner>(ActionPlanner::HUMAN, std::move(*mission.human)));
    return initializers;
}

Waypoints Lane::_generateWaypoints(const Owner& owner) const {
    Waypoints waypoints;
    for (const LanePoint& point : points) {
        std::shared_ptr<IWaypointTarget> target;
        if (point.entityName.empty()) {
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
