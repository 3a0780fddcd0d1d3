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
constexpr int DENSITY = 2;             // picture pixels per map pixel, in each direction
constexpr int AREA_PER_DETAIL = 4500;  // square map pixels for each detail, such as a pebble
constexpr float SHADOW_OPACITY = 0.45f;

// Value noise: a smooth random function of the position with values from 0 to 1, mostly near 0.5.
class Noise {
public:
    explicit Noise(Random& random) {
        for (float& corner : m_corners) corner = static_cast<float>(random.real());
    }
    float operator()(float x, float y) const {
        // Rotate the coordinates, so that the grid of random values isn't visible as vertical edges.
        const float across = 0.8f * x - 0.6f * y + 20, down = 0.6f * x + 0.8f * y;
        return 0.55f * smooth(across, down) + 0.3f * smooth(down * 2.3f + 7, across * 2.3f) +
               0.15f * smooth(x * 5.1f + 1, y * 5.1f + 9);
    }

private:
    static constexpr int EDGE = 64;  // width and height of the grid of random values; must be a power of 2

    float smooth(float x, float y) const {
        // Coordinates can be negative, so round down before the cast.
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

uint32_t blend(uint32_t below, uint32_t above, float opacity) {
    const auto part = static_cast<uint32_t>(std::clamp(opacity, 0.0f, 1.0f) * 256);
    const auto channel = [&](int shift) {
        return ((below >> shift & 255) * (256 - part) + (above >> shift & 255) * part) >> 8 << shift;
    };
    return 0xFF000000 | channel(16) | channel(8) | channel(0);
}

// A drawing that is copied onto the ground many times, such as a rock.
struct Stamp {
    std::shared_ptr<const BitmapData> picture;
    IntPoint origin;  // the point of `picture` that place() puts at the given position
};

class GroundPainter {
public:
    GroundPainter(const MapDefinition& map, const std::string& palette)
        : m_map(map),
          m_palette(palette),
          m_random(std::hash<std::string>()(m_map.mapFileName)),
          m_width(m_map.dimensions->physicalWidth),
          m_height(m_map.dimensions->physicalHeight),
          m_ground(m_width * DENSITY, m_height * DENSITY) {}

    BitmapData paint() {
        drawTexture(*texture("ground.png"), [](int, int) { return 1.0f; });
        for (int i = 1; const auto patch = texture("patch_" + std::to_string(i) + ".png"); ++i) {
            const Noise noise(m_random);
            drawTexture(*patch, [&](int x, int y) {
                // Makes the edges of the texture's patches irregular.
                const float roughness = noise((x + 500) / 11.0f, y / 8.0f) - 0.5f;
                return (noise(x / 170.0f, y / 140.0f) - 0.52f) * 13 + roughness * 3.5f;
            });
        }
        if (const auto track = texture("track.png")) drawTracks(*track);
        const Noise hills(m_random);
        drawTexture(BitmapData(1, 1, 0xFF000000),
                    [&](int x, int y) { return (0.6f - hills(x / 260.0f, y / 190.0f)) * 0.5f; });
        placeDetails();
        placeRocks();
        drawObjects();
        return m_ground;
    }

private:
    // Returns null if the file is missing. Only ground.png is required.
    std::shared_ptr<const BitmapData> texture(const std::string& name) const {
        if (std::filesystem::exists(m_palette + "/" + name)) return readPng(m_palette + "/" + name);
        if (name == "ground.png") throw DataError(m_palette + ": there is no ground.png");
        return nullptr;
    }

    // Reads the pictures "KIND_N@X,Y.png". Their point (X, Y) is placed at the object's position on the map.
    std::vector<Stamp> stamps(const std::string& kind) const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(m_palette))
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

    // Covers the ground with a repeating texture. `opacity(x, y)` returns the texture's opacity at a
    // pixel of the map.
    template <class Opacity>
    void drawTexture(const BitmapData& texture, Opacity opacity) {
        for (int y = 0; y < m_height; ++y)
            for (int x = 0; x < m_width; ++x) {
                const float part = opacity(x, y);
                for (int row = y * DENSITY; row < (y + 1) * DENSITY; ++row)
                    for (int column = x * DENSITY; column < (x + 1) * DENSITY; ++column) {
                        uint32_t& pixel = m_ground.row(row)[column];
                        pixel =
                            blend(pixel, texture.row(row % texture.height())[column % texture.width()], part);
                    }
            }
    }

    // Draws worn ground along the shortest paths from the portals to the bases.
    void drawTracks(const BitmapData& texture) {
        PathfindingControler pathfinding(m_map);
        constexpr int COARSE = 5;  // draws at 1/5 of the resolution, which is enough for blurred paths
        BitmapData cells(m_width / COARSE, m_height / COARSE);
        for (const auto& side : m_map.positions) {
            const GridPoint goal = side->finishPlaces[0]->gridCoordinate;
            for (const auto& portal : side->portals)
                for (const auto [x, y] : pathfinding._getPathFromAstar(portal->firstGridTile, goal)) {
                    constexpr int EDGE = TILE / COARSE;
                    cells.fill({x * EDGE, y * EDGE + 1, (x + 1) * EDGE, (y + 1) * EDGE - 1}, 0xFF000000);
                }
        }
        cells.blur(8, 7, 2);
        BitmapData wearMap(m_width, m_height);
        wearMap.draw(cells, Matrix::scaling(COARSE, COARSE), Blend::normal, true);
        const Noise noise(m_random);
        drawTexture(texture, [&](int x, int y) {
            const float wear = static_cast<float>(wearMap.row(y)[x] >> 24) / 255;
            return wear * (noise(x / 40.0f, y / 30.0f) * 2.6f - 0.5f);
        });
    }

    const Stamp& anyOf(const std::vector<Stamp>& of) {
        return of[m_random.between(0, static_cast<int>(of.size()) - 1)];
    }

    void placeDetails() {
        const std::vector<Stamp> details = stamps("detail");
        if (details.empty()) return;
        for (int left = m_width * m_height / AREA_PER_DETAIL; left > 0; --left) {
            const IntPoint at{m_random.between(0, m_width - 1), m_random.between(0, m_height - 1)};
            const GridTileDefinition* tile = m_map.tileAt(_screenToGrid(at, TILE));
            if (tile && tile->walkable) place(anyOf(details), at, 1);
        }
    }

    void placeRocks() {
        const std::vector<Stamp> rocks = stamps("rock"), plates = stamps("plate");
        std::vector<IntPoint> plateCorners;  // plates are drawn after all rocks
        for (int y = 0; y < m_map.dimensions->gridHeight; ++y)
            for (int x = 0; x < m_map.dimensions->gridWidth; ++x) {
                const GridTileDefinition* const tile = m_map.tileAt({x, y});
                const IntPoint corner = _screenTopLeftScreenGrid({x, y}, TILE);
                if (!tile) continue;
                // Draw plates on raised tiles, which have two build bonuses. Draw rocks where units can't
                // walk, but not under bases. Only the tiles under bases forbid waypoints for aircraft.
                if (tile->buildBonuses.size() == 2)
                    plateCorners.push_back(corner);
                else if (!tile->walkable && (tile->airWaypoint[0] || tile->airWaypoint[1]))
                    place(anyOf(rocks),
                          {corner._x + m_random.between(-2, 2), corner._y + m_random.between(-2, 2)}, 9);
            }
        for (const IntPoint corner : plateCorners) place(anyOf(plates), corner, 7);
    }

    void place(const Stamp& stamp, IntPoint at, int height) {
        const IntPoint corner{at._x - stamp.origin._x, at._y - stamp.origin._y};
        m_objects.push_back(
            {stamp.picture, Matrix::translation(corner._x * DENSITY, corner._y * DENSITY), height * DENSITY});
    }

    // The shadows of objects fall to the lower left.
    void drawObjects() {
        BitmapData shadow(m_ground.width(), m_ground.height());
        for (const Object& object : m_objects)
            for (int i = 1; i <= object.height; ++i)
                shadow.draw(*object.picture, Matrix::translation(-i, 0.6 * i) * object.place, Blend::normal,
                            false, {0, 0, 0, 1});
        shadow.blur(3 * DENSITY, 3 * DENSITY);
        m_ground.draw(shadow, {}, Blend::normal, false, {1, 1, 1, SHADOW_OPACITY});
        for (const Object& object : m_objects) m_ground.draw(*object.picture, object.place);
    }

    struct Object {
        std::shared_ptr<const BitmapData> picture;
        Matrix place;
        int height;
    };

    const MapDefinition& m_map;
    const std::string m_palette;
    Random m_random;
    const int m_width, m_height;  // the map's size in pixels
    BitmapData m_ground;
    std::vector<Object> m_objects;
};

}  // namespace

std::string groundFile(std::string_view mapFileName, int strip) {
    return fmt::format("graphics/ground/{}/{}.jpg", mapFileName, strip);
}

std::vector<std::shared_ptr<const BitmapData>> paintGround(const MapDefinition& map,
                                                           const std::string& palette) {
    constexpr int WIDTH = DENSITY * GROUND_STRIP_WIDTH;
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
