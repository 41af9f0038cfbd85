#pragma once

#include "app/retail/costs/FurnitureShoppingList.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// The sheet with a shopping list and its total.
class FurnitureShoppingListDialog final : public BottomSheetPopup {
public:
    static void Create(const AbstractRoomController& room);
    explicit FurnitureShoppingListDialog(Ref<FurnitureShoppingList> list);
    void DestroyPopup() override;

private:
    void Init() override;
    void FitRows();
    void UpdateTotalPrice();

    Ref<FurnitureShoppingList> list_;
    Ref<UIGalleryBase> gallery_;
    Ref<GalleryController> controller_;
};

// Opens that of the level which is being edited.
class ShowFurnitureShoppingList final : public Command {
public:
    bool Enabled() const override;
    void Click() override;
};

}  // namespace app
