/*
 * Tests the backend mostly through requests to a TestBackend, which can be killed and started
 * again on the same data. Three tests make a Service directly instead, to get at its database,
 * files and jobs. A typical test signs in for a token, uploads forms, and compares the ids and
 * documents that come back. For project uploads the returned id carries the verdict: the same id
 * means the stored project was meant, another that a new one was made, an empty one that the
 * upload was refused.
 */
#include <curl/curl.h>
#include <gtest/gtest.h>

#include <thread>

#include "backend/Asking.h"
#include "backend/People.h"
#include "engine/base/Frame.h"
#include "service/Front.h"
#include "support/StandIn.h"

using namespace asking;

TEST(Backend, ASignInGrantIsGoodOnceAndOnlyForTheApplication) {
    TestBackend backend;
    // The state decodes to a quote and a tag, which would break out of an attribute if the page
    // wrote it raw. The final link has to hand it back encoded as it came. An unknown language
    // falls back to English.
    const std::string page = "/signin/apple?redirect_uri=marbelvine%3A%2F%2Fapple&state=%22%3E%3Cb%3E";
    EXPECT_FALSE(Contains(backend.Ask("GET", page).body, "\"><b>"));
    EXPECT_TRUE(Contains(backend.Ask("GET", page + "&lang=de").body, "Dein Name"));
    EXPECT_TRUE(Contains(backend.Ask("GET", page + "&lang=../x").body, "Your name"));
    const std::string link = backend.FillInSignInPage(page, " Ada King ");
    ASSERT_TRUE(link.starts_with("marbelvine://apple?code=") && link.ends_with("&state=%22%3E%3Cb%3E")) << link;

    const std::string code = link.substr(link.find('=') + 1, 48);
    const Json me = Json::parse(backend.Ask("GET", "/apple/me?code=" + code).body);
    EXPECT_EQ(me["name"], "Ada King");
    const Form exchange = FormOf({{"access_token", me["idToken"]}});
    const std::string token = backend.Ask("POST", "/accounts/login/apple", exchange).body;
    EXPECT_EQ(Post(backend, "/accounts/", {{"device", "one"}}, token)["id"], me["id"]);
    // The first exchange used up the grant, so the very same form gets 401 now.
    EXPECT_EQ(backend.Ask("POST", "/accounts/login/apple", exchange).status, 401);

    // A redirect has to lead back into the application, and its own name can't be taken by a
    // person: the account with that login owns designs that the gallery shows to everyone.
    EXPECT_EQ(backend.FillInSignInPage("/signin/google?redirect_uri=http://elsewhere", "Ada King"), "");
    EXPECT_EQ(backend.FillInSignInPage("/signin/google", "marbelvine"), "");
    // Neither secret may lie readable in the data folder. The mask 0077 keeps the bits for group
    // and others, so 0600 passes and 0640 would leave 0040.
    for (const Path& file : ListFiles(backend.Folder(), true)) {
        EXPECT_FALSE(Contains(*ReadFile(file), token) || Contains(*ReadFile(file), code)) << file;
        EXPECT_EQ(int(std::filesystem::status(file).permissions()) & 0077, 0) << file;
    }

    // The post to /accounts/ above tied device one to the token, so naming the device is enough to
    // end that session.
    EXPECT_EQ(backend.Ask("DELETE", "/accounts/", FormOf({{"device", "one"}})).status, 200);
    EXPECT_EQ(backend.Ask("POST", "/projects/", Upload("project", "<a/>"), token).status, 401);
}

TEST(Backend, AFullDiskIsToldAndTakesBackTheRequest) {
    const TemporaryFolder folder;
    Service service(folder);
    // 20 pages are 80 KB at SQLite's usual 4096 bytes a page, so the small row fits and the text
    // of 1 MB stops the transaction at its third step.
    service.db.Script("CREATE TABLE notes (text); PRAGMA max_page_count = 20");
    std::string why;
    try {
        service.Transaction([&] {
            service.files.Add("picture", ".jpg");
            service.db.Run("INSERT INTO notes (text) VALUES ('small')");
            service.db.Run("INSERT INTO notes (text) VALUES (?)", {std::string(1 << 20, 'x')});
        });
    } catch (const std::exception& exception) {
        why = exception.what();
    }
    // The exception leaves Transaction with the database's own message in front. The row and the
    // file made before the failure must both be gone, though the file doesn't lie in the database.
    EXPECT_TRUE(why.starts_with("database or disk is full")) << why;
    EXPECT_EQ(service.db.Count("SELECT count(*) FROM notes"), 0);
    EXPECT_TRUE(ListFiles(folder / "files").empty());
    service.Transaction([&] { service.db.Run("INSERT INTO notes (text) VALUES ('small')"); });
    EXPECT_EQ(service.db.Count("SELECT count(*) FROM notes"), 1);
}

