/*
 * Plays publishing, liking, commenting, following and reporting through backend requests, as
 * signed-in people and as a guest, and checks statuses, notifications, lists and rankings. Each
 * test begins with Ada, Bob and one photo by Ada that isn't public yet, so it has to be published
 * before others can act on it. Notifications are compared as one joined text, so the order and
 * number of deeds in a test matter.
 */
#include <gtest/gtest.h>

#include "backend/Asking.h"
#include "backend/People.h"

using namespace asking;

namespace {

class SocialPaths : public testing::Test, public People {
protected:
    int Status(const char* method, const std::string& path, const Person& who, const Fields& fields = {}) {
        return backend.Ask(method, path, FormOf(fields), who.token).status;
    }
    // Types and senders, oldest first.
    std::string Mail(const Person& who) {
        std::vector<std::string> lines;
        // ProjectRendered comes without a username; trimming removes the blank that would
        // otherwise be left after its type.
        for (const Json& entry : Get("/notifications", who))
            lines.push_back(Trimmed(TextOf(entry, "type") + " " + TextOf(entry["payload"], "username")));
        return Join(lines, ", ");
    }

    // Members are initialised in the order of their declaration: the photo needs Ada signed in,
    // and the path below needs the photo's id. The default-made person has no token and so stands
    // for a guest.
    const Person ada = Enter("Ada"), bob = Enter("Bob"), nobody;
    const std::string photo = TakePhoto(ada), path = "/projects/" + photo;
};

}  // namespace

