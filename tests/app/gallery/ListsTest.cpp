// How lists page and what they make of bad answers, against a server that plays the backend.

#include "app/gallery/Designs.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/NonPublishedProjectList.h"
#include "app/gallery/data/SavedIdeasProjectList.h"
#include "app/gallery/screens/StartFromDesign.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/Screens.h"
#include "app/social/api/CommentInfo.h"
#include "app/social/comments/CommentCommands.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"

namespace app {
namespace {

// A small entry that still becomes a card. The id serves as the title too, so Titles() tells which
// entries have arrived.
Json Design(const std::string& id) {
    return {{"_id", id}, {"title", id}, {"created", "2024-03-07T14:05:09Z"}, {"image", Json::object()}};
}

// The unescaped value of a parameter in the query. A missing parameter gives an empty text just
// like an empty one, and the handlers below recognise a first page by its missing "skip".
std::string Asks(const TestServer::Request& request, const std::string& key) {
    for (const std::string& pair : Split(request.query, "&"))
        if (pair.starts_with(key + "=")) return UriUnescaped(pair.substr(key.size() + 1));
    return "";
}

// A test plays the backend by replacing page_ for lists of designs and photos_ for the account's
// photos, even in the middle of a run. Pages() returns the list requests so far, which shows how
// often and with what the lists have asked. Paths not provided for get a 404.
class Lists : public Ideas {
protected:
    void SetUp() override { Start(server_.Url("")); }
    testing::AssertionResult Loads(const Ref<OnlineProjectList>& list) {
        return driver_->WaitFor([&] { return !list->IsLoading(); });
    }
    std::vector<TestServer::Request> Pages() const { return Asked(server_, "/projects/list"); }

