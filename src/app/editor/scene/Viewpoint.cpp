/*
 * Answers questions about the main camera's place and, while a Notes object exists, records in it
 * the smallest distance to a different answer. Travelled supplies the matching measure of
 * movement, to be compared with that slack.
 */
#include "app/editor/scene/Viewpoint.h"

#include <algorithm>
#include <utility>

#include "engine/scene/Camera.h"

namespace app {

namespace {

Viewpoint::Notes* notes = nullptr;

// `distance` from where the answer changes; positive for yes.
bool Answer(float distance, double Viewpoint::Way::*direction) {
    // Without a camera the distance is 0, which leaves no slack at all.
    if (notes) notes->slack.*direction = std::min(notes->slack.*direction, double(std::abs(distance)));
    return distance > 0;
}

}  // namespace

// The newest one collects and the one before is put back at its end, so they must end in reverse
// order, as local variables do.
Viewpoint::Notes::Notes() : outer_(std::exchange(notes, this)) {}
Viewpoint::Notes::~Notes() { notes = outer_; }

bool Viewpoint::IsAbove(float height) {
    const Camera* camera = Camera::Main();
    return Answer(camera ? camera->Owner().Position().y - height : 0, &Way::upright);
}

bool Viewpoint::IsBelow(float height) {
    const Camera* camera = Camera::Main();
    return Answer(camera ? height - camera->Owner().Position().y : 0, &Way::upright);
}

bool Viewpoint::IsBefore(const engine::Plane& plane, float behindCamera) {
    const Camera* camera = Camera::Main();
    if (!camera) return Answer(0, &Way::any);
    return Answer(plane.DistanceTo(camera->Owner().Position() - camera->Owner().Forward() * behindCamera), &Way::any);
}

bool Viewpoint::IsFartherThan(float metres, Vec3 point) {
    const Camera* camera = Camera::Main();
    return Answer(camera ? glm::distance(camera->Owner().Position(), point) - metres : 0, &Way::any);
}

Viewpoint::Way Viewpoint::Travelled() {
    static Way way;
    static Vec3 position(0), forward(0);
    if (const Camera* camera = Camera::Main()) {
        const Vec3 step = camera->Owner().Position() - position, turn = camera->Owner().Forward() - forward;
        // Turning right round changes the forward vector by 2, which counts as 2 * .2 = .4 metres.
        const float length = glm::length(step) + glm::length(turn) * Behind;
        // Once added, a NaN would stay in the sums for good.
        if (!std::isfinite(length)) return way;
        way.any += length, way.upright += std::abs(step.y);
        position = camera->Owner().Position(), forward = camera->Owner().Forward();
    }
    return way;
}

}  // namespace app
