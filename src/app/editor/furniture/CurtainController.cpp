/*
 * Fits a curtain to its window and wall. The stored size leaves out the window's own horizontal
 * scale: DomainScale multiplies it in, and the setters divide it out again. Limits of wall and
 * floor affect only the scale that is shown, so the curtain regains its size when there is room.
 */
#include "app/editor/furniture/CurtainController.h"

#include <algorithm>

#include "app/editor/walls/WallSideController.h"
#include "document/model/Opening.h"

namespace app {

Vec3 CurtainController::DomainScale() const {
    Vec3 scale = WallFurnitureController::DomainScale();
    const auto* window = Whole();
    if (!window) return scale;
    const auto& opening = window->Domain<Opening>();
    scale.x *= std::abs(opening.Scale().x);
    if (const auto* face = dynamic_cast<const WallSideController*>(ParentPlain())) {
        // The curtain is centred on the window, so the nearer end of the wall limits both halves.
        const float half = InitialBounds().Size().x * std::abs(scale.x) / 2, middle = opening.Position().X;
        const auto reachOn = [&](WallStretch wall) { return std::min(middle - wall.left, wall.right - middle); };
        float reach = reachOn(face->Extent());
        // Walls in line with this one may lend space before anything is shrunk. With a half width
        // of 1 m and a reach of .9, the scale is then multiplied by .9; the least reach of 1 mm
        // keeps it above zero.
        if (half > reach) reach = reachOn(face->ExtentInLine());
        if (half > reach) scale.x *= std::max(reach, .001f) / half;
    }
    const float length = InitialBounds().Size().y * scale.y,
                top = opening.Position().Y + opening.Height() * opening.Scale().y;
    // A curtain of 2.6 m under a window top at 2.2 m is shortened to 2.199, just clear of the
    // wall's lower edge.
    if (length > top) scale.y *= std::max(top - .001f, .001f) / length;
    return scale;
}

float CurtainController::WindowScale() const {
    // Never zero, since the setters divide by it; the sign of a mirrored window is dropped.
    return Whole() ? std::max(std::abs(Whole()->Domain<Opening>().Scale().x), 1e-4f) : 1;
}

void CurtainController::SetDimensions(Vec3 size) {
    // At a window scale of 2, a requested width of 3 m is stored as 1.5.
    WallFurnitureController::SetDimensions({size.x / WindowScale(), size.y, size.z});
}

void CurtainController::SetTemporarySize(std::optional<Vec3> size) {
    if (size) size->x /= WindowScale();
    WallFurnitureController::SetTemporarySize(size);
}

float CurtainController::GetOriginalLength(Dimension which) const {
    return WallFurnitureController::GetOriginalLength(which) * (which == Length ? WindowScale() : 1);
}

void CurtainController::DomainUpdate() {
    WallFurnitureController::DomainUpdate();
    const auto* window = Whole();
    if (!window || !ParentPlain()) return;
    const auto& opening = window->Domain<Opening>();
    const Vec3 top =
        ParentPlain()->ProjectTo3D({opening.Position().X, opening.Position().Y + opening.Height() * opening.Scale().y});
    // Set after the base's update, so that the window decides the final pose: the middle of its
    // top edge, moved against the wall's normal by the item's offset.
    Owner().SetPosition(top - ParentPlain()->Normal() * Item().PlaneOffset());
    Owner().SetRotation(window->Owner().Rotation());
}

}  // namespace app
