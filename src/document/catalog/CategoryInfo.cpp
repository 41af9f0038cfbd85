/*
 * Reads a catalog category from its XML element, splits it into groups and works out its title and
 * pictures. Groups derives the groups at its first call and caches them: one for each choice among
 * the tags' alternatives and, where that gives at most one, more from the filter. SetTags discards
 * the cache, so later changes of the tags must go through it.
 */
#include "document/catalog/CategoryInfo.h"

#include <algorithm>
#include <array>
#include <set>

#include "document/catalog/AssetSettings.h"
#include "document/catalog/ConfigStorage.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/base/Files.h"
#include "engine/base/Lists.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

// The index of a name is cast to SortType, so the order must be that of the enum: "Caption" is 3.
constexpr std::array kSortNames = {"PriceLow", "PriceHigh", "Unsorted", "Caption", "InStock", "Date"};

std::vector<std::string> TrimmedParts(std::string_view text, std::string_view separator) {
    std::vector<std::string> parts;
    // Blank parts are dropped: " Sofa, ,Bed" gives "Sofa" and "Bed".
    for (const std::string& part : Split(text, separator))
        if (std::string trimmed = Trimmed(part); !trimmed.empty()) parts.push_back(std::move(trimmed));
    return parts;
}

}  // namespace

CategoryInfo::CategoryInfo(pugi::xml_node element) {
    const std::pair<const char*, std::string*> texts[] = {{"name", &name},
                                                          {"title", &title},
                                                          {"thumbnail", &thumbnail},
                                                          {"thumbnailGray", &thumbnailGray},
                                                          {"thumbnailPhoto", &thumbnailPhoto},
                                                          {"filter", &filterName}};
    for (const auto& [attribute, text] : texts) *text = element.attribute(attribute).value();
    const std::pair<const char*, bool*> flags[] = {
        {"hidden", &hidden}, {"new", &isNew}, {"beta", &beta}, {"addCategoryFilters", &addCategoryFilters}};
    // Just the exact "true" sets a flag; "True" or an absent attribute clears it.
    for (const auto& [attribute, flag] : flags)
        *flag = element.attribute(attribute).value() == std::string_view("true");

    tags_ = Split(element.attribute("tags").value(), ",", false);
    aliases = Split(element.attribute("aliases").value(), ",", false);
    positionIndex = ParseInt(element.attribute("positionIndex").value()).value_or(-1);
    if (const std::string_view order = element.attribute("sort").value(); !order.empty()) {
        const auto known = std::find(kSortNames.begin(), kSortNames.end(), order);
        if (known != kSortNames.end()) sort = SortType(known - kSortNames.begin());
        else Log::Error(Concat("The category ", name, " has an unknown order: ", order));
    }
    // Comes last because it overrides what the attributes set. The two alternatives make two
    // groups, which rules out filter groups; clearing the filter does the same in the other case.
    if (name == "My Items") {
        hidden = !AssetSettings::IsSupported();
        if (AssetSettings::SupportsBuiltinAssets()) tags_ = {"Debug|Published"};
        else filterName.clear();
    }
}

void CategoryInfo::SetTags(std::vector<std::string> tags) {
    // References that Groups returned earlier are invalid once the groups are reset.
    tags_ = std::move(tags);
    groups_.reset();
}

const std::vector<Ref<CategoryInfo>>& CategoryInfo::Groups() {
    if (!groups_) {
        // Must exist before AddGroups, which appends to it.
        groups_.emplace();
        AddGroups(0, {});
        const auto excludes = [&](const char* part) { return Contains(filterName, part); };
        if (groups_->size() <= 1 && !filterName.empty() && !excludes("Color") && !excludes("XXSizes") &&
            !excludes("Width") && !excludes("Depth"))
            AddFilterGroups();
    }
    return *groups_;
}

// Chooses one alternative at each place and recurses to the next: {"A|B", "C|D"} gives A,C then
// A,D then B,C then B,D. No tags give one group with the category's name; a tag of nothing but
// blank alternatives gives none.
void CategoryInfo::AddGroups(size_t place, const std::vector<std::string>& chosen) {
    if (place < tags_.size()) {
        for (const std::string& alternative : TrimmedParts(tags_[place], "|")) {
            std::vector<std::string> more = chosen;
            AddOnce(more, alternative);
            AddGroups(place + 1, more);
        }
        return;
    }
    const auto group = Make<CategoryInfo>(chosen.empty() ? name : Join(chosen, ","));
    // Set even if the category has no title, since the joined tags in the group's name would be
    // shown otherwise.
    group->title = title.empty() ? name : title;
    group->thumbnail = thumbnail;
    group->thumbnailGray = thumbnailGray;
    group->thumbnailPhoto = thumbnailPhoto;
    group->tags_ = chosen;
    groups_->push_back(group);
}

void CategoryInfo::AddFilterGroups() {
    const auto filter = ConfigStorage::GetFilterByName(filterName);
    const bool hasCaptions = filter.attribute("showCaption").value() == std::string_view("True");
    for (const auto item : filter.children("Item")) {
        const std::vector<std::string> own = TrimmedParts(item.attribute("tags").value(), ",");
        const auto group = Make<CategoryInfo>(Join(own, ","));
        // The category's tags stay unsplit here and shared ones are kept once: {"Sofa"} with
        // "Red,Sofa" gives {"Sofa", "Red"}.
        group->tags_ = tags_;
        for (const std::string& tag : own) AddOnce(group->tags_, tag);
        const std::string caption = item.attribute("caption").value();
        // The first tag stands in for a missing caption, and own.empty() keeps own[0] from being
        // read in an empty list. Without captions GetTranslatedTitle falls back on the joined
        // tags.
        if (hasCaptions) group->title = I18n::Translate(!caption.empty() || own.empty() ? caption : own[0]);
        group->thumbnail = item.attribute("thumbnail").value();
        const std::string color = item.attribute("thumbnailColor").value();
        group->thumbnailPhoto = color.empty() ? group->thumbnail : color;
        groups_->push_back(group);
    }
}

std::string CategoryInfo::GetTranslatedTitle() const { return I18n::Translate(title.empty() ? name : title); }

std::string CategoryInfo::GetThumbnailFullPath() const {
    // A photo that isn't there gives way to the icon. Without an icon its path is returned
    // unchecked, and with neither name the result is empty.
    const std::string folder = "Gui/Icons2/FurnitureCatalog/Categories/";
    // A category whose items aren't in this package has no photo, but still its icon.
    if (!thumbnailPhoto.empty() && AppSettingsController::AppSettingsData().furnitureCatalogPhotoIcons &&
        (thumbnail.empty() || Resources::Has(folder + thumbnailPhoto)))
        return folder + thumbnailPhoto;
    return thumbnail.empty() ? "" : folder + thumbnail;
}

std::string CategoryInfo::GetThumbnailAssetPath() const {
    // "Categories/a.png" becomes "Categories/a"; an empty path stays empty.
    return Path(GetThumbnailFullPath()).replace_extension().string();
}

}  // namespace document
