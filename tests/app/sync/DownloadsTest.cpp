/*
 * Downloads run here against a small local server whose handler notes what it was asked, and the
 * tests compare these notes with what the callbacks reported. Requests for files leave their names
 * in `fetched_`, questions about image names leave their sizes in `questions_`. A query such as
 * "?1000" holds an answer back, which keeps a request running while the driver steps frames. The
 * last test calls the address helpers alone, without server or application.
 */
#include <gtest/gtest.h>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/sync/Synced.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "document/core/AppSettingsController.h"
#include "document/core/CacheProvider.h"
#include "document/core/ImageLoader.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"

using namespace app;

namespace {

// "/files/..." answer with a picture, after as many seconds as the query says; "/files/flaky" only the second time.
class Downloads : public OnlineApplication {
protected:
    void SetUp() override { Start(server_.Url("")); }
    std::string Url(const std::string& name) const { return server_.Url("/files/" + name); }

    const std::string picture_ = TextureUtils::SaveAsPng(TextureUtils::CreateTexture({1, 0, 0, 1}, 4, 4));
    std::string fetched_;
    std::vector<size_t> questions_;  // how many names each had
    // `server_` stands last because its handler uses the three members above: they are built
    // before it and destroyed after it.
    TestServer server_{[this](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path.starts_with("/images/")) {
            Json urls;
            for (const auto& name : Split(UriUnescaped(request.path.substr(8)), ","))
                urls[name] = name.starts_with("known") ? Url(name) : "";
            questions_.push_back(urls.size());
            return {urls.dump()};
        }
        if (!request.path.starts_with("/files/")) return {.status = 404};
        const std::string name = request.path.substr(7);
        // This is decided before the name is added to `fetched_`. In the other order "flaky" would
        // find itself there and succeed the first time.
        const bool fails = name == "missing" || (name == "flaky" && !Contains(fetched_, name));
        fetched_ += name + " ";
        const float delay = ParseFloat(request.query).value_or(0);
        if (fails) return {.status = 404, .delay = delay};
        return {.body = name == "page" ? "<html>" : picture_, .delay = delay};
    }};
};

}  // namespace

TEST_F(Downloads, UrgentOnesGoFirstAndFiveRunAtOnce) {
    // None of the six is answered while the test runs, so a place once taken stays taken. They
    // start in the order urgent, urgent-picture, then a, b and c, which makes five and leaves
    // "picture" waiting although it was asked for first. DownloadPending is true for what has not
    // started yet.
    DownloadManager::DownloadTexture(Url("picture?1000"), nullptr);
    for (const char* name : {"a?1000", "b?1000", "c?1000"}) DownloadManager::Download(Url(name), nullptr);
    DownloadManager::DownloadTexture(Url("urgent-picture?1000"), nullptr, true);
    DownloadManager::DownloadAsap(Url("urgent?1000"), nullptr);
    driver_->Frames();
    EXPECT_FALSE(DownloadManager::DownloadPending(Url("urgent?1000")));
    EXPECT_TRUE(DownloadManager::DownloadPending(Url("urgent-picture?1000")));
    driver_->Frames();
    EXPECT_FALSE(DownloadManager::DownloadPending(Url("urgent-picture?1000")));
    driver_->Frames(20);
    EXPECT_FALSE(DownloadManager::DownloadPending(Url("c?1000")));
    EXPECT_TRUE(DownloadManager::DownloadPending(Url("picture?1000")));
}

TEST_F(Downloads, ThoseThatNothingAnswersAnyMoreSoonLeaveTheirPlacesToOthers) {
    // The limit is static and would stay at one second for later tests, so the last line puts it
    // back. The wait before that is an EXPECT, which lets a failing test still get there.
    const float usual = std::exchange(ImageLoader::SecondsOfSilence, 1);
    for (const char* name : {"a?1e9", "b?1e9", "c?1e9"}) DownloadManager::DownloadTexture(Url(name), nullptr);
    for (const char* name : {"d?1e9", "e?1e9"}) DownloadManager::DownloadAsap(Url(name), nullptr);
    Ref<Texture> got;
    driver_->Frames(10);
    DownloadManager::DownloadTexture(Url("next"), [&](Ref<Texture> texture, Ref<WebRequest>) { got = texture; });
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(got); }));
    ImageLoader::SecondsOfSilence = usual;
}

