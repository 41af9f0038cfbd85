#include "app/editor/plan2d/RoomItems.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/CeilingController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/PlanLook.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// Metres. What is less in the way of something isn't; things may stand a little deeper than the top of what carries
// them.
constexpr float kSlack = .01f, kOnTop = .1f;
// Kitchens are laid out for the cabinets of one country. Elsewhere these are wider, and end so far in what is beside
// them.
constexpr float kInRow = .11f;
constexpr float kAtWall = .05f;

Vec2 InPlan(Point point, bool isAbove) { return {isAbove ? -point.X : point.X, point.Y}; }

std::vector<Vec2> At(std::vector<Vec2> shape, Vec2 place) {
    for (Vec2& corner : shape) corner += place;
    return shape;
}

// How far the one would have to go to leave the other; less than nothing if they are apart.
float DepthIn(const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    float least = INFINITY;
    for (const auto* shape : {&a, &b})
        for (size_t i = 0; i < shape->size(); i++) {
            const Vec2 along = Normalized((*shape)[(i + 1) % shape->size()] - (*shape)[i]), axis(along.y, -along.x);
            const auto first = FitInside::SpanAlong(a, axis), second = FitInside::SpanAlong(b, axis);
            least = std::min({least, first.second - second.first, second.second - first.first});
        }
    return least;
}

// From the middle of a box's back, which is between its second and its third corner, straight to the edge of the floor.
// Infinite where that isn't parallel to it: a row would get steps there.
float BehindBox(const std::vector<Vec2>& box, const std::vector<Vec2>& floor) {
    const Vec2 middle = (box[0] + box[2]) / 2.f, depth = box[1] - box[0], back = Normalized(depth),
               aside(-back.y, back.x);
    float least = INFINITY;
    bool isParallel = false;
    for (size_t i = 0; i < floor.size(); i++) {
        const Vec2 from = floor[i] - middle, to = floor[(i + 1) % floor.size()] - middle;
        const float left = glm::dot(aside, from), right = glm::dot(aside, to);
        if ((left < 0) == (right < 0)) continue;
        const float distance = glm::dot(back, glm::mix(from, to, left / (left - right)));
        if (distance <= 0 || distance >= least) continue;
        least = distance;
        isParallel = std::abs(glm::dot(back, Normalized(to - from))) < .01f;
    }
    return isParallel ? least - glm::length(depth) / 2 : INFINITY;
}

bool IsAsLarge(const std::vector<Vec2>& before, const std::vector<Vec2>& now) {
    return std::ranges::all_of(std::array{Vec2(1, 0), Vec2(0, 1)}, [&](Vec2 axis) {
        const auto [low, high] = FitInside::SpanAlong(before, axis);
        const auto [lowNow, highNow] = FitInside::SpanAlong(now, axis);
        return std::abs(highNow - lowNow - high + low) < 1e-3f;
    });
}

// Before this change of the plan, or after the last one.
std::vector<FitInside::Polygon> WallsKnownWithin(const Room& room) {
    const auto* shown = AbstractController::For<AbstractRoomController>(&room);
    return shown && shown->ParentLevel() ? shown->ParentLevel()->Plan().Of(room).covered
                                         : std::vector<FitInside::Polygon>();
}

std::vector<FitInside::Polygon> WallsOn(const std::vector<Vec2>& floor, const Level& level) {
    std::vector<FitInside::Polygon> covered;
    for (const Wall* wall : level.Walls())
        if (!wall->IsHidden() && wall->Height() >= level.Height() &&
            VectorUtils::PolygonContainsPoint(floor, wall->Center()))
            covered.push_back(LevelPlan::GroundUnder(*wall));
    return covered;
}

}  // namespace

Vec2 RoomItems::SlideOf(const std::vector<Vec2>& before, const std::vector<Vec2>& now) {
    Vec2 shift(0);
    for (const Vec2 axis : {Vec2(1, 0), Vec2(0, 1)}) {
        const auto [low, high] = FitInside::SpanAlong(before, axis);
        const auto [lowNow, highNow] = FitInside::SpanAlong(now, axis);
        if (std::abs(highNow - high - lowNow + low) < 1e-3f && std::abs(lowNow - low) > 1e-3f)
            shift += axis * (lowNow - low);
    }
    return shift;
}

