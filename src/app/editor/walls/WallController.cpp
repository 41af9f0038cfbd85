#include "app/editor/walls/WallController.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/Controllers.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

// What is left of a wall that is cut away, metres.
constexpr float kFootHeight = .07f, kBeamHeight = .1f;
constexpr float kLeastTypedLength = .105f;

Ref<SceneObject> CreatePart(const char* name, SceneObject& wall) {
    auto part = SceneObject::Create(name, &wall);
    AddMeshParts(*part, Layers::Wall3D);
    MaterialUtils::SetMaterial(*part, MaterialUtils::White());
    return part;
}

std::vector<Vec2> InWallFrame(const std::vector<FootprintPoint>& outline) {
    std::vector<Vec2> points;
    for (const FootprintPoint point : outline) points.emplace_back(ToWall(point));
    return points;
}

}  // namespace

// ---- Life ------------------------------------------------------------------------------------------------------

void WallController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    if (!ParentLevel()) throw std::invalid_argument("a wall belongs to a level");
    map_ = WallMap::Of(ParentLevel()->GetLevel(), [](Wall& wall) {
        if (auto* controller = For<WallController>(&wall)) controller->SetDirty();
    });
    map_->Add(GetWall());
    footprint_ = map_->FootprintOf(GetWall());
    Place();  // what the sides carry finds its own place in the world at once
    top_ = CreatePart("topSide", Owner());
    const auto sides = GetWall().Sides();
    for (size_t i = 0; i < sides.size(); i++)
        if (sides[i])
            sides_[i] = Controllers::Create(Shown::WallSide, sides[i], &Owner(), this).As<WallSideController>();
    if (Front() && Back()) openings_ = std::make_unique<WallSyncController>(GetWall().Front(), GetWall().Back());
    inPlan_ = Controllers::Create(Shown::WallInPlan, Domain(), Owner().Parent(), this);
}

void WallController::Dispose() {
    if (IsDisposed()) return;
    openings_ = nullptr;
    if (inPlan_) inPlan_->Dispose();
    for (const auto& side : std::exchange(sides_, {}))
        if (side) side->Dispose();
    if (map_) map_->Remove(GetWall());
    map_ = nullptr;
    AbstractController::Dispose();
}

// ---- Following the plan ----------------------------------------------------------------------------------------

void WallController::DomainUpdate() {
    if (ParentLevel()->isBackward) return;
    AbstractController::DomainUpdate();
    Place();
    const Wall& wall = GetWall();
    WallFootprint footprint = map_->FootprintOf(wall);
    const bool isSame = footprint == footprint_ && wall.Height() == drawnHeight_;
    footprint_ = std::move(footprint), drawnHeight_ = wall.Height();
    if (!isSame) {
        DrawTop();
        if (foot_) foot_->Destroy(), beam_->Destroy();
        for (const auto& side : sides_)
            if (side) side->OnDomainUpdate();
        if (inPlan_) inPlan_->OnDomainUpdate();
    }
    top_->SetActive(!wall.IsHidden());
    for (const auto& side : sides_)
        if (side) side->UpdateHidden();
    if (isSame) return;
    UpdateVisibleState();
    for (const auto& side : sides_)
        if (side) side->UpdateVisibleState();
}

void WallController::Place() {
    const Vec2 center = GetWall().Center();
    Owner().SetPosition({center.x, ParentLevel()->GetAltitude(), center.y});
    Owner().SetLocalEuler({0, GetWall().Rotation(), 0});
}

void WallController::DrawTop() {
    top_->SetLocalPosition({0, GetWall().Height(), 0});
    top_->SetLayer(IsFullHeight() ? Layers::Wall3D : Layers::FloorFurniture);
    SetMesh(*top_, MeshUtils::FromOutline(InWallFrame(footprint_.Outline())));
    UpdateTopFinish();
}

