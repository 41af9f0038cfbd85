#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/FurnitureDrag.h"
#include "app/editor/input/InputController.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/FurnitureSizesMarker.h"
#include "app/editor/plan2d/Magnifier.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/plan2d/RealEstate2DView.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/SpecifySizeController.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/plan2d/WallDrag.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/views3d/WalkView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"
#include "app/ui/commands/HistoryCommands.h"
#include "document/core/RunAsync.h"

namespace app {

namespace {

// What is undone in another room, or behind one's back, would be lost unseen.
void ShowSelected() {
    BaseEditorView* view = BaseEditorView::Current();
    AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    SelectionManager* selection = EditorHelper::Selection();
    const auto item = selection ? selection->ActiveController().As<DraggableFurnitureController>() : nullptr;
    if (!view || !viewed || viewed->IsLevel() || EditorHelper::IsWall2D() || !item || item->IsDisposed()) return;
    const auto* face = dynamic_cast<WallSideController*>(item->ParentPlain());
    const bool isSeenFromBehind = item->Domain().As<Opening>() && face && face->Opposite();
    AbstractRoomController* room = RoomSearch::GetRoomByController(item.Get());
    if (room && room != viewed && !(isSeenFromBehind && face->Opposite()->ParentRoom() == viewed)) {
        auto* walk = dynamic_cast<WalkView*>(view);
        if (walk && room->IsLevel()) return;      // nobody walks out there
        view->BaseEditorView::SetViewRoom(room);  // also while the camera glides
        const Vec3 middle = room->Floor()->Center3();
        if (walk) walk->GlideTo(walk->ClearPlace(middle + Normalized(middle - item->GetBoxCenter())));
        // That selects nothing, but later.
        RunAsync([item = item->Domain(), selection = WeakRef(selection)] {
            if (selection && !selection->Get()) selection->Set(item);
        });
    }
    view->BringIntoSight(*item);
}

void ConnectTools() {
    static auto* subscriptions = new std::vector<Subscription>();
    subscriptions->clear();
    const auto keep = [](Subscription each) { subscriptions->push_back(std::move(each)); };
    keep(EditorHelper::MeasuringModeChanged.Subscribe(MeasuringModeController::FollowMode));
    keep(EditorHelper::DrawWallsModeChanged.Subscribe(BlueprintVisibility::FollowDrawWallsMode));
    keep(FurnitureDrag::Started.Subscribe([](DraggableFurnitureController& item) { Magnifier::Show(item); }));
    keep(FurnitureDrag::Ended.Subscribe([](DraggableFurnitureController&, bool) { Magnifier::Hide(); }));
    keep(AppScreen::ViewChanged.Subscribe([](AppScreen&) { Magnifier::Hide(), FurnitureSizesMarker::Start(); }));
    // The 3D view begins anew in another room.
    keep(BaseEditorView::ViewRoomChanged.Subscribe([] {
        if (dynamic_cast<Plan2DView*>(BaseEditorView::Current())) PanoramaView::Reset();
    }));
    Undo::Shown.Set([](const std::function<void()>& step, bool isBack) {
        {
            const KeptInSight room(nullptr);
            step();
        }
        if (isBack) ShowSelected();
    });
    InputController::IsHeldByTool.Set(SpecifySizeController::IsEndHeld);
    ContextToolbar::LengthsToType.Set([] {
        const auto* measures = MarkersController::Instance();
        return measures ? measures->TextsOfSelection() : std::vector<const SceneObject*>();
    });
}

}  // namespace

// Walls and rooms are changed by the plan's tools, whoever asks for it.
void ConnectPlan() {
    ConnectTools();
    AppScreen::RegisterView<RealEstate2DView>();
    WallController::TrySetLength.Set(WallSizes::TryTypeLength);
    WallController::TrySetDepth.Set(WallSizes::TrySetDepth);
    AbstractRoomController::TrySetLength.Set(RoomSizes::TryType);
    AbstractRoomController::TryMoveWall.Set(WallSizes::TryMoveWall);
    AbstractRoomController::RemoveWalls.Set([](const std::vector<Ref<Wall>>& walls) { WallCorners::Remove(walls); });
    AbstractRoomController::WallDrawing.Set([](LevelController& level) -> Drag* { return &WallDrag::Of(level); });
}

}  // namespace app
