#pragma once

#include <optional>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>
#include <pugixml.hpp>

#include "engine/base/Maths.h"

namespace document {

class XmlWriter;

// One product of the affiliate shop. What the application doesn't use of its record is carried along, and written back.
class HouzzFurniture {
public:
    // None for what is no object, or has no id. A member of the wrong type counts as missing.
    static std::optional<HouzzFurniture> FromJson(const nlohmann::json& record);
    // Compact, with every member.
    std::string ToJson() const;
    // The element "HouzzFurniture" of a stored variation. A damaged one is logged, and none.
    static std::optional<HouzzFurniture> Deserialize(pugi::xml_node node);
    void SerializeInner(XmlWriter& writer) const;

    std::string id, name, description;
    std::string category;  // its line of the shop's taxonomy
    std::vector<std::string> colors;
    std::string currency, currentPrice;
    std::string url, imageUrl;  // the pictures' addresses are http or https, or empty
    std::string size;
    bool isInStock = false;

    // What the backend adds.
    struct AdditionalInfo {
        std::string id;  // the retailer's own
        std::string leadTimeString;
        bool isFreeShipping = false;
        float averageRateDisplay = 0;
        int displayReviewCount = 0;
        std::vector<std::string> largeImages;

        // "Ship in 2 days" for "Ready to ship in 2 days".
        std::string leadTimeStringShort() const;
    } additional;

    // Its name in two parts, without the size.
    struct Caption {
        std::string title, subtitle;
    };
    Caption GetCaption() const;
    // Centimetres. With `allowRecursion` a size in the name takes the place of one that can't be read.
    engine::Vec3 GetDimensions(float defaultThickness, bool allowRecursion);

private:
    std::string record_;  // JSON
};

}  // namespace document
