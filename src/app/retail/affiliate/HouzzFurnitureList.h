#pragma once

#include "app/editor/catalog_ui/FurnitureList.h"
#include "app/retail/affiliate/HouzzCatalog.h"

namespace app {

// The affiliate shop's products of one category, page by page. A choice opens the product's sheet. Pages are kept for
// the run, so coming back asks for nothing.
class HouzzFurnitureList final : public FurnitureList {
public:
    static constexpr int ItemsPerPage = 20;

    // `category` is none after a search that found none; `searchText` is empty unless a search has led here.
    HouzzFurnitureList(Ref<CategoryInfo> category, std::string searchText)
        : category_(std::move(category)), searchText_(std::move(searchText)) {}

    bool IsLoading() const override { return status_ == Status::Loading; }
    document::Caption EmptyItemsTitle() const override { return statusText_; }
    std::vector<std::vector<int>> RowsPattern() const override;
    void ExtendItems() override;
    Ref<FurnitureVariationInfo> Value() override;
    void SetValue(Ref<FurnitureVariationInfo> value) override;
    void Dispose() override;

private:
    enum class Status { Ready, Loading, Error };

    void Init() override;
    void LoadItems();
    void FillItems(const HouzzCatalog::Page& page);
    void SetStatus(Status status);

    const Ref<CategoryInfo> category_;
    const std::string searchText_;
    ItemList tiles_;
    std::string afterId_;  // where the next page begins
    Status status_ = Status::Ready;
    document::Caption statusText_;
};

}  // namespace app
