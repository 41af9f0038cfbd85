/*
 * Furnishes a room, takes pictures of it and checks brightness at chosen places, by day, by night,
 * from within and in the catalog's studio. Places are given as shares of the picture, so they hold
 * for any size of the same proportions. The limits depend on the room, its camera and its
 * materials together: moving one of these can move a place onto another surface. The outline is
 * the exception, as it is counted in pixels of the window.
 */
#include <cstdlib>

#include "engine/render/Drawing.h"
#include "engine/render/Room.h"
#include "engine/render/Studio.h"
#include "support/KeepPicture.h"

namespace engine {
namespace {

// Small pictures, checked for light and shade where it should be. With PICTURES=folder they are written there as well,
// large enough to look at: do so after every change to light or materials.
class PicturesTest : public Drawing {
protected:
    // The large picture is an extra one. The checks use 160 x 100 either way, so their result
    // doesn't depend on the variable.
    static Ref<Texture> Take(Camera& camera, const std::string& name) {
        if (std::getenv("PICTURES")) KeepPicture(*camera.TakePicture(1280, 800), name);
        return camera.TakePicture(160, 100);
    }
    // 0 to 1, the mean around a share of the picture, counted from the top left as one sees it.
    static float Light(const Texture& picture, float x, float y) {
        float sum = 0;
        for (int i = 0; i < 9; i++) {
            // Reads 3 by 3 pixels, to the right of the point and upwards. Rows count from the
            // bottom, hence 1 - y: on 160 x 100 the place (.15, .3) starts at column 24, row 70. A
            // place needs two more pixels to its right and above it.
            const Color color = picture.PixelAt(int(x * float(picture.Width())) + i % 3, int((1 - y) * float(picture.Height())) + i / 3);
            // 27 is 9 pixels times 3 channels, so the sum is already the mean.
            sum += (color.r + color.g + color.b) / 27;
        }
        return sum;
    }

