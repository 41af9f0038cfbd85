/*
 * Measures one wall of the plan, then merges and thins out the measures of several.
 * WallMeasures::Of hands a wall to a Measurer, which turns its faces and openings into spans along
 * the wall, and the spans into SizeMarkerData. Joined links measures that meet in one line of the
 * same room, and RemoveInnerDubles drops inner ones that another measure already tells. In both,
 * empty `faces` mark a measure as used up until it is erased. Joined has to come first: before it,
 * an inner measure made for an outer wall has only an outer wall's face, and RemoveInnerDubles
 * would drop it.
 */
#include "app/editor/plan2d/WallMeasures.h"

#include <algorithm>

#include "app/editor/furniture/MarkersHelper.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallLengths.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"

namespace app {

namespace {

using Span = WallFootprint::Span;

constexpr float kSame = .001f, kJoinGap = .08f;  // metres
constexpr float kJoinCosine = .99939f;           // two degrees

// Collects the measures of one wall. Places along it are those of its footprint.
class Measurer {
public:
    explicit Measurer(const WallController& wall)
        : wall_(wall),
          shown_(WallLengths::Of(wall)),
          active_(wall.ActiveRoomSide() ? wall.ActiveRoomSide() : wall.Front()) {}

    // Good for one call: measures_ is never emptied, so a second call would append to the first
    // result.
    WallMeasures::List Run() {
        if (!shown_.any || (wall_.GetWall().IsHidden() && !wall_.IsExteriorWall())) return {};
        // The picture of one room has only its own.
        if (EditorHelper::isDesignProject2D && !EditorHelper::ViewedRoom().As<Level>() && !wall_.InActiveRoom())
            return {};
        // Must come before FaceOf, which copies its spans out of the footprint.
        footprint_ = wall_.Measured();
        const bool isFrontPrimary = wall_.Front()->IsPrimaryLength(),
                   isForward = WallLengths::IsForward(wall_, active_);
        // The second face gets the opposite direction, so that the two normals point away from
        // each other.
        primary_ = FaceOf(isFrontPrimary, isForward), secondary_ = FaceOf(!isFrontPrimary, !isForward);
        isSelected_ =
            shown_.partial || WallController::FindIn(EditorHelper::Selection()->ActiveController().Get()) == &wall_;

        const std::vector<Hole> holes = Holes();
        const bool hasStretches = !holes.empty() && shown_.partial;
        if (hasStretches) AddStretches(holes);
        // Totals are left out only where stretches stand in for them. A wall without openings
        // still gets its total when shown_.total is off.
        if (!shown_.total && hasStretches) return measures_;
        if (wall_.IsFloorplanInnerWall()) AddInnerTotals(hasStretches, !holes.empty());
        else AddTotals(hasStretches), AddBeyondInnerWall();
        return measures_;
    }

private:
    // For both faces the span runs along the wall's direction, from low to high. Only isOnRight
    // tells which way the measure is read.
    struct Face {
        WallSideController* controller = nullptr;
        Span span{};
        bool isOnRight = false;  // of the wall's direction
        bool isRoomsSide = false;
        float Length() const { return span.to - span.from; }
    };
    struct Hole {
        Span span;
        OpeningFurnitureController* opening;
    };

    Face FaceOf(bool isFront, bool isOnRight) const {
        return {isFront ? wall_.Front() : wall_.Back(), isFront ? footprint_.front : footprint_.back, isOnRight};
    }

    // Where a thick wall and a thin one meet it in one line, typed lengths may bring their faces into line instead.
    bool MayPart() const {
        // Walls .12 and .2 thick at one end differ by .08, more than the .04 allowed. An end
        // without siblings gives minus infinity, and so never counts.
        return std::ranges::any_of(std::array{ClickZone::Start, ClickZone::End}, [&](ClickZone end) {
            float thin = INFINITY, thick = 0;
            for (const WallTip& tip : WallTip{&const_cast<Wall&>(wall_.GetWall()), end}.Siblings())
                thin = std::min(thin, tip.wall->Depth()), thick = std::max(thick, tip.wall->Depth());
            return thick - thin > kJoinGap / 2;
        });
    }

    // As one sees it in its room.
    static Face ToCorners(Face face) {
        // A front face counts its places against the wall's direction, so both signs and ends are
        // swapped: -2 to 1.5 on the face becomes -1.5 to 2 along the wall.
        const WallStretch whole = face.controller->ExtentToCorner();
        face.span = face.controller->IsFront() ? Span{-whole.right, -whole.left} : Span{whole.left, whole.right};
        return face;
    }

