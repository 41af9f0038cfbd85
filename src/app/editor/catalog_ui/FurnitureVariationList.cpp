/*
 * Shows the colours of one item as swatches, finds a picture or a plain colour for each, and keeps
 * a large preview tile in step with the choice. Whether previewed_ is set decides how a list
 * works: without it choices go to the base class, with it SetValue keeps the choice and raises
 * PreviewChanged. AddOrReplaceFurniturePreview listens to that event and to the finished
 * transactions of the project, and each time builds its tile anew from the value of its own list.
 * The event is shared by all lists, so it carries no value and a listener has to ask for it.
 */
#include "app/editor/catalog_ui/FurnitureVariationList.h"

#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/finishes/MaterialList.h"
#include "app/editor/finishes/MaterialTiles.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/ui/gallery/TileParts.h"
#include "app/ui/popups/Dialog.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/RunAsync.h"
#include "document/core/TextureUtils.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"

namespace app {

// ---- FurnitureVariationList ----

FurnitureVariationList::FurnitureVariationList(Ref<FurnitureVariationInfo> variation, bool replace, bool showMoreColors)
    : AddOrReplaceFurnitureList(CreateSearchInfoForColors(*variation)),
      previewed_(replace ? nullptr : variation),
      firstUniqueId_(variation->UniqueId()) {
    if (!showMoreColors) return;
    const FurnitureInfo& item = *variation->item;
    // The order of the tests counts: a carpet is taken out first, then whatever is no abstract
    // picture gets the tile to more colours, and only abstract pictures are left to be told apart
    // as paintings or others.
    if (item.IsCarpet()) lastTile_ = MaterialList::CreateCustomImageItem(MaterialList::CUSTOM_RUG_ITEM_ID);
    else if (!item.IsAbstractPicture()) lastTile_ = CustomTexturesGalleryItem::GetMoreColorsGalleryItem(false);
    else if (item.IsPainting()) lastTile_ = MaterialList::CreateCustomImageItem();
    else lastTile_ = MaterialList::CreateCustomImageItem(MaterialList::CUSTOM_TEXTURE_ITEM_ID);
}

void FurnitureVariationList::SetItems(ItemList items) {
    // Taken out before it is added, so that it stands once and at the end however often items are
    // set: A, B, last, C becomes A, B, C, last. An empty list stays empty rather than showing this
    // tile alone.
    if (lastTile_ && !items.empty()) std::erase(items, lastTile_), items.push_back(lastTile_);
    AddOrReplaceFurnitureList::SetItems(std::move(items));
}

Ref<GalleryItem> FurnitureVariationList::SelectedItem() {
    // A custom finish is shown by the tile to more colours if no other is selected. The base
    // setter only marks it; this class's SetSelectedItem would open the elements as if the tile
    // had been clicked.
    if (!BaseGetSelectedItem() && IndexOf(lastTile_.As<CustomTexturesGalleryItem>()) >= 0 &&
        Contains(UniqueId(), FurnitureVariationInfo::CustomId))
        BaseSetSelectedItem(lastTile_);
    return AddOrReplaceFurnitureList::SelectedItem();
}

void FurnitureVariationList::SetSelectedItem(Ref<GalleryItem> item) {
    // The tile to more colours stands for no variation, so it is marked here and the elements are
    // shown, without going through the base class's choice.
    if (!item.As<CustomTexturesGalleryItem>()) return AddOrReplaceFurnitureList::SetSelectedItem(std::move(item));
    BaseSetSelectedItem(std::move(item));
    FurnitureColors::ShowElements();
}

void FurnitureVariationList::Init() {
    AddOrReplaceFurnitureList::Init();
    isColorVariation = true;
    SetRowsPattern({{1}, {2}, {3}});
}

std::string FurnitureVariationList::UniqueId() {
    // Without a value the first id still lets CreateGalleryItem mark the swatch of the variation
    // that the list was made for.
    const auto value = Value();
    return value ? value->UniqueId() : firstUniqueId_;
}

void FurnitureVariationList::SetValue(Ref<FurnitureVariationInfo> value) {
    if (!previewed_) return AddOrReplaceFurnitureList::SetValue(std::move(value));
    // None must not be stored: an empty previewed_ would turn the preview into a list that
    // replaces furniture.
    if (!value) return;
    previewed_ = std::move(value);
    // Raised after the new value is in place, because listeners read it back through Value().
    PreviewChanged.Raise();
}

// A product of the shop has its own size, and its model another.
Ref<Furniture> FurnitureVariationList::ReplaceFurniture(const Ref<Furniture>& old, const Ref<Furniture>& replacement) {
    // The item being replaced decides, not its replacement. One without a variation takes the base
    // class's way.
    const auto* variation = old->Info();
    return variation && HouzzFurnitureVariationInfo::ProductOf(*variation)
               ? CustomFurniture::AddFurniture(replacement, old)
               : AddOrReplaceFurnitureList::ReplaceFurniture(old, replacement);
}

bool FurnitureVariationList::IsPanel() const { return bool(previewed_.As<MaterialRegionVariationInfo>()); }

void FurnitureVariationList::LoadItems() {
    // The single tile is made straight from the previewed variation, and ExtendItems has nothing
    // to add to it.
    if (IsPanel()) SetItems(GetItems({previewed_}));
    else AddOrReplaceFurnitureList::LoadItems();
}

void FurnitureVariationList::ExtendItems() {
    if (!IsPanel()) AddOrReplaceFurnitureList::ExtendItems();
}

ListCommand::ItemList FurnitureVariationList::GetItems(Variations variations) {
    ItemList tiles = AddOrReplaceFurnitureList::GetItems(std::move(variations));
    // Both tests are needed: a single tile that arrives when others are already there keeps its
    // caption.
    if (tiles.size() == 1 && Items().empty()) tiles[0]->caption = {};  // there is nothing to tell it from
    return tiles;
}

Ref<FurnitureListItem> FurnitureVariationList::CreateGalleryItem(const Ref<FurnitureVariationInfo>& variation) {
    const auto tile = Make<FurnitureVariationListItem>(variation);
    // Compared by id, so an equal variation held in another object is marked too.
    tile->SetSelected(variation->UniqueId() == UniqueId());
    return tile;
}

// ---- FurnitureVariationListItem ----

FurnitureVariationListItem::FurnitureVariationListItem(Ref<FurnitureVariationInfo> shown)
    : FurnitureListItem(std::move(shown)) {
    // The item's id comes first, so that equal variation ids of two items stay apart: item "a"
    // with variation "b" gives "a-b".
    id = variation->item->id + "-" + variation->id;
    caption = FurnitureFacts::GetColorCaption(*variation, "Default");
}

// Of the largest part of a model that has no picture.
static Ref<Texture> MainColorOf(const Ref<Bundle>& bundle) {
    const auto model = bundle ? bundle->Find<SceneObject>() : nullptr;
    if (!model) return nullptr;
    // Sorted with the largest first, so names[0] is the material looked for. Its colour becomes a
    // texture of a single pixel, which the swatch stretches.
    const auto names = FurnitureMaterialHelper::GetMaterialNamesSortedByVolume(*model, {});
    for (const MeshRenderer* renderer : model->GetAllBelow<MeshRenderer>(true))
        for (const auto& material : renderer->SharedMaterials())
            if (material && !names.empty() && material->name == names[0])
                return TextureUtils::CreateTexture(material->MainColor(), 1, 1);
    return nullptr;
}

void FurnitureVariationListItem::LoadContent() {
    GalleryItem::LoadContent();
    const auto finish = variation->GetColorMaterial();
    // A plain finish needs no picture, as Load paints its colour. Past this line a finish has a
    // texture, so its path can be read, and an empty path stands for no finish at all.
    if (GetTexture() || (finish && !finish->HasTexture())) return;
    const std::string path = finish ? *finish->texturePath : "",
                      model = FurnitureAssetHelper::GetAssetBundlePath(*variation->item);
    // A picture is looked for inside the model only if there is a model and the path contains
    // "/Model/"; any other comes from the app's assets.
    if (finish && (model.empty() || !Contains(path, "/Model/")))
        return GalleryItem::SetTexture(TextureUtils::LoadFromAssets(path));
    if (model.empty()) return;
    // An imported model carries its pictures and plain colours itself.
    const auto show = [tile = WeakRef(this), path](const Ref<Bundle>& bundle) {
        // The reference is weak because the tile may be gone by the time the model has loaded.
        if (!tile) return;
        tile->GalleryItem::SetTexture(path.empty() ? MainColorOf(bundle)
                                                   : ResourcesHelper::LoadFromModelAssets(path, bundle));
        // A cell that is already on show is filled again; without one the picture waits for the
        // next Load.
        if (tile->GetTexture() && tile->ItemTemplate()) tile->Load(tile->ItemTemplate());
    };
    StartRoutine(RoutineHost(), ResourcesHelper::LoadAssetsAtUrl(model, show));
}

void FurnitureVariationListItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    SceneObject& cell = itemTemplate->Owner();
    const auto finish = variation->GetColorMaterial();
    Image& swatch = *cell.Find("Swatch")->Get<Image>();
    swatch.SetSprite(GetTexture() ? Make<Sprite>(GetTexture()) : nullptr);
    const Color plain = finish ? finish->ThumbnailColor() : MaterialData::DefaultMaterialColor();
    // Without a picture the plain colour fills the swatch. With one the finish's own colour tints
    // it, or the default colour where the finish has none or is missing.
    swatch.SetColor(!GetTexture() ? plain : finish ? finish->color.value_or(Color()) : Color());
    ShowText(cell, "Text", caption.Text());
    ShowPart(cell, "outline", IsSelected());
}

