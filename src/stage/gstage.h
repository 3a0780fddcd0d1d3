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

// A unit or tower that the player has clicked or pointed at.
struct IUserData {
    Entity* entity;
    std::shared_ptr<IGuiAction> build = {};  // the tower's construction; null if it is complete
};

// Everything that is drawn on the battlefield, in layers. Moving the Gstage scrolls the map.
class Gstage : public Container {
public:
    // `size`: in pixels.
    Gstage(RenderManager& pictures, IntPoint size, const Quality& quality);
    ~Gstage() override;

    void _setMap(const MapDefinition& map);  // shows the map's ground

    // The caller owns the object, which leaves the layer when it is destroyed. Set its position first,
    // because UNIT_EARTH is sorted by y.
    void _addGraphicsContainerToStage(DisplayObject& object, StageLayer layer);

    // If the id is unknown, an error is logged once and nothing is shown. Keep only a WeakRef to the
    // animation, which is freed when it ends.
    Animation& _addAmimation(std::string_view id, StageLayer layer, IntPoint at, double angle = 0);
    Animation& _addAmimation(const AnimationSettings& settings, StageLayer layer, IntPoint at,
                             double angle = 0, std::string_view color = {});

    void _burn(IntPoint at);  // draws a scorch mark
    // Draws a piece of a projectile's trail, which fades within 15 ticks. `color`: ARGB.
    void _drawLine(IntPoint from, IntPoint to, uint32_t color);

    void _update();  // called once per tick

    int _widthGstage() const { return m_size._x; }
    int _heightGstage() const { return m_size._y; }
    RenderManager& _getPictures() { return m_pictures; }
    const Quality& _getQuality() const { return m_quality; }

    // Emitted with all selected objects after each click; the list is empty after a click on the ground.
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
    std::unique_ptr<BitmapPlace> m_scorchMarks;
    std::unique_ptr<BitmapLine> m_trails;
    std::unique_ptr<WorldParticleManger> m_dust;
    std::vector<Own<Animation>> m_animations;
    std::set<std::string, std::less<>> m_loggedUnknownIds;
    std::vector<IUserData> m_selected;
    int m_updates = 0;
};

// An invisible square that makes a unit or tower clickable. Dragging the button scrolls the map.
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
