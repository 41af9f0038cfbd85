/*
 * Splits, removes and joins walls of the plan and hangs furniture on them. RemoveCorner and Remove
 * both give RemoveAndClose a callback that performs the removal through RemoveWalls.
 * RemoveAndClose notes which walls will be left at the corners, tries the callback with and
 * without keeping the look of the ends, and then joins the remaining pieces in one line or marks a
 * seam between them. Join serves JoinPieces as well, which goes through the joints that
 * WithinWalls finds.
 */
#include "app/editor/plan2d/WallCorners.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/FaceFinish.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/core/ErrorHelper.h"
#include "document/core/PolyLabel.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

using Walls = std::vector<Ref<Wall>>;

// Null for a wall without a controller. The public methods check the wall they start from, but
// OuterFaceEnd, RemoveWalls and Join use the result unchecked.
WallController* ControllerOf(const Ref<Wall>& wall) { return AbstractController::For<WallController>(wall.Get()); }

// The far ends of the corner's walls, where others meet them.
std::vector<WallTip> GoingOn(const WallTip& corner) {
    // Siblings leaves out the tip itself, so it is put in front. Of three walls at a corner, one
    // with a free far end, two tips come back.
    std::vector<WallTip> tips = corner.Siblings(), farEnds;
    tips.insert(tips.begin(), corner);
    for (const WallTip& tip : tips)
        if (!tip.Other().Siblings().empty()) farEnds.push_back(tip.Other());
    return farEnds;
}

// Where the face ends that looks away from that point.
Vec2 OuterFaceEnd(const WallTip& tip, Vec2 inside) {
    const Wall& wall = *tip.wall;
    const WallFootprint shape = ControllerOf(tip.wall)->Map().FootprintOf(wall);
    // A positive product means that the point lies on the front's side, so the back is the outer
    // face.
    const auto& face = glm::dot(inside - wall.Start(), wall.Normal()) > 0 ? shape.back : shape.front;
    // The face is measured from the wall's middle. On a wall 4 long whose face runs from -2.1 to
    // 2.1 this gives -.1 at the start and .1 at the end, in both cases .1 outwards.
    const float along = tip.end == ClickZone::Start ? face.from + wall.Length() / 2 : face.to - wall.Length() / 2;
    return tip.Point() + wall.Vector() * along;
}

// Walls that are left alone at an end keep their look there, unless they would then run into another one.
bool TryRemoval(const std::function<bool(bool keepsLook)>& remove) {
    // The callback may run twice, so it has to create its PlanEdit and any new wall afresh on each
    // call.
    return PlanEdit::Try([&] { return remove(true); }) || PlanEdit::Try([&] { return remove(false); });
}

// All at once, so that no room is lost between two of them. `heir` is already there.
bool RemoveWalls(PlanEdit& edit, Walls gone, const Ref<Wall>& heir, bool keepsLook) {
    // Filled completely before the loop below moves a wall, while the walls that go still shape
    // the corners.
    std::vector<std::pair<WallTip, Vec2>> leftAlone;
    // Without `keepsLook` the list is empty, so no remaining end is moved.
    for (const auto& wall : keepsLook ? gone : Walls())
        for (const WallTip& tip : {WallTip{wall, ClickZone::Start}, WallTip{wall, ClickZone::End}}) {
            auto staying = tip.Siblings();
            std::erase_if(staying,
                          [&](const WallTip& each) { return std::ranges::find(gone, each.wall) != gone.end(); });
            // Two or more walls that stay still form a corner with each other and need no new end.
            // The far end of the wall that goes tells which face is the outer one.
            if (staying.size() == 1) leftAlone.emplace_back(staying[0], OuterFaceEnd(staying[0], tip.Other().Point()));
        }
    // `gone` must not be empty: its first wall leads to the level and its last one may carry the
    // edit.
    const Level& level = ControllerOf(gone[0])->ParentLevel()->GetLevel();
    Walls others = leftAlone.empty() ? Walls() : level.GetFullHeightWalls(level);
    std::erase_if(others, [&](const auto& each) { return std::ranges::count(gone, each) > 0; });
    for (const auto& [tip, point] : leftAlone) {
        // Of a short one nothing may be left in its corner's place.
        if (glm::dot(point - tip.Other().Point(), tip.Outwards()) < PlanEdit::ShortestKept) continue;
        // Both ends are saved, since WallCrossings::Of can itself shift either end of a wall that
        // lies in line with another.
        const Vec2 start = tip.wall->Start(), end = tip.wall->End();
        tip.MoveTo(point);
        const bool meetsOthers = !WallCrossings::Of({tip.wall}, others, false).IsEmpty();
        if (meetsOthers) tip.wall->SetStartEnd(start, end);
    }
    if (heir) return edit.Apply({.wall = heir, .replaced = gone});
    // An edit needs a wall to stand for it. Without an heir one of those that go takes this part,
    // marked as a removal, and the rest are listed as replaced.
    const Ref<Wall> last = gone.back();
    gone.pop_back();
    return edit.Apply({.wall = last, .moved = ClickZone::Center, .isRemoval = true, .replaced = gone});
}