TEST(Backend, JobsThatCannotBeginWaitAndDoNotFillTheLog) {
    const TemporaryFolder folder;
    Service service(folder);
    std::atomic<int> begun = 0;
    service.jobs.AddKind("test", {.prepare = [&](const std::string&, const Path&) {
                             ++begun;
                             return std::vector<std::string>();
                         }});
    service.jobs.Start();
    // The second job is added once the first has begun, so the queue is known to work before it is
    // hindered.
    for (const int count : {1, 2}) {
        service.Transaction([&] { service.jobs.Add("test", "any"); });
        EXPECT_TRUE(Eventually([&] { return begun == count; }));
    }
    const LogCapture log;
    service.Transaction([&] {
        // The job has to be stored first: query_only refuses later writes but still lets the
        // commit through. So the job is there to be taken, while the queue can't write anything
        // down about it.
        service.jobs.Add("test", "any");
        service.db.Script("PRAGMA query_only = 1");  // as on a full disk
    });
    std::this_thread::sleep_for(std::chrono::seconds(1));
    service.jobs.Stop();
    EXPECT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(begun, 2);
}

TEST(Backend, ADamagedDatabaseIsNamedAndLeftAsItIs) {
    const TemporaryFolder folder;
    const Path file = folder / "backend.sqlite";
    // Without an SQLite header the file can't be opened as a database. It may still be the one
    // copy somebody has, so the error names it and speaks of a backup, and its bytes have to stay
    // as they are.
    const std::string damaged(5000, 'x');
    WriteFile(file, damaged);
    try {
        Service service(folder);
        ADD_FAILURE() << "it opens";
    } catch (const std::exception& exception) {
        EXPECT_TRUE(Contains(exception.what(), file.string())) << exception.what();
        EXPECT_TRUE(Contains(exception.what(), "put a backup")) << exception.what();
    }
    EXPECT_EQ(ReadFile(file), damaged);
}

TEST(Backend, TwoDevicesAddToOneProfile) {
    TestBackend backend;
    const std::string one = backend.SignIn("Ada"), two = backend.SignIn("ada");
    Json body;
    const auto submit = [&](const std::string& token, const char* favourites, const char* about, int level) {
        body.update({{"device", token}, {"favourites", favourites}, {"about", about}, {"skillLevel", level}});
        const Json answer = Post(backend, "/accounts/", body, token);
        return Concat(TextOf(answer, "favourites"), " ", TextOf(answer, "about"), " ",
                      ToText(int(answer["skillLevel"])));
    };
    // What counts is how a device's list differs from the last answer that device got. Device two
    // adds c to b,a. Device one then sends d,b: against its last answer b,a that adds d and drops
    // a, while c, which it hasn't seen, stays. The result is d,c,b.
    EXPECT_EQ(submit(one, "b,a", "Hello", 3), "b,a Hello 3");
    EXPECT_EQ(submit(two, "c", "", 1), "c,b,a Hello 3");
    EXPECT_EQ(submit(one, "d,b", "Hello", 3), "d,c,b Hello 3");
    // The favourites equal the last answer to device two, so they change nothing, but its text
    // went from Hello to empty and is cleared. The level is the highest one sent: 1 after 3 had no
    // effect, 4 has.
    EXPECT_EQ(submit(two, "c,b,a", "", 4), "d,c,b  4");
    EXPECT_EQ(submit(one, "c,b", "Hello", 4), "c,b  4");
    body["lastAnswer"] = "";  // a later version, which has got none yet
    EXPECT_EQ(submit(two, "d,c,b", "", 4), "c,b  4");
}

