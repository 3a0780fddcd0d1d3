#pragma once

namespace qor {

// Distributes news over pages, in the same way in the game and on the server.
class NewsPages {
public:
    static constexpr int SIZE = 10;

    // Returns the page of the next item. An item that doesn't fit on the current page starts a new one.
    int add(int size) {
        if (m_filled > 0 && m_filled + size > SIZE) {
            ++m_page;
            m_filled = 0;
        }
        m_filled += size;
        return m_page;
    }

private:
    int m_page = 1, m_filled = 0;
};

}  // namespace qor