    // Where that is all of the room's side, one types the room's size.
    Face AsRoomsSide(const Face& face) const {
        const AbstractRoomController* room = face.controller->ParentRoom();
        if (!wall_.IsExteriorWall() || wall_.ActiveRoomSide() || !room || room->IsLevel() ||
            !IsOrthogonal(wall_.GetWall()))
            return face;
        // In a room 4 m long, a face of 3.9 m that measures 4 m to the corners is replaced by the
        // longer span. If the face has 4 m already, it counts as the room's side only where
        // MayPart says so.
        Face whole = ToCorners(face);
        // The comparison serves as an index: 0 for a wall along x, 1 for one along y. This works
        // because slanted walls have returned above.
        const float size = Vec2(room->Size())[std::abs(wall_.GetWall().Vector().y) > .5f];
        whole.isRoomsSide =
            std::abs(size - whole.Length()) < kSame && (whole.Length() > face.Length() + kSame || MayPart());
        return whole.isRoomsSide ? whole : face;
    }

    // From the wall's start on; not those that reach beyond it.
    std::vector<Hole> Holes() const {
        std::vector<Hole> holes;
        const Span seen = wall_.Map().FootprintOf(wall_.GetWall()).front;
        for (auto* opening : active_->Openings().All<OpeningFurnitureController>()) {
            const WallHole hole = WallSideController::HoleOf(opening->GetOpening());
            const Span span = active_->IsFront() ? Span{-hole.right, -hole.left} : Span{hole.left, hole.right};
            if (span.from > seen.from - kSame && span.to < seen.to + kSame) holes.push_back({span, opening});
        }
        // AddStretches relies on this order: it takes the first hole as the nearest to the start
        // and then only goes forward.
        std::ranges::sort(holes, {}, [](const Hole& hole) { return hole.span.from; });
        return holes;
    }

    SizeMarkerData* Add(SizeMarkerData::Kind kind, const Face& face, Span span, bool isHigh = false) {
        // This also catches spans that run backwards, as between two overlapping openings, so
        // callers needn't test for them but must expect null.
        if (span.to - span.from < kSame) return nullptr;
        const WallFrame frame(wall_.GetWall());
        const Vec2 from = frame.ToPlan(FootprintPoint(span.from, 0)), to = frame.ToPlan(FootprintPoint(span.to, 0));
        // Start, end and normal turn together, so the normal is on the same hand of the way from
        // start to end for either face.
        const Vec2 along = wall_.GetWall().Vector() * (face.isOnRight ? 1.f : -1.f);
        measures_.push_back({.kind = kind,
                             .start = face.isOnRight ? from : to,
                             .end = face.isOnRight ? to : from,
                             .normal = {along.y, -along.x},
                             .thickness = wall_.GetWall().Depth(),
                             .length = span.to - span.from,
                             .isHigh = isHigh,
                             .isFloorplanInner = kind == SizeMarkerData::Whole && wall_.IsFloorplanInnerWall(),
                             .isSelected = isSelected_,
                             .isRoomsSide = face.isRoomsSide,
                             .faces = {face.controller}});
        // Points into the vector: use it before the next Add, which may move the elements.
        return &measures_.back();
    }
    void AddTotal(const Face& face, bool isHigh) { Add(SizeMarkerData::Whole, face, face.span, isHigh); }

    // Openings that overlap count as one. The other face differs only at the corners.
    void AddStretches(const std::vector<Hole>& holes) {
        // At a corner the two faces may end at different places, so the second face gets a stretch
        // of its own. For an inner wall it is left out when both are equally long.
        const auto addAtCorner = [&](Span first, Span second) {
            Add(SizeMarkerData::Stretch, primary_, first);
            const bool differs = std::abs((second.to - second.from) - (first.to - first.from)) > kSame;
            if (shown_.secondary && (differs || !wall_.IsFloorplanInnerWall()))
                Add(SizeMarkerData::Stretch, secondary_, second);
        };
        const Span primary = ToCorners(primary_).span, secondary = ToCorners(secondary_).span;
        // With openings at 1 to 2 and 1.5 to 2.5 on a wall from 0 to 4, the stretches are 0 to 1
        // and 2.5 to 4. Both openings still get their own measure.
        float reached = holes[0].span.from;
        addAtCorner({primary.from, reached}, {secondary.from, reached});
        for (const Hole& hole : holes) {
            Add(SizeMarkerData::Stretch, primary_, {reached, hole.span.from});
            if (auto* measure = Add(SizeMarkerData::Opening, primary_, hole.span)) measure->opening = hole.opening;
            reached = std::max(reached, hole.span.to);
        }
        addAtCorner({reached, primary.to}, {reached, secondary.to});
    }

