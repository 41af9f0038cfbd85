/*
 * Checks the gallery's list through HTTP requests: which published designs a query finds, in which
 * order and for whom. Each test has its own backend, with Ada and Bob signed in. Show sends in a
 * design, waits for its rendering and publishes it; List then reads the result back as one string
 * of one-letter titles, which a short literal can be compared with.
 */
#include <gtest/gtest.h>

#include "backend/People.h"

using namespace asking;

namespace {

class Gallery : public testing::Test, public People {
protected:
    // Stops short of publishing. The fields come by value because export and title are appended to
    // them.
    std::string Order(const Person& who, const std::string& title, Fields room) const {
        room.insert(room.end(), {{"export", "<Scene/>"}, {"title", title}});
        const std::string id = IdOf(backend.Ask("POST", "/projects/", Upload("render", "<Project/>", room), who.token));
        EXPECT_TRUE(Eventually([&] { return Get("/projects/" + id + "/rendering.complete", who) == true; }));
        return id;
    }
    std::string Show(const Person& who, const std::string& title, const Fields& room = {}) const {
        const std::string id = Order(who, title, room);
        backend.Ask("POST", "/projects/" + id + "/publish/", {}, who.token);
        return id;
    }
    // Their titles, each one letter.
    std::string List(const std::string& query, const Person& who = {}) const {
        std::string titles;
        for (const Json& design : Get("/projects/list?" + query, who)) titles += TextOf(design, "title");
        return titles;
    }
    std::string Sorted(const std::string& query, const Person& who = {}) const {
        std::string titles = List(query, who);
        std::ranges::sort(titles);
        return titles;
    }

