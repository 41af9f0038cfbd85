/*
 * Turns the scene's lights and a Daylight into what the graphics library shines with. Update()
 * compares the active lights with the last list and rebuilds the point lamps when it differs.
 * Shine() then aims the sun for one picture, lets the point lamps in or out, and folds directional
 * lamps into the light from all around. All of this shares one Parts, made on first use. Clearing
 * its `around`, as Update() and UpdateProbe() do, tells the next Shine() to build that light
 * again.
 */
#include "engine/render/Lighting.h"

#include <filament/IndirectLight.h>
#include <filament/LightManager.h>
#include <filament/Scene.h>
#include <filament/Texture.h>
#include <image/KtxUtility.h>
#include <shaders.h>

#include <array>
#include <memory>
#include <vector>

#include "engine/render/GpuProbe.h"
#include "engine/render/SceneShape.h"
#include "engine/scene/Renderers.h"

namespace engine {

namespace {

using filament::IndirectLight;
using filament::LightManager;
using filament::math::float3;

// Brightness is counted in shares of what makes white paper white.
constexpr float kSun = 2.3f, kAround = 0.73f, kLamp = 3;
// Develop.glsl takes a sun as faint as this for the shade of a room, and its red for how deep that is.
constexpr float kShadeMark = .001f;

// What the graphics library was last told of a light.
struct Shining {
    Light::Kind kind;
    Vec3 position, direction;
    Color color;
    float intensity, range;

    friend bool operator==(const Shining&, const Shining&) = default;
};

// What the light from all around was last made from.
struct Surroundings {
    Color tint;
    float turn;  // about up, radians
    bool hasLamps;
    Vec3 toSun, softSun;  // the light of a sun that casts no shadows

    friend bool operator==(const Surroundings&, const Surroundings&) = default;
};

// Light from one direction as a part of the light from all around: soft, without a shadow. The graphics library has
// place for one lamp that shines everywhere alike, and that is the sun.
void AddLight(std::array<float3, 9>& irradiance, float3 to, float3 light) {
    // Nine weights of a cosine lobe around `to`, a unit vector, in the library's order of
    // harmonics and with its basis factors multiplied in. For light from straight above, `to` =
    // (0, 1, 0), they add up to 1.0625 on a surface facing up, .094 on an upright one and .0625 on
    // one facing down, near the 1, 0 and 0 of a true lamp.
    const float shares[] = {.25f,
                            .5f * to.y,
                            .5f * to.z,
                            .5f * to.x,
                            .9375f * to.y * to.x,
                            .9375f * to.y * to.z,
                            .078125f * (3 * to.z * to.z - 1),
                            .9375f * to.z * to.x,
                            .234375f * (to.x * to.x - to.y * to.y)};
    for (size_t i = 0; i < 9; i++) irradiance[i] += light * (shares[i] / kPi);
}

// The brighter side of the surroundings is where the sun stands.
float TurnOf(const Daylight& daylight) {
    const float3 toSun = Across(-daylight.sunDirection);
    // A turn about up by this angle carries +x to the sun's heading: a sun toward -z gives
    // atan2(1, 0), a quarter turn.
    return std::atan2(-toSun.z, toSun.x);
}

// The brightest channel sets the strength, and Surround() divides by it: a tint of (.5, .25, 0)
// gives .365 and leaves factors of 1, .5 and 0. The floor of 1e-4 keeps a black tint from dividing
// by zero.
float StrengthOf(Color tint) { return kAround * std::max({tint.r, tint.g, tint.b, 1e-4f}); }

struct Parts {
    OwnEntity sun;
    std::vector<std::unique_ptr<OwnEntity>> lamps;
    std::vector<Shining> shining;
    filament::Texture* reflections = nullptr;
    std::array<float3, 9> irradiance;
    GpuProbe probe;
    Own<IndirectLight> around;
    Surroundings surroundings{};

    Parts() {
        auto* bundle = new image::KtxBundle(SHADERS_DAYLIGHT_IBL_DATA, uint32_t(SHADERS_DAYLIGHT_IBL_SIZE));
        // Read before the next line, because createTexture() takes the bundle over and frees it
        // after the upload.
        bundle->getSphericalHarmonics(irradiance.data());
        reflections = image::ktx::createTexture(&Gpu::Engine(), bundle, false);
        LightManager::Builder(LightManager::Type::DIRECTIONAL).castShadows(true).build(Gpu::Engine(), sun);
        SceneShape::Scene()->addEntity(sun);
    }
    ~Parts() { Gpu::Engine().destroy(reflections); }

