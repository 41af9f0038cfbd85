/*
 * Keeps which level and room of an open project are viewed, and carries them from one view to the
 * next. The choice lives in the session's `viewedLevels` and `viewedRoom`, while a view only
 * remembers the level and camera pose it last reported. Setters change the session first and then
 * call OnViewLevelChanged or OnViewRoomChanged, which tidy the selection and refresh what depends
 * on it. When views change, TakeOver writes the room into the parameters and EnterView reads it
 * from there.
 */
#include "app/editor/session/BaseEditorView.h"

#include <stdexcept>

#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/server/account/UserTopInfo.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/ui/AppHooks.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/PolyLabel.h"
#include "document/core/RunAsync.h"
#include "document/core/VectorUtils.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

bool IsNear(Vec3 a, Vec3 b) { return glm::all(glm::lessThanEqual(glm::abs(a - b), Vec3(1e-4f))); }

// Always within it. The camera may stand beyond its walls.
Vec2 MiddleOf(const Room& room) {
    // Four corners take the quick way. For other shapes, such as an L, the plain centre may lie
    // outside, so the point deepest inside is searched, to within .05.
    const auto shape = room.Shape();
    return shape.size() == 4 ? room.Center() : PolyLabel::GetPolyLabel(shape, .05f);
}

}  // namespace

BaseEditorView* BaseEditorView::Current() {
    const AppScreen* screen = App::CurrentScreen();
    return screen ? dynamic_cast<BaseEditorView*>(screen->CurrentView()) : nullptr;
}

void BaseEditorView::Picture(const std::function<void(Vec2 size)>& take) { take(Camera::ScreenSize()); }

// ---- Which level and room --------------------------------------------------------------------------------------

LevelController* BaseEditorView::ViewLevel() {
    ProjectController* session = ProjectController::Instance();
    if (!session || !session->building) return nullptr;
    const CollectionController& levels = session->building->Levels();
    // Used as a stack with the viewed level last. Entries whose level no longer has a controller
    // here are dropped on the way.
    auto& viewed = session->viewedLevels;
    for (; !viewed.empty(); viewed.pop_back())  // from one that is gone back to where one came from
        if (auto* level = levels.Find<LevelController>(viewed.back().Get())) return level;
    const auto& all = session->project->building->Levels();
    const int ground = session->building->GroundIndex();
    // Nothing usable was left, so the ground level is viewed, or the first one if the ground index
    // lies past the end.
    viewed.emplace_back(all[ground < all.Count() ? ground : 0]);
    return levels.Find<LevelController>(viewed.back().Get());
}

void BaseEditorView::SetViewLevel(LevelController& level) {
    // Has to be asked before the stack changes, or the view couldn't be told what it showed.
    LevelController* before = ViewLevel();
    auto& viewed = ProjectController::Instance()->viewedLevels;
    // Keeps each level in the stack once: with A, B in it, choosing A gives B, A, and if A is then
    // removed B is viewed again.
    std::erase_if(viewed, [&](const auto& each) { return each.Get() == &level.GetLevel(); });
    viewed.emplace_back(&level.GetLevel());
    if (BaseEditorView* view = Current(); view && before != &level) view->OnViewLevelChanged(before, &level);
}

AbstractRoomController* BaseEditorView::ViewRoom() {
    LevelController* level = ViewLevel();
    if (!level) return nullptr;
    const auto& rooms = level->GetLevel().Rooms();
    const Room* room = ProjectController::Instance()->viewedRoom.Get();
    // The stored room may belong to another level, as it isn't cleared when only the level changes
    // without an enabled view.
    if (rooms.IndexOf(room) < 0) room = rooms.Count() == 1 ? rooms[0] : nullptr;
    auto* controller = AbstractController::For<AbstractRoomController>(room);
    return controller ? controller : level;
}

void BaseEditorView::SetViewRoom(AbstractRoomController* room) {
    const LevelController* level = ViewLevel();
    if (!level) return;
    AbstractRoomController* before = ViewRoom();
    // The level itself is stored as none, which ViewRoom turns back into the level.
    ProjectController::Instance()->viewedRoom = room && !room->IsLevel() ? &room->GetRoom() : nullptr;
    // Asks again instead of comparing with `room`: where a level has a single room, choosing the
    // level still gives that room, and nothing has changed.
    if (ViewRoom() == before) return;
    OnViewRoomChanged(before, room);
    ViewRoomChanged.Raise();
}