RoomSlides RoomItems::SlidesTo(const std::vector<Place>& rooms) const {
    RoomSlides slides;
    for (const Place& room : rooms)
        if (const auto before = std::ranges::find(pickedUp_, room.room, &Place::room); before != pickedUp_.end())
            slides[room.room.Get()] = SlideOf(before->floor, room.floor);
    return slides;
}

void RoomItems::PickUp(const Place& room) {
    pickedUp_.push_back(room);
    Place before = room;
    before.within = WallsKnownWithin(*room.room);
    PickUp(before, *room.room->Floor(), false);
    PickUp(before, *room.room->Ceiling(), true);
}

void RoomItems::PickUp(const Place& room, const AbstractPlain& plain, bool isAbove) {
    for (Furniture* each : plain.Furniture()) {
        Item& item = items_.emplace_back(Item{each, room.room, isAbove});
        item.before = item.now = InPlan(each->Position(), isAbove);
        const auto* shown = AbstractController::For<DraggableFurnitureController>(each);
        if (!shown || !shown->ParentPlain()) continue;
        const ItemPlacement place = shown->DomainPlacement();
        const auto box = shown->CornersAt(place);
        const float surface = place.plain->ProjectTo3D(place.point).y;
        for (const size_t corner : {0, 1, 2, 3}) item.shape.push_back(Vec2(box[corner].x, box[corner].z) - item.now);
        const auto [low, high] = std::ranges::minmax(box, {}, &Vec3::y);
        item.bottom = low.y - surface, item.top = high.y - surface;
        item.wasInside = room.floor.size() > 2 && FitInside(room.floor, item.shape).Fits(item.now, kSlack);
        item.wasInWall = item.wasInside && !FloorFor(item, room).Fits(item.now, kSlack);
        if (const auto* carrier = item.bottom > kSlack ? Stacking(*shown).Carrier() : nullptr)
            item.below = &carrier->Item();
        const FurnitureInfo* kind = CatalogItemOf(*each);
        if (item.wasInside && !isAbove && !item.below && kind && kind->SupportsAutoRotate())
            item.behind = BehindBox(At(item.shape, item.now), room.floor);
    }
}

// A cabinet, say; none for doors and windows.
std::optional<RoomItems::Item> RoomItems::OnWall(const Ref<Furniture>& item, Vec3 way) {
    const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
    if (!shown || !shown->ParentPlain() || !shown->DomainPlacement().IsOnWall() || item.As<Opening>()) return {};
    Item found{item, nullptr, false};
    const auto box = shown->CornersAt(shown->DomainPlacement());
    const auto [low, high] = std::ranges::minmax(box, {}, &Vec3::y);
    const float floor = shown->ParentPlain()->ProjectTo3D({0, 0}).y;
    found.bottom = low.y - floor, found.top = high.y - floor;
    for (const size_t corner : {0, 1, 2, 3}) found.now += Vec2(box[corner].x, box[corner].z) / 4.f;
    for (const size_t corner : {0, 1, 2, 3}) found.shape.push_back(Vec2(box[corner].x, box[corner].z) - found.now);
    found.before = found.now - Vec2(way.x, way.z);
    return found;
}

