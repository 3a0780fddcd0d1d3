/*
 * Shows the stage in an SDL window and turns SDL's events into input for it. Opening picks a
 * layout, creates the window and decides whether the graphics card or the CPU draws; a failing
 * graphics card later switches to the CPU for good. Whenever the size, the renderer or the drawing
 * resolution changes, updateSize() derives the view, the pixel ratio and the CPU picture's size
 * again, and both the drawing and the conversion of pointer positions rely on these. Frames
 * without changes are skipped unless m_needsRedraw is set.
 */
#include "display/window.h"

#include <fmt/format.h>

#include <array>
#include <chrono>
#include <cmath>

#include "base/errors.h"
#include "base/log.h"
#include "display/text_field.h"

namespace qor {
namespace {

constexpr Logger logger("display.Window");

// The first entry is also the desktop size that open() assumes until SDL reports the real one.
constexpr std::array<IntPoint, 4> LAYOUTS = {{{1280, 752}, {1024, 768}, {1024, 600}, {1024, 912}}};

// Returns 0 for keys the game doesn't know, and handleKey() ignores those. Letters become capitals
// whether or not Shift is held: SDLK_a (97) gives 'A' (65).
int keyCode(const SDL_Keysym& pressed) {
    const SDL_Keycode key = pressed.sym;
    // For letters of other alphabets, use the Latin letter on the same key.
    const bool isForeign = key > 127 && !(key & SDLK_SCANCODE_MASK);
    // On a Russian keyboard, the key at the position of A sends a Cyrillic letter, but its
    // scancode is still SDL_SCANCODE_A, so this returns 'A'. Arrow keys and the like also have
    // codes above 127, but they carry SDLK_SCANCODE_MASK and go on to the table.
    if (isForeign && pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z)
        return pressed.scancode - SDL_SCANCODE_A + 'A';
    if (key >= SDLK_a && key <= SDLK_z) return key - SDLK_a + 'A';
    if (key >= SDLK_0 && key <= SDLK_9) return key;
    constexpr std::pair<SDL_Keycode, int> OTHERS[] = {
        {SDLK_BACKSPACE, Key::BACKSPACE}, {SDLK_TAB, Key::TAB},
        {SDLK_RETURN, Key::ENTER},        {SDLK_KP_ENTER, Key::ENTER},
        {SDLK_LSHIFT, Key::SHIFT},        {SDLK_RSHIFT, Key::SHIFT},
        {SDLK_LCTRL, Key::CONTROL},       {SDLK_RCTRL, Key::CONTROL},
        {SDLK_ESCAPE, Key::ESCAPE},       {SDLK_END, Key::END},
        {SDLK_HOME, Key::HOME},           {SDLK_LEFT, Key::LEFT},
        {SDLK_RIGHT, Key::RIGHT},         {SDLK_DELETE, Key::DELETE},
        {SDLK_AC_BACK, Key::BACK}};
    for (const auto& [from, to] : OTHERS)
        if (from == key) return to;
    return 0;
}

// The std::string makes this compare the characters; two C strings would compare their addresses.
bool isOnWayland() { return SDL_GetCurrentVideoDriver() == std::string("wayland"); }

// If the CPU emulates OpenGL, the game's own software renderer is faster. But Wayland shows nothing without
// OpenGL, and the player may have chosen a render driver.
bool shouldUseSoftwareRenderer() {
    if (isOnWayland() || SDL_GetHint(SDL_HINT_RENDER_DRIVER)) return false;
    // Looking up OpenGL functions needs a current OpenGL context, so this must run after the
    // renderer has been created. If there is no such function or name, the answer is false and the
    // graphics card is kept.
    const auto getString = reinterpret_cast<const char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
    constexpr unsigned GL_RENDERER = 0x1F01;
    const char* const name = getString ? getString(GL_RENDERER) : nullptr;
    return name && std::string(name).starts_with("llvmpipe");
}

}  // namespace

// Scores each layout by the share of the area it fills, minus 0.05 for each doubling or halving.
// For 1920 x 1080, the layout 1024 x 600 fills 0.96 at scale 1.8 and scores about 0.918. 1280 x
// 752 fills only 0.957, but at scale 1.44, so it scores about 0.931 and wins.
IntPoint Window::bestLayout(int width, int height) {
    IntPoint best = LAYOUTS[0];
    double highest = 0;
    for (const IntPoint layout : LAYOUTS) {
        const double scale = std::min(double(width) / layout._x, double(height) / layout._y);
        const double filled = layout._x * scale * layout._y * scale / (double(width) * height);
        // If two layouts fill the area almost equally well, prefer the one that is scaled less.
        const double score = filled - 0.05 * std::abs(std::log2(scale));
        if (score <= highest) continue;
        highest = score;
        best = layout;
    }
    return best;
}

Window::Window(Stage& stage, const WindowOptions& options)
    : m_stage(stage), m_view(stage), m_softwareRenderer(stage) {
    // handle() makes the first finger act as the mouse itself. If SDL did so too, each tap would
    // press twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else SDL truncates long IME text
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw Error(fmt::format("there is no display to show the game on: {}", SDL_GetError()));
    // The destructor doesn't run if the constructor throws, so the video subsystem has to be shut
    // down here.
    try {
        // Without a desktop, SDL may choose a driver that shows nothing.
        const std::string driver = SDL_GetCurrentVideoDriver();
        // A driver that was chosen with the environment variable is accepted, even if it shows
        // nothing.
        if ((driver == "offscreen" || driver == "dummy" || driver == "evdev") &&
            !SDL_getenv("SDL_VIDEODRIVER"))
            throw Error("there is no display to show the game on: start it from a desktop");
        open(options);
    } catch (...) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw;
    }
}

