#pragma once

#include <functional>

#include "app/ui/commands/ListCommand.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Furniture.h"

// The short rows of choices in an item's sheet.
namespace app {

using namespace document;

// One choice, as a chip.
class FurniturePropertyListItem final : public GalleryItem {
public:
    FurniturePropertyListItem(std::string text, bool isChosen, std::function<void()> onClickAction = nullptr);

    const bool isChosen;
    const std::function<void()> onClickAction;

    std::string ItemTemplateName() const override {
        return "Dialogs/furniture-info-dialog/furniture-property-gallery-item";
    }
    // 130 x 33, and wider where its text needs that.
    Vec2 Size() const override;
    void Load(Rectangle* itemTemplate) override;
};

// A row of them for a variation and, where it is placed, its item, which the row follows. Empty without a variation.
class FurniturePropertyList : public ListCommand {
public:
    FurniturePropertyList(Ref<FurnitureVariationInfo> variation, Ref<Furniture> furniture)
        : variation_(std::move(variation)), furniture_(std::move(furniture)) {}

    // Runs the chip's action. Which one is chosen follows from the item.
    void SetSelectedItem(Ref<GalleryItem> item) override;
    bool ScrollToSelection() const override { return false; }

protected:
    void Init() override;
    virtual ItemList CreateItems() = 0;

    const Ref<FurnitureVariationInfo> variation_;
    const Ref<Furniture> furniture_;
};

// The catalog's size and, for a placed item, one of the user's own.
class FurnitureSizeList final : public FurniturePropertyList {
public:
    using FurniturePropertyList::FurniturePropertyList;

private:
    ItemList CreateItems() override;
};

// A placed item and its mirror image. As a button it goes from one to the other.
class FurnitureDirectionList final : public FurniturePropertyList, public ICaptionCommand {
public:
    using FurniturePropertyList::FurniturePropertyList;

    // Both translated; empty without an item.
    document::Caption Caption() const override;
    std::string SideCaption() const;
    bool Visible() const override;
    void Click() override;

private:
    ItemList CreateItems() override;
};

}  // namespace app
