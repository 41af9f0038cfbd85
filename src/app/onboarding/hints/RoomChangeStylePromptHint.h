#pragma once

#include "app/onboarding/hints/CatalogPromptHints.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

// Asks for the room's style, with a tile for each in the prompt itself. A tap on one chooses it; yes only goes on.
class RoomChangeStylePromptHint final : public MaterialChangePromptHint {
public:
    RoomChangeStylePromptHint() : MaterialChangePromptHint("#OnboardingPref4Title", "Select", nullptr) {}
    bool IsActive() override;

private:
    void ShowPrompt() override;
    void YesFunc() override;
    bool FastSkipYesFunc() const override { return true; }
    void DisposeItem();
    void OnDestroy() override { DisposeItem(); }

    WeakRef<UIGalleryBase> gallery_;
    Ref<GalleryController> controller_;
    Subscription leaving_;
};

}  // namespace app
