#pragma once

#include <deque>

#include "display/text_field.h"
#include "gui/lists/scroll_view.h"

namespace qor {

// A scrollable list of messages. It limits the number of lines and the text that is added per frame, so that
// other players can't slow down the game with many or long messages.
class TextLines : public ScrollView {
public:
    static constexpr size_t MAX_LINES = 200;
    enum Newest { FIRST, LAST };

    TextLines(double width, double height, double textSize, Newest newest);

    // The line appears in one of the next frames. If the player has scrolled to older lines, these stay in
    // place.
    void _addLine(std::string html);

private:
    struct Line {
        std::string html;
        double y = 0, height = 0;
        Own<TextField> text = {};
    };

    void onFrame() override;
    void addQueuedLines();
    void onScrolled() override;
    Own<TextField> makeTextField(const Line& line) const;

    const double m_textSize;
    const Newest m_newest;
    std::deque<Line> m_lines;          // from top to bottom
    std::deque<std::string> m_queued;  // lines that aren't shown yet
};

}  // namespace qor
