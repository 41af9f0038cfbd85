/*
 * Turns a set of points into segments between each pair, and shows segments as red lines that last
 * until the end of the frame.
 */
#include "app/editor/furniture/GLHelper.h"

#include "engine/base/Routine.h"
#include "engine/scene/Renderers.h"

namespace app {

namespace {

constexpr float kDash = .05f;

// The reference comes by value, so the routine's own copy holds the object across the wait.
Routine DestroyAfterFrame(Ref<SceneObject> object) {
    co_await EndOfFrame();
    object->Destroy();
}

}  // namespace

std::vector<GLHelper::Line> GLHelper::GetAllLineSegments(const std::vector<Vec3>& points, bool isDashed) {
    std::vector<Line> lines;
    for (size_t i = 0; i < points.size(); i++)
        for (size_t k = i + 1; k < points.size(); k++) {
            const Vec3 from = points[i], way = points[k] - from;
            const float length = glm::length(way), step = isDashed ? kDash : length;
            // Undashed, the step is the whole length and one pass is made. Two equal points have
            // length 0 and get no pass, so nothing is divided by 0. Dashed, .12 m gives 0 to .05
            // and .1 to .12.
            for (float at = 0; at < length; at += 2 * step)
                lines.push_back({from + way * (at / length), from + way * std::min((at + step) / length, 1.f)});
        }
    return lines;
}

void GLHelper::DrawLines(const std::vector<Line>& lines) {
    static auto* material = new Ref<Material>(Make<Material>("Sprites/Default"));
    const auto all = SceneObject::Create("GLHelper");
    for (const Line& line : lines) {
        auto* renderer = SceneObject::Create("line", all.Get())->Add<LineRenderer>();
        renderer->SetPoints(line);
        renderer->SetColors({1, 0, 0}, {1, 0, 0});
        renderer->SetSharedMaterial(*material);
    }
    StartRoutine(*all, DestroyAfterFrame(all));
}

}  // namespace app
