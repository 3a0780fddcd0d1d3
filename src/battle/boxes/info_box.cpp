/*
 * Builds the frame that the tower boxes share and gives derived classes small setters for its
 * bars, texts and icon. The constructor places the fixed parts once; afterwards only texts, bar
 * fills and the icon change. The health and progress bars have the same position, and each bar's
 * picture stays hidden until its first `show`.
 */
#include "battle/boxes/info_box.h"

#include <fmt/format.h>

namespace qor {
InfoBox::Bar::Bar(const char* name) : picture(makeSymbol(name)), text(DISPLAY_FONT, 14, 0xFFFFFF) {
    picture->visible = false;
}

void InfoBox::Bar::show(const std::string& label, int now, int maximum) {
    text.setText(label);
    picture->visible = true;
    // The cast keeps the fraction and the clamp keeps the crop within the picture: 30 of 120 gives
    // 0.25, 150 of 120 gives 1. A maximum of zero or less shows a full bar and avoids the
    // division.
    picture->cropWidth(maximum > 0 ? std::clamp(double(now) / maximum, 0.0, 1.0) : 1);
}

InfoBox::InfoBox(bool isUnderConstruction)
    : Component(CSSDatabase::_infoBoxCSS),
      m_health("InfoBox_HealthBar_Status"),
      m_experience("InfoBox_Experience_Status"),
      m_progress("InfoBox_Buildprogress_Status"),
      m_title(DISPLAY_FONT, 14, 0xCCCCCC),
      m_level(DISPLAY_FONT, 16, 0xBEBEBE),
      m_damage(DISPLAY_FONT, 14, 0xFC6355),
      m_armor(DISPLAY_FONT, 14, 0x8DD2FB),
      m_about(PLAIN_FONT, 14, 0xFFB45F) {
    addOwned(
        makeSymbol(isUnderConstruction ? "InfoBox_My_Building_Background" : "InfoBox_My_Tower_Background"));
    if (!isUnderConstruction) addOwnedAt(makeSymbol("InfoBox_My_Tower_MicroInformation"), {482, 32});
    // The first pair is spelled out because the element type is deduced from it; the bare braces
    // have no type of their own.
    for (const auto& [bar, top] : {std::pair(&m_health, 35.0), {&m_experience, 76}, {&m_progress, 35}}) {
        addAt(*bar->picture, {84, top});
        addAt(bar->text, {141, top + 5});
    }
    addAt(m_title, {4, 4});
    addAt(m_level, {487, 38});
    addAt(m_damage, {488, 83});
    addAt(m_armor, {488, 114});
    addAt(m_about, {83, 114});
    m_about.setMultiline(313, 60);
    m_progress.text.setColor(0x98FFFF);
}

void InfoBox::_clear() {
    for (TextField* const text : {&m_level, &m_damage, &m_armor}) text->setText("");
    // Going through the method also empties `m_aboutHtml`. If only the field were cleared, showing
    // the same description again would be skipped as unchanged.
    _textAboutTower("");
    m_health.show("", 1, 1);
    m_experience.show("", 1, 1);
}

void InfoBox::_setIcon(const std::string& picture) {
    if (m_icon && m_icon->name == picture) return;
    m_icon = makeSymbol(picture);
    addAt(*m_icon, {4, 36});
}

void InfoBox::_setHealth(int now, int maximum) {
    m_health.show(fmt::format("Health: {}/{}", now, maximum), now, maximum);
}

void InfoBox::_setExperience(int now, int maximum) {
    m_experience.show(fmt::format("Experience: {}/{}", now, maximum), now, maximum);
}

void InfoBox::_setProgress(int percent) {
    m_progress.show(fmt::format("Progress: {}%", percent), percent, 100);
}

void InfoBox::_textTowerLevel(int level) { m_level.setText(fmt::format("LEVEL {}", level)); }

// Lays out the text only if it has changed, because layout is slow and this is called in each frame.
void InfoBox::_textAboutTower(const std::string& html) {
    if (html != m_aboutHtml) m_about.setHtml(m_aboutHtml = html);
}

}  // namespace qor
