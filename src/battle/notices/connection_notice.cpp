/*
 * Covers the screen with a dark sheet and says why the battle has ended, with one button to
 * confirm. The constructor places all parts for the current layout. onKey() isn't registered here,
 * so the owner must pass key events on to it.
 */
#include "battle/notices/connection_notice.h"

#include "display/settings.h"
#include "display/stage.h"

namespace qor {
namespace {

constexpr int TEXT_WIDTH = 511;
constexpr PerLayout<int> TOP{200, 100, 100, 200};

}  // namespace

ConnectionNotice::ConnectionNotice(Ending ending, std::function<void()> confirmed)
    : m_ok(SMALL_BUTTON, "Ok", std::move(confirmed)) {
    addOwned(make<FilledRectangle>(0xDD000000));
    // Needs the part's final width, so a text must be set before it is centred: on a screen 760
    // wide, a part of 400 gets x = 180.
    const auto centre = [this](DisplayObject& part, int down) {
        part.x = (SettingsMaster::_screenWidth - part.width()) / 2;
        part.y = TOP.current() + down;
    };
    centre(addOwned(makeSymbol("GUI_ConnectionPopUp_Background")), 0);
    const auto write = [&](const char* text, double size, uint32_t color, int down) {
        TextField& field = addOwned(make<TextField>(DISPLAY_FONT, size, color));
        field.setAlign(TextField::Align::center);
        field.setMultiline(TEXT_WIDTH);
        field.setText(text);
        centre(field, down);
    };
    // Any ending other than `disconnected` is shown as the opponent having left.
    const bool isDisconnected = ending == Ending::disconnected;
    write(isDisconnected ? "Connection lost" : "Your enemy surrendered.", 20, 0xFF0000, 16);
    write(isDisconnected ? "You have lost the connection to the internet or to our server.  The match was "
                           "contumated. Your opponent won the game."
                         : "Your opponent left. Don't worry, you automatically won.",
          16, 0xFFFFFF, 65);
    centre(m_ok, 180);
    add(m_ok);
}

// While the player is typing, Enter doesn't close the notice: the player might not have seen it yet.
void ConnectionNotice::onKey(KeyEvent& event) {
    // Enter requires the notice to be on the stage, because the check reads the stage's input
    // state; Escape works even while typing.
    if (event.code == Key::ESCAPE || (event.code == Key::ENTER && !stage()->input.isEditingText()))
        m_ok.clicked();
}

}  // namespace qor
