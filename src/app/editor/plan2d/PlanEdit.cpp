/*
 * Carries one edit of a level's walls from the first moved end to a finished plan. A watcher on
 * the walls notes where a wall stood before its first change, and that list tells the later steps
 * what moved, from where, and which walls to look at again. Callers move walls first and then ask
 * for a preview, which judges the new places and draws temporary floors, or for the real thing,
 * which cuts, joins and removes walls, moves what hangs on them and derives the rooms anew. The
 * finishing steps share one routine that can give up halfway with false, so it relies on a
 * surrounding rollback to undo what it had done by then.
 */
#include "app/editor/plan2d/PlanEdit.h"

#include <algorithm>

#include "app/editor/furniture/FitNotice.h"
#include "app/editor/plan2d/FaceFinish.h"
#include "app/editor/plan2d/InnerWalls.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

using Walls = std::vector<Ref<Wall>>;

constexpr float kLeast = ModelSettings::WallMinLength();
constexpr float kBeside = .9976f;  // the cosine of four degrees

// Compares addresses, so two walls that lie in the same place still count as different ones.
bool Holds(const Walls& walls, const Wall* wall) {
    return std::ranges::find(walls, wall, &Ref<Wall>::Get) != walls.end();
}

// An end is free when the change lists no walls that go along with it. A whole wall that is moved
// counts as having none, even if it stands alone.
bool HasFreeEnd(const WallChange& change) {
    return change.moved == ClickZone::Center
               ? false
               : (change.moved == ClickZone::Start ? change.atStart : change.atEnd).empty();
}

// A lower wall doesn't bound the same rooms.
bool IsInPlaceOf(const Wall& wall, const Wall& other) {
    // The direction doesn't matter: a wall from A to B is in place of one from B to A. A wall is
    // not in place of itself, or takePlaceOf in Commit would remove the very wall it means to
    // keep.
    const auto isBetween = [&](Vec2 start, Vec2 end) {
        return VectorUtils::Equal(start, other.Start()) && VectorUtils::Equal(end, other.End());
    };
    return &wall != &other && wall.Height() >= other.Height() &&
           (isBetween(wall.Start(), wall.End()) || isBetween(wall.End(), wall.Start()));
}

void NoteShapeChanged() {
    if (SessionInfo* session = EditorHelper::Session()) session->roomShapeChanged = true;
}

}  // namespace

// Remembers how the plan was before the edit, so that its old oddities aren't held against the
// edit: how low the walls reach, which ones already stood in one another, and which ends met
// nothing. It has to be constructed before the first wall is moved, for later these could no
// longer be told from what the edit did.
PlanEdit::PlanEdit(LevelController& level) : level_(level), rooms_(level), items_(level.GetLevel()) {
    auto& walls = level.GetLevel().Walls();
    for (Wall* wall : walls) {
        Watch(*wall);
        lowest_ = std::min({lowest_, wall->Start().y, wall->End().y});
        if (HidesInAnother(*wall, {}, true)) hidden_.emplace_back(wall);
        if (const auto* shown = AbstractController::For<WallController>(wall))
            for (const Vec2 end : {wall->Start(), wall->End()})
                if (!shown->Map().IsMetAt(end, *wall)) freeEnds_.push_back(end);
    }
    // Pieces that Cut adds during the edit are watched from then on, so a later shift of them, as
    // by DropTinyWalls, is noted too.
    watches_.push_back(walls.CollectionChanged.Subscribe([this](DomainCollectionBase&, const CollectionChange& change) {
        if (change.isAddition)
            for (const auto& wall : change.items) Watch(static_cast<Wall&>(*wall));
    }));
}

// Runs a change that may fail halfway. If it returns false, the history goes back to the mark and
// the open step gets its former origin again; the transaction is closed either way. Without an
// open project the change isn't run at all.
bool PlanEdit::Try(const std::function<bool()>& change) {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project) return false;
    HistoryManager& history = *project->history;
    history.OpenTransaction();
    const int before = history.Mark();
    const Ref<Object> origin = history.OpenStep()->Origin();
    const bool isDone = change();
    if (!isDone) history.RollBack(before), history.OpenStep()->SetOrigin(origin);  // it holds what it held
    history.CommitTransaction();
    return isDone;
}

// ---- What has changed ------------------------------------------------------------------------------------------

void PlanEdit::Watch(Wall& wall) {
    // The event comes before the new value is set, so Start and End still give the old place. Only
    // the first change of a wall is noted, which keeps the place from before the edit however
    // often a drag moves it. A change of depth alone is noted as well, with ends that stay the
    // same.
    watches_.push_back(wall.PropertyChanging.Subscribe([this, wall = &wall](DomainObject&, std::string_view name) {
        const bool isKnown = std::ranges::any_of(changed_, [&](const WallEnds& each) { return each.wall == wall; });
        if (!isKnown && (name == "Start" || name == "End" || name == "Depth"))
            changed_.push_back({wall, wall->Start(), wall->End()}), items_.PickUpFromShelves(*wall);
    }));
}

Walls PlanEdit::ChangedWalls() const {
    Walls walls;
    for (const WallEnds& each : changed_) walls.push_back(each.wall);
    return walls;
}

// The walls stay in the list. As they are known there, setting their ends adds no entry, and the
// list doesn't change under this loop.
void PlanEdit::Restore() {
    for (const WallEnds& each : changed_) each.wall->SetStartEnd(each.start, each.end);
}

