// Light followed through a full room, beside the ray library alone sending as many rays through
// the same triangles. The ratio must stay below 3, also with hundreds of lamps.
#include <embree3/rtcore.h>

#include "Turns.h"
#include "engine/light/Cores.h"
#include "engine/light/Photograph.h"
#include "engine/physics/Primitives.h"

using namespace engine;

namespace {

constexpr int kWidth = 320, kHeight = 200, kThings = 400;
constexpr double kRays = 2e6;

// Builds 21 rings of 26 points, which give 20 * 25 * 2 = 1000 triangles. The last point of a ring
// lies on its first, so that the ring closes without wrapping an index.
Ref<Mesh> Ball() {
    auto ball = Make<Mesh>();
    for (int i = 0; i <= 20; i++)
        for (int j = 0; j <= 25; j++) {
            const float lean = kPi * float(i) / 20, turn = 2 * kPi * float(j) / 25;
            ball->normals.emplace_back(std::sin(lean) * std::cos(turn), std::cos(lean),
                                       std::sin(lean) * std::sin(turn));
            // The last ring and the last point of a ring have no neighbour further on, so no
            // square starts there.
            if (i == 20 || j == 25) continue;
            // For i = 1 and j = 2 the corners are 28 and 29, and on the next ring 54 and 55; c is
            // a + 26, one whole ring on.
            const uint32_t a = uint32_t(i * 26 + j), b = a + 1, c = b + 25, d = c + 1;
            ball->parts[0].insert(ball->parts[0].end(), {a, b, c, b, d, c});
        }
    // The normals have length 1, so half of each gives a ball of diameter 1, and the scale set in
    // FurnishRoom is its diameter.
    for (const Vec3 way : ball->normals) ball->positions.push_back(way * .5f);
    return ball;
}

// Eight metres wide and deep, and open at one side.
Camera& FurnishRoom(int lamps) {
    const auto paint = Make<Material>("StandardDoubleSide"), glow = Make<Material>("StandardDoubleSide");
    paint->SetMainColor({.8f, .8f, .8f});
    glow->SetKeyword("_EMISSION", true), glow->SetColor("_EmissionColor", {1, 1, 1});
    const auto wall = [&](Vec3 middle, Vec3 turn) {
        const auto quad = CreatePrimitive(Primitive::Quad, "Wall", nullptr, paint);
        quad->SetPosition(middle), quad->SetRotation(FromEuler(turn)), quad->SetLocalScale(Vec3(8));
    };
    // No wall stands at x = -4. That is the open side, where Compare puts the opening for the
    // light.
    wall({0, 0, 0}, {90, 0, 0}), wall({0, 3, 0}, {90, 0, 0}), wall({0, 0, 4}, {0, 0, 0});
    wall({0, 0, -4}, {0, 0, 0}), wall({4, 0, 0}, {0, 90, 0});
    const auto put = [&](int i, const Ref<Mesh>& mesh, float size, const Ref<Material>& material) {
        // The number of the thing seeds its place, so each run furnishes the same room. Lamps
        // count on from kThings and so don't repeat the seeds of the balls.
        Chance chance(0, uint32_t(i));
        // Places reach 3.8 m from the middle. With a radius of .15 a ball ends at 3.95, just
        // inside the walls at 4.
        const Vec2 place = chance.Pair() * 7.6f - 3.8f;
        const auto thing = SceneObject::Create("Thing");
        thing->SetPosition({place.x, .2f + 2.5f * chance.One(), place.y}), thing->SetLocalScale(Vec3(size));
        thing->Add<MeshRenderer>(mesh, material);
    };
    const Ref<Mesh> ball = Ball(), cube = Mesh::Cube();
    for (int i = 0; i < kThings; i++) put(i, ball, .3f, paint);
    for (int i = 0; i < lamps; i++) put(kThings + i, cube, .05f, glow);
    const auto eye = SceneObject::Create("Eye");
    eye->SetPosition({-3, 1.5f, -3}), eye->SetRotation(FromEuler(0, 45, 0));
    return *eye->Add<Camera>();
}

// Holds the triangles of a LitScene in an Embree tree and sends rays through them without
// materials or any sum of light. It owns its device and its scene, so it can't be copied.
class Bare {
public:
    explicit Bare(const LitScene& scene) {
        const size_t count = scene.TriangleCount() * 3;
        const RTCGeometry geometry = rtcNewGeometry(device_, RTC_GEOMETRY_TYPE_TRIANGLE);
        auto* corners = static_cast<Vec3*>(
            rtcSetNewGeometryBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, sizeof(Vec3), count));
        auto* indices = static_cast<uint32_t*>(rtcSetNewGeometryBuffer(
            geometry, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT3, 3 * sizeof(uint32_t), count / 3));
        // No corner is shared between triangles, so the indices simply count up. Corner 7, for
        // example, is b of triangle 2.
        for (size_t i = 0; i < count; i++) {
            const auto triangle = scene.At(i / 3);
            corners[i] = i % 3 == 0 ? triangle.a : i % 3 == 1 ? triangle.b : triangle.c, indices[i] = uint32_t(i);
        }
        // The geometry must be committed before the scene is. Attaching gives the scene its own
        // hold on it, so ours can be released at once; the last call builds the tree.
        rtcCommitGeometry(geometry);
        rtcAttachGeometry(tree_, geometry);
        rtcReleaseGeometry(geometry);
        rtcCommitScene(tree_);
    }
    ~Bare() { rtcReleaseScene(tree_), rtcReleaseDevice(device_); }
    Bare(const Bare&) = delete;

