#pragma once

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// The five introductions. They lie on the build's video host; without one nothing offers them.
class VideoTutorials {
public:
    static constexpr int kCount = 5;
    static bool AreThere();
    // From 1.
    static std::string VideoUrl(int number);

    // The sheet with all of them, or at once the first. A phone or a tablet opens their page in the browser.
    static void ShowVideoTutorials(bool onlyOne);
    // Offers the first one in the editor, during the first run, until the person has said yes or no.
    static void ShowWatchTutorialVideosNotification();
};

class VideoTutorialGalleryItem final : public ImageGalleryItem {
public:
    explicit VideoTutorialGalleryItem(int number);
    const int number;

    std::string ItemTemplateName() const override { return "Galleries/video-tutorial-item"; }
    Vec2 Size() const override { return {400, 330}; }
    void Load(Rectangle* itemTemplate) override;

private:
    void LoadContent() override;
};

// A tile for each; a tap plays it.
class VideoTutorialsList final : public ListCommand {
public:
    std::vector<std::vector<int>> RowsPattern() const override;
    float FitColumns() const override;
    int RowsPadding() const override { return 16; }

private:
    void Init() override;
};

class VideoTutorialsDialog final : public BottomSheetPopup {
public:
    VideoTutorialsDialog() : BottomSheetPopup({.isFullScreen = true, .destroyLastPopup = true}) {}
    void DestroyPopup() override;

private:
    void Init() override;

    Ref<GalleryController> galleryController_;
};

}  // namespace app
