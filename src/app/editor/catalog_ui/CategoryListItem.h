#pragma once

#include <functional>

#include "app/ui/gallery/GalleryItem.h"
#include "document/catalog/CategoryInfo.h"
#include "engine/canvas/Sprite.h"

namespace app {

using namespace document;

// The tile of a category: a photo or an icon, and its title. With tags it serves as a filter, and shows when it is
// chosen.
class CategoryListItem : public GalleryItem {
public:
    explicit CategoryListItem(Ref<CategoryInfo> category);

    const Ref<CategoryInfo> category;
    bool isTileItem = false;  // the form for shops
    bool showArrow = true;
    // The person closed its recommendation.
    std::function<void(const CategoryInfo&)> closeCallback;

    bool IsRecommended() const;
    std::string ItemTemplateName() const override;
    Vec2 Size() const override;
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;

protected:
    // None for a category without one.
    virtual Ref<Sprite> LoadPicture();

private:
    void ShowSelected() const;
};

// A category that is something to switch on and off.
class ToggleListItem final : public CategoryListItem {
public:
    ToggleListItem(Ref<CategoryInfo> category, bool value, std::function<void(bool)> onToggle)
        : CategoryListItem(std::move(category)), value_(value), onToggle_(std::move(onToggle)) {}

    std::string ItemTemplateName() const override { return "Galleries/catalog-toggle-item-grid-layout"; }
    void Load(Rectangle* itemTemplate) override;

private:
    bool value_;
    std::function<void(bool)> onToggle_;
};

}  // namespace app