// Undoes moves that pushed a wall through itself. Say one from (0, 0) to (1, 0) now ends at (-1,
// 0), while another changed wall spans from (-1, 0) to (3, 0). The dot product is -1 and the old
// middle (.5, 0) is covered by the other, so the wall goes back to its old place. Returns the
// walls put back, for callers that must judge their overlaps more mildly.
Walls PlanEdit::PutBackTurned() {
    Walls back;
    for (const auto& [wall, start, end] : changed_) {
        // A wall that had no length before has no direction to compare. A quarter turn and a wall
        // shrunk to nothing both give about 0 and so count as turned.
        if (start == end || glm::dot(end - start, wall->End() - wall->Start()) > 1e-4f) continue;
        const Vec2 from = wall->Start(), to = wall->End();
        for (const WallEnds& each : changed_) {
            const auto holds = [&](Vec2 point) {
                return VectorUtils::IsPointOnSegment(point, each.wall->Start(), each.wall->End());
            };
            if (each.wall == wall || !holds((start + end) / 2.f)) continue;
            // A new step that fills only the old place may as well stand in the other one.
            const bool isOther = !holds((from + to) / 2.f);
            // If the other wall covers the old place but not the new one, the two can swap, but
            // only when the other began this edit without length. One that had a place of its own
            // is left where it is.
            if (isOther && each.start != each.end) continue;
            if (isOther) each.wall->SetStartEnd(from, to);
            wall->SetStartEnd(start, end), back.push_back(wall);
            break;
        }
    }
    return back;
}

bool PlanEdit::HasMoved() const {
    // The list alone doesn't tell: it also holds walls whose depth changed or that were moved and
    // brought back.
    return std::ranges::any_of(
        changed_, [](const WallEnds& was) { return was.wall->Start() != was.start || was.wall->End() != was.end; });
}

// ---- May it be? ------------------------------------------------------------------------------------------------

WallCrossings PlanEdit::FindCrossings(const WallChange& change) const {
    if (change.isRemoval) return {};
    // The walls that share the moved end go along with it, so they are tested for crossings as
    // well. With a whole wall those at both ends are. Holds keeps one that is listed at both ends
    // from being taken twice.
    Walls moved{change.wall};
    const auto add = [&](const Walls& walls) {
        for (const auto& wall : walls)
            if (!Holds(moved, wall.Get())) moved.push_back(wall);
    };
    if (change.moved != ClickZone::End) add(change.atStart);
    if (change.moved != ClickZone::Start) add(change.atEnd);
    Walls others = level_.GetLevel().GetFullHeightWalls(level_.GetLevel());
    // Walls that this one replaces will be gone, so running into them is no crossing.
    for (const auto& wall : change.replaced) std::erase(others, wall);
    return WallCrossings::Of(moved, others, HasFreeEnd(change), change.reach);
}

bool PlanEdit::GoesTooFar() const {
    return std::ranges::any_of(changed_, [&](const WallEnds& each) {
        // A plan that already reached below the limit may stay as low as it was, but no lower.
        // With a limit of -50 and a wall that stood at -60, -60 would still pass.
        return std::min(each.wall->Start().y, each.wall->End().y) < std::min(lowest_, Furniture::kLeastY);
    });
}

// Two walls that leave a corner nearly the same way would stand in one another.
bool PlanEdit::HidesInAnother(const Wall& wall, const Walls& gone, bool isDone) const {
    const auto* controller = AbstractController::For<WallController>(&wall);
    // Walls that were hidden before the edit are excused, or a plan that has such a pair could not
    // be edited near it. Very short walls are passed over too, as their direction says little.
    if (!controller || wall.Length() < kLeast || Holds(hidden_, &wall) || Holds(gone, &wall)) return false;
    // Three degrees apart gives a cosine of .9986 and counts as beside, five degrees gives .9962
    // and doesn't. While the edit isn't done, a neighbour whose far end lies on this wall's line
    // is let through, since crossings are still to be resolved; once it is done, that one counts
    // too.
    const auto isBeside = [&](ClickZone end) {
        const WallTip tip{&const_cast<Wall&>(wall), end};
        return std::ranges::any_of(tip.Siblings(), [&](const WallTip& other) {
            const float alike = glm::dot(tip.Outwards(), other.Outwards());
            return other.wall->Length() >= kLeast && alike > kBeside && !Holds(gone, other.wall.Get()) &&
                   (isDone || !VectorUtils::IsPointOnLine(other.Other().Point(), wall.Start(), wall.End()));
        });
    };
    return isBeside(ClickZone::Start) || isBeside(ClickZone::End);
}

