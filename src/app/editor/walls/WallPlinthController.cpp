/*
 * Draws a profiled strip along a wall's face, either a plinth at its foot or a moulding at its
 * top. An update takes the measures of the strip, the extent and holes of the face and the angles
 * at the wall's corners, makes stretches with slanted ends of them and lets WallMeshes build the
 * mesh.
 */
#include "app/editor/walls/WallPlinthController.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/CeilingController.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"

namespace app {

namespace {

// How much later a strip begins, a metre in front of the face, where the next face turns by that angle.
float SlopeAt(float turn) {
    // Around the end of a wall that stands free it turns to the face there.
    const float slope = 1 / std::tan(ToRadians(turn < 360 ? turn : 270) / 2);
    // A turn of 90 degrees gives 1, a straight line about 0, and 270 gives -1: the strip begins
    // earlier to reach around the corner. From about 330 degrees on it is cut square.
    return slope > -3.7f ? slope : 0;  // the point of a sharp corner is cut off
}

}  // namespace

// The cast is unchecked: the parent must be a face, which passes itself when it creates the strip.
const WallSideController& WallPlinthController::Face() const {
    return static_cast<const WallSideController&>(*Parent());
}

bool WallPlinthController::IsMolding() const { return Domain() == Face().Side().CeilingMolding(); }

void WallPlinthController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    Owner().SetName(IsMolding() ? "CeilingMolding" : "Plinth");
    AddMeshParts(Owner(), Layers::Wall3D);
}

void WallPlinthController::DomainUpdate() {
    AbstractController::DomainUpdate();
    const auto& plinth = Domain<Plinth>();
    WallController* wall = Face().ParentWall();
    if (IsMolding() && Face().IsFront()) wall->UpdateTopSideMaterial();
    const WallFootprint& shape = wall->Footprint();
    const WallStretch whole = Face().Extent();
    const float height = plinth.Height(), depth = plinth.Depth(), top = Face().Side().Height();

    // Holds for the face at a free end: the strip sticks out by its own depth on both sides.
    float left = SlopeAt(360), right = left;
    const bool isThere = !plinth.IsHidden() && !wall->GetWall().IsHidden();
    // Seen from in front, the front has the wall's end on its left and the start on its right; the
    // back has them the other way round.
    if (Face().IsFront()) left = SlopeAt(shape.frontEndTurn), right = SlopeAt(shape.frontStartTurn);
    else if (Face().IsBack()) left = SlopeAt(shape.backStartTurn), right = SlopeAt(shape.backEndTurn);

    // StretchesBeside passes the outer ends on unchanged, so they can be compared exactly; an end
    // at a door is cut square.
    std::vector<WallMeshes::Strip> strips;
    if (isThere)
        for (const WallStretch& stretch :
             IsMolding() ? std::vector{whole} : StretchesBeside(whole, Face().Holes(), height))
            strips.push_back(
                {stretch, stretch.left == whole.left ? left : 0, stretch.right == whole.right ? right : 0});
    // Without strips the former mesh stays, but unseen.
    Owner().SetActive(!strips.empty());
    if (strips.empty()) return;
    SetMesh(Owner(), WallMeshes::Strips(strips, IsMolding() ? WallMeshes::MoldingProfile(height, depth, top)
                                                            : WallMeshes::PlinthProfile(height, depth)));
    MaterialUtils::SetMaterial(Owner(), plinth.Material() ? plinth.Material() : MaterialUtils::White());
}

bool WallPlinthController::IsShownIn2D() const { return AbstractController::IsShownIn2D() && Face().Visible(); }

bool WallPlinthController::IsShownIn3D() const {
    if (!AbstractController::IsShownIn3D() || !Face().Visible() || Face().IsExternalWallSide()) return false;
    const AbstractRoomController* room = Face().ParentRoom();  // none while a plan is being opened
    return !room || !CeilingController::IsOpenAir(*room);
}

void WallPlinthController::ShowSelection() { SelectionView::Show(Owner(), SelectionType::ConstantWithFade); }
void WallPlinthController::HideSelection() { SelectionView::Hide(Owner()); }

}  // namespace app
