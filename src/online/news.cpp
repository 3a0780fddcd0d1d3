/*
 * Fetches news in batches and splits them into pages by item size. Opening a page shows it at once
 * if enough items are loaded. Otherwise its number is kept in `m_awaitedPage`, `load` sends a
 * request, and `newsReceived` appends the answer and opens the page again, until the page is
 * complete, the server has no more items or a request fails.
 */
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
constexpr int FIRST_LOAD = 15, NEXT_LOAD = 10;  // items
constexpr int MAX_PICTURE_WIDTH = 300;          // pixels

// Returns null if the item has no valid picture.
std::shared_ptr<const BitmapData> pictureOf(const NewsVO& item) {
    if (!item.Image) return nullptr;
    try {
        const auto picture = BitmapDataHelper::_fromByteArrayJPG(item.Image->bytes);
        // Keeps the proportions: 600 x 450 becomes 300 wide and 450 * 300 / 600 = 225 high. A flat
        // 1000 x 2 would get height 0, hence the minimum of 1.
        const int width = std::min(picture->width(), MAX_PICTURE_WIDTH),
                  height = std::max(1, picture->height() * width / picture->width());
        return BitmapDataHelper::_scale(*picture, width, height);
    } catch (const DataError& error) {
        logger.warn("{}: {}", item.Id, error.what());
        return nullptr;
    }
}

}  // namespace

void NewsModel::_startLoading() { load(FIRST_LOAD, ShownErrors::none); }

void NewsModel::load(int limit, ShownErrors shownErrors) {
    // A page chosen during a request isn't lost: `_setCurrentPage` has already stored it for
    // `newsReceived`.
    if (m_requestedCount > 0) return;
    m_requestedCount = limit;
    GetNewsRequest request;
    request.Limit = limit;
    request.Offset = static_cast<int>(m_news.size());
    auto service = GET_NEWS;
    service.shownErrors = shownErrors;
    m_services._invoke(service, std::move(request), *this, &NewsModel::newsReceived);
}

void NewsModel::newsReceived(const ServiceResult<GetNewsResponse>& result) {
    // Reset both first, so that `_setCurrentPage` can load again below and a failed request
    // doesn't block later ones.
    const int requested = std::exchange(m_requestedCount, 0);
    const int awaitedPage = std::exchange(m_awaitedPage, 0);
    if (result.code != ResultCode::success) return _loadingFault();
    for (const auto& item : result.response->NewsList)
        m_news.push_back({item->Id, pictureOf(*item), item->Title, item->Text,
                          item->DateCreated ? item->DateCreated->milliseconds : 0, item->Size});
    // 12 items instead of 15 mean the end. If exactly 15 exist, only a further, empty answer shows
    // it.
    m_hasAll = static_cast<int>(result.response->NewsList.size()) < requested;
    m_pagesCount = result.response->PageCount;
    if (awaitedPage)
        _setCurrentPage(awaitedPage);
    else
        _onReadyCurrentPage();
}

// A page is complete if the next page has an item. Otherwise, loads more news before showing the page.
void NewsModel::_setCurrentPage(int page) {
    // Page 1 passes even before the first answer, when `m_pagesCount` is still 0.
    if (page < 1 || (page > 1 && page > m_pagesCount)) return;
    if (!m_hasAll && _getNews(page + 1).empty()) {
        m_awaitedPage = page;
        return load(m_news.empty() ? FIRST_LOAD : NEXT_LOAD);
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