TEST_F(Downloads, OneAnswerServesAllWhoStillWait) {
    for (const char* name : {"a", "b", "c", "d"}) DownloadManager::Download(Url(name + std::string("?1000")), nullptr);
    std::vector<Ref<Texture>> got;
    const auto keep = [&](Ref<Texture> texture, Ref<WebRequest>) { got.push_back(texture); };
    DownloadManager::DownloadTexture(Url("shared"), keep);
    DownloadManager::CancelDownload(DownloadManager::DownloadTexture(Url("shared"), keep));
    DownloadManager::DownloadTexture(Url("shared"), keep);
    ASSERT_TRUE(driver_->WaitFor([&] { return !got.empty(); }));
    // Two of the three callers remain after the cancellation, and both have been called by the
    // time the wait ends. Each has a texture object of its own.
    ASSERT_EQ(got.size(), 2u);
    EXPECT_TRUE(got[0] && got[1] && got[0] != got[1]);
    EXPECT_TRUE(DownloadManager::IsCompleted());
}

TEST_F(Downloads, NobodyIsToldThatAPictureIsMissingWhichTheyNoLongerWaitFor) {
    driver_->Seconds(1);
    const LogCapture log;
    int answers = 0;
    const auto count = [&](const Ref<Texture>&, const Ref<WebRequest>&) { answers++; };
    const auto gone = DownloadManager::DownloadTexture(Url("missing?0.5"), count, false, true);
    driver_->Frames();
    // The request is already under way when it is cancelled, and its 404 comes half a second
    // later. The callback still runs, but no error is logged; the second request, which nobody
    // cancels, adds the one error.
    DownloadManager::CancelDownload(gone);
    EXPECT_TRUE(driver_->WaitFor([&] { return answers == 1; }));
    EXPECT_EQ(log.Count(Log::Channel::Error), 0);
    DownloadManager::DownloadTexture(Url("missing?0.5"), count, false, true);
    EXPECT_TRUE(driver_->WaitFor([&] { return answers == 2; }));
    EXPECT_EQ(log.Count(Log::Channel::Error), 1);
}

TEST_F(Downloads, ACellsPictureIsTriedTwiceAndNotForACellThatHasGone) {
    const auto gone = Make<BaseCustomGalleryItem>(Url("gone"), ""),
               cell = Make<BaseCustomGalleryItem>(Url("flaky"), "");
    gone->Load(nullptr), gone->Unload();
    cell->Load(nullptr);
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(cell->GetTexture()); }));
    // "gone" is missing from the list, since Unload came before its request went out. "flaky"
    // stands there once for the 404 and once for the picture.
    EXPECT_EQ(fetched_, "flaky flaky ");
}

TEST_F(Downloads, OnlyWhatIsAPictureStaysInTheCache) {
    const auto load = [&](const char* name) {
        std::optional<Ref<Texture>> got;
        ImagesApi::DownloadAndCacheTexture(Url(name), [&](Ref<Texture> texture) { got = texture; });
        EXPECT_TRUE(driver_->WaitFor([&] { return got.has_value(); }));
        return bool(*got);
    };
    EXPECT_TRUE(load("a") && load("a"));
    EXPECT_FALSE(load("page") || load("page") || load("missing"));
    // A damaged entry fails without a new request, but it also leaves the cache, so the next call
    // fetches "a" again: the last name in the list. The second good load added none, and "page" is
    // there twice because it wasn't kept.
    CacheProvider::SaveItem(Url("a"), "damaged", false);
    EXPECT_FALSE(load("a"));
    EXPECT_TRUE(load("a"));
    EXPECT_EQ(fetched_, "a page page missing a ");
}

TEST_F(Downloads, AProjectsPicturesComeFromTheWebAndNeverFromThisMachine) {
    WriteFile(folder_ / "private.png", picture_);
    ImagesApi::Names names{"known.jpg", "known.jpg", Url("direct?0.5"), Url("page"),  // one to log in, say
                           "file://" + (folder_ / "private.png").string()};
    for (int i = 0; i < 44; i++) names.push_back(Concat(i, ".jpg"));
    std::set<std::string> paths;
    const auto fetching = StartRoutine(
        ServerApi::Host(), ImagesApi::DownloadCustomImages(names, true, true, [&](auto& path) { paths.insert(path); }));
    EXPECT_EQ(ImagesApi::AllLoadingImagesCount(), 2);
    ASSERT_TRUE(driver_->WaitFor([&] { return !fetching.IsRunning(); }));
    EXPECT_EQ(paths, (std::set<std::string>{"[custom]known.jpg", "[custom]" + Url("direct?0.5")}));
    EXPECT_FALSE(CacheProvider::Exists(CustomImages::PathOf(Url("page"))));
    // 49 names go in. The two equal ones count once, and the three full addresses aren't asked
    // about, which leaves "known.jpg" and 44 numbered names: 45, in parts of 20, 20 and 5.
    EXPECT_EQ(questions_, (std::vector<size_t>{20, 20, 5}));
    EXPECT_EQ(ImagesApi::AllLoadingImagesCount(), 0);
}

