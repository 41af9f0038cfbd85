#pragma once

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/scene/BasePlainController.h"

namespace app {

// A button at a place where an item would fit. It is there while that place is free, and offers items like the one
// meant.
class AddFurnitureByTip final : public DomainCommand {
public:
    // `position` is in the surface's frame, `rotation` in degrees, `offset` above the floor.
    AddFurnitureByTip(Ref<FurnitureInfo> item, Ref<BasePlainController> plain, Point position, float rotation,
                      float offset = 0);

    const Ref<FurnitureInfo> item;
    const Ref<BasePlainController> plain;
    const Point furniturePosition;
    const float furnitureRotation;
    const float height;    // of what lies on other furniture: it is offered where there is some
    Ref<Furniture> added;  // the last choice
    // Of the item's category; empty when it has none. The caption is translated.
    std::string caption, icon, category;

    // Of the button, in the world.
    Vec3 Position() const;
    bool IsDecoration() const;
    bool IsPlaceFree() const;
    bool Visible() const override;
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// What a tip offers: the first choice is put at its place, every later one replaces that.
class AddOrReplaceLayoutTipsFurnitureList final : public AddOrReplaceFurnitureList {
public:
    explicit AddOrReplaceLayoutTipsFurnitureList(Ref<AddFurnitureByTip> tip);

    // None before the first choice.
    Ref<FurnitureVariationInfo> Value() override;

private:
    void Init() override;
    Ref<Furniture> ReplaceFurniture(const Ref<Furniture>& old, const Ref<Furniture>& replacement) override;

    Ref<AddFurnitureByTip> tip_;
    Ref<Furniture> placeholder_;  // in no plan: it makes the first choice a replacement too
};

}  // namespace app
