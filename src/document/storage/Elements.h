#pragma once

#include "document/core/SerializationHelper.h"

namespace document {
class Furniture;
}

// How the plan's objects find their parts in a document. What is missing, doubled or unreadable is logged, and nothing
// else is lost with it.
namespace document::elements {

// The first child of that name; none when there is none.
pugi::xml_node Child(pugi::xml_node owner, const char* name);
void LogMissing(pugi::xml_node owner, const char* name);
void LogUnreadable(pugi::xml_node element);

// A new T(args...) that reads the child of that name. None for a missing or unreadable one.
template <class T, class... Args>
Ref<T> ReadPart(pugi::xml_node owner, const char* name, const Args&... args) {
    const auto child = Child(owner, name);
    if (!child) return nullptr;
    const auto part = Make<T>(args...);
    if (part->Deserialize(child)) return part;
    LogUnreadable(child);
    return nullptr;
}

// Adds a new T(args...) for each `itemName` in the child `listName`; a doubled list goes on where the first one ended.
template <class T, class Collection, class... Args>
void ReadItems(pugi::xml_node owner, const char* listName, const char* itemName, Collection& items,
               const Args&... args) {
    if (!owner.child(listName)) LogMissing(owner, listName);
    for (const auto list : owner.children(listName)) {
        for (const auto element : list.children(itemName)) {
            const auto item = Make<T>(args...);
            if (item->Deserialize(element)) items.Add(item);
            else LogUnreadable(element);
        }
    }
}

// The item's catalog variation. False when the catalog lacks it: the element is then kept as it is, for saving.
bool ReadInfo(Furniture& furniture, pugi::xml_node info);

}  // namespace document::elements
