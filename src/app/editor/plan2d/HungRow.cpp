#include "app/editor/plan2d/HungRow.h"

#include <algorithm>

#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

namespace {

constexpr float kNone = 1e-5f, kSlack = .01f;  // metres; what is less in the way of something isn't

Vec2 InPlan(Vec3 world) { return {world.x, world.z}; }

std::vector<Furniture*> ItemsOn(const WallSide& face) {
    std::vector<Furniture*> items;
    for (Opening* opening : face.Openings()) items.push_back(opening);
    for (Furniture* item : face.Furniture()) items.push_back(item);
    return items;
}

// On the face; of a window with the curtain before it.
WallHole SpaceOf(const Furniture& item, const WallSideController& face) {
    const auto* opening = dynamic_cast<const Opening*>(&item);
    if (!opening) {
        const ItemPlacement place{const_cast<WallSideController*>(&face), item.Position(), 0, item.Rotation()};
        const FurnitureArea area = RoomObstacles::AreaAt(item, place);
        const Point foot = face.ProjectTo2D(area.position);
        return {foot.X - area.size.x / 2, foot.X + area.size.x / 2, foot.Y, foot.Y + area.size.y};
    }
    WallHole hole = WallSideController::HoleOf(*opening);
    if (const auto* curtain = AbstractController::For<DraggableFurnitureController>(opening->Curtain().Get())) {
        Box box;
        for (const Vec3 corner : curtain->GetBoxVertices()) {
            const Point at = face.ProjectTo2D(corner);
            box.Grow({at.X, at.Y, 0});
        }
        const float more = std::max(0.f, (box.Size().x - hole.right + hole.left) / 2);
        hole = {hole.left - more, hole.right + more, std::min(hole.foot, box.min.y), std::max(hole.top, box.max.y)};
    }
    return hole;
}

void CutOut(WallStretch taken, std::vector<WallStretch>& spaces) {
    std::vector<WallStretch> left;
    for (const WallStretch space : spaces)
        for (const WallStretch part : {WallStretch{space.left, std::min(space.right, taken.left)},
                                       WallStretch{std::max(space.left, taken.right), space.right}})
            if (part.right > part.left) left.push_back(part);
    if (!left.empty()) spaces = std::move(left);
}

float DistanceTo(WallStretch stretch, float x) { return std::max({stretch.left - x, x - stretch.right, 0.f}); }

}  // namespace

bool HungRow::Hangs(const Furniture& item) {
    const auto* variation = item.Info();
    return !dynamic_cast<const Opening*>(&item) || (variation && variation->item && variation->item->IsNiche());
}

HungRow::Places HungRow::PlacesOn(const Level& level) {
    Places places;
    for (const Wall* wall : level.Walls())
        for (const auto& side : {wall->Front(), wall->Back()}) {
            const auto* face = AbstractController::For<WallSideController>(side.Get());
            const auto items = face ? ItemsOn(*side) : std::vector<Furniture*>();
            if (items.empty()) continue;
            const WallStretch line = face->ExtentInLine();
            for (const Furniture* item : items) {
                const WallHole space = SpaceOf(*item, *face);
                const float half = (space.right - space.left) / 2, middle = (space.left + space.right) / 2;
                places[item] = {InPlan(face->ProjectTo3D({middle, 0})), std::min(half, middle - line.left),
                                std::min(half, line.right - middle)};
            }
        }
    return places;
}

HungRow::HungRow(const WallSideController& face, const Places& before) : right_(InPlan(face.Right())) {
    const WallStretch line = face.ExtentInLine();
    const Vec2 origin = InPlan(face.ProjectTo3D({0, 0}));
    const float middle = glm::dot(origin, right_);
    spaces_ = {{middle + line.left, middle + line.right}};
    for (const Wall* wall : face.ParentLevel()->GetLevel().Walls()) {
        const auto* shown = AbstractController::For<WallController>(wall);
        if (!shown) continue;
        if (!wall->IsHidden() && wall->Height() >= face.Side().Height()) EndAt(*wall, origin);
        for (const auto* each : {shown->Front(), shown->Back()}) {
            if (!each || !AlmostEqual(each->Normal(), face.Normal())) continue;
            const Vec2 way = InPlan(each->ProjectTo3D({0, 0})) - origin;
            const float along = glm::dot(way, right_);
            if (glm::distance(way, right_ * along) < .001f && (each == &face || DistanceTo(line, along) == 0))
                for (const Furniture* item : ItemsOn(each->Side())) Add(*each, *item, before);
        }
    }
    std::ranges::stable_sort(items_, {}, &Item::before);
    for (Item& item : items_) item.space = SpaceFor(item);
}

