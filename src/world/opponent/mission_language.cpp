#include "world/opponent/mission_language.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <string_view>

#include "base/config.h"
#include "base/errors.h"
#include "world/opponent/mission_actions.h"

namespace qor {
namespace {

constexpr int BUILD_DELAY = 5;  // ticks from the start of a wave until its towers are built

// Names that mission scripts use for the factories of units and towers.
const std::map<std::string, std::string, std::less<>> FACTORIES = {
    {"Zabak", "UnitFactoryLightLevel1"},
    {"Buggy", "UnitFactoryLightBuggy"},
    {"Tank", "Tank"},
    {"Fractor", "UnitFactoryHeavyLevel1"},
    {"Kamikadze", "UnitFactoryAirLevel1"},
    {"Raptor", "UnitFactoryAirLevel2"},
    {"Laser", "TowerFactoryNoMetalLevel1Continual"},
    {"AntiAir", "TowerFactoryMetalLevel1Air"},
    {"Rocket", "TowerFactoryMetalLevel1"},
    {"Parez", "TowerFactoryParez"},
    {"ParezSlow", "TowerFactoryParezSlow"},
};

// Reads a text from left to right. Throws ArgumentError if the text doesn't continue with the requested item.
class Parser {
public:
    Parser(std::string_view text, Difficulty difficulty) : m_text(text), m_difficulty(difficulty) {
        skipSpaces();
    }

    bool isAtEnd() const { return m_text.empty(); }
    bool isAtNumber() const { return !isAtEnd() && std::isdigit(static_cast<unsigned char>(m_text.front())); }
    // If `character` comes next in the text, skips it and returns true.
    bool take(char character) {
        if (isAtEnd() || m_text.front() != character) return false;
        m_text.remove_prefix(1);
        skipSpaces();
        return true;
    }
    void expect(char character) {
        if (!take(character)) fail(std::string("'") + character + "' is missing");
    }

    int number() {
        const int normal = plainNumber();
        if (!take('/')) return normal;
        const int easy = plainNumber();
        return m_difficulty == EASY ? easy : normal;
    }
    GridPoint cell() {
        const int x = plainNumber();
        expect(',');
        return {x, plainNumber()};
    }
    std::string word() {
        size_t length = 0;
        while (length < m_text.size() && std::isalnum(static_cast<unsigned char>(m_text[length]))) ++length;
        if (length == 0) fail("a word is missing");
        const std::string word(m_text.substr(0, length));
        m_text.remove_prefix(length);
        skipSpaces();
        return word;
    }
    std::string factory() { return factory(word()); }
    std::string factory(const std::string& alias, std::string knownNames = {}) const {
        if (alias.find("Factory") != std::string::npos) return alias;
        const auto found = FACTORIES.find(alias);
        if (found != FACTORIES.end()) return found->second;
        for (const auto& [name, factory] : FACTORIES) knownNames += " " + name;
        fail("unknown name '" + alias + "'; use the name of a factory or one of" + knownNames);
    }
    std::string takeRest() { return std::string(std::exchange(m_text, {})); }

    [[noreturn]] void fail(const std::string& reason) const {
        throw ArgumentError(reason + " (remaining text: '" + std::string(m_text) + "')");
    }

private:
    int plainNumber() {
        if (!isAtNumber()) fail("a number is missing");
        int value = 0;
        for (; isAtNumber(); m_text.remove_prefix(1)) value = value * 10 + (m_text.front() - '0');
        skipSpaces();
        return value;
    }
    void skipSpaces() {
        while (!m_text.empty() && m_text.front() == ' ') m_text.remove_prefix(1);
    }

