/*
 * Takes a plan picture from the picker to a scaled sheet under the viewed level, and moves the
 * editor through the stages between. PickBlueprint stores a file, CreateBlueprint turns it into a
 * Blueprint, PlaceInEditor lays that under the level and starts the measuring, and
 * EditRoomsOverBlueprint ends the measuring and opens the rooms for editing. Two shared values tie
 * the stages together: EditorHelper::blueprintStep, and stepsBefore, the length of the history to
 * which joining and cancelling go back. EditRoomsOverBlueprint reads stepsBefore only while the
 * step is Changing, which is also when PlaceInEditor has set it.
 */
#include "app/editor/plan2d/BlueprintCommands.h"

#include <limits>

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/finishes/LoadCustomImage.h"
#include "app/editor/plan2d/AngleCorrection.h"
#include "app/editor/plan2d/BlueprintController.h"
#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/session/ProjectController.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/shell/App.h"
#include "app/state/EditStep.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/CacheProvider.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr int kBrokenSide = 8;  // pixels; no plan is so small
constexpr int kLongestSide = 2048;
constexpr float kWidth = 7;  // of its longer side, in metres, until it is scaled

using Step = EditorHelper::BlueprintStep;

// Steps of the history before the picture came. Until it has its scale, all that is done to it belongs to that one.
PerRun<int> stepsBefore;

// ChangeBlueprint sets the step before the picker opens, so a refusal has to take it back.
void Refuse() {
    ForgetBlueprintStep();
    MessageBox::Show("Error", "#BrokenTexture");
}

// Of this storey, or of another one where this one is still empty.
Vec2 MiddleOfHouse(const Level& level) {
    const Level* built = &level;
    // The choice changes only while the chosen level has no walls, so the first built level in the
    // order of Levels() wins. When none has walls, the last one is left.
    for (const Level* each : ProjectController::Instance()->project->building->Levels())
        if (built->Walls().IsEmpty()) built = each;
    return VectorUtils::GetPolygonCenter(built->ShapeOfHome(), VectorUtils::PolygonCenterFormula::Center);
}

// Runs when the picker is done, so the level is looked up here and not when the command was
// clicked; by then there may be none.
void PlaceInEditor(const Ref<Blueprint>& picture) {
    const Ref<Level> level = EditorHelper::ViewedLevel();
    if (!level) return ForgetBlueprintStep(), ErrorHelper::LogError("Blueprint: project is null");
    EditorHelper::blueprintStep = Step::Changing;  // also when that was cancelled before one was picked
    EditorHelper::SetDrawWallsMode(false);
    HistoryManager& history = ProjectController::Instance()->History();
    history.CheckAndLogLastTransaction(false);
    // Counted before SetBlueprint, so that the new picture itself lies behind the mark: with 5
    // steps now, cancelling goes back to 5, where the former picture is still in place.
    stepsBefore = history.Count();
    // It is scaled around its middle: the next storey's page comes to lie below the same walls.
    if (const auto& before = level->Blueprint()) picture->SetPosition(before->Position());
    else picture->SetPosition(MiddleOfHouse(*level));
    level->SetBlueprint(picture);
    for (Wall* wall : level->Walls()) wall->SetOffPicture({});  // that was another one
    // Makes the picture and the cleared offsets of the walls one step, so that they are undone
    // together.
    history.JoinSince(*stepsBefore);
    EditorHelper::SetIsMeasuringMode(true);
    if (BaseEditorView* view = BaseEditorView::Current()) view->SetFloorplanActive();
}

}  // namespace

Ref<Blueprint> ViewedBlueprint() {
    const Ref<Level> level = EditorHelper::ViewedLevel();
    return level ? level->Blueprint() : nullptr;
}

// ---- Picking ---------------------------------------------------------------------------------------------------

void PickBlueprint(std::function<void(Ref<Blueprint>)> picked) {
    const auto loaded = [picked = std::move(picked)](const std::string& path, int width, int height,
                                                     const std::string&) {
        // The limit itself is refused: 8 by 600 pixels is too small, 9 by 600 is not.
        if (std::min(width, height) <= kBrokenSide) return Refuse();
        picked(CreateBlueprint(path, width, height));
    };
    const auto giveUp = [] {
        ForgetBlueprintStep();
        // There is no session while a project is still to be opened, which PickBlueprint serves
        // too.
        if (EditorHelper::Session()) EditorHelper::UpdateRoomSizeMarkers();  // they can be tapped again
    };
    LoadCustomImage(loaded, giveUp, kLongestSide);
}

