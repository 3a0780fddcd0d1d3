#include "stage/pictures/ground.h"

#include <fmt/format.h>

#include <cmath>
#include <filesystem>

#include "base/errors.h"
#include "base/maths.h"
#include "world/map/map_definition.h"
#include "world/map/pathfinding_controler.h"

namespace qor {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int DENSITY = 2;         // pixels for each one of the map
constexpr int DETAIL_AREA = 4500;  // square pixels of open ground for each thing that lies on it
constexpr float SHADOW = 0.45f;    // its opacity

// Smooth random hills and dales from 0 to 1, mostly about one half.
class Noise {
public:
    explicit Noise(Random& dice) {
        for (float& corner : m_corners) corner = static_cast<float>(dice.real());
    }
    float operator()(float x, float y) const {
        // Turned, lest the grid beneath shows as upright edges.
        const float across = 0.8f * x - 0.6f * y + 20, down = 0.6f * x + 0.8f * y;
        return 0.55f * smooth(across, down) + 0.3f * smooth(down * 2.3f + 7, across * 2.3f) +
               0.15f * smooth(x * 5.1f + 1, y * 5.1f + 9);
    }

private:
    static constexpr int EDGE = 64;  // a power of 2

    float smooth(float x, float y) const {
        // Far down on a high map they are below 0.
        const int column = static_cast<int>(std::floor(x)), row = static_cast<int>(std::floor(y));
        const auto eased = [](float part) { return part * part * (3 - 2 * part); };
        const float right = eased(x - column), down = eased(y - row);
        const auto at = [&](int dx, int dy) {
            return m_corners[((row + dy) & (EDGE - 1)) * EDGE + ((column + dx) & (EDGE - 1))];
        };
        return std::lerp(std::lerp(at(0, 0), at(1, 0), right), std::lerp(at(0, 1), at(1, 1), right), down);
    }

    float m_corners[EDGE * EDGE];
};

uint32_t mixed(uint32_t below, uint32_t above, float share) {
    const auto part = static_cast<uint32_t>(std::clamp(share, 0.0f, 1.0f) * 256);
    const auto channel = [&](int shift) {
        return ((below >> shift & 255) * (256 - part) + (above >> shift & 255) * part) >> 8 << shift;
    };
    return 0xFF000000 | channel(16) | channel(8) | channel(0);
}

// A drawing with the point of it that stands on the ground.
struct Stamp {
    std::shared_ptr<const BitmapData> picture;
    IntPoint origin;
};

class GroundPainter {
public:
    GroundPainter(const MapDefinition& map, const std::string& palette)
        : m_map(map),
          m_folder(palette),
          m_dice(std::hash<std::string>()(m_map.mapFileName)),
          m_width(m_map.dimensions->physicalWidth),
          m_height(m_map.dimensions->physicalHeight),
          m_ground(m_width * DENSITY, m_height * DENSITY) {}

    BitmapData paint() {
        spread(*texture("ground.png"), [](int, int) { return 1.0f; });
        for (int i = 1; const auto patch = texture("patch_" + std::to_string(i) + ".png"); ++i) {
            const Noise noise(m_dice);
            spread(*patch, [&](int x, int y) {
                const float torn = noise((x + 500) / 11.0f, y / 8.0f) - 0.5f;  // at its edges
                return (noise(x / 170.0f, y / 140.0f) - 0.52f) * 13 + torn * 3.5f;
            });
        }
        if (const auto track = texture("track.png")) spreadTrack(*track);
        const Noise hills(m_dice);  // and the shade in their dales
        spread(BitmapData(1, 1, 0xFF000000),
               [&](int x, int y) { return (0.6f - hills(x / 260.0f, y / 190.0f)) * 0.5f; });
        strewDetails();
        placeRocks();
        drawThings();
        return m_ground;
    }

private:
    // Null when the palette has none.
    std::shared_ptr<const BitmapData> texture(const std::string& name) const {
        if (std::filesystem::exists(m_folder + "/" + name)) return readPng(m_folder + "/" + name);
        if (name == "ground.png") throw DataError(m_folder + ": there is no ground.png");
        return nullptr;
    }

