#include <fmt/format.h>

#include <chrono>
#include <cstdio>
#include <fstream>
#include <optional>
#include <sstream>

#include "campaign/levels.h"
#include "tools/battle/headless_battle.h"
#include "tools/battle/orders.h"
#include "tools/battle/tower_worth.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: battle LEVEL DIFFICULTY\n"
    "              [--orders FILE | --player "
    "newcomer|attentive|steady|thrifty|builder|byhand|master|rusher]\n"
    "              [--rests-from TICK] [--towers FACTORY,FACTORY] [--units FACTORY] [--seed N]\n"
    "              [--record FILE,FILE] [--until TICK] [--hash-every N] [--fps 24|30] [--quiet]\n"
    "       battle MAP_ID duel ...   between two people, with the same player on both sides\n"
    "                           or another on the right: --against PLAYER\n"
    "       battle towers            what each tower does for its price\n"
    "       battle levels            all levels, with their difficulties\n";

constexpr int MINUTE = 60 * GameConfig::REFERENCE_GAME_SPEED;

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

std::vector<std::string> split(const std::string& list) {
    std::vector<std::string> parts;
    std::istringstream names(list);
    for (std::string name; std::getline(names, name, ',');) parts.push_back(name);
    return parts;
}

Arguments readArguments(const std::vector<std::string>& words) {
    if (words.size() < 2) throw ArgumentError(USAGE);
    Arguments read;
    read.level = words[0];
    read.difficulty = words[1];
    std::vector<std::string> options(words.begin() + 2, words.end());
    read.quiet = std::erase(options, "--quiet") > 0;
    std::string towers, records;
    readOptions(options, {{"--orders", &read.orders},
                          {"--player", &read.player},
                          {"--against", &read.against},
                          {"--rests-from", &read.idleFromTick},
                          {"--towers", &towers},
                          {"--units", &read.units},
                          {"--record", &records},
                          {"--seed", &read.seed},
                          {"--until", &read.until},
                          {"--hash-every", &read.hashEvery},
                          {"--fps", &read.fps}});
    read.towers = split(towers);
    read.records = split(records);
    if (!read.orders.empty() && !read.player.empty()) throw ArgumentError("either --orders or --player");
    if (read.fps != 24 && read.fps != 30) throw ArgumentError("a battle has 24 or 30 ticks a second");
    return read;
}

int sum(const Amounts& amounts) {
    int all = 0;
    for (const auto& [name, amount] : amounts) all += amount;
    return all;
}

// Tells the battle as a player would want to know it.
class Reporter : public Listener {
public:
    explicit Reporter(HeadlessBattle& run) : m_run(run) { run._said.add(*this, &Reporter::said); }

    void said(const std::string& text) {
        const ResourcesContainer& own = m_run.human()._getResources();
        const PlayerCounter& counter = m_run.human()._getOwner()._getCounter();
        fmt::print("{:6}  {:<55} lives {:2} : {:2}  gold {:6.0f}  towers {:2}  kills {}\n", m_run.ticks(),
                   text, own._lifes(), m_run.opponent()._getResources()._lifes(), own._gold(),
                   m_run.human()._getOwner()._getTowers().size(), sum(counter.destroyed));
    }

private:
    HeadlessBattle& m_run;
};

// A duel has no messages: it is told minute by minute.
void tellMinute(HeadlessBattle& run) {
    fmt::print("{:3}", run.ticks() / MINUTE);
    for (Player* player : {&run.human(), &run.opponent()}) {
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
    if (words == std::vector<std::string>{"towers"}) return printTowerTable(), 0;
    if (words == std::vector<std::string>{"levels"}) return printLevels(), 0;
    const Arguments arguments = readArguments(words);
    IBattleView noPicture;
    HeadlessBattle run(arguments.level, arguments.difficulty, arguments.fps, noPicture);
    std::multimap<int, std::string> orders;
    if (!arguments.orders.empty()) orders = readOrders(arguments.orders);
    std::vector<std::unique_ptr<ScriptedPlayer>> players;
    if (!arguments.player.empty())
        players = run.createScriptedPlayers(arguments.player, arguments.seed, arguments.against);
    for (const auto& player : players) player->idleFromTick = arguments.idleFromTick;
    std::vector<std::string> wanted = arguments.towers;
    if (!arguments.units.empty()) wanted.push_back(arguments.units);
    for (const std::string& name : wanted)
        if (!run.human()._getEntityFactoryByFactoryName(name))
            throw ArgumentError("there is no '" + name + "'");
    if (!arguments.units.empty() && !players.empty()) players.front()->attackWith(arguments.units);
    if (!arguments.towers.empty())
        for (const auto& player : players) player->towers = arguments.towers;
    std::optional<Reporter> reporter;
    if (!arguments.quiet) reporter.emplace(run);
    std::vector<std::ofstream> records;
    for (const std::string& name : arguments.records) {
        records.emplace_back(name) << "# " << arguments.level << " " << arguments.difficulty << "\n";
        if (!records.back()) throw DataError(name + " can't be written");
    }
    records.resize(players.size());  // who has no file writes nowhere

    const auto start = std::chrono::steady_clock::now();
    while (run.result() == HeadlessBattle::RUNNING && run.ticks() < arguments.until) {
        run.tick();
        const int tick = run.ticks();
        for (auto [order, end] = orders.equal_range(tick); order != end; ++order) {
            const std::string reason = run.order(order->second);
            if (!reason.empty()) fmt::print("{:6}  {}: {}\n", tick, order->second, reason);
        }
        for (size_t side = 0; side < players.size(); ++side)
            for (const std::string& order : players[side]->think())
                records[side] << tick << " " << order << "\n";
        if (run.isDuel() && !arguments.quiet && tick % MINUTE == 0) tellMinute(run);
        if (arguments.hashEvery > 0 && tick % arguments.hashEvery == 0)
            fmt::print("{:6}  world {:016x}\n", tick, run.world().hash());
    }
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;

    fmt::print("lives {} : {}, gold {:.0f}\n", run.human()._getResources()._lifes(),
               run.opponent()._getResources()._lifes(), run.human()._getResources()._gold());
    constexpr const char* RESULTS[] = {"stopped", "won", "lost", "stopped"};
    fmt::print("{} after {} ticks, world {:016x}, {:.0f} ticks per second\n", RESULTS[run.result()],
               run.ticks(), run.world().hash(), run.ticks() / took.count());
    return 0;
}

}  // namespace

int main(int count, char** values) { return runProgram(count, values, play); }
