#pragma once

#include "app/ui/popups/BottomSheetPopup.h"
#include "engine/base/Files.h"

namespace app {

// A sheet to try the removal of backgrounds: it shows a photo beside what is left of it, and keeps that as a file.
class TestCvImageLoader final : public BottomSheetPopup {
public:
    TestCvImageLoader() : BottomSheetPopup({.isFullScreen = true, .destroyLastPopup = true}) {}
    static Path ResultFile() { return CacheFolder() / "background-removed.png"; }
    void LoadImage();

private:
    void Init() override;
    void ShowPicture(const char* part, const Ref<Texture>& picture) const;
};

}  // namespace app