    // Both handlers are declared before the server that calls them, so they exist before it starts
    // and are destroyed after it has ended.
    TestServer::Handler page_ = [](const auto&) { return TestServer::Answer{"[]"}; }, photos_ = page_;
    TestServer server_{[this](const TestServer::Request& request) {
        if (request.path == "/projects/a/comments/c1/like") return TestServer::Answer{"{}"};
        if (request.path.starts_with("/accounts/photos/")) return photos_(request);
        return request.path == "/projects/list" ? page_(request) : TestServer::Answer{"{}", 404};
    }};
};

TEST_F(Lists, MangledEntriesLoseOnlyThemselvesAndNoneIsShownTwice) {
    // The id and title are sound while nearly everything else has the wrong type. Such an entry
    // must still be shown, unlike the number, the null and the "b" with a text for an image, which
    // are dropped.
    Json odd = Design("odd");
    odd.update({{"info", 7},
                {"visibility", {{"likesCount", "many"}, {"editable", Json::array()}}},
                {"created", {1}},
                {"comments", {3, nullptr, {{"text", "Nice"}, {"created", "never"}}}},
                {"rendering", "hd"},
                {"account", "x"},
                {"user", {{"ipDetails", 1}}},
                {"image", {{"url", "/etc/passwd"}}}});
    page_ = [&](const auto& request) -> TestServer::Answer {
        const std::string skip = Asks(request, "skip");
        if (skip.empty()) return {Json{Design("a"), 5, nullptr, {{"_id", "b"}, {"image", "x"}}, odd}.dump()};
        return {skip == "5" ? Json{odd, Design("c")}.dump() : "[]"};
    };
    OpenIdeas();
    while (Pages().size() < 3) {
        List()->ExtendItems();
        ASSERT_TRUE(List()->IsLoading() && Loads(List()));
    }
    EXPECT_EQ(Titles(*List()), (std::vector<std::string>{"a", "odd", "c"}));
    // The five entries of the first page count although three were dropped. Of the second page
    // only "c" counts, as "odd" was there already: 5 and 1 make 6.
    EXPECT_EQ(Asks(Pages()[2], "skip"), "6");
    const auto record = OnlineProjectsStorage::CreateOnlineProjectData(std::make_shared<Json>(odd));
    // Unusable values fall back to defaults: editable, and no likes. Of the three comments only
    // the one that is an object remains, despite its date.
    EXPECT_TRUE(record->editable && record->LikesCount() == 0 && record->comments.size() == 1);
    EXPECT_EQ(record->largeUrl3D, "") << "a stranger names no file on this device";
}

TEST_F(Lists, NoConnectionAndNoResultEachHaveTheirStateAndAWayOn) {
    // A failing status, an object where a list belongs, JSON that is cut short, and a body that
    // breaks off must all end in the same state.
    for (const TestServer::Answer& bad :
         {TestServer::Answer{"", 500}, {"{}"}, {"[{\"_id\""}, {.body = "[1, 2, 3]", .breakOff = 3}}) {
        page_ = [&](const auto&) { return bad; };
        // The first round has no list yet and opens the tab; later rounds use the button that the
        // failure before them has put up.
        if (List()) ASSERT_TRUE(driver_->Tap("Try again"));
        else ASSERT_TRUE(driver_->Tap("Find ideas"));
        ASSERT_TRUE(Settles());
        EXPECT_TRUE(driver_->Shows(I18n::Translate("#NoInternetError"))) << bad.body;
        EXPECT_FALSE(PleaseWaitPopup::IsShown());
    }
    EXPECT_EQ(Pages().size(), 4u);
    page_ = [](const auto&) { return TestServer::Answer{"[]"}; };
    ASSERT_TRUE(driver_->Tap("Try again"));
    ASSERT_TRUE(Settles());
    EXPECT_TRUE(driver_->Shows("No designs found"));
    EXPECT_FALSE(driver_->Find("Try again"));
    EXPECT_EQ(Pages().size(), 5u) << "an empty gallery asks for no second page";
}

TEST_F(Lists, ABurstOfChangesIsOneRequestAndALateAnswerToTheOldOneIsDropped) {
    page_ = [](const auto& request) -> TestServer::Answer {
        if (!Asks(request, "skip").empty()) return {"[]"};
        const std::string colors = Asks(request, "colors");
        // The first request, without colours, is answered only after four seconds, and those with
        // colours at once, so the older answer arrives last.
        return {.body = Json::array({Design("in " + colors)}).dump(), .delay = colors.empty() ? 4.f : 0};
    };
    ASSERT_TRUE(driver_->Tap("Find ideas"));
    for (const RoomColors color : {RoomColors::Red, RoomColors::Green, RoomColors::Blue}) {
        Filter().SetColors({color, RoomColors::Dark});
        // Shorter than the time the filters take to settle, so each change puts off the request
        // and only the last one, with Blue, is sent.
        driver_->Seconds(.7f);
    }
    EXPECT_EQ(Found(), "in Blue,Dark");
    // Long enough for the late answer to arrive, which must not replace the newer result.
    driver_->Seconds(4);
    EXPECT_EQ(Found(), "in Blue,Dark");
    // Two first pages: the one without colours and the one for the whole burst.
    EXPECT_EQ(std::ranges::count_if(Pages(), [](const auto& page) { return Asks(page, "skip").empty(); }), 2);
}

TEST_F(Lists, DesignsToStartFromOpenOnlyForWhoStillWaitsForThem) {
    page_ = [](const auto& request) -> TestServer::Answer {
        return {.body = Asks(request, "skip").empty() ? Json::array({Design("a")}).dump() : "[]", .delay = 2};
    };
    StartFromDesign("bedroom");
    // Leaves while the answer, which takes two seconds, is still on its way. When it comes, it
    // must not pull the person away from the photos; the second attempt stays put and gets its
    // gallery.
    App::Navigate("HomeAppScreen?ScreenView=MyPhotosView");
    driver_->Seconds(4);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "MyPhotosView");
    StartFromDesign("bedroom");
    driver_->Seconds(4);
    EXPECT_EQ(ClassName(*App::CurrentScreen()), Screens::OnlineProjects);
}

TEST_F(Lists, TheEndIsNotAskedForAgainAndAgain) {
    page_ = [](const auto& request) -> TestServer::Answer {
        return {Asks(request, "skip").empty() ? Json::array({Design("a")}).dump() : "[]"};
    };
    OpenIdeas();
    for (int i = 0; i < 5; i++) List()->ExtendItems(), driver_->WaitFor([] { return !List()->IsLoading(); });
    // The first page and the empty one after it. An empty answer marks the end, so the other four
    // calls send nothing.
    EXPECT_EQ(Pages().size(), 2u);
    // The end holds only for a while: after eleven seconds the list asks once more.
    Frame::Run(11);
    List()->ExtendItems();
    EXPECT_TRUE(List()->IsLoading()) << "more may have been published";

    ASSERT_TRUE(driver_->WaitFor([] { return !List()->IsLoading(); }));
    page_ = [](const auto&) { return TestServer::Answer{"", 500}; };
    Frame::Run(11);
    const size_t before = Pages().size();
    for (int i = 0; i < 5; i++) List()->ExtendItems(), driver_->WaitFor([] { return !List()->IsLoading(); });
    // A failure holds further calls back in the same way, so five calls make one request.
    EXPECT_EQ(Pages().size(), before + 1) << "a server that fails";
}

TEST_F(Lists, ACardThatIsOpenedBeforeTheFiltersHaveSettledStaysOpen) {
    page_ = [](const auto& request) -> TestServer::Answer {
        return {Asks(request, "skip").empty() ? Json::array({Design("in " + Asks(request, "colors"))}).dump() : "[]"};
    };
    OpenIdeas();
    Filter().SetColors({RoomColors::Red});
    // The filter is already set, but the list has not yet followed it. Opening a card now must
    // keep the list from reloading beneath it, so the title stays "in " until the way back, and
    // becomes "in Red" after that.
    List()->SetSelectedItem(List()->Items().at(0));
    driver_->Seconds(3);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "DetailsView");
    EXPECT_EQ(Titles(*List()), std::vector<std::string>{"in "});
    App::NavigateBack();
    driver_->Seconds(1);
    EXPECT_EQ(Found(), "in Red");
}

