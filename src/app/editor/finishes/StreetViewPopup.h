#pragma once

#include "app/editor/finishes/MaterialList.h"
#include "app/editor/finishes/MaterialsPopupBase.h"
#include "app/editor/furniture/FurnitureCommand.h"

namespace app {

class OpeningFurnitureController;

// What is seen through the selected opening of an outer wall. The windows of one face share a picture; an arch or a
// glazed door has its own.
class StreetViewList final : public MaterialList {
public:
    static constexpr char NoImageItemId[] = "NO_IMAGE";

    document::Caption Caption() const override { return "#SelectView"; }
    Ref<MaterialData> Value() override;
    // None takes the picture away.
    void SetValue(Ref<MaterialData> value) override;
    // A view is no pattern: it has no size to ask for.
    Ref<MaterialData> GetCustomMaterialData(const std::string& path, int textureWidth,
                                            int textureHeight) const override;

private:
    ItemList CreateTextureItems() override;
    Ref<MaterialListItem> DomainToItem(const Ref<MaterialData>& value) override;
    Ref<MaterialData> ItemToDomain(const Ref<MaterialListItem>& tile) override;
    OpeningFurnitureController* OpeningController() const;
};

// The sheet with that list.
class StreetViewPopup final : public MaterialsPopupBase {
public:
    static void Create() { Make<StreetViewPopup>(); }
    StreetViewPopup() : MaterialsPopupBase({.destroyLastPopup = true, .width = 960}) {}

private:
    void Init() override;
    void SetSize() override;
};

// The button for what is seen through a window that is selected in 3D, from inside the house.
class ReplaceStreetView final : public FurnitureCommand {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
