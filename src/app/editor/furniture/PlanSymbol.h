#pragma once

#include <string>

#include "app/editor/scene/SymbolShapes.h"

namespace app {

// What stands for an item in the plan: a bed from above, the way that a door swings. It can be touched in the item's
// place.
class PlanSymbol {
public:
    enum class Style { Furniture, Rug, Opening, Black };

    PlanSymbol() = default;
    PlanSymbol(const PlanSymbol&) = delete;
    ~PlanSymbol() { Hide(); }

    // False, and nothing is there, without such a symbol. Place() draws it.
    bool Show(SceneObject& owner, const std::string& symbol, Style style, int layer, const char* name);
    void Hide();
    bool IsShown() const { return bool(object_); }
    SceneObject* Object() const { return object_.Get(); }

    // Its middle, and the size of the item; its front lies towards z. A negative width mirrors it.
    void Place(Vec3 position, Quat rotation, Vec2 size);
    // Width / depth.
    float Aspect() const { return shapes_->Aspect(); }

private:
    Ref<SceneObject> object_;
    const SymbolShapes* shapes_ = nullptr;
    Style style_ = Style::Furniture;
};

}  // namespace app
