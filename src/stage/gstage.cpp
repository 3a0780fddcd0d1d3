/*
 * Builds the battlefield as a stack of containers and keeps its effects running. The constructor
 * creates the layers and the optional effects that the quality settings allow, which stay null
 * otherwise. Callers then add objects and animations by layer, while _update advances pictures and
 * effects, frees ended animations and regularly re-sorts land units. Presses on the map and events
 * from the GuiButtons end up here, where m_selected holds the selection that the signals report.
 */
#include "stage/gstage.h"

#include <filesystem>

#include "base/files.h"
#include "base/log.h"
#include "display/bitmap_helper.h"
#include "stage/pictures/ground.h"
#include "world/map/map_definition.h"

namespace qor {
namespace {

constexpr Logger logger("stage.Gstage");

constexpr int SORT_INTERVAL = 30;
constexpr std::string_view SCORCH_MARK = "destroyPlace2";

// The cast holds because clicked, entered and exited are attached in GuiButton's constructor, so
// currentTarget is a GuiButton. Don't attach them to other objects.
const IUserData& objectOf(const PointerEvent& event) {
    return static_cast<const GuiButton&>(*event.currentTarget).object;
}

}  // namespace

Gstage::Gstage(RenderManager& pictures, IntPoint size, const Quality& quality)
    : m_pictures(pictures), m_size(size), m_quality(quality) {
    viewport = Rectangle{0, 0, static_cast<double>(size._x), static_cast<double>(size._y)};
    for (Container& layer : m_layers) {
        layer.pointerEnabled = layer.childrenPointerEnabled = false;
        add(layer);
    }
    // The layers ignore the pointer, so pictures of units and effects can't swallow a click meant
    // for a button or the ground. In these three, the children still receive it.
    for (const StageLayer each : {GRAPHICS_GUI_CLICK, CHECKPOINT, CURSOR})
        m_layers[each].childrenPointerEnabled = true;

    if (quality._getShowedGraphics(QualityType::DESTOROY_PLACE)) {
        m_scorchMarks = std::make_unique<BitmapPlace>(size._x, size._y, 300);
        if (quality._getShowedGraphics(QualityType::DESTOROY_PLACE_FADE_OUT))
            m_scorchMarks->_setBitmapFilters(SLOW_FADE, 120, 1200);
        m_layers[MAP_DESTROY].add(*m_scorchMarks);
    }
    if (quality._getShowedGraphics(QualityType::BITMAP_EFFECT)) {
        m_trails = std::make_unique<BitmapLine>(size._x, size._y);
        m_layers[EFFECT_BITMAP].add(*m_trails);
    }
    if (quality._getShowedGraphics(QualityType::WORLD_PARTICLES)) {
        m_dust = std::make_unique<WorldParticleManger>(pictures, size._x);
        m_layers[EFFECT_GLOBAL].add(*m_dust);
    }
    press.add(*this, &Gstage::pressed);
}

Gstage::~Gstage() { invalidate(); }

void Gstage::_setMap(const MapDefinition& map) {
    const auto fileOf = [&](int strip) { return dataFolder() + "/" + groundFile(map.mapFileName, strip); };
    std::vector<std::shared_ptr<const BitmapData>> painted;
    // The first strip's file stands for all of them: if it exists, nothing is painted and each
    // strip is read from its own file.
    if (!std::filesystem::exists(fileOf(0))) painted = paintGround(map, assetsFolder() + "/ground/wasteland");
    for (int i = 0; i * GROUND_STRIP_WIDTH < m_size._x; ++i) {
        // The last strip is cut to what is left: on a map 2.5 strips wide, i runs from 0 to 2 and
        // the third strip is half as wide.
        const IntPoint size{std::min(GROUND_STRIP_WIDTH, m_size._x - i * GROUND_STRIP_WIDTH), m_size._y};
        // Captures by value, because the Sheet may call this after the current pass of the loop.
        // `painted[i]` is shared, so the pixels outlive the local vector.
        const auto read = [path = fileOf(i), highRes = painted.empty() ? nullptr : painted[i]](
                              int density) -> std::shared_ptr<const BitmapData> {
            if (highRes) return density > 1 ? highRes : halved(*highRes);
            return BitmapDataHelper::_fromByteArrayJPG(readFile(path), 2 / density);
        };
        SheetBitmap& strip = *m_ground.emplace_back(make<SheetBitmap>(std::make_shared<Sheet>(size, read)));
        strip.sheet->pixels();  // loads the pixels now, so that scrolling doesn't wait for them
        strip.x = i * GROUND_STRIP_WIDTH;
        m_layers[MAP_SKIN].add(strip);
    }
}

void Gstage::_addGraphicsContainerToStage(DisplayObject& object, StageLayer layer) {
    const auto others = m_layers[layer].children();
    // Searches from the top for the first object that isn't lower on the screen, and goes above
    // it. With y 10, 20, 30, a new object at 20 gets place 2, in front of its equal.
    size_t place = others.size();
    if (layer == UNIT_EARTH)
        while (place > 0 && others[place - 1]->y > object.y) --place;
    m_layers[layer].add(object, static_cast<int>(place));
}

Animation& Gstage::_addAmimation(std::string_view id, StageLayer layer, IntPoint at, double angle) {
    static const AnimationSettings NOTHING{};
    const AnimationSettings* settings = _getAnimationSettings(id);
    if (!settings && m_loggedUnknownIds.emplace(id).second) logger.error("There is no animation '{}'", id);
    return _addAmimation(settings ? *settings : NOTHING, layer, at, angle);
}

Animation& Gstage::_addAmimation(const AnimationSettings& settings, StageLayer layer, IntPoint at,
                                 double angle, std::string_view color) {
    return *m_animations.emplace_back(make<Animation>(*this, settings, layer, at, angle, color));
}

void Gstage::_burn(IntPoint at) {
    if (!m_scorchMarks) return;
    const auto picture = m_pictures._getRenderPrototype(SCORCH_MARK);
    const IntPoint size = picture->_sizeOfRender;
    const int frame = screenRandom().between(1, picture->totalFrames());
    m_scorchMarks->_drawToBitmapBitmapData(*picture, frame, {at._x - size._x / 2, at._y - size._y / 2});
}

void Gstage::_drawLine(IntPoint from, IntPoint to, uint32_t color) {
    if (m_trails) m_trails->_drawLine(from, to, color);
}

void Gstage::_update() {
    m_pictures._update();
    std::erase_if(m_animations,
                  [](const Own<Animation>& animation) { return animation->_removedAnimation(); });
    if (m_scorchMarks) m_scorchMarks->_update();
    if (m_trails) m_trails->_update();
    if (m_dust) m_dust->_update();
    if (++m_updates % SORT_INTERVAL == 0) sortUnits();
}

// Draws units and towers that are lower on the screen in front of the others.
void Gstage::sortUnits() {
    Container& layer = m_layers[UNIT_EARTH];
    std::vector<DisplayObject*> order(layer.children().begin(), layer.children().end());
    // Stable, so that objects with equal y don't swap places and flicker.
    std::stable_sort(order.begin(), order.end(),
                     [](const DisplayObject* a, const DisplayObject* b) { return a->y < b->y; });
    // Places before i are final. With y 30, 10, 20, the 10 moves to place 0 and the 20 to place 1;
    // the 30 is then in place and isn't touched.
    for (size_t i = 0; i < order.size(); ++i)
        if (order[i]->index() != static_cast<int>(i)) layer.add(*order[i], static_cast<int>(i));
}

void Gstage::pressed(PointerEvent& event) {
    // A press on a button must leave the selection alone, because clicked decides by Ctrl whether
    // to extend it.
    if (dynamic_cast<GuiButton*>(&event.target) || event.target.name == "checkpointControler") return;
    m_selected.clear();
    _selectedIUserData({});
}

void Gstage::clicked(PointerEvent& event) {
    if (!event.ctrl) m_selected.clear();
    m_selected.push_back(objectOf(event));
    // A copy, so that the list stays intact if a receiver causes m_selected to change during the
    // signal.
    const std::vector<IUserData> selected = m_selected;
    _selectedIUserData(selected);
}

void Gstage::entered(PointerEvent& event) { _rollOverIUserData(objectOf(event)); }
void Gstage::exited(PointerEvent& event) { _rollOutIUserData(objectOf(event)); }

// Gstage handles the events, because a button that is removed under the pointer would miss its own `leave`
// event.
GuiButton::GuiButton(Gstage& stage, IUserData shown) : object(std::move(shown)) {
    name = "MAP_DRAG";
    handCursor = true;
    click.add(stage, &Gstage::clicked);
    enter.add(stage, &Gstage::entered);
    leave.add(stage, &Gstage::exited);
}

}  // namespace qor
