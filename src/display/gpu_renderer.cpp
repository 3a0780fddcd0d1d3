#include "display/gpu_renderer.h"

#include <algorithm>
#include <cstring>
#include <tuple>

#include "base/errors.h"

namespace qor {
namespace {

constexpr int KEPT_FRAMES = 300;  // what isn't seen for so long goes
// Or sooner, to another one of its size: a text that is scrolled is a new picture each time.
constexpr int RESTED_FRAMES = 30;

auto values(const PixelRect& r) { return std::tie(r.left, r.top, r.right, r.bottom); }

SDL_BlendMode mode(SDL_BlendFactor from, SDL_BlendFactor to, SDL_BlendFactor toAlpha) {
    return SDL_ComposeCustomBlendMode(from, to, SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE, toAlpha,
                                      SDL_BLENDOPERATION_ADD);
}

}  // namespace

auto GpuRenderer::Key::operator<=>(const Key& other) const {
    return std::tuple_cat(std::tie(picture), values(part)) <=>
           std::tuple_cat(std::tie(other.picture), values(other.part));
}

auto GpuRenderer::TintKey::operator<=>(const TintKey& other) const {
    const auto all = [](const TintKey& k) {
        const ColorTransform& t = k.tint;
        return std::tuple_cat(std::tie(k.stamp), values(k.part),
                              std::tie(t.red, t.green, t.blue, t.alpha, t.redOffset, t.greenOffset,
                                       t.blueOffset, t.alphaOffset));
    };
    return all(*this) <=> all(other);
}

GpuRenderer::GpuRenderer(SDL_Renderer* renderer) : m_renderer(renderer) {
    const SDL_BlendFactor one = SDL_BLENDFACTOR_ONE, rest = SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA;
    m_blends[static_cast<int>(Blend::normal)] = mode(one, rest, rest);
    m_blends[static_cast<int>(Blend::add)] = mode(one, one, one);
    // Cards can't compare colours; these come close.
    m_blends[static_cast<int>(Blend::lighten)] = mode(one, SDL_BLENDFACTOR_ONE_MINUS_SRC_COLOR, rest);
    m_blends[static_cast<int>(Blend::multiply)] = mode(SDL_BLENDFACTOR_DST_COLOR, rest, rest);
    m_blends[static_cast<int>(Blend::overlay)] = m_blends[static_cast<int>(Blend::multiply)];
}

GpuRenderer::~GpuRenderer() { forget(); }

void GpuRenderer::forget() {
    flush();
    for (const auto& [key, place] : m_places)
        if (place.own) SDL_DestroyTexture(place.texture);
    for (const Page& page : m_pages) SDL_DestroyTexture(page.texture);
    m_places.clear();
    m_pages.clear();
}

void GpuRenderer::draw(const DrawList& list) {
    ++m_frame;
    for (const DrawItem& item : list.items()) {
        const DrawItem drawn = item.tint.onlyDarkens() ? item : tinted(item);
        quad(drawn, place(drawn));
    }
    flush();
    if (m_frame % KEPT_FRAMES == 0) dropUnseen();
}

DrawItem GpuRenderer::tinted(const DrawItem& item) {
    Copy& copy = m_copies[{item.stamp, item.part, item.tint}];
    copy.seen = m_frame;
    if (!copy.pixels) {
        copy.pixels = std::make_unique<BitmapData>(item.part.width(), item.part.height());
        DrawItem flat = item;
        flat.matrix = {};
        flat.clip = copy.pixels->area();
        flat.blend = Blend::normal;
        render(flat, *copy.pixels);
        copy.pixels->markChanged();
    }
    DrawItem result = item;
    result.picture = copy.pixels.get();
    result.stamp = copy.pixels->version();
    result.part = copy.pixels->area();
    result.tint = {};
    return result;
}

void GpuRenderer::dropUnseen() {
    const auto old = [this](const auto& each) { return m_frame - each.second.seen > KEPT_FRAMES; };
    std::erase_if(m_copies, old);
    std::erase_if(m_places, [&](const auto& each) {
        // Places on pages are only used again when all pages are full and begun anew.
        if (!each.second.own || !old(each)) return false;
        SDL_DestroyTexture(each.second.texture);
        return true;
    });
}

const GpuRenderer::Place& GpuRenderer::place(const DrawItem& item) {
    const Key key = {item.picture->id(), item.part};
    auto found = m_places.find(key);
    if (found == m_places.end()) {
        const Place made = makePlace(item.part.width(), item.part.height());  // may forget all others
        found = m_places.emplace(key, made).first;
    }
    Place& place = found->second;
    place.seen = m_frame;
    if (place.stamp != item.stamp) {
        if (place.texture == m_texture) flush();
        upload(item, place);
        place.stamp = item.stamp;
    }
    return place;
}

GpuRenderer::Place GpuRenderer::makePlace(int width, int height) {
    const auto texture = [this](int w, int h) {
        SDL_Texture* made =
            SDL_CreateTexture(m_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, w, h);
        if (!made) throw Error(std::string("the graphics card can't hold a picture: ") + SDL_GetError());
        SDL_SetTextureScaleMode(made, SDL_ScaleModeLinear);
        return made;
    };
    if (width > LARGEST_ON_PAGE || height > LARGEST_ON_PAGE) {
        const auto rested = std::ranges::find_if(m_places, [&](const auto& each) {
            const Place& place = each.second;
            return place.own && place.pixels.w == width && place.pixels.h == height &&
                   m_frame - place.seen > RESTED_FRAMES;
        });
        const bool reused = rested != m_places.end();
        SDL_Texture* const own = reused ? rested->second.texture : texture(width, height);
        if (reused) m_places.erase(rested);
        return {own, {0, 0, 1, 1}, {0, 0, width, height}, 0, true, m_frame};
    }

    // A border of one pixel, the same as the edge, keeps neighbours out when pictures are scaled.
    const int w = width + 2, h = height + 2;
    const auto fits = [&](Page& page) {
        if (page.x + w > PAGE) {
            page.x = 0;
            page.y += page.height;
            page.height = 0;
        }
        return page.y + h <= PAGE;
    };
    auto page = m_pages.empty() ? m_pages.end() : std::prev(m_pages.end());
    if (page == m_pages.end() || !fits(*page)) {
        if (m_pages.size() == MOST_PAGES) forget();
        m_pages.push_back({texture(PAGE, PAGE)});
        page = std::prev(m_pages.end());
    }
    const SDL_Rect pixels = {page->x, page->y, w, h};
    page->x += w;
    page->height = std::max(page->height, h);
    constexpr float SIZE = PAGE;
    return {page->texture, {(pixels.x + 1) / SIZE, (pixels.y + 1) / SIZE, width / SIZE, height / SIZE},
            pixels,        0,
            false,         m_frame};
}

void GpuRenderer::upload(const DrawItem& item, const Place& place) {
    if (place.own) {
        SDL_UpdateTexture(place.texture, &place.pixels, item.picture->row(item.part.top) + item.part.left,
                          item.picture->width() * 4);
        return;
    }
    const int width = item.part.width(), height = item.part.height();
    m_buffer.resize(static_cast<size_t>(place.pixels.w) * place.pixels.h);
    for (int y = 0; y < place.pixels.h; ++y) {
        const uint32_t* from =
            item.picture->row(item.part.top + std::clamp(y - 1, 0, height - 1)) + item.part.left;
        uint32_t* to = m_buffer.data() + static_cast<size_t>(y) * place.pixels.w;
        std::memcpy(to + 1, from, width * sizeof(uint32_t));
        to[0] = from[0];
        to[width + 1] = from[width - 1];
    }
    SDL_UpdateTexture(place.texture, &place.pixels, m_buffer.data(), place.pixels.w * 4);
}

void GpuRenderer::quad(const DrawItem& item, const Place& place) {
    const Matrix& m = item.matrix;
    const double width = item.part.width(), height = item.part.height();
    const Rectangle seen = m(item.part.size());
    const PixelRect& clip = item.clip;
    double left = 0, top = 0, right = width, bottom = height;
    const bool cut = seen.x < clip.left || seen.y < clip.top || seen.x + seen.width > clip.right ||
                     seen.y + seen.height > clip.bottom;
    const bool turnedAndCut = cut && !m.isAxisAligned();
    if (cut && m.isAxisAligned()) {
        const Rectangle kept = m.inverse()(
            Rectangle{double(clip.left), double(clip.top), double(clip.width()), double(clip.height())});
        left = std::max(left, kept.x);
        top = std::max(top, kept.y);
        right = std::min(right, kept.x + kept.width);
        bottom = std::min(bottom, kept.y + kept.height);
        if (left >= right || top >= bottom) return;
    }
    if (place.texture != m_texture || item.blend != m_blend || turnedAndCut) flush();
    m_texture = place.texture;
    m_blend = item.blend;

    const auto part = [&](float factor) {
        return static_cast<uint8_t>(std::clamp(factor * item.tint.alpha * 255 + 0.5f, 0.0f, 255.0f));
    };
    const SDL_Color color = {part(item.tint.red), part(item.tint.green), part(item.tint.blue), part(1)};
    const int first = static_cast<int>(m_vertices.size());
    for (const Point corner :
         {Point{left, top}, Point{right, top}, Point{right, bottom}, Point{left, bottom}}) {
        const Point at = m(corner);
        m_vertices.push_back({{static_cast<float>(at.x), static_cast<float>(at.y)},
                              color,
                              {static_cast<float>(place.area.x + place.area.w * corner.x / width),
                               static_cast<float>(place.area.y + place.area.h * corner.y / height)}});
    }
    for (const int corner : {0, 1, 2, 0, 2, 3}) m_indices.push_back(first + corner);
    if (!turnedAndCut) return;
    const SDL_Rect area = {clip.left, clip.top, clip.width(), clip.height()};
    SDL_RenderSetClipRect(m_renderer, &area);
    flush();
    SDL_RenderSetClipRect(m_renderer, nullptr);
}

void GpuRenderer::flush() {
    if (!m_vertices.empty()) {
        SDL_SetTextureBlendMode(m_texture, m_blends[static_cast<int>(m_blend)]);
        SDL_RenderGeometry(m_renderer, m_texture, m_vertices.data(), static_cast<int>(m_vertices.size()),
                           m_indices.data(), static_cast<int>(m_indices.size()));
    }
    m_vertices.clear();
    m_indices.clear();
    m_texture = nullptr;
}

}  // namespace qor
