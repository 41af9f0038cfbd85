#include "app/editor/scene/StandIns.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "document/core/VectorUtils.h"

namespace app {

// ---- Furniture -------------------------------------------------------------------------------------------------

void SimpleFurnitureController::DomainUpdate() {
    AbstractController::DomainUpdate();
    const auto& item = Domain<Furniture>();
    const auto* plain = dynamic_cast<const BasePlainController*>(Parent());
    const auto* variation = item.Info();
    if (!plain || !variation || variation->item->IsPlinthOrCeilingMolding()) return;
    if (Asset() && Asset() != &Owner()) {
        MaterialUtils::SetMaterial(*Asset(), item, Assets());
        if (Assets()) {
            const Vec3 mirror = DomainScale().x < 0 ? Vec3(1) - 2.f * glm::abs(InitialRotation() * kRight) : Vec3(1);
            Asset()->SetLocalScale(mirror * InitialScale() *
                                   glm::abs(glm::inverse(InitialRotation()) * DomainScale()));
            Asset()->SetLocalPosition(DomainScale() * variation->item->position);
        }
    }
    const bool isOnFloor = plain->Normal().y < 0, isOnCeiling = plain->Normal().y > 0;
    Owner().SetPosition(plain->ProjectTo3D(item.Position()) - plain->Normal() * item.PlaneOffset());
    if (isOnFloor) Owner().SetEuler({0, item.Rotation(), 0});
    else if (isOnCeiling) Owner().SetEuler({0, -item.Rotation(), 0});
    else Owner().SetRotation(LookRotation(-plain->Normal()) * FromEuler(0, 0, item.Rotation()));
    if (dynamic_cast<const Opening*>(&item))
        Owner().SetPosition(Owner().Position() + plain->Normal() * (plain->Domain<WallSide>().Thickness() / 2));
    Owner().SetLayer(isOnFloor ? Layers::FloorFurniture : isOnCeiling ? Layers::CeilingFurniture : Layers::WallFurniture, true);
}

// ---- Walls -----------------------------------------------------------------------------------------------------

void SimpleWallSideController::Build(AbstractController* parent) {
    BasePlainController::Build(parent);
    openings_ = std::make_unique<CollectionController>(Plain().Openings(), Shown::Opening, *this);
    furniture_ = std::make_unique<CollectionController>(Plain().Furniture(), Shown::WallFurniture, *this);
}

void SimpleWallSideController::Dispose() {
    if (IsDisposed()) return;
    openings_ = nullptr, furniture_ = nullptr;
    BasePlainController::Dispose();
}

void SimpleWallSideController::DomainUpdate() {
    BasePlainController::DomainUpdate();
    Owner().SetPosition(ProjectTo3D({0, 0}));
    for (auto* item : openings_->All()) item->OnDomainUpdate();
    for (auto* item : furniture_->All()) item->OnDomainUpdate();
}

Vec3 SimpleWallSideController::Normal() const {
    const WallFrame frame(GetWall());
    const Vec3 normal = Domain<WallSide>().Normal();
    const Vec2 to = frame.ToPlan(WallPoint(normal.x, normal.z)) - frame.ToPlan(WallPoint());
    return {to.x, 0, to.y};
}

Vec3 SimpleWallSideController::ProjectTo3D(Point point) const {
    const auto& side = Domain<WallSide>();
    const Vec2 place = WallFrame(GetWall()).ToPlan(WallPoint(side.Center() - side.Vector() * point.X));
    return {place.x, ParentLevel()->GetAltitude() + point.Y, place.y};
}

Point SimpleWallSideController::ProjectTo2D(Vec3 world) const {
    const auto& side = Domain<WallSide>();
    const Vec2 place(WallFrame(GetWall()).ToWall({world.x, world.z}));
    return {-glm::dot(place - side.Center(), side.Vector()), world.y - ParentLevel()->GetAltitude()};
}

std::vector<Vec3> SimpleWallSideController::Shape() const {
    const float half = Domain<WallSide>().Length() / 2, height = Domain<WallSide>().Height();
    return {ProjectTo3D({half, 0}), ProjectTo3D({-half, 0}), ProjectTo3D({-half, height}), ProjectTo3D({half, height})};
}

void SimpleWallController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    Owner().SetLayer(Layers::Wall3D);
    Owner().Add<MeshRenderer>();
    Owner().Add<MeshCollider>();
    const auto& wall = Domain<Wall>();
    for (const auto& side : {wall.Front(), wall.Back()}) {
        sides_.push_back(Controllers::Create(Shown::WallSide, side, &Owner(), this));
        openings_.push_back(
            side->Openings().CollectionChanged.Subscribe([this](DomainCollectionBase&, const CollectionChange&) { SetDirty(); }));
    }
}

void SimpleWallController::Dispose() {
    if (IsDisposed()) return;
    for (const auto& side : std::exchange(sides_, {}))
        if (side) side->Dispose();
    AbstractController::Dispose();
}

void SimpleWallController::DomainUpdate() {
    AbstractController::DomainUpdate();
    const auto& wall = Domain<Wall>();
    Owner().SetPosition({wall.Center().x, ParentLevel()->GetAltitude(), wall.Center().y});
    Owner().SetLocalEuler({0, wall.Rotation(), 0});

    // Holes along the wall, towards its start, then the boxes between, below and above them.
    struct Hole {
        float from, to, foot, top;
    };
    std::vector<Hole> holes;
    for (const auto& side : {wall.Front(), wall.Back()})
        for (const Opening* each : side->Openings()) {
            const float x = (side->Center() - side->Vector() * each->Position().X).x;
            const Vec3 scale = glm::abs(each->Scale());
            const float half = each->Width() * scale.x / 2, foot = each->Position().Y;
            holes.push_back({x - half, x + half, foot, foot + each->Height() * scale.y});
        }
    std::sort(holes.begin(), holes.end(), [](const Hole& a, const Hole& b) { return a.from < b.from; });

    auto mesh = Make<Mesh>();
    const float half = wall.Length() / 2 + wall.Depth() / 2 - .001f;
    const auto add = [&](float fromX, float toX, float fromY, float toY) {
        if (toX - fromX < .001f || toY - fromY < .001f) return;
        const auto box = Mesh::Cube();
        for (size_t i = 0; i < box->positions.size(); i++) {
            Vec3& p = box->positions[i];
            p = {(fromX + toX) / 2 + p.x * (toX - fromX), (fromY + toY) / 2 + p.y * (toY - fromY), p.z * wall.Depth()};
            box->uvs[i] = std::abs(box->normals[i].x) > .5f ? Vec2(p.z, p.y) : Vec2(p.x, p.y);
        }
        box->Changed();
        mesh->Append(*box, Mat4(1));
    };
    float x = -half;
    for (const Hole& hole : holes) {
        if (hole.from < x) continue;  // the same opening seen from the other face
        add(x, hole.from, 0, wall.Height());
        add(hole.from, hole.to, 0, hole.foot);
        add(hole.from, hole.to, hole.top, wall.Height());
        x = hole.to;
    }
    add(x, half, 0, wall.Height());
    mesh->Changed();
    Owner().Get<MeshRenderer>()->SetSharedMesh(mesh);
    Owner().Get<MeshCollider>()->SetSharedMesh(mesh);
    MaterialUtils::SetMaterial(Owner(), wall.Front()->Material());
    for (const auto& side : sides_)
        if (side) side->OnDomainUpdate();
}

}  // namespace app
