#pragma once

#include "app/ui/commands/ProjectList.h"

// What can be done with a finished render.
namespace app {

struct RenderSharing {
    // One was posted or saved, which is a good moment to ask for a rating: "ShareRenderOnFacebook",
    // "ShareRenderOnInstagram" or "SaveImage".
    static inline auto& Done = *new Event<std::string>();
};

class ShareRenderOnFacebook final : public Command {
public:
    ShareRenderOnFacebook(Ref<Texture> texture, bool isPanorama)
        : texture_(std::move(texture)), isPanorama_(isPanorama) {}
    void Click() override;
    static Routine RunAction(Ref<Texture> srcTexture, bool isPanorama, std::function<void()> callback);

private:
    Ref<Texture> texture_;
    bool isPanorama_;
};

// A photo is cut to a square.
class ShareRenderOnInstagram final : public Command {
public:
    ShareRenderOnInstagram(Ref<Texture> texture, bool isPanorama)
        : texture_(std::move(texture)), isPanorama_(isPanorama) {}
    void Click() override;
    static Routine RunAction(Ref<Texture> srcTexture, bool isPanorama, std::function<void()> callback);

private:
    Ref<Texture> texture_;
    bool isPanorama_;
};

// Saves the photo of the given card, else of the list's selected one. For one's own, unless it is published.
class SaveRenderedPhoto final : public Command {
public:
    explicit SaveRenderedPhoto(const Ref<ProjectList>& projectList, Ref<GalleryItem> projectGalleryItem = nullptr)
        : projectList_(projectList), projectGalleryItem_(std::move(projectGalleryItem)) {}
    bool Visible() const override;
    void Click() override;

private:
    Ref<GalleryItem> Item() const;

    WeakRef<ProjectList> projectList_;
    Ref<GalleryItem> projectGalleryItem_;
};

}  // namespace app
