/*
 * Keeps the scene in step with one level of the model. Build() creates the plan and the
 * controllers of walls and rooms, and subscribes to the model and the selection; the handlers
 * mostly mark things as due, and DomainUpdate() or a deferred call does the work. Changes to walls
 * or rooms reach the plan first, which reports back the objects concerned, and these are then
 * redrawn. Height changes go through SetHeight(), which asks the walls before it touches the
 * model, and spread to the other levels by way of the ceiling's event.
 */
#include "app/editor/scene/LevelController.h"

#include <algorithm>

#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/IChangeLengthController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/AppHooks.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/ErrorHelper.h"
#include "document/core/ReadingOrder.h"
#include "document/core/RunAsync.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// What a wall shows through its windows, and how high a floor lies, depends on the rooms around.
void RedrawSurfacesOf(DomainObject& object) {
    // An object that has no controller at the moment is passed over.
    const auto redraw = [](const Object* shown) {
        if (auto* controller = AbstractController::For<BasePlainController>(shown)) controller->SetDirty();
    };
    if (const auto* wall = dynamic_cast<Wall*>(&object)) redraw(wall->Front().Get()), redraw(wall->Back().Get());
    if (const auto* room = dynamic_cast<Room*>(&object)) redraw(room->Floor().Get()), redraw(room->Ceiling().Get());
}

}  // namespace

void LevelController::Build(AbstractController* parent) {
    SetParentLevel(this);
    // The plan calls this for each wall or room near a change: its surfaces are redrawn, and the
    // markers of whatever shows it are renewed later.
    plan_ = std::make_unique<LevelPlan>(&GetLevel(), [](DomainObject& object) {
        RedrawSurfacesOf(object);
        for (AbstractController* shown : AllFor(&object)) shown->UpdateMarkersLater();
    });
    Owner().SetName("Level");
    UpdateAltitude();
    AbstractRoomController::Build(parent);

    Level& level = GetLevel();
    const auto planChanged = [this](DomainCollectionBase&, const CollectionChange&) { plan_->Changed(), SetDirty(); };
    changes_.push_back(
        level.Walls().CollectionChanged.Subscribe([this](DomainCollectionBase&, const CollectionChange& change) {
            // Changed() alone wouldn't be enough for a removal: another wall may stand along the
            // same outline, so Removed() also makes the plan drop what it remembers of the rooms
            // beside the wall.
            plan_->Changed(), SetDirty(), UpdateRoomMarkersLater();
            if (!change.isAddition)
                for (const auto& wall : change.items) plan_->Removed(static_cast<const Wall&>(*wall));
        }));
    changes_.push_back(level.Rooms().CollectionChanged.Subscribe(planChanged));
    walls_ = std::make_unique<CollectionController>(level.Walls(), Shown::Wall, *this);
    rooms_ = std::make_unique<CollectionController>(level.Rooms(), Shown::Room, *this);
    UpdateBlueprint();
    // Only the choice of picture is followed here; changes within the picture have a subscription
    // of their own, which UpdateBlueprint() renews.
    changes_.push_back(level.PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange& change) {
        if (change.name == "Blueprint") UpdateBlueprint();
    }));
    if (SelectionManager* selection = EditorHelper::Selection())
        changes_.push_back(
            selection->SelectionChanged.Subscribe([this](const SelectionChange& change) { SelectionChanged(change); }));
    // The levels above stand on this one.
    changes_.push_back(level.Ceiling()->PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange& change) {
        // Marks each level that has a controller, this one too; their own DomainUpdate() then
        // reads the new altitude.
        if (change.name != "Height" || !Parent()) return;
        for (Level* each : Parent()->Domain<Building>().Levels())
            if (auto* controller = For<LevelController>(each)) controller->SetDirty();
    }));
}

// The plan may put off its work while a transaction is open. It stays marked as old then, and a
// later update or query makes up for it.
void LevelController::DomainUpdate() {
    plan_->Update();
    UpdateAltitude();
    AbstractRoomController::DomainUpdate();
}

// The subscriptions end first, since their handlers use the plan and the members that are released
// below.
void LevelController::Dispose() {
    if (IsDisposed()) return;
    changes_.clear(), pictureChanges_.End();
    if (blueprint_) blueprint_->Dispose();
    walls_ = nullptr, rooms_ = nullptr;
    AbstractRoomController::Dispose();
}

// Only the height is replaced; x and z stay as they are.
void LevelController::UpdateAltitude() {
    Vec3 place = Owner().Position();
    place.y = GetAltitude();
    Owner().SetPosition(place);
}

void LevelController::UpdateBlueprint() {
    const auto& picture = GetLevel().Blueprint();
    if (blueprint_ && blueprint_->Domain() != picture) blueprint_->Dispose();
    if (picture && !blueprint_) blueprint_ = Controllers::Create(Shown::Blueprint, picture, &Owner(), Floor());
    UpdateRoomMarkersLater();  // floors let it through
    // Ends the subscription to the former picture, also when no new one follows.
    pictureChanges_ = {};
    if (picture)
        pictureChanges_ = picture->PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange& change) {
            if (change.name == "Visible") UpdateRoomMarkersLater();
        });
}

