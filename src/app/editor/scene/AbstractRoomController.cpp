/*
 * Shows a room through a floor and a ceiling controller below its own wrapper, with a light that
 * is placed anew when the room is redrawn or the ceiling's furniture changes. The floor carries
 * the outline, so its changes also redraw the room. The areas rest on one chain: InnerFaces()
 * picks the wall faces that belong to this room alone, ShownFaces() drops those of hidden walls,
 * and the sums run over the rest. Remove() edits the plan within one transaction. Floor and
 * ceiling controllers may be missing after a failed creation, so they are tested before use.
 */
#include "app/editor/scene/AbstractRoomController.h"

#include <algorithm>

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomLight.h"
#include "app/state/Pictured.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/VectorUtils.h"
#include "engine/scene/Renderers.h"

namespace app {

AbstractRoomController::AbstractRoomController() = default;
AbstractRoomController::~AbstractRoomController() = default;

void AbstractRoomController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    floor_ = Controllers::Create(Shown::Floor, GetRoom().Floor(), &Owner(), this).As<FloorController>();
    ceiling_ = Controllers::Create(Shown::Ceiling, GetRoom().Ceiling(), &Owner(), this).As<CeilingController>();
    // The light depends on the ceiling, so without one there is none and each later use of light_
    // tests for it.
    if (ceiling_) {
        light_ = std::make_unique<RoomLight>(*this);
        lampChanges_ =
            ceiling_->Furniture().CollectionChanged.Subscribe([this](const CollectionChange&) { light_->Place(); });
    }
    // The base class listens to the room object only. A change of the floor is another object's,
    // so the redraw is asked for here, while RoomSizeChanged() is called at once.
    floorChanges_ = GetRoom().Floor()->PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange&) {
        SetDirty();
        RoomSizeChanged();
    });
}

void AbstractRoomController::DomainUpdate() {
    AbstractController::DomainUpdate();
    UpdateLightPosition();
    if (IsSelected()) HideSelection(), ShowSelection();  // around its new shape
}

void AbstractRoomController::UpdateLightPosition() {
    if (light_) light_->Place();
}

void AbstractRoomController::Dispose() {
    // The base's own guard comes too late for this override, which would otherwise end its
    // children a second time.
    if (IsDisposed()) return;
    // The subscriptions end first: the one for lamps uses light_ without a test, and clearing the
    // ceiling could still raise it.
    floorChanges_.End(), lampChanges_.End();
    light_ = nullptr;
    if (floor_) floor_->Dispose();
    if (ceiling_) ceiling_->Dispose();
    AbstractController::Dispose();
}

void AbstractRoomController::EnableDefaultLights(bool on) {
    if (light_) light_->SetOn(on);
}

void AbstractRoomController::UpdateMarkers() {
    // Default light burns in the viewed room only, so it is switched whenever the markers are
    // refreshed.
    if (light_) light_->SetOn(Domain() == EditorHelper::ViewedRoom());
}

// Draws a line around the room, in the plan only. A level with a single room gets none, as there
// is no other room to tell it from.
void AbstractRoomController::ShowSelection() {
    AbstractController::ShowSelection();
    if (Pictured::now || EditorHelper::Is3D() || !ParentLevel() || ParentLevel()->GetLevel().Rooms().Count() < 2)
        return;
    auto* line = Owner().Get<LineRenderer>();
    // The line is made at the first selection and kept from then on; HideSelection() merely
    // switches it off.
    if (!line) {
        line = Owner().Add<LineRenderer>();
        line->SetSharedMaterial(Make<Material>("Sprites/Default"));
        line->SetColors(Settings::SelectionColor, Settings::SelectionColor);
        line->SetWidth(.05f);
    }
    std::vector<Vec3> points;
    // The outline's second coordinate becomes the depth in the scene. The line floats one metre
    // above the room's height, at 3.7 for a room of 2.7, so that the walls don't cover it when
    // seen from above.
    for (const Vec2 point : GetRoom().Floor()->Shape()) points.emplace_back(point.x, GetRoom().Height() + 1, point.y);
    line->SetPoints(std::move(points), true);
    line->SetEnabled(true);
}

void AbstractRoomController::HideSelection() {
    AbstractController::HideSelection();
    if (auto* line = Owner().Get<LineRenderer>()) line->SetEnabled(false);
}

Vec3 AbstractRoomController::GetScreenCenter() const { return floor_ ? floor_->Center3() : Owner().Position(); }

std::vector<Vec3> AbstractRoomController::GetScreenPoints(bool, bool) const {
    return floor_ ? floor_->ScreenPoints() : std::vector<Vec3>();
}

Drag* AbstractRoomController::GetDrag() const {
    // A room itself stands still; dragging on it draws walls, and only in that mode.
    return EditorHelper::DrawWallsMode() && ParentLevel() ? WallDrawing(*ParentLevel()) : nullptr;
}

std::vector<Ref<WallSide>> AbstractRoomController::ContourWallSides() const {
    auto sides = WallSides();
    // A closed outline has as many sides as corners: of 7 sides in a room with 4 corners the first
    // 4 stay. This counts on WallSides() giving the outline first. The minimum keeps resize() from
    // adding empty references when there are fewer sides.
    sides.resize(std::min(sides.size(), GetRoom().Shape().size()));
    return sides;
}

