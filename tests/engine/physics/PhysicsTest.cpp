/*
 * Builds small scenes of boxes, quads and walkers and compares ray hits, box casts and movement
 * with distances that can be worked out by hand. Colliders take part as soon as they are added to
 * an object, and a query sees every change made before it, with no frame in between. Hits come
 * sorted by distance, so the tests compare them as one string of names. The scene is shared, which
 * is why the fixture empties it after each test.
 */
#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

#include "engine/physics/Primitives.h"
#include "engine/physics/Walker.h"
#include "engine/scene/Renderers.h"

using namespace engine;

namespace {

// The box is centred on its object: with the default size it reaches 0.5 to each side. Callers may
// drop the returned reference, as the scene keeps the object until it is destroyed.
Ref<SceneObject> AddBox(const char* name, Vec3 position, Vec3 size = Vec3(1)) {
    auto object = SceneObject::Create(name);
    object->SetPosition(position);
    object->Add<BoxCollider>(Box::Around({}, size));
    return object;
}

std::string Names(const std::vector<RayHit>& hits) {
    std::string names;
    for (const RayHit& hit : hits) names += hit.Object().Name() + " ";
    return names;
}

class PhysicsTest : public testing::Test {
protected:
    void TearDown() override { SceneObject::DestroyAll(); }
};

// Starts at z -10 and runs towards greater z, so a face at z is met at the distance z + 10.
const Ray kAlongZ{{0, 0, -10}, kForward};

}  // namespace

TEST_F(PhysicsTest, RaysMeetAllCollidersNearestFirst) {
    AddBox("far", {0, 0, 5});
    AddBox("beside", {2, 0, 0});
    const auto near = AddBox("near", {0, 0, 0});
    const auto quad = SceneObject::Create("quad");
    quad->Add<MeshRenderer>(Mesh::Quad(), nullptr);
    // Without a mesh of its own the collider uses the renderer's.
    quad->Add<MeshCollider>();
    quad->SetPosition({0, 0, -2});
    const auto hits = Physics::RayCast(kAlongZ);
    ASSERT_EQ(Names(hits), "quad near far ");
    EXPECT_NEAR(hits[0].distance, 8, 1e-5);
    // The box begins at -0.5, which is 9.5 from the start. The quad at -2 is 8 away, so a ray of
    // length 9 meets only the quad.
    EXPECT_EQ(hits[1].distance, 9.5f);
    EXPECT_EQ(hits[1].point, Vec3(0, 0, -0.5f));
    EXPECT_EQ(hits[1].normal, -kForward);
    EXPECT_EQ(Physics::Nearest(kAlongZ)->collider, hits[0].collider);
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ, 9)), "quad ");

    near->SetLayer(9);
    // The mask has one bit per layer, so layer 9 needs 1 << 9.
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ, Physics::kNoEnd, 1 << 9)), "near ");
    near->SetActive(false);
    quad->Get<MeshRenderer>()->SetEnabled(false);  // hidden, yet there
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ)), "quad far ");
    quad->Destroy();
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ)), "far ");
}

TEST_F(PhysicsTest, BackSidesAreHitOnRequest) {
    // The ray starts in the middle of this box and can meet it only from within, at half of 4.
    AddBox("around", {0, 0, -10}, Vec3(4));
    const auto mirrored = SceneObject::Create("mirrored");
    mirrored->Add<MeshCollider>(Mesh::Quad());
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ)), "mirrored ");
    mirrored->SetLocalScale({-1, 1, 1});  // shows the same side
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ)), "mirrored ");
    mirrored->SetLocalEuler({0, 180, 0});
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ)), "");
    const auto both = Physics::RayCast(kAlongZ, Physics::kNoEnd, Physics::kAllLayers, Physics::Sides::Both);
    ASSERT_EQ(Names(both), "around mirrored ");
    EXPECT_NEAR(both[0].distance, 2, 1e-5);
    // The normal of a back side is turned towards the start of the ray, like that of a front side.
    EXPECT_TRUE(AlmostEqual(both[1].normal, -kForward));
}