TEST(Backend, OnlyItsOwnerReachesAProject) {
    TestBackend backend;
    const std::string ada = backend.SignIn("Ada"), eve = backend.SignIn("Eve");
    const std::string ofAda = IdOf(backend.Ask("POST", "/projects/", Upload("project", "<ada/>"), ada));
    // Uploaded without a token, so it belongs to the device until an account takes it over.
    const std::string ofDevice =
        IdOf(backend.Ask("POST", "/projects/", Upload("project", "<device/>", {{"device", "mine"}})));
    for (const std::string& id : {ofAda, ofDevice})
        for (const std::string& token : {eve, std::string()}) {
            for (const char* what : {"project", "image.url", "rendering.complete"})
                EXPECT_EQ(backend.Ask("GET", Concat("/projects/", id, "/", what, "?device=other"), {}, token).status,
                          404);
            EXPECT_EQ(backend.Ask("GET", "/all/project/" + id, {}, token).status, 404);
            for (const char* deleted : {"true", "false"})
                EXPECT_EQ(backend
                              .Ask("PUT", "/projects/" + id,
                                   Upload("project", "<eve/>", {{"device", "other"}, {"deleted", deleted}}), token)
                              .status,
                          404);
            // Dated far ahead, so that the marker can't fail for being older than the project:
            // ownership alone has to stop it.
            const Json marker = {{"id", id}, {"deleted", true}, {"updated", "01/01/2099 00:00:00"}};
            EXPECT_EQ(
                Post(backend, "/projects/sync", {{"projects", Json::array({marker})}, {"device", "other"}}, token),
                Json::array());
        }
    EXPECT_EQ(backend.Ask("GET", "/projects/" + ofAda + "/project", {}, ada).body, "<ada/>");
    EXPECT_EQ(backend.Ask("GET", "/projects/" + ofDevice + "/project?device=mine").body, "<device/>");

    // Naming the device with a token hands its projects to the account. From then on the token
    // opens them, and the device's name alone no longer does.
    Post(backend, "/accounts/", {{"device", "mine"}}, ada);
    EXPECT_EQ(backend.Ask("GET", "/projects/" + ofDevice + "/project", {}, ada).body, "<device/>");
    EXPECT_EQ(backend.Ask("GET", "/projects/" + ofDevice + "/project?device=mine").status, 404);

    // A link is there to be passed on, so it opens without a token. Its title is a stranger's text
    // and must not reach the page as a tag.
    const std::string link = IdOf(backend.Ask("POST", "/projects/", Upload("link", "<all/>", {{"title", "<i>"}}), ada));
    EXPECT_EQ(backend.Ask("GET", "/projects/" + link + "/project").body, "<all/>");
    const std::string page = backend.Ask("GET", "/all/project/" + link).body;
    EXPECT_TRUE(Contains(page, "marbelvine://project/" + link) && !Contains(page, "<i>")) << page;
    EXPECT_TRUE(Contains(backend.Ask("GET", "/all/invite?lang=de").body, "Marbelvine öffnen"));
}

TEST(Backend, NothingIsListedForOthersUntilItsOwnerPublishesIt) {
    People people;
    const auto ada = people.Enter("Ada"), eve = people.Enter("Eve");
    const auto upload = [&](const char* type) {
        const Fields fields = {{"public", "true"}, {"export", "<Scene/>"}};
        return "/projects/" + IdOf(people.backend.Ask("POST", "/projects/", Upload(type, "<a/>", fields), ada.token));
    };
    // Adds up three places: the gallery, the profile as JSON, and the pictures on the profile's
    // page. Split gives one part more than there are images, hence the minus one. One published
    // photo therefore counts 3.
    const auto listed = [&] {
        const std::string page = people.backend.Ask("GET", "/all/profile/" + ada.id).body;
        return people.Get("/projects/list", eve).size() +
               people.Get("/accounts/" + ada.id + "/profile", eve)["projects"].size() +
               (Split(page, "<img").size() - 1);
    };
    const auto reads = [&](const std::string& path) {
        return people.backend.Ask("GET", path + "/project", {}, eve.token).status == 200;
    };
    const std::string photo = upload("render"), link = upload("link"), own = upload("project");
    // Waits for the picture, so that the 0 below can't come from a photo that isn't finished.
    ASSERT_TRUE(Eventually([&] { return people.Get(photo + "/rendering.complete", ada) == true; }));
    EXPECT_EQ(listed(), 0u);
    EXPECT_TRUE(reads(photo) && reads(link) && !reads(own)) << "a link that is passed on works";

    people.backend.Ask("POST", photo + "/publish/", {}, ada.token);
    EXPECT_EQ(listed(), 3u);
    people.backend.Ask("POST", photo + "/unpublish/", {}, ada.token);
    EXPECT_EQ(listed(), 0u);
    EXPECT_FALSE(reads(photo));
    EXPECT_EQ(people.Get("/projects/list?ids=" + photo.substr(10), eve).size(), 0u) << "in what others have saved";
    // The order matters: the stranger tries first, while the photo is closed, and must leave it
    // closed. The owner's request then opens it to those who have the path, but doesn't list it
    // again.
    for (const auto& [token, status] : {std::pair(eve.token, 404), {ada.token, 200}}) {
        EXPECT_EQ(people.backend.Ask("PUT", photo, FormOf({{"public", "true"}}), token).status, status);
        EXPECT_EQ(reads(photo), status == 200) << "its owner passes on the link again";
    }
    EXPECT_EQ(listed(), 0u);
}

