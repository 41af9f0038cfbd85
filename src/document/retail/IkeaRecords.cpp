/*
 * Turns the product service's JSON into plain records and picks the article that belongs to a
 * catalog variation. FromJson reads articles and the colours nested in them through the same
 * ReadArticle, and skips list elements that are no objects. GetIkeaVariation then compares article
 * numbers on the finished records.
 */
#include "document/retail/IkeaRecords.h"

#include <algorithm>

#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopJson.h"

namespace document {

using namespace shop_json;

namespace {

// Leaves `colors` empty. FromJson fills it one level deep, so colours nested in a colour are not
// followed.
IkeaVariation ReadArticle(const nlohmann::json& json) {
    const auto& size = Member(json, "DimensionsNumeric");
    // Designated initialisers have to keep the order in which the struct declares its fields.
    return {.name = Text(json, "Name"),
            .collection = Text(json, "Collection"),
            .color = Text(json, "Color"),
            .articleNumber = Text(json, "ArticleNumber"),
            .url = Text(json, "Url"),
            .images = OnlyWeb(Texts(json, "Images")),
            .saleOnline = Flag(json, "SaleOnline"),
            .price = Text(json, "Price"),
            .priceNumeric = Number(json, "PriceNumeric"),
            .currencyCode = Text(json, "CurrencyCode"),
            .dimensions = Text(json, "Dimensions"),
            .metric = Text(json, "Metric"),
            .imperial = Text(json, "Imperial"),
            .dimensionsNumeric = {Number(size, "x"), Number(size, "y"), Number(size, "z")},
            .features = Text(json, "Features"),
            .designer = Text(json, "Designer"),
            .environment = Text(json, "Environment"),
            .materials = Text(json, "Materials")};
}

}  // namespace

std::optional<IkeaFurniture> IkeaFurniture::FromJson(const nlohmann::json& answer) {
    if (!answer.is_object()) return {};
    // Filled by position, so it depends on the order of the first four fields.
    IkeaFurniture product{Text(answer, "Name"), Text(answer, "Description"), Number(answer, "Rating"),
                          Count(answer, "RatingCount")};
    for (const auto& review : List(answer, "Reviews"))
        if (review.is_object())
            product.reviews.push_back({Text(review, "Title"), Text(review, "Content"), Text(review, "Author"),
                                       Number(review, "Rating"), Text(review, "Created")});
    for (const auto& article : List(answer, "Variations")) {
        if (!article.is_object()) continue;
        product.variations.push_back(ReadArticle(article));
        for (const auto& color : List(article, "Colors"))
            if (color.is_object()) product.variations.back().colors.push_back(ReadArticle(color));
    }
    return product;
}

std::optional<IkeaVariation> IkeaFurniture::GetIkeaVariation(const FurnitureVariationInfo& variation) const {
    if (variations.empty()) return {};
    const auto ids = IkeaUtils::GetArticleNumbers(variation);
    // A store's number may carry a prefix: "S12345678" matches "12345678". With several matches
    // the order of the articles decides, not that of the numbers. Nested colours are not searched.
    for (const IkeaVariation& article : variations)
        if (std::ranges::any_of(ids, [&](const auto& id) { return article.articleNumber.ends_with(id); }))
            return article;
    // The fallback means that a result alone doesn't prove a match.
    return variations.front();
}

}  // namespace document