bool BaseEditorView::IsPanoramaRecommended(const AbstractRoomController& room) {
    const auto shape = room.Shape();
    if (room.IsLevel() || VectorUtils::IsConvex(shape)) return true;
    const bool isOnly = ViewLevel() && ViewLevel()->GetLevel().Rooms().Count() < 2;
    // For shapes that aren't convex, how far the two middles may lie apart grows with the room: an
    // area of 16 allows 4 * .15 = .6, or .8 if it is the only room of the level.
    return shape.size() <= 8 && glm::length(room.GetRoom().CenterOfMass() - room.GetRoom().Center()) <
                                    std::sqrt(room.GetArea()) * (isOnly ? 0.2f : 0.15f);
}

void BaseEditorView::SetFloorplanActive() { SetViewRoom(ViewLevel()); }

Ref<Room> BaseEditorView::InitViewRoom(AbstractRoomController* room) {
    return room && !room->IsLevel() ? &room->GetRoom() : nullptr;
}

void BaseEditorView::OnViewRoomChanged(AbstractRoomController*, AbstractRoomController* room) {
    const WeakRef<SelectionManager> selection(EditorHelper::Selection());
    const Ref<DomainObject> shown = room ? room->Domain() : nullptr;
    // Later: what is selected now may be the reason why this room is shown, as a door that was tapped.
    if (!room || !room->IsLevel())
        RunAsync([selection, shown] {
            // The selection stays if it is the shown room itself or while something is resized.
            // Otherwise only an opening that belongs to the shown room keeps it.
            if (!selection || selection->Get() == shown || EditorHelper::ResizeMode()) return;
            auto* opening = selection->Get().As<Opening>() ? selection->ActiveController().Get() : nullptr;
            const auto* room = opening ? RoomSearch::GetRoomByController(opening) : nullptr;
            if (!room || room->Domain() != shown) selection->Set(nullptr);
        });
    EditorHelper::UpdateRoomSizeMarkers();
    EditorHelper::NoteShownChanged();
}

void BaseEditorView::OnViewLevelChanged(LevelController* before, LevelController* level) {
    // Noted even while the view is disabled, so that the next change of the levels is compared
    // with the right one.
    shownLevel_ = level;
    if (!level || !IsEnabled()) return;
    // Another level has other rooms, so the one at the same place in the plan is looked for.
    // `viewed` refers to the session's own field, so its middle must be taken before it is
    // assigned below.
    if (WeakRef<Room>& viewed = ProjectController::Instance()->viewedRoom; viewed && level != before) {
        const Vec3 eye = Owner().Position();
        Vec2 place = MiddleOf(*viewed);
        // If another room covers the middle of the viewed one, the middle says nothing about where
        // one is. Then the camera's place is used, as it is when walking.
        const bool isAround = before && before->Plan().RoomAt(place) != viewed;  // a house, as a garden is
        if (isAround || Kind() == EditorHelper::View::Walk) place = {eye.x, eye.z};
        viewed = InitViewRoom(RoomSearch::GetRoomByPosition({place.x, 0, place.y}, *level)).Get();
    }
    EditorHelper::Selection()->Set(nullptr);
    OnViewRoomChanged(before, ViewRoom());
    ViewRoomChanged.Raise();
}

WallSideController* BaseEditorView::ViewWallSide() {
    LevelController* level = ViewLevel();
    if (!level) return nullptr;
    // The first face that has a controller, whatever the camera looks at.
    for (const auto& side : level->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get())) return face;
    return nullptr;
}

// ---- The camera ------------------------------------------------------------------------------------------------

void BaseEditorView::SetCamera(Vec3 place, Quat turn) {
    for (int i = 0; i < 3; i++)
        if (!std::isfinite(place[i])) {
            // Only the bad coordinate is replaced: (NaN, 1.6, 2) becomes (0, 1.6, 2).
            ErrorHelper::LogError("SetCamera position is nan");
            place[i] = 0;
        }
    Owner().SetPosition(place);
    Owner().SetRotation(turn);
}

void BaseEditorView::SetInitialCamera(const Ref<CameraPosition>& camera) { SetViewLevel(camera); }

void BaseEditorView::SetViewLevel(const Ref<CameraPosition>& camera) {
    const auto levels = ProjectController::Instance()->building->Levels().All<LevelController>();
    // An index that doesn't fit the project leaves the viewed level as it is.
    if (camera && camera->viewLevelIndex >= 0 && camera->viewLevelIndex < int(levels.size()))
        SetViewLevel(*levels[size_t(camera->viewLevelIndex)]);
}

