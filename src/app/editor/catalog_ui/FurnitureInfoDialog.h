#pragma once

#include <optional>

#include "app/editor/catalog_ui/FurnitureInfoDialogUIController.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/widgets/View.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Furniture.h"
#include "document/retail/IkeaRecords.h"

namespace app {

using namespace document;

// The sheet of one variation: pictures, price, colours, sizes, items like it, and the button that adds it to the room.
// There is at most one.
class FurnitureInfoDialog final : public BottomSheetPopup {
public:
    // One that is fully open shows this variation instead; while one slides nothing happens. Opened from the catalog,
    // closing it leads back to `view`.
    static void Create(const Ref<FurnitureVariationInfo>& variation, bool isCatalog, const Ref<View>& view = nullptr);
    // The catalog has opened by itself: there is no page to go back to.
    static void ResetView();

    void Dispose() override;
    void DestroyPopup() override;
    void Leave() override;

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    explicit FurnitureInfoDialog(Ref<FurnitureVariationInfo> variation);
    void Init() override;
    Toolbar& InitializeToolbar() override;
    bool IsShown() const;
    // Shows another variation.
    void Update(const Ref<FurnitureVariationInfo>& variation);
    // `product`: what the store has told of it. Without one, the store is asked.
    void Fill(const IkeaFurniture* product = nullptr);
    // Another front puts another cabinet in the place of the one that it tells of.
    void FollowItem();
    void ShowEditButton();
    void OnCloseHandle();

    Ref<FurnitureVariationInfo> variation_;
    Ref<Furniture> placed_;
    std::optional<FurnitureInfoDialogUIController> view_;
    Ref<Background> dim_;
    Ref<ToolbarButton> editButton_;
};

}  // namespace app