void HungRow::Add(const WallSideController& face, const Furniture& item, const Places& before) {
    const WallHole space = SpaceOf(item, face);
    const float half = (space.right - space.left) / 2, middle = (space.left + space.right) / 2;
    const float now = glm::dot(InPlan(face.ProjectTo3D({middle, 0})), right_);
    const auto known = before.find(&item);
    const auto [was, toLeft, toRight] = known == before.end() ? Place{right_ * now, half, half} : known->second;
    items_.push_back({const_cast<Furniture*>(&item), &face.ParentWall()->GetWall(), item.Position().X - now, space.foot,
                      space.top, half, glm::dot(was, right_), now, toLeft, toRight});
}

// A wall that meets the row from the room while no corner is there yet.
void HungRow::EndAt(const Wall& wall, Vec2 origin) {
    const Vec2 intoRoom(right_.y, -right_.x);
    const float start = glm::dot(wall.Start() - origin, intoRoom), end = glm::dot(wall.End() - origin, intoRoom);
    const float slope = std::abs(glm::dot(wall.Vector(), intoRoom));
    if (slope < .05f || std::min(start, end) > 0 || std::max(start, end) <= kNone) return;
    const float at = glm::dot(glm::mix(wall.Start(), wall.End(), start / (start - end)), right_),
                half = wall.Depth() / 2 / slope;
    const auto holds = [&](WallStretch space) { return space.left < at && at < space.right; };
    if (std::ranges::any_of(spaces_, holds)) CutOut({at - half, at + half}, spaces_);
}

// The nearest one in which there is room for it, if there is one beside doors and windows.
WallStretch HungRow::SpaceFor(const Item& item) const {
    const auto isTight = [&](WallStretch space) {
        return item.toLeft + item.toRight > space.right - space.left + kSlack;
    };
    std::vector<WallStretch> free = spaces_;
    for (const Item& other : items_)
        if (const float reach = LeastApart(item, other) - item.half; reach > 0 && !Hangs(*other.item))
            CutOut({other.now - reach, other.now + reach}, free);
    std::erase_if(free, isTight);
    return std::ranges::min(free.empty() ? spaces_ : free, {},
                            [&](WallStretch space) { return std::pair(isTight(space), DistanceTo(space, item.now)); });
}

std::vector<HungRow::Move> HungRow::Arrange() {
    const auto keepWithin = [](Item& item) {
        const float least = item.space.left + item.toLeft, most = item.space.right - item.toRight;
        item.now = least <= most + kNone ? std::clamp(item.now, least - kNone, most + kNone)
                                         : (item.space.left + item.space.right) / 2;
    };
    std::vector<Item*> row;
    for (Item& item : items_)
        if (Hangs(*item.item)) keepWithin(item), row.push_back(&item);
    // First to the right, then to the left.
    for (const float way : {1.f, -1.f}) {
        for (size_t i = 0; i < row.size(); i++)
            for (size_t j = 0; j < i; j++) {
                Item &next = *row[i], &pushing = *row[j];
                const float by = LeastApart(next, pushing) - (next.now - pushing.now) * way;
                if (by < kNone || next.space.left >= pushing.space.right || pushing.space.left >= next.space.right)
                    continue;
                next.now += by * way;
                keepWithin(next);
            }
        std::ranges::reverse(row);
    }
    std::vector<Move> moves;
    for (const Item& item : items_)
        if (const float x = item.now + item.shift; std::abs(x - item.item->Position().X) > kNone)
            moves.push_back({item.item, item.wall, x});
    return moves;
}

std::vector<Ref<Furniture>> HungRow::NoLongerFit() const {
    std::vector<Ref<Furniture>> items;
    for (const Item& item : items_) {
        const auto isIn = [&](const Item& other) {
            // Of two, the one that has gone further.
            const bool hasCome =
                !Hangs(*other.item) || std::abs(item.now - item.before) >= std::abs(other.now - other.before);
            return &item != &other && hasCome && std::abs(item.now - other.now) < LeastApart(item, other) - kSlack;
        };
        const bool isInWall =
            item.now < item.space.left + item.toLeft - kSlack || item.now > item.space.right - item.toRight + kSlack;
        if (Hangs(*item.item) && (isInWall || std::ranges::any_of(items_, isIn))) items.push_back(item.item);
    }
    return items;
}

bool HungRow::NoLongerFits(const Ref<Furniture>& item, const Places& before) {
    const auto* shown = AbstractController::For<AbstractController>(item.Get());
    const auto* face = shown ? dynamic_cast<WallSideController*>(shown->Parent()) : nullptr;
    const auto items = face ? HungRow(*face, before).NoLongerFit() : std::vector<Ref<Furniture>>();
    return std::ranges::find(items, item) != items.end();
}

float HungRow::LeastApart(const Item& a, const Item& b) {
    const bool areLevel = std::min(a.high, b.high) > std::max(a.low, b.low) + kSlack;
    return areLevel ? std::min(a.half + b.half, std::abs(a.before - b.before)) : 0;
}

}  // namespace app