    std::string_view m_text;
    Difficulty m_difficulty;
};

std::vector<Lane> readLanes(Parser parser) {
    std::vector<Lane> lanes;
    while (!parser.isAtEnd()) {
        Lane lane;
        lane.name = parser.isAtNumber() ? "way" + std::to_string(lanes.size() + 1) : parser.word();
        parser.take(':');
        do lane.points.push_back({parser.cell(), {}, false, false, {}});
        while (parser.isAtNumber());
        lanes.push_back(std::move(lane));
        if (!parser.isAtEnd()) parser.expect(';');
    }
    return lanes;
}

// Reads units in the form "TYPE COUNT (DELAY, INTERVAL) LANE".
std::vector<WaveItem> readUnits(Parser parser, size_t lanes) {
    std::vector<WaveItem> items;
    while (!parser.isAtEnd()) {
        const std::string factory = parser.factory();
        const int count = parser.number();
        parser.expect('(');
        const int begin = parser.number();
        parser.expect(',');
        const int distance = parser.number();
        parser.expect(')');
        do {
            const int lane = parser.number();
            if (lane >= static_cast<int>(lanes)) parser.fail("there is no lane with this number");
            for (int i = 1; i <= count; ++i) items.push_back({factory, begin + distance * i, lane});
        } while (parser.isAtNumber());
        if (!parser.isAtEnd()) parser.expect(';');
    }
    return items;
}

// Throws ArgumentError if none of the lanes has this name.
std::string checkedLane(const std::string& name, const std::vector<Lane>& lanes, const Parser& parser) {
    if (std::none_of(lanes.begin(), lanes.end(), [&](const Lane& lane) { return lane.name == name; }))
        parser.fail("there is no lane '" + name + "'");
    return name;
}

// Reads the rest of a "search" action. With "3 way1 way2" or "3 all", units on these lanes also go to the
// three enemy towers nearest to the lane's start. "anyTile" includes towers on tiles that block ground units.
// "by type distance" prefers Parez towers to near ones.
void readSearch(Parser& parser, const std::string& wave, const std::vector<Lane>& lanes, int tick,
                std::vector<MissionAction>& actions) {
    const int towers = parser.number();
    int order = BY_DISTANCE;
    bool anyTile = false;
    std::vector<std::string> searched;
    while (!parser.isAtEnd() && !parser.take(';')) {
        const std::string word = parser.word();
        if (word == "all")
            for (const Lane& lane : lanes) searched.push_back(lane.name);
        else if (word == "anyTile")
            anyTile = true;
        else if (word == "by") {
            if (parser.word() != "type" || parser.word() != "distance")
                parser.fail("only 'by type distance' is possible here");
            order = BY_TYPE_AND_DISTANCE;
        } else
            searched.push_back(checkedLane(word, lanes, parser));
    }
    if (searched.empty()) parser.fail("the lanes to search are missing");
    for (const std::string& lane : searched)
        actions.push_back({tick, bindAction(searchEnemyTower, "TowerFactoryParez", towers, order, false, lane,
                                            wave, !anyTile, false)});
}

std::vector<MissionAction> readActions(Parser parser, int tickOfRow, const std::string& wave = {},
                                       const std::vector<Lane>& lanes = {}) {
    std::vector<MissionAction> actions;
    while (!parser.isAtEnd()) {
        const bool hasTick = parser.take('@');
        const int tick = GameConfig::battleTicks(hasTick ? parser.number() : tickOfRow);
        const std::string word = parser.word();
        const auto add = [&](auto function, const auto&... arguments) {
            actions.push_back({tick, bindAction(function, arguments...)});
        };

        if (word == "search") {
            readSearch(parser, wave, lanes, tick, actions);
            continue;
        }
        if (word == "say") {  // the rest of the text is the message
            actions.push_back({tick, showMessage(parser.takeRest())});
        } else if (word == "random") {  // "random way2: way2 way7": chooses one lane for all units of way2
            const std::string lane = checkedLane(parser.word(), lanes, parser);
            parser.expect(':');
            std::vector<std::string> candidates;
            do candidates.push_back(checkedLane(parser.word(), lanes, parser));
            while (!parser.isAtEnd() && !parser.take(';'));
            add(chooseRandomLane, lane, wave, candidates);
            continue;
        } else if (word == "build") {  // "build Laser 50,9 51,9": builds a tower on each cell
            const std::string factory = parser.factory();
            const int delayed = hasTick || lanes.empty() ? tick : GameConfig::battleTicks(BUILD_DELAY);
            do actions.push_back({delayed, bindAction(buildTower, factory, parser.cell(), {}, {})});
            while (parser.isAtNumber());
        } else if (word == "end") {  // "end 350": from this tick on, the side loses when it has no units
            actions.push_back({GameConfig::battleTicks(parser.number()), bindAction(loseWithoutUnits)});
        } else if (word == "health") {  // "health Zabak 25": sets the hit points of new units
            const std::string factory = parser.factory();
            add(changeHealth, factory, parser.number());
        } else {  // "Zabak 90": armour makes new Zabaks as strong as if they had 90 hit points
            const std::string factory = parser.factory(word, " build end health random say search");
            add(changeStrength, factory, parser.number());
        }
        if (!parser.isAtEnd()) parser.expect(';');
    }
    return actions;
}

}  // namespace

std::vector<Wave> makeWaves(const std::vector<WaveRow>& rows, Difficulty difficulty) {
    std::vector<Wave> waves;
    for (const WaveRow& row : rows) {
        try {
            Wave wave;
            wave.name = row.name;
            wave.start = GameConfig::battleTicks(row.start);
            wave.lanes = readLanes({row.lanes, difficulty});
            wave.items = readUnits({row.units, difficulty}, wave.lanes.size());
            wave.actions = readActions({row.actions, difficulty}, 0, row.name, wave.lanes);
            wave.actions.push_back({0, showMessage("Wave " + row.name + " started!")});
            waves.push_back(std::move(wave));
        } catch (const Error& error) {
            throw ArgumentError("wave " + row.name + ": " + error.what());
        }
    }
    return waves;
}

std::vector<MissionAction> makeActions(const std::vector<ActionRow>& rows, Difficulty difficulty) {
    std::vector<MissionAction> actions;
    for (const ActionRow& row : rows) {
        try {
            for (MissionAction& action : readActions({row.actions, difficulty}, row.tick))
                actions.push_back(std::move(action));
        } catch (const Error& error) {
            throw ArgumentError("tick " + std::to_string(row.tick) + ": " + error.what());
        }
    }
    return actions;
}

}  // namespace qor
