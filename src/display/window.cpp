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

constexpr std::array<IntPoint, 4> LAYOUTS = {{{1280, 752}, {1024, 768}, {1024, 600}, {1024, 912}}};

int keyCode(const SDL_Keysym& pressed) {
    const SDL_Keycode key = pressed.sym;
    // Other letters than Latin ones stand for those that share their keys.
    const bool isForeign = key > 127 && !(key & SDLK_SCANCODE_MASK);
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

bool onWayland() { return SDL_GetCurrentVideoDriver() == std::string("wayland"); }

// Where the system can't use the card, the processor plays one, which takes seven times as long as to draw
// without; but Wayland shows nothing without one. Who names a driver in SDL_RENDER_DRIVER gets it.
bool isEmulated() {
    if (onWayland() || SDL_GetHint(SDL_HINT_RENDER_DRIVER)) return false;
    const auto getString = reinterpret_cast<const char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
    constexpr unsigned GL_RENDERER = 0x1F01;
    const char* const name = getString ? getString(GL_RENDERER) : nullptr;
    return name && std::string(name).starts_with("llvmpipe");
}

}  // namespace

IntPoint Window::bestLayout(int width, int height) {
    IntPoint best = LAYOUTS[0];
    double highest = 0;
    for (const IntPoint layout : LAYOUTS) {
        const double scale = std::min(double(width) / layout._x, double(height) / layout._y);
        const double filled = layout._x * scale * layout._y * scale / (double(width) * height);
        // Of two that fill it alike, the one that needs less scaling.
        const double score = filled - 0.05 * std::abs(std::log2(scale));
        if (score <= highest) continue;
        highest = score;
        best = layout;
    }
    return best;
}

Window::Window(Stage& stage, const WindowOptions& options) : m_stage(stage), m_view(stage), m_memory(stage) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else only the end of long ones comes
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw Error(fmt::format("there is no display to show the game on: {}", SDL_GetError()));
    try {
        // Without a desktop SDL may draw into nowhere, which is right only when somebody asks for it.
        const std::string driver = SDL_GetCurrentVideoDriver();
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
    m_place = options.state;
    if (m_place.fullScreen)
        SDL_GetDisplayBounds(0, &desktop);
    else
        SDL_GetDisplayUsableBounds(0, &desktop);
    const IntPoint layout = options.layout._x > 0 ? options.layout : bestLayout(desktop.w, desktop.h);
    m_stage.setSize(layout._x, layout._y);
    // On very fine monitors the window begins larger; on small ones it fits.
    double scale = std::min(double(desktop.w) / layout._x, double(desktop.h) / layout._y);
    if (scale > 1) scale = std::floor(scale);

    IntPoint& size = m_place.size;
    if (size._x <= 0 || size._y <= 0)
        size = {static_cast<int>(layout._x * scale), static_cast<int>(layout._y * scale)};
    size = {std::min(size._x, desktop.w), std::min(size._y, desktop.h)};  // the desktop may have shrunk since
    // Hidden until it can show a picture: the card's renderer may open another one in its place.
    m_window =
        SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size._x,
                         size._y, SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!m_window) throw Error(fmt::format("the window can't be opened: {}", SDL_GetError()));
    if (!options.software) {
        m_renderer = SDL_CreateRenderer(m_window, -1, SDL_RENDERER_ACCELERATED);
        if (m_renderer && isEmulated()) {
            leaveCard();
            SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");  // else it still takes part
        } else if (m_renderer) {
            m_card = std::make_unique<GpuRenderer>(m_renderer);
        } else {
            logger.warn("the graphics card can't be used, drawing goes on without it: {}", SDL_GetError());
        }
    }
    followScreen(true);
    if (!options.icon.empty()) setIcon(options.icon);
    SDL_SetWindowMinimumSize(m_window, layout._x / 2, layout._y / 2);
    m_arrow = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_ARROW);
    m_hand = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
    SDL_StopTextInput();
    measure();
    // It grows when it has shown a picture: so desktops know to which size it returns, and Wayland's get the
    // larger one right.
    SDL_ShowWindow(m_window);
    draw();
    m_place.maximised = options.state.maximised;
    if (m_place.maximised) SDL_MaximizeWindow(m_window);
    if (options.state.fullScreen) SDL_SetWindowFullscreen(m_window, SDL_WINDOW_FULLSCREEN_DESKTOP);
}

