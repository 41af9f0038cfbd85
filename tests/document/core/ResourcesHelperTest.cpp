/*
 * Runs the loading of models and pictures against temporary folders and a local server, from the
 * rules for paths to sharing, caching and failures. The fixture points the data and cache folders
 * into its own temporary folder and unmounts resources before and after each test. Load starts a
 * routine whose callback appends the bundle to loaded_, and tests that use the server call WaitFor
 * until enough results have come in. MakeModel supplies real model bytes for both the package and
 * the server.
 */
#include "document/core/ResourcesHelper.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "document/core/CacheProvider.h"
#include "document/core/ImageLoader.h"
#include "document/core/RunAsync.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Renderers.h"
#include "support/TestServer.h"

using namespace document;

namespace {

// Returns the bytes of a saved model that holds one cube. The object is needed only for saving and
// is destroyed before the return.
std::string MakeModel(const char* name) {
    auto object = SceneObject::Create(name);
    object->Add<MeshRenderer>(Mesh::Cube(), Make<Material>());
    std::string file = Models::Save({{name, object}});
    object->Destroy();
    return file;
}

class ResourcesHelperTest : public testing::Test {
protected:
    void SetUp() override {
        Resources::UnmountAll();
        SetFolders(folder_ / "data", folder_ / "cache");
    }
    void TearDown() override {
        Resources::UnmountAll();
        ResourcesHelper::AssetBundlesUrl.Reset();
        SetFolders({}, {});
    }

    // A failed load calls back too, with a null bundle, so the size of loaded_ counts finished
    // loads and not successes. The callback captures this, so a test has to wait for its loads
    // before it ends.
    void Load(ModelSource source) {
        StartRoutine(RoutineHost(), ResourcesHelper::LoadAssets(
                                        std::move(source), [this](Ref<Bundle> bundle) { loaded_.push_back(bundle); }));
    }

    const TemporaryFolder folder_;
    std::vector<Ref<Bundle>> loaded_;
};

}  // namespace

TEST_F(ResourcesHelperTest, PathsNameTheModel) {
    EXPECT_EQ(ResourcesHelper::FixResourcePath("Assets/Resources/Gui\\Icons\\add.png"), "Gui/Icons/add");
    // The path is cut at the dot even when that dot belongs to a folder's name.
    EXPECT_EQ(ResourcesHelper::FixResourcePath("Gui/set.2/icon"), "Gui/set");
    const auto info = ResourcesHelper::GetAssetInfoByPath("Furniture/Sofas/1234/Model/sofa_1234.bin");
    EXPECT_EQ(info.Id + "|" + info.ModelDirPath + "|" + info.Name, "1234|Furniture/Sofas/1234/Model|sofa_1234");
    // A path of three parts yields no name, while one of two parts does. Loading the nameless one
    // must still call back, with null.
    EXPECT_EQ(ResourcesHelper::GetAssetInfoByPath("a/b/c").Name, "");
    EXPECT_EQ(ResourcesHelper::GetAssetInfoByPath("a/b").Name, "b");
    const LogCapture log;
    Load({"a/b/c"});
    ASSERT_EQ(loaded_.size(), 1u);
    EXPECT_FALSE(loaded_[0]);
}

TEST_F(ResourcesHelperTest, PackagedModelsComeAtOnceAndAreShared) {
    WriteFile(folder_ / "package/Sofas/12/Model/sofa.glb", MakeModel("sofa"));
    WriteFile(folder_ / "package/Sofas/12/Model/12_shadow.png", Pictures::EncodePng(*Texture::Of({})));
    WriteFile(folder_ / "package/Sofas/12/Model/materials.xml", "<Materials/>");
    Resources::Mount(folder_ / "package");
    Load({"Sofas/12/Model/sofa"});
    Load({"Sofas/12/Model/sofa"});
    // Nothing waits here: packaged models have to be delivered before Load returns.
    ASSERT_EQ(loaded_.size(), 2u);
    EXPECT_EQ(loaded_[0], loaded_[1]);
    EXPECT_TRUE(ResourcesHelper::GetAsset<SceneObject>("sofa", loaded_[0], ""));
    EXPECT_TRUE(ResourcesHelper::GetAsset<TextAsset>("materials", loaded_[0], ""));
    // A path into another folder must not fall back on an asset of the same file name in this
    // bundle.
    EXPECT_FALSE(ResourcesHelper::LoadFromModelAssets("other/model/12_shadow", loaded_[0]));
    EXPECT_TRUE(ResourcesHelper::LoadFromModelAssets("12_shadow", loaded_[0]));
    const LogCapture log;
    // The asset is there but holds text, so the answer is null and a logged message, not an object
    // of the wrong type.
    EXPECT_FALSE(ResourcesHelper::GetAsset<SceneObject>("materials", loaded_[0], ""));
    EXPECT_TRUE(log.Contains("Asset found but a different type"));
}

