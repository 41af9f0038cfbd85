/*
 * Works out the upright rectangles along which a dragged wall item may slide. The entry point
 * gathers the visible faces that the item may use, joins flush neighbours into runs unless the
 * item is a door or window, leaves out runs that are too short, and turns the rest into surfaces.
 * A run is ordered from right to left, so its front gives the right end of a surface and its back
 * the left one. Nothing is kept between calls.
 */
#include "app/editor/walls/WallDragSurfaces.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

namespace {

using Faces = std::vector<WallSideController*>;

bool Has(const Faces& faces, const WallSideController* face) {
    return std::find(faces.begin(), faces.end(), face) != faces.end();
}

// Doors and windows may use outer faces too; for other items these are left out while the
// controller stands for a whole level. A side that has no controller at present is skipped.
Faces UsableFaces(const Furniture& item, const AbstractRoomController& room) {
    const auto* variation = item.Info();
    const bool isOpening = dynamic_cast<const Opening*>(&item) != nullptr;
    Faces faces;
    for (const auto& side : room.WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (face && (isOpening || !room.IsLevel() || !face->IsExternalWallSide())) faces.push_back(face);
    }
    // In the plan a door can be turned to open into the room behind.
    if (!room.IsLevel() && EditorHelper::Is2D() && variation && variation->item->IsDoorWithDirection())
        for (size_t i = 0, count = faces.size(); i < count; i++)
            if (auto* behind = faces[i]->Opposite(); behind && !Has(faces, behind)) faces.push_back(behind);
    // This comes last so that the opposite faces added above are checked as well.
    std::erase_if(faces, [](const WallSideController* face) { return !face->Visible(); });
    return faces;
}

// Those in one plane that continue each other, from right to left. A wall that stands between two parts them.
std::vector<Faces> Runs(const Faces& faces) {
    struct Seen {
        WallSideController* face;
        Vec3 right, left;  // ends of what can be seen of it
        float x() const { return right.x; }
    };
    std::vector<Seen> seen;
    for (WallSideController* face : faces) {
        const WallStretch extent = face->Extent();
        seen.push_back({face, face->ProjectTo3D({extent.right, 0}), face->ProjectTo3D({extent.left, 0})});
    }
    // Sorting by the x of the right ends lets lower_bound narrow the search: for a left end at x =
    // 2 only right ends from 1.999 to 2.001 are looked at. Faces of other planes can share that x,
    // so distance and normal decide.
    std::ranges::sort(seen, {}, &Seen::x);
    constexpr float kSame = .001f;
    // The emplace below fails for a face that already has a predecessor, so two faces can't both
    // continue into the same one.
    std::unordered_map<const WallSideController*, WallSideController*> next, previous;
    for (const Seen& each : seen)
        for (auto other = std::ranges::lower_bound(seen, each.left.x - kSame, {}, &Seen::x);
             other != seen.end() && other->x() < each.left.x + kSame; ++other)
            if (other->face != each.face && glm::distance(each.left, other->right) < kSame &&
                AlmostEqual(each.face->Normal(), other->face->Normal()) &&
                previous.emplace(other->face, each.face).second) {
                next[each.face] = other->face;
                break;
            }
    std::vector<Faces> runs;
    std::unordered_set<const WallSideController*> known;
    for (WallSideController* face : faces) {
        if (known.contains(face)) continue;
        // Goes back to the rightmost face of the chain. The comparison with the face itself ends
        // the walk if the links close into a ring.
        WallSideController* first = face;
        for (auto* each = previous[face]; each && each != face; each = previous[each]) first = each;
        runs.emplace_back();
        for (auto* each = first; each && known.insert(each).second; each = next[each]) runs.back().push_back(each);
    }
    return runs;
}

std::vector<Vec3> Rectangle(Vec3 right, Vec3 left, float height) {
    return {right, right + kUp * height, left + kUp * height, left};
}

WallDragSurfaces::Surface SurfaceOf(const Faces& run, WallSideController* face, Vec3 size, bool isOpening) {
    const auto extentOf = [&](const WallSideController& each) { return isOpening ? each.HoleExtent() : each.Extent(); };
    const Vec3 right = run.front()->ProjectTo3D({extentOf(*run.front()).right, 0});
    const Vec3 left = run.back()->ProjectTo3D({extentOf(*run.back()).left, 0});
    float height = 0;
    for (const auto* each : run) height = std::max(height, each->Side().Height());
    // An item that is too high can still be moved a little. Who holds one by what reaches beyond its wall still points
    // at that.
    if (size.y > height + .001f) height = size.y + .1f;
    // Widens the surface at both ends so that an item nearly as wide as the run, or wider, can
    // still be moved. For an item of 1.2 m on a run of 1.25 m, each end goes out by 1.2 + .1 -
    // 1.25 = .05 m. The bounds returned beside it keep the true ends.
    const Vec3 beyond = Normalized(right - left) * std::max(0.f, size.x + .1f - glm::distance(right, left));
    // Stays empty for a single face, which is the whole surface anyway. Inner borders lie at the
    // walls' own ends, so that the parts leave no gap where the visible extents meet.
    std::vector<PlaneShape> parts;
    for (size_t i = 0; run.size() > 1 && i < run.size(); i++)
        parts.emplace_back(Rectangle(i == 0 ? right + beyond : run[i]->Start3(),
                                     i + 1 == run.size() ? left - beyond : run[i]->End3(), height),
                           run[i]->Normal(), run[i]);
    return {{Rectangle(right + beyond, left - beyond, height), face->Normal(), face, std::move(parts)},
            Rectangle(right, left, height)};
}

}  // namespace