// From one far end to the other, the way that `like` runs, and in its finishes.
Ref<Wall> CreateShortcut(const WallTip& first, const WallTip& second, const Wall& like, const Level& level) {
    // The far end is the start of its wall if that ran towards the corner. The new wall then
    // starts there as well, else it ends there, so it runs the same way as the first wall.
    const bool isForward = first.end == ClickZone::Start;
    const auto wall =
        ProjectHelper::CreateWall((isForward ? first : second).Point(), (isForward ? second : first).Point(),
                                  level.Height(), like.Depth(), nullptr, true, true);
    // Sides are matched by index, which fits because both walls run the same way. A side that
    // either of them lacks is skipped.
    for (size_t i = 0; i < 4; i++)
        if (const WallSide* own = first.wall->Sides()[i]; own && wall->Sides()[i])
            FaceFinish(*own).Give(*wall->Sides()[i]);
    // One visible wall of the two is enough to make the new one visible.
    wall->SetIsHidden(first.wall->IsHidden() && second.wall->IsHidden());
    wall->SetSeamAtStart((isForward ? first : second).HasSeam());
    wall->SetSeamAtEnd((isForward ? second : first).HasSeam());
    return wall;
}

bool AreInOneLine(const std::vector<WallTip>& corner) {
    // The pair may have been noted before a removal, so the plan is asked again whether the two
    // still meet and nothing else, such as a new wall, ends there.
    return corner.size() == 2 && ControllerOf(corner[0].wall) && ControllerOf(corner[1].wall) &&
           corner[0].Siblings() == std::vector{corner[1]} && AreParallel(*corner[0].wall, *corner[1].wall);
}

// But for their finishes one can't tell that two walls meet there. Each may have a length of its own.
bool IsInOneWall(const std::vector<WallTip>& corner) {
    return AreInOneLine(corner) && corner[0].wall->Depth() == corner[1].wall->Depth() &&
           !HasTypedLength(*corner[0].wall) && !HasTypedLength(*corner[1].wall);
}

bool IsOneWall(const std::vector<WallTip>& corner) {
    return IsInOneWall(corner) && FaceFinish::GoOn(*corner[0].wall, *corner[1].wall);
}

// The first one goes on to the other one's far end, also when nothing meets it there. False when a door or window would
// lose its place.
bool Join(const WallTip& one, const WallTip& other) {
    // With one wall from 0 to 2 and the other from 2 to 5, the first becomes 0 to 5 and the other
    // is replaced. A refusal leaves both, and the caller carries on.
    return PlanEdit::Try([&] {
        PlanEdit edit(*ControllerOf(one.wall)->ParentLevel());
        one.GoOnTo(other.Other());
        return edit.Apply({.wall = one.wall, .moved = ClickZone::Center, .replaced = {other.wall}, .keepsDoors = true});
    });
}

// Takes the lengths that were typed for pieces: those that were measured to a wall that ended there, and those of the
// whole line, which are given back.
std::vector<PlanSpan> TakeFormerLengths(const std::vector<WallTip>& corner) {
    const auto holds = [](const std::optional<PlanSpan>& span) { return span && span->IsAsTyped(); };
    std::vector<PlanSpan> whole;
    for (const WallTip& tip : corner)
        for (WallSide* face : tip.wall->Sides()) {
            // Faces without a typed length, and those whose own span still measures what was
            // typed, are left as they are.
            if (!face || !(face->TypedLength() > 0) || holds(PlanSpan::Of(*face))) continue;
            // The length of a whole line has to be noted before it is cleared from the face.
            // Clearing matters, because IsInOneWall refuses walls that have a typed length.
            if (const auto line = PlanSpan::OfLine(*face); holds(line)) whole.push_back(*line);
            face->SetTypedLength(0);
        }
    return whole;
}

