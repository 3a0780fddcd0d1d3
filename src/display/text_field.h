#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "display/fonts.h"
#include "display/interactive.h"
#include "display/raster_cache.h"

namespace qor {

// What the player may type.
struct InputRules {
    int maxLength = 0;                     // characters; 0: any number
    bool masked = false;                   // shown as stars
    std::string forbiddenCharacters = {};  // characters that can't be typed
};

// A box of text: one line, as wide as it is, unless a box or a width to break at is set. It keeps a margin of
// 2 pixels around the text, also in its width and height. Sizes can be read right after each change.
class TextField : public Interactive {
public:
    enum class Align { left, center, right };
    static constexpr double MARGIN = 2;

    // The colour is 0xRRGGBB.
    explicit TextField(std::string_view font = DISPLAY_FONT, double size = 12, uint32_t color = 0);
    ~TextField() override;

    void setText(std::string_view text);
    void setHtml(std::string_view html);                // see html_text.h
    const std::string& text() const { return m_text; }  // without markup

    void setFont(std::string_view font, double size);
    void setColor(uint32_t color);
    void setBackground(std::optional<uint32_t> color);  // ARGB
    void setSize(double width, double height);          // a line that is too long for it ends in dots
    // Lines that break at a width. Without a height the box is as high as they are. What goes on in the next
    // line may begin further right, so that it can't pass for another line.
    void setMultiline(double width, double height = 0, double indent = 0);
    void setMaxLines(int most);  // more of those lines aren't shown, and the last one ends in dots
    void setAlign(Align align);

    double textWidth() const;
    double textHeight() const;

    // For the player to write in; it takes the pointer then.
    void setInput(std::optional<InputRules> rules);
    bool isInput() const { return m_rules.has_value(); }
    void select(int from, int to);  // characters; the caret comes to `to`
    std::string selectedText() const;
    Rectangle caret() const;  // in own coordinates; where the system shows its list of words

    Signal<> edited;  // by the player

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

protected:
    bool takesFocus() const override { return isInput(); }
    bool takesText() const override { return isInput(); }
    void pointed(Point at, bool dragging) override;
    void keyed(const KeyEvent& event) override;
    void typed(std::string_view text) override;
    void composed(std::string_view text, int caret) override;

private:
    PangoLayout* layout() const;  // up to date
    void update();                // after each change
    void replaceLooks(PangoAttrList* by);
    void draw(cairo_t* pen) const;
    std::string shown() const;
    int toShown(int byte) const;  // places in the text and in what is shown of it
    int toText(int shownByte, int lettersOn) const;
    Point offset() const;  // of the text within the box

    void onFocus();
    void onBlur();
    void blink();
    void placeCaret(int byte, bool selecting);
    void replaceSelection(std::string_view by);
    int step(int from, bool forward, bool word) const;
    void keepCaretSeen();

    std::string m_text;
    PangoAttrList* m_looks = nullptr;  // of HTML
    PangoFontDescription* m_font;
    uint32_t m_color;
    std::optional<uint32_t> m_background;
    double m_width = 0, m_height = 0;
    Align m_align = Align::left;
    bool m_grows = true, m_wrap = false;
    double m_indent = 0;
    int m_rows = 0;  // at most; 0: any number
    double m_sideways = 0;

    std::optional<InputRules> m_rules;
    int m_caret = 0, m_anchor = 0;  // bytes; between them lies the selection
    std::string m_composed;         // not yet part of the text
    int m_composedCaret = 0;
    bool m_focused = false;
    int m_blink = 0;

    PangoLayout* m_layout;
    mutable bool m_laidOut = false;
    uint64_t m_version = 1;
    mutable RasterCache m_raster{true};
};

// The system's clipboard; without a window one of our own.
std::string clipboardText();
void setClipboardText(const std::string& text);

}  // namespace qor
