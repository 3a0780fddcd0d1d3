/*
 * Edits a text field's content in response to keys, typed text, input methods and the pointer.
 * Changes by the player go through replaceSelection(), which applies the input rules and emits
 * `edited`; deleting is done by selecting something and replacing it with nothing. Caret moves go
 * through placeCaret(), which also restarts the blinking and scrolls. The caret and the
 * selection's start are byte positions in UTF-8 text and must lie on character boundaries, while
 * lengths and select() count characters.
 */
#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "display/stage.h"
#include "display/text_field.h"

// The functions of TextField that let the player type, select and copy text.

namespace qor {
namespace {

std::string& ownClipboard() {
    static std::string text;
    return text;
}

// Counts code points, not bytes: "né" has 2 characters in 3 bytes.
int characters(const std::string& text) {
    return static_cast<int>(g_utf8_strlen(text.data(), static_cast<gssize>(text.size())));
}

}  // namespace

std::string clipboardText() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard();
    char* const text = SDL_GetClipboardText();
    // SDL allocates the text for the caller, so it is copied before SDL_free().
    const std::string result = text ? text : "";
    SDL_free(text);
    return result;
}

void setClipboardText(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
    else
        ownClipboard() = text;
}

void TextField::setInput(std::optional<InputRules> rules) {
    m_inputRules = std::move(rules);
    pointerEnabled = isInput();
    // Wrapping, ellipsis and asterisks depend on the input rules, so the layout has to be built
    // again.
    update();
}

void TextField::onFocus() {
    m_focused = true;
    m_blinkFrames = 0;
    // The focus changes the caret and the selection but not the layout, so a new version is
    // enough.
    ++m_version;
    if (stage() && isInput()) stage()->enterFrame.add(*this, &TextField::blink);
}

void TextField::onBlur() {
    m_focused = false;
    m_composition.clear();
    m_compositionCaret = 0;
    m_selectionStart = m_caret;
    // Dropping the composition changes the displayed text, which needs a new layout and not just a
    // repaint.
    update();
    if (stage()) stage()->enterFrame.remove(*this, &TextField::blink);
}

void TextField::blink() {
    if (!m_focused) return;
    // The counter rises on each call, but the field is redrawn just when the caret appears (0) or
    // disappears (18).
    if (++m_blinkFrames % 30 == 0 || m_blinkFrames % 30 == 18) ++m_version;
}

void TextField::select(int from, int to) {
    const int last = characters(m_text);
    // Converts a character index to bytes, limited to the text's length. In "né!", index 2 is byte
    // 3.
    const auto byte = [&](int index) {
        return static_cast<int>(g_utf8_offset_to_pointer(m_text.data(), std::clamp(index, 0, last)) -
                                m_text.data());
    };
    m_selectionStart = byte(from);
    // Passing true keeps the start of the selection that was just set.
    placeCaret(byte(to), true);
}

std::string TextField::selectedText() const {
    return m_text.substr(std::min(m_selectionStart, m_caret), std::abs(m_selectionStart - m_caret));
}

Rectangle TextField::caret() const {
    const Point at = offset();
    PangoRectangle strong;
    // While composing, the caret can stand inside the composed text, which begins at the displayed
    // position of m_caret.
    pango_layout_get_cursor_pos(layout(), toDisplayedByte(m_caret) + m_compositionCaret, &strong, nullptr);
    const auto pixels = [](int value) { return static_cast<double>(value) / PANGO_SCALE; };
    // A whole x coordinate keeps the line, one pixel wide, from blurring over two columns.
    return {std::round(at.x + pixels(strong.x)), at.y + pixels(strong.y), 1, pixels(strong.height)};
}

void TextField::placeCaret(int byte, bool selecting) {
    m_caret = byte;
    if (!selecting) m_selectionStart = byte;
    // Restarts the cycle in its visible phase, so the caret doesn't vanish while it moves.
    m_blinkFrames = 0;
    ++m_version;
    scrollToCaret();
}

// Scrolls just far enough to show the caret. In a field 100 wide the limit is 97: a caret at 110
// adds 13 to the scroll position. At -5 with a scroll position of 20, it becomes 13 and the caret
// stands at the margin.
void TextField::scrollToCaret() {
    if (!isInput()) return;
    const double at = caret().x, right = m_width - MARGIN - 1;
    if (at > right) m_scrollX += at - right;
    if (at < MARGIN) m_scrollX = std::max(0.0, m_scrollX - (MARGIN - at));
    // Text that fits completely isn't scrolled, for example after deleting a part of it.
    if (textWidth() <= right - MARGIN) m_scrollX = 0;
}

