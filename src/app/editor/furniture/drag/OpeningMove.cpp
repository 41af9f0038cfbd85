/*
 * Drags a door or window over the faces of walls and settles it when the drag ends. The
 * constructor keeps the starting place and a mark in the history. `To` writes each step to the
 * document, handing the opening over when the face changes. `End` looks for the nearest free
 * place, goes there through `To` as well, and then adjusts what depends on the final wall. `now_`
 * has to keep up with the document, since both read the current face from it.
 */
#include "app/editor/furniture/drag/OpeningMove.h"

#include <algorithm>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/StreetView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// The cast checks nothing, so the place must be on a wall.
WallSideController* FaceOf(const ItemPlacement& place) { return static_cast<WallSideController*>(place.plain.Get()); }

std::optional<Point> WayOut(const WallHole& own, const WallSideController& face, bool keepsHeight,
                            std::initializer_list<const Furniture*> except) {
    constexpr float kSlack = .001f;
    const auto overlap = [](const WallHole& a, const WallHole& b) {
        // Holes that merely touch don't overlap; otherwise rounding could rule out the flush
        // places tried below.
        return a.left < b.right - kSlack && b.left < a.right - kSlack && a.foot < b.top - kSlack &&
               b.foot < a.top - kSlack;
    };
    std::vector<WallHole> others;
    std::vector<Point> ways{{}};
    for (const Opening* each : face.Side().Openings()) {
        if (std::ranges::count(except, each)) continue;
        const WallHole hole = others.emplace_back(WallSideController::HoleOf(*each));
        // Flush with either side of that hole: own 1.0 to 1.9 against 1.5 to 2.5 gives -0.4 and
        // 1.5, and the shorter way ends at 0.6 to 1.5.
        ways.insert(ways.end(), {{hole.left - own.right, 0}, {hole.right - own.left, 0}});
        if (!keepsHeight) ways.insert(ways.end(), {{0, hole.foot - own.top}, {0, hole.top - own.foot}});
    }
    // Shortest first, so the first that fits is the answer. All holes must be known by now, as a
    // place beside one may overlap the next.
    std::ranges::stable_sort(ways, {}, [](Point way) { return Point::Distance(way, {}); });
    for (const Point way : ways) {
        const WallHole moved{own.left + way.X, own.right + way.X, own.foot + way.Y, own.top + way.Y};
        const WallStretch wall = face.HoleExtent();
        const bool isInWall = moved.left > wall.left - kSlack && moved.right < wall.right + kSlack &&
                              moved.foot > -kSlack && moved.top < face.Side().Height() + kSlack;
        const bool isFree = std::ranges::none_of(others, [&](const WallHole& each) { return overlap(each, moved); });
        // Staying put needs only to be free; a real shift must also end within the wall.
        if (isFree && (isInWall || way == Point())) return way;
    }
    return std::nullopt;
}

}  // namespace

OpeningMove::OpeningMove(Ref<Opening> opening, WallSideController& face)
    : opening_(std::move(opening)),
      start_{&face, opening_->Position()},
      now_(start_),
      mark_(EditorHelper::OpenProject()->history->Mark()),
      hung_(opening_) {}

std::optional<Point> OpeningMove::WayOutOfOthers(const Opening& opening, const WallSideController& face,
                                                 bool keepsHeight, const Furniture* except) {
    return WayOut(WallSideController::HoleOf(opening), face, keepsHeight, {&opening, except});
}

bool OpeningMove::HasRoom(const Opening& opening, const WallSideController& face) {
    WallHole hole = WallSideController::HoleOf(opening);
    const WallStretch wall = face.HoleExtent();
    // Measured from the middle of the wall, as only places beside other holes are tried besides
    // the start. The way found is therefore no shift for the opening itself.
    const float toMiddle = (wall.left + wall.right - hole.left - hole.right) / 2;
    hole.left += toMiddle, hole.right += toMiddle;
    return WayOut(hole, face, true, {&opening}).has_value();
}