void AddBlueprint() { PickBlueprint(PlaceInEditor); }

Ref<Blueprint> CreateBlueprint(const std::string& path, int width, int height) {
    ImagesApi::UploadImported(path, "ImportFloorplan");
    // The angle is measured on the stored file, so the picture must be in the cache under this
    // path before the call.
    const float angle = AngleCorrection::GetAngle(
        TextureUtils::TextureToMat(TextureUtils::LoadFromDisk(CacheProvider::GetItemPath(path))));
    Log::Debug(Concat("Angle from image processor: ", angle));

    // For 2000 by 1000 pixels the shape is (1, 0.5) and the size (7, 3.5) metres. The material
    // gets the shape, the sheet gets the size, and the tiling is its reciprocal, (1/7, 1/3.5).
    const Vec2 shape = Vec2(width, height) / float(std::max(width, height)), size = shape * kWidth;
    const auto finish = Make<MaterialData>(path, shape.x, shape.y);
    finish->color = Color(), finish->noTiling = true;
    finish->SetTiling(1.f / size), finish->SetOffset(Vec2(kWidth / 2));
    const auto picture = Make<Blueprint>(size.x, .01f, size.y);
    picture->SetRotation(angle);
    picture->SetMaterial(finish);
    picture->SetInfo(Make<DummyFurnitureVariationInfo>());
    return picture;
}

bool ChangeBlueprint::Visible() const {
    return Command::Visible() && EditorHelper::Session() && !EditorHelper::IsOpeningBlueprint();
}

void ChangeBlueprint::Click() {
    if (!EditorHelper::IsFloor2D()) ShowPlan();
    EditorHelper::blueprintStep = Step::Changing;
    // Without this the mark of an earlier picture would still stand, and cancelling in the picker
    // would give up steps made since then. PlaceInEditor puts the real count in its place.
    stepsBefore = std::numeric_limits<int>::max();  // until a picture is picked there is none to undo
    AppHooks::HideSideMenu();
    AddBlueprint();
}

// Goes back to the length of the history that PlaceInEditor noted, so the picture goes together
// with all that was done to it since.
void CancelAddBlueprint::Click() {
    if (!ProjectController::Instance()) return;
    Input::SkipSecondPress();  // the way out of the editor has the same place
    // It may have been turned since it was added, or undone.
    ProjectController::Instance()->History().GiveUpSince(*stepsBefore);
    ForgetBlueprintStep();
    EditorHelper::SetIsMeasuringMode(false);
}

void NavigateBackFromBlueprint::Click() {
    // Each press takes back one thing: first the marked length, and only when there is none the
    // project itself.
    if (MeasuringModeController::HasSegment()) {
        Input::SkipSecondPress();
        return MeasuringModeController::RemoveLastSegment();
    }
    // A further press while the app is already on its way back starts no second navigation.
    if (!App::IsNavigating()) App::NavigateBack();
}

// ---- Turning and scaling ---------------------------------------------------------------------------------------

void SelectBlueprintForRotate::Click() {
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!level || !level->Blueprint()) return;
    // Blueprint() of a LevelController is the controller of the picture, and its Domain() the
    // document's object, which ViewedBlueprint returns. The selection needs both.
    EditorHelper::Selection()->Set(level->Blueprint()->Domain(), level->Blueprint());
    ContextToolbar::Show(level->Blueprint());
}

void AskForBlueprintSize(Ref<ChangeDimensionBase> length, std::function<void()> onCancel) {
    Dialog::HideAllPopups();
    const LevelController* level = BaseEditorView::ViewLevel();
    SizeSheetOptions sheet{.title = "Length", .tabs = {{"", {std::move(length)}}}};
    if (Device::IsTablet() && level && level->Blueprint()) sheet.target = level->Blueprint()->GetScreenBounds();
    // Without a target there is nothing for a balloon to point at, so phones and levels without a
    // picture get the plain sheet.
    sheet.isBalloon = sheet.target && !Device::IsWideAspectRatio();
    Make<NumericKeypadPopup>(std::move(sheet), KeypadOptions{.keepIfNoChanges = true, .onCancel = std::move(onCancel)});
}