// Only a wall with a free end may run into others.
bool PlanEdit::IsAllowed(const WallChange& change, const WallCrossings& crossings) const {
    // The order matters: what no edit may do comes first, then the freedom of a free end, then the
    // stricter rules for ends that hold other walls and for whole walls.
    if (change.isRemoval) return true;
    const auto isHidden = [&](const WallEnds& each) { return HidesInAnother(*each.wall, change.replaced); };
    if (GoesTooFar() || HidesInAnother(*change.wall, change.replaced) || std::ranges::any_of(changed_, isHidden))
        return false;
    if (HasFreeEnd(change)) return true;
    // An end that takes other walls along may not run into anything, neither with its own wall nor
    // with theirs.
    if (change.moved != ClickZone::Center) return crossings.IsEmpty();
    // Who moves a whole wall wants no other one to turn, nor its own corners to pass each other.
    const auto isTurned = [&](const WallEnds& was) {
        // The smaller of the two extents is 0 for a wall along an axis: (3, 0) is straight, (3, 1)
        // with 1 is not.
        const Vec2 way = glm::abs(was.end - was.start);
        const bool wasStraight = std::min(way.x, way.y) < 1e-4f;
        // The second part compares old and new direction. If the product is negative, the start
        // and end of the moved wall have passed each other.
        return (wasStraight && !IsOrthogonal(*was.wall) && was.wall->Length() > kLeast) ||
               (was.wall == change.wall && glm::dot(was.end - was.start, was.wall->Vector()) < 0);
    };
    if (std::ranges::any_of(changed_, isTurned)) return false;
    // Only the moved wall itself must stay clear. Its neighbours may be cut or covered, which
    // Commit then sorts out.
    const auto isConcerned = [&](const auto& each) { return each.first == change.wall; };
    return !crossings.isOverlapping && std::ranges::none_of(crossings.cuts, isConcerned) &&
           std::ranges::none_of(crossings.covered, isConcerned);
}

// ---- Doing it --------------------------------------------------------------------------------------------------

bool PlanEdit::Apply(const WallChange& change) {
    // Takes away the preview's floors and marks before Refuse can set new marks, and puts turned
    // walls back before the crossings are measured.
    EndPreview();
    PutBackTurned();
    const Ref<Project> project = EditorHelper::OpenProject();
    if (project) project->history->OpenTransaction();
    const WallCrossings crossings = FindCrossings(change);
    // A wall drawn by hand that is shorter than asked for is refused before anything is cut.
    const bool isMeant = !change.isDrawn || change.wall->Length() >= change.leastLength;
    // Commit can stop after it has changed walls, and this doesn't take those changes back. A
    // caller who needs that runs it within Try.
    const bool isDone = isMeant && IsAllowed(change, crossings) && Commit(change, crossings);
    if (project) project->history->CommitTransaction();
    return isDone || Refuse(change);
}

bool PlanEdit::ApplyMoves(bool joinsLines) {
    const Walls moved = ChangedWalls();
    // The list is taken before the inner walls slide, so it holds just the walls that the caller
    // moved. Nothing moved is a success.
    if (moved.empty()) return true;
    InnerWalls(level_, changed_).Slide(freeEnds_);
    const Walls back = PutBackTurned();
    const auto ends = [&] {
        std::vector<std::pair<Vec2, Vec2>> points;
        for (const auto& wall : moved) points.emplace_back(wall->Start(), wall->End());
        return points;
    };
    // Taken after the slide and the putting back, so the comparison below fails only if an end
    // shifts while the crossings are worked out.
    const auto before = ends();
    const WallCrossings crossings =
        WallCrossings::Of(moved, level_.GetLevel().GetFullHeightWalls(level_.GetLevel()), false);
    const auto isBack = [&](const auto& each) { return Holds(back, each.first.Get()); };
    // A wall put back by PutBackTurned lies within another by its nature, so being covered is no
    // fault in it. Other overlaps and cuts pass only if the caller lets lines join.
    const bool isApart = crossings.cuts.empty() && std::ranges::all_of(crossings.covered, isBack);
    return (isApart || joinsLines) && ends() == before && !GoesTooFar() &&
           Commit({.wall = moved[0], .moved = ClickZone::Center}, crossings);
}

bool PlanEdit::Split(const Ref<Wall>& wall, Vec2 point) {
    WallCrossings crossings;
    // The cut is written by hand instead of searched for, so the wall is parted at this point even
    // though no other wall meets it there.
    crossings.cuts = {{wall, {point}}};
    return Try([&] { return Commit({wall}, crossings); });
}

