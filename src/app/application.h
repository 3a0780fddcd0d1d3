#pragma once

#include <string>

#include "battle/module.h"
#include "display/loop.h"
#include "display/root_sprite.h"
#include "gui/alerts.h"
#include "sound/music_engine.h"

namespace qor {

// The whole game on a stage. It runs the same in a window and in memory, in real time and faster.
class Application : public IAlerts, public Listener {
public:
    // Without a mixer all is silent.
    Application(Loop& loop, Stage& stage, Mixer* output);
    ~Application();

    // A level at once, whatever the player has unlocked. Throws ArgumentError for an unknown one.
    void _playLevel(const std::string& level, const std::string& difficulty);

    BattleModule* battle() { return m_battle.get(); }

    void _showPopUpMessage(const std::string& title, const std::string& text) override;

private:
    void begin(Qor_BetaSprite& root);
    void startBattle();
    void endBattle();
    void onEffectsVolume(double volume) { m_injector.get<ISoundEngine>()._setVolume(volume); }
    void onMusicVolume(double volume) { m_injector.get<MusicEngine>()._setVolume(volume); }

    Stage& m_stage;
    SoundDictionary m_sounds;
    Injector m_injector;
    Own<BattleModule> m_battle;
    Qor_BetaSprite m_root;
};

}  // namespace qor
