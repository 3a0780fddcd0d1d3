#include "online/news.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "display/bitmap_helper.h"
#include "messages/news_pages.h"

namespace qor {
namespace {

constexpr Logger logger("online.NewsModel");
constexpr const char* LAST_READ = "lastReadNews";
constexpr int FIRST_NEWS = 15, MORE_NEWS = 10;
constexpr int WIDEST_PICTURE = 300;  // beside its text

// News are worth reading without their picture too.
std::shared_ptr<const BitmapData> pictureOf(const NewsVO& item) {
    if (!item.Image) return nullptr;
    try {
        const auto picture = BitmapDataHelper::_fromByteArrayJPG(item.Image->bytes);
        const int width = std::min(picture->width(), WIDEST_PICTURE),
                  height = std::max(1, picture->height() * width / picture->width());
        return BitmapDataHelper::_scale(*picture, width, height);
    } catch (const DataError& error) {
        logger.warn("{}: {}", item.Id, error.what());
        return nullptr;
    }
}

}  // namespace

void NewsModel::_startLoading() { load(FIRST_NEWS, ShownErrors::none); }

void NewsModel::load(int limit, ShownErrors shownErrors) {
    if (m_asked > 0) return;
    m_asked = limit;
    GetNewsRequest request;
    request.Limit = limit;
    request.Offset = static_cast<int>(m_news.size());
    auto service = GET_NEWS;
    service.shownErrors = shownErrors;
    m_services._invoke(service, std::move(request), *this, &NewsModel::answered);
}

void NewsModel::answered(const Answer<GetNewsResponse>& answer) {
    const int asked = std::exchange(m_asked, 0);
    const int awaited = std::exchange(m_awaitedPage, 0);
    if (answer.end != End::done) return _loadingFault();
    for (const auto& item : answer.response->NewsList)
        m_news.push_back({item->Id, pictureOf(*item), item->Title, item->Text,
                          item->DateCreated ? item->DateCreated->milliseconds : 0, item->Size});
    m_hasAll = static_cast<int>(answer.response->NewsList.size()) < asked;
    m_pagesCount = answer.response->PageCount;
    if (awaited)
        _setCurrentPage(awaited);
    else
        _onReadyCurrentPage();
}

// A page is whole when the next one has begun.
void NewsModel::_setCurrentPage(int page) {
    if (page < 1 || (page > 1 && page > m_pagesCount)) return;
    if (!m_hasAll && _getNews(page + 1).empty()) {
        m_awaitedPage = page;
        return load(m_news.empty() ? FIRST_NEWS : MORE_NEWS);
    }
    m_currentPage = page;
    if (page == 1 && !m_news.empty()) m_store.setCookie(LAST_READ, m_news.front()._id);
    _onReadyCurrentPage();
}

std::vector<NewsItemVO> NewsModel::_getNews(int page) const {
    std::vector<NewsItemVO> found;
    NewsPages pages;
    for (const NewsItemVO& item : m_news)
        if (pages.add(item._size) == page) found.push_back(item);
    return found;
}

bool NewsModel::_isUnreadNews() {
    return !m_news.empty() && m_store.getText(LAST_READ) != m_news.front()._id;
}

}  // namespace qor
