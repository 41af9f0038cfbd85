/*
 * Gathers what gives light in a scene, then offers beams towards it, chosen by chance and paired
 * with their likelihood. The constructor enters the openings into the promises, then the lamps,
 * and lastly sends sun rays through the openings and keeps the spots they light; after that the
 * members are only read. A lamp's index among the promises is therefore its own plus the number of
 * openings. Choose and ChooseSunSpot have counterparts that give the likelihood of a way found
 * otherwise, so the arithmetic of each pair must stay the same.
 */
#include "engine/light/Sources.h"

#include <algorithm>
#include <numeric>

namespace engine {

namespace {

// How far along the ray it passes through the opening.
std::optional<float> Crossed(const Illumination::Opening& opening, const Ray& ray) {
    const Vec3 inward = glm::cross(opening.right, opening.up);
    const float steep = glm::dot(ray.direction, inward);
    if (steep == 0) return {};
    const float distance = glm::dot(opening.middle - ray.origin, inward) / steep;
    const Vec3 at = ray.At(distance) - opening.middle;
    // `at` and `side` are compared along `side`, without a root: for a side of 2 m, a point 1.5 m
    // along gives 3 <= 4 and is inside, one at 2.5 m gives 5 and is not. The sides must be at
    // right angles for this.
    const auto isWithin = [&](Vec3 side) { return std::abs(glm::dot(at, side)) <= glm::dot(side, side); };
    if (distance <= 0 || !isWithin(opening.right) || !isWithin(opening.up)) return {};
    return distance;
}

// The sides reach from the middle to the edge, hence the 4: sides of 1 m and .5 m make 2 square
// metres.
float AreaOf(const Illumination::Opening& opening) { return 4 * glm::length(glm::cross(opening.right, opening.up)); }

// Of one point among all on a surface, seen from a distance and at an angle.
float PerSteradian(float likelihoodPerArea, float distance, float slant) {
    // A patch looks smaller from afar or aslant, so its likelihood crowds into a narrower angle:
    // .5 per square metre, 2 m away with a slant of .5, becomes .5 * 4 / .5 = 4. The lower bound
    // keeps a surface seen edge-on from dividing by zero.
    return likelihoodPerArea * distance * distance / std::max(std::abs(slant), 1e-5f);
}

}  // namespace

Sources::Sources(const LitScene& scene, const Illumination& illumination) : scene_(scene), illumination_(illumination) {
    // The openings must come before the lamps, as Choose tells the two apart by index.
    for (const auto& opening : illumination.openings)
        promises_.Add(opening.middle, Brightness(illumination.sky) * AreaOf(opening),
                      glm::length(opening.right) + glm::length(opening.up));
    if (illumination.lamps > 0) FindLamps();
    // Without a sun, waysToSun_ and sunSpots_ stay empty, and Sun and ChooseSunSpot return
    // nothing.
    if (illumination.sun == Vec3(0)) return;
    const Quat toSun = LookRotation(illumination.toSun);
    for (uint32_t i = 0; i < 256; i++) {
        const Vec2 point = Chance(1, i).Pair();
        // The root spreads the points evenly over the disc: a quarter of them fall within half its
        // radius, which is a quarter of its area.
        const float turn = 2 * kPi * point.x,
                    reach = std::sqrt(point.y) * std::tan(ToRadians(illumination.sunSize / 2));
        waysToSun_.push_back(glm::normalize(toSun * Vec3(std::cos(turn) * reach, std::sin(turn) * reach, 1)));
    }
    // Has to follow the loop, as it takes its directions from waysToSun_.
    FindSunSpots();
}

void Sources::FindLamps() {
    std::vector<Box> boxes;
    for (uint32_t i = 0; i < scene_.TriangleCount(); i++) {
        const LitScene::Triangle triangle = scene_.At(i);
        if (!triangle.surface->Glows()) continue;
        // Triangles that share a surface make one lamp, however far apart they are.
        const auto [found, isNew] = lampOf_.try_emplace(triangle.surface, lamps_.size());
        if (isNew) lamps_.emplace_back(), boxes.emplace_back();
        Lamp& lamp = lamps_[found->second];
        const float area = glm::length(glm::cross(triangle.b - triangle.a, triangle.c - triangle.a)) / 2;
        lamp.triangles.push_back(i);
        // Running sums, so that Choose can search them: triangles of 2, 3 and 1 square metres are
        // kept as 2, 5, 6.
        lamp.areas.push_back(area + (lamp.areas.empty() ? 0 : lamp.areas.back()));
        // The glow in the middle of the triangle stands for all of it, weighted by area.
        lamp.light += triangle.surface->At(scene_.UvAt(i, Vec2(1 / 3.f))).glow *
                      (area * illumination_.lamps * triangle.surface->Strength());
        for (const Vec3 corner : {triangle.a, triangle.b, triangle.c}) boxes[found->second].Grow(corner);
    }
    for (size_t i = 0; i < lamps_.size(); i++) {
        // Promises want brightness times area, so this comes before the division that turns the
        // sum into the lamp's mean light.
        promises_.Add(boxes[i].Center(), Brightness(lamps_[i].light), glm::length(boxes[i].Extents()));
        lamps_[i].light /= std::max(lamps_[i].areas.back(), 1e-9f);
    }
}

// Lets the sun's rays in through the openings, as many as there is light.
void Sources::FindSunSpots() {
    constexpr uint32_t kRays = 1 << 13;
    float area = 0;
    std::vector<float> areas;
    // Running sums again, here of each opening's area as the sun sees it, so that every square
    // metre across the rays gets as many of them.
    for (const auto& opening : illumination_.openings)
        areas.push_back(area += 4 * std::abs(glm::dot(glm::cross(opening.right, opening.up), illumination_.toSun)));
    if (area == 0) return;
    for (uint32_t i = 0; i < kRays; i++) {
        Chance chance(0, i);
        const size_t which = size_t(std::ranges::upper_bound(areas, chance.One() * area) - areas.begin());
        const auto& opening = illumination_.openings[std::min(which, areas.size() - 1)];
        const Vec2 point = chance.Pair() * 2.f - 1.f;
        const Vec3 start = opening.middle + opening.right * point.x + opening.up * point.y,
                   toSun = waysToSun_[i % waysToSun_.size()];
        // Another part of the home may stand before the window.
        Vec3 light = illumination_.sun * scene_.Passage({start, toSun}, 1e3f);
        // Follows the light inwards from the opening. Each surface that scatters some of it leaves
        // a spot, and what passes through goes on to the next, for at most eight surfaces.
        Ray ray{start, -toSun};
        for (int panes = 0; panes < 8 && light != Vec3(0); panes++) {
            const auto end = scene_.Find(ray, LitScene::For::Light);
            if (!end) break;
            const Skin skin = end->surface->At(end->uv);
            const float slant = -glm::dot(ray.direction, end->face);
            // What a matt surface sends in each direction: its colour, less what the shine takes,
            // times the light falling on it at this angle, over pi.
            const Vec3 reflected = skin.matt * (Vec3(1) - skin.shine) * light *
                                   (std::max(-glm::dot(ray.direction, end->normal), 0.f) / kPi);
            if (reflected != Vec3(0))
                sunSpots_.push_back(
                    {end->place, end->face, reflected * (1 - skin.translucency), reflected * skin.translucency});
            light *= skin.Passed(slant);
            // Starts just behind the face, or the ray could find the same one again.
            ray.origin = end->place - end->face * 1e-4f;
        }
    }
    // Rays per square metre, shared among the spots, as each is equally likely to be picked: 8192
    // rays over 4 square metres that left 4096 spots give .5.
    spotsPerArea_ = float(kRays) / (float(std::max<size_t>(sunSpots_.size(), 1)) * area);
}

// ---- Promises --------------------------------------------------------------------------------------------------

void Sources::Promises::Add(Vec3 middle, float power, float size) {
    const size_t lane = count_++ % kLanes;
    // Unused lanes have no power but still need a size, or a place at the origin would divide zero
    // by zero.
    if (lane == 0) blocks_.emplace_back().size.fill(1);
    Block& block = blocks_.back();
    block.x[lane] = middle.x, block.y[lane] = middle.y, block.z[lane] = middle.z;
    block.power[lane] = power, block.size[lane] = std::max(size * size, 1e-9f);
}

Sources::Promises::Lanes Sources::Promises::Block::Of(Vec3 place) const {
    Lanes promises;
    for (size_t i = 0; i < kLanes; i++) {
        const float right = x[i] - place.x, up = y[i] - place.y, ahead = z[i] - place.z;
        // Falls with the square of the distance but stays finite inside the source: power 8 and
        // size 1 promise 4 at 1 m and 8 at the middle.
        promises[i] = power[i] / (right * right + up * up + ahead * ahead + size[i]);
    }
    return promises;
}

float Sources::Promises::Total(Vec3 place) const {
    Lanes sums{};
    for (const Block& block : blocks_) {
        const Lanes promises = block.Of(place);
        for (size_t i = 0; i < kLanes; i++) sums[i] += promises[i];
    }
    return std::accumulate(sums.begin(), sums.end(), 0.f);
}

// Takes off the promises passed on the way, so `sum` ends as the part within the source found: of
// promises 3, 5 and 2, a sum of 6 finds the second and leaves 3. There must be at least one
// source.
size_t Sources::Promises::Find(Vec3 place, float& sum) const {
    size_t source = 0;
    // Whole blocks are skipped first, but never the last one.
    for (; source + kLanes < count_; source += kLanes) {
        const Lanes promises = blocks_[source / kLanes].Of(place);
        const float all = std::accumulate(promises.begin(), promises.end(), 0.f);
        if (sum < all) break;
        sum -= all;
    }
    for (const float promise : blocks_[source / kLanes].Of(place)) {
        // Total adds in another order, so rounding may leave `sum` a little too large; the last
        // source then takes it.
        if (sum < promise || source + 1 == count_) break;
        sum -= promise, source++;
    }
    return source;
}

// ---- Sky and lamps ---------------------------------------------------------------------------------------------

std::optional<Sources::Beam> Sources::Choose(Vec3 place, Chance& chance) const {
    if (promises_.Count() == 0) return {};
    const float total = promises_.Total(place);
    float rest = chance.One() * total;
    const size_t source = promises_.Find(place, rest);
    const Vec2 point = chance.Pair();
    if (source < illumination_.openings.size()) {
        const auto& opening = illumination_.openings[source];
        const Vec3 way = opening.middle + opening.right * (point.x * 2 - 1) + opening.up * (point.y * 2 - 1) - place;
        const float distance = glm::length(way);
        if (distance < 1e-4f) return {};
        // The same way may cross several openings, so the likelihood counts them all and not just
        // the one chosen.
        return Beam{way / distance, 1e3f, illumination_.From(way / distance), LikelihoodOfSky(place, way / distance)};
    }
    const Lamp& lamp = lamps_[source - illumination_.openings.size()];
    const float promise = promises_.Of(source, place), area = lamp.areas.back();
    // What is left of the chance within this lamp picks the triangle by area: 1.5 of a promise of
    // 3, with areas 2, 5, 6, looks for 3 and finds the second.
    const size_t found = size_t(std::ranges::upper_bound(lamp.areas, rest / promise * area) - lamp.areas.begin());
    const auto triangle = scene_.At(lamp.triangles[std::min(found, lamp.triangles.size() - 1)]);
    // The root makes up for the triangle being narrow at `a`, so that points fall evenly over it.
    const float reach = std::sqrt(point.x), b = reach * (1 - point.y), c = reach * point.y;
    const Vec3 way = triangle.a * (1 - reach) + triangle.b * b + triangle.c * c - place;
    const float distance = glm::length(way);
    if (distance < 1e-3f) return {};
    const Vec3 face = glm::normalize(glm::cross(triangle.b - triangle.a, triangle.c - triangle.a));
    // Stops just short of the lamp, which would otherwise stand in its own way.
    return Beam{way / distance, distance * .999f, lamp.light,
                PerSteradian(promise / total / area, distance, glm::dot(face, way / distance))};
}

Vec3 Sources::LightOf(const RayEnd& lamp) const {
    const auto found = lampOf_.find(lamp.surface);
    return found == lampOf_.end() ? Vec3(0) : lamps_[found->second].light;
}

float Sources::LikelihoodOfLamp(Vec3 place, const RayEnd& lamp) const {
    const auto found = lampOf_.find(lamp.surface);
    if (found == lampOf_.end()) return 0;
    const Vec3 way = lamp.place - place;
    const float distance = glm::length(way),
                share = promises_.Of(illumination_.openings.size() + found->second, place) / promises_.Total(place);
    // The triangle doesn't matter: picked by area, all points of a lamp are equally likely.
    return PerSteradian(share / lamps_[found->second].areas.back(), distance, glm::dot(lamp.face, way / distance));
}

float Sources::LikelihoodOfSky(Vec3 place, Vec3 way) const {
    float sum = 0;
    for (size_t i = 0; i < illumination_.openings.size(); i++) {
        const auto& opening = illumination_.openings[i];
        if (const auto distance = Crossed(opening, {place, way}))
            sum += PerSteradian(promises_.Of(i, place) / AreaOf(opening), *distance,
                                glm::dot(way, glm::normalize(glm::cross(opening.right, opening.up))));
    }
    // Where no opening is crossed this also avoids dividing by the total of no sources.
    return sum == 0 ? 0 : sum / promises_.Total(place);
}

// ---- The sun ---------------------------------------------------------------------------------------------------

std::optional<Sources::Beam> Sources::Sun(Vec3 place, Chance& chance) const {
    if (waysToSun_.empty()) return {};
    const Vec3 way = waysToSun_[size_t(chance.One() * float(waysToSun_.size()))];
    // Without openings nothing holds the sun back here; with some, the way must cross one.
    if (!illumination_.openings.empty() && std::ranges::none_of(illumination_.openings, [&](const auto& each) {
            return Crossed(each, {place, way}).has_value();
        }))
        return {};
    // The sun's light is what falls on a surface facing it, as in FindSunSpots, and not light per
    // steradian; hence a likelihood of 1.
    return Beam{way, 1e3f, illumination_.sun, 1};
}

std::optional<Sources::Beam> Sources::ChooseSunSpot(Vec3 place, Chance& chance) const {
    if (sunSpots_.empty()) return {};
    const SunSpot& spot = sunSpots_[size_t(chance.One() * float(sunSpots_.size()))];
    const Vec3 way = spot.place - place;
    const float distance = glm::length(way), slant = -glm::dot(way, spot.face) / distance;
    if (distance < 1e-3f) return {};
    // A surface aslant to the sun gets fewer spots per square metre of its own, by the cosine.
    const float likelihood = spotsPerArea_ * glm::dot(spot.face, illumination_.toSun);
    return Beam{way / distance, distance * .999f, slant > 0 ? spot.light : spot.lightBehind,
                PerSteradian(likelihood, distance, slant)};
}

// Which side the face points to makes no difference, as both cosines lose their sign. The caller
// must know that the sun reaches the spot, which isn't tested here.
float Sources::LikelihoodOfSunSpot(Vec3 place, const RayEnd& spot) const {
    const Vec3 way = spot.place - place;
    const float distance = glm::length(way);
    return PerSteradian(spotsPerArea_ * std::abs(glm::dot(spot.face, illumination_.toSun)), distance,
                        glm::dot(spot.face, way) / distance);
}

}  // namespace engine
