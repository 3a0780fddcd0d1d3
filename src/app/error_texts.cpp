/*
 * Shows each uncaught error as a clickable text and limits how many are visible.
 */
#include "app/error_texts.h"

#include "display/text_field.h"

namespace qor {
namespace {

constexpr size_t MAX_TEXTS = 20;  // older error texts are removed

struct ErrorText : TextField {
    explicit ErrorText(const std::string& message) : TextField(PLAIN_FONT, 12, 0xFF6060) {
        setBackground(0xFF000000);
        setText("Something bad happened.\n\n" + message);
        pointerEnabled = true;
        click.add(*this, &ErrorText::onClick);
    }
    void onClick(PointerEvent&) {
        setClipboardText(text());
        removeFromParent();
    }
};

}  // namespace

void ErrorTexts::show(const UncaughtError& error) {
    // Makes room before adding, so there are never more than 20 texts: the 21st error removes the
    // first child, and 19 older ones stay.
    if (children().size() == MAX_TEXTS) remove(*children().front());
    addOwned(make<ErrorText>(error.message));
}

}  // namespace qor
