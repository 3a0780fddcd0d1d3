#include "battle/notices/connection_notice.h"

#include "display/settings.h"
#include "display/stage.h"

namespace qor {
namespace {

constexpr int TEXT_WIDTH = 511;
constexpr PerLayout<int> TOP{200, 100, 100, 200};

}  // namespace

ConnectionNotice::ConnectionNotice(Ending ending, std::function<void()> read)
    : m_dimmer(0xDD000000),
      m_ground(symbol("GUI_ConnectionPopUp_Background")),
      m_ok(SMALL_BUTTON, "Ok", std::move(read)) {
    for (TextField* const text : {&m_title, &m_message}) {
        text->setAlign(TextField::Align::center);
        text->setLines(TEXT_WIDTH);
    }
    const bool isLineDown = ending == Ending::lineBroke;
    m_title.setText(isLineDown ? "Connection lost" : "Your enemy surrendered.");
    m_message.setText(isLineDown
                          ? "You have lost the connection to the internet or to our server.  The match was "
                            "contumated. Your opponent won the game."
                          : "Your opponent left. Don't worry, you automatically won.");

    add(m_dimmer);
    const auto centred = [this](int down, DisplayObject& part) {
        addAt(part, {(SettingsMaster::_screenWidth - part.width()) / 2, double(TOP.here() + down)});
    };
    centred(0, *m_ground);
    centred(16, m_title);
    centred(65, m_message);
    centred(180, m_ok);
}

// Who writes below it, hasn't read it yet.
void ConnectionNotice::onKey(KeyEvent& event) {
    if (event.code == Key::ESCAPE || (event.code == Key::ENTER && !stage()->input.writing())) m_ok.clicked();
}

}  // namespace qor
