/*
 * Keeps what is shown of an opening on a wall face in step with the document, and changes its
 * size. A domain update goes through the model, the reveal, the view behind the hole, the curtain
 * and the symbol in the plan, and ends with visibility. The opening on the wall's other face is
 * reached through Behind; either of the two may hold the bar in the plan, so selection looks at
 * both. SetLength and SetUsualLength work within an EditStep, which they roll back when a new
 * width is refused.
 */
#include "app/editor/furniture/OpeningFurnitureController.h"

#include "app/editor/furniture/CurtainController.h"
#include "app/editor/furniture/FitNotice.h"
#include "app/editor/furniture/HungBeside.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/walls/StreetView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallLengths.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/VectorUtils.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Primitives.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kOverlap = .001f;  // metres

// A bright sky, from the horizon up.
Ref<Texture> DaylightPicture() {
    // Made at the first call and kept, so the zenith colour is the one the scene had then. Row 0
    // has the horizon's colour, and 63 / 63 = 1 gives the top row the full zenith.
    static auto* picture = new Ref<Texture>([] {
        auto made = Make<Texture>(1, 64);
        made->wrap = Texture::Wrap::Clamp;
        for (int y = 0; y < 64; y++)
            made->SetPixel(0, y, Mix(Color::Bytes(252, 253, 253), Daylight::OfScene().zenith, float(y) / 63));
        return made;
    }());
    return *picture;
}

}  // namespace

WallSideController* OpeningFurnitureController::ParentWallSide() const {
    return dynamic_cast<WallSideController*>(Parent());
}

// ---- Following the plan ----------------------------------------------------------------------------------------

void OpeningFurnitureController::DomainUpdate() {
    VerticalFurnitureController::DomainUpdate();
    // The steps below use the wall face without asking for it again, so they may only run when
    // there is one.
    if (!ParentWallSide()) return;
    FitModel();
    ParentWallSide()->UpdateReveal(*this);
    UpdateView();
    UpdateCurtain();
    plan_.Update(*this);
    UpdateVisibleState(true);
}

void OpeningFurnitureController::Dispose() {
    if (IsDisposed()) return;
    if (curtain_) curtain_->Dispose();
    VerticalFurnitureController::Dispose();
}

Vec3 OpeningFurnitureController::GetPosition(Point point, const BasePlainController& plain, float planeOffset) const {
    const float wall = plain.Domain<WallSide>().Thickness();
    // Its back in the middle of the wall, where that of the other face's opening is too.
    float depth = (wall - Item().Depth() * Item().Scale().z) / 2;
    // With slopes, or as a gap, it gets no shift; an arch gets half the wall. For others, a wall
    // of .2 m and a depth of .1 m give (.2 - .1) / 2 = .05.
    if (Info() && Info()->HasSlopes()) depth = 0;
    else if (Info() && Info()->IsArch()) depth = wall / 2;
    else if (Info() && Info()->IsGap()) depth = 0;
    return DraggableFurnitureController::GetPosition(point, plain, planeOffset - depth);
}

Vec3 OpeningFurnitureController::DomainScale() const {
    Vec3 scale = VerticalFurnitureController::DomainScale();
    // A niche can't be deeper than its wall: a depth of .2 m in a wall of .1 m limits the scale to
    // .5. The check for a depth above 0 keeps the division valid.
    if (Info() && Info()->IsNiche() && ParentWallSide() && Item().Depth() > 0)
        scale.z = std::min(scale.z, ParentWallSide()->Side().Thickness() / Item().Depth());
    return scale;
}

