/*
 * Keeps a placed item's model, its symbol in the plan and its markers in step with the document,
 * and carries out changes to its size or its distance from its surface. DomainUpdate runs the
 * chain: finish, scale, place, then the symbol, which is derived from the place just set. A
 * temporary scale and a shown place override the document's values, so a handle can be dragged
 * without writing anything. Typed sizes go through SetLength and ChooseSize, which can roll back.
 * Such a change may hand the item to another controller, so the code after it works from the item.
 * Surface normals point out of the room throughout.
 */
#include "app/editor/furniture/DraggableFurnitureController.h"

#include <algorithm>

#include "app/editor/furniture/FitNotice.h"
#include "app/editor/furniture/TextureFit.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/DragSurfaces.h"
#include "app/editor/furniture/drag/FurnitureDrag.h"
#include "app/editor/furniture/drag/NearWalls.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/Wire2DFurnitureHelper.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/storage/Backward.h"
#include "document/storage/CustomImages.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kPlanHeight = 1.2f;
constexpr float kThinnestOnWall = .12f;  // of a symbol, metres; the wall covers up to half of it

// Up to a millimetre each way, always the same for the n-th item. Surfaces of two items that would lie in one plane
// don't flicker then.
Vec3 NextNudge() {
    // The counter runs on over all items, and each axis takes the fractional part of its own
    // multiple, so neighbours in the sequence get clearly different shifts. The first item gets
    // about .64, .34 and .10 mm.
    static uint32_t count = 0;
    const auto spread = [](uint32_t n, double step) { return float(n * step - std::floor(n * step)) * .002f - .001f; };
    ++count;
    return {spread(count, .8191725), spread(count, .6710436), spread(count, .5497005)};
}

bool IsPhoto(const Ref<MaterialData>& finish) {
    return finish && CustomImages::IsCustomImagePath(TextOf(finish->texturePath));
}

// Width and height of the face that wears that slot of a picture's model; of several prints those of one.
Vec2 FaceOf(SceneObject& model, const std::string& slot) {
    // The first triangle of the part is enough: half of a rectangle already spans its full width
    // and height. The size is in the mesh's own units, before the item's scale, and is zero when
    // no part wears the slot.
    for (const MeshRenderer* each : model.GetAllBelow<MeshRenderer>()) {
        const auto& mesh = each->SharedMesh();
        const auto materials = each->SharedMaterials();
        for (size_t part = 0; mesh && part < std::min(materials.size(), mesh->parts.size()); part++) {
            if (!materials[part] || materials[part]->name != slot || mesh->parts[part].size() < 3) continue;
            Box triangle;
            for (size_t corner = 0; corner < 3; corner++) triangle.Grow(mesh->positions[mesh->parts[part][corner]]);
            return Vec2(triangle.max) - Vec2(triangle.min);
        }
    }
    return Vec2(0);
}

// What stands at a wall or in a corner does so afterwards, too: a shallower wardrobe leaves no gap behind it. What was
// too large for its room comes out of the walls. Where a cabinet stands along its wall, its row says.
void ChangeAtWalls(DraggableFurnitureController& item, const std::function<void()>& change) {
    // Walls within 5 cm count as touched. The place is taken before the change and used for every
    // measurement, so a difference in reach comes from the new size alone.
    constexpr float kAtWall = .05f;
    const ItemPlacement place = item.DomainPlacement();
    const AbstractRoomController* room = place.IsOnFloor() && !item.Whole() ? place.plain->ParentRoom() : nullptr;
    // Parts of another item and whatever isn't on a floor just change; no wall pulls them along.
    if (!room) return change();
    auto touched = NearWalls(*room).Within(item.CornersAt(place), kAtWall);
    // How far it reaches towards a wall.
    const auto reachOf = [&](const NearWalls::Found& wall) {
        float reach = -INFINITY;
        for (const Vec3 corner : item.CornersAt(place)) reach = std::max(reach, glm::dot(corner, wall.face->Normal()));
        return reach;
    };
    // This has to be asked before the change, as it decides what is restored: the old reach for an
    // item that fitted, or at most the wall's plane for one that stuck through it.
    const bool hadRoom = DragSurfaces::HasRoomFor(item);
    for (NearWalls::Found& wall : touched) {
        const float atWall = glm::dot(wall.face->ProjectTo3D({0, 0}), wall.face->Normal());
        // From here on `distance` no longer means the gap to the wall but the reach to restore,
        // measured along the wall's normal.
        wall.distance = hadRoom ? reachOf(wall) : std::min(reachOf(wall), atWall);
    }
    change();
    const bool hasRow = item.Info() && item.Info()->IsSwappableFurniture();
    Vec3 way(0);
    std::optional<Vec3> alongFirst;
    for (const NearWalls::Found& wall : touched) {
        // An item of a row keeps contact only with the wall it faces along, give or take 10
        // degrees. Its place between its neighbours isn't settled here.
        if (hasRow && AngleApart(place.Heading(), wall.face->Angle()) > 10) continue;
        // To the next one it slides along the first, which may be slanted.
        const Vec3 out = wall.face->Normal(), to = alongFirst.value_or(out);
        // The first wall is met along its own normal: if the reach falls from 3.00 to 2.90, the
        // item moves .10 towards it. For the next one it slides along the first, which leaves the
        // first contact intact, and what `way` already gives in that direction is subtracted. A
        // wall parallel to the first can't be reached by sliding; the test skips it and so avoids
        // a division by nearly zero.
        if (const float toward = glm::dot(to, out); std::abs(toward) > .01f)
            way += to * ((wall.distance - reachOf(wall) - glm::dot(way, out)) / toward);
        if (!alongFirst) alongFirst = wall.face->Right();
    }
    item.PutAt(place.MovedBy(way));
}

