/*
 * Measures lengths that were typed into the plan and tells whether they still hold. A span comes
 * from a room's extent, from one wall face or from several faces in line, and keeps the typed
 * number beside a function that measures at each call. `Typed` collects those that hold,
 * `WithoutRepeats` drops doubles, and `Anew` builds a span again from the walls as they are after
 * a change. The numbers themselves are kept by rooms and faces; a span has a copy.
 */
#include "app/editor/plan2d/PlanSpan.h"

#include <algorithm>

#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/PlanStretch.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "document/core/Distance.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"

namespace app {

namespace {

constexpr float kNear = 1e-3f;  // metres

// A change that was taken back may have made other controllers.
float LengthNow(const Ref<WallSide>& face) {
    const auto* shown = AbstractController::For<WallSideController>(face.Get());
    return shown ? shown->GetLength(IChangeLengthController::Length) : 0;
}

// Two corners of a room in one line across `along`: what lies between them on one way leaves it by a step at most, or
// other walls go on there.
bool AreJoined(const Room* room, Vec2 a, Vec2 b, Vec2 along) {
    const auto* shown = AbstractController::For<AbstractRoomController>(room);
    if (!shown) return true;
    const std::vector<Vec2>& corners = shown->ParentLevel()->Plan().Of(*room).shape.shape;
    const auto indexOf = [&](Vec2 point) {
        const auto isThere = [&](Vec2 corner) { return VectorUtils::Equal(corner, point); };
        // A point that is no corner gets the index `count`, which the next check takes as joined.
        return size_t(std::ranges::find_if(corners, isThere) - corners.begin());
    };
    const size_t count = corners.size(), first = indexOf(a), last = indexOf(b);
    if (first == last || std::max(first, last) == count) return true;
    const auto isStraight = [&](size_t from, size_t to) {
        // Goes round in a circle and leaves out `to`: with 6 corners, from 4 to 1 it looks at 4, 5
        // and 0. `Repeats` has already compared both ends along that direction.
        for (size_t i = from; i != to; i = (i + 1) % count)
            if (std::abs(glm::dot(corners[i] - a, along)) > PlanLayout::LongestStep) return false;
        return true;
    };
    return isStraight(first, last) || isStraight(last, first) ||
           PlanStretch(shown->ParentLevel()->GetLevel(), along, PlanStretch::Slanted::Turn).AreTied(a, b);
}

}  // namespace

std::optional<PlanSpan> PlanSpan::Of(const Room& room, LevelController& level, int axis) {
    const RoomShape& shape = level.Plan().Of(room).shape;
    const size_t count = shape.walls.size();
    if (count < 3 || shape.shape.size() != count) return {};
    std::vector<WallTip> corners;
    std::vector<float> depths;
    for (size_t i = 0; i < count; i++) {
        const bool isForward = VectorUtils::Equal(shape.walls[i]->Start(), shape.shape[i]);
        corners.push_back({shape.walls[i], isForward ? ClickZone::Start : ClickZone::End});
        depths.push_back(shape.walls[i]->Depth());
    }
    // Holds its own copies, because `length` calls it after this method has returned. The corners
    // are asked of the wall tips each time, but the depths stay those of now: another thickness
    // needs a new span.
    const auto floorNow = [=] {
        std::vector<Vec2> outline;
        for (const WallTip& each : corners) outline.push_back(each.Point());
        return FloorOutline(outline, depths);
    };

    const FloorOutline floor = floorNow();
    const auto& points = floor.Corners();
    if (points.empty()) return {};
    const auto at = [&](size_t i) { return points[i % points.size()][axis]; };
    // Where it ends: rather a wall across than the point of a corner.
    const auto cornerAt = [&](float end) {
        // Any point at that end will do first, until one is found whose next point is there, too.
        // With 0, 0, 4, 4 along the axis, the end 4 gives index 2, since after index 3 comes 0
        // again.
        size_t found = points.size();
        for (size_t i = 0; i < points.size(); i++)
            if (std::abs(at(i) - end) < kNear && (found == points.size() || std::abs(at(i + 1) - end) < kNear))
                found = i;
        return shape.shape[floor.EdgeFrom(found)];
    };
    const auto extent = [axis](const std::vector<Vec2>& corners) {
        return Vec2(VectorUtils::GetPolygonSize(corners))[axis];
    };
    const auto [low, high] = std::ranges::minmax(points, {}, [&](Vec2 each) { return each[axis]; });
    return PlanSpan{.room = &const_cast<Room&>(room),
                    .along = axis == 0 ? Vec2(1, 0) : Vec2(0, 1),
                    .from = cornerAt(low[axis]),
                    .to = cornerAt(high[axis]),
                    .length = [=] { return extent(floorNow().Corners()); },
                    .typed = room.TypedSize()[axis]};
}

std::optional<PlanSpan> PlanSpan::Of(const WallSide& face) {
    auto* shown = AbstractController::For<WallSideController>(&face);
    if (!shown || !shown->ParentWall()) return {};
    const Wall& wall = shown->ParentWall()->GetWall();
    // The level itself and the outer side of a wall leave `room` empty, and then `OfLine` gives
    // none.
    const AbstractRoomController* room = shown->IsExternalWallSide() ? nullptr : shown->ParentRoom();
    const Ref<WallSide> side = &const_cast<WallSide&>(face);
    return PlanSpan{.room = room && !room->IsLevel() ? &room->GetRoom() : nullptr,
                    .face = side,
                    .along = wall.Vector(),
                    .from = wall.Start(),
                    .to = wall.End(),
                    .length = [side] { return LengthNow(side); },
                    .typed = face.TypedLength()};
}

std::optional<PlanSpan> PlanSpan::OfLine(const WallSide& face) {
    auto span = Of(face);
    if (!span || !span->room) return {};
    LevelController& level = *AbstractController::For<WallSideController>(&face)->ParentWall()->ParentLevel();
    const RoomShape& shape = level.Plan().Of(*span->room).shape;
    const size_t count = shape.wallSides.size();
    const size_t at = size_t(std::ranges::find(shape.wallSides, &face, &Ref<WallSide>::Get) - shape.wallSides.begin());
    if (at == count || shape.walls.size() != count || shape.shape.size() != count) return {};
    const auto goesOn = [&](size_t i) { return AreParallel(*shape.walls[i % count], *shape.walls[(i + 1) % count]); };
    // Starts one round further on, so that `first - 1` can't fall below zero; the limit keeps a
    // face from being taken twice. With 6 walls, face 0 and walls 5 and 1 in line with it, the
    // faces are 5, 0 and 1, from corner 5 to corner 2.
    size_t first = at + count, last = first;
    while (last - first + 1 < count && goesOn(first - 1)) first--;
    while (last - first + 1 < count && goesOn(last)) last++;
    if (first == last) return {};
    for (size_t i = first; i <= last; i++) span->line.push_back(shape.wallSides[i % count]);
    span->from = shape.shape[first % count], span->to = shape.shape[(last + 1) % count];
    span->along = Normalized(span->to - span->from);
    // `typed` is still what was typed for the one face, but is now compared with this sum.
    span->length = [line = span->line] {
        float sum = 0;
        for (const Ref<WallSide>& each : line) sum += LengthNow(each);
        return sum;
    };
    return span;
}

std::optional<PlanSpan> PlanSpan::Anew(LevelController& level) const {
    if (!face) return Of(*room, level, along.x < .5f);
    if (line.empty()) return Of(*face);
    // Where the line has parted, the longest face keeps its length, and not a step beside it.
    const auto lengthOf = [](const Ref<WallSide>& each) {
        const auto now = Of(*each);
        return now ? now->length() : 0;
    };
    const Ref<WallSide>& longest = std::ranges::max(line, {}, lengthOf);
    const auto whole = OfLine(*longest);
    // A face that has been left alone is measured alone. Either way `typed` is now that of the
    // longest face, which may differ from this span's.
    return whole ? whole : Of(*longest);
}

bool PlanSpan::IsHeld(LevelController& level) const {
    const auto now = Anew(level);
    // Compared exactly, as the number is copied and not computed: any difference means that
    // another one is held there.
    return now && now->typed == typed && now->IsAsTyped();
}

std::vector<PlanSpan> PlanSpan::Typed(LevelController& level) {
    std::vector<PlanSpan> spans;
    const auto add = [&](std::optional<PlanSpan> span) {
        if (!span || !span->IsAsTyped()) return false;
        spans.push_back(std::move(*span));
        return true;
    };
    for (const Room* room : level.GetLevel().Rooms())
        for (const int axis : {0, 1})
            if (room->TypedSize()[axis] > 0) add(Of(*room, level, axis));
    // Of two pieces in line, 2 and 3 metres long, the first one typed as 5 holds for the line;
    // typed as 2 it fails there and holds for the face alone.
    for (const Wall* wall : level.GetLevel().Walls())
        for (const auto& face : {wall->Front(), wall->Back()})
            if (face && face->TypedLength() > 0 && !add(OfLine(*face))) add(Of(*face));
    return spans;
}

std::vector<PlanSpan> PlanSpan::WithoutRepeats(const std::vector<PlanSpan>& typed) {
    std::vector<PlanSpan> kept;
    for (const PlanSpan& each : typed) {
        // The order decides which one stays, and `Typed` puts rooms before walls. Different
        // numbers for the same stretch are both kept.
        const auto isSame = [&](const PlanSpan& other) {
            return std::abs(other.typed - each.typed) < PlanLayout::Exact && other.Repeats(each);
        };
        if (std::ranges::none_of(kept, isSame)) kept.push_back(each);
    }
    return kept;
}

std::vector<PlanSpan> PlanSpan::LeftOfTyped(const Room& room, LevelController& level) {
    std::vector<PlanSpan> spans;
    for (const int axis : {0, 1}) {
        const auto whole = room.TypedSize()[axis] > 0 ? Of(room, level, axis) : std::nullopt;
        if (!whole || whole->IsAsTyped()) continue;
        for (const Ref<Wall>& wall : level.Plan().Of(room).shape.walls)
            for (const auto& face : {wall->Front(), wall->Back()}) {
                auto span = face ? Of(*face) : std::nullopt;
                if (!span || span->room != whole->room || std::abs(span->along[axis]) < 1 - 1e-5f) continue;
                // Only the span gets this number, not the face. If a niche has made a room typed
                // as 4 metres wide 4.6, a face along its width that still measures 4 is found
                // here.
                span->typed = whole->typed;
                if (span->IsAsTyped()) spans.push_back(std::move(*span));
            }
    }
    return spans;
}

bool PlanSpan::HasBent() const {
    // Compared with the last wall that was found, so a face whose controller is gone is passed
    // over. An empty line hasn't bent.
    const WallController* last = nullptr;
    for (const Ref<WallSide>& each : line) {
        const auto* shown = AbstractController::For<WallSideController>(each.Get());
        const WallController* wall = shown ? shown->ParentWall() : nullptr;
        if (wall && last && !AreParallel(wall->GetWall(), last->GetWall())) return true;
        if (wall) last = wall;
    }
    return false;
}

float PlanSpan::SettledLength() const {
    // With the typed length as the answer, a face without a controller can't fail `IsAsTyped` by
    // its length; a room without one gives 0.
    if (face) return AbstractController::For<WallSideController>(face.Get()) ? length() : typed;  // its wall is gone
    const auto* shown = AbstractController::For<AbstractRoomController>(room.Get());
    return shown ? Vec2(shown->Size())[along.x < .5f] : 0;
}

void PlanSpan::SetTyped(float metres) const {
    // What a change has removed comes back as it was when that is taken back: nobody would record this.
    if (!AbstractController::For<AbstractController>(face ? static_cast<DomainObject*>(face.Get()) : room.Get()))
        return;
    if (face) return face->SetTypedLength(metres);
    Vec2 sizes = room->TypedSize();
    sizes[along.x < .5f] = metres;
    room->SetTypedSize(sizes);
}

bool PlanSpan::IsReadAs(float metres, float typed, float spare) {
    constexpr float kMost = .0128f;  // metres: half an inch
    const auto text = [](float length) { return Distance(length).ToStringMeters(); };
    // `spare` leads away from the typed length: 3.996 against 4 with a spare of .001 is read as
    // 3.995. The limit is needed besides, as a coarse text could be the same for lengths further
    // apart.
    return std::abs(metres - typed) < kMost && text(metres + (metres > typed ? spare : -spare)) == text(typed);
}

float PlanSpan::NearestRead(float typed, float now, float spare) {
    if (IsReadAs(now, typed, spare)) return now;
    constexpr int kRounds = 14;
    // Halves the way between a length that will do and one that won't. With 4 typed and 4.1 now,
    // 4.05 is too far off and 4.025 comes next; 14 rounds leave about 6 micrometres of the .1. If
    // no middle reads right, the typed length is returned.
    float nearest = typed, further = now;
    for (int i = 0; i < kRounds; i++) {
        const float middle = (nearest + further) / 2;
        (IsReadAs(middle, typed, spare) ? nearest : further) = middle;
    }
    return nearest;
}

float PlanSpan::Held(float now, float typed) {
    const bool isExact = std::abs(now - typed) < PlanLayout::Exact;
    // A length that reads differently has to go back to the typed one. One that reads the same may
    // stay, or goes towards it just until `Exact` more wouldn't change the text.
    return isExact || !IsReadAs(now, typed) ? typed : NearestRead(typed, now, PlanLayout::Exact);
}

bool PlanSpan::IsSetAsTyped() const {
    // `held` is what the face or room has now, `typed` what this span was made with; they differ
    // once a length nearby has been set instead.
    const float now = SettledLength(), held = face ? face->TypedLength() : room->TypedSize()[along.x < .5f];
    return IsAsTyped() || (std::abs(now - held) < PlanLayout::Exact && IsReadAs(now, typed) && !HasBent());
}

bool PlanSpan::Repeats(const PlanSpan& other) const {
    // Beside a bay each piece of the front has its own end.
    const auto isSame = [&](Vec2 a, Vec2 b) {
        // Only the distance along the span counts, so those of two opposite walls can match. Two
        // faces must also have joined ends; the span of a whole room needn't.
        return std::abs(glm::dot(a - b, along)) < kNear && (!face || !other.face || AreJoined(room.Get(), a, b, along));
    };
    if (room != other.room || std::abs(glm::dot(along, other.along)) < 1 - 1e-5f) return false;
    return (isSame(from, other.from) && isSame(to, other.to)) || (isSame(from, other.to) && isSame(to, other.from));
}

}  // namespace app
