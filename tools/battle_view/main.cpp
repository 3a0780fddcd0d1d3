/*
 * Opens a window in which a scripted battle runs with sound, and lets the mouse scroll the
 * battlefield sideways. The stage's events drive it: each frame advances the battle by a tick
 * while it is running, and pointer events or a pointer near the edges lead to scroll(). That
 * method keeps the picture and the audible area in step. The command line chooses the level,
 * difficulty, player and quality.
 */
#include "base/files.h"
#include "base/log.h"
#include "display/text_field.h"
#include "display/window.h"
#include "sound/music_engine.h"
#include "sound/sound_device.h"
#include "tools/picture/shown_battle.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: battle_view [LEVEL DIFFICULTY [PLAYER [QUALITY]]]\n"
    "Shows a battle against the computer, played by a script. The mouse scrolls it: at the edges, or by\n"
    "dragging.\n";

class BattleWindow : public Listener {
public:
    explicit BattleWindow(const ShownBattle::Options& options)
        : m_window(m_stage, {.title = "Qor"}),
          m_sounds(_getSoundDictonary(assetsFolder() + "/sounds")),
          m_effects(m_device.mixer(), m_sounds, view()),
          m_music(m_device.mixer(), m_sounds),
          m_battle(options, &m_effects) {
        Gstage& field = m_battle.stage();
        // Centres the battlefield vertically: on a stage 800 high, a field 560 high starts at 120.
        field.y = (m_stage.stageHeight() - field._heightGstage()) / 2;
        m_stage.add(field);
        m_news.y = m_stage.stageHeight() - 40;
        m_news.x = 20;
        m_news.setBox(m_stage.stageWidth() - 40, 30);
        m_stage.add(m_news);
        m_effects._setVolume(0.8);
        m_music._setVolume(0.27);
        m_music._playMusic("_SoundTrack_Fight");
        m_stage.frame.add(*this, &BattleWindow::frame);
        m_stage.press.add(*this, &BattleWindow::pressed);
        m_stage.move.add(*this, &BattleWindow::moved);
        m_battle.run()._said.add(*this, &BattleWindow::said);
    }

    void run() { Loop(m_stage, m_clock, &m_window).run(); }

private:
    void frame() {
        if (m_battle.run().result() == BattleRun::RUNNING) m_battle.tick();
        constexpr int EDGE = 40, SPEED = 25;
        const double x = m_stage.pointer().x;
        // While the button is down, moved() does the scrolling, so the edges must not add to it. A
        // pointer at exactly 0, 0 equals a default Point and doesn't scroll either.
        if (m_stage.input.pressed() || m_stage.pointer() == Point{}) return;
        if (x < EDGE) scroll(SPEED);
        if (x > m_stage.stageWidth() - EDGE) scroll(-SPEED);
    }
    void pressed(PointerEvent& event) { m_held = event.at.x; }
    void moved(PointerEvent& event) {
        // std::exchange returns the previous x and stores the new one, so each event scrolls by
        // the distance since the last. From 300 to 280 is -20, which raises m_left by 20.
        if (m_stage.input.pressed()) scroll(event.at.x - std::exchange(m_held, event.at.x));
    }
    void scroll(double by) {
        const double width = m_battle.stage()._widthGstage();
        // For a field 2000 wide on a stage 1280 wide, m_left stays from 0 to 720. The inner max
        // keeps the upper bound from going below 0 for a narrow field, which std::clamp doesn't
        // allow.
        m_left = std::clamp(m_left - by, 0.0, std::max(0.0, width - m_stage.stageWidth()));
        m_battle.stage().x = -m_left;
        m_effects._chageViewSizeAndPlace(view());
    }
    Rectangle view() const { return {m_left, 0, double(m_stage.stageWidth()), 560}; }
    void said(const std::string& text) { m_news.setText(text); }

    Clock m_clock;
    Stage m_stage;
    Window m_window;
    SoundDevice m_device;
    SoundDictionary m_sounds;
    SoundEngine m_effects;
    MusicEngine m_music;
    // Declared after m_effects, because it is built with a pointer to it. Members are destroyed in
    // reverse order, so the battle goes first.
    ShownBattle m_battle;
    TextField m_news{DISPLAY_FONT, 16, 0xFFCC66};
    double m_left = 0;  // of the battlefield, how much is out of view
    double m_held = 0;
};

int show(const std::vector<std::string>& words) {
    // A single word would be a level without its difficulty. No words at all means the default
    // battle.
    if (words.size() == 1 || words.size() > 4) throw ArgumentError(USAGE);
    ShownBattle::Options options{.level = "camp1lev5", .difficulty = "easy"};
    if (words.size() > 1) {
        options.level = words[0];
        options.difficulty = words[1];
    }
    if (words.size() > 2) options.player = words[2];
    if (words.size() > 3) options.quality = words[3];
    BattleWindow(options).run();
    return 0;
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    return runProgram(count, values, show);
}
