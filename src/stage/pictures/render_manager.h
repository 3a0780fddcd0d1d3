#pragma once

#include <map>
#include <string_view>

#include "stage/pictures/bitmap_cache.h"
#include "stage/pictures/render.h"

namespace qor {

// Stores the pictures of a battle by name, and updates the Render objects in each tick. A missing picture is
// logged once and replaced by a striped square.
class RenderManager {
public:
    RenderManager() = default;
    RenderManager(const RenderManager&) = delete;
    ~RenderManager();

    // Loads a file of pictures, see bitmapCachePath. Throws DataError if the file is missing or invalid.
    void _load(std::string_view cache = "InGame");

    // Finds a picture. `color` is a player's colour, "1" to "5"; it is ignored if the picture has none.
    std::shared_ptr<const RenderPrototype> _getRenderPrototype(std::string_view id,
                                                               std::string_view color = {});
    bool _hasRender(std::string_view id, std::string_view color = {}) const {
        return find(id, color) != nullptr;
    }

    // Creates a Render that plays from frame 1. Without `withUpdate`, it only changes frames when told to.
    Own<Render> _getRender(std::string_view id, std::string_view color = {}, bool withUpdate = true);

    void _addRenderToUpdating(Render& render);
    void _removeRenderFromUpdating(Render& render);
    // Advances all added renders by one frame; called in each tick. Signals of the renders may add and remove
    // others during the update. Added renders start in the next tick.
    void _update();
    int _getTotalUpdatingRenders() const;

private:
    std::shared_ptr<const RenderPrototype> find(std::string_view id, std::string_view color) const;

    std::map<std::string, std::shared_ptr<const RenderPrototype>, std::less<>> m_prototypes;
    std::vector<Render*> m_updateList;  // null where an object has been removed since the last _update
};

}  // namespace qor
