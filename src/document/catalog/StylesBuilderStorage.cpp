/*
 * Loads a table of design styles from an XML asset and tells which catalog items belong to a
 * style. StylesInfo reads the asset and hands it to Parse, and GetStyleInfo searches the result by
 * name. Collection names are put in upper case both in Parse and in IsStyleMatched, so the two
 * sides compare regardless of case.
 */
#include "document/catalog/StylesBuilderStorage.h"

#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

bool StyleInfo::IsStyleMatched(const FurnitureInfo& item) const {
    const auto own = EntityReader::ParseCollections(item.DefaultCollection());
    return std::ranges::any_of(own.empty() ? item.Tags() : own,
                               [&](const std::string& each) { return collections.contains(ToUpper(each)); });
}

const std::vector<StyleInfo>& StylesBuilderStorage::StylesInfo() {
    // Never freed, and left alone once filled, so references to it and pointers from GetStyleInfo
    // stay valid. While it is empty, the next call reads the asset again.
    static auto& styles = *new std::vector<StyleInfo>;
    if (!styles.empty()) return styles;
    if (const auto text = Resources::Read(XmlAssetPath)) styles = Parse(*text);
    else ErrorHelper::LogError(std::string("unable to load xml: ") + XmlAssetPath);
    return styles;
}

const StyleInfo* StylesBuilderStorage::GetStyleInfo(RoomStyles style) {
    const auto& styles = StylesInfo();
    // Table names carry a prefix: a style that joins to "Contemporary" is found as
    // "StyleContemporary".
    const auto found = std::ranges::find(styles, "Style" + JoinStyles({style}), &StyleInfo::name);
    return found == styles.end() ? nullptr : &*found;
}

std::vector<StyleInfo> StylesBuilderStorage::Parse(std::string_view xml) {
    pugi::xml_document document;
    XmlHelper::Parse(document, XmlHelper::CleanXmlText(xml), XmlAssetPath);
    std::vector<StyleInfo> styles;
    for (const pugi::xml_node node : document.child("Item").child("Styles").children("Style")) {
        StyleInfo style{.name = node.attribute("name").value(), .oppositeName = node.attribute("Opposite").value()};
        // One repeated name gives up the whole table, including the styles already read.
        if (std::ranges::count(styles, style.name, &StyleInfo::name)) {
            ErrorHelper::LogError("style named twice: " + style.name);
            return {};
        }
        style.title = node.attribute("title") ? I18n::Translate(node.attribute("title").value()) : style.name;
        // The child's element name plays no part: the lists of all children end up in the one set.
        for (const pugi::xml_node list : node.children())
            for (const std::string& name : Split(Trimmed(list.text().get()), ",", false))
                style.collections.insert(ToUpper(name));
        styles.push_back(std::move(style));
    }
    if (styles.empty()) ErrorHelper::LogError("styles not found");
    return styles;
}

}  // namespace document
