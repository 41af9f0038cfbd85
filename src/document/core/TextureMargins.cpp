/*
 * Measures the blank border around a product in a picture and cuts it off. Scanner walks in from a
 * side along one row or column until it meets a pixel that isn't background. GetTextureParsingInfo
 * samples three rows and three columns, then follows the edges it found, and can estimate a turn
 * or a perspective from those points; GetFullTextureParsingInfo scans every second row and column
 * instead. CropWhiteMargins makes the picture readable, takes the margins from one of the two and
 * copies what remains.
 */
#include <algorithm>
#include <cmath>

#include "document/core/TextureUtils.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace document {

namespace {

// Finds where a product begins on its white or empty background.
struct Scanner {
    const Texture& texture;
    int w = texture.Width(), h = texture.Height();

    // Places outside count as background, which lets backward scans begin at w or h, one past the
    // last pixel.
    bool IsContent(int x, int y) const {
        if (x < 0 || y < 0 || x >= w || y >= h) return false;
        const uint8_t* pixel = &texture.Pixels()[(size_t(y) * size_t(w) + size_t(x)) * 4];
        const int light = pixel[0] + pixel[1] + pixel[2];
        // Nearly white is background: 240, 240, 240 adds up to 720 and is skipped, 239, 240, 240
        // counts as content. Alpha matters for pure black alone, where 0 means empty.
        return light + pixel[3] > 0 && light <= 719;
    }
    // The first content from one end towards the other; the other end when there is none. A way back tests its end too.
    template <class Test>
    static int Scan(int from, int to, const Test& isContent) {
        const int step = from < to ? 1 : -1;
        for (int at = from;; at += step) {
            if (isContent(at)) return at;
            const int next = at + step;
            if (step > 0 ? next >= to : next < to) return to;
        }
    }
    int Row(int y, int from, int to) const {
        return Scan(from, to, [&](int x) { return IsContent(x, y); });
    }
    int Column(int x, int from, int to) const {
        return Scan(from, to, [&](int y) { return IsContent(x, y); });
    }
};

// Takes the angle of the smallest size, up to 100, among the leans of lines through the edge
// points; 0 if none qualifies.
float GetRotationAngle(const std::array<Vec2, 4>& left, const std::array<Vec2, 4>& right) {
    const auto lean = [](Vec2 v) { return VectorUtils::GetAngle(Vec2(0, 1), v); };
    // The edge at the corner that the object is turned towards. Each side has the points A, B, C and X.
    const auto corner = [](const std::array<Vec2, 4>& side, Vec2 otherwise) {
        // X comes from the first row with content. It is used when B lies at least as far out.
        return side[1].x <= side[3].x ? side[3] - side[1] : otherwise;
    };
    float angles[] = {-lean(left[2] - left[0]),
                      -lean(left[2] - left[1]),
                      -lean(left[1] - left[0]),
                      -lean(corner(left, left[0] - left[3])) - lean(right[2] - right[0]),
                      -lean(right[2] - right[1]),
                      -lean(right[1] - right[0]),
                      -lean(corner(right, right[0] - right[3]))};
    float smallest = 0;
    bool isFound = false;
    // isFound lets the first fitting angle replace the starting 0, which no size could be below:
    // 4, -3 and 90 give -3.
    for (const float angle : angles)
        if (std::abs(angle) <= 100 && (!isFound || std::abs(angle) < std::abs(smallest)))
            smallest = angle, isFound = true;
    return smallest == 0 ? 0 : smallest;  // no -0
}

}  // namespace