void RoomItems::PutDown(std::vector<Place> rooms, Level& level,
                        const std::vector<std::pair<Ref<Furniture>, Vec3>>& onWalls) {
    for (Place& room : rooms) {
        room.within = WallsOn(room.floor, level);
        const auto known = WallsKnownWithin(*room.room);
        const auto isNew = [&](const auto& wall) { return std::ranges::find(known, wall) == known.end(); };
        const auto before = std::ranges::find(pickedUp_, room.room, &Place::room);
        if (before != pickedUp_.end()) room.shift = SlideOf(before->floor, room.floor);
        else if (std::ranges::any_of(room.within, isNew)) PickUp(room);
    }
    for (Item& item : items_) {
        const auto own = std::ranges::find(rooms, item.room, &Place::room);
        const Vec2 place = InPlan(item.item->Position(), item.isAbove);
        // A lamp in the middle of a ceiling has gone to the middle of the new one.
        if (own != rooms.end() && place == item.before && own->shift != Vec2(0))
            item.item->SetPosition(InPlan(place + own->shift, item.isAbove));
        item.before = item.now = InPlan(item.item->Position(), item.isAbove);
    }
    std::ranges::stable_sort(items_, {}, &Item::bottom);  // tables come before what stands on them
    std::vector<std::pair<Item*, Vec2>> pushed;           // by a wall, and to where
    for (Item& item : items_) {
        item.table = TableOf(item);
        item.home = item.table ? item.table->home : HomeOf(item, rooms);
        if (!item.home || !item.wasInside || item.table) continue;
        const FitInside floor = FloorFor(item, *item.home);
        if (floor.Fits(item.now, kSlack)) continue;
        auto place = floor.Nearest(item.now);
        if (!place) place = LeastOutside(item, *item.home), NoteIn(item.item, nullptr);
        if (place) pushed.emplace_back(&item, *place);
    }
    // Who has to go furthest was nearest to the wall.
    std::ranges::stable_sort(pushed, std::greater(),
                             [](const auto& each) { return glm::distance(each.second, each.first->before); });
    for (const auto& [item, place] : pushed)
        if (item->now == item->before) item->now = place, PushOthers(*item);
    std::vector<Item> cabinets;  // and what else is on walls, also where these stay
    for (const Wall* wall : level.Walls())
        for (const auto& face : {wall->Front(), wall->Back()})
            for (Furniture* each : face->Furniture()) {
                const auto moved =
                    std::ranges::find(onWalls, each, [](const auto& known) { return known.first.Get(); });
                auto cabinet = OnWall(each, moved == onWalls.end() ? Vec3(0) : moved->second);
                if (!cabinet) continue;
                if (moved != onWalls.end()) cabinet->home = PlaceOf(cabinet->now, rooms);
                if (cabinet->home) cabinet->before += cabinet->home->shift;
                if (cabinet->home && glm::distance(cabinet->now, cabinet->before) > kSlack) PushOthers(*cabinet);
                cabinets.push_back(*cabinet);
            }
    // Where a wall is gone, the next one is none that they stood at.
    const auto isThere = [&](const Place& each) {
        return each.room == &level || std::ranges::find(rooms, each.room, &Place::room) != rooms.end();
    };
    if (std::ranges::all_of(pickedUp_, isThere))
        for (Item& item : items_) FollowWall(item);
    for (Item& item : items_)
        if (item.table && item.home) KeepOnTable(item);

    for (const Item& item : items_) {
        // It may have been pushed into a room within that one.
        const Place* place = PlaceOf(item.now, rooms);
        const Ref<Room> home = place ? place->room : Ref<Room>(&level);
        // Unless it has gone there already: the history may have brought it back.
        if (home != item.room && SurfaceOf(*item.room, item.isAbove).Furniture().Remove(item.item))
            SurfaceOf(*home, item.isAbove).Furniture().Add(item.item);
        if (item.now == item.before) continue;
        item.item->SetPosition(InPlan(item.now, item.isAbove));
        for (const Item& other : items_)
            if (&other != &item) NoteMet(item, other);
    }
    for (const Item& cabinet : cabinets) {
        for (const Item& other : items_)
            if (!other.table && !other.below) NoteMet(other, cabinet);
        for (const Item& other : cabinets)  // on the wall that faces it
            if (cabinet.home) NoteMet(other, cabinet);
    }
    items_.clear();
    FitNotice::ShowLater(std::exchange(conflicts_, {}));
}