void OpeningFurnitureController::FitModel() {
    // Where the model is the owner itself, its local place and scale are the opening's own and
    // must stay.
    if (!Info() || !Asset() || Asset() == &Owner()) return;
    const float wall = ParentWallSide()->Side().Thickness();
    if (Info()->IsNiche()) {
        // Only its back, not quite as deep as the wall.
        const float depth = std::min(Item().Depth() * Item().Scale().z, wall - .001f);
        Asset()->SetLocalPosition({0, 0, -depth});
        Asset()->SetLocalRotation(TurnAbout(kUp, 180));
    } else if (IsThroughWall()) {
        // Its edge goes on within the wall by a hair: nobody sees through between them.
        const Vec3 size = glm::max(GetDimensions().Size(), Vec3(.001f));
        // A size of .9 x 2.1 x .07 in a wall of .2 grows to .901 x 2.1005 x .2, so the depth fills
        // the wall. The lower limit on the size above prevents a division by 0 for a flat model.
        const Vec3 fit = (size + Vec3(kOverlap, kOverlap / 2, wall - size.z)) / size;
        // The factors are along the opening's axes. The initial rotation brings them to the
        // model's axes, and abs removes the minus signs that a turn can leave.
        Asset()->SetLocalScale(Asset()->LocalScale() * glm::abs(InitialRotation() * fit));
    }
}

void OpeningFurnitureController::UpdateMaterial() {
    const auto* face = ParentWallSide();
    if (!Info() || !face) return;
    const auto& own = Item().Material();
    // A copy, because the shininess may be changed below and the wall's own material must not
    // change with it.
    const auto wall = face->Side().Material() ? Clone(face->Side().Material()) : Make<MaterialData>(Color());
    if (Info()->IsNiche()) {
        if (Asset()) MaterialUtils::SetMaterial(*Asset(), own && !own->IsEmpty() ? own : wall);
        return;
    }
    if (Info()->wallMaterial.empty()) return VerticalFurnitureController::UpdateMaterial();
    // A part of the model looks like the wall around it.
    if (!wall->HasTexture() && wall->MaterialName().empty()) wall->shininess = MaterialUtils::WallGloss;
    // Both the opening and its variation are copied: the wall's material is meant for the picture
    // only and must not get into the document's item.
    const auto item = Clone(GetOpening());
    const auto variation = Clone(*Item().Info());
    variation->id += "-wall";  // another one than the plan's
    variation->MaterialInfo().Materials().Set(Info()->wallMaterial, wall);
    item->SetInfo(variation);
    SetMaterial(*item);
}

// ---- What one sees through it ----------------------------------------------------------------------------------

Ref<MaterialData> OpeningFurnitureController::WindowViewDefaultMaterial() {
    auto material = Make<MaterialData>(Color());
    material->shaderName = "Unlit/Transparent Cutout";
    return material;
}

void OpeningFurnitureController::UpdateView() {
    const WallSideController& face = *ParentWallSide();
    // Behind an inner face of an outside wall only. A view that belongs to the face itself goes
    // before the general one.
    const bool isSeen = Info() && !Info()->IsNiche() && face.IsInnerSideOfExternalWall() &&
                        (StreetView::IsOwnView(Item()) || (StreetView::IsGeneralView(Item()) && !face.Side().View()));
    if (view_) view_->SetActive(isSeen);
    if (!isSeen) return;
    // Made when first needed and kept. Later updates switch it on or off and give it the hole's
    // present place and size.
    if (!view_) {
        view_ = CreatePrimitive(Primitive::Quad, "OpeningView", &Owner());
        view_->Get<Collider>()->Destroy();
        view_->Get<MeshRenderer>()->SetShadows(ShadowMode::Off);
        view_->SetLayer(Layers::Wall3D);
    }
    const WallHole hole = WallSideController::HoleOf(GetOpening());
    const Vec2 size(hole.right - hole.left, hole.top - hole.foot);
    // The normal points away from the room, as a floor's points down, so a shift by the thickness
    // leads to the wall's far face. A hole from 1 to 2 and from .9 to 2.1 has its middle at (1.5,
    // 1.5) and a size of 1 x 1.2.
    view_->SetPosition(face.ProjectTo3D({(hole.left + hole.right) / 2, (hole.foot + hole.top) / 2}) +
                       face.Normal() * face.Side().Thickness());
    view_->SetRotation(LookRotation(face.Normal()));
    view_->SetLocalScale(Vec3(size, 1));
    // Colour and shader are overwritten next, hence a copy of the stored view.
    const auto picture = GetOpening().View() ? Clone(*GetOpening().View()) : WindowViewDefaultMaterial();
    picture->color = Color();
    picture->shaderName = "Unlit/Transparent Cutout";
    MaterialUtils::SetMaterial(*view_, picture, nullptr, [&](Material& material) {
        if (!picture->HasTexture()) material.SetMainTexture(DaylightPicture());
        MaterialUtils::ScaleMaterialByObject(material, *picture, size);
    });
}

