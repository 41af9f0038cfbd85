#include "app/editor/plan2d/PlanGrid.h"

#include <algorithm>

#include "app/editor/scene/Layers.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/ui/GuiUtils.h"

namespace app {

namespace {

constexpr float kYard = .9144f, kLeastCell = 22;  // kLeastCell: interface units
constexpr float kBehind = 2;                      // metres: behind what one sees through the windows of a wall

}  // namespace

void PlanGrid::Show(const Camera& camera, Vec3 corner) {
    float cell = GuiUtils::UseInches() ? kYard : 1;
    for (int step = 0; cell < kLeastCell * PlanDrawing::Unit(); step++) cell *= step % 2 == 0 ? 5 : 2;
    const float reach = camera.orthographicSize * std::max(1.f, camera.Aspect());
    const int lines = int(reach / cell) + 2;
    if (!object_) {
        object_ = SceneObject::Create("objGrid");
        object_->SetLayer(Layers::Background2D);
        cell_ = 0;
    }
    if (cell != cell_ || lines > lines_ || lines < lines_ / 3) Draw(cell, lines + lines / 3);

    // Only whole cells away from the corner, so that it seems to stand still while the camera moves.
    const SceneObject& eye = camera.Owner();
    const Vec3 way = eye.Position() - corner;
    const Vec2 cells = glm::round(Vec2(glm::dot(way, eye.Right()), glm::dot(way, eye.Up())) / cell);
    const Vec3 place = corner + eye.Forward() * kBehind + (eye.Right() * cells.x + eye.Up() * cells.y) * cell;
    const Quat turn = eye.Rotation() * FromEuler(-90, 0, 0);
    // Any write has the plan drawn anew, and then it never grows fine.
    if (object_->Position() != place) object_->SetPosition(place);
    if (object_->Rotation() != glm::normalize(turn)) object_->SetRotation(turn);
}

void PlanGrid::Hide() {
    if (object_) object_->Destroy();
    object_ = nullptr;
}

void PlanGrid::Draw(float cell, int lines) {
    cell_ = cell, lines_ = lines;
    const float end = cell * float(lines);
    PlanDrawing drawing;
    for (int i = -lines; i <= lines; i++) {
        const float at = cell * float(i);
        drawing.Line({{at, -end}, {at, end}}, PlanLook::Grid, PlanLook::GridLine);
        drawing.Line({{-end, at}, {end, at}}, PlanLook::Grid, PlanLook::GridLine);
    }
    drawing.ShowOn(*object_);
}

}  // namespace app