TEST_F(PhysicsTest, WhatIsDrawnIsMetAlsoByARayThatStaysWithinTheBoxAroundIt) {
    const auto table = AddBox("table", {0, 0, 0}, Vec3(4));
    table->Add<MeshRenderer>(Mesh::Quad(), nullptr);
    // The box reaches from -2 to 2 and the ray only from -0.5 to 0.5, so it never touches the
    // box's surface. The drawn quad at 0 is what it meets.
    const auto hits = Physics::RayCast({{0, 0, -.5f}, kForward}, 1, Physics::kAllLayers, Physics::Sides::Front,
                                       Physics::Shapes::Drawn);
    ASSERT_EQ(Names(hits), "table ");
    EXPECT_NEAR(hits[0].distance, .5f, 1e-5);
}

TEST_F(PhysicsTest, PrimitivesAreHitFromTheSideThatIsSeen) {
    CreatePrimitive(Primitive::Cube, "cube");
    CreatePrimitive(Primitive::Quad, "quad");
    CreatePrimitive(Primitive::Plane, "plane");
    // The quad is seen from the front and the plane from above. Each is missed edge-on, and the
    // plane also from below.
    EXPECT_EQ(Names(Physics::RayCast(kAlongZ)), "cube quad ");
    EXPECT_EQ(Names(Physics::RayCast({{0, 5, 0}, -kUp})), "cube plane ");
    EXPECT_EQ(Names(Physics::RayCast({{0, -5, 0}, kUp})), "cube ");
}

TEST_F(PhysicsTest, WritesCountInTheNextStatement) {
    const auto parent = SceneObject::Create("parent");
    const auto box = AddBox("box", {});
    box->SetParent(parent.Get());
    EXPECT_EQ(Physics::RayCast(kAlongZ).size(), 1u);
    parent->SetPosition({3, 0, 0});
    // The bounds follow a write to the parent at once, though the box itself wasn't touched.
    EXPECT_EQ(box->Get<Collider>()->WorldBounds(), Box::Around({3, 0, 0}, Vec3(1)));
    EXPECT_TRUE(Physics::RayCast(kAlongZ).empty());
    parent->SetLocalEuler({0, 45, 0});
    parent->SetLocalScale({1, 1, 4});
    parent->SetPosition({0, 0, 0});
    // The box is now 1 wide and 4 long, turned by 45 degrees. The ray leaves the middle through a
    // long side, 0.5 away at a slant: 0.5 / cos 45° = 0.707, the root of 0.5.
    EXPECT_NEAR(Physics::RayCast(kAlongZ)[0].distance, 10 - std::sqrt(0.5f), 1e-4);
    parent->SetLocalScale({1, 0, 1});  // nothing is left to hit
    EXPECT_TRUE(Physics::RayCast(kAlongZ).empty());

    const auto mesh = Mesh::Quad();
    const auto object = SceneObject::Create("mesh"), clone = object->Clone();
    object->Add<MeshCollider>(mesh), clone->Add<MeshCollider>(mesh);
    EXPECT_EQ(Physics::RayCast(kAlongZ).size(), 2u);
    for (Vec3& position : mesh->positions) position.x += 2;
    // The positions are plain data that can be written directly, so Changed has to follow before
    // colliders are asked again. Both objects share the mesh and move together.
    mesh->Changed();
    EXPECT_TRUE(Physics::RayCast(kAlongZ).empty());
    EXPECT_EQ(Physics::RayCast({{2, 0, -1}, kForward}).size(), 2u);

    // Another mesh, as often changed as the one before.
    const auto other = Mesh::Quad();
    other->Changed();
    object->Get<MeshCollider>()->SetSharedMesh(other);
    // Only the object with the new mesh is back at the middle. The clone still has the moved one.
    EXPECT_EQ(Physics::RayCast(kAlongZ).size(), 1u);
}