void Window::open(const WindowOptions& options) {
    SDL_Rect desktop = {0, 0, LAYOUTS[0]._x, LAYOUTS[0]._y};
    m_state = options.state;
    if (m_state.fullScreen)
        SDL_GetDisplayBounds(0, &desktop);
    else
        SDL_GetDisplayUsableBounds(0, &desktop);
    const IntPoint layout = options.layout._x > 0 ? options.layout : bestLayout(desktop.w, desktop.h);
    m_stage.setSize(layout._x, layout._y);
    // On large monitors, open the window at a multiple of the screen layout's size.
    double scale = std::min(double(desktop.w) / layout._x, double(desktop.h) / layout._y);
    // With 3840 x 2100 usable units and the layout 1280 x 752, the scale 2.79 becomes 2 and the
    // window 2560 x 1504. Scales below 1 stay as they are, because rounding down would give 0.
    if (scale > 1) scale = std::floor(scale);

    // This is a reference, so the corrections below go straight into m_state.
    IntPoint& size = m_state.size;
    if (size._x <= 0 || size._y <= 0)
        size = {static_cast<int>(layout._x * scale), static_cast<int>(layout._y * scale)};
    // The saved size may be from a larger monitor.
    size = {std::min(size._x, desktop.w), std::min(size._y, desktop.h)};
    // Create the window hidden, because creating the renderer may replace it.
    m_window =
        SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size._x,
                         size._y, SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!m_window) throw Error(fmt::format("can't open the window: {}", SDL_GetError()));
    if (!options.software) {
        m_renderer = SDL_CreateRenderer(m_window, -1, SDL_RENDERER_ACCELERATED);
        // This check needs the renderer that was just created, because it asks that renderer's
        // OpenGL context for its name.
        if (m_renderer && shouldUseSoftwareRenderer()) {
            closeGpuRenderer();
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");  // else SDL still uses OpenGL
        } else if (m_renderer) {
            m_gpuRenderer = std::make_unique<GpuRenderer>(m_renderer);
        } else {
            logger.warn("can't use the graphics card, so the CPU draws the game: {}", SDL_GetError());
        }
    }
    setVSync(true);
    if (!options.icon.empty()) setIcon(options.icon);
    SDL_SetWindowMinimumSize(m_window, layout._x / 2, layout._y / 2);
    m_arrowCursor = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_ARROW);
    m_handCursor = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
    SDL_StopTextInput();
    // The first draw() needs the view and the software renderer's size, which are set here.
    updateSize();
    // Maximise the window only after it has shown a picture. Else some desktops maximise or restore it to a
    // wrong size.
    SDL_ShowWindow(m_window);
    draw();
    // updateSize() has overwritten m_state with the flags of the hidden window, which is neither
    // maximised nor full screen. So the wanted state is read from the options again.
    m_state.maximised = options.state.maximised;
    if (m_state.maximised) SDL_MaximizeWindow(m_window);
    if (options.state.fullScreen) SDL_SetWindowFullscreen(m_window, SDL_WINDOW_FULLSCREEN_DESKTOP);
}

