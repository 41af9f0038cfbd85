/*
 * Connects the plan's tools to the editor, and brings an undone or redone step into view. ShowStep
 * wraps the replay: it looks up the step and its place beforehand, replays, then looks again and
 * changes the room or moves the view when the change may be out of sight. FindPlace handles
 * furniture and paint, FindWall the walls on the floor plan; both read the step's changes.
 * ConnectPlan runs ConnectTools, then fills the hooks through which walls and rooms are changed.
 */
#include <map>
#include <set>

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

// ---- What is undone or redone in another room, or behind one's back, would be lost unseen ----

// The other room in which one sees the item or the face; none if that is the viewed one, or all are.
AbstractRoomController* OtherRoomOf(AbstractController& shown) {
    const AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    if (!viewed || viewed->IsLevel() || EditorHelper::IsWall2D()) return nullptr;
    const auto* item = dynamic_cast<DraggableFurnitureController*>(&shown);
    const auto* face = item ? dynamic_cast<WallSideController*>(item->ParentPlain()) : nullptr;
    // An opening shows on both faces of its wall, so one whose opposite face belongs to the viewed
    // room counts as seen from there.
    const auto* behind = face && item->Domain().As<Opening>() ? face->Opposite() : nullptr;
    if (behind && behind->ParentRoom() == viewed) return nullptr;
    AbstractRoomController* room = RoomSearch::GetRoomByController(&shown);
    return room == viewed ? nullptr : room;
}

// False where nobody walks.
bool GoTo(AbstractRoomController& room, Vec3 item) {
    BaseEditorView* view = BaseEditorView::Current();
    auto* walk = dynamic_cast<WalkView*>(view);
    if (!view || (walk && room.IsLevel())) return false;
    view->BaseEditorView::SetViewRoom(&room);  // also while the camera glides
    const Vec3 middle = room.Floor()->Center3();
    // The wanted spot is one unit from the middle, on the side away from the item: with the middle
    // at (0, 0, 0) and the item at (3, 0, 0) it is (-1, 0, 0), before ClearPlace has its say.
    if (walk) walk->GlideTo(walk->ClearPlace(middle + Normalized(middle - item)));
    return true;
}

// Who views all rooms sees whatever changes, but for a plan that one has zoomed into.
bool MayBeOutOfSight() {
    const AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    // A single room in view gives true; a whole level does so just in the floor plan; no viewed
    // room, or a wall seen in 2D, gives false.
    return viewed && !EditorHelper::IsWall2D() && (!viewed->IsLevel() || EditorHelper::IsFloor2D());
}

void ShowSelected(DraggableFurnitureController& item) {
    BaseEditorView* view = BaseEditorView::Current();
    if (!view || !MayBeOutOfSight()) return;
    if (AbstractRoomController* room = OtherRoomOf(item)) {
        if (!GoTo(*room, item.GetBoxCenter())) return;
        // That selects nothing, but later.
        RunAsync([item = item.Domain(), selection = WeakRef(EditorHelper::Selection())] {
            // The weak reference covers a selection that is gone by then, and a thing picked
            // meanwhile stays selected.
            if (selection && !selection->Get()) selection->Set(item);
        });
    }
    view->BringIntoSight(item);
}

// Where a step changes furniture, or what it paints in another room.
struct ChangedPlace {
    WeakRef<AbstractRoomController> room;  // none: the viewed one
    Vec3 middle;
};

// An item in the viewed room wins at once; otherwise the first thing found in another room is
// taken. If a chair in another room comes before a table in the viewed one, the chair is noted,
// then the table replaces it and is returned with no room.
std::optional<ChangedPlace> FindPlace(const HistoryCommand* step) {
    if (!step) return {};
    const auto isPaint = [](const PropertyChangeInfo& info) {
        const auto* change = std::get_if<PropertyChange>(&info.change);
        return !info.object || (change && change->name == "Material");
    };
    const auto isOfWall = [](const PropertyChangeInfo& info) { return bool(info.object.As<Wall>()); };
    const bool isPainted = std::ranges::all_of(step->Changes(), isPaint),
               movesWalls = std::ranges::any_of(step->Changes(), isOfWall);  // and furniture with them
    // An empty result lets ShowStep go on to FindWall, as the furniture here just follows its
    // wall.
    if (movesWalls && !isPainted) return {};
    std::optional<ChangedPlace> found;
    for (const PropertyChangeInfo& info : step->Changes()) {
        std::vector<Ref<Object>> things;
        if (const auto* change = std::get_if<CollectionChange>(&info.change))
            things.assign(change->items.begin(), change->items.end());
        else things.push_back(info.object);
        for (const auto& thing : things) {
            if (thing.As<Room>()) return {};  // its furniture comes from another one
            auto* shown = AbstractController::For<AbstractController>(thing.Get());
            const bool isItem = dynamic_cast<DraggableFurnitureController*>(shown) && !thing.As<Wall>();
            // A thing without a controller fails both casts and is passed over, and so is a plain
            // surface unless the step does nothing but paint.
            if (!isItem && !(isPainted && dynamic_cast<BasePlainController*>(shown))) continue;
            AbstractRoomController* room = OtherRoomOf(*shown);
            if (!room && !isItem) return {};  // so large that one sees it
            if (!room || !found) found = {room, shown->GetBoxCenter()};
            if (!room) return found;
        }
    }
    return found;
}

