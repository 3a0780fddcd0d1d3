#pragma once

#include "display/symbol.h"
#include "display/text_field.h"
#include "gui/component.h"

namespace qor {

// Base class of the boxes that show information about a tower.
class InfoBox : public Component {
public:
    explicit InfoBox(bool isUnderConstruction = false);  // if true, the box doesn't show damage and armour

protected:
    void _clear();  // removes all texts and shows full bars
    void _setIcon(const std::string& picture);
    void _textTitle(const std::string& text) { m_title.setText(text); }
    void _setHealth(int now, int maximum);
    void _setExperience(int now, int maximum);
    void _setProgress(int percent);  // shows a progress bar in place of the health bar
    void _textTowerLevel(int level);
    void _textDamage(const std::string& text) { m_damage.setText(text); }
    void _textArmor(const std::string& text) { m_armor.setText(text); }
    void _textAboutTower(const std::string& html);

private:
    struct Bar {
        explicit Bar(const char* name);
        void show(const std::string& label, int now, int maximum);

        Own<Clip> picture;
        TextField text;
    };

    Own<Clip> m_icon;
    Bar m_health, m_experience, m_progress;
    TextField m_title, m_level, m_damage, m_armor, m_about;
    std::string m_aboutHtml;
};

}  // namespace qor
