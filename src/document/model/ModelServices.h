#pragma once

#include <string>
#include <unordered_set>

#include "document/model/Furniture.h"
#include "engine/base/Event.h"

namespace document {

// All that the plan asks of the rest of the application. Who owns a service fills it at start-up; until then each gives
// a harmless answer.
struct ModelServices {
    static ModelServices& Instance() {
        static auto* services = new ModelServices();
        return *services;
    }

    // ---- The catalog ----
    // A new object of the item's default variation; none when the catalog lacks the item.
    Hook<Ref<Furniture>(std::string id)> createFurniture{"ModelServices::createFurniture"};
    // The variation that an "Info" element of a project file describes; none when the catalog lacks the item.
    Hook<Ref<SerializableObjectBase>(pugi::xml_node info)> readVariation{"ModelServices::readVariation"};

    // ---- The editor ----
    // A project is being made from a picture of a plan: its level begins without a room.
    Hook<bool()> isOpeningBlueprint{"ModelServices::isOpeningBlueprint"};
    // What the user clicked last.
    Hook<Ref<DomainObject>()> clickedObject{"ModelServices::clickedObject"};
    // Selects the object. False when nothing on the screen shows it: then nothing is selected.
    Hook<bool(Ref<DomainObject> object)> select{"ModelServices::select"};
    // An undo or redo has changed these, and nothing else.
    Hook<void(const std::unordered_set<const Object*>& objects)> showChanged{"ModelServices::showChanged"};
};

}  // namespace document
