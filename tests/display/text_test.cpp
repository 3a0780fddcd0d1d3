/*
 * Checks text from the parser to the screen: HTML formatting, measuring, letter spacing, font
 * replacement, and the editing of input fields. The TextInput fixture gives a field the focus by
 * clicking on it, after which tests type, press keys or compose text through stage.input, as a
 * window would. Results are read from the field's text, selection and caret position. Positions
 * depend on the font, so many are compared with limits instead of exact values.
 */
#include <gtest/gtest.h>

#include "base/log.h"
#include "display/html_text.h"
#include "display/software_renderer.h"
#include "display/symbol.h"
#include "display/text_field.h"

using namespace qor;

namespace {

struct EventCounter : Listener {
    int count = 0;
    void onEvent() { ++count; }
};

// An input field of 100 x 20 pixels that has the focus.
struct TextInput : testing::Test {
    TextInput() {
        field.setSize(100, 20);
        field.setInput(InputRules{});
        stage.add(field);
        stage.input.press({5, 5});
        stage.input.release({5, 5});
    }
    // Modifiers apply to the whole list of keys and are released at the end, so that they don't
    // affect later input.
    void pressKeys(std::initializer_list<int> codes, bool ctrl = false, bool shift = false) {
        stage.input.setModifiers(ctrl, shift);
        for (const int code : codes) stage.input.keyDown(code);
        stage.input.setModifiers(false, false);
    }
    Stage stage{200, 100};
    TextField field{PLAIN_FONT, 12};
};

}  // namespace

TEST(Text, HtmlIsParsedIntoPlainTextAndFormatting) {
    const struct {
        const char *html, *text;
    } cases[] = {
        {"a<br></br>b<BR/>c", "a\nb\nc"},
        {"<font color='#CCFF' size=\"9\">x</font> &lt;b&gt; &amp;&other;", "x <b> &&other;"},
        {"<B>bold <i>both</B> rest", "bold both rest"},
        {"1 < 2", "1 < 2"},
        {"</font></br>", ""},
    };
    for (const auto& c : cases) {
        const StyledText styled = parseHtml(c.html);
        EXPECT_EQ(styled.text, c.text);
        // The caller owns the attribute list and has to release it.
        pango_attr_list_unref(styled.attributes);
    }
    const StyledText styled = parseHtml("<font color='#FF0000'><font color='#CCFF'>x</font></font>");
    // Pango returns a newly allocated string, which is freed with g_free() below. Colours are
    // listed with 16 bits per channel; the short "#CCFF" is read as 00CCFF.
    char* const attributes = pango_attr_list_to_string(styled.attributes);
    const std::string listed = attributes;
    // The inner tag comes last and takes precedence.
    EXPECT_GT(listed.find("#0000ccccffff"), listed.find("#ffff00000000")) << listed;
    g_free(attributes);
    pango_attr_list_unref(styled.attributes);
}

TEST(Text, SizeIsUpdatedImmediatelyAfterEachChange) {
    TextField field;
    field.setText("12");
    const double narrow = field.width();
    EXPECT_GT(narrow, 2 * TextField::MARGIN + 10);
    field.setText("12345");
    EXPECT_GT(field.width(), narrow + 10);

    TextField box;
    box.setMultiline(60);
    box.setText("several words in a narrow box");
    EXPECT_EQ(box.width(), 60);
    EXPECT_GT(box.height(), 45);
    // The third number indents wrapped lines.
    box.setMultiline(60, 0, 20);
    // "several words " has 14 characters, so position 14 is the "i" of "in". Equal start and end
    // select nothing and just place the caret.
    box.select(14, 14);  // the start of a wrapped line
    EXPECT_GE(box.caret().x, 20) << "the wrapped line isn't indented";
}

TEST(Text, LettersAreEvenlySpacedInAScaledWindow) {
    Stage stage(100, 30);
    TextField field(PLAIN_FONT, 20);
    field.setText("llllllllll");
    stage.backgroundColor = 0xFFFFFFFF;
    stage.add(field);
    SoftwareRenderer screen(stage);
    screen.setSize({110, 33});  // the letters are 6.1 pixels apart
    screen.draw();

    std::vector<double> middles;
    double ink = 0, moment = 0;
    // Walks along one row of pixels and adds up the darkness of each column. A white column after
    // some ink ends a letter, whose centre is the average x weighted by darkness.
    for (int x = 0; x < 110; ++x) {
        const double dark = 255 - (screen.pixels().pixel(x, 15) & 255);
        ink += dark;
        moment += dark * x;
        if (dark > 0 || ink == 0) continue;
        middles.push_back(moment / ink);
        ink = moment = 0;
    }
    ASSERT_EQ(middles.size(), 10u);
    const double step = (middles.back() - middles.front()) / 9;
    // Letters placed at whole pixels would be 6 or 7 apart, and a gap of 7 would differ from 6.1
    // by far more than the tolerance.
    for (size_t i = 1; i < 10; ++i) EXPECT_NEAR(middles[i] - middles[i - 1], step, 0.3) << i;
}

