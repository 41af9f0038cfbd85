/*
 * Reads a product page of the retailer's web store into an article record. Read has
 * HtmlParseHelper make XML of the page, refuses lists of results and pages without a price, and
 * fills the record from the visible markup by XPath. Then it goes through the JSON that some
 * blocks carry for the page's scripts, whose values replace the earlier ones where they aren't
 * empty. TryParseProductUrl and Is404Page work on the address and the raw text alone.
 */
#include "app/retail/ikea/IkeaProductPage.h"

#include <map>

#include "app/retail/ikea/HtmlParseHelper.h"
#include "app/server/api/Json.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/retail/CultureFacts.h"
#include "document/retail/CurrencyController.h"
#include "document/retail/IkeaNames.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopAddresses.h"
#include "document/retail/ShopJson.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"

namespace app {

using namespace shop_json;

namespace {

// Of several queries the first that finds a node counts.
using Queries = std::initializer_list<const char*>;

const Queries kProductType = {
    "//h1/span[@id='type' and @class='productType']",
    "//div[@class='range-revamp-header-section__description']",
    "//h1[@class='product-pip__product-heading no-margin']//span[@class='normal-font range__text-rtl']",
    "//*[@class='product-pip__product-heading-container']/h1/span[@class='normal-font']",
    "//*[@id='ctl00_ContentPlaceHolder1_pnlCatalogProductBox']/h1/span",
    "//span[@class='itemFacts']",
    "//h1[@class='product-title']/span"};
// The order decides which price counts on a page with several of these marks. Some queries end in
// an attribute or a text node and not an element, which GetInnerText tells apart.
const Queries kPrice = {"//*[@data-test-pip-price]",
                        "//span[@class='range-revamp-price__integer']",
                        "//span[@class='product-pip__price__value']",
                        "//*[@itemprop='price']/@content",
                        "//*[@id='price1']/text()",
                        "//*[@itemprop='price']",
                        "//meta[@name='price']/@content",
                        "//p[@class='price cf']/span[@class='fl']/text()",
                        "//div[@class='price']/span[@class='new']/text()",
                        "//span[@data-price]/@data-price",
                        "//div[@class='price iselp']/span[@class='new']/text()"};
const Queries kFeatures = {"//*[@id='custBenefit']", "//*[@id='salesArg']", "//*[@class='pie-description key-feature']",
                           "//*[@class='product-pip__benefit-summary']"};

// A line for each paragraph, without links.
void AppendText(pugi::xml_node node, std::string& text) {
    // Goes through the tree in document order. Breaks and paragraphs begin a line and a div ends
    // one, while line breaks of the source are only spaces: "<div>Width<br/>40</div>" gives
    // "Width", a new line and "40".
    const std::string_view name = node.name();
    if (name == "a") return;
    if (name == "br" || name == "p") text += '\n';
    text += Replaced(Replaced(node.value(), "\n", " "), "\u00A0", " ");
    for (const pugi::xml_node child : node.children()) AppendText(child, text);
    if (name == "div") text += '\n';
}

// Empty only if no query finds a node. A node that is found but has no text gives an empty string
// and ends the search, so later queries aren't tried.
std::optional<std::string> GetInnerText(const pugi::xml_document& page, Queries queries) {
    for (const char* query : queries) {
        const pugi::xpath_node found = page.select_node(query);
        if (!found) continue;
        if (found.attribute()) return found.attribute().value();
        if (found.node().type() != pugi::node_element) return found.node().value();
        std::string text;
        AppendText(found.node(), text);
        return Trimmed(Replaced(Replaced(text, "  ", " "), "\n ", "\n"));
    }
    return {};
}

void RemoveLinks(pugi::xml_document& page) {
    // Only the outermost links are selected. Removing a link destroys what is inside it, and a
    // nested link in the list would then be a dangling node.
    for (const pugi::xpath_node& link : page.select_nodes("//a[not(ancestor::a)]"))
        link.parent().remove_child(link.node());
}

// The JSON that the block of that class brings for the page's scripts.
Json DataOf(const pugi::xml_document& page, const std::string& blockClass) {
    // Compares the whole class attribute, so a block with several classes needs them all, in the
    // page's order.
    const std::string query = "//div[@class='" + blockClass + "']/@data-initial-props";
    return ParseJson(page.select_node(query.c_str()).attribute().value());
}

// Keeps what an earlier source gave if this one has nothing.
void Take(std::string& member, const std::string& value) {
    if (!value.empty()) member = value;
}

// Takes the number out of the words or signs around it, then tries the store's number format and
// after it the American one. Gives 0, and logs it, if neither fits.
float ReadPrice(const std::string& priceText, const IkeaStore& store) {
    // Matches only if the text has a single run of digits, commas and points: "$129.99" gives
    // "129.99". Otherwise the whole text is used.
    static const auto* amongWords = new Regex(R"(^[^0-9,\.]*+([0-9,\.]++)[^0-9,\.]*+$)");
    const auto number = amongWords->Find(priceText);
    std::string text = number ? number->Group(1) : priceText;
    // Cuts separators off both ends, so that "49,-", which the pattern reduces to "49,", becomes
    // "49".
    text.erase(text.find_last_not_of(", .") + 1).erase(0, text.find_first_not_of(", ."));
    if (store.countryCode == "de") text = Replaced(text, ".", ",");
    // Needed where spaces group the digits: "1 299 ₽" has two runs, so the pattern doesn't match
    // and the currency sign is still there.
    if (store.countryCode == "ru") text = Replaced(text, " ₽", "");
    if (store.countryCode == "se") text = Replaced(text, ":-", "");
    for (const std::string& culture : {store.Locale(), std::string("en-US")})
        if (const auto price = CultureFacts::ParseNumber(culture, text)) return *price;
    ErrorHelper::LogError("Unable to parse price: " + Characters(priceText, 0, 100) + "\n\nReason: it is no number");
    return 0;
}

void ReadInformation(const Json& data, bool isWallFurniture, IkeaVariation& article) {
    Take(article.designer,
         Text(Member(Member(data, "productDetailsProps"), "productDescriptionProps"), "designerName"));
    std::map<std::string, float> centimetres;
    for (const Json& entry : List(Member(data, "dimensionProps"), "dimensions")) {
        const std::string name = Text(entry, "name"), measure = Text(entry, "measure");
        article.dimensions += name + ": " + measure + "\n";
        if (const auto value = ParseFloat(Replaced(measure, "cm", "")); value && Contains(measure, "cm"))
            centimetres[name] = *value;
    }
    // Counted first, because the lookups in the next line add each missing name to the map with
    // the value 0.
    const size_t count = centimetres.size();
    article.dimensionsNumeric = {centimetres["Width"], centimetres["Height"], centimetres["Depth"]};
    // The only measure has another name than these three, such as a diameter, so the size is
    // worked out from the text.
    if (article.dimensionsNumeric == Vec3(0) && count == 1)
        article.dimensionsNumeric = IkeaUtils::ParseDimensions(article.dimensions, 0, isWallFurniture, false);
}

// A description like "Armchair, beige" gives the name and the colour. With more or fewer parts
// than two, the colour isn't taken from it.
void ReadPricePackage(const Json& data, IkeaVariation& article) {
    Take(article.collection, ToCamelCase(Text(data, "productName")));
    const auto parts = Split(Text(data, "productDescription"), ",");
    if (!parts.empty()) Take(article.name, UpperFirst(Trimmed(parts[0])));
    if (parts.size() == 2) article.color = IkeaNames::GetVariationColorName(Trimmed(parts[1]));
    // Only the whole part of the price is read, so commas and points in it can only group digits:
    // "1,299" is 1299. It replaces the price from the markup, cents included.
    const std::string whole = JsonText(Member(Member(Member(data, "price"), "mainPriceProps"), "price"), "integer");
    if (const auto price = ParseInt(Replaced(Replaced(whole, ",", ""), ".", ""))) article.priceNumeric = float(*price);
    else if (!whole.empty()) Log::Error("Unable to parse INT: " + whole);
}

// Copies the article's collection and currency into each colour, so it has to run after the blocks
// that set them. An option without a price gets no currency either.
void ReadStyles(const Json& data, IkeaVariation& article) {
    Take(article.color, IkeaNames::GetVariationColorName(Text(data, "selectedOption")));
    for (const Json& option : List(data, "options")) {
        if (!option.is_object()) continue;
        const Json& price = Member(option, "priceProps");
        article.colors.push_back({.collection = article.collection,
                                  .color = IkeaNames::GetVariationColorName(Text(option, "title")),
                                  .articleNumber = Text(option, "linkId"),
                                  .url = Text(option, "url"),
                                  .priceNumeric = Number(price, "priceNumeral"),
                                  .currencyCode = price.contains("priceNumeral") ? article.currencyCode : ""});
    }
}

}  // namespace

std::optional<IkeaProductPage::Address> IkeaProductPage::TryParseProductUrl(const std::string& ikeaUrl) {
    // Country, language and the last number of 6 to 10 digits: "/us/en/p/chair-12345678/" gives
    // the locale "en-US" and the article "12345678".
    static const auto* path = new Regex(R"(^/([^/]{2,3})/([^/]{2,3})/.*[^0-9]([0-9]{6,10}))");
    const std::string& store = ShopAddresses::Current().store;
    // Drops the scheme up to the colon, so http and https addresses both match. An address without
    // a colon is kept whole, since npos + 1 is 0.
    const std::string host = ToLower(store.substr(store.find(':') + 1)), address = ToLower(ikeaUrl);
    const size_t at = host.empty() ? std::string::npos : address.find(host);
    const std::string rest = at == std::string::npos ? "" : address.substr(at + host.size());
    const auto match = path->Find(rest);
    if (!match) return {};
    return Address{IkeaStore(match->Group(2) + "-" + ToUpper(match->Group(1))), match->Group(3)};
}

bool IkeaProductPage::Is404Page(const std::string& pageContent) {
    const auto has = [&](const char* mark) { return Contains(pageContent, mark); };
    // The tab without hits counts only if there is no container of products beside it; each of the
    // other marks is enough by itself.
    return (has("serpTabZeroHits") && !has(R"(id="productsContainer")")) || has("serpNoHitsWrapper") ||
           has("error_search.html") || has("IKEA-PageModule-Search-_Empty");
}

std::optional<IkeaVariation> IkeaProductPage::Read(const std::string& html, const std::string& url,
                                                   const IkeaStore& store, bool isWallFurniture) {
    static const auto* comment = new Regex(R"(<!--[^\->]++-->)");
    pugi::xml_document page;
    if (!HtmlParseHelper::ConvertToXml(store.countryCode == "us" ? html : comment->Replace(html, ""), page)) return {};
    const auto text = [&](Queries queries) { return GetInnerText(page, queries).value_or(""); };
    // A count of results means that the store answered with a list and not with a product.
    if (const std::string count = text({"//*[@class='results-count__count']"}); !count.empty()) {
        Log::Warning("Found " + count + " results");
        return {};
    }
    RemoveLinks(page);  // they lead to other products, with their prices
    const std::string price = text(kPrice), type = text(kProductType);
    // Asked after the links are gone, so the price of a linked product can't stand in for a
    // missing one.
    if (price.empty()) return {};

    const auto address = TryParseProductUrl(url);
    // The name is the type up to its first comma, which in Arabic is another character. Without a
    // comma it is the whole type.
    IkeaVariation article{.name = Trimmed(type.substr(0, type.find(store.languageCode == "ar" ? "،" : ","))),
                          .articleNumber = address ? address->articleNumber : "",
                          .url = url,
                          .priceNumeric = ReadPrice(price, store),
                          .currencyCode = CurrencyController::CurrencyOf(ToUpper(store.countryCode)),
                          .metric = text({"//*[@id='metric']"}),
                          .imperial = text({"//*[@id='imperial']"}),
                          .features = text(kFeatures),
                          .designer = text({"//*[@id='designer']"}),
                          .environment = text({"//*[@id='environment']"}),
                          .materials = text({"//*[@id='custMaterials']"})};
    // The blocks are read in a fixed order, since later ones overrule earlier ones: the number
    // from the address gives way to the one in the stock data.
    const Json stock = DataOf(page, "js-stockcheck-section");
    Take(article.articleNumber, Text(stock, "itemNo"));
    Take(article.collection, ToCamelCase(Text(stock, "itemName")));
    ReadInformation(DataOf(page, "js-product-information-section range-revamp-product-information-section"),
                    isWallFurniture, article);
    ReadPricePackage(DataOf(page, "js-price-package range-revamp-pip-price-package"), article);
    ReadStyles(DataOf(page, "js-product-style-picker range-revamp-product-styles"), article);
    return article;
}

}  // namespace app