void RoomItems::PutDownAnew(std::vector<Place> rooms, Level& level,
                            const std::vector<std::pair<Ref<Furniture>, Vec3>>& onWalls) {
    const auto isOnShelf = [](const Item& item) {
        const auto* carrier = AbstractController::For<DraggableFurnitureController>(item.below);
        return item.below && (!carrier || !carrier->ParentPlain() || carrier->DomainPlacement().IsOnWall());
    };
    // In another room it has found its place by itself.
    const auto isSettled = [&](const Item& item) {
        const auto before = std::ranges::find(pickedUp_, item.room, &Place::room),
                   now = std::ranges::find(rooms, item.room, &Place::room);
        return item.isAbove &&
               (before == pickedUp_.end() || now == rooms.end() || !IsAsLarge(before->floor, now->floor));
    };
    std::erase_if(items_, [&](const Item& item) { return isSettled(item) || isOnShelf(item); });
    const auto isThere = [&](const Item& item) {
        return SurfaceOf(*item.room, item.isAbove).Furniture().Contains(item.item) &&
               InPlan(item.item->Position(), item.isAbove) == item.before;
    };
    const auto hasRoom = [&](const Ref<Room>& room) {
        return room == &level || std::ranges::find(rooms, room, &Place::room) != rooms.end();
    };
    if (std::ranges::all_of(items_, isThere) || !std::ranges::all_of(pickedUp_, hasRoom, &Place::room)) return;
    for (const Item& item : items_) {
        auto& own = SurfaceOf(*item.room, item.isAbove).Furniture();
        if (!own.Contains(item.item)) {
            for (const Place& place : rooms) SurfaceOf(*place.room, item.isAbove).Furniture().Remove(item.item);
            SurfaceOf(level, item.isAbove).Furniture().Remove(item.item);
            own.Add(item.item);
        }
        item.item->SetPosition(InPlan(item.before, item.isAbove));
    }
    PutDown(std::move(rooms), level, onWalls);
}

AbstractPlain& RoomItems::SurfaceOf(Room& room, bool isAbove) {
    return isAbove ? static_cast<AbstractPlain&>(*room.Ceiling()) : *room.Floor();
}

// What stood in a wall within its room may stay there, and a pillar may come to.
FitInside RoomItems::FloorFor(const Item& item, const Place& place) {
    const auto* kind = item.item->Info() ? item.item->Info()->item.Get() : nullptr;
    const bool isFree = item.wasInWall || (kind && kind->IsPrimitive());
    return {place.floor, item.shape, isFree ? std::vector<FitInside::Polygon>() : place.within};
}

// Where there is no room for it, this is the place at which it reaches into the walls the least: there it would fit if
// it were narrower or less deep; if need be, both.
std::optional<Vec2> RoomItems::LeastOutside(const Item& item, const Place& place) {
    if (item.shape.size() != 4) return {};
    const Vec2 middle = (item.shape[0] + item.shape[2]) / 2.f;
    const Vec2 width = (item.shape[1] - item.shape[0]) / 2.f, depth = (item.shape[2] - item.shape[1]) / 2.f;
    std::optional<Vec2> best;
    float least = INFINITY;
    const auto shrink = [&](float across, float along) {
        float fits = 0, tooLarge = 1;  // what is left of it
        for (int step = 0; step < 10; step++) {
            const float share = step == 0 ? .01f : (fits + tooLarge) / 2;
            const Vec2 x = width * glm::mix(1.f, share, across), y = depth * glm::mix(1.f, share, along);
            Item smaller = item;
            smaller.shape = {middle - x - y, middle + x - y, middle + x + y, middle - x + y};
            const auto nearest = FloorFor(smaller, place).Nearest(item.now);
            if (!nearest && step == 0) return;
            (nearest ? fits : tooLarge) = share;
            const float outside = (1 - share) * glm::length(width * across + depth * along);
            if (nearest && outside < least) least = outside, best = nearest;
        }
    };
    shrink(1, 0), shrink(0, 1);
    if (!best) shrink(1, 1);
    return best;
}

