/*
 * Turns a shop's JSON record of a product into an object and back, and reads a caption and
 * measurements out of its free texts. FromJson copies the known fields into a record of fixed
 * types, which is kept as text, and fills the members from the same source. Deserialize finds the
 * JSON in a document's XML and hands it to FromJson; SerializeInner writes what ToJson gives.
 * GetDimensions may fill in a missing size from the name, and ToJson then saves it.
 */
#include "document/retail/HouzzFurniture.h"

#include <algorithm>
#include <span>

#include "document/core/ErrorHelper.h"
#include "document/core/XmlWriter.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopJson.h"
#include "engine/base/Regex.h"

namespace document {

using namespace shop_json;

namespace {

using OrderedJson = nlohmann::ordered_json;

// Reading accepts an attribute of this name as well as an element; writing makes the element.
constexpr char kElement[] = "HouzzFurniture";

// Says how Typed reads a field and what it puts for a value of the wrong type: null for Text and
// Texts, 0 for Number, and the last word of its line for Condition and Stock.
enum class Kind { Text, Texts, Flag, Number, Count, Condition, Stock };
struct Field {
    // Not explicit, so that the tables can list a plain text field by its name alone.
    constexpr Field(const char* name, Kind kind = Kind::Text) : name(name), kind(kind) {}
    const char* name;
    Kind kind;
};

// clang-format off
constexpr Field kFields[] = {
    {"AdditionalImageUrls", Kind::Texts}, {"Adult", Kind::Flag}, "AgeGroup", "Asin", {"Bullets", Kind::Texts},
    "CampaignId", "CampaignName", "CatalogId", "CatalogItemId", "Category", {"Colors", Kind::Texts},
    {"Condition", Kind::Condition}, "Currency", "CurrentPrice", "Description", "EstimatedShipDate", "ExpirationDate",
    "LaunchDate", "Gender", "Gtin", "GtinType", "Mpn", "Id", "ImageUrl", "ImageUrl1", {"IsParent", Kind::Flag},
    {"Labels", Kind::Texts}, "Manufacturer", "Material", "Pattern", "MobileUrl", {"MultiPack", Kind::Texts}, "Name",
    "OriginalFormatCategory", "OriginalFormatCategoryId", {"OriginalPrice", Kind::Number}, "ParentName", "ParentSku",
    "ProductBid", "ShippingHeight", "ShippingLabel", "ShippingLength", "ShippingLengthUnit", "ShippingWeight",
    "ShippingWeightUnit", "ShippingWidth", {"ShippingRate", Kind::Number}, "Size", "SizeUnit",
    {"StockAvailability", Kind::Stock}, "Uri", "Url", "Weight", "WeightUnit"};
constexpr Field kAdditionalFields[] = {
    "id", "quantity", {"leadTime", Kind::Count}, {"leadTimeMax", Kind::Count}, "leadTimeString",
    {"isFreeShipping", Kind::Flag}, "shippingCharge", {"averageRateDisplay", Kind::Number},
    {"displayReviewCount", Kind::Count}, {"largeImages", Kind::Texts}};
// clang-format on

OrderedJson Typed(const nlohmann::json& record, const Field& field) {
    const auto& value = Member(record, field.name);
    switch (field.kind) {
        case Kind::Text: return value.is_string() ? OrderedJson(Text(record, field.name)) : OrderedJson();
        case Kind::Texts: return value.is_array() ? OrderedJson(Texts(record, field.name)) : OrderedJson();
        case Kind::Flag: return Flag(record, field.name);
        case Kind::Number: return value.is_number() ? value.get<double>() : 0.0;
        case Kind::Count: return Count(record, field.name);
        // Both the word and its number are understood; the record that is kept has the word.
        case Kind::Condition: return value == "Used" || value == 1 ? "Used" : "New";
        case Kind::Stock: return value == "InStock" || value == 1 ? "InStock" : "OutOfStock";
    }
    return {};
}

// The result has its fields in the order of the table, and whatever the table doesn't name is left
// out.
OrderedJson Typed(const nlohmann::json& record, std::span<const Field> fields) {
    OrderedJson typed;
    for (const Field& field : fields) typed[field.name] = Typed(record, field);
    return typed;
}

// On one line, with everything beyond ASCII escaped. Bytes that aren't valid UTF-8 are replaced,
// where dump would otherwise throw.
std::string Written(const OrderedJson& json) { return json.dump(-1, ' ', true, OrderedJson::error_handler_t::replace); }

// So many values with an "x" between them.
std::string SizePattern(size_t values) {
    return Join(std::vector<std::string>(values, IkeaUtils::SizeReTextToken), R"(\s*[Xx×]\s*)");
}

std::string WithoutSizes(const std::string& name) {
    // Each value may be empty, so without a digit ", XL" would lose its "X".
    static const auto *three = new Regex(R"(,\s*(?=[0-9.]))" + SizePattern(3)),
                      *two = new Regex(R"(,\s*(?=[0-9.]))" + SizePattern(2));
    // Three values go first. The pattern for two would take "30x40" out of ", 30x40x2" and leave
    // "x2" behind.
    return two->Replace(three->Replace(IkeaUtils::ForSizePatterns(name), ""), "");
}

std::string WithoutCommas(const std::string& text) {
    const size_t first = text.find_first_not_of(", ");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(", ") + 1 - first);
}

// Where the words for its make begin: "3-Panel Canvas".
size_t FindMake(const std::string& title) {
    // The order counts, as the first pattern that is found anywhere decides. The second one takes
    // a single character before the hyphen, so in "Multi-Panel" it would begin at the "i".
    static const auto* makes =
        new std::vector{Regex("multi-panel", Regex::IgnoreCase), Regex(".?-panel", Regex::IgnoreCase), Regex("Canvas"),
                        Regex("Framed Print")};
    for (const Regex& make : *makes)
        if (const auto match = make.Find(title)) return match->position;
    return std::string::npos;
}

}  // namespace

