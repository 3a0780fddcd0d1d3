#include <gtest/gtest.h>

#include "base/log.h"
#include "display/html_text.h"
#include "display/software_renderer.h"
#include "display/symbol.h"
#include "display/text_field.h"

using namespace qor;

namespace {

struct Ear : Listener {
    int heard = 0;
    void hear() { ++heard; }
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
    void keys(std::initializer_list<int> codes, bool ctrl = false, bool shift = false) {
        stage.input.setModifiers(ctrl, shift);
        for (const int code : codes) stage.input.keyDown(code);
        stage.input.setModifiers(false, false);
    }
    Stage stage{200, 100};
    TextField field{PLAIN_FONT, 12};
};

}  // namespace

TEST(Text, HtmlBecomesPlainTextWithLooks) {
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
        pango_attr_list_unref(styled.attributes);
    }
    const StyledText styled = parseHtml("<font color='#FF0000'><font color='#CCFF'>x</font></font>");
    char* const looks = pango_attr_list_to_string(styled.attributes);
    const std::string written = looks;
    EXPECT_GT(written.find("#0000ccccffff"), written.find("#ffff00000000")) << written;  // the inner one wins
    g_free(looks);
    pango_attr_list_unref(styled.attributes);
}

TEST(Text, SizesFollowAtOnce) {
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
    box.setMultiline(60, 0, 20);
    box.select(14, 14);  // where a line was broken
    EXPECT_GE(box.caret().x, 20) << "it can pass for a new one";
}

TEST(Text, LettersStandAsFarApartAsTheyShould) {
    Stage stage(100, 30);
    TextField field(PLAIN_FONT, 20);
    field.setText("llllllllll");
    stage.backgroundColor = 0xFFFFFFFF;
    stage.add(field);
    SoftwareRenderer screen(stage);
    screen.setSize({110, 33});  // 6.1 pixels from letter to letter
    screen.draw();

    std::vector<double> middles;
    double ink = 0, moment = 0;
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
    for (size_t i = 1; i < 10; ++i) EXPECT_NEAR(middles[i] - middles[i - 1], step, 0.3) << i;
}

TEST(Text, AMissingTypefaceIsNamedAndReplaced) {
    std::string logged;
    addLogTarget(LogLevel::error, [&](const LogEvent& event) { logged += event.text; });
    TextField field("Nowhere Sans", 12);
    removeLogTargets();
    field.setText("still there");
    EXPECT_GT(field.textWidth(), 20);
    EXPECT_NE(logged.find("Nowhere Sans"), std::string::npos);
}

TEST_F(TextInput, WritesMovesSelectsAndCopies) {
    Ear ear;
    field.edited.add(ear, &Ear::hear);
    stage.input.type("héllo wörld");
    keys({Key::LEFT}, true);
    stage.input.type("x");
    EXPECT_EQ(field.text(), "héllo xwörld");
    keys({Key::BACKSPACE, Key::LEFT, Key::BACKSPACE, Key::DELETE});
    EXPECT_EQ(field.text(), "héllwörld");
    EXPECT_EQ(ear.heard, 5);
    keys({Key::LEFT, Key::LEFT, Key::LEFT}, false, true);
    EXPECT_EQ(field.selectedText(), "éll");
    keys({'X'}, true);
    keys({Key::END});
    keys({'V'}, true);
    EXPECT_EQ(field.text(), "hwörldéll");
    keys({'A'}, true);
    stage.input.type("n");
    EXPECT_EQ(field.text(), "n");
}

TEST_F(TextInput, ObeysItsRules) {
    field.setInput(InputRules{.maxLength = 4, .masked = true, .forbiddenCharacters = "<>"});
    stage.input.type("a<b>\ncde");
    EXPECT_EQ(field.text(), "abcd");
    keys({'A'}, true);
    setClipboardText("before");
    keys({'C'}, true);
    EXPECT_EQ(clipboardText(), "before");  // nobody copies a password
    stage.input.type("é\xff");             // no valid text: refused whole
    EXPECT_EQ(field.text(), "");
}

TEST_F(TextInput, ComposedTextIsShownButOnlyCountsWhenFinished) {
    stage.input.type("caf");
    const double before = field.textWidth();
    stage.input.compose("´", 1);
    EXPECT_EQ(field.text(), "caf");
    EXPECT_GT(field.textWidth(), before);
    keys({Key::BACKSPACE});  // the input method's, not ours
    stage.input.type("é");
    EXPECT_EQ(field.text(), "café");
    const double caret = field.caret().x;
    stage.input.compose("`abc", 4);
    stage.input.focus(nullptr);
    stage.input.type("lost");
    EXPECT_EQ(field.text(), "café");
    stage.input.focus(&field);
    EXPECT_EQ(field.caret().x, caret);  // what was left unfinished is gone
}

TEST_F(TextInput, TheCaretStaysInSight) {
    stage.input.type("a line that is much longer than the box of a hundred pixels");
    EXPECT_LE(field.caret().x, 100);
    EXPECT_GT(field.caret().x, 80);
    keys({Key::HOME});
    EXPECT_NEAR(field.caret().x, 2, 1);
    stage.input.press({50, 5});
    stage.input.move({90, 5});
    EXPECT_GT(field.selectedText().size(), 3u);
}

TEST(Text, SymbolsHoldTextFields) {
    setSymbolFolder("tests/display/data");
    const Own<Clip> form = makeSymbol("form");
    auto* const field = dynamic_cast<TextField*>(form->child("_name"));
    ASSERT_TRUE(field);
    EXPECT_TRUE(field->isInput());
    EXPECT_EQ(field->text(), "abc");
    EXPECT_EQ(field->bounds(), (Rectangle{25, 15, 200, 24}));
    setSymbolFolder();
}
