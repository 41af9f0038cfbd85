/*
 * Turns the events of screens, plan, furniture, finishes and photos into calls on the hint flow,
 * into notes of what the person has done, or into praise. The subscriptions are made in Created,
 * in the name of this component. FirstSteps::Stepped carries the scripts forward through
 * Flow::Update, while LateStep only redraws the items at hand. A change of screen empties both
 * runners, removes the line about drawing walls and resets the praise flags.
 */
#include "app/onboarding/HintTriggers.h"

#include "app/editor/catalog_ui/AddCustomPicture.h"
#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/ReplaceCurtains.h"
#include "app/editor/catalog_ui/ReplaceRegionMaterial.h"
#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/finishes/TexturesPopup.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/furniture_edit/RotateFurniture.h"
#include "app/editor/input/InputController.h"
#include "app/editor/input/RotateAction.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/WallDrag.h"
#include "app/editor/scene/FloorController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/editor/walls/WallSideController.h"
#include "app/editor_screen/EditorAppScreen.h"
#include "app/onboarding/flow/DrawWallsHintController.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/flow/SuggestPraiseController.h"
#include "app/onboarding/flow/TutorialActions.h"
#include "app/onboarding/flow/UserActionsController.h"
#include "app/onboarding/hints/Highlights.h"
#include "app/onboarding/video/VideoTutorials.h"
#include "app/shell/App.h"
#include "app/shell/FirstSteps.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

using Flow = OnboardingFlowController;

// Sets a flag only while it is unset, so an action done again and again doesn't write it anew.
void Note(const UserActionsController::Flag& action) {
    if (!action()) action.Set(true);
}

// The five seconds count from the moment when popups become possible, not from the call.
Routine OfferingVideos() {
    co_await Until([] { return App::IsReadyForPopups(2); });
    co_await Seconds(5);
    VideoTutorials::ShowWatchTutorialVideosNotification();
}

// Needs a current screen once there are videos, because the routine is started on it.
void OfferVideos() {
    if (VideoTutorials::AreThere()) StartRoutine(*App::CurrentScreen(), OfferingVideos());
}

// A room that was drawn in the plan gets its own questions when it is first seen in 3D.
void AllowHintsForNewRoom() {
    const auto level = EditorHelper::ViewedLevel();
    if (!level) return;
    SessionInfo& session = *EditorHelper::Session();
    // The erased count tells whether the room was new, and erasing makes this happen once for each
    // room. With indexes {1, 2} and room 2 in view, one is erased and {1} stays; on the next
    // return to room 2 nothing is erased and the function ends here.
    if (!std::erase(session.newRoomsIndexes, level->Rooms().IndexOf(EditorHelper::ViewedRoom().Get()))) return;
    session.skipAllHints = false;
    TutorialActions::ClearItems();
    Flow::ShowRoom3DHint(true);
}

// Praises only a choice that came from the tutorial, and only where the settings allow it. The
// false leaves out the second line of the praise.
void PraiseChoice() {
    if (AppSettingsController::AppSettingsData().praiseUser && SuggestPraiseController::fromTutorial)
        SuggestPraiseController::ShowPraise(false);
}

// Beside the panel where its button is at the outer edge, else below it, so that "Done" can be pressed.
BalloonSide SideAtFinishes() {
    // In portrait, or when the sheet is no longer there, the balloon goes above.
    const auto sheet = PopupsManager::GetActive<TexturesPopup>();
    if (!Device::IsLandscape() || !sheet || !sheet->Instance()) return BalloonSide::Above;
    const bool isAtLeft = Rectangle::Of(sheet->Instance())->Pivot().x == 0;
    // Unmirrored, a sheet at the left gives true != false, so Below, and one at the right gives
    // Left. Mirrored, the one at the left gives Right and the one at the right gives Below.
    if (isAtLeft != Templates::IsMirrored()) return BalloonSide::Below;
    return isAtLeft ? BalloonSide::Right : BalloonSide::Left;
}

