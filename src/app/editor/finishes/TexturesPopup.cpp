/*
 * Runs the sheet of finishes: a strip of chips at the top and, below it, a gallery of tiles or the
 * settings tab. Show() sets everything up once; after that a chip calls ShowKind() and the
 * settings button LoadSettingsTab(), and both begin with DisposeGallery(), so one replaces the
 * other. The tiles come through stacked filters: list_ holds them, ofKind_ narrows them to the
 * chip, and for colours ofFamily_ narrows those to a colour family. Place() and SetSize() make it
 * a panel at one side or a sheet across the screen. The old style leaves its galleries to the base
 * class.
 */
#include "app/editor/finishes/TexturesPopup.h"

#include <algorithm>

#include "app/editor/finishes/ColorTags.h"
#include "app/editor/finishes/FilterStrip.h"
#include "app/editor/finishes/TextureSettingsTab.h"
#include "app/ui/ContentView.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/FilterListItem.h"
#include "app/ui/gallery/UIScrollFilters.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/catalog/EntityStorage.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

constexpr Vec2 kTileSize{100, 125};
constexpr float kFamiliesHeight = 50, kOldSettingsHeight = 240;

// Decided by the id alone, in upper or lower case: "WallColors" is no texture, "Brick" is one.
bool IsTexture(const GalleryItem& chip) { return !Contains(ToLower(chip.id), "color"); }

// A chip's tag holds several words.
bool Mentions(const GalleryItem& chip, const std::string& word) {
    // An empty word has to be ruled out, since it would be found in each tag.
    return !word.empty() && std::ranges::any_of(chip.tags, [&](const std::string& tag) {
        return Contains(ToLower(tag), ToLower(word));
    });
}

std::vector<std::vector<int>> Columns(int count) {
    std::vector<std::vector<int>> pattern;
    // Columns(3) gives {1}, {2}, {3}: one entry for each column, counted from 1.
    for (int i = 1; i <= count; i++) pattern.push_back({i});
    return pattern;
}

// A panel of that many pixels would hide most of what one sees of these bounds at the right, and less at the left.
bool WouldCoverAtRight(const Rect& bounds, float width) {
    const float screen = float(Device::Width()), left = std::max(bounds.x, 0.f),
                right = std::min(bounds.Right(), screen);
    // A negative result means no overlap. On a screen of 1000 with a panel of 375, bounds from 600
    // to 900 give 275 at the right and -225 at the left. As 275 is more than half their width,
    // 150, the panel would be in the way at the right.
    const auto covered = [&](float from) { return std::min(right, from + width) - std::max(left, from); };
    return covered(screen - width) > std::max((right - left) / 2, covered(0));
}

// White at the bottom, nothing at the top.
Ref<Texture> FadePicture() {
    constexpr int kSteps = 16;
    const auto picture = Make<Texture>(1, kSteps);
    // With a repeating texture, smoothing would mix the white bottom row into the top edge.
    picture->hasMipmaps = false, picture->wrap = Texture::Wrap::Clamp;
    // Dividing by kSteps - 1 lets the last row reach exactly 0: row 0 has alpha 1, row 3 has 0.8
    // and row 15 has 0.
    for (int y = 0; y < kSteps; y++) picture->SetPixel(0, y, {1, 1, 1, 1 - float(y) / (kSteps - 1)});
    return picture;
}

}  // namespace

TexturesPopup::TexturesPopup(bool destroyActivePopup, std::function<void()> onClose)
    : MaterialsPopupBase(destroyActivePopup), onClose_(std::move(onClose)) {}

TexturesPopup::~TexturesPopup() = default;

void TexturesPopup::Init() {
    MaterialsPopupBase::Init();
    SceneObject& view = *Instance()->Find("View");
    view.GetOrAdd<ContentView>();
    view.Get<ScrollView>()->SetAxes(false, false);  // only its parts scroll
    if (!isOldStyle_) ContentContainer().Get<LinearGroup>()->SetPadding({});
}

Toolbar& TexturesPopup::InitializeToolbar() {
    Toolbar& toolbar = CreateCloseButtonToolbar(*Instance(), [this] { Dispose(); }, {.caption = "Done"});
    // A narrow panel needs the room for its title.
    for (const char* side : {"LeftToolbar", "RightToolbar"})
        toolbar.Panel(side).Get<LinearGroup>()->SetPadding({.left = 6, .right = 6});
    return toolbar;
}

