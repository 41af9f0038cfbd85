#pragma once

#include "app/editor/dimensions/DimensionMarker.h"

namespace app {

// "2.10 m x 0.92 m" beside the selected item: width and depth of what stands on the floor of the plan, width and height
// of what hangs on a wall in 3D. It follows the selection and the item's size by itself, is gone while the item is
// dragged, and keeps clear of the item's distances and its menu.
class FurnitureSizesMarker final : public Component {
public:
    // For as long as the editor's canvas lasts.
    static void Start();

    void Created() override;
    void LateStep() override;

private:
    bool IsCovered() const;

    WeakRef<DimensionMarker> marker_;
    bool isDragged_ = false;
    // What it was last placed for.
    bool wasMenuShown_ = false;
    std::string text_;
    std::vector<Vec3> points_;
};

}  // namespace app
