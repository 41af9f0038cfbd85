#include "app/editor/plan2d/WallItems.h"

#include <algorithm>

#include "app/editor/scene/WallFrame.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

namespace {

constexpr float kNear = .05f;  // metres

Vec2 IntoRoom(const Wall& wall, const WallSide* face) {
    return face == wall.Front().Get() ? wall.Normal() : -wall.Normal();
}

// Points on a face run along it from its middle.
Vec2 ToPlan(const Wall& wall, const WallSide& face, float x) {
    return WallFrame(wall).ToPlan(WallPoint(face.Center() - face.Vector() * x));
}
float ToFace(const Wall& wall, const WallSide& face, Vec2 plan) {
    return -glm::dot(Vec2(WallFrame(wall).ToWall(plan)) - face.Center(), face.Vector());
}

bool IsNiche(const Opening& opening) {
    return opening.Info() && opening.Info()->item && opening.Info()->item->IsNiche();
}

std::vector<Opening*> Mirrored(const WallSide& face) {
    std::vector<Opening*> openings;
    for (Opening* opening : face.Openings())
        if (!IsNiche(*opening)) openings.push_back(opening);
    return openings;
}

// The wall that stands at that place and runs the same way or the other.
Wall* WallAt(const Level& level, Vec2 place, Vec2 normal) {
    Wall* nearest = nullptr;
    float least = kNear;
    for (Wall* wall : level.Walls()) {
        if (std::abs(glm::dot(wall->Vector(), normal)) > .01f) continue;
        const Vec2 way = place - wall->Center();
        const float along = std::max(0.f, std::abs(glm::dot(way, wall->Vector())) - wall->Length() / 2);
        const float distance = std::max(along, std::abs(std::abs(glm::dot(way, normal)) - wall->Depth() / 2));
        if (distance < least) nearest = wall, least = distance;
    }
    return nearest;
}

template <class T>
void Move(DomainCollection<T>& from, DomainCollection<T>& to, const Ref<T>& item) {
    if (&from == &to) return;
    from.Remove(item);
    to.Add(item);
}

}  // namespace

void WallItems::Remember(const Wall& wall) {
    const auto add = [&](const Ref<WallSide>& face, Furniture* item, Opening* mirror) {
        const Point at = item->Position();
        items_.push_back({face, item, mirror, ToPlan(wall, *face, at.X), IntoRoom(wall, face.Get()), at.Y});
    };
    const auto &front = wall.Front(), &back = wall.Back();
    if (front && back) {
        // A door belongs to both faces; whoever moves one moves the other.
        const auto ours = Mirrored(*front), theirs = Mirrored(*back);
        for (size_t i = 0; i < std::max(ours.size(), theirs.size()); i++) {
            if (i < ours.size()) add(front, ours[i], i < theirs.size() ? theirs[i] : nullptr);
            else add(back, theirs[i], nullptr);
        }
    }
    for (const auto& face : {front, back}) {
        if (!face) continue;
        for (Opening* opening : face->Openings())
            if (IsNiche(*opening) || !front || !back) add(face, opening, nullptr);
        for (Furniture* item : face->Furniture()) add(face, item, nullptr);
    }
}

void WallItems::PutBack(const Level& level) {
    for (const Item& each : std::exchange(items_, {})) {
        Wall* wall = WallAt(level, each.place, each.normal);
        if (!wall) continue;
        const bool isFront = glm::dot(IntoRoom(*wall, wall->Front().Get()), each.normal) > 0;
        const Ref<WallSide> face = isFront ? wall->Front() : wall->Back(),
                            other = isFront ? wall->Back() : wall->Front();
        if (!face) continue;
        const Point place(ToFace(*wall, *face, each.place), each.height);
        if (const auto opening = each.item.As<Opening>()) {
            const bool isMoved = face != each.face;
            Move(each.face->Openings(), face->Openings(), opening);
            opening->SetPosition(place);
            if (!isMoved || !each.mirror || !each.mirror->Curtain() || !other) continue;
            // The new wall made a mirror image by itself, but what hangs before the old one is still wanted.
            const auto mirrors = Mirrored(*other), own = Mirrored(*face);
            const size_t rank = size_t(std::find(own.begin(), own.end(), opening.Get()) - own.begin());
            if (rank < mirrors.size()) mirrors[rank]->SetCurtain(Clone(*each.mirror->Curtain()));
        } else {
            Move(each.face->Furniture(), face->Furniture(), each.item);
            each.item->SetPosition(place);
        }
    }
}

}  // namespace app