WallDragSurfaces WallDragSurfaces::For(WallSideController& face, const Furniture& item,
                                       const AbstractRoomController& room) {
    const Faces usable = UsableFaces(item, room);
    std::vector<Faces> runs;
    // Each face is a run of its own for a door or window, because its hole belongs to one wall.
    const bool isOpening = dynamic_cast<const Opening*>(&item);
    if (isOpening)
        for (auto* each : usable) runs.push_back({each});
    else runs = Runs(usable);

    // A mirrored item has a negative scale, and the comparisons below need positive sizes.
    const Vec3 size = glm::abs(Vec3(item.Width(), item.Height(), item.Depth()) * item.Scale());
    const auto own = std::find_if(runs.begin(), runs.end(), [&](const Faces& run) { return Has(run, &face); });
    WallDragSurfaces result;
    // The face that it hangs on comes first and isn't tested for size. If it is not among the
    // usable ones, for instance because it is hidden, it makes a run by itself.
    result.surfaces.push_back(SurfaceOf(own == runs.end() ? Faces{&face} : *own, &face, size, isOpening));
    for (auto run = runs.begin(); run != runs.end(); ++run) {
        if (run == own) continue;
        if (isOpening) {
            // Its hole must fit: a half wall may be lower than a door.
            const WallStretch free = run->front()->HoleExtent();
            if (size.y > run->front()->Side().Height() + 1e-3f || size.x > free.right - free.left + 1e-3f) continue;
        }
        const Vec3 right = run->front()->ProjectTo3D({run->front()->Extent().right, 0});
        const Vec3 left = run->back()->ProjectTo3D({run->back()->Extent().left, 0});
        // Up to a tenth more than the run is accepted: on 2 m an item may be just under 2.2 m
        // wide, and SurfaceOf then widens the surface for it.
        if (size.x < 1.1f * glm::distance(right, left))
            result.surfaces.push_back(SurfaceOf(*run, run->front(), size, isOpening));
    }
    const auto* variation = item.Info();
    result.staysOnFloor = variation && variation->item->IsFloorFurniture() && !variation->item->IsFullDragOnPlanes() &&
                          !variation->item->IsCeilingFurniture();
    return result;
}

}  // namespace app
