#pragma once

#include "app/gallery/filters/FilterSection.h"
#include "app/gallery/filters/RoomFilterInfo.h"
#include "app/gallery/filters/RoomSizeSliderController.h"
#include "app/gallery/filters/SizeInfoItem.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// The sheet with the gallery's filters, all or one. Every choice goes into RoomBuilderState at once, and the gallery
// behind the sheet follows; closing it applies nothing and takes nothing back.
//
//     Make<OnlineProjectsFiltersDialog>(OnlineProjectsFiltersDialog::FilterType::Color);
class OnlineProjectsFiltersDialog final : public BottomSheetPopup {
public:
    enum class FilterType { All, Color, Size, Style };
    explicit OnlineProjectsFiltersDialog(FilterType type);
    void DestroyPopup() override;

    // What a design is to be furnished with. While it is disabled, the sheet opens without that section.
    void AddFurnitureSection();
    static constexpr bool DisableFurnitureSection = true;

private:
    // Tiles in a section. They don't scroll by themselves.
    struct Tiles {
        WeakRef<UIGalleryBase> gallery;
        Ref<GalleryController> controller;
    };

    void Init() override;
    Toolbar& InitializeToolbar() override;
    void UpdateSize() override;
    void ClearAll();

    void AddSections();
    FilterSection& AddSection(const std::string& title, std::function<void()> onClear);
    void AddRoomSizeSection();
    void AddSwitchesSection();
    void AddDimensionsSection();
    // `write` gets the values that are on: places in `tags.all`.
    void AddTagSection(const std::string& title, const std::string& action, FilterSection::Tags tags,
                       std::function<void(const std::vector<int>& values)> write);
    // Offers the first `count` colours.
    void AddColorSection(const std::string& title, const std::string& action, const RoomFilterInfo::ColorList& active,
                         void (RoomFilterInfo::*set)(RoomFilterInfo::ColorList), size_t count);
    void AddFloorMaterialSection();
    void AddStyleSection();
    void AddRoomTypesSection();
    void AddTiles(FilterSection& section, Ref<ListCommand> list);

    void SwitchRoomSizesTabs();
    void ClearDimensions();
    void Log(const std::string& action, const std::string& label) const;

    const FilterType type_;
    std::vector<Ref<FilterSection>> sections_;
    WeakRef<RoomSizeSliderController> slider_;
    Ref<TabCanvasController> sizeTabs_;
    Ref<RoomDimensionFilter> length_, width_;
    std::vector<Tiles> tiles_;
};

}  // namespace app
