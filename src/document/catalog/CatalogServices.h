#pragma once

#include <string>

#include <pugixml.hpp>

#include "document/catalog/Entity.h"
#include "engine/base/Event.h"

namespace document {

// All that the catalog asks of the rest of the application. Who owns a service fills it at start-up; until then each
// gives a harmless answer.
struct CatalogServices {
    static CatalogServices& Instance() {
        static auto* services = new CatalogServices();
        return *services;
    }

    // ---- Items that the user made with the asset editor ----
    Hook<EntityList()> userAssets;
    Hook<Ref<Entity>(std::string pathOrId)> findUserAsset;
    // The packaged items themselves can be edited (a developer's desktop).
    Hook<bool()> canEditBuiltinAssets;

    // ---- Retail products ----
    // Whether a definition describes an IKEA product; `parentPath` is the key of its folder.
    Hook<bool(pugi::xml_node element, std::string parentPath)> isIkeaEntity;
};

}  // namespace document
