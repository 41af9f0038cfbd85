/*
 * Turns a category, or the tags of an item, into a page of the catalog. GetCategoryView looks at
 * the tags and the selection and picks a list of finishes, a set of tabs or a plain page; the tabs
 * are filled by CategoryPage too, which shows subcategories, finishes or items. GetViewPathByTags
 * puts such pages in a row from the root down to the item's category. HasPage tells beforehand
 * whether a category has anything to show, and shares FinishesOf with CategoryPage, so a finish
 * added there is known to both.
 */
#include "app/editor/catalog_ui/CatalogPages.h"

#include <algorithm>

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/CategoryFilters.h"
#include "app/editor/catalog_ui/CategoryList.h"
#include "app/editor/catalog_ui/ReplaceCurtains.h"
#include "app/editor/catalog_ui/ReplaceRegionMaterial.h"
#include "app/editor/catalog_ui/StyleLists.h"
#include "app/editor/finishes/SurfaceMaterialLists.h"
#include "app/editor/plan2d/AddLevel.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/retail/OpenProductPage.h"
#include "app/ui/widgets/ButtonWidget.h"
#include "app/ui/widgets/GalleryWidget.h"
#include "app/ui/widgets/RichTextWidget.h"
#include "app/ui/widgets/TabsWidget.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/ConfigStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Distance.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/retail/IkeaUtils.h"
#include "engine/canvas/TextMarkup.h"

