/*
 * Shortens an asset's XML in place by moving data between the root, its groups of variations and
 * their items. OptimizeXmlForHumans runs the helpers in a fixed order: shared attributes go to the
 * root, shared materials to groups of their own, a slot that is the only one left onto the group,
 * and then elements left empty are dropped. Captions come next, and a lone variation takes back
 * the groups that got none. The helpers loop over handles gathered beforehand, since nodes are
 * removed on the way.
 */
#include "app/asset_editor/model/ReadableDefinition.h"

#include <algorithm>
#include <sstream>
#include <vector>

#include "document/core/XmlHelper.h"

namespace app {

using document::XmlHelper;

namespace {

using Node = pugi::xml_node;
using Nodes = std::vector<Node>;

// A copy of the handles, so that callers can remove or insert siblings while they loop.
Nodes ChildrenOf(Node parent, const char* name) {
    const auto children = parent.children(name);
    return {children.begin(), children.end()};
}

std::string XmlOf(Node node) {
    std::ostringstream text;
    node.print(text, "", pugi::format_raw);
    return std::move(text).str();
}

std::string SlotOf(Node node) { return node.attribute("For").value(); }

void MoveCommonAttributesUp(Node root, const Nodes& items) {
    // Copied as text, since the loop below removes these attributes from items[0] itself.
    std::vector<std::pair<std::string, std::string>> attributes;
    for (const auto attribute : items[0].attributes()) attributes.emplace_back(attribute.name(), attribute.value());
    for (const auto& [name, value] : attributes) {
        const auto has = [&](Node node) { return XmlHelper::GetAttribute(node, name.c_str()) == value; };
        // The catalog shows no thumbnail that stands on an item with variations.
        if (name.starts_with("Id") || name == "Thumbnail" || !std::ranges::all_of(items, has)) continue;
        // A root that already has another value keeps it, and the items keep theirs as the
        // exception to it.
        if (root.attribute(name.c_str()) && !has(root)) continue;
        XmlHelper::SetAttribute(root, name.c_str(), value);
        for (Node item : items) item.remove_attribute(name.c_str());
    }
}

// Materials count as the same when their raw XML is equal, slot and children included. `last`
// moves along, so the new groups follow `group` in the order of the first item's materials.
void GroupCommonMaterials(Node group, const Nodes& items) {
    Node last = group;
    for (const Node material : ChildrenOf(items[0], "Item")) {
        const auto twinIn = [text = XmlOf(material)](Node item) {
            return item.find_child([&](Node other) { return XmlOf(other) == text; });
        };
        if (!std::ranges::all_of(items, [&](Node item) { return bool(twinIn(item)); })) continue;
        last = group.parent().insert_child_after("Variations", last);
        XmlHelper::SetAttribute(last, "For", SlotOf(material));
        last.append_copy(material).remove_attribute("For");
        for (Node item : items) item.remove_child(twinIn(item));
    }
}

// Where the variations differ in one slot, each is that slot's finish.
void FoldOnlySlot(Node group, const Nodes& items) {
    Nodes materials;
    for (const Node item : items) std::ranges::copy(ChildrenOf(item, "Item"), std::back_inserter(materials));
    // A finish with a tiling or an offset needs its element.
    const auto fits = [&](Node each) { return SlotOf(each) == SlotOf(materials[0]) && !each.first_child(); };
    // The test for none comes first, as `fits` reads materials[0]. A single material of another
    // slot, or with a child, leaves all of them as they are.
    if (materials.empty() || !std::ranges::all_of(materials, fits)) return;
    XmlHelper::SetAttribute(group, "For", SlotOf(materials[0]));
    for (Node material : materials) {
        // Removed before the copy, or the slot would be written on the variation too; the group
        // has it by now.
        material.remove_attribute("For");
        for (const auto attribute : material.attributes())
            XmlHelper::SetAttribute(material.parent(), attribute.name(), attribute.value());
        material.parent().remove_child(material);
    }
}

void RemoveWhatSaysNothing(Node parent) {
    for (Node child = parent.first_child(), next; child; child = next) {
        next = child.next_sibling();
        if (child.type() != pugi::node_element) continue;
        // Children go first, so that a parent emptied by this goes as well: a group whose one item
        // has neither attributes nor children loses the item and is then removed itself.
        RemoveWhatSaysNothing(child);
        if (!child.first_child() && !child.first_attribute()) parent.remove_child(child);
    }
}

// With one variation, GroupCommonMaterials finds each of its materials common and gives it a
// group. This takes those without a caption back into the variation, with the slot in "For" again.
// If the variation itself was dropped as empty, `own` is empty and the groups stay.
void FoldIntoOnlyVariation(Node root) {
    Nodes own;
    for (const Node group : root.children("Variations"))
        if (!group.attribute("For") && ChildrenOf(group, "Item").size() == 1) own.push_back(group.child("Item"));
    if (own.size() != 1) return;
    for (const Node group : ChildrenOf(root, "Variations")) {
        if (group.attribute("Caption") || ChildrenOf(group, "Item").size() != 1 || group == own[0].parent()) continue;
        own[0].append_copy(group.child("Item")).prepend_attribute("For") = SlotOf(group).c_str();
        root.remove_child(group);
    }
}

}  // namespace

void OptimizeXmlForHumans(Node root, const std::string& assetId, const engine::OrderedMap<std::string>& captions) {
    root.remove_attribute("ModelTextureScale");
    const Node group = root.child("Variations");
    Nodes items = ChildrenOf(group, "Item");
    const size_t count = items.size();
    if (count > 0) {
        MoveCommonAttributesUp(root, items);
        GroupCommonMaterials(group, items);
        FoldOnlySlot(group, items);
        // The catalog knows a variation that has more to say by its id.
        const bool isImplied = items[0].attribute("Id").value() == assetId.substr(assetId.rfind('/') + 1) &&
                               items[0].first_attribute() == items[0].last_attribute();
        // For the asset "chairs/oak" the id "oak" is implied. Without a slash rfind gives npos,
        // and npos + 1 is 0, so the whole id is compared.
        if (count == 1 && isImplied) items[0].remove_attribute("Id");
        RemoveWhatSaysNothing(root);
    }
    for (const auto& [slot, caption] : captions) {
        // On the variations' own group it would become the caption of each that has none.
        Node each = root.find_child_by_attribute("Variations", "For", slot.c_str());
        if (each && !each.attribute("Caption") && !each.child("Item").attribute("Id"))
            each.append_attribute("Caption") = caption.c_str();
    }
    // Has to follow the captions, since a group with a caption stays apart. It goes by the count,
    // as the handles in `items` may name nodes that are removed by now.
    if (count == 1) FoldIntoOnlyVariation(root);
}

}  // namespace app
