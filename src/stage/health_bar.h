#pragma once

#include "stage/gstage.h"

namespace qor {

// By default, the health bar appears when the health changes and fades out later, except while the health is
// low.
class HealthBar {
public:
    enum Mode { PERNAMENT_ON, AUTOMATIC };
    enum Size { GENTITY, BASE };

    HealthBar(Gstage& stage, Size size) : m_stage(stage), m_size(size) {}

    void _setPostion(IntPoint at) { m_bar.moveTo(at); }
    void _setWidth(double scale) { m_bar.scaleX = scale; }  // 1: the usual width
    // The object is shown and hidden together with the bar.
    void _add(DisplayObject& object) { m_bar.add(object); }
    void _setHealth(int percent);
    void _setHealthBarView(Mode mode);
    void _update();  // called once per tick

private:
    // Changes `value` to `goal` in equal steps, one per tick, after a delay.
    struct Transition {
        double value, goal;
        int delay = 0, steps = 0;  // ticks until `value` starts to change, and then until it reaches `goal`
        void step();
    };

    bool isShown() const { return m_life != nullptr; }
    void show();
    void hide();

    Gstage& m_stage;
    const Size m_size;
    Mode m_mode = AUTOMATIC;
    Container m_bar;
    Own<Render> m_background, m_alert, m_life;  // null while the bar is hidden
    Transition m_alpha{0, 0}, m_width{1, 1};
    int m_health = 100;
    int m_ticksSinceChange = 0;
};

}  // namespace qor
