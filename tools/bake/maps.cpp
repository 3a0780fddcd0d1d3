#include "tools/bake/maps.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "base/files.h"
#include "stage/looks/animations.h"
#include "world/map/pathfinding_controler.h"

namespace qor::bake {
namespace {

constexpr int ROWS = 16;
constexpr int LEFT = 0, RIGHT = 1;
constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int RANGE_BONUS = 35;

class MapMaker {
public:
    explicit MapMaker(const std::string& file) : m_place{file, 0}, m_lines(readTextFile(file)) {
        m_source.map = std::make_unique<MapDefinition>();
        m_map = m_source.map.get();
        m_map->mapFileName = std::filesystem::path(file).stem();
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
        checkWays();
        return std::move(m_source);
    }

private:
    bool nextLine(std::string& line) {
        ++m_place.line;
        return static_cast<bool>(std::getline(m_lines, line));
    }

    void readSettings() {
        std::string line;
        while (nextLine(line) && !line.empty())
            if (line.front() != '#') readSetting(Value(line, m_place));
    }

    void readSetting(const Value& line) {
        const std::string& key = line.word(0);
        if (key == "ground") {
            m_source.palette = line.word(1);
        } else if (key == "income") {
            m_income = line.number(1, 0, 1000);
        } else if (key == "build") {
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
            finish->finishAnimPoint = line.words().size() > 4
                                          ? IntPoint{line.number(4, 0, 35000), line.number(5, 0, 35000)}
                                          : _gridToScreenCenter(cell(line), TILE);
            position(line).finishPlaces.push_back(finish);
        } else if (key == "place") {
            if (!_getAnimationSettings(line.word(1)))
                m_place.refuse("src/stage/looks has no '" + line.word(1) + "'");
            place(line.word(1), {line.number(2, 0, 35000), line.number(3, 0, 35000)});
        } else {
            m_place.refuse("there is no setting '" + key + "'");
        }
    }

    static int side(const Value& line) {
        if (line.word(1) != "left" && line.word(1) != "right")
            line.place().refuse("left or right is wanted here");
        return line.word(1) == "left" ? LEFT : RIGHT;
    }
    PositionDefinition& position(const Value& line) { return *m_map->positions[side(line)]; }
    GridPoint cell(const Value& line) {
        const GridPoint named{line.number(2, 0, 999), line.number(3, 0, ROWS - 1)};
        m_named.emplace_back(named, line.place());
        return named;
    }
    [[noreturn]] void refuseCell(GridPoint cell, const std::string& reason) const {
        std::ranges::find(m_named, cell, &std::pair<GridPoint, Place>::first)->second.refuse(reason);
    }

    void place(const std::string& animation, IntPoint at) {
        auto decoration = std::make_shared<GraphicalElementPlacement>();
        decoration->graphicId = animation;
        decoration->x = at._x;
        decoration->y = at._y;
        m_map->placements.push_back(decoration);
    }

    void readGrid() {
        std::vector<std::string> rows;
        m_firstRow = m_place.line + 1;
        for (std::string line; nextLine(line) && !line.empty();) {
            if (!rows.empty() && line.size() != rows[0].size()) m_place.refuse("this row has another length");
            rows.push_back(line);
        }
        if (rows.size() != ROWS) m_place.refuse("a map has 16 rows");
        m_map->_generateDefaultMapy(static_cast<int>(rows[0].size()), ROWS);
        for (int y = 0; y < ROWS; ++y)
            for (int x = 0; x < m_map->gridWidth; ++x) {
                m_place.line = m_firstRow + y;
                fillTile(*m_map->tiles[x][y], rows[y][x]);
            }
        for (const auto& [cell, place] : m_named)
            if (!m_map->tileAt(cell)) place.refuse("the map ends before this cell");
    }

    void fillTile(GridTileDefinition& tile, char letter) {
        static const std::string LETTERS = ".:$R#B";
        if (LETTERS.find(letter) == std::string::npos)
            m_place.refuse(std::string("a tile can't be '") + letter + "'");
        const bool ground = letter == '.' || letter == ':' || letter == '$';
        tile.walkable = ground;
        tile.buildBit = letter == '$' ? INCOME_BIT : GROUND_BIT;
        for (const int player : {LEFT, RIGHT}) {
            const auto [from, to] = m_build[player];
            const bool own = tile.position._x >= from && tile.position._x <= to;
            tile.build[player] = own && (letter == '.' || letter == '$' || letter == 'R');
            tile.groundWaypoint[player] = ground;
            tile.airWaypoint[player] = letter != 'B';
        }
        if (letter == '$') {
            tile.buildBonuses = {std::make_shared<BonusPlacerPair>(PLAYER_INCOME, m_income)};
            place("EFFECT_ECONOMIC_RESORCES", _screenTopLeftScreenGrid(tile.position, TILE));
        }
        if (letter == 'R')
            tile.buildBonuses = {std::make_shared<BonusPlacerPair>("max_range", RANGE_BONUS),
                                 std::make_shared<BonusPlacerPair>("min_range", 0)};
    }

    void placeBases() {
        const int middle = m_map->dimensions->physicalHeight / 2;
        m_map->positions[LEFT]->basePosition = {0, middle};
        m_map->positions[RIGHT]->basePosition = {m_map->dimensions->physicalWidth, middle};
    }

    // Every portal leads to the finish, and no single cell is the only way: a tower there would be refused.
    void checkWays() {
        TileGraph graph(m_map->gridWidth, m_map->gridHeight);
        for (const GridPoint blocked : m_map->_getUnwalkablePositions()) graph._setWalkable(blocked, false);
        std::vector<GridPoint> way;
        for (const auto& side : m_map->positions) {
            if (side->portals.empty() || side->finishPlaces.empty())
                m_place.refuse("each side needs a portal and a finish");
            const GridPoint goal = side->finishPlaces[0]->gridCoordinate;
            const auto leads = [&](GridPoint from) {
                graph._getPath(from, goal, way);
                return way.back() == goal;
            };
            for (const auto& portal : side->portals)
                if (!graph._isWalkable(portal->firstGridTile) || !leads(portal->firstGridTile))
                    refuseCell(portal->firstGridTile, "the way from here doesn't lead to the finish");
            leads(side->portals[0]->firstGridTile);
            const std::vector<GridPoint> shortest = way;
            for (size_t i = 1; i + 1 < shortest.size(); ++i) {
                graph._setWalkable(shortest[i], false);
                m_place.line = m_firstRow + shortest[i]._y;
                if (!leads(side->portals[0]->firstGridTile)) m_place.refuse("the way is one cell wide here");
                graph._setWalkable(shortest[i], true);
            }
        }
    }

    Place m_place;
    std::istringstream m_lines;
    MapSource m_source;
    MapDefinition* m_map;
    std::pair<int, int> m_build[2] = {{1, 0}, {1, 0}};  // columns in which each side may build; none
    std::vector<std::pair<GridPoint, Place>> m_named;   // cells that settings name
    int m_firstRow = 0;                                 // of the grid
    int m_income = 0;
};

}  // namespace

MapSource makeMap(const std::string& file) { return MapMaker(file).make(); }

}  // namespace qor::bake
