/*
 * Reads the command line, sets up storage, window and sound, and runs the game until its main loop
 * ends. Options come first, and what remains must be nothing, a level with its difficulty, or a
 * recording to replay. All words are checked before the window opens. The window's state is loaded
 * from the store at the start and written back after the loop.
 */
#include <fmt/format.h>

#include <future>

#include "app/application.h"
#include "base/amf/record.h"
#include "base/files.h"
#include "base/log.h"
#include "display/window.h"
#include "online/external_maps.h"
#include "online/log_viewer.h"
#include "online/server_address.h"
#include "sound/sound_device.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: qor [OPTION]... [LEVEL DIFFICULTY | again ID]\n"
    "  --server 'ADDRESS'       the server to use, as `./serve` prints it; '' for one on this machine. It is "
    "remembered\n"
    "  --log                    record battles on the server while logged in; each battle shows its id\n"
    "  --page-views 'ADDRESS'   report visited screens to a page view counter, such as "
    "https://example.org/count?p=\n"
    "  --log-viewer 'ADDRESS'   send log messages to a log viewer, such as localhost:4444\n"
    "  LEVEL DIFFICULTY         start this level: Tutorial or camp1lev1 to camp1lev5, easy or hard\n"
    "  again ID                 replay a recorded battle\n";

constexpr const char* WINDOW = "window";

// Size and state of the window, saved for the next start.
struct WindowRecord : amf::NamedRecord {
    void members(amf::Members& members) override {
        members("width", place.size._x);
        members("height", place.size._y);
        members("maximised", place.maximised);
        members("fullScreen", place.fullScreen);
    }
    WindowState place{.maximised = true};  // the state at the first start
};

WindowState keptPlace(CookieModel& store) {
    // The store needs the alias to turn the cookie into a WindowRecord and back, so this must come
    // before the first read.
    amf::aliases().add<WindowRecord>("WindowRecord", "WindowRecord");
    const auto kept = store.getCookie(WINDOW).object<WindowRecord>();
    // Without a saved record, the default one applies, which is maximised.
    return (kept ? *kept : WindowRecord()).place;
}

void play(std::vector<std::string> words) {
    CookieModel store(userDataFolder("qor"));
    AnalyticsTracker tracker;
    std::shared_ptr<SOSLoggingTarget> viewer;
    bool logs = false;
    // Takes the first word off the list, both for options and for their values. If "--server" is
    // the last word, the second call finds nothing and throws the usage text.
    const auto next = [&words] {
        if (words.empty()) throw ArgumentError(USAGE);
        const std::string word = words.front();
        words.erase(words.begin());
        return word;
    };
    while (!words.empty() && words.front().starts_with("--")) {
        const std::string option = next();
        if (option == "--server")
            storeServerAddress(store, next());
        else if (option == "--page-views")
            tracker = AnalyticsTracker(next());
        else if (option == "--log-viewer")
            viewer = std::make_shared<SOSLoggingTarget>(next());
        else if (option == "--log")
            logs = true;
        else
            throw ArgumentError(USAGE);
    }
    if (!words.empty() && words.size() != 2) throw ArgumentError(USAGE);
    const bool again = !words.empty() && words[0] == "again";
    // The result is ignored; _playLevel looks the level up again once the game exists.
    if (!words.empty() && !again) findLevel(words[0], words[1]);  // throws if the level doesn't exist

    // The log target holds its own share of the viewer, so the viewer lives at least as long as
    // the target does.
    if (viewer) addLogTarget(LogLevel::debug, [viewer](const LogEvent& event) { viewer->logEvent(event); });
    if (*DEFAULT_MAP_LIST) loadExternalMaps(DEFAULT_MAP_LIST);

    // Decode the sounds while the window opens.
    std::future<SoundDictionary> sounds =
        std::async(std::launch::async, [] { return _getSoundDictonary(assetsFolder() + "/sounds"); });
    Clock clock;
    Stage stage;
    if (viewer) stage.enterFrame.add(*viewer, &SOSLoggingTarget::poll);
    Window window(stage,
                  {.title = "Qor", .icon = assetsFolder() + "/sheets/icon.png", .state = keptPlace(store)});
    SoundDevice device;
    MainLoop loop(stage, clock, &window);
    // sounds.get() waits for the decoding and passes on an exception from it. The game is declared
    // last and so destroyed first, while the stage, device, loop and store it refers to still
    // exist.
    Application game(loop, stage, &device.mixer(), sounds.get(), store, std::move(tracker));
    // Must come before a level is started, because logBattle looks for the log when a battle
    // opens.
    if (logs) game._logBattles();
    if (again)
        game._showAgain(words[1]);
    else if (!words.empty())
        game._playLevel(words[0], words[1]);
    loop.run();
    // An exception from the loop skips this, and the previously saved state remains.
    const auto left = std::make_shared<WindowRecord>();
    left->place = window.state();
    store.setCookie(WINDOW, left);
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    try {
        // The first value is the program's name, so the words start after it.
        play({values + 1, values + count});
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
}
