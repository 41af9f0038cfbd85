/*
 * Pins down how a material is compared, identified, built from a catalog entity and written out.
 * Materials are made directly or from an Entity's text attributes, then read through fields and
 * through methods such as ColorOrMaterialDefaults and Type, which derive their answer when asked.
 * The results also depend on the global device kind, so a test that changes it has to put it back.
 */
#include "Plan.h"
#include "document/catalog/Entity.h"
#include "document/core/Device.h"
#include "document/core/XmlWriter.h"

namespace document {
namespace {

Ref<MaterialData> Textured(const char* path, const char* name = nullptr) {
    auto material = Make<MaterialData>(path, 100.f, 100.f);
    if (name) material->materialName = name;
    return material;
}

TEST(MaterialData, IsEqualWhenItLooksTheSame) {
    const auto oak = Textured("Textures/a/oak.jpg");
    // Applies one change to a fresh material and compares it with the oak one. The two paths
    // already differ in folder and extension, so the unchanged case shows that neither counts; the
    // file name "oak" does.
    const auto same = [&](auto&& change) {
        const auto other = Textured("Textures/b/oak.png");
        change(*other);
        return oak->Equals(*other);
    };
    EXPECT_TRUE(same([](auto&) {}));
    // What a shop says about a material has no part in how it looks.
    EXPECT_TRUE(same([](auto& m) { m.caption = "Oak", m.url = "x", m.collection = "y", m.inStock = true; }));
    EXPECT_TRUE(same([](auto& m) { m.shininess = 0; }));  // as a file gives a matte one back
    // There is no tolerance for sizes: a difference of 0.001 is enough.
    EXPECT_FALSE(same([](auto& m) { m.width = 100.001f; }));
    EXPECT_FALSE(same([](auto& m) { m.shininess = 0.5f; }));
    EXPECT_FALSE(same([](auto& m) { m.textureRecolor = Color(1, 0, 0); }));
    EXPECT_FALSE(same([](auto& m) { m.noTiling = true; }));
    EXPECT_FALSE(same([](auto& m) { m.color = Color(); }));
    EXPECT_FALSE(same([](auto& m) { m.SetTiling({2, 1}); }));
    EXPECT_FALSE(same([](auto& m) { m.shaderName = "Unlit/Color"; }));
    EXPECT_FALSE(same([](auto& m) { m.texturePath = ""; }));
    EXPECT_FALSE(oak->TexturePropertiesEquals(nullptr));
}

TEST(MaterialData, KnowsItsColour) {
    MaterialData material;
    EXPECT_TRUE(material.IsEmpty());
    EXPECT_EQ(material.ColorOrMaterialDefaults(), MaterialData::DefaultMaterialColor());
    // These are the bytes 215, 209 and 193 divided by 255. A material of exactly this colour
    // counts as having none, so it stays empty and takes the default colour.
    material.color = Color(0.84313726f, 0.81960785f, 0.75686276f);  // stands for "none"
    EXPECT_TRUE(material.IsEmpty());
    EXPECT_EQ(material.ColorOrMaterialDefaults(), MaterialData::DefaultMaterialColor());
    material.color = Color(1, 0, 0);
    EXPECT_FALSE(material.IsEmpty());
    EXPECT_EQ(material.ColorOrMaterialDefaults(), Color(1, 0, 0));
    material.materialName = "mtl_plastic";
    // Without a texture the id ends in the colour as RRGGBBAA, here opaque red; with one it ends
    // in the path, its backslashes turned into forward ones.
    EXPECT_EQ(material.Id(), "mtl_plastic/.../FF0000FF");
    EXPECT_EQ(Textured("Textures\\x.jpg", "a")->Id(), "a/.../Textures/x.jpg");

    // The type follows from the name: an unknown name falls back to plastic, but an empty one has
    // no type at all.
    const struct {
        const char *name, *type;
    } types[] = {{"mtl_steel", "mtl_metal"}, {"mtl_glass", "mtl_glass"}, {"something", "mtl_plastic"}, {"", ""}};
    for (const auto& [name, type] : types) {
        material.materialName = name;
        EXPECT_EQ(material.Type(), type) << name;
    }
    // The loop has left the name empty, so the original must still answer "" after the copy gets a
    // type of its own.
    const auto copy = Clone(material);
    copy->SetType("other");
    EXPECT_EQ(material.Type(), "");
}

TEST(MaterialData, IsMadeFromACatalogEntity) {
    LogCapture log;
    Entity entity;
    entity.id = "12";
    entity.path = "Textures/floor/wood/12";
    entity.tiling = {2, 3};
    // Attributes are text and are converted one by one. A number that can't be read becomes 0 and
    // is logged, 50 per cent of shininess becomes 0.5, and the last two digits of the colour, 80
    // in hex, are an alpha of 128.
    for (const auto& [name, value] : std::vector<std::pair<const char*, const char*>>{{"Material", "mtl_wood"},
                                                                                      {"Source", "oak.jpg"},
                                                                                      {"Width", "120.5"},
                                                                                      {"Height", "wide"},
                                                                                      {"Shininess", "50"},
                                                                                      {"Mode", "Fade"},
                                                                                      {"Color", "#FF000080"},
                                                                                      {"Collection", "Oak"},
                                                                                      {"NoTiling", "TRUE"},
                                                                                      {"Type", "mtl_x"},
                                                                                      {"Tags", "Floor Kids"}})
        entity.attributes.Set(name, value);
    const MaterialData material(entity);
    EXPECT_EQ(material.materialName, "mtl_wood");
    EXPECT_EQ(material.texturePath, entity.ResolveFilePath("oak.jpg"));
    EXPECT_EQ(material.width, 120.5f);
    EXPECT_EQ(material.height, 0);
    EXPECT_TRUE(log.Contains("Height can't be \"wide\""));
    EXPECT_EQ(material.shininess, 0.5f);
    EXPECT_EQ(material.mode, MaterialData::BlendMode::Fade);
    EXPECT_EQ(material.color, Color::Bytes(255, 0, 0, 128));
    EXPECT_EQ(material.collection, "12/Oak");
    EXPECT_TRUE(material.noTiling);
    // An explicit type is returned as it is, ahead of the one the name would give.
    EXPECT_EQ(material.Type(), "mtl_x");
    EXPECT_EQ(material.roomType, "floor kids");
    EXPECT_EQ(material.Tiling(), Vec2(2, 3));
}

TEST(MaterialData, SteelIsAnotherOnPhones) {
    const auto steel = Make<MaterialData>(Color{1, 1, 1, 1});
    steel->materialName = "mtl_metal-cast-iron";
    EXPECT_EQ(steel->ColorOrMaterialDefaults().r, 1);
    // The device kind is shared by the whole process. The checks below don't stop the test when
    // they fail, so the line that sets it back to Desktop is still reached.
    Device::SetKind(Device::Kind::Phone);
    XmlWriter writer;
    steel->Serialize(writer, "Material");
    EXPECT_TRUE(Contains(writer.Result(), "MaterialName=\"mtl_steel_android\""));
    EXPECT_FLOAT_EQ(steel->ColorOrMaterialDefaults().r, 0.9f);
    Device::SetKind(Device::Kind::Desktop);
}

}  // namespace
}  // namespace document
