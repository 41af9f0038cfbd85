#include "app/editor/input/RotateAction.h"

#include <cmath>

#include "app/editor/scene/CeilingController.h"
#include "app/editor/scene/FloorController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/VectorUtils.h"

namespace app {

std::optional<RotateAction> RotateAction::OfSelection() {
    SelectionManager* selection = EditorHelper::Selection();
    const auto active = selection ? selection->ActiveController().As<AbstractController>() : nullptr;
    if (!active || active->IsDisposed()) return {};
    const auto item = active->Domain().As<Furniture>();
    const bool isAbove = dynamic_cast<CeilingController*>(active->Parent());
    if (!item || item.As<Wall>() || (!isAbove && !dynamic_cast<FloorController*>(active->Parent()))) return {};
    return RotateAction(item, isAbove, EditorHelper::OpenProject()->history);
}

void RotateAction::Add(float degrees) {
    if (!item_) return;
    if (!std::exchange(isOpen_, true)) history_->OpenTransaction(true);
    std::vector<float> walls;
    if (const AbstractRoomController* room = BaseEditorView::ViewRoom())
        for (const auto& side : room->WallSides())
            walls.push_back(sense_ * VectorUtils::GetAngle(kRight, {side->Vector().x, 0, side->Vector().y}));
    const float wanted = item_->Rotation() + waiting_ + sense_ * degrees, shown = Snap(wanted, walls).value_or(wanted);
    waiting_ = wanted - shown;
    history_->OpenTransaction();
    item_->SetRotation(WrapDegrees(shown));
    history_->CommitTransaction();  // so that it is seen
}

void RotateAction::End() {
    if (std::exchange(isOpen_, false)) history_->CommitTransaction();
}

std::optional<float> RotateAction::Snap(float degrees, const std::vector<float>& walls) {
    std::optional<float> nearest;
    for (const float wall : walls) {
        const float off = std::remainder(degrees - wall, 90.f);
        if (std::abs(off) < (nearest ? std::abs(degrees - *nearest) : 3)) nearest = degrees - off;
    }
    return nearest;
}

}  // namespace app