TEST_F(Lists, SavedIdeasComeInRunsAndNeitherDeletedNorDroppedOnesHideOthers) {
    // Added in falling order, and shown with the latest addition first, so the list runs from 0 up
    // to 64. The server no longer knows 0 to 19.
    for (int id = 64; id >= 0; id--) Profile().AddToFavorites(ToText(id));
    page_ = [](const auto& request) {
        Json page = Json::array();
        for (const std::string& id : Split(Asks(request, "ids"), ","))
            if (*ParseInt(id) >= 20) page.push_back(Design(id));
        return TestServer::Answer{page.dump()};
    };
    Filter().SetShowOnlyFollowing(true);  // is none of its business
    const auto list = Make<SavedIdeasProjectList>();
    list->Shown();
    ASSERT_TRUE(Loads(list));
    // The first run, 0 to 19, brings nothing, so the list goes on by itself to 20 to 39.
    EXPECT_EQ(list->Items().size(), 20u);
    Profile().RemoveFromFavorites("20");
    list->RemoveItems({list->Items().front()});
    for (int page = 0; page < 3; page++) {
        list->ExtendItems();
        ASSERT_TRUE(Loads(list));
    }
    EXPECT_EQ(list->Items().size(), 44u);
    // With 20 removed, the list begins at 21 and its twentieth title is 40. If the next run were
    // counted off in the shortened favourites, it would begin at 41 and lose this one.
    EXPECT_EQ(Titles(*list)[19], "40");
    // 65 ids in runs of 20 make four requests, so the last call to extend the list sends none.
    EXPECT_EQ(Pages().size(), 4u);
    list->Dispose();
}

TEST_F(Lists, WhatIsBeingDeletedIsNotAskedForAgainBeforeTheServerHasAnswered) {
    PretendSignedIn();
    Json photo = Design("a");
    photo["accountId"] = Profile().UserId();
    bool isThere = true;
    int status = 500;
    photos_ = [&](const auto& request) -> TestServer::Answer {
        if (request.method != "DELETE") return {isThere ? R"([{"id": "a"}])" : "[]"};
        // The photo goes only with a status of 200. The answer itself takes another second, and in
        // that time the list is checked for how it looks while deleting.
        isThere = status != 200;
        return {.body = "{}", .status = status, .delay = 1};
    };
    // Keeps handing out the design even after it is deleted, so an empty list at the end can only
    // follow from the photos.
    page_ = [&](const auto&) { return TestServer::Answer{Json::array({photo}).dump()}; };
    const auto list = Make<NonPublishedProjectList>(true);
    list->Shown();
    ASSERT_TRUE(Loads(list));
    // The refused deletion comes first and must bring the photo back, which the second round then
    // needs in order to delete it for good.
    for (const auto& [answer, left] : {std::pair{500, 1u}, {200, 0u}}) {
        status = answer;
        ASSERT_EQ(list->Items().size(), 1u);
        Make<DeleteProject>(list)->Delete(list->Items());
        driver_->Seconds(.5f);
        ASSERT_TRUE(driver_->Tap("Delete"));
        // The card vanishes at once, and the list counts as loading until the server has answered.
        EXPECT_TRUE(list->IsLoading() && list->Items().empty());
        EXPECT_TRUE(Loads(list));
        EXPECT_EQ(list->Items().size(), left) << answer;
    }
    list->Dispose();
}

