/*
 * Checks how finishes become engine materials and how the parts of a model come to wear them. A
 * finish goes in as MaterialData, and CreateMaterial answers with a material that equal finishes
 * share; SetMaterial takes the finishes from a furniture's slots and puts them on the model's
 * renderers. The fixture mounts a package with one small picture and clears scene objects, mounts
 * and folders afterwards, because these are global and would reach into the next test. Pictures
 * that have yet to arrive are asked for through FetchPicture, which the last test replaces with a
 * handler of its own.
 */
#include "app/editor/materials/MaterialUtils.h"

#include <gtest/gtest.h>

#include "app/editor/scene/SceneObjectFactory.h"
#include "document/core/CacheProvider.h"
#include "engine/base/Log.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace app {
namespace {

class MaterialsTest : public testing::Test {
protected:
    MaterialsTest() {
        SetFolders(folder_ / "data", folder_ / "cache");
        // Finishes name this picture "Assets/Resources/Textures/oak.png"; the part after
        // "Assets/Resources/" is what is found in the mounted package.
        WriteFile(folder_ / "package/Textures/oak.png", Pictures::EncodePng(*Texture::Of({.5f, .25f, 0})));
        Resources::UnmountAll();
        Resources::Mount(folder_ / "package");
    }
    // folder_ is destroyed after this body has run, so the package is unmounted while its files
    // still exist.
    ~MaterialsTest() override {
        SceneObject::DestroyAll();
        Resources::UnmountAll();
        SetFolders({}, {});
    }

    // A plain colour reaches the material multiplied by WhitestPaint, so expected colours go
    // through the same factor.
    static Color Painted(float r, float g, float b, float a = 1) {
        return Color(r, g, b, a) * MaterialUtils::WhitestPaint;
    }
    // The object and its material get the same name, which is the slot name that the finishes are
    // matched with. The scene keeps the renderer until DestroyAll, so the reference outlasts this
    // call.
    static MeshRenderer& Part(SceneObject& parent, const std::string& name, Ref<Material> material) {
        material->name = name;
        return *SceneObject::Create(name, &parent)->Add<MeshRenderer>(Mesh::Cube(), material);
    }

