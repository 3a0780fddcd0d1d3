#pragma once

#include <memory>
#include <string>
#include <vector>

#include "display/bitmap_data.h"
#include "online/services.h"
#include "store/cookies.h"

namespace qor {

struct NewsItemVO {
    std::string _id;
    std::shared_ptr<const BitmapData> _image;  // or none
    std::string _title, _text;                 // a plain line, and simple HTML
    double _date = 0;                          // ms since 1970
    int _size = 0;                             // see NewsPages
};

// The news, newest first, in pages. More of them are loaded when the player turns to them.
class NewsModel : public Listener {
public:
    NewsModel(WebServices& services, CookieModel& store) : m_services(services), m_store(store) {}

    void _startLoading();  // with the program: nobody is told when there is no server

    // Shows that page, maybe after its news have come: `_onReadyCurrentPage` tells when.
    void _setCurrentPage(int page);
    int _getCurrentPage() const { return m_currentPage; }
    int _getPagesCount() const { return m_pagesCount; }
    std::vector<NewsItemVO> _getNews(int page) const;

    bool _isUnreadNews();  // since the player last looked at the first page

    Signal<> _onReadyCurrentPage;
    Signal<> _loadingFault;

private:
    void load(int limit, ShownErrors shownErrors = GET_NEWS.shownErrors);
    void answered(const Answer<GetNewsResponse>& answer);

    WebServices& m_services;
    CookieModel& m_store;
    std::vector<NewsItemVO> m_news;
    int m_currentPage = 1, m_pagesCount = 0;
    int m_asked = 0;  // news that are on their way
    bool m_hasAll = false;
    int m_awaitedPage = 0;  // by the player
};

}  // namespace qor
