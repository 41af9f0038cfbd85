#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/editor/catalog_ui/CatalogPages.h"
#include "document/model/Furniture.h"
#include "document/retail/IkeaRecords.h"
#include "engine/canvas/Sprite.h"

namespace app {

// All that an item's sheet tells of one variation, and the lists and buttons that it offers. It knows no interface.
// Texts come translated. Whoever asks for a command disposes it; each may be none.
class FurnitureInfoDatasource {
public:
    // Of a placed item; none: of the one that was clicked or is selected.
    explicit FurnitureInfoDatasource(Ref<Furniture> placed = nullptr);
    // `close` runs when the item is added to the room.
    FurnitureInfoDatasource(Ref<FurnitureVariationInfo> variation, std::function<void()> close);

    // None when nothing was selected. The texts need one.
    const Ref<FurnitureVariationInfo>& CurrentVariation() const { return variation_; }
    // None when it tells of one of the catalog.
    const Ref<Furniture>& Placed() const { return furniture_; }
    // The user has given it a finish of their own: it is no shop's product any more.
    bool IsCustomizedProduct() const;

    // ---- What the retailer's store says of it ----
    // Calls back later, if it is the retailer's and its store has something to say.
    void GetDataFromIkea(std::function<void(const IkeaFurniture&)> callback) const;
    // From then on its texts, pictures and reviews count.
    void SetIkeaData(const IkeaFurniture& product);

    // ---- Texts ----
    std::string Title() const;
    std::string Subtitle() const;
    std::string DescriptionText() const;  // with markup
    std::string ArticleNumber() const;
    std::string PriceText() const { return variation_->GetPriceText(); }
    bool IsInStock() const { return !PriceText().empty() && (ikeaFurniture_ || variation_->InStock()); }
    std::string DeliveryHint() const;
    std::string ShippingPrice() const;
    // Of 5; -1 for both where nobody rates it.
    float Rating() const;
    int RatingCount() const;
    std::vector<IkeaReview> Reviews() const {
        return ikeaFurniture_ ? ikeaFurniture_->reviews : std::vector<IkeaReview>();
    }
    std::string SerieName() const;
    std::string SimilarCategoryName() const;
    // Prices are estimates: "~$120". A new user is shown none.
    static std::string GetUIPriceText(const std::string& price);

    // ---- Pictures ----
    std::vector<std::string> Images() const;
    Ref<Sprite> BrandTexture() const;

    // ---- Lists. A choice in those of furniture shows that item's sheet ----
    Ref<ListCommand> CreateImageSlidesCommand() const;
    Ref<ListCommand> CreateColorItemsCommand() const;
    Ref<ListCommand> CreateSizeListCommand() const;
    Ref<ListCommand> CreateDirectionListCommand() const;
    // With `allowReplace` a choice replaces the placed item instead.
    Ref<ListCommand> CreateSimilarItemsCommand(bool allowReplace) const;
    Ref<ListCommand> CreateSerieItemsCommand() const;
    // The catalog's pages down to items like this one.
    CatalogPages::Path GetSimilarItemsViewPath() const;

    // ---- Buttons ----
    Ref<Command> CreateAddToRoom() const;
    Ref<Command> CreateBuyNowCommand() const;

private:
    bool IsPanel() const;
    bool IsModular() const { return !variation_->moduleInfo->IsEmpty(); }
    // The product is to stay without its name.
    bool IsAnonymous() const;
    Ref<CategoryInfo> Series() const;
    Ref<ListCommand> UpdateFurnitureListCommand(const Ref<ListCommand>& command) const;

    Ref<FurnitureVariationInfo> variation_;
    Ref<Furniture> furniture_;
    std::function<void()> close_;
    std::optional<IkeaFurniture> ikeaFurniture_;
    std::optional<IkeaVariation> ikeaVariation_;
};

}  // namespace app
