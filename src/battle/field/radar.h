#pragma once

#include "display/canvas.h"
#include "display/symbol.h"
#include "lockstep/engine.h"

namespace qor {

// Draws the contents of the minimap: a mark in the player's colour for every tower, unit and base.
class MinimapRadar : public Container {
public:
    static constexpr int WIDTH = 324, HEIGHT = 135;

    explicit MinimapRadar(LogicalWorld& world);

    void _update();  // call once a frame

private:
    struct Mark {
        int size;
        bool round;
    };
    static constexpr Mark TOWER{8, false}, UNIT{6, true}, BASE{48, true};

    void draw();
    void stamp(const Mark& mark, IntPoint at, const Owner& owner);

    LogicalWorld& m_world;
    const MapDimensions& m_map;
    Canvas m_marks{WIDTH, HEIGHT};
    Own<Clip> m_frame;
    std::map<std::pair<int, uint32_t>, BitmapData> m_stamps;  // pictures of the marks, by size and colour
    int m_drawnTick = 0;
};

}  // namespace qor