TEST_F(SocialPaths, NobodyChangesWhatIsNotTheirs) {
    // 404 instead of 403, so the answer doesn't tell Bob that an unpublished photo exists.
    for (const char* deed : {"/publish/", "/like/", "/comments/", "/report"})
        EXPECT_EQ(Status("POST", path + deed, bob, {{"text", "Hi"}}), 404) << deed << " of what isn't public";
    EXPECT_EQ(Status("POST", path + "/like/", ada), 404) << "nor by its author";
    ASSERT_EQ(Status("POST", path + "/publish/", ada), 200);
    const std::string comment = path + "/comments/" + Comment(bob, photo, "Mine");

    struct Case {
        const char* method;
        std::string path;
        // A reference is enough, as the people are members of the fixture and outlive the list.
        const Person& who;
        int status;
    };
    // 401 is for those who haven't signed in, 403 for people who are known but may not do this.
    // Owning the photo gives Ada no right to change or delete Bob's comment on it.
    for (const Case& each :
         {Case{"POST", path + "/publish/", bob, 403}, Case{"POST", path + "/unpublish/", bob, 403},
          Case{"POST", path + "/unpublish/", nobody, 401}, Case{"DELETE", "/accounts/photos/" + photo, bob, 403},
          Case{"GET", path + "/likes/", bob, 403}, Case{"PUT", comment, ada, 403}, Case{"DELETE", comment, ada, 403},
          Case{"DELETE", comment, nobody, 401}, Case{"POST", path + "/comments/", nobody, 401},
          Case{"POST", "/accounts/" + bob.id + "/follow", bob, 400},
          Case{"POST", "/accounts/unknown/follow", bob, 404}})
        EXPECT_EQ(Status(each.method, each.path, each.who, each.method[0] == 'P' ? Fields{{"text", "Hi"}} : Fields{}),
                  each.status)
            << each.method << " " << each.path;

    EXPECT_EQ(Status("PUT", comment, bob, {{"text", " "}}), 400);
    EXPECT_EQ(Status("PUT", comment, bob, {{"text", std::string(10'001, 'a')}}), 413);
    EXPECT_EQ(Status("POST", comment + "/report", ada, {{"reason", "Boredom"}}), 400);
    EXPECT_EQ(Status("DELETE", comment, bob), 200);
    EXPECT_EQ(Status("DELETE", "/accounts/photos/" + photo, ada), 200);
    EXPECT_EQ(Get("/accounts/photos/", ada), Json::array());
}

TEST_F(SocialPaths, EachDeedIsToldOnceAndNotAfterItWasUndone) {
    Status("POST", "/accounts/" + ada.id + "/follow", bob);
    Status("POST", path + "/publish/", ada);
    // Bob's second like must change nothing. Ada's like of her own photo counts, but she isn't
    // told of it: three likes with the guest's, yet only two notifications.
    for (const Person* who : {&bob, &bob, &ada}) Status("POST", path + "/like/", *who);
    // Without a token, the device is what tells one guest from another.
    Status("POST", path + "/like/", nobody, {{"device", "passer-by"}});
    const std::string comment = path + "/comments/" + Comment(bob, photo, "Lovely");
    Status("POST", comment + "/like", ada);

    EXPECT_EQ(Get(path + "/likes/", ada).size(), 3u);
    EXPECT_EQ(Mail(ada), "ProjectRendered, Followed Bob, ProjectLiked Bob, ProjectLiked Guest, ProjectCommented Bob");
    EXPECT_EQ(Get("/notifications", ada)[0]["id"], photo);
    EXPECT_EQ(Mail(bob), "FollowedUserPublishedNewProject Ada, CommentLiked Ada");
    EXPECT_EQ(Mail(nobody), "");

    // Undoing a deed takes its notification back from whoever got it. Deleting the comment also
    // removes Ada's like of it from Bob's list, and unpublishing removes the news that he got as a
    // follower.
    Status("POST", path + "/unlike/", bob);
    Status("DELETE", comment, bob);
    Status("POST", "/accounts/" + ada.id + "/unfollow", bob);
    Status("POST", path + "/unpublish/", ada);
    EXPECT_EQ(Mail(ada), "ProjectRendered, ProjectLiked Guest");
    EXPECT_EQ(Mail(bob), "");
}

TEST_F(SocialPaths, WhatAGuestDidIsTheirsAfterSigningIn) {
    const std::string other = "/projects/" + Publish(ada);
    Status("POST", path + "/publish/", ada);
    for (const std::string& liked : {path, other}) Status("POST", liked + "/like/", nobody, {{"device", "phone"}});
    // Bob now likes one of the two photos that the guest liked as well, so the handover has a
    // duplicate to merge: three likes become two.
    Status("POST", other + "/like/", bob);
    const Json before = Get("/notifications", ada);
    // Sending the device with Bob's token is what turns the guest's likes into his.
    Post(backend, "/accounts/", {{"device", "phone"}}, bob.token);
    EXPECT_EQ(Mail(ada), "ProjectRendered, ProjectRendered, ProjectLiked Bob, ProjectLiked Bob");
    // Entries 0 and 1 are the renderings, so entry 2 is the guest's first like. It has to keep its
    // id when it becomes Bob's.
    EXPECT_EQ(Get("/notifications", ada)[2]["id"], before[2]["id"]) << "it would be told once more";
    Status("POST", path + "/unlike/", bob);
    EXPECT_EQ(Mail(ada), "ProjectRendered, ProjectRendered, ProjectLiked Bob");
}

TEST_F(SocialPaths, WhoReportedSomethingDoesNotMeetItAgain) {
    Status("POST", path + "/publish/", ada);
    const std::string rude = Comment(ada, photo, "Rude");
    Comment(ada, photo, "Kind");
    const auto texts = [&](const Person& who) {
        std::vector<std::string> texts;
        for (const Json& design : Get("/projects/list", who))
            for (const Json& comment : design["comments"]) texts.push_back(TextOf(comment, "text"));
        return Join(texts, ", ");
    };
    EXPECT_EQ(Status("POST", path + "/comments/" + rude + "/report", bob, {{"reason", "Insult"}}), 200);
    EXPECT_EQ(texts(bob), "Kind");
    EXPECT_EQ(Status("POST", path + "/report", bob, {{"reason", "Piracy"}}), 200);
    EXPECT_EQ(Get("/projects/list", bob), Json::array());
    EXPECT_EQ(Get("/projects/list?ids=" + photo, bob), Json::array()) << "saved, by a link, or on its author's page";
    EXPECT_EQ(texts(ada), "Rude, Kind") << "for all others it stays";
}

TEST_F(SocialPaths, RankingsCountAllLevelsAndListTen) {
    // Eleven people reach level 2 with skills from 0 to 10. Ada has 99 skills but only level 1, so
    // she comes after all of them, at place 12 and outside the ten listed.
    for (int i = 0; i < 11; i++)
        Post(backend, "/accounts/skills", {{"skillLevel", 2}, {"skills", i}}, backend.SignIn("No. " + ToText(i)));
    Post(backend, "/accounts/skills", {{"skillLevel", 1}, {"skills", 99}}, ada.token);
    Status("POST", "/accounts/" + bob.id + "/follow", ada);

    const Json top = Get("/accounts/" + ada.id + "/top", nobody);
    EXPECT_EQ(top["top"].size(), 10u);
    EXPECT_EQ(top["top"][0]["name"], "No. 10");
    EXPECT_EQ(top["topPosition"], 12);
    EXPECT_EQ(top["weekTopTotal"], 12) << "who has no points isn't ranked";
    // Bob has no points and isn't ranked, but is still listed among the friends of Ada, who
    // follows him.
    EXPECT_EQ(top["friends"][1]["name"], "Bob");
    EXPECT_EQ(Get("/accounts/combinedTop", nobody)["topPosition"], 0);
}

TEST_F(SocialPaths, ACommentHasItsWritersLanguageUnlessItsLettersSayOtherwise) {
    Status("POST", path + "/publish/", ada);
    const auto languages = [&] {
        std::vector<std::string> each;
        const Json projects = Get("/projects/list?ids=" + photo, ada);
        for (const Json& comment : projects[0]["comments"]) each.push_back(TextOf(comment, "lang"));
        return Join(each, ",");
    };
    Comment(bob, photo, "Lovely");
    Post(backend, "/accounts/", {{"lang", "he"}}, bob.token);
    Comment(bob, photo, "Lovely 😀");
    const std::string last = Comment(bob, photo, "איזה חדר יפה");
    // The second text has Latin letters while its writer's language is Hebrew, so its language
    // stays open. The first keeps the language that Bob had when he wrote it.
    EXPECT_EQ(languages(), "en,,he");
    Status("PUT", path + "/comments/" + last, bob, {{"text", "What a nice room"}});
    // A changed text is judged anew: the last comment loses its "he" with its Hebrew letters.
    EXPECT_EQ(languages(), "en,,");
}

TEST_F(SocialPaths, NobodyMakesOtherPeoplesAnswersHuge) {
    const std::string huge(500'000, 'x');
    const Person eve = Enter(std::string(2000, 'E'));
    Post(backend, "/accounts/", {{"about", huge}, {"lang", huge}}, eve.token);
    Status("POST", path + "/publish/", ada);
    Status("POST", "/accounts/" + ada.id + "/follow", eve);
    // Each comment carries its writer's name: ten times 2000 letters would alone exceed the 15,000
    // allowed below, so the name has to be cut, though not left out.
    for (int i = 0; i < 10; i++) Comment(eve, photo, "Hi");
    for (const std::string& asked : {"/accounts/" + ada.id + "/profile", "/projects/list?ids=" + photo}) {
        const std::string answer = Get(asked, ada).dump();
        EXPECT_TRUE(Contains(answer, "EEE")) << asked;
        EXPECT_LT(answer.size(), 15'000u) << asked;
    }
}