void OpeningFurnitureController::UpdateCurtain() {
    const auto& curtain = GetOpening().Curtain();
    // A controller belongs to one curtain. When the opening now has another, or none, the old
    // controller is disposed.
    if (curtain_ && curtain_->Domain() != curtain) curtain_->Dispose();
    if (curtain_) curtain_->OnDomainUpdate();
    else if (curtain) curtain_ = Create(FactoryOf<CurtainController>(), curtain, &Owner(), Parent());
}

// ---- What is seen of it ----------------------------------------------------------------------------------------

// From the front a wall has its own: those of the next wall reach beyond its end.
bool OpeningFurnitureController::IsShownIn2D() const {
    const auto* face = ParentWallSide();
    return face && !face->ParentWall()->GetWall().IsHidden() && face->IsShownIn2D();
}

bool OpeningFurnitureController::IsShownIn3D() const {
    const auto* face = ParentWallSide();
    const Camera* camera = Camera::Main();
    if (!face || !camera || face->ParentWall()->GetWall().IsHidden() || !AbstractController::IsShownIn3D())
        return false;
    // One sees the copy on one's own side, and of an arch the front's from within the wall. What is cut away takes both
    // along.
    const Vec3 eye = camera->Owner().Position();
    const auto isBefore = [&](const WallSideController* each) { return each && each->Plane().DistanceTo(eye) > 0; };
    // From within an arch the eye is before neither face, and only the front's copy is shown, not
    // both. Without an opposite face isBefore gives false, so the front's copy can be seen from
    // behind too.
    return face->Visible() && (isBefore(face) || (IsThroughWall() && face->IsFront() && !isBefore(face->Opposite())));
}

void OpeningFurnitureController::SetVisible(bool visible) {
    VerticalFurnitureController::SetVisible(visible);
    // One looks through to the other side's half of the hole.
    const auto reveal = Owner().Find("reveal");
    const auto* face = ParentWallSide();
    // Only a reveal whose opening is not shown itself needs the choice below.
    if (!reveal || !face || IsShown()) return;
    // Faces may still be as they were for the wall or storey that was viewed before.
    const auto isSeen = [](const WallSideController* each) {
        if (!each || EditorHelper::Is2D()) return each && each->IsShownIn2D();
        // Named with its class, the call isn't virtual: it takes the base's answer and passes by
        // an override in the wall face.
        return each->Visible() && each->AbstractController::IsShownIn3D();
    };
    // With neither face seen, the reveal isn't drawn but still casts its shadow.
    reveal->Get<MeshRenderer>()->SetShadows(isSeen(face) || isSeen(face->Opposite()) ? ShadowMode::On
                                                                                     : ShadowMode::Only);
}

OpeningFurnitureController* OpeningFurnitureController::Behind() const {
    const auto* face = ParentWallSide();
    return face ? For<OpeningFurnitureController>(face->OpeningBehind(GetOpening())) : nullptr;
}

// Its own bar first, then that of the opening behind; null when neither draws one.
SceneObject* OpeningFurnitureController::BarInPlan() const {
    if (plan_.Bar()) return plan_.Bar();
    const auto* behind = Behind();
    return behind ? behind->plan_.Bar() : nullptr;
}

// A door that opens to the other side now is drawn by the other face's opening, and stays selected.
void OpeningFurnitureController::UpdateSymbol() {
    // Read before the update, to notice a bar that comes or goes. In that case both openings are
    // asked, as either may be the selected one.
    const bool wasDrawn = plan_.Bar();
    plan_.Update(*this);
    if (bool(plan_.Bar()) == wasDrawn) return;
    for (auto* each : {this, Behind()})
        if (each && each->IsSelected()) each->ShowSelection();
}