TEST(Backend, PagesOfOtherSitesAreRefused) {
    TestBackend backend;
    // In the last case Host and Origin agree with each other, so comparing these two isn't enough:
    // the name itself has to be one the backend goes by.
    const std::pair<Headers, int> cases[] = {{{{"Origin", backend.Url()}}, 200},
                                             {{{"Origin", "https://evil.example"}}, 403},
                                             {{{"Origin", "null"}}, 403},
                                             {{{"Host", "evil.example"}, {"Origin", "http://evil.example"}}, 403}};
    for (const auto& [headers, status] : cases)
        EXPECT_EQ(backend.Send("POST", "/signin/google?name=Ada", "", headers).status, status);
}

TEST(Backend, NoUploadOrDeletionTakesAwayANewerChange) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    const auto upload = [&](const std::string& id, const char* document, const char* day) {
        const Form form = Upload("project", document, {{"updated", Concat("03/", day, "/2021 14:05:09")}});
        return IdOf(backend.Ask(id.empty() ? "POST" : "PUT", "/projects/" + id, form, token));
    };
    const auto document = [&](const std::string& id) {
        return backend.Ask("GET", "/projects/" + id + "/project", {}, token).body;
    };
    const auto sync = [&](const std::string& id, const char* day) {
        const Json marker = {{"id", id}, {"deleted", true}, {"updated", Concat("03/", day, "/2021 14:05:09")}};
        return Post(backend, "/projects/sync", {{"projects", Json::array({marker})}}, token);
    };
    const std::string id = upload("", "first", "01");
    EXPECT_EQ(upload(id, "third", "03"), id);
    // The marker of day 02 is older than the stored day 03, so the project stays, and the answer
    // tells the device that it isn't deleted.
    EXPECT_EQ(sync(id, "02"),
              Json::parse(R"([{"id":")" + id + R"(","updated":"2021-03-03T14:05:09Z","title":"","deleted":false}])"));

    // Older than what is stored, so it may not replace it. It isn't dropped either, but becomes a
    // project with an id of its own.
    const std::string copy = upload(id, "second", "02");
    EXPECT_EQ(document(id) + document(copy), "thirdsecond");

    // Day 04 is later than day 03, so this deletion counts. Its answer still names the project as
    // deleted; the next one lists just the copy.
    EXPECT_EQ(sync(id, "04")[0]["deleted"], true);
    EXPECT_EQ(sync("", "04").size(), 1u);
    EXPECT_EQ(ListFiles(backend.Folder() / "files").size(), 1u)
        << "the copy's document, and nothing of the deleted one";
    // Day 03 lies before the deletion of day 04, and yet the upload brings the project back under
    // its old id.
    EXPECT_EQ(upload(id, "fourth", "03"), id);
    EXPECT_EQ(document(id), "fourth");
}

// The clock was set back by an hour, or two saves lie within one second.
TEST(Backend, AnUploadThatComesFromTheStoredVersionIsLaterThanIt) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    const auto upload = [&](const std::string& id, const char* document, Fields times) {
        return IdOf(backend.Ask(id.empty() ? "POST" : "PUT", "/projects/" + id,
                                Upload("project", document, std::move(times)), token));
    };
    const auto stored = [&](const std::string& id) {
        const Json list = Post(backend, "/projects/sync", {{"projects", Json::array()}}, token);
        return Concat(list.size(), " ", TextOf(list[0], "updated"), " ",
                      backend.Ask("GET", "/projects/" + id + "/project", {}, token).body);
    };
    const std::string id = upload("", "first", {{"updated", "03/07/2021 14:05:09"}});
    // Dated an hour before the stored version but based on it, so it takes its place. It gets the
    // stored time plus one second, 14:05:10, which keeps the project's dates rising.
    upload(id, "second", {{"updated", "03/07/2021 13:05:09"}, {"basedOn", "03/07/2021 14:05:09"}});
    EXPECT_EQ(stored(id), "1 2021-03-07T14:05:10Z second");
    // Also when it names that version as the list does.
    upload(id, "third", {{"updated", "03/07/2021 14:05:10"}, {"basedOn", "2021-03-07T14:05:10Z"}});
    EXPECT_EQ(stored(id), "1 2021-03-07T14:05:11Z third");

    // The later date doesn't help: it is based on 14:05:09 while 14:05:11 is stored, so replacing
    // that would drop changes it hasn't seen.
    const std::string other =
        upload(id, "other", {{"updated", "03/08/2021 00:00:00"}, {"basedOn", "03/07/2021 14:05:09"}});
    EXPECT_NE(other, id);
    // Same second as the stored version, other text and no basedOn: nothing tells which came
    // first, so both are kept.
    EXPECT_NE(upload(id, "within that second", {{"updated", "03/07/2021 14:05:11"}}), id);
    EXPECT_EQ(upload(id, "third", {{"updated", "03/07/2021 14:05:11"}}), id) << "the same once more";
    EXPECT_EQ(stored(id).substr(0, 1), "3");
}

