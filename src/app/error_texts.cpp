#include "app/error_texts.h"

#include "display/text_field.h"

namespace qor {
namespace {

constexpr size_t MOST = 20;  // an error may come in every frame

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
    if (children().size() == MOST) remove(*children().front());
    addOwned(make<ErrorText>(error.message));
}

}  // namespace qor
