/*
 * Works out where the things hanging on a row of walls go after the walls have changed. PlacesOn
 * has to be called before the change; the constructor then gathers what hangs on the row and what
 * stands in its way, as boxes in the row's own coordinates, sorts them by their former places and
 * gives each a stretch between walls. Arrange pushes them apart within those stretches and returns
 * the moves without carrying them out. NoLongerFit judges the places held in the row: the present
 * ones, or the arranged ones once Arrange has run.
 */
#include "app/editor/plan2d/HungRow.h"

#include <algorithm>

#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/walls/WallController.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr float kNone = 1e-5f, kSlack = .01f;  // metres; what is less in the way of something isn't
constexpr float kNear = 1;                     // metres; nothing hangs further from its wall

Vec2 InPlan(Vec3 world) { return {world.x, world.z}; }

// Of a window with the curtain before it.
FurnitureArea AreaOf(const Furniture& item, const BasePlainController& surface) {
    const auto* opening = dynamic_cast<const Opening*>(&item);
    const auto* face = dynamic_cast<const WallSideController*>(&surface);
    if (!opening || !face)
        return RoomObstacles::AreaAt(
            item, {const_cast<BasePlainController*>(&surface), item.Position(), item.PlaneOffset(), item.Rotation()});
    WallHole hole = WallSideController::HoleOf(*opening);
    if (const auto* curtain = AbstractController::For<DraggableFurnitureController>(opening->Curtain().Get())) {
        Box box;
        for (const Vec3 corner : curtain->GetBoxVertices()) {
            const Point at = face->ProjectTo2D(corner);
            box.Grow({at.X, at.Y, 0});
        }
        // Half of what the curtain has over the hole goes to each side: a hole from 0 to 1 with a
        // curtain 1.6 wide becomes -.3 to 1.3.
        const float more = std::max(0.f, (box.Size().x - hole.right + hole.left) / 2);
        hole = {hole.left - more, hole.right + more, std::min(hole.foot, box.min.y), std::max(hole.top, box.max.y)};
    }
    constexpr float kDepth = .4f, kWorktop = .15f;  // a kitchen's may be a little higher than the sill
    // Raising the foot lets a worktop that ends up to 15 cm above the sill pass below the window;
    // a niche keeps its own foot.
    if (!HungRow::Hangs(item)) hole.foot += kWorktop;
    return {{hole.right - hole.left, hole.top - hole.foot, kDepth},
            face->ProjectTo3D({(hole.left + hole.right) / 2, hole.foot}),
            face->Angle()};
}

// Taking 2 to 3 out of 0 to 5 leaves 0 to 2 and 3 to 5. If nothing at all would be left the spaces
// stay as they were, so a list that had a stretch keeps one, which SpaceFor relies on.
void CutOut(WallStretch taken, std::vector<WallStretch>& spaces) {
    std::vector<WallStretch> left;
    for (const WallStretch space : spaces)
        for (const WallStretch part : {WallStretch{space.left, std::min(space.right, taken.left)},
                                       WallStretch{std::max(space.left, taken.right), space.right}})
            if (part.right > part.left) left.push_back(part);
    if (!left.empty()) spaces = std::move(left);
}

// A socket or a switch.
bool IsFixture(const Furniture& item) {
    const FurnitureInfo* kind = CatalogItemOf(item);
    return kind && kind->IsWallElectricity() && std::ranges::count(kind->Tags(), "WallSconces") == 0;
}

float DistanceTo(WallStretch stretch, float x) { return std::max({stretch.left - x, x - stretch.right, 0.f}); }

}  // namespace

// A niche is an Opening too, but it is pushed along the row like a cabinet.
bool HungRow::Hangs(const Furniture& item) {
    const auto* variation = item.Info();
    return !dynamic_cast<const Opening*>(&item) || (variation && variation->item && variation->item->IsNiche());
}

std::vector<Ref<Furniture>> HungRow::ItemsOn(const AbstractPlain* face) {
    std::vector<Ref<Furniture>> items;
    if (!face) return items;
    for (Opening* opening : face->Openings()) items.emplace_back(opening);
    for (Furniture* item : face->Furniture()) items.emplace_back(item);
    return items;
}