// So far from its floor or ceiling it would be in the other one, and isn't yet. Outdoors there is none, and cubes may
// be built into anything.
bool LeavesRoomAt(const DraggableFurnitureController& item, float offset) {
    ItemPlacement place = item.DomainPlacement();
    const AbstractRoomController* room = place.plain && !place.IsOnWall() ? place.plain->ParentRoom() : nullptr;
    if (!room || room->IsLevel() || room->GetRoom().RoomType() == document::RoomTypes::Outdoor) return false;
    if (item.Info() && item.Info()->IsPrimitive()) return false;
    // An item that already reaches through may be given any offset, or it could not be brought
    // back step by step.
    if (DragSurfaces::ReachesThrough(item, place)) return false;
    place.offset = offset;
    return DragSurfaces::ReachesThrough(item, place);
}

}  // namespace

// A click on a module's part goes up to its whole, which decides in the same way, so nested
// modules end at the outermost one. Any other part is selected by itself.
Ref<DomainObject> DraggableFurnitureController::SelectedByClick() const {
    return Whole() && Info() && Info()->IsModuleFurniture() ? Whole()->SelectedByClick() : Domain();
}

// A result here implies that Item().Info() isn't null either. Many methods test only Info() and
// then use the variation without asking again.
const FurnitureInfo* DraggableFurnitureController::Info() const {
    const auto* variation = Item().Info();
    return variation ? variation->item.Get() : nullptr;
}

// ---- Life ------------------------------------------------------------------------------------------------------

DraggableFurnitureController::DraggableFurnitureController() = default;
// It is defined here because the header only declares CarriedItems, and a unique_ptr needs the
// complete type to delete it.
DraggableFurnitureController::~DraggableFurnitureController() = default;

void DraggableFurnitureController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    auto* above = Owner().Parent() ? Owner().Parent()->GetAbove<DraggableFurnitureController>() : nullptr;
    if (above && above->Domain().As<Wall>()) above = nullptr;  // what hangs on a wall is no part of it
    whole_ = above;
    // A part that is built while its whole is hidden starts out hidden, too.
    if (above) SetParentVisible(above->IsShown());
    // Doors and windows fit their holes exactly, and a panel is thinner than the nudge.
    if (!Info() || (!Info()->IsOpening() && !Item().Info()->IsCeilingPanel() && !Domain().As<Wall>()))
        nudge_ = NextNudge();
    // Make may give none for a kind, so every use of an entry tests it first.
    for (int kind = 0; kind < AbstractMarkers::Count; kind++)
        markers_[size_t(kind)] = AbstractMarkers::Make(AbstractMarkers::Kind(kind), *this);
}

void DraggableFurnitureController::Dispose() {
    if (IsDisposed()) return;
    AbstractController::Dispose();
    // The member is emptied before the drag is abandoned, so whatever runs during Abandon no
    // longer finds a drag here.
    if (const auto drag = std::exchange(drag_, nullptr)) drag->Abandon();
    turnedAlong_ = nullptr;
    HideMarkers();
}

// The layer and the hidden shadow belong to the model, so they have to be set again on each new
// one.
void DraggableFurnitureController::AssetChanged() {
    AbstractController::AssetChanged();
    if (!Asset()) return;
    Asset()->SetLayer(GetLayer(), true);
    // The soft shadow under it belongs on a floor.
    const bool isOnFloor = ParentPlain() && ParentPlain()->Normal().y < 0;
    // On a floor, whose normal points down, nothing is looked up and the shadow stays as the model
    // has it.
    const auto shadow = Info() && !isOnFloor ? Asset()->Find(MaterialUtils::GetShadowName(*Item().Info())) : nullptr;
    if (shadow) shadow->SetActive(false);
}