// The order of the steps holds it together: low walls come along before the items follow, a wall
// names its successors before it goes, removal comes before tiny walls are dropped, and the rooms
// are derived once the walls stand. On false the plan is left half changed, to be rolled back.
bool PlanEdit::Commit(const WallChange& change, WallCrossings crossings) {
    // Kept from before anything else is touched. At a removal only these are tested for standing
    // in others, so that a wall which merely loses its neighbour doesn't forbid it.
    const Walls grown = ChangedWalls();
    crossings.JoinEndsBelow();
    TakeLowWallsAlong();
    rooms_.NoteMoves();
    // The list is read again here, because it now holds the low walls that came along.
    items_.Follow(ChangedWalls(), crossings, rooms_.Slides());
    items_.LeaveBeyond();
    // Collects the walls to be removed while they still stand in the level. Later steps skip what
    // is listed here, so a wall is neither cut nor asked to take over another after it was given
    // up.
    Walls gone = change.replaced;
    if (change.isRemoval) gone.push_back(change.wall);
    else
        for (const auto& wall : change.replaced) items_.Leave(wall, change.wall);
    for (const auto& [wall, other] : crossings.covered) items_.Leave(wall, other), gone.push_back(wall);

    Walls own{change.wall};  // the pieces of it, from its start to its end
    Walls changed{change.wall};
    for (const auto& [wall, points] : crossings.cuts) {
        if (Holds(gone, wall.Get())) continue;
        const bool wasStraight = IsOrthogonal(*wall);
        const Walls pieces = Cut(wall, points);
        // Only a hand locks a step.
        for (const Ref<Wall>& piece : pieces)
            if (piece->Locked() && piece->Length() <= PlanLayout::LongestStep) piece->SetLocked(false);
        // Whole walls have moved by too little for a step, and this one went along with one end.
        const auto isTurned = [](const auto& piece) { return piece->Length() > kLeast && !IsOrthogonal(*piece); };
        // A whole wall may drag its neighbours' ends, but a straight neighbour must not come out
        // slanted in a piece longer than the minimum.
        if (change.moved == ClickZone::Center && wasStraight && std::ranges::any_of(pieces, isTurned)) return false;
        changed.insert(changed.end(), pieces.begin(), pieces.end());
        if (wall == change.wall) own = pieces;
    }
    // At a corner that was nearly in its way a wall gets a bend, and then a piece of it may lie just where another is.
    // So may one whose free end has come to it: then that one goes.
    const auto takePlaceOf = [&](const Ref<Wall>& other, const Ref<Wall>& wall) {
        if (!Holds(gone, wall.Get()) && !Holds(gone, other.Get()) && IsInPlaceOf(*wall, *other))
            items_.Leave(other, wall), gone.push_back(other);
    };
    const Walls walls = level_.GetLevel().GetFullHeightWalls(level_.GetLevel());
    for (const auto& below : crossings.endsBelow)
        for (const auto& wall : walls) takePlaceOf(below.tip.wall, wall);
    // Without a cut there are no new pieces that could have landed on another wall.
    if (!crossings.cuts.empty())
        for (const auto& piece : changed)
            for (const auto& wall : walls) takePlaceOf(wall, piece);
    for (const auto& below : crossings.endsBelow) changed.push_back(below.tip.wall);
    if (change.isDrawn) {
        // Both faces of the drawn wall's pieces, gathered in one set so that the finish is settled
        // for them together.
        std::set<const WallSide*> faces;
        for (const auto& piece : own) faces.insert({piece->Front().Raw(), piece->Back().Raw()});
        FaceFinish::GiveToNew(faces, level_.GetLevel(), rooms_);
    }
    // The first piece has the drawn start and the last one the drawn end. If it wasn't cut they
    // are the same wall, which may then take in a neighbour at both ends and so bridge a gap.
    if (change.isDrawn && !Holds(gone, own.front().Get())) JoinAt(own.front(), true, gone);
    if (change.isDrawn && !Holds(gone, own.back().Get())) JoinAt(own.back(), false, gone);

    if (change.moved == ClickZone::Center && !change.isRemoval) DropLeftBehind(gone);

    for (const auto& wall : gone) items_.PickUpFromShelves(*wall);
    // While the walls that they leave are still there: the history sees only what happens within the building.
    items_.HandOver(gone);
    // The neighbours are asked for before the removal, as the map can tell who touches a wall only
    // while it stands. They are looked at again below, since their corners change with it.
    for (const auto& wall : gone)
        if (const auto* shown = AbstractController::For<WallController>(wall.Get()))
            for (Wall* neighbour : shown->Map().Touching(*wall)) changed.emplace_back(neighbour);
    // The old places of the changed walls together with the present ones of those about to go. The
    // steps' finishes are carried on from these at the end.
    std::vector<WallEnds> before = changed_;
    for (const auto& wall : gone) before.push_back({wall, wall->Start(), wall->End()});
    std::optional<WallItems> beside;
    // Made before the removal and followed after it, so that it knows the corners as the leaving
    // walls shaped them.
    if (!gone.empty()) beside.emplace(level_.GetLevel());
    for (const auto& wall : gone) level_.GetLevel().Walls().Remove(wall);
    if (!DropTinyWalls()) return false;
    // Dropping tiny walls may have shifted more of them, so the list is filled up again and then
    // rid of those that are no longer in the level.
    std::ranges::move(ChangedWalls(), std::back_inserter(changed));
    std::erase_if(changed, [&](const auto& wall) { return !level_.GetLevel().Walls().Contains(wall); });
    // What is left of a wall that was cut, or where a tiny one was, may have come into another one. So may one that a
    // removed wall leaves alone, when it gets longer for it; any can be removed.
    const auto isHidden = [&](const auto& wall) { return HidesInAnother(*wall, {}, true); };
    if (std::ranges::any_of(change.isRemoval ? grown : changed, isHidden)) return false;
    // Corners that only those had made are others now.
    if (beside) beside->Follow(changed, {});
    // Named only if the wall replaces others and isn't to keep their doors as they were.
    const Wall* heir = change.replaced.empty() || change.keepsDoors ? nullptr : change.wall.Get();
    if (!items_.KeepWithin(changed, heir) || !DeriveRooms()) return false;
    // It reads the outlines of the rooms, so it has to wait until DeriveRooms has settled the
    // plan.
    FitSteps();
    StepFinishes::CarryOn(level_, rooms_, before);
    items_.Settle();
    return true;
}

