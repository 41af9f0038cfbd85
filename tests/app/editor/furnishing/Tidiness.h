#pragma once

#include <set>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/base/Text.h"

namespace app {

// What is wrong with how things stand on a level: something in a wall, in the air, or inside another thing. It measures
// what is drawn, triangle by triangle, and asks nothing of the code that puts things there.
class Tidiness {
public:
    using Faults = std::set<std::string>;

    // `heedsEdges`: what stands at the edge of its bench may reach into the wall behind that.
    static Faults Of(const Level& level, bool heedsEdges = true) {
        const std::vector<Thing> things = On(level);
        Faults faults;
        for (const Thing& thing : things) {
            if (thing.mayBeBuiltIn) continue;
            for (const Wall* wall : level.Walls())
                if (const Body body = BodyOf(*wall, thing.floor); !wall->IsHidden() &&
                                                                  thing.body.DepthIn(body) > .02f &&
                                                                  !(heedsEdges && IsAtEdgeBefore(body, thing, things)))
                    faults.insert(thing.name + " stands in a wall");
            if (thing.isRaised && !IsHeld(thing, things)) faults.insert(thing.name + " hangs in the air");
            for (const Thing& other : things)
                if (&other < &thing && thing.body.DepthIn(other.body) > .02f && !RestsOn(thing, other) &&
                    !RestsOn(other, thing) && !IsAbove(thing, other) && !IsAbove(other, thing))
                    faults.insert(thing.name + " is in " + other.name);
        }
        return faults;
    }
    // What has come since then. `held`: a hand has put it down, and may have put it, with what it carries, into another
    // thing.
    static std::string Since(const Faults& before, const Level& level, const Ref<Furniture>& held = nullptr) {
        std::vector<std::string> added, moved;
        const std::vector<Thing> things = On(level);
        for (const Thing& carrier : things)
            for (const Thing& thing : things)
                if (held && carrier.name == NameOf(held) && (&thing == &carrier || RestsOn(thing, carrier)))
                    moved.push_back(thing.name);
        const auto isByHand = [&](const std::string& fault) {
            return Contains(fault, " is in ") &&
                   std::ranges::any_of(moved, [&](const auto& name) { return Contains(fault, name); });
        };
        for (const auto& fault : Of(level))
            if (!before.contains(fault) && !isByHand(fault)) added.push_back(fault);
        return Join(added, ", ");
    }
    // Its caption and a number that it keeps.
    static std::string NameOf(const Ref<Furniture>& item) {
        static auto* known = new std::vector<Ref<Furniture>>();
        auto found = std::ranges::find(*known, item);
        if (found == known->end()) found = known->insert(found, item);
        return Concat(CatalogItemOf(*item)->DefaultCaption(), " #", found - known->begin(), ".");
    }

private:
    // A box with its own directions, or an upright cylinder.
    struct Body {
        Vec3 center{0}, half{0};
        std::array<Vec3, 3> axes{kRight, kUp, kForward};
        bool isRound = false;

        float Reach(Vec3 axis) const {
            if (isRound)
                return std::max(half.x, half.z) * glm::length(Vec2(axis.x, axis.z)) + half.y * std::abs(axis.y);
            float reach = 0;
            for (int i = 0; i < 3; i++) reach += half[i] * std::abs(glm::dot(axes[size_t(i)], axis));
            return reach;
        }
        // Level, from the nearest place in it.
        Vec3 WayTo(Vec3 point) const {
            Vec3 way = point - center;
            for (size_t i = 0; i < 3 && !isRound; i++)
                way -= axes[i] * std::clamp(glm::dot(point - center, axes[i]), -half[int(i)], half[int(i)]);
            return Normalized(Vec3(way.x + 1e-4f, 0, way.z));
        }
        // How far the one would have to move to leave the other; 0 or less when they are apart.
        float DepthIn(const Body& other) const {
            const Vec3 way = center - other.center;
            float least = INFINITY;
            for (const auto [body, next] : {std::pair(this, &other), std::pair(&other, this)})
                for (const Vec3 axis : body->isRound ? std::array{next->WayTo(body->center), kUp, kUp} : body->axes)
                    least = std::min(least, Reach(axis) + other.Reach(axis) - std::abs(glm::dot(way, axis)));
            return least;
        }
        float Foot() const { return center.y - Reach(kUp); }
        float Top() const { return center.y + Reach(kUp); }
    };
    struct Thing {
        std::string name;
        const DraggableFurnitureController* shown;
        Body body;
        float floor;  // of its level
        bool isRaised, mayBeBuiltIn;
    };

    static std::vector<Thing> On(const Level& level) {
        std::vector<Thing> things;
        for (const auto& item : LevelFurniture::FindAll(level)) Add(things, item);
        return things;
    }
    static void Add(std::vector<Thing>& things, const Ref<Furniture>& item) {
        const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
        const FurnitureInfo* kind = CatalogItemOf(*item);
        if (!shown || !kind || shown->Whole() || kind->IsOpening() || kind->IsPlinthOrCeilingMolding()) return;
        const auto box = shown->GetBoxVertices();
        const Vec3 sides[] = {box[0] - box[3], box[0] - box[5], box[0] - box[1]};
        Thing thing{NameOf(item), shown, {(box[0] + box[7]) / 2.f}};
        for (int i = 0; i < 3; i++)
            thing.body.half[i] = glm::length(sides[i]) / 2, thing.body.axes[size_t(i)] = Normalized(sides[i]);
        thing.body.isRound = kind->IsRounded() && !shown->DomainPlacement().IsOnWall();
        if (thing.body.Reach(kUp) < .015f) return;  // a rug, a panel
        if (kind->IsParasol() || (thing.body.Reach(kUp) > 1.5f && std::ranges::count(kind->Tags(), "StandPlant")))
            thing.body.half.x = thing.body.half.z = .2f;  // one sits below a tree
        thing.floor = shown->ParentLevel()->GetAltitude();
        thing.isRaised = shown->DomainPlacement().IsOnFloor() && thing.body.Foot() > thing.floor + .02f;
        thing.mayBeBuiltIn = kind->IsPrimitive();
        things.push_back(thing);
    }

