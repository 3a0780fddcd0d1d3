/*
 * Draws a sheet of the game's controls, each with a caption, and saves it as a picture. draw()
 * creates the controls and hands them to a ContactSheet, which places them from left to right in
 * lines on a stage that then owns them. States that need a pointer are reached by sending made-up
 * pointer events to the buttons. Nothing is rendered before write(), so a control can still be
 * changed after it has been placed.
 */
#include "base/log.h"
#include "display/software_renderer.h"
#include "display/tween.h"
#include "gui/menu_button.h"
#include "gui/menu_parts.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: parts FILE.png\n"
    "Draws all buttons, sliders and input fields in all their states to a picture.\n";

// One row for each button and, within it, one entry for each state. The images of an entry are
// those for the normal button, under the pointer and pressed. The length of a row tells showAll()
// how many states to draw.
const std::vector<std::vector<ButtonImages>> BATTLE_BUTTONS = {
    {{"Unit_Button_Normal", "", "Unit_Button_Down"}, {"Unit_Button_Selected"}, {"Unit_Button_Disabled"}},
    {{"Tower_Button_Normal", "", "Tower_Button_Down"}, {"Tower_Button_Selected"}, {"Tower_Button_Disabled"}},
    {{"Portal_Button_Normal", "", "Portal_Button_Down"},
     {"Portal_Button_Selected"},
     {"Portal_Button_Disabled"}},
    {{"Button_LevelUP_Enabled_Up", "", "Button_LevelUP_Enabled_Down"}, {"Button_LevelUP_disabled"}},
    {{"Button_Sell_Up", "", "Button_Sell_Down"}, {"Button_Sell_Down_Disabled"}},
    {{"Button_Mode_1", "", "Button_Mode_1_Held"},
     {"Button_Mode_2", "", "Button_Mode_2_Held"},
     {"Button_Mode_1_down"}},
    {{"Button_Pause_Up", "", "Button_Pause_Down"}, {"Button_Pause_Disabled"}},
    {{"Button_Continue_Up", "", "Button_Continue_Down"}, {"Button_Continue_Disabled"}},
    {{"Button_Cancel_Up", "", "Button_Cancel_Down"}},
    {{"Close_Button_Normal", "", "Close_Button_Down"}},
    {{"Attack_Button_Normal", "", "Attack_Button_Down"}, {"Attack_Button_Gray"}},
    {{"Attack_All_Button_Normal", "", "Attack_All_Button_Down"}, {"Attack_All_Button_Gray"}},
    {{"Button_Production_Pause_Normal", "Button_Production_Pause_Over"}},
    {{"Button_Production_Continue_Normal", "Button_Production_Continue_Over"}},
    {{"Button_Production_Cancel_Normal", "Button_Production_Cancel_Over"}},
};

// Keeps the place for the next object and the height of the tallest one in the current line,
// caption included.
class ContactSheet {
public:
    // Adds an object to the right of the previous one, with a caption below it.
    template <class T>
    T& show(Own<T> object, const char* caption) {
        // Measured before the object moves to the stage, as `object` is empty after that.
        const double width = object->width(), height = object->height();
        if (m_position.x + width > WIDTH) startNewLine();
        Own<TextField> text = make<TextField>(PLAIN_FONT, 10, 0x9098A0);
        text->setText(caption);
        // Shifted left by the margin inside the text field, so that the letters line up with the
        // object's left edge.
        text->moveTo({m_position.x - TextField::MARGIN, m_position.y + height});
        object->moveTo(m_position);
        // A caption wider than its object pushes the next object further right, so captions don't
        // overlap.
        m_position.x += std::max(width, text->width()) + GAP;
        m_lineHeight = std::max(m_lineHeight, height + text->height());
        m_stage.addOwned(std::move(text));
        return m_stage.addOwned(std::move(object));
    }