    // From the eye to what it sees and on to wherever, four times; and each time a look at one place.
    void Follow(const Lens& lens, int64_t rays) const {
        constexpr int kTurns = 4;
        ForEachOnAllCores(kHeight, [&](int y) {
            // Each row gets an equal share: of 2,000,000 rays, 10,000 for each of the 200 rows. A
            // path that hits something each time uses 8, and as the rest is checked only between
            // paths, a row may overshoot by up to 7.
            int64_t left = rays / kHeight;
            for (uint32_t i = 0; left > 0; i++) {
                // Seeded by row and path, so the rays don't depend on which core takes the row.
                Chance chance(uint32_t(y), i);
                Ray ray = lens.At({chance.One(), (float(y) + .5f) / kHeight});
                for (int turn = 0; turn < kTurns; turn++) {
                    RTCIntersectContext context;
                    rtcInitIntersectContext(&context);
                    RTCRayHit found{.ray = Of(ray)};
                    // Embree leaves this id untouched on a miss, so it must be invalid beforehand
                    // for the test below to work.
                    found.hit.geomID = RTC_INVALID_GEOMETRY_ID;
                    rtcIntersect1(tree_, &context, &found), left--;
                    if (found.hit.geomID == RTC_INVALID_GEOMETRY_ID) break;
                    const Vec3 face = glm::normalize(Vec3(found.hit.Ng_x, found.hit.Ng_y, found.hit.Ng_z));
                    // The normal's direction follows from the order of the corners, so it is
                    // turned towards the side the ray came from. The small step along it keeps the
                    // next ray from hitting the same triangle again.
                    const Vec3 out = glm::dot(face, ray.direction) > 0 ? -face : face;
                    ray.origin = ray.At(found.ray.tfar) + out * 1e-4f;
                    ray.direction = glm::normalize(Vec3(-4, 1.5f, 0) - ray.origin);
                    RTCRay toSource = Of(ray);
                    // The answer isn't read, since only the cost of asking matters here. The ray
                    // aims at the middle of the opening.
                    rtcOccluded1(tree_, &context, &toSource), left--;
                    const Vec2 point = chance.Pair();
                    // A random point on the unit sphere, added to the normal, favours directions
                    // close to the normal as a matt surface does. The factor 1.001 keeps the sum
                    // from being zero when the point lies exactly opposite.
                    const float up = point.x * 2 - 1, flat = std::sqrt(1 - up * up), angle = 2 * kPi * point.y;
                    ray.direction =
                        glm::normalize(out * 1.001f + Vec3(flat * std::cos(angle), up, flat * std::sin(angle)));
                }
            }
        });
    }

private:
    static RTCRay Of(const Ray& ray) {
        return {.org_x = ray.origin.x,
                .org_y = ray.origin.y,
                .org_z = ray.origin.z,
                .dir_x = ray.direction.x,
                .dir_y = ray.direction.y,
                .dir_z = ray.direction.z,
                .tfar = 1e4f,
                .mask = ~0u};
    }

    // The device must stay declared before the tree, which is made from it; members are
    // initialised in this order.
    const RTCDevice device_ = rtcNewDevice(nullptr);
    const RTCScene tree_ = rtcNewScene(device_);
};

void Compare(benchmark::State& state) {
    const Camera& eye = FurnishRoom(int(state.range(0)));
    const Illumination light{.openings = {{{-4, 1.5f, 0}, {0, 0, 4}, {0, 1.5f, 0}}}, .sky = Vec3(5), .lamps = 8};
    const LitScene scene(eye);
    const Lens lens = Lens::Of(eye, float(kWidth) / kHeight);
    const Bare bare(scene);
    // Written by the first function and read by the second, so that both send the same number of
    // rays. The photograph therefore has to be taken first.
    int64_t rays = 0;
    TakeTurns(
        state,
        [&] {
            Photograph photo(scene, light, lens, kWidth, kHeight);
            photo.Expose(kRays, 1e3);
            rays = photo.Rays();
        },
        [&] { bare.Follow(lens, rays); });
    // Rays per millisecond, divided by 1000, are millions a second: 2,000,000 rays in 500 ms give
    // 4. It reads a counter that has to be set by TakeTurns before.
    state.counters["million_rays_a_second_and_core"] = double(rays) / 1000 / state.counters["ours_ms"];
    // Otherwise the next run would furnish its room on top of this one.
    SceneObject::DestroyAll();
}

BENCHMARK(Compare)->Arg(1)->Arg(30)->Arg(300)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
