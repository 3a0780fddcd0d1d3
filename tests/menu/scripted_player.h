#pragma once

#include <cstdio>
#include <fstream>
#include <string>

#include "base/files.h"
#include "server/temporary_folder.h"

namespace qor {

// A player whose game runs in another process and follows a script.
struct ScriptedPlayer {
    ScriptedPlayer(const std::string& server, const std::string& player) : name(player) {
        write("store " + folder.path + "/store");
        write("server " + server);
        write({"waitFor \"Practice\" 30", "wait 30", "click \"Multiplayer\"", "click \"Registration\"",
               "click _text1"});
        write("type " + name);
        write("click _text2");
        write("type " + name + "@example.org");
        write({"click _text3", "type secret", "click _text4", "type secret", "click \"Register\"",
               "waitFor \"Refresh\" 9000", "wait 20"});
    }
    void write(const std::string& line) { script << line << std::endl; }
    void write(std::initializer_list<const char*> lines) {
        for (const char* const line : lines) write(std::string(line));
    }

    void host(const std::string& game, const std::string& joiner) {
        write("click \"Host\"");
        write("wait 20");
        write("click \"" + name + "'s game\"");
        write("type " + game);
        write("key ENTER");
        write("waitFor \"Start Game\" 9000");
        write("waitFor \"" + joiner + "\" 90000");
        write("waitUntilGone ready_red 9000");
        write("click \"Start Game\"");
    }
    void join(const std::string& game) {
        write("waitFor \"" + game + "\" 90000");
        write("click \"" + game + "\"");
        write({"click \"Join\"", "waitFor \"ready\" 9000", "wait 20", "click \"ready\""});
    }
    // Fights the battle to its end and returns to the lobby.
    void playBattle(bool attacks, std::initializer_list<const char*> first = {}) {
        beginBattle();
        write(first);
        if (logs) write("click battle_id");
        if (attacks) write("orders " + folder.path + "/attack");
        write("waitForResult 90000");
        goBack();
    }
    void beginBattle() { write({"waitFor battle_progress 9000", "waitUntilGone battle_progress 90000"}); }
    void goBack() { write({"waitFor \"Refresh\" 9000", "wait 400"}); }  // leaves time to report the result

    void begin() {
        // Produces as many units as possible and sends them straight to the enemy's base.
        std::ofstream attack(folder.path + "/attack");
        for (int tick = 20; tick < 9000; tick += 100)
            attack << tick << " produce UnitFactoryLightLevel1\n"
                   << tick << " produce UnitFactoryLightBuggy\n";
        for (int tick = 320; tick < 9000; tick += 200)
            attack << tick << " send 0 UnitFactoryLightLevel1 9 UnitFactoryLightBuggy 9\n";
        attack.flush();
        program = popen(
            ("exec timeout 300 '" + programPath("drive") + "' " + folder.path + "/script").c_str(), "r");
    }
    // Waits until the player's game prints a line, for example with `status`.
    void waitForOutput() {
        char line[256];
        if (!std::fgets(line, sizeof line, program)) throw std::runtime_error(name + " has ended");
    }
    // Waits for the end of the game. Returns 0 unless a line of the script has failed.
    int end() {
        for (char part[256]; std::fgets(part, sizeof part, program);) output += part;
        return pclose(program);
    }

    const std::string name;
    TemporaryFolder folder;
    std::ofstream script{folder.path + "/script"};
    bool logs = false;
    FILE* program = nullptr;
    std::string output;
};

}  // namespace qor
