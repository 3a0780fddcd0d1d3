#pragma once

#include <functional>
#include <optional>

#include "display/bitmap.h"
#include "gui/slider.h"
#include "gui/texts.h"

namespace qor {

// A screen's title, which slides in from the right and out to the left.
class TitleSlider : public Container {
public:
    // Without a position, the title is placed where most screens have it.
    explicit TitleSlider(Own<DisplayObject> title, std::optional<Point> position = {});

    void _fadeIn();
    void _fadeOut(std::function<void()> gone = {});

private:
    double m_finalX;
};

// An input field with a title on its left. An alert colours the field red and shows a text.
class FormTextField : public Container {
public:
    FormTextField(std::string_view title, std::string_view alert, bool password = false);

    void _setInputTextColorNormal() { input.setColor(0xFFFFFF); }
    void _setInputTextColorDefault() { input.setColor(0xCCCCCC); }  // grey, for a value suggested by the game
    void _styleAlert() { m_alertBackground.visible = m_alert.visible = true; }

    TextField input{DISPLAY_FONT, 20, 0xFFFFFF};

private:
    ShadowText m_title{20};
    FilledRectangle m_alertBackground;
    TextField m_alert{DISPLAY_FONT, 12, 0xFF9900};
};

// A slider with a caption, for options.
class DragSliderGraphics : public Container {
public:
    explicit DragSliderGraphics(std::string_view caption, double position = 0.8, int reportInterval = 0);

private:
    Container m_line, m_drager;
    FilledRectangle m_lineArea{498, 38, 0};
    ShadowText m_caption;

public:
    SliderConroler slider;
};

}  // namespace qor