TextureParsingInfo TextureUtils::GetTextureParsingInfo(const Texture& texture, bool allowRotate) {
    const Scanner scan{texture};
    const int w = scan.w, h = scan.h, c = w / 2, m = h / 2;
    const int b = engine::Round(float(h) * 0.3f), u = engine::Round(float(w) * 0.3f);
    // Without pixels IsContent would read past the array.
    if (texture.Pixels().empty()) return {};

    const int rows[] = {b, m, h - b}, columns[] = {u, c, w - u};
    std::array<Vec2, 4> left, right;  // the last of each follows below
    Vec2 top[3], bottom[3];
    // Starts at the full size, since the minimum taken below can only lower it.
    Vec4 margins(w, h, w, h);  // left, first row, right, last row
    for (int i = 0; i < 3; i++) {
        left[size_t(i)] = Vec2(scan.Row(rows[i], 0, c), rows[i]);
        // Right and bottom points are written as if the picture were turned by 180 degrees: one
        // coordinate is the distance from the far edge, the other is negated.
        right[size_t(i)] = Vec2(w - scan.Row(rows[i], w, c), -rows[i]);
        top[i] = Vec2(columns[i], scan.Column(columns[i], 0, m));
        bottom[i] = Vec2(-columns[i], h - scan.Column(columns[i], h, m));
        margins = glm::min(margins, Vec4(left[size_t(i)].x, top[i].y, right[size_t(i)].x, bottom[i].y));
    }
    // Once more along the edges that were found.
    const int first = int(margins.y), last = h - int(margins.w), begin = int(margins.x), end = w - int(margins.z);
    // Content between the sampled lines can reach further out than they showed, and a scan along
    // the found edges can catch it.
    left[3] = Vec2(scan.Row(first, 0, c), first);
    right[3] = Vec2(w - scan.Row(first, w, c), -first);
    margins = glm::min(margins, Vec4(left[3].x, scan.Column(begin, 0, m), right[3].x, h - scan.Column(begin, h, m)));
    margins = glm::min(margins, Vec4(scan.Row(last, 0, c), scan.Column(end, 0, m), w - scan.Row(last, w, c),
                                     h - scan.Column(end, h, m)));

    TextureParsingInfo info{{margins.x, margins.y}, {margins.z, margins.w}};
    if (allowRotate) info.RotationAngle = GetRotationAngle(left, right);
    if (info.RotationAngle == 0) {
        // The x of bottom is negated, so its level direction is (-1, 0). Both edges must tilt by
        // between 1 and 15 with opposite signs: a = -6 and a2 = 4 give 6.
        const float a = VectorUtils::GetAngle(Vec2(1, 0), top[2] - top[1]),
                    a2 = VectorUtils::GetAngle(Vec2(-1, 0), bottom[2] - bottom[1]);
        if (a2 > 1 && a2 < 15 && a > -15 && a < -1) {
            info.PerspectiveAngle = std::max(a2, -a);
            Log::Debug(Concat("    Perspective detected: ", int(a2), " - ", int(-a)));
        }
    }
    return info;
}

TextureParsingInfo TextureUtils::GetFullTextureParsingInfo(const Texture& texture) {
    const Scanner scan{texture};
    const int w = scan.w, h = scan.h;
    Vec4 margins(w, h, w, h);
    for (int y = 0; y < h; y += 2)
        margins = glm::min(margins, Vec4(scan.Row(y, 0, w / 2), h, w - scan.Row(y, w, w / 2), h));
    for (int x = 0; x < w; x += 2)
        margins = glm::min(margins, Vec4(w, scan.Column(x, 0, h / 2), w, h - scan.Column(x, h, h / 2)));
    return {{margins.x, margins.y}, {margins.z, margins.w}};
}

Ref<Texture> TextureUtils::CropWhiteMargins(const Ref<Texture>& texture, int maxCropSize, bool getFullInfo) {
    const auto readable = CreateReadableTexture(texture);
    if (!readable) return nullptr;
    const auto info = getFullInfo ? GetFullTextureParsingInfo(*readable) : GetTextureParsingInfo(*readable, false);
    // maxCropSize is the border that stays: with 10, a margin of 30 loses 20 and one of 5 loses
    // nothing.
    const Vec2 kept(maxCropSize), from = glm::max(info.CropTopLeft - kept, Vec2(0)),
                                  to = glm::max(info.CropBottomRight - kept, Vec2(0));
    const int width = int(float(readable->Width()) - from.x - to.x),
              height = int(float(readable->Height()) - from.y - to.y);
    // Scans without a find end at the middle, so a blank picture 100 wide has margins of 50 and
    // 50, and with maxCropSize 0 no width is left.
    if (width < 1 || height < 1) return texture;  // nothing is on it
    auto cropped = ResampleAndCrop(*readable, width, height, int(std::ceil(from.x)), int(std::ceil(from.y)), 1, 0);
    cropped->hasMipmaps = false;
    return cropped;
}

}  // namespace document