TEST_F(Downloads, TheBackendIsAskedInPartsWhichOfManyPicturesItLacks) {
    ImagesApi::Names names;
    for (int i = 0; i < 45; i++) names.push_back(Concat("known", i, ".jpg"));
    std::optional<size_t> sent;
    StartRoutine(ServerApi::Host(),
                 ImagesApi::UploadCustomImages(names, [&](auto&, const auto& uploaded) { sent = uploaded.size(); }));
    ASSERT_TRUE(driver_->WaitFor([&] { return sent.has_value(); }));
    EXPECT_EQ(sent, 0u);
    EXPECT_EQ(questions_, (std::vector<size_t>{20, 20, 5})) << "an address has a greatest length";
}

TEST_F(Downloads, AFinishGetsItsPictureWhenThatHasCome) {
    const auto finish = Make<MaterialData>();
    finish->texturePath = "[custom]known.png";
    const auto material = MaterialUtils::CreateMaterial(finish);
    EXPECT_FALSE(MaterialUtils::GetAverageColor(finish));
    EXPECT_TRUE(driver_->WaitFor([&] { return material->MainTexture() && material->MainTexture()->Width() == 4; }));
    EXPECT_TRUE(MaterialUtils::GetAverageColor(finish)) << "it was asked for too early before";
}

TEST_F(Downloads, AnImportedPlanGoesToTheBackendOnlyWhereTheSettingsSaySo) {
    const auto import = [&] {
        const std::string path = CustomImages::AddCustomTexture(*TextureUtils::CreateTexture({1, 1, 1, 1}, 16, 16));
        CreateBlueprint(path, 16, 16);
        return "/images/" + path.substr(CustomImages::kPrefix.size());
    };
    const std::string kept = import();
    AppSettingsController::ApplyStartupAppSettings("marbelvine://?appsettings&uploadImportedFloorplans=true");
    const std::string sent = import();
    EXPECT_TRUE(driver_->WaitFor([&] {
        return std::ranges::any_of(Asked(server_, sent), [](const auto& each) { return each.method == "POST"; });
    }));
    EXPECT_TRUE(Asked(server_, kept).empty());
}

TEST_F(Downloads, AddressesAreJudgedInTheirOrderUntilOneWillDo) {
    std::string judged;
    std::optional<bool> result;
    const auto judge = [&](const std::string& url, const UrlHelper::DownloadInfo& answer) {
        judged += Concat(url.substr(Url("").size()), "=", answer.responseCode, " ");
        return url == Url("quick");
    };
    // "no address" isn't judged at all, and "late" is not reached because "quick" is accepted. In
    // the second round the two that had succeeded come with response code 0, so a judge can't
    // count on 200; the failed one shows its 404 again.
    for (int round = 0; round < 2; round++) {
        UrlHelper::EnumerateUrls(
            {"no address", Url("missing"), Url("slow?0.5"), Url("quick"), Url("late")}, judge,
            [&](bool isAccepted) { result = isAccepted; }, true);
        ASSERT_TRUE(driver_->WaitFor([&] { return result == true; }));
        // Without this the second round's wait would end at once on the first round's result.
        result.reset();
    }
    EXPECT_EQ(judged, "missing=404 slow?0.5=200 quick=200 missing=404 slow?0.5=0 quick=0 ");
}

TEST(UrlHelper, ReadsAndExtendsQueries) {
    // Pairs keep their order, repeated names stay, values aren't unescaped, and a part with two
    // equals signs gets an empty value.
    EXPECT_EQ(UrlHelper::ParseQueryString("x://y?a=1&b&c=1=2&a=%20"),
              (UrlHelper::Query{{"a", "1"}, {"b", ""}, {"c", ""}, {"a", "%20"}}));
    // The separator depends on what stands before the "#": "?" where there is no query, nothing
    // after a bare "?", otherwise "&". A "?" inside the fragment doesn't count.
    for (const auto& [url, extended] :
         {std::pair("h/p", "h/p?n=1"), {"h/p?", "h/p?n=1"}, {"h/p?a=b#f?", "h/p?a=b&n=1#f?"}})
        EXPECT_EQ(UrlHelper::AppendQueryToUrl(url, "n=1"), extended);
}
