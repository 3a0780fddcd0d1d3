/*
 * Tests the search for paths against a second implementation on random grids, and through MapLogic
 * on a small map. In the first test every changed tile is reported to both implementations; then
 * the requesters ask, one tick answers them, and the paths must agree cell by cell. The second
 * fills and frees a gap and asks whether a further tower would close the last way.
 */
#include <gtest/gtest.h>

#include "base/maths.h"
#include "reference_pathfinding.h"
#include "world/core/gui_notifier.h"
#include "world/map/map_logic.h"

using namespace qor;

namespace {

struct Requester : IPathRequester {
    Requester(GridPoint start, GridPoint end) : from(start), to(end) {}
    GridPoint _getPathfindingPoint() override { return to; }
    void _pathfindingFound(const std::vector<GridPoint>& found) override { path = found; }
    GridPoint from, to;
    std::vector<GridPoint> path;
};

}  // namespace

// Compares the game's pathfinding with a simple implementation, on random grids, while towers are built and
// removed. All peers must find the same paths.
TEST(Pathfinding, FindsTheSamePathsAsTheReferenceImplementation) {
    Random random;
    size_t cells = 0;
    for (int grid = 0; grid < 4000; ++grid) {
        const int width = random.between(1, 24), height = random.between(1, 12);
        const auto cell = [&] {
            return GridPoint{random.between(0, width - 1), random.between(0, height - 1)};
        };
        MapDefinition map;
        map._generateDefaultMapy(width, height);
        if (grid % 4 == 0)
            map.pseudoPolygons.push_back({{random.real() * 35 * width, random.real() * 35 * height},
                                          {{0, 0}, {random.real() * 90, 20}, {10, random.real() * 90}}});
        PathfindingControler pathfinding(map);
        ReferencePathfinding reference(width, height, map.pseudoPolygons);

        std::vector<Requester> requesters;
        // The ends stay the same for all rounds and may be equal or lie on filled tiles. The list
        // is complete before requests refer to its elements, since growing could move them.
        for (int i = 0; i < 6; ++i) requesters.emplace_back(cell(), cell());
        const int density = random.between(0, 70);
        for (int round = 0; round < 4; ++round) {
            // The first round draws density percent of the tiles to fill: 24 by 12 at 70 gives 201
            // draws, some perhaps of the same tile. Later rounds fill or free 3, so that a path
            // kept for too long would show.
            for (int i = round == 0 ? width * height * density / 100 : 3; i > 0; --i) {
                const GridPoint changed = cell();
                const bool fill = round == 0 || random.between(0, 1) == 0;
                fill ? pathfinding._tileFilled(changed) : pathfinding._tileIsFree(changed);
                reference.setWalkable(changed, !fill);
            }
            for (Requester& requester : requesters)
                pathfinding._findPathToWaypointAsynch(requester, requester.from);
            pathfinding._tickPathfindingControler();
            for (const Requester& requester : requesters) {
                ASSERT_EQ(requester.path, reference.findPath(requester.from, requester.to))
                    << "grid " << grid;
                ASSERT_EQ(pathfinding._getPathFromAstar(requester.from, requester.to),
                          reference.findPathOnTiles(requester.from, requester.to))
                    << "grid " << grid;
                cells += requester.path.size();
            }
        }
    }
    // Makes sure that there were detours to compare: 4000 grids * 4 rounds * 6 requesters are
    // 96000 paths, and two cells each would only give 192000.
    EXPECT_GT(cells, 200000u);
}

// There are two gaps in a wall. A tower may block either of them, but not both.
TEST(Pathfinding, TowersThatWouldBlockAllPathsAreReported) {
    auto field = std::make_unique<MapDefinition>();
    field->_generateDefaultMapy(9, 5);
    // Column 4 is the wall, open only at y 1 and 3. The way from (0, 1) to (8, 1) has to pass one
    // of them.
    for (const int y : {0, 2, 4}) field->tiles[4][y]->walkable = false;
    field->positions = {std::make_shared<PositionDefinition>()};
    field->positions[0]->portals = {std::make_shared<PortalDefinition>()};
    field->positions[0]->portals[0]->firstGridTile = {0, 1};
    field->positions[0]->finishPlaces = {std::make_shared<FinishPlace>()};
    field->positions[0]->finishPlaces[0]->gridCoordinate = {8, 1};
    MapLogic map(std::move(field));
    IGuiNotifier notifier;
    map._setNotifier(notifier);

    const GridPoint upper{4, 1}, lower{4, 3};
    EXPECT_FALSE(map._isItBlocking(lower, 0));
    EXPECT_FALSE(map._isItBlocking(upper, 0));
    map._tileFilled(upper);
    EXPECT_TRUE(map._isItBlocking(lower, 0));
    // This tile belongs to the wall already, so filling it closes nothing.
    EXPECT_FALSE(map._isItBlocking({4, 0}, 0));
    map._tileFreed(upper);
    EXPECT_FALSE(map._isItBlocking(lower, 0));
}
