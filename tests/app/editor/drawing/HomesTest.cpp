#include <cstdlib>

#include "app/editor/OpenHome.h"
#include "document/core/VectorUtils.h"
#include "engine/render/Drawing.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

namespace app {
namespace {

// Opens homes and looks at them. With PICTURES_TO=folder the pictures are written there, large enough to judge;
// HOME_NAMES="Tutorial,Corner1" chooses the homes.
class Homes : public Drawing {
protected:
    static void Take(OpenHome& home, const std::string& name) {
        const char* folder = std::getenv("PICTURES_TO");
        const char* wanted = std::getenv("PICTURES_WIDTH");
        const int width = !folder ? 160 : wanted ? std::atoi(wanted) : 1280;
        const auto picture = home.camera->TakePicture(width, width * 5 / 8);
        ASSERT_TRUE(picture);
        if (folder) WriteFile(Path(folder) / (name + ".png"), Pictures::EncodePng(*picture));
    }
};

TEST_F(Homes, FromAboveAndFromInside) {
    const char* names = std::getenv("HOME_NAMES");
    for (const std::string& name : Split(names ? names : "Tutorial,Rectangular", ",")) {
        OpenHome home(name);
        home.Load();
        const Level& level = home.FirstLevel();
        const Vec2 center = level.Center();
        const float size = std::max(level.Size().Width, level.Size().Height);
        home.Look(Vec3(center.x, size * 1.1f, center.y - size * .75f), Vec3(center.x, 0, center.y), 45);
        Take(home, name + "-above");
        int number = 0;
        for (Room* room : level.Rooms()) {
            home.viewedRoom = room;
            EditorHelper::UpdateRoomSizeMarkers();
            const auto inside = VectorUtils::GetPolygonSize(room->Shape());
            const Vec2 middle = room->Center(), corner = middle - Vec2(inside) * .5f + Vec2(.6f);
            home.Look({corner.x, 1.6f, corner.y}, {middle.x + .4f, 1.f, middle.y + .4f}, 65);
            Take(home, Concat(name, "-inside-", ++number));
        }
    }
}

}  // namespace
}  // namespace app
