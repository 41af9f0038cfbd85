#pragma once

#include <optional>
#include <string>

#include <pugixml.hpp>

#include "engine/base/Object.h"

namespace document {
using namespace engine;

class Blueprint;
class Furniture;
class Level;
class MaterialData;
class Plinth;
class Project;
class WallSide;

// All that keeps older documents readable. What an element's reader calls when it has read its values changes only what is
// out of date.
class Backward {
public:
    // The culture in which the document being read was written; none between documents.
    static std::optional<std::string> PrevCultureName;

    static void FixMaterialData(MaterialData& material);
    // A face always has a plinth and a ceiling moulding, if only hidden ones.
    static void FixWallSide(WallSide& side);
    static void FixPlinthMaterial(Plinth& plinth);
    // A plan picture from before pictures had a catalog variation.
    static void FixBlueprint(Blueprint& blueprint, pugi::xml_node node);
    // A placed item that has its variation.
    static void FixFurniture(Furniture& furniture, bool isOnFloor);

    // Documents up to revision 6 hold one room and its faces instead of a building.
    static Ref<Level> CreateLevelFromRoom(pugi::xml_node document, Project& project);
};

}  // namespace document