// The order matters: the symbol reads the wrapper's position, so it comes after ShowAt. Passing
// `shown_` again keeps a dragged item where it is seen although the document changed; when it is
// empty the item goes to its own place.
void DraggableFurnitureController::DomainUpdate() {
    AbstractController::DomainUpdate();
    UpdateMaterial();
    ShowScale(DomainScale());
    ShowAt(shown_);
    if (drag_) drag_->ItemChanged();
    UpdateSymbol();
    if (areMarkersShown_) UpdateMarkersLater();
}

// Sizes are meant along the item's own axes; its model may be turned in it.
void DraggableFurnitureController::ShowScale(Vec3 scale) {
    // Without a model of its own, the scale would land on the wrapper and with it on all that
    // hangs below.
    if (!Asset() || Asset() == &Owner()) return;
    // The axis to flip is the model's, not the item's. An unturned model gets (-1, 1, 1); one that
    // is turned a quarter about the vertical has its z along the item's x and gets (1, 1, -1).
    const Vec3 mirror = scale.x < 0 ? Vec3(1) - 2.f * glm::abs(InitialRotation() * kRight) : Vec3(1);
    // The inverse turn brings the scale onto the model's axes: (2, 1, .5) becomes (.5, 1, 2) for a
    // quarter turn. It may also change signs, hence the absolute value; mirroring comes from
    // `mirror` alone.
    Asset()->SetLocalScale(mirror * InitialScale() * glm::abs(glm::inverse(InitialRotation()) * scale));
    // Here the sign of the scale is kept, so the model's offset within a mirrored item changes
    // sides as well.
    if (Info()) Asset()->SetLocalPosition(scale * Info()->position);
    // The panel's model is made to lie on a floor.
    if (Info() && Item().Info()->IsCeilingPanel()) Asset()->SetLocalRotation(TurnAbout(kRight, 180));
}

// ---- Place -----------------------------------------------------------------------------------------------------

Vec3 DraggableFurnitureController::GetPosition(Point point, const BasePlainController& plain, float planeOffset) const {
    // The normal points out of the room, so a positive offset leads into it: up from a floor, down
    // from a ceiling, away from a wall.
    return plain.ProjectTo3D(point) - planeOffset * plain.Normal();
}

Vec3 DraggableFurnitureController::DomainPosition() const {
    const auto* plain = ParentPlain();
    return plain ? GetPosition(Item().Position(), *plain, Item().PlaneOffset()) : Owner().Position();
}

// Changes only what is seen. On a wall the item's origin is the middle of its foot while it turns
// about its own middle, so the origin has to move, too, and needs the nudge again or the item
// would jump by it. On other surfaces the position stays.
void DraggableFurnitureController::SetLocalRotationValue(float degrees) {
    shownRotation_ = degrees;
    if (const auto* plain = ParentPlain()) {
        const ItemPlacement place = TurnedAbout(Pivot(), DomainPlacement(), degrees);
        if (place.IsOnWall()) Owner().SetPosition(GetPosition(place.point, *plain, place.offset) + nudge_);
        Owner().SetRotation(GetRotation(*plain, degrees, Item().Tilt()));
    }
    if (turnedAlong_) turnedAlong_->Follow(*this);
    UpdateMarkers();
}

// The first angle within 5 degrees wins, and the walls are tried before the eighths. Thus 44
// becomes 41 if a wall has that angle, else 45. Adding 5 before wrapping makes it work across
// zero: 357 against 0 gives 362, wrapped to 2, which is below 10. With 52 and 45 it gives 12, so
// 52 stays.
float DraggableFurnitureController::FixRotateAngle(float degrees) {
    std::vector<float> angles;
    const Ref<Room> room = EditorHelper::ViewedRoom();
    if (const auto* controller = For<AbstractRoomController>(room.Get()))
        for (const auto& side : controller->WallSides())
            if (const auto* face = For<BasePlainController>(side.Get()))
                angles.push_back(
                    WrapDegrees(VectorUtils::GetAngle(kRight, face->ProjectTo3D({0, 0}) - face->ProjectTo3D({1, 0}))));
    for (int eighth = 0; eighth < 8; eighth++) angles.push_back(float(eighth * 45));
    for (const float angle : angles)
        if (WrapDegrees(degrees - angle + 5) < 10) return angle;
    return degrees;
}

DraggableFurnitureController::NativePlane DraggableFurnitureController::GetNativePlane() const {
    bool isWall = false, isCeiling = false;
    for (const std::string& tag : Info() ? Info()->Tags() : std::vector<std::string>()) {
        // The plain names of the surfaces are passed over; only the more specific tags, looked up
        // in the configured groups, decide.
        if (tag == "Floor" || tag == "Wall" || tag == "Ceiling") continue;
        const auto is = [&](TagGroup group) {
            const auto& tags = ConfigStorage::Tags(group);
            return std::find(tags.begin(), tags.end(), tag) != tags.end();
        };
        // One floor tag settles it, wherever it stands in the list. Otherwise ceiling goes before
        // wall, and an item without a matching tag counts as made for a floor.
        if (is(TagGroup::FloorFurniture)) return NativePlane::Floor;
        isWall |= is(TagGroup::WallFurniture), isCeiling |= is(TagGroup::CeilingFurniture);
    }
    return isCeiling ? NativePlane::Ceiling : isWall ? NativePlane::Wall : NativePlane::Floor;
}

