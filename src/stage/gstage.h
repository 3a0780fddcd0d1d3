#pragma once

#include <array>
#include <memory>
#include <set>

#include "display/bitmap.h"
#include "stage/animation.h"
#include "stage/pictures/bitmap_place.h"
#include "stage/pictures/render_manager.h"
#include "stage/pictures/world_particles.h"

namespace qor {

class Entity;
class IGuiAction;
class MapDefinition;

// What stands on the battlefield and can be clicked.
struct IUserData {
    Entity* entity;
    std::shared_ptr<IGuiAction> building = {};  // what builds it, while it isn't complete
};

// The battlefield as it is seen: pictures of all kinds in their layers. It is scrolled by moving it.
class Gstage : public Container {
public:
    // Of the map's size, in pixels.
    Gstage(RenderManager& pictures, IntPoint size, const Quality& quality);
    ~Gstage() override;

    void _setMap(const MapDefinition& map);

    // Until the object is let go or taken off. On the ground's layer of units it comes in front of what is
    // behind it.
    void _addGraphicsContainerToStage(DisplayObject& object, StageLayer layer);

    // An unknown id is logged once and shows nothing. Without a layer each picture goes to its own.
    Animation& _addAmimation(std::string_view id, StageLayer layer, IntPoint at, double angle = 0);
    Animation& _addAmimation(const AnimationSettings& settings, StageLayer layer, IntPoint at,
                             double angle = 0, std::string_view color = {});

    void _burn(IntPoint at);                                     // a mark on the ground
    void _drawLine(IntPoint from, IntPoint to, uint32_t color);  // of a trail, which soon fades

    void _update();  // one tick

    int _widthGstage() const { return m_size._x; }
    int _heightGstage() const { return m_size._y; }
    RenderManager& _getPictures() { return m_pictures; }
    const Quality& _getQuality() const { return m_quality; }

    // What is selected now; nothing after a press beside everything. With Ctrl the next one joins the others.
    Signal<const std::vector<IUserData>&> _selectedIUserData;
    Signal<const IUserData&> _rollOverIUserData, _rollOutIUserData;

private:
    friend class GuiButton;

    void pressed(PointerEvent& event);
    void clicked(PointerEvent& event);
    void entered(PointerEvent& event);
    void exited(PointerEvent& event);
    void sortUnits();

    RenderManager& m_pictures;
    const IntPoint m_size;
    const Quality m_quality;
    std::array<Container, TOTAL_LAYERS> m_layers;
    std::vector<Own<SheetBitmap>> m_ground;
    std::unique_ptr<BitmapPlace> m_marks;
    std::unique_ptr<BitmapLine> m_trails;
    std::unique_ptr<WorldParticleManger> m_dust;
    std::vector<Own<Animation>> m_animations;
    std::set<std::string, std::less<>> m_unknown;
    std::vector<IUserData> m_selected;
    int m_updates = 0;
};

// The invisible square by which a unit or tower is clicked. The map is scrolled by dragging it as well.
class GuiButton : public Interactive {
public:
    GuiButton(Gstage& stage, IUserData object);

    const IUserData object;

    Rectangle localBounds() const override { return {-SIZE / 2, -SIZE / 2, SIZE, SIZE}; }
    void paint(Painter&, const RenderState&) const override {}

private:
    static constexpr double SIZE = 30;
};

}  // namespace qor
