#pragma once

#include <deque>

#include "display/text_field.h"
#include "gui/lists/scroll_view.h"

namespace qor {

// What people say, line by line. The oldest lines go when there are many, new ones are shown with the next
// frame, long ones one after another, and only those exist as texts that are seen: others may write as much
// as they like.
class TextLines : public ScrollView {
public:
    static constexpr size_t MAX_LINES = 200;
    enum Newest { FIRST, LAST };

    TextLines(double width, double height, double textSize, Newest newest);

    void _addLine(std::string html);  // who reads older ones goes on reading them

private:
    struct Line {
        std::string html;
        double y = 0, height = 0;
        Own<TextField> text = {};
    };

    void onFrame() override;
    void addNew();
    void scrolled() override;
    Own<TextField> textOf(const Line& line) const;

    const double m_textSize;
    const Newest m_newest;
    std::deque<Line> m_lines;       // from the top
    std::deque<std::string> m_new;  // the newest last
};

}  // namespace qor
