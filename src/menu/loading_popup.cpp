#include "menu/loading_popup.h"

#include "display/settings.h"

namespace qor {
namespace {

constexpr PerLayout<double> SEEN_HEIGHT{768, 600, 768, 752};

}  // namespace

LoadingPopup::LoadingPopup() : m_veil(0xCC000000), m_animation(symbol("loading")) {
    add(m_veil);
    addAt(*m_animation, {std::trunc((SettingsMaster::_screenWidth - m_animation->width()) / 2),
                         std::trunc((SEEN_HEIGHT.here() - m_animation->height()) / 2)});
    m_animation->play();
}

}  // namespace qor