// ---- Sizes -----------------------------------------------------------------------------------------------------

document::Size AbstractRoomController::Size() const { return VectorUtils::GetPolygonSize(Shape()); }

float AbstractRoomController::GetArea() const { return VectorUtils::GetPolygonArea(Shape()); }

// Of a level, those of its rooms; each once, also where a room stands within another one.
std::vector<BasePlainController*> AbstractRoomController::InnerFaces() const {
    std::vector<BasePlainController*> faces;
    if (IsLevel()) {
        for (const auto* room : ParentLevel()->Rooms().All<AbstractRoomController>())
            for (auto* face : room->InnerFaces()) faces.push_back(face);
        return faces;
    }
    // A face is left out as soon as the plan finds another room in front of it; rooms behind it
    // don't matter. That way a sum over all rooms doesn't take it twice.
    const auto isOthers = [&](const auto& each) { return !each.isBehind && each.room != &GetRoom(); };
    for (const auto& side : WallSides())
        if (auto* face = For<BasePlainController>(side.Get()))
            if (std::ranges::none_of(ParentLevel()->Plan().Around(side.Raw()), isOthers)) faces.push_back(face);
    return faces;
}

// Where a wall is hidden, there is nothing to paint.
std::vector<BasePlainController*> AbstractRoomController::ShownFaces() const {
    auto faces = InnerFaces();
    std::erase_if(faces, [](const BasePlainController* face) { return face->Parent()->Domain<Wall>().IsHidden(); });
    return faces;
}

float AbstractRoomController::WallWithOpeningArea() const {
    float area = 0;
    for (const auto* face : ShownFaces()) area += face->Area();
    return area;
}

// With neither flag all openings count. With one, an opening whose item isn't known is left out,
// since it can't be told what it is. With both, an item must be window and door at once.
float AbstractRoomController::OpeningArea(bool onlyWindows, bool onlyDoors) const {
    float area = 0;
    for (const auto* face : ShownFaces())
        for (const Opening* opening : face->Plain().Openings()) {
            const auto* variation = opening->Info();
            const FurnitureInfo* item = variation ? variation->item.Get() : nullptr;
            if ((onlyWindows && !(item && item->IsWindow())) || (onlyDoors && !(item && item->IsDoor()))) continue;
            // A mirrored opening has a negative scale and would be subtracted: 0.9 by 2 at -1
            // still has to add 1.8.
            const Vec3 scale = glm::abs(opening->Scale());
            area += opening->Width() * scale.x * opening->Height() * scale.y;
        }
    return area;
}

bool AbstractRoomController::WallsMaterialIsEqual() const {
    const auto sides = ContourWallSides();
    // Without sides the answer is true and sides[0] is never read. Two sides without a material
    // count as equal, and so do different materials with equal content.
    return std::ranges::all_of(sides, [&](const auto& side) {
        const auto &first = sides[0]->Material(), &own = side->Material();
        return own == first || (own && first && own->Equals(*first));
    });
}

// ---- Changes ---------------------------------------------------------------------------------------------------

void AbstractRoomController::TellRefused(const char* text, const Ref<Room>& against) {
    // `against` may be null: no controller is found then, and the plain text is shown instead of
    // the room's name and area.
    const auto* held = For<AbstractRoomController>(against.Get());
    if (!held) return NotificationBox::Show(text, true);
    // Many rooms are just called "Room": the plan writes their areas below.
    const std::string area = Distance::FromMeters(held->GetArea()).ToAreaString();
    NotificationBox::Show(I18n::Translate("#RoomSizeHeldBy", {I18n::Concat({held->RoomName(), ", ", area})}), true);
}

void AbstractRoomController::Remove() {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project || !ParentLevel()) return;
    // All that follows belongs to one transaction, so it can be taken back as a whole.
    project->history->OpenTransaction();
    LevelPlan& plan = ParentLevel()->Plan();
    const auto sides = WallSides();
    // Collects the walls that only this room uses; one shared with a neighbour stays. The first
    // test is needed because the second also holds for a wall with no room around it, which could
    // stand anywhere on the level. This is settled before anything is removed.
    const auto alone = ParentLevel()->GetLevel().Walls().FindAll([&](const Wall& wall) {
        const auto isOwn = [&](const auto& side) { return side == wall.Front() || side == wall.Back(); };
        const auto isThis = [&](const auto& each) { return each.room == &GetRoom(); };
        return std::ranges::any_of(sides, isOwn) && std::ranges::all_of(plan.Around(wall.Front().Raw()), isThis);
    });
    // A room that stands within this one keeps what hangs in it.
    for (const auto* face : InnerFaces()) face->Plain().Furniture().Clear();
    GetRoom().Floor()->Furniture().Clear();
    GetRoom().Ceiling()->Furniture().Clear();
    // The walls go last, since InnerFaces() above still needs them to find the faces to clear.
    RemoveWalls(alone);
    project->history->CommitTransaction();
}

}  // namespace app
