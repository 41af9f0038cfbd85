#pragma once

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// The items of a list as a slide show over the whole screen. The list stays its owner's.
class DetailsPopup final : public BottomSheetPopup {
public:
    // None without a list.
    static Ref<DetailsPopup> Create(Ref<ListCommand> list);

    explicit DetailsPopup(Ref<ListCommand> list);
    void DestroyPopup() override;

private:
    void Init() override;
    Toolbar& InitializeToolbar() override;
    void FitSlides();

    Ref<ListCommand> list_;
    WeakRef<Rectangle> place_;
    Ref<GalleryController> controller_;
};

}  // namespace app
