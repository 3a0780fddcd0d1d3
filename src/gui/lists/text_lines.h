#pragma once

#include <deque>

#include "display/text_field.h"
#include "gui/lists/scroll_view.h"

namespace qor {

// What people say, line by line, of which the oldest go when there are too many. Each is laid out once.
class TextLines : public ScrollView {
public:
    enum Newest { FIRST, LAST };

    TextLines(double width, double height, double textSize, Newest newest, size_t most);

    void _addLine(const std::string& html);  // the newest stays in sight, unless the player looks at others
    void _clear();

private:
    const double m_textSize;
    const Newest m_newest;
    const size_t m_most;
    std::deque<Own<TextField>> m_lines;  // from the top
};

}  // namespace qor
