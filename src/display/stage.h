#pragma once

#include "display/container.h"
#include "display/input.h"

namespace qor {

// The root of the display list. Its size is that of the layout and doesn't depend on the window's size.
class Stage : public Container {
public:
    static constexpr int DEFAULT_WIDTH = 500, DEFAULT_HEIGHT = 375;  // until the screen is known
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
    // Emitted for each container that is added to or removed from the stage, parents before their children.
    Signal<Container&> containerAdded, containerRemoved;

private:
    int m_width, m_height;
};

}  // namespace qor
