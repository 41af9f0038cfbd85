/*
 * Builds a sheet of filter sections chosen by type_, each pairing its controls with a writer into
 * the current filter and a handler that clears it. Room size is spread over linked controls: class
 * tabs, an area slider and two sides. Their handlers reach one another through slider_, length_
 * and width_, so the size and dimension sections have to be added together. Tile galleries need
 * extra care: UpdateSize gives them their height, and DestroyPopup disposes them before the sheet
 * itself goes.
 */
#include "app/gallery/filters/OnlineProjectsFiltersDialog.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/filters/RoomSizeFilter.h"
#include "app/gallery/filters/RoomStylesList.h"
#include "app/gallery/filters/RoomTypesFilter.h"
#include "app/home/HomeAppScreen.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/pickers/UnitsPopup.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/Toggle.h"

namespace app {

namespace {

// Indexed by FilterType, so the order has to match that enum: Size is 2 and gives "Room Size".
constexpr const char* kTitles[] = {"Filters", "Color", "Room Size", "Style"};
// How many names, counted from the start of their table, a section offers. Floor colours stop
// after the first two.
constexpr size_t kAllColors = std::size(kRoomColorNames), kDarkAndLight = 2, kFloorMaterials = 4;

// Looked up on each use rather than kept, because RoomBuilderState::Reset puts another object in
// place and a stored reference would outlive the old one.
RoomFilterInfo& Filter() { return RoomBuilderState::Current().Filter(); }

// `set` is the filter's setter for this switch. The handler captures just that pointer and finds
// the filter when the switch is flipped.
Toggle& AddSwitch(SceneObject& parent, const std::string& title, bool isOn, void (RoomFilterInfo::*set)(bool)) {
    const auto row = Templates::Instantiate("Dialogs/filters-dialog/filter-switch-item", &parent);
    row->SetName(title);
    row->Find("Title")->Get<Label>()->SetText(I18n::Translate(title));
    Toggle& toggle = *row->GetBelow<Toggle>();
    // Silent, and before the subscription, so that showing the present state doesn't count as a
    // change of the filter.
    toggle.SetOnSilently(isOn);
    toggle.Changed.Subscribe(toggle, [set](bool on) { (Filter().*set)(on); });
    return toggle;
}

}  // namespace

// ---- The sheet ---------------------------------------------------------------------------------------------------

OnlineProjectsFiltersDialog::OnlineProjectsFiltersDialog(FilterType type)
    : BottomSheetPopup({.destroyLastPopup = true,
                        .width = Device::IsPortraitPhone() ? 600.f : 420.f,
                        .itemTemplate = "Dialogs/filters-dialog/online-projects-filters-dialog"}),
      type_(type) {}

void OnlineProjectsFiltersDialog::Init() {
    BottomSheetPopup::Init();
    SceneObject& sheet = *Instance();
    InitTitle(I18n::Translate(kTitles[size_t(type_)]));
    sheet.Find("ApplyButton")->GetBelow<Label>()->SetText(I18n::Translate("Apply"));
    for (const char* closer : {"Handle", "ApplyButton"})
        sheet.Find(closer)->Get<Button>()->Clicked.Subscribe(*this, [this] { Dispose(); });
    AddSections();
    // A sheet for one filter has one section, except Size, which has two. So just the first title
    // is hidden and "Room Dimensions" keeps its own, while the clear buttons go from both.
    if (type_ != FilterType::All) {
        // The sheet's own title and "Clear" stand for theirs.
        sections_.front()->HideTitle();
        for (const auto& section : sections_) section->HideClearButton();
        sheet.Find("button-container")->SetActive(false);
    }
    if (Device::IsTablet()) {
        SetAtSide(Templates::IsMirrored() ? Side::Right : Side::Left);
        sheet.Get<Image>()->SetCorners({14, false, true, false, false});
    }
    Show(Behind::Dimmed);
}

Toolbar& OnlineProjectsFiltersDialog::InitializeToolbar() {
    const auto button = [this](const char* caption, std::function<void()> action) {
        return Make<ToolbarButton>(Make<CustomActionCommand>(std::move(action), Concat(caption, " ", ClassName(*this))),
                                   caption);
    };
    const auto close = [this] { Dispose(); };
    Toolbar& toolbar = CreateCloseButtonToolbar(*Instance(), close, {.closeButton = button("Done", close)});
    toolbar.Left().AddButton(button("Clear", [this] { ClearAll(); }));
    return toolbar;
}

// Sizing takes two passes. The first settles the width, from which the tiles get their height; the
// second fits the sheet to the heights set in between. Without tiles the first pass is enough.
void OnlineProjectsFiltersDialog::UpdateSize() {
    BottomSheetPopup::UpdateSize();
    if (!Instance() || tiles_.empty()) return;
    // How high tiles are follows from the sheet's width.
    Layout::Now();
    for (const Tiles& tiles : tiles_) {
        tiles.gallery->Refresh();
        // These galleries don't scroll, so the element around each has to be as high as its whole
        // content, or the lower tiles would be out of reach.
        tiles.gallery->Owner().Parent()->Get<LayoutElement>()->SetPreferredHeight(tiles.gallery->FullGalleryLength());
    }
    BottomSheetPopup::UpdateSize();
}

void OnlineProjectsFiltersDialog::ClearAll() {
    for (const auto& section : sections_) section->ClearSection();
    // A preset's furniture has no section of its own.
    if (type_ == FilterType::All && Filter().Furniture()) Filter().SetFurniture({});
    // The slider exists only if AddRoomSizeSection has run, which it hasn't for Color or Style.
    if (slider_) slider_->Reset();
}

void OnlineProjectsFiltersDialog::DestroyPopup() {
    // The member is emptied before anything is disposed, so an UpdateSize during the teardown
    // finds no tiles and returns early. The gallery is held weakly and may already be gone, hence
    // the check.
    for (const Tiles& tiles : std::exchange(tiles_, {})) {
        tiles.controller->Dispose();
        tiles.controller->Command()->Dispose();
        if (tiles.gallery) tiles.gallery->Dispose();
    }
    if (sizeTabs_) sizeTabs_->Dispose();
    BottomSheetPopup::DestroyPopup();
}

void OnlineProjectsFiltersDialog::Log(const std::string& action, const std::string& label) const {
    AppAnalytics::LogEvent(GuiUtils::GetEventCategory(*Instance()), action, label);
}

// ---- Its sections ------------------------------------------------------------------------------------------------

void OnlineProjectsFiltersDialog::AddSections() {
    // A section belongs to its own type and to All. Size therefore brings both the size and the
    // dimensions section, with the switches between them when everything is shown.
    const auto shows = [&](FilterType type) { return type_ == type || type_ == FilterType::All; };
    const bool isAll = type_ == FilterType::All;
    if (shows(FilterType::Size)) AddRoomSizeSection();
    // While a room is picked to begin from, RoomBuilderState::Query asks for editable designs
    // whatever the switch says, so the switches are left out.
    if (isAll && !RoomBuilderState::Current().isEditableRoomCreate) AddSwitchesSection();
    if (shows(FilterType::Size)) AddDimensionsSection();
    if (shows(FilterType::Color))
        AddColorSection("Color", "filterColors", Filter().Colors(), &RoomFilterInfo::SetColors, kAllColors);
    if (isAll)
        AddColorSection("Wall Color", "filterWallColors", Filter().WallColors(), &RoomFilterInfo::SetWallColors,
                        kAllColors);
    if (shows(FilterType::Style)) AddStyleSection();
    if (!isAll) return;
    AddFloorMaterialSection();
    AddColorSection("Floor Color", "filterFloorColors", Filter().FloorColors(), &RoomFilterInfo::SetFloorColors,
                    kDarkAndLight);
    if (!DisableFurnitureSection) AddFurnitureSection();
    if (Settings::App() == Settings::AppType::All && HomeAppScreen::IsCurrent()) AddRoomTypesSection();
}

// The reference is to the section, not to its slot in the vector, so it stays good when later
// sections make the vector grow. `onClear` is what the section runs to undo its own choices.
FilterSection& OnlineProjectsFiltersDialog::AddSection(const std::string& title, std::function<void()> onClear) {
    return *sections_.emplace_back(&FilterSection::Create(ContentContainer(), title, std::move(onClear)));
}

void OnlineProjectsFiltersDialog::AddSwitchesSection() {
    // The clear handler is needed to create the section, and the section is needed to create the
    // toggle. This shared holder is captured empty and filled once the toggle exists.
    const auto editable = std::make_shared<WeakRef<Toggle>>();
    SceneObject& content = AddSection("Filters", [editable] { (*editable)->SetOn(false); }).Content();
    *editable = &AddSwitch(content, "#Editable", Filter().ShowOnlyEditable(), &RoomFilterInfo::SetShowOnlyEditable);
    AddSwitch(content, "#PanoOnly", Filter().ShowOnlyPano(), &RoomFilterInfo::SetShowOnlyPano);
}

// ---- Sizes: a class, an area or the sides, and each sets or clears the others ----

void OnlineProjectsFiltersDialog::AddRoomSizeSection() {
    // The handler reads slider_ when it runs, so it may be passed before the slider is created
    // below.
    SceneObject& content = AddSection("Room Size", [this] { slider_->Reset(); }).Content();
    const auto tabs = Make<RoomSizeFilter>();
    tabs->Chosen.Subscribe(*this, [this] { SwitchRoomSizesTabs(); });
    Rectangle* row = Rectangle::Create("RoomSizeFilter", &content);
    if (Templates::IsMirrored()) row->Mirror();
    sizeTabs_ = TabCanvasController::Create(tabs, row->Owner());
    slider_ = &RoomSizeSliderController::Create(content);
    // Taking hold of the slider drops the typed sides, as an area chosen by hand no longer follows
    // from them.
    slider_->Slider().Pressed.Subscribe(*this, [this] { ClearDimensions(); });
}

void OnlineProjectsFiltersDialog::AddDimensionsSection() {
    SceneObject& content = AddSection("Room Dimensions", [this] { ClearDimensions(); }).Content();
    length_ = Make<RoomDimensionFilter>(RoomDimensionFilter::kLength, "Room Length");
    width_ = Make<RoomDimensionFilter>(RoomDimensionFilter::kWidth, "Room Width");
    for (const auto& side : {length_, width_}) {
        SizeInfoItem::Create(content, side);
        side->Changed.Subscribe(*this, [this] {
            // Both sides have to be set: if either is 0 the area is 0 and the slider stays put,
            // which also lets ClearDimensions zero them without moving it. Sides of 4 and 5 give
            // an area of 20 and a range of 18 to 22.
            if (const float area = Filter().Length() * Filter().Width(); area > 0)
                slider_->ApplyValue(area * .9f, area * 1.1f);
        });
    }
    const auto units = Make<MainMenuToolbarButton>(Make<ChangeInchCm>(true), "Units", "");
    ToolbarCanvasController::Create(content).AddButton(units);
    SceneObject& row = units->ItemTemplate()->Owner();
    row.Get<LayoutElement>()->SetPreferredHeight(45);
    row.Get<LayoutGroup>()->SetPadding({});
}

// Runs after a size tab or another kind of room is chosen. The slider reloads its value, and the
// sides are zeroed because they described the former choice. An empty size text leaves everything
// as it was.
void OnlineProjectsFiltersDialog::SwitchRoomSizesTabs() {
    if (RoomBuilderState::Current().RoomSizeFilter().empty()) return;
    slider_->LoadValue(true);
    ClearDimensions();
}

void OnlineProjectsFiltersDialog::ClearDimensions() {
    length_->SetValue(0);
    width_->SetValue(0);
}

// ---- Tags ----

void OnlineProjectsFiltersDialog::AddTagSection(const std::string& title, const std::string& action,
                                                FilterSection::Tags tags,
                                                std::function<void(const std::vector<int>&)> write) {
    // `all` is copied into the handler because `tags` itself is moved away below. The handler gets
    // the names that are on after the click and the one clicked.
    tags.onSelect = [this, action, write, all = tags.all](const FilterSection::Names& active, const std::string& tag) {
        // A clicked tag that is missing from `active` has just been switched off, and is logged
        // with "_false" added.
        Log(action, std::ranges::count(active, tag) ? tag : tag + "_false");
        std::vector<int> values;
        // Names become their places in `all`; one that isn't offered there is dropped. With the
        // first and third tags on, `write` gets 0 and 2, in the order of `active`.
        for (const std::string& name : active)
            if (const auto found = std::ranges::find(all, name); found != all.end())
                values.push_back(int(found - all.begin()));
        write(values);
    };
    // Clearing writes an empty list through the same `write`, so each writer has to take that as
    // no filter.
    AddSection(title, [this, action, write] { Log(action, "clear"), write({}); }).AddTags(std::move(tags));
}

void OnlineProjectsFiltersDialog::AddColorSection(const std::string& title, const std::string& action,
                                                  const RoomFilterInfo::ColorList& active,
                                                  void (RoomFilterInfo::*set)(RoomFilterInfo::ColorList),
                                                  size_t count) {
    // The names are taken from the start of the table, so a place in `all` is also the RoomColors
    // value and can be cast back below. A range that began further on would shift every colour.
    FilterSection::Tags tags{.all = FilterSection::Names(kRoomColorNames, kRoomColorNames + count), .areColors = true};
    for (const RoomColors color : active) tags.active.push_back(NameOf(color));
    AddTagSection(title, action, std::move(tags), [set](const std::vector<int>& values) {
        RoomFilterInfo::ColorList colors;
        for (const int value : values) colors.push_back(RoomColors(value));
        (Filter().*set)(std::move(colors));
    });
}

void OnlineProjectsFiltersDialog::AddFloorMaterialSection() {
    FilterSection::Tags tags{.all = FilterSection::Names(kRoomMaterialNames, kRoomMaterialNames + kFloorMaterials),
                             .isOnlyOne = true};
    if (const auto type = Filter().FloorMaterialType()) tags.active = {NameOf(*type)};
    AddTagSection("Floor Material", "filterFloorMaterialType", std::move(tags), [](const std::vector<int>& values) {
        // With isOnlyOne at most one value is expected, so the first is taken. None means no
        // material is asked for, which is nullopt rather than the material with value 0.
        Filter().SetFloorMaterialType(values.empty() ? std::nullopt : std::optional(RoomMaterialTypes(values.front())));
    });
}

// ---- Tiles ----

void OnlineProjectsFiltersDialog::AddTiles(FilterSection& section, Ref<ListCommand> list) {
    SceneObject& holder = Rectangle::Create("Tiles", &section.Content())->Owner();
    // UpdateSize looks for this element on the gallery's parent to set the height of the tiles.
    holder.Add<LayoutElement>();
    auto* gallery = UIGalleryBase::Create<UITileGallery>(holder, {.scrolls = false});
    tiles_.push_back({gallery, Make<GalleryController>(*gallery, std::move(list))});
}

void OnlineProjectsFiltersDialog::AddStyleSection() {
    const auto styles = Make<RoomStylesList>(RoomTypes::Bedroom);
    // Tiles don't pass through AddTagSection, so logging and writing are done here. The checkmarks
    // are refreshed after the filter is emptied, since clearing it here involves no click on a
    // tile. Capturing `styles` keeps the list alive for as long as the handler.
    const auto clear = [this, styles] {
        Log("filterStyles", "clear");
        Filter().SetStyles({});
        styles->UpdateCheckmarks();
    };
    AddTiles(AddSection("Style", clear), styles);
}

void OnlineProjectsFiltersDialog::AddRoomTypesSection() {
    const auto types = Make<RoomTypesFilter>(RoomTypesList::Options{.forcePhoneLayout = true});
    AddTiles(
        AddSection("Room", [] { RoomBuilderState::Current().SetRoomType(RoomBuilderStorage::DefaultRoomTypeInfo()); }),
        types);
    // A size class stands for a different area in each kind of room, so the slider has to be
    // loaded anew.
    types->SelectionChanged.Subscribe(*this, [this] { SwitchRoomSizesTabs(); });
}

}  // namespace app
