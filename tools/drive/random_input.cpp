#include "tools/drive/random_input.h"

namespace qor {
namespace {

constexpr int KEYS[] = {Key::SHIFT, Key::CONTROL, Key::ESCAPE, Key::ENTER, Key::TAB, Key::BACKSPACE,
                        Key::LEFT,  Key::RIGHT,   Key::BACK,   'A',        'D',      'X'};
constexpr const char* WORDS[] = {"a", "Xenia", "<b>&", "\xC3\xA9t\xC3\xA9", "1234567890 1234567890"};

void findKeys(const Container& container, std::vector<const Container*>& found) {
    for (const DisplayObject* const child : container.children()) {
        const auto* const inner = dynamic_cast<const Container*>(child);
        if (!inner || !inner->visible) continue;
        if (inner->handCursor) found.push_back(inner);
        findKeys(*inner, found);
    }
}

}  // namespace

int RandomInput::act() {
    Input& input = m_stage.input;
    const int what = any(20);
    if (what < 2)
        key();
    else if (what == 2)
        input.type(WORDS[any(std::size(WORDS))]);
    else if (what == 3)
        input.wheel(any(5) - 2);
    else if (what == 4)
        input.leaveWindow();
    else if (what < 8)
        finger();
    else
        mouse();
    return any(20) == 0 ? 40 : any(5);
}

// Where something can be pressed, large or small, close to where they are, or anywhere.
Point RandomInput::somewhere() {
    constexpr int NEAR = 60;
    const Point at = m_stage.pointer();
    const int choice = any(6);
    if (choice == 0) return {double(any(m_stage.stageWidth())), double(any(m_stage.stageHeight()))};
    if (choice < 3) return {at.x + any(2 * NEAR) - NEAR, at.y + any(2 * NEAR) - NEAR};
    std::vector<const Container*> keys;
    findKeys(m_stage, keys);
    for (int tries = 0; tries < 8 && !keys.empty(); ++tries) {
        const Container& key = *keys[any(static_cast<int>(keys.size()))];
        const Rectangle area = key.localBounds();
        const Point middle = key.localToStage({area.x + area.width / 2, area.y + area.height / 2});
        if (key.contains(m_stage.input.hitTest(middle))) return middle;  // it isn't covered
    }
    return at;
}

// Half of all presses end where they began.
void RandomInput::mouse() {
    Input& input = m_stage.input;
    if (any(2) == 0) input.move(somewhere());
    if (any(4) == 0) return;
    input.pressed() ? input.release(input.pointer(), any(50) == 0) : input.press(input.pointer());
}

void RandomInput::finger() {
    Input& input = m_stage.input;
    const int finger = 1 + any(2);
    const Point at = somewhere();
    if (m_fingers.insert(finger).second) {
        input.touchBegin(finger, at);
        if (m_pointer != 0) return;
        m_pointer = finger;
        input.press(at, true);
    } else if (any(2) == 0) {
        input.touchMove(finger, at);
        if (m_pointer == finger) input.move(at);
    } else {
        m_fingers.erase(finger);
        input.touchEnd(finger, at);
        if (m_pointer != finger) return;
        m_pointer = 0;
        input.release(at);
    }
}

void RandomInput::key() {
    Input& input = m_stage.input;
    const int code = KEYS[any(std::size(KEYS))];
    const bool goesDown = m_keys.insert(code).second;
    if (!goesDown) m_keys.erase(code);
    input.setModifiers(m_keys.contains(Key::CONTROL), m_keys.contains(Key::SHIFT));
    goesDown ? input.keyDown(code) : input.keyUp(code);
}

}  // namespace qor
