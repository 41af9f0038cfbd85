#pragma once

#include <vector>

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/SlidesNavigatorController.h"
#include "engine/base/Routine.h"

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
    // The lists and the buttons, with their commands.
    void Dispose();

private:
    void ShowTexts(const FurnitureInfoDatasource& source);
    // The part is shown when there is a command for its button.
    void LoadButton(const char* part, const char* button, const Ref<Command>& command);
    void ShowDescription(bool isExpanded);
    Routine UnfoldingDescription();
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
    std::vector<WeakRef<ButtonController>> buttons_;
    RunningRoutine unfolding_;
};

}  // namespace app
