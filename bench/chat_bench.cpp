#include <benchmark/benchmark.h>

#include "menu/community/popup_screen.h"
#include "tools/drive/driver.h"

using namespace qor;

namespace {

enum Chat { closed, idle, active };

// Measures the CPU time of a frame in the menus, without the work of the graphics card. The argument says
// whether the chat is closed, open with a thousand messages, or open while each frame adds a message.
void chat_frames(benchmark::State& state) {
    Driver driver;
    driver.play({"layout 1280x752", "waitFor \"Practice\" 30", "wait 60"});
    QORMainMenu& menu = *driver.game().menu();
    auto addMessage = [&menu, number = 0]() mutable {
        menu.online.chat._groupMessageReceived(
            {"Alice", "Who wants to play against me? I have asked already: " + std::to_string(number++), 0});
    };
    for (int i = 0; i < 1000; ++i) addMessage();
    Own<PopUpScreen> chat;
    if (state.range(0) != closed) {
        chat = newChatPopUp(menu);
        menu.add(*chat);
    }
    DrawList list;
    RenderState renderState;
    renderState.clip = {0, 0, driver.stage().stageWidth(), driver.stage().stageHeight()};
    driver.run("wait 30");
    for (auto _ : state) {
        if (state.range(0) == active) addMessage();
        driver.frame();
        list.begin();
        Painter(list).drawContent(driver.stage(), renderState);
        list.end();
    }
}
BENCHMARK(chat_frames)->DenseRange(closed, active)->Iterations(1000)->Unit(benchmark::kMillisecond);

}  // namespace