Window::~Window() {
    leaveCard();
    SDL_FreeCursor(m_arrow);
    SDL_FreeCursor(m_hand);
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::leaveCard() {
    m_card.reset();
    if (m_renderer) SDL_DestroyRenderer(m_renderer);
    m_renderer = nullptr;
}

// Who doesn't wait for the screen may show halves of two pictures; not under Wayland. But some desktops let a
// covered window wait for a second, or for ever, and the battle with it.
void Window::followScreen(bool hasFocus) {
    if (m_card) SDL_RenderSetVSync(m_renderer, hasFocus && !onWayland());
}

// Some desktops forget that a window was maximised while it was full screen.
void Window::changeFullScreen() {
    if (m_place.fullScreen && m_place.maximised) SDL_MaximizeWindow(m_window);
    SDL_SetWindowFullscreen(m_window, m_place.fullScreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Window::setIcon(const std::string& file) {
    const std::shared_ptr<BitmapData> picture = readPng(file);
    SDL_Surface* const icon =
        SDL_CreateRGBSurfaceWithFormatFrom(picture->row(0), picture->width(), picture->height(), 32,
                                           picture->width() * 4, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetWindowIcon(m_window, icon);
    SDL_FreeSurface(icon);
}

void Window::setSize(IntPoint size) {
    SDL_SetWindowSize(m_window, size._x, size._y);
    measure();
}

void Window::measure() {
    int units = 1, high = 1;
    SDL_GetWindowSize(m_window, &units, &high);
    const uint32_t flags = SDL_GetWindowFlags(m_window);
    m_place.fullScreen = flags & SDL_WINDOW_FULLSCREEN_DESKTOP;
    if (!m_place.fullScreen) m_place.maximised = flags & SDL_WINDOW_MAXIMIZED;
    if (!m_place.fullScreen && !m_place.maximised) m_place.size = {units, high};
    int width = 0, height = 0;
    if (m_renderer)
        SDL_GetRendererOutputSize(m_renderer, &width, &height);
    else
        SDL_GetWindowSizeInPixels(m_window, &width, &height);
    m_density = double(width) / std::max(1, units);
    m_view.fit(width, height);
    // Without the card it is drawn in the pictures' own density, then stretched: to scale each takes longer.
    const double scale = m_view.matrix().a, drawn = (scale > 1 && m_isFine ? 2 : 1) / scale;
    if (!m_card) m_memory.setSize({roundHalfUp(width * drawn), roundHalfUp(height * drawn)});
    m_stale = true;
}

Point Window::toStage(double x, double y) const {
    const Point at = m_view.matrix().inverse()(Point{x * m_density, y * m_density});
    return {std::floor(at.x), std::floor(at.y)};
}

void Window::wait(int milliseconds) { SDL_WaitEventTimeout(nullptr, milliseconds); }

void Window::readInput() {
    for (SDL_Event event; SDL_PollEvent(&event);) handle(event);
    followWriting();
}

void Window::handle(const SDL_Event& event) {
    Input& input = m_stage.input;
    // A key comes with those that were held then: since, they may have been let go.
    const bool isKey = event.type == SDL_KEYDOWN || event.type == SDL_KEYUP;
    const int held = isKey ? event.key.keysym.mod : static_cast<int>(SDL_GetModState());
    input.setModifiers(held & KMOD_CTRL, held & KMOD_SHIFT);
    const auto finger = [&] {
        return toStage(event.tfinger.x * m_view.size()._x / m_density,
                       event.tfinger.y * m_view.size()._y / m_density);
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
                measure();
            if (event.window.event == SDL_WINDOWEVENT_EXPOSED) m_stale = true;
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) followScreen(true);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) followScreen(false);
            if (event.window.event == SDL_WINDOWEVENT_LEAVE) input.leaveWindow();
            break;
        case SDL_RENDER_TARGETS_RESET:
        case SDL_RENDER_DEVICE_RESET:
            if (m_card) m_card->forget();
            m_stale = true;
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
            input.wheel(-event.wheel.preciseY);
            break;
        // The first finger is the pointer too.
        case SDL_FINGERDOWN:
            input.touchBegin(static_cast<int>(event.tfinger.fingerId), finger());
            if (m_fingerDown) break;
            m_fingerDown = true;
            m_finger = event.tfinger.fingerId;
            input.press(finger(), true);
            break;
        case SDL_FINGERMOTION:
            input.touchMove(static_cast<int>(event.tfinger.fingerId), finger());
            if (m_fingerDown && m_finger == event.tfinger.fingerId) input.move(finger());
            break;
        case SDL_FINGERUP:
            input.touchEnd(static_cast<int>(event.tfinger.fingerId), finger());
            if (!m_fingerDown || m_finger != event.tfinger.fingerId) break;
            m_fingerDown = false;
            input.release(finger());
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            handleKey(event.key);
            break;
        case SDL_TEXTINPUT:
            if (!m_commanding) input.type(event.text.text);
            break;
        case SDL_TEXTEDITING:
            input.compose(event.edit.text, event.edit.start);
            break;
        case SDL_TEXTEDITING_EXT:
            input.compose(event.editExt.text, event.editExt.start);
            SDL_free(event.editExt.text);
            break;
        default:
            break;
    }
}

void Window::handleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode key = event.keysym.sym;
    const bool down = event.type == SDL_KEYDOWN;
    m_commanding = event.keysym.mod & KMOD_CTRL;
    if (key == SDLK_F11 || (key == SDLK_RETURN && (event.keysym.mod & KMOD_ALT))) {
        if (down && !event.repeat) changeFullScreen();
        return;
    }
    const int code = keyCode(event.keysym);
    if (code == 0) return;
    const bool writes = m_stage.input.isEditingText() && code != Key::ENTER && code != Key::ESCAPE;
    if (event.repeat && !writes) return;  // else a held key would open and close a panel all the time
    if (down)
        m_stage.input.keyDown(code);
    else
        m_stage.input.keyUp(code);
}

// The system's input method works while an input field has the focus, and shows its words beside the caret.
void Window::followWriting() {
    const bool writing = m_stage.input.isEditingText();
    if (writing != m_writing) {
        m_writing = writing;
        writing ? SDL_StartTextInput() : SDL_StopTextInput();
    }
    if (!writing) return;
    if (const auto* field = dynamic_cast<const TextField*>(&m_stage.input.focused())) {
        const Rectangle caret = (m_view.matrix() * field->toRoot())(field->caret());
        const auto unit = [&](double value) { return static_cast<int>(value / m_density); };
        const SDL_Rect area = {unit(caret.x), unit(caret.y), unit(caret.width) + 1, unit(caret.height)};
        SDL_SetTextInputRect(&area);
    }
}

void Window::draw() {
    if (const bool hand = m_stage.input.handCursor(); hand != m_showsHand) {
        m_showsHand = hand;
        SDL_SetCursor(hand ? m_hand : m_arrow);
    }
    if (!m_card) return drawWithoutCard();

    m_list.begin();
    Painter painter(m_list);
    m_view.paint(painter);
    if (!m_list.end() && !m_stale) return;
    try {
        drawByCard();
        SDL_RenderPresent(m_renderer);
    } catch (const Error& error) {
        logger.warn("drawing goes on without the graphics card: {}", error.what());
        leaveCard();
        measure();
        drawWithoutCard();
    }
}

void Window::drawByCard() {
    m_stale = false;
    const uint32_t color = m_stage.backgroundColor;
    SDL_SetRenderDrawColor(m_renderer, color >> 16 & 255, color >> 8 & 255, color & 255, 255);
    SDL_RenderClear(m_renderer);
    m_card->draw(m_list);
}

void Window::drawWithoutCard() {
    const auto start = std::chrono::steady_clock::now();
    if (!m_memory.draw() && !m_stale) return;
    SDL_Surface* const window = SDL_GetWindowSurface(m_window);
    if (!window) return;  // it is just being resized
    m_stale = false;
    const BitmapData& pixels = m_memory.pixels();
    SDL_Surface* const picture =
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint32_t*>(pixels.row(0)), pixels.width(),
                                           pixels.height(), 32, pixels.width() * 4, SDL_PIXELFORMAT_XRGB8888);
    if (window->w == pixels.width())
        SDL_BlitSurface(picture, nullptr, window, nullptr);
    else if (SDL_SoftStretchLinear(picture, nullptr, window, nullptr) != 0)
        SDL_BlitScaled(picture, nullptr, window, nullptr);  // the window has another kind of pixels
    SDL_FreeSurface(picture);
    SDL_UpdateWindowSurface(m_window);
    suitPace(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
}

// Fine pictures take about three times as long. A slow machine shows coarser ones, but as many.
void Window::suitPace(double milliseconds) {
    constexpr double LONGEST = 20, SHORTEST = 5;  // of the 33 that a frame has
    constexpr int IN_A_ROW = 20;                  // some only take long because files are read
    m_unsuited = (m_isFine ? milliseconds > LONGEST : milliseconds < SHORTEST) ? m_unsuited + 1 : 0;
    if (m_unsuited < IN_A_ROW) return;
    m_unsuited = 0;
    m_isFine = !m_isFine;
    measure();
}

std::unique_ptr<BitmapData> Window::picture() {
    auto picture = std::make_unique<BitmapData>(m_view.size()._x, m_view.size()._y, 0xFF000000);
    draw();
    if (!m_card) return std::make_unique<BitmapData>(m_memory.pixels());
    drawByCard();
    SDL_RenderReadPixels(m_renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, picture->row(0),
                         picture->width() * 4);
    SDL_RenderPresent(m_renderer);
    return picture;
}

}  // namespace qor
