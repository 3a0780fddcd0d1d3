/*
 * Turns the text of a map into a MapDefinition and the name of its palette. MapMaker reads the
 * settings first, because the tiles of the grid need the build columns and the income from them.
 * The grid then provides the size for the bases and the walkable tiles for the path check. Errors
 * are thrown with the line in m_location, which advances while reading and is set back to a row of
 * the grid when a tile or a path is at fault.
 */
#include "tools/bake/maps.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "base/files.h"
#include "stage/looks/animations.h"
#include "world/map/pathfinding_controler.h"

namespace qor::bake {
namespace {

// Fixed, so that cell() can check row numbers (0 to 15) before the grid has been read.
constexpr int ROWS = 16;
// Indexes into the positions, m_build and the per-player arrays of each tile, so the order must be
// the same in all of them.
constexpr int LEFT = 0, RIGHT = 1;
constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int RANGE_BONUS = 35;

// Works for one file and one call of make(). m_source owns the definition and m_map is only a
// shortcut to it, so the maker must not touch m_map once the result has been handed over and may
// be gone.
class MapMaker {
public:
    explicit MapMaker(const std::string& file) : m_location{file, 0}, m_lines(readTextFile(file)) {
        m_source.map = std::make_unique<MapDefinition>();
        m_map = m_source.map.get();
        m_map->mapFileName = std::filesystem::path(file).stem();
        // Both sides exist before the settings are read, so that their lines can come in any
        // order. A side without a "base" line keeps the value for no base.
        for (int i : {LEFT, RIGHT}) {
            m_map->positions.push_back(std::make_shared<PositionDefinition>());
            m_map->positions[i]->positionIndex = i;
            m_map->positions[i]->baseGraphicId = GameConfig::NO_BASE_ON_POSITION;
        }
    }

    MapSource make() {
        readSettings();
        readGrid();
        placeBases();
        checkPaths();
        return std::move(m_source);
    }

private:
    // Counts the line even if reading fails, so an error at the end of the text names the line
    // after the last one.
    bool nextLine(std::string& line) {
        ++m_location.line;
        return static_cast<bool>(std::getline(m_lines, line));
    }

    void readSettings() {
        std::string line;
        // Only a completely empty line ends the settings. One with just blanks is passed on as a
        // setting and fails, since it has no first word.
        while (nextLine(line) && !line.empty())
            if (line.front() != '#') readSetting(Value(line, m_location));
    }

    void readSetting(const Value& line) {
        const std::string& key = line.word(0);
        if (key == "ground") {
            m_source.palette = line.word(1);
        } else if (key == "income") {
            m_income = line.number(1, 0, 1000);
        } else if (key == "build") {
            // The last column may not be below the first. "build left 0 11" lets the left side
            // build in columns 0 to 11, both included, and a second line for the same side
            // replaces the first.
            const int from = line.number(2, 0, 999);
            m_build[side(line)] = {from, line.number(3, from, 999)};
        } else if (key == "base") {
            position(line).baseGraphicId = side(line) == LEFT ? "CLASSIC_BASE_LEFT" : "CLASSIC_BASE_RIGHT";
        } else if (key == "portal") {
            auto portal = std::make_shared<PortalDefinition>();
            portal->firstGridTile = cell(line);
            portal->position = portal->buttonPosition = _gridToScreenCenter(cell(line), TILE);
            position(line).portals.push_back(portal);
        } else if (key == "finish") {
            auto finish = std::make_shared<FinishPlace>();
            finish->gridCoordinate = cell(line);
            // The point of the animation is optional: "finish left 30 7" uses the centre of the
            // cell, "finish left 30 7 1000 250" the given point. With only one of the two numbers,
            // reading the other one fails.
            finish->finishAnimPoint = line.words().size() > 4
                                          ? IntPoint{line.number(4, 0, 35000), line.number(5, 0, 35000)}
                                          : _gridToScreenCenter(cell(line), TILE);
            position(line).finishPlaces.push_back(finish);
        } else if (key == "place") {
            // Checked here because m_location still points at the line with the name.
            if (!_getAnimationSettings(line.word(1)))
                m_location.fail("src/stage/looks has no '" + line.word(1) + "'");
            addDecoration(line.word(1), {line.number(2, 0, 35000), line.number(3, 0, 35000)});
        } else {
            m_location.fail("unknown setting '" + key + "'");
        }
    }

    static int side(const Value& line) {
        if (line.word(1) != "left" && line.word(1) != "right") line.location().fail("expected left or right");
        return line.word(1) == "left" ? LEFT : RIGHT;
    }
    PositionDefinition& position(const Value& line) { return *m_map->positions[side(line)]; }
    // The width of the map isn't known yet, so the column is only limited roughly. The cell is
    // remembered with its line, and readGrid checks it once the tiles exist.
    GridPoint cell(const Value& line) {
        const GridPoint named{line.number(2, 0, 999), line.number(3, 0, ROWS - 1)};
        m_namedCells.emplace_back(named, line.location());
        return named;
    }
    // Only for cells that went through cell(), since the result of the search is used without a
    // check. If several settings name the cell, the first one is reported.
    [[noreturn]] void refuseCell(GridPoint cell, const std::string& reason) const {
        std::ranges::find(m_namedCells, cell, &std::pair<GridPoint, SourceLocation>::first)
            ->second.fail(reason);
    }

    void addDecoration(const std::string& animation, IntPoint at) {
        auto decoration = std::make_shared<GraphicalElementPlacement>();
        decoration->graphicId = animation;
        decoration->x = at._x;
        decoration->y = at._y;
        m_map->placements.push_back(decoration);
    }

