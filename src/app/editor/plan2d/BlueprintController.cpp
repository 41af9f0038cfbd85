/*
 * Shows the picture as a flat sheet just below the floor and keeps it in step with the document
 * and the editor's modes. Build makes the sheet once, DomainUpdate gives it its mesh, and
 * UpdateMaterial renews its look, also whenever wall drawing or measuring is switched. IsShownIn2D
 * decides whether it is seen, and HideShowObject carries that out on the sheet.
 */
#include "app/editor/plan2d/BlueprintController.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/state/EditorHelper.h"
#include "app/state/Pictured.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

constexpr float kBelowFloor = .02f;  // metres

}  // namespace

void BlueprintController::Build(AbstractController* parent) {
    FurnitureController::Build(parent);
    const auto asset = SceneObject::Create("Picture", &Owner());
    sheet_ = SceneObject::Create("Sheet", asset.Get());
    // The offset sits on the child, so it is kept apart from the placing of the asset that
    // SetAsset is given.
    sheet_->SetLocalPosition({0, -kBelowFloor, 0});
    sheet_->Add<MeshRenderer>()->SetShadows(ShadowMode::Off);
    sheet_->Add<MeshCollider>();
    SetAsset(asset, nullptr, InitialBounds(), kNoTurn, Vec3(1));
    for (auto* changed : {&EditorHelper::DrawWallsModeChanged, &EditorHelper::MeasuringModeChanged})
        changed->Subscribe(*this, [this] { UpdateMaterial(); });
}

void BlueprintController::DomainUpdate() {
    SetInitialBounds(Box::Around(Vec3(0), {Picture().Width(), Picture().Height(), Picture().Depth()}));
    FurnitureController::DomainUpdate();
    const auto mesh = MeshUtils::CreateMeshFromVertices(Picture().Shape());
    sheet_->Get<MeshRenderer>()->SetSharedMesh(mesh);
    // The collider shares the drawn mesh, so that what is touched is what is seen.
    sheet_->Get<MeshCollider>()->SetSharedMesh(mesh);
    UpdateVisibleState(true);
}

void BlueprintController::UpdateMaterial() {
    const bool isOpaque = EditorHelper::DrawWallsMode() || EditorHelper::IsMeasuringMode();
    const auto material = MaterialUtils::CreateMaterial(Picture().Material(), nullptr, [=](Material& copy) {
        copy.SetShader("Unlit/Drawing");
        copy.SetBlendMode(Material::Blend::Fade);
        copy.SetMainColor(Color(1, 1, 1, isOpaque ? 1 : .5f));
    });
    sheet_->Get<MeshRenderer>()->SetSharedMaterial(material);
}

// It is the person's own template: plans that they give away show what they have made of it.
bool BlueprintController::IsShownIn2D() const {
    return Picture().Visible() && !Pictured::now && EditorHelper::IsFloor2D() &&
           ParentLevel()->Domain() == EditorHelper::ViewedLevel();
}

// Hidden, it neither casts a shadow nor is touched.
void BlueprintController::HideShowObject(SceneObject&, bool visible) {
    // The sheet is null until Build has made it, which happens after the base class has built its
    // part.
    if (sheet_) sheet_->SetActive(visible);
}

float BlueprintController::SnapRotation(float degrees) const {
    // The remainder is signed and goes to the nearest right angle: 89.7 gives -0.3 and becomes 90,
    // while 89.5 gives -0.5 and stays.
    const float off = std::remainder(degrees, 90.f);
    return std::abs(off) < .5f ? WrapDegrees(degrees - off) : degrees;
}

bool BlueprintController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    return kind == AbstractMarkers::Rotate && IsShownIn2D();
}

}  // namespace app