void PlanEdit::TakeLowWallsAlong() {
    // A copy, because moving a tip below adds the low wall to the list that would otherwise be
    // looped over.
    const auto moved = changed_;
    const auto isLow = [&](const Wall& wall) {
        return !WallController::IsFullHeight(wall, level_.GetLevel()) && !Holds(ChangedWalls(), &wall);
    };
    for (const Ref<Wall>& low : level_.GetLevel().Walls().FindAll(isLow))
        for (const WallTip& tip : {WallTip{low, ClickZone::Start}, WallTip{low, ClickZone::End}})
            for (const auto& [wall, start, end] : moved) {
                // A low wall may end at the face instead of the axis, so half the thickness and a
                // little more counts as touching.
                const float reach = wall->Depth() / 2 + ShortestKept;
                if (!IsBeside(tip.Point(), start, end, reach)) continue;
                // The normals of the wall in its old and new place. Distances along them tell on
                // which side the low wall ends and how far off.
                const Vec2 along = Normalized(end - start), before(-along.y, along.x),
                           now(-wall->Vector().y, wall->Vector().x), out = tip.Outwards();
                const float share = glm::dot(out, now);
                // At less than about six degrees to the moved wall the division below would send
                // the end far away.
                if (std::abs(share) < .1f) continue;
                // How far the tip must go along its own wall to be as far from the new line as it
                // was from the old. If a wall along x goes from y = 0 to y = 1 and a low one comes
                // down to (2, .1), the distance is .1 before and -.9 now, and the share is -1.
                // That gives -1: the low wall gets shorter by 1 and ends at (2, 1.1).
                const float by =
                    (glm::dot(tip.Point() - start, before) - glm::dot(tip.Point() - wall->Start(), now)) / share;
                const Vec2 place = tip.Point() + out * by;
                // It stays where it was if it would become too short, or if the moved wall no
                // longer reaches the place where they would meet.
                if (low->Length() + by < ShortestKept || !IsBeside(place, wall->Start(), wall->End(), reach)) continue;
                tip.MoveTo(place);
                break;
            }
}

// The pieces from its start to its end. A point very near an end becomes that end.
Walls PlanEdit::Cut(const Ref<Wall>& wall, std::vector<Vec2> points) {
    const Vec2 start = wall->Start(), along = wall->Vector();
    // Crossings come in no given order, while the loop below compares a point just with the corner
    // before it.
    std::ranges::sort(points, {}, [&](Vec2 point) { return glm::dot(point - start, along); });
    std::vector<Vec2> corners{start};
    for (const Vec2 point : points) {
        // Points too near the last corner are dropped, but near the start the point takes its
        // place. If ShortestKept were .05, a wall from 0 to 4 with points at .02, 2 and 3.98 would
        // get the corners .02, 2 and 3.98: two pieces and no slivers at the ends.
        if (glm::distance(point, corners.back()) >= ShortestKept) corners.push_back(point);
        else if (corners.size() == 1) corners[0] = point;
    }
    if (corners.size() == 1 || glm::distance(wall->End(), corners.back()) >= ShortestKept)
        corners.push_back(wall->End());

    // The wall itself is none of the steps beside it: they would get what was typed for all of it.
    size_t own = 1;
    while (own + 1 < corners.size() && glm::distance(corners[own - 1], corners[own]) <= PlanLayout::LongestStep) own++;

    Walls pieces;
    items_.Leave(wall, wall);
    for (size_t i = 1; i < corners.size(); i++) {
        if (i == own) {
            pieces.push_back(wall);
            continue;
        }
        const auto piece = Clone(*wall);
        // The copy brings its own openings and furniture, which would then exist twice. What
        // belongs on it comes through items_ instead.
        for (WallSide* face : piece->Sides())
            if (face) face->Openings().Clear(), face->Furniture().Clear();
        // Placed before it joins the level, so this isn't noted as a move: the watcher starts with
        // the addition.
        piece->SetStartEnd(corners[i - 1], corners[i]);
        rooms_.NotePiece(*wall, *piece);
        level_.GetLevel().Walls().Add(piece);
        items_.Leave(wall, piece);
        pieces.push_back(piece);
        // A piece of a wall that stood in another before the edit does so still, and is excused in
        // the same way.
        if (Holds(hidden_, wall.Get())) hidden_.push_back(piece);
    }
    // Shortened last, so that the pieces were noted while the wall still had its whole length.
    wall->SetStartEnd(corners[own - 1], corners[own]);
    // The seams go where the pieces meet. Those at the two outer ends stay as they were.
    for (size_t i = 1; i < pieces.size(); i++) pieces[i - 1]->SetSeamAtEnd(false), pieces[i]->SetSeamAtStart(false);
    return pieces;
}

// A drawn wall takes in the one that goes on in its line, as thick as it is, when nothing else meets there.
void PlanEdit::JoinAt(const Ref<Wall>& drawn, bool atStart, Walls& gone) {
    const Vec2 joint = atStart ? drawn->Start() : drawn->End();
    // Walls that are very short, lower or already leaving don't count as meeting here. With two or
    // more others the joint is a real corner and has to stay.
    const Walls there = level_.GetLevel().Walls().FindAll([&](const Wall& wall) {
        return (AlmostEqual(wall.Start(), joint) || AlmostEqual(wall.End(), joint)) && drawn != &wall &&
               wall.Length() > ShortestKept && wall.Height() >= drawn->Height() && !Holds(gone, &wall);
    });
    if (there.size() != 1) return;
    const Ref<Wall> other = there[0];
    const WallTip far{other, AlmostEqual(other->Start(), joint) ? ClickZone::End : ClickZone::Start};
    // In one line and on the other side of the joint. For a joint at (2, 0), a wall back to (0, 0)
    // and a drawn one on to (3, 0) the vectors are (-2, 0) and (.5, 0), and their product of -1 is
    // below 0. A positive one would mean that they lie on each other.
    const bool goesOn = std::abs(glm::dot(other->Normal(), drawn->Vector())) <= 1e-4f &&
                        glm::dot(far.Point() - joint, drawn->Center() - joint) < 0;
    const bool isAsThick = std::abs(drawn->Depth() - other->Depth()) < .005f;  // 20 cm are 8 inches
    if (!goesOn || !isAsThick || !FaceFinish::GoOn(*drawn, *other)) return;
    // The items are handed over before the drawn wall is lengthened and the other one listed as
    // leaving.
    items_.Leave(other, drawn);
    WallTip{drawn, atStart ? ClickZone::Start : ClickZone::End}.GoOnTo(far);
    gone.push_back(other);
}