void TexturesPopup::Show(const Ref<MaterialList>& list, bool withSettingsButton, bool fromTop,
                         std::optional<FurnitureMaterialCategory> category) {
    list_ = list, category_ = std::move(category), wantsTop_ = fromTop;
    // Both names mean the same filter. command_ is what the base class knows, ofKind_ is what the
    // colour families are put on.
    command_ = ofKind_ = Make<TagsFilter>(list);
    InitTitle(list->Caption().Text());
    InitHeader();
    const Ref<GalleryItem> chip = FindActiveChip();
    // Place() measures the view, so it has to be active by then.
    Instance()->SetActive(true);
    Place();
    InitStrip(withSettingsButton);
    // Sets lastChip_, by which the buttons tell whether they are selected; RevealSelected() has to
    // come after it.
    ShowKind(chip);
    strip_->RevealSelected();
    BottomSheetPopup::Show();
    if (!isOldStyle_)
        Device::ScreenResolutionChanged.Subscribe(*Instance(), [this](Vec2) { OnScreenResolutionChanged(); });
}

void TexturesPopup::DestroyPopup() {
    // Closing may drop the last Ref to this object, while onClose_ is still needed below.
    const Ref<TexturesPopup> self = this;
    if (strip_) strip_->Buttons().Dispose();
    MaterialsPopupBase::DestroyPopup();
    // Called last, and cleared beforehand so that a second closing doesn't call it again.
    if (const auto onClose = std::exchange(onClose_, nullptr)) onClose();
}

// ---- The strip ----

void TexturesPopup::InitHeader() {
    if (isOldStyle_) {
        // The old style has its strip in the toolbar and leaves header_ null, which
        // LoadSettingsTab() tests for.
        strip_ = &FilterStrip::Create(GetToolbar().Owner());
        return;
    }
    galleryArea_->Add<Mask>();
    header_ = Templates::Instantiate("Dialogs/popup-slider", galleryArea_.Get())->Find("Content");
    // The header lies over the gallery and moves with its scrolling; LoadGalleryTab() links it to
    // each new gallery.
    header_->Parent()->Add<UIScrollFilters>()->followsMoves = true;
    strip_ = &FilterStrip::Create(*header_);
}

void TexturesPopup::InitStrip(bool withSettingsButton) {
    const auto add = [this](const Ref<MaterialFilterToolbarButton>& button, bool isSymbol) {
        button->keepTemplateImageSize = isSymbol;
        strip_->Buttons().AddButton(button);
    };
    const auto photo = Make<MaterialFilterToolbarButton>(
        Make<CustomActionCommand>([this] { list_->LoadCustomImage(); }, "CustomImage"), "#ChoosePhoto",
        "icon_3d_editor/add_rounded@2x.png", 80);
    photo->id = MaterialList::CUSTOM_IMAGE_ITEM_ID, photo->tags = {"CustomPhoto"};
    add(photo, true);

    for (const auto& item : list_->filter ? list_->filter->Items() : ListCommand::ItemList()) {
        const auto chip = item.As<FilterListItem>();
        if (!chip) continue;
        // While the settings are open no chip counts as shown. So a click on the last one leads
        // back to its tiles, but a click on a shown one doesn't load them again.
        const auto isShown = [this, item] { return !settings_ && lastChip_ == item; };
        const auto show = [this, item, isShown] {
            if (!isShown()) ShowKind(item);
        };
        const auto button = Make<MaterialFilterToolbarButton>(
            Make<SelectableActionCommand>(show, isShown, "filter-" + chip->id), chip->caption, chip->IconPath());
        // The chips for colours and the recommended one have symbols that keep the template's
        // image size.
        add(button, !IsTexture(*chip) || chip->id == "Recommended");
    }

    if (withSettingsButton) {
        const auto show = [this] {
            if (!settings_) LoadSettingsTab();
        };
        add(Make<MaterialFilterToolbarButton>(
                Make<SelectableActionCommand>(
                    show, [this] { return bool(settings_); }, "filter-settings"),
                "Settings", isOldStyle_ ? "filter/dialog/filter@2x.png" : "icon_3d_editor/textures/settings@2x.png"),
            true);
    }
}

