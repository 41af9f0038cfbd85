#pragma once

#include <functional>

#include "app/ui/gallery/GalleryItem.h"
#include "engine/base/Event.h"

namespace app {

// An item whose cell shows a picture: in its last image. The picture lives as long as the item is loaded.
class ImageGalleryItem : public GalleryItem {
public:
    void SetTexture(Ref<Texture> texture) override;
    void Load(Rectangle* itemTemplate) override;

protected:
    virtual void UpdateImage();
    // From the package, a file, or an address through the cache of what was fetched, without holding up the frame.
    // `callback` runs also when there is no picture, but not when the item was unloaded meanwhile.
    void LoadImageFromCacheAsync(const std::string& url, std::function<void()> callback = nullptr);
};

// Shows a packaged picture.
class RenderGalleryItem : public ImageGalleryItem {
public:
    explicit RenderGalleryItem(std::string path) : path_(std::move(path)) {}
    std::string ItemTemplateName() const override { return "Projects/render-gallery-item"; }

protected:
    void LoadContent() override;

private:
    std::string path_;
};

// An item with a picture and an icon, each packaged, in a file or on the web. Its id names them.
class BaseCustomGalleryItem : public GalleryItem {
public:
    BaseCustomGalleryItem(std::string texturePath, std::string iconPath)
        : texturePath_(std::move(texturePath)), iconPath_(std::move(iconPath)) {}
    const Ref<Texture>& Icon() const { return icon_; }
    virtual void SetIcon(Ref<Texture> icon) { icon_ = std::move(icon); }
    void Unload() override;

    // Queues a picture's address, and answers what takes it out of the queue again. `done` gets none after a failure.
    // Filled by the backend's client.
    using Done = std::function<void(Ref<Texture>)>;
    using Cancel = std::function<void()>;
    static inline auto& Download = *new Hook<Cancel(const std::string& url, const char* errorMessage, Done done)>(
        "BaseCustomGalleryItem::Download");

protected:
    void Init() override;
    void LoadContent() override;

private:
    void Fetch(const std::string& path, const char* errorMessage, void (BaseCustomGalleryItem::*set)(Ref<Texture>));

    std::string texturePath_, iconPath_;
    Ref<Texture> icon_;
    std::vector<Cancel> downloads_;
};

// A dot of the row that tells which slide is seen.
class NavigatorItem : public GalleryItem {
public:
    explicit NavigatorItem(bool isBlack) : isBlack_(isBlack) {}
    std::string ItemTemplateName() const override { return "navigator-item"; }
    Vec2 Size() const override { return Vec2(10); }
    void Load(Rectangle* itemTemplate) override;
    // How many slides away from the seen one: further dots are smaller.
    void SetSelectedDistance(int distance);

private:
    void Show();

    bool isBlack_;
    int distance_ = 0;
};

}  // namespace app
