/*
 * Shows the campaigns below each other, each with its title and a grid of level tiles.
 * showCampaign() places one campaign and returns its height, which moves the start of the next one
 * down. addTile() decides from the player's progress whether a level is won, open or locked. A
 * click on a won or open level stores it for the preparation screen and goes there.
 */
#include "display/tween.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace BACK{{100, 596}, {100, 506}, {126, 596}, {228, 596}},
    CAMPAIGN{{100, 300}, {100, 230}, {126, 300}, {228, 300}};

constexpr int COLUMNS = 6, CELL = 130, TILE = 120;
constexpr int NAME_Y = -35, NAME_SIZE = 22;
constexpr int FADE_FRAMES = 8;

// Each row mixes one output channel from red, green, blue and alpha, then adds the fifth number.
// The weights of a colour row add up to 0.751, so white becomes about 255 * 0.751 + 32 = 223.5,
// and black 32. A channel's own weight is 0.075 higher than in the other colour rows, which keeps
// a trace of colour.
constexpr ColorMatrix ALMOST_GREY = {0.219f, 0.483f, 0.049f, 0, 32, 0.144f, 0.558f, 0.049f, 0, 32,
                                     0.144f, 0.483f, 0.124f, 0, 32, 0,      0,      0,      1, 0};

}  // namespace

// A level's picture, marked as open, won or locked.
class ItemSinglePlayerChose : public Button {
public:
    // The values index MARKS, so both must keep the same order.
    enum Style { NORMAL, COMPLETED, LOCKED };

    ItemSinglePlayerChose(const std::string& picture, Style style, std::function<void()> onClick)
        : Button(std::move(onClick)), m_frame(makeSymbol("level_tile")) {
        constexpr const char* MARKS[] = {"tile_play", "tile_accomplished", "tile_lock"};
        Clip& icon = addOwned(makeSymbol(picture));
        if (style == LOCKED) icon.filter = ALMOST_GREY;
        addOwned(makeSymbol(MARKS[style]));
        add(*m_frame);
        // Gives the frame its first state, so that it's hidden until the pointer is over the tile.
        ItemSinglePlayerChose::refresh();
    }

private:
    void refresh() override { m_frame->visible = isOver(); }

    Own<Clip> m_frame;
};

// Lists the levels of each campaign.
class ScreenSinglePlayer : public MenuScreen {
public:
    explicit ScreenSinglePlayer(QORMainMenu& menu) : MenuScreen(menu) {
        addButton(SMALL_BUTTON, "Back", BACK, [&menu] { menu._gotoScreen(QORMenuScreens::MAIN_MENU); });
        Point at = CAMPAIGN.current();
        for (const CampaignVO& campaign : campaigns()) at.y += showCampaign(campaign, at);
        addTitle("title_practice");
    }

private:
    // Returns the height of the campaign's title and levels.
    double showCampaign(const CampaignVO& campaign, Point at) {
        TextField& title = addOwned(make<TextField>(DISPLAY_FONT, NAME_SIZE, 0xFFFFFF));
        title.setText(campaign.name);
        title.x = at.x + 30;
        title.y = at.y + NAME_Y;
        title.alpha = 0;
        tween(title, FADE_FRAMES, {{&DisplayObject::x, at.x}, {&DisplayObject::alpha, 1}});

        const int count = static_cast<int>(campaign.levels.size());
        for (int i = 0; i < count; ++i) {
            ItemSinglePlayerChose& tile = addTile(*campaign.levels[i]);
            // With 6 columns, tile 8 goes to column 2 of row 1: 260 to the right and 130 down.
            tile.x = at.x + i % COLUMNS * CELL;
            const double top = at.y + title.height() + i / COLUMNS * CELL;
            tile.y = top + 30;
            tile.alpha = 0;
            tween(tile, FADE_FRAMES, {{&DisplayObject::y, top}, {&DisplayObject::alpha, 1}}, {.delay = i});
        }
        // Rows are rounded up: 8 levels give 13 / 6 = 2 rows. Subtracting the negative NAME_Y adds
        // 35, because the next title is placed that far above its own start.
        return title.height() + (count + COLUMNS - 1) / COLUMNS * CELL - NAME_Y;
    }

    // A level is unlocked if its first difficulty is unlocked.
    ItemSinglePlayerChose& addTile(const LevelVO& level) {
        using Tile = ItemSinglePlayerChose;
        const SingleplayerProgress& progress = m_menu.profile._singleplayerProgress;
        const LevelDificultyVO& first = *level.difficulties.front();
        // A locked level may already be won, because the command line can start it.
        const bool won = progress._isLevelCompleted(level.id);
        const bool open = won || first.predecessors->_isFulfilled(progress._getAllResults());
        Tile& tile =
            addOwned(make<Tile>(first.description->pictureId,
                                won    ? Tile::COMPLETED
                                : open ? Tile::NORMAL
                                       : Tile::LOCKED,
                                [this, &level, open] {
                                    // `open` was copied when the tile was made. A locked tile
                                    // still takes the click, but does nothing.
                                    if (!open) return;
                                    m_menu.screens.levelForDetail = &level;
                                    m_menu._gotoScreen(QORMenuScreens::SINGLEPLAYER_PREPARE_TO_BATTLE);
                                }));
        tile.name = level.id;
        tile.resize(TILE, TILE);
        return tile;
    }
};

Own<MenuScreen> newCampaignScreen(QORMainMenu& menu) { return make<ScreenSinglePlayer>(menu); }

}  // namespace qor