Ref<GalleryItem> TexturesPopup::FindActiveChip() const {
    if (!list_->filter || list_->filter->Items().empty()) return nullptr;
    const Ref<MaterialData> worn = list_->Value();
    const Ref<GalleryItem> tile = list_->SelectedItem();
    // The collection is the last part of the path: "walls/brick" gives "brick". Without a slash
    // rfind() returns npos, and npos + 1 is 0, so the whole text is kept.
    const std::string folder = worn ? TextOf(worn->collection) : "", collection = folder.substr(folder.rfind('/') + 1),
                      tag = tile && !tile->tags.empty() ? tile->tags[0] : "";
    Ref<GalleryItem> active;
    for (const auto& chip : list_->filter->Items()) {
        // "PhotoWallpaper" mentions "wallpaper" too, but doesn't show one.
        if (tile && !EntityStorage::HasTagsMatch(chip->tags, tile->tags)) continue;
        // The collection counts more than the tag. The first chip with the tag is taken for the
        // time being, and a chip with the collection replaces it even if it comes later.
        if (Mentions(*chip, collection) || (!active && Mentions(*chip, tag))) active = chip;
    }
    return active ? active : list_->filter->Items()[0];
}

// ---- What is shown below it ----

void TexturesPopup::ShowKind(const Ref<GalleryItem>& chip) {
    // Comes first because it also clears settings_ and gives ofKind_ its own filter back.
    DisposeGallery();
    lastChip_ = chip;
    if (chip && list_->filter->SelectedItem() != chip) list_->filter->SetSelectedItem(chip);
    // A list without chips has null here and is laid out as textures.
    LoadGalleryTab(ofKind_, !chip || IsTexture(*chip));
}

void TexturesPopup::LoadGalleryTab(const Ref<ListCommand>& command, bool isTexture) {
    if (isOldStyle_) return MaterialsPopupBase::LoadGalleryTab(command, isTexture);

    list_->SetRowsPattern(Columns(!isTexture ? 7 : Device::IsPortraitPhone() ? 4 : 3));
    list_->SetColCellMargin(isTexture ? 16 : 0), list_->SetRowCellMargin(isTexture ? 6 : 0);
    list_->SetRowsPadding(isTexture ? 18 : 10);
    // The header covers the start of the gallery, so the first row begins below it. For colours
    // the row of families needs its height as well.
    list_->SetStartPadding(int(FilterStrip::kHeight + (isTexture ? 8 : kFamiliesHeight))), list_->SetEndPadding(20);
    if (isTexture)
        for (const auto& tile : command->Items()) tile->SetSize(kTileSize);
    // For colours the tiles go through the second filter, which this call creates together with
    // the row of families.
    const Ref<ListCommand> shown = isTexture ? command : CreateColorFiltersGallery();

    // The gallery is made in an area that has already been laid out.
    Layout::Now();
    gallery_ = UIGalleryBase::Create<UITileGallery>(*galleryArea_, {.hasHandle = true});
    galleryController_ = Make<GalleryController>(*gallery_, shown);
    header_->Parent()->Get<UIScrollFilters>()->Link(*gallery_);
}

Ref<ListCommand> TexturesPopup::CreateColorFiltersGallery() {
    const auto families = Make<ColorTags>();
    families->SetCellMargin(2), families->SetFitColumns(8);
    // ofFamily_ filters by what is set here. The chips' filter is put back in DisposeGallery(), or
    // the next kind would still be narrowed by a family.
    ofKind_->filter = families;
    ofFamily_ = Make<TagsFilter>(ofKind_);

    // Lies inside the header, so it moves along with the strip.
    families_ = &Rectangle::Create("ColorFilters", header_.Get())->Owner();
    families_->Add<LayoutElement>()->SetPreferredHeight(kFamiliesHeight);
    Layout::Now();
    familiesController_ =
        Make<GalleryController>(*UIGalleryBase::Create<UITileGallery>(*families_, {.isVertical = false}), families);

    fade_ = Templates::Instantiate("Dialogs/bottom-gradient", galleryArea_.Get());
    fade_->Get<RawImage>()->SetTexture(FadePicture());
    return ofFamily_;
}

void TexturesPopup::LoadSettingsTab() {
    DisposeGallery();
    // No chip stays selected beside the settings. ShowKind() selects it again, since it compares
    // with this null.
    if (list_->filter) list_->filter->SetSelectedItem(nullptr);
    // The header may have been scrolled out of sight, and without a gallery nothing would bring it
    // back.
    if (header_) Rectangle::Of(header_.Get())->SetAnchoredPosition(Vec2(0));
    settings_ = &TextureSettingsTab::Create(*galleryArea_, isOldStyle_ ? 0 : FilterStrip::kHeight,
                                            {.category = category_, .list = list_})
                     .Owner();
    UpdateSize();
}