TEST(Backend, AnOrderThatComesAgainAfterALostAnswerIsTheSamePhoto) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    // Scene, pano and date together tell orders apart. The longer scene means the same in XML but
    // is other text, so it is an order of its own. If two of the four ids were equal, the set
    // would be smaller.
    const auto order = [&](const char* scene, const char* pano, const char* updated) {
        const Fields fields = {{"export", scene}, {"pano", pano}, {"updated", updated}};
        return IdOf(backend.Ask("POST", "/projects/", Upload("render", "<Project/>", fields), token));
    };
    const char *now = "05/01/2026 10:00:00", *later = "05/01/2026 10:00:01";
    const std::string id = order("<Scene/>", "false", now);
    EXPECT_EQ(order("<Scene/>", "false", now), id);
    const std::set<std::string> others = {id, order("<Scene></Scene>", "false", now), order("<Scene/>", "true", now),
                                          order("<Scene/>", "false", later)};
    EXPECT_EQ(others.size(), 4u);
}

TEST(Backend, WhatComesAfterALostAnswerIsTheSameProject) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    // unanswered lists the dates of uploads whose answers got lost. When the stored date is among
    // them, the stored version came from this sender and may be replaced.
    const auto upload = [&](const std::string& id, const char* document, const char* updated, const char* basedOn,
                            const char* unanswered, const char* folder = "loft") {
        const Fields times = {
            {"updated", updated}, {"basedOn", basedOn}, {"unanswered", unanswered}, {"folder", folder}};
        return IdOf(
            backend.Ask(id.empty() ? "POST" : "PUT", "/projects/" + id, Upload("project", document, times), token));
    };
    constexpr char kFirst[] = "03/07/2021 14:00:00", kSecond[] = "03/07/2021 14:01:00",
                   kThird[] = "03/07/2021 14:02:00", kFourth[] = "03/07/2021 14:03:00", kLast[] = "03/07/2021 14:04:00",
                   kSecondAndThird[] = "03/07/2021 14:01:00,03/07/2021 14:02:00";
    const std::string id = upload("", "first", kFirst, "", "");
    // The first upload arrived but its answer didn't. The sender has no id to name, so it posts
    // again, and kFirst in unanswered leads to the project made then.
    EXPECT_EQ(upload("", "first", kFirst, "", kFirst), id);
    EXPECT_EQ(upload("", "second", kSecond, "", kFirst), id);
    EXPECT_NE(upload("", "copy", kThird, "", kSecond, "copy"), id);
    EXPECT_EQ(upload(id, "third", kThird, kFirst, kSecond), id);
    EXPECT_EQ(upload(id, "fourth", kFourth, kFirst, kSecondAndThird), id);
    // What arrives only now is refused. A backup that was put back comes again, and is a project of its own.
    EXPECT_EQ(upload(id, "delayed", kThird, kFirst, kSecond), "");
    EXPECT_EQ(upload("", "delayed", kSecond, "", kFirst), "");
    EXPECT_NE(upload("", "backup", kSecond, "", kSecond), id);
    // kFourth is stored, but neither basedOn nor the two unanswered dates name it, so this becomes
    // a copy. In the next upload the date fits and the folder doesn't, with the same result.
    EXPECT_NE(upload(id, "stale", kLast, kFirst, kSecondAndThird), id);
    EXPECT_NE(upload(id, "of another device in the same second", kLast, kFirst, kFourth, "there"), id);
    EXPECT_EQ(backend.Ask("GET", "/projects/" + id + "/project", {}, token).body, "fourth");
}

TEST(Backend, WhatOthersReadOfADesignIsShort) {
    TestBackend backend;
    const std::string token = backend.SignIn("Eve"), large(1 << 20, 'a');
    const auto upload = [&](Fields fields) {
        return backend.Ask("POST", "/projects/", Upload("link", "<a/>", std::move(fields)), token);
    };
    // A title of 1 MB is accepted but cut short in the list, whereas room types of that length are
    // refused outright.
    EXPECT_LT(backend.Ask("GET", "/projects/list?ids=" + IdOf(upload({{"title", large}}))).body.size(), 2000u);
    EXPECT_EQ(upload({{"roomTypes", large}}).status, 400);
}

