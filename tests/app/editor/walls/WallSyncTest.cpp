/*
 * Holds the two faces of one wall against each other while a WallSyncController is alive: what is
 * added, moved or removed on one must show on the other as seen from behind, with x, horizontal
 * scale and left and right locks reversed. The tests change one face and read the other through
 * On. Niches stay on their own face, so indices can differ. The last test adds a project whose
 * history must restore both.
 */
#include <gtest/gtest.h>

#include "app/editor/walls/WallSyncController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/EventListener.h"
#include "document/model/Wall.h"

namespace app {
namespace {

// Doors, windows and niches are the same 1 by 1 opening here; only the tag on the catalog item
// tells them apart.
Ref<Opening> OpeningOf(const char* tag, Point at) {
    auto item = Make<FurnitureInfo>();
    item->SetTags({tag});
    auto opening = Make<Opening>(1.f, 1.f, .1f);
    opening->SetInfo(Make<FurnitureVariationInfo>(item));
    opening->SetPosition(at);
    return opening;
}

class WallSync : public testing::Test {
protected:
    WallSync() { wall->SetStartEnd({0, 0}, {4, 0}); }

    // What a face has, from its left end: where, and how it is mirrored.
    static std::vector<Vec2> On(const Ref<WallSide>& face) {
        std::vector<Vec2> places;
        // The pairs keep the collection's order, so an expectation also checks at which index a
        // mirror was put.
        for (const Opening* each : face->Openings()) places.emplace_back(each->Position().X, each->Scale().x);
        return places;
    }

    Ref<Wall> wall = Make<Wall>(4.f, 3.f, .2f);
    // Declared after wall, because members are initialised in that order and both references reach
    // into it.
    const Ref<WallSide>&front = wall->Front(), &back = wall->Back();
};

TEST_F(WallSync, WhatHappensToOneFaceHappensToTheOther) {
    const auto old = OpeningOf("Door", {-1, 0});
    // Already there when the sync is made, which must copy it: x -1 becomes 1 and the scale -1.
    back->Openings().Add(old);
    const WallSyncController sync(front, back);
    EXPECT_EQ(On(front), (std::vector<Vec2>{{1, -1}}));

    const auto window = OpeningOf("Window", {.5f, 1});
    window->SetCurtain(Make<Furniture>(1.f, 1.f, .1f)), window->SetLockedLeft(true);
    front->Openings().Insert(0, window);
    EXPECT_EQ(On(back), (std::vector<Vec2>{{-.5f, -1}, {-1, 1}}));
    const Ref<Opening> mirror = back->Openings()[0];
    EXPECT_FALSE(mirror->Curtain());
    EXPECT_TRUE(mirror->LockedRight() && !mirror->LockedLeft());

    window->SetPosition({.7f, 1.2f}), window->SetScale({2, 1, 1}), window->SetOpenOutside(true);
    EXPECT_EQ(mirror->Position(), Point(-.7f, 1.2f));
    EXPECT_EQ(mirror->Scale(), Vec3(-2, 1, 1));
    EXPECT_TRUE(mirror->OpenOutside());
    mirror->SetView(Make<MaterialData>(Color(1, 0, 0)));
    EXPECT_EQ(window->View()->color, Color(1, 0, 0));

    back->Openings().Remove(mirror);
    EXPECT_EQ(On(front), (std::vector<Vec2>{{1, -1}}));
    front->Openings().Clear();
    EXPECT_TRUE(back->Openings().IsEmpty());
}

TEST_F(WallSync, NichesBelongToOneFace) {
    const WallSyncController sync(front, back);
    const auto niche = OpeningOf("Niche", {-1.5f, 1}), window = OpeningOf("Window", {0, 1}),
               door = OpeningOf("Door", {1, 0});
    // The niche makes the indices differ: the door is number 2 in front but 1 behind, and its
    // removal below must find the right one.
    for (const auto& each : {niche, window, door}) front->Openings().Add(each);
    EXPECT_EQ(On(back), (std::vector<Vec2>{{0, -1}, {-1, -1}}));
    window->SetPosition({.2f, 1});
    front->Openings().Remove(niche);
    EXPECT_EQ(On(back), (std::vector<Vec2>{{-.2f, -1}, {-1, -1}}));
    front->Openings().Insert(0, niche);
    front->Openings().Remove(door);
    EXPECT_EQ(On(back), (std::vector<Vec2>{{-.2f, -1}}));

    // The street goes with the last window that showed it.
    for (const auto& face : {front, back}) face->SetView(Make<MaterialData>(Color(0, 1, 0)));
    // The niche is back in front by now, and it doesn't keep the view.
    front->Openings().Remove(window);
    EXPECT_FALSE(front->View() || back->View());
}

TEST_F(WallSync, TheHistoryReplaysBothFacesByItself) {
    const auto project = Make<Project>(Make<Building>());
    const auto level = Make<Level>(3.f);
    project->building->Levels().Add(level);
    level->Walls().Add(wall);
    // The function captures the local project by reference, so it is reset before the test
    // returns.
    EditorHelper::OpenProject.Set([&] { return project; });
    const auto recorder = Make<EventListener>(project->building, project->history);
    {
        const WallSyncController sync(front, back);
        const auto window = OpeningOf("Window", {.5f, 1});
        project->history->OpenTransaction();
        front->Openings().Add(window);
        project->history->CommitTransaction();
        project->history->OpenTransaction();
        window->SetPosition({1, 1});
        project->history->CommitTransaction();
        // Two transactions make two steps back. The mirror changed within them too, so a sync that
        // also copied during the replay would add it twice.
        for (int step = 0; step < 2; step++) project->history->Undo();
        EXPECT_TRUE(front->Openings().IsEmpty() && back->Openings().IsEmpty());
        for (int step = 0; step < 2; step++) project->history->Redo();
        EXPECT_EQ(On(back), (std::vector<Vec2>{{-1, -1}}));
        window->SetPosition({0, 1});  // still followed
        EXPECT_EQ(On(back), (std::vector<Vec2>{{0, -1}}));
    }
    EditorHelper::OpenProject.Reset();
}

}  // namespace
}  // namespace app