    void AddTotals(bool isHigh) {
        AddTotal(AsRoomsSide(primary_), isHigh);
        if (shown_.secondary) AddTotal(secondary_, isHigh);
        // In the picture of a room whose side is several walls, others of which have doors or windows.
        const WallSideController* own = wall_.ActiveRoomSide();
        // Joined only links measures with the same isHigh. Without a high total here, the run of
        // high totals from neighbours with openings would break at this wall.
        if (EditorHelper::isDesignProject2D && !isHigh && own && WallLengths::GoesOnInRoom(*own) &&
            WallLengths::HasOpeningOnLine(*own))
            AddTotal(AsRoomsSide(primary_), true);
    }

    // Each face is measured in its own room.
    void AddInnerTotals(bool isHigh, bool hasOpenings) {
        const bool showsPrimary = !WallLengths::CanLeaveOutTotal(*primary_.controller);
        if (showsPrimary) AddTotal(primary_, isHigh);
        if (NeedsSecondary()) AddTotal(secondary_, isHigh);
        if (hasOpenings || !WallLengths::HasNeighbourWithStretches(wall_)) return;
        // Its part of the total beyond the neighbour's stretches.
        const auto goesOn = [](const Face& face) {
            return WallLengths::GoesOnInRoom(*face.controller) && WallLengths::HasOpeningOnLine(*face.controller);
        };
        if (showsPrimary && goesOn(primary_)) AddTotal(primary_, true);
        // Needs no test like showsPrimary: a face that goes on in its room has passed
        // NeedsSecondary already.
        if (goesOn(secondary_)) AddTotal(secondary_, true);
    }

    // Where a room is deeper than its neighbour, its side begins as an inner wall and goes on as an outer one.
    void AddBeyondInnerWall() {
        // The same face read the other way round, so that its normal points to the opposite side
        // and it can join the measure of the inner wall.
        const Face inner{primary_.controller, primary_.span, !primary_.isOnRight};
        if (!EditorHelper::isDesignProject2D || !wall_.IsExteriorWall() ||
            !WallLengths::GoesOnInRoom(*inner.controller, true))
            return;
        for (const bool isHigh : {false, true})
            if (!isHigh || WallLengths::HasOpeningOnLine(*inner.controller))
                if (auto* measure = Add(SizeMarkerData::Whole, inner, inner.span, isHigh))
                    measure->isFloorplanInner = true;
    }

    // A side that goes on in its room is needed for joining, even if it is as long as the primary
    // one. Otherwise it must differ in length or place, and not be one that can be left out.
    bool NeedsSecondary() const {
        const bool isSame = std::abs(primary_.Length() - secondary_.Length()) < kSame &&
                            std::abs(primary_.span.from - secondary_.span.from) < kSame;
        return WallLengths::GoesOnInRoom(*secondary_.controller) ||
               (!isSame && !WallLengths::CanLeaveOutTotal(*secondary_.controller));
    }