HungRow::Places HungRow::PlacesOn(const Level& level) {
    Places places;
    for (const Wall* wall : level.Walls())
        for (const auto& side : {wall->Front(), wall->Back()}) {
            const auto* face = AbstractController::For<WallSideController>(side.Get());
            const auto items = ItemsOn(side.Get());
            if (!face || items.empty()) continue;
            const WallStretch line = face->ExtentInLine();
            for (const auto& item : items) {
                const FurnitureArea area = AreaOf(*item, *face);
                // A cabinet .8 wide whose middle is .3 from the left end gets .3 instead of .4 to
                // the left, so it may go on sticking out by .1.
                const float half = area.size.x / 2, x = face->ProjectTo2D(area.position).X;
                places[item.Get()] = {InPlan(area.position), std::min(half, x - line.left),
                                      std::min(half, line.right - x)};
            }
        }
    for (const Room* room : LevelFurniture::RoomsOf(level))
        if (const auto* floor = AbstractController::For<BasePlainController>(room->Floor().Get()))
            for (const Furniture* item : room->Floor()->Furniture())
                places[item] = {InPlan(AreaOf(*item, *floor).position)};
    return places;
}

// The order of the three passes matters: the row's own things come first, since they settle
// hasMoved_, which Add asks about for those around the corner. Spaces are given out last, when all
// that stands in the way is known.
HungRow::HungRow(const WallSideController& face, const Places& before)
    : origin_(InPlan(face.ProjectTo3D({0, 0}))),
      right_(InPlan(face.Right())),
      intoRoom_(right_.y, -right_.x),
      spaces_(SpacesOn(face)) {
    const Level& level = face.ParentLevel()->GetLevel();
    const WallStretch line = face.ExtentInLine();
    const auto awayFrom = [&](Vec2 place) { return std::abs(glm::dot(place - origin_, intoRoom_)); };
    for (const Wall* wall : level.Walls()) {
        const auto* shown =
            awayFrom(wall->Center()) < wall->Depth() ? AbstractController::For<WallController>(wall) : nullptr;
        if (!shown) continue;
        for (const auto* each : {shown->Front(), shown->Back()}) {
            if (!each || !AlmostEqual(each->Normal(), face.Normal())) continue;
            const Vec2 way = InPlan(each->ProjectTo3D({0, 0})) - origin_;
            if (std::abs(glm::dot(way, intoRoom_)) > .001f) continue;
            // X counts from the origin of the face that carries the thing, so the distance between
            // the two origins is added before it is compared with this row. The face's own things
            // are taken wherever they are.
            for (const auto& item : ItemsOn(&each->Side()))
                if (each == &face || DistanceTo(line, glm::dot(way, right_) + item->Position().X) == 0)
                    Add(*each, *item, before);
        }
    }
    // The cabinets around the corner.
    for (const Wall* wall : level.Walls()) {
        const float start = glm::dot(wall->Start() - origin_, intoRoom_),
                    end = glm::dot(wall->End() - origin_, intoRoom_);
        // Passes over walls that lie wholly behind the row or begin more than a metre into the
        // room.
        if (std::min(start, end) > kNear || std::max(start, end) < 0) continue;
        for (const auto& side : {wall->Front(), wall->Back()})
            if (const auto* each = AbstractController::For<WallSideController>(side.Get());
                each && IsAroundCorner(*each))
                for (const Furniture* item : side->Furniture())
                    if (awayFrom(InPlan(each->ProjectTo3D(item->Position()))) < kNear + item->Width())
                        Add(*each, *item, before);
    }
    for (const Room* room : LevelFurniture::RoomsOf(level))
        if (const auto* floor = AbstractController::For<BasePlainController>(room->Floor().Get()))
            for (const Furniture* item : room->Floor()->Furniture()) {
                const Vec3 size = FurnitureDimensions::SizeOf(*item);
                // Half the diagonal is a rough reach for any rotation; Add tests the real box.
                if (awayFrom(item->Position()) < kNear + glm::length(Vec2(size.x, size.z)) / 2)
                    Add(*floor, *item, before);
            }
    std::ranges::stable_sort(items_, {}, &Item::before);
    for (Item& item : items_) item.space = SpaceFor(item);
}

bool HungRow::IsAroundCorner(const WallSideController& face) const {
    // The faces of a parallel wall give 0; more than .1 means that it is turned by about 6 degrees
    // or more.
    return std::abs(glm::dot(InPlan(face.Normal()), right_)) > .1f;
}

