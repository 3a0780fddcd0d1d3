/*
 * Draws a list of pictures through SDL by turning each item into a textured quad and sending
 * consecutive quads with the same texture and blend mode in one call. For each item, draw() has
 * tintedCopy() replace a picture whose tint the vertex colours can't express, then slot() finds or
 * fills a texture and addQuad() appends the corners. flush() has to run before the batch's
 * texture, its pixels or its blend mode change, because the waiting quads are drawn with whatever
 * is set then. m_frame counts the calls of draw() and is the clock for reusing and evicting
 * textures.
 */
#include "display/gpu_renderer.h"

#include <algorithm>
#include <cstring>
#include <tuple>

#include "base/errors.h"

namespace qor {
namespace {

constexpr int MAX_UNUSED_FRAMES = 300;  // textures are destroyed after this many frames without being drawn
// A texture that wasn't drawn for this number of frames can be reused for another picture of the same size.
constexpr int MIN_UNUSED_FRAMES_FOR_REUSE = 30;

auto values(const PixelRect& r) { return std::tie(r.left, r.top, r.right, r.bottom); }

SDL_BlendMode mode(SDL_BlendFactor from, SDL_BlendFactor to, SDL_BlendFactor toAlpha) {
    return SDL_ComposeCustomBlendMode(from, to, SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE, toAlpha,
                                      SDL_BLENDOPERATION_ADD);
}

}  // namespace

// The map finds slots with this order, so a field left out here would make different parts of a
// picture share a slot. The return type is deduced, so the definition must precede the code that
// searches the map.
auto GpuRenderer::Key::operator<=>(const Key& other) const {
    return std::tuple_cat(std::tie(picture), values(part)) <=>
           std::tuple_cat(std::tie(other.picture), values(other.part));
}

auto GpuRenderer::TintKey::operator<=>(const TintKey& other) const {
    const auto all = [](const TintKey& k) {
        const ColorTransform& t = k.tint;
        return std::tuple_cat(std::tie(k.version), values(k.part),
                              std::tie(t.red, t.green, t.blue, t.alpha, t.redOffset, t.greenOffset,
                                       t.blueOffset, t.alphaOffset));
    };
    return all(*this) <=> all(other);
}

GpuRenderer::GpuRenderer(SDL_Renderer* renderer) : m_renderer(renderer) {
    const SDL_BlendFactor one = SDL_BLENDFACTOR_ONE, rest = SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA;
    // The source colour isn't multiplied by its alpha here, so it must already be.
    // Half-transparent white over 0.4 gives 0.5 + 0.4 * (1 - 0.5) = 0.7.
    m_blendModes[static_cast<int>(Blend::normal)] = mode(one, rest, rest);
    m_blendModes[static_cast<int>(Blend::add)] = mode(one, one, one);
    // SDL has no exact equivalent for these blend modes.
    m_blendModes[static_cast<int>(Blend::lighten)] = mode(one, SDL_BLENDFACTOR_ONE_MINUS_SRC_COLOR, rest);
    // An opaque source of 0.5 on 0.4 gives 0.2. The second term keeps the destination where the
    // source is transparent.
    m_blendModes[static_cast<int>(Blend::multiply)] = mode(SDL_BLENDFACTOR_DST_COLOR, rest, rest);
    m_blendModes[static_cast<int>(Blend::overlay)] = m_blendModes[static_cast<int>(Blend::multiply)];
}

GpuRenderer::~GpuRenderer() { clearCache(); }

// Tinted copies stay, because their pixels are in main memory and can be uploaded again.
void GpuRenderer::clearCache() {
    // Waiting quads still refer to the textures that are destroyed below.
    flush();
    for (const auto& [key, slot] : m_slots)
        if (slot.ownsTexture) SDL_DestroyTexture(slot.texture);
    for (const Atlas& atlas : m_atlases) SDL_DestroyTexture(atlas.texture);
    m_slots.clear();
    m_atlases.clear();
}

void GpuRenderer::draw(const DrawList& list) {
    ++m_frame;
    for (const DrawItem& item : list.items()) {
        const DrawItem drawn = item.tint.onlyDarkens() ? item : tintedCopy(item);
        // addQuad() must use the slot at once: the next call of slot() may clear m_slots and
        // invalidate the reference.
        addQuad(drawn, slot(drawn));
    }
    flush();
    if (m_frame % MAX_UNUSED_FRAMES == 0) evictUnused();
}

// A vertex colour can only multiply a channel by 0 to 1, so other tints are rendered into a bitmap
// once and that is drawn instead. The version is part of the key, so a picture with a new version
// gets a new copy, and the old one waits for evictUnused().
DrawItem GpuRenderer::tintedCopy(const DrawItem& item) {
    TintedCopy& copy = m_tintedCopies[{item.version, item.part, item.tint}];
    copy.lastUsedFrame = m_frame;
    if (!copy.pixels) {
        copy.pixels = std::make_unique<BitmapData>(item.part.width(), item.part.height());
        // The copy contains only the tinted pixels. The item's own matrix, clip and blend mode
        // apply later, when the copy is drawn.
        DrawItem flat = item;
        flat.matrix = {};
        flat.clip = copy.pixels->area();
        flat.blend = Blend::normal;
        render(flat, *copy.pixels);
        copy.pixels->markChanged();
    }
    DrawItem result = item;
    result.picture = copy.pixels.get();
    result.version = copy.pixels->version();
    result.part = copy.pixels->area();
    // The pixels already contain the tint, so it must not be applied again.
    result.tint = {};
    return result;
}

void GpuRenderer::evictUnused() {
    const auto old = [this](const auto& each) {
        // This is checked only every 300 frames. Something last used in frame 299 goes in frame
        // 600, but if last used in frame 300 it stays until frame 900.
        return m_frame - each.second.lastUsedFrame > MAX_UNUSED_FRAMES;
    };
    std::erase_if(m_tintedCopies, old);
    std::erase_if(m_slots, [&](const auto& each) {
        // An atlas contains many pictures, so only clearCache() destroys it.
        if (!each.second.ownsTexture || !old(each)) return false;
        SDL_DestroyTexture(each.second.texture);
        return true;
    });
}

const GpuRenderer::TextureSlot& GpuRenderer::slot(const DrawItem& item) {
    const Key key = {item.picture->id(), item.part};
    auto found = m_slots.find(key);
    if (found == m_slots.end()) {
        const TextureSlot created = allocateSlot(item.part.width(), item.part.height());  // may clear m_slots
        found = m_slots.emplace(key, created).first;
    }
    TextureSlot& slot = found->second;
    slot.lastUsedFrame = m_frame;
    if (slot.version != item.version) {
        // Quads in the batch may need the texture's present pixels, so draw them before the
        // upload.
        if (slot.texture == m_batchTexture) flush();
        upload(item, slot);
        slot.version = item.version;
    }
    return slot;
}

GpuRenderer::TextureSlot GpuRenderer::allocateSlot(int width, int height) {
    const auto texture = [this](int w, int h) {
        SDL_Texture* created =
            SDL_CreateTexture(m_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, w, h);
        if (!created) throw Error(std::string("can't create a texture: ") + SDL_GetError());
        SDL_SetTextureScaleMode(created, SDL_ScaleModeLinear);
        return created;
    };
    // Big pictures get a texture of their own. It can be taken over from a slot of exactly the
    // same size that has been idle for more than 30 frames, so no waiting quad uses it.
    if (width > MAX_SIZE_IN_ATLAS || height > MAX_SIZE_IN_ATLAS) {
        const auto unused = std::ranges::find_if(m_slots, [&](const auto& each) {
            const TextureSlot& slot = each.second;
            return slot.ownsTexture && slot.pixels.w == width && slot.pixels.h == height &&
                   m_frame - slot.lastUsedFrame > MIN_UNUSED_FRAMES_FOR_REUSE;
        });
        const bool reused = unused != m_slots.end();
        SDL_Texture* const chosen = reused ? unused->second.texture : texture(width, height);
        // The new slot takes over ownership of the texture, so it isn't destroyed here.
        if (reused) m_slots.erase(unused);
        return {chosen, {0, 0, 1, 1}, {0, 0, width, height}, 0, true, m_frame};
    }

    // Repeat the edge pixels in a border, so that scaled pictures don't blend with their neighbours in the
    // atlas.
    const int w = width + 2, h = height + 2;
    // Also moves the atlas to its next row if the current one is too narrow. Pictures of 512
    // pixels take 514 with the border, so three fit in a row; the fourth would end at 2056 and
    // starts a new row at y = 514, if that is the row's height.
    const auto fits = [&](Atlas& atlas) {
        if (atlas.x + w > ATLAS_SIZE) {
            atlas.x = 0;
            atlas.y += atlas.height;
            atlas.height = 0;
        }
        return atlas.y + h <= ATLAS_SIZE;
    };
    auto atlas = m_atlases.empty() ? m_atlases.end() : std::prev(m_atlases.end());
    if (atlas == m_atlases.end() || !fits(*atlas)) {
        // This empties m_atlases in the middle of a frame. Pictures that are drawn again get new
        // slots and are uploaded anew.
        if (m_atlases.size() == MAX_ATLASES) clearCache();
        m_atlases.push_back({texture(ATLAS_SIZE, ATLAS_SIZE)});
        atlas = std::prev(m_atlases.end());
    }
    const SDL_Rect pixels = {atlas->x, atlas->y, w, h};
    atlas->x += w;
    atlas->height = std::max(atlas->height, h);
    constexpr float SIZE = ATLAS_SIZE;
    // The area leaves out the border: a picture 100 pixels wide at x = 0 covers 1/2048 to
    // 101/2048. The 0 is the version, which slot() compares with the item's to decide whether to
    // upload.
    return {atlas->texture, {(pixels.x + 1) / SIZE, (pixels.y + 1) / SIZE, width / SIZE, height / SIZE},
            pixels,         0,
            false,          m_frame};
}

void GpuRenderer::upload(const DrawItem& item, const TextureSlot& slot) {
    if (slot.ownsTexture) {
        SDL_UpdateTexture(slot.texture, &slot.pixels, item.picture->row(item.part.top) + item.part.left,
                          item.picture->width() * 4);
        return;
    }
    const int width = item.part.width(), height = item.part.height();
    m_uploadBuffer.resize(static_cast<size_t>(slot.pixels.w) * slot.pixels.h);
    for (int y = 0; y < slot.pixels.h; ++y) {
        // Clamping repeats the first and last rows. For a height of 3, the five rows of the buffer
        // come from rows 0, 0, 1, 2 and 2. The part must be at least one pixel wide and high.
        const uint32_t* from =
            item.picture->row(item.part.top + std::clamp(y - 1, 0, height - 1)) + item.part.left;
        uint32_t* to = m_uploadBuffer.data() + static_cast<size_t>(y) * slot.pixels.w;
        std::memcpy(to + 1, from, width * sizeof(uint32_t));
        to[0] = from[0];
        to[width + 1] = from[width - 1];
    }
    SDL_UpdateTexture(slot.texture, &slot.pixels, m_uploadBuffer.data(), slot.pixels.w * 4);
}

// Quads inside the clip rectangle just join the batch. An axis-aligned one that sticks out is
// trimmed together with its texture coordinates and can still be batched; a turned one needs SDL's
// clip rectangle and a draw call of its own.
void GpuRenderer::addQuad(const DrawItem& item, const TextureSlot& slot) {
    const Matrix& m = item.matrix;
    const double width = item.part.width(), height = item.part.height();
    const Rectangle covered = m(item.part.size());
    const PixelRect& clip = item.clip;
    double left = 0, top = 0, right = width, bottom = height;
    const bool cut = covered.x < clip.left || covered.y < clip.top ||
                     covered.x + covered.width > clip.right || covered.y + covered.height > clip.bottom;
    const bool turnedAndCut = cut && !m.isAxisAligned();
    if (cut && m.isAxisAligned()) {
        // Trims in the picture's own coordinates. A picture 100 pixels wide, unscaled at x = -20
        // with the clip starting at 0, gets left = 20 and so skips the first fifth of its texture
        // area.
        const Rectangle kept = m.inverse()(
            Rectangle{double(clip.left), double(clip.top), double(clip.width()), double(clip.height())});
        left = std::max(left, kept.x);
        top = std::max(top, kept.y);
        right = std::min(right, kept.x + kept.width);
        bottom = std::min(bottom, kept.y + kept.height);
        if (left >= right || top >= bottom) return;
    }
    if (slot.texture != m_batchTexture || item.blend != m_batchBlend || turnedAndCut) flush();
    m_batchTexture = slot.texture;
    m_batchBlend = item.blend;

    const auto part = [&](float factor) {
        // Colours are multiplied by alpha too, as the blend modes require: red 1 with alpha 0.5
        // gives 128. Clamping keeps the conversion to 8 bits in range.
        return static_cast<uint8_t>(std::clamp(factor * item.tint.alpha * 255 + 0.5f, 0.0f, 255.0f));
    };
    const SDL_Color color = {part(item.tint.red), part(item.tint.green), part(item.tint.blue), part(1)};
    const int first = static_cast<int>(m_vertices.size());
    for (const Point corner :
         {Point{left, top}, Point{right, top}, Point{right, bottom}, Point{left, bottom}}) {
        const Point at = m(corner);
        m_vertices.push_back({{static_cast<float>(at.x), static_cast<float>(at.y)},
                              color,
                              {static_cast<float>(slot.area.x + slot.area.w * corner.x / width),
                               static_cast<float>(slot.area.y + slot.area.h * corner.y / height)}});
    }
    // Two triangles share the diagonal from corner 0 to corner 2.
    for (const int corner : {0, 1, 2, 0, 2, 3}) m_indices.push_back(first + corner);
    if (!turnedAndCut) return;
    const SDL_Rect area = {clip.left, clip.top, clip.width(), clip.height()};
    SDL_RenderSetClipRect(m_renderer, &area);
    // The clip rectangle only affects what is drawn while it is set, so this quad can't wait for a
    // later flush.
    flush();
    SDL_RenderSetClipRect(m_renderer, nullptr);
}

void GpuRenderer::flush() {
    if (!m_vertices.empty()) {
        // SDL stores the blend mode in the texture, and an atlas may be drawn with several modes,
        // so set it for each batch.
        SDL_SetTextureBlendMode(m_batchTexture, m_blendModes[static_cast<int>(m_batchBlend)]);
        SDL_RenderGeometry(m_renderer, m_batchTexture, m_vertices.data(), static_cast<int>(m_vertices.size()),
                           m_indices.data(), static_cast<int>(m_indices.size()));
    }
    m_vertices.clear();
    m_indices.clear();
    m_batchTexture = nullptr;
}

}  // namespace qor