// When a whole wall moves, short walls along the path of its corners may be left as dead ends.
// These are removed, and what hangs on them goes to the walls in their line.
void PlanEdit::DropLeftBehind(Walls& gone) {
    const auto isOnWay = [&](const Wall& wall) {
        // Both ends must lie on the way that one corner took. If a corner goes from (0, 0) to (0,
        // 2), a wall from (0, 0) to (0, 1) lies on it.
        const auto lies = [&](Vec2 was, Vec2 now) {
            return was != now && IsOn(wall.Start(), was, now) && IsOn(wall.End(), was, now);
        };
        return std::ranges::any_of(changed_, [&](const WallEnds& each) {
            return each.wall != &wall && (lies(each.start, each.wall->Start()) || lies(each.end, each.wall->End()));
        });
    };
    // A lower wall was no piece of the straight one.
    Walls left = level_.GetLevel().GetFullHeightWalls(level_.GetLevel());
    std::erase_if(left, [&](const auto& wall) { return Holds(gone, wall.Get()) || !isOnWay(*wall); });
    for (size_t i = 0; i < left.size();) {
        const Ref<Wall> wall = left[i];
        std::array<Walls, 2> met;
        for (Wall* other : level_.GetLevel().Walls())
            for (const size_t end : {0, 1})
                if (other != wall && !Holds(gone, other) &&
                    IsOn(end ? wall->End() : wall->Start(), other->Start(), other->End()))
                    met[end].emplace_back(other);
        // The index is a truth value: the walls at the start, or those at the end if nothing meets
        // the start.
        const auto& next = met[met[0].empty()];
        const auto heir = std::ranges::find_if(next, [&](const auto& each) { return AreParallel(*each, *wall); });
        const auto wasFree = [&](Vec2 end) {
            return VectorUtils::Equal(end, met[0].empty() ? wall->Start() : wall->End());
        };
        // It stays if it is joined at both ends, if no wall in its line can take over, or if its
        // loose end was loose before the edit, as then somebody wanted it so.
        if ((!met[0].empty() && !met[1].empty()) || heir == next.end() || std::ranges::any_of(freeEnds_, wasFree)) {
            i++;
            continue;
        }
        gone.push_back(wall);
        // The next piece may be too short for what hangs on it; then it goes on in its line, but to no other room.
        const bool isStartNear =
            glm::distance((*heir)->Start(), wall->Center()) < glm::distance((*heir)->End(), wall->Center());
        WallTip tip{*heir, isStartNear ? ClickZone::End : ClickZone::Start};
        // Walks away from the removed wall and names one wall after another as a possible taker.
        // It stops at a bend, at a branch, at an open end, or when it comes round to the first
        // one.
        for (bool goesOn = true; goesOn;) {
            items_.Leave(wall, tip.wall);
            const auto beyond = tip.Siblings();
            goesOn = beyond.size() == 1 && beyond[0].wall != *heir &&
                     glm::dot(beyond[0].Outwards(), tip.Outwards()) < -.9999f;
            if (goesOn) tip = beyond[0].Other();
        }
        left.erase(left.begin() + long(i)), i = 0;  // the next one may be a dead end now
    }
}

// Looks for the wall that carries on where a shrunken one ends. The direction is taken from before
// the edit, because what is left of the wall is too short to tell. A wall that this edit didn't
// change gets none.
Ref<Wall> PlanEdit::NextInLine(const Wall& tiny) const {
    const auto was = std::ranges::find(changed_, &tiny, [](const WallEnds& each) { return each.wall.Get(); });
    if (was == changed_.end()) return nullptr;
    const Vec2 along = Normalized(was->end - was->start);
    const auto goesOn = [&](const Wall& other) {
        return other.Length() >= ShortestKept && std::abs(glm::dot(other.Vector(), along)) > .9999f &&
               (VectorUtils::Equal(other.Start(), tiny.Start()) || VectorUtils::Equal(other.End(), tiny.Start()));
    };
    const Walls next = level_.GetLevel().Walls().FindAll(goesOn);
    return next.empty() ? nullptr : next[0];
}

// What hangs on it comes to the end of the next one.
void PlanEdit::HandOn(const Wall& tiny, const Wall& next) const {
    // The entry must exist. NextInLine has found it already, so this may be called only after that
    // gave a wall.
    const auto was = std::ranges::find(changed_, &tiny, [](const WallEnds& each) { return each.wall.Get(); });
    // If the next wall runs the other way, its front looks to where the back of this one looked.
    // The faces are swapped then, so that things stay in the same room.
    const bool isTurned = glm::dot(was->end - was->start, next.Vector()) < 0;
    for (const bool isFront : {true, false}) {
        const auto &from = isFront ? tiny.Front() : tiny.Back(), &to = isFront != isTurned ? next.Front() : next.Back();
        if (!from || !to) continue;
        const bool isAtStart = VectorUtils::Equal(next.Start(), tiny.Start());
        // Positions count from the middle of a face, and the two faces count in opposite
        // directions. If a wall 3 long is met at its start, that is 1.5 on its front and -1.5 on
        // its back.
        const float end = next.Length() / 2 * (isAtStart == (to == next.Front()) ? 1.f : -1.f);
        for (const auto& item : from->Furniture().FindAll([](const Furniture&) { return true; })) {
            // Taken off the one face before it goes to the other, so that it doesn't hang on both.
            // Only the height is kept; KeepWithin later sees to it that it fits.
            from->Furniture().Remove(item);
            to->Furniture().Add(item);
            item->SetPosition({end, item->Position().Y});
        }
    }
}

