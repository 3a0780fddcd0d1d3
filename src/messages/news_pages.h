#pragma once

namespace qor {

// How news are spread over pages, as both sides count them.
class NewsPages {
public:
    static constexpr int SIZE = 10;

    // On which page the next item stands. One that would fill a page beyond its size opens the next.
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