bool DraggableFurnitureController::TurnsWithPlane() const {
    return Info() && Info()->IsMultiPlane() && Info()->SupportsAutorotateVerticalToHorizontal();
}

// ---- Sizes -----------------------------------------------------------------------------------------------------

float DraggableFurnitureController::GetLength(Dimension which) const {
    if (which == PlaneOffset) return Item().PlaneOffset();
    return GetUserDimensions()[which == Length ? 0 : which == Height ? 1 : 2];
}

float DraggableFurnitureController::GetOriginalLength(Dimension which) const {
    if (which == PlaneOffset || !Info()) return 0;
    // The catalog's proportions don't hold for a photo, so its present size passes for the
    // original one.
    if (IsOwnPhoto()) return GetLength(which);
    const Vec3 size = FurnitureDimensions::SizeOf(*Info()) * StandardScale();
    return size[which == Length ? 0 : which == Height ? 1 : 2];
}

// Needs an item that the catalog knows and a level above it; callers check Info() first. Only the
// height may be replaced by the stretch that fits the level.
Vec3 DraggableFurnitureController::StandardScale() const {
    Vec3 scale = Item().Info()->StandardScale();
    if (const auto stretch = FurnitureDimensions::StretchIn(ParentLevel()->GetLevel().Height(), *Info()))
        scale.y = *stretch;
    return scale;
}

bool DraggableFurnitureController::IsOwnPhoto() const {
    return Info() && (Info()->IsAbstractPicture() || Info()->IsCarpet() || Info()->IsAlive()) &&
           IsPhoto(Item().Info()->GetColorMaterial());
}

float DraggableFurnitureController::GetMaxLength(Dimension which) const {
    // An item already beyond the usual limit can still grow by half a metre: a rug of 12 m where
    // the limit is 10 may reach 12.5.
    return std::max(GetLength(which) + .5f, GetDefaultMaxLength(which));
}

// What fits the viewed room, in whole metres. On a floor more may be tried: a notice tells what doesn't fit.
float DraggableFurnitureController::GetDefaultMaxLength(Dimension which) const {
    const Ref<Room> room = EditorHelper::ViewedRoom();
    const auto* controller = For<AbstractRoomController>(room.Get());
    // With no room in view there is nothing to measure against, so twice the initial size has to
    // do.
    if (!controller) return 2 * GetInitialSize()[which == Length ? 0 : which == Height ? 1 : 2];
    const document::Size size = controller->Size();
    // A largest extent of 6.2 m still allows 10 on the floor, and one of 13.4 allows 14. Elsewhere
    // than on a floor, 6.2 gives 7.
    if ((which == Length || which == Depth) && DomainPlacement().IsOnFloor())
        return std::max(10.f, std::ceil(size.Max()));
    const bool isUpwards = which == Height || (which == PlaneOffset && Info() && Info()->IsFloorFurniture());
    return std::ceil(isUpwards ? std::max(size.Height, controller->GetRoom().Height()) : size.Max());
}

bool DraggableFurnitureController::SetLength(float metres, Dimension which) {
    if (which == PlaneOffset) {
        // The offset is tested before anything is written, so a refusal needs no rollback. Sizes,
        // in contrast, are tried out and taken back by ChooseSize.
        if (LeavesRoomAt(*this, metres)) {
            NotificationBox::Show("#NoRoomThere", true);
            return false;
        }
        const bool isPicture = Info() && Info()->IsAbstractPicture();
        // A picture never gets closer than PictureOffset, or it would lie in the plane of the
        // surface behind it.
        ChangePlace([&] { Item().SetPlaneOffset(isPicture ? std::max(metres, PictureOffset) : metres); });
        // The lock is set only on a floor; a distance typed for a wall or ceiling clears it.
        isOffsetLocked_ = DomainPlacement().IsOnFloor();
        if (Info() && isOffsetLocked_)
            AppAnalytics::LogEvent(Info()->id, "ChangePlainOffset", Join(Info()->Tags(), ","));
        return true;
    }
    Vec3 size = GetUserDimensions();
    size[which == Length ? 0 : which == Height ? 1 : 2] = metres;
    return ChooseSize([&] { SetUserDimensions(size); });
}

