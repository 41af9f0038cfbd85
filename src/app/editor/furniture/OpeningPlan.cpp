/*
 * Draws an opening in the plan as a thin bar across the wall's top, made of two flat halves, with
 * a symbol just above it. Update first decides whether this face's opening draws at all, then
 * builds the bar once and reshapes it on each later call. It ends by colouring the halves through
 * UpdateFinish and placing the symbol. UpdateFinish can also run alone when floors change, but it
 * finds the rooms from the bar's position, so it does nothing until Update has made a bar.
 */
#include "app/editor/furniture/OpeningPlan.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/walls/WallSideController.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/physics/Colliders.h"
#include "engine/scene/Renderers.h"

namespace app {

namespace {

using Controller = OpeningFurnitureController;

constexpr float kAbove = .01f, kSymbolAbove = .02f;  // the wall's top
constexpr float kThreshold = .1f;                    // metres; over a higher one nobody walks

// Needs a catalog item, which Update checks beforehand. Garage doors have returned by the time
// leaves are counted, so a count of 0 there means a sliding door.
const char* SymbolOf(const Controller& opening) {
    const FurnitureInfo& item = *opening.Info();
    if (OpeningPlan::IsPassage(opening.Item())) return "arch";
    if (item.IsGarageDoor()) return "garage_door";
    if (!item.IsDoor()) return "window";
    const int leaves = OpeningPlan::LeavesOf(opening.Item());
    return leaves == 2 ? "doubledoor" : leaves == 1 ? "door" : "sliding_door";
}

Ref<Material> Plain(Color color) {
    auto material = Make<Material>("Unlit/Color");
    material->SetMainColor(color);
    return material;
}

// The floor goes on through a door.
Ref<Material> FloorFinish(const Room* room) {
    // Held through a pointer that is never deleted: one material serves all calls, and no
    // destructor runs at exit.
    static const auto* ground = new Ref<Material>(Plain(PlanLook::OtherFloor));
    const auto* floor = room ? AbstractController::For<FloorController>(room->Floor().Get()) : nullptr;
    const Ref<Material> finish = floor ? floor->PlanMaterial() : nullptr;
    return finish ? finish : *ground;
}

}  // namespace

// An arch counts whatever its height above the floor; a gap only if its foot is below kThreshold,
// so one starting at .05 is a passage and one at .9 is not.
bool OpeningPlan::IsPassage(const Furniture& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    const auto* hole = dynamic_cast<const Opening*>(&opening);
    return item && hole &&
           (item->IsArch() ||
            (item->IsGap() && !item->IsNiche() && WallSideController::HoleOf(*hole).foot < kThreshold));
}

int OpeningPlan::LeavesOf(const Furniture& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    if (!item || !item->IsDoor() || item->IsGarageDoor() || std::ranges::count(item->Tags(), "SlidingDoor")) return 0;
    // Exactly 1 metre still has one leaf, 1.2 has two.
    return opening.Width() > 1 ? 2 : 1;
}

void OpeningPlan::Update(const Controller& opening) {
    const WallSideController* face = opening.ParentWallSide();
    const bool isNiche = opening.Info() && opening.Info()->IsNiche();
    // A niche draws from its own face. Otherwise a front face draws only if OpenOutside() is
    // false, a back face only if it is true. Clearing bar_ makes UpdateFinish skip this opening,
    // and a later Update build anew.
    if (!face || !opening.Info() || (!isNiche && opening.GetOpening().OpenOutside() == face->IsFront())) {
        if (bar_) bar_->Destroy();
        bar_ = nullptr;
        return symbol_.Hide();
    }
    const int layer = Layers::Floor2D;
    if (!bar_) {
        bar_ = SceneObject::Create("topDragger", &opening.Owner());
        bar_->Add<BoxCollider>(Box());
        for (size_t i = 0; i < 2; i++) {
            halves_[i] = SceneObject::Create(Concat("coloredDragger_", i), bar_.Get());
            halves_[i]->Add<MeshRenderer>()->SetShadows(ShadowMode::Off);
        }
    }
    bar_->SetLayer(layer, true);

    const WallHole hole = WallSideController::HoleOf(opening.GetOpening());
    const float width = hole.right - hole.left, wall = face->Side().Thickness();
    // A niche .3 deep in a wall of .2 gets a bar of .2.
    const float depth = isNiche ? std::min(opening.GetDimensions().Size().z, wall) : wall, top = face->Side().Height();
    const Vec3 inwards = face->Normal(), middle = face->ProjectTo3D({(hole.left + hole.right) / 2, top + kAbove});
    const Quat towardsRoom = LookRotation(-inwards);
    bar_->SetPosition(middle + inwards * (depth / 2));
    bar_->SetRotation(towardsRoom);
    bar_->Get<BoxCollider>()->SetLocalBounds(Box::Around(Vec3(0), {width, .01f, depth}));
    // In the frame of the plan, so that a floor's pattern runs on through the door.
    for (size_t i = 0; i < 2; i++) {
        std::vector<Vec2> outline;
        for (const Vec2 corner :
             {Vec2(hole.left, 0), Vec2(hole.left, .5f), Vec2(hole.right, .5f), Vec2(hole.right, 0)}) {
            // With a depth of .2, half 0 covers 0 to .1 from this face and half 1 covers .1 to .2.
            const Vec3 at = face->ProjectTo3D({corner.x, 0}) + inwards * depth * (corner.y + .5f * float(i));
            outline.emplace_back(at.x, at.z);
        }
        halves_[i]->Get<MeshRenderer>()->SetSharedMesh(MeshUtils::CreateMeshFromVertices(outline));
        // The outline already holds plan coordinates, so only the height is set and the bar's turn
        // is not taken over.
        halves_[i]->SetPosition({0, middle.y, 0});
        halves_[i]->SetRotation(kNoTurn);
    }
    // Must follow the placing of the bar, whose position it reads.
    UpdateFinish(opening);

    if (isNiche || !symbol_.Show(opening.Owner(), SymbolOf(opening),
                                 opening.IsBlackAndWhite() ? PlanSymbol::Style::Black : PlanSymbol::Style::Opening,
                                 layer, "openingPanel"))
        return symbol_.Hide();
    const float sign =
        opening.Item().Scale().x < 0 ? 1 : -1;  // the picture's hinge is on its left, the model's at x > 0
    const bool swings = LeavesOf(opening.Item()) > 0;
    // A swinging door's picture keeps its proportions and lies before the face, in the room it
    // opens to; others are stretched to the wall's thickness and lie within it.
    const float reach = swings ? width / symbol_.Aspect() : wall;
    symbol_.Place(middle + inwards * (swings ? -reach / 2 : wall / 2) + kUp * (kSymbolAbove - kAbove), towardsRoom,
                  {width * sign, reach});
}

void OpeningPlan::UpdateFinish(const Controller& opening) {
    if (!bar_) return;
    static const auto* white = new Ref<Material>(Plain(Color()));
    const FurnitureInfo& item = *opening.Info();
    const bool isWhite = item.IsWindow() || (item.IsGap() && !IsPassage(opening.Item())) || opening.IsBlackAndWhite();
    const Vec3 inwards = opening.ParentWallSide()->Normal(), middle = bar_->Position();
    // In a wall of .2 this gives .2 from the middle, so .1 beyond each face.
    const float reach = opening.ParentWallSide()->Side().Thickness() / 2 + .1f;
    std::array<Ref<Room>, 2> rooms;
    for (size_t i = 0; i < 2; i++) {
        const Vec3 beside = middle + inwards * (i == 0 ? -reach : reach);
        rooms[i] = opening.ParentLevel()->Plan().RoomAt({beside.x, beside.z});
    }
    // With a room on one side only, both halves take its floor; with none, the plain ground
    // colour.
    for (size_t i = 0; i < 2; i++)
        halves_[i]->Get<MeshRenderer>()->SetSharedMaterial(
            isWhite ? *white : FloorFinish(rooms[i] ? rooms[i].Get() : rooms[1 - i].Get()));
}

}  // namespace app
