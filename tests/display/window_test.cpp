/*
 * Runs real windows on SDL's dummy video driver and checks layout, input, drawing and full screen.
 * Input goes through SDL's event queue and takes effect when readInput is called; pictures are
 * read back from the window's surface after draw. Each test that asks SDL for its window uses the
 * number 1, so only one window may exist at a time and the numbering must begin again with the
 * next.
 */
#include "display/window.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "display/bitmap.h"
#include "display/text_field.h"

using namespace qor;

namespace {

// Initialized before main runs, so the driver is chosen before SDL opens its first window. The
// last argument replaces a value that is already set.
const int NO_DISPLAY = setenv("SDL_VIDEODRIVER", "dummy", 1);

// Returns the colour of a window pixel without its top byte. The pitch counts bytes, not pixels,
// so the row is found with a char pointer before the cast.
uint32_t shownAt(int x, int y) {
    const SDL_Surface& shown = *SDL_GetWindowSurface(SDL_GetWindowFromID(1));
    const char* const row = static_cast<const char*>(shown.pixels) + y * shown.pitch;
    return reinterpret_cast<const uint32_t*>(row)[x] & 0xFFFFFF;
}

}  // namespace

// Replaces SDL's function: in this program, creating a texture always fails.
SDL_Texture* SDL_CreateTexture(SDL_Renderer*, uint32_t, int, int, int) {
    // SDL reports a failure by a null result together with an error text, so callers see the same
    // as with a real one.
    SDL_SetError("it is full");
    return nullptr;
}

TEST(Window, ChoosesTheLayoutThatFillsTheScreenBest) {
    // The layout follows the shape of the screen. For 1280 x 1140 it is 1024 x 912, because both
    // sides then grow by exactly 1.25 and no border is left.
    const struct {
        int width, height;
        IntPoint layout;
    } cases[] = {{1920, 1080, {1280, 752}}, {1280, 752, {1280, 752}},  {1024, 600, {1024, 600}},
                 {1024, 768, {1024, 768}},  {1600, 1200, {1024, 768}}, {1280, 1140, {1024, 912}},
                 {3840, 2160, {1280, 752}}};
    for (const auto& c : cases)
        EXPECT_EQ(Window::bestLayout(c.width, c.height), c.layout) << c.width << " x " << c.height;
}

// Some desktops first give a new window the height 0.
TEST(Window, AHeightOfZeroIsAccepted) {
    Stage stage(1280, 752);
    StageView view(stage);
    // A scale taken from the height alone would be 0 here, and a matrix with that scale has no
    // inverse.
    view.fit(1280, 0);
    EXPECT_GT(view.matrix().a, 0);
}

// The window exists only in memory: events are pushed into SDL's queue, and pixels are read from SDL's
// surface.
TEST(Window, ScalesInputAndPicturesToTheWindowsSize) {
    Stage stage;
    Window window(stage, {.software = true, .layout = {1024, 600}});
    EXPECT_EQ(stage.stageWidth(), 1024);
    SDL_Window* const system = SDL_GetWindowFromID(1);
    ASSERT_TRUE(system);
    SDL_SetWindowSize(system, 2148, 1200);  // twice the stage's size, plus 50 pixels at the left and right

    FilledRectangle box(100, 100, 0xFF3060C0);
    TextField field;
    field.setSize(200, 20);
    field.setInput(InputRules{});
    field.x = 300;
    stage.add(box);
    stage.add(field);

    // The scale is 2, the smaller of 2148 / 1024 and 1200 / 600. The click is thus at (750 - 50) /
    // 2 = 350 and 10 / 2 = 5, inside the field, which gives it the focus for the text that
    // follows.
    SDL_Event event = {};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 750;
    event.button.y = 10;
    SDL_PushEvent(&event);
    window.readInput();
    EXPECT_EQ(stage.pointer(), (Point{350, 5}));
    // SDL_Event is a union, so it is cleared before each use; otherwise bytes of the former event
    // would be read as fields of the new one.
    event = {};
    event.type = SDL_TEXTINPUT;
    std::strcpy(event.text.text, "é");
    SDL_PushEvent(&event);
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_a;
    event.key.keysym.mod = KMOD_LCTRL;  // Ctrl isn't held any more when the event is read
    SDL_PushEvent(&event);
    event = {};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);
    // Reads the three events in the order they were pushed: the text must be there before Ctrl+A
    // can select it.
    window.readInput();
    EXPECT_EQ(field.text(), "é");
    EXPECT_EQ(field.selectedText(), "é");
    EXPECT_TRUE(window.closed());

    window.draw();
    // The box covers the window's columns 50 to 249: 60 is the stage's 5, 240 is 95, and 260 is
    // 105, just beside the box.
    EXPECT_EQ(shownAt(60, 100), 0x3060C0u);
    EXPECT_EQ(shownAt(240, 190), 0x3060C0u);
    EXPECT_EQ(shownAt(260, 190), 0u);
    for (const int x : {0, 40, 2110, 2147}) EXPECT_NE(shownAt(x, 190), 0u) << x;  // the border
}

