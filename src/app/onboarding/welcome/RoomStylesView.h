#pragma once

#include "app/shell/ScreenView.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

// Asks for the style of a new room, before its shape; "roomType" is its kind. Its button goes on without a choice.
class RoomStylesView final : public ScreenView {
public:
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    Parameters GetBackParameters() const override;

private:
    void Show();
    void Hide();
    void OnSelectionChanged() const;

    std::string currentRoomType_;
    WeakRef<SceneObject> page_;
    Ref<GalleryController> controller_;
};

}  // namespace app
