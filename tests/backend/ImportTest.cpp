/*
 * Sends model archives to the backend and follows what becomes of them. Converted uploads an
 * archive as a task, and Finished polls that task until it is neither new nor running; the tests
 * then load the finished bundle with the engine's own Models, or compare the error. Every test
 * starts its own backend, and some put a shell script in place of the converter or the thumbnailer
 * to force a crash, a hang or a delay.
 */
#include <zip.h>

#include "backend/Asking.h"
#include "engine/resources/Models.h"
#include "engine/scene/Renderers.h"
#include "support/ModelFiles.h"
#include "support/StandIn.h"

using namespace asking;
using namespace model_files;

namespace {

Json Parsed(const TestBackend::Reply& reply) { return Json::parse(reply.body, nullptr, false); }

// The reply holds the task under its id. The last one read is kept outside the lambda, so it is
// returned even when the wait runs out, and the caller's message can show it. A task without a
// status ends the wait too.
Json Finished(const TestBackend& backend, const std::string& id, const std::string& token = "") {
    Json task;
    EXPECT_TRUE(Eventually([&] {
        task = Parsed(backend.Ask("GET", "/tasks/" + id, {}, token))[id];
        return task["status"] != "new_task" && task["status"] != "running";
    }));
    return task;
}

// The upload has to be answered with new_task at once, before any converting; the outcome comes
// from polling.
Json Converted(const TestBackend& backend, const std::string& archive, const std::string& token) {
    Form form;
    form.AddFile("source", archive, "source.zip", "application/zip");
    const Json task = Parsed(backend.Ask("POST", "/tasks/", form, token));
    EXPECT_EQ(task["status"], "new_task");
    return Finished(backend, TextOf(task, "id"), token);
}

// The default has two variations, and the dot in a.1 is there for the test that looks up pictures
// by variation. The XML travels as a file, the other fields as plain form values.
Form Definition(const Fields& more = {},
                const std::string& xml = R"(<Item><Variations><Item Id="a.1"/><Item Id="b"/></Variations></Item>)") {
    Form form = FormOf(more);
    form.AddFile("definition", xml);
    return form;
}

// One entry of any name, whose bytes are those of a file.
std::string ZipWithEntry(const std::string& name, const Path& file) {
    const TemporaryFolder work;
    zip_t* zip = zip_open((work / "a.zip").c_str(), ZIP_CREATE, nullptr);
    // libzip reads the source file only in zip_close, so the file must exist until then. Deflate
    // at level 1, the fastest, is enough to shrink a long run of zeros.
    zip_set_file_compression(
        zip, zip_uint64_t(zip_file_add(zip, name.c_str(), zip_source_file(zip, file.c_str(), 0, -1), 0)),
        ZIP_CM_DEFLATE, 1);
    zip_close(zip);
    return ReadFile(work / "a.zip").value();
}

// Joins the world bounds of all renderers below the model, so the size is that of the whole piece
// with its transforms applied.
Box BoundsOf(const SceneObject& model) {
    Box box;
    for (const auto* renderer : model.GetAllBelow<MeshRenderer>()) box.Grow(renderer->WorldBounds());
    return box;
}

}  // namespace

