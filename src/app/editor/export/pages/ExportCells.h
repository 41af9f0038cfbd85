#pragma once

#include "app/ui/gallery/ImageGalleryItem.h"
#include "engine/base/Event.h"

namespace app {

// The tile of a kind of file.
class ExportFilesGalleryItem final : public GalleryItem {
public:
    // `iconName` lies in Gui/Icons/ExportPages; `title` is translated.
    ExportFilesGalleryItem(const std::string& iconName, std::string title, std::function<void()> action);

    std::string ItemTemplateName() const override { return "Projects/ExportPlan/files-item"; }
    Vec2 Size() const override { return {105, 150}; }
    void Load(Rectangle* itemTemplate) override;
    void OnClick() const;

private:
    std::string icon_;
    std::function<void()> action_;
};

// One picture to export, and the mark that says whether it is wanted. A wheel turns until the picture comes.
class ExportPlanGalleryItem final : public ImageGalleryItem {
public:
    // The mark of any cell was set or taken away.
    static inline auto& ExportChanged = *new Event<>();

    ExportPlanGalleryItem(Ref<Texture> picture, std::string filter);
    const std::string filter;  // of its export item

    // It is set whenever the cell is loaded.
    bool CheckForExport() const { return isChecked_; }
    void SetCheckForExport(bool check);
    // None: it couldn't be made.
    void OnTextureLoaded(Ref<Texture> picture);

    std::string ItemTemplateName() const override { return "Projects/ExportPlan/export-plan-item"; }
    Vec2 Size() const override { return {320, 200}; }
    void Load(Rectangle* itemTemplate) override;

protected:
    void UpdateImage() override;

private:
    Ref<SceneObject> Part(const char* name) const;

    bool isChecked_ = false;
};

}  // namespace app
