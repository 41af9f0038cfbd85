#include "engine/light/Tracer.h"

namespace engine {

namespace {

constexpr int kMostTurns = 64, kSureTurns = 3;
constexpr float kGap = 1e-4f;      // metres: from a surface to where rays leave it
constexpr float kCertain = 1e9f;   // the likelihood of the only way there is
constexpr float kLeastBlur = .3f;  // of what isn't seen itself

// Of two ways to find the same light, each counts as much as it is likely to find it.
float Weight(float likelihood, float other) {
    const float square = likelihood * likelihood;
    return square / (square + other * other);
}

}  // namespace

Look& Look::operator+=(const Look& other) {
    shown += other.shown, matt += other.matt, shine += other.shine, color += other.color;
    normal += other.normal, place += other.place, distance += other.distance, surfaces += other.surfaces;
    reflected += other.reflected, nothing += other.nothing, rays += other.rays;
    return *this;
}

struct Tracer::Path {
    Ray ray;
    // Which shares of the light found from here on go into these parts of the look. Before the first surface that
    // scatters light all is in `matt`.
    Vec3 matt{1}, shine{0};
    LitScene::For whom = LitScene::For::Eye;
    bool isReflection = false;  // of something that is more than a mirror
    bool isLit = true;          // false: ends on the first surface that scatters light
    float length = 0;
    // Where the ray's way was chosen, and how likely that was, per steradian.
    Vec3 start = ray.origin;
    float likelihood = kCertain;