TEST(Import, ModelsBecomeBundlesInMetresThatStandOnTheOrigin) {
    const TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    // The material names its picture by a Windows path in capitals, and the picture must still end
    // up in the bundle.
    const Json table = Converted(backend, Zip(ObjTable(R"(C:\\Pictures\\TOP.png)")), token);
    ASSERT_EQ(table["status"], "bundle_complete") << table;
    EXPECT_EQ(table["error"], "");
    const auto bundle = Models::Load(backend.Ask("GET", TextOf(table, "bundle")).body, "table");
    const auto model = bundle->Find<SceneObject>(TextOf(table, "id"));
    ASSERT_TRUE(model);
    // That is 0.8 m wide, 0.45 m high and 0.5 m deep, centred in x and z, with its lowest point at
    // y = 0.
    EXPECT_TRUE(AlmostEqual(BoundsOf(*model).min, {-.4f, 0, -.25f}) &&
                AlmostEqual(BoundsOf(*model).max, {.4f, .45f, .25f}));
    EXPECT_NEAR(model->Find("foot")->Get<MeshRenderer>()->SharedMaterials()[0]->MainColor().r, 0, .01);
    const Json report = Json::parse(bundle->Find<TextAsset>("materials")->text);
    EXPECT_EQ(report["fbx_polycount"], 24);
    // The report gives the picture's file name; the texture in the bundle goes by the same name
    // without its extension.
    const auto picture =
        bundle->Find<Texture>(Path(TextOf(report["materials"]["top"]["diffuse"], "filename")).stem().string());
    ASSERT_TRUE(picture);
    EXPECT_GT(picture->PixelAt(0, 0).r, .9f);
    // Every face is seen from outside.
    const Mesh& top = *model->Find("top")->Get<MeshRenderer>()->SharedMesh();
    // Three indices make a triangle. The cross product of two of its edges gives the side it
    // faces, which must point away from the middle of the part. This works as a test only for a
    // convex part.
    for (size_t i = 0; i < top.parts[0].size(); i += 3) {
        const Vec3 a = top.positions[top.parts[0][i]], b = top.positions[top.parts[0][i + 1]],
                   c = top.positions[top.parts[0][i + 2]];
        EXPECT_GT(glm::dot(glm::cross(b - a, c - a), a - top.Bounds().Center()), 0);
    }

    const Json sail = Converted(backend, Zip({{"inner/sail.gltf", GltfSail()}}), token);
    const auto sailBundle = Models::Load(backend.Ask("GET", "/2019/linux/" + TextOf(sail, "id") + ".glb").body, "sail");
    ASSERT_TRUE(sailBundle) << sail;
    const Mesh& cloth = *sailBundle->Find<SceneObject>()->GetBelow<MeshRenderer>()->SharedMesh();
    // One vertex is enough to show the mirroring: the highest has x and z other than zero, so a
    // wrong sign in either would show.
    EXPECT_TRUE(AlmostEqual(std::ranges::max(cloth.positions, {}, &Vec3::y), {.5f, 2, -.25f}))
        << "mirrored into our world";

    EXPECT_EQ(Converted(backend, Zip(ObjTable("lost.png")), token)["error"],
              "These pictures are missing, or neither PNG nor JPEG: lost.png");
}

TEST(Import, HostileFilesEndWithAMessage) {
    const TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    const TemporaryFolder outside;
    // These files really exist, so a refusal below can't merely come from a path that leads
    // nowhere.
    WriteFile(outside / "secret.png", Png({0, 1, 0}));
    WriteFile(outside / "secret.bin", std::string(72, '?'));
    WriteFile(outside / "zeros", "");
    // 257 << 20 is 269,484,032 bytes, or 257 MiB. The zeros pack into a far smaller archive, so it
    // is the unpacked size that has to be refused.
    std::filesystem::resize_file(outside / "zeros", 257 << 20);
    // Each archive stands beside a part of the error it must end with. The file named .gltf holds
    // a valid PLY model, so a reader that went by content would accept it. 1e39 is beyond the
    // largest float, about 3.4e38. The last three refer to the existing files outside by an
    // absolute path, by climbing up, and from within a glTF.
    const std::pair<std::string, const char*> cases[] = {
        {"no archive", "archive is damaged"},
        {ZipWithEntry("../../escaped.obj", outside / "secret.bin"), "don’t stay inside"},
        {ZipWithEntry("endless.obj", outside / "zeros"), "too large"},
        {Zip({{"letter.txt", "Dear Ada"}}), "no model"},
        {Zip({{"chair.max", "?"}}), "Export the model"},
        {Zip({{"chair.fbx", "Dear Ada, this is no model at all."}}), "can’t be read as a model"},
        {Zip({{"another format.gltf",
               "ply\nformat ascii 1.0\nelement vertex 3\nproperty float x\nproperty float y\n"
               "property float z\nelement face 1\nproperty list uchar int vertex_indices\n"
               "end_header\n0 0 0\n1 0 0\n0 1 1\n3 0 1 2\n"}}),
         "can’t be read as a model"},
        {Zip({{"endless.obj", "v 1e39 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n"}}), "damaged"},
        {Zip(ObjTable(outside / "secret.png")), "outside its archive"},
        {Zip(ObjTable("../../../../../../../.." + (outside / "secret.png").string())), "outside its archive"},
        {Zip({{"sail.gltf", GltfSail("../../../../../../../.." + (outside / "secret.bin").string())}}),
         "outside its archive"}};
    for (const auto& [archive, message] : cases) {
        // One backend takes all cases in turn, so each failure must also leave it able to handle
        // the next.
        const Json task = Converted(backend, archive, token);
        EXPECT_EQ(task["status"], "error") << message;
        EXPECT_TRUE(Contains(TextOf(task, "error"), message)) << task;
        EXPECT_FALSE(task.contains("bundle"));
    }
    EXPECT_FALSE(FileExists(backend.Folder() / "work/escaped.obj"));
}

