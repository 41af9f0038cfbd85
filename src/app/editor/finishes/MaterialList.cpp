/*
 * Keeps a gallery of finishes and the finish of an object in step. Init builds the chips and tiles
 * and subscribes to the project's history; a chosen tile goes through ItemToDomain and SetValue to
 * the object, and a change of the plan comes back through OnPlanChanged and DomainToItem to the
 * marked tile. A flag keeps the list from answering its own choices. Photos take a detour through
 * an import that may finish much later. The rest collects tiles from catalog folders, tagged to
 * suit the chips, for derived lists to combine.
 */
#include "app/editor/finishes/MaterialList.h"

#include <algorithm>
#include <climits>
#include <set>

#include "app/editor/finishes/LoadCustomImage.h"
#include "app/editor/finishes/MaterialCommands.h"
#include "app/editor/finishes/MaterialTiles.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/EditingContext.h"
#include "app/state/EditorHelper.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "app/ui/widgets/View.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/catalog/UsageStatsStorage.h"
#include "document/core/AppSettingsController.h"
#include "document/storage/CustomImages.h"

namespace app {

namespace {

// The ids for flat objects and for furniture aren't among these, so choosing such a tile doesn't
// start the photo import here.
bool AsksForPhoto(const GalleryItem& tile) {
    return tile.id == MaterialList::CUSTOM_IMAGE_ITEM_ID || tile.id == MaterialList::CUSTOM_RUG_ITEM_ID ||
           tile.id == MaterialList::CUSTOM_TEXTURE_ITEM_ID;
}

Ref<GalleryItem> Listed(const Ref<MaterialListItem>& tile, const std::string& path) {
    // The folder in front tells apart tiles from different folders that have the same id.
    tile->id = path + tile->id;
    tile->selectedMarkColor = Color();
    return tile;
}

}  // namespace

bool MaterialList::OldStyle() { return !AppSettingsController::AppSettingsData().newTexturesGallery; }

std::string MaterialList::WallColorsPath() {
    // The settings may be read only once they are loaded; until then the newer palette is the
    // answer.
    return AppSettingsController::IsLoaded() && OldStyle() ? "Textures/colors/colors.glidden"
                                                           : "Textures/colors/colors.ral";
}

Ref<MaterialListItem> MaterialList::CreateCustomImageItem(const std::string& id) {
    const auto tile = id == CUSTOM_FURNITURE_ITEM_ID ? Make<TextGalleryItem>("#AddNewItem", "other/add_room")
                                                     : Make<TextGalleryItem>("#ChoosePhoto", "custom-image");
    // With this tag the tile passes every chip whose expression names CustomPhoto.
    tile->id = id, tile->tags = {"CustomPhoto"};
    if (View::OpenPanel()) tile->SetItemTemplateName("Galleries/large-custom-texture-gallery-item");
    return tile;
}

void MaterialList::Init() {
    DomainListCommand::Init();
    // Set only after the base is ready: a selection change before this point leaves the object
    // from the constructor in place.
    isMade_ = true;
    SetRowsPattern({{1}});
    if (const auto kinds = GetFilterItems(); !kinds.empty()) {
        filter = Make<Tags>();
        filter->preferredGalleryHeight = MaterialFilters::StripHeight();
        filter->SetItems(MaterialFilters::Create(kinds));
    }
    SetItems(CreateTextureItems());
    if (const auto project = EditorHelper::OpenProject())
        project->history->TransactionsFinished.Subscribe(*this, [this] {
            // While a tile is being chosen the mark is already being dealt with, so only changes
            // from elsewhere, such as an undo, are followed.
            if (!isChoosing_ && !IsDisposed()) OnPlanChanged();
        });
}

void MaterialList::OnPlanChanged() {
    const auto tile = BaseGetSelectedItem().As<MaterialListItem>();
    // The mark stays if its tile still matches. Otherwise it moves through the base setter, since
    // SetSelectedItem is the way of a person's choice and would write to the plan.
    const auto worn = Value();
    // A finish may have several tiles.
    if (!tile || !worn || !worn->TexturePropertiesEquals(tile->GetMaterialData().Get()))
        BaseSetSelectedItem(DomainToItem(worn));
}

void MaterialList::OnSelectionChanged() {
    // From now on Target follows the click. This has to come before IsOffered, which asks Target.
    if (isMade_) domain_ = nullptr;
    SetEnabled(IsOffered()), SetVisible(IsOffered());
}

void MaterialList::ShowOnly(MaterialFilters::Kind kind) {
    // Borrows the chip that the strip would have, so both narrow the list by the same expression.
    // The photo tile therefore stays, except under Color.
    const auto chip = MaterialFilters::Create({kind})[0];
    ItemList tiles = Items();
    std::erase_if(tiles, [&](const auto& tile) { return !EntityStorage::HasTagsMatch(chip->tags, tile->tags); });
    filter = nullptr;
    SetItems(std::move(tiles));
}

std::string MaterialList::GetLogEventCategory() const { return EditorHelper::GetRoomTypeAndStyleLog(); }

// ---- The plan's finish ----

Ref<MaterialData> MaterialList::Value() { return Target() ? Target()->Material() : nullptr; }

void MaterialList::SetValue(Ref<MaterialData> value) {
    const Ref<DomainObject> target = Target();
    if (!value || !target) return;
    // Furniture goes through its helper and leaves here, so this function raises Chosen only for
    // surfaces and plinths.
    if (const auto item = target.As<Furniture>(); item && !item.As<Plinth>())
        return FurnitureMaterialHelper::SetMaterial(item, value, true, nullptr, false);
    target->SetMaterial(std::move(value));
    Chosen.Raise(*this);
}

void MaterialList::Apply(Ref<MaterialData> value) {
    SetValue(std::move(value));
    // Reads the finish back instead of trusting what was passed, as the target may not have taken
    // it. A photo has no tile, so the mark goes away.
    BaseSetSelectedItem(DomainToItem(Value()));
}

void MaterialList::SetSelectedItem(Ref<GalleryItem> item) {
    // Such a tile never gets the mark; the present one stays until the photo arrives.
    if (item && AsksForPhoto(*item)) return LoadCustomImage();
    // The reference keeps the list alive until the flag below is reset.
    const Ref<MaterialList> self = this;  // a choice may close its sheet
    isChoosing_ = true;
    DomainListCommand::SetSelectedItem(std::move(item));
    isChoosing_ = false;
}

Ref<MaterialListItem> MaterialList::DomainToItem(const Ref<MaterialData>& value) {
    // A person's own picture has no tile of its own. For other finishes the first tile with equal
    // texture properties wins.
    if (!value || CustomImages::IsCustomImagePath(TextOf(value->texturePath))) return nullptr;
    for (const auto& item : Items())
        if (const auto tile = item.As<MaterialListItem>();
            tile && value->TexturePropertiesEquals(tile->GetMaterialData().Get()))
            return tile;
    return nullptr;
}

Ref<MaterialData> MaterialList::ItemToDomain(const Ref<MaterialListItem>& tile) {
    // A tile that asks for a photo holds no finish, so it stands for the one already worn.
    return !tile ? nullptr : AsksForPhoto(*tile) ? Value() : tile->GetMaterialData();
}

// ---- A photo ----

void MaterialList::LoadCustomImage() {
    // The answer may come when the sheet has closed, or another project is open.
    const auto apply = [list = Ref(this), project = WeakRef<Project>(EditorHelper::OpenProject())](
                           const std::string& path, int width, int height, const std::string&) {
        // The list is held by a strong reference and may be disposed of yet still exist, hence the
        // explicit test. The project is held weakly, so that waiting doesn't keep it open.
        if (!project || project.Get() != EditorHelper::OpenProject().Get() || list->IsDisposed()) return;
        list->Apply(list->GetCustomMaterialData(path, width, height));
        // The size is asked only if the photo really is on the object, and not for one that covers
        // the surface once, as that has no repeat to measure.
        if (const auto value = list->Value(); value && value->texturePath == path && !value->noTiling)
            list->ShowScaleDialog();
    };
    LoadCustomFinish(apply);
}

Ref<MaterialData> MaterialList::GetCustomMaterialData(const std::string& path, int textureWidth,
                                                      int textureHeight) const {
    // The photo starts out 100 centimetres wide with its proportions kept: 800 by 600 pixels gives
    // a height of 75. The width must not be zero.
    const auto photo = Make<MaterialData>(path, 100.f, float(textureHeight * 100) / float(textureWidth));
    const auto chip = filter ? filter->SelectedItem() : nullptr;
    // Depends on the chip selected when the photo arrives, not when the picker was opened.
    photo->noTiling = chip && chip->id == MaterialFilters::IdOf(MaterialFilters::PhotoWallpaper);
    return photo;
}

void MaterialList::ShowScaleDialog() { Make<TextureScale>(EditedFinish{.list = this})->Click(); }

// ---- Tiles ----

void MaterialList::Sort(Materials& materials) const {
    const AppSettingsInfo& settings = AppSettingsController::AppSettingsData();
    const AbstractRoomController* room = EditingContext::EditingRoom();
    const std::string roomType = room ? room->Info().type : "";
    const UsageStatsStorage::Order* usage = usage_ ? &usage_->SortOrder() : nullptr;
    // The sort key. False comes before true, so each wish is written negated: a finish for the
    // edited room yields false and leads. Later members count only among equals, and a
    // switched-off label makes its member true for all, which takes it out of the comparison.
    const auto place = [&](const Ref<MaterialData>& each) {
        // A finish without usage figures goes behind all that have a place.
        int position = INT_MAX;
        if (usage && !usage->empty())
            if (const auto found = usage->find(each->Id()); found != usage->end()) position = found->second;
        return std::tuple(roomType.empty() || each->roomType != roomType, !each->IsMirror() && !each->IsGlass(),
                          !(settings.newLabel && each->isNew), position, !(settings.inStockLabel && each->inStock));
    };
    // Being stable, this keeps the order of the folders and of the catalog among equal finishes.
    std::ranges::stable_sort(materials, {}, place);
}

ListCommand::ItemList MaterialList::GetItemsMulti(const Paths& paths, bool lookForDuplicates) const {
    Materials materials;
    std::set<std::string> taken;
    for (const std::string& path : paths) {
        // Compared with the names from earlier folders only. Two tints of oak.jpg in the first
        // folder both stay, while an oak.jpg in the second is dropped.
        const auto before = taken;  // one folder may hold a picture in several tints
        for (const auto& each : MaterialCatalog::GetMaterials(path)) {
            const std::string& texture = TextOf(each->texturePath);
            // Without a slash, rfind gives npos and adding 1 wraps to 0, so the whole text is the
            // name.
            const std::string file = texture.substr(texture.rfind('/') + 1);
            taken.insert(file);
            if (!lookForDuplicates || !before.contains(file)) materials.push_back(each);
        }
    }
    Sort(materials);
    ItemList tiles;
    // All tiles get the first folder in their id, even those from the others.
    for (const auto& each : materials) tiles.push_back(Listed(Make<MaterialListItem>(each), paths[0]));
    return tiles;
}

void MaterialList::AddItemsWithTag(ItemList& items, const std::string& tag, const Paths& paths,
                                   bool lookForDuplicates) const {
    // Each call sorts only its own folders, so the order of the calls is the order of the groups
    // in the gallery.
    for (const auto& tile : GetItemsMulti(paths, lookForDuplicates)) {
        tile->tags = {tag};
        items.push_back(tile);
    }
}

void MaterialList::AddPalette(ItemList& items) const {
    const std::string path = WallColorsPath();
    // Skips Sort, so the colours stay as the catalog lists them. The two looks differ only in the
    // type of tile.
    for (const auto& color : MaterialCatalog::GetMaterials(path))
        if (OldStyle()) items.push_back(Listed(Make<ColorListItem>(color), path));
        else items.push_back(Listed(Make<SmallColorListItem>(color), path));
}

// ---- The sets ----

ListCommand::ItemList MaterialList::BaseCreateTextureItems() const {
    // The photo tile leads the set. The tags that follow must be words from the chips'
    // expressions, or a chip would hide the group.
    ItemList items{CreateCustomImageItem()};
    AddItemsWithTag(items, "Tile", {"Textures/floor/tile"});
    AddItemsWithTag(items, "Carpet", {"Textures/floor/carpets"});
    AddItemsWithTag(items, "Granite", {"Textures/floor/stone/granite"});
    AddItemsWithTag(items, "Marble", {"Textures/floor/stone/marble"});
    AddItemsWithTag(items, "Bricks", {"Textures/wall/bricks"});
    // Two folders in one call are sorted together as a single group.
    AddItemsWithTag(items, "Finishes",
                    {"Textures/wall/finishes/art finishes", "Textures/wall/finishes/general finishes"});
    AddItemsWithTag(items, "Wallpapers", {"Textures/wall/wallpaper"});
    AddItemsWithTag(items, "PhotoWallpaper", {"Textures/wall/photowallpapers"});
    AddItemsWithTag(items, "Stone", {"Textures/floor/stone"});
    AddItemsWithTag(items, "Metal", {"Textures/furniture/metal"});
    AddItemsWithTag(items, "Other",
                    {"Textures/furniture/glass", "Textures/furniture/paper", "Textures/furniture/wickerwork",
                     "Textures/furniture/leather", "Textures/furniture/plastic", "Textures/furniture/stone"});
    AddPalette(items);
    return items;
}

void MaterialList::AddWoodTextures(ItemList& items) const {
    // Looks for duplicates, as the two folders may share pictures. The wall's folder is first, so
    // its finishes are the ones that stay.
    AddItemsWithTag(items, "Wood", {"Textures/wall/wood", "Textures/floor/wood"}, true);
}

ListCommand::ItemList MaterialList::CreateFloorTextureItems(bool onlyExtra) const {
    // With `onlyExtra` a derived list can add these to a set it has already, without a second
    // photo tile or palette.
    ItemList items = onlyExtra ? ItemList() : BaseCreateTextureItems();
    AddItemsWithTag(items, "Roof", {"Textures/roof"});
    AddItemsWithTag(items, "Plants", {"Textures/outdoor plants"});
    AddItemsWithTag(items, "Water", {"Textures/water"});
    AddItemsWithTag(items, "Ground", {"Textures/furniture/ground"});
    AddWoodTextures(items);
    return items;
}

ListCommand::ItemList MaterialList::CreateWallTextureItems(bool onlyExtra) const {
    ItemList items = onlyExtra ? ItemList() : BaseCreateTextureItems();
    // The photo wallpapers are in the base set.
    const auto views = items.size();
    AddItemsWithTag(items, "PhotoWallpaper", {"Textures/streetview"});
    // Starts at the count taken before the street views were added, so the photo tile, the palette
    // and the rest of the base set aren't touched. The flag is on the tile's own finish, so it
    // goes along when that is chosen.
    for (size_t i = views; i < items.size(); i++)  // as murals they cover the wall once, too
        items[i].As<MaterialListItem>()->GetMaterialData()->noTiling = true;
    AddItemsWithTag(items, "Fabric", {"Textures/furniture/fabric"});
    AddItemsWithTag(items, "Plants", {"Textures/outdoor plants"});
    AddItemsWithTag(items, "Water", {"Textures/water"});
    AddItemsWithTag(items, "Roof", {"Textures/roof"});
    AddWoodTextures(items);
    return items;
}

ListCommand::ItemList MaterialList::CreateCeilingTextureItems(bool onlyExtra) const {
    ItemList items = onlyExtra ? ItemList() : BaseCreateTextureItems();
    AddItemsWithTag(items, "Fabric", {"Textures/furniture/fabric"});
    AddItemsWithTag(items, "Roof", {"Textures/roof"});
    // A call of its own puts the skies behind all roofs, though the same chip shows both.
    AddItemsWithTag(items, "Roof", {"Textures/sky"});
    AddWoodTextures(items);
    return items;
}

}  // namespace app
