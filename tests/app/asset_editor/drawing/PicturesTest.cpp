/*
 * Uploads small models through a backend and judges the pictures made of them by counting pixels
 * of telling colours, with no stored image to compare against. The fixture owns an off-screen
 * window and starts the graphics device on it; StartDrawing dereferences the backend, so a test
 * creates that first. Results arrive over time, so the tests wait for the asset to settle, or for
 * a condition, before they fetch a picture. A second upload in the midst of rendering and a photo
 * of a furnished room ordered from the service are covered too.
 */
#include <nlohmann/json.hpp>
#include <thread>

#include "app/asset_editor/Importing.h"
#include "app/asset_editor/import/ThumbnailRenderer.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/asset_editor/viewer/AssetCapturer.h"
#include "app/editor/PlanOfRooms.h"
#include "document/core/CacheProvider.h"
#include "engine/render/Graphics.h"
#include "support/KeepPicture.h"

namespace app::test {

using namespace model_files;

namespace {

// The share of the pixels in which that channel stands out.
float ShareOf(const Texture& picture, int channel) {
    // Standing out means exceeding green by more than 60, so white and grey add nothing: (200,
    // 100, 90) counts for channel 0 because 200 > 160, while (150, 100, 90) doesn't. Channel 1
    // compared with itself would give 0.
    int count = 0;
    for (size_t i = 0; i < picture.Pixels().size(); i += 4)
        count += picture.Pixels()[i + size_t(channel)] > picture.Pixels()[i + 1] + 60;
    return float(count) / float(picture.Width() * picture.Height());
}

}  // namespace

class AssetPictures : public Importing {
protected:
    // The body runs before the members are destroyed, so the graphics stop while their window
    // still exists. It also runs for a test that didn't call StartDrawing.
    ~AssetPictures() override { Graphics::Stop(); }