namespace app {

namespace {

using TagList = CatalogPages::Tags;

bool Has(const TagList& tags, std::string_view tag) { return std::ranges::find(tags, tag) != tags.end(); }

// GetViewPathByTags makes such a category for the first page of a path.
bool IsRoot(const CategoryInfo& category) { return category.name.empty() && category.Tags().empty(); }

// The title goes before the name. The root has neither: it is called after the room in view, or
// "Add" when a whole level or nothing is in view.
Caption CaptionOf(const CategoryInfo& category) {
    if (!category.title.empty()) return Caption::Key(category.title);
    if (!IsRoot(category)) return Caption::Key(category.name);
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room && !room->IsLevel() ? Caption::Key(room->Info().translationKey) : "Add";
}

// ---- One category ----

Ref<View> ItemsPage(const Ref<CategoryInfo>& category) {
    Ref<AddOrReplaceFurnitureList> list;
    if (category->name == "Curtains") list = Make<ReplaceCurtains>();
    else list = Make<AddOrReplaceFurnitureList>(Make<SearchInfo>(*category), category->addCategoryFilters);
    // Has to be set before Shown: a search that finds its first categories while there is no
    // filter makes one of its own.
    if (!category->filterName.empty())
        list->filter = CategoryFilters::Create(ConfigStorage::GetFilterByName(category->filterName));
    // Loads right away instead of waiting for the page to appear. An AddOrReplaceFurnitureList
    // remembers that it has loaded, so being shown again doesn't repeat the search.
    if (category->addCategoryFilters) list->Shown();  // its strip comes with its first results
    return CatalogPages::GetListView(CaptionOf(*category), list, category);
}

// ---- Categories that stand for finishes ----

// What makes the category's list; nothing for a category of items.
std::function<Ref<ListCommand>()> FinishesOf(const std::string& name) {
    using Style = StyleChoice;
    // Answers a maker and not the list itself, so that HasPage can ask whether there is one
    // without building it.
    if (name == "Countertop") return [] { return Make<CountertopVariationList>(true); };
    if (name == "CabinetFront")
        return [] { return Make<ReplaceCabinetStyle>(Style{Style::BaseCabinets, false, Style::WallCabinets}); };
    if (name == "BaseCabinetFront") return [] { return Make<ReplaceCabinetStyle>(Style{Style::BaseCabinets, true}); };
    if (name == "WallCabinetFront") return [] { return Make<ReplaceCabinetStyle>(Style{Style::WallCabinets, true}); };
    if (name == "CabinetFrame")
        return [] { return Make<ModularFurnitureVariationList>(Style{Style::Frames, true}, false, true); };
    // Matches any name with "region" in it, in upper or lower case. The name is captured by value,
    // as the maker may outlive the argument.
    if (ContainsIgnoringCase(name, "region")) return [name] { return Make<ReplaceRegionMaterial>(name); };
    if (name != "Wallpapers") return nullptr;
    return [] {
        const auto list = Make<ReplaceWallMaterial>(true);
        list->ShowOnly(MaterialFilters::Wallpapers);
        return list;
    };
}

Ref<View> FinishesPage(const Caption& caption, const Ref<ListCommand>& list) {
    list->SetRowsPattern({{1}, {2}});
    list->SetCellMargin(10);
    return CatalogPages::GetListView(caption, list);
}

// A category without subcategories shows its finishes or its items. The root gets the gallery of
// categories in any case, even if it has none below it.
Ref<View> CategoryPage(const Ref<CategoryInfo>& category) {
    if (!IsRoot(*category) && FurnitureCategoriesStorage::GetSubcategories(*category).empty()) {
        const auto finishes = FinishesOf(category->name);
        return finishes ? FinishesPage(CaptionOf(*category), finishes()) : ItemsPage(category);
    }
    const auto page = Make<View>(CaptionOf(*category));
    page->widgets.push_back(
        Make<GalleryWidget>(Make<CategoryList>(category), GalleryWidget::Settings{.showBackground = false}));
    return page;
}

// ---- Tabs ----

// It stays empty when no category has such items.
Ref<View> Tab(const Caption& caption, const TagList& tags) {
    const auto tab = Make<View>(caption);
    const auto matched = FurnitureCategoriesStorage::GetCategoryByTags(tags);
    if (!matched) return tab;
    const auto category = FurnitureCategoriesStorage::GetCategory(matched->name);
    // ItemsPage makes its search from the category, so the category has to carry all the tags
    // asked for. With {"BaseCabinet", "Depth38"} the depth would otherwise be lost. For a single
    // tag it keeps its own.
    if (tags.size() > 1) category->SetTags(tags);
    tab->widgets.push_back(CategoryPage(category));
    return tab;
}

Ref<View> TabsPage(const Caption& caption, std::vector<Ref<View>> tabs, int selected,
                   bool isWindowsOrCurtains = false) {
    const auto page = Make<View>(caption);
    page->widgets.push_back(
        Make<TabsWidget>(Make<ViewSelectorCommand>(std::move(tabs), selected, isWindowsOrCurtains)));
    return page;
}

// `selected` is the place of the tab, 0 for windows and 1 for curtains, and the page's caption
// follows it.
Ref<View> WindowTabs(int selected) {
    return TabsPage(selected == 0 ? "Windows" : "Curtains", {Tab("Windows", {"Window"}), Tab("Curtains", {"Curtains"})},
                    selected, true);
}

// The places are 0 for doors, 1 for arches and 2 for curtains. GetCategoryView passes them as
// plain numbers, so a change in the order of the tabs has to be made there too.
Ref<View> DoorwayTabs(int selected) {
    return TabsPage("Doorways", {Tab("Doors", {"Door"}), Tab("Arches", {"Arch"}), Tab("Curtains", {"Curtains"})},
                    selected);
}

// Without tabs where there is only one depth. A corner cabinet is deeper, but belongs into a row of the standard ones.
Ref<View> CabinetTabs(const Ref<CategoryInfo>& category, const std::string& cabinetTag,
                      const Ref<DomainObject>& selected) {
    const auto shallow = Make<SearchInfo>();
    shallow->tags = {cabinetTag, "Depth38"};
    // One step of the search is enough to know whether there is any shallow cabinet.
    if (!FurnitureCatalog::SearchFurnitureVariations(shallow).Next()) return CategoryPage(category);
    // Takes a centimetre off the nominal depth before it is written: 24 inches are 60.96 cm and
    // become 59.96, 15 inches are 38.1 cm and become 37.1.
    const auto caption = [](const char* key, double inches) {
        const Distance depth = Distance::FromInches(inches) - Distance::FromCentimeters(1);
        return I18n::Concat({key, " ", depth.ToStringCentimeters(true)});
    };
    const auto cabinet = selected.As<Furniture>();
    const FurnitureInfo* item = cabinet ? CatalogItemOf(*cabinet) : nullptr;
    // The last argument is a condition used as a place: 1, the shallow tab, when the selected item
    // has that depth, and 0 otherwise, also when nothing is selected.
    return TabsPage(CaptionOf(*category),
                    {Tab(caption("#CabinetStandard", 24), {cabinetTag, "Depth61|Corner"}),
                     Tab(caption("#CabinetShallow", 15), {cabinetTag, "Depth38"})},
                    item && Has(item->Tags(), "Depth38"));
}

}  // namespace

Ref<View> CatalogPages::GetCategoryView(const Ref<CategoryInfo>& category, const std::optional<Tags>& furnitureTags) {
    // The tags of an item, when given, decide in place of the category's own. The tests below run
    // in order and the first match wins.
    const Tags& tags = furnitureTags ? *furnitureTags : category->Tags();
    const Ref<DomainObject> selected = EditorHelper::Selection() ? EditorHelper::Selection()->Get() : nullptr;
    if (Has(tags, "CeilingMolding")) return FinishesPage("Change Molding", Make<ReplaceCeilingMoldingMaterial>());
    if (Has(tags, "Plinth")) return FinishesPage("Change Plinth", Make<ReplacePlinthMaterial>());
    // Needs a selection. Without one a window category goes on to the later tests and, if none
    // fits, gets its plain page.
    if (Has(tags, "Window") && selected) return WindowTabs(0);
    // Curtains get tabs only when an opening is selected: beside doors and arches if it is one of
    // these, otherwise beside windows. With anything else in hand they get a plain page, unless a
    // later test matches.
    if (const auto opening = selected.As<Opening>(); opening && Has(tags, "Curtains")) {
        const FurnitureInfo* item = CatalogItemOf(*opening);
        return item && item->IsDoorOrArch() ? DoorwayTabs(2) : WindowTabs(1);
    }
    if (Has(tags, "Door")) return DoorwayTabs(0);
    if (Has(tags, "Arch")) return DoorwayTabs(1);
    for (const char* cabinet : {"BaseCabinet", "HighCabinet"})
        if (Has(tags, cabinet)) return CabinetTabs(category, cabinet, selected);
    return CategoryPage(category);
}

bool CatalogPages::HasPage(const CategoryInfo& category) {
    // These entries are settled by name, before their tags are looked at.
    if (category.name == "Recent") return true;
    if (category.name == "Add Level") return AddLevel::IsAllowed();
    if (category.name == "My Items" || category.name == "Add New Item") return AssetSettings::IsSupported();
    if (FinishesOf(category.name) || Has(category.Tags(), "Plinth") || Has(category.Tags(), "CeilingMolding"))
        return true;
    // A category with tags is judged by them alone. Only one without tags is judged by its
    // subcategories, and if it has none either, the answer is false.
    if (!category.Tags().empty()) return FurnitureCatalog::HasFurniture(category.Tags());
    return std::ranges::any_of(FurnitureCategoriesStorage::GetSubcategories(category),
                               [](const auto& each) { return HasPage(*each); });
}

CatalogPages::Path CatalogPages::GetViewPathByTags(const Tags& furnitureTags, bool fullMatch) {
    const auto paths = FurnitureCategoriesStorage::GetCategoryPathsByTags(furnitureTags, fullMatch, false);
    if (paths.empty()) return {};
    // The root comes first, then one page for each category on the first path found; other paths
    // are ignored. For a path of two categories that makes three pages. Only the last one gets the
    // item's tags, the ones above it go by their own.
    Path pages{GetCategoryView(Make<CategoryInfo>())};
    for (const auto& category : paths[0])
        pages.push_back(category == paths[0].back() ? GetCategoryView(category, furnitureTags)
                                                    : GetCategoryView(category));
    return pages;
}

Ref<View> CatalogPages::GetListView(const Caption& caption, const Ref<ListCommand>& list,
                                    const Ref<CategoryInfo>& category) {
    list->SetRowsPadding(16), list->SetStartPadding(6), list->SetEndPadding(16);
    const auto page = Make<View>(caption);
    page->widgets.push_back(Make<GalleryWidget>(list, GalleryWidget::Settings{.category = category}));
    return page;
}

Ref<View> CatalogPages::GetCabinetPartsView(const FurnitureVariationInfo& cabinet) {
    const auto page = Make<View>("INFO", false);
    // The text is read as markup. Names and captions therefore pass through Literal first, and the
    // size tags are put around them afterwards.
    const auto add = [&](const std::string& text, FontWeight weight) {
        page->widgets.push_back(Make<RichTextWidget>(text, weight, 14));
    };
    const BriefText brief = cabinet.GetBriefText(false);
    if (!brief.title.empty()) add("<size=24>" + Literal(ToUpper(brief.title)) + "</size>", FontWeight::Bold);
    if (const std::string caption = brief.GetCaption(true); !caption.empty())
        add(Literal(caption), FontWeight::Regular);
    // Asked once for the whole cabinet, so either all of its parts carry the label or none does.
    const bool isInStock = AppSettingsController::AppSettingsData().inStockLabel && cabinet.InStock();
    for (const auto& [part, count] : FurnitureFacts::GetCabinetParts(cabinet)) {
        const BriefText text = part->GetBriefText(false);
        // The count is written only from two upwards: three pieces give "3 x " before the name, a
        // single one gives just the name.
        add("\n<size=20>" + (count > 1 ? std::to_string(count) + " x " : "") + Literal(text.ToString(false)) +
                "</size>",
            FontWeight::Bold);
        std::vector lines{Literal(text.color), FurnitureDimensions::GetTextDimensionsFurniture(*part),
                          IkeaUtils::GetFormattedArticleNumber(*part)};
        if (isInStock) lines.push_back("<i>" + I18n::Translate("#InStock") + "</i>");
        // Empty entries go before the lines are joined, so a part without a colour or an article
        // number leaves no blank line.
        std::erase(lines, "");
        add(Join(lines, "\n"), FontWeight::Regular);
        // Parts for which no command is made get no button.
        if (const auto open = OpenProductPage::Create(part))
            page->widgets.push_back(Make<ButtonWidget>("#GoToStore", open, "", 38));
    }
    return page;
}

// ---- What is in a page ----

Ref<ViewSelectorCommand> CatalogPages::GetTabsFromView(const Ref<View>& view) {
    // Looks only at the view's own widgets, not inside them, and stops at the first strip of tabs.
    // The answer is null for a null view, for one without tabs, and for a strip run by another
    // kind of command.
    if (view)
        for (const auto& widget : view->widgets)
            if (const auto strip = widget.As<TabsWidget>()) return strip->TabsListCommand().As<ViewSelectorCommand>();
    return nullptr;
}

}  // namespace app