    const WallController& wall_;
    const WallLengths shown_;
    WallSideController* const active_;
    WallFootprint footprint_;
    Face primary_, secondary_;
    bool isSelected_ = false;
    WallMeasures::List measures_;
};

// Tested on each axis alone: points .07 apart in both x and y still meet, though they are almost
// .1 apart.
bool Meet(const Vec2& a, const Vec2& b) { return std::abs(a.x - b.x) < kJoinGap && std::abs(a.y - b.y) < kJoinGap; }

}  // namespace

bool SizeMarkerData::AreTheParallelSidesOfRectangle(const SizeMarkerData& other) const {
    const auto flat = [](Vec2 point) { return Vec3(point.x, 0, point.y); };
    return std::abs(length - other.length) < MarkersHelper::WallLengthEps &&
           MarkersHelper::AreTheParallelSidesOfRectangle(flat(other.start), flat(other.end), flat(start), flat(end));
}

// Measurer uses both faces and the selection without testing them, so a wall that lacks one gives
// an empty list.
WallMeasures::List WallMeasures::Of(const WallController& wall) {
    return wall.Front() && wall.Back() && EditorHelper::Selection() ? Measurer(wall).Run() : List();
}

WallMeasures::List WallMeasures::Joined(List measures, bool withStretches) {
    const auto mayJoin = [=](const SizeMarkerData& each) {
        return each.kind == SizeMarkerData::Whole || (withStretches && each.kind == SizeMarkerData::Stretch);
    };
    // By where they begin, so that each finds the next one without asking all.
    std::vector<std::pair<float, size_t>> starts;
    // Points that meet differ by less than kJoinGap in x and in y, so their sums differ by less
    // than twice that. The search window below therefore misses none; Meet sorts out distant
    // points with a similar sum.
    const auto keyOf = [](Vec2 point) { return point.x + point.y; };
    for (size_t i = 0; i < measures.size(); i++)
        if (mayJoin(measures[i])) starts.emplace_back(keyOf(measures[i].start), i);
    std::ranges::sort(starts);

    const auto takeNext = [&](SizeMarkerData& run) {
        const float key = keyOf(run.end);
        for (auto each = std::ranges::lower_bound(starts, std::pair(key - 2 * kJoinGap, size_t(0)));
             each != starts.end() && each->first < key + 2 * kJoinGap; ++each) {
            // Empty faces mean that another run has taken it. The kind isn't compared, so with
            // stretches a total and a stretch may join too.
            SizeMarkerData& next = measures[each->second];
            if (&next == &run || next.faces.empty() || next.isHigh != run.isHigh || !Meet(run.end, next.start) ||
                glm::dot(run.normal, next.normal) < kJoinCosine ||
                run.faces.back()->ParentRoom() != next.faces.front()->ParentRoom())
                continue;
            // A thin wall that meets them from one side lies between.
            run.length = withStretches ? glm::distance(run.start, next.end) : run.length + next.length;
            // One selected part makes the run selected, but a single part that isn't inner makes
            // it not inner.
            run.end = next.end, run.thickness = std::max(run.thickness, next.thickness);
            run.isSelected |= next.isSelected, run.isFloorplanInner &= next.isFloorplanInner;
            // Appended in order along the run, so that faces.back() is the one at its end when the
            // next candidate's room is compared.
            run.faces.insert(run.faces.end(), next.faces.begin(), next.faces.end());
            next.faces.clear();
            return true;
        }
        return false;
    };
    // The order of the list doesn't matter: a run begun midway keeps its start, so the measure
    // before it can still find it and take it whole.
    for (SizeMarkerData& run : measures)
        while (mayJoin(run) && !run.faces.empty() && takeNext(run)) {
        }
    // Only now, since `starts` holds indices into the list.
    std::erase_if(measures, [](const SizeMarkerData& each) { return each.faces.empty(); });
    for (SizeMarkerData& run : measures) {
        // Parts of unequal thickness may leave the run slightly askew. The end that lies further
        // in is moved out: at .03 the start moves by .03, at -.03 the end does. The length stays
        // as it was summed.
        const float aside = glm::dot(run.end - run.start, run.normal);
        if (std::abs(aside) < kJoinGap) (aside > 0 ? run.start : run.end) += run.normal * std::abs(aside);
    }
    return measures;
}

void WallMeasures::RemoveInnerDubles(List& measures) {
    for (SizeMarkerData& inner : measures) {
        const auto repeats = [&](const SizeMarkerData& other) {
            // Skipping those already emptied keeps one of two measures that repeat each other: the
            // first goes, and the second no longer finds it.
            if (&other == &inner || other.faces.empty() || other.kind == SizeMarkerData::Opening) return false;
            // A low inner measure gives way only to another low inner one across the room, a high
            // one to any total or stretch there. A high one also goes when another has the same
            // ends, as it would tell the same twice.
            const bool counts = inner.isHigh || (!other.isHigh && other.isFloorplanInner);
            const bool isBelow = inner.isHigh && Meet(inner.start, other.start) && Meet(inner.end, other.end);
            return isBelow || (counts && other.AreTheParallelSidesOfRectangle(inner));
        };
        // Of a side whose inner part is measured across the room.
        const bool isOnlyBeyond = std::ranges::all_of(
            inner.faces, [](const WallSideController* face) { return face->ParentWall()->IsExteriorWall(); });
        if (inner.isFloorplanInner && (isOnlyBeyond || std::ranges::any_of(measures, repeats))) inner.faces.clear();
    }
    // Erased after the loop, which holds references into the list while it compares.
    std::erase_if(measures, [](const SizeMarkerData& each) { return each.faces.empty(); });
}

}  // namespace app
