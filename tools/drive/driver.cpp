/*
 * Plays scripts against the game inside this process. run() splits a line into words, and its verb
 * sends input, starts or steers a battle, or checks what is shown. Time advances only in frame(),
 * so waits are counted in frames, and the clock moves by the same amounts however fast the machine
 * is. The game is created on first use; verbs that change its layout, store or servers destroy it,
 * so that the next use builds it with the new settings. Failures are exceptions, to which play()
 * and runScript() add the line.
 */
#include "tools/drive/driver.h"

#include <fmt/format.h>
#include <signal.h>
#include <unistd.h>

#include <chrono>
#include <sstream>
#include <thread>

#include "base/log.h"
#include "display/text_field.h"
#include "display/window.h"
#include "online/server_address.h"
#include "tools/battle/orders.h"
#include "tools/drive/contrast.h"
#include "tools/drive/legacy/legacy_panels.h"
#include "tools/drive/multiplayer_bot.h"
#include "tools/drive/random_input.h"

namespace qor {
namespace {

constexpr Logger LOG("tools.drive");
// The driver has a single finger, so touchBegin, touchMove and touchEnd must all use this id.
constexpr int FINGER = 1;
constexpr int MAX_LOADING_FRAMES = 600;
// Minimum real time per frame: with a server, and while the opponent's orders are missing. The second one is
// longer, so that a slow opponent isn't mistaken for a player who has left.
constexpr std::chrono::microseconds MIN_ONLINE_FRAME{1000}, MIN_WAITING_FRAME{5000};

// Only names longer than one character are needed here, as keyOf() handles single characters
// itself.
const std::map<std::string_view, int> KEYS{
    {"BACKSPACE", Key::BACKSPACE}, {"TAB", Key::TAB},       {"ENTER", Key::ENTER},   {"SHIFT", Key::SHIFT},
    {"CONTROL", Key::CONTROL},     {"ESCAPE", Key::ESCAPE}, {"END", Key::END},       {"HOME", Key::HOME},
    {"LEFT", Key::LEFT},           {"RIGHT", Key::RIGHT},   {"DELETE", Key::DELETE}, {"BACK", Key::BACK}};

// Parses a text such as "1280x752".
IntPoint sizeOf(const std::string& text) {
    // std::stoi stops at the "x", so the whole text can be passed for the width. Without an "x",
    // npos + 1 is 0 and both sides get the same number.
    return {std::stoi(text), std::stoi(text.substr(text.find('x') + 1))};
}

int keyOf(const std::string& name) {
    // Letters have the code of their capital, so "a" and "A" both give 65. The cast is needed
    // because std::toupper is undefined for negative values.
    if (name.size() == 1) return std::toupper(static_cast<unsigned char>(name[0]));
    const auto known = KEYS.find(name);
    if (known == KEYS.end()) throw Error("unknown key '" + name + "'");
    return known->second;
}

struct FoundObject {
    const DisplayObject* object = nullptr;
    Rectangle area;  // the visible part, on the screen
};
// Returns the topmost visible object that `fits` accepts.
FoundObject search(const DisplayObject& object, const Rectangle& view,
                   const std::function<bool(const DisplayObject&)>& fits) {
    // A hidden or nearly transparent object also hides its children, so the whole branch is left
    // out.
    if (!object.visible || object.alpha < 0.1 || object.isMask()) return {};
    Rectangle inside = view;
    if (object.mask()) {
        // The mask area is in the coordinates of the parent, not of the object, hence the parent's
        // matrix.
        const Matrix out = object.parent() ? object.parent()->toRoot() : Matrix();
        inside = intersection(inside, out(object.maskArea()));
    }
    const auto* const container = dynamic_cast<const Container*>(&object);
    if (container && container->viewport)
        inside = intersection(inside, object.toRoot()(container->localBounds()));
    if (inside.width <= 0 || inside.height <= 0) return {};
    // Later children are drawn over earlier ones, and children over their container. Searching
    // backwards and before testing the container itself makes the first match the topmost one.
    if (container)
        for (auto child = container->children().rbegin(); child != container->children().rend(); ++child)
            if (const FoundObject found = search(**child, inside, fits); found.object) return found;
    if (!fits(object)) return {};
    // Only the part left by masks, viewports and the screen counts. Of an object 100 wide at x
    // 1250 on a screen 1280 wide, 30 remain, and find() aims at their centre, 1265.
    const Rectangle area = intersection(inside, object.toRoot()(object.localBounds()));
    return area.width > 0 && area.height > 0 ? FoundObject{&object, area} : FoundObject{};
}

// The object hit may be a part of the wanted one, or the wanted one a part of it, such as a text
// inside a button. Both count as a match.
bool related(const DisplayObject& a, const DisplayObject& b) {
    const auto holds = [](const DisplayObject& outer, const DisplayObject& inner) {
        const auto* const container = dynamic_cast<const Container*>(&outer);
        return container ? container->contains(inner) : &outer == &inner;
    };
    return holds(a, b) || holds(b, a);
}

// Collects logged errors, except for missing connections to the server, which scripts may not need.
struct LoggedErrors {
    LoggedErrors() {
        // The log target keeps a pointer to this object, so the object must stay in place while
        // anything can log. The static in loggedErrors() sees to that.
        addLogTarget(LogLevel::error, [this](const LogEvent& event) {
            if (!event.logger.starts_with("online.")) all.append(event.text) += '\n';
            // These errors go into both texts: frame() throws for them in any script, while the
            // others only matter to checkedFrame().
            if (event.logger == "display.Symbols") ofSymbols.append(event.text) += '\n';
        });
    }
    std::string all, ofSymbols;
};
// The target is registered by the first call, so collecting starts then.
LoggedErrors& loggedErrors() {
    static LoggedErrors errors;
    return errors;
}

}  // namespace

// Splits a line into words. A text in quotes is one word, which keeps its opening quote.
class Driver::Words {
public:
    explicit Words(const std::string& line) {
        std::istringstream words(line);
        for (std::string word; words >> word;) {
            if (word[0] == '"') {
                // The stream stops at spaces, so "Start battle" arrives as "Start and the rest is
                // read up to the next quote. The size check keeps a lone opening quote from
                // passing as the closing one.
                while (word.size() < 2 || word.back() != '"') {
                    std::string more;
                    if (!std::getline(words, more, '"')) throw Error("a quote is missing");
                    word += more + '"';
                }
                word.pop_back();
            }
            m_words.push_back(word);
        }
    }
    bool empty() const { return m_next == m_words.size(); }
    const std::string& peek() const {
        if (empty()) throw Error("the line is incomplete");
        return m_words[m_next];
    }
    std::string next() {
        std::string word = peek();
        ++m_next;
        return word;
    }
    // A quoted "12" still has its opening quote here and so counts as a text, not as a number.
    bool isNumber() const { return !empty() && peek().find_first_not_of("-0123456789") == std::string::npos; }
    int number() {
        if (!isNumber()) throw Error("a number is missing");
        return std::stoi(next());
    }

private:
    std::vector<std::string> m_words;
    size_t m_next = 0;
};

// The running program. Time only advances when the driver requests a frame.
struct Driver::Game {
    // Since wait() returns at once, a game without a window runs as fast as the machine allows.
    struct NoWindow : Screen {
        void readInput() override {}
        void draw() override {}
        void wait(int) override {}
        bool closed() const override { return false; }
    };
    // The address is stored while the store is being built, so it is already there when the
    // application gets the store.
    struct Store : CookieModel {
        Store(const std::string& folder, const std::string& server) : CookieModel(folder) {
            if (!server.empty()) storeServerAddress(*this, server);
        }
    };

