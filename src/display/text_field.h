#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "display/fonts.h"
#include "display/interactive.h"
#include "display/raster_cache.h"

namespace qor {

struct InputRules {
    int maxLength = 0;    // characters; 0 for no limit
    bool masked = false;  // show asterisks, for passwords
    std::string forbiddenCharacters = {};
};

// Displays text, which the player can edit after setInput(). By default the field has one line and is as
// large as its text, with a margin around it.
class TextField : public Interactive {
public:
    enum class Align { left, center, right };
    static constexpr double MARGIN = 2;  // pixels

    // `size` is in pixels, `color` is 0xRRGGBB.
    explicit TextField(std::string_view font = DISPLAY_FONT, double size = 12, uint32_t color = 0);
    ~TextField() override;

    void setText(std::string_view text);
    void setHtml(std::string_view html);                // html_text.h lists the supported tags
    const std::string& text() const { return m_text; }  // without HTML tags

    void setFont(std::string_view font, double size);
    void setColor(uint32_t color);
    void setBackground(std::optional<uint32_t> color);  // ARGB
    // Shows a single line in a box of fixed size. Longer text ends in an ellipsis.
    void setSize(double width, double height);
    // Without `height` the field is as high as its text. `indent` moves the continuation of a wrapped line to
    // the right, in pixels.
    void setMultiline(double width, double height = 0, double indent = 0);
    void setMaxLines(int count);  // longer text ends in an ellipsis
    void setAlign(Align align);

    double textWidth() const;
    double textHeight() const;

    // Lets the player edit the text, unless `rules` is nullopt.
    void setInput(std::optional<InputRules> rules);
    bool isInput() const { return m_inputRules.has_value(); }
    void select(int from, int to);  // positions in characters; the caret moves to `to`
    std::string selectedText() const;
    Rectangle caret() const;  // in the text field's coordinates

    Signal<> edited;  // the player has changed the text

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

protected:
    bool acceptsFocus() const override { return isInput(); }
    bool acceptsText() const override { return isInput(); }
    void onPointer(Point at, bool dragging) override;
    void processKey(const KeyEvent& event) override;
    void onTextEntered(std::string_view text) override;
    void onComposition(std::string_view text, int caret) override;

private:
    PangoLayout* layout() const;
    void update();
    void setAttributes(PangoAttrList* attributes);
    void draw(cairo_t* pen) const;
    std::string displayedText() const;
    // These two functions convert between byte positions in m_text and in displayedText().
    int toDisplayedByte(int byte) const;
    int toTextByte(int displayedByte, int trailingCharacters) const;
    Point offset() const;  // position of the text in the field

    void onFocus();
    void onBlur();
    void blink();
    void placeCaret(int byte, bool selecting);
    void replaceSelection(std::string_view by);
    int nextCaretPosition(int from, bool forward, bool word) const;
    void scrollToCaret();

    std::string m_text;
    PangoAttrList* m_attributes = nullptr;  // the formatting of HTML text, or null
    PangoFontDescription* m_font;
    uint32_t m_color;
    std::optional<uint32_t> m_background;
    double m_width = 0, m_height = 0;
    Align m_align = Align::left;
    bool m_autoSizes = true, m_wraps = false;
    double m_indent = 0;
    int m_maxLines = 0;  // 0 for no limit
    double m_scrollX = 0;

    std::optional<InputRules> m_inputRules;
    int m_caret = 0, m_selectionStart = 0;  // byte positions in m_text; the selection lies between them
    std::string m_composition;              // text that an input method (IME) is composing at the caret
    int m_compositionCaret = 0;
    bool m_focused = false;
    int m_blinkFrames = 0;

    PangoLayout* m_layout;
    mutable bool m_isLayoutCurrent = false;
    uint64_t m_version = 1;
    mutable RasterCache m_cache{true};
};

// Access the system's clipboard, or a string in memory if the program has no window.
std::string clipboardText();
void setClipboardText(const std::string& text);

}  // namespace qor
