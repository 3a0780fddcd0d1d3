/*
 * Shows news page by page in a scrolling list, with buttons for newer and older pages below it.
 * turnTo() covers the panel with the loading animation and asks the model for a page. The model
 * answers through a signal, and then either showPage() rebuilds the rows and the pager or
 * showFault() shows an error. Each row computes its own height from its text and picture, and the
 * list stacks the rows by these heights.
 */
#include <fmt/format.h>

#include <algorithm>
#include <ctime>

#include "display/bitmap.h"
#include "gui/lists/framed_panel.h"
#include "gui/lists/scroll_view.h"
#include "menu/community/popup_screen.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr PerLayout<double> PANEL_WIDTH{910, 910, 910, 1038}, PANEL_HEIGHT{600, 482, 600, 600};
constexpr int PANEL_ABOVE_MIDDLE = 25;

// Layout of the panel with the list of news
constexpr int LIST = 8, BELOW_LIST = 32, PAGER_BELOW_LIST = 1;
// The step is the button's width plus a gap of 5.
constexpr int BUTTON_WIDTH = 120, BUTTON_HEIGHT = 29, BUTTON_STEP = 125;

// Layout of each news item
constexpr int BESIDE_ITEM = 24, BELOW_ITEM = 10;
constexpr int BORDER = 6, TITLE_HEIGHT = 32, MARGIN = 13;
constexpr Point TITLE{7, 4}, DATE{8, 7};  // DATE.x is the distance from the right edge
constexpr int MAX_TITLE_WIDTH = 650;
constexpr int IMAGE_BORDER = 3;

constexpr GStyle FRAME{._backgroundColor = 0xFF24253B, ._cornerWidth = 12, ._cornerHeight = 12};
constexpr uint32_t TITLE_GROUND = 0xFF3A4366, TEXT_GROUND = 0xFF171422;

}  // namespace

class NewsItemRenderer : public Container {
public:
    // The frame starts with no height, because the height is known only after the text has been
    // wrapped. The last lines of the constructor set it.
    NewsItemRenderer(const NewsItemVO& item, double width) : m_ground(width, 0, FRAME) {
        add(m_ground);
        // The text area starts below the border and the title bar, at 6 + 32 + 1 = 39.
        const double inside = width - 2 * BORDER, top = BORDER + TITLE_HEIGHT + 1;
        addBox(BORDER, inside, TITLE_HEIGHT, TITLE_GROUND);
        // Added before the texts with a height of 0 and kept by reference, so that it can be
        // stretched at the end.
        FilledRectangle& ground = addBox(top, inside, 0, TEXT_GROUND);

        TextField& title = write(DISPLAY_FONT, 16, {BORDER + TITLE.x, BORDER + TITLE.y});
        title.setText(item._title);
        title.setSize(MAX_TITLE_WIDTH, title.height());
        TextField& date = write(DISPLAY_FONT, 12, {0, BORDER + DATE.y});
        // In UTC, so that the day is the same in every time zone.
        const auto seconds = static_cast<std::time_t>(item._date / 1000);
        // The model's date was divided by 1000 above, because gmtime_r takes whole seconds.
        std::tm day{};
        gmtime_r(&seconds, &day);
        // tm_mon counts from 0 and tm_year from 1900. The 5th of March 2012 is stored as 5, 2 and
        // 112 and gives "5. 3. 2012".
        date.setText(fmt::format("{}. {}. {}", day.tm_mday, day.tm_mon + 1, day.tm_year + 1900));
        // Aligned to the right edge, so it needs the width of the finished text.
        date.x = width - BORDER - DATE.x - date.width();

        // Without a picture the text starts at 6 + 13 = 19. A picture 200 wide moves it to 19 +
        // 200 + 6 + 13 = 238, where the 6 is the picture's border on both sides.
        double textX = BORDER + MARGIN, height = 0;
        if (item._image) {
            height = showPicture(item._image, {textX, top + MARGIN});
            textX += item._image->width() + 2 * IMAGE_BORDER + MARGIN;
        }
        TextField& text = write(PLAIN_FONT, 14, {textX, top + MARGIN});
        // The text gets the width that is left up to the right margin. It must be set before the
        // height is read below.
        text.setMultiline(width - BORDER - MARGIN - textX);
        text.setHtml(item._text);

        // The taller of picture and text decides. A framed picture of 156 beside a text of 100
        // gives 156 + 26 = 182, and the whole item becomes 39 + 182 + 6 = 227 high.
        ground.area.height = std::max(height, text.height()) + 2 * MARGIN;
        m_ground._resize(width, top + ground.area.height + BORDER);
    }

private:
    FilledRectangle& addBox(double top, double width, double height, uint32_t color) {
        return addOwnedAt(make<FilledRectangle>(width, height, color), {BORDER, top});
    }
    TextField& write(const char* font, double size, Point at) {
        return addOwnedAt(make<TextField>(font, size, 0xFFFFFF), at);
    }
    // Returns the height of the framed picture.
    double showPicture(const std::shared_ptr<const BitmapData>& pixels, Point at) {
        Container& picture = addOwnedAt(make<Container>(), at);
        constexpr GStyle THIN{._backgroundColor = 0, ._cornerWidth = 0, ._cornerHeight = 0};
        picture.addOwned(
            make<GContainer>(pixels->width() + 2 * IMAGE_BORDER, pixels->height() + 2 * IMAGE_BORDER, THIN));
        picture.addOwnedAt(make<Bitmap>(pixels), {IMAGE_BORDER, IMAGE_BORDER});
        return picture.height();
    }

