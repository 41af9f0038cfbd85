#pragma once

#include <string>
#include <vector>

#include "app/ui/commands/ListCommand.h"
#include "app/ui/gallery/ImageGalleryItem.h"

namespace app {

// One picture of a product: packaged, in a file, in the cache or on the web.
class FurnitureImageGalleryItem final : public ImageGalleryItem {
public:
    // `defaultPath` stands in for a missing picture. `logId` names the variation in the log.
    FurnitureImageGalleryItem(std::string path, std::string defaultPath, std::string logId)
        : path_(std::move(path)), defaultPath_(std::move(defaultPath)), logId_(std::move(logId)) {}
    std::string ItemTemplateName() const override {
        return "Dialogs/furniture-info-dialog/furniture-image-gallery-item";
    }

protected:
    void LoadContent() override;
    void UpdateImage() override;

private:
    void LogMissing(int kind) const;

    std::string path_, defaultPath_, logId_;
};

// The pictures of a product, for a slide show. The first one is selected.
class FurnitureImagesSlides final : public ListCommand {
public:
    FurnitureImagesSlides(std::vector<std::string> paths, std::string defaultPath, std::string logId)
        : paths_(std::move(paths)), defaultPath_(std::move(defaultPath)), logId_(std::move(logId)) {}

protected:
    void Init() override;

private:
    std::vector<std::string> paths_;
    std::string defaultPath_, logId_;
};

}  // namespace app
