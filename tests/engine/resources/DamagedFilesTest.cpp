#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/resources/Models.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

using namespace engine;

namespace {

std::string MakePicture(bool isPng) {
    auto texture = Make<Texture>(24, 16);
    texture->hasAlpha = isPng;
    for (int i = 0; i < 24 * 16; i++) texture->SetPixel(i % 24, i / 24, {Random::NextFloat(), i / 384.f, 0.5f});
    return isPng ? Pictures::EncodePng(*texture) : Pictures::EncodeJpeg(*texture);
}

std::string MakeModel() {
    auto object = SceneObject::Create("box");
    auto material = Make<Material>();
    material->SetMainTexture(Texture::Of({1, 0, 0}));
    object->Add<MeshRenderer>(Mesh::Cube(), material);
    SceneObject::Create("inner", object.Get())->SetLocalEuler({0, 30, 0});
    std::string file = Models::Save({{"box", object}, {"text", Make<TextAsset>("words")}});
    object->Destroy();
    return file;
}

struct Reader {
    const char* name;
    std::string (*make)();
    bool (*reads)(std::string_view bytes);
};

const Reader kReaders[] = {
    {"PNG", [] { return MakePicture(true); }, [](std::string_view bytes) { return !Pictures::Decode(bytes, "it")->IsEmpty(); }},
    {"JPEG", [] { return MakePicture(false); }, [](std::string_view bytes) { return !Pictures::Decode(bytes, "it")->IsEmpty(); }},
    {"model", MakeModel, [](std::string_view bytes) { return bool(Models::Load(bytes, "it")); }},
};

}  // namespace

// Whatever was cut off or changed, nothing crashes, hangs or reads past the end; what can't be read is told and absent.
TEST(DamagedFiles, AreToldAndAbsent) {
    Random::SetSeed(1);
    for (const Reader& reader : kReaders) {
        SCOPED_TRACE(reader.name);
        const std::string whole = reader.make();
        ASSERT_TRUE(reader.reads(whole));
        for (size_t length = 0; length + 12 < whole.size(); length += 1 + whole.size() / 200) {
            const LogCapture log;
            const std::string part(whole, 0, length);  // its own memory, so that reading on is noticed
            EXPECT_FALSE(reader.reads(part)) << length;
            EXPECT_EQ(log.Count(Log::Channel::Error), 1) << length;
        }
        for (int i = 0; i < 3000; i++) {
            const LogCapture log;
            std::string changed = whole;
            for (int change = 0; change <= i % 4; change++)
                changed[size_t(Random::Next(int(whole.size())))] = char(i % 2 ? Random::Next(256) : "\0\xff\x7f-9"[Random::Next(5)]);
            if (!reader.reads(changed)) EXPECT_GE(log.Count(Log::Channel::Error), 1);
        }
    }
    EXPECT_TRUE(SceneObject::Roots().empty());
}