// The tables as they were at first, before any versions.
TEST(Backend, ADataFolderOfTheFirstVersionGoesOnWorking) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    backend.Kill();
    // The prefix also catches the -wal and -shm files that SQLite may keep beside a database,
    // which wouldn't belong to the new one.
    for (const Path& file : ListFiles(backend.Folder()))
        if (file.filename().string().starts_with("backend.sqlite")) DeleteFileOrFolder(file);
    for (const char* name : {"home.xml", "others.xml"})
        ASSERT_TRUE(WriteFile(backend.Folder() / "files" / name, "<ada/>"));
    {
        Database first(backend.Folder() / "backend.sqlite");
        // The file is new, so the table versions can only come from opening it. It has to go, or
        // the folder wouldn't look like one from before there were versions.
        first.Script(R"(
            DROP TABLE versions;
            CREATE TABLE accounts (
                id TEXT PRIMARY KEY, login TEXT UNIQUE, signedIn, created, username DEFAULT '', firstName DEFAULT '',
                lastName DEFAULT '', about DEFAULT '', lang DEFAULT '', favourites DEFAULT '', avatar DEFAULT '',
                isAvatarOwn DEFAULT 0, skills INTEGER DEFAULT 0, skillLevel INTEGER DEFAULT 1);
            CREATE TABLE sessions (
                token TEXT PRIMARY KEY, account REFERENCES accounts, device TEXT, favourites DEFAULT '', about DEFAULT '');
            CREATE TABLE projects (
                id TEXT PRIMARY KEY, owner TEXT REFERENCES accounts, type TEXT, created INTEGER, updated INTEGER,
                deleted INTEGER DEFAULT 0, public INTEGER DEFAULT 0, editable INTEGER DEFAULT 1, title DEFAULT '',
                edition DEFAULT '', roomTypes DEFAULT '', document DEFAULT '',
                image DEFAULT '', thumb DEFAULT '', floor DEFAULT '', floorThumb DEFAULT '', feet DEFAULT '',
                feetThumb DEFAULT '', rendering DEFAULT '', scene DEFAULT '', hd INTEGER DEFAULT 0, pano INTEGER DEFAULT 0,
                width DEFAULT 0, height DEFAULT 0);
            CREATE TABLE images (name TEXT PRIMARY KEY, file);
            CREATE TABLE grants (secret TEXT PRIMARY KEY, account REFERENCES accounts, created);
            CREATE TABLE feedback (created, text);
            CREATE TABLE translations (language, text, result, PRIMARY KEY (language, text));
            CREATE TABLE jobs (id INTEGER PRIMARY KEY AUTOINCREMENT, kind, subject, rank, tries DEFAULT 0);
            INSERT INTO accounts (id, login, signedIn) VALUES ('ada', 'name ada', 1), ('own', 'name marbelvine', 1);
            INSERT INTO projects (id, owner, type, public, title, document, image) VALUES
                ('home', 'ada', 'project', 0, 'Loft', 'home.xml', ''),
                ('link', 'ada', 'link', 0, 'Passed on', 'others.xml', ''),
                ('photo', 'ada', 'render', 1, 'Ordered', 'others.xml', 'photo.jpg'),
                ('design', 'own', 'render', 1, 'For all', 'others.xml', 'design.jpg'))");
        // Sessions are kept under the hash of their token, so the token from the sign-in above
        // goes on working.
        first.Run("INSERT INTO sessions (token, account) VALUES (?, 'ada')", {Sha256Hex(token)});
    }
    // The first start meets the old tables, the second what the first made of them, and both have
    // to give the same answers.
    for (int start = 1; start <= 2; ++start) {
        backend.Start();
        EXPECT_EQ(backend.Ask("GET", "/projects/home/project", {}, token).body, "<ada/>");
        for (const char* passedOn : {"link", "photo"})
            EXPECT_EQ(backend.Ask("GET", Concat("/projects/", passedOn, "/project")).body, "<ada/>");
        EXPECT_EQ(IdOf(backend.Ask("PUT", "/projects/home", Upload("project", "<ada/>"), token)), "home");
        EXPECT_NE(IdOf(backend.Ask("POST", "/projects/", Upload("link", "<new/>"), token)), "");
        const Json gallery = Json::parse(backend.Ask("GET", "/projects/list").body);
        // Two renders are marked public, but the photo belongs to a person who hasn't published
        // it, so it stays readable by its path and unlisted.
        ASSERT_EQ(gallery.size(), 1u);
        EXPECT_EQ(gallery[0]["title"], "For all");
        backend.Kill();
    }
}