    static std::unique_ptr<Screen> open(Stage& stage, IntPoint layout, bool inWindow) {
        if (!inWindow) return std::make_unique<NoWindow>();
        return std::make_unique<Window>(stage, WindowOptions{.layout = layout});
    }
    Game(const Driver& driver)
        : store(driver.m_store, driver.m_server),
          stage(driver.m_layout._x, driver.m_layout._y),
          screen(open(stage, driver.m_layout, driver.m_inWindow)),
          application(loop, stage, nullptr, {}, store, AnalyticsTracker(driver.m_analytics)) {}

    void setSize(IntPoint size) { window ? window->setSize(size) : memory.setSize(size); }
    // The reference is only good until the next call, which replaces the window's screenshot or
    // draws again into the same renderer.
    const BitmapData& picture() {
        if (window) return *(shown = window->screenshot());
        memory.draw();
        return memory.pixels();
    }

    // The order of the members matters, as they are built from top to bottom: the loop needs the
    // stage, clock and screen, and the application needs the loop, stage and store.
    Store store;
    // Only frame() moves `clock`, which the game sees. `watch` serves to slow a visible window
    // down to real time.
    Clock clock{Clock::manual}, watch;
    Stage stage;
    std::unique_ptr<Screen> screen;
    Window* const window = dynamic_cast<Window*>(screen.get());
    MainLoop loop{stage, clock, screen.get()};
    Application application;
    SoftwareRenderer memory{stage};
    std::unique_ptr<BitmapData> shown;  // the window's last screenshot
    int64_t frames = 0;
    std::unique_ptr<ReplayCheck> replayCheck;  // null unless the script command `battle` started the battle
};

Driver::Driver(bool inWindow) : m_inWindow(inWindow) {
    setenv("XDG_DATA_HOME", "/nowhere", 1);  // ignores the user's own data
}
Driver::~Driver() = default;

// Creates the game with the settings known by now. Code that uses m_game directly must call this,
// or a method that does, beforehand.
Application& Driver::game() {
    if (!m_game) m_game = std::make_unique<Game>(*this);
    return m_game->application;
}

Stage& Driver::stage() {
    game();
    return m_game->stage;
}

// Advances the game by one frame. Everything after loop.step() reacts to the state which that step
// has produced: errors first, then due orders, then the scripted player.
void Driver::frame() {
    game();
    // Add 2 ms, because the main loop skips a frame that begins too early due to rounding.
    const auto due = static_cast<int64_t>(m_game->frames++ * 1000 / m_game->stage.frameRate) + 2;
    // The due time comes from the frame count rather than from adding up intervals, so rounding
    // errors don't pile up. At 30 frames per second, the first frames are due at 2, 35, 68 and 102
    // ms.
    m_game->clock.advance(due - m_game->clock.now());
    if (m_inWindow) std::this_thread::sleep_for(std::chrono::milliseconds(due - m_game->watch.now()));
    // With a server, limit the frame rate unless the battle has just advanced.
    BattleModule* const module = m_game->application.battle();
    const BattleGui* const gui = module ? module->gui() : nullptr;
    const int tick = gui ? gui->world._getCurrentTick() : 0;
    // The tick is read before the step, so this tells whether the previous frame advanced the
    // battle. m_lastTick then holds the tick from before the step, which the last line of this
    // method relies on.
    const bool goesOn = tick != std::exchange(m_lastTick, tick);
    if (!m_server.empty() && !goesOn) std::this_thread::sleep_until(m_nextFrameAt);
    const bool waits = gui && gui->world._isWaiting() && !m_hasFastTimeouts;
    m_nextFrameAt = std::chrono::steady_clock::now() + (waits ? MIN_WAITING_FRAME : MIN_ONLINE_FRAME);
    m_game->loop.step();
    // Empties the text while throwing it, so that the same error isn't reported again by a later
    // frame.
    if (!loggedErrors().ofSymbols.empty()) throw Error(std::exchange(loggedErrors().ofSymbols, {}));
    if (m_game->screen->closed()) throw Error("the window was closed");
    if (!m_orders.empty()) giveDueOrders();
    // The scripted player was built from parts of the battle, so it must go when the battle does.
    if (!game().battle()) m_scriptedPlayer = nullptr;
    // Thinks only if this step has changed the tick, not while the battle stands still.
    if (m_scriptedPlayer && battle().world._getCurrentTick() != m_lastTick) m_scriptedPlayer->think();
}

const BitmapData& Driver::screenshot() {
    game();
    return m_game->picture();
}

// A battle module can exist before its GUI does. Such a battle is still loading and counts as not
// being played.
BattleGui& Driver::battle() {
    BattleModule* const battle = game().battle();
    if (!battle || !battle->gui()) throw Error("no battle is being played");
    return *battle->gui();
}

void Driver::giveDueOrders() {
    if (!game().battle()) return m_orders.clear();  // the battle is over
    BattleGui& gui = battle();
    // The ticks of the orders count from the moment they were read: with a start at tick 200, an
    // order for 50 is due at 250.
    const int tick = gui.world._getCurrentTick() - m_ordersStart;
    while (!m_orders.empty() && m_orders.begin()->first <= tick) {
        // Must be a copy, because the next line destroys the entry.
        const std::string words = m_orders.begin()->second;
        m_orders.erase(m_orders.begin());
        const std::string refused = giveOrder(words, gui.player, gui.engine._getDispatcher());
        // A refused order from a list is only logged and the rest go on, whereas the verb "order"
        // throws.
        if (!refused.empty()) LOG.warn("{}: {}", words, refused);
    }
}

void Driver::addScriptedPlayer(const std::string& name, int seed, std::optional<int> firstAttackTick) {
    BattleGui& gui = battle();
    m_scriptedPlayer =
        std::make_unique<ScriptedPlayer>(name, seed, gui.player, gui.opponent, gui.engine._getDispatcher());
    if (gui.level.unitsInGui)
        m_scriptedPlayer->firstAttackTick =
            firstAttackTick.value_or(m_scriptedPlayer->defaultFirstAttackTick());
    m_scriptedPlayer->buysUselessUpgrades = false;
    gui.notifier._guiNotifActionNotifUser.add(*m_scriptedPlayer, &ScriptedPlayer::notified);
}

// Reads a place as two numbers, as "cell" with column and row, or as the name or quoted text of an
// object, each with an optional offset. The result is only empty when such an object isn't shown;
// numbers and cells give a spot even beyond the screen.
std::optional<Driver::Spot> Driver::find(Words& words) {
    Spot spot{};
    if (words.isNumber()) {
        spot.at.x = words.number();
        spot.at.y = words.number();
    } else if (words.peek() == "cell") {
        words.next();
        const int column = words.number();
        const IntPoint pixel = _gridToScreenCenter({column, words.number()}, MapConfig::TILE_WIDTH);
        const Gstage& field = battle().view._getStage();
        spot = {field.localToStage({double(pixel._x), double(pixel._y)}), &field};
    } else {
        const std::string wanted = words.next();
        const bool isText = wanted[0] == '"';
        const FoundObject seen = search(stage(), {0, 0, double(m_layout._x), double(m_layout._y)},
                                        [&](const DisplayObject& object) {
                                            if (!isText) return object.name == wanted;
                                            const auto* const field = dynamic_cast<const TextField*>(&object);
                                            // The text must match as a whole. substr(1) drops the
                                            // opening quote that Words has kept.
                                            return field && field->text() == wanted.substr(1);
                                        });
        if (!seen.object) return {};
        spot = {{seen.area.x + seen.area.width / 2, seen.area.y + seen.area.height / 2}, seen.object};
    }
    // Shifts the spot from the centre: "+ 0 20" after a name means 20 lower. The plus must be a
    // word of its own.
    if (!words.empty() && words.peek() == "+") {
        words.next();
        spot.at.x += words.number();
        spot.at.y += words.number();
    }
    return spot;
}

Driver::Spot Driver::findOrThrow(Words& words, bool mustBePressable) {
    // Kept for the messages, since find() consumes the word.
    const std::string wanted = words.peek();
    const std::optional<Spot> spot = find(words);
    if (!spot) throw Error("'" + wanted + "' isn't shown");
    if (spot->at.x < 0 || spot->at.y < 0 || spot->at.x >= m_layout._x || spot->at.y >= m_layout._y)
        throw Error(fmt::format("'{}' is beyond the screen, at {} {}", wanted, spot->at.x, spot->at.y));
    // Bare numbers have no object, so a script can press there whatever is in the way.
    if (spot->object && mustBePressable) {
        const Interactive& hit = stage().input.hitTest(spot->at);
        if (&hit == &stage() || !related(hit, *spot->object))
            throw Error(fmt::format("'{}' can't be pressed at {} {}: '{}' is there", wanted, spot->at.x,
                                    spot->at.y, &hit == &stage() ? "nothing" : hit.name));
    }
    return *spot;
}

void Driver::setPressed(bool down, Point at) {
    Input& input = stage().input;
    // In touch mode, the touch event comes first and is followed by the matching press or release,
    // which is marked as coming from touch.
    if (m_usesTouch) down ? input.touchBegin(FINGER, at) : input.touchEnd(FINGER, at);
    down ? input.press(at, m_usesTouch) : input.release(at);
}

// Clears what belonged to the previous battle before the first frame, because frame() would
// otherwise pass old orders to the new battle. The caller must have created the game and requested
// the battle.
void Driver::waitForBattle() {
    m_orders.clear();  // of the previous battle
    m_game->replayCheck = nullptr;
    m_scriptedPlayer = nullptr;
    for (int left = MAX_LOADING_FRAMES; !game().battle() || !game().battle()->gui(); --left) {
        if (left == 0) throw Error("the battle hasn't started");
        frame();
    }
}

void Driver::startBattle(const ChosenLevel& level) {
    game()._playLevel(level.level.id, level.difficulty.id);
    waitForBattle();
    // Comes after waitForBattle(), which clears the old check and ensures that the GUI exists.
    m_game->replayCheck = std::make_unique<ReplayCheck>(level, battle());
}

// Throws Error if an error was logged, and aborts the program if the frame takes too long.
void Driver::checkedFrame() {
    constexpr int MAX_SECONDS = 5;
    signal(SIGALRM, [](int) { std::abort(); });
    alarm(MAX_SECONDS);
    frame();
    alarm(0);
    if (!loggedErrors().all.empty()) throw Error(std::exchange(loggedErrors().all, {}));
}

void Driver::sendRandomInput(int steps, int seed) {
    constexpr int STEPS_BETWEEN_SCREENSHOTS = 100;
    RandomInput randomInput(stage(), seed);
    // A reference to the pointer itself, so that it follows when startBattle() puts a new check in
    // place. The call of stage() above has made sure that m_game exists.
    const std::unique_ptr<ReplayCheck>& replayCheck = m_game->replayCheck;
    const auto addHelper = [&] {
        if (replayCheck) addScriptedPlayer("newcomer", seed, 0);  // builds towers that random input can press
    };
    addHelper();
    int step = 1;
    try {
        for (; step <= steps; ++step) {
            // Runs one frame more than the number returned, so even 0 gives the game a frame to
            // react.
            for (int rest = randomInput.sendNext(); rest >= 0; --rest) checkedFrame();
            // The picture isn't used. Taking it makes the drawing code run on the states that
            // random input reaches.
            if (step % STEPS_BETWEEN_SCREENSHOTS == 0) screenshot();
            if (!replayCheck) continue;
            const bool over = !game().battle();
            if (!over) replayCheck->recordState();
            // Checks each finished battle, and also the unfinished one at the last step.
            if (over || step == steps) replayCheck->check();
            if (!over) continue;
            // Needs a copy of the level, because startBattle() destroys the check that owns it
            // before it builds the next.
            startBattle(ChosenLevel(replayCheck->level));
            addHelper();
        }
    } catch (const Error& error) {
        // With the same seed, the step number tells how far to go to see the error again.
        throw Error(fmt::format("at step {}: {}", step, error.what()));
    }
}

void Driver::playOnline(const std::string& name, int frames) {
    constexpr int FRAMES_BETWEEN_STEPS = 15;
    MultiplayerBot bot(*this, name);
    for (; frames > 0; --frames) {
        // The count runs down, so 60 frames give steps at 60, 45, 30 and 15.
        if (frames % FRAMES_BETWEEN_STEPS == 0) bot.takeNextStep();
        checkedFrame();
    }
}

// Besides keeping the result for printing, this ends the loop of "waitForResult", which runs while
// m_result is empty.
void Driver::onDecided(bool won) {
    const LogicalWorld& world = battle().world;
    m_result =
        fmt::format("tick {} of world {:x}: {}", world._getCurrentTick(), world.hash(), won ? "won" : "lost");
}

bool Driver::isShown(const std::string& at) {
    Words words(at);
    return find(words).has_value();
}

void Driver::run(const std::string& line) {
    Words words(line);
    // Blank lines and lines that start with # do nothing.
    if (words.empty() || words.peek()[0] == '#') return;
    const std::string verb = words.next();
    const auto frames = [&](int count) {
        while (count-- > 0) frame();
    };
    // Works on the raw line, since a quoted text may contain spaces: all between the verb and the
    // last space is the place, and the last word is the limit in frames. With a limit of 100, it
    // throws after 100 frames without success.
    const auto waitUntilShown = [&](bool wanted) {
        const size_t from = line.find(verb) + verb.size();
        const std::string at = line.substr(from, line.find_last_of(' ') - from);
        for (int left = std::stoi(line.substr(line.find_last_of(' '))); isShown(at) != wanted; --left) {
            if (left <= 0) throw Error(at + (wanted ? " hasn't appeared" : " is still shown"));
            frame();
        }
        // The raw line has been used in full, so no words may be left for the check at the end of
        // run().
        words = Words("");
    };

    if (verb == "layout") {
        m_game.reset();
        m_layout = sizeOf(words.next());
    } else if (verb == "size") {
        game();
        m_game->setSize(sizeOf(words.next()));
    } else if (verb == "store") {
        m_game.reset();
        m_store = words.next();
    } else if (verb == "server") {
        m_game.reset();
        m_server = words.next();
    } else if (verb == "analytics") {
        m_game.reset();
        m_analytics = words.next();
    } else if (verb == "closeWindow") {
        m_game.reset();
    } else if (verb == "click") {
        const Spot spot = findOrThrow(words);
        // Moving, pressing and releasing get a frame each, so that the game can react to each of
        // them separately.
        stage().input.move(spot.at);
        frame();
        setPressed(true, spot.at);
        frame();
        setPressed(false, spot.at);
        frame();
    } else if (verb == "press" || verb == "hold") {
        const Spot spot = findOrThrow(words);
        stage().input.move(spot.at);
        setPressed(true, spot.at);
        // Neither verb releases the pointer; a later "release" has to do that.
        frames(verb == "hold" ? words.number() : 1);
    } else if (verb == "move") {
        // The target needn't be pressable, as a drag may pass over or end on anything.
        const Point at = findOrThrow(words, false).at;
        if (m_usesTouch) stage().input.touchMove(FINGER, at);
        stage().input.move(at);
        frame();
    } else if (verb == "release") {
        setPressed(false, words.empty() ? stage().pointer() : findOrThrow(words, false).at);
        frame();
    } else if (verb == "wheel") {
        stage().input.move(findOrThrow(words).at);
        stage().input.wheel(words.number());
        frame();
    } else if (verb == "useTouch") {
        m_usesTouch = true;
    } else if (verb == "type") {
        // Takes the raw text after one space, so that further spaces and quotes are typed as they
        // stand.
        stage().input.type(line.substr(line.find(verb) + verb.size() + 1));
        words = Words("");
        frame();
    } else if (verb == "key" || verb == "keydown" || verb == "keyup") {
        const int code = keyOf(words.next());
        Input& input = stage().input;
        // "key" goes through both blocks, "keydown" only through the first and "keyup" only
        // through the second.
        if (verb != "keyup") {
            input.setModifiers(code == Key::CONTROL, code == Key::SHIFT);
            input.keyDown(code);
        }
        if (verb != "keydown") {
            input.setModifiers(false, false);
            input.keyUp(code);
        }
        frame();
    } else if (verb == "wait") {
        frames(words.number());
    } else if (verb == "waitFor") {
        waitUntilShown(true);
    } else if (verb == "waitUntilGone") {
        waitUntilShown(false);
    } else if (verb == "screenshot") {
        writePng(screenshot(), words.next());
    } else if (verb == "checkContrast") {
        game();
        // Compares pictures from the software renderer, even when the game has a window.
        const std::string weak = lowContrastTexts(m_game->stage, m_game->memory, 4.5);
        if (!weak.empty()) throw Error("these texts have too little contrast:\n" + weak);
    } else if (verb == "battle") {
        const std::string level = words.next();
        startBattle(findLevel(level, words.next()));
    } else if (verb == "legacyBattle") {
        const std::string level = words.next();
        if (!game().menu()) throw Error("only possible in the menus");
        const ChosenLevel chosen = findLevel(level, words.next());
        m_legacyDifficulty = chosen.difficulty;
        // The settings are held by a shared pointer, so copying the difficulty isn't enough.
        // Without its own copy, hiding the portals would also change the level's original
        // settings.
        m_legacyDifficulty.humanSettings =
            std::make_shared<HumanPlayerSettings>(*m_legacyDifficulty.humanSettings);
        m_legacyDifficulty.humanSettings->portalsInGui = false;
        game().menu()->_singleplayerLevelRequested({chosen.level, m_legacyDifficulty});
        // This clears the replay check and sets no new one, so "randomInput" runs such a battle
        // without a helper or a check.
        waitForBattle();
        game().battle()->addOwned(make<legacy::LegacyPanels>(battle()));
    } else if (verb == "fastTimeouts") {
        m_hasFastTimeouts = true;
    } else if (verb == "logBattles") {
        game()._logBattles();
    } else if (verb == "replay") {
        while (game()._isLogging()) frame();  // a script may be faster than the server
        game()._showAgain(words.empty() ? clipboardText() : words.next());
        waitForBattle();
    } else if (verb == "order") {
        BattleGui& gui = battle();
        const std::string order = line.substr(line.find(verb) + verb.size());
        const std::string refused = giveOrder(order, gui.player, gui.engine._getDispatcher());
        if (!refused.empty()) throw Error(refused);
        words = Words("");
    } else if (verb == "orders") {
        m_orders = readOrders(words.next());
        m_ordersStart = battle().world._getCurrentTick();
    } else if (verb == "scriptedPlayer") {
        const std::string name = words.next();
        const int seed = words.empty() ? 0 : words.number();
        addScriptedPlayer(name, seed, words.empty() ? std::optional<int>() : words.number());
    } else if (verb == "status") {
        const BattleGui& gui = battle();
        fmt::print("tick {} of world {:x}", gui.world._getCurrentTick(), gui.world.hash());
        for (const auto& player : gui.engine._getPlayers()) {
            const Owner& side = player->_getOwner();
            const ResourcesContainer& own = player->_getResources();
            fmt::print(" | {}: {} lives, {:.0f} gold, {} towers, {} units", side._getName(), own._lifes(),
                       own._gold(), side._getTowers().size(), side._getUnits().size());
        }
        fmt::print("\n");
        std::fflush(stdout);  // another program may be waiting for this line
    } else if (verb == "waitForResult") {
        // A result from an earlier battle would end the loop at once.
        m_result.clear();
        battle()._battleDecided.add(*this, &Driver::onDecided);
        for (int left = words.number(); m_result.empty(); --left) {
            if (left == 0) throw Error("the battle hasn't been decided");
            frame();
        }
        fmt::print("{}\n", m_result);
    } else if (verb == "randomInput") {
        const int steps = words.number();
        // Drops errors from earlier lines, for which the first checkedFrame() would otherwise
        // throw.
        loggedErrors().all.clear();
        sendRandomInput(steps, words.empty() ? 0 : words.number());
    } else if (verb == "playOnline") {
        const std::string name = words.next();
        loggedErrors().all.clear();
        playOnline(name, words.number());
    } else {
        throw Error("unknown command '" + verb + "'");
    }
    // Catches surplus words. Verbs that read the raw line have emptied `words` to get past this.
    if (!words.empty()) throw Error("unexpected '" + words.peek() + "' at the end");
}

void Driver::play(std::initializer_list<const char*> lines) {
    for (const char* line : lines) {
        try {
            run(line);
        } catch (const std::exception& error) {
            throw Error(fmt::format("{}: {}", line, error.what()));
        }
    }
}

void Driver::runScript(std::istream& lines) {
    std::string line;
    // Blank lines and comments count too, so the number matches the line in the script. The first
    // line that fails ends the script.
    for (int number = 1; std::getline(lines, line); ++number) {
        try {
            run(line);
        } catch (const std::exception& error) {
            throw Error(fmt::format("line {}: {}: {}", number, line, error.what()));
        }
    }
}

}  // namespace qor
