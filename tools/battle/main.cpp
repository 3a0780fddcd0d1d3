/*
 * Plays one battle from the command line at full speed and prints its course, or prints a table of
 * towers or a list of levels. play() turns the words into Arguments, sets up the battle with
 * orders from a file or with scripted players, and then loops: one tick, the file's orders for it,
 * the scripted players' orders, the printed state. A summary with the world's hash ends the
 * output. Recorded orders have the format that --orders reads, so a recording can serve as an
 * orders file.
 */
#include <fmt/format.h>

#include <chrono>
#include <cstdio>
#include <fstream>
#include <optional>
#include <sstream>

#include "campaign/levels.h"
#include "tools/battle/headless_battle.h"
#include "tools/battle/orders.h"
#include "tools/battle/tower_comparison.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: battle LEVEL DIFFICULTY\n"
    "              [--orders FILE | --player "
    "newcomer|attentive|steady|thrifty|builder|byhand|master|rusher]\n"
    "              [--idle-from TICK] [--towers FACTORY,FACTORY] [--units FACTORY] [--seed N]\n"
    "              [--record FILE,FILE] [--until TICK] [--hash-every N] [--fps 24|30] [--quiet]\n"
    "       battle MAP_ID duel ...   a battle between two scripted players of the same type;\n"
    "                                --against PLAYER chooses another type for the right side\n"
    "       battle towers            compares the damage of all towers for their price\n"
    "       battle levels            lists all levels and difficulties\n";

// Counted in ticks at the reference game speed, so --fps doesn't change it.
constexpr int MINUTE = 60 * GameConfig::REFERENCE_GAME_SPEED;

// play() takes an empty text or list as an option that wasn't given.
struct Arguments {
    std::string level, difficulty;
    std::string orders, player, against, units;
    std::vector<std::string> towers, records;
    int idleFromTick = ScriptedPlayer::NEVER;
    int seed = 0;
    int until = 200000;
    int hashEvery = 0;
    int fps = 30;
    bool quiet = false;
};

// An empty list gives no parts, and a last comma adds none: "A," gives one part, but "A,,B" gives
// three, with an empty one in the middle.
std::vector<std::string> split(const std::string& list) {
    std::vector<std::string> parts;
    std::istringstream names(list);
    for (std::string name; std::getline(names, name, ',');) parts.push_back(name);
    return parts;
}

Arguments readArguments(const std::vector<std::string>& words) {
    if (words.size() < 2) throw ArgumentError(USAGE);
    Arguments arguments;
    arguments.level = words[0];
    arguments.difficulty = words[1];
    std::vector<std::string> options(words.begin() + 2, words.end());
    // This option has no value, so it is taken out before readOptions(), which gets a target for
    // the value of each other option.
    arguments.quiet = std::erase(options, "--quiet") > 0;
    std::string towers, records;
    readOptions(options, {{"--orders", &arguments.orders},
                          {"--player", &arguments.player},
                          {"--against", &arguments.against},
                          {"--idle-from", &arguments.idleFromTick},
                          {"--towers", &towers},
                          {"--units", &arguments.units},
                          {"--record", &records},
                          {"--seed", &arguments.seed},
                          {"--until", &arguments.until},
                          {"--hash-every", &arguments.hashEvery},
                          {"--fps", &arguments.fps}});
    arguments.towers = split(towers);
    arguments.records = split(records);
    if (!arguments.orders.empty() && !arguments.player.empty())
        throw ArgumentError("use either --orders or --player");
    if (arguments.fps != 24 && arguments.fps != 30) throw ArgumentError("--fps must be 24 or 30");
    return arguments;
}

// Adds up the amounts of all names, because the counter keeps kills by name and the reports show
// one number.
int sum(const Amounts& amounts) {
    int all = 0;
    for (const auto& [name, amount] : amounts) all += amount;
    return all;
}

// Prints each message to the human player, with the state of the battle.
class Reporter : public Listener {
public:
    explicit Reporter(HeadlessBattle& battle) : m_battle(battle) { battle._said.add(*this, &Reporter::said); }

    void said(const std::string& text) {
        const ResourcesContainer& own = m_battle.human()._getResources();
        const PlayerCounter& counter = m_battle.human()._getOwner()._getCounter();
        fmt::print("{:6}  {:<55} lives {:2} : {:2}  gold {:6.0f}  towers {:2}  kills {}\n", m_battle.ticks(),
                   text, own._lifes(), m_battle.opponent()._getResources()._lifes(), own._gold(),
                   m_battle.human()._getOwner()._getTowers().size(), sum(counter.destroyed));
    }

private:
    HeadlessBattle& m_battle;
};

