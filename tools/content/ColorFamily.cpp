/*
 * Sorts a finish into one of eight colour families by its brightest channel, the spread between
 * its channels and its folder, and finds the slot with the most surface, whose finish stands for a
 * whole item.
 */
#include "content/ColorFamily.h"

#include <algorithm>

#include "engine/base/Text.h"

namespace content {

namespace {

// Its tint, else the colour that its painter starts from.
Vec3 MainColorOf(const FinishRecipe& finish) {
    if (const std::string tint = finish.Option("color"); !tint.empty()) return ColorOf(tint);
    for (const char* name : {"color", "ground", "light"})
        if (const auto found = finish.palette.find(name); found != finish.palette.end()) return ColorOf(found->second);
    return Vec3(1);
}

}  // namespace

std::string LargestSlot(const std::map<std::string, Shape>& slots) {
    std::string largest;
    // Even an empty shape beats -1, so the result is empty only when there are no slots.
    float most = -1;
    for (const auto& [slot, shape] : slots) {
        float area = 0;
        for (size_t i = 0; i < shape.triangles.size(); i += 3) {
            const auto corner = [&](size_t k) { return shape.points[shape.triangles[i + k]]; };
            // Twice the triangle's area, which is enough to compare.
            area += glm::length(glm::cross(corner(1) - corner(0), corner(2) - corner(0)));
        }
        if (area > most) most = area, largest = slot;
    }
    return largest;
}

std::string ColorFamilyOf(const std::string& name, const FinishBook& finishes) {
    const FinishRecipe* finish = finishes.Find(name);
    const Vec3 color = finish ? MainColorOf(*finish) : ColorOf(name);
    const float most = std::max({color.r, color.g, color.b}), spread = most - std::min({color.r, color.g, color.b});
    // Comes before the folder is asked, so a nearly black wood is "Black".
    if (most < .33f && spread < .06f) return "Black";
    if (finish && (Contains(finish->folder, "wood") || Contains(finish->folder, "wicker"))) return "Wood";
    if (spread < .06f) return most > .88f ? "White" : "Grey";
    if (color.b == most) return "Blue";
    if (color.g == most) return "Green";
    // Between red and yellow.
    return color.g - color.b < spread * .45f ? "Red" : "Beige";
}

}  // namespace content
