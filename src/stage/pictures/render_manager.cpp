/*
 * Keeps pictures by name and drives the Render objects that show them. Loading fills the map of
 * prototypes, and a new Render gets a shared pointer to one of them. The update list holds plain
 * pointers, while each listed render stores its manager and its slot, so both sides must change
 * together. Removing a render only empties its slot; the next `_update` closes the gaps before it
 * plays the frames.
 */
#include "stage/pictures/render_manager.h"

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("stage.RenderManager");

// The stripes run diagonally and are 4 pixels wide: pixel (3, 0) gives 3 / 4 = 0 and is dark,
// pixel (3, 1) gives 4 / 4 = 1 and is bright.
std::shared_ptr<const RenderPrototype> makePlaceholder(const std::string& name) {
    constexpr int SIZE = 32;
    const auto sheet = std::make_shared<BitmapData>(SIZE, SIZE);
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x) sheet->setPixel(x, y, (x + y) / 4 % 2 ? 0xFFFF40C0 : 0xFF202020);
    return std::make_shared<RenderPrototype>(
        RenderPrototype{name, {SIZE, SIZE}, {{sheet->area(), {}}}, std::make_shared<Sheet>(sheet)});
}

}  // namespace

// A render may outlive the manager, so its pointer back is cleared here and can't dangle.
RenderManager::~RenderManager() {
    for (Render* render : m_updateList)
        if (render) render->m_updater = nullptr;
}

void RenderManager::_load(std::string_view cache) {
    for (auto& render : readBitmapCache(cache)) m_prototypes[render->_name] = std::move(render);
}

std::shared_ptr<const RenderPrototype> RenderManager::find(std::string_view id,
                                                           std::string_view color) const {
    // With id "tank" and colour "2", "tank2" is tried first, then "tank".
    if (!color.empty())
        if (const auto own = m_prototypes.find(std::string(id).append(color)); own != m_prototypes.end())
            return own->second;
    const auto found = m_prototypes.find(id);
    return found == m_prototypes.end() ? nullptr : found->second;
}

std::shared_ptr<const RenderPrototype> RenderManager::_getRenderPrototype(std::string_view id,
                                                                          std::string_view color) {
    if (auto found = find(id, color)) return found;
    logger.error("There is no picture '{}{}'", id, color);
    const std::string name = std::string(id).append(color);
    // Stored under id plus colour, so the next equal request finds it and logs nothing. From then
    // on `_hasRender` also returns true for it.
    return m_prototypes[name] = makePlaceholder(name);
}

Own<Render> RenderManager::_getRender(std::string_view id, std::string_view color, bool withUpdate) {
    Own<Render> render = make<Render>(_getRenderPrototype(id, color));
    if (withUpdate) _addRenderToUpdating(*render);
    return render;
}

void RenderManager::_addRenderToUpdating(Render& render) {
    if (render.m_updater == this) return;
    // Must happen before m_updateIndex is overwritten, because the other manager finds its slot by
    // that index.
    if (render.m_updater) render.m_updater->_removeRenderFromUpdating(render);
    render.m_updater = this;
    render.m_updateIndex = m_updateList.size();
    m_updateList.push_back(&render);
}

void RenderManager::_removeRenderFromUpdating(Render& render) {
    if (render.m_updater != this) return;
    render.m_updater = nullptr;
    // Erasing the slot would shift the renders behind it, make their indices wrong and disturb a
    // running `_update`.
    m_updateList[render.m_updateIndex] = nullptr;
}

void RenderManager::_update() {
    // Closes the gaps in place: [A, null, B] becomes [A, B], and B's index changes from 2 to 1.
    size_t count = 0;
    for (Render* render : m_updateList)
        if (render) {
            render->m_updateIndex = count;
            m_updateList[count++] = render;
        }
    m_updateList.resize(count);
    // Signals may append to the list, which can move its memory, so it is accessed by index and
    // only up to the old count. The null check skips renders that an earlier one has just removed.
    for (size_t i = 0; i < count; ++i)
        if (m_updateList[i]) m_updateList[i]->_update();
}

int RenderManager::_getTotalUpdatingRenders() const {
    return static_cast<int>(
        std::count_if(m_updateList.begin(), m_updateList.end(), [](Render* r) { return r; }));
}

}  // namespace qor
