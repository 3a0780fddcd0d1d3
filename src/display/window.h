#pragma once

#include <memory>
#include <string>

#include "display/gpu_renderer.h"
#include "display/main_loop.h"
#include "display/software_renderer.h"

namespace qor {

struct WindowState {
    // The size of the window while it is neither maximised nor full screen, in units of the desktop, which
    // can be larger than pixels. 0, 0 chooses a size.
    IntPoint size = {};
    bool maximised = false, fullScreen = false;
};

struct WindowOptions {
    std::string title = "Qor";
    std::string icon = {};  // a PNG file
    bool software = false;  // draw without the graphics card
    IntPoint layout = {};   // the size of a screen layout; 0, 0 chooses the best one
    WindowState state = {};
};

// The window chooses a screen layout when it opens; later size changes only scale the stage. F11 and
// Alt+Enter toggle full screen.
class Window : public Screen {
public:
    // Sets the stage's size to that of the screen layout. Throws an Error if there is no display.
    Window(Stage& stage, const WindowOptions& options);
    ~Window() override;

    void readInput() override;
    void draw() override;
    void wait(int milliseconds) override;
    bool closed() const override { return m_closed; }

    const WindowState& state() const { return m_state; }

    void setSize(IntPoint size);
    std::unique_ptr<BitmapData> screenshot();

    // Returns the size of the screen layout that best fills an area of `width` x `height` pixels.
    static IntPoint bestLayout(int width, int height);

private:
    void open(const WindowOptions& options);
    void handle(const SDL_Event& event);
    void handleKey(const SDL_KeyboardEvent& event);
    void setVSync(bool hasFocus);
    void toggleFullScreen();
    void setIcon(const std::string& file);
    void updateSize();
    Point toStage(double x, double y) const;
    void updateTextInput();
    void drawWithGpu();
    void closeGpuRenderer();
    void drawWithoutGpu();
    void adaptDensity(double milliseconds);

    Stage& m_stage;
    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    std::unique_ptr<GpuRenderer> m_gpuRenderer;
    DrawList m_list;
    StageView m_view;
    SoftwareRenderer m_softwareRenderer;  // used if m_gpuRenderer is null
    bool m_isDoubleDensity = true;        // whether m_softwareRenderer draws at twice the normal resolution
    // Successive frames that were too slow for double resolution, or fast enough to switch to it.
    int m_framesOffPace = 0;
    SDL_Cursor *m_arrowCursor = nullptr, *m_handCursor = nullptr;

    WindowState m_state;
    double m_pixelsPerUnit = 1;  // the desktop's units can be larger than pixels
    bool m_closed = false, m_needsRedraw = true, m_isTextInputActive = false, m_showsHandCursor = false;
    bool m_isCtrlHeld = false;
    bool m_isPointerFingerDown = false;
    SDL_FingerID m_pointerFinger = 0;
};

}  // namespace qor