// The old size and the old conflict have to be noted before the change. The step is opened after
// that and encloses the change with everything it moves at the walls, so RollBack takes back all
// of it.
bool DraggableFurnitureController::ChooseSize(const std::function<void()>& change) {
    const Ref<Furniture> item(&Item());
    const bool wasSelected = IsSelected();
    const Vec3 before = FurnitureDimensions::SizeOf(*item);
    const FitNotice::Conflict tooLarge = FitNotice::TooLarge(item);
    const bool hadRoom = !tooLarge.lasts();
    EditStep step;
    if (ChangeSize([&] { ChangeAtWalls(*this, change); })) {
        const Vec3 way = FurnitureDimensions::SizeOf(*item) - before;
        // An item that was too large before and changes only in height brings up no further
        // notice. A change of more than a millimetre in width or depth does.
        if (hadRoom || std::max(std::abs(way.x), std::abs(way.z)) > .001f) FitNotice::ShowLater({tooLarge});
        return true;
    }
    step.RollBack();
    // Rolling back can replace the controller as well, so the selection is restored through the
    // item, which the local reference keeps alive.
    Now(item, wasSelected);
    NotificationBox::Show("#NoRoomThere", true);
    return false;
}

void DraggableFurnitureController::ChangePlace(const std::function<void()>& change) {
    // What the item carries must be gathered while it is still at its old place; afterwards it
    // follows the new controller and is then written to the document.
    CarriedItems carried(*this);
    const Ref<Furniture> item(&Item());
    const bool wasSelected = IsSelected();
    change();
    const auto* now = Now(item, wasSelected);  // on another surface it has another controller
    if (!now) return;
    carried.Follow(*now);
    carried.PutDown();
}

void DraggableFurnitureController::SetTemporarySize(std::optional<Vec3> size) {
    temporaryScale_ = {};
    if (size) {
        // The lower bound avoids a division by zero for an item that is flat in one direction.
        const Vec3 initial = glm::max(GetInitialSize(), Vec3(1e-4f));
        // The sign of x is the mirroring and must survive: .8 m shown as 1.2 m gives 1.5, or -1.5
        // for a mirrored item.
        temporaryScale_ = *size / initial * Vec3(Item().Scale().x < 0 ? -1 : 1, 1, 1);
    }
    ShowScale(DomainScale());
    ShowAt(shown_);
    UpdateSymbol();
    // Only these finishes are fitted to the scale; for others the work on each step of a drag
    // would change nothing.
    if (Info() && (Info()->IsNotStretchedTexture() || Info()->IsPainting())) UpdateMaterial();
    UpdateMarkers();
}

// ---- Finish ----------------------------------------------------------------------------------------------------

void DraggableFurnitureController::UpdateMaterial() { SetMaterial(Item()); }

void DraggableFurnitureController::SetMaterial(const Furniture& item) {
    if (!Asset() || !Info() || Asset()->Name() == SceneObjectFactory::TempObjectName) return;
    // Older documents hold one finish for all parts. Cubes and sloped ceilings got theirs when the project was opened.
    if (item.Info()->MaterialInfo().Materials().Has("CustomMaterial") && !Info()->IsCube() &&
        !Info()->IsSloppedCeiling())
        Backward::FixCustomMaterials(Item());
    auto adjust = GetAdjustment();
    // A pattern keeps its scale when the item is stretched, because its repeat is worked out from
    // the present scale for each slot. A slot's own finish goes before the item's common one. The
    // subclass's adjustment is captured by value, since `adjust` is being replaced by the function
    // that calls it, and it runs first.
    if (Info()->IsNotStretchedTexture() && (Info()->IsPrimitive() || Info()->IsAbstractPicture()))
        adjust = [&, adjust, slots = item.Info()->MaterialInfo().Materials()](Material& material) {
            if (adjust) adjust(material);
            const auto own = slots.Get(material.name);
            const auto& finish = own && !own->IsEmpty() ? own : item.Material();
            const auto fit = finish ? TextureFit::Of(*Info(), material.name, *finish, DomainScale()) : std::nullopt;
            if (!fit) return;
            material.SetTextureScale("_MainTex", fit->scale);
            material.SetTextureOffset("_MainTex", fit->offset);
        };
    // A photo fills the frame into which it is put. Other parts may wear a pattern of one's own.
    else if (const auto& slots = item.Info()->MaterialInfo().Materials();
             Info()->IsPainting() && !Info()->IsAbstractPicture() &&
             std::ranges::any_of(slots, [](const auto& slot) { return IsPhoto(slot.second); }))
        adjust = [&, adjust, slots,
                  prints = Info()->DefaultVariation()->MaterialInfo().Materials()](Material& material) {
            if (adjust) adjust(material);
            const auto print = prints.Get(material.name);
            const auto texture = material.MainTexture();
            // Only a slot that shows a print in the default variation is treated as the picture; a
            // photo used on another part keeps its usual texture scale.
            if (!texture || !IsPhoto(slots.Get(material.name)) || !print || !MaterialUtils::IsPrint(*print)) return;
            // The finish may not tell its shape.
            const MaterialData shape(texture->name, float(texture->Width()), float(texture->Height()));
            // The face is measured on the unscaled mesh, so the item's scale is multiplied in to
            // compare the photo with the frame as it is seen.
            MaterialUtils::ScaleMaterialByObject(material, shape,
                                                 FaceOf(*Asset(), material.name) * Vec2(DomainScale()));
        };
    MaterialUtils::SetMaterial(*Asset(), item, Assets(), adjust);
}

