/*
 * Computes how much light from one way a surface point sends to the eye, and picks ways worth
 * following. The constructor builds axes around the normal and settles the split between matt and
 * glossy; the other methods work in those axes. From gives the light's shares, while Choose and
 * Likelihood belong together: a caller divides by the likelihood of the way chosen, so a change to
 * one needs the same change in the other.
 */
#include "engine/light/Scattering.h"

namespace engine {

Scattering::Scattering(const Skin& skin, Vec3 normal, Vec3 toEye)
    : normal_(normal),
      shine_(skin.IsMirror() ? Vec3(0) : skin.shine),
      translucency_(skin.translucency),
      width_(std::max(skin.blur * skin.blur, .005f)) {
    // Crossing the normal with an axis almost parallel to it would leave nothing to normalize.
    side_ = glm::normalize(std::abs(normal.y) < .9f ? glm::cross(normal, kUp) : glm::cross(normal, kRight));
    ahead_ = glm::cross(normal, side_);
    // Kept above 0 because From and Likelihood divide by it.
    eye_ = {glm::dot(toEye, side_), glm::dot(toEye, ahead_), std::max(glm::dot(toEye, normal_), .001f)};
    // What a surface reflects it can't scatter, and the rougher it is the less it gains at an angle.
    const Vec3 reflected = shine_ + (glm::max(Vec3(1 - skin.blur), shine_) - shine_) * std::pow(1 - eye_.z, 5.f);
    matt_ = skin.matt * (shine_ == Vec3(0) ? Vec3(1) : Vec3(1) - reflected);
    const float matt = Brightness(matt_), gloss = shine_ == Vec3(0) ? 0 : Brightness(reflected);
    // Within .1 and .9 neither kind is starved: gloss .04 beside matt .6 would get .06 and is
    // raised to .1.
    gloss_ = gloss == 0 ? 0 : matt < .001f ? 1 : std::clamp(gloss / (gloss + matt), .1f, .9f);
}

float Scattering::Slopes(float up) const {
    const float square = width_ * width_, spread = up * up * (square - 1) + 1;
    return square / (kPi * spread * spread);
}

float Scattering::Unshaded(float slant) const {
    const float square = width_ * width_;
    return 2 * slant / (slant + std::sqrt(square + (1 - square) * slant * slant));
}

Scattering::Shares Scattering::From(Vec3 way) const {
    const Vec3 light(glm::dot(way, side_), glm::dot(way, ahead_), glm::dot(way, normal_));
    if (light.z <= 0) return {.matt = matt_ * (translucency_ * -light.z / kPi)};
    Shares shares{.matt = matt_ * ((1 - translucency_) * light.z / kPi)};
    if (shine_ == Vec3(0)) return shares;
    const Vec3 half = glm::normalize(light + eye_);
    const Vec3 reflected = shine_ + (Vec3(1) - shine_) * std::pow(1 - glm::dot(half, eye_), 5.f);
    // The light's own slant cancels against the light.z in the usual divisor 4 * light.z * eye_.z.
    shares.shine = reflected * (Slopes(half.z) * Unshaded(light.z) * Unshaded(eye_.z) / (4 * eye_.z));
    return shares;
}

Vec3 Scattering::Choose(Chance& chance) const {
    const float which = chance.One();
    const Vec2 point = chance.Pair();
    const float turn = 2 * kPi * point.x;
    if (which >= gloss_) {
        const float flat = std::sqrt(point.y), up = std::sqrt(1 - point.y);
        // The rest of the same number, stretched back to 0 to 1, picks the side: .8 with a gloss_
        // of .5 becomes .6, which is in front if translucency_ is .5.
        const bool isBehind = (which - gloss_) / (1 - gloss_) < translucency_;
        return ToWorld({flat * std::cos(turn), flat * std::sin(turn), isBehind ? -up : up});
    }
    // One of the tiny mirrors that the eye sees: of a half ball, stretched as the surface is rough.
    const Vec3 stretched = glm::normalize(Vec3(eye_.x * width_, eye_.y * width_, eye_.z));
    const float flat = stretched.x * stretched.x + stretched.y * stretched.y;
    const Vec3 side = flat > 1e-7f ? Vec3(-stretched.y, stretched.x, 0) / std::sqrt(flat) : kRight;
    const Vec3 ahead = glm::cross(stretched, side);
    const float reach = std::sqrt(point.y), x = reach * std::cos(turn), share = (1 + stretched.z) / 2;
    // Squeezes the disc into the part of the half ball that shows from the eye. Seen from straight
    // above, share is 1 and nothing changes.
    const float y = glm::mix(std::sqrt(1 - x * x), reach * std::sin(turn), share);
    const Vec3 ball = side * x + ahead * y + stretched * std::sqrt(std::max(0.f, 1 - x * x - y * y));
    const Vec3 mirror = glm::normalize(Vec3(ball.x * width_, ball.y * width_, std::max(1e-6f, ball.z)));
    const Vec3 way = glm::reflect(-eye_, mirror);
    return way.z > 0 ? ToWorld(way) : Vec3(0);
}

float Scattering::Likelihood(Vec3 way) const {
    const Vec3 light(glm::dot(way, side_), glm::dot(way, ahead_), glm::dot(way, normal_));
    const float matt = (1 - gloss_) * std::abs(light.z) / kPi;
    if (light.z <= 0) return matt * translucency_;
    if (gloss_ == 0) return matt * (1 - translucency_);
    const Vec3 half = glm::normalize(light + eye_);
    // Either branch of Choose can yield this way, so their odds add up. Turning a mirror's odds
    // into those of the reflected way cancels the angle between half and eye_.
    return matt * (1 - translucency_) + gloss_ * Slopes(half.z) * Unshaded(eye_.z) / (4 * eye_.z);
}

}  // namespace engine