// Needs m_inputRules to be set; the callers check isInput() first. Text that isn't valid UTF-8
// counts as empty, so it still deletes the selection.
void TextField::replaceSelection(std::string_view by) {
    std::string added;
    const bool readable = g_utf8_validate(by.data(), static_cast<gssize>(by.size()), nullptr);
    const std::string valid(readable ? by : std::string_view());
    // The selected characters make room: with a limit of 10, 9 characters in the text and 3 of
    // them selected, 4 can be added.
    int free = m_inputRules->maxLength > 0
                   ? m_inputRules->maxLength - characters(m_text) + characters(selectedText())
                   : INT32_MAX;
    for (const char* at = valid.c_str(); *at && free > 0; at = g_utf8_next_char(at)) {
        const std::string one(at, g_utf8_next_char(at) - at);
        // Drops line breaks and tabs too, for example from pasted text. In UTF-8, bytes below 32
        // don't occur inside longer characters.
        const bool control = static_cast<unsigned char>(one[0]) < 32;
        if (control || m_inputRules->forbiddenCharacters.find(one) != std::string::npos) continue;
        added += one;
        --free;
    }
    if (added.empty() && m_selectionStart == m_caret) return;
    const int from = std::min(m_selectionStart, m_caret);
    m_text.replace(from, std::abs(m_selectionStart - m_caret), added);
    // The formatting refers to byte ranges of the old text, so editing HTML text makes it plain.
    setAttributes(nullptr);
    m_caret = m_selectionStart = from + static_cast<int>(added.size());
    update();
    // Follows update() because scrolling measures the new layout. `edited` comes last, so its
    // listeners see the finished state.
    placeCaret(m_caret, false);
    edited();
}

void TextField::onTextEntered(std::string_view text) {
    if (!isInput()) return;
    m_composition.clear();
    m_compositionCaret = 0;
    replaceSelection(text);
    // replaceSelection() returns early if nothing changes, but the cleared composition has to
    // disappear in that case too.
    update();
}

void TextField::onComposition(std::string_view text, int caret) {
    if (!isInput() || m_inputRules->masked) return;
    // Composing replaces the selection, as typing does. This happens before m_composition is set,
    // because the composition is shown at the new caret.
    if (!text.empty() && m_selectionStart != m_caret) replaceSelection("");
    m_composition = text;
    const int last = characters(m_composition);
    m_compositionCaret = static_cast<int>(
        g_utf8_offset_to_pointer(m_composition.data(), std::clamp(caret, 0, last)) - m_composition.data());
    update();
    scrollToCaret();
}

void TextField::onPointer(Point at, bool dragging) {
    if (!isInput()) return;
    const Point own = stageToLocal(at), text = offset();
    int index = 0, trailing = 0;
    // Pango returns the character that was hit, and in `trailing` how far to advance if the point
    // was in its far half. Dragging keeps the selection's start.
    pango_layout_xy_to_index(layout(), static_cast<int>((own.x - text.x) * PANGO_SCALE),
                             static_cast<int>((own.y - text.y) * PANGO_SCALE), &index, &trailing);
    placeCaret(toTextByte(index, trailing), dragging);
}

// Moves by one character, or with `word` on to the next place where a word begins. In "ab, cd",
// going forward from 0 leads to 4, and going back from 6 leads to 4 and then to 0. At the text's
// ends the position stays the same.
int TextField::nextCaretPosition(int from, bool forward, bool word) const {
    const char *const start = m_text.c_str(), *const end = start + m_text.size();
    const auto letter = [](const char* at) { return g_unichar_isalnum(g_utf8_get_char(at)); };
    const char* at = start + from;
    if (forward) {
        if (at < end) at = g_utf8_next_char(at);
        while (word && at < end && !(letter(at) && !letter(g_utf8_prev_char(at)))) at = g_utf8_next_char(at);
    } else {
        if (at > start) at = g_utf8_prev_char(at);
        while (word && at > start && !(letter(at) && !letter(g_utf8_prev_char(at))))
            at = g_utf8_prev_char(at);
    }
    return static_cast<int>(at - start);
}

void TextField::processKey(const KeyEvent& event) {
    if (!m_composition.empty()) return;  // the input method (IME) handles the keys
    if (event.ctrl && (event.code == 'C' || event.code == 'X')) {
        // A masked password must not reach the clipboard.
        if (m_selectionStart == m_caret || (m_inputRules && m_inputRules->masked)) return;
        setClipboardText(selectedText());
        if (event.code == 'X' && isInput()) replaceSelection("");
        return;
    }
    if (event.ctrl && event.code == 'A') {
        m_selectionStart = 0;
        return placeCaret(static_cast<int>(m_text.size()), true);
    }
    const bool marked = m_selectionStart != m_caret;
    switch (event.code) {
        case Key::LEFT:
        case Key::RIGHT: {
            const bool forward = event.code == Key::RIGHT;
            // An arrow key without Shift or Ctrl ends the selection at its left or right edge
            // instead of moving on by a character.
            if (marked && !event.shift && !event.ctrl)
                return placeCaret(
                    forward ? std::max(m_selectionStart, m_caret) : std::min(m_selectionStart, m_caret),
                    false);
            return placeCaret(nextCaretPosition(m_caret, forward, event.ctrl), event.shift);
        }
        case Key::HOME:
            return placeCaret(0, event.shift);
        case Key::END:
            return placeCaret(static_cast<int>(m_text.size()), event.shift);
        default:
            break;
    }
    if (!isInput()) return;
    if (event.ctrl && event.code == 'V') return replaceSelection(clipboardText());
    if (event.code != Key::BACKSPACE && event.code != Key::DELETE) return;
    // Without a selection, this selects the neighboring character, or with Ctrl up to a word's
    // beginning. At the text's edge the selection stays empty and nothing is deleted.
    if (!marked) m_selectionStart = nextCaretPosition(m_caret, event.code == Key::DELETE, event.ctrl);
    if (m_selectionStart != m_caret) replaceSelection("");
}

}  // namespace qor
