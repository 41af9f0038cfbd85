#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include <pugixml.hpp>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/RoomStyles.h"
#include "engine/base/Event.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Texture.h"

namespace document {

// All that the catalog asks of the rest of the application. Who owns a service fills it at start-up; until then each
// gives a harmless answer.
struct CatalogServices {
    static CatalogServices& Instance() {
        static auto* services = new CatalogServices();
        return *services;
    }

    // ---- The editor ----
    struct ViewedRoom {
        std::string type;      // a key of RoomTypes; may be empty
        bool isLevel = false;  // the whole storey is shown
        float height = 0;
        Ref<MaterialData> wallMaterial;  // of its first wall face
    };
    Hook<std::optional<ViewedRoom>()> viewedRoom{"CatalogServices::viewedRoom"};  // none while no room is shown
    Hook<std::string()> projectRoomType{"CatalogServices::projectRoomType"};      // of the open project
    Hook<std::vector<RoomStyles>()> projectStyles{"CatalogServices::projectStyles"};
    // What the modules of a kitchen cabinet or modular sofa are at present; none without an open project.
    Hook<std::optional<VariationFilters>(Ref<FurnitureInfo> item)> modularFilter{"CatalogServices::modularFilter"};
    // Puts the worktop stored in a placed item's element back on the variation just read from it.
    Hook<Ref<FurnitureVariationInfo>(Ref<FurnitureVariationInfo> variation, pugi::xml_node node)> restoreCountertop{
        "CatalogServices::restoreCountertop",
        [](Ref<FurnitureVariationInfo> variation, pugi::xml_node) { return variation; }};
    // `finish` for a slot whose own finish belongs to the model's geometry: it takes over relief and tiling.
    Hook<Ref<MaterialData>(Ref<MaterialData> finish, Ref<MaterialData> own)> restoreModelGeometryTextures{
        "CatalogServices::restoreModelGeometryTextures",
        [](Ref<MaterialData> finish, Ref<MaterialData>) { return finish; }};

    // ---- Older documents ----
    // Rewrites a stored variation that is out of date.
    Hook<void(pugi::xml_node variation)> fixStoredVariation{"CatalogServices::fixStoredVariation"};
    Hook<std::string(std::string itemId, pugi::xml_node variation)> fixFurnitureId{
        "CatalogServices::fixFurnitureId", [](std::string id, pugi::xml_node) { return id; }};
    // Moves picture paths from an item's old folder to its present one.
    Hook<void(VariationMaterialInfo::MaterialMap& materials, std::string storedId, std::string itemId)>
        fixMaterialPaths{"CatalogServices::fixMaterialPaths"};

    // ---- The signed-in user ----
    struct User {
        std::string fullName, avatarPath;  // the path is empty without a picture
    };
    Hook<User()> user{"CatalogServices::user"};
    // Keeps the picture among the user's own and tells its path.
    Hook<void(Ref<Texture> picture, std::string id, std::function<void(std::string path)> done)> addCustomPicture{
        "CatalogServices::addCustomPicture"};

    // ---- Items that the user made with the asset editor ----
    Hook<EntityList()> userAssets{"CatalogServices::userAssets"};
    Hook<Ref<Entity>(std::string pathOrId)> findUserAsset{"CatalogServices::findUserAsset"};

    // ---- Lists and search ----
    Hook<std::vector<Ref<FurnitureVariationInfo>>()> recentVariations{
        "CatalogServices::recentVariations"};  // newest first
    // Tells the English for a text: at once or between two later frames, the text itself after a failure.
    Hook<void(std::string text, std::function<void(std::string english)> done)> translateToEnglish{
        "CatalogServices::translateToEnglish",
        [](std::string text, std::function<void(std::string)> done) { done(text); }};
};

}  // namespace document
