#include <fmt/format.h>

#include "app/application.h"
#include "base/log.h"
#include "display/window.h"
#include "sound/sound_device.h"

using namespace qor;

// qor [LEVEL DIFFICULTY]
int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    try {
        CookieModel store(CookieModel::playersFolder());
        Clock clock;
        Stage stage;
        Window window(stage, {.title = "Qor"});
        SoundDevice device;
        Loop loop(stage, clock, &window);
        Application game(loop, stage, device.mixer(), store);
        if (count > 2) game._playLevel(values[1], values[2]);
        loop.run();
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
}