void WallController::UpdateTopFinish() {
    Ref<MaterialData> finish;
    if (const auto& front = GetWall().Front(); front && !IsFullHeight()) {
        const auto& molding = front->CeilingMolding();
        finish = molding && !molding->IsHidden() ? molding->Material() : front->Material();
    }
    MaterialUtils::SetMaterial(*top_, finish ? finish : MaterialUtils::White());
}

// The foot of a wall that is cut away, with gaps where one walks through, and its upper edge.
void WallController::DrawFrames() {
    std::vector<WallHole> holes;
    if (Front())
        for (const WallHole& hole : Front()->Holes()) holes.push_back({-hole.right, -hole.left, hole.foot, hole.top});
    if (foot_ && holes == footHoles_) return;
    if (foot_) foot_->Destroy(), beam_->Destroy();
    footHoles_ = holes;
    const float half = GetWall().Depth() / 2;
    const WallStretch whole{std::min(footprint_.front.from, footprint_.back.from),
                            std::max(footprint_.front.to, footprint_.back.to)};
    auto foot = Make<Mesh>();
    for (const WallStretch& stretch : StretchesBeside(whole, holes, kFootHeight)) {
        std::vector<FootprintPoint> piece = footprint_.start, end = footprint_.end;
        if (stretch.left != whole.left) piece = {{stretch.left, -half}, {stretch.left, half}};
        if (stretch.right != whole.right) end = {{stretch.right, half}, {stretch.right, -half}};
        piece.insert(piece.end(), end.begin(), end.end());
        foot->Append(*WallMeshes::Block(InWallFrame(piece), 0, kFootHeight), Mat4(1));
    }
    foot->Changed();
    foot_ = CreatePart("frameBottom", Owner());
    SetMesh(*foot_, foot);
    beam_ = CreatePart("frameTop", Owner());
    SetMesh(*beam_,
            WallMeshes::Block(InWallFrame(footprint_.Outline()), GetWall().Height() - kBeamHeight, GetWall().Height()));
}

// ---- What is seen ----------------------------------------------------------------------------------------------

bool WallController::IsShownIn2D() const {
    faces_ = {};
    return AbstractController::IsShownIn2D();
}

bool WallController::IsShownIn3D() const {
    faces_ = WallFaces::Of(*this);
    return AbstractController::IsShownIn3D();
}

void WallController::SetIsSelected(bool selected) {
    if (!selected || !EditorHelper::Is2D() || !IsFullHeight()) AbstractController::SetIsSelected(selected);
}

void WallController::SetVisible(bool visible) {
    AbstractController::SetVisible(visible);
    const bool isCut = IsShown() && faces_.IsCutAway() && !GetWall().IsHidden();
    if (isCut) DrawFrames();
    AbstractController::HideShowObject(*top_, IsShown() && !isCut && faces_.top);
    if (foot_) foot_->SetActive(isCut), beam_->SetActive(isCut && faces_.top);
    UpdateHighlight();
}

// Of several rooms, the one that is viewed is marked by the upper edges of its walls; seen from above.
void WallController::UpdateHighlight() {
    const Ref<Room> room = EditorHelper::ViewedRoom();
    const Camera* camera = Camera::Main();
    const bool isAbove = camera && camera->Owner().Position().y > top_->Position().y;
    const bool isMarked = isAbove && EditorHelper::Is3D() && IsShown() && faces_.top && !faces_.IsCutAway() &&
                          !GetWall().IsHidden() && room && !room.As<Level>() && ParentLevel()->Rooms().Count() > 1 &&
                          IsFullHeight() && IsInActiveRoom();
    auto* outline = top_->Get<engine::Outline>();
    if (isMarked && !outline) top_->Add<engine::Outline>();
    if (!isMarked && outline) outline->Destroy();
}

// ---- What kind of wall -----------------------------------------------------------------------------------------

