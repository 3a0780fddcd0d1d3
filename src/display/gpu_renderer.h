#pragma once

#include <SDL.h>

#include <map>
#include <memory>
#include <vector>

#include "display/draw_list.h"

namespace qor {

// Draws with the graphics card. Pictures go there when they are first seen and after each change, small ones
// together on large pages, so that long runs of them are drawn in one go.
class GpuRenderer {
public:
    explicit GpuRenderer(SDL_Renderer* renderer);
    ~GpuRenderer();
    GpuRenderer(const GpuRenderer&) = delete;
    GpuRenderer& operator=(const GpuRenderer&) = delete;

    void draw(const DrawList& list);
    void forget();  // all pictures: the card has lost them

private:
    static constexpr int PAGE = 2048, LARGEST_ON_PAGE = 512, MOST_PAGES = 8;

    struct Key {
        uint64_t picture;
        PixelRect part;
        auto operator<=>(const Key&) const;
    };
    struct Page {
        SDL_Texture* texture;
        int x = 0, y = 0, height = 0;  // of the row that is being filled
    };
    struct Place {
        SDL_Texture* texture;
        SDL_FRect area;   // within the texture, 0 to 1
        SDL_Rect pixels;  // with the border, if it has one
        uint64_t stamp;
        bool own;  // the texture holds nothing else
        int seen;  // the last frame that showed it
    };

    const Place& place(const DrawItem& item);
    Place makePlace(int width, int height);
    void upload(const DrawItem& item, const Place& place);
    void quad(const DrawItem& item, const Place& place);
    void flush();
    void dropUnseen();
    DrawItem tinted(const DrawItem& item);

    SDL_Renderer* m_renderer;
    std::map<Key, Place> m_places;
    std::vector<Page> m_pages;
    std::vector<SDL_Vertex> m_vertices;
    std::vector<int> m_indices;
    SDL_Texture* m_texture = nullptr;  // of the vertices
    Blend m_blend = Blend::normal;
    SDL_BlendMode m_blends[5];
    int m_frame = 0;
    std::vector<uint32_t> m_buffer;

    // Copies for tints that the card can't do.
    struct Copy {
        std::unique_ptr<BitmapData> pixels;
        int seen;
    };
    struct TintKey {
        uint64_t stamp;
        PixelRect part;
        ColorTransform tint;
        auto operator<=>(const TintKey&) const;
    };
    std::map<TintKey, Copy> m_copies;
};

}  // namespace qor
