#include "gui/lists/drop_down_list.h"

namespace qor {
namespace {

constexpr double WIDTH = 275, LINE = 40, LIST_HEIGHT = 210;

class TitleLine : public GItemLineRenderer {
public:
    TitleLine(std::string pictures, const std::string& title) : m_pictures(std::move(pictures)) {
        handCursor = true;
        addText(title, 14, {7, 8}, WIDTH - GScrollBar::WIDTH - 7, 0xCCCCCC);
    }

private:
    void _setState(State state) override {
        constexpr const char* ENDINGS[] = {"_Normal", "_Over", "_Selected"};
        m_background = makeSymbol(m_pictures + ENDINGS[state]);
        add(*m_background, 0);
    }

    const std::string m_pictures;
    Own<Clip> m_background;
};

}  // namespace

GDropDownList::GDropDownList(const std::string& kind)
    : m_header({{kind + "_header_Normal", kind + "_header_Selected"},
                {kind + "_header_Selected"},
                {kind + "_header_Disabled"}},
               [this] {
                   if (m_header._getState() != DISABLED) m_header._getState() == OPEN ? _close() : _open();
               }),
      m_list(
          WIDTH, LIST_HEIGHT, LINE,
          [this, kind](int item) { return make<TitleLine>(kind + "_item", m_titles[item]); }, true) {
    add(m_header);
    m_title.setSize(WIDTH - 2 * 10, LINE - 6);
    m_header.addAt(m_title, {10, 6});
    m_opened.addOwned(makeSymbol(kind + "_list_background"));
    m_opened.add(m_list);
    m_opened.y = LINE;
    m_list.clicked = [this](int item) {
        _close();
        _selectObject(item);
        if (_changeSelectedObjet) _changeSelectedObjet(item);
    };
}

void GDropDownList::_setItems(std::vector<std::string> titles) {
    m_titles = std::move(titles);
    m_list._setItems(static_cast<int>(m_titles.size()));
}

void GDropDownList::_selectObject(int item) {
    m_title.setText(m_titles[item]);
    m_list._select(item);
    m_list._goToItem(item);
}

void GDropDownList::_setEnabled(bool enabled) {
    _close();
    m_header._setState(enabled ? CLOSED : DISABLED);
    m_header.handCursor = enabled;
}

void GDropDownList::_open() {
    m_header._setState(OPEN);
    add(m_opened);
}

void GDropDownList::_close() {
    m_header._setState(CLOSED);
    m_opened.removeFromParent();
}

}  // namespace qor