    void StartDrawing() {
        Start();
        ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
        // The window comes first because the graphics are started on it.
        ASSERT_TRUE(window_ = Window::OffScreen(64, 64));
        ASSERT_TRUE(Graphics::Start(*window_));
    }

private:
    std::unique_ptr<Window> window_;
};

TEST_F(AssetPictures, ShowTheModelInItsColoursHereAndFromTheService) {
    backend.emplace();
    StartDrawing();

    const auto asset = UserAssetStorage::CreateAsset();
    Ref<Texture> quick;
    // The picture is fetched inside the callback, while some thumbnails are still outstanding,
    // because the same address is read again below once all are done.
    const auto watching = ThumbnailRenderer::ThumbnailRendered.Subscribe([&](const auto&, const auto&) {
        EXPECT_FALSE(asset->Storage().AllThumbnailsRendered());
        quick = Pictures::Decode(backend->Ask("GET", asset->DefaultVariation()->thumbnail).body, "quick");
    });
    ASSERT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    ASSERT_EQ(Settled(*asset), "Ready");
    // Without an event the pointer would still be null, and the loop below dereferences it.
    ASSERT_TRUE(quick);
    EXPECT_TRUE(asset->Storage().AllThumbnailsRendered());
    EXPECT_TRUE(AssetCapturer::All().empty());
    const auto final = Pictures::Decode(backend->Ask("GET", asset->DefaultVariation()->thumbnail).body, "final");
    for (const auto& [name, picture] : {std::pair("quick", quick), {"final", final}}) {
        KeepPicture(*picture, name);
        ASSERT_EQ(picture->Width(), 512);
        EXPECT_GT(ShareOf(*picture, 0), .04f) << name;
        EXPECT_GT(ShareOf(*picture, 2), .02f) << name;
        // Green above .95 is about 242 of 255, and 242 + 60 is out of reach, so such a background
        // can't count in either share.
        EXPECT_GT(picture->PixelAt(2, 509).g, .95f) << name;
    }
    const auto shadow = Pictures::Decode(CacheProvider::GetItem(asset->id + "_shadow").value_or(""), "shadow");
    ASSERT_FALSE(shadow->IsEmpty());
    // A higher red value means more shadow here. Both points lie on row 48, so only the distance
    // from the foot differs.
    EXPECT_GT(shadow->PixelAt(48, 48).r, shadow->PixelAt(12, 48).r + .3f) << "darkest under the foot";

    const auto rig = AssetCapturer::Create(true);
    const auto shown = PreviewController::Create(*asset->DefaultVariation()->info);
    ASSERT_TRUE(driver.WaitFor([&] { return bool(shown->Assets()); }));
    rig->Initialize(shown, Vec3(20, 200, 0), true).RunToEnd();
    // The model has blue of its own, so the share is measured before the pivot and the guide lines
    // appear and serves as the baseline for them.
    const float blue = ShareOf(*rig->TakePicture(), 2);
    rig->ShowPivot();
    rig->EnableGuideLines(AssetCapturer::Floor);
    KeepPicture(*rig->TakePicture(), "pivot");
    EXPECT_GT(ShareOf(*rig->TakePicture(), 2), blue) << "the guide lines";

    // From each side one sees the model and the marker, which stands within it on the floor.
    const auto count = [](const Texture& seen, Vec3 color) {
        // Matches one exact colour within a distance of 9: (250, 88, 80) is about 7.1 away from
        // (255, 85, 76) and counts, (246, 85, 76) is exactly 9 away and doesn't.
        int pixels = 0;
        for (size_t i = 0; i < seen.Pixels().size(); i += 4)
            pixels += glm::distance(Vec3(seen.Pixels()[i], seen.Pixels()[i + 1], seen.Pixels()[i + 2]), color) < 9;
        return pixels;
    };
    // The angles are pitch, yaw and roll in degrees; top and bottom keep the yaw of the front.
    for (const auto& [side, angle] : {std::pair("front", Vec3(0, 180, 0)),
                                      {"back", {0, 0, 0}},
                                      {"left", {0, -90, 0}},
                                      {"right", {0, 90, 0}},
                                      {"top", {90, 180, 0}},
                                      {"bottom", {-90, 180, 0}}}) {
        rig->SetCameraAngleAndFit(angle, true);
        const auto seen = rig->TakePicture();
        KeepPicture(*seen, Concat("pivot-", side));
        EXPECT_GT(count(*seen, {255, 85, 76}), 100) << side;
        EXPECT_GT(count(*seen, {18, 139, 240}), 300) << side << ": the lines";
        EXPECT_GT(ShareOf(*seen, 0), .03f) << side << ": the top of the table";
    }
    // The list of capturers is shared by the whole process, and the check above that it is empty
    // relies on nobody leaving one behind.
    AssetCapturer::DestroyAllCapturers();
}

TEST_F(AssetPictures, OneThatIsUploadedAgainWhileItsPicturesAreTakenIsTheNewOne) {
    StartBackend();
    StartDrawing();
    const auto asset = UserAssetStorage::CreateAsset();
    WriteFile(folder / "sail.gltf", GltfSail());
    bool isAgain = false;
    const auto watching = ThumbnailRenderer::ThumbnailRendered.Subscribe([&](const auto&, const auto&) {
        // The second upload gets thumbnails too and raises the event again; the flag keeps that
        // from starting a third one.
        if (!std::exchange(isAgain, true)) ModelUploader::UploadModel(asset, folder / "sail.gltf", nullptr);
    });
    ASSERT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    const std::string before = asset->id;
    Processor()->checkModelsPeriodInSeconds = 1;
    // Ready alone could still describe the first upload, so the id must have changed as well.
    EXPECT_TRUE(Eventually([&] { return asset->id != before && asset->GetStatus() == AssetStatus::Ready; }))
        << asset->metaInfo->statusText;
    EXPECT_EQ(asset->Size(), Vec3(100, 200, 50));
}

TEST_F(AssetPictures, APhotoOfARoomShowsTheModelInIt) {
    StartBackend();
    Start();
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    const auto asset = UserAssetStorage::CreateAsset();
    ASSERT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    ASSERT_EQ(Settled(*asset), "Ready");
    const auto project = PlanOfRooms();
    // The middle of the room, which reaches from (0, 0) to (4, 4).
    const auto table = asset->DefaultVariation()->info->CreateFurniture();
    table->SetPosition({2, 2});
    project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().Add(table);

    Form order;
    order.Add("type", "render"), order.Add("project", project->Save());
    order.Add("width", "128"), order.Add("height", "96");
    // The numbers are plan x, plan y and height: the camera stands 1.3 m from the table at a
    // height of 0.9 and looks down at a point 0.25 above the floor.
    order.Add(
        "export",
        "<Scene><Camera><Fov>60</Fov><Position>[2,0.7,0.9]</Position><Target>[2,2,0.25]</Target></Camera></Scene>");
    const std::string token = backend->SignIn("Ada");
    const std::string path =
        "/projects/" + JsonText(ParseJson(backend->Ask("POST", "/projects/", order, token).body), "_id");
    const auto ask = [&](const char* what) { return backend->Ask("GET", path + what, {}, token).body; };
    // Any answer other than "false" ends the loop, an error text included, so the check after it
    // insists on "true".
    for (const double end = Clock::Steady() + 500; ask("/rendering.complete") == "false" && Clock::Steady() < end;)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    ASSERT_EQ(ask("/rendering.complete"), "true");
    const auto photo = Pictures::Decode(backend->Ask("GET", ask("/image.url")).body, "photo");
    KeepPicture(*photo, "photo");
    // Of 128 x 96 = 12288 pixels, .04 is about 491 and .005 about 61.
    EXPECT_GT(ShareOf(*photo, 0), .04f) << "the top, in its picture";
    EXPECT_GT(ShareOf(*photo, 2), .005f) << "the foot";
}

}  // namespace app::test