    static Body BodyOf(const Wall& wall, float floor) {
        const Vec2 center = wall.Center(), way = wall.Vector();
        const Vec3 along(way.x, 0, way.y);
        return {{center.x, floor + wall.Height() / 2, center.y},
                Vec3(wall.Length(), wall.Height(), wall.Depth()) / 2.f,
                {along, kUp, glm::cross(along, kUp)}};
    }

    // Of what is drawn of the thing, straight below that point.
    static float HeightBelow(const Thing& thing, Vec3 from) {
        float highest = -INFINITY;
        for (const MeshRenderer* renderer : thing.shown->Owner().GetAllBelow<MeshRenderer>()) {
            const auto mesh = renderer->SharedMesh();
            const Box bounds = renderer->WorldBounds();
            if (!mesh || renderer->Owner().Layer() == Layers::WireFurniture ||
                Contains(renderer->Owner().Name(), "_shadow") || from.x < bounds.min.x || from.x > bounds.max.x ||
                from.z < bounds.min.z || from.z > bounds.max.z || from.y < bounds.min.y)
                continue;
            const Mat4& matrix = renderer->Owner().WorldMatrix();
            for (const auto& part : mesh->parts)
                for (size_t i = 0; i + 2 < part.size(); i += 3) {
                    Vec3 corners[3];
                    for (size_t k = 0; k < 3; k++) corners[k] = Vec3(matrix * Vec4(mesh->positions[part[i + k]], 1));
                    const auto edge = [&](int a, int b) {
                        const Vec3 way = corners[b] - corners[a], to = from - corners[a];
                        return way.x * to.z - way.z * to.x;
                    };
                    const float weights[] = {edge(1, 2), edge(2, 0), edge(0, 1)};
                    const float sum = weights[0] + weights[1] + weights[2];
                    const auto [least, most] = std::minmax({weights[0], weights[1], weights[2]});
                    if (std::abs(sum) < 1e-9f || (least < 0 && most > 0)) continue;
                    const float y =
                        (corners[0].y * weights[0] + corners[1].y * weights[1] + corners[2].y * weights[2]) / sum;
                    if (y <= from.y) highest = std::max(highest, y);
                }
        }
        return highest;
    }

    // Along its foot from the middle on, dense enough to meet the narrow edge of a worktop before a sink.
    static std::vector<float> Along(float half) {
        constexpr float kNarrow = .07f;
        const float reach = .7f * half, steps = std::max(2.f, std::ceil(reach / kNarrow));
        std::vector<float> ways{0};
        for (float i = 1; i <= steps; i++) ways.insert(ways.end(), {-reach * i / steps, reach * i / steps});
        return ways;
    }
    // Some of its foot lies on the other one.
    static bool RestsOn(const Thing& thing, const Thing& other) {
        constexpr float kYields = .03f;  // cushions do
        if (thing.body.Foot() < other.body.Foot() + .01f) return false;
        for (const float x : Along(thing.body.half.x))
            for (const float z : Along(thing.body.half.z)) {
                const Vec3 way = thing.body.axes[0] * x + thing.body.axes[2] * z;
                const Vec3 point(thing.body.center.x + way.x, thing.body.Foot() + kYields, thing.body.center.z + way.z);
                if (HeightBelow(other, point) > point.y - 2 * kYields) return true;
            }
        return false;
    }
    // A television that was turned on a narrow bench comes off the wall behind that until it would fall.
    static bool IsAtEdgeBefore(const Body& wall, const Thing& thing, const std::vector<Thing>& things) {
        if (!thing.isRaised) return false;
        const float side = glm::dot(thing.body.center - wall.center, wall.axes[2]);
        const Vec3 away = wall.axes[2] * (side < 0 ? -1.f : 1.f);
        return std::ranges::any_of(things, [&](const Thing& other) {
            const Vec3 next = thing.body.center + away * .01f - other.body.center;
            const auto isBeyond = [&](size_t i) {
                return std::abs(glm::dot(next, other.body.axes[i])) > other.body.half[int(i)];
            };
            return other.shown != thing.shown && RestsOn(thing, other) && (isBeyond(0) || isBeyond(2));
        });
    }
    // The box of a bed is as high as its headboard: a table's top may reach over the mattress. That of a corner sofa
    // holds free floor.
    static bool IsAbove(const Thing& thing, const Thing& other) {
        constexpr int kSteps = 8;
        for (int x = -kSteps; x <= kSteps; x++)
            for (int z = -kSteps; z <= kSteps; z++) {
                const Vec3 way = (thing.body.axes[0] * (thing.body.half.x * float(x)) +
                                  thing.body.axes[2] * (thing.body.half.z * float(z))) /
                                 float(kSteps);
                if (HeightBelow(other, thing.body.center + way + kUp * 100.f) > thing.body.Foot() + .02f) return false;
            }
        return true;
    }
    static bool IsHeld(const Thing& thing, const std::vector<Thing>& things) {
        return std::ranges::any_of(
            things, [&](const Thing& other) { return other.shown != thing.shown && RestsOn(thing, other); });
    }
};

}  // namespace app