// ---- What is seen ----------------------------------------------------------------------------------------------

void DraggableFurnitureController::HideShowObject(SceneObject& object, bool visible) {
    AbstractController::HideShowObject(object, visible);
    // Only direct parts are told. What belongs to a part has that part as its whole and is left to
    // it.
    for (auto* part : object.GetAllBelow<DraggableFurnitureController>())
        if (part->Whole() == this) part->SetParentVisible(visible);
}

// Near the surface, before or behind it, and within its outline.
bool DraggableFurnitureController::ReachesInto(const BasePlainController& plain) const {
    const engine::Plane surface = plain.Plane();
    const auto outline = plain.Plain().Shape();
    for (const Vec3 corner : GetBoxVertices()) {
        const float distance = surface.DistanceTo(corner);
        if (plain.Normal().y > 0 && distance < 0) return true;
        if (std::abs(distance) < .2f && VectorUtils::PolygonContainsPoint(outline, plain.ProjectTo2D(corner)))
            return true;
    }
    return false;
}

bool DraggableFurnitureController::IsShownIn2D() const {
    if (!AbstractController::IsShownIn2D()) return false;
    // A part answers yes here, as its visibility follows its whole. The floor plan shows items of
    // every surface.
    if (Whole() || EditorHelper::IsFloor2D()) return true;
    const Ref<Room> room = EditorHelper::ViewedRoom();
    const Ref<DomainObject> viewed = EditorHelper::IsWall2D() ? Ref<DomainObject>(EditorHelper::ViewedWallSide())
                                     : room                   ? Ref<DomainObject>(room->Ceiling())
                                                              : nullptr;
    const auto* plain = For<BasePlainController>(viewed.Get());
    // When a whole level is viewed from below, items on the ceilings of all its rooms are shown,
    // not just those of one surface.
    if (room.As<Level>() && EditorHelper::IsCeiling2D() && dynamic_cast<CeilingController*>(ParentPlain())) return true;
    return plain == ParentPlain() || (plain && ReachesInto(*plain));
}

bool DraggableFurnitureController::IsShownIn3D() const {
    if (!AbstractController::IsShownIn3D() || IsDisposed()) return false;
    const Camera* camera = Camera::Main();
    const auto* variation = Item().Info();
    // These are seen however near the camera comes. In particular, a selected item must not vanish
    // while someone works on it.
    if (Whole() || !camera || EditorHelper::CurrentView() == EditorHelper::View::Walk || IsSelected() ||
        (Info() && Info()->IsAlwaysVisibleIn3dFurniture()) || (variation && variation->IsCeilingPanel()))
        return true;
    const Vec3 eye = camera->Owner().Position();
    // Items of the room that overlaps the view are hidden while the eye is below that room's
    // ceiling height; from above they stay.
    if (const Ref<Room> around = EditorHelper::OverlappingRoom())
        if (const auto* room = ParentPlain() ? ParentPlain()->ParentRoom() : nullptr;
            room && room->Domain() == around && eye.y < ParentLevel()->GetAltitude() + around->Ceiling()->Height())
            return false;
    if (Info() && (Info()->IsCeilingBeam() || (Info()->IsFloorFurniture() && Item().Height() < kPlanHeight)))
        return true;
    // The eye is brought into the item's own axes, where its box isn't turned, so the distance to
    // the box can be measured directly. Squares are compared, which saves the root.
    const Vec3 fromItem = glm::inverse(Owner().Rotation()) * (eye - Owner().Position());
    const float near = GetMinVisibilityDistanceToCamera();
    return GetDimensions().SquaredDistance(fromItem) >= near * near;
}

float DraggableFurnitureController::GetMinVisibilityDistanceToCamera() const {
    const Vec3 size = GetDimensions().Size();
    // Small things may be approached more closely: a largest side of .3 m gives .33 m. From about
    // .91 m on, the limit of 1 m applies.
    return std::min(1.f, 1.1f * std::max({size.x, size.y, size.z}));
}

void DraggableFurnitureController::ShowSelection() {
    AbstractController::ShowSelection();
    // In the floor plan the symbol is marked rather than the model. HideSelection clears both,
    // since the view may have changed in between.
    SceneObject* shown = EditorHelper::IsFloor2D() && symbol_.IsShown() ? symbol_.Object() : Asset();
    if (shown) SelectionView::Show(*shown, SelectionType::ConstantWithFade);
    UpdateMarkersLater();
}