// Where a wall that a step moves, adds or removes is nearest to the middle of the plan as one sees it; none when it is
// in sight. Others only become longer.
std::optional<Vec3> FindWall(const HistoryCommand& step) {
    const Vec3 eye = Camera::Main()->Owner().Position();
    const Vec2 middle(eye.x, eye.z);
    std::map<const Wall*, std::set<std::string_view>> moved;  // their ends
    for (const PropertyChangeInfo& info : step.Changes()) {
        if (const auto* change = std::get_if<PropertyChange>(&info.change)) {
            if (const auto wall = info.object.As<Wall>(); wall && (change->name == "Start" || change->name == "End"))
                moved[wall.Get()].insert(change->name);
            continue;
        }
        // A wall added or removed counts with both ends, so that it passes the test for two ends
        // below.
        for (const auto& item : std::get<CollectionChange>(info.change).items)
            if (const auto wall = item.As<Wall>()) moved[wall.Get()] = {"Start", "End"};
    }
    std::optional<Vec2> nearest;
    for (const auto& [wall, ends] : moved) {
        if (ends.size() < 2) continue;
        // Finds the wall's nearest point, taking Vector as a direction of length one. For a wall
        // from (0, 0) to (4, 0) and the middle at (6, 2), the product 6 is cut to 4, so the point
        // is the end (4, 0).
        const float along = std::clamp(glm::dot(middle - wall->Start(), wall->Vector()), 0.f, wall->Length());
        const Vec2 point = wall->Start() + wall->Vector() * along;
        if (!nearest || glm::distance(point, middle) < glm::distance(*nearest, middle)) nearest = point;
    }
    if (!nearest) return {};
    const Vec3 place(nearest->x, 0, nearest->y);
    return Camera::Main()->Sees({place, place}) ? std::nullopt : std::optional(place);
}

std::shared_ptr<HistoryCommand> NextStep(bool isBack) {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project) return nullptr;
    const HistoryManager& history = *project->history;
    // Undo looks at the open step before the finished ones, but an empty one has nothing to show.
    if (isBack && history.OpenStep() && !history.OpenStep()->IsEmpty()) return history.OpenStep();
    const auto& steps = isBack ? history.Steps() : history.UndoneSteps();
    return steps.empty() ? nullptr : steps.back();
}

void ShowStep(const std::function<void()>& replay, bool isBack) {
    // Taken before the replay, which may move the step between the lists; the shared pointer keeps
    // it readable afterwards.
    const auto step = NextStep(isBack);
    const auto before = FindPlace(step.get());
    {
        // The block ends this object's life right after the replay, before the view is moved
        // below.
        const KeptInSight room(nullptr);
        replay();
    }
    SelectionManager* selection = EditorHelper::Selection();
    const auto active = selection ? selection->ActiveController().As<AbstractController>() : nullptr;
    const auto item = active.As<DraggableFurnitureController>();
    if (isBack && item && !item->IsDisposed()) return ShowSelected(*item);

    // The place found after the replay is preferred; the earlier one serves when the step took the
    // thing away and it can no longer be found.
    const auto after = FindPlace(step.get()), place = after ? after : before;
    // On redo, what is active in another room is deselected, even if the view then stays where it
    // is. Since active comes from selection, selection is not null here.
    if (!isBack && active && !active->IsDisposed() && OtherRoomOf(*active)) selection->Set(nullptr);
    if (!MayBeOutOfSight()) return;
    if (!place) {
        const auto wall = step && EditorHelper::IsFloor2D() ? FindWall(*step) : std::nullopt;
        if (BaseEditorView* view = BaseEditorView::Current(); view && wall) view->BringIntoSight(*wall);
        return;
    }
    if (place->room && place->room->ParentLevel() != BaseEditorView::ViewLevel()) return;
    // A place in the viewed room is brought into sight just for a step with a single change. A
    // place is found only for an existing step, so step is not null here.
    if (place->room ? !GoTo(*place->room, place->middle) : step->Changes().size() > 1) return;
    if (BaseEditorView* view = BaseEditorView::Current()) view->BringIntoSight(place->middle);
}

void ConnectTools() {
    // Nothing deletes the list, so the handlers outlast this call, and clearing it first drops
    // those of an earlier call.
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
    Undo::Shown.Set(ShowStep);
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
    // Hands out a pointer to a drag that the caller does not own.
    AbstractRoomController::WallDrawing.Set([](LevelController& level) -> Drag* { return &WallDrag::Of(level); });
}

}  // namespace app
