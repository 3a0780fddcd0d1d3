/*
 * Draws one picture of a draw list onto a bitmap, in software, with premultiplied 32-bit pixels.
 * render() chooses between a filled rectangle, a transformed picture and a plain copy at whole
 * pixels. These paths all work row by row and end in drawRow(), which applies the tint and picks a
 * blending function. Normal blending handles four pixels at once in SIMD vectors, the other modes
 * work pixel by pixel.
 */
#include <cstring>

#include "display/draw_list.h"

namespace qor {
namespace {

// SIMD vectors that hold four pixels.
using Bytes = uint8_t __attribute__((vector_size(16)));
using Words = uint16_t __attribute__((vector_size(16)));
using Pair = uint64_t __attribute__((vector_size(16)));

// memcpy allows addresses that aren't multiples of 16, which a direct vector access would not.
Bytes load(const uint32_t* from) {
    Bytes bytes;
    std::memcpy(&bytes, from, sizeof bytes);
    return bytes;
}
void store(uint32_t* to, Bytes bytes) { std::memcpy(to, &bytes, sizeof bytes); }

// Widens the first two pixels to 16 bits per channel by putting a zero byte after each byte, which
// leaves room for products. high() does the same with the last two.
Words low(Bytes b) {
    return reinterpret_cast<Words>(
        __builtin_shufflevector(b, Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}
Words high(Bytes b) {
    return reinterpret_cast<Words>(
        __builtin_shufflevector(b, Bytes{}, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31));
}
// Divides products of two bytes by 255, with rounding.
Words divided(Words product) {
    // The largest product fits: 255 * 255 + 128 = 65153, plus 65153 >> 8 = 254 gives 65407, still
    // below 65536, and 65407 >> 8 is 255.
    product += 128;
    return (product + (product >> 8)) >> 8;
}
// Copies each of the two pixels' alpha, words 3 and 7, to the four channels of its pixel.
Words alphas(Words w) { return __builtin_shufflevector(w, w, 3, 3, 3, 3, 7, 7, 7, 7); }
// Reverses low() and high() by keeping the lower byte of each word, so the words must not exceed
// 255.
Bytes joined(Words lower, Words upper) {
    return __builtin_shufflevector(reinterpret_cast<Bytes>(lower), reinterpret_cast<Bytes>(upper), 0, 2, 4, 6,
                                   8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30);
}

// A colour transform with integer factors, which are faster to apply.
struct Tint {
    explicit Tint(const ColorTransform& t)
        : plain(t == ColorTransform{}), simple(t.onlyDarkens()), transform(t) {
        // Pixels are premultiplied, so the colour factors include the alpha. With red 0.5 and
        // alpha 0.5, red gets 64 and alpha 128.
        const auto whole = [&](float factor) {
            return static_cast<uint16_t>(std::clamp(factor * t.alpha * 255 + 0.5f, 0.0f, 255.0f));
        };
        const uint16_t r = whole(t.red), g = whole(t.green), b = whole(t.blue), a = whole(1);
        // The order of the channels in memory, for two pixels.
        factors = Words{b, g, r, a, b, g, r, a};
    }
    bool plain, simple;
    Words factors;
    // Only a reference, so the transform must live as long as tintRow() may read it through this
    // Tint.
    const ColorTransform& transform;
};

// Applies a colour transform to premultiplied pixels. scaleRow() is faster, but can't increase a channel.
void tintRow(uint32_t* row, int count, const ColorTransform& t) {
    for (int i = 0; i < count; ++i) {
        const uint32_t color = row[i];
        const float a = static_cast<float>(color >> 24);
        // A transparent pixel stays transparent unless the offset gives it some alpha.
        if (a == 0 && t.alphaOffset <= 0) continue;
        const float alpha = std::clamp(a * t.alpha + t.alphaOffset, 0.0f, 255.0f);
        const auto channel = [&](int shift, float factor, float offset) {
            // Undo the premultiplication first, since factor and offset refer to the plain colour.
            // Red 64 at alpha 128 is 127.5 in full; a factor of 2 makes it 255, and multiplied by
            // the alpha again it is 128.
            const float own = a == 0 ? 0 : static_cast<float>(color >> shift & 255) * 255 / a;
            return static_cast<uint32_t>(std::clamp(own * factor + offset, 0.0f, 255.0f) * alpha / 255 + 0.5f)
                   << shift;
        };
        row[i] = static_cast<uint32_t>(alpha + 0.5f) << 24 | channel(16, t.red, t.redOffset) |
                 channel(8, t.green, t.greenOffset) | channel(0, t.blue, t.blueOffset);
    }
}

// Puts four pixels over the target: source + target * (255 - source alpha) / 255. A channel of 64
// with alpha 128 over 200 gives 64 + 100 = 164.
template <bool tinted>
[[gnu::always_inline]] inline void blendFour(uint32_t* to, Bytes from, Words factors) {
    const Pair both = reinterpret_cast<Pair>(from);
    if ((both[0] | both[1]) == 0) return;
    constexpr uint64_t OPAQUE = 0xFF000000FF000000;
    // Tests the four alphas at once. Opaque pixels replace the target, so it needn't be read; with
    // a tint they could become translucent, hence the condition.
    if (!tinted && (both[0] & both[1] & OPAQUE) == OPAQUE) {
        store(to, from);
        return;
    }
    Words lower = low(from), upper = high(from);
    // Must precede the blending below, which uses the tinted alpha.
    if (tinted) {
        lower = divided(lower * factors);
        upper = divided(upper * factors);
    }
    const Bytes under = load(to);
    // The sum stays within 255 as long as no source channel exceeds its alpha, which premultiplied
    // pixels guarantee; joined() would drop a carry.
    store(to, joined(lower + divided(low(under) * (255 - alphas(lower))),
                     upper + divided(high(under) * (255 - alphas(upper)))));
}

template <bool tinted>
void blendRow(uint32_t* to, const uint32_t* from, int count, Words factors) {
    int i = 0;
    for (; i + 4 <= count; i += 4) blendFour<tinted>(to + i, load(from + i), factors);
    if (i == count) return;
    // The last one to three pixels go through arrays of four, so that nothing beyond the row is
    // read or written. The zeros that fill the arrays are skipped or blend to nothing.
    uint32_t source[4] = {}, target[4] = {};
    std::memcpy(source, from + i, (count - i) * sizeof(uint32_t));
    std::memcpy(target, to + i, (count - i) * sizeof(uint32_t));
    blendFour<tinted>(target, load(source), factors);
    std::memcpy(to + i, target, (count - i) * sizeof(uint32_t));
}

void scaleRow(uint32_t* row, int count, Words factors) {
    for (int i = 0; i < count; i += 4) {
        uint32_t four[4] = {};
        // The last group may be shorter: with 6 pixels, the second round copies only 8 bytes.
        const int size = std::min(4, count - i) * static_cast<int>(sizeof(uint32_t));
        std::memcpy(four, row + i, size);
        const Bytes from = load(four);
        store(four, joined(divided(low(from) * factors), divided(high(from) * factors)));
        std::memcpy(row + i, four, size);
    }
}

// Blends one channel. `s` and `d` are the premultiplied values of source and destination, `sa` and `da` their
// alphas.
int mixed(Blend blend, int s, int sa, int d, int da) {
    // The share of each colour where the other picture is transparent. It is 0 if both are opaque.
    const int beside = s * (255 - da) + d * (255 - sa);
    switch (blend) {
        case Blend::multiply:
            // For two opaque pixels, 128 and 128 give (16384 + 127) / 255 = 64.
            return (s * d + beside + 127) / 255;
        case Blend::lighten:
            // Each value is multiplied by the other's alpha, so that the two can be compared on
            // the same scale.
            return (std::max(s * da, d * sa) + beside + 127) / 255;
        case Blend::overlay:
            // The destination decides: its darker half is multiplied, its brighter half is
            // screened. With opaque pixels, s = 100 on d = 200 gives 188.
            return ((2 * d <= da ? 2 * s * d : sa * da - 2 * (da - d) * (sa - s)) + beside + 127) / 255;
        default:
            return s + d;
    }
}

void blendRow(uint32_t* to, const uint32_t* from, int count, Blend blend) {
    if (blend == Blend::add) {
        for (int i = 0; i < count; ++i) {
            // Add two channels at a time and clamp each to 255.
            const uint32_t rb = (to[i] & 0xFF00FF) + (from[i] & 0xFF00FF);
            // Shifted down, so that the carry of the alpha channel still fits into the 32 bits.
            const uint32_t ag = (to[i] >> 8 & 0xFF00FF) + (from[i] >> 8 & 0xFF00FF);
            // Bit 8 of a sum is its carry, which turns into 255 and sets the lower bits. 200 + 100
            // = 300 has the carry set and becomes 255.
            const auto full = [](uint32_t sum) { return (sum | ((sum >> 8 & 0x10001) * 255)) & 0xFF00FF; };
            to[i] = full(ag) << 8 | full(rb);
        }
        return;
    }
    for (int i = 0; i < count; ++i) {
        const int sa = from[i] >> 24, da = to[i] >> 24;
        if (sa == 0) continue;
        // The alphas cover each other in part: 128 over 128 gives 256 - 64 = 192.
        uint32_t color = static_cast<uint32_t>(sa + da - (sa * da + 127) / 255) << 24;
        for (int shift = 0; shift < 24; shift += 8)
            color |= std::min(255, mixed(blend, from[i] >> shift & 255, sa, to[i] >> shift & 255, da))
                     << shift;
        to[i] = color;
    }
}

void drawRow(uint32_t* to, const uint32_t* from, int count, Blend blend, const Tint& tint,
             std::vector<uint32_t>& buffer) {
    // These two cases read the source directly, without a copy in the buffer.
    if (blend == Blend::normal && tint.plain) return blendRow<false>(to, from, count, tint.factors);
    if (blend == Blend::normal && tint.simple) return blendRow<true>(to, from, count, tint.factors);
    if (!tint.plain) {
        // The picture itself must not change, so the tint works on a copy. drawTransformed()
        // passes the buffer as the source, which may be changed in place.
        if (from != buffer.data()) buffer.assign(from, from + count);
        if (tint.simple)
            scaleRow(buffer.data(), count, tint.factors);
        else
            tintRow(buffer.data(), count, tint.transform);
        from = buffer.data();
    }
    if (blend == Blend::normal)
        blendRow<false>(to, from, count, tint.factors);
    else
        blendRow(to, from, count, blend);
}

// Bilinear interpolation between four pixels: `a` and `b` above, `c` and `d` below. `fx` and `fy` are the
// weights of the right and the lower pixels, in 1/256.
uint32_t between(uint32_t a, uint32_t b, uint32_t c, uint32_t d, uint32_t fx, uint32_t fy) {
    // Handles two channels at once, 16 bits apart. The weights add up to 256, so a channel reaches
    // at most 255 * 256 + 128 = 65408 and can't spill into its neighbour. With f = 64, 100 and 200
    // give 125.
    const auto line = [](uint32_t one, uint32_t other, uint32_t f) {
        const uint32_t rb =
            ((one & 0xFF00FF) * (256 - f) + (other & 0xFF00FF) * f + 0x800080) >> 8 & 0xFF00FF;
        const uint32_t ag =
            ((one >> 8 & 0xFF00FF) * (256 - f) + (other >> 8 & 0xFF00FF) * f + 0x800080) & 0xFF00FF00;
        return rb | ag;
    };
    return line(line(a, b, fx), line(c, d, fx), fy);
}

// Draws row by row: each row of the target shows the pixels along a straight line through the picture.
void drawTransformed(const DrawItem& item, BitmapData& target, const Tint& tint,
                     std::vector<uint32_t>& buffer) {
    const int width = item.part.width(), height = item.part.height();
    // Maps target pixels back to the picture, so that each target pixel gets exactly one value,
    // without gaps.
    const Matrix back = item.matrix.inverse();
    const PixelRect seen = enclosingPixels(item.matrix(item.part.size())) & item.clip & target.area();
    // inverse() returns zeros for a matrix that squeezes the picture to a line or point.
    if (seen.empty() || back == Matrix{0, 0, 0, 0, 0, 0}) return;

    const BitmapData& picture = *item.picture;
    // Don't smooth the edges of pictures that aren't rotated, so that adjacent tiles have no seam.
    const bool hasSharpEdges = item.matrix.isAxisAligned();
    // Coordinates are relative to the part. Outside it, upright pictures repeat their edge pixels,
    // while rotated ones are transparent, which softens their edges.
    const auto at = [&](int x, int y) -> uint32_t {
        if (hasSharpEdges) {
            x = std::clamp(x, 0, width - 1);
            y = std::clamp(y, 0, height - 1);
        } else if (x < 0 || y < 0 || x >= width || y >= height) {
            return 0;
        }
        return picture.row(item.part.top + y)[item.part.left + x];
    };
    // The soft edge of a rotated picture reaches half a pixel beyond it.
    const double margin = item.smooth && !hasSharpEdges ? 0.5 : 0;
    buffer.resize(seen.width());
    for (int y = seen.top; y < seen.bottom; ++y) {
        // Find the part of the row whose pixel centres lie within the picture.
        const Point start = back(Point{seen.left + 0.5, y + 0.5});
        double first = 0, last = seen.width();
        // Narrows the range to the steps at which one picture coordinate lies between 0 and
        // `size`, widened by the margin. From -3 in steps of 0.5 with size 10 and no margin, the
        // limits are 6 and 26, so pixels 6 to 25 remain.
        const auto limit = [&](double from, double step, double size) {
            if (step == 0) {
                // The coordinate is the same along the whole row, so the row is either kept or
                // dropped.
                if (from < -margin || from >= size + margin) last = 0;
                return;
            }
            // A negative step, as in a mirrored picture, swaps the two ends, hence the min and max
            // below.
            const double one = (-margin - from) / step, other = (size + margin - from) / step;
            first = std::max(first, std::min(one, other));
            last = std::min(last, std::max(one, other));
        };
        limit(start.x, back.a, width);
        limit(start.y, back.b, height);
        const int from = static_cast<int>(std::ceil(first)), to = static_cast<int>(std::ceil(last));
        if (to <= from) continue;

        // Fixed-point numbers with 32 fractional bits are faster than rounding a double for each pixel.
        constexpr double ONE = 1LL << 32;
        // Pixel centres lie at .5. Subtracting it makes the whole part the left pixel and the
        // fraction the weight of the right one: 3.75 becomes 3.25, which is pixel 3 with 64/256 of
        // pixel 4.
        const double half = item.smooth ? 0.5 : 0;
        const auto dx = static_cast<int64_t>(back.a * ONE), dy = static_cast<int64_t>(back.b * ONE);
        auto px = static_cast<int64_t>((start.x + back.a * from - half) * ONE);
        auto py = static_cast<int64_t>((start.y + back.b * from - half) * ONE);
        for (int i = 0; i < to - from; ++i, px += dx, py += dy) {
            // The shift rounds down for negative numbers too: -0.25 gives pixel -1 and the weight
            // 192.
            const int sx = static_cast<int>(px >> 32), sy = static_cast<int>(py >> 32);
            const uint32_t fx = px >> 24 & 255, fy = py >> 24 & 255;
            if (!item.smooth) {
                // Rounding in the fixed-point steps can end just outside the picture, so clamp
                // here.
                buffer[i] = at(std::clamp(sx, 0, width - 1), std::clamp(sy, 0, height - 1));
            } else if (sx >= 0 && sy >= 0 && sx + 1 < width && sy + 1 < height) {
                // With the four neighbours inside the part, they can be read without the checks in
                // at(). This relies on the bitmap's rows following each other without padding.
                const uint32_t* one = picture.row(item.part.top + sy) + item.part.left + sx;
                const uint32_t* below = one + picture.width();
                buffer[i] = between(one[0], one[1], below[0], below[1], fx, fy);
            } else {
                buffer[i] = between(at(sx, sy), at(sx + 1, sy), at(sx, sy + 1), at(sx + 1, sy + 1), fx, fy);
            }
        }
        drawRow(target.row(y) + seen.left + from, buffer.data(), to - from, item.blend, tint, buffer);
    }
}

// Fills a rectangle with a picture of a single pixel.
void drawPlain(const DrawItem& item, BitmapData& target, const Tint& tint, std::vector<uint32_t>& buffer) {
    // Each edge is rounded on its own, so rectangles that share an edge neither overlap nor leave
    // a gap.
    const PixelRect seen = roundedToPixels(item.matrix(Rectangle{0, 0, 1, 1})) & item.clip & target.area();
    if (seen.empty()) return;
    uint32_t color = item.picture->row(item.part.top)[item.part.left];
    // Tints the colour once instead of in each pixel; a count of 0 leaves it as it is.
    tintRow(&color, tint.plain ? 0 : 1, tint.transform);
    // The rows are alike, so one filled buffer serves for them all. The tint passed below is
    // plain, so drawRow() doesn't change it.
    buffer.assign(seen.width(), color);
    const Tint none{ColorTransform{}};
    for (int y = seen.top; y < seen.bottom; ++y)
        drawRow(target.row(y) + seen.left, buffer.data(), seen.width(), item.blend, none, buffer);
}

}  // namespace

void render(const DrawItem& item, BitmapData& target) {
    // Kept between calls to save allocations. It is shared, so render() must not run on two
    // threads at once.
    static std::vector<uint32_t> buffer;
    const Tint tint(item.tint);
    const Matrix& m = item.matrix;
    if (item.part.width() == 1 && item.part.height() == 1 && m.isAxisAligned())
        return drawPlain(item, target, tint, buffer);
    // A fractional position needs resampling as well, so only whole pixels take the direct path
    // below.
    if (!m.isTranslation() || m.tx != std::floor(m.tx) || m.ty != std::floor(m.ty))
        return drawTransformed(item, target, tint, buffer);

    const PixelRect place =
        enclosingPixels({m.tx, m.ty, double(item.part.width()), double(item.part.height())});
    // What is cut off at the left or top is skipped in the picture too: placed at x = -5 on a
    // target that starts at 0, it is read from its column 5.
    const PixelRect seen = place & item.clip & target.area();
    for (int y = seen.top; y < seen.bottom; ++y)
        drawRow(target.row(y) + seen.left,
                item.picture->row(item.part.top + y - place.top) + item.part.left + seen.left - place.left,
                seen.width(), item.blend, tint, buffer);
}

}  // namespace qor