// EditRoomsOverBlueprint tells by this step that the project is new and not an open one whose
// picture is changed.
void BeginWithBlueprint() { EditorHelper::blueprintStep = Step::Opening; }
void ForgetBlueprintStep() { EditorHelper::blueprintStep = Step::None; }

// Expects the measuring to be finished. Both modes are switched before the history is joined or
// cleared, so whatever the switching records is covered too.
void EditRoomsOverBlueprint() {
    if (!ProjectController::Instance()) return;
    SwitchMeasuring(false);
    SwitchRoomEditing(true);
    HistoryManager& history = ProjectController::Instance()->History();
    history.CheckAndLogLastTransaction(false);
    // The step is read and reset at once, so the markers and the listeners of BlueprintScaled
    // already find None.
    if (std::exchange(*EditorHelper::blueprintStep, Step::None) == Step::Changing) {
        // If the mark is 5 and the history has grown to 9, the steps after the fifth become one,
        // and a single undo brings the former picture back.
        history.JoinSince(*stepsBefore);
        EditorHelper::UpdateRoomSizeMarkers();
    } else {
        history.Clear();  // the project begins with its picture, and is worth keeping before it has a wall
        EditorHelper::SetDrawWallsMode(true);
    }
    BlueprintScaled.Raise();
}

void RescaleBlueprint() {
    if (!ViewedBlueprint()) return;
    Dialog::HideAllPopups();
    // A hidden picture could not be measured, so it is shown first.
    ViewedBlueprint()->SetVisible(true);
    // Set before the measuring begins, so that those who follow MeasuringModeChanged find the
    // right step.
    EditorHelper::blueprintStep = Step::Rescaling;
    EditorHelper::SetIsMeasuringMode(true);
}

void EndRescaling() {
    // Other steps stay: Opening and Changing are still needed by EditRoomsOverBlueprint when the
    // measuring ends.
    if (EditorHelper::IsRescalingBlueprint()) ForgetBlueprintStep();
}

// ---- Showing and removing --------------------------------------------------------------------------------------

bool BlueprintVisibility::Visible() const {
    const Ref<Blueprint> picture = ViewedBlueprint();
    return Command::Visible() && picture && picture->Visible() != show_ && !EditorHelper::IsOpeningBlueprint();
}

void BlueprintVisibility::Click() {
    AppHooks::HideSideMenu();
    if (const Ref<Blueprint> picture = ViewedBlueprint()) picture->SetVisible(show_);
}

void BlueprintVisibility::FollowDrawWallsMode() {
    // Borrows the test of the command that shows the picture: it passes only when there is a
    // picture and it is hidden, so the picture needs no null check below.
    if (!EditorHelper::DrawWallsMode() || !Make<BlueprintVisibility>(true)->Visible()) return;
    AppHooks::HideSideMenu();
    // What was undone before can still be redone.
    const Ref<Blueprint> picture = ViewedBlueprint();
    ProjectController::Instance()->History().ChangeForGood(
        *picture, "Visible", [](PropertyValue&) {}, [&] { picture->SetVisible(true); });
}

bool RemoveBlueprint::Visible() const {
    return Command::Visible() && ViewedBlueprint() && !EditorHelper::IsOpeningBlueprint();
}

void RemoveBlueprint::Click() {
    AppHooks::HideSideMenu();
    // Lives to the end of the method, so the removal falls within it.
    const EditStep step;
    if (const Ref<Level> level = EditorHelper::ViewedLevel()) level->SetBlueprint(nullptr);
}

bool RemoveBlueprintInContextMenu::Visible() const {
    SelectionManager* selection = EditorHelper::Selection();
    return Command::Visible() && selection && selection->ActiveController().As<BlueprintController>() &&
           !EditorHelper::IsOpeningBlueprint();
}

void RemoveBlueprintInContextMenu::Click() {
    // Also guards the chain below, which relies on the active controller being that of a picture.
    if (!Visible()) return;
    // Taken before the selection is cleared, as afterwards there is no active controller to ask
    // for its level.
    const Ref<Level> level =
        &EditorHelper::Selection()->ActiveController().As<BlueprintController>()->ParentLevel()->GetLevel();
    // Cleared before the picture goes, so that the selection does not hold on to a removed one.
    EditorHelper::Selection()->Set(nullptr);
    Dialog::HideAllPopups();
    level->SetBlueprint(nullptr);
}

}  // namespace app
