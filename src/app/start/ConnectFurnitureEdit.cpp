/*
 * Connects furniture editing at start: each of four marker kinds gets a factory that builds its
 * markers for a given item, and the resize toolbar shows or hides as ResizeMode asks.
 */
#include "app/editor/catalog_ui/SheetCommands.h"
#include "app/editor/dimensions/ContextResizeModeToolbar.h"
#include "app/editor/furniture_edit/markers/DistanceMarkers.h"
#include "app/editor/furniture_edit/markers/MoveMarkers.h"
#include "app/editor/furniture_edit/markers/ResizeMarkers.h"
#include "app/editor/furniture_edit/markers/RotateMarkers.h"
#include "app/editor/session/ResizeMode.h"
#include "app/start/Connect.h"

namespace app {

namespace {

template <class Markers>
void Use(AbstractMarkers::Kind kind) {
    AbstractMarkers::Use(kind, [](DraggableFurnitureController& item) { return std::make_unique<Markers>(item); });
}

}  // namespace

void ConnectFurnitureEdit() {
    Use<DistanceMarkers>(AbstractMarkers::Distance);
    Use<ResizeMarkers>(AbstractMarkers::Resize);
    Use<RotateMarkers>(AbstractMarkers::Rotate);
    Use<MoveMarkers>(AbstractMarkers::Move);

    // Held through a pointer that nothing deletes, so the subscription outlasts this call; a
    // further call assigns to the same object.
    static auto* resizing = new Subscription();
    *resizing = ResizeMode::ToolbarWanted.Subscribe([](bool isWanted) {
        isWanted ? ContextResizeModeToolbar::Show(Make<ResizeFurniture>()) : ContextResizeModeToolbar::Hide();
    });
}

}  // namespace app
