/*
 * Builds a centred question over a dark sheet. Only "Accept" reaches the caller's callback;
 * "Cancel" just removes the popup.
 */
#include "battle/notices/alert_popup.h"

#include "battle/gui.h"
#include "gui/texts.h"

namespace qor {
namespace {

constexpr int WIDTH = 382, HEIGHT = 184;

}  // namespace

AlertPopup::AlertPopup(std::string_view title, std::string_view consequence, std::function<void()> accepted) {
    const auto [width, height] = BattleGui::viewSize();
    x = (width - WIDTH) / 2.0;
    y = (height - HEIGHT) / 2.0;
    // The popup's own origin is near the centre, so its negative leads back to the parent's
    // origin: at x = 189, the sheet starts at -189.
    addOwnedAt(make<FilledRectangle>(0xDD000000), {-x, -y});
    addOwned(makeSymbol("GUI_Alert_Background"));
    Clip& texts = addOwned(makeSymbol("GUI_Alert_Textlayout"));
    findTextField(texts, "_alertTitle").setText(title);
    findTextField(texts, "_alertInfo").setText(consequence);
    const auto addKey = [this](const char* caption, double at, std::function<void()> clicked) {
        addOwnedAt(make<ClipButton>("GUI_Minioption_Button", caption, std::move(clicked)), {at, 139});
    };
    // The popup leaves the display first, so the callback runs with the question already closed.
    addKey("Accept", 19, [this, answered = std::move(accepted)] {
        removeFromParent();
        answered();
    });
    addKey("Cancel", 213, [this] { removeFromParent(); });
}

}  // namespace qor