void DraggableFurnitureController::HideSelection() {
    AbstractController::HideSelection();
    if (drag_) drag_->Abandon();
    for (SceneObject* shown : {symbol_.Object(), Asset()})
        if (shown) SelectionView::Hide(*shown);
    UpdateMarkersLater();
}

// ---- The drawn plan --------------------------------------------------------------------------------------------

void DraggableFurnitureController::SetVisible(bool visible) {
    AbstractController::SetVisible(visible);
    // The style is compared only when the item is shown, so a hidden one catches up the next time
    // it appears. As the two values differ here, flipping the flag makes them equal.
    if (!IsShown() || isBlackAndWhite_ == EditorHelper::IsRealEstate2D()) return;
    isBlackAndWhite_ = !isBlackAndWhite_;
    UpdateSymbol();
}

bool DraggableFurnitureController::IsHigherThanMaxHeight() const {
    // The 2 mm are more than the largest nudge, so an item at exactly that height isn't pushed
    // over the limit by it.
    return ParentLevel() && Owner().Position().y > ParentLevel()->GetAltitude() + kPlanHeight + .002f;
}

bool DraggableFurnitureController::ShouldBeHidden() const {
    const bool isHighCube = ShownPlacement().IsOnFloor() && Info() && Info()->IsPrimitive();
    return IsHigherThanMaxHeight() && (isBlackAndWhite_ || isHighCube);
}

Vec3 DraggableFurnitureController::GetSymbolPosition() const {
    constexpr float kAbove = .02f, kPerFoot = .4f, kPerHeight = .1f;
    Vec3 place = Owner().Position();
    const ItemPlacement shown = ShownPlacement();
    if (shown.IsOnCeiling()) return place;
    const float ground = ParentLevel() ? ParentLevel()->GetAltitude() : 0, foot = place.y - ground,
                height = Item().Height(), top = foot + height;
    const bool isOnFloor = foot <= PlanLook::RugHeight || (shown.IsOnWall() && top < kPlanHeight);
    // Below a parasol stand a table and its chairs.
    const bool isOverhead = isOnFloor && Info() && Info()->IsParasol();
    // What stands on the floor is drawn at its top, but at most at 1.2 m. All else starts at 1.22
    // and rises mostly with its foot: a foot at 1.5 m and a height of .7 give 1.2 + .02 + .6 + .07
    // = 1.89. A parasol goes just above the rugs instead, below the symbols of the furniture it
    // shades.
    place.y = ground + (isOverhead  ? PlanLook::RugHeight + kAbove
                        : isOnFloor ? std::min(top, kPlanHeight)
                                    : kPlanHeight + kAbove + kPerFoot * foot + kPerHeight * height);
    return place;
}

void DraggableFurnitureController::UpdateSymbol() {
    const Vec3 size = GetDimensions().Size();
    const auto style = isBlackAndWhite_               ? PlanSymbol::Style::Black
                       : size.y < PlanLook::RugHeight ? PlanSymbol::Style::Rug
                                                      : PlanSymbol::Style::Furniture;
    if (!Info() || Whole() || ShouldBeHidden()) return symbol_.Hide();
    std::string name = Wire2DFurnitureHelper::GetSymbol(*Info());
    // The plan draws no models. So that one can see and touch a picture or a switch there, it is a strip on its wall.
    const ItemPlacement place = ShownPlacement();
    // In the black-and-white style this is false, so a wall item without a symbol of its own gets
    // no strip there.
    const bool isOnWall = !isBlackAndWhite_ && place.plain && place.plain->Normal().y == 0;
    if (isOnWall && name.empty()) name = "furniture/rectangle";
    if (place.IsOnCeiling() && name.empty()) name = "furniture/lamp";
    const bool wasShown = symbol_.IsShown();
    if (!symbol_.Show(Owner(), name, style, Layers::WireFurniture, "furnitureObj")) return;
    // An item selected while it had no symbol could not be marked in the plan, so a symbol that
    // newly appears is marked now.
    if (!wasShown && IsSelected() && EditorHelper::IsFloor2D())
        SelectionView::Show(*symbol_.Object(), SelectionType::ConstantWithoutFade);
    Vec3 middle = GetSymbolPosition();
    float width = size.x;
    // A turned item no longer lies evenly about its foot. A picture of .6 by 1 m, turned by 90
    // degrees, has its middle half a metre to the side and covers 1 m of the wall.
    if (isOnWall && place.rotation != 0) {  // its place is the middle of its foot
        const Vec3 along = glm::cross(place.plain->Normal(), kUp);
        middle += along * glm::dot(GetBoxCenter() - Owner().Position(), along);
        width = GetSizeOnPlane(*place.plain).Width;
    }
    if (const auto* face = dynamic_cast<const WallSideController*>(place.plain.Get());
        face && Item().Info()->IsWallPanel()) {
        // A panel is drawn only as far as it shows in this face's line. With a left end at -.3 and
        // a right end at .5, the strip moves by .1 and is .8 wide; when nothing is left, the width
        // stops at zero.
        const WallStretch seen = face->PartInLine(place.point.X, width);
        middle += face->Right() * ((seen.left + seen.right) / 2);
        width = std::max(seen.right - seen.left, 0.f);
    }
    // Only the turn about the vertical is used, so the symbol stays flat in the plan. A negative
    // width mirrors it like the model.
    symbol_.Place(middle, FromEuler(0, Owner().Euler().y, 0),
                  {width * (Item().Scale().x < 0 ? -1 : 1), isOnWall ? std::max(size.z, kThinnestOnWall) : size.z});
}

