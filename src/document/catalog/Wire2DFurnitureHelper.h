#pragma once

#include <string>

namespace document {

class FurnitureInfo;

// Chooses the symbol that stands for an item on the drawn plan, from the table "Gui/PlanView/furniture.xml".
class Wire2DFurnitureHelper {
public:
    // A name in "Gui/PlanView/symbols.txt"; a plain rectangle for items that the table doesn't know, empty for those that it leaves out.
    static std::string GetSymbol(const FurnitureInfo& item);
    // The next use reads the table again.
    static void Reload();
};

}  // namespace document
