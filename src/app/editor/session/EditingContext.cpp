/*
 * Finds the level, room and wall face that an edit applies to, from the selection where it decides
 * and from the current view otherwise. For the room, a selected item counts only if it isn't on
 * the viewed level; there the viewed room wins. Nothing is stored, so an answer holds only until
 * the selection, view or camera changes, and callers must be ready for null.
 */
#include "app/editor/session/EditingContext.h"

#include <algorithm>

#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/SelectionManager.h"
#include "document/core/VectorUtils.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kParallel = 1;  // degrees

AbstractController* Active() {
    SelectionManager* selection = EditorHelper::Selection();
    auto* active = selection ? dynamic_cast<AbstractController*>(selection->ActiveController().Get()) : nullptr;
    // A disposed controller can still be selected; it counts as no selection.
    return active && !active->IsDisposed() ? active : nullptr;
}

LevelController* ViewedLevel() { return AbstractController::For<LevelController>(EditorHelper::ViewedLevel().Get()); }

bool IsOnAnotherLevel(const AbstractController* controller) {
    return controller && controller->ParentLevel() != ViewedLevel();
}

// Takes the getter as a pointer to member, so that plinths and mouldings share one rule: a single
// side with a strip that isn't hidden is enough.
bool ShowsStrip(const Ref<Plinth>& (WallSide::*strip)() const) {
    const AbstractRoomController* room = EditingContext::EditingRoom();
    return room && std::ranges::any_of(room->WallSides(), [&](const Ref<WallSide>& side) {
               const Ref<Plinth>& found = ((*side).*strip)();
               return found && !found->IsHidden();
           });
}

}  // namespace

LevelController* EditingContext::EditingLevel() {
    const AbstractController* active = Active();
    return active && active->ParentLevel() ? active->ParentLevel() : ViewedLevel();
}

AbstractRoomController* EditingContext::EditingRoom() {
    if (AbstractController* active = Active(); IsOnAnotherLevel(active))
        if (AbstractRoomController* room = RoomSearch::GetRoomByController(active); room && !room->IsDisposed())
            return room;
    // Also reached when the selected item on another level has no usable room.
    return AbstractController::For<AbstractRoomController>(EditorHelper::ViewedRoom().Get());
}

WallSideController* EditingContext::EditingWallSide() {
    if (AbstractController* active = Active()) {
        // From the surest to the vaguest: the selected face, the face that the selected item hangs
        // on, for an item on another level the face before the camera, and at last what the view
        // names.
        if (auto* face = dynamic_cast<WallSideController*>(active)) return face;
        if (auto* face = dynamic_cast<WallSideController*>(active->Parent())) return face;
        if (auto* face = IsOnAnotherLevel(active) ? GetWallInFrontCamera(EditingRoom()) : nullptr) return face;
    }
    BaseEditorView* view = EditorHelper::IsLoaded() ? BaseEditorView::Current() : nullptr;
    return view ? view->ViewWallSide() : nullptr;
}

bool EditingContext::EditingRoomPlinths() { return ShowsStrip(&WallSide::Plinth); }
bool EditingContext::EditingRoomMoldings() { return ShowsStrip(&WallSide::CeilingMolding); }

BasePlainController* EditingContext::CurrentPlain() {
    BaseEditorView* view = BaseEditorView::Current();
    return view ? view->ActivePlain() : nullptr;
}

WallSideController* EditingContext::GetLongestWall(const AbstractRoomController& room) {
    // With all rooms in view it is still the inside of a house that is furnished.
    const bool isHouse = room.IsLevel() && room.Domain<Level>().Rooms().Count() > 0;
    WallSideController *longest = nullptr, *outer = nullptr;
    for (const auto& side : room.WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        // In a house the outward faces are passed over. Of faces equally long the first one stays,
        // as a later one must be longer.
        if (!face || (isHouse && face->IsExternalWallSide()) || (longest && side->Length() <= longest->Side().Length()))
            continue;
        longest = face;
        if (face->ParentWall()->IsWallInExteriorContour()) outer = face;
    }
    return outer ? outer : longest;
}

WallSideController* EditingContext::GetWallInFrontCamera(const AbstractRoomController* room) {
    const Camera* camera = Camera::Main();
    // Without a room in use, its level or a camera there is nothing to look at.
    if (!room || room->IsDisposed() || !room->ParentLevel() || !camera) return nullptr;
    WallSideController* faced = nullptr;
    const Vec3 eye = camera->Owner().Position(), forward = camera->Owner().Forward();
    // More than any angle can be, so the first face that passes the checks is always taken.
    float least = 360;
    std::pair<float, float> leastAside(INFINITY, INFINITY);
    for (const auto& side :
         room->IsLevel() ? room->WallSides() : room->ParentLevel()->Plan().Of(room->GetRoom()).shape.wallSides) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        // With the whole level in view only the inner sides of its external walls are candidates.
        // Hidden faces never are.
        if (!face || !face->Visible() || (room->IsLevel() && !face->IsInnerSideOfExternalWall())) continue;
        const float angle = std::abs(VectorUtils::GetAngle(forward, face->Normal()));
        // Of parallel ones, as beside a niche, one looks at one only: how far beside it, and how far away.
        const auto way = face->Plane().Hit({eye, forward});
        // If the line of sight misses the plane, both distances become infinite, and the face
        // loses to a parallel one that is hit.
        const float x = way ? face->ProjectTo2D(eye + forward * *way).X : INFINITY;
        const WallStretch wall = face->Extent();
        // Zero beside it when the hit lies within the wall: for a wall from -2 to 2, x = 1 gives 0
        // and x = 3 gives 1.
        const std::pair aside(std::max({0.f, wall.left - x, x - wall.right}), way.value_or(INFINITY));
        // A face wins if it is turned to the camera better by more than a degree. Within a degree
        // the pair decides, the distance beside it first: at 10 and 10.4 degrees, (0, 3) beats
        // (.5, 2) although it is farther away.
        if (angle < least - kParallel || (angle < least + kParallel && aside < leastAside))
            least = angle, leastAside = aside, faced = face;
    }
    return faced;
}

}  // namespace app
