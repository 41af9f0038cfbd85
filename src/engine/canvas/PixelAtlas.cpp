/*
 * Draws glyphs and simple shapes once, packs them into shared textures and remembers where they
 * are. Glyph(), Of() and White() look into one common store and, if the picture is missing, make
 * its coverage and give it to Add(), which finds room on the last page. Pages are white and hold
 * the coverage as alpha, so vertex colours can tint them. Regions are returned by reference into
 * the store, so MakeRoom(), which empties it, has to wait until none is in use.
 */
#include "engine/canvas/PixelAtlas.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "engine/canvas/Fonts.h"

namespace engine {

namespace {

constexpr int kPageSize = 1024;
// Not a limit for Add(), which opens pages as needed; MakeRoom() clears the store when there are
// more.
constexpr size_t kMostPages = 6;

// Filled in rows: `x` and `y` are where the next picture goes, and `rowHeight` is the tallest in
// the row so far, with its clear border.
struct Page {
    Ref<Texture> texture;
    int x = 0, y = 0, rowHeight = 0;
};

// Both maps leave their entries in place when they grow, so references handed out stay valid while
// others are added.
struct Store {
    std::vector<Page> pages;
    std::unordered_map<uint64_t, PixelAtlas::Region> glyphs;
    std::map<std::tuple<int, int, int, int>, PixelAtlas::Region> shapes;
    PixelAtlas::Region white;
};

Store& All() {
    static auto* store = new Store();
    return *store;
}

// `coverage` holds the top row first.
PixelAtlas::Region Add(int width, int height, const std::vector<uint8_t>& coverage) {
    PixelAtlas::Region region;
    width = std::min(width, kPageSize - 2), height = std::min(height, kPageSize - 2);
    // A region without a texture tells the painter that there is nothing to draw.
    if (width <= 0 || height <= 0) return region;
    auto& pages = All().pages;
    // One clear pixel around each, so that neighbours don't shine through.
    const auto fits = [&](Page& page) {
        // At x = 1000 a width of 30 needs 1032 pixels, so a new row begins above the tallest
        // picture of this one. If the height doesn't fit either, a new page is opened; earlier
        // pages aren't tried again.
        if (page.x + width + 2 > kPageSize) page.x = 0, page.y += page.rowHeight, page.rowHeight = 0;
        return page.y + height + 2 <= kPageSize;
    };
    if (pages.empty() || !fits(pages.back())) {
        // Clear, but white: where the filter mixes an edge with its surroundings, a black ground
        // would darken it.
        std::vector<uint8_t> clear(size_t(kPageSize) * kPageSize * 4, 255);
        for (size_t i = 3; i < clear.size(); i += 4) clear[i] = 0;
        auto texture = Make<Texture>(kPageSize, kPageSize, std::move(clear));
        texture->name = "Interface atlas";
        texture->hasMipmaps = false, texture->wrap = Texture::Wrap::Clamp, texture->filter = Texture::Filter::Linear,
        pages.push_back({texture});
    }
    Page& page = pages.back();
    region.texture = page.texture;
    region.x = page.x + 1, region.y = page.y + 1, region.width = width, region.height = height;
    auto& pixels = page.texture->MutablePixels();
    // Texture rows count upwards, so the first row of coverage goes to the top of the region. Only
    // alpha is written.
    for (int row = 0; row < height; row++)
        for (int column = 0; column < width; column++)
            pixels[(size_t(region.y + height - 1 - row) * kPageSize + size_t(region.x + column)) * 4 + 3] =
                coverage[size_t(row) * width + column];
    page.texture->Changed();
    page.x += width + 2;
    page.rowHeight = std::max(page.rowHeight, height + 2);
    return region;
}

// Distance to the edge of a rounded square, negative inside.
float DistanceToEdge(Vec2 point, float size, float radius, const std::array<bool, 4>& corners) {
    const Vec2 middle(size / 2);
    // 0 is bottom left, 1 bottom right, 2 top left and 3 top right.
    const int corner = (point.x > middle.x) + 2 * (point.y > middle.y);
    const float r = corners[corner] ? radius : 0;
    // The place relative to the centre of the corner's arc. With size 17 and radius 8, the point
    // (.5, .5) gives (7.5, 7.5), a length of 10.6 and so a distance of 2.6 outside.
    const Vec2 beyond = glm::abs(point - middle) - middle + r;
    return glm::length(glm::max(beyond, Vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.f) - r;
}

// A Gaussian blur in two passes, first along the rows and then along the columns, which costs far
// less than one pass over squares. `sigma` must be above 0, as it divides.
std::vector<float> Blurred(const std::vector<float>& picture, int size, float sigma) {
    const int reach = int(std::ceil(3 * sigma));
    std::vector<float> weights(size_t(2 * reach + 1));
    float sum = 0;
    for (int i = -reach; i <= reach; i++) sum += weights[i + reach] = std::exp(-float(i * i) / (2 * sigma * sigma));
    std::vector<float> from = picture, to(picture.size());
    for (const auto& [across, along] : {std::pair(size, 1), std::pair(1, size)}) {
        for (int line = 0; line < size; line++)
            for (int at = 0; at < size; at++) {
                float value = 0;
                // Beyond the border counts as empty, while the sum stays whole, so the picture
                // fades out there.
                for (int i = std::max(-reach, -at); i <= std::min(reach, size - 1 - at); i++)
                    value += weights[i + reach] * from[size_t(line * across + (at + i) * along)];
                to[size_t(line * across + at * along)] = value / sum;
            }
        std::swap(from, to);
    }
    return from;
}

}  // namespace

int PixelAtlas::Shape::Margin() const { return int(std::ceil(3 * blur)); }

// A corner needs the blur's margin twice, outside of the edge and inside. The texel after it is
// then out of the corner's reach and can be stretched.
int PixelAtlas::Shape::Cell() const { return std::max(1, int(std::ceil(std::max(radius, outline)))) + 2 * Margin(); }

const PixelAtlas::Region& PixelAtlas::Glyph(uint16_t font, uint32_t glyph, float pixels, int quarter) {
    // From the top: 16 bits of font, 24 of glyph, 22 of size in 1/64 pixel and 2 for the quarter.
    // A size of 16.5 is kept as 1056.
    const uint64_t key = uint64_t(font) << 48 | uint64_t(glyph & 0xffffff) << 24 |
                         uint64_t(std::lround(pixels * 64) & 0x3fffff) << 2 | uint64_t(quarter & 3);
    const auto [entry, isNew] = All().glyphs.try_emplace(key);
    // The entry exists before it is filled, and blanks keep their empty region, so they aren't
    // drawn again.
    if (isNew) {
        const auto drawn = Fonts::Draw(font, glyph, pixels, float(quarter) / 4);
        Region region = Add(drawn.width, drawn.height, drawn.coverage);
        // The lower edge from the baseline: a top of 12 and a height of 15 give -3.
        region.left = drawn.left, region.bottom = drawn.top - drawn.height;
        entry->second = region;
    }
    return entry->second;
}

const PixelAtlas::Region& PixelAtlas::Of(const Shape& shape) {
    int corners = 0;
    for (int i = 0; i < 4; i++) corners |= int(shape.corners[i]) << i;
    const auto [entry, isNew] =
        All().shapes.try_emplace({int(std::lround(shape.radius * 8)), int(std::lround(shape.outline * 8)),
                                  int(std::lround(shape.blur * 8)), corners});
    if (!isNew) return entry->second;
    // Two cells and the texel between them: 17 for a radius of 8. `square` is the shape without
    // the margin around it.
    const int margin = shape.Margin(), size = 2 * shape.Cell() + 1, square = size - 2 * margin;
    std::vector<float> picture(size_t(size) * size);
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++) {
            const float distance = DistanceToEdge(Vec2(float(x - margin) + .5f, float(y - margin) + .5f), float(square),
                                                  shape.radius, shape.corners);
            // A pixel whose centre lies on the edge is half covered, which smooths the curve.
            float covered = std::clamp(.5f - distance, 0.f, 1.f);
            // Takes away the same shape drawn in by the thickness, which leaves a ring.
            if (shape.outline > 0) covered -= std::clamp(.5f - distance - shape.outline, 0.f, 1.f);
            picture[size_t(size - 1 - y) * size + x] = covered;
        }
    if (shape.blur > 0) picture = Blurred(picture, size, shape.blur);
    std::vector<uint8_t> coverage;
    for (const float value : picture) coverage.push_back(uint8_t(std::lround(value * 255)));
    return entry->second = Add(size, size, coverage);
}

// Three texels wide, so that around the middle one, which Fill() reads, there is white too.
const PixelAtlas::Region& PixelAtlas::White() {
    Region& white = All().white;
    if (!white.texture) white = Add(3, 3, std::vector<uint8_t>(9, 255));
    return white;
}

// Empties everything at once when there are too many pages; what is still needed is drawn again on
// demand. Regions held from before are gone, which is what the result tells the caller.
bool PixelAtlas::MakeRoom() {
    if (All().pages.size() <= kMostPages) return false;
    All() = Store();
    return true;
}

}  // namespace engine