TEST(Text, AMissingFontIsLoggedAndReplaced) {
    std::string logged;
    addLogTarget(LogLevel::error, [&](const LogEvent& event) { logged += event.text; });
    TextField field("Nowhere Sans", 12);
    // Removed before the text is set, so the message has to come from the constructor. The target
    // also refers to a local string.
    removeLogTargets();
    field.setText("still there");
    EXPECT_GT(field.textWidth(), 20);
    EXPECT_NE(logged.find("Nowhere Sans"), std::string::npos);
}

TEST_F(TextInput, TypingSelectingAndClipboardKeysWork) {
    EventCounter counter;
    field.edited.add(counter, &EventCounter::onEvent);
    stage.input.type("héllo wörld");
    // Ctrl jumps over a whole word, to the position before "wörld".
    pressKeys({Key::LEFT}, true);
    stage.input.type("x");
    EXPECT_EQ(field.text(), "héllo xwörld");
    // Removes the "x", steps over the space, removes the "o" before it and then the space behind
    // the caret.
    pressKeys({Key::BACKSPACE, Key::LEFT, Key::BACKSPACE, Key::DELETE});
    EXPECT_EQ(field.text(), "héllwörld");
    // Two inputs and three deletions; moving the caret is no edit.
    EXPECT_EQ(counter.count, 5);
    pressKeys({Key::LEFT, Key::LEFT, Key::LEFT}, false, true);
    // Three steps select three characters, although "é" takes two bytes in UTF-8.
    EXPECT_EQ(field.selectedText(), "éll");
    pressKeys({'X'}, true);
    pressKeys({Key::END});
    pressKeys({'V'}, true);
    EXPECT_EQ(field.text(), "hwörldéll");
    pressKeys({'A'}, true);
    stage.input.type("n");
    EXPECT_EQ(field.text(), "n");
}

TEST_F(TextInput, EnforcesMaxLengthAndForbiddenCharactersAndHidesPasswords) {
    field.setInput(InputRules{.maxLength = 4, .masked = true, .forbiddenCharacters = "<>"});
    stage.input.type("a<b>\ncde");
    // Forbidden characters and the line break are dropped before the length is limited, so "d"
    // still fits and only "e" is lost.
    EXPECT_EQ(field.text(), "abcd");
    pressKeys({'A'}, true);
    setClipboardText("before");
    pressKeys({'C'}, true);
    EXPECT_EQ(clipboardText(), "before");  // passwords can't be copied
    stage.input.type("é\xff");             // invalid UTF-8 is ignored
    // The whole input is dropped, including the valid "é", but the selected text is replaced
    // nevertheless.
    EXPECT_EQ(field.text(), "");
}

TEST_F(TextInput, TextOfAnInputMethodIsShownButNotAddedUntilItIsFinished) {
    stage.input.type("caf");
    const double before = field.textWidth();
    // The unfinished text widens the line without becoming part of text().
    stage.input.compose("´", 1);
    EXPECT_EQ(field.text(), "caf");
    EXPECT_GT(field.textWidth(), before);
    pressKeys({Key::BACKSPACE});  // handled by the input method, not by the field
    stage.input.type("é");
    EXPECT_EQ(field.text(), "café");
    const double caret = field.caret().x;
    stage.input.compose("`abc", 4);
    // Without the focus the field must neither take over the unfinished text nor receive what is
    // typed next.
    stage.input.focus(nullptr);
    stage.input.type("lost");
    EXPECT_EQ(field.text(), "café");
    stage.input.focus(&field);
    EXPECT_EQ(field.caret().x, caret);  // the unfinished text was discarded
}

TEST_F(TextInput, ScrollsToKeepTheCaretVisible) {
    stage.input.type("a line that is much longer than the box of a hundred pixels");
    // The text is far wider than the field, so it has to be shifted until the caret is visible
    // near the right edge.
    EXPECT_LE(field.caret().x, 100);
    EXPECT_GT(field.caret().x, 80);
    pressKeys({Key::HOME});
    EXPECT_NEAR(field.caret().x, 2, 1);
    stage.input.press({50, 5});
    // The pointer is still pressed, so the move drags out a selection.
    stage.input.move({90, 5});
    EXPECT_GT(field.selectedText().size(), 3u);
}

TEST(Text, SvgSymbolsCanContainInputFields) {
    setSymbolFolder("tests/display/data");
    const Own<Clip> form = makeSymbol("form");
    auto* const field = dynamic_cast<TextField*>(form->child("_name"));
    // Stops here if the part is missing or isn't a text field, because the lines below dereference
    // it.
    ASSERT_TRUE(field);
    EXPECT_TRUE(field->isInput());
    EXPECT_EQ(field->text(), "abc");
    EXPECT_EQ(field->bounds(), (Rectangle{25, 15, 200, 24}));
    setSymbolFolder();
}