TEST_F(ResourcesHelperTest, SevenLoadAtOnceAndBrokenOnesBlockNobody) {
    const LogCapture log;
    const std::string model = MakeModel("chair");
    int mostAtOnce = 0;
    // Chair 1 gets bytes that are no model, chair 2 an answer that breaks off, and chair 3 a
    // failing manifest but a good model. The dot in "/1." keeps chairs 10 and 11 from matching.
    TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        mostAtOnce = std::max(mostAtOnce, ResourcesHelper::LoadingCount());
        if (request.path.ends_with(".manifest")) {
            if (Contains(request.path, "/3.")) return {"", 500};
            return {"1\n2\n3\n4\n5\nHash: 0123456789abcdef0123456789abcdef\n"};
        }
        if (Contains(request.path, "/1.")) return {"broken"};
        if (Contains(request.path, "/2.")) return {.body = model, .breakOff = 100};
        // The delay holds requests open long enough to overlap, without which mostAtOnce might not
        // reach the limit.
        return {.body = model, .delay = 0.5f};
    });
    ResourcesHelper::AssetBundlesUrl.Set([url = server.Url("")] { return url; });
    for (int i = 0; i < 12; i++) Load({Concat("Chairs/", i, "/Model/chair")});
    Load({"Chairs/0/Model/chair"});  // waits for the first, then shares it
    // Thirteen loads have been asked for, yet those beyond the limit must wait for a free place.
    EXPECT_EQ(ResourcesHelper::LoadingCount(), ResourcesHelper::MaxRequestsCount);
    ASSERT_TRUE(TestServer::WaitFor([&] { return loaded_.size() == 13; }));
    EXPECT_EQ(mostAtOnce, ResourcesHelper::MaxRequestsCount);
    // The two nulls are chairs 1 and 2; chair 3 loads although its manifest failed.
    EXPECT_EQ(std::ranges::count(loaded_, nullptr), 2);
    EXPECT_EQ(ResourcesHelper::LoadingCount(), 0);

    // All but the ones that failed, and the one without a known version, come from the disk next time.
    const size_t asked = server.Requests().size();
    loaded_.clear();
    for (int i = 3; i < 12; i++) Load({Concat("Chairs/", i, "/Model/chair")});
    ASSERT_TRUE(TestServer::WaitFor([&] { return loaded_.size() == 9; }));
    EXPECT_EQ(std::ranges::count(loaded_, nullptr), 0);
    // Chair 3 accounts for both new requests, one for its manifest and one for its model, while
    // chairs 4 to 11 add none.
    EXPECT_EQ(server.Requests().size(), asked + 2);
}

TEST_F(ResourcesHelperTest, PicturesComeFromAddressesAndFiles) {
    const std::string picture = Pictures::EncodePng(*Texture::Of({1, 0, 0}));
    WriteFile(folder_ / "a b.png", picture);
    TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        // The Location header holds two addresses joined by a comma. The picture arrives only if
        // the first is taken, since the second answers 404.
        if (request.path == "/moved")
            return {"<html>moved", 302, {{"Location", server.Url("/picture") + "," + server.Url("/none")}}};
        // This leads to a second redirect, which must not be followed.
        if (request.path == "/twice") return {"", 302, {{"Location", server.Url("/moved")}}};
        // A server may not redirect to a local file, although the same path loads when it is asked
        // for directly.
        if (request.path == "/file") return {"", 302, {{"Location", (folder_ / "a b.png").string()}}};
        if (request.path == "/picture") return {picture};
        // The address /text answers with status 200 but sends no picture, so a good status alone
        // must not count as success.
        return {"no picture", request.path == "/none" ? 404 : 200};
    });
    const LogCapture log;
    for (const auto& [url, isThere] : {std::pair{server.Url("/picture"), true},
                                       {server.Url("/moved"), true},
                                       {server.Url("/twice"), false},
                                       {server.Url("/file"), false},
                                       {server.Url("/none"), false},
                                       {server.Url("/text"), false},
                                       {std::string(), false},
                                       {(folder_ / "a b.png").string(), true},
                                       {(folder_ / "none.png").string(), false}}) {
        // Counted because a load has to report exactly once, whether it succeeds or fails.
        int calls = 0;
        Ref<Texture> texture;
        StartRoutine(RoutineHost(),
                     ImageLoader::LoadTextureAsyncInternal(
                         url, [&](Ref<Texture> loaded, const Ref<WebRequest>&) { texture = loaded, calls++; }));
        ASSERT_TRUE(TestServer::WaitFor([&] { return calls > 0; })) << url;
        EXPECT_EQ(bool(texture), isThere) << url;
        EXPECT_EQ(calls, 1);
    }
    EXPECT_EQ(ImageLoader::GetCleanFileName("C:\\a\\b.png"), "file:///C:/a/b.png");
}
