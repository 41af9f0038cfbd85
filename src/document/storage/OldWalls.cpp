/*
 * Rebuilds a level's walls as if they were drawn one after another. Each stored wall has its ends
 * pulled to walls already placed, is laid along a nearly parallel one, gives way where another
 * lies on the same line, and is cut at crossings so that pieces meet at their ends. The order in
 * the level matters, since earlier walls draw later ones; a second pass lets the early walls react
 * to the late ones. Furniture and openings are shifted along so that they stay in place.
 */
#include "document/storage/OldWalls.h"

#include <algorithm>

#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"

namespace document {

namespace {

constexpr float kLeast = .01f;    // metres: what is nearer touches, what is shorter is no wall
constexpr float kStraight = 5;    // degrees
constexpr int kMostWalls = 5000;  // a tangle is cut no further

// Pillars are left as they stand.
bool IsLong(const Wall& wall) { return wall.Length() - wall.Depth() > 1e-4f; }

// How far an end is drawn. From the default thickness upwards it is a tenth of the wall's length,
// at most twice that thickness: with 0.2, a wall of 3 gets 0.3 and one of 10 gets 0.4.
float MagnetLength(const Wall& wall) {
    const float thickness = ModelSettings::DefaultWallThickness();
    return wall.Length() >= thickness ? std::min(2 * thickness, wall.Length() / 10) : 2 * thickness;
}

// Places on a face count from its middle: on the front towards the wall's start, on the back towards its end.
Vec2 Along(const Wall& wall, bool isFront) { return isFront ? -wall.Vector() : wall.Vector(); }

void Move(Wall& wall, Vec2 start, Vec2 end) {
    const Vec2 before = wall.Center();
    wall.SetStartEnd(start, end);
    for (const bool isFront : {true, false}) {
        const WallSide& face = *(isFront ? wall.Front() : wall.Back());
        // Makes up for the moved middle from which items count. On a wall from 0 to 4 a front item
        // with X 0.5 hangs at 1.5; when the start goes to 1, the middle goes from 2 to 2.5, X
        // becomes 1, and the item still hangs at 1.5.
        const float shift = glm::dot(before - wall.Center(), Along(wall, isFront));
        const auto keep = [&](Furniture& item) { item.SetPosition({item.Position().X + shift, item.Position().Y}); };
        for (Furniture* item : face.Furniture()) keep(*item);
        for (Opening* opening : face.Openings()) keep(*opening);
    }
}

// Of a copy of a whole wall: what hangs between these distances from its start.
void KeepItemsBetween(const Wall& wall, float from, float to) {
    for (const bool isFront : {true, false}) {
        const auto thin = [&](auto& items) {
            for (int i = items.Count() - 1; i >= 0; --i) {
                const float distance = wall.Length() / 2 + (isFront ? -1.f : 1.f) * items[i]->Position().X;
                // The range includes its lower end and not its upper one, so an item exactly at a
                // cut goes to the second piece alone.
                if (distance < from || distance >= to) items.RemoveAt(i);
            }
        };
        const WallSide& face = *(isFront ? wall.Front() : wall.Back());
        thin(face.Furniture()), thin(face.Openings());
    }
}

// What hangs on one wall goes over to another on the same line, as far as that one reaches.
void HandOver(const Wall& from, const Wall& to) {
    const bool isSameWay = glm::dot(from.Vector(), to.Vector()) > 0;
    for (const bool isFront : {true, false}) {
        const float shift = glm::dot(from.Center() - to.Center(), Along(from, isFront));
        const auto hand = [&](auto& given, auto& taken) {
            for (const auto& item : given.FindAll([](const auto&) { return true; })) {
                const Point place(item->Position().X + shift, item->Position().Y);
                if (std::abs(place.X) > to.Length() / 2) continue;
                given.Remove(item);
                item->SetPosition(place);
                taken.Add(item);
            }
        };
        // When the walls run opposite ways, the front of one lies on the back of the other. Those
        // two faces count in the same direction, so X needs only the shift.
        const WallSide &face = *(isFront ? from.Front() : from.Back()),
                       &other = *(isFront == isSameWay ? to.Front() : to.Back());
        hand(face.Furniture(), other.Furniture()), hand(face.Openings(), other.Openings());
    }
}

}  // namespace

void OldWalls::Redraw(Level& level) {
    OldWalls drawing(level);
    const auto all = [&] { return level.Walls().FindAll([](const Wall&) { return true; }); };
    const auto stored = all();
    level.Walls().Clear();
    for (const auto& wall : stored) {
        if (IsLong(*wall)) drawing.Snap(*wall), drawing.Straighten(*wall);
        level.Walls().Add(wall);
        if (drawing.GiveWay(wall)) drawing.CutAtCrossings(wall);
    }
    // Now the earlier ones know the later ones too.
    for (const auto& wall : all())
        if (level.Walls().IndexOf(wall.Get()) >= 0 && IsLong(*wall) && drawing.Snap(*wall) && drawing.GiveWay(wall))
            drawing.CutAtCrossings(wall);
}

bool OldWalls::Snap(Wall& wall) const {
    const Vec2 start = Snapped(wall.Start(), wall), end = Snapped(wall.End(), wall);
    // Both ends may be drawn to the same corner; the wall then stays as it was. False also tells
    // Redraw's second pass that nothing has to be cut again.
    if ((start == wall.Start() && end == wall.End()) || glm::distance(start, end) < kLeast) return false;
    Move(wall, start, end);
    return true;
}

// To the nearest corner, else onto the nearest middle line.
Vec2 OldWalls::Snapped(Vec2 point, const Wall& wall) const {
    float least = MagnetLength(wall);
    std::optional<Vec2> nearest;
    const auto offer = [&](Vec2 magnet) {
        if (glm::distance(point, magnet) < least) least = glm::distance(point, magnet), nearest = magnet;
    };
    for (const Wall* other : level_.Walls())
        if (other != &wall) offer(other->Start()), offer(other->End());
    // A corner in reach wins over a middle line that is nearer: with a reach of 0.3, a corner at
    // 0.25 beats a line at 0.05.
    if (nearest) return *nearest;
    for (const Wall* other : level_.Walls()) {
        const float along = glm::dot(point - other->Start(), other->Vector());
        if (other != &wall && along >= 0 && along <= other->Length()) offer(other->Start() + other->Vector() * along);
    }
    return nearest.value_or(point);
}

void OldWalls::Straighten(Wall& wall) const {
    for (const Wall* other : level_.Walls()) {
        const float cosine = glm::dot(other->Vector(), wall.Vector());
        if (std::abs(cosine) <= std::cos(ToRadians(kStraight))) continue;
        const bool isSameWay = cosine > 0;
        const Vec2 way = other->Vector() * (isSameWay ? wall.Length() : -wall.Length());
        // Only a wall that runs along the other from a common end is turned, not one that carries
        // on beyond it. Beside one from (0,0) to (4,0), a wall from (0,0) to (3,0.1) is about 2
        // degrees off and is laid onto it with its length kept.
        if (AlmostEqual(wall.Start(), isSameWay ? other->Start() : other->End()))
            Move(wall, wall.Start(), wall.Start() + way);
        else if (AlmostEqual(wall.End(), isSameWay ? other->End() : other->Start()))
            Move(wall, wall.End() - way, wall.End());
    }
}

bool OldWalls::GiveWay(const Ref<Wall>& wall) {
    if (wall->Height() < level_.Height()) return true;
    for (const auto& other : level_.GetFullHeightWalls(level_)) {
        const auto isOnLine = [&](Vec2 point) {
            return std::abs(glm::dot(point - wall->Start(), wall->Normal())) < 1e-3f;
        };
        if (other == wall || !isOnLine(other->Start()) || !isOnLine(other->End())) continue;
        const auto distance = [&](Vec2 point) { return glm::dot(point - wall->Start(), wall->Vector()); };
        Vec2 near = other->Start(), far = other->End();
        if (distance(near) > distance(far)) std::swap(near, far);
        if (distance(far) < kLeast || distance(near) > wall->Length() - kLeast) continue;
        const bool coversStart = distance(near)<kLeast, coversEnd = distance(far)> wall->Length() - kLeast;
        if (!coversStart && !coversEnd) {
            HandOver(*other, *wall);
            level_.Walls().Remove(other);
            continue;
        }
        // Comes before the wall is removed or shortened, so that what hangs on the covered part
        // passes to the wall that stays there.
        HandOver(*wall, *other);
        if (coversStart && coversEnd) {
            level_.Walls().Remove(wall);
            return false;
        }
        // Keeps the uncovered part: a wall from 0 to 5 with another from -1 to 2 becomes 2 to 5.
        // The next comparison uses the new ends.
        Move(*wall, coversStart ? far : wall->Start(), coversStart ? wall->End() : near);
    }
    return true;
}

// A low wall cuts nothing and isn't cut.
void OldWalls::CutAtCrossings(const Ref<Wall>& wall) {
    if (wall->Height() < level_.Height()) return;
    std::vector<Vec2> own;
    for (const auto& other : level_.GetFullHeightWalls(level_)) {
        if (other == wall || level_.Walls().Count() > kMostWalls) continue;
        auto point = VectorUtils::SegmentsIntersection(wall->Start(), wall->End(), other->Start(), other->End(), kLeast,
                                                       VectorUtils::FloatEpsilon);
        if (!point) continue;
        for (const Vec2 end : {wall->Start(), wall->End(), other->Start(), other->End()})
            if (glm::distance(*point, end) < kLeast) point = end;
        // The wall's own cuts wait until the loop is done; cutting now would shorten it to its
        // first piece, and later crossings would be missed.
        own.push_back(*point);
        Cut(*other, {*point});
    }
    Cut(*wall, std::move(own));
}

// The wall itself becomes the first piece.
void OldWalls::Cut(Wall& wall, std::vector<Vec2> points) {
    const Vec2 start = wall.Start(), direction = wall.Vector();
    const auto distance = [&](Vec2 point) { return glm::dot(point - start, direction); };
    // From the far end backwards, since the wall keeps its start: cut at 2 and 4, one from 0 to 6
    // first gives off 4 to 6, then 2 to 4, and stays 0 to 2.
    std::ranges::sort(points, std::greater(), distance);
    for (const Vec2 point : points) {
        if (distance(point) < kLeast || distance(point) > wall.Length() - kLeast) continue;
        const Ref<Wall> piece = Clone(wall);
        // Both are thinned while still at full length, as distances count from the whole wall's
        // start.
        KeepItemsBetween(*piece, distance(point), INFINITY);
        KeepItemsBetween(wall, -INFINITY, distance(point));
        // Each keeps the end face that is still an end.
        piece->Right()->Furniture().Clear(), piece->Right()->Openings().Clear();
        wall.Left()->Furniture().Clear(), wall.Left()->Openings().Clear();
        // The piece goes first, because it needs the wall's end before that is drawn in.
        Move(*piece, point, wall.End());
        Move(wall, start, point);
        level_.Walls().Add(piece);
    }
}

}  // namespace document
