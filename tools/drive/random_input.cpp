/*
 * Turns random numbers into input events for a stage, one action for each call of sendNext(). Keys
 * and fingers are toggled: the sets of those that are down decide whether the next event is a
 * press or a release, so no release comes without its press. Positions depend on what the stage
 * shows, so a seed repeats its input only if the game behaves the same too.
 */
#include "tools/drive/random_input.h"

namespace qor {
namespace {

constexpr int KEYS[] = {Key::SHIFT, Key::CONTROL, Key::ESCAPE, Key::ENTER, Key::TAB, Key::BACKSPACE,
                        Key::LEFT,  Key::RIGHT,   Key::BACK,   'A',        'D',      'X'};
constexpr const char* WORDS[] = {"a", "Xenia", "<b>&", "\xC3\xA9t\xC3\xA9", "1234567890 1234567890"};

void findButtons(const Container& container, std::vector<const Container*>& found) {
    for (const DisplayObject* const child : container.children()) {
        const auto* const inner = dynamic_cast<const Container*>(child);
        // Skipping an invisible container also skips everything inside it, even children that are
        // marked visible themselves.
        if (!inner || !inner->visible) continue;
        if (inner->handCursor) found.push_back(inner);
        findButtons(*inner, found);
    }
}

}  // namespace

int RandomInput::sendNext() {
    Input& input = m_stage.input;
    const int what = randomBelow(20);
    if (what < 2)
        useKey();
    else if (what == 2)
        input.type(WORDS[randomBelow(std::size(WORDS))]);
    else if (what == 3)
        input.wheel(randomBelow(5) - 2);
    else if (what == 4)
        input.leaveWindow();
    else if (what < 8)
        useFinger();
    else
        useMouse();
    // Of 20 inputs, on average one is followed by a pause of 40 frames, which gives the game time
    // to react; the others follow after 0 to 4 frames.
    return randomBelow(20) == 0 ? 40 : randomBelow(5);
}

// Returns a position on a random button, near the pointer, or anywhere on the screen.
Point RandomInput::randomPosition() {
    constexpr int NEAR = 60;
    const Point at = m_stage.pointer();
    const int choice = randomBelow(6);
    if (choice == 0)
        return {double(randomBelow(m_stage.stageWidth())), double(randomBelow(m_stage.stageHeight()))};
    // Each offset lies between -60 and 59, so near an edge the position can be outside the stage.
    if (choice < 3) return {at.x + randomBelow(2 * NEAR) - NEAR, at.y + randomBelow(2 * NEAR) - NEAR};
    std::vector<const Container*> buttons;
    findButtons(m_stage, buttons);
    // Buttons may be covered or off the screen, so the search gives up after eight tries and keeps
    // the pointer where it is.
    for (int tries = 0; tries < 8 && !buttons.empty(); ++tries) {
        const Container& button = *buttons[randomBelow(static_cast<int>(buttons.size()))];
        const Rectangle area = button.localBounds();
        const Point middle = button.localToStage({area.x + area.width / 2, area.y + area.height / 2});
        if (button.contains(m_stage.input.hitTest(middle))) return middle;  // nothing covers the button
    }
    return at;
}

// The pointer moves only half of the time, so that there are clicks as well as drags.
void RandomInput::useMouse() {
    Input& input = m_stage.input;
    if (randomBelow(2) == 0) input.move(randomPosition());
    if (randomBelow(4) == 0) return;
    input.pressed() ? input.release(input.pointer(), randomBelow(50) == 0) : input.press(input.pointer());
}

void RandomInput::useFinger() {
    Input& input = m_stage.input;
    const int finger = 1 + randomBelow(2);
    const Point at = randomPosition();
    // insert() succeeds only if the finger was up. The first finger down also acts as the pointer.
    // If it is lifted while the other stays, the other doesn't take over: the pointer is free
    // until a finger is put down anew.
    if (m_fingers.insert(finger).second) {
        input.touchBegin(finger, at);
        if (m_pointerFinger != 0) return;
        m_pointerFinger = finger;
        input.press(at, true);
    } else if (randomBelow(2) == 0) {
        input.touchMove(finger, at);
        if (m_pointerFinger == finger) input.move(at);
    } else {
        m_fingers.erase(finger);
        input.touchEnd(finger, at);
        if (m_pointerFinger != finger) return;
        m_pointerFinger = 0;
        input.release(at);
    }
}

void RandomInput::useKey() {
    Input& input = m_stage.input;
    const int code = KEYS[randomBelow(std::size(KEYS))];
    const bool goesDown = m_pressedKeys.insert(code).second;
    if (!goesDown) m_pressedKeys.erase(code);
    // The modifiers are set before the key event, so that the handlers of CONTROL or SHIFT already
    // see the new state.
    input.setModifiers(m_pressedKeys.contains(Key::CONTROL), m_pressedKeys.contains(Key::SHIFT));
    goesDown ? input.keyDown(code) : input.keyUp(code);
}

}  // namespace qor
