/*
 * Builds the strip of presets and filter buttons from a template and ties it to a project list.
 * Create fills the rows by the app's settings, and then hides the preset and tab rows that got
 * nothing. Buttons light up by asking the shared RoomBuilderState, which the presets and tabs
 * change too. The owner then calls Place for position and height, and may call Follow to link the
 * strip to a gallery's scrolling.
 */
#include "app/gallery/filters/DesignFilterStrip.h"

#include "app/gallery/filters/OnlineProjectFilterTabs.h"
#include "app/gallery/filters/OnlineProjectsFiltersDialog.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/filters/RoomTypesFilter.h"
#include "app/gallery/filters/TextureToolbarButton.h"
#include "app/ui/gallery/UIScrollFilters.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

constexpr Color kActiveColor = Color::Bytes(20, 131, 224);

// Its kind of room has usual bounds, which don't count as chosen.
bool IsSizeChosen() {
    // An upper bound equal to one of the usual three isn't a choice; the tolerance absorbs float
    // rounding. If a kind's medium bound were 15 and its largest 30, an area up to 15 or 30 would
    // leave the button dark, while 20 would light it unless that is the overall maximum. Any
    // length, width or lower bound above zero lights it at once.
    const RoomBuilderState& state = RoomBuilderState::Current();
    const auto endsAt = [&](float area) { return std::abs(state.Filter().AreaTo() - area) < 1e-3f; };
    return state.Filter().Length() > 0 || state.Filter().Width() > 0 || state.Filter().AreaFrom() > 0 ||
           !(endsAt(state.RoomType().MediumAreaSizeUI()) || endsAt(state.RoomType().MaxAreaSizeUI()) ||
             endsAt(RoomFilterInfo::MaxAreaSize));
}

}  // namespace

DesignFilterStrip& DesignFilterStrip::Create(SceneObject& parent, const Ref<OnlineProjectList>& list,
                                             bool choosesRoomType) {
    const auto object = Templates::Instantiate("Dialogs/filters-dialog/online-projects-filters-with-preset", &parent);
    auto& strip = *object->Add<DesignFilterStrip>();
    // Set before the rows are made, since CreatePresets hands this list to its commands.
    strip.list_ = list;
    const bool usesPresets = AppSettingsController::AppSettingsData().enableOnlineFilterPreset;
    if (usesPresets && OnlineProjectPresetCommand::HasVisiblePreset()) strip.CreatePresets();
    // Tabs and the room button exclude each other: the setting for presets decides, even when no
    // preset is visible and their row stays hidden.
    if (choosesRoomType && !usesPresets)
        strip.tabs_ =
            TabCanvasController::Create(Make<OnlineProjectFilterTabs>(list), *object->Find("FilterContentTabs"));
    strip.CreateFilters(choosesRoomType && usesPresets);
    object->Find("preset")->SetActive(!strip.presets_.empty());
    object->Find("tabs")->SetActive(bool(strip.tabs_));
    return strip;
}

void DesignFilterStrip::CreatePresets() {
    auto& row = ToolbarCanvasController::Create(*Owner().Find("ContentTabs"));
    // Every preset gets a button, including those hidden now, because Visible changes with the
    // filter.
    for (const OnlineProjectPreset& preset : OnlineProjectPreset::All()) {
        const auto& command = presets_.emplace_back(Make<OnlineProjectPresetCommand>(preset, list_.Lock()));
        // True lets a preset that matches the filter light up though it was never tapped here.
        command->CheckSelected(true);
        row.AddButton(Make<TextureToolbarButton>(command, preset.caption, preset.picture, preset.customIcon));
    }
    // The filter may have been changed elsewhere, so each preset checks whether it still holds.
    list_->ItemsChanged.Subscribe(*this, [this] {
        for (const auto& command : presets_) command->CheckSelected(false);
    });
}

void DesignFilterStrip::CreateFilters(bool hasRoomType) {
    using Type = OnlineProjectsFiltersDialog::FilterType;
    const auto opens = [](Type type) { return [type] { Make<OnlineProjectsFiltersDialog>(type); }; };
    if (hasRoomType) {
        // Kept as a member, so that the button can click it and Destroyed can dispose of it.
        selectRoomType_ = Make<NavigateSelectRoomType>(
            Make<RoomTypesFilter>(RoomTypesList::Options{.allowAnyRoom = true, .isFullscreen = true}), nullptr,
            [list = list_] {
                if (list) list->ResetGallery();
            });
        AddFilterButton([this] { selectRoomType_->Click(); }, "NavigateSelectRoomType", "Room",
                        [] { return !RoomBuilderState::Current().RoomTypeFilter().empty(); });
    }
    AddFilterButton(opens(Type::Size), "FilterSize", "Size", IsSizeChosen);
    AddFilterButton(opens(Type::Style), "FilterStyle", "Style",
                    [] { return !RoomBuilderState::Current().Filter().Styles().empty(); });
    AddFilterButton(opens(Type::Color), "FilterColor", "Color",
                    [] { return !RoomBuilderState::Current().Filter().Colors().empty(); });
    // Never lights up; its missing caption makes AddFilterButton pick the filter picture instead
    // of the arrow.
    AddFilterButton(opens(Type::All), "FilterAll", "", [] { return false; });
}

void DesignFilterStrip::AddFilterButton(std::function<void()> click, const std::string& logEventId,
                                        const Caption& caption, std::function<bool()> isActive) {
    const auto button =
        Make<ToolbarButton>(Make<SelectableActionCommand>(std::move(click), std::move(isActive), logEventId), caption,
                            caption.IsEmpty() ? "filter/dialog/filter@2x.png" : "filter/dialog/icon/down_white@2x.png",
                            "Toolbar/filter-toolbar-button", Colors::kText);
    button->color = Colors::kText;
    button->selectedColor = button->selectedIconColor = kActiveColor;
    ToolbarCanvasController::Create(*Owner().Find("FilterContent")).AddButton(button);
    button->ItemTemplate()->Owner().SetName(logEventId);
}

float DesignFilterStrip::Place(float top) {
    Rectangle::Of(&Owner())->SetOffsets({0, 0}, {0, -top});
    // Both sides get the larger inset, which keeps the rows symmetrical: insets of 44 and 0 give
    // 59 left and right.
    const float side = float(std::max(Device::LeftOffset(), Device::RightOffset()) + 15);
    for (const char* row : {"ContentTabs", "FilterContentTabs", "FilterContent"})
        Owner().Find(row)->Get<LayoutGroup>()->SetPadding({.left = side, .right = side});
    // The new padding must be laid out before the height is read, or the answer could be the old
    // one.
    Layout::Now();
    return Owner().Find("Content")->Get<Rectangle>()->Height();
}

void DesignFilterStrip::Follow(UIGalleryBase& gallery) {
    // Without presets the strip is low enough to stay in place.
    if (presets_.empty()) return;
    auto* header = Owner().Find("ScrollContent")->Add<UIScrollFilters>();
    header->followsMoves = true;
    header->Link(gallery);
}

// At most one of the two exists, depending on whether presets are switched on.
void DesignFilterStrip::Destroyed() {
    if (tabs_) tabs_->Dispose();
    if (selectRoomType_) selectRoomType_->Dispose();
}

}  // namespace app
