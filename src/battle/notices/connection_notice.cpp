#include "battle/notices/connection_notice.h"

#include "display/settings.h"

namespace qor {
namespace {

constexpr int TEXT_WIDTH = 511;
constexpr PerLayout<int> TOP{200, 100, 100, 200};

}  // namespace

ConnectionNotice::ConnectionNotice(std::function<void()> halt, std::function<void(bool won)> end)
    : m_halt(std::move(halt)),
      m_end(std::move(end)),
      m_dimmer(0xDD000000),
      m_ground(symbol("GUI_ConnectionPopUp_Background")),
      m_ok(SMALL_BUTTON, "Ok", [this] { onOk(); }) {
    for (TextField* const text : {&m_title, &m_message}) {
        text->setWrap(true);
        text->setAlign(TextField::Align::center);
        text->setBox(TEXT_WIDTH, 0, TextField::Grow::fromLeft);
    }
    add(m_dimmer);
    const auto centred = [this](int down, DisplayObject& part) {
        addAt(part, {(SettingsMaster::_screenWidth - part.width()) / 2, double(TOP.here() + down)});
    };
    centred(0, *m_ground);
    centred(16, m_title);
    centred(65, m_message);
    centred(180, m_ok);
    visible = false;
}

void ConnectionNotice::_opponentLeft() {
    if (visible && !m_won) return;
    show(true, "Your enemy surrendered.", "Your opponent left. Don't worry, you automatically won.");
}

// It stays when the line comes back: the other has been told that he won.
void ConnectionNotice::_connectionLost() {
    show(false, "Connection lost",
         "You have lost the connection to the internet or to our server.  The match was contumated. Your "
         "opponent won the game.");
}

void ConnectionNotice::show(bool won, std::string_view title, std::string_view message) {
    if (m_ended) return;
    m_won = won;
    m_title.setText(title);
    m_message.setText(message);
    visible = true;
    m_halt();
}

void ConnectionNotice::onOk() {
    visible = false;
    m_ended = true;
    m_end(m_won);
}

}  // namespace qor
