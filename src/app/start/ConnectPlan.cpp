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

// ---- What is undone in another room, or behind one's back, would be lost unseen ----

// The other room in which one sees the item; none if that is the viewed one, or all are.
AbstractRoomController* OtherRoomOf(DraggableFurnitureController& item) {
    const AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    if (!viewed || viewed->IsLevel() || EditorHelper::IsWall2D()) return nullptr;
    const auto* face = dynamic_cast<WallSideController*>(item.ParentPlain());
    const auto* behind = item.Domain().As<Opening>() && face ? face->Opposite() : nullptr;
    if (behind && behind->ParentRoom() == viewed) return nullptr;
    AbstractRoomController* room = RoomSearch::GetRoomByController(&item);
    return room == viewed ? nullptr : room;
}

// False where nobody walks.
bool GoTo(AbstractRoomController& room, Vec3 item) {
    BaseEditorView* view = BaseEditorView::Current();
    auto* walk = dynamic_cast<WalkView*>(view);
    if (!view || (walk && room.IsLevel())) return false;
    view->BaseEditorView::SetViewRoom(&room);  // also while the camera glides
    const Vec3 middle = room.Floor()->Center3();
    if (walk) walk->GlideTo(walk->ClearPlace(middle + Normalized(middle - item)));
    return true;
}

void ShowSelected(DraggableFurnitureController& item) {
    BaseEditorView* view = BaseEditorView::Current();
    const AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    if (!view || !viewed || viewed->IsLevel() || EditorHelper::IsWall2D()) return;
    if (AbstractRoomController* room = OtherRoomOf(item)) {
        if (!GoTo(*room, item.GetBoxCenter())) return;
        // That selects nothing, but later.
        RunAsync([item = item.Domain(), selection = WeakRef(EditorHelper::Selection())] {
            if (selection && !selection->Get()) selection->Set(item);
        });
    }
    view->BringIntoSight(item);
}

// An item that was added in another room, and goes with the next step back.
struct AddedElsewhere {
    Ref<Object> item;
    WeakRef<AbstractRoomController> room;
    Vec3 place;
};

std::optional<AddedElsewhere> FindAddedElsewhere() {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project) return {};
    const HistoryManager& history = *project->history;
    auto step = history.OpenStep();
    if ((!step || step->IsEmpty()) && history.CanUndo()) step = history.Steps().back();
    if (!step) return {};
    for (const PropertyChangeInfo& info : step->Changes()) {
        const auto* change = std::get_if<CollectionChange>(&info.change);
        if (!change || !change->isAddition) continue;
        for (const auto& item : change->items)
            if (auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
                shown && !item.As<Wall>())  // a drag may have added a piece of wall
                if (AbstractRoomController* room = OtherRoomOf(*shown)) return {{item, room, shown->GetBoxCenter()}};
    }
    return {};
}

void ShowUndone(const std::function<void()>& step) {
    const auto added = FindAddedElsewhere();
    {
        const KeptInSight room(nullptr);
        step();
    }
    SelectionManager* selection = EditorHelper::Selection();
    const auto item = selection ? selection->ActiveController().As<DraggableFurnitureController>() : nullptr;
    if (item && !item->IsDisposed()) return ShowSelected(*item);
    const bool isGone = added && !AbstractController::For<AbstractController>(added->item.Get());
    if (!isGone || !added->room || added->room->ParentLevel() != BaseEditorView::ViewLevel()) return;
    auto* view = dynamic_cast<PanoramaView*>(BaseEditorView::Current());
    if (GoTo(*added->room, added->place) && view) view->BringIntoSight(added->place);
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
        if (isBack) return ShowUndone(step);
        const KeptInSight room(nullptr);
        step();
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
