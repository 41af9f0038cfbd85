#pragma once

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "document/storage/ProjectData.h"
#include "engine/base/Routine.h"

namespace app {

// The card of a project or a photo of this device: its picture comes from its folder.
class MyProjectsGalleryItem final : public ProjectGalleryItem {
public:
    explicit MyProjectsGalleryItem(Ref<document::ProjectData> data) : ProjectGalleryItem(data), project(data) {}
    const Ref<document::ProjectData> project;

    // Its picture is the screenshot, not the thumbnail.
    bool loadedInFullScreen = false;
    // Nothing when it has its picture already.
    void LoadTextureAsync(document::IProjectData::PictureCallback callback);
    // After `caption` changed.
    void UpdateCaption();

    std::string ItemTemplateName() const override;
    Vec2 Size() const override;
    void Load(Rectangle* itemTemplate) override;
    bool IsFromOutside() const override { return isFromOutside_; }
    bool IsPlan() const override { return isPlan_; }
    SceneObject* GetMainItemTemplate() const override { return ItemTemplate() ? &ItemTemplate()->Owner() : nullptr; }

protected:
    void LoadContent() override;

private:
    void UpdateGraphicInfo();
    // Its text says how long ago it was changed.
    Routine Aging();

    RunningRoutine aging_;
    bool isFromOutside_ = false, isPlan_ = false;
};

}  // namespace app
