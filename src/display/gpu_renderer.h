#pragma once

#include <SDL.h>

#include <map>
#include <memory>
#include <vector>

#include "display/draw_list.h"

namespace qor {

// Draws with the graphics card. Small pictures share texture atlases, so that many of them can be drawn in
// one batch.
class GpuRenderer {
public:
    explicit GpuRenderer(SDL_Renderer* renderer);
    ~GpuRenderer();
    GpuRenderer(const GpuRenderer&) = delete;
    GpuRenderer& operator=(const GpuRenderer&) = delete;

    void draw(const DrawList& list);
    void clearCache();  // call it when the graphics card has lost its textures

private:
    static constexpr int ATLAS_SIZE = 2048, MAX_SIZE_IN_ATLAS = 512, MAX_ATLASES = 8;

    struct Key {
        uint64_t picture;
        PixelRect part;
        auto operator<=>(const Key&) const;
    };
    struct Atlas {
        SDL_Texture* texture;
        int x = 0, y = 0, height = 0;  // the next free position, and the height of the pictures in its row
    };
    struct TextureSlot {
        SDL_Texture* texture;
        SDL_FRect area;   // position in the texture, as fractions of its size
        SDL_Rect pixels;  // position in the texture, in pixels; in an atlas, includes a border of 1 pixel
        uint64_t version;
        bool ownsTexture;  // false if the texture is an atlas
        int lastUsedFrame;
    };

    const TextureSlot& slot(const DrawItem& item);
    TextureSlot allocateSlot(int width, int height);
    void upload(const DrawItem& item, const TextureSlot& slot);
    void addQuad(const DrawItem& item, const TextureSlot& slot);
    void flush();
    void evictUnused();
    DrawItem tintedCopy(const DrawItem& item);

    SDL_Renderer* m_renderer;
    std::map<Key, TextureSlot> m_slots;
    std::vector<Atlas> m_atlases;
    std::vector<SDL_Vertex> m_vertices;
    std::vector<int> m_indices;
    SDL_Texture* m_batchTexture = nullptr;  // the texture of m_vertices
    Blend m_batchBlend = Blend::normal;
    SDL_BlendMode m_blendModes[5];
    int m_frame = 0;
    std::vector<uint32_t> m_uploadBuffer;

    // Copies of pictures that the CPU has tinted, because the graphics card can't.
    struct TintedCopy {
        std::unique_ptr<BitmapData> pixels;
        int lastUsedFrame;
    };
    struct TintKey {
        uint64_t version;
        PixelRect part;
        ColorTransform tint;
        auto operator<=>(const TintKey&) const;
    };
    std::map<TintKey, TintedCopy> m_tintedCopies;
};

}  // namespace qor