void HungRow::Add(const BasePlainController& surface, const Furniture& item, const Places& before) {
    const auto along = [&](Vec2 place) { return glm::dot(place - origin_, right_); };
    const FurnitureArea area = AreaOf(item, surface);
    Box box;
    for (const Vec3 corner : area.Corners())
        box.Grow({along(InPlan(corner)), corner.y, glm::dot(InPlan(corner) - origin_, intoRoom_)});
    const auto* face = dynamic_cast<const WallSideController*>(&surface);
    const bool isAroundCorner = face && IsAroundCorner(*face);
    if (isAroundCorner) face = nullptr;  // it stands in the way as a fridge does
    // What isn't on the row counts only if it comes within a metre of the wall, isn't wholly
    // behind it and is at least as high as a rug.
    if (!face && (box.min.z > kNear || box.max.z < 0 || box.Size().y < PlanLook::RugHeight)) return;
    const float now = along(InPlan(area.position)), half = box.Size().x / 2;
    const auto known = before.find(&item);
    // What is new has no former place, so it counts as not having moved and needs its full width.
    auto [was, toLeft, toRight] = known == before.end() ? Place{InPlan(area.position), half, half} : known->second;
    // Tiles stay where they are, and end where the wall does, unless that has passed their middle.
    const auto isOn = [&](WallStretch space) {
        constexpr float kThickest = .3f;  // a partition drawn right there has passed nothing
        return space.left - kThickest < now && now < space.right + kThickest;
    };
    // With nothing needed on either side, keepWithin holds only the middle of a tile inside its
    // space, so its edges may run past the end.
    if (item.Info() && item.Info()->IsWallPanel() && std::ranges::any_of(spaces_, isOn)) toLeft = toRight = 0;
    // Of two rows that meet, the one whose own wall has moved stays.
    if (isAroundCorner && hasMoved_ && std::abs(along(was) - now) < kSlack) return;
    // Only the row's own things can set this, as face is null for the others. Shifts along the row
    // don't count, just those across it by more than a centimetre.
    hasMoved_ |= face && std::abs(glm::dot(InPlan(area.position) - was, intoRoom_)) > kSlack;
    items_.push_back({const_cast<Furniture*>(&item), face, box, along(was), now, toLeft, toRight});
}

std::vector<WallStretch> HungRow::SpacesOn(const WallSideController& face) {
    const Vec2 origin = InPlan(face.ProjectTo3D({0, 0})), right = InPlan(face.Right()), intoRoom(right.y, -right.x);
    std::vector<WallStretch> spaces{face.ExtentInLine()};
    for (const Wall* wall : face.ParentLevel()->GetLevel().Walls()) {
        if (wall->IsHidden() || wall->Height() < face.Side().Height()) continue;
        const float start = glm::dot(wall->Start() - origin, intoRoom), end = glm::dot(wall->End() - origin, intoRoom);
        const float slope = std::abs(glm::dot(wall->Vector(), intoRoom));
        // A wall leaves the row alone if it runs within about 3 degrees of it, begins only further
        // into the room, or doesn't come out on the room's side. What passes has ends at different
        // distances, so the division below is never by zero.
        if (slope < .05f || std::min(start, end) > 0 || std::max(start, end) <= kNone) continue;
        // This is where the wall's middle line crosses the face. Half its thickness grows with the
        // slant: a wall .2 thick takes .1 to each side when it stands square, and .2 at 30 degrees
        // to the row.
        const float at = glm::dot(glm::mix(wall->Start(), wall->End(), start / (start - end)) - origin, right),
                    half = wall->Depth() / 2 / slope;
        CutOut({at - half, at + half}, spaces);
    }
    return spaces;
}

// The nearest one in which there is room for it, if there is one beside doors, windows and what stands there.
WallStretch HungRow::SpaceFor(const Item& item) const {
    const auto isTight = [&](WallStretch space) {
        return item.toLeft + item.toRight > space.right - space.left + kSlack;
    };
    std::vector<WallStretch> free = spaces_;
    // The reach is how much of the other thing's side is out of bounds. For a cabinet .8 wide and
    // a fridge .6 wide that were 1 m apart it is .7 - .4 = .3, just the fridge's half. Had they
    // been .5 apart, it would be .1, so that they may overlap as before. The item itself gives a
    // negative reach.
    for (const Item& other : items_)
        if (const float reach = LeastApart(item, other) - item.Half(); reach > 0 && !other.Hangs())
            CutOut({other.now - reach, other.now + reach}, free);
    std::erase_if(free, isTight);
    // A space that is wide enough wins over a nearer one that is too tight; among equals the
    // nearest is taken. If nothing beside the obstacles is wide enough, only the walls count.
    return std::ranges::min(free.empty() ? spaces_ : free, {},
                            [&](WallStretch space) { return std::pair(isTight(space), DistanceTo(space, item.now)); });
}

