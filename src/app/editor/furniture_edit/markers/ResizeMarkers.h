#pragma once

#include <memory>

#include "app/editor/furniture_edit/markers/ItemMarkers.h"
#include "app/editor/furniture_edit/markers/ResizeDrag.h"

namespace app {

// Handles on the item's sides and corners. They show in the resize mode, and on a door or window of the floor plan; the
// smaller the item is on the screen, the fewer. A cube or sloped ceiling that lies flush with a second surface has more
// of them there, for its third size.
class ResizeMarkers final : public ItemMarkers {
public:
    explicit ResizeMarkers(DraggableFurnitureController& item) : ItemMarkers(item, Resize) {}
    // Also for a moment afterwards, so that the lifted finger closes no sheet.
    bool IsDragging() const override;
    bool ContainPoint(Vec2 pixels) const override;

private:
    struct Handle {
        WeakRef<SceneObject> object;
        Vec2 direction;
        bool isExtra;  // on the second surface
        bool isShown = false;
        Vec3 place{0};
        Vec2 spread{0};  // where its touch area moves to, away from the others
    };

    void Create() override;
    void UpdateInternal(BasePlainController& plain) override;
    void Dispose() override;

    void AddHandles(bool areExtra);
    const BasePlainController* NeighbourPlane() const;
    const HandleFrame& FrameOf(const Handle& handle) const { return handle.isExtra ? extraFrame_ : frame_; }
    // The item has such a handle.
    bool IsAvailable(const Handle& handle, const BasePlainController* neighbour) const;
    void ThinOut();
    void Place(const Handle& handle) const;
    void OnDrag(size_t index, PointerAction action, const PointerEvent& event);
    void EndDrag(bool keep);

    std::vector<Handle> handles_;
    HandleFrame frame_{}, extraFrame_{};
    std::shared_ptr<ResizeDrag> drag_;  // one of its steps may end it
    size_t dragged_ = 0;
    double endedAt_ = -1;
};

}  // namespace app
