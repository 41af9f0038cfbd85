/*
 * Turns one XML element into the strip of filters above a list. Create has CreateFilter make an
 * item of each "Item" child: a text tab, or a chip with a colour or an icon. Numbers parses the
 * colours, sizes, column count and row pattern alike, and answers an empty list for what it can't
 * use. Its callers then fall back to a default, so a bad value costs one setting and not the
 * strip.
 */
#include "app/editor/catalog_ui/CategoryFilters.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/gallery/TileParts.h"
#include "app/ui/toolbars/TabItem.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

namespace {

// A round swatch of a colour, or an icon; a ring around it while it is chosen.
class FilterChip final : public GalleryItem {
public:
    std::optional<Color> swatch;
    std::string icon;
    std::optional<Color> activeTint, passiveTint;
    Vec2 size{40};

    std::string ItemTemplateName() const override { return "Galleries/catalog-filter-item"; }
    Vec2 Size() const override { return size; }
    void SetSize(Vec2 value) override { size = value; }
    void SetSelected(bool selected) override { GalleryItem::SetSelected(selected), Show(); }
    void Load(Rectangle* itemTemplate) override { GalleryItem::Load(itemTemplate), Show(); }

private:
    // Runs on loading and at each change of selection. A chip that is chosen before it has a
    // template stops here, and Load shows its ring later.
    void Show() const {
        if (!ItemTemplate()) return;
        const SceneObject& cell = ItemTemplate()->Owner();
        ShowText(cell, "Text", caption.Text());
        ShowPart(cell, "outline", IsSelected());
        if (swatch) cell.Find("Swatch")->Get<Image>()->SetColor(*swatch);
        GuiUtils::SetIcon(*cell.Find("Icon")->Get<Image>(), icon, IsSelected() ? activeTint : passiveTint);
    }
};

// Whole numbers between commas: as many as wanted, or any number but none. Empty when the text isn't that.
std::vector<int> Numbers(std::string_view text, size_t wanted) {
    std::vector<int> numbers;
    bool isRead = true;
    for (const std::string& part : Split(text, ",")) {
        const auto number = ParseInt(Trimmed(part));
        // One part that is no number from 0 to 1000 spoils the whole text: "28,x" gives an empty
        // list, not 28. The 0 stored in its place is never handed out.
        isRead &= number && *number >= 0 && *number <= 1000;
        numbers.push_back(number.value_or(0));
    }
    if (isRead && (wanted == 0 || numbers.size() == wanted)) return numbers;
    // With two numbers wanted, "28" alone is logged here. A missing attribute reads as empty text,
    // which gives the same empty result without a log entry.
    if (!text.empty()) ErrorHelper::LogError("A filter of the catalog has an unreadable value: " + std::string(text));
    return {};
}

std::optional<Color> GetColorByString(std::string_view text) {
    const auto parts = Numbers(text, 3);
    if (parts.empty()) return {};
    // Numbers lets values up to 1000 through, so each part is capped: "300,0,0" becomes 255, 0, 0.
    return Color::Bytes(std::min(parts[0], 255), std::min(parts[1], 255), std::min(parts[2], 255));
}

std::vector<std::vector<int>> RowsPattern(std::string_view text) {
    std::vector<std::vector<int>> rows;
    for (const std::string& row : Split(text, ";", false)) rows.push_back(Numbers(row, 0));
    // "1,2;3" becomes {{1,2},{3}}. One unreadable row discards the whole pattern, not just itself.
    if (rows.empty() || std::ranges::any_of(rows, &std::vector<int>::empty)) return {{1}};
    return rows;
}

Ref<GalleryItem> CreateFilter(pugi::xml_node definition, pugi::xml_node item) {
    // Only the exact text "True" counts; "true", "1" or no attribute mean off.
    const auto isOn = [&](const char* name) { return definition.attribute(name).value() == std::string_view("True"); };
    std::vector<std::string> tags;
    for (const std::string& tag : Split(item.attribute("tags").value(), ","))
        if (!IsBlank(tag)) tags.push_back(Trimmed(tag));
    std::string caption = item.attribute("caption").value();
    if (caption.empty() && !tags.empty()) caption = tags[0];
    if (!isOn("showCaption")) caption.clear();

    if (isOn("showTabs")) {
        const auto tab = Make<TabItem>(Join(tags, ","), Caption::Key(caption));
        tab->tags = tags;
        return tab;
    }
    const auto chip = Make<FilterChip>();
    chip->swatch = GetColorByString(item.attribute("thumbnailColor").value());
    if (chip->swatch) {
        // A colour keeps its first tag alone, so "White,Cream" leaves "White", in the id too. The
        // minimum keeps an item without tags from gaining an empty one.
        tags.resize(std::min<size_t>(tags.size(), 1));
    } else {
        chip->icon = item.attribute("thumbnail").value();
        chip->caption = Caption::Key(caption);
        chip->activeTint = GetColorByString(definition.attribute("thumbnailActiveColor").value());
        chip->passiveTint = GetColorByString(definition.attribute("thumbnailPassiveColor").value());
    }
    chip->id = Join(tags, ",");
    chip->tags = tags;
    return chip;
}

}  // namespace

Ref<ListCommand> CategoryFilters::Create(pugi::xml_node definition) {
    if (!definition) return nullptr;
    ListCommand::ItemList filters;
    for (const auto item : definition.children("Item")) filters.push_back(CreateFilter(definition, item));
    // A gallery takes its tiles' proportions from any one of them.
    if (const auto size = Numbers(definition.attribute("thumbnailSize").value(), 2); !size.empty())
        for (const auto& filter : filters) filter->SetSize(Vec2(size[0], size[1]));

    // Read before the filters are moved into the strip. It is null for tabs; as showTabs holds for
    // the whole element, the first filter tells the kind of them all.
    const auto first = filters.empty() ? nullptr : filters[0].As<FilterChip>();
    const auto strip = Make<Tags>(first && first->swatch);  // a colour that nothing has isn't offered
    const auto columns = Numbers(definition.attribute("fitColumns").value(), 1);
    strip->SetFitColumns(columns.empty() ? 0 : float(columns[0]));
    strip->SetRowsPattern(RowsPattern(definition.attribute("rowPattern").value()));
    // Swatches get no caption in CreateFilter, so they take the lower height, as do icons without
    // showCaption.
    if (first && strip->RowsPattern().size() == 1) strip->preferredGalleryHeight = first->caption.IsEmpty() ? 44 : 66;
    strip->SetItems(std::move(filters));
    return strip;
}

}  // namespace app
