#include "app/editor/input/RotateAction.h"

namespace app {

std::optional<RotateAction> RotateAction::OfSelection() { return {}; }
void RotateAction::Add(float) {}
void RotateAction::End() {}

}  // namespace app