TEST_F(PhysicsTest, SweptBoxesMeasureExactly) {
    AddBox("touched", {0, 0, -9.5f});
    AddBox("wall", {0.6f, 0, 5});
    const auto turned = AddBox("turned", {0, 0, 0});
    turned->SetLocalEuler({0, 45, 0});
    const auto sheet = SceneObject::Create("sheet");
    sheet->SetPosition({0, 0, 3});
    sheet->Add<MeshCollider>(Mesh::Quad());
    AddBox("beside", {0.7f, 0, 1});
    // The moving box reaches from -10.2 to -9.8 in z and to 0.2 on each side. It overlaps
    // "touched" from the start, hence the distance 0. "beside" begins at x 0.2, and a shared edge
    // is no hit.
    const auto hits = Physics::BoxCast(Box::Around({0, 0, -10}, Vec3(0.4f)), kForward, 20);
    ASSERT_EQ(Names(hits), "touched turned sheet wall ");
    EXPECT_EQ(hits[0].distance, 0);
    // Distances count from the front of the box at -9.8: to the turned box's edge at -0.707, the
    // sheet at 3 (12.8) and the wall at 4.5 (14.3).
    EXPECT_NEAR(hits[1].distance, 9.8f - std::sqrt(0.5f), 1e-4);
    EXPECT_NEAR(hits[2].distance, 12.8f, 1e-4);
    EXPECT_NEAR(hits[3].distance, 14.3f, 1e-4);
    // The point lies on the path of the box's middle, at x 0, though the wall itself begins only
    // at 0.1.
    EXPECT_LT(glm::distance(hits[3].point, Vec3(0, 0, 4.5f)), 1e-4);
}

TEST_F(PhysicsTest, WalkersSlideAlongWalls) {
    AddBox("ahead", {0, 0, 2}, {20, 3, 1});
    const auto right = AddBox("right", {3, 0, 0}, {1, 3, 20});
    const auto person = SceneObject::Create("person");
    auto* walker = person->Add<Walker>();
    // The walker keeps 0.2 from walls, so it stops at 1.3. The sideways part of each step still
    // counts: 100 times 0.01 makes 1.
    for (int i = 0; i < 100; i++) walker->Move({0.01f, 0, 0.05f});
    EXPECT_NEAR(person->Position().z, 1.3f, 0.01f);  // the wall begins at 1.5
    EXPECT_NEAR(person->Position().x, 1, 0.05f);     // and doesn't hold it back
    for (int i = 0; i < 100; i++) walker->Move({0.05f, 0, 0.05f});
    // The right wall begins at 2.5, less 0.2. In the corner both parts of the step are blocked and
    // the velocity falls to about 0.
    EXPECT_NEAR(person->Position().x, 2.3f, 0.01f);
    walker->Move({0.05f, 0, 0.05f});
    EXPECT_NEAR(glm::length(walker->Velocity()), 0, 0.2f);

    // While the right wall is ignored, the walker enters it and stands at 3.3, between 2.5 and
    // 3.5. A collider it already stands in must not hold it, or it could never leave. From outside
    // it stops again at 3.5 + 0.2.
    walker->ignores = [&](const Collider& collider) { return &collider == right->Get<Collider>(); };
    walker->Move({1, 0, 0});
    EXPECT_NEAR(person->Position().x, 3.3f, 0.01f);
    walker->ignores = nullptr;
    walker->Move({1, 0, 0});  // out of what it stands in
    EXPECT_NEAR(person->Position().x, 4.3f, 0.01f);
    walker->Move({-1, 0, 0});
    EXPECT_NEAR(person->Position().x, 3.7f, 0.01f);

    AddBox("low", {5, -2, 0}, {1, 3, 1});  // up to -0.5
    person->SetPosition({5, 0.1f, -2});
    walker->Move({0, 0, 2});
    EXPECT_NEAR(person->Position().z, 0, 0.01f);
    person->SetPosition({5, 0.1f, -2});
    // At 0.1 the default height passes over the top at -0.5. With 1.4 the walker reaches below it
    // and stops at -0.5 - 0.2.
    walker->SetHeight(1.4f);
    walker->Move({0, 0, 2});
    EXPECT_NEAR(person->Position().z, -0.7f, 0.01f);
}

// Walls are often sheets without thickness, and a camera may be put down close to one.
TEST_F(PhysicsTest, WalkersDontPassThinWalls) {
    CreatePrimitive(Primitive::Quad, "wall")->SetLocalScale({4, 4, 1});
    const auto person = SceneObject::Create("person");
    auto* walker = person->Add<Walker>();
    // The starts at 0.1 are nearer than the 0.2 usually kept, and a step of 1 is longer than the
    // way to the wall. Neither may carry the walker through, from the front or the back.
    for (const float start : {-2.f, -0.1f, 0.1f, 2.f}) {
        person->SetPosition({0.3f, 0, start});
        for (int i = 0; i < 10; i++) walker->Move({0.01f, 0, start < 0 ? 1.f : -1.f});
        EXPECT_EQ(person->Position().z < 0, start < 0) << start;
        EXPECT_NEAR(person->Position().x, 0.4f, 0.01f);
    }
}