    void readGrid() {
        std::vector<std::string> rows;
        m_firstRow = m_location.line + 1;
        // The grid ends at the next empty line or at the end of the text; anything after that
        // isn't read.
        for (std::string line; nextLine(line) && !line.empty();) {
            if (!rows.empty() && line.size() != rows[0].size())
                m_location.fail("this row has a different length");
            rows.push_back(line);
        }
        if (rows.size() != ROWS) m_location.fail("a map has 16 rows");
        m_map->_generateDefaultMapy(static_cast<int>(rows[0].size()), ROWS);
        for (int y = 0; y < ROWS; ++y)
            for (int x = 0; x < m_map->gridWidth; ++x) {
                m_location.line = m_firstRow + y;
                fillTile(*m_map->tiles[x][y], rows[y][x]);
            }
        // Rows were already limited to 0 to 15, so what can still be wrong is the column, such as
        // column 40 in a map of 30 columns.
        for (const auto& [cell, location] : m_namedCells)
            if (!m_map->tileAt(cell)) location.fail("this cell is outside the map");
    }

    // '.' ground, ':' ground without towers, '$' harvest plant, 'R' rock on which towers have a larger range,
    // '#' rock without towers, 'B' base.
    void fillTile(GridTileDefinition& tile, char letter) {
        static const std::string LETTERS = ".:$R#B";
        if (LETTERS.find(letter) == std::string::npos)
            m_location.fail(std::string("a tile can't be '") + letter + "'");
        const bool ground = letter == '.' || letter == ':' || letter == '$';
        tile.walkable = ground;
        tile.buildBit = letter == '$' ? INCOME_BIT : GROUND_BIT;
        for (const int player : {LEFT, RIGHT}) {
            const auto [from, to] = m_build[player];
            // Both ends are included. The default range from 1 to 0 contains no column, so a side
            // without a "build" line can't build anywhere.
            const bool own = tile.position._x >= from && tile.position._x <= to;
            tile.build[player] = own && (letter == '.' || letter == '$' || letter == 'R');
            // Unlike building, movement doesn't depend on the side's columns. Rock stops ground
            // units but not air units; a base tile stops both.
            tile.groundWaypoint[player] = ground;
            tile.airWaypoint[player] = letter != 'B';
        }
        if (letter == '$') {
            // The income is the same for all harvest tiles of the map, and 0 if the settings have
            // no "income" line.
            tile.buildBonuses = {std::make_shared<BonusPlacerPair>(PLAYER_INCOME, m_income)};
            addDecoration("EFFECT_ECONOMIC_RESORCES", _screenTopLeftScreenGrid(tile.position, TILE));
        }
        if (letter == 'R')
            tile.buildBonuses = {std::make_shared<BonusPlacerPair>("max_range", RANGE_BONUS),
                                 std::make_shared<BonusPlacerPair>("min_range", 0)};
    }

    // The bases are at the left and right edges at half height, whether or not a side has a
    // picture for its base.
    void placeBases() {
        const int middle = m_map->dimensions->physicalHeight / 2;
        m_map->positions[LEFT]->basePosition = {0, middle};
        m_map->positions[RIGHT]->basePosition = {m_map->dimensions->physicalWidth, middle};
    }

    // Checks that there is a path from each portal to the finish, and that no single tower can block it.
    void checkPaths() {
        TileGraph graph(m_map->gridWidth, m_map->gridHeight);
        for (const GridPoint blocked : m_map->_getUnwalkablePositions()) graph._setWalkable(blocked, false);
        std::vector<GridPoint> path;
        for (const auto& side : m_map->positions) {
            if (side->portals.empty() || side->finishPlaces.empty())
                m_location.fail("each side needs a portal and a finish");
            // Paths are measured to the first finish of a side; further ones don't take part in
            // the check.
            const GridPoint goal = side->finishPlaces[0]->gridCoordinate;
            // Overwrites the shared `path`. A path that ends anywhere but at the goal counts as
            // none, and _getPath must leave at least one cell for back().
            const auto hasPath = [&](GridPoint from) {
                graph._getPath(from, goal, path);
                return path.back() == goal;
            };
            for (const auto& portal : side->portals)
                if (!graph._isWalkable(portal->firstGridTile) || !hasPath(portal->firstGridTile))
                    refuseCell(portal->firstGridTile, "there is no path from here to the finish");
            // The loop above left the path of the last portal, so that of the first is searched
            // again. It is copied because the next call of hasPath overwrites it.
            hasPath(side->portals[0]->firstGridTile);
            const std::vector<GridPoint> shortest = path;
            // A cell that all paths share must also be on the shortest one, so testing its cells
            // is enough. The portal and the finish themselves are left out: a path of 30 cells
            // needs 28 tests.
            for (size_t i = 1; i + 1 < shortest.size(); ++i) {
                graph._setWalkable(shortest[i], false);
                m_location.line = m_firstRow + shortest[i]._y;
                if (!hasPath(side->portals[0]->firstGridTile))
                    m_location.fail("the only path is one cell wide here");
                // Opened again so that only one cell is blocked at a time and the other side
                // starts with the unchanged graph.
                graph._setWalkable(shortest[i], true);
            }
        }
    }

    SourceLocation m_location;
    std::istringstream m_lines;
    MapSource m_source;
    MapDefinition* m_map;
    // The first and last column in which each side can build; by default none.
    std::pair<int, int> m_build[2] = {{1, 0}, {1, 0}};
    // The cells in the map's settings, with their line numbers for error messages.
    std::vector<std::pair<GridPoint, SourceLocation>> m_namedCells;
    int m_firstRow = 0;  // line number of the grid's first row
    int m_income = 0;
};

}  // namespace

MapSource makeMap(const std::string& file) { return MapMaker(file).make(); }

}  // namespace qor::bake
