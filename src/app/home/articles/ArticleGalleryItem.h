#pragma once

#include "app/server/downloads/DownloadManager.h"
#include "app/ui/gallery/ImageGalleryItem.h"

namespace app {

// An article: its picture and title as a card, and its text too over the whole screen.
class ArticleGalleryItem final : public ImageGalleryItem {
public:
    std::string title, body;
    std::string image;    // its address
    int64_t publish = 0;  // UTC ticks; 0 where it names no date

    // The articles are being leafed through.
    static bool IsFullScreen();

    std::string ItemTemplateName() const override;
    Vec2 Size() const override;
    void Load(Rectangle* itemTemplate) override;
    void Unload() override;

protected:
    void LoadContent() override;
    void UpdateImage() override;

private:
    DownloadManager::Ticket download_ = 0;
};

}  // namespace app
