#pragma once

#include <optional>

#include "app/state/SessionInfo.h"
#include "document/model/Level.h"
#include "document/model/Project.h"
#include "engine/base/Event.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace document;

class SelectionManager;

// What the editor is doing: which view is on the screen and which of its modes are on. The tools of a mode follow its
// event.
class EditorHelper {
public:
    // ---- What is on the screen, filled by the shell and its views ----
    enum class View { None, Plan, RealEstatePlan, Panorama, Walk };
    enum class Plane { None, Floor, Wall, Ceiling };
    static inline auto& CurrentView = *new Hook<View()>("EditorHelper::CurrentView");
    // What the plan view shows: the floor, or a wall or ceiling from the front.
    static inline auto& CurrentPlane = *new Hook<Plane()>("EditorHelper::CurrentPlane");
    // The room around the camera while a 3D view shows another one: its furniture is in the way.
    static inline auto& OverlappingRoom = *new Hook<Ref<Room>()>("EditorHelper::OverlappingRoom");
    static inline auto& ViewedLevel = *new Hook<Ref<Level>()>("EditorHelper::ViewedLevel");
    static inline auto& ViewedRoom = *new Hook<Ref<Room>()>("EditorHelper::ViewedRoom");  // a level counts as one
    static inline auto& ViewedWallSide =
        *new Hook<Ref<WallSide>()>("EditorHelper::ViewedWallSide");  // while the plan shows a wall from the front

    static bool Is2D() { return CurrentView() == View::Plan || IsRealEstate2D(); }
    static bool IsRealEstate2D() { return CurrentView() == View::RealEstatePlan; }
    static bool Is3D() { return CurrentView() == View::Panorama || CurrentView() == View::Walk; }
    static bool IsFloor2D() { return Is2D() && CurrentPlane() == Plane::Floor; }
    static bool IsWall2D() { return Is2D() && CurrentPlane() == Plane::Wall; }
    static bool IsCeiling2D() { return Is2D() && CurrentPlane() == Plane::Ceiling; }

    // ---- The open project, filled by the editor session; none without one ----
    static inline auto& Session = *new Hook<SessionInfo*()>("EditorHelper::Session");
    static inline auto& Selection = *new Hook<SelectionManager*()>("EditorHelper::Selection");
    static inline auto& OpenProject = *new Hook<Ref<Project>()>("EditorHelper::OpenProject");
    // The project is loaded and the editor's screen isn't closing.
    static inline auto& IsLoaded = *new Hook<bool()>("EditorHelper::IsLoaded");

    static bool IsVisitRoomMode() { return Session() && Session()->isVisitRoomMode; }
    static bool IsNewProject() { return Session() && Session()->isNewProject; }
    static bool IsNewOnlineProject() { return IsNewProject() && Session()->isNewOnlineProject; }
    static bool IsNewBlankProject() { return IsNewProject() && !IsNewOnlineProject(); }
    // Of new walls, metres.
    static float DefaultThickness();
    // The first steps of a new user: fewer buttons.
    static bool SimplifiedUI();

    static bool HasRooms();
    static bool HasBlueprint();
    // "kitchens::Contemporary": what a choice of furniture or material was made for, in usage events.
    static std::string GetRoomTypeAndStyleLog();

    // ---- Editing rooms: walls, corners and sizes of the plan can be changed ----
    static bool EditRoomMode();
    static void SetEditRoomMode(bool value);
    // Rooms and furniture can be edited together.
    static bool EditRoomModeMixedSupported();
    static bool EditRoomModeMixed() { return EditRoomMode() && EditRoomModeMixedSupported(); }
    static bool EditRoomModeStrict() { return EditRoomMode() && !EditRoomModeMixedSupported(); }
    static inline PerRun<bool> editRoomModeMixedSupportedForce;
    static inline PerRun<bool> editRoomModeBackTo3D;  // the mode was entered from a 3D view, which it returns to

    // ---- Other modes ----
    static bool DrawWallsMode() { return drawWallsMode_; }
    static void SetDrawWallsMode(bool value);
    // Needs a selected piece of furniture; ends with the selection.
    static bool ResizeMode() { return resizeMode_; }
    static void SetResizeMode(bool value);
    static bool RenderMode() { return renderMode_; }
    static void SetRenderMode(bool value);
    static bool IsMeasuringMode() { return measuringMode_; }
    static void SetIsMeasuringMode(bool value);

    // Each is raised when its mode has changed, RenderModeChanged whenever the mode is set.
    static inline auto &EditRoomModeChanged = *new Event<>(), &DrawWallsModeChanged = *new Event<>(),
                       &ResizeModeChanged = *new Event<>(), &RenderModeChanged = *new Event<>(),
                       &MeasuringModeChanged = *new Event<>();
    // The sizes written beside the plan's walls must be made anew.
    static inline auto& RoomMarkersChanged = *new Event<>();
    static void UpdateRoomSizeMarkers();
    // Another view, level, room or mode shows other things. CameraMoved follows.
    static inline auto& ShownChanged = *new Event<>();
    static void NoteShownChanged() { ShownChanged.Raise(), CameraMoved.Raise(); }
    // The camera moved, or it shows other things.
    static inline auto& CameraMoved = *new Event<>();

    // ---- The picture under the plan, on its way to its real size; BlueprintCommands.h leads it ----
    enum class BlueprintStep {
        None,       // there is none, or it has its size
        Opening,    // a new project began with it
        Changing,   // it is being picked, or was, for the open project
        Rescaling,  // it had a size, which is being corrected
    };
    static inline PerRun<BlueprintStep> blueprintStep;
    static bool IsOpeningBlueprint() {
        return blueprintStep == BlueprintStep::Opening || blueprintStep == BlueprintStep::Changing;
    }
    static bool IsRescalingBlueprint() { return blueprintStep == BlueprintStep::Rescaling; }

    static inline PerRun<bool> isDesignProject2D;  // a picture of the plan is taken in the architects' style

private:
    static inline PerRun<std::optional<bool>> editRoomMode_;
    static inline PerRun<bool> drawWallsMode_, resizeMode_, renderMode_, measuringMode_;
};

}  // namespace app