WallController* WallController::FindIn(IDomainController* controller) {
    if (auto* wall = dynamic_cast<WallController*>(controller)) return wall;
    auto* part = dynamic_cast<AbstractController*>(controller);
    const bool isPartOfWall = part && (part->Domain().As<Wall>() || part->Domain().As<WallSide>());
    return isPartOfWall ? dynamic_cast<WallController*>(part->Parent()) : nullptr;
}

bool WallController::IsFullHeight() const { return IsFullHeight(GetWall(), ParentLevel()->GetRoom()); }

bool WallController::IsEditable() const { return !IsFullHeight() || EditorHelper::EditRoomMode(); }

bool WallController::IsSeparate() const { return ParentLevel()->Plan().IsSeparate(GetWall()); }
bool WallController::IsExterior() const { return ParentLevel()->Plan().IsExterior(GetWall()); }
bool WallController::IsSeparateWithoutNeighbours() const { return IsSeparate() && map_->Touching(GetWall()).empty(); }

bool WallController::IsInExteriorContour() const {
    LevelPlan& plan = ParentLevel()->Plan();
    const auto &front = plan.Around(GetWall().Front().Raw()), &back = plan.Around(GetWall().Back().Raw());
    for (const auto* neighbours : {&front, &back})
        for (const auto& each : *neighbours)
            if (plan.IsInscribed(*each.room)) return false;
    return Front() && Back() &&
           ((front.size() == 1 && !Front()->IsInnerSide()) || (back.size() == 1 && !Back()->IsInnerSide()));
}

bool WallController::IsInActiveRoom() const {
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    if (!viewed) return false;
    LevelPlan& plan = ParentLevel()->Plan();
    if (IsSeparate()) {
        const Ref<Room> around = plan.RoomAt(GetWall().Center());
        return viewed == (around ? around : Ref<Room>(&ParentLevel()->GetRoom()));
    }
    for (const auto& each : plan.Around(GetWall().Front().Raw()))
        if (each.room == viewed) return true;
    return false;
}

WallSideController* WallController::ActiveRoomSide() const {
    if (!IsInActiveRoom()) return nullptr;
    if (IsSeparate()) return Front();
    for (const auto& side : sides_)
        if (side)
            for (const auto& each : ParentLevel()->Plan().Around(&side->Side()))
                if (!each.isBehind && each.room == EditorHelper::ViewedRoom()) return side.Get();
    return nullptr;
}

bool WallController::HasSecondaryLength() const {
    return IsInActiveRoom() && IsSeparate() && std::abs(GetLength(Length) - GetLength(SecondaryLength)) > .01f;
}

// ---- Sizes -----------------------------------------------------------------------------------------------------

float WallController::GetLength(Dimension which) const {
    if (IsDisposed()) return LogDisposedError("GetLength"), 0;
    if (which == Height) return GetWall().Height();
    if (which != Length && which != SecondaryLength) return GetWall().Depth();
    const bool isFrontPrimary = !Front() || Front()->IsPrimaryLength();
    const auto& face = isFrontPrimary == (which == Length) ? footprint_.front : footprint_.back;
    return face.to - face.from;
}

float WallController::GetMaxLength(Dimension which) const {
    return which == Length || which == SecondaryLength ? float(ModelSettings::WallMaxLength())
           : which == Height                           ? float(ModelSettings::CeilingMaxHeight())
                                                       : ModelSettings::WallMaxThickness();
}

bool WallController::SetLength(float metres, Dimension which) {
    if (IsDisposed()) return false;
    if (which == Height) {
        GetWall().SetHeight(std::clamp(metres, GetMinLength(which), GetMaxLength(which)));
        return true;
    }
    const bool isAlong = which == Length || which == SecondaryLength;
    const bool isDone = isAlong
                            ? TrySetLength(Domain().As<Wall>(), std::max(metres, kLeastTypedLength), which == Length)
                            : TrySetDepth(Domain().As<Wall>(), metres);
    if (isDone) GetWall().SetLocked(true);
    else NotificationBox::Show("#CannotChangeWallLength", true);
    return isDone;
}

}  // namespace app
