/*
 * Keeps the life of an item's markers: when they are made, which surface they belong to and when
 * they go. Show() subscribes to the camera, and each of its moves comes back through Update(),
 * which finds the surface, creates the markers if there are none and lets the subclass place them.
 * Hide() ends both subscriptions and destroys the markers.
 */
#include "app/editor/furniture_edit/markers/ItemMarkers.h"

#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/session/EditingContext.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"
#include "engine/canvas/Templates.h"
#include "engine/scene/Camera.h"

namespace app {

ItemMarkers::~ItemMarkers() { ItemMarkers::Dispose(); }

void ItemMarkers::Show() {
    // A second call starts afresh instead of adding another set of markers.
    Hide();
    if (EditorHelper::IsVisitRoomMode()) return;
    isShown_ = true;
    camera_ = EditorHelper::CameraMoved.Subscribe([this] { Update(nullptr); });
    Update(nullptr);
}

void ItemMarkers::Hide() {
    isShown_ = false;
    camera_.End();
    Dispose();
}

void ItemMarkers::Update(BasePlainController* dragPlain) {
    if (!isShown_) return;
    BasePlainController* plain = EditorHelper::Is2D()                    ? EditingContext::CurrentPlain()
                                 : dragPlain && !dragPlain->IsDisposed() ? dragPlain
                                                                         : item.ShownPlacement().plain.Get();
    // isShown_ stays true here, so a later Update() makes the markers again once everything is
    // there.
    if (!plain || plain->IsDisposed() || !EditorCanvas::Get() || !Camera::Main() || !item.NeedShowMarkers(kind_))
        return Dispose();
    if (markers_.empty()) Create();
    Follow(*plain);
    UpdateInternal(*plain);
}

void ItemMarkers::Dispose() {
    // The list is emptied before the first marker is destroyed, so a call that comes back here
    // finds nothing to destroy twice.
    for (const auto& marker : std::exchange(markers_, {}))
        if (marker) marker->Destroy();
    plainVisible_.End();
    plain_ = nullptr;
}

// They go and come with a wall that is cut away.
void ItemMarkers::Follow(BasePlainController& plain) {
    if (plain_.Get() == &plain) return;
    plain_ = &plain;
    const auto activate = [this](bool isSeen) {
        for (const auto& marker : markers_) marker->SetActive(isSeen || IsDragging());
    };
    activate(true);
    plainVisible_ =
        plain.VisibleChanged.Subscribe([activate](AbstractController& surface) { activate(surface.Visible()); });
}

SceneObject& ItemMarkers::Add(SceneObject& marker) {
    markers_.emplace_back(&marker);
    return marker;
}

SceneObject& ItemMarkers::Add(const std::string& name) {
    const auto marker = Templates::Instantiate("Marker/" + name, EditorCanvas::Get());
    if (Rectangle* area = Rectangle::Of(marker.Get()); area->IsMirrored()) area->Mirror();  // the world never is
    marker->SetName(name);
    marker->SetLayer(Layers::UI, true);
    return Add(*marker);
}

Vec3 ItemMarkers::InFront(Vec3 point, int rank) {
    const Camera& camera = *Camera::Main();
    const SceneObject& eye = camera.Owner();
    if (!camera.isOrthographic)
        return point + Normalized(eye.Position() - point) * GetMarkerSize(point) * float(1 + rank);
    // Without perspective a shift along the view doesn't move the point on the screen, so a fixed
    // depth will do: rank 1 lies .09 behind the near plane, rank 2 at .08.
    const float depth = camera.nearClip + .1f - .01f * float(rank);
    return point + eye.Forward() * (depth - glm::dot(point - eye.Position(), eye.Forward()));
}

Quat ItemMarkers::Facing() { return Camera::Main()->Owner().Rotation(); }

bool ItemMarkers::HasOtherFinger(bool atEnd) {
    return EventSystem::PointersDown() > (atEnd ? 0 : 1) || (!atEnd && GestureSystem::TouchCount() > 1);
}

}  // namespace app
