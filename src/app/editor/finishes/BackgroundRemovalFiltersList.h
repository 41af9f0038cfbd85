#pragma once

#include "app/ui/commands/ListCommand.h"
#include "engine/canvas/Image.h"

namespace app {

// One way to take the background of a photo away, and the picture that comes of it.
class BackgroundRemovalGalleryItem final : public GalleryItem {
public:
    // The numbers are those of CustomFilters::BR3; 0 and 0 leave the photo as it is.
    BackgroundRemovalGalleryItem(Ref<Texture> photo, int threshold, int border)
        : photo_(std::move(photo)), threshold_(threshold), border_(border) {}

    // Made when it is first asked for.
    const Ref<Texture>& Picture();
    // In one of the picture's corners.
    bool HasAlphaPixel();
    // Nothing of the photo is left.
    bool IsBlank();

    std::string ItemTemplateName() const override { return "Projects/background-removal-gallery-item"; }
    Vec2 Size() const override { return Vec2(134); }
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;

    // The grey squares that stand for nothing, at its present size.
    static void ShowSquares(RawImage& backdrop);

private:
    Ref<Texture> photo_, picture_;
    int threshold_, border_;
};

// A photo as it is, which is selected, and under four settings of the filter.
class BackgroundRemovalFiltersList final : public ListCommand {
public:
    explicit BackgroundRemovalFiltersList(Ref<Texture> photo) : photo_(std::move(photo)) {}

    // The boldest setting finds a background.
    bool CheckFiltersIsWork() const;
    // Drops the settings that find none, or nothing else.
    void SetWorkedFilters();
    // None without a choice.
    Ref<Texture> GetSelectedTexture();

private:
    void Init() override;
    void SetCaptions();

    Ref<Texture> photo_;
    Ref<BackgroundRemovalGalleryItem> boldest_;
};

}  // namespace app