void FurnitureVariationListItem::SetSelected(bool selected) {
    GalleryItem::SetSelected(selected);
    // Changes the outline of a cell on show at once; Load does it for a cell that is filled later.
    if (ItemTemplate()) ShowPart(ItemTemplate()->Owner(), "outline", selected);
}

// ---- AddOrReplaceFurniturePreview ----

AddOrReplaceFurniturePreview::AddOrReplaceFurniturePreview(Ref<FurnitureVariationList> variations,
                                                           bool showColorCaption)
    : AddOrReplaceFurnitureList(nullptr), variations_(std::move(variations)), showsColorCaption_(showColorCaption) {}

void AddOrReplaceFurniturePreview::Init() {
    AddOrReplaceFurnitureList::Init();
    SetRowsPattern({{1}});
    // The preview also works without an open project and then follows PreviewChanged alone.
    if (const ProjectController* session = ProjectController::Instance())
        session->History().TransactionsFinished.Subscribe(*this, [this] { OnVariationChanged(); });
    FurnitureVariationList::PreviewChanged.Subscribe(*this, [this] { OnVariationChanged(); });
}

void AddOrReplaceFurniturePreview::Shown() {
    AddOrReplaceFurnitureList::Shown();
    OnVariationChanged();
}

void AddOrReplaceFurniturePreview::OnVariationChanged() {
    // Events may still arrive after disposal. Then, as without a value, the tile stays as it was.
    const auto variation = IsDisposed() ? nullptr : variations_->Value();
    if (!variation) return;
    DrawSettings settings(true);
    settings.hasColorCaption = showsColorCaption_;
    const auto tile = Make<FurnitureListItem>(variation, settings);
    // Loaded here rather than when shown, since the next line hides the preview if the tile has no
    // picture.
    tile->LoadContent();
    SetVisible(bool(tile->GetTexture()));
    SetItems({tile});
}

void AddOrReplaceFurniturePreview::Click() {
    if (!ProjectController::Instance()) return;
    // Added at the middle of the screen, on one of 1000 x 600 at (500, 300). The popups close even
    // if there was no tile to add.
    if (const auto tile = Items().size() == 1 ? Items()[0].As<FurnitureListItem>() : nullptr)
        FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, tile->variation, true);
    Dialog::HideAllPopups();
}

}  // namespace app
