#pragma once

#include <map>
#include <string_view>

#include "stage/pictures/bitmap_cache.h"
#include "stage/pictures/render.h"

namespace qor {

// All pictures of a battle by name, and the renders that its ticks move on. What is missing is logged once
// and stands as a striped box.
class RenderManager {
public:
    RenderManager() = default;
    RenderManager(const RenderManager&) = delete;
    ~RenderManager();

    // Those of a file; throws DataError when it is missing or broken.
    void _load(std::string_view cache = "InGame");

    // The picture of an id in a player's colour ("1" to "5"). Pictures that show no colour are found with
    // any.
    std::shared_ptr<const RenderPrototype> _getRenderPrototype(std::string_view id,
                                                               std::string_view color = {});
    bool _hasRender(std::string_view id, std::string_view color = {}) const {
        return find(id, color) != nullptr;
    }

    // A new render of it, at frame 1 and playing; with each _update() unless its owner chooses the frames.
    Own<Render> _getRender(std::string_view id, std::string_view color = {}, bool withUpdate = true);

    void _addRenderToUpdating(Render& render);
    void _removeRenderFromUpdating(Render& render);
    // Moves the renders on by one frame, once a tick. They may come and go meanwhile; new ones start with the
    // next tick.
    void _update();
    int _getTotalUpdatingRenders() const;

private:
    std::shared_ptr<const RenderPrototype> find(std::string_view id, std::string_view color) const;

    std::map<std::string, std::shared_ptr<const RenderPrototype>, std::less<>> m_prototypes;
    std::vector<Render*> m_updating;  // null: has left during an update
};

}  // namespace qor
