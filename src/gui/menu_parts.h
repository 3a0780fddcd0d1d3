#pragma once

#include <functional>
#include <optional>

#include "display/bitmap.h"
#include "gui/slider.h"
#include "gui/texts.h"

namespace qor {

// A screen's title, which comes from the right and leaves to the left.
class TitleSlider : public Container {
public:
    // Without a place it stands where the titles of most screens stand.
    explicit TitleSlider(Own<DisplayObject> title, std::optional<Point> place = {});

    void _fadeIn();
    void _fadeOut(std::function<void()> gone = {});

private:
    double m_goal;
};

// A line to write in, with its name before it. An alert marks it red and says why.
class FormTextField : public Container {
public:
    FormTextField(std::string_view title, std::string_view alert, bool password = false);

    void _setInputTextColorNormal() { input.setColor(0xFFFFFF); }
    void _setInputTextColorDefault() { input.setColor(0xCCCCCC); }  // for a proposal
    void _styleAlert() { m_red.visible = m_alert.visible = true; }

    TextField input{DISPLAY_FONT, 20, 0xFFFFFF};

private:
    ShadowText m_title{20};
    FilledRectangle m_red;
    TextField m_alert{DISPLAY_FONT, 12, 0xFF9900};
};

// A line of the options: a name and a slider.
class DragSliderGraphics : public Container {
public:
    explicit DragSliderGraphics(std::string_view caption, double position = 0.8, int reportEvery = 0);

private:
    Container m_line, m_drager;
    FilledRectangle m_lineArea{498, 38, 0};
    ShadowText m_caption;

public:
    SliderConroler slider;
};

}  // namespace qor
