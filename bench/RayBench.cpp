// 10,000 rays through a furnished building, all hits of each: ours must take at most 1.3 times what Bullet takes alone.
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <benchmark/benchmark.h>
#include <btBulletCollisionCommon.h>

#include <deque>

#include "engine/base/Clock.h"
#include "engine/physics/Physics.h"

using namespace engine;

namespace {

// Sends the same random rays through the same random boxes and meshes, once with Physics::RayCast
// and once in a Bullet world built by hand. Both benchmarks call Places, which sets the seed, then
// fill their scene and call Rays. The first kBoxes places become boxes, and the others become
// scaled copies of one ball. Each side reports its hits as a counter, so a difference in the work
// done shows beside the times.
constexpr int kBoxes = 4000, kMeshes = 1000, kRays = 10'000;

struct Place {
    Vec3 position;
    Quat rotation;
    Vec3 size;
};

float Between(float low, float high) { return low + (high - low) * Random::NextFloat(); }

std::vector<Place> Places() {
    Random::SetSeed(7);
    std::vector<Place> places;
    for (int i = 0; i < kBoxes + kMeshes; i++)
        places.push_back({{Between(0, 40), Between(0, 6), Between(0, 40)},
                          FromEuler(0, Between(0, 360), 0),
                          {Between(0.2f, 2), Between(0.2f, 2), Between(0.2f, 2)}});
    return places;
}

// Sets no seed but goes on in the random sequence where Places stopped. It must be called after
// Places, with the same draws in between on both sides, or the two benchmarks get different rays.
std::vector<Ray> Rays() {
    std::vector<Ray> rays;
    for (int i = 0; i < kRays; i++)
        rays.push_back({{Between(0, 40), Between(0, 6), Between(0, 40)},
                        Normalized(Vec3(Between(-1, 1), Between(-0.2f, 0.2f), Between(-1, 1)))});
    return rays;
}

// A ball of 1,000 triangles.
Ref<Mesh> Ball() {
    auto mesh = Make<Mesh>();
    for (int i = 0; i <= 20; i++)
        for (int j = 0; j < 25; j++) {
            // The first angle goes from pole to pole and the second around the axis: ring 10 of 20
            // is the equator, at height 0 with a radius of 0.5.
            const float across = kPi * float(i) / 20, around = 2 * kPi * float(j) / 25;
            mesh->positions.push_back(0.5f * Vec3(std::sin(across) * std::sin(around), std::cos(across),
                                                  std::sin(across) * std::cos(around)));
            // The last ring has points but no ring below it to be joined to.
            if (i == 20) continue;
            // The remainder closes the ring: for i = 0 and j = 24, a is 24 and b is 0, which gives
            // the triangles 24, 49, 0 and 0, 49, 25. Both wind the same way, with their fronts
            // outward.
            const uint32_t a = uint32_t(i * 25 + j), b = uint32_t(i * 25 + (j + 1) % 25);
            mesh->parts[0].insert(mesh->parts[0].end(), {a, a + 25, b, b, a + 25, b + 25});
        }
    mesh->Changed();
    return mesh;
}

// The centres lie in a space of 40 by 6 by 40 with a diagonal of about 56.9, so a ray can cross
// all of it from wherever it starts.
constexpr float kLength = 60;

void Ours(benchmark::State& state) {
    const auto places = Places();
    const auto ball = Ball();
    for (size_t i = 0; i < places.size(); i++) {
        auto object = SceneObject::Create("object");
        object->SetPosition(places[i].position), object->SetRotation(places[i].rotation),
            object->SetLocalScale(places[i].size);
        if (i < kBoxes) object->Add<BoxCollider>(Box::Around({}, Vec3(1)));
        else object->Add<MeshCollider>(ball);
    }
    const auto rays = Rays();
    size_t hits = 0;
    for (auto _ : state) {
        // Starts again in each round, so the counter tells the hits of one round and not their
        // sum.
        hits = 0;
        for (const Ray& ray : rays) hits += Physics::RayCast(ray, kLength).size();
    }
    state.counters["hits"] = double(hits);
    SceneObject::DestroyAll();
}

void BulletAlone(benchmark::State& state) {
    const auto places = Places();
    const auto ball = Ball();
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btCollisionWorld world(&dispatcher, &broadphase, &configuration);
    // Bullet keeps pointers into the ball's arrays and copies nothing, so the ball must outlive
    // the shape and stay unchanged. Both strides are 12 bytes: three indices for a triangle, three
    // floats for a point.
    btTriangleIndexVertexArray lists(int(ball->parts[0].size() / 3), reinterpret_cast<int*>(ball->parts[0].data()), 12,
                                     int(ball->positions.size()), &ball->positions[0].x, 12);
    btBvhTriangleMeshShape mesh(&lists, true);
    // The world keeps the address of each object. A deque doesn't move its elements when it grows
    // at the end, as a vector would.
    std::deque<btCollisionObject> objects;
    std::vector<std::unique_ptr<btCollisionShape>> shapes;
    for (size_t i = 0; i < places.size(); i++) {
        const auto& [position, rotation, size] = places[i];
        const btVector3 scale(size.x, size.y, size.z);
        // btBoxShape takes half of each side: a size of 2 becomes 1 to either side of the centre.
        if (i < kBoxes) shapes.push_back(std::make_unique<btBoxShape>(scale / 2));
        else shapes.push_back(std::make_unique<btScaledBvhTriangleMeshShape>(&mesh, scale));
        auto& object = objects.emplace_back();
        object.setCollisionShape(shapes.back().get());
        object.setWorldTransform(
            btTransform({rotation.x, rotation.y, rotation.z, rotation.w}, {position.x, position.y, position.z}));
        world.addCollisionObject(&object);
    }
    const auto rays = Rays();
    int hits = 0;
    for (auto _ : state) {
        hits = 0;
        for (const Ray& ray : rays) {
            const Vec3 end = ray.At(kLength);
            const btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z), to(end.x, end.y, end.z);
            // The callback collects hits, so each ray needs a new one.
            btCollisionWorld::AllHitsRayResultCallback result(from, to);
            // Leaves out triangles that face away from the start of the ray. Otherwise a ball
            // would count both where the ray enters and where it leaves.
            result.m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
            world.rayTest(from, to, result);
            hits += result.m_collisionObjects.size();
        }
    }
    state.counters["hits"] = hits;
    // The objects are destroyed before the world, whose destructor would still go through those
    // left in it.
    for (auto& object : objects) world.removeCollisionObject(&object);
}

}  // namespace

BENCHMARK(Ours)->Unit(benchmark::kMillisecond);
BENCHMARK(BulletAlone)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