TEST_F(Lists, AListThatEndsWhileLoadingFailsOnceAndStaysEmpty) {
    page_ = [](const auto&) { return TestServer::Answer{Json::array({Design("a")}).dump()}; };
    const auto list = Make<OnlineProjectList>(OnlineProjectList::Ids{"a"});
    int failures = 0;
    list->LoadFailed.Subscribe(*list, [&] { failures++; });
    // Nothing else in this test ends the popup that begins here, so the failed load has to take it
    // down.
    PleaseWaitPopup::Begin();
    list->Shown();
    list->Dispose();
    // The request still reaches the server after the list has ended. The second that follows gives
    // its answer time to arrive, and it must neither fill the list nor report another failure.
    ASSERT_TRUE(driver_->WaitFor([&] { return !Pages().empty(); }));
    driver_->Seconds(1);
    EXPECT_EQ(failures, 1);
    EXPECT_TRUE(list->Items().empty());
    EXPECT_FALSE(PleaseWaitPopup::IsShown());
}

TEST_F(Lists, AKeptPageShowsTheUsersOwnChanges) {
    page_ = [](const auto&) { return TestServer::Answer{Json::array({Design("a")}).dump()}; };
    // Reads through the storage, which keeps pages by their address. A repeated address is
    // answered without a request, so the number of Pages() shows what was kept.
    const auto read = [&](const std::string& query) {
        Ref<OnlineProjectData> record;
        OnlineProjectsStorage::GetProjectsAsync(
            server_.Url("/projects/list?" + query), [&](const auto& page) { record = page.records[0]; }, nullptr);
        EXPECT_TRUE(driver_->WaitFor([&] { return bool(record); }));
        return record;
    };
    const auto comment = Make<CommentInfo>(Profile().UserTopInfo());
    comment->id = "c1", comment->text = "Nice";
    // The changes below are made to records from separate reads. They add up only because each
    // change is written back to the kept page.
    read("")->UpdateCacheProject(*comment);
    read("")->UpdateEditableCacheProject(false);
    comment->text = "Very nice";
    read("")->EditCommentFromCacheProject(*comment);
    PretendSignedIn();
    const auto card = Make<ProjectGalleryItem>(read(""));
    const Ref<CommentInfo> liked = card->OnlineData()->comments.at(0);
    Make<LikeCommentCommand>(card, liked, nullptr)->Click();
    ASSERT_TRUE(driver_->WaitFor([&] { return liked->liked; }));
    const auto again = read("");
    EXPECT_FALSE(again->editable);
    ASSERT_EQ(again->comments.size(), 1u);
    EXPECT_EQ(again->comments[0]->text, "Very nice");
    EXPECT_TRUE(again->comments[0]->liked && again->comments[0]->likesCount == 1);
    EXPECT_NEAR(again->comments[0]->created, comment->created, Clock::kTicksPerSecond);
    again->DeleteCommentFromCacheProject(*comment);
    EXPECT_TRUE(read("")->comments.empty());
    // Comment, edit, like and deletion have all been seen in the one page that was asked for.
    EXPECT_EQ(Pages().size(), 1u);
    // A list sorted by its updates is not kept: the same address asked for twice makes two more
    // requests.
    read("sort=updated"), read("sort=updated");
    EXPECT_EQ(Pages().size(), 3u);

    // The oldest page makes room.
    for (size_t i = 1; i <= OnlineProjectsStorage::kMostKeptPages; i++) read(Concat("skip=", i));
    const size_t asked = Pages().size();
    read("skip=1");
    EXPECT_EQ(Pages().size(), asked);
    // The plain page was the oldest and has been pushed out, so it comes from the server again,
    // without the change to editable.
    EXPECT_TRUE(read("")->editable);
    EXPECT_EQ(Pages().size(), asked + 1);
}

