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

constexpr int BUILD_DELAY = 5;  // of the towers that a wave builds

// Short names of those that missions often use.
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

// Takes a text apart, word by word.
class Words {
public:
    Words(std::string_view text, Difficulty difficulty) : m_text(text), m_difficulty(difficulty) { skip(); }

    bool atEnd() const { return m_text.empty(); }
    bool atNumber() const { return !atEnd() && std::isdigit(static_cast<unsigned char>(m_text.front())); }
    // Takes the sign if it comes next.
    bool take(char sign) {
        if (atEnd() || m_text.front() != sign) return false;
        m_text.remove_prefix(1);
        skip();
        return true;
    }
    void expect(char sign) {
        if (!take(sign)) fail(std::string("'") + sign + "' is missing");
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
        skip();
        return word;
    }
    std::string factory() { return factory(word()); }
    std::string factory(const std::string& label, std::string known = {}) const {
        if (label.find("Factory") != std::string::npos) return label;
        const auto found = FACTORIES.find(label);
        if (found != FACTORIES.end()) return found->second;
        for (const auto& [name, factory] : FACTORIES) known += " " + name;
        fail("nothing is called '" + label + "', but factories by their own names and" + known);
    }
    std::string rest() { return std::string(std::exchange(m_text, {})); }

    [[noreturn]] void fail(const std::string& reason) const {
        throw ArgumentError(reason + " before '" + std::string(m_text) + "'");
    }

private:
    int plainNumber() {
        if (!atNumber()) fail("a number is missing");
        int value = 0;
        for (; atNumber(); m_text.remove_prefix(1)) value = value * 10 + (m_text.front() - '0');
        skip();
        return value;
    }
    void skip() {
        while (!m_text.empty() && m_text.front() == ' ') m_text.remove_prefix(1);
    }

    std::string_view m_text;
    Difficulty m_difficulty;
};

std::vector<Lane> readLanes(Words words) {
    std::vector<Lane> lanes;
    while (!words.atEnd()) {
        Lane lane;
        lane.name = words.atNumber() ? "way" + std::to_string(lanes.size() + 1) : words.word();
        words.take(':');
        do lane.points.push_back({words.cell(), {}, false, false, {}});
        while (words.atNumber());
        lanes.push_back(std::move(lane));
        if (!words.atEnd()) words.expect(';');
    }
    return lanes;
}

// The first unit comes one distance after the beginning.
std::vector<WaveItem> readUnits(Words words, size_t lanes) {
    std::vector<WaveItem> items;
    while (!words.atEnd()) {
        const std::string factory = words.factory();
        const int count = words.number();
        words.expect('(');
        const int begin = words.number();
        words.expect(',');
        const int distance = words.number();
        words.expect(')');
        do {
            const int lane = words.number();
            if (lane >= static_cast<int>(lanes)) words.fail("there is no such lane");
            for (int i = 1; i <= count; ++i) items.push_back({factory, begin + distance * i, lane});
        } while (words.atNumber());
        if (!words.atEnd()) words.expect(';');
    }
    return items;
}

// Outside waves there are none.
std::string knownLane(const std::string& name, const std::vector<Lane>& lanes, const Words& words) {
    if (std::none_of(lanes.begin(), lanes.end(), [&](const Lane& lane) { return lane.name == name; }))
        words.fail("there is no lane '" + name + "'");
    return name;
}

// "search 3 way1 way2", "search 3 all"; then what deviates: "anyTile", "by type distance".
void readSearch(Words& words, const std::string& wave, const std::vector<Lane>& lanes, int tick,
                std::vector<MissionAction>& actions) {
    const int towers = words.number();
    int order = BY_DISTANCE;
    bool anyTile = false;
    std::vector<std::string> searched;
    while (!words.atEnd() && !words.take(';')) {
        const std::string word = words.word();
        if (word == "all")
            for (const Lane& lane : lanes) searched.push_back(lane.name);
        else if (word == "anyTile")
            anyTile = true;
        else if (word == "by") {
            if (words.word() != "type" || words.word() != "distance")
                words.fail("towers are searched by distance, or 'by type distance'");
            order = BY_TYPE_AND_DISTANCE;
        } else
            searched.push_back(knownLane(word, lanes, words));
    }
    if (searched.empty()) words.fail("there is no lane to search");
    for (const std::string& lane : searched)
        actions.push_back({tick, does(searchEnemyTower, "TowerFactoryParez", towers, order, false, lane, wave,
                                      !anyTile, false)});
}

std::vector<MissionAction> readActions(Words words, int tickOfRow, const std::string& wave = {},
                                       const std::vector<Lane>& lanes = {}) {
    std::vector<MissionAction> actions;
    while (!words.atEnd()) {
        const bool hasTick = words.take('@');
        const int tick = GameConfig::battleTicks(hasTick ? words.number() : tickOfRow);
        const std::string word = words.word();
        const auto add = [&](auto function, const auto&... told) {
            actions.push_back({tick, does(function, told...)});
        };

        if (word == "search") {
            readSearch(words, wave, lanes, tick, actions);
            continue;
        }
        if (word == "say") {  // to the end of the text
            actions.push_back({tick, showMessage(words.rest())});
        } else if (word == "draw") {  // "draw way2: way2 way7"
            const std::string lane = knownLane(words.word(), lanes, words);
            words.expect(':');
            std::vector<std::string> candidates;
            do candidates.push_back(knownLane(words.word(), lanes, words));
            while (!words.atEnd() && !words.take(';'));
            add(drawLane, lane, wave, candidates);
            continue;
        } else if (word == "build") {  // "build Laser 50,9 51,9"
            const std::string factory = words.factory();
            const int delayed = hasTick || lanes.empty() ? tick : GameConfig::battleTicks(BUILD_DELAY);
            do actions.push_back({delayed, does(buildTower, factory, words.cell(), {}, {})});
            while (words.atNumber());
        } else if (word == "end") {  // "end 350": the side has lost when none of its units is left
            actions.push_back({GameConfig::battleTicks(words.number()), does(loseWithoutUnits)});
        } else if (word == "health") {  // "health Zabak 25"
            const std::string factory = words.factory();
            add(changeHealth, factory, words.number());
        } else {  // "Zabak 90": lasts as long as with so many hit points
            const std::string factory = words.factory(word, " build draw end health say search");
            add(changeStrength, factory, words.number());
        }
        if (!words.atEnd()) words.expect(';');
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
