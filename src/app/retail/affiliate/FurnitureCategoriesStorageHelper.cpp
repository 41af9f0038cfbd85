/*
 * Turns a JSON category tree and a plain-text taxonomy into the categories that a shop's view
 * browses and searches. The constructor does the parsing: it keeps the taxonomy as trimmed lines,
 * builds the tree recursively, then puts shared children in place of the "Include" entries met on
 * the way. Searches and taxonomy listings only scan the kept lines and make new categories from
 * them. For a search, SearchCategory must run before CreateProductList, because the text passes
 * between them through a member.
 */
#include "app/retail/affiliate/FurnitureCategoriesStorageHelper.h"

#include <algorithm>

#include "app/retail/affiliate/HouzzFurnitureList.h"
#include "app/server/api/Json.h"
#include "document/core/ErrorHelper.h"
#include "document/retail/ShopJson.h"
#include "engine/resources/Resources.h"

namespace app {

using namespace shop_json;

namespace {

using Categories = std::vector<Ref<CategoryInfo>>;

// The position in kNames is cast to SortType, so both must keep the same order: "Caption" is at 3
// and becomes SortType(3). A missing or unknown name sorts by PriceLow.
SortType SortOf(const std::string& name) {
    constexpr std::string_view kNames[] = {"PriceLow", "PriceHigh", "Unsorted", "Caption", "InStock", "Date"};
    const auto found = std::ranges::find(kNames, name);
    return found == std::end(kNames) ? SortType::PriceLow : SortType(found - std::begin(kNames));
}

Ref<CategoryInfo> ReadCategory(const Json& json, Categories& includes) {
    const auto category = Make<CategoryInfo>(Text(json, "Name"), Text(json, "Request"));
    category->title = Text(json, "Title");
    category->thumbnail = Text(json, "Thumbnail");
    category->thumbnailGray = Text(json, "ThumbnailGray");
    category->thumbnailPhoto = Text(json, "ThumbnailPhoto");
    category->filterName = Text(json, "FilterName");
    category->aliases = Texts(json, "Aliases");
    category->sort = SortOf(Text(json, "Sort"));
    category->recommended = Flag(json, "Recommended");
    category->hidden = Flag(json, "Hidden");
    category->positionIndex = JsonInt(json, "PositionIndex", -1);
    // Only collected here, since the category it names may not have been read yet. The caller sets
    // its parent after this returns. Without a request it stays in the tree as a childless
    // category.
    if (category->name == "Include") {
        if (!category->request.empty()) includes.push_back(category);
        return category;
    }
    for (const Json& child : List(json, "Subcategories")) {
        category->subcategories.push_back(ReadCategory(child, includes));
        category->subcategories.back()->parent = category;
    }
    return category;
}

// Goes down one level for each name: "A/B" finds A below the given category, then B below A. The
// first of equal names wins, and one missing step gives null.
Ref<CategoryInfo> LookupCategory(Ref<CategoryInfo> category, const std::string& path) {
    for (const std::string& name : Split(path, "/", false)) {
        const auto child =
            std::ranges::find(category->subcategories, name, [](const auto& each) { return each->name; });
        if (child == category->subcategories.end()) return nullptr;
        category = Ref(*child);
    }
    return category;
}

}  // namespace

Ref<FurnitureCategoriesStorageHelper> FurnitureCategoriesStorageHelper::Instance() {
    static const auto* shop = new Ref(Make<FurnitureCategoriesStorageHelper>(
        Resources::Read("Houzz/houzz-catalog").value_or(""), Resources::Read("Houzz/taxonomy.houzz.txt").value_or("")));
    return *shop;
}

FurnitureCategoriesStorageHelper::FurnitureCategoriesStorageHelper(std::string_view tree, std::string_view taxonomy) {
    for (const std::string& line : Split(Replaced(taxonomy, "\r", "\n"), "\n", false))
        taxonomy_.push_back(Trimmed(line));
    Categories includes;
    root_ = ReadCategory(ParseJson(tree), includes);
    for (const auto& include : includes) {
        // A root that is itself an include has no list to be replaced in.
        if (!include->parent) continue;
        const auto source = LookupCategory(root_, include->request);
        // A copy, because the sibling list changes next. An unknown source, or the include's own
        // parent, gives no children, so the include just vanishes.
        const Categories children = source && source != include->parent.Lock() ? source->subcategories : Categories();
        Categories& siblings = include->parent->subcategories;
        // erase returns the place after the removed entry, so the children land where it stood: X,
        // Include, Y with children a, b becomes X, a, b, Y.
        siblings.insert(siblings.erase(std::ranges::find(siblings, include)), children.begin(), children.end());
    }
}

Ref<CategoryInfo> FurnitureCategoriesStorageHelper::SearchCategory(const std::string& text) {
    lastSearchRequest_ = text;
    const auto words = Split(Replaced(Trimmed(text), "\t", " "), " ", false);
    const auto found = std::ranges::find_if(taxonomy_, [&](const std::string& line) {
        return std::ranges::all_of(words, [&](const std::string& word) { return ContainsIgnoringCase(line, word); });
    });
    // Without words, all_of holds for the first line, so an empty search has to be turned away
    // here.
    return words.empty() || found == taxonomy_.end() ? nullptr : Make<CategoryInfo>("", *found);
}

Categories FurnitureCategoriesStorageHelper::GetTaxonomyCategories(const CategoryInfo& category) {
    if (category.request.empty())
        return ErrorHelper::LogError("Category " + category.name + " has empty request"), Categories();
    Categories below;
    for (const std::string& line : taxonomy_) {
        if (line == category.request || !ContainsIgnoringCase(line, category.request)) continue;
        // The name is what follows the last '>': "Home & Garden > Decor > Rugs" gives "Rugs".
        // Without a '>', npos + 1 wraps to 0 and the whole line is the name.
        below.push_back(Make<CategoryInfo>(Trimmed(line.substr(line.rfind('>') + 1)), line));
        below.back()->parent = const_cast<CategoryInfo*>(&category);
    }
    return below;
}

Ref<ListCommand> FurnitureCategoriesStorageHelper::CreateProductList(const Ref<CategoryInfo>& category, bool isSearch) {
    return Make<HouzzFurnitureList>(category, isSearch ? lastSearchRequest_ : "");
}

}  // namespace app
