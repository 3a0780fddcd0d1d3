/*
 * Answers requests for news from the text files in a folder. `answer` sorts the files by name,
 * newest first, and has `read` parse each one, even those outside the requested range, because all
 * sizes count towards the number of pages. Nothing is cached, so edited files show up with the
 * next request. A file that makes a helper throw is logged and left out, and the others are still
 * served.
 */
#include "server/news.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "base/files.h"
#include "base/log.h"
#include "messages/news_pages.h"

namespace qor::server {
namespace {

constexpr Logger logger("server.News");
constexpr int MOST_AT_ONCE = 50;
constexpr uintmax_t LARGEST_PICTURE = 2 << 20;  // bytes; all clients load the latest pictures at startup

// Returns midnight UTC in milliseconds since 1970 and ignores what follows the date: "2026-01-01
// b" is day 20,454 and gives 1,767,225,600,000.
double dateOf(const std::string& name) {
    int year = 0, month = 0, day = 0;
    if (std::sscanf(name.c_str(), "%4d-%2d-%2d", &year, &month, &day) != 3)
        throw DataError("its name doesn't begin with a date such as 2026-12-24");
    using namespace std::chrono;
    const year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                              std::chrono::day(static_cast<unsigned>(day))};
    // `sscanf` accepts 2026-02-30, which the conversion below would turn into March 2.
    if (!date.ok()) throw DataError("its name begins with a day that never was");
    return static_cast<double>(milliseconds(sys_days(date).time_since_epoch()).count());
}

// Checks the size before reading, so a huge file never gets into memory. Null costs the item only
// its picture, whereas an exception drops the whole item.
std::shared_ptr<amf::ByteArray> pictureOf(const std::filesystem::path& file) {
    if (std::filesystem::file_size(file) <= LARGEST_PICTURE)
        return std::make_shared<amf::ByteArray>(readFile(file));
    logger.warn("{} is left out: it is larger than 2 MB; players see it 300 pixels wide", file.string());
    return nullptr;
}

std::shared_ptr<NewsVO> read(const std::filesystem::path& file, bool withPicture) {
    const auto bytes = readFile(file);
    if (bytes.size() > 65535) throw DataError("it is longer than 65,535 bytes");
    std::string text = amf::Input(bytes).readUtf8(bytes.size());
    // Some editors write a byte order mark and carriage returns.
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    std::erase(text, '\r');

    const auto item = std::make_shared<NewsVO>();
    item->Id = file.stem();
    item->DateCreated = std::make_shared<amf::Date>(dateOf(item->Id));
    const size_t end = std::min(text.find('\n'), text.size());
    item->Title = text.substr(0, end);
    // Without a line break, `end` is the text's size, and `end + 1` would make `substr` throw. The
    // whole text is then the title, and `Text` is empty.
    item->Text = text.substr(std::min(end + 1, text.size()));
    std::filesystem::path picture = file;
    // `replace_extension` changes `picture` itself. The check is made even if the picture isn't
    // wanted, because it counts for the size: 1300 bytes of text with a picture give 1 + 2 + 3 =
    // 6.
    const bool hasPicture = std::filesystem::exists(picture.replace_extension(".jpg"));
    if (hasPicture && withPicture) item->Image = pictureOf(picture);

    // An estimate in tenths of a page, for lines of about 120 characters.
    item->Size =
        std::min(NewsPages::SIZE, 1 + static_cast<int>(item->Text.size()) / 600 + (hasPicture ? 3 : 0));
    return item;
}

}  // namespace

News::News(std::string folder) : m_folder(std::move(folder)) {
    // False means that the folder already exists, so one that was emptied on purpose stays empty.
    if (!std::filesystem::create_directories(m_folder)) return;
    std::ofstream(m_folder + "/2026-01-01.txt") << "Welcome\nThis server is new. Log in, open a game in the "
                                                   "lobby, and wait for somebody to join it.\n";
}

void News::answer(int limit, int offset, GetNewsResponse& response) const {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(m_folder))
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    std::ranges::sort(files, std::greater());

    NewsPages pages;
    for (const auto& file : files) {
        // Decided before reading, so that only wanted pictures are loaded. With limit 2 and offset
        // 1, the first readable item is skipped and the next two are sent.
        const bool isWanted =
            offset <= 0 && static_cast<int>(response.NewsList.size()) < std::min(limit, MOST_AT_ONCE);
        std::shared_ptr<NewsVO> item;
        try {
            item = read(file, isWanted);
        } catch (const std::exception& error) {
            logger.warn("{} is left out: {}", file.string(), error.what());
            continue;
        }
        response.PageCount = pages.add(item->Size);
        if (isWanted) response.NewsList.push_back(item);
        if (offset > 0) --offset;
    }
}

}  // namespace qor::server