// A duel has no messages. Print its state every minute instead.
void printMinute(HeadlessBattle& battle) {
    // play() calls this only at multiples of MINUTE, so the division leaves no remainder.
    fmt::print("{:3}", battle.ticks() / MINUTE);
    for (Player* player : {&battle.human(), &battle.opponent()}) {
        const ResourcesContainer& own = player->_getResources();
        const Owner& side = player->_getOwner();
        fmt::print(" | lives {:2}  gold {:5.0f}  towers {:2}  units {:2}  kills {:3}", own._lifes(),
                   own._gold(), side._getTowers().size(), side._getUnits().size(),
                   sum(side._getCounter().destroyed));
    }
    fmt::print("\n");
}

void printLevels() {
    for (const CampaignVO& campaign : campaigns())
        for (const auto& level : campaign.levels)
            for (const auto& difficulty : level->difficulties)
                fmt::print("{} {}\n", level->id, difficulty->id);
}

int play(const std::vector<std::string>& words) {
    // The comma operator prints first and then makes 0 the result. Both one-word commands must
    // come before readArguments(), which demands at least two words.
    if (words == std::vector<std::string>{"towers"}) return printTowerTable(), 0;
    if (words == std::vector<std::string>{"levels"}) return printLevels(), 0;
    const Arguments arguments = readArguments(words);
    // Declared before the battle, which gets a reference to it, so that it is destroyed after the
    // battle.
    IBattleView noPicture;
    HeadlessBattle battle(arguments.level, arguments.difficulty, arguments.fps, noPicture);
    std::multimap<int, std::string> orders;
    if (!arguments.orders.empty()) orders = readOrders(arguments.orders);
    std::vector<std::unique_ptr<ScriptedPlayer>> players;
    if (!arguments.player.empty())
        players = battle.createScriptedPlayers(arguments.player, arguments.seed, arguments.against);
    for (const auto& player : players) player->idleFromTick = arguments.idleFromTick;
    std::vector<std::string> wanted = arguments.towers;
    if (!arguments.units.empty()) wanted.push_back(arguments.units);
    // Checks the names up front, so a misspelt one ends the program before the first tick.
    for (const std::string& name : wanted)
        if (!battle.human()._getEntityFactoryByFactoryName(name))
            throw ArgumentError("there is no '" + name + "'");
    // In a duel the units apply only to the player on human()'s side, while the towers below apply
    // to both.
    if (!arguments.units.empty() && !players.empty()) players.front()->attackWith(arguments.units);
    if (!arguments.towers.empty())
        for (const auto& player : players) player->towers = arguments.towers;
    std::optional<Reporter> reporter;
    if (!arguments.quiet) reporter.emplace(battle);
    std::vector<std::ofstream> records;
    for (const std::string& name : arguments.records) {
        // The heading begins with #, so readOrders() skips it. Writing it at once also lets the
        // check below notice a file that couldn't be opened. The first file belongs to the first
        // scripted player, the second to the second.
        records.emplace_back(name) << "# " << arguments.level << " " << arguments.difficulty << "\n";
        if (!records.back()) throw DataError(name + " can't be written");
    }
    // Without this, records[side] would reach past the end when there are fewer files than
    // players. Surplus files are closed here and keep only their heading.
    records.resize(players.size());  // a closed stream ignores the orders of players without a file

    const auto start = std::chrono::steady_clock::now();
    while (battle.result() == HeadlessBattle::RUNNING && battle.ticks() < arguments.until) {
        battle.tick();
        const int tick = battle.ticks();
        // Orders of the same tick are given in the order of the file, because a multimap keeps
        // equal keys as they were inserted. A refused order is printed and the battle goes on.
        for (auto [order, end] = orders.equal_range(tick); order != end; ++order) {
            const std::string reason = battle.order(order->second);
            if (!reason.empty()) fmt::print("{:6}  {}: {}\n", tick, order->second, reason);
        }
        // The players think after the tick, so the recorded number is the tick after which the
        // loop above would give the same order.
        for (size_t side = 0; side < players.size(); ++side)
            for (const std::string& order : players[side]->think())
                records[side] << tick << " " << order << "\n";
        if (battle.isDuel() && !arguments.quiet && tick % MINUTE == 0) printMinute(battle);
        // The first test also prevents a division by zero, as hashEvery is 0 by default.
        if (arguments.hashEvery > 0 && tick % arguments.hashEvery == 0)
            fmt::print("{:6}  world {:016x}\n", tick, battle.world().hash());
    }
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;

    fmt::print("lives {} : {}, gold {:.0f}\n", battle.human()._getResources()._lifes(),
               battle.opponent()._getResources()._lifes(), battle.human()._getResources()._gold());
    // Indexed by HeadlessBattle::Result, so the entries must keep the order of that enum. The
    // first one stands for RUNNING: the loop then ended because of --until, without a result.
    constexpr const char* RESULTS[] = {"stopped", "won", "lost", "stopped"};
    fmt::print("{} after {} ticks, world {:016x}, {:.0f} ticks per second\n", RESULTS[battle.result()],
               battle.ticks(), battle.world().hash(), battle.ticks() / took.count());
    return 0;
}

}  // namespace

int main(int count, char** values) { return runProgram(count, values, play); }
