#pragma once

namespace qor {

// Distributes news items over pages. Game and server share this class, so that their pages match.
class NewsPages {
public:
    static constexpr int SIZE = 10;

    // Adds a news item and returns its page number, from 1.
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
