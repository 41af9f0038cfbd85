/*
 * Draws an item's symbol in the plan as a mesh on an object under its owner, with a thin box
 * collider around it. Show() chooses shapes and style and makes the object if there is none yet;
 * Place() then gives it drawing, bounds and pose, and does nothing while there is no object.
 * Symbols with the same shapes, style and size share one mesh.
 */
#include "app/editor/furniture/PlanSymbol.h"

#include <tuple>

#include "app/editor/scene/PlanLook.h"
#include "engine/base/SharedObjects.h"
#include "engine/physics/Colliders.h"

namespace app {

bool PlanSymbol::Show(SceneObject& owner, const std::string& symbol, Style style, int layer, const char* name) {
    shapes_ = SymbolShapes::Find(symbol);
    if (!shapes_) return Hide(), false;
    if (!object_) {
        object_ = SceneObject::Create(name, &owner);
        object_->Add<BoxCollider>(Box());
    }
    object_->SetLayer(layer);
    style_ = style;
    return true;
}

void PlanSymbol::Hide() {
    if (object_) object_->Destroy();
    object_ = nullptr;
}

void PlanSymbol::Place(Vec3 position, Quat rotation, Vec2 size) {
    if (!object_) return;
    // In the order of Style, which is the index.
    static constexpr SymbolShapes::Colors kColors[] = {
        {PlanLook::FurnitureLine}, {PlanLook::FurnitureLine, PlanLook::Rug}, {PlanLook::OpeningLine}, {Color(0, 0, 0)}};
    // Equal items share their drawing.
    static auto* drawn = new SharedObjects<std::tuple<const SymbolShapes*, Style, float, float>, Mesh>();
    // The width keeps its sign in the key, so a mirrored symbol gets its own drawing.
    const auto mesh = drawn->Get({shapes_, style_, size.x, size.y}, [&] {
        PlanDrawing drawing;
        shapes_->DrawOn(drawing, size, kColors[size_t(style_)], PlanLook::SymbolLine);
        return drawing.TakeMesh();
    });
    PlanDrawing::Show(mesh, *object_);
    // A width of -0.9 mirrors the drawing, but the box has to be 0.9 wide.
    object_->Get<BoxCollider>()->SetLocalBounds(Box::Around(Vec3(0), {std::abs(size.x), .01f, size.y}));
    object_->SetPosition(position);
    object_->SetRotation(rotation);
    // Cancels the parent's scale, so that `size` holds in the world: under a parent scaled by 2
    // this is 0.5.
    object_->SetLocalScale(Vec3(1) / object_->Parent()->WorldScale());
}

}  // namespace app