void OpeningMove::To(const ItemPlacement& place) {
    if (!now_.plain) return;
    if (place.plain.Get() != now_.plain.Get()) ChangeFace(*FaceOf(now_), *FaceOf(place), place.point);
    else if (!VectorUtils::Equal(place.point, opening_->Position())) opening_->SetPosition(place.point);
    now_ = place;
    SceneUpdates::DomainUpdate();
}

// All that changes is set before it leaves: the history doesn't follow what no list holds.
void OpeningMove::ChangeFace(WallSideController& from, WallSideController& to, Point point) {
    Opening& opening = *opening_;
    const Opening* mirror = from.OpeningBehind(opening);
    if (!opening.Curtain() && mirror && mirror->Curtain()) opening.SetCurtain(Clone(*mirror->Curtain()));
    if (&to == from.Opposite()) {
        // Its hinges and its locks stay at their end of the hole.
        const bool wasLockedLeft = opening.LockedLeft();
        opening.SetLockedLeft(opening.LockedRight());
        opening.SetLockedRight(wasLockedLeft);
        opening.SetScale(opening.Scale() * Vec3(-1, 1, 1));
    }
    const Ref<MaterialData> street = from.Side().View();
    opening.SetPosition(point);
    opening.SetOpenOutside(to.IsBack());
    from.Side().Openings().Remove(opening_);
    // Counted before the opening is added, or a window would count itself and the view would never
    // come along.
    if (StreetView::IsGeneralView(opening) && to.WindowCount() == 0) to.Side().SetView(Clone(street));
    to.Side().Openings().Add(opening_);
}

bool OpeningMove::End(bool isNew) {
    if (!start_.plain || !now_.plain) return true;
    // From a wall without room for it, it returns to where it came from.
    const FurnitureInfo* kind = CatalogItemOf(*opening_);
    const bool keepsHeight = EditorHelper::IsFloor2D() || (kind && kind->IsFloorFurniture());
    const auto way = WayOutOfOthers(*opening_, *FaceOf(now_), keepsHeight);
    if (!way) NotificationBox::Show("#NoRoomThere", true);
    if (!way && isNew) return false;
    ItemPlacement beside = way ? now_ : start_;
    if (way) beside.point = beside.point + *way;
    To(beside);
    // Also reached when there was no room and `beside` was the start.
    if (now_.plain.Get() == start_.plain.Get() && VectorUtils::Equal(now_.point, start_.point)) {
        EditorHelper::OpenProject()->history->RollBack(mark_);
        To(start_);  // the project may have been saved on the way
    }
    // A niche is no deeper than the wall that it has come to.
    const float wall = FaceOf(now_)->Side().Thickness();
    // Only ever shrinks: depth 0.3 at scale 1 in a wall of 0.2 gets scale 0.67.
    if (const Vec3 scale = opening_->Scale(); kind && kind->IsNiche() && opening_->Depth() * scale.z > wall)
        opening_->SetScale({scale.x, scale.y, wall / opening_->Depth()});
    isNew ? HungBeside::MakeWayForNew(opening_) : hung_.MakeWay();
    if (!isNew) {
        // Compared in the coordinates of the present face, since X on another face may run
        // differently. Height is left out: moving up or down changes no stretch beside the
        // opening.
        const Vec3 from = start_.plain->ProjectTo3D({start_.point.X, 0});
        const bool isSameWall = FaceOf(start_)->ParentWall() == FaceOf(now_)->ParentWall();
        if (isSameWall && std::abs(now_.plain->ProjectTo2D(from).X - now_.point.X) < 1e-4f) return true;
        // By the old X, as the opening itself has already moved.
        FaceOf(start_)->Fragments().Removed(start_.point.X);
    }
    FaceOf(now_)->Fragments().Added(*opening_);
    return true;
}

}  // namespace app