void OpeningFurnitureController::ShowSelection() {
    VerticalFurnitureController::ShowSelection();
    SceneObject* bar = EditorHelper::IsFloor2D() ? BarInPlan() : nullptr;
    if (!bar) return;
    // In the plan the bar carries the highlight, so the one the base class has just put on the
    // model is taken off.
    if (Asset()) SelectionView::Hide(*Asset());
    SelectionView::Show(*bar, SelectionType::ConstantWithFade);
}

void OpeningFurnitureController::HideSelection() {
    // Doesn't ask for the view, which may have changed since the selection was shown.
    if (SceneObject* bar = BarInPlan()) SelectionView::Hide(*bar);
    VerticalFurnitureController::HideSelection();
}

void OpeningFurnitureController::UpdateMarkers() {
    VerticalFurnitureController::UpdateMarkers();
    plan_.UpdateFinish(*this);
}

// ---- Sizes -----------------------------------------------------------------------------------------------------

bool OpeningFurnitureController::SetLength(float metres, Dimension which) {
    const WallSideController* face = ParentWallSide();
    if (which == Height) metres = std::min(metres, GetDefaultMaxLength(Height));
    // Too great a height is cut down without a word, but too deep a niche is refused. Half a
    // millimetre is let through for rounding: .2004 passes in a wall of .2.
    if (which == Depth && Info() && Info()->IsNiche() && face && metres > face->Side().Thickness() + .0005f) {
        NotificationBox::Show("#NoRoomThere", true);
        return false;
    }
    EditStep step;
    if (which != Length || !face) {
        // The record has to be made before the size changes, and MakeWay called after it, both
        // within the step.
        const HungBeside hung(&GetOpening());
        const bool isDone = VerticalFurnitureController::SetLength(metres, which);
        if (isDone) hung.MakeWay();
        return isDone;
    }
    std::vector<FitNotice::Conflict> others;
    // Collected before the resize, which may change the neighbours as well.
    for (Opening* each : face->Side().Openings())
        if (each != &GetOpening()) others.push_back(FitNotice::Narrower(each));
    // What the user typed stays, whatever happens beside it. Its wall may grow, and then this one is gone.
    const Ref<Opening> opening = &GetOpening();
    const HungBeside hung(*face);
    opening->SetLocked(false);
    // From here on use only locals and static calls, no members: this controller may be gone once
    // the wall has grown. The local Ref keeps the opening itself.
    if (!ParentWallSide()->Fragments().ResizeOpening(*opening, metres, opening->Position().X)) {
        step.RollBack();
        // After the rollback the hole has its old width again, so the difference is what was
        // lacking: 1.2 asked of .9 gives .3.
        const WallHole hole = WallSideController::HoleOf(*opening);
        if (const auto* now = WallFragmentsController::Of(*opening))
            now->TellRefused(*opening, 0, metres - (hole.right - hole.left), 0, "#NoRoomThere");
        return false;
    }
    opening->SetLocked(true);
    hung.MakeWay();
    FitNotice::ShowLater(std::move(others));
    return true;
}

