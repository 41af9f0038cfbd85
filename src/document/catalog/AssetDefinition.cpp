/*
 * Turns the text of a single item into a checked XML root and then into a FurnitureInfo. Parse
 * limits size, depth and the length of lists and refuses elements that bring in others; ItemOf
 * builds the item and takes an exception from its constructor as failure. The document has to live
 * for as long as the root is used, since the root only points into it.
 */
#include "document/catalog/AssetDefinition.h"

#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/core/XmlHelper.h"

namespace document {

namespace {

constexpr size_t kMostBytes = 1 << 20;
constexpr int kDeepest = 8;
constexpr int kMostListed = 500;  // groups, and variations of a group: each variation reads every group

// Modules and includes bring in other items, or the item itself, without end.
bool IsPlain(pugi::xml_node element, int depth) {
    const std::string_view name = element.name();
    if (depth > kDeepest || name.starts_with("Module") || name == "Include" || element.attribute("Include"))
        return false;
    int count = 0;
    // Counted only under the root and its children: 500 pass, the next one is refused.
    for (const pugi::xml_node child : element.children())
        if ((depth < 2 && ++count > kMostListed) || !IsPlain(child, depth + 1)) return false;
    return true;
}

}  // namespace

pugi::xml_node AssetDefinition::Parse(pugi::xml_document& document, std::string_view text, std::string_view source) {
    const auto root = text.size() <= kMostBytes ? XmlHelper::Parse(document, text, source) : pugi::xml_node();
    if (std::string_view(root.name()) == "Item" && IsPlain(root, 0)) return root;
    ErrorHelper::LogError(Concat(source, " is no definition of an item"));
    return {};
}

Ref<FurnitureInfo> AssetDefinition::ItemOf(pugi::xml_node root, const std::string& id) {
    const size_t slash = id.rfind('/');
    // "a/b/c" gives the parent "a/b" and the id "c"; without a slash, npos + 1 wraps to 0 and the
    // whole id is taken.
    const auto entity = EntityReader::Read(
        root, nullptr, {.parentPath = slash == id.npos ? "" : id.substr(0, slash), .id = id.substr(slash + 1)});
    try {
        return entity ? Make<FurnitureInfo>(entity) : nullptr;
    } catch (const std::exception& error) {
        ErrorHelper::LogError(error.what());
        return nullptr;
    }
}

}  // namespace document