TEST(Window, KeyboardShortcutsWorkWithNonLatinKeyboards) {
    Stage stage;
    Window window(stage, {.software = true});
    TextField field;
    field.setInput(InputRules{});
    stage.add(field);
    stage.input.focus(&field);
    for (const int modifiers : {0, int{KMOD_LCTRL}}) {
        SDL_Event event = {};
        event.type = SDL_KEYDOWN;
        // The keycode is the letter ф (U+0444), so only the scancode tells that this is the key of
        // A.
        event.key.keysym = {SDL_SCANCODE_A, 0x444, static_cast<uint16_t>(modifiers), 0};
        SDL_PushEvent(&event);
        event = {};
        event.type = SDL_TEXTINPUT;
        std::strcpy(event.text.text, "ф");
        SDL_PushEvent(&event);
    }
    window.readInput();
    // The text event after Ctrl+A must be ignored. If it were typed, it would replace the selected
    // letter, and nothing would be selected afterwards.
    EXPECT_EQ(field.text(), "ф");
    EXPECT_EQ(field.selectedText(), "ф");
}

TEST(Window, UsesTheSoftwareRendererIfTheGraphicsCardFails) {
    // The window isn't told to use software, so it takes its usual way, and the failing
    // SDL_CreateTexture above forces it to change over. The hint is reset below because it would
    // also affect later tests.
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "software");  // acts as the graphics card
    Stage stage;
    Window window(stage, {.layout = {1024, 600}});
    SDL_ResetHint(SDL_HINT_RENDER_DRIVER);
    FilledRectangle box(100, 100, 0xFF3060C0);
    stage.add(box);
    window.draw();
    EXPECT_EQ(shownAt(50, 50), 0x3060C0u);
}

TEST(Window, ReducesTheDensityIfDrawingIsTooSlow) {
    struct SlowBox : FilledRectangle {
        using FilledRectangle::FilledRectangle;
        void paint(Painter& painter, const RenderState& state) const override {
            // Longer than a frame lasts at 60 frames per second, which is about 16.7 milliseconds.
            std::this_thread::sleep_for(std::chrono::milliseconds(21));
            FilledRectangle::paint(painter, state);
        }
    };
    Stage stage;
    Window window(stage, {.software = true, .layout = {1024, 600}});
    // One and a half times the layout; the density is the next whole number, 2.
    window.setSize({1536, 900});
    SlowBox box(100, 100, 0xFF3060C0);
    stage.add(box);
    window.draw();
    EXPECT_EQ(Sheet::density(), 2);
    for (int i = 0; i < 20; ++i) {
        // Moving the box makes each frame differ from the last, so there is a reason to paint it
        // again.
        ++box.x;
        window.draw();
    }
    EXPECT_EQ(Sheet::density(), 1);
}

// The system sends repeated events for a key that is held down.
TEST(Window, KeyRepeatOnlyAffectsTextInput) {
    struct KeyRecorder : Listener {
        void onKey(KeyEvent& event) { codes += std::to_string(event.code) + ' '; }
        std::string codes;
    } recorder;
    Stage stage;
    Window window(stage, {.software = true});
    stage.keyDown.add(recorder, &KeyRecorder::onKey);
    TextField field;
    field.setInput(InputRules{});
    field.setText("abcd");
    stage.add(field);
    const auto hold = [&](SDL_Keycode key) {
        SDL_Event event = {};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = key;
        // Pushes one first press, with repeat 0, and two repeats. SDL copies the event into its
        // queue, so the same variable can be changed and pushed again.
        for (event.key.repeat = 0; event.key.repeat < 3; ++event.key.repeat) SDL_PushEvent(&event);
        window.readInput();
        // Returns the recorded codes and empties them for the next key.
        return std::exchange(recorder.codes, {});
    };
    EXPECT_EQ(hold(SDLK_x), "88 ");
    stage.input.focus(&field);
    EXPECT_EQ(hold(SDLK_RETURN), "13 ");
    // Backspace edits the focused field, so its repeats count: three of them leave "a" of "abcd".
    // Return gives one code even with the focus.
    EXPECT_EQ(hold(SDLK_BACKSPACE), "8 8 8 ");
    EXPECT_EQ(field.text(), "a");
}

TEST(Window, RemembersItsNormalSizeWhileFullScreen) {
    Stage stage;
    Window window(stage, {.software = true, .state = {.size = {900, 620}, .fullScreen = true}});
    // Handles the events that came from opening the window; a full-screen size among them must not
    // replace the remembered one.
    window.readInput();
    int width = 0;
    SDL_GetWindowSize(SDL_GetWindowFromID(1), &width, nullptr);
    EXPECT_GT(width, 900);
    EXPECT_TRUE(window.state().fullScreen);
    EXPECT_EQ(window.state().size, (IntPoint{900, 620}));
}