    // Base classes are constructed first, so the backend of People is there when these two sign
    // in.
    const Person ada_ = Enter("Ada"), bob_ = Enter("Bob");
};

TEST_F(Gallery, EachFilterFindsWhatItSays) {
    Show(ada_, "a",
         {{"roomTypes", "bedroom"},
          {"area", "12"},
          {"roomLength", "4"},
          {"roomWidth", "3"},
          {"budgetPerMeter", "100"},
          {"colors", "Light,Blue"},
          {"wallColors", "Gray"},
          {"floorColors", "Dark"},
          {"floorMaterialType", "Wood"},
          {"styles", "Traditional"},
          {"furniture", "TwinBed,Play Tents"},
          {"shapeIndex", "dc3c4wc3c4"}});
    // Its area of 1200 lies past the areaTo=1000 of the queries below, which must find it all the
    // same: 1000 is an open end.
    const std::string b = Show(bob_, "b",
                               {{"roomTypes", "kids,bedroom"},
                                {"area", "1200"},
                                {"roomLength", "40"},
                                {"roomWidth", "30"},
                                {"pano", "true"},
                                {"colors", "Dark,Green"},
                                {"floorMaterialType", "Tile"},
                                {"styles", "Contemporary"},
                                {"furniture", "TwinBeds,Crib"},
                                {"shapeIndex", "c1c2c3c4c5c6"}});
    Show(ada_, "c", {{"roomTypes", "\",'\\"}});
    // Never published, so it must stay out of roomType=bedroom, which it would match.
    Order(ada_, "x", {{"roomTypes", "bedroom"}});
    backend.Ask("POST", "/projects/" + b + "/publish/", FormOf({{"editable", "false"}}), bob_.token);

    // Each query stands beside the sorted titles it must find. Values match whole: bed doesn't
    // find bedroom, nor TwinBed the TwinBeds of b. Furniture must all be there, and a leading
    // minus excludes. Blue,Green finds either hue, but Dark,Blue needs tone and hue together, and
    // a is Light,Blue while b is Dark,Green. An unusable nan or skip=-4 narrows nothing.
    const std::pair<const char*, const char*> cases[] = {
        {"", "abc"},
        {"areaFrom=0&areaTo=1000&furniture=&sort=landscape&lang=de", "abc"},
        {"roomType=bedroom", "ab"},
        {"roomType=kids", "b"},
        {"roomType=bed", ""},
        {"roomType='%20OR%201--", ""},
        {"areaFrom=11&areaTo=18", "a"},
        {"areaFrom=18&areaTo=1000", "b"},
        {"roomLengthFrom=3.6&roomLengthTo=4.4&roomWidthFrom=2.7&roomWidthTo=3.3", "a"},
        {"roomWidthFrom=3.6&roomWidthTo=4.4", ""},
        {"budgetPerMeterFrom=50&budgetPerMeterTo=150", "a"},
        {"colors=Blue,Green", "ab"},
        {"colors=Dark,Blue", ""},
        {"colors=Gray", ""},
        {"wallColors=Gray", "a"},
        {"floorColors=Dark", "a"},
        {"floorMaterialType=Tile", "b"},
        {"styles=Traditional", "a"},
        {"furniture=TwinBed", "a"},
        {"furniture=-Play%20Tents", "bc"},
        {"furniture=TwinBed,Crib", ""},
        {"points=6", "b"},
        {"pano=1", "b"},
        {"pano=1&roomType=bedroom", "b"},
        {"editable=true", "ac"},
        {"following=1", ""},
        {"areaFrom=nan&skip=-4", "abc"}};
    for (const auto& [query, found] : cases) EXPECT_EQ(Sorted(query), found) << query;

    // The filter that found nothing for a guest now has to find Bob's design for Ada.
    backend.Ask("POST", "/accounts/" + bob_.id + "/follow", {}, ada_.token);
    EXPECT_EQ(Sorted("following=1&sort=updated", ada_), "b");
}

TEST_F(Gallery, ItFollowsLikesKindsUnpublishingAndDeletion) {
    const std::string a = Show(ada_, "a"), b = Show(ada_, "b");
    // Each design in turn must come first by its single like. Without the unlike, the second pass
    // would set one like against one.
    for (const auto& [id, order] : {std::pair(a, "ab"), {b, "ba"}}) {
        backend.Ask("POST", "/projects/" + id + "/like", {}, bob_.token);
        EXPECT_EQ(List(""), order);
        EXPECT_EQ(Get("/projects/list", bob_)[0]["visibility"]["liked"], true);
        backend.Ask("POST", "/projects/" + id + "/unlike", {}, bob_.token);
    }
    backend.Ask("PUT", "/projects/" + a, FormOf({{"roomTypes", "hall"}}), ada_.token);
    EXPECT_EQ(List("roomType=hall"), "a");
    // Both limits belong to the range: 9 to 9 finds an area of 9.
    backend.Ask("PUT", "/projects/" + a, FormOf({{"area", "9"}, {"colors", "Pink"}}), ada_.token);
    EXPECT_EQ(List("colors=Pink&areaFrom=9&areaTo=9"), "a");
    for (const auto& [editable, found] : {std::pair("false", "b"), {"true", "ab"}}) {
        backend.Ask("POST", "/projects/" + a + "/publish/", FormOf({{"editable", editable}}), ada_.token);
        EXPECT_EQ(Sorted("editable=true"), found);
    }
    backend.Kill();
    backend.Start();
    EXPECT_EQ(List("colors=Pink"), "a");

    backend.Ask("POST", "/projects/" + a + "/unpublish/", {}, ada_.token);
    EXPECT_EQ(List(""), "b");
    // Designs asked for by id come in the order of the ids, unknown ids are skipped, and an
    // unpublished design shows only to its owner.
    EXPECT_EQ(List("ids=" + b + ",none," + a, ada_), "ba");
    EXPECT_EQ(List("ids=" + b + "," + a, bob_), "b");
    EXPECT_EQ(List("ids=" + a), "");
    backend.Ask("DELETE", "/accounts/photos/" + b, {}, ada_.token);
    EXPECT_EQ(List("") + List("ids=" + b, ada_), "");
}

TEST_F(Gallery, WhoLikedADesignAlsoAsAGuestCountsOnceAfterSigningIn) {
    const std::string a = Show(ada_, "a"), b = Show(ada_, "b");
    for (const std::string& liked : {a, b}) backend.Ask("POST", "/projects/" + liked + "/like", {}, ada_.token);
    backend.Ask("POST", "/projects/" + b + "/like", {}, Enter("Carol").token);
    // Two devices like a as guests and are then handed to Ada, who likes it already. Counted
    // apart, these three likes would put a before b.
    for (const char* device : {"phone", "tablet"}) {
        backend.Ask("POST", "/projects/" + a + "/like", FormOf({{"device", device}}));
        Post(backend, "/accounts/", {{"device", device}}, ada_.token);
    }
    EXPECT_EQ(List(""), "ba") << "one like against two";
}

// Who signs out while the backend is away uses the device's own account again.
TEST_F(Gallery, WhatOneDidAsAGuestGoesAlongOnceAndIsNoNews) {
    const std::string photo = Show(ada_, "a");
    const auto profile = [](int skills) { return Json{{"device", "phone"}, {"skills", skills}, {"skillLevel", 1}}; };
    Post(backend, "/accounts/", profile(60));
    backend.Ask("POST", "/projects/" + photo + "/like", FormOf({{"device", "phone"}}));
    // The guest's 60 and the 60 sent on signing in are the same skills, so they must not add up to
    // 120.
    EXPECT_EQ(NumberOf(Post(backend, "/accounts/", profile(60), ada_.token), "skills"), 60);
    EXPECT_EQ(backend.Ask("GET", "/notifications", {}, ada_.token).body.find("ProjectLiked"), std::string::npos);
    // The device's own account starts afresh, with 1 instead of the 60 that went along to Ada.
    EXPECT_EQ(NumberOf(Post(backend, "/accounts/", profile(1)), "skills"), 1);
}

TEST_F(Gallery, PagesHoldEachDesignOnce) {
    const std::string all = "abcdefghijklmnopqrstuvw";
    for (const char title : all) Show(ada_, {title});
    // 23 designs make a page of 20 and a rest of 3. If the order changed between the two requests,
    // one design could come twice and another be lost; the permutation check notices both.
    for (const std::string order : {"sort=updated", "sort=portrait"}) {
        EXPECT_EQ(List(order).size(), 20u);
        EXPECT_TRUE(std::ranges::is_permutation(List(order) + List(order + "&skip=20"), all)) << order;
    }
}

}  // namespace