Window::~Window() {
    // Members are destroyed only after this body, which would be too late for the GpuRenderer: it
    // must go before the SDL renderer, and that before the window.
    closeGpuRenderer();
    SDL_FreeCursor(m_arrowCursor);
    SDL_FreeCursor(m_handCursor);
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// Also switches to drawing with the CPU, since the other methods test these two pointers. SDL
// doesn't allow a window surface while the window has a renderer, so this must come before
// drawWithoutGpu(). Calling it twice does no harm.
void Window::closeGpuRenderer() {
    m_gpuRenderer.reset();
    if (m_renderer) SDL_DestroyRenderer(m_renderer);
    m_renderer = nullptr;
}

// Wayland doesn't need VSync. It is off while the window has no focus, because some desktops let a covered
// window wait forever for VSync, which would stop the battle.
void Window::setVSync(bool hasFocus) {
    if (m_gpuRenderer) SDL_RenderSetVSync(m_renderer, hasFocus && !isOnWayland());
}

// Some desktops forget that a window was maximised before it became full screen.
void Window::toggleFullScreen() {
    if (m_state.fullScreen && m_state.maximised) SDL_MaximizeWindow(m_window);
    // m_state isn't changed here. updateSize() reads the new flags when SDL reports the size
    // change.
    SDL_SetWindowFullscreen(m_window, m_state.fullScreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Window::setIcon(const std::string& file) {
    const std::shared_ptr<BitmapData> picture = readPng(file);
    // The surface only borrows the pixels, so `picture` must live until the surface is freed. SDL
    // keeps its own copy of the icon.
    SDL_Surface* const icon =
        SDL_CreateRGBSurfaceWithFormatFrom(picture->row(0), picture->width(), picture->height(), 32,
                                           picture->width() * 4, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetWindowIcon(m_window, icon);
    SDL_FreeSurface(icon);
}

void Window::setSize(IntPoint size) {
    SDL_SetWindowSize(m_window, size._x, size._y);
    updateSize();
}

// Must run after each change of the window's size, the renderer or m_isDoubleDensity.
void Window::updateSize() {
    int units = 1, high = 1;
    SDL_GetWindowSize(m_window, &units, &high);
    const uint32_t flags = SDL_GetWindowFlags(m_window);
    m_state.fullScreen = flags & SDL_WINDOW_FULLSCREEN_DESKTOP;
    // In full screen, the earlier maximised flag and window size are kept, so that
    // toggleFullScreen() and the saved state can return to them.
    if (!m_state.fullScreen) m_state.maximised = flags & SDL_WINDOW_MAXIMIZED;
    if (!m_state.fullScreen && !m_state.maximised) m_state.size = {units, high};
    int width = 0, height = 0;
    if (m_renderer)
        SDL_GetRendererOutputSize(m_renderer, &width, &height);
    else
        SDL_GetWindowSizeInPixels(m_window, &width, &height);
    // On a desktop scaled to 200%, a window of 1280 units has 2560 pixels, which gives 2. The
    // minimum of 1 prevents a division by zero.
    m_pixelsPerUnit = double(width) / std::max(1, units);
    m_view.fit(width, height);
    // The software renderer draws unscaled pictures, because it is faster to scale the finished frame once.
    const double scale = m_view.matrix().a, drawn = (scale > 1 && m_isDoubleDensity ? 2 : 1) / scale;
    if (!m_gpuRenderer) m_softwareRenderer.setSize({roundHalfUp(width * drawn), roundHalfUp(height * drawn)});
    m_needsRedraw = true;
}

// Takes desktop units, as SDL's mouse events do. Rounding down keeps a point just left of the
// stage outside: -0.5 becomes -1, while a plain cast would make it 0.
Point Window::toStage(double x, double y) const {
    const Point at = m_view.matrix().inverse()(Point{x * m_pixelsPerUnit, y * m_pixelsPerUnit});
    return {std::floor(at.x), std::floor(at.y)};
}

// With a null pointer, SDL leaves the event in the queue, so the next readInput() still gets it.
// An event ends the wait early.
void Window::wait(int milliseconds) { SDL_WaitEventTimeout(nullptr, milliseconds); }

void Window::readInput() {
    for (SDL_Event event; SDL_PollEvent(&event);) handle(event);
    // This comes after the whole queue, because the events may have moved the focus.
    updateTextInput();
}

void Window::handle(const SDL_Event& event) {
    Input& input = m_stage.input;
    // Key events contain their modifier keys. SDL_GetModState() may already be newer.
    const bool isKey = event.type == SDL_KEYDOWN || event.type == SDL_KEYUP;
    const int modifiers = isKey ? event.key.keysym.mod : static_cast<int>(SDL_GetModState());
    input.setModifiers(modifiers & KMOD_CTRL, modifiers & KMOD_SHIFT);
    // SDL gives finger positions as fractions of the window. toStage() expects units, so the pixel
    // position is divided first: 0.5 of 2560 pixels at 2 pixels per unit is 640.
    const auto finger = [&] {
        return toStage(event.tfinger.x * m_view.size()._x / m_pixelsPerUnit,
                       event.tfinger.y * m_view.size()._y / m_pixelsPerUnit);
    };
    const auto inside = [&](Point at) {
        return at.x >= 0 && at.y >= 0 && at.x < m_stage.stageWidth() && at.y < m_stage.stageHeight();
    };
    switch (event.type) {
        case SDL_QUIT:
            m_closed = true;
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED ||
                event.window.event == SDL_WINDOWEVENT_MAXIMIZED ||
                event.window.event == SDL_WINDOWEVENT_RESTORED)
                updateSize();
            if (event.window.event == SDL_WINDOWEVENT_EXPOSED) m_needsRedraw = true;
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) setVSync(true);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) setVSync(false);
            if (event.window.event == SDL_WINDOWEVENT_LEAVE) input.leaveWindow();
            break;
        case SDL_RENDER_TARGETS_RESET:
        case SDL_RENDER_DEVICE_RESET:
            // The textures may be lost after a reset, so the cached ones can't be used any more.
            if (m_gpuRenderer) m_gpuRenderer->clearCache();
            m_needsRedraw = true;
            break;
        case SDL_MOUSEMOTION:
            input.move(toStage(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_LEFT) input.press(toStage(event.button.x, event.button.y));
            break;
        case SDL_MOUSEBUTTONUP: {
            const Point at = toStage(event.button.x, event.button.y);
            if (event.button.button == SDL_BUTTON_LEFT) input.release(at, !inside(at));
            break;
        }
        case SDL_MOUSEWHEEL:
            // SDL counts scrolling up as positive, the stage's input gets it as negative.
            input.wheel(-event.wheel.preciseY);
            break;
        // The first finger also acts as the mouse pointer.
        case SDL_FINGERDOWN:
            input.touchBegin(static_cast<int>(event.tfinger.fingerId), finger());
            // Further fingers only send touches. When the pointer finger lifts, those still down
            // don't replace it; the next finger to go down does.
            if (m_isPointerFingerDown) break;
            m_isPointerFingerDown = true;
            m_pointerFinger = event.tfinger.fingerId;
            input.press(finger(), true);
            break;
        case SDL_FINGERMOTION:
            input.touchMove(static_cast<int>(event.tfinger.fingerId), finger());
            if (m_isPointerFingerDown && m_pointerFinger == event.tfinger.fingerId) input.move(finger());
            break;
        case SDL_FINGERUP:
            input.touchEnd(static_cast<int>(event.tfinger.fingerId), finger());
            if (!m_isPointerFingerDown || m_pointerFinger != event.tfinger.fingerId) break;
            m_isPointerFingerDown = false;
            input.release(finger());
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            handleKey(event.key);
            break;
        case SDL_TEXTINPUT:
            // Else a shortcut such as Ctrl+C could also type its letter.
            if (!m_isCtrlHeld) input.type(event.text.text);
            break;
        case SDL_TEXTEDITING:
            input.compose(event.edit.text, event.edit.start);
            break;
        case SDL_TEXTEDITING_EXT:
            input.compose(event.editExt.text, event.editExt.start);
            // The text of this event is allocated separately and belongs to the receiver, unlike
            // that of SDL_TEXTEDITING.
            SDL_free(event.editExt.text);
            break;
        default:
            break;
    }
}

void Window::handleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode key = event.keysym.sym;
    const bool down = event.type == SDL_KEYDOWN;
    // This is set before the early returns below, because handle() needs it for the text event
    // that follows.
    m_isCtrlHeld = event.keysym.mod & KMOD_CTRL;
    if (key == SDLK_F11 || (key == SDLK_RETURN && (event.keysym.mod & KMOD_ALT))) {
        if (down && !event.repeat) toggleFullScreen();
        // Releases and repeats end here too, so the game doesn't see Enter while Alt is held.
        return;
    }
    const int code = keyCode(event.keysym);
    if (code == 0) return;
    // Repeats are useful while editing, for example to delete with Backspace, but a held Enter or
    // Escape must still act once.
    const bool writes = m_stage.input.isEditingText() && code != Key::ENTER && code != Key::ESCAPE;
    if (event.repeat && !writes) return;  // a held key must not toggle panels repeatedly
    if (down)
        m_stage.input.keyDown(code);
    else
        m_stage.input.keyUp(code);
}

// Enables the input method (IME) while an input field has the focus, and tells it where the caret is.
void Window::updateTextInput() {
    const bool writing = m_stage.input.isEditingText();
    if (writing != m_isTextInputActive) {
        m_isTextInputActive = writing;
        writing ? SDL_StartTextInput() : SDL_StopTextInput();
    }
    if (!writing) return;
    if (const auto* field = dynamic_cast<const TextField*>(&m_stage.input.focused())) {
        // The caret goes from the field to the stage, then to pixels and finally to units. A caret
        // 1 pixel wide at 2 pixels per unit would be cut to 0, hence the added 1 below.
        const Rectangle caret = (m_view.matrix() * field->toRoot())(field->caret());
        const auto unit = [&](double value) { return static_cast<int>(value / m_pixelsPerUnit); };
        const SDL_Rect area = {unit(caret.x), unit(caret.y), unit(caret.width) + 1, unit(caret.height)};
        SDL_SetTextInputRect(&area);
    }
}

void Window::draw() {
    if (const bool hand = m_stage.input.handCursor(); hand != m_showsHandCursor) {
        m_showsHandCursor = hand;
        SDL_SetCursor(hand ? m_handCursor : m_arrowCursor);
    }
    if (!m_gpuRenderer) return drawWithoutGpu();

    m_list.begin();
    Painter painter(m_list);
    m_view.paint(painter);
    // The list is still built for each frame, since end() tells whether there is something to
    // show.
    if (!m_list.end() && !m_needsRedraw) return;
    try {
        drawWithGpu();
        SDL_RenderPresent(m_renderer);
    } catch (const Error& error) {
        logger.warn("the graphics card has failed, so the CPU draws the game now: {}", error.what());
        // The order matters: without the GPU renderer, updateSize() gives the software renderer
        // its size, which it didn't maintain before, and requests a full redraw.
        closeGpuRenderer();
        updateSize();
        drawWithoutGpu();
    }
}

// Only fills the back buffer; the caller must present it. The background colour is split into
// bytes, so 0x336699 becomes 0x33, 0x66 and 0x99.
void Window::drawWithGpu() {
    m_needsRedraw = false;
    const uint32_t color = m_stage.backgroundColor;
    SDL_SetRenderDrawColor(m_renderer, color >> 16 & 255, color >> 8 & 255, color & 255, 255);
    SDL_RenderClear(m_renderer);
    m_gpuRenderer->draw(m_list);
}

void Window::drawWithoutGpu() {
    const auto start = std::chrono::steady_clock::now();
    // draw() is called first on purpose, so that the picture is up to date even if a redraw is
    // already pending.
    if (!m_softwareRenderer.draw() && !m_needsRedraw) return;
    SDL_Surface* const window = SDL_GetWindowSurface(m_window);
    if (!window) return;  // SDL has no surface while the window is being resized
    // Cleared only once there is a surface, so a redraw that found none is tried again in the next
    // frame.
    m_needsRedraw = false;
    const BitmapData& pixels = m_softwareRenderer.pixels();
    // This surface shares the renderer's pixels without copying them. It is only read, which is
    // why the const_cast is acceptable.
    SDL_Surface* const picture =
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint32_t*>(pixels.row(0)), pixels.width(),
                                           pixels.height(), 32, pixels.width() * 4, SDL_PIXELFORMAT_XRGB8888);
    if (window->w == pixels.width())
        SDL_BlitSurface(picture, nullptr, window, nullptr);
    else if (SDL_SoftStretchLinear(picture, nullptr, window, nullptr) != 0)
        SDL_BlitScaled(picture, nullptr, window, nullptr);  // this also converts between pixel formats
    SDL_FreeSurface(picture);
    SDL_UpdateWindowSurface(m_window);
    adaptDensity(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
}

// Slow machines draw at the normal resolution, because twice the resolution takes three times as long.
void Window::adaptDensity(double milliseconds) {
    // The gap between the limits prevents constant switching. At 21 ms per frame the resolution
    // drops, and a third of that, 7 ms, is still too slow to switch back. Below 5 ms, triple the
    // time stays under 15.
    constexpr double MAX_DRAW_TIME = 20, MIN_DRAW_TIME = 5;  // milliseconds; a frame lasts 33
    constexpr int MIN_FRAMES = 20;  // slow or fast frames in a row before the resolution changes
    // One frame on the right side of the limit restarts the count.
    m_framesOffPace = (m_isDoubleDensity ? milliseconds > MAX_DRAW_TIME : milliseconds < MIN_DRAW_TIME)
                          ? m_framesOffPace + 1
                          : 0;
    if (m_framesOffPace < MIN_FRAMES) return;
    m_framesOffPace = 0;
    m_isDoubleDensity = !m_isDoubleDensity;
    updateSize();
}

std::unique_ptr<BitmapData> Window::screenshot() {
    auto picture = std::make_unique<BitmapData>(m_view.size()._x, m_view.size()._y, 0xFF000000);
    // This brings the picture up to date and may fall back to the CPU, so the renderer is tested
    // only afterwards. The CPU's picture is returned at its own resolution, which can differ from
    // the window's.
    draw();
    if (!m_gpuRenderer) return std::make_unique<BitmapData>(m_softwareRenderer.pixels());
    // The back buffer is undefined after presenting, so the frame is drawn again and read before
    // it is presented.
    drawWithGpu();
    SDL_RenderReadPixels(m_renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, picture->row(0),
                         picture->width() * 4);
    SDL_RenderPresent(m_renderer);
    return picture;
}

}  // namespace qor