    // All "KIND_N@X,Y.png".
    std::vector<Stamp> stamps(const std::string& kind) const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(m_folder))
            if (entry.path().filename().string().starts_with(kind + "_")) names.push_back(entry.path());
        std::sort(names.begin(), names.end());
        std::vector<Stamp> found;
        for (const std::string& name : names) {
            IntPoint origin;
            if (std::sscanf(name.c_str() + name.rfind('@'), "@%d,%d.png", &origin._x, &origin._y) != 2)
                throw DataError(name + ": its name must end with @X,Y.png");
            found.push_back({readPng(name), origin});
        }
        return found;
    }

    // Lays a repeating picture over the ground, at each of the map's pixels as opaque as `share` says.
    template <class Share>
    void spread(const BitmapData& texture, Share share) {
        for (int y = 0; y < m_height; ++y)
            for (int x = 0; x < m_width; ++x) {
                const float part = share(x, y);
                for (int row = y * DENSITY; row < (y + 1) * DENSITY; ++row)
                    for (int column = x * DENSITY; column < (x + 1) * DENSITY; ++column) {
                        uint32_t& pixel = m_ground.row(row)[column];
                        pixel =
                            mixed(pixel, texture.row(row % texture.height())[column % texture.width()], part);
                    }
            }
    }

    // Units wear the ground down where the shortest ways lead.
    void spreadTrack(const BitmapData& texture) {
        PathfindingControler ways(m_map);
        constexpr int COARSE = 5;  // pixels in one, since it is blurred anyway
        BitmapData cells(m_width / COARSE, m_height / COARSE);
        for (const auto& side : m_map.positions) {
            const GridPoint goal = side->finishPlaces[0]->gridCoordinate;
            for (const auto& portal : side->portals)
                for (const auto [x, y] : ways._getPathFromAstar(portal->firstGridTile, goal)) {
                    constexpr int EDGE = TILE / COARSE;
                    cells.fill({x * EDGE, y * EDGE + 1, (x + 1) * EDGE, (y + 1) * EDGE - 1}, 0xFF000000);
                }
        }
        cells.blur(8, 7, 2);
        BitmapData worn(m_width, m_height);
        worn.draw(cells, Matrix::scaling(COARSE, COARSE), Blend::normal, true);
        const Noise noise(m_dice);
        spread(texture, [&](int x, int y) {
            const float wear = static_cast<float>(worn.row(y)[x] >> 24) / 255;
            return wear * (noise(x / 40.0f, y / 30.0f) * 2.6f - 0.5f);
        });
    }

    const Stamp& any(const std::vector<Stamp>& of) {
        return of[m_dice.between(0, static_cast<int>(of.size()) - 1)];
    }

    void strewDetails() {
        const std::vector<Stamp> details = stamps("detail");
        if (details.empty()) return;
        for (int left = m_width * m_height / DETAIL_AREA; left > 0; --left) {
            const IntPoint at{m_dice.between(0, m_width - 1), m_dice.between(0, m_height - 1)};
            const GridTileDefinition* tile = m_map.tileAt(_screenToGrid(at, TILE));
            if (tile && tile->walkable) place(any(details), at, 1);
        }
    }

    void placeRocks() {
        const std::vector<Stamp> rocks = stamps("rock"), plates = stamps("plate");
        std::vector<IntPoint> raised;  // they lie over all rocks
        for (int y = 0; y < m_map.dimensions->gridHeight; ++y)
            for (int x = 0; x < m_map.dimensions->gridWidth; ++x) {
                const GridTileDefinition* const tile = m_map.tileAt({x, y});
                const IntPoint corner = _screenTopLeftScreenGrid({x, y}, TILE);
                if (!tile) continue;
                if (tile->buildBonuses.size() == 2)  // also where units may pass
                    raised.push_back(corner);
                else if (!tile->walkable &&
                         (tile->airWaypoint[0] || tile->airWaypoint[1]))  // else a headquarters stands there
                    place(any(rocks), {corner._x + m_dice.between(-2, 2), corner._y + m_dice.between(-2, 2)},
                          9);
            }
        for (const IntPoint corner : raised) place(any(plates), corner, 7);
    }

    void place(const Stamp& stamp, IntPoint at, int height) {
        const IntPoint corner{at._x - stamp.origin._x, at._y - stamp.origin._y};
        m_things.push_back(
            {stamp.picture, Matrix::translation(corner._x * DENSITY, corner._y * DENSITY), height * DENSITY});
    }

    // Shadows fall to the lower left, as far as the things are high.
    void drawThings() {
        BitmapData shadow(m_ground.width(), m_ground.height());
        for (const Thing& thing : m_things)
            for (int i = 1; i <= thing.height; ++i)
                shadow.draw(*thing.picture, Matrix::translation(-i, 0.6 * i) * thing.place, Blend::normal,
                            false, {0, 0, 0, 1});
        shadow.blur(3 * DENSITY, 3 * DENSITY);
        m_ground.draw(shadow, {}, Blend::normal, false, {1, 1, 1, SHADOW});
        for (const Thing& thing : m_things) m_ground.draw(*thing.picture, thing.place);
    }

    struct Thing {
        std::shared_ptr<const BitmapData> picture;
        Matrix place;
        int height;
    };

    const MapDefinition& m_map;
    const std::string m_folder;
    Random m_dice;
    const int m_width, m_height;  // of the map
    BitmapData m_ground;
    std::vector<Thing> m_things;
};

}  // namespace

std::string groundFile(std::string_view mapFileName, int strip) {
    return fmt::format("graphics/ground/{}/{}.jpg", mapFileName, strip);
}

std::vector<std::shared_ptr<const BitmapData>> paintGround(const MapDefinition& map,
                                                           const std::string& palette) {
    constexpr int WIDTH = DENSITY * GROUND_STRIP;
    const BitmapData ground = GroundPainter(map, palette).paint();
    std::vector<std::shared_ptr<const BitmapData>> strips;
    for (int left = 0; left < ground.width(); left += WIDTH) {
        const PixelRect part{left, 0, std::min(left + WIDTH, ground.width()), ground.height()};
        const auto strip = std::make_shared<BitmapData>(part.width(), part.height());
        strip->copy(ground, part, {});
        strips.push_back(strip);
    }
    return strips;
}

}  // namespace qor
