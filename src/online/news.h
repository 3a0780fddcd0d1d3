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
    std::shared_ptr<const BitmapData> _image;  // null if there is none
    std::string _title, _text;                 // the text is HTML, the title isn't
    double _date = 0;                          // ms since 1970
    int _size = 0;                             // in tenths of a page
};

// The news, newest first, divided into pages. Further pages are loaded when the player opens them.
class NewsModel : public Listener {
public:
    NewsModel(WebServices& services, CookieModel& store) : m_services(services), m_store(store) {}

    void _startLoading();  // call when the program starts; shows no errors

    // Emits `_onReadyCurrentPage` when the page's news are loaded.
    void _setCurrentPage(int page);
    int _getCurrentPage() const { return m_currentPage; }
    int _getPagesCount() const { return m_pagesCount; }
    std::vector<NewsItemVO> _getNews(int page) const;

    bool _isUnreadNews();

    Signal<> _onReadyCurrentPage;
    Signal<> _loadingFault;

private:
    void load(int limit, ShownErrors shownErrors = GET_NEWS.shownErrors);
    void newsReceived(const ServiceResult<GetNewsResponse>& result);

    WebServices& m_services;
    CookieModel& m_store;
    std::vector<NewsItemVO> m_news;
    int m_currentPage = 1, m_pagesCount = 0;
    int m_requestedCount = 0;  // items requested from the server; 0 if no request is in progress
    bool m_hasAll = false;
    int m_awaitedPage = 0;  // the page to show after loading, or 0
};

}  // namespace qor
