#include <malloc.h>

#include <algorithm>
#include <cstdlib>

#include "app/editor/FurnishedHome.h"
#include "app/editor/RunningHome.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/shell/AppScreen.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/render/Drawing.h"
#include "support/KeepPicture.h"
#include "support/Wished.h"

namespace app {
namespace {

// Opens homes and looks at them. With PICTURES=folder the pictures are written there, large enough to judge, or
// PICTURES_WIDTH pixels wide; HOME_NAMES="Tutorial,Corner1" chooses the homes.
class Homes : public Drawing {
protected:
    static void Take(const std::string& name) {
        const bool isLookedAt = std::getenv("PICTURES");
        const int width = isLookedAt ? Wished("PICTURES_WIDTH").value_or(1280) : 160;
        RunningHome::Eye().isSmooth = isLookedAt;
        const auto picture = RunningHome::Eye().TakePicture(width, width * 5 / 8);
        ASSERT_TRUE(picture);
        KeepPicture(*picture, name);
    }
};

TEST_F(Homes, FromAboveAndFromInside) {
    const char* names = std::getenv("HOME_NAMES");
    for (const std::string& name : Split(names ? names : "Square,Rectangular", ",")) {
        RunningHome home(name);
        const Level& level = home.FirstLevel();
        home.View(level);
        const Vec2 center = level.Center();
        const float size = std::max(level.Size().Width, level.Size().Height);
        home.Look(Vec3(center.x, size * 1.1f, center.y - size * .75f), Vec3(center.x, 0, center.y), 45);
        Take(name + "-above");
        int number = 0;
        for (Room* room : level.Rooms()) {
            home.View(*room);
            const auto inside = VectorUtils::GetPolygonSize(room->Shape());
            const Vec2 middle = room->Center(), corner = middle - Vec2(inside) * .5f + Vec2(.6f);
            home.Look({corner.x, 1.6f, corner.y}, {middle.x + .4f, 1.f, middle.y + .4f}, 65);
            Take(Concat(name, "-inside-", ++number));
            const float reach = std::max(inside.Width, inside.Height);
            home.Look({middle.x + reach * .8f, 3.6f, middle.y - reach * 1.2f}, {middle.x, .9f, middle.y}, 46);
            Take(Concat(name, "-orbit-", number));
        }
    }
}

// What one sees first of every new room, on a desktop and on a phone: only pictures to look at.
TEST_F(Homes, TheFirstViews) {
    if (!std::getenv("PICTURES")) GTEST_SKIP() << "nobody looks";
    const char* names = std::getenv("HOME_NAMES");
    for (const std::string& name :
         Split(names ? names : "Square,Rectangular,Corner1,Corner2,Zshape,Rounded1,BayWindow1,BayWindow2", ","))
        for (const Vec2 screen : {Vec2(1280, 800), Vec2(412, 892)}) {
            theWindow->Resize(int(screen.x), int(screen.y));
            RunningHome home(name);
            home.Eye().isSmooth = true;
            const auto picture = home.Eye().TakePicture(int(screen.x), int(screen.y));
            const char* device = screen.x > screen.y ? "" : "-phone";
            KeepPicture(*picture, Concat("first-", name, device));
        }
    theWindow->Resize(64, 48);
}

TEST_F(Homes, FromOutsideAHiddenWallHidesNothing) {
    RunningHome home("Rectangular");
    const Vec2 middle = home.FirstLevel().Rooms()[0]->Center();
    Wall& wall = *home.FirstLevel().Walls()[0];
    home.Change([&] { wall.SetIsHidden(true); });
    const Vec2 outside = middle + (wall.Center() - middle) * 1.6f;
    home.Look({outside.x, 1.6f, outside.y}, {middle.x, 0, middle.y});
    home.Eye().isSmooth = false;
    const Color floor = home.Eye().TakePicture(64, 48)->PixelAt(32, 24);
    EXPECT_GT(floor.r, floor.b + .1f) << "wood";
}

// LARGE_HOMES="4x60 5x80 10x20 14x1" are rooms across and deep, and items in each. In the suite a home of many walls.
TEST_F(Homes, LargeOnesGoThroughEveryViewAndBack) {
    const char* wanted = std::getenv("LARGE_HOMES");
    for (const std::string& size : Split(wanted ? wanted : "14x1", " ")) {
        const int across = std::atoi(size.c_str()), items = std::atoi(size.c_str() + size.find('x') + 1);
        RunningHome home;
        const LogCapture log;
        home.Open(FurnishedHome(across, across, items));
        const Level& level = home.FirstLevel();
        const auto see = [&](const char* view) {
            App::CurrentScreen()->SetCurrentView(view);
            home.Load();
            Take(Concat("large-", size, "-", view));
        };
        const Vec2 middle = level.Center();
        const float width = level.Size().Width;
        home.View(level);
        home.Look(Vec3(middle.x, width * 1.1f, middle.y - width * .75f), Vec3(middle.x, 0, middle.y), 45);
        Take(Concat("large-", size, "-above"));
        see("Plan2DView"), see("PanoramaView");
        home.View(*level.Rooms()[across + 1]);
        see("WalkView");
        ShowPlan(level.Rooms()[across + 1]->Floor());
        Take(Concat("large-", size, "-floor"));
        see("Plan2DView"), see("PanoramaView");
        EXPECT_EQ(log.Count(Log::Channel::Warning), 0) << size;
    }
}

// After a few times, opening and closing a home leaves the memory as it was. OPEN_TIMES=100 is a longer look.
TEST_F(Homes, OpenedAgainAndAgain) {
    const int times = Wished("OPEN_TIMES").value_or(10);
    std::vector<size_t> used;
    for (int i = 0; i < times; i++) {
        {
            RunningHome home("Square");
            home.Look({2, 1.6f, 1}, {3, 1, 4});
            home.Eye().isSmooth = false;
            ASSERT_TRUE(home.Eye().TakePicture(64, 48));
        }
        for (int frame = 0; frame < 3; frame++) Frame::Run();
        Graphics::TakeScreenshot();  // waits until the renderer has let go of everything
        const auto memory = mallinfo2();
        used.push_back(memory.uordblks + memory.hblkhd);
    }
    // Now and then a picture is still on its way, so the least of several counts.
    const size_t early = *std::min_element(used.begin() + 2, used.begin() + 5),
                 late = *std::min_element(used.end() - 5, used.end());
    EXPECT_LT(late, early + 500'000) << "bytes kept";
}

}  // namespace
}  // namespace app
