/*
 * Picks an item's plan symbol by comparing its tags with a table read from the package's XML. The
 * table is built at the first question and shared by later ones until Reload drops it. Excluded
 * tags are tested before anything else; then the symbols are tried in the order of the document,
 * and the first that fits wins.
 */
#include "document/catalog/Wire2DFurnitureHelper.h"

#include <algorithm>
#include <utility>

#include <pugixml.hpp>

#include "document/catalog/FileSystem.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Lists.h"
#include "engine/base/Numbers.h"

namespace document {

namespace {

using Tags = std::vector<std::string>;

struct Symbol {
    std::string name;
    Tags tags, lengths;
};

struct Table {
    Tags excluded;
    std::vector<Symbol> symbols;

    Table() {
        const auto text = FileSystemFactory::ResourceFileSystem().Read("Gui/PlanView/furniture.xml");
        pugi::xml_document document;
        const auto root = XmlHelper::Parse(document, text.value_or(""), "furniture.xml");
        const auto list = [](pugi::xml_node node, const char* name) {
            return Split(node.attribute(name).value(), ",", false);
        };
        excluded = list(root.child("excludedItem"), "tags");
        // The order of the document is kept, since GetSymbol takes the first fit. Entries with the
        // id "exception" don't become symbols.
        for (const auto item : root.children("item"))
            if (item.attribute("id").value() != std::string_view("exception"))
                symbols.push_back({item.attribute("symbol").value(), list(item, "tags"), list(item, "length")});
    }
};

Table* table = nullptr;

bool HasAny(const Tags& tags, const Tags& wanted) {
    return std::any_of(tags.begin(), tags.end(), [&](const std::string& tag) { return Holds(wanted, tag); });
}

// One shared tag is enough, but numeric tags don't count by themselves. "Sofa" also needs one of
// the symbol's lengths among the item's tags, if it has any: with length "2", the tags Sofa and 2
// fit, Sofa and 3 don't.
bool StandsFor(const Symbol& symbol, const Tags& tags) {
    const bool hasLength = symbol.lengths.empty() || HasAny(tags, symbol.lengths);
    return std::any_of(tags.begin(), tags.end(), [&](const std::string& tag) {
        return !ParseInt(tag) && Holds(symbol.tags, tag) && (tag != "Sofa" || hasLength);
    });
}

}  // namespace

std::string Wire2DFurnitureHelper::GetSymbol(const FurnitureInfo& item) {
    if (!table) table = new Table();
    if (HasAny(item.Tags(), table->excluded)) return "";
    const auto symbol = std::find_if(table->symbols.begin(), table->symbols.end(),
                                     [&](const Symbol& each) { return StandsFor(each, item.Tags()); });
    return "furniture/" + (symbol == table->symbols.end() ? "rectangle" : symbol->name);
}

void Wire2DFurnitureHelper::Reload() { delete std::exchange(table, nullptr); }

}  // namespace document