void BaseEditorView::Step() {
    ScreenView::Step();
    if (!ProjectController::Instance()) return;
    const Vec3 place = Owner().Position(), euler = Owner().Euler();
    // Compared with the pose last reported, not with that of the last frame, so a very slow
    // movement is reported too once it has added up to more than the tolerance.
    if (IsNear(place, lastPosition_) && IsNear(euler, lastEuler_)) return;
    lastPosition_ = place, lastEuler_ = euler;
    EditorHelper::CameraMoved.Raise();
}

// ---- Its life --------------------------------------------------------------------------------------------------

void BaseEditorView::TakeOver(const ScreenView& before, const Parameters& parameters) const {
    // The parameters may still hold a room from an earlier change of view.
    parameters->erase("activeRoom");
    const auto* view = dynamic_cast<const BaseEditorView*>(&before);
    if (!view) return void(parameters->erase("animate"));
    const auto isBetween = [&](EditorHelper::View a, EditorHelper::View b) {
        return (view->Kind() == a && Kind() == b) || (view->Kind() == b && Kind() == a);
    };
    // emplace leaves an "animate" that the caller has set. Otherwise the camera glides, except
    // between plan and panorama in either direction.
    parameters->emplace("animate", !isBetween(EditorHelper::View::Plan, EditorHelper::View::Panorama));
    if (const AbstractRoomController* room = ViewRoom()) (*parameters)["activeRoom"] = Ref<Room>(&room->GetRoom());
}

void BaseEditorView::EnterView(const Parameters& parameters) {
    ProjectController* session = ProjectController::Instance();
    // Thrown before the base class is entered, so nothing has to be undone.
    if (!session) throw std::runtime_error("no project is open");  // a link can name any view
    ScreenView::EnterView(parameters);
    Camera& camera = Main::MainCamera();
    camera.isSmooth = Device::SupportsAntialiasing();
    camera.hasAmbientOcclusion =
        AppSettingsController::AppSettingsData().enableOcclusion && Device::SupportsScreenOcclusion();
    EditorHelper::NoteShownChanged();
    // Removing a level can take away the viewed one; ViewLevel then falls back to another, and
    // this view has to follow. ExitView ends the subscription, which holds a plain `this`.
    levels_ = session->project->building->Levels().CollectionChanged.Subscribe(
        [this](auto&, auto&) { OnViewLevelChanged(shownLevel_.Get(), ViewLevel()); });
    shownLevel_ = ViewLevel();
    const auto room = GetValue<Ref<Room>>(parameters, "activeRoom");
    // Set directly, so entering a view doesn't raise ViewRoomChanged. When "activeRoom" is a
    // level, InitViewRoom here gives none, which means all of it.
    session->viewedRoom = InitViewRoom(AbstractController::For<AbstractRoomController>(room.Get())).Get();
    // Erased as it is read, so it holds for one entry only and the same parameters clear the
    // selection next time.
    const bool isSelectionKept = parameters && parameters->erase("keepSelection") > 0;
    if (!isSelectionKept) session->selection->Set(nullptr);
    // The view may have been left or destroyed by the time this runs, hence the weak reference and
    // the second check.
    RunAsync([view = WeakRef<BaseEditorView>(this)] {
        if (view && view->IsEnabled()) EditorHelper::UpdateRoomSizeMarkers();
    });
}

void BaseEditorView::ExitView() {
    ScreenView::ExitView();
    levels_.End();
}

void BaseEditorView::ScreenResolutionChanged() {
    ScreenView::ScreenResolutionChanged();
    NormalizeCamera();
    AppHooks::HideContextToolbar();
}

Parameters BaseEditorView::GetBackParameters() const {
    const ProjectController* session = ProjectController::Instance();
    if (!session) return nullptr;
    // The flags are stored as the texts "true" and "false", not as bool, and whoever reads them
    // must expect that.
    auto parameters = std::make_shared<Parameters::element_type>();
    (*parameters)["projectInfo"] = session->CreateProject();
    (*parameters)["visitRoomMode"] = std::string(session->info.isVisitRoomMode ? "true" : "false");
    (*parameters)["hasChanged"] = std::string(session->info.hasChanged ? "true" : "false");
    // Whose design it is.
    if (const AppScreen* screen = App::CurrentScreen())
        if (const auto owner = GetValue<Ref<UserTopInfo>>(screen->parameters, "userTopInfo"))
            (*parameters)["userTopInfo"] = UserTopInfo::FixCurrent(owner);
    return parameters;
}

}  // namespace app