    // Adds a button in its first state (normal, under the pointer and pressed), then in its other states.
    void showAll(int states, const std::function<Own<Button>()>& makeButton) {
        Own<Button> first = makeButton();
        // Keeps all pictures of a button in one line if possible. Three states give five pictures:
        // ready, pointer, pressed, state 1 and state 2. At a width of 208 they need (208 + 16) * 5
        // = 1120 pixels, so a new line starts if x is above 160. Wide captions aren't counted
        // here; show() breaks the line if they take too much room.
        if (m_position.x + (first->width() + GAP) * (states + 2) > WIDTH) startNewLine();
        show(std::move(first), "ready");
        // Each picture needs a button of its own, because all are drawn together at the end.
        hover(show(makeButton(), "pointer"));
        Button& pressed = show(makeButton(), "pressed");
        // The pointer enters before it presses, as it would with a real mouse.
        hover(pressed);
        PointerEvent event{pressed, &pressed, {}};
        pressed.press(event);
        // State 0 is left out, since the three pictures above show it.
        for (int state = 1; state < states; ++state) {
            Own<Button> button = makeButton();
            button->_setState(state);
            show(std::move(button), ("state " + std::to_string(state)).c_str());
        }
    }

    void startNewLine() {
        // A line at y = 16 with a height of 50 is followed by one at 16 + 50 + 8 = 74. On a line
        // that is still empty, this only moves down by 8.
        m_position = {GAP, m_position.y + m_lineHeight + GAP / 2};
        m_lineHeight = 0;
    }

    void write(const std::string& file) {
        // Closes the last line, so that the position is below everything and gives the height of
        // the picture.
        startNewLine();
        m_stage.setSize(WIDTH, static_cast<int>(m_position.y));
        // Lets animations that the pointer events have started move on before the picture is
        // taken.
        for (int frame = 0; frame < 10; ++frame) stepTweens();
        SoftwareRenderer screen(m_stage);
        screen.draw();
        writePng(screen.pixels(), file);
    }

private:
    static constexpr int WIDTH = 1280, GAP = 16;

    static void hover(Button& button) {
        PointerEvent event{button, &button, {}};
        button.enter(event);
    }

    Stage m_stage;
    Point m_position{GAP, GAP};
    double m_lineHeight = 0;
};

int draw(const std::vector<std::string>& words) {
    if (words.size() != 1) throw ArgumentError(USAGE);
    ContactSheet sheet;

    const std::pair<const MenuButtonStyle*, const char*> menuButtons[] = {{&SMALL_BUTTON, "Back"},
                                                                          {&MEDIUM_BUTTON, "Play"},
                                                                          {&LARGE_BUTTON, "Host"},
                                                                          {&MAIN_MENU_BUTTON, "Practice"}};
    for (const auto& button : menuButtons) {
        // The number of states comes from the style, so a state added there appears on the sheet
        // by itself.
        sheet.showAll(static_cast<int>(button.first->states.size()),
                      [&] { return make<MenuButton>(*button.first, button.second); });
        sheet.startNewLine();
    }
    sheet.showAll(3, [] { return make<CustomButton>("Match History", 208, 30); });
    sheet.startNewLine();
    sheet.showAll(3, [] { return make<ClipButton>("GUI_Minioption_Button", "Exit Game"); });
    sheet.startNewLine();
    for (const auto& states : BATTLE_BUTTONS)
        sheet.showAll(static_cast<int>(states.size()), [&] { return make<Button>(states); });
    sheet.startNewLine();

    // Both ends and the middle of the slider.
    for (const double position : {0.0, 0.5, 1.0})
        sheet.show(make<DragSliderGraphics>("sound volume", position), "slider");
    sheet.startNewLine();
    sheet.show(make<FormTextField>("Game name", "game name is empty"), "field, empty");
    // The reference stays valid, as the stage owns the field; the text and its colour are set
    // after the field has been placed.
    auto& proposed = sheet.show(make<FormTextField>("Game name", "game name is empty"), "field, suggestion");
    proposed.input.setText("Anna's game");
    proposed._setInputTextColorDefault();
    sheet.show(make<FormTextField>("Game name", "game name is empty"), "alert")._styleAlert();
    sheet.show(make<FormTextField>("Password", "", true), "masked").input.setText("secret");
    sheet.write(words[0]);
    return 0;
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    return runProgram(count, values, draw);
}