    GContainer m_ground;
};

class NewsPopUp : public PopUpScreen {
public:
    explicit NewsPopUp(QORMainMenu& menu)
        : PopUpScreen(menu),
          m_news(menu.online.news),
          m_panel(PANEL_WIDTH.current(), PANEL_HEIGHT.current()),
          m_list(PANEL_WIDTH.current() - 2 * LIST, PANEL_HEIGHT.current() - LIST - BELOW_LIST, true),
          m_newer("Newer", BUTTON_WIDTH, BUTTON_HEIGHT, [this] { turnTo(m_news._getCurrentPage() - 1); }),
          m_older("Older", BUTTON_WIDTH, BUTTON_HEIGHT, [this] { turnTo(m_news._getCurrentPage() + 1); }) {
        addAt(m_panel, {(SettingsMaster::_screenWidth - PANEL_WIDTH.current()) / 2,
                        (SettingsMaster::_screenHeight - PANEL_HEIGHT.current()) / 2 - PANEL_ABOVE_MIDDLE});
        m_panel.addAt(m_list, {LIST, LIST});

        // Centres three columns of 120 that start 125 apart, 370 in total. On a panel 910 wide the
        // first one starts at 270.
        const double pager = (PANEL_WIDTH.current() - 2 * BUTTON_STEP - BUTTON_WIDTH) / 2,
                     pagerY = PANEL_HEIGHT.current() - BELOW_LIST + PAGER_BELOW_LIST;
        m_number.setSize(BUTTON_WIDTH, BUTTON_HEIGHT);
        m_number.setAlign(TextField::Align::center);
        m_panel.addAt(m_newer, {pager, pagerY});
        m_panel.addAt(m_number, {pager + BUTTON_STEP, pagerY + 5});
        m_panel.addAt(m_older, {pager + 2 * BUTTON_STEP, pagerY});

        // The signals are connected before the first page is requested, so an answer that comes at
        // once isn't missed.
        m_news._onReadyCurrentPage.add(*this, &NewsPopUp::showPage);
        m_news._loadingFault.add(*this, &NewsPopUp::showFault);
        // The number of pages isn't known yet. showPage() enables the buttons that have a page to
        // turn to.
        enable(m_newer, false);
        enable(m_older, false);
        turnTo(1);
    }

private:
    void turnTo(int page) {
        // Shown before the request, so that an immediate answer can hide it again.
        _showLoading();
        m_news._setCurrentPage(page);
    }

    void showPage() {
        _hideLoading();
        // Removes the rows of the page before, which would otherwise stay in the list below the
        // new ones.
        m_items.clear();
        double height = 0;
        for (const NewsItemVO& item : m_news._getNews(m_news._getCurrentPage())) {
            NewsItemRenderer& row = *m_items.emplace_back(
                make<NewsItemRenderer>(item, PANEL_WIDTH.current() - 2 * LIST - BESIDE_ITEM));
            m_list.content.addAt(row, {0, height});
            height += row.height() + BELOW_ITEM;
            m_menu.online.tracker._trackPageview("/menu/news/" + item._title);
        }
        m_list.setContentHeight(height);
        m_list.scrollTo(0);

        // At least one page is assumed, so that an empty archive doesn't show "1 / 0".
        const int page = m_news._getCurrentPage(), pages = std::max(m_news._getPagesCount(), 1);
        m_number.setText(fmt::format("{} / {}", page, pages));
        // Pages count from 1 and the first is the newest, so page 1 has nothing newer and the last
        // page nothing older.
        enable(m_newer, page > 1);
        enable(m_older, page < pages);
    }

    // Sets the look and the reaction to the pointer together, so that a button that looks disabled
    // can't be clicked.
    static void enable(CustomButton& button, bool on) {
        button._setState(on ? CustomButton::STYLE_NORMAL : CustomButton::STYLE_DISABLED);
        button.pointerEnabled = on;
    }

    void showFault() { _showError("Unable to connect to server"); }

    NewsModel& m_news;
    GContainer m_panel;
    ScrollView m_list;
    // Declared after m_list, so the rows are destroyed before the list that shows them. The vector
    // holds pointers, so the rows stay in place when it grows.
    std::vector<Own<NewsItemRenderer>> m_items;
    CustomButton m_newer, m_older;
    TextField m_number{DISPLAY_FONT, 13, 0xFFFFFF};
};

Own<PopUpScreen> newNewsPopUp(QORMainMenu& menu) { return make<NewsPopUp>(menu); }

}  // namespace qor