// Where two others are left in one line they become one, if one can't tell any more that they meet. Else a seam stays.
bool RemoveAndClose(const Walls& walls, const std::function<bool(bool keepsLook)>& remove) {
    std::vector<std::vector<WallTip>> left;
    for (const auto& wall : walls)
        for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
            // Noted before the removal, while the walls that go can still be asked who meets them.
            // Walls that go as well are then struck out.
            left.push_back(WallTip{wall, end}.Siblings());
            std::erase_if(left.back(), [&](const WallTip& tip) { return std::ranges::count(walls, tip.wall) > 0; });
        }
    return PlanEdit::Try([&] {
        // The removal and the closing of corners share this outer Try, so they succeed or fail
        // together. A failed Join is no failure of the whole: it leaves a seam.
        if (!TryRemoval(remove)) return false;
        for (const auto& corner : left) {
            if (!AreInOneLine(corner)) continue;
            // Has to come before IsOneWall, which would otherwise be false on account of lengths
            // that no longer hold.
            const auto whole = TakeFormerLengths(corner);
            const WallTip heir = corner[0], gone = corner[1];
            // Later corners may still name the wall that was taken in. With A, B and C in a row,
            // once A has taken in B, the corner of B and C must become one of A and C, or C could
            // not be joined.
            if (IsOneWall(corner) && Join(heir, gone))
                for (auto& next : left) std::ranges::replace(next, gone.Other(), heir);
            else heir.SetSeam(true), gone.SetSeam(true);
            for (const PlanSpan& span : whole)
                for (WallSide* face : heir.wall->Sides())
                    if (std::ranges::count(span.line, face, &Ref<WallSide>::Get)) face->SetTypedLength(span.typed);
        }
        return true;
    });
}

}  // namespace

bool WallCorners::AddCorner(const Ref<Wall>& wall, Vec3 touched) {
    const WallController* controller = ControllerOf(wall);
    if (!controller) return false;
    // The touch is projected onto the middle line, the world's z being the plan's y. On a wall
    // from (0, 0) to (4, 0) a touch at x = 1.5, z = .05 splits it at (1.5, 0). Too near either end
    // nothing is split, so neither piece gets shorter than ShortestKept.
    const float along = glm::dot(Vec2(touched.x, touched.z) - wall->Start(), wall->Vector());
    if (along < PlanEdit::ShortestKept || along > wall->Length() - PlanEdit::ShortestKept) return false;
    return PlanEdit(*controller->ParentLevel()).Split(wall, wall->Start() + wall->Vector() * along);
}

bool WallCorners::CanRemoveCorner(const WallTip& corner) {
    return corner.end != ClickZone::Center && GoingOn(corner).size() < 3;
}

bool WallCorners::RemoveCorner(const WallTip& corner) {
    const WallController* controller = ControllerOf(corner.wall);
    if (!controller) return false;
    LevelController& level = *controller->ParentLevel();
    Dialog::HideAllPopups();
    Walls gone = WallsOf(corner.Siblings());
    gone.push_back(corner.wall);
    return RemoveAndClose(gone, [&](bool keepsLook) {
        PlanEdit edit(level);
        const auto farEnds = GoingOn(corner);
        // Reads the second far end, so it may be called only after the size has been checked, as
        // the condition below does.
        const auto reachesSecond = [&](const WallTip& tip) {
            return VectorUtils::Equal(tip.Other().Point(), farEnds[1].Point());
        };
        Ref<Wall> heir;
        // In a triangle the two far ends are already connected, and a new wall would lie on top of
        // the third side. The two walls then go without an heir.
        if (farEnds.size() == 2 && std::ranges::none_of(farEnds[0].Siblings(), reachesSecond)) {
            heir = CreateShortcut(farEnds[0], farEnds[1], *corner.wall, level.GetLevel());
            level.GetLevel().Walls().Add(heir);
        }
        return RemoveWalls(edit, gone, heir, keepsLook);
    });
}

