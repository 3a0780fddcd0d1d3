#pragma once

#include <chrono>
#include <map>
#include <optional>

#include "app/application.h"
#include "display/software_renderer.h"
#include "tools/battle/scripted_player.h"
#include "tools/drive/replay_check.h"

namespace qor {

// Plays the game by script lines, which replace mouse, touch and keyboard. Time runs as fast as the machine
// can. With a server it runs at most 30 times as fast as real time, because the server needs time to respond.
//
//     layout 1280x752                sets the layout. Restarts the game, as the next three commands do
//     store FOLDER                   sets the folder where progress and options are stored
//     server ADDRESS                 sets the server's address, as the server prints it
//     analytics ADDRESS              sets the address of the page view counter
//     size 1920x1080                 sets the size of the window, or of screenshots if there is no window
//     click AT                       moves the pointer there, presses and releases it
//     press|move|release AT          `release` without AT releases the pointer where it is
//     hold AT FRAMES                 presses the pointer and keeps it pressed
//     wheel AT STEPS                 turns the mouse wheel; positive steps scroll down
//     useTouch                       replaces the mouse by a finger from now on
//     type TEXT                      types the text into the focused field
//     key|keydown|keyup NAME         ESCAPE, ENTER, SHIFT, LEFT ..., or a letter
//     wait FRAMES
//     waitFor AT FRAMES              waits until AT is shown; fails after that many frames
//     waitUntilGone AT FRAMES        waits until AT isn't shown; fails after that many frames
//     screenshot FILE.png
//     checkContrast                  fails if a text has less contrast with its background than 4.5:1
//     battle LEVEL DIFFICULTY        starts a battle, even if the player hasn't unlocked the level
//     legacyBattle LEVEL DIFFICULTY  the same with the panels of tools/drive/legacy; only in the menus
//     fastTimeouts                   runs as fast as usual while the opponent's orders are missing
//     logBattles                     makes the server record the following battles
//     replay [ID]                    shows a recorded battle; only in the menus. Default: the copied id
//     order WORDS                    gives an order in the running battle: see tools/battle/orders.h
//     orders FILE                    gives each order of the file at its tick
//     scriptedPlayer NAME [SEED [TICK]]
//                                    lets a player of tools/battle/scripted_player.h give orders, too; it
//                                    attacks from TICK on
//     status                         prints the tick, a hash of the world, and the state of both sides
//     waitForResult FRAMES           waits until the battle is decided and prints the result
//     randomInput STEPS [SEED]       sends random input, and restarts a battle that ends meanwhile. Fails if
//                                    an error is logged, or if the battle runs differently without a screen
//     playOnline NAME FRAMES         logs in and fights battles against other players of the server, with a
//                                    scripted player. Fails if an error is logged
//     closeWindow                    ends the game; the next line starts it again
//
// AT is a position "400 300", a shown text ("\"Practice\""), the name of a display object, or a cell of the
// battlefield ("cell 12 7"). "+ X Y" after it adds an offset in pixels. Covered objects can't be pressed.
class Driver : public Listener {
public:
    // With a window, the game runs in real time.
    explicit Driver(bool inWindow = false);
    ~Driver();

    void run(const std::string& line);    // throws Error if the line fails
    void runScript(std::istream& lines);  // throws Error with the number of the line that failed
    void play(std::initializer_list<const char*> lines);

    Application& game();  // starts the game unless it is running
    Stage& stage();
    void frame();
    bool isShown(const std::string& at);  // `at` is written like AT in the script
    const BitmapData& screenshot();       // valid until the next call
    bool isOnline() const { return !m_server.empty(); }

    BattleGui& battle();  // throws Error if no battle is running

private:
    class Words;
    struct Spot {
        Point at;
        const DisplayObject* object;  // null if the script gives a position instead of an object
    };
    struct Game;

    std::optional<Spot> find(Words& words);
    Spot findOrThrow(Words& words, bool mustBePressable = true);
    void setPressed(bool isPressed, Point at);
    void giveDueOrders();
    void addScriptedPlayer(const std::string& name, int seed, std::optional<int> firstAttackTick);
    void waitForBattle();
    void startBattle(const ChosenLevel& level);
    void checkedFrame();
    void sendRandomInput(int steps, int seed);
    void playOnline(const std::string& name, int frames);
    void onDecided(bool won);

    bool m_inWindow;
    IntPoint m_layout{1024, 768};
    std::string m_store, m_server, m_analytics;
    bool m_usesTouch = false, m_hasFastTimeouts = false;
    LevelDificultyVO m_legacyDifficulty;  // must outlive a battle with the legacy panels
    std::unique_ptr<Game> m_game;
    std::multimap<int, std::string> m_orders;  // by ticks since `m_ordersStart`
    int m_ordersStart = 0;
    std::unique_ptr<ScriptedPlayer> m_scriptedPlayer;
    int m_lastTick = 0;                                   // of the battle, before the last frame
    std::string m_result;                                 // of the last battle
    std::chrono::steady_clock::time_point m_nextFrameAt;  // the next frame must not begin earlier
};

}  // namespace qor
