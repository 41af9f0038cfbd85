/*
 * Checks the geometry that drawing rests on: the way from world to screen and back, the direction
 * in which mesh faces point, and renderers whose own copies leave shared data alone. The camera is
 * moved and turned first, so that a mix-up of axes can't go unnoticed.
 */
#include "engine/scene/Camera.h"

#include <gtest/gtest.h>

#include "engine/scene/Renderers.h"

using namespace engine;

TEST(Camera, PointsGoToTheScreenAndBack) {
    auto object = SceneObject::Create("camera");
    auto* camera = object->Add<Camera>();
    object->SetPosition({1, 2, 3});
    object->SetEuler({20, 130, 0});
    for (const bool isOrthographic : {false, true}) {
        camera->isOrthographic = isOrthographic;
        // Five ahead, one to the right and half a unit up, so it lands right of and above the
        // middle of the screen, and its z is the distance ahead, 5.
        const Vec3 world = object->Position() + object->Forward() * 5.f + object->Right() * 1.f + object->Up() * .5f;
        const Vec3 screen = camera->WorldToScreen(world);
        EXPECT_GT(screen.x, 640);
        EXPECT_GT(screen.y, 400);
        EXPECT_NEAR(screen.z, 5, 1e-4);
        EXPECT_LT(glm::length(camera->ScreenToWorld(screen) - world), 1e-3);
        const Ray ray = camera->ScreenRay(Vec2(screen));
        const Vec3 away = world - ray.origin;
        // Taking away the share that runs along the ray leaves the point's distance from it. This
        // needs a direction of length 1.
        EXPECT_LT(glm::length(away - ray.direction * glm::dot(away, ray.direction)), 1e-3);
        EXPECT_TRUE(camera->Sees(Box::Around(world, Vec3(.1f))));
        EXPECT_FALSE(camera->Sees(Box::Around(object->Position() - object->Forward() * 5.f, Vec3(.1f))));
    }
    object->Destroy();
    EXPECT_TRUE(Camera::All().empty());
}

TEST(Mesh, FacesPointOutwardsAndStaySoWhenMirrored) {
    const auto cube = Mesh::Cube(), all = Make<Mesh>();
    // Mirroring along one axis reverses the winding of a triangle, so the appended corners need
    // another order to keep facing outwards.
    all->Append(*cube, Placement({5, 0, 0}, FromEuler(0, 45, 0), {1, 1, -1}));
    for (const auto& [mesh, center] : {std::pair(cube, Vec3(0)), std::pair(all, Vec3(5, 0, 0))}) {
        const auto& part = mesh->parts[0];
        // Six faces of two triangles with three corners each.
        ASSERT_EQ(part.size(), 36u);
        for (size_t i = 0; i < part.size(); i += 3) {
            const Vec3 a = mesh->positions[part[i]], b = mesh->positions[part[i + 1]], c = mesh->positions[part[i + 2]];
            const Vec3 side = glm::cross(b - a, c - a);
            EXPECT_GT(glm::dot(side, a - center), 0);
            EXPECT_GT(glm::dot(side, mesh->normals[part[i]]), 0);
        }
    }
    const auto quad = Mesh::Quad();
    EXPECT_LT(quad->normals[0].z, 0);
}

TEST(Renderer, OwnMaterialsAndMeshesChangeNoOther) {
    const auto material = Make<Material>("Unlit/Color");
    material->name = "paint";
    const auto mesh = Mesh::Cube();
    auto a = SceneObject::Create("a"), b = SceneObject::Create("b");
    auto* first = a->Add<MeshRenderer>(mesh, material);
    auto* second = b->Add<MeshRenderer>(mesh, material);
    first->OwnMaterial()->SetMainColor({1, 0, 0});
    first->OwnMesh()->positions.clear();
    // Asking again returns the copy already made: the change of name shows up once, not twice.
    EXPECT_EQ(first->OwnMaterial()->name, "paint (Instance)");
    EXPECT_EQ(second->SharedMaterials()[0]->MainColor(), Color());
    EXPECT_EQ(second->SharedMesh()->positions.size(), 24u);
    EXPECT_TRUE(material->Has("_MainTex"));
    EXPECT_FALSE(material->Has("_Cutoff"));
    SceneObject::DestroyAll();
}