bool WallCorners::Remove(const std::vector<Ref<Wall>>& walls) {
    const WallController* controller = walls.empty() ? nullptr : ControllerOf(walls[0]);
    if (!controller) return false;
    Dialog::HideAllPopups();
    // The level is fetched before the first attempt, so that a second one needn't go through the
    // controller of a wall that was being removed.
    return RemoveAndClose(walls, [&, level = controller->ParentLevel()](bool keepsLook) {
        PlanEdit edit(*level);
        return RemoveWalls(edit, walls, nullptr, keepsLook);
    });
}

std::vector<WallTip> WallCorners::WithinWalls(const Level& level) {
    std::vector<WallTip> ends;
    for (Wall* wall : level.Walls())
        for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
            // A joint is looked at from both of its walls, and the tip that is kept belongs to the
            // wall being visited. JoinPieces needs this to test either of the two as the short
            // piece.
            std::vector<WallTip> corner = WallTip{wall, end}.Siblings();
            corner.insert(corner.begin(), {wall, end});
            if (IsInOneWall(corner)) ends.push_back(corner[0]);
        }
    return ends;
}

void WallCorners::JoinPieces(const Level& level, const std::vector<WallTip>& kept) {
    const auto isLeft = [&](const WallTip& tip) {
        // Safe to index only for tips from WithinWalls, which have exactly one sibling.
        const WallTip next = tip.Siblings()[0];
        // A short one may have looked into another room.
        const bool isPiece = tip.wall->Length() <= PlanLayout::LongestStep && tip.wall->Length() < next.wall->Length();
        return !std::ranges::count(kept, tip) && !std::ranges::count(kept, next) &&
               (isPiece || FaceFinish::GoOn(*tip.wall, *next.wall));
    };
    // The neighbour is extended over the tip's wall, so the longer one survives when a short piece
    // is taken in.
    const auto joins = [&](const WallTip& tip) { return isLeft(tip) && Join(tip.Siblings()[0], tip); };
    // Each join changes the walls, so any_of stops at the first and the joints are searched anew.
    // The loop ends because every join uses up a wall, and a round without one is the last.
    while (std::ranges::any_of(WithinWalls(level), joins)) {
    }
}

WallSideController* WallCorners::GetActiveWallSide(const WallController& wall) {
    if (auto* side = wall.ActiveRoomSide()) return side;
    // A door opens into the room, and not into the hall, which is narrow.
    const auto breadthBefore = [](const WallSideController* side) {
        // A missing side and one that looks outdoors count as having no breadth, so a side with a
        // room indoors is preferred.
        if (!side || RoomSearch::IsOutdoors(*side)) return 0.f;
        const auto outline = side->ParentRoom()->Shape();
        // The distance from the innermost point to the outline: 1.5 for a room of 4 by 3, .6 for a
        // hall of 6 by 1.2.
        return PolyLabel::PointToPolygonDist(PolyLabel::GetPolyLabel(outline, .01f), outline);
    };
    // The margin gives nearly equal rooms to the front. The result can be null when the front is
    // missing, so callers have to check it.
    return breadthBefore(wall.Back()) > breadthBefore(wall.Front()) + .05f ? wall.Back() : wall.Front();
}

Ref<Furniture> WallCorners::AddFurnitureToWall(const Ref<Wall>& wall, Vec3 touched, const std::string& furnitureId) {
    const WallController* controller = ControllerOf(wall);
    WallSideController* side = controller ? GetActiveWallSide(*controller) : nullptr;
    const auto item = FurnitureCatalog::GetFurnitureById(furnitureId);
    // An unknown id gives an empty list and ends in the logged error below, as does a wall without
    // a usable side.
    const auto variations = item ? item->GetVariations() : FurnitureCatalog::Variations();
    Ref<Furniture> added;
    if (side && !variations.empty())
        PlanEdit::Try([&] {
            // The plan says nothing of the height.
            const Point place(side->ProjectTo2D(touched).X, 0);
            auto* room = AbstractController::For<AbstractRoomController>(EditorHelper::ViewedRoom().Get());
            added = ProjectHelper::AddFurniture(variations[0]->CreateFurniture(), room, side, side->ParentLevel(),
                                                place, true, false, true);
            if (!added) NotificationBox::Show("#NoRoomThere", true);
            return bool(added);
        });
    else ErrorHelper::LogError("window not added to wall");
    return added;
}

}  // namespace app