    Room room_;
};

TEST_F(PicturesTest, ARoomByDay) {
    room_.Furnish();
    const auto picture = Take(room_.Eye(), "day");
    EXPECT_GT(Light(*picture, .85f, .3f), .86f) << "a white wall in the sun";
    EXPECT_GT(Light(*picture, .15f, .3f), .7f) << "a white wall in the shade is no grey one";
    EXPECT_LT(Light(*picture, .15f, .3f), Light(*picture, .85f, .3f) - .05f);
    EXPECT_LT(Light(*picture, .4f, .65f), Light(*picture, .59f, .76f) - .04f) << "the wall's shadow on the rug";
}

// Nobody sees the ceiling and the front walls, but the sun comes through the window only.
TEST_F(PicturesTest, AClosedRoom) {
    room_.Furnish();
    const Room::Finish wall{Color::Bytes(238, 236, 231)};
    const Ref<SceneObject> front[] = {room_.AddBox("Ceiling", {0, 2.75f, 0}, {5.2f, .1f, 4.2f}, {Color::Bytes(250, 250, 249)}),
                                      room_.AddBox("Wall", {2.55f, 1.35f, 0}, {.1f, 2.7f, 4.2f}, wall),
                                      room_.AddBox("Wall", {0, 1.35f, -2.05f}, {5.2f, 2.7f, .1f}, wall)};
    // These parts cast shadows without being drawn, so the camera outside still looks into the
    // room. The two places on the rug that differ by day are now equally dark.
    for (const auto& part : front) part->Get<MeshRenderer>()->SetShadows(ShadowMode::Only);
    const auto outside = Take(room_.Eye(), "outside");
    EXPECT_NEAR(Light(*outside, .35f, .66f), Light(*outside, .59f, .76f), .03f) << "all of the rug in the shade";

    for (const auto& part : front) part->Get<MeshRenderer>()->SetShadows(ShadowMode::On);
    SceneObject& eye = room_.Eye().Owner();
    // The front walls are drawn from here on, so the eye moves inside them: their inner faces are
    // at x 2.5 and z -2.
    eye.SetPosition({2.3f, 1.6f, -1.85f});
    eye.SetRotation(LookRotation(Vec3(-.9f, .95f, .8f) - eye.Position()));
    room_.Eye().fieldOfView = 62;
    const auto inside = Take(room_.Eye(), "inside");
    EXPECT_GT(Light(*inside, .5f, .08f), .73f) << "the ceiling";
    EXPECT_GT(Light(*inside, .1f, .4f), .69f) << "the wall with the window";
}

TEST_F(PicturesTest, ARoomByNight) {
    room_.Furnish();
    Daylight& light = Daylight::OfScene();
    // The sun and the light around are set for the whole scene. The fixture puts them back after
    // the test.
    light.sun = 0, light.around = {.11f, .12f, .15f};
    light.horizon = Color::Bytes(38, 46, 66), light.zenith = Color::Bytes(20, 25, 40);
    const auto addLamp = [&](Vec3 place, float size, float intensity) {
        auto shade = room_.AddBox("Lamp", place, Vec3(size), {Color::Bytes(255, 236, 205)}, size * .45f);
        auto material = shade->Get<MeshRenderer>()->OwnMaterial();
        // Emission makes the shade itself look lit, and the light component below brightens the
        // walls. Neither does the other's work in this test.
        material->SetKeyword("_EMISSION", true);
        material->SetColor("_EmissionColor", Color::Bytes(255, 232, 196));
        // The namespace is needed, because within this class Light means the function that
        // measures brightness.
        auto* lamp = shade->Add<engine::Light>();
        lamp->color = Color::Bytes(255, 214, 160), lamp->intensity = intensity, lamp->range = 8;
    };
    addLamp({-1.9f, 1.35f, 1.5f}, .3f, 1);
    addLamp({1.5f, .80f, 1.55f}, .2f, .7f);
    const auto picture = Take(room_.Eye(), "night");
    EXPECT_GT(Light(*picture, .46f, .34f), .6f) << "the wall behind the lamp";
    EXPECT_LT(Light(*picture, .15f, .5f), .45f) << "the wall far from it";
}

TEST_F(PicturesTest, ASelectedSofa) {
    room_.Furnish();
    for (const auto& object : room_.Root().Children())
        if (object->Name() == "Sofa") object->Add<Outline>();
    // The outline is looked for in a screenshot of the window instead of a camera's picture, so
    // the window is enlarged and a few frames are run first.
    theWindow->Resize(480, 300);
    for (int i = 0; i < 3; i++) Frame::Run();
    const auto shown = Graphics::TakeScreenshot();
    KeepPicture(*shown, "selected");
    theWindow->Resize(64, 48);
    // From the wall down into the sofa: two or three blue pixels, none of them inside.
    const Color blue = Outline().color;
    int rim = 0;
    for (int y = 160; y < 190; y++) {
        const Color color = shown->PixelAt(315, y);
        // A pixel counts as blue if its three channels together are off by less than .2. The upper
        // limit of 3 over 30 rows shows that the colour stays at the rim.
        rim += std::abs(color.r - blue.r) + std::abs(color.g - blue.g) + std::abs(color.b - blue.b) < .2f;
    }
    EXPECT_GE(rim, 2);
    EXPECT_LE(rim, 3);
}

TEST_F(PicturesTest, ASofaForTheCatalog) {
    room_.Furnish();
    auto sofa = SceneObject::Create("Sofa");
    // The list is taken before the loop, because SetParent moves parts out of the room while it
    // runs. It is also needed for the check of the layer below.
    const auto parts = room_.Root().Children();
    for (const auto& part : parts)
        if (part->Name() == "Sofa" || part->Name() == "Cushion") part->SetParent(sofa.Get());
    Studio studio;
    studio.yaw = 30;
    if (std::getenv("PICTURES")) KeepPicture(*studio.TakePicture(*sofa, 512, 512), "sofa");
    const auto picture = studio.TakePicture(*sofa, 100, 100);
    EXPECT_TRUE(Shows(*picture, .02f, .5f, {})) << "nothing but white around it";
    EXPECT_TRUE(Shows(*picture, .5f, .95f, {}));
    EXPECT_LT(Light(*picture, .09f, .5f), .95f) << "it fills the width";
    EXPECT_LT(Light(*picture, .55f, .65f), .9f) << "its shadow";
    // Taking a picture must leave the sofa's parts on the layer they had.
    EXPECT_EQ(parts[10]->Layer(), 0);
    // With an alpha of 0 in the background the picture becomes a cut-out: 0 beside the sofa, 1 on
    // it.
    studio.background = {1, 1, 1, 0};
    const auto cutOut = studio.TakePicture(*sofa, 100, 100);
    EXPECT_EQ(cutOut->PixelAt(2, 50).a, 0);
    EXPECT_EQ(cutOut->PixelAt(50, 50).a, 1);
    sofa->Destroy();
}

}  // namespace
}  // namespace engine
