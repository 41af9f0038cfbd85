/*
 * Feeds damaged files to the readers of pictures, models, archives, gzip data and templates. Each
 * entry of a table pairs a function that makes a whole file with one that tells whether such bytes
 * could be read. One loop takes every entry through the same steps: the whole file must be read,
 * shortened ones must fail with an error in the log, and randomly changed ones may do either but
 * not fail silently. A separate test builds a model whose numbers overflow.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/canvas/Templates.h"
#include "engine/net/Form.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Models.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Renderers.h"
#include "support/CameraPhoto.h"

using namespace engine;

namespace {

std::string MakePicture(bool isPng) {
    auto texture = Make<Texture>(24, 16);
    texture->hasAlpha = isPng;
    // Red is noise from the seeded generator, while green rises evenly from 0 to 383/384.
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
    // The saved file holds all that is needed; an object left here would break the check for an
    // empty scene at the end.
    object->Destroy();
    return file;
}

// For readers that want a file. Without flushing to the disk: there are thousands.
const Path& WithFile(const char* name, std::string_view bytes) {
    // One folder and one path serve all calls: the next call changes the path that an earlier one
    // returned, so who needs it longer must copy it.
    static const TemporaryFolder folder;
    static Path path;
    path = folder / name;
    // The stream is a temporary and closes at the end of this statement, so the bytes are in the
    // file before a reader opens it.
    std::ofstream(path, std::ios::binary) << bytes;
    return path;
}

std::string MakeArchive() {
    const TemporaryFolder folder;
    WriteFile(folder / "in" / "a.txt", std::string(300, 'a') + "b");
    WriteFile(folder / "in" / "b" / "c.txt", "some words, and more words");
    Archive::Pack(folder / "in", folder / "x.zip");
    return ReadFile(folder / "x.zip").value_or("");
}

bool ReadArchive(std::string_view bytes) {
    const Path& archive = WithFile("x.zip", bytes);
    // Files of earlier rounds are still in "out", so overwriting has to be allowed.
    return Archive::Unpack(archive, archive.parent_path() / "out", true);
}

std::string MakeTemplate() {
    return R"(<Panel at="fill" image.color="#FF8800"><Title at="fill" label.text="A &lt;b&gt;text&lt;/b&gt;" label.size="15"/></Panel>)";
}

bool ReadTemplate(std::string_view bytes) {
    const Path file = WithFile("templates.xml", bytes);
    // Runs once. The mounted package holds a link to the file written above, so later rounds only
    // replace what the link leads to.
    static const bool isMounted = [&] {
        MakeFolder(file.parent_path() / "package" / "templates");
        std::filesystem::create_symlink(file, file.parent_path() / "package" / "templates" / "it.xml");
        WriteFile(file.parent_path() / "package" / "styles.xml", "<styles/>");
        Resources::UnmountAll();
        Resources::Mount(file.parent_path() / "package");
        return true;
    }();
    // Otherwise a template kept from an earlier round could be used instead of the new bytes.
    Templates::Forget();
    const auto made = Templates::Instantiate("it");
    if (!isMounted || !made) return false;
    made->Destroy();
    return true;
}

struct Reader {
    const char* name;
    std::string (*make)();
    bool (*reads)(std::string_view bytes);
    // Rounds of random changes; the archive and the template, which go through files, have fewer.
    int changes = 3000;
};

const Reader kReaders[] = {
    {"PNG", [] { return MakePicture(true); },
     [](std::string_view bytes) { return !Pictures::Decode(bytes, "it")->IsEmpty(); }},
    {"JPEG", [] { return HeldAs(6, MakePicture(false)); },
     [](std::string_view bytes) {
         // The photo is marked with orientation 6, so the bytes that tell how to turn it are
         // damaged and read as well.
         const auto picture = Pictures::Decode(bytes, "it");
         Pictures::TurnUpright(*picture, bytes);
         return !picture->IsEmpty();
     }},
    {"model", MakeModel, [](std::string_view bytes) { return bool(Models::Load(bytes, "it")); }},
    {"archive", MakeArchive, ReadArchive, 100},
    {"gzip", [] { return Gzip(MakePicture(true)); }, [](std::string_view bytes) { return !Gunzip(bytes).empty(); }},
    {"template", MakeTemplate, ReadTemplate, 300},
};

}  // namespace

// Whatever was cut off or changed, nothing crashes, hangs or reads past the end; what can't be read is told and absent.
TEST(DamagedFiles, AreToldAndAbsent) {
    // The same numbers in every run, so that a failing round can be repeated.
    Random::SetSeed(1);
    for (const Reader& reader : kReaders) {
        SCOPED_TRACE(reader.name);
        const std::string whole = reader.make();
        ASSERT_TRUE(reader.reads(whole));
        // About 200 cuts at most. A file of 1000 bytes is cut at 0, 6, 12 and so on up to 984.
        for (size_t length = 0; length + 12 < whole.size(); length += 1 + whole.size() / 200) {
            const LogCapture log;
            const std::string part(whole, 0, length);  // its own memory, so that reading on is noticed
            EXPECT_FALSE(reader.reads(part)) << length;
            EXPECT_GE(log.Count(Log::Channel::Error), 1) << length;
        }
        for (int i = 0; i < reader.changes; i++) {
            const LogCapture log;
            std::string changed = whole;
            // One to four bytes change, and a place may be hit twice. Odd rounds write any value,
            // even ones one of five: 0, 255, 127, a minus or a nine.
            for (int change = 0; change <= i % 4; change++)
                changed[size_t(Random::Next(int(whole.size())))] =
                    char(i % 2 ? Random::Next(256) : "\0\xff\x7f-9"[Random::Next(5)]);
            // A change may hit something harmless, so success is fine; only a failure must have
            // been told.
            if (!reader.reads(changed)) EXPECT_GE(log.Count(Log::Channel::Error), 1);
        }
    }
    EXPECT_TRUE(SceneObject::Roots().empty());
}

// Its offset and length together begin anew at zero.
TEST(DamagedFiles, AModelsListMayNotBeginBeforeItsPart) {
    // 90000 points of 12 bytes are 1,080,000. The offset is 2^64 less 1,048,576, so their 64-bit
    // sum wraps round to 31,424, which seems to fit into the 1,200,000 bytes.
    constexpr uint32_t kBytes = 1'200'000;
    std::string json = Concat(R"({"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],)",
                              R"("meshes":[{"primitives":[{"attributes":{"POSITION":0}}]}],"buffers":[{"byteLength":)",
                              kBytes, R"(}],"bufferViews":[{"buffer":0,"byteLength":)", kBytes,
                              R"(}],"accessors":[{"bufferView":0,"byteOffset":)",
                              R"(18446744073708503040,"componentType":5126,"count":90000,"type":"VEC3"}]})");
    // Parts of a binary glTF have lengths divisible by four, and JSON is filled up with spaces:
    // 301 bytes become 304.
    json.resize((json.size() + 3) / 4 * 4, ' ');
    std::string file = "glTF";
    const auto add = [&](uint32_t number) { file.append(reinterpret_cast<const char*>(&number), 4); };
    // 28 is the file's header of 12 bytes and two part headers of 8 each.
    add(2), add(uint32_t(28 + json.size()) + kBytes);
    add(uint32_t(json.size())), file += "JSON" + json;
    add(kBytes), file += std::string("BIN\0", 4) + std::string(kBytes, '\0');
    const LogCapture log;
    EXPECT_FALSE(Models::Load(file, "it"));
    // The message shows that the list was refused, and not the file for some other reason.
    EXPECT_TRUE(log.Contains("a list ends behind its part"));
}