// True also when there is nothing to do: no wall face, the depth of something other than a niche,
// or a size that is already the usual one.
bool OpeningFurnitureController::SetUsualLength(const Ref<Opening>& opening, Dimension which) {
    auto* shown = For<OpeningFurnitureController>(opening.Get());
    WallSideController* face = shown ? shown->ParentWallSide() : nullptr;
    if (!face || (which == Depth && !(shown->Info() && shown->Info()->IsNiche()))) return true;
    const WallStretch room = face->HoleExtent();
    // The usual size is cut down to what the wall allows, and `by` is the change still to make,
    // negative when it shrinks.
    const float most = which == Length  ? room.right - room.left
                       : which == Depth ? face->Side().Thickness()
                                        : shown->GetDefaultMaxLength(Height),
                usual = std::min(shown->GetOriginalLength(which), most), by = usual - shown->GetLength(which);
    if (std::abs(by) < 1e-4f) return true;
    if (which != Length) return shown->SetLength(usual, which);

    // Kept to check afterwards that the wall is as long as before. The Ref outlasts the
    // controllers, which the resize may replace.
    const Ref<Wall> wall = &face->ParentWall()->GetWall();
    const float length = wall->Length();
    EditStep step;
    // One distance typed beside it can stay where there is room on the other side.
    const bool isLeft = opening->LockedLeft();
    // The edge on the locked side stays and the other moves. From .8 to 1, `by` is .2: {0, .2}
    // when the left is locked, otherwise {-.2, 0}.
    const OpeningRow::Edges edges{isLeft ? 0 : -by, isLeft ? by : 0};
    // The two are equal when both distances are locked or neither is. Then, or when the free edge
    // can't move that far, both locks are released.
    if (isLeft == opening->LockedRight() || !face->Fragments().CanDragOpening(*opening, edges))
        for (const int side : {-1, 1}) face->Fragments().SetLock(*opening, side, false);
    if (!shown->SetLength(usual, Length)) return step.RollBack(), false;
    // SetLength locks a width as if the user had typed it; a usual one stays free.
    opening->SetLocked(false);
    // A usual width must not make the wall longer or shorter. If it did, the whole step is undone,
    // released locks included.
    if (std::abs(wall->Length() - length) < 1e-4f) return true;
    step.RollBack();
    NotificationBox::Show("#NoRoomThere", true);
    return false;
}

void OpeningFurnitureController::Resize(Point position, Vec3 size) {
    // Told before the two setters below, while the opening still has its old place and width.
    if (EditorHelper::IsFloor2D() && ParentWallSide())
        ParentWallSide()->Fragments().Resizing(GetOpening(), position.X, size.x);
    GetOpening().SetPosition(position);
    SetDimensions(size);
}

void OpeningFurnitureController::SetLock(bool isLocked) {
    GetOpening().SetLocked(isLocked);
    EditorHelper::UpdateRoomSizeMarkers();
}

std::vector<Vec2> OpeningFurnitureController::GetBaseResizeMarkers() const {
    if (!EditorHelper::IsFloor2D() && Info() && Info()->IsDoorOrArch()) return {{-1, 0}, {1, 0}, {0, 1}};
    return VerticalFurnitureController::GetBaseResizeMarkers();
}

bool OpeningFurnitureController::NeedShowMarkers() const {
    if (IsSelected()) return true;
    // In the plan a selected wall shows the markers of its openings too, but only through the one
    // of each pair that holds the bar.
    const auto* face = plan_.Bar() && EditorHelper::IsFloor2D() ? ParentWallSide() : nullptr;
    const auto* inPlan = face ? For<IWallInPlan>(&face->ParentWall()->GetWall()) : nullptr;
    const auto* wall = dynamic_cast<const AbstractController*>(inPlan);
    return wall && wall->IsSelected();
}

bool OpeningFurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    const bool isFromFront = EditorHelper::Is3D() || EditorHelper::IsWall2D();
    if (kind == AbstractMarkers::Distance) return isFromFront;
    if (kind == AbstractMarkers::Rotate) return false;
    if (VerticalFurnitureController::NeedShowMarkers(kind)) return true;
    if (kind != AbstractMarkers::Resize || !AppSettingsController::AppSettingsData().enableResizeMarkersForOpenings)
        return false;
    if (EditorHelper::EditRoomMode()) return true;
    // Handles on a small window would cover it.
    const Rect bounds = GetScreenBounds(false, false);
    // In pixels freed of the screen's scale: 120 on a screen of scale 2 count as 60, which is
    // enough.
    const float largest = VectorUtils::Round(std::max(bounds.width, bounds.height) / Device::DpiScale());
    return isFromFront && largest >= 50 && !(Info() && Info()->IsDoorOrArch());
}

}  // namespace app