TEST_F(Lists, APageIsNotKeptWhileTheGalleryFillsNorForTheNextUser) {
    std::atomic<int> designs = 0;
    page_ = [&](const auto&) {
        Json page = Json::array();
        for (int id = 0; id < designs; id++) page.push_back(Design(ToText(id)));
        return TestServer::Answer{page.dump()};
    };
    const auto read = [&] {
        std::optional<size_t> count;
        OnlineProjectsStorage::GetProjectsAsync(
            server_.Url("/projects/list"), [&](const auto& page) { count = page.records.size(); }, nullptr);
        EXPECT_TRUE(driver_->WaitFor([&] { return count.has_value(); }));
        return count;
    };
    // An empty page is kept only for a short time: after eleven seconds the twenty new designs are
    // found.
    EXPECT_EQ(read(), 0u);
    designs = 20;
    driver_->Seconds(11);
    EXPECT_EQ(read(), 20u);
    designs = 1;
    driver_->Seconds(11);
    // A full page lasts longer. The server has just one design by now, but the kept twenty are
    // still returned.
    EXPECT_EQ(read(), 20u);
    // A change of user discards even a full page.
    UserProfile::UserIdChanged.Raise();
    EXPECT_EQ(read(), 1u);
}

TEST_F(Lists, OneThatWaitedForFiltersThatAreGoneLoadsWhenItIsShownAgain) {
    const auto list = Make<OnlineProjectList>();
    list->Shown();
    list->ResetGallery();
    // Takes away the filters that the list was waiting for after ResetGallery. Showing it again
    // must start a load instead of waiting for them for ever.
    RoomBuilderState::Reset(RoomTypes::Bedroom);
    list->Shown();
    EXPECT_TRUE(Loads(list));
    list->Dispose();
}

TEST_F(Lists, DesignsShareTheirAuthorOnlyWhileTheServerTellsTheSame) {
    // The design keeps the same id throughout, so differences in the result come from the account
    // and the city alone.
    const auto by = [](const char* id, const char* name, const char* city) {
        Json design = Design("a");
        design.update({{"account", {{"id", id}, {"username", name}}}, {"user", {{"ipDetails", {{"city", city}}}}}});
        return OnlineProjectsStorage::CreateOnlineProjectData(std::make_shared<Json>(design))->Author();
    };
    const auto first = by("1", "Ada", "Oslo");
    EXPECT_EQ(by("2", "Ada", "Oslo")->id, "2");
    EXPECT_EQ(by("1", "Ida", "Oslo")->Name(), "Ida");
    EXPECT_EQ(by("1", "Ada", "Rome")->location, "Rome");
    // Equal data leads to the author that is already there. Oslo below shows that the answer with
    // Rome made another author and did not rewrite the shared one.
    EXPECT_TRUE(by("1", "Ada", "Oslo") == first);
    EXPECT_EQ(first->location, "Oslo");
}

TEST_F(Lists, ARecordKnowsItsQualityItsPlanAndItsAuthorsPlace) {
    const auto with = [](const char* key, const Json& value) {
        Json design = Design("a");
        design[key] = value;
        return OnlineProjectsStorage::CreateOnlineProjectData(std::make_shared<Json>(design));
    };
    using enum RenderQualityType;
    // A height of 2048 is still full HD and 2049 is beyond it. The flag and the number are also
    // understood as text, and without the flag the size counts for nothing.
    for (const auto& [rendering, quality] : {std::pair(Json{{"hd", true}, {"width", 2048}, {"height", 2048}}, FullHD),
                                             {Json{{"hd", "TRUE"}, {"height", "2049"}}, UltraHD},
                                             {Json{{"hd", false}, {"width", 4096}}, HD}})
        EXPECT_EQ(with("rendering", rendering)->renderQuality, quality) << rendering;
    const auto plan = with("image", {{"floor_url", "http://a/m"}, {"feet_url", "http://a/ft"}});
    // An entry may have two pictures of its plan, one for each unit, and the setting at the time
    // of asking decides between them.
    for (const bool useInches : {true, false}) {
        GuiUtils::SetUseInches(useInches);
        EXPECT_EQ(plan->GetTextureUrl(ItemTypeEnum::Large, true), useInches ? "http://a/ft" : "http://a/m");
    }
    const std::string culture = I18n::CultureName();
    I18n::SetCultureName("de-DE");
    // For a reader in Germany, a German place is just its town, an American one has its region,
    // and a French one its country. The town loses its outer spaces and the part in brackets.
    for (const auto& [code, place] : {std::pair("US", "Town, Region"), {"DE", "Town"}, {"FR", "Town, Country"}})
        EXPECT_EQ(OnlineProjectsStorage::GetLocationText(" Town (North) ", "Region", "Country", code), place);
    I18n::SetCultureName(culture);
}

}  // namespace
}  // namespace app
