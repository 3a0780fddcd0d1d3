#pragma once

#include <memory>
#include <string>

#include "display/gpu_renderer.h"
#include "display/main_loop.h"
#include "display/software_renderer.h"

namespace qor {

// How it stands on the desktop.
struct WindowState {
    IntPoint size = {};  // beside other windows, in units of the desktop; 0, 0: as large as looks sharp
    bool maximised = false, fullScreen = false;
};

struct WindowOptions {
    std::string title = "Qor";
    std::string icon = {};  // a PNG file
    bool software = false;  // draw without the graphics card
    IntPoint layout = {};   // one of the four; 0, 0: the one that suits the screen best
    WindowState state = {};
};

// The game on the desktop. It has one of four layouts for its whole run; the window shows it as large as
// fits, in proportion, with text and lines as sharp as the monitor. F11 and Alt+Enter change to full screen
// and back.
class Window : public Screen {
public:
    // Sets the stage's size. Without a display it throws an Error that says so.
    Window(Stage& stage, const WindowOptions& options);
    ~Window() override;

    void readInput() override;
    void draw() override;
    void wait(int milliseconds) override;
    bool closed() const override { return m_closed; }

    const WindowState& state() const { return m_place; }

    void setSize(IntPoint size);
    std::unique_ptr<BitmapData> picture();  // what the card shows

    // The layout that fills most of an area.
    static IntPoint bestLayout(int width, int height);

private:
    void open(const WindowOptions& options);
    void handle(const SDL_Event& event);
    void handleKey(const SDL_KeyboardEvent& event);
    void followScreen(bool hasFocus);
    void changeFullScreen();
    void setIcon(const std::string& file);
    void measure();
    Point toStage(double x, double y) const;
    void followWriting();
    void drawByCard();
    void leaveCard();
    void drawWithoutCard();
    void suitPace(double milliseconds);

    Stage& m_stage;
    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    std::unique_ptr<GpuRenderer> m_card;
    DrawList m_list;
    StageView m_view;
    SoftwareRenderer m_memory;  // without the card
    bool m_isFine = true;       // likewise: twice as many pixels each way as the layout
    int m_unsuited = 0;         // pictures in a row that speak for the other way
    SDL_Cursor *m_arrow = nullptr, *m_hand = nullptr;

    WindowState m_place;   // what it returns to is kept while it fills the screen
    double m_density = 1;  // pixels for each unit of the desktop
    bool m_closed = false, m_stale = true, m_writing = false, m_showsHand = false;
    bool m_commanding = false;  // with Ctrl: of some keyboards such letters come as text too
    bool m_fingerDown = false;
    SDL_FingerID m_finger = 0;
};

}  // namespace qor