// The smallest room there; none outside.
const RoomItems::Place* RoomItems::PlaceOf(Vec2 point, const std::vector<Place>& rooms) {
    const Place* smallest = nullptr;
    float least = INFINITY;
    for (const Place& each : rooms) {
        const document::Outline outline = each.room->Shape();
        const float area = VectorUtils::GetPolygonArea(outline);
        if (area < least && VectorUtils::PolygonContainsPoint(outline, point)) smallest = &each, least = area;
    }
    return smallest;
}

// Where it stands; but what a wall has passed stays in its room as long as there is space for it.
const RoomItems::Place* RoomItems::HomeOf(const Item& item, const std::vector<Place>& rooms) {
    const Place* around = PlaceOf(item.before, rooms);
    const auto own = std::ranges::find(rooms, item.room, &Place::room);
    if (!around) return own == rooms.end() || !item.wasInside ? nullptr : &*own;
    const bool isPassed = own != rooms.end() && item.wasInside && &*own != around && !around->isNew;
    return isPassed && FloorFor(item, *own).Nearest(item.before) ? &*own : around;
}

// What is in its way goes before it, as far as there is room. The nearest comes first: what pushes something has gone
// as far as it goes.
void RoomItems::PushOthers(Item& first) {
    const Vec2 along = Normalized(first.now - first.before);
    std::vector<Item*> row{&first};
    for (Item& item : items_) {
        const bool stands = !item.table && !item.below;  // on the floor
        const Vec2 way = item.now - item.before;
        if (&item != &first && stands && item.home == first.home && item.wasInside &&
            glm::distance(way, along * glm::length(way)) < kSlack)
            row.push_back(&item);
    }
    std::ranges::stable_sort(
        row, {}, [&](const Item* item) { return FitInside::SpanAlong(At(item->shape, item->before), along).second; });
    for (const Item* pushing : row) {
        if (pushing->now == pushing->before) continue;
        for (Item* next : row) {
            if (!next->room) continue;  // it stays at its wall
            const float by = PushOf(*pushing, *next);
            const Vec2 place = next->before + along * by;
            if (by > glm::distance(next->now, next->before) && FloorFor(*next, *next->home).Fits(place, kSlack))
                next->now = place;
        }
    }
}

// What stood with its back to a wall that has moved away from it still does, if nothing has come between them.
void RoomItems::FollowWall(Item& item) {
    if (item.behind > kAtWall || item.table || !item.home || item.home->room != item.room || item.now != item.before)
        return;
    const float way = BehindBox(At(item.shape, item.now), item.home->floor) - item.behind;
    const Vec2 place = item.now + Normalized(item.shape[1] - item.shape[0]) * way;
    if (way < 1e-3f || !std::isfinite(way) || !FloorFor(item, *item.home).Fits(place, kSlack)) return;
    item.now = place;
    const auto isInWay = [&](const Item& other) {
        return &other != &item && other.home == item.home && other.bottom <= kSlack &&
               DepthIn(item, other, &Item::now) > std::max(0.f, DepthIn(item, other, &Item::before)) + kSlack;
    };
    if (std::ranges::any_of(items_, isInWay)) item.now = item.before;
}

// It goes along with that; where it doesn't fit then, to the nearest place that does, if that is on the table, too.
void RoomItems::KeepOnTable(Item& item) {
    const Item& table = *item.table;
    if (!item.wasInside && table.now == table.before) return;
    item.now = item.before + table.now - table.before;
    const FitInside floor = FloorFor(item, *item.home);
    if (floor.Fits(item.now, kSlack)) return;
    const auto nearest = floor.Nearest(item.now);
    if (nearest && VectorUtils::PolygonContainsPoint(At(table.shape, table.now), *nearest)) item.now = *nearest;
    else if (item.wasInside || !nearest) NoteIn(item.item, nullptr);
}

