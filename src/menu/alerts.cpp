/*
 * Shows messages in a panel over a dimmed screen. A message is a child of AlertPopupView until its
 * button or _closeLatest() removes it, and the order of the children is the order of opening.
 */
#include "menu/alerts.h"

#include "base/log.h"
#include "display/settings.h"
#include "gui/menu_button.h"

namespace qor {
namespace {

constexpr Logger logger("menu.AlertPopupView");

constexpr int WIDTH = 553, MARGIN = 20;
constexpr int TITLE_Y = 7, TITLE_HEIGHT = 50, TEXT_Y = 85;
constexpr Point OK{200, 182};
// 182 - 85 = 97, so the space for the text ends where the button begins.
constexpr double TEXT_HEIGHT = OK.y - TEXT_Y;
constexpr double TEXT_SIZES[] = {20, 16, 13};  // the largest size that fits is used
constexpr PerLayout<double> PANEL_Y{220, 220, 120, 220};

}  // namespace

AlertPopUpInformation::AlertPopUpInformation(const std::string& title, const std::string& text) {
    // Dims the screen, and blocks clicks behind the message.
    addOwned(make<FilledRectangle>(0xCC000000));

    Container& panel = addOwned(make<Container>());
    panel.addOwned(makeSymbol("alert_panel"));
    // The width is taken while the panel holds just its symbol. Cutting off the fraction keeps the
    // panel on whole pixels.
    panel.x = std::trunc((SettingsMaster::_screenWidth - panel.width()) / 2);
    panel.y = PANEL_Y.current();
    const auto write = [&panel](const std::string& words, double size, uint32_t color, double top,
                                double height) -> TextField& {
        TextField& field = panel.addOwnedAt(make<TextField>(DISPLAY_FONT, size, color), {MARGIN, top});
        field.setMultiline(WIDTH - 2 * MARGIN, height);
        field.setAlign(TextField::Align::center);
        field.setText(words);
        return field;
    };
    write(title, 22, 0xFFFFFF, TITLE_Y, TITLE_HEIGHT);
    TextField& message = write(text, TEXT_SIZES[0], 0xCDEEFF, TEXT_Y, TEXT_HEIGHT);
    // If the text is too high even at size 13, the loop ends with that size still set.
    for (const double size : TEXT_SIZES) {
        message.setFont(DISPLAY_FONT, size);
        if (message.textHeight() <= TEXT_HEIGHT) break;
    }
    panel.addOwnedAt(make<MenuButton>(SMALL_BUTTON, "Ok", [this] { removeFromParent(); }), OK);
}

void AlertPopupView::_showPopUpMessage(const std::string& title, const std::string& text) {
    logger.warn("{}: {}", title, text);
    const std::string words = title + "\n" + text;
    // The name joins title and text, so two messages with the same title but different texts can
    // both be open.
    if (child(words)) return;  // the same message is still open
    addOwned(make<AlertPopUpInformation>(title, text)).name = words;
}

bool AlertPopupView::_closeLatest() {
    if (children().empty()) return false;
    children().back()->removeFromParent();
    return true;
}

}  // namespace qor