// The walls at its two ends meet in its place, so that a room stays closed. Straight ones stay so: false when it is a
// step between two of them that this edit has made.
bool PlanEdit::DropTinyWalls() {
    auto& walls = level_.GetLevel().Walls();
    // Taken before the tips are moved, since those moves would add to the list walls that the user
    // didn't touch.
    const Walls changed = ChangedWalls();
    for (const auto& tiny : walls.FindAll([](const Wall& each) { return each.Length() < ShortestKept; })) {
        Vec2 place = tiny->Start();
        std::vector<WallTip> tips;
        for (Wall* wall : walls)
            for (const WallTip& tip : {WallTip{wall, ClickZone::Start}, WallTip{wall, ClickZone::End}}) {
                const bool isThere =
                    VectorUtils::Equal(tip.Point(), tiny->Start()) || VectorUtils::Equal(tip.Point(), tiny->End());
                if (wall == tiny || !isThere) continue;
                tips.push_back(tip);
                // A straight wall settles the coordinate across it and leaves the one along it
                // open. For a tiny wall from (2, 0) to (2.01, .01), a level wall at the first end
                // gives y = 0 and an upright one at the second gives x = 2.01. Both meet at (2.01,
                // 0) and stay straight.
                const int across = std::abs(wall->Vector().x) > std::abs(wall->Vector().y);
                if (IsOrthogonal(*wall)) place[across] = tip.Point()[across];
            }
        const auto carries = [](const WallSide* face) { return face && face->Openings().Count() > 0; };
        const Ref<Wall> next = NextInLine(*tiny);
        // A door or window can't be handed on like furniture, so a wall squeezed to nothing with
        // one in it fails the edit.
        if (next && std::ranges::any_of(tiny->Sides(), carries)) return false;  // it had no room
        if (next) HandOn(*tiny, *next);
        for (const WallSide* face : tiny->Sides())
            for (const auto& item : HungRow::ItemsOn(face))
                FitNotice::ShowLater({FitNotice::Gone(item, level_.GetLevel())});
        walls.Remove(tiny);
        for (const WallTip& tip : tips) {
            const bool wasStraight = IsOrthogonal(*tip.wall);
            tip.MoveTo(place);
            const bool isTurned = wasStraight && !IsOrthogonal(*tip.wall) && tip.wall->Length() >= ShortestKept;
            // Slanting is tolerated if the tiny wall was there untouched before, but not if this
            // edit made or squeezed it.
            if (isTurned && Holds(changed, tiny.Get())) return false;
        }
        // A room was pushed flat.
        for (const WallTip& tip : tips)
            if (!walls.FindAll([&](const Wall& other) { return IsInPlaceOf(*tip.wall, other); }).empty()) return false;
    }
    return true;
}

// A step between rooms, at a corner of thicker walls, is as thick as that wall in its line with which it leaves no
// niche.
void PlanEdit::FitSteps() {
    LevelPlan& plan = level_.Plan();
    for (Wall* wall : level_.GetLevel().Walls()) {
        if (wall->Length() > PlanLayout::LongestStep || wall->Locked() || plan.IsExteriorWall(*wall)) continue;
        // Counts the corners that the rooms around would have if the step were this thick. It
        // works on a copy of the depths, so trying a value changes nothing in the plan.
        const auto corners = [&](float depth) {
            size_t count = 0;
            for (const auto& each : plan.Around(wall->Front().Get())) {
                const RoomShape& shape = plan.Of(*each.room).shape;
                std::vector<float> depths = DepthsOf(shape.walls);
                for (size_t i = 0; i < depths.size(); i++)
                    if (shape.walls[i].Get() == wall) depths[i] = depth;
                count += FloorOutline(shape.shape, depths).Corners().size();
            }
            return count;
        };
        // The step's own thickness comes first and another must do strictly better, so on a tie it
        // stays as it is.
        float best = wall->Depth();
        for (const ClickZone end : {ClickZone::Start, ClickZone::End})
            for (const WallTip& next : WallTip{wall, end}.Siblings())
                if (AreParallel(*next.wall, *wall) && corners(next.wall->Depth()) < corners(best))
                    best = next.wall->Depth();
        const float before = wall->Depth();
        if (best == before) continue;
        WallItems beside(level_.GetLevel());
        // If the items beside it don't fit with the new thickness, the second round sets the old
        // one again.
        for (const float depth : {best, before}) {
            wall->SetDepth(depth);
            beside.Follow(Walls{wall}, {});
            if (beside.KeepWithin({wall}, nullptr)) break;
        }
    }
}