TEST(Backend, KeepsTheFirstPictureOfAName) {
    TestBackend backend;
    const auto upload = [&](const std::string& bytes) {
        Form form;
        form.AddFile("body", bytes);
        return backend.Ask("POST", "/images/a.jpg", form);
    };
    EXPECT_EQ(upload("<script>").status, 400);
    const std::string address = Json::parse(upload(Jpeg(4, 4)).body)["a.jpg"];
    // The second picture changes nothing: the address still gives the one of 4 by 4. In the
    // request below %2C is a comma between two names, and a name without a picture is answered
    // with an empty text.
    upload(Jpeg(8, 8));
    EXPECT_EQ(Json::parse(backend.Ask("GET", "/images/a.jpg%2Cb.jpg").body), (Json{{"a.jpg", address}, {"b.jpg", ""}}));
    EXPECT_EQ(backend.Ask("GET", address).body, Jpeg(4, 4));
}

TEST(Backend, RefusesWhatIsHostileAndGoesOn) {
    TestBackend backend;
    const std::string token = backend.SignIn("Eve");
    for (const char* path :
         {"/files/../backend.sqlite", "/files/..%2Fbackend.sqlite", "/files/%2Fetc%2Fpasswd",
          "/projects/..%2F..%2Faddress/project", "/projects/'%20OR%20''='/project", "/all/profile/%22"}) {
        const int status = backend.Ask("GET", path, {}, token).status;
        EXPECT_TRUE(status == 400 || status == 404) << path << ": " << status;
    }
    EXPECT_EQ(backend.Ask("POST", "/images/..%2Fa.jpg", FormOf({{"body", Jpeg(4, 4)}})).status, 400);
    EXPECT_EQ(backend.Ask("GET", "/files/" + std::string(8000, 'a')).status, 414);

    // One byte over the limit. Sent plain it gets 413. Packed it is tiny on the way, so it has to
    // be stopped while it is unpacked, with 400.
    const std::string large(Front::kLargestBody + 1, 'a'), bomb = Gzip(large);
    const Headers json = {{"Content-Type", "application/json"}, {"Authorization", "Bearer " + token}};
    Headers packed = json;
    packed["Content-Encoding"] = "gzip";
    EXPECT_EQ(backend.Send("POST", "/projects/sync", large, json).status, 413);
    // The document alone is 199 bytes below the limit, so it takes the rest of the form to go over
    // it: the body counts as a whole.
    Form nearlyAsLarge = Upload("project", large.substr(200));
    nearlyAsLarge.AddFile("screenshot", Jpeg(4, 4).substr(0, 9));
    EXPECT_EQ(backend.Ask("POST", "/projects/", nearlyAsLarge, token).status, 413);
    EXPECT_EQ(backend.Send("POST", "/projects/sync", bomb, packed).status, 400);
    EXPECT_EQ(backend.Send("PATCH", "/projects/sync", "", packed).status, 405);
    EXPECT_EQ(backend.Send("POST", "/projects/sync", "not packed", packed).status, 400);
    // The brackets match, but they are 200000 deep: a reader that calls itself for each level
    // could run out of stack.
    const std::string deep = "{\"projects\":" + std::string(200000, '[') + std::string(200000, ']') + "}";
    for (const std::string& body : {deep, std::string("{\"projects\":3}"), std::string("{\"proj"), std::string()})
        EXPECT_EQ(backend.Send("POST", "/projects/sync", body, json).status, 400) << body.substr(0, 20);
    // Entries of the wrong kind are passed over and don't spoil the request.
    EXPECT_EQ(backend.Send("POST", "/projects/sync", "{\"projects\":[1,null,{\"id\":[]}]}", json).body, "[]");

    // Cut off within its packing, an upload would be half a project.
    const std::string whole = Gzip(Upload("project", NewSecret() + NewSecret()).Body());
    packed["Content-Type"] = "application/x-www-form-urlencoded";
    EXPECT_EQ(backend.Send("POST", "/projects/", whole.substr(0, whole.size() - 20), packed).status, 400);
    EXPECT_EQ(backend.Ask("POST", "/projects/", Upload("project", "<a/>", {{"screenshot", "text"}}), token).status,
              400);
    EXPECT_TRUE(ListFiles(backend.Folder() / "files").empty());
}

TEST(Backend, WaitsForAnApplicationWhoseFrameTakesLong) {
    TestBackend backend;
    const auto request = WebRequest::Get(backend.Url("/status"));
    request->Send();
    // No frame runs meanwhile, so the request is left untended for 1.5 seconds, and the backend
    // must not give it up.
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));
    while (!request->IsDone()) Frame::Run();
    EXPECT_TRUE(request->IsOk()) << request->Error();
}