// Once, at the button of an open sheet that gives the choice to the whole room.
template <class Sheet, class ToAll>
void ShowApplyToRoomHint(const Setting<bool>& showed, BalloonSide side, int seconds) {
    // Every early return leaves the setting unmarked, so the hint can still come with a later
    // choice.
    const auto sheet = PopupsManager::GetActive<Sheet>();
    if (showed() || !sheet || !sheet->Instance()) return;
    for (const auto* bar : sheet->Instance()->template GetAllBelow<ToolbarCanvasController>())
        if (const auto button = bar->template GetButton<ToAll>()) {
            // The first bar that has such a button ends the search, so one balloon is queued at
            // most. A sheet without the button doesn't use up the hint.
            Flow::ShowToolbarButtonBalloonHint("#ApplyToRoomHint", button, side, seconds);
            return showed.Set(true);
        }
}

}  // namespace

// The comma operator goes from left to right, so Flow::Update is subscribed to Stepped before the
// photo hint is.
void HintTriggers::Created() { FollowScreens(), FollowPlan(), FollowFurniture(), FollowFinishes(), FollowPhotos(); }

void HintTriggers::LateStep() { Flow::GuiRepaint(); }

// The runners are static and outlive this component, so they have to be emptied here.
void HintTriggers::Destroyed() { Flow::Clear(); }

void HintTriggers::FollowScreens() {
    FirstSteps::Stepped.Subscribe(*this, Flow::Update);
    FirstSteps::FindIdeasShown.Subscribe(*this, Flow::ShowFindIdeasHint);
    // What was said or due on one screen means nothing on the next.
    App::ScreenChanged.Subscribe(*this, [] {
        Flow::Clear();
        // The line about drawing walls isn't an item of a runner, so Flow::Clear doesn't reach it.
        DrawWallsHintController::DestroyHint();
        SuggestPraiseController::ClearFlags();
    });
    EditorAppScreen::Opened.Subscribe(*this, [] {
        // A blueprint that is being opened gets its offer from BlueprintScaled in FollowPlan
        // instead.
        if (!EditorHelper::IsOpeningBlueprint() && !EditorHelper::IsMeasuringMode()) OfferVideos();
    });
    // ShowNextEditorHints queues nothing while furniture is still loading, so it has to be asked
    // again when that is done.
    EditorAppScreen::FurnitureLoaded.Subscribe(*this, Flow::ShowNextEditorHints);
    AppScreen::ViewChanged.Subscribe(*this, [](AppScreen&) {
        if (EditorHelper::Is3D()) TutorialActions::FillTutorialItems();
        Flow::ShowNextEditorHints();
    });
    // The circling view glides to another room without being entered anew.
    BaseEditorView::ViewRoomChanged.Subscribe(*this, [] {
        if (EditorHelper::CurrentView() != EditorHelper::View::Panorama) return;
        TutorialActions::FillTutorialItems();
        Flow::ShowNextEditorHints();
    });
}

void HintTriggers::FollowPlan() {
    EditRoomModeSwitch::Switched.Subscribe(*this, Flow::ShowNextEditorHints);
    BlueprintScaled.Subscribe(*this, OfferVideos);
    BackTo3D::Switched.Subscribe(*this, AllowHintsForNewRoom);
    EditorHelper::DrawWallsModeChanged.Subscribe(*this, [] {
        if (EditorHelper::DrawWallsMode()) DrawWallsHintController::ShowHint();
        else DrawWallsHintController::DestroyHint();
    });
    // A press that moved nothing isn't a resize, and neither is a drag while walls are being
    // drawn.
    WallDrag::Finished.Subscribe(*this, [](bool hasMoved) {
        if (hasMoved && !EditorHelper::DrawWallsMode()) Note(UserActionsController::RoomResizedByDrag);
    });
    ChangeRoomDimension::Resized.Subscribe(*this, [] { Note(UserActionsController::RoomResizedByDialog); });
    // The touch position is read before the kind of controller is known, so there must be a
    // selection whenever a toolbar is shown. Controllers other than wall sides and floors give no
    // hint.
    ContextToolbar::Shown.Subscribe(*this, [](AbstractController& controller) {
        const Vec2 pixels = EditorHelper::Selection()->lastTouchPosition;
        if (dynamic_cast<WallSideController*>(&controller)) Flow::ShowWallHint(pixels);
        else if (dynamic_cast<FloorController*>(&controller)) Flow::ShowFloorHint(pixels);
    });
}