// ---- Markers ---------------------------------------------------------------------------------------------------

bool DraggableFurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    const AppSettingsInfo& settings = AppSettingsController::AppSettingsData();
    // The marker being dragged takes part in the decision: turning puts the move marker away, and
    // a resize marker in use stays even if the settings no longer ask for it.
    const auto isDragging = [&](AbstractMarkers::Kind each) { return markers_[each] && markers_[each]->IsDragging(); };
    const bool isForDialog = settings.enableResizeMarkersForDialog && isResizeDialogOpen;
    switch (kind) {
        case AbstractMarkers::Move: return settings.enableMoveMarkers && !isDragging(AbstractMarkers::Rotate);
        case AbstractMarkers::Resize:
            return settings.enableResizeMarkers || isForDialog ||
                   (settings.enableResizeMarkersFor2D && EditorHelper::Is2D()) || isDragging(AbstractMarkers::Resize);
        case AbstractMarkers::Rotate:
            return settings.enableRotateMarkers && !isForDialog && EditorHelper::Is2D() && !EditorHelper::IsWall2D() &&
                   ParentPlain() && ParentPlain()->Normal().y != 0;
        default: return true;
    }
}

void DraggableFurnitureController::UpdateMarkers(BasePlainController* dragPlain) {
    // The old state is swapped for the new one in one step. Show and Hide are called only when it
    // changes, and Update only while the markers stay visible.
    const bool areWanted = !IsDisposed() && NeedShowMarkers(),
               areNew = std::exchange(areMarkersShown_, areWanted) != areWanted;
    for (const auto& each : markers_) {
        if (!each) continue;
        if (areNew) areWanted ? each->Show() : each->Hide();
        else if (areWanted) each->Update(dragPlain);
    }
}

std::vector<Vec3> DraggableFurnitureController::GetScreenPoints(bool withRotateMarkers, bool withMoveMarkers) const {
    std::vector<Vec3> points = AbstractController::GetScreenPoints(withRotateMarkers, withMoveMarkers);
    const Camera* camera = Camera::Main();
    if (camera && withMoveMarkers && NeedShowMarkers(AbstractMarkers::Move)) {
        const Vec2 middle = camera->WorldToScreen(GetBoxCenter());
        // Looks for a point to the lower right of the item's middle, with 5 pixels of tolerance,
        // where the move marker is taken to sit. Failing that the first point serves, which relies
        // on the base class giving at least one.
        const auto found = std::ranges::find_if(points, [&](Vec3 each) {
            const Vec2 pixels = camera->WorldToScreen(each);
            return pixels.x >= middle.x - 5 && pixels.y <= middle.y + 5;
        });
        const Vec3 corner = found == points.end() ? points[0] : *found;
        for (const Vec3 way : {camera->Owner().Right(), -camera->Owner().Up()})
            points.push_back(corner + way * AbstractMarkers::GetMarkerSize(corner));
    }
    if (withRotateMarkers && NeedShowMarkers(AbstractMarkers::Rotate)) {
        const Vec3 half = GetDimensions().Extents(), origin = Owner().Position();
        // Two points beyond the item's depth, one marker size further out, make room for the
        // rotate marker. When a ceiling is viewed, they lie on the opposite side.
        const float reach =
            (half.z + AbstractMarkers::GetMarkerSize(origin)) * (EditorHelper::IsCeiling2D() ? -1.f : 1.f);
        for (const float x : {-half.x, half.x}) points.push_back(origin + Owner().Rotation() * Vec3(x, 0, reach));
    }
    return points;
}

void DraggableFurnitureController::HideMarkers() {
    // With the flag cleared, the next UpdateMarkers sees a change and calls Show again rather than
    // Update.
    areMarkersShown_ = false;
    for (const auto& each : markers_)
        if (each) each->Hide();
}

}  // namespace app
