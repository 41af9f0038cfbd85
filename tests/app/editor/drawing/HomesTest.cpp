#include <malloc.h>

#include <algorithm>
#include <cstdlib>

#include "app/editor/RunningHome.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Text.h"
#include "engine/render/Drawing.h"
#include "engine/resources/Pictures.h"

namespace app {
namespace {

// Opens homes and looks at them. With PICTURES=folder the pictures are written there, large enough to judge;
// HOME_NAMES="Tutorial,Corner1" chooses the homes.
class Homes : public Drawing {
protected:
    static void Take(const std::string& name) {
        const char* folder = std::getenv("PICTURES");
        const char* wanted = std::getenv("PICTURES_WIDTH");
        const int width = !folder ? 160 : wanted ? std::atoi(wanted) : 1280;
        RunningHome::Eye().isSmooth = folder != nullptr;
        const auto picture = RunningHome::Eye().TakePicture(width, width * 5 / 8);
        ASSERT_TRUE(picture);
        if (folder) WriteFile(Path(folder) / (name + ".png"), Pictures::EncodePng(*picture));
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

// After a few times, opening and closing a home leaves the memory as it was. OPEN_TIMES=100 is a longer look.
TEST_F(Homes, OpenedAgainAndAgain) {
    const char* wanted = std::getenv("OPEN_TIMES");
    const int times = wanted ? std::atoi(wanted) : 10;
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