std::vector<HungRow::Move> HungRow::Arrange() {
    const auto keepWithin = [](Item& item) {
        const float least = item.space.left + item.toLeft, most = item.space.right - item.toRight;
        // The tolerance on both sides also keeps the lower bound of the clamp from exceeding the
        // upper one. What is too wide for its space goes to the middle of it.
        item.now = least <= most + kNone ? std::clamp(item.now, least - kNone, most + kNone)
                                         : (item.space.left + item.space.right) / 2;
    };
    std::vector<Item*> row;
    for (Item& item : items_)
        if (item.Hangs()) keepWithin(item), row.push_back(&item);
    // First to the right, then to the left.
    for (const float way : {1.f, -1.f}) {
        // Each thing is pushed by those before it. With .8 needed between A at 1.0 and B at 1.5, B
        // goes to 1.8. If a wall holds B at 1.6, the way back, in reversed order, moves A to .8.
        for (size_t i = 0; i < row.size(); i++)
            for (size_t j = 0; j < i; j++) {
                Item &next = *row[i], &pushing = *row[j];
                const float by = LeastApart(next, pushing) - (next.now - pushing.now) * way;
                // Things whose spaces don't overlap have a wall or an obstacle between them and
                // don't push each other.
                if (by < kNone || next.space.left >= pushing.space.right || pushing.space.left >= next.space.right)
                    continue;
                next.now += by * way;
                keepWithin(next);
            }
        std::ranges::reverse(row);
    }
    std::vector<Move> moves;
    for (const Item& item : items_)
        if (const float by = item.now - item.box.Center().x; item.Hangs() && std::abs(by) > kNone)
            moves.push_back({item.item, &item.face->ParentWall()->GetWall(), item.item->Position().X + by});
    return moves;
}

std::vector<Ref<Furniture>> HungRow::NoLongerFit() const {
    std::vector<Ref<Furniture>> items;
    for (const Item& item : items_) {
        const auto isIn = [&](const Item& other) {
            // Of two, the one that has gone further.
            const bool hasCome =
                !other.Hangs() || std::abs(item.now - item.before) >= std::abs(other.now - other.before);
            // LeastApart is no more than their former distance, so two things that overlapped
            // before are reported only if they have come closer by over a centimetre.
            return &item != &other && hasCome && std::abs(item.now - other.now) < LeastApart(item, other) - kSlack;
        };
        const bool isInWall =
            item.now < item.space.left + item.toLeft - kSlack || item.now > item.space.right - item.toRight + kSlack;
        if (item.Hangs() && (isInWall || std::ranges::any_of(items_, isIn))) items.push_back(item.item);
    }
    return items;
}

bool HungRow::NoLongerFits(const Ref<Furniture>& item, const Places& before) {
    const auto* shown = AbstractController::For<AbstractController>(item.Get());
    const auto* face = shown ? dynamic_cast<WallSideController*>(shown->Parent()) : nullptr;
    // The row is built afresh and not arranged, so the item is judged where it hangs now. One that
    // isn't on a wall face gives false.
    const auto items = face ? HungRow(*face, before).NoLongerFit() : std::vector<Ref<Furniture>>();
    return std::ranges::find(items, item) != items.end();
}

float HungRow::LeastApart(const Item& a, const Item& b) {
    constexpr float kFlat = .001f;  // two sockets are no deeper than the slack
    const auto overlap = [&](int axis, float slack) {
        return std::min(a.box.max[axis], b.box.max[axis]) > std::max(a.box.min[axis], b.box.min[axis]) + slack;
    };
    // They meet only if they share both height and depth. Two halves of .4 and .3 ask for .7, or
    // for .5 if that is how far apart they were.
    if (overlap(1, kSlack) && overlap(2, IsFixture(*a.item) && IsFixture(*b.item) ? kFlat : kSlack))
        return std::min(a.Half() + b.Half(), std::abs(a.before - b.before));
    const auto staysAlone = [](const Item& item) {
        return IsFixture(*item.item) || RoomObstacles::IsPanel(*item.item);
    };
    // Minus infinity means that no distance is too small, so neither pushes the other. With 0 the
    // middles may come together but not change sides.
    return staysAlone(a) || staysAlone(b) ? -INFINITY : 0;
}

}  // namespace app
