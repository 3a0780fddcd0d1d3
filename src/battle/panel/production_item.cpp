/*
 * Draws one menu cell and turns pointer events into the callbacks that its owner sets. The face
 * holds the icon, progress, mark and number, while the swipe control is a separate child next to
 * it. A press starts the swipe and waits for the release anywhere on the stage; the release ends
 * the swipe first and then informs the owner.
 */
#include "battle/panel/production_item.h"

#include <fmt/format.h>

#include "display/stage.h"

namespace qor {
namespace {

// Indexed by `ItemProduction::Look`.
struct {
    bool grey;
    // Symbol drawn over the icon, or null for none.
    const char* mark;
} const LOOKS[] = {{false, nullptr},
                   {true, nullptr},
                   {false, "GUI_Selected"},
                   {false, "GUI_Pause_Icon"},
                   {true, "GUI_Lock_Icon_64x64"}};

constexpr int BORDER = 2;  // pixels around the icon
constexpr Point PLATE{4, 18};
constexpr int NUMBER_CENTER = 36, NUMBER_Y = 16;

}  // namespace

ItemProduction::ItemProduction(GlobalStage& stage, const std::string& icon, bool takesAmounts)
    : swipe(stage, takesAmounts),
      m_icon(makeSymbol(icon)),
      m_progress(makeSymbol("Gui_progressBarCncV2")),
      m_plate(makeSymbol("Background_TextField_Button2")),
      m_glow(makeSymbol("Gui_ItemProduction")),
      m_number(27, 0xFFFFFF, 0) {
    // Shifts a part by the border, so that positions are given relative to the icon.
    const auto place = [this](DisplayObject& part, Point at) {
        part.x = BORDER + at.x;
        part.y = BORDER + at.y;
        m_face.add(part);
    };
    m_face.addOwned(makeSymbol("Tower_Slot"));
    place(*m_icon, {});
    place(*m_progress, {});
    place(*m_plate, PLATE);
    m_number.y = NUMBER_Y;
    m_face.add(m_number);
    m_face.add(*m_glow);
    // Makes the face itself the target of pointer events, which `onRelease` depends on for its
    // comparison.
    m_face.childrenPointerEnabled = false;
    m_face.handCursor = true;
    add(m_face);
    add(swipe);
    m_glow->visible = false;
    m_progress->visible = m_plate->visible = false;

    m_face.press.add(*this, &ItemProduction::onPress);
    m_face.click.add(*this, &ItemProduction::onClick);
    enter.add(*this, &ItemProduction::onEnter);
    leave.add(*this, &ItemProduction::onLeave);
}

void ItemProduction::setLook(Look look) {
    // Keeps the mark from being created anew when the look is set repeatedly.
    if (look == m_look) return;
    m_look = look;
    m_icon->filter = LOOKS[look].grey ? std::optional(GREYED_OUT) : std::nullopt;
    m_mark = LOOKS[look].mark ? makeSymbol(LOOKS[look].mark) : nullptr;
    if (!m_mark) return;
    m_mark->x = m_mark->y = BORDER;
    // The progress indicator must not darken the mark.
    m_face.add(*m_mark, m_progress->index() + 1);
}

void ItemProduction::setProgress(std::optional<int> percent) {
    m_progress->visible = percent.has_value();
    // Frames count from 1, so 0 percent is frame 1 and 100 percent is frame 101.
    if (percent) m_progress->showFrame(*percent + 1);
}

void ItemProduction::setNumber(int number) {
    const std::string text = number > 0 ? fmt::to_string(number) : "";
    if (text == m_number.text()) return;
    m_plate->visible = !text.empty();
    m_number.setText(text);
    // Centres the number on a whole pixel: a width of 15 gives 36 - 7.5 = 28.5, cut to 28.
    m_number.x = std::trunc(NUMBER_CENTER - m_number.width() / 2);
}

// Moves the item to the front, so that its controls cover the neighbouring items.
void ItemProduction::onPress(PointerEvent&) {
    Container& group = *parent();
    group.parent()->add(group);
    group.add(*this);
    // Listens on the stage, because the pointer may have left the item by then. Each press
    // registers for one release only.
    stage()->release.addOnce(*this, &ItemProduction::onRelease);
    swipe._mouseDown();
    if (pressed) pressed();
}

void ItemProduction::onRelease(PointerEvent& event) {
    // The swipe must end even if nobody listens to `released`, so this comes before the check.
    const bool onButton = swipe._mouseUp(event.target);
    if (released && !onButton) released(&event.target == &m_face);
}

void ItemProduction::onEnter(PointerEvent&) {
    m_glow->visible = true;
    if (entered) entered();
}

void ItemProduction::onLeave(PointerEvent&) {
    m_glow->visible = false;
    if (exited) exited();
}

}  // namespace qor