TEST(Import, AConversionThatCrashesOrHangsEndsAlone) {
    // The first script dies by a signal, the second outlasts the limit of one second set below,
    // and the third reports success without having written a model, which must count as an error
    // too.
    for (const char* lines : {"kill -SEGV $$", "sleep 100", "exit 0"}) {
        const StandIn converter("CONVERTER", lines);
        const TestBackend backend({"--job-seconds", "1"}, {converter.Setting()});
        const Json task = Converted(backend, Zip(ObjTable()), backend.SignIn("Ada"));
        EXPECT_EQ(task["status"], "error") << lines;
        EXPECT_NE(task["error"], "");
    }
}

TEST(Import, OnlyTheOwnerChangesAModelOrGetsItsSource) {
    const TestBackend backend;
    const std::string ada = backend.SignIn("Ada"), bob = backend.SignIn("Bob"), archive = Zip(ObjTable());
    const std::string id = TextOf(Converted(backend, archive, ada), "id");
    Form thumb = FormOf({{"name", "b"}});
    thumb.AddFile("thumb", Jpeg(4, 4));
    const Form status = FormOf({{"id", id}, {"status", "Ready"}});
    // Guest, Bob and Ada try each change in turn on the same model. The deletion has to stay last,
    // since the others need the model.
    const std::tuple<const char*, std::string, Form> changes[] = {{"PUT", "/tasks/" + id + "/definition", Definition()},
                                                                  {"PUT", "/tasks/" + id + "/thumb", thumb},
                                                                  {"GET", "/models/" + id + ".model.zip", {}},
                                                                  {"POST", "/accounts/models/", status},
                                                                  {"PUT", "/accounts/models/" + id, status},
                                                                  {"DELETE", "/accounts/models/" + id, {}}};
    for (const auto& [method, path, form] : changes) {
        EXPECT_GE(backend.Ask(method, path, form).status, 401) << path;
        EXPECT_GE(backend.Ask(method, path, form, bob).status, 401) << path;
        EXPECT_EQ(backend.Ask(method, path, form, ada).status, 200) << path;
    }
    // The model is deleted by now, yet its task still answers: the source for Ada alone, the
    // bundle for everyone.
    EXPECT_EQ(backend.Ask("PUT", "/tasks/" + id, Definition(), bob).status, 403);
    EXPECT_FALSE(Finished(backend, id, bob).contains("source"));
    EXPECT_EQ(backend.Ask("GET", TextOf(Finished(backend, id, ada), "source")).body, archive);
    EXPECT_EQ(backend.Ask("GET", TextOf(Finished(backend, id), "bundle")).status, 200) << "projects may still hold it";

    // Whoever opens a project with it would build these without end, or for hours.
    std::string groups;
    for (int i = 0; i < 600; ++i) groups += R"(<Variations For="top"><Item/></Variations>)";
    // Each piece continues the Item begun below: a module that refers to this very model, an
    // Include, 600 further blocks of variations, and XML whose Variations is never closed. Ada
    // owns the model, so 400 is about the content and not about her rights.
    for (const std::string& inside :
         {Concat(R"(><Module name="self" variationId="a" furnitureId=")", id, R"("/></Item></Variations>)"),
          std::string(R"( Include="Textures/furniture"/></Variations>)"), "/></Variations>" + groups, std::string(">")})
        EXPECT_EQ(backend
                      .Ask("PUT", "/tasks/" + id,
                           Definition({}, R"(<Item><Variations><Item Id="a")" + inside + "</Item>"), ada)
                      .status,
                  400)
            << inside.substr(0, 40);
}

TEST(Import, ALaterOrderForPicturesTakesOverWhatAnEarlierOneWaitsFor) {
    // The script waits for the file go, which holds the first order open until the second has
    // arrived. Then it writes all pictures, the shadow included.
    const StandIn thumbnailer(
        "THUMBNAILER", "until [ -e $OWN/go ]; do sleep .02; done; for n in 0 1 shadow; do cp $OWN/picture $n.jpg; done",
        Jpeg(4, 4));
    const TestBackend backend({}, {thumbnailer.Setting()});
    const std::string token = backend.SignIn("Ada"), id = TextOf(Converted(backend, Zip(ObjTable()), token), "id");
    for (const char* name : {"a.1", "b"})
        EXPECT_EQ(Parsed(backend.Ask("PUT", "/tasks/" + id, Definition({{"name", name}}), token))["status"], "running");
    WriteFile(thumbnailer.File("go"), "");
    Json task = Finished(backend, id);
    EXPECT_EQ(task["status"], "complete");
    // The key writes the dot of a.1 as %2E. Both variations must have their picture, although the
    // second order came while the first was still waiting.
    for (const char* key : {"a%2E1", "b"}) EXPECT_EQ(backend.Ask("GET", TextOf(task["thumbs"], key)).body, Jpeg(4, 4));
    EXPECT_EQ(task["shadow"], "") << "nobody asked for it";
}
