#pragma once

#include <chrono>
#include <map>
#include <optional>

#include "app/application.h"
#include "display/software_renderer.h"
#include "tools/battle/scripted_player.h"
#include "tools/drive/fought_again.h"

namespace qor {

// Plays the game by lines of text, as a person does with mouse and keys. Time runs as fast as the machine
// can; with a server at most thirty times as fast as on a clock, since its answers don't come faster.
//
//     layout 1280x752           the screen; before anything else, or the game starts anew
//     size 1920x1080            of the window, or as if there were one
//     store FOLDER              where progress and options are kept; likewise
//     server ADDRESS            as the server prints it; likewise
//     counter ADDRESS           of page views; likewise
//     click AT                  moves there, presses and lets go
//     press|move|release AT     AT: see below; `release` alone lets go where the pointer is
//     hold AT FRAMES            presses, and keeps it pressed
//     wheel AT STEPS            turns the wheel there, downward; below 0: upward
//     touch                     from now on a finger does it
//     type TEXT
//     key|keydown|keyup NAME    ESCAPE, ENTER, SHIFT, LEFT ..., or the letter
//     wait FRAMES
//     until AT FRAMES           goes on when it is shown; an error after so many frames
//     gone AT FRAMES            the same when it isn't shown any more
//     picture FILE.png
//     readable                  all texts stand out from their ground, by 4.5 to 1
//     battle LEVEL DIFFICULTY   a battle at once, whatever is unlocked
//     older LEVEL DIFFICULTY    the same with the older menu of portals, from the menus on
//     hurry                     from now on silence of the other lasts no longer than all else
//     log                       the server keeps the battles that follow
//     again [ID]                shows such a battle, from the menus on; else the one whose id was copied
//     order WORDS               given to the running battle, as tools/battle/orders.h says
//     orders FILE               likewise, each at its tick
//     player NAME [SEED [TICK]] a scripted player helps in the running battle, and attacks from that tick on,
//                               or when such players do: see tools/battle/scripted_player.h
//     tell                      prints how the running battle stands
//     result FRAMES             goes on when the battle is decided, and prints how
//     hands STEPS [SEED]        presses, drags and types by chance. Logged errors are errors then. A battle
//                               that ends meanwhile begins anew, and its orders must make the same world
//                               without a screen
//     duels NAME FRAMES         logs in, and fights whoever plays on the server too; a scripted player helps.
//                               Logged errors are errors then
//     close                     the window
//
// AT is a place "400 300", a text that is shown ("\"Practice\""), a picture by its name, or a cell of the
// battlefield ("cell 12 7"). Behind it may stand "+ X Y", pixels from there. What isn't shown, or lies under
// something else, can't be pressed.
class Driver : public Listener {
public:
    // In a window it is played as fast as a person would see it.
    explicit Driver(bool inWindow = false);
    ~Driver();

    void run(const std::string& line);    // throws Error with what was expected
    void runScript(std::istream& lines);  // likewise, with the line's number
    void play(std::initializer_list<const char*> lines);

    Application& game();  // starts it, if it doesn't run
    Stage& stage();
    void frame();
    bool shown(const std::string& at);  // as AT above
    const BitmapData& picture();
    bool isOnline() const { return !m_server.empty(); }

    // The battle that is being played.
    BattleGui& battle();

private:
    class Words;
    struct Spot {
        Point at;
        const DisplayObject* object;  // none: a mere place
    };
    struct Game;

    std::optional<Spot> find(Words& words);
    Spot reach(Words& words, bool toPress = true);
    void pressed(bool down, Point at);
    void giveOrders();
    void seatHelper(const std::string& name, int seed, std::optional<int> firstAttackTick);
    void awaitBattle();
    void begin(const ChosenLevel& level);
    void faultlessFrame();
    void playByChance(int steps, int seed);
    void playDuels(const std::string& name, int frames);
    void decided(bool won);

    bool m_inWindow;
    IntPoint m_layout{1024, 768};
    std::string m_store, m_server, m_counter;
    bool m_touches = false, m_hurries = false;
    LevelDificultyVO m_withoutPortals;  // for the older menu
    std::unique_ptr<Game> m_game;
    std::multimap<int, std::string> m_orders;
    int m_ordersFrom = 0;
    std::unique_ptr<ScriptedPlayer> m_helper;
    int m_lastTick = 0;                                // before the latest frame
    std::string m_result;                              // of the latest battle
    std::chrono::steady_clock::time_point m_earliest;  // for the next frame
};

}  // namespace qor
