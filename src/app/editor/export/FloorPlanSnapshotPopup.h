#pragma once

#include "app/editor/export/FloorPlanTypesList.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// Covers the editor and asks in which style the picture of the plan is to be taken.
class FloorPlanSnapshotPopup final : public BottomSheetPopup {
public:
    // Nothing happens without a list; else it is disposed with the popup.
    static void Create(Ref<FloorPlanTypesList> list);

    explicit FloorPlanSnapshotPopup(Ref<FloorPlanTypesList> list);
    void Dispose() override;
    void DestroyPopup() override;

protected:
    void Init() override;
    Toolbar& InitializeToolbar() override;

private:
    void InitContent();
    void LoadGallery(SceneObject& panel);

    Ref<FloorPlanTypesList> list_;
    WeakRef<UIGalleryBase> gallery_;
    Ref<GalleryController> galleryController_;
    Subscription screenChanges_;
};

}  // namespace app
