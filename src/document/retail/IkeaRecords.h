#pragma once

#include <optional>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

#include "engine/base/Maths.h"

namespace document {

class FurnitureVariationInfo;

// One article of a web store: one colour or size of a product. What no source told is empty or 0.
struct IkeaVariation {
    std::string name;        // what kind of thing it is
    std::string collection;  // the product's own name
    std::string color, articleNumber, url;
    std::vector<std::string> images;
    bool saleOnline = false;

    std::string price;  // for display
    float priceNumeric = 0;
    std::string currencyCode;

    std::string dimensions, metric, imperial;  // as the store writes them
    engine::Vec3 dimensionsNumeric{0};         // width, height, depth; centimetres

    std::string features, designer, environment, materials;
    std::vector<IkeaVariation> colors;  // the others that its page offers
};

struct IkeaReview {
    std::string title, content, author;
    float rating = 0;     // of 5
    std::string created;  // ISO 8601
};

// A product with its articles, as the backend's product-data service tells of it.
struct IkeaFurniture {
    // None for what is no object. A member of the wrong type stays at its default.
    static std::optional<IkeaFurniture> FromJson(const nlohmann::json& answer);

    std::string name, description;
    float rating = 0;
    int ratingCount = 0;
    std::vector<IkeaReview> reviews;
    std::vector<IkeaVariation> variations;

    // The article with one of that variation's numbers, else the first; none without articles.
    std::optional<IkeaVariation> GetIkeaVariation(const FurnitureVariationInfo& variation) const;
};

// What the product data tool works on.
struct IkeaParserParams {
    int startFromModelId = 2020;  // not used when `modelId` is set
    int startFromIndex = 0;       // among all variations of the run
    bool checkOnlyOnSaleFurniture = false;
    bool checkOnlyOriginalThumbnails = false;  // only variations whose original thumbnail is missing
    bool downloadOriginalThumbnails = false;
    bool skipModuleFurniture = true;
    std::optional<std::vector<std::string>> modelId;  // only items whose path holds one of these
    // The stores that are asked.
    std::vector<std::string> languageCodes = {"en-US", "en-CA", "en-ES", "en-PT", "en-GB", "en-SA", "en-JP", "en-ES",
                                              "ko-KR", "de-CH", "es-ES", "pt-PT", "ar-SA", "it-IT", "fr-FR", "ru-RU",
                                              "de-DE", "ja-JP", "nb-NO", "pl-PL", "ar-AE", "th-TH", "tr-TR"};
    std::vector<std::string> searchTags;  // none: all items
};

}  // namespace document
