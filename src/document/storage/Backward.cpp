#include "document/storage/Backward.h"

namespace document {

std::optional<std::string> Backward::PrevCultureName;

// The bodies follow as soon as the classes of the model stand.
void Backward::FixMaterialData(MaterialData&) {}
void Backward::FixWallSide(WallSide&) {}
void Backward::FixPlinthMaterial(Plinth&) {}
void Backward::FixBlueprint(Blueprint&, pugi::xml_node) {}
void Backward::FixKitchenCabinets(Furniture&) {}
void Backward::FixCarpets(Furniture&) {}
void Backward::FixBaseCabinetsY(Furniture&) {}

}  // namespace document
