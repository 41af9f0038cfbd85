/*
 * Saves objects as binary glTF and loads them again. A loaded bundle holds models that are no part
 * of the scene; cloning one puts a working copy there, and the first test compares that copy with
 * the original. The second looks into the bytes, to pin down how the axes and the order of corners
 * differ between file and engine. Both empty the scene at the end, since objects in it outlast a
 * test.
 */
#include "engine/resources/Models.h"

#include <gtest/gtest.h>

#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Renderers.h"

using namespace engine;

namespace {

// A chair with a seat of two materials, and a lamp that is switched off.
Ref<SceneObject> MakeChair() {
    auto chair = SceneObject::Create("chair");
    auto seat = SceneObject::Create("seat", chair.Get());
    seat->SetLocalPosition({1, 2, 3});
    seat->SetLocalEuler({10, 20, 30});
    // A negative scale mirrors the seat, which a turn alone can't express.
    seat->SetLocalScale({1, 2, -1});
    auto mesh = Mesh::Cube();
    // A second part that uses the cube's first three corners again, so that the second material
    // has something to cover.
    mesh->parts.push_back({0, 1, 2});
    auto fabric = Make<Material>("StandardDoubleSide");
    fabric->name = "fabric";
    fabric->SetMainColor({0.5f, 0.25f, 1, 0.5f});
    fabric->SetFloat("_Glossiness", 0.25f);
    fabric->SetBlendMode(Material::Blend::Transparent);
    // Without pixels, only a name: the packaged picture of that name has to be found on loading.
    auto weave = Make<Texture>();
    weave->name = "Textures/soft fabric/weave";
    fabric->SetMainTexture(weave);
    fabric->SetTextureScale("_MainTex", {2, 4});
    fabric->SetTextureOffset("_MainTex", {0.5f, 0.25f});
    auto shadow = Make<Material>("MaskedTexture");
    shadow->name = "shadow";
    // This texture has no name to be found by, so its pixel must travel in the file.
    shadow->SetMainTexture(Texture::Of({0, 0, 0, 0.5f}));
    seat->Add<MeshRenderer>(mesh, nullptr)->SetSharedMaterials({fabric, shadow});
    auto lamp = SceneObject::Create("lamp", chair.Get());
    lamp->SetActive(false);
    lamp->Add<Light>()->range = 3;
    return chair;
}

}  // namespace

TEST(Models, ComeBackAsTheyWereWritten) {
    const TemporaryFolder folder;
    WriteFile(folder / "Textures" / "soft fabric" / "weave.png", Pictures::EncodePng(*Texture::Of({1, 0, 0})));
    Resources::UnmountAll();
    // Mounted before anything is loaded, as the weave comes from this folder.
    Resources::Mount(folder);
    const auto chair = MakeChair();
    const std::string file = Models::Save({{"chair", chair}, {"materials", Make<TextAsset>("<Materials/>")}});
    const auto bundle = Models::Load(file, "chair");
    ASSERT_TRUE(bundle);
    EXPECT_EQ(bundle->Find<TextAsset>("materials")->text, "<Materials/>");
    // The very same texture, not an equal one. It is found by the last part of its name.
    EXPECT_EQ(bundle->Find<Texture>("weave"), Pictures::Packaged("Textures/soft fabric/weave"));

    const auto model = bundle->Find<SceneObject>("chair");
    ASSERT_TRUE(model);
    // Just the original chair.
    EXPECT_EQ(SceneObject::Roots().size(), 1u);  // what was loaded stands beside the scene
    EXPECT_FALSE(model->IsActiveInHierarchy());
    // The model itself is inactive in the hierarchy, and its clone is active. The lamp, switched
    // off by itself, stays off in the clone too.
    const auto copy = model->Clone(), seat = copy->Find("seat"), original = chair->Find("seat");
    EXPECT_TRUE(copy->IsActiveInHierarchy());
    EXPECT_FALSE(copy->Find("lamp")->IsActive());
    EXPECT_EQ(copy->GetBelow<Light>()->range, 3);
    // The origin and one point on each axis settle a transform of this kind completely, so
    // position, turn and mirrored scale are compared at once.
    for (const Vec3 point : {Vec3(0), Vec3(1, 0, 0), Vec3(0, 1, 0), Vec3(0, 0, 1)})
        EXPECT_TRUE(AlmostEqual(seat->ToWorld(point), original->ToWorld(point)));

    const auto* renderer = seat->Get<MeshRenderer>();
    // Clones share the mesh of their model.
    EXPECT_EQ(renderer->SharedMesh(), model->Find("seat")->Get<MeshRenderer>()->SharedMesh());
    const Mesh &mesh = *renderer->SharedMesh(), &before = *original->Get<MeshRenderer>()->SharedMesh();
    EXPECT_EQ(mesh.positions, before.positions);
    EXPECT_EQ(mesh.normals, before.normals);
    EXPECT_EQ(mesh.uvs, before.uvs);
    EXPECT_EQ(mesh.parts, before.parts);
    const auto &fabric = renderer->SharedMaterials()[0], &shadow = renderer->SharedMaterials()[1];
    EXPECT_EQ(fabric->name, "fabric");
    EXPECT_EQ(fabric->Shader(), "StandardDoubleSide");
    EXPECT_EQ(fabric->BlendMode(), Material::Blend::Transparent);
    EXPECT_NEAR(fabric->MainColor().g, 0.25f, 1e-5);
    EXPECT_NEAR(fabric->GetFloat("_Glossiness"), 0.25f, 1e-5);
    EXPECT_EQ(fabric->TextureScale("_MainTex"), Vec2(2, 4));
    EXPECT_EQ(fabric->TextureOffset("_MainTex"), Vec2(0.5f, 0.25f));
    EXPECT_EQ(shadow->Shader(), "MaskedTexture");
    EXPECT_NEAR(shadow->MainTexture()->PixelAt(0, 0).a, 0.5f, 0.01f);
    SceneObject::DestroyAll();
    Resources::UnmountAll();
}

// In the file x runs to the other side and a triangle is seen from where its corners run counter-clockwise.
TEST(Models, AreMirroredIntoOurWorld) {
    const auto object = SceneObject::Create("floor");
    auto mesh = Make<Mesh>();
    mesh->positions = {{0, 0, 0}, {2, 0, 0}, {0, 0, 3}};
    mesh->normals = {kUp, kUp, kUp};
    // With these corners the cross product is (0, 0, 3) x (2, 0, 0) = (0, 6, 0).
    mesh->parts = {{0, 2, 1}};  // seen from above: (p2 - p1) x (p3 - p1) is up
    object->Add<MeshRenderer>(mesh, nullptr);
    const std::string file = Models::Save({{"floor", object}});
    // Mirrored, x runs from -2 to 0 instead of 0 to 2, so the least corner is at -2.
    EXPECT_NE(file.find(R"("min":[-2.0,0.0,0.0])"), std::string::npos);
    // The corners 0, 2, 1 are written as 0, 1, 2, in four bytes each with the lowest first. The
    // length is given because the text would otherwise end at its first zero.
    const auto indices = std::string("\0\0\0\0\1\0\0\0\2\0\0\0", 12);
    EXPECT_NE(file.find(indices), std::string::npos);
    // Loading mirrors once more, which gives the first order back.
    EXPECT_EQ(Models::Load(file, "floor")->Find<SceneObject>()->Get<MeshRenderer>()->SharedMesh()->parts, mesh->parts);
    SceneObject::DestroyAll();
}
