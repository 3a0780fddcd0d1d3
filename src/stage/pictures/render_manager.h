#pragma once

#include <map>
#include <string_view>

#include "stage/pictures/bitmap_cache.h"
#include "stage/pictures/render.h"

namespace qor {

// Stores the pictures of a battle, and updates the Render objects. A missing picture is logged once and
// replaced by a striped square.
class RenderManager {
public:
    RenderManager() = default;
    RenderManager(const RenderManager&) = delete;
    ~RenderManager();

    // Loads a bitmap cache. Throws DataError if its file is missing or invalid.
    void _load(std::string_view cache = "InGame");

    // `color`: a player's colour, "1" to "5"; pictures without a player's colour ignore it.
    std::shared_ptr<const RenderPrototype> _getRenderPrototype(std::string_view id,
                                                               std::string_view color = {});
    bool _hasRender(std::string_view id, std::string_view color = {}) const {
        return find(id, color) != nullptr;
    }

    // If `withUpdate` is false, the Render only plays after a call of _addRenderToUpdating.
    Own<Render> _getRender(std::string_view id, std::string_view color = {}, bool withUpdate = true);

    void _addRenderToUpdating(Render& render);
    void _removeRenderFromUpdating(Render& render);
    // Advances all renders by one frame, once per tick. Their signals may add and remove renders; new renders
    // start in the next tick.
    void _update();
    int _getTotalUpdatingRenders() const;

private:
    std::shared_ptr<const RenderPrototype> find(std::string_view id, std::string_view color) const;

    std::map<std::string, std::shared_ptr<const RenderPrototype>, std::less<>> m_prototypes;
    std::vector<Render*> m_updateList;  // null where an object has been removed since the last _update
};

}  // namespace qor
