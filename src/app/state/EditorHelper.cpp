/*
 * Works out what the editor allows from the view hooks, the session and the stored settings, and
 * switches its modes. Each setter stores its flag before it raises the mode's event, so listeners
 * read the new state. EditRoomMode is derived rather than stored: it combines a flag, the mixed
 * rule and the wall drawing mode, and holds only on the floor plan.
 */
#include "app/state/EditorHelper.h"

#include "app/state/Pictured.h"
#include "app/state/SelectionManager.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/model/ModelSettings.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Numbers.h"

namespace app {

// Looks in three places in turn: the session's own thickness, the first wall of the viewed level
// with a usual one, then the settings. A wall of 0.2032 m is 0.0032 away from .2, beyond the
// tolerance of 0.0001, so it matches the second value and .2032 is returned.
float EditorHelper::DefaultThickness() {
    const float custom = Session() ? Session()->customWallThickness : 0;
    if (custom > 0.0001f) return custom;
    // Eight inches are 3 mm more than 20 cm. Where a home was drawn in other units, new walls go on in line with it.
    constexpr float kUsual[] = {.2f, .2032f};
    if (const Ref<Level> level = ViewedLevel())
        for (const Wall* wall : level->Walls())
            for (const float usual : kUsual)
                if (std::abs(wall->Depth() - usual) < 1e-4f) return usual;
    return ModelSettings::DefaultWallThickness();
}

bool EditorHelper::SimplifiedUI() {
    if (Settings::AddedFurnitureCount() > 3 || (Session() && !IsNewBlankProject())) return false;
    return MyProjectsStorage::Instance().Projects().empty() &&
           AppSettingsController::AppSettingsData().simpleUIOnFirstRun;
}

bool EditorHelper::HasRooms() {
    const Ref<Level> level = ViewedLevel();
    return level && level->Rooms().Count() > 0;
}

bool EditorHelper::HasBlueprint() {
    const Ref<Level> level = ViewedLevel();
    return level && level->Blueprint();
}

std::string EditorHelper::GetRoomTypeAndStyleLog() {
    const Ref<Room> room = ViewedRoom();
    const Ref<Project> project = OpenProject();
    const bool hasStyle = project && !project->styles.empty();
    return Concat(room ? room->RoomType() : "",
                  "::", hasStyle ? JoinStyles({project->styles.front()}) : Settings::LastUsedRoomStyle());
}

bool EditorHelper::EditRoomMode() {
    return !Pictured::now && IsFloor2D() &&
           (editRoomMode_->value_or(false) || EditRoomModeMixedSupported() || drawWallsMode_);
}

void EditorHelper::SetEditRoomMode(bool value) {
    // An optional that is still empty equals neither true nor false, so the first call goes
    // through even with false.
    if (*editRoomMode_ == value) return;
    editRoomMode_ = value;
    if (IsFloor2D()) UpdateRoomSizeMarkers();
    EditRoomModeChanged.Raise();
    if (Is2D()) NoteShownChanged();
}

bool EditorHelper::EditRoomModeMixedSupported() {
    // Drawing walls switches the mixed rule off while it keeps EditRoomMode on, so the floor plan
    // is then in strict mode.
    if (editRoomModeBackTo3D || drawWallsMode_ || IsOpeningBlueprint()) return false;
    return editRoomModeMixedSupportedForce || !Settings::AddFurnitureHintShowed() || !Settings::MoveWallHintShowed() ||
           !AppSettingsController::AppSettingsData().editRoomModeAllowed;
}

void EditorHelper::SetDrawWallsMode(bool value) {
    if (drawWallsMode_ == value) return;
    // The room is selected while the old mode still holds, so listeners to the selection run
    // before those of DrawWallsModeChanged.
    if (const auto room = value ? ViewedRoom() : nullptr; room && Selection()) Selection()->Set(room);
    drawWallsMode_ = value;
    UpdateRoomSizeMarkers();
    DrawWallsModeChanged.Raise();
    NoteShownChanged();
}

void EditorHelper::SetResizeMode(bool value) {
    // Shared by all calls: it holds the subscription that turns the mode off at the next selection
    // change.
    static auto* ending = new Subscription();
    if (value) {
        const auto controller = Selection() ? Selection()->ActiveController() : nullptr;
        // Without a live controller that shows furniture, the mode stays as it was and no event is
        // raised.
        if (!controller || controller->IsDisposed() || !controller->Domain().As<Furniture>()) return;
        *ending = Selection()->SelectionChanged.Subscribe([](const SelectionChange&) { SetResizeMode(false); });
    } else {
        ending->End();
    }
    resizeMode_ = value;
    ResizeModeChanged.Raise();
}

void EditorHelper::SetRenderMode(bool value) {
    renderMode_ = value;
    RenderModeChanged.Raise();
}

void EditorHelper::SetIsMeasuringMode(bool value) {
    if (measuringMode_ == value) return;
    if (value) SetDrawWallsMode(false);
    measuringMode_ = value;
    MeasuringModeChanged.Raise();
}

void EditorHelper::UpdateRoomSizeMarkers() {
    if (IsLoaded()) RoomMarkersChanged.Raise();
}

}  // namespace app