// ---- The record ----

std::optional<HouzzFurniture> HouzzFurniture::FromJson(const nlohmann::json& record) {
    // The one field that a record can't do without.
    if (Text(record, "Id").empty()) return {};
    const auto& more = Member(record, "Additional");
    OrderedJson typed = Typed(record, kFields);
    typed["Additional"] = Typed(more, kAdditionalFields);

    HouzzFurniture product;
    product.record_ = Written(typed);
    product.id = Text(record, "Id");
    product.name = Text(record, "Name");
    product.description = Text(record, "Description");
    product.category = Text(record, "Category");
    product.colors = Texts(record, "Colors");
    product.currency = Text(record, "Currency");
    product.currentPrice = Text(record, "CurrentPrice");
    product.url = Text(record, "Url");
    product.imageUrl = OnlyWeb(Text(record, "ImageUrl"));
    product.size = Text(record, "Size");
    // Taken from the typed record, so that 1 counts like "InStock".
    product.isInStock = typed["StockAvailability"] == "InStock";
    product.additional = {Text(more, "id"),
                          Text(more, "leadTimeString"),
                          Flag(more, "isFreeShipping"),
                          Number(more, "averageRateDisplay"),
                          Count(more, "displayReviewCount"),
                          OnlyWeb(Texts(more, "largeImages"))};
    return product;
}

std::string HouzzFurniture::ToJson() const {
    OrderedJson record = record_.empty() ? OrderedJson::object() : OrderedJson::parse(record_);
    // Of the members only the size is written over the record; a change to another one isn't
    // saved. An empty size leaves the record's own in place.
    if (!size.empty()) record["Size"] = size;
    return Written(record);
}

std::optional<HouzzFurniture> HouzzFurniture::Deserialize(pugi::xml_node node) {
    const std::string_view text = node.child(kElement) ? node.child_value(kElement) : node.attribute(kElement).value();
    if (text.empty()) return {};
    // Without exceptions: a text that is no JSON gives a discarded value.
    auto product = FromJson(nlohmann::json::parse(text, nullptr, false));
    if (!product) ErrorHelper::LogError("A stored product record can't be read");
    return product;
}

void HouzzFurniture::SerializeInner(XmlWriter& writer) const {
    writer.Begin(kElement);
    writer.Text(ToJson());
    writer.End();
}

// ---- What it says ----

std::string HouzzFurniture::AdditionalInfo::leadTimeStringShort() const {
    size_t at = leadTimeString.find(" in ");
    if (at == std::string::npos) at = leadTimeString.find(" within ");
    // "Ready to ship in 3 days" becomes "Ship in 3 days". The place found is that of the blank
    // before "in", so none has to be added.
    const bool canShorten = at != std::string::npos && leadTimeString.starts_with("Ready to ship");
    return canShorten ? "Ship" + leadTimeString.substr(at) : leadTimeString;
}

HouzzFurniture::Caption HouzzFurniture::GetCaption() const {
    // A comma inside the closing quote is moved behind it, which keeps it out of the title:
    // "Sunset," becomes "Sunset" and a comma.
    const std::string text = WithoutSizes(Replaced(name, ",\"", "\","));
    std::string title = text;
    std::vector<std::string> parts;
    // Without quotes both places are npos, and with a single one they are equal, so this needs
    // two.
    if (const size_t first = text.find('"'), last = text.rfind('"'); first < last) {
        title = text.substr(first + 1, last - first - 1);
        parts = {WithoutCommas(text.substr(0, first)), WithoutCommas(text.substr(last + 1))};
        std::erase(parts, "");
    } else if (const auto pieces = Split(text, ",", false); Contains(text, ",") && !pieces.empty()) {
        // Only the first comma divides: "Sunset, Red, Large" has the title "Sunset" and the one
        // part "Red, Large".
        title = Trimmed(pieces.front());
        parts = {Trimmed(Join({pieces.begin() + 1, pieces.end()}, ","))};
    }
    if (const size_t make = FindMake(title); make != std::string::npos) {
        parts.insert(parts.begin(), title.substr(make));
        // Drops the make and the character before it: of "Sunset 3-Panel Canvas", 7 characters
        // precede the make and 6 stay. Counting characters, not bytes, avoids cutting one in half,
        // and the 0 is for a title that begins with its make.
        title = Characters(title, 0, std::max(0, CharacterCount(title.substr(0, make)) - 1));
    }
    if (parts.empty() && Contains(category, "Artwork")) parts = {"Picture"};
    return {title, Join(parts, ", ")};
}

Vec3 HouzzFurniture::GetDimensions(float defaultThickness, bool allowRecursion) {
    const Vec3 told = IkeaUtils::ParseDimensions(size, defaultThickness, true, false);
    // All zeros mean that the size told nothing. Only then, and only if the caller allows it, is
    // the name searched.
    if (told != Vec3(0) || !allowRecursion) return told;
    // Each value may be empty, so without a digit the "x" of any word would be a size.
    static const auto* pattern = new Regex(R"((?=[0-9]))" + SizePattern(2));
    const std::string text = IkeaUtils::ForSizePatterns(name);
    const auto inName = pattern->Find(text);
    if (!inName) return told;
    // Kept in the object, so the next call finds it at once.
    size = inName->Text();
    return IkeaUtils::ParseDimensions(size, defaultThickness, false, false);
}

}  // namespace document
