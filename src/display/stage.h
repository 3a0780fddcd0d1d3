#pragma once

#include "display/container.h"
#include "display/input.h"

namespace qor {

// The root of all displayed objects. The window scales the stage to fit.
class Stage : public Container {
public:
    static constexpr int DEFAULT_WIDTH = 500, DEFAULT_HEIGHT = 375;  // pixels; used until a window opens
    explicit Stage(int width = DEFAULT_WIDTH, int height = DEFAULT_HEIGHT);
    ~Stage() override;

    int stageWidth() const { return m_width; }
    int stageHeight() const { return m_height; }
    void setSize(int width, int height);

    double frameRate = 30;
    uint32_t backgroundColor = 0xFF000000;

    Input input{*this};
    Point pointer() const { return input.pointer(); }

    SafeSignal<> enterFrame;  // emitted once per displayed frame
    Signal<> resized;
    Signal<> pointerLeft;  // the pointer has left the window
    // Emitted for each container that enters or leaves the stage, parents before their children.
    Signal<Container&> containerAdded, containerRemoved;

private:
    int m_width, m_height;
};

}  // namespace qor
