#pragma once

#include <string>

#include "content/Finish.h"
#include "content/Recipe.h"
#include "engine/scene/Material.h"
#include "engine/scene/SceneObject.h"

// The files that the catalog reads, made from recipes.
namespace content {

// ---- Finishes ----------------------------------------------------------------------------------------------------

// Below the package's root, without extension: "Textures/floor/wood/oak".
std::string PathOf(const FinishRecipe& finish);
std::string DefinitionOf(const FinishRecipe& finish, const FinishBook& finishes);
// Some pictures are clear around what they show; those are PNG files.
inline bool HasHoles(const FinishRecipe& finish) { return finish.Option("holes") == "yes"; }
// As it looks; its pictures are named, not held. `slot` becomes its name. A colour such as "#d8c9ae" is a finish too.
Ref<Material> MaterialOf(std::string_view finish, const FinishBook& finishes, std::string slot);

// A list of plain colours, from lines such as: Whites "Cotton" #f7f5f0
std::string ColorList(std::string_view lines);

// ---- Items -------------------------------------------------------------------------------------------------------

std::string FolderOf(const ItemRecipe& item);  // "Models/sofas/701"
// Throws a RecipeError when a look names a finish that isn't there.
std::string DefinitionOf(const ItemRecipe& item, const std::map<std::string, Shape>& slots, const RecipeBook& recipes,
                         const FinishBook& finishes);
// The model as a scene object: one part for each material slot, wearing the look with that number.
Ref<SceneObject> ModelOf(const ItemRecipe& item, const std::map<std::string, Shape>& slots, const FinishBook& finishes,
                         size_t look);
// The soft shadow that it casts on the floor around it, for a ground a tenth larger than its footprint.
Ref<Texture> ContactShadow(const std::map<std::string, Shape>& slots);

// A look's id in the catalog and the name of its thumbnail. The first has the item's own.
std::string LookId(const ItemRecipe& item, size_t look);
// The finish that a slot wears in a look.
std::string FinishIn(const ItemRecipe& item, size_t look, const std::string& slot);

}  // namespace content
