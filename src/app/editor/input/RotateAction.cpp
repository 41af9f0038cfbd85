/*
 * Adds up small turns of the hand and shows each at once, while the history gets at most one step
 * for them. The first Add opens an outer transaction and starts the rotation on the item's
 * controller; later ones only set a new angle. End closes both and remembers the step that came of
 * it, by which GoesOn and OfSelection tell whether a further turn still belongs to this one.
 */
#include "app/editor/input/RotateAction.h"

#include <cmath>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/scene/CeilingController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

constexpr double kPause = 1;  // seconds after which the hand begins anew

}  // namespace

std::optional<RotateAction> RotateAction::OfSelection(const std::optional<RotateAction>& before) {
    SelectionManager* selection = EditorHelper::Selection();
    const auto active = selection ? selection->ActiveController().As<DraggableFurnitureController>() : nullptr;
    if (!active || active->IsDisposed() || !active->IsRotatable() || active->IsRotatableOnly90Degrees()) return {};
    const bool isAbove = dynamic_cast<CeilingController*>(active->Parent());
    // The earlier pivot is kept only for the same item, and only while the step of `before` is
    // still the newest.
    const bool isNext = before && before->item_ == &active->Item() && before->IsNewest();
    return RotateAction(&active->Item(), isAbove, EditorHelper::OpenProject()->history,
                        isNext ? before->pivot_ : active->Pivot());
}

void RotateAction::Add(float degrees) {
    if (!item_) return;
    // Read before the last step is given up, which can set the item back to an older angle.
    const float before = item_->Rotation();
    if (!std::exchange(isOpen_, true)) {
        // It turns on from where it first stood: what a wall moved, or a rug took up, on the way is back there.
        if (IsNewest()) history_->GiveUpSince(history_->Count() - 1);
        history_->OpenTransaction(true);
        if (auto* shown = AbstractController::For<DraggableFurnitureController>(item_.Get())) {
            shown->StartRotate();
            if (glm::distance(shown->Pivot(), pivot_) > .001f) shown->RotateTo(before, pivot_);
        }
    }
    std::vector<float> walls;
    if (const AbstractRoomController* room = BaseEditorView::ViewRoom())
        for (const auto& side : room->WallSides())
            if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
                walls.push_back(VectorUtils::GetAngle(kRight, face->End3() - face->Start3()));
    const float wanted = WrapDegrees(sense_ * before + waiting_ + degrees);
    const float shown = Snap(wanted, walls).value_or(wanted);
    // With a wall at 10, a wanted 98 is shown as 100 and leaves -2. Another 3 make 101, still
    // shown as 100, and leave 1.
    waiting_ = wanted - shown;
    history_->OpenTransaction();
    item_->SetRotation(WrapDegrees(sense_ * shown));
    history_->CommitTransaction();  // so that it is seen
}

// A second call does nothing and doesn't raise Ended again.
void RotateAction::End() {
    if (!std::exchange(isOpen_, false)) return;
    if (auto* shown = AbstractController::For<DraggableFurnitureController>(item_.Get())) shown->EndRotate();
    // Taken before the commit, since only a higher count afterwards shows that a step was
    // recorded.
    const int before = history_->Count();
    history_->CommitTransaction();
    count_ = history_->Count();
    step_ = count_ > before ? history_->Steps().back() : nullptr;
    endedAt_ = Frame::Now();
    Ended.Raise();
}

bool RotateAction::GoesOn() const {
    if (isOpen_) return true;
    const SelectionManager* selection = EditorHelper::Selection();
    // After an undo and another change the count can be the same again, so the step itself is
    // compared too.
    return selection && selection->Get() == item_ && Frame::Now() - endedAt_ < kPause && history_->Count() == count_ &&
           (!step_ || IsNewest());
}

bool RotateAction::IsNewest() const { return step_ && history_->CanUndo() && history_->Steps().back() == step_; }

std::optional<float> RotateAction::Snap(float degrees, const std::vector<float>& walls) {
    std::optional<float> nearest;
    for (const float wall : walls) {
        // Signed way from the nearest quarter turn off the wall, between -45 and 45.
        const float off = std::remainder(degrees - wall, 90.f);
        // The limit is 3 degrees at first, then the best distance so far; at a tie the earlier
        // wall stays.
        if (std::abs(off) < (nearest ? std::abs(degrees - *nearest) : 3)) nearest = degrees - off;
    }
    return nearest;
}

}  // namespace app