// Who lets go of the room has stopped drawing walls.
void LevelController::SelectionChanged(const SelectionChange& change) const {
    // Drawing goes on while a new wall is being dragged, and a level that isn't the viewed one
    // doesn't interfere.
    if (!EditorHelper::DrawWallsMode() || drawNewWall || EditorHelper::ViewedLevel() != Domain()) return;
    // Only a change away from a room counts, be it to nothing or to something else.
    if (!change.oldValue.As<Room>() || change.oldValue == change.newValue) return;
    if (EditorHelper::OpenProject()->history->IsLocked()) return;  // an undo chooses by itself
    EditorHelper::SetDrawWallsMode(false);
    RunAsync([] { AppHooks::HideContextToolbar(); });
}

void LevelController::UpdateRoomMarkersLater() {
    // The first request queues the update and later ones find the flag set: five calls in a row
    // cause one update.
    if (std::exchange(areRoomMarkersDue_, true)) return;
    RunAsync([level = WeakRef<LevelController>(this)] {
        if (!level) return;
        // Cleared before the update, so that a request made during it queues another one instead
        // of being lost.
        level->areRoomMarkersDue_ = false;
        EditorHelper::UpdateRoomSizeMarkers();
    });
}

// Without a building the index is 0; in a building that no longer holds the level it is negative,
// which GetAltitude() checks for.
int LevelController::LevelIndex() const {
    return Parent() ? Parent()->Domain<Building>().Levels().IndexOf(&GetLevel()) : 0;
}

float LevelController::GetAltitude() const {
    // Whoever listens to the selection may ask while the level goes, which is no longer in its building then.
    return Parent() && LevelIndex() >= 0 ? Parent()->Domain<Building>().GetLevelAltitude(&GetLevel()) : 0;
}

std::string LevelController::Title() const {
    const auto* building = dynamic_cast<const BuildingController*>(Parent());
    return !GetLevel().LevelName().empty() ? GetLevel().LevelName()
           : building                      ? building->GetLevelTitleByIndex(LevelIndex())
                                           : "";
}

void LevelController::SetTitle(const std::string& title) {
    const auto* building = dynamic_cast<const BuildingController*>(Parent());
    // A blank title, or one equal to the usual title in reading order, is stored as empty, and
    // Title() then falls back on the level's place.
    const bool isUsual =
        Trimmed(title).empty() || (building && title == ToReadingOrder(building->GetLevelTitleByIndex(LevelIndex())));
    GetLevel().SetLevelName(isUsual ? "" : title);
}

// Stops at the first wall that refuses, so the user hears of one obstacle, not of each. A level
// without walls allows any height.
bool LevelController::AllowsHeight(float metres) const {
    return std::ranges::all_of(walls_->All<IChangeLengthController>(),
                               [&](const auto* wall) { return wall->Allows(metres, IChangeLengthController::Height); });
}

bool LevelController::SetHeight(float metres) {
    if (!AllowsHeight(metres)) return false;
    // Pillars and stairs follow, unless somebody has given them a height of their own.
    const auto stretchOf = [this](const Furniture& item) {
        // Items without a catalogue entry, or whose kind has no stretch, are left alone.
        const FurnitureInfo* kind = CatalogItemOf(item);
        return kind ? FurnitureDimensions::StretchIn(GetLevel().Height(), *kind) : std::nullopt;
    };
    // Has to be gathered before the height changes, because the comparison is with the stretch for
    // the old height. If that is 1 and the new height gives 1.1, an item scaled to 1.0005 becomes
    // 1.1, while one scaled to 1.3 keeps its height.
    std::vector<Ref<Furniture>> usual;
    for (const auto& item : LevelFurniture::FindAll(GetLevel()))
        if (const auto stretch = stretchOf(*item); stretch && std::abs(item->Scale().y - *stretch) < 1e-3f)
            usual.push_back(item);
    GetLevel().SetHeight(ErrorHelper::FixNaN(metres, ModelSettings::DefaultCeilingHeight(), "FloorPlan height error"));
    // The level has its new height by now, so the same function gives the new stretch. Width and
    // depth are kept.
    for (const auto& item : usual) item->SetScale({item->Scale().x, *stretchOf(*item), item->Scale().z});
    return true;
}

bool LevelController::TypeHeight(float metres) {
    Ref<Room> against;
    return TrySetLength(GetLevel(), 2, metres, against, nullptr);
}

void LevelController::SetRoomName(const std::string&) {
    ErrorHelper::LogError("Should not access Floorplan room type property");
}

// Half the thickness is added to both coordinates, so each end gives two points on a diagonal: (1,
// 2) with a depth of .2 gives (.9, 1.9) and (1.1, 2.1). They aren't true corners, but a box around
// them has room for the wall in whatever direction it runs.
std::vector<Vec2> LevelController::PicturedShape() const {
    std::vector<Vec2> corners;
    for (const Wall* wall : GetLevel().Walls())
        for (const Vec2 end : {wall->Start(), wall->End()})
            for (const float side : {-.5f, .5f}) corners.push_back(end + wall->Depth() * side);
    return corners.empty() ? Shape() : corners;
}

float LevelController::GetArea() const {
    float area = 0;
    for (const auto* room : rooms_->All<AbstractRoomController>()) area += room->GetArea();
    return area;
}

}  // namespace app