void HintTriggers::FollowFurniture() {
    AddOrReplaceFurnitureList::CategoryShown.Subscribe(*this, Flow::StartFurnitureAddInCatalog);
    ReplaceRegionMaterial::PanelsShown.Subscribe(*this, Flow::StartFurnitureAddPanelInCatalog);
    // Kept until praise is shown, when they choose its second line. Each tile overwrites both, so
    // the last one taken counts.
    AddOrReplaceFurnitureList::TileTaken.Subscribe(*this, [](const FurnitureListItem& tile) {
        SuggestPraiseController::isRecommended = tile.isRecommended;
        SuggestPraiseController::isPopular = tile.isPopular;
    });
    FurnitureAdding::PricedItemAdded.Subscribe(*this, [](const FurnitureVariationInfo& variation) {
        Note(UserActionsController::FurnitureAdded);
        // A nightstand is left to the clone hint, which follows from MenuTouchEnded below. The
        // variation must have its item here.
        if (!variation.item->IsNightstand()) Flow::ShowNextEditorHints();
    });
    // When the menu has had its say about the touch.
    InputController::MenuTouchEnded.Subscribe(*this, [](bool, bool) {
        // The selection is read inside the deferred call, not before it, because the menu may have
        // changed it by then.
        RunAsync([] {
            if (EditorHelper::Selection()) Flow::ShowCloneHint(EditorHelper::Selection()->Get().As<Furniture>());
        });
    });
    RemoveFurniture::PricedItemRemoved.Subscribe(*this, [] { Note(UserActionsController::FurnitureRemoved); });
    // Either way of turning sets the same flag. Both events must have one type, or the type of
    // this list couldn't be deduced.
    for (auto* turned : {&RotateAnimation::Rotated, &RotateAction::Ended})
        turned->Subscribe(*this, [] { Note(UserActionsController::FurnitureRotated); });
}

void HintTriggers::FollowFinishes() {
    MaterialList::Chosen.Subscribe(*this, [](MaterialList&) {
        PraiseChoice();
        ShowApplyToRoomHint<TexturesPopup, ApplyMaterialToAllWalls>(Settings::ApplyAllWallHintShowed, SideAtFinishes(),
                                                                    10);
    });
    ReplaceCurtains::Hung.Subscribe(*this, [] {
        PraiseChoice();
        ShowApplyToRoomHint<ReplaceSimilarPopup, ReplaceAllCurtains>(Settings::ApplyAllWindowHintShowed,
                                                                     BalloonSide::Above, 6);
    });
    AddOrReplaceFurnitureList::ItemReplaced.Subscribe(*this, PraiseChoice);
    CustomPictureAdded.Subscribe(*this, PraiseChoice);
}

void HintTriggers::FollowPhotos() {
    // This runs at every step, so the function it calls must return early in the usual case and
    // mark itself as shown when it does queue.
    FirstSteps::Stepped.Subscribe(*this, Flow::ShowMakePhotoHintWhenFurnitureAdded);
    RenderModeState::Entered.Subscribe(*this, Flow::ShowPhotoJoystickHint);
    // Stop, unlike Clear, keeps a sequence that has already begun, so its remaining items can
    // still follow after the photo.
    MakePhoto::Ordered.Subscribe(*this, Flow::Stop);
}

}  // namespace app