    void Surround(const Surroundings& wanted) {
        surroundings = wanted;
        const Color tint = wanted.tint;
        const float strength = StrengthOf(tint);
        const auto rotation = filament::math::mat3f::rotation(wanted.turn, float3{0, 1, 0});
        std::array<float3, 9> light = irradiance;
        for (float3& band : light) band *= float3{tint.r, tint.g, tint.b} * (kAround / strength);
        // The rotation set below turns these harmonics too, so directions of the scene are first
        // turned back by its inverse, the transpose.
        AddLight(light, transpose(rotation) * Across(wanted.toSun),
                 float3{wanted.softSun.r, wanted.softSun.g, wanted.softSun.b} / strength);
        for (const Shining& lamp : shining)
            if (lamp.kind == Light::Kind::Directional && wanted.hasLamps)
                AddLight(light, transpose(rotation) * Across(-lamp.direction),
                         ToLinear(lamp.color).rgb * (lamp.intensity * kSun / strength));
        around = IndirectLight::Builder()
                     .reflections(probe.Reflections() && wanted.hasLamps ? probe.Reflections() : reflections)
                     .irradiance(3, light.data())
                     .intensity(strength)
                     .rotation(rotation)
                     .build(Gpu::Engine());
        SceneShape::Scene()->setIndirectLight(around.Get());
    }
};

std::unique_ptr<Parts> parts;

Parts& Ready() {
    if (!parts) parts = std::make_unique<Parts>();
    return *parts;
}

std::vector<Shining> Lamps() {
    std::vector<Shining> lamps;
    for (const Light* light : Light::All())
        if (light->IsActive() && light->intensity > 0)
            lamps.push_back({light->kind, light->Owner().Position(), light->Owner().Forward(), light->color,
                             light->intensity, light->range});
    return lamps;
}

}  // namespace

// The digits of n + 1 mirrored behind the point, in base 2 and base 3: n = 0, 1, 2 give (1/2,
// 1/3), (1/4, 2/3), (3/4, 1/9). Starting from 1 leaves out the corner (0, 0).
Vec2 EvenPoint(int n) {
    const auto share = [](int index, int base) {
        float result = 0, step = 1;
        for (; index > 0; index /= base) step /= float(base), result += step * float(index % base);
        return result;
    };
    return {share(n + 1, 2), share(n + 1, 3)};
}

void Lighting::Update() {
    Parts& ready = Ready();
    auto lamps = Lamps();
    if (lamps == ready.shining) return;
    SceneShape::NoteChange();
    ready.shining = std::move(lamps);
    // Directional lamps are baked into this light but are not part of Surroundings, so Shine()
    // would not notice their change by itself.
    ready.around = nullptr;
    for (const auto& lamp : ready.lamps) SceneShape::Scene()->remove(*lamp);
    ready.lamps.clear();
    for (const Shining& lamp : ready.shining) {
        if (lamp.kind != Light::Kind::Point) continue;
        auto entity = std::make_unique<OwnEntity>();
        LightManager::Builder(LightManager::Type::POINT)
            .position(Across(lamp.position))
            .color(ToLinear(lamp.color).rgb)
            .intensityCandela(lamp.intensity * kLamp)
            .falloff(lamp.range)
            .build(Gpu::Engine(), *entity);
        ready.lamps.push_back(std::move(entity));
    }
}

void Lighting::Shine(const Daylight& daylight, int sample, int pixels) {
    Parts& ready = Ready();
    auto& lights = Gpu::Engine().getLightManager();
    const auto sun = lights.getInstance(ready.sun);
    const bool isRoom = daylight.shade > 0;
    const Vec3 toSun = -Normalized(daylight.sunDirection);
    // A room's shade falls almost straight down.
    const Vec3 direction = isRoom ? -Normalized(toSun * .35f + kUp) : -toSun;
    SceneShape::CastFrom(isRoom ? daylight.shadingLayers : ~0u, !isRoom);
    const Vec2 point = EvenPoint(sample);
    // The square root spreads the samples evenly over the disc's area instead of crowding its
    // centre; sample 0 is the centre itself. With a sunSize of 40, sample 1 has the point (1/4,
    // 2/3): a quarter turn and a reach of .82 * tan 20° = .30.
    const float turn = point.x * 2 * kPi,
                reach = sample == 0 ? 0 : std::sqrt(point.y) * std::tan(ToRadians(daylight.sunSize / 2));
    const Quat aim = LookRotation(direction);
    const Vec3 aside = aim * Vec3(std::cos(turn) * reach, std::sin(turn) * reach, 0);
    lights.setDirection(sun, Across(Normalized(direction + aside)));
    const float3 sunColor = ToLinear(daylight.sunColor).rgb;
    lights.setColor(sun, isRoom ? float3(daylight.shade) : sunColor);
    lights.setIntensity(sun, isRoom ? kShadeMark : daylight.sun * kSun);
    lights.setShadowCaster(sun, isRoom || daylight.sun > 0);
    // Light from outside must find a house tight; the soft shadow of a single thing may be coarse.
    const bool isOnlyLight = daylight.around == Color(0, 0, 0);
    // The first case that fits wins: a sun wider than 4 degrees gets 512 however large the picture
    // is, unless this is a room or the sun is the only light.
    lights.setShadowOptions(sun, {.mapSize = isRoom                 ? 1024u
                                             : isOnlyLight          ? 2048u
                                             : daylight.sunSize > 4 ? 512u
                                             : pixels > 600         ? 2048u
                                                                    : 1024u,
                                  .stable = isOnlyLight});
    for (const auto& lamp : ready.lamps) {
        SceneShape::Scene()->remove(*lamp);
        if (daylight.hasLamps) SceneShape::Scene()->addEntity(*lamp);
    }

    // In a room the shade has taken the sun's entity, so the sun itself joins the surroundings,
    // without a shadow; elsewhere it adds nothing here.
    const float3 softSun = sunColor * (isRoom ? daylight.sun * kSun : 0);
    const Surroundings surroundings{
        daylight.around, TurnOf(daylight), daylight.hasLamps, toSun, {softSun.r, softSun.g, softSun.b}};
    if (!ready.around || surroundings != ready.surroundings) ready.Surround(surroundings);
}

bool Lighting::UpdateProbe(double patience) {
    const Daylight& daylight = Daylight::OfScene();
    if (Ready().probe.Update(TurnOf(daylight), StrengthOf(daylight.around), patience)) {
        // The next Shine() then picks up the probe's reflections.
        Ready().around = nullptr;
        SceneShape::NoteChange();
    }
    return Ready().probe.IsDrawing();
}

void Lighting::ForgetAll() { parts.reset(); }

}  // namespace engine
