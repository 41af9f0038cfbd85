#pragma once

#include <vector>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Rectangle.h"

namespace app {

// What the four kinds of markers share. They exist while their item is selected and wants their kind, lie on the
// surface that the plan shows or else on the item's own, and follow the camera.
class ItemMarkers : public AbstractMarkers {
public:
    ~ItemMarkers() override;

    void Show() final;
    void Update(BasePlainController* dragPlain) final;
    void Hide() final;

protected:
    // A template's unit, in camera scales: a marker is 40 of them wide.
    static constexpr float kUnit = .01625f;

    ItemMarkers(DraggableFurnitureController& item, Kind kind) : item(item), kind_(kind) {}

    // Makes the markers, each through Add().
    virtual void Create() = 0;
    virtual void UpdateInternal(BasePlainController& plain) = 0;
    // Destroys them. Subclasses let go of theirs first.
    virtual void Dispose();

    SceneObject& Add(SceneObject& marker);
    // From the template "Marker/" + name.
    SceneObject& Add(const std::string& name);
    // Where a marker for that point is drawn so that the item doesn't cut it: on the same ray, nearer to the camera.
    // Of several, the one with the higher rank is in front.
    static Vec3 InFront(Vec3 point, int rank);
    // Towards the camera: lying on a floor, a handle would be too flat to be hit.
    static Quat Facing();
    // A second finger is down. When a drag ends, its own has left already.
    static bool HasOtherFinger(bool atEnd);

    DraggableFurnitureController& item;  // which owns this

private:
    void Follow(BasePlainController& plain);

    Kind kind_;
    bool isShown_ = false;
    std::vector<Ref<SceneObject>> markers_;
    WeakRef<BasePlainController> plain_;
    Subscription camera_, plainVisible_;
};

// Hands on what a pointer does to a handle, from the press to the end of its drag.
class HandleDrag final : public Component, public PointerHandler {
public:
    using Listener = std::function<void(PointerAction, const PointerEvent&)>;
    explicit HandleDrag(Listener listener) : listener_(std::move(listener)) {}

    bool Handles(PointerAction action) const override {
        return action == PointerAction::BeginDrag || action == PointerAction::Drag || action == PointerAction::EndDrag;
    }
    void OnPointer(PointerAction action, PointerEvent& event) override { listener_(action, event); }

private:
    Listener listener_;
};

}  // namespace app
