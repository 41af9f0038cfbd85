#pragma once

#include <vector>

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/SlidesNavigatorController.h"

namespace app {

class ButtonController;
class FurnitureInfoDatasource;

// Fills the parts of an item's sheet from its data source, and hides those about which there is nothing to say.
class FurnitureInfoDialogUIController {
public:
    explicit FurnitureInfoDialogUIController(SceneObject& sheet);
    FurnitureInfoDialogUIController(const FurnitureInfoDialogUIController&) = delete;
    ~FurnitureInfoDialogUIController() { Dispose(); }

    // In place of what it showed before.
    void Initialize(const FurnitureInfoDatasource& source);
    // The lists and the button, with their commands.
    void Dispose();

private:
    void ShowTexts(const FurnitureInfoDatasource& source);
    void ShowDescription(bool isExpanded);
    // A row of tiles in the section of that name, under a translated title. Hidden without any.
    template <class Gallery>
    void ShowRow(const char* section, const std::string& title, const Ref<ListCommand>& list, int cellMargin);
    void ShowPhotos(const Ref<ListCommand>& slides);

    struct Shown {
        Ref<UIGalleryBase> gallery;
        Ref<GalleryController> controller;
    };
    WeakRef<SceneObject> sheet_;
    std::vector<Shown> galleries_;
    Ref<UIGalleryBase> dots_;  // under several photos
    Ref<SlidesNavigatorController> navigator_;
    WeakRef<ButtonController> addButton_;
};

}  // namespace app
