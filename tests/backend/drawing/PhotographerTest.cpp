#include <gtest/gtest.h>

#include "backend/Asking.h"
#include "engine/resources/Resources.h"

using namespace asking;

namespace {

// From the middle of the living room, facing its black television.
constexpr char kFramed[] = "<Position>[2.2,5.5,0.9]</Position><Target>[0,5.5,0.9]</Target>";

// Of a part of the picture, given in shares from its lower left corner.
float Lightness(const Texture& picture, Rect part) {
    float sum = 0;
    for (int i = 0; i < 100; i++) {
        const int x = int((part.x + part.width * float(i % 10) / 10) * float(picture.Width()));
        const int y = int((part.y + part.height * float(i / 10) / 10) * float(picture.Height()));
        sum += picture.Pixels()[size_t(y * picture.Width() + x) * 4 + 1];
    }
    return sum / 100 / 255;
}

}  // namespace

TEST(Photographer, ShowsWhatWasFramed) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada"), flat = *Resources::Read("NewProjects/Tutorial/project.kveproj");
    const auto order = [&](const std::string& project, const char* brightness, const char* pano, const char* width,
                           const std::string& camera = kFramed, int fieldOfView = 70) {
        const std::string scene = Concat("<Scene><Camera Brightness=\"", brightness, "\"><Fov>", fieldOfView, "</Fov>",
                                         camera, "</Camera></Scene>");
        const Fields fields = {{"export", scene}, {"pano", pano}, {"width", width}, {"height", "64"}};
        return "/projects/" + IdOf(backend.Ask("POST", "/projects/", Upload("render", project, fields), token));
    };
    const auto result = [&](const std::string& path) {
        std::string state;
        Eventually(
            [&] { return (state = backend.Ask("GET", path + "/rendering.complete", {}, token).body) != "false"; }, 500);
        return state != "true"
                   ? nullptr
                   : Pictures::Decode(backend.Ask("GET", backend.Ask("GET", path + "/image.url", {}, token).body).body,
                                      "photo");
    };
    EXPECT_FALSE(result(order("<Project><Buil", "50", "false", "96")));
    const auto photo = result(order(flat, "50", "false", "96")), panorama = result(order(flat, "10", "true", "128"));
    ASSERT_TRUE(photo && panorama);
    EXPECT_EQ(Vec2(photo->Width(), panorama->Width()), Vec2(96, 128));
    EXPECT_LT(Lightness(*photo, {.26f, .35f, .08f, .08f}), .25f);
    EXPECT_LT(Lightness(*panorama, {.46f, .48f, .01f, .02f}), .25f);
    const float wall = Lightness(*photo, {.4f, .85f, .2f, .1f});
    EXPECT_GT(wall, .7f);
    EXPECT_LT(Lightness(*panorama, {.48f, .6f, .04f, .03f}), wall - .05f) << "it was ordered darker";

    // The wall beside a window's glass, in the light from outside.
    const auto beside = result(
        order(flat, "50", "false", "96", "<Position>[5.3,5.6,1.2]</Position><Target>[1.8,7.445,1.2]</Target>", 6));
    ASSERT_TRUE(beside);
    EXPECT_GT(Lightness(*beside, {.48f, .4f, .04f, .2f}), .7f);

    // The sun shines on a part of the floor, unless one sees a night through the windows.
    std::string withNight =
        Replaced(flat, "<Openings>",
                 R"(<View TexturePath="Assets/Resources/Textures/streetview/135_City_at_night.jpg"/><Openings>)");
    // Nobody has said what is behind the glass of a door that leads out of the flat.
    size_t door = flat.find("StartX=\"4\" StartY=\"3.4\" EndX=\"5.8\""),
           face = withNight.find("StartX=\"0\" StartY=\"3.4\" EndX=\"0\"");
    for (int side = 0; side < 2; side++) {
        door = flat.find("<Openings><Opening ", door + 1), face = withNight.find("<Openings/>", face + 1);
        withNight.replace(face, strlen("<Openings/>"), flat.substr(door, flat.find("</Openings>", door) + 11 - door));
    }
    for (const std::string& home : {flat, withNight}) {
        const auto floor =
            result(order(home, "50", "false", "96", "<Position>[2.2,5.8,1.8]</Position><Target>[2.2,5.7,0]</Target>"));
        ASSERT_TRUE(floor);
        const float more = Lightness(*floor, {.86f, .93f, .04f, .05f}) - Lightness(*floor, {.88f, .1f, .08f, .3f});
        EXPECT_EQ(more > .15f, home == flat) << more;
    }

    // A wall that is painted as the sky on its other side, towards a garden, is still there.
    const size_t wallBehind = flat.find("StartX=\"0\" StartY=\"3.4\" EndX=\"4\"");
    std::string withGarden = flat;
    withGarden.insert(flat.find("Caption", flat.find("<Back ", wallBehind)),
                      "TexturePath=\"Assets/Resources/Textures/sky/sky-day.jpg\" ");
    const char* towardsIt = "<Position>[2,6,2]</Position><Target>[2,3.4,1.5]</Target>";
    const auto plain = result(order(flat, "50", "false", "96", towardsIt)),
               painted = result(order(withGarden, "50", "false", "96", towardsIt));
    ASSERT_TRUE(plain && painted);
    float changed = 0;
    for (int x = 0; x < 96; x++)
        for (int y = 0; y < 64; y++) changed += std::abs(plain->PixelAt(x, y).g - painted->PixelAt(x, y).g);
    EXPECT_LT(changed / (96 * 64), .02f);

    // A terrace that lacks an outer wall lies under the blue sky.
    std::string terrace = flat;
    terrace.replace(terrace.find("livingroom"), strlen("livingroom"), "outdoor");
    terrace.replace(terrace.find("False\" StartX=\"0\" StartY=\"7.4\""), strlen("False"), "True");
    const auto sky =
        result(order(terrace, "50", "false", "96", "<Position>[2.2,4.5,1.5]</Position><Target>[2.2,7.4,4]</Target>"));
    ASSERT_TRUE(sky);
    const Color high = sky->PixelAt(48, 60);
    EXPECT_GT(high.b, high.r + .2f);
    // The white lamp that somebody has hung there is still before it.
    const auto hung = result(
        order(terrace, "50", "false", "96", "<Position>[2.2,4.5,1.5]</Position><Target>[2.2,5.4,2.35]</Target>"));
    ASSERT_TRUE(hung);
    const Color lamp = hung->PixelAt(48, 32);
    EXPECT_LT(lamp.b, lamp.r + .1f);

    // All rooms are shown from so low that one might look into the largest: no partition before that is taken away.
    std::string unsaved = flat;
    unsaved.replace(unsaved.find("WalkView"), strlen("WalkView"), "PanoramaView");
    std::string saved = unsaved;
    saved.insert(saved.find("<Building"),
                 "<CameraPosition ActiveLevelIndex=\"0\" ActiveRoomIndex=\"-1\" PersonHeight=\"1.7\">"
                 "<Position x=\"4.8\" y=\"2.5\" z=\"-3\"/></CameraPosition>");
    const char* low = "<Position>[4.8,-3,2.5]</Position><Target>[4.8,3.4,1]</Target>";
    const auto shown = result(order(unsaved, "50", "false", "96", low)),
               again = result(order(saved, "50", "false", "96", low));
    ASSERT_TRUE(shown && again);
    float taken = 0;
    for (int x = 0; x < 96; x++)
        for (int y = 0; y < 64; y++) taken += std::abs(shown->PixelAt(x, y).g - again->PixelAt(x, y).g);
    EXPECT_LT(taken / (96 * 64), .02f);

    // From straight above, turned by half: the same upside down.
    const char* above = "<Position>[3,4,9]</Position><Target>[3,4,0]</Target>";
    const auto north = result(order(flat, "50", "false", "96", Concat(above, "<Up>[0,1,0]</Up>"))),
               south = result(order(flat, "50", "false", "96", Concat(above, "<Up>[0,-1,0]</Up>")));
    // A storey on top of it is taken off, and takes no light away.
    const std::string house = flat.substr(0, flat.find("</Levels>")) + flat.substr(flat.find("<Level "));
    const auto below = result(order(house, "50", "false", "96", Concat(above, "<Up>[0,1,0]</Up>")));
    ASSERT_TRUE(north && south && below);
    float turned = 0, same = 0, darker = 0;
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 96; x++) {
            turned += std::abs(north->PixelAt(x, y).g - south->PixelAt(95 - x, 63 - y).g);
            same += std::abs(north->PixelAt(x, y).g - south->PixelAt(x, y).g);
            darker += std::abs(north->PixelAt(x, y).g - below->PixelAt(x, y).g);
        }
    EXPECT_LT(turned, same / 3);
    EXPECT_LT(darker, same / 10);
}
