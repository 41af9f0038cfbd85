#include <gtest/gtest.h>

#include "backend/Asking.h"
#include "engine/resources/Resources.h"

using namespace asking;

namespace {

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

// From the middle of the living room, facing its black television.
TEST(Photographer, ShowsWhatWasFramed) {
    TestBackend backend;
    const std::string token = backend.SignIn("Ada"), flat = *Resources::Read("NewProjects/Tutorial/project.kveproj");
    const auto order = [&](const std::string& project, const char* brightness, const char* pano, const char* width) {
        const std::string scene =
            Concat("<Scene><Camera Brightness=\"", brightness, "\"><Fov>70</Fov><Position>[2.2,5.5,0.9]</Position>",
                   "<Target>[0,5.5,0.9]</Target></Camera></Scene>");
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
    EXPECT_LT(Lightness(*photo, {.46f, .46f, .08f, .08f}), .25f);
    EXPECT_LT(Lightness(*panorama, {.49f, .48f, .02f, .04f}), .25f);
    const float wall = Lightness(*photo, {.4f, .85f, .2f, .1f});
    EXPECT_GT(wall, .7f);
    EXPECT_LT(Lightness(*panorama, {.48f, .6f, .04f, .03f}), wall - .05f) << "it was ordered darker";
}
