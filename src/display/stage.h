#pragma once

#include "display/container.h"
#include "display/input.h"

namespace qor {

// The root of all that is shown. One stage pixel is one pixel of the layout, however large the window is.
class Stage : public Container {
public:
    static constexpr int DEFAULT_WIDTH = 500, DEFAULT_HEIGHT = 375;  // before the screen is known
    explicit Stage(int width = DEFAULT_WIDTH, int height = DEFAULT_HEIGHT);
    ~Stage() override;

    int stageWidth() const { return m_width; }
    int stageHeight() const { return m_height; }
    void setSize(int width, int height);

    double frameRate = 30;
    uint32_t backgroundColor = 0xFF000000;  // behind everything

    Input input{*this};
    Point pointer() const { return input.pointer(); }

    SafeSignal<> enterFrame;  // once for each displayed frame
    Signal<> resized;         // the layout has changed
    Signal<> pointerLeft;     // the window
    // Each container that reaches or leaves the stage, outer ones first: this is where views get mediators.
    Signal<Container&> containerAdded, containerRemoved;

private:
    int m_width, m_height;
};

}  // namespace qor
