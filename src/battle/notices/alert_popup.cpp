#include "battle/notices/alert_popup.h"

#include "battle/gui.h"
#include "gui/texts.h"

namespace qor {
namespace {

constexpr int WIDTH = 382, HEIGHT = 184;

}  // namespace

AlertPopup::AlertPopup(std::string_view title, std::string_view consequence, std::function<void()> accepted)
    : m_dimmer(0xDD000000),
      m_ground(symbol("GUI_Alert_Background")),
      m_texts(symbol("GUI_Alert_Textlayout")),
      m_accept("GUI_Minioption_Button", "Accept",
               [this, answered = std::move(accepted)] {
                   removeFromParent();
                   answered();
               }),
      m_cancel("GUI_Minioption_Button", "Cancel", [this] { removeFromParent(); }) {
    const auto [width, height] = BattleGui::viewSize();
    x = (width - WIDTH) / 2.0;
    y = (height - HEIGHT) / 2.0;
    textIn(*m_texts, "_alertTitle").setText(title);
    textIn(*m_texts, "_alertInfo").setText(consequence);
    addAt(m_dimmer, {-x, -y});
    addAt(*m_ground, {0, 0});
    addAt(*m_texts, {0, 0});
    addAt(m_accept, {19, 139});
    addAt(m_cancel, {213, 139});
}

}  // namespace qor
