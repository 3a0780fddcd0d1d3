#pragma once

#include "display/symbol.h"
#include "display/text_field.h"
#include "gui/component.h"

namespace qor {

// The frame of all boxes that tell of one thing on the battlefield. Its parts are shown by whoever needs
// them.
class InfoBox : public Component {
public:
    explicit InfoBox(bool site = false);  // a site has no damage or armour yet

protected:
    void _clear();  // full bars and no words
    void _setIcon(const std::string& picture);
    void _textTitle(const std::string& text) { m_title.setText(text); }
    void _setHealth(int now, int most);
    void _setExperience(int now, int most);
    void _setProgress(int percent);  // in place of the health
    void _textTowerLevel(int level);
    void _textDamage(const std::string& text) { m_damage.setText(text); }
    void _textArmor(const std::string& text) { m_armor.setText(text); }
    void _textAboutTower(const std::string& html);

private:
    struct Bar {
        explicit Bar(const char* name);
        void show(const std::string& label, int now, int most);

        Own<Clip> picture;
        TextField text;
    };

    Own<Clip> m_icon;
    Bar m_health, m_experience, m_progress;
    TextField m_title, m_level, m_damage, m_armor, m_about;
    std::string m_aboutHtml;
};

}  // namespace qor
