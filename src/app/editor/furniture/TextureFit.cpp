/*
 * Works out how often a finish repeats over one side of a resizable solid or picture, and the
 * offset that goes with it, from the item's scale and the slot's name.
 */
#include "app/editor/furniture/TextureFit.h"

#include <cmath>

namespace app {

std::optional<TextureFit> TextureFit::Of(const FurnitureInfo& item, std::string_view slot, const MaterialData& finish, Vec3 scale) {
    if (!item.IsNotStretchedTexture() || (!item.IsPrimitive() && !item.IsAbstractPicture())) return {};
    const Vec3 s = glm::abs(scale);
    const bool isCube = item.IsCube(), isSlope = item.IsSloppedCeiling(), isUpright = item.IsWallFurniture() || item.IsOpening();
    const auto is = [&](auto... names) { return ((slot == names) || ...); };

    Vec2 side = isUpright ? Vec2(s.x, s.y) : Vec2(s.x, s.z);
    if (isCube && is("left", "right")) side = {s.y, s.z};
    else if (isCube && is("front", "back")) side = {s.x, s.y};
    else if (isCube && is("top", "bottom")) side = {s.x, s.z};
    else if (isSlope && is("left", "right")) side = {s.z, s.y};
    else if (isSlope && is("back")) side = {s.y, s.x};
    else if (isSlope && is("top")) side = {s.z, s.x};
    else if (isSlope && is("slope")) side = {(s.z + s.y) / 2, s.x};

    const bool hasSize = std::abs(finish.width * finish.height) >= .01f;
    // A side of 2 and a finish 50 wide give 2 * 100 / 50 = 4 repeats. From a tiling of 1 that is 3
    // more, and an offset of -1.5 holds the texture at coordinate .5: 4 * .5 - 1.5 = .5.
    const Vec2 fitted = side * (hasSize ? Vec2(100) / Vec2(finish.width, finish.height) : Vec2(1)), more = fitted - finish.Tiling();
    Vec2 move(0);
    if (isCube) move = {0, -1.5f * more.y};
    else if (item.IsPrimitive() && !isSlope) move = item.IsWallFurniture() ? Vec2(.25f, .5f) * more : -.5f * more;
    return TextureFit{fitted, finish.Offset() + move};
}

}  // namespace app
