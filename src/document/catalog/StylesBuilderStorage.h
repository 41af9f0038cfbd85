#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "document/model/RoomStyles.h"

namespace document {

class FurnitureInfo;

// Which of the catalog's items belong to a design style.
struct StyleInfo {
    std::string name;   // "StyleContemporary"
    std::string title;  // translated
    std::string oppositeName;
    std::set<std::string> collections;  // in upper case

    // By the item's collections; by its tags when it is of none.
    bool IsStyleMatched(const FurnitureInfo& item) const;
};

// The packaged table of styles.
class StylesBuilderStorage {
public:
    static constexpr char XmlAssetPath[] = "Assets/Resources/stylebuilder.xml";

    static const std::vector<StyleInfo>& StylesInfo();
    // None for a style that the table lacks.
    static const StyleInfo* GetStyleInfo(RoomStyles style);
    // Empty, with an error in the log, for a text without styles or with one twice.
    static std::vector<StyleInfo> Parse(std::string_view xml);
};

}  // namespace document
