/*
 * Turns a camera into rays, one for each point of a picture. Of and AllAround fix the kind, the
 * eye and the turn once; At and Spread then only read them, with a way of reckoning for each kind.
 */
#include "engine/light/Lens.h"

namespace engine {

Lens Lens::Of(const Camera& camera, float aspect) {
    Lens lens;
    lens.kind_ = camera.isOrthographic ? Kind::Parallel : Kind::Perspective;
    lens.eye_ = camera.Owner().Position(), lens.turn_ = camera.Owner().Rotation(), lens.near_ = camera.nearClip;
    const float high = camera.isOrthographic ? camera.orthographicSize : std::tan(ToRadians(camera.fieldOfView) / 2);
    lens.reach_ = {high * aspect, high};
    return lens;
}

Lens Lens::AllAround(const Camera& camera) {
    Lens lens;
    lens.kind_ = Kind::AllAround;
    // Only the heading is taken, so the horizon stays level when the camera tilts.
    lens.eye_ = camera.Owner().Position(), lens.turn_ = FromEuler(0, camera.Owner().Euler().y, 0);
    return lens;
}

Ray Lens::At(Vec2 point) const {
    const Vec2 share = point * 2.f - 1.f, aside = share * reach_;
    switch (kind_) {
        case Kind::Parallel: return {eye_ + turn_ * Vec3(aside, near_), turn_ * kForward};
        case Kind::Perspective: {
            const Vec3 way = turn_ * Vec3(aside, 1);
            // `way` is a metre deep before it is normalized, so the start lies on the near plane,
            // even in the corners.
            return {eye_ + way * near_, glm::normalize(way)};
        }
        case Kind::AllAround: break;
    }
    const float across = share.x * kPi, up = share.y * kPi / 2;
    return {eye_, turn_ * Vec3(std::sin(across) * std::cos(up), std::sin(up), std::cos(across) * std::cos(up))};
}

float Lens::Spread(float distance) const {
    switch (kind_) {
        case Kind::Parallel: return 2 * reach_.y;
        case Kind::Perspective: return 2 * reach_.y * distance;
        case Kind::AllAround: break;
    }
    return kPi * distance;
}

}  // namespace engine
