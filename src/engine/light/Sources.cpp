#include "engine/light/Sources.h"

#include <algorithm>

namespace engine {

namespace {

// How far along the ray it passes through the opening.
std::optional<float> Crossed(const Illumination::Opening& opening, const Ray& ray) {
    const Vec3 inward = glm::cross(opening.right, opening.up);
    const float steep = glm::dot(ray.direction, inward);
    if (steep == 0) return {};
    const float distance = glm::dot(opening.middle - ray.origin, inward) / steep;
    const Vec3 at = ray.At(distance) - opening.middle;
    const auto isWithin = [&](Vec3 side) { return std::abs(glm::dot(at, side)) <= glm::dot(side, side); };
    if (distance <= 0 || !isWithin(opening.right) || !isWithin(opening.up)) return {};
    return distance;
}

float AreaOf(const Illumination::Opening& opening) { return 4 * glm::length(glm::cross(opening.right, opening.up)); }

// Of one point among all on a surface, seen from a distance and at an angle.
float PerSteradian(float likelihoodPerArea, float distance, float slant) {
    return likelihoodPerArea * distance * distance / std::max(std::abs(slant), 1e-5f);
}

}  // namespace

Sources::Sources(const LitScene& scene, const Illumination& illumination) : scene_(scene), illumination_(illumination) {
    for (const auto& opening : illumination.openings)
        sources_.push_back({opening.middle, Brightness(illumination.sky) * AreaOf(opening),
                            glm::length(opening.right) + glm::length(opening.up)});
    if (illumination.lamps > 0) FindLamps();
    if (illumination.sun == Vec3(0)) return;
    const Quat toSun = LookRotation(illumination.toSun);
    for (uint32_t i = 0; i < 256; i++) {
        const Vec2 point = Chance(1, i).Pair();
        const float turn = 2 * kPi * point.x,
                    reach = std::sqrt(point.y) * std::tan(ToRadians(illumination.sunSize / 2));
        waysToSun_.push_back(glm::normalize(toSun * Vec3(std::cos(turn) * reach, std::sin(turn) * reach, 1)));
    }
    FindSunSpots();
}

void Sources::FindLamps() {
    std::vector<Box> boxes(sources_.size());
    for (uint32_t i = 0; i < scene_.TriangleCount(); i++) {
        const LitScene::Triangle triangle = scene_.At(i);
        if (!triangle.surface->Glows()) continue;
        const auto [lamp, isNew] = lampOf_.try_emplace(triangle.surface, sources_.size());
        if (isNew) sources_.emplace_back(), boxes.emplace_back();
        Source& source = sources_[lamp->second];
        const float area = glm::length(glm::cross(triangle.b - triangle.a, triangle.c - triangle.a)) / 2;
        source.triangles.push_back(i);
        source.areas.push_back(area + (source.areas.empty() ? 0 : source.areas.back()));
        source.light += triangle.surface->At(scene_.UvAt(i, Vec2(1 / 3.f))).glow * (area * illumination_.lamps);
        for (const Vec3 corner : {triangle.a, triangle.b, triangle.c}) boxes[lamp->second].Grow(corner);
    }
    for (size_t i = illumination_.openings.size(); i < sources_.size(); i++) {
        Source& source = sources_[i];
        source.middle = boxes[i].Center(), source.size = glm::length(boxes[i].Extents());
        source.power = Brightness(source.light);
        source.light /= std::max(source.areas.back(), 1e-9f);
    }
}

// Lets the sun's rays in through the openings, as many as there is light.
void Sources::FindSunSpots() {
    constexpr uint32_t kRays = 1 << 13;
    float area = 0;
    std::vector<float> areas;
    for (const auto& opening : illumination_.openings)
        areas.push_back(area += 4 * std::abs(glm::dot(glm::cross(opening.right, opening.up), illumination_.toSun)));
    if (area == 0) return;
    for (uint32_t i = 0; i < kRays; i++) {
        Chance chance(0, i);
        const size_t which = size_t(std::ranges::upper_bound(areas, chance.One() * area) - areas.begin());
        const auto& opening = illumination_.openings[std::min(which, areas.size() - 1)];
        const Vec2 point = chance.Pair() * 2.f - 1.f;
        Ray ray{opening.middle + opening.right * point.x + opening.up * point.y, -waysToSun_[i % waysToSun_.size()]};
        Vec3 light = illumination_.sun;
        for (int panes = 0; panes < 8; panes++) {
            const auto end = scene_.Find(ray, LitScene::For::Light);
            if (!end) break;
            const Skin skin = end->surface->At(end->uv);
            const float slant = -glm::dot(ray.direction, end->face);
            const Vec3 reflected = skin.matt * (Vec3(1) - skin.shine) * light *
                                   (std::max(-glm::dot(ray.direction, end->normal), 0.f) / kPi);
            if (reflected != Vec3(0))
                sunSpots_.push_back(
                    {end->place, end->face, reflected * (1 - skin.translucency), reflected * skin.translucency});
            light *= skin.Passed(slant);
            if (light == Vec3(0)) break;
            ray.origin = end->place - end->face * 1e-4f;
        }
    }
    spotsPerArea_ = float(kRays) / (float(std::max<size_t>(sunSpots_.size(), 1)) * area);
}

std::optional<Sources::Beam> Sources::ChooseSunSpot(Vec3 place, Chance& chance) const {
    if (sunSpots_.empty()) return {};
    const SunSpot& spot = sunSpots_[size_t(chance.One() * float(sunSpots_.size()))];
    const Vec3 way = spot.place - place;
    const float distance = glm::length(way), slant = -glm::dot(way, spot.face) / distance;
    if (distance < 1e-3f) return {};
    const float likelihood = spotsPerArea_ * glm::dot(spot.face, illumination_.toSun);
    return Beam{way / distance, distance * .999f, slant > 0 ? spot.light : spot.lightBehind,
                PerSteradian(likelihood, distance, slant)};
}

float Sources::LikelihoodOfSunSpot(Vec3 place, const RayEnd& spot) const {
    const Vec3 way = spot.place - place;
    const float distance = glm::length(way);
    return PerSteradian(spotsPerArea_ * std::abs(glm::dot(spot.face, illumination_.toSun)), distance,
                        glm::dot(spot.face, way) / distance);
}

float Sources::Source::Promise(Vec3 place) const {
    const Vec3 way = middle - place;
    return power / (glm::dot(way, way) + size * size);
}

float Sources::TotalPromise(Vec3 place) const {
    float sum = 0;
    for (const Source& source : sources_) sum += source.Promise(place);
    return sum;
}

std::optional<Sources::Beam> Sources::Choose(Vec3 place, Chance& chance) const {
    if (sources_.empty()) return {};
    const float total = TotalPromise(place);
    float which = chance.One() * total;
    size_t index = 0;
    while (index + 1 < sources_.size() && which >= sources_[index].Promise(place))
        which -= sources_[index++].Promise(place);
    const Source& source = sources_[index];
    const float share = source.Promise(place) / total;
    const Vec2 point = chance.Pair();
    if (source.triangles.empty()) {
        const auto& opening = illumination_.openings[index];
        const Vec3 way = opening.middle + opening.right * (point.x * 2 - 1) + opening.up * (point.y * 2 - 1) - place;
        const float distance = glm::length(way);
        if (distance < 1e-4f) return {};
        return Beam{way / distance, 1e3f, illumination_.From(way / distance), LikelihoodOfSky(place, way / distance)};
    }
    const float at = which / source.Promise(place) * source.areas.back();
    const size_t found = size_t(std::ranges::upper_bound(source.areas, at) - source.areas.begin());
    const auto triangle = scene_.At(source.triangles[std::min(found, source.triangles.size() - 1)]);
    const float reach = std::sqrt(point.x), b = reach * (1 - point.y), c = reach * point.y;
    const Vec3 way = triangle.a * (1 - reach) + triangle.b * b + triangle.c * c - place;
    const float distance = glm::length(way);
    if (distance < 1e-3f) return {};
    const Vec3 face = glm::normalize(glm::cross(triangle.b - triangle.a, triangle.c - triangle.a));
    return Beam{way / distance, distance * .999f, source.light,
                PerSteradian(share / source.areas.back(), distance, glm::dot(face, way / distance))};
}

const Sources::Source* Sources::LampOf(const RayEnd& end) const {
    const auto lamp = lampOf_.find(end.surface);
    return lamp == lampOf_.end() ? nullptr : &sources_[lamp->second];
}

Vec3 Sources::LightOf(const RayEnd& lamp) const {
    const Source* source = LampOf(lamp);
    return source ? source->light : Vec3(0);
}

float Sources::LikelihoodOfLamp(Vec3 place, const RayEnd& lamp) const {
    const Source* source = LampOf(lamp);
    if (!source) return 0;
    const Vec3 way = lamp.place - place;
    const float distance = glm::length(way);
    return PerSteradian(source->Promise(place) / TotalPromise(place) / source->areas.back(), distance,
                        glm::dot(lamp.face, way / distance));
}

float Sources::LikelihoodOfSky(Vec3 place, Vec3 way) const {
    float sum = 0;
    for (size_t i = 0; i < illumination_.openings.size(); i++) {
        const auto& opening = illumination_.openings[i];
        if (const auto distance = Crossed(opening, {place, way}))
            sum += PerSteradian(sources_[i].Promise(place) / AreaOf(opening), *distance,
                                glm::dot(way, glm::normalize(glm::cross(opening.right, opening.up))));
    }
    return sum == 0 ? 0 : sum / TotalPromise(place);
}

std::optional<Sources::Beam> Sources::Sun(Vec3 place, Chance& chance) const {
    if (waysToSun_.empty()) return {};
    const Vec3 way = waysToSun_[size_t(chance.One() * float(waysToSun_.size()))];
    if (!illumination_.openings.empty() && std::ranges::none_of(illumination_.openings, [&](const auto& each) {
            return Crossed(each, {place, way}).has_value();
        }))
        return {};
    return Beam{way, 1e3f, illumination_.sun, 1};
}

}  // namespace engine