    TemporaryFolder folder_;
};

TEST_F(MaterialsTest, TexturesAreAsLargeAsTheyAre) {
    const auto oak = Make<MaterialData>("Assets/Resources/Textures/oak.png", 200.f, 50.f);
    const auto material = MaterialUtils::CreateMaterial(oak);
    ASSERT_TRUE(material->MainTexture());
    // The size is in centimetres: 100 / 200 = .5 repeats across and 100 / 50 = 2 along the other
    // side.
    EXPECT_EQ(material->TextureScale("_MainTex"), Vec2(.5f, 2));  // repeats a metre
    EXPECT_EQ(material->MainColor(), Color());
    // A tiling that was set replaces the one that follows from the size, so {3, 4} is expected
    // instead of {.5, 2}.
    oak->SetTiling({3, 4}), oak->rotation = 90;
    const auto tiled = MaterialUtils::CreateMaterial(oak);
    EXPECT_EQ(tiled->TextureScale("_MainTex"), Vec2(3, 4));
    EXPECT_EQ(tiled->GetFloat("_Rotation"), 90);

    // The tiling of {3, 4} is overwritten. On an object of 2 by 1 a square picture fills the
    // longer side once and shows half of itself on the shorter one, centred: (1 - .5) / 2 = .25.
    MaterialUtils::ScaleMaterialByObject(*tiled, *Make<MaterialData>("", 100.f, 100.f), {2, 1});
    EXPECT_EQ(tiled->TextureScale("_MainTex"), Vec2(1, .5f));
    EXPECT_EQ(tiled->TextureOffset("_MainTex"), Vec2(0, .25f));
    const auto color = MaterialUtils::GetAverageColor(oak);
    EXPECT_NEAR(color->g, .25f, .01f);
}

TEST_F(MaterialsTest, OneFinishIsOneMaterialWhileItIsWorn) {
    const auto red = Make<MaterialData>(Color(1, 0, 0)), glossy = Make<MaterialData>(Color(1, 0, 0));
    glossy->shininess = .8f;
    auto first = MaterialUtils::CreateMaterial(red);
    // A separate finish with equal contents gives the very same material, so sharing goes by value
    // and not by object.
    EXPECT_EQ(first, MaterialUtils::CreateMaterial(Make<MaterialData>(Color(1, 0, 0))));
    EXPECT_NE(first, MaterialUtils::CreateMaterial(glossy));
    // With a callback the caller gets a material of its own; otherwise the green would show up on
    // whatever else wears the red finish.
    const auto own = MaterialUtils::CreateMaterial(red, nullptr, [](Material& m) { m.SetMainColor({0, 1, 0}); });
    EXPECT_EQ(first->MainColor(), Painted(1, 0, 0));
    EXPECT_EQ(own->MainColor(), Color(0, 1, 0));
    // Sharing holds no material alive: once the last strong reference is dropped, the weak one is
    // empty.
    const WeakRef<Material> last = first;
    first = nullptr;
    EXPECT_FALSE(last);
}

TEST_F(MaterialsTest, KindsAndOldShadersGetTheirLooks) {
    using Blend = Material::Blend;
    // Rows pair a kind and a shader name with the expected blending and gloss. The last row has
    // both, and the kind wins: fabric stays opaque although its shader name says transparent.
    const struct {
        const char *kind, *shader;
        Blend blend;
        float gloss;
    } cases[] = {{"mtl_mesh", "", Blend::Cutout, .1f},
                 {"mtl_mesh_colored", "", Blend::Cutout, .1f},
                 {"", "Legacy Shaders/Transparent/Diffuse", Blend::Transparent, .7f},
                 {"", "Legacy Shaders/Reflective/Parallax Diffuse", Blend::Opaque, 1},
                 {"", "Unlit/Transparent Cutout", Blend::Opaque, .1f},
                 {"mtl_fabric", "Transparent/Diffuse", Blend::Opaque, .04f}};
    for (const auto& [kind, shader, blend, gloss] : cases) {
        const auto finish = Make<MaterialData>("Assets/Resources/Textures/oak.png", 100.f, 100.f);
        finish->materialName = kind, finish->shaderName = shader;
        const auto material = MaterialUtils::CreateMaterial(finish);
        EXPECT_EQ(material->BlendMode(), blend) << kind << shader;
        EXPECT_EQ(material->GetFloat("_Glossiness"), gloss) << kind << shader;
    }

    Material mirror("Standard"), pane("Diffuse"), bottle("Standard");
    mirror.name = "Wall Mirror", pane.name = bottle.name = "glass";
    // The names "Wall Mirror" and "glass" decide here, and the materials are changed in place. Of
    // the two called "glass", the one with the "Diffuse" shader turns transparent while the
    // "Standard" one keeps its blending.
    for (Material* each : {&mirror, &pane, &bottle}) MaterialUtils::AssetMaterialBackward(*each, nullptr);
    EXPECT_EQ(mirror.GetColor("_SpecColor"), Color(.65f, .65f, .65f));
    EXPECT_EQ(pane.BlendMode(), Blend::Transparent);
    EXPECT_EQ(bottle.BlendMode(), Blend::Opaque) << "its maker chose how it blends";

    // For a mirror the alpha of the colour becomes the strength of the reflection, here .25.
    const auto dull = Make<MaterialData>(Color(1, 1, 1, .25f));
    dull->materialName = "mtl_mirror";
    EXPECT_EQ(MaterialUtils::CreateMaterial(dull)->GetFloat("_ReflectionBlend"), .25f);

    const auto wall = SceneObject::Create("Wall");
    const MeshRenderer& face = Part(*wall, "face", Make<Material>());
    // A wall is glossier (.4) than the same white finish elsewhere (.1). The second check comes
    // afterwards to show that the wall's gloss didn't leak into the shared material.
    MaterialUtils::SetWallMaterial(face.Owner(), MaterialUtils::White());
    EXPECT_EQ(face.SharedMaterials()[0]->GetFloat("_Glossiness"), .4f);
    EXPECT_EQ(MaterialUtils::CreateMaterial(MaterialUtils::White())->GetFloat("_Glossiness"), .1f);
}

TEST_F(MaterialsTest, ASlotCanBeRepaintedAgainAndAgain) {
    const auto variation = Make<FurnitureVariationInfo>(Make<FurnitureInfo>());
    Furniture shower;
    shower.SetInfo(variation);
    const auto glass = Make<Material>(), source = Make<Material>();
    glass->SetMainColor({1, 1, 1, .4f});
    source->name = "from another model";
    const auto model = SceneObject::Create("AssetObj");
    const MeshRenderer& pane = Part(*model, "pane", glass);
    // Puts one finish into the slot and applies it to the same model, so a call starts from what
    // the one before has left on the pane.
    const auto wear = [&](const Ref<MaterialData>& finish) {
        variation->MaterialSlots().Materials() = {{"pane", finish}};
        MaterialUtils::SetMaterial(*model, shower);
        return pane.SharedMaterials()[0];
    };
    // A picture makes the pane opaque, yet the last call expects .4 again: the model's own alpha
    // must be remembered through both repaintings.
    EXPECT_EQ(wear(Make<MaterialData>("Assets/Resources/Textures/oak.png", 100.f, 100.f))->MainColor().a, 1);
    // The part wears a copy that is renamed to "pane", so the slot is found again next time and
    // the source keeps its name.
    EXPECT_EQ(wear(Make<MaterialData>(source))->name, "pane");
    EXPECT_EQ(source->name, "from another model");
    EXPECT_EQ(wear(Make<MaterialData>(Color(1, 0, 0)))->MainColor(), Painted(1, 0, 0, .4f));
}

TEST_F(MaterialsTest, AnItemWearsAFinishForEachSlot) {
    auto item = Make<FurnitureInfo>();
    item->id = "Models/lamps/7/7";
    const auto variation = Make<FurnitureVariationInfo>(item);
    // "Shade" and "GLASS" must match the parts "shade" and "glass" whatever their case. "Plug" has
    // no part, which is logged and stops nothing.
    variation->MaterialSlots().Materials() = {{"Shade", Make<MaterialData>(Color(1, 0, 0))},
                                              {"GLASS", Make<MaterialData>(Color(0, 0, 1))},
                                              {"Plug", Make<MaterialData>(Color(0, 1, 0))}};
    Furniture lamp;
    lamp.SetInfo(variation);
    auto shade = Make<Material>(), glass = Make<Material>(), shadow = Make<Material>(), other = Make<Material>();
    shade->SetKeyword("_EMISSION", true), shade->SetColor("_EmissionColor", {.5f, .5f, .5f});
    glass->SetMainColor({1, 1, 1, .4f});
    const auto model = SceneObject::Create("AssetObj");
    const MeshRenderer *shadeOf = &Part(*model, "shade", shade), *glassOf = &Part(*model, "glass", glass),
                       *shadowOf = &Part(*model, MaterialUtils::GetShadowName(*variation), shadow),
                       *otherOf = &Part(*model, "other", other);

    const LogCapture log;
    for (int i = 0; i < 2; i++) {  // the second time on what the first one put there
        MaterialUtils::SetMaterial(*model, lamp);
        EXPECT_EQ(shadeOf->SharedMaterials()[0]->MainColor(), Painted(1, 0, 0));
        // The finish tints the light: .5 of red remains, nothing of green and blue. Tinting the
        // already tinted light in the second round would apply WhitestPaint twice.
        EXPECT_EQ(shadeOf->SharedMaterials()[0]->GetColor("_EmissionColor"), Painted(.5f, 0, 0)) << "it still shines";
        EXPECT_EQ(glassOf->SharedMaterials()[0]->MainColor(), Painted(0, 0, 1, .4f)) << "it is still see-through";
        EXPECT_EQ(shadowOf->SharedMaterials()[0], shadow);
        EXPECT_EQ(otherOf->SharedMaterials()[0], other);
    }
    // An alpha below 1 in the finish replaces the model's .4. The opaque colour after it brings
    // back .4, not the .7 worn in between.
    variation->MaterialSlots().Materials().Get("GLASS")->color = Color(0, 0, 1, .7f);
    MaterialUtils::SetMaterial(*model, lamp);
    EXPECT_EQ(glassOf->SharedMaterials()[0]->MainColor().a, .7f);
    variation->MaterialSlots().Materials().Get("GLASS")->color = Color(0, 1, 0);
    MaterialUtils::SetMaterial(*model, lamp);
    EXPECT_EQ(glassOf->SharedMaterials()[0]->MainColor(), Painted(0, 1, 0, .4f));
    EXPECT_TRUE(log.Contains("Unable to find material 'Plug'"));
    EXPECT_EQ(shade->MainColor(), Color()) << "other lamps of the same model wear it";
}

TEST_F(MaterialsTest, APictureThatComesLateAppearsWhereverItIsWorn) {
    const std::string path = "[custom]mine.png";
    std::function<void()> arrive;
    int requests = 0;
    // Keeps just the latest callback and captures locals by reference, hence the Reset at the end
    // of the test.
    MaterialUtils::FetchPicture.Set([&](const std::string&, std::function<void()> done) { ++requests, arrive = done; });
    const auto finish = Make<MaterialData>(path, 100.f, 100.f);
    const auto wall = MaterialUtils::CreateMaterial(finish), floor = MaterialUtils::CreateMaterial(finish),
               own = MaterialUtils::CreateMaterial(finish, nullptr, [](Material&m) { m.SetFloat("_Glossiness", 1); });
    EXPECT_EQ(requests, 1);
    EXPECT_FALSE(wall->MainTexture());
    // The callback carries no data, so the picture has to be in the cache under its path before
    // arrive() is called.
    CacheProvider::SaveItem(path, Pictures::EncodePng(*Texture::Of({0, 0, 1})), false);
    arrive();
    EXPECT_TRUE(wall->MainTexture() && floor->MainTexture() && own->MainTexture());
    // Another size makes another finish, but its picture is stored by now and isn't requested
    // again.
    EXPECT_TRUE(MaterialUtils::CreateMaterial(Make<MaterialData>(path, 50.f, 50.f))->MainTexture());
    EXPECT_EQ(requests, 1);

    const auto rough = Make<MaterialData>(Color());
    rough->modelBumpPath = "[custom]relief.png";
    const auto model = MaterialUtils::CreateMaterial(rough, nullptr, [](Material&) {});
    ASSERT_EQ(requests, 2);
    // {.5, .5, 1} is the normal of a flat surface. It must end up as the detail normal map with
    // its keyword on, not as the main texture.
    CacheProvider::SaveItem(*rough->modelBumpPath, Pictures::EncodePng(*Texture::Of({.5f, .5f, 1})), false);
    arrive();
    EXPECT_TRUE(model->GetTexture("_DetailNormalMap") && model->HasKeyword("_NORMALMAP") && !model->MainTexture());
    MaterialUtils::FetchPicture.Reset();
}

}  // namespace
}  // namespace app