void TexturesPopup::DisposeGallery() {
    MaterialsPopupBase::DisposeGallery();
    // Ends typing while the field still exists.
    if (settings_ && settings_->GetBelow<InputField>()) settings_->GetBelow<InputField>()->Deactivate();
    // The controller goes before the object that its gallery sits in.
    if (familiesController_) std::exchange(familiesController_, nullptr)->Dispose();
    for (auto* part : {&settings_, &families_, &fade_})
        if (*part) std::exchange(*part, nullptr)->Destroy();
    // Set only while colours are shown; for textures the filters are already as they should be.
    if (!ofFamily_) return;
    std::exchange(ofFamily_, nullptr)->Destroy();  // disposed, it would take the list along
    ofKind_->filter = list_->filter;
}

// ---- Place and size ----

bool TexturesPopup::IsPanel() const { return !isOldStyle_ && !Device::IsPortraitPhone(); }

void TexturesPopup::Place() {
    // A panel takes the full height, so the wish for the top counts just for a sheet.
    SetFromTop(wantsTop_ && !IsPanel());
    // The width measured next depends on this, and the choice of a side depends on the width.
    UpdateSize();
    const float width = Rectangle::Of(Instance())->ScreenRect().width;
    const std::optional<Rect> selection = SelectionOnScreen();
    if (IsPanel()) SetAtSide(selection && WouldCoverAtRight(*selection, width) ? Side::Left : Side::Right);
    else LeaveSelectionInSight();
    // Once more, because the side decides where SetSize() puts the padding.
    UpdateSize();
}

void TexturesPopup::SetSize() {
    auto& area = *galleryArea_->GetOrAdd<LayoutElement>();
    if (isOldStyle_) return settings_ ? area.SetPreferredHeight(kOldSettingsHeight) : MaterialsPopupBase::SetSize();

    const Vec2 screen = GuiUtils::ScreenSize();
    // Room for the top offset is needed only where the view reaches the upper edge.
    const float top = IsPanel() || FromTop() ? float(Device::TopOffset()) : 0;
    Padding padding{.top = top};
    if (IsPanel()) {
        const float inset = 2 * float(Device::RightOffset());
        const bool isAtLeft = Rectangle::Of(Instance())->Pivot().x == 0;
        (isAtLeft != Templates::IsMirrored() ? padding.left : padding.right) = inset;
        // The inset is added to the width, so the content keeps its 300 or 375. With a right
        // offset of 20 the inset is 40 and a wide panel gets 415.
        Rectangle::Of(Instance())->SetWidth((Device::IsLandscapePhone() ? 300 : 375) + inset);
        area.SetPreferredHeight(screen.y - Toolbar::kHeight - top);
    } else {
        padding.bottom = FromTop() ? 20 : float(Device::BottomOffset());
        Rectangle::Of(Instance())->SetWidth(screen.x);
        // A third of a small screen is left for the surface.
        const float most = screen.y * 2 / 3 - Toolbar::kHeight - padding.Along(1);
        // On a tall screen the fixed height wins. At a height of 600 two thirds are 400, and less
        // the toolbar and padding that is below both fixed heights, so the limit wins.
        area.SetPreferredHeight(std::min(FromTop() ? 410.f : 425.f, most));
    }
    Instance()->Get<LinearGroup>()->SetPadding(padding);
}

void TexturesPopup::UpdateSize() {
    // Does nothing while there is no view or no gallery area to size.
    if (!Instance() || !galleryArea_) return;
    SetSize();
    if (isOldStyle_) return MaterialsPopupBase::UpdateSize();
    Layout::Now(*Rectangle::Of(Instance()));
}

void TexturesPopup::OnScreenResolutionChanged() {
    // A sheet on its way out must not be filled and slid in again.
    if (IsClosing()) return;
    Place();
    // The number of columns depends on the orientation, so the gallery is built anew, after
    // Place(). If the settings were open, this goes back to the tiles of the last chip.
    ShowKind(lastChip_);
    strip_->RevealSelected();
    SlideIn();
}

}  // namespace app