bool PlanEdit::DeriveRooms() {
    // Read before the rooms are applied, for afterwards the first room or the joining of the only
    // one couldn't be recognised.
    const bool wasEmpty = !rooms_.Largest(), hadOne = level_.GetLevel().Rooms().Count() == 1;
    const RoomOutlines::Result result = rooms_.Apply(items_.Moved());
    if (!result.isValid) return false;
    // The plan is brought up to date before the events are raised, so their handlers find the new
    // rooms in it.
    level_.Plan().Changed();
    level_.Plan().Settle();
    if (result.isChanged) NoteShapeChanged(), level_.UpdateRoomMarkersLater();

    const auto& rooms = level_.GetLevel().Rooms();
    if (SessionInfo* session = EditorHelper::Session())
        for (const auto& room : result.enclosed) session->newRoomsIndexes.push_back(rooms.IndexOf(room.Get()));
    if (wasEmpty && rooms.Count() == 1) LevelController::FirstRoomAdded.Raise(level_);
    if (hadOne && rooms.Count() > 1) LevelController::OnlyRoomJoined.Raise(level_);
    // Only the very first room of a level gets a light by itself, and not if it lies outdoors.
    if (wasEmpty && rooms.Count() == 1 && rooms[0]->RoomType() != RoomTypes::Outdoor)
        if (auto* ceiling = AbstractController::For<CeilingController>(rooms[0]->Ceiling().Get()))
            ceiling->AddDefaultLight();
    return true;
}

// ---- What is shown meanwhile -----------------------------------------------------------------------------------

bool PlanEdit::Preview(const WallChange& change) {
    // Clears what the last preview showed. The walls stay where the caller has moved them;
    // bringing them back is left to Restore.
    EndPreview();
    const bool isTurned = !PutBackTurned().empty();
    const WallCrossings crossings = FindCrossings(change);
    items_.Follow(ChangedWalls(), crossings);
    // These will be cut, covered or dropped, so it isn't asked whether their items fit on them as
    // they stand.
    Walls leaving;  // their items to others
    for (const auto& [wall, by] : crossings.covered) leaving.push_back(wall);
    for (const auto& [wall, points] : crossings.cuts) leaving.push_back(wall);
    // One with a wall in its line isn't listed, as DropTinyWalls may refuse it for what it
    // carries.
    for (const auto& wall : ChangedWalls())
        if (wall->Length() < ShortestKept && !NextInLine(*wall)) leaving.push_back(wall);
    std::optional<RoomOutlines::Preview> rooms;
    if (IsAllowed(change, crossings) && items_.HaveRoom(leaving))
        rooms = HasFreeEnd(change) || (crossings.IsEmpty() && !isTurned) ? rooms_.Follow(ChangedWalls())
                                                                         : rooms_.FollowAcross();
    if (rooms) {
        for (const auto& room : rooms->followed) NoteShapeChanged(), RoomFollowed.Raise(*room);
        ShowFloors(rooms->parts);
    } else {
        Refuse(change);
    }
    // A wall being drawn may close off a new room, whose floor is shown before there is a room for
    // it. This happens even if the rooms couldn't follow.
    if (HasFreeEnd(change) && MayCloseLoop(*change.wall, crossings)) ShowFloors(rooms_.WithoutRoom());
    SceneUpdates::DomainUpdate();
    return bool(rooms);
}

bool PlanEdit::Refuse(const WallChange& change) {
    // The list is overwritten, so EndPreview has to come first or earlier marks would stay. The
    // result is false throughout, which lets Apply return it directly.
    marked_ = {change.wall};
    if (change.moved == ClickZone::Start) marked_.insert(marked_.end(), change.atStart.begin(), change.atStart.end());
    if (change.moved == ClickZone::End) marked_.insert(marked_.end(), change.atEnd.begin(), change.atEnd.end());
    for (const auto& wall : marked_)
        if (auto* shown = AbstractController::For<Wall2DController>(wall.Get())) shown->SetBad(true);
    return false;
}

// It meets other walls in two places or more. Only then is it worth looking at all of them.
bool PlanEdit::MayCloseLoop(const Wall& wall, const WallCrossings& crossings) const {
    const auto* controller = AbstractController::For<WallController>(&wall);
    if (!controller) return false;
    size_t places = 0;
    // An end that is met counts once, however many walls are there. A wall that starts at another
    // and is cut at one point has 1 + 1 = 2 places and may close a loop.
    for (const Vec2 end : {wall.Start(), wall.End()}) places += controller->Map().IsMetAt(end, wall);
    for (const auto& [cut, points] : crossings.cuts)
        if (cut == &wall) places += points.size();
    return places >= 2;
}

void PlanEdit::ShowFloors(const std::vector<RoomOutlines::Part>& parts) {
    for (const auto& [outline, from] : parts) {
        // A part that comes from a room looks like that room's floor. Without one, or if its floor
        // isn't shown, it gets the finish of a new floor.
        const auto* like = AbstractController::For<FloorController>(from ? from->Floor().Get() : nullptr);
        const auto floor = SceneObject::Create("TEMP_FLOOR", &level_.Owner());
        floor->SetLayer(Layers::Floor2D);
        floor
            ->Add<MeshRenderer>(MeshUtils::CreateMeshFromVertices(outline),
                                like ? like->PlanMaterial() : FloorController::PlanFinish(rooms_.NewFloorFinish()))
            ->SetShadows(ShadowMode::Off);
        floors_.push_back(floor);
    }
}

void PlanEdit::EndPreview() {
    // The list is emptied before the floors are destroyed, so a second call finds nothing left to
    // do. The marks below are handled alike.
    for (const auto& floor : std::exchange(floors_, {}))
        if (floor) floor->Destroy();
    for (const auto& wall : std::exchange(marked_, {}))
        if (auto* shown = AbstractController::For<Wall2DController>(wall.Get())) shown->SetBad(false);
}

}  // namespace app