// How far it pushes the other one before it.
float RoomItems::PushOf(const Item& pushing, const Item& next) {
    const Vec2 way = pushing.now - pushing.before, along = Normalized(way);
    if (&pushing == &next || !AreLevel(pushing, next)) return 0;
    const float depth = DepthIn(pushing, next, &Item::before), slack = std::max(kSlack, depth + 1e-3f);
    if (!AreBeside(pushing, next, depth)) return 0;
    const auto first = FitInside::SpanAlong(At(pushing.shape, pushing.before), along),
               second = FitInside::SpanAlong(At(next.shape, next.before), along);
    const auto beside = FitInside::SpanAlong(At(pushing.shape, pushing.before), {along.y, -along.x}),
               other = FitInside::SpanAlong(At(next.shape, next.before), {along.y, -along.x});
    const bool isBefore =
        second.second > first.second && beside.first < other.second - slack && other.first < beside.second - slack;
    return isBefore ? glm::length(way) - std::max(0.f, second.first - first.second) : 0;
}

bool RoomItems::AreLevel(const Item& a, const Item& b) {
    const auto isRug = [](const Item& item) { return item.top - item.bottom < PlanLook::RugHeight; };
    return a.isAbove == b.isAbove && !a.shape.empty() && !b.shape.empty() && !isRug(a) && !isRug(b) &&
           std::min(a.top, b.top) > std::max(a.bottom, b.bottom) + kSlack;
}

bool RoomItems::AreBeside(const Item& a, const Item& b, float depth) {
    const auto isCabinet = [](const Item& item) {
        const FurnitureInfo* kind = CatalogItemOf(*item.item);
        return kind && (kind->IsBaseCabinet() || kind->IsWallCabinet());
    };
    return depth <= kSlack || (depth <= kInRow && (isCabinet(a) || isCabinet(b)));
}

float RoomItems::DepthIn(const Item& a, const Item& b, Vec2 Item::*when) {
    return AreLevel(a, b) ? app::DepthIn(At(a.shape, a.*when), At(b.shape, b.*when)) : 0;
}

// What it is seen standing on, else the highest thing around its foot.
const RoomItems::Item* RoomItems::TableOf(const Item& item) const {
    if (item.bottom <= kSlack) return nullptr;
    const Item* table = nullptr;
    for (const Item* each = items_.data(); each != &item; each++) {
        if (item.below == each->item.Get()) return each;
        if (each->isAbove == item.isAbove && item.bottom < each->top + kOnTop &&
            VectorUtils::PolygonContainsPoint(At(each->shape, each->before), item.before))
            table = each;
    }
    return table;
}

// Nobody misses the lamp that a new room comes with.
void RoomItems::NoteIn(const Ref<Furniture>& item, const Ref<Furniture>& other, float depth) {
    if (!CeilingController::IsDefaultLight(*item))
        conflicts_.push_back({item, [=] { return IsIn(item, other, depth); }});
}

void RoomItems::NoteMet(const Item& item, const Item& other) {
    const float now = DepthIn(item, other, &Item::now);
    if (now <= kSlack) return;
    const float before = std::max(0.f, DepthIn(item, other, &Item::before));
    if (now > before + kSlack && AreBeside(item, other, before)) NoteIn(item.item, other.item, before + kSlack);
}

bool RoomItems::IsIn(const Ref<Furniture>& item, const Ref<Furniture>& other, float depth) {
    const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
    const BasePlainController* plain = shown ? shown->ParentPlain() : nullptr;
    const AbstractRoomController* room = plain ? plain->ParentRoom() : nullptr;
    if (!room) return false;
    RoomItems there;
    there.PickUp({&room->GetRoom(), room->Shape()});
    for (const auto& each : {item, other})
        if (const auto cabinet = each ? OnWall(each, {}) : std::nullopt) there.items_.push_back(*cabinet);
    const auto find = [&](const Ref<Furniture>& which) { return std::ranges::find(there.items_, which, &Item::item); };
    const auto own = find(item), theirs = find(other);
    if (own == there.items_.end()) return false;
    return other ? theirs != there.items_.end() && DepthIn(*own, *theirs, &Item::now) > depth
                 : !own->wasInside || own->wasInWall || room->IsLevel();
}

}  // namespace app