    bool IsSeen() const { return whom != LitScene::For::Light; }
    bool IsOver() const { return matt + shine == Vec3(0); }
    void Scale(Vec3 share) { matt *= share, shine *= share; }
    void Add(Vec3 light, Look& look) const { look.matt += matt * light, look.shine += shine * light; }
    void Leave(const RayEnd& end, Vec3 way) {
        ray = {end.place + end.face * (glm::dot(way, end.face) > 0 ? kGap : -kGap), way};
    }
};

Look Tracer::Follow(const Ray& ray, Chance& chance) const { return Follow(Path{ray}, chance); }

Look Tracer::See(const Ray& ray, Chance& chance) const {
    Path path{ray};
    path.isLit = false;
    return Follow(path, chance);
}

Look Tracer::Follow(Path path, Chance& chance) const {
    Look look;
    for (int turn = 0; turn < kMostTurns && !path.IsOver(); turn++) {
        const auto end = scene_.Find(path.ray, path.whom);
        look.rays++;
        if (!end) {
            AddSky(path, look);
            break;
        }
        path.length += end->distance;
        Skin skin = end->surface->At(end->uv);
        if (end->isCut) skin = {.glow = skin.matt};  // no light comes there
        AddGlow(*end, skin, path, look);
        // Nobody misses the sharp glints that smooth things throw about, but everybody would see their noise.
        if (!path.IsSeen() && skin.clear == Vec3(0)) skin.blur = std::max(skin.blur, kLeastBlur);
        if (IsSentOn(*end, skin, path, chance) || path.IsOver()) continue;
        Scatter(*end, skin, path, look, chance);
        if (turn < kSureTurns) continue;
        const Vec3 rest = path.matt + path.shine;
        const float goesOn = std::min(std::max({rest.x, rest.y, rest.z}), .95f);
        if (chance.One() >= goesOn) break;
        path.Scale(Vec3(1 / goesOn));
    }
    look.reflected = path.isReflection;
    return look;
}

void Tracer::AddSky(const Path& path, Look& look) const {
    const Vec3 way = path.ray.direction;
    if (path.IsSeen() && path.length == 0 && !illumination_.isSkySeen) look.nothing = 1;
    else if (path.IsSeen()) look.shown += path.matt * illumination_.Seen(way);
    else path.Add(illumination_.From(way) * Weight(path.likelihood, sources_.LikelihoodOfSky(path.start, way)), look);
}

void Tracer::AddGlow(const RayEnd& end, const Skin& skin, const Path& path, Look& look) const {
    if (path.IsSeen()) look.shown += path.matt * skin.glow;
    else if (end.surface->IsPicture()) path.Add(skin.glow, look);
    else if (end.surface->Glows())
        path.Add(sources_.LightOf(end) * Weight(path.likelihood, sources_.LikelihoodOfLamp(path.start, end)), look);
}

bool Tracer::IsSentOn(const RayEnd& end, const Skin& skin, Path& path, Chance& chance) const {
    const float slant = std::max(-glm::dot(path.ray.direction, end.normal), 0.f);
    const Vec3 reflected = skin.IsMirror() ? skin.Reflected(slant) : Vec3(0), passed = skin.Passed(slant);
    const Vec3 left = Vec3(1) - reflected, scattered = skin.IsMirror() ? skin.matt * left : skin.matt + skin.shine;
    const float mirror = Brightness(reflected), glass = Brightness(passed), surface = Brightness(scattered);
    const float total = mirror + glass + surface, which = chance.One() * total;
    if (which >= mirror + glass) {
        path.Scale(surface > 0 ? left * (total / surface) : Vec3(0));
        return false;
    }
    if (which >= mirror) {
        path.Scale(passed * (total / glass));
        path.Leave(end, path.ray.direction);
        return true;
    }
    path.Scale(reflected * (total / mirror));
    path.Leave(end, glm::reflect(path.ray.direction, end.normal));
    path.start = end.place, path.likelihood = kCertain;
    if (path.IsSeen()) path.whom = LitScene::For::Mirror, path.isReflection |= mirror < total / 2;
    return true;
}

void Tracer::Scatter(const RayEnd& end, const Skin& skin, Path& path, Look& look, Chance& chance) const {
    const Scattering scattering(skin, end.normal, -path.ray.direction);
    if (path.IsSeen() && !path.isReflection) {
        look.color = path.matt * scattering.Matt();
        look.normal = end.normal, look.place = end.place, look.distance = path.length, look.surfaces = 1;
    }
    if (!path.isLit) return path.Scale(Vec3(0));
    const Scattering::Shares direct = Direct(end, scattering, path, look, chance);
    const Vec3 way = scattering.Choose(chance);
    const float likelihood = way == Vec3(0) ? 0 : scattering.Likelihood(way);
    const Scattering::Shares further = likelihood > 0 ? scattering.From(way) / likelihood : Scattering::Shares();
    if (!path.IsSeen()) {
        path.Add(direct.Sum(), look);
        path.Scale(further.Sum());
    } else if (path.isReflection) {
        look.shine += path.matt * direct.Sum();
        path.shine = path.matt * further.Sum(), path.matt = Vec3(0);
    } else {
        look.matt += path.matt * direct.matt, look.shine += path.matt * direct.shine;
        path.shine = path.matt * further.shine, path.matt *= further.matt;
    }
    path.whom = LitScene::For::Light;
    path.Leave(end, way);
    path.start = end.place, path.likelihood = likelihood;
}

Scattering::Shares Tracer::Direct(const RayEnd& end, const Scattering& scattering, const Path& path, Look& look,
                                  Chance& chance) const {
    Scattering::Shares sum;
    const auto add = [&](const Sources::Beam& beam, float mattWeight, float shineWeight) {
        const Scattering::Shares shares = scattering.From(beam.way);
        if (shares.Sum() == Vec3(0) || beam.light == Vec3(0)) return;
        Path toSource{};
        toSource.Leave(end, beam.way);
        const Vec3 light = beam.light * scene_.Passage(toSource.ray, beam.distance) / beam.likelihood;
        look.rays++;
        sum.matt += shares.matt * light * mattWeight, sum.shine += shares.shine * light * shineWeight;
    };
    // Where light was looked for before, this spot in the sun may have been found as a source.
    if (const auto sun = sources_.Sun(end.place, chance))
        add(*sun, Weight(path.likelihood, sources_.LikelihoodOfSunSpot(path.start, end)), 1);
    for (const auto& beam : {sources_.Choose(end.place, chance), sources_.ChooseSunSpot(end.place, chance)})
        if (beam && beam->likelihood > 0) {
            const float weight = Weight(beam->likelihood, scattering.Likelihood(beam->way));
            add(*beam, weight, weight);
        }
    return sum;
}

}  // namespace engine