// As when the application is closed and opened again just after a sign-in.
TEST(Backend, OneThatEndsLeavesItsPlaceToTheNext) {
    TestBackend first;
    CURL* const browser = curl_easy_init();  // keeps a connection open for later
    curl_easy_setopt(browser, CURLOPT_URL, first.Url().c_str());
    curl_easy_setopt(browser, CURLOPT_CONNECT_ONLY, 1L);
    ASSERT_EQ(curl_easy_perform(browser), CURLE_OK);

    // Started on the same folder while the first still runs, so it has to wait for its turn. The
    // browser's idle connection stays open until the end of the test and must not keep the first
    // from ending.
    const TestBackend during({"--data", first.Folder()});
    first.End();
    const TestBackend after({"--data", first.Folder()});
    EXPECT_TRUE(Eventually([&] { return during.Ask("GET", "/status").status == 200; }, 10));
    EXPECT_EQ(after.Url(), during.Url());
    curl_easy_cleanup(browser);
}

TEST(Backend, KilledDuringUploadsItHasAllThatItConfirmed) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada");
    std::map<std::string, std::string> confirmed;
    std::mutex mutex;
    for (size_t round = 1; round <= 3; ++round) {
        std::vector<std::thread> devices;
        for (int i = 0; i < 4; ++i)
            devices.emplace_back([&] {
                // Goes on until a request fails, which the kill below brings about. A document is
                // noted after its 200, so an upload that was cut short isn't counted as confirmed.
                for (;;) {
                    const std::string document = NewSecret() + std::string(20000, 'x');
                    const auto reply =
                        backend.Ask("POST", "/projects/", FormOf({{"type", "project"}, {"project", document}}), token);
                    if (reply.status != 200) return;
                    const std::lock_guard lock(mutex);
                    confirmed[IdOf(reply)] = document;
                }
            });
        // The guard is a temporary that lives to the end of the whole expression, so the size is
        // read under the lock.
        EXPECT_TRUE(Eventually([&] { return std::lock_guard(mutex), confirmed.size() >= 15 * round; }));
        // Kill, join, start, in this order: joining first would wait for threads that don't stop
        // by themselves, and starting first could let them carry on.
        backend.Kill();
        for (std::thread& device : devices) device.join();
        backend.Start();
    }
    for (const auto& [id, document] : confirmed)
        EXPECT_TRUE(backend.Ask("GET", "/projects/" + id + "/project", {}, token).body == document) << id;
}

// A script in the photographer's place does what the project says.
TEST(Backend, APhotoThatFailsOrHangsEndsAloneAndOrdersSurviveARestart) {
    const StandIn photographer("PHOTOGRAPHER", ". ./project.xml", Jpeg(2000, 1000));
    TestBackend backend({"--job-seconds", "2"}, {photographer.Setting()});
    const std::string token = backend.SignIn("Ada"), good = "cp $OWN/picture photo.jpg";
    const auto order = [&](const std::string& script) {
        return IdOf(backend.Ask("POST", "/projects/", Upload("render", script, {{"export", "<Scene/>"}}), token));
    };
    const auto state = [&](const std::string& id) {
        return backend.Ask("GET", "/projects/" + id + "/rendering.complete", {}, token).body;
    };
    // One hangs beyond the two seconds a job gets, one dies by a signal, and one ends well but
    // leaves a file that isn't a picture. exec puts sleep in the shell's place, so ending that
    // process ends the wait.
    const std::string failing[] = {order("exec sleep 100"), order("kill -SEGV $$"), order("echo no > photo.jpg")};
    const std::string last = order(good);
    // Still unfinished when the backend is killed, so it is the stored order that is carried out
    // after the restart.
    EXPECT_EQ(state(last), "false");
    backend.Kill();
    backend.Start();
    ASSERT_TRUE(Eventually([&] { return state(last) == "true"; }));
    for (const std::string& id : failing) EXPECT_EQ(state(id), "failed");
    const auto size = [&](const char* kind) {
        const std::string address = backend.Ask("GET", "/projects/" + last + "/image." + kind, {}, token).body;
        return Pictures::SizeOf(backend.Ask("GET", address).body);
    };
    EXPECT_EQ(size("url"), Vec2(2000, 1000));
    // The picture of 2000 by 1000 scaled by 0.48, so the shape stays two to one.
    EXPECT_EQ(size("big_thumb_url"), Vec2(960, 480));
}
