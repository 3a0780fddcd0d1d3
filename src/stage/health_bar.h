#pragma once

#include "stage/gstage.h"

namespace qor {

// Shows how much is left of a unit, a tower or a headquarters. It comes with a change and goes after a while,
// unless little is left.
class HealthBar {
public:
    enum Mode { PERNAMENT_ON, AUTOMATIC };
    enum Size { GENTITY, BASE };

    HealthBar(Gstage& stage, Size size) : m_stage(stage), m_size(size) {}

    void _setPostion(IntPoint at) { m_bar.moveTo(at); }
    void _setWidth(double part) { m_bar.scaleX = part; }  // of the usual one
    void _add(DisplayObject& mark) { m_bar.add(mark); }   // comes and goes with it
    void _setHealth(int percent);
    void _setHealthBarView(Mode mode);
    void _update();  // one tick

private:
    // A value on its way to another.
    struct Glide {
        double value, goal;
        int delay = 0, steps = 0;
        void step();
    };

    bool isShown() const { return m_life != nullptr; }
    void show();
    void hide();

    Gstage& m_stage;
    const Size m_size;
    Mode m_mode = AUTOMATIC;
    Container m_bar;
    Own<Render> m_background, m_alert, m_life;  // none while it isn't seen
    Glide m_alpha{0, 0}, m_width{1, 1};
    int m_health = 100;
    int m_sinceChange = 0;
};

}  // namespace qor
