/*
 * Photographs small scenes with random rays and compares the brightness with values worked out by
 * hand. The helpers put matt bodies and eyes into the shared scene; a LitScene is then made from
 * an eye, and a Photograph exposes it through a Lens, to be read as raw light or developed into
 * pixels. Bodies therefore have to stand in place before the LitScene is made. Tolerances leave
 * room for the noise of the rays. The last test checks the smoothing alone, on a picture made
 * without any rays.
 */
#include "engine/light/Photograph.h"
#include "engine/physics/Primitives.h"

namespace engine {
namespace {

constexpr double kSoon = 60;  // seconds in which every test's light has long arrived

// The sRGB curve from linear light to a coded colour: .5 becomes about .735. Materials are given
// coded colours while the tests reckon in linear light, so shares and glows pass through here.
float Coded(float light) { return light <= .0031308f ? light * 12.92f : 1.055f * std::pow(light, 1 / 2.4f) - .055f; }
Color Grey(float light) { return {Coded(light), Coded(light), Coded(light)}; }

class LightTest : public ::testing::Test {
protected:
    // The scene is shared by the whole program, so bodies left behind would stand in the next
    // test's picture.
    ~LightTest() override { SceneObject::DestroyAll(); }

    // Without any shine, so that its brightness can be computed.
    static Ref<Material> Matt(float share, float glow = 0) {
        auto material = Make<Material>("Standard (Specular setup)");
        material->SetMainColor(Grey(share));
        material->SetColor("_SpecColor", Grey(0));
        material->SetFloat("_Glossiness", 0);
        material->SetKeyword("_EMISSION", glow > 0);
        material->SetColor("_EmissionColor", Grey(glow));
        return material;
    }

    // `hole`: how far its top is open, in metres from its axis.
    static Ref<Mesh> Ball(float radius, float hole = 0) {
        constexpr int kAround = 96, kUpward = 48;
        auto ball = Make<Mesh>();
        for (int i = 0; i <= kUpward; i++)
            for (int j = 0; j <= kAround; j++) {
                // The rings run from the rim of the hole down to the lowest point. A hole of .4 in
                // a radius of 2 starts at asin(.2), about 11.5 degrees from the axis; without a
                // hole the first ring shrinks to the top point.
                const float lean = std::asin(hole / radius) + (kPi - std::asin(hole / radius)) * float(i) / kUpward,
                            turn = 2 * kPi * float(j) / kAround;
                const Vec3 way(std::sin(lean) * std::cos(turn), std::cos(lean), std::sin(lean) * std::sin(turn));
                // The normals point outwards even where a ball serves as a room and is seen from
                // inside.
                ball->positions.push_back(way * radius), ball->normals.push_back(way);
                // The last ring and the last point of each ring have no next neighbour to form
                // triangles with. That last point lies on the first one, so a ring has 97 points
                // for 96 steps.
                if (i == kUpward || j == kAround) continue;
                // The corners of one patch: a and b on this ring, c and d below them on the next.
                // For the first patch they are 0, 1, 97 and 98.
                const uint32_t a = uint32_t(i * (kAround + 1) + j), b = a + 1, c = b + kAround, d = c + 1;
                ball->parts[0].insert(ball->parts[0].end(), {a, b, c, b, d, c});
            }
        return ball;
    }

    static MeshRenderer& Add(Ref<Mesh> mesh, Ref<Material> material, Vec3 place = Vec3(0)) {
        const auto object = SceneObject::Create("Body");
        object->SetPosition(place);
        return *object->Add<MeshRenderer>(std::move(mesh), std::move(material));
    }

    Camera& Look(Vec3 from, Vec3 to, float fieldOfView = 60) {
        const auto eye = SceneObject::Create("Eye");
        eye->SetPosition(from), eye->SetRotation(LookRotation(to - from));
        auto* camera = eye->Add<Camera>();
        camera->fieldOfView = fieldOfView;
        return *camera;
    }

    // Mean light in a picture of 16 x 16.
    static Vec3 Mean(const Camera& eye, const Illumination& illumination, double rays = 2e6, uint32_t bodies = 0) {
        // Made anew for each picture, so that changes to materials and bodies between two calls
        // are seen. `bodies` is a mask with one bit per layer.
        const LitScene scene(eye, bodies);
        Photograph photo(scene, illumination, Lens::Of(eye, 1), 16, 16);
        photo.Expose(rays, kSoon);
        Vec3 sum(0);
        for (const Vec3 light : photo.Light()) sum += light;
        // 16 * 16 = 256 pixels.
        return sum / 256.f;
    }
};

TEST_F(LightTest, AGreyBallInEvenLightIsAsBrightAsItsColour) {
    Add(Ball(1), Matt(.5f));
    // A matt body in light of 1 from everywhere throws back its share, .5. At 10 degrees from 5
    // metres away the ball fills the whole picture, so no sky gets into the mean.
    EXPECT_NEAR(Mean(Look({0, 0, -5}, {0, 0, 0}, 10), {.sky = Vec3(1), .ground = Vec3(1)}).x, .5f, .005f);
}

// In a ball, whatever a spot throws back meets all of it alike.
TEST_F(LightTest, AClosedWhiteRoomWithALampIsAsBrightAsComputed) {
    constexpr float kRoom = 2, kLamp = .2f, kGlow = .5f, kStrength = 4, kWhite = .8f;
    Add(Ball(kRoom), Matt(kWhite));
    Add(Ball(kLamp), Matt(0, kGlow));
    const float lamp =
        kLamp * kLamp / (kRoom * kRoom);  // the part of what the wall sees that it is, and that it swallows
    // The wall gets glow * strength * lamp directly and throws back kWhite of it. Of that, 1 -
    // lamp meets the wall again, and so on; the division sums up this endless series. In numbers:
    // .8 * .5 * 4 * .01 / (1 - .8 * .99) = .016 / .208, about .077.
    const float expected = kWhite * kGlow * kStrength * lamp / (1 - kWhite * (1 - lamp));
    // The eye stands beside the lamp and looks away from it, so the picture holds nothing but
    // wall.
    EXPECT_NEAR(Mean(Look({.5f, .5f, -.5f}, {2, 2, -2}), {.lamps = kStrength}).x / expected, 1, .02f);
}

// The renderer lets a ceiling lamp glow twice as much as its shade would.
TEST_F(LightTest, ABrightenedLampLightsTheRoomMoreThanItDazzles) {
    Add(Ball(2), Matt(.8f));
    const auto shade = Matt(0, .3f);
    Add(Ball(.3f), shade);
    const Camera &wall = Look({.5f, .5f, -.5f}, {2, 2, -2}), &lamp = Look({0, 0, -1}, {0, 0, 0}, 10);
    const float litBefore = Mean(wall, {.lamps = 4}).x, seenBefore = Mean(lamp, {.lamps = 4}).x;
    const Color glow = shade->GetColor("_EmissionColor");
    // Doubling the coded colour does more than double the light: .3 is coded as .58, and twice
    // that, 1.17, stands for about 1.42, or 4.7 times as much. The room must gain more than 4
    // times. The lamp as seen may gain less than 2.5 times, which fits 4.7 halved by _Brightened.
    shade->SetColor("_EmissionColor", {glow.r * 2, glow.g * 2, glow.b * 2}), shade->SetFloat("_Brightened", 2);
    EXPECT_GT(Mean(wall, {.lamps = 4}).x, 4 * litBefore);
    EXPECT_LT(Mean(lamp, {.lamps = 4}).x, 2.5f * seenBefore);
}

TEST_F(LightTest, TheSunThroughAHoleLightsARoomAsComputed) {
    constexpr float kRoom = 2, kHole = .4f, kWhite = .7f, kSun = 30;
    Add(Ball(kRoom, kHole), Matt(kWhite));
    // The rim lies a little below the full radius: sqrt(4 - .16) is about 1.96. The opening there
    // is given by its middle and two half sides; the square they span reaches beyond the round
    // hole, and the wall stops the sun in the corners.
    const float top = std::sqrt(kRoom * kRoom - kHole * kHole);
    const Illumination light{.openings = {{{0, top, 0}, {kHole, 0, 0}, {0, 0, kHole}}},
                             .sun = Vec3(kSun),
                             .toSun = glm::normalize(Vec3(.3f, 1, 0))};
    // What comes in, spread over the wall without its hole after it was thrown back once.
    const float wall = 2 * kPi * kRoom * (kRoom + top), lost = 1 - wall / (4 * kPi * kRoom * kRoom);
    // The sun that passes the round hole, less its slant, after the wall has thrown it back once
    // and spread it over the whole ball: 30 * .16 * .958 * .7 / 16, about .2.
    const float first = kSun * kPi * kHole * kHole * light.toSun.y * kWhite / (4 * kPi * kRoom * kRoom);
    // The share thrown back divided by pi turns light that arrives on a matt wall into its
    // brightness, and the last factor sums up the further bounces, each of which loses what leaves
    // by the hole. This gives about .146.
    const float expected = first * kWhite / kPi / (1 - kWhite * (1 - lost));
    // The sun falls towards the floor on the side of negative x while the eye looks along positive
    // x. Its bright spot stays out of the picture, and the expected value leaves it out, too.
    EXPECT_NEAR(Mean(Look({0, 0, 0}, {1, .2f, 0}), light).x / expected, 1, .02f);
}

TEST_F(LightTest, ADamagedModelSpoilsNothingElse) {
    Add(Ball(2), Matt(.8f));
    const auto lamp = Ball(.2f);
    Add(lamp, Matt(0, 1));
    const Camera& eye = Look({.5f, .5f, -.5f}, {2, 2, -2});
    const float whole = Mean(eye, {}, 1e5).x;
    // The ball has 49 * 97 = 4753 points, so these indices exist. The one added to the triangles
    // points far beyond them and also leaves the list with a triangle of one corner. The picture
    // must stay within 2 percent of the undamaged one.
    lamp->positions[1000] = Vec3(NAN), lamp->positions[2000].y = INFINITY;
    lamp->normals[3000] = Vec3(NAN), lamp->parts[0].push_back(1 << 30);
    EXPECT_NEAR(Mean(eye, {}, 1e5).x / whole, 1, .02f);
}

TEST_F(LightTest, TheSunMissesAWindowBehindAnotherWing) {
    Add(Ball(2, .4f), Matt(.7f));
    const float top = std::sqrt(2 * 2 - .4f * .4f);
    // Hangs right above the hole and is wider than it, 1 against .4. It throws back nothing
    // itself, so the room must be exactly black, not just dark.
    Add(Ball(1), Matt(0), {0, 5, 0});
    const Illumination light{.openings = {{{0, top, 0}, {.4f, 0, 0}, {0, 0, .4f}}}, .sun = Vec3(30)};
    EXPECT_EQ(Mean(Look({0, 0, 0}, {1, .2f, 0}), light, 1e5), Vec3(0));
}

TEST_F(LightTest, LightPassesWhatItPassesInAHome) {
    // Two texels, one solid and one with alpha 0. Point filtering keeps them from blending into
    // half-transparent edges.
    const auto holes = Make<Texture>(2, 1, std::vector<uint8_t>{255, 255, 255, 255, 255, 255, 255, 0});
    holes->filter = Texture::Filter::Point;
    const auto plate = [&](const char* shader, float gloss, float alpha, Material::Blend blend) {
        auto material = Make<Material>(shader);
        material->SetMainColor(Grey(.8f).WithAlpha(alpha));
        material->SetFloat("_Glossiness", gloss);
        material->SetBlendMode(blend);
        return material;
    };
    const auto wall = plate("Standard", 0, 1, Material::Blend::Opaque);
    const auto lace = plate("StandardDoubleSide", 0, 1, Material::Blend::Cutout);
    // Repeated so often that many holes lie above the ball and half of the light gets through on
    // the whole.
    lace->SetMainTexture(holes), lace->SetTextureScale("_MainTex", Vec2(4000));
    const auto linen = plate("StandardDoubleSide", 0, 1, Material::Blend::Opaque);
    linen->SetFloat("_Translucency", .5f);
    // `passes` is the expected brightness of the ball. Linen lets through its colour times its
    // translucency, .8 * .5 = .4, and the sheer curtain what its alpha leaves, 1 - .3 = .7. The
    // screen stops the sky but lights the ball itself: .8 thrown back by half is .4.
    const struct {
        const char* name;
        Ref<Material> material;
        ShadowMode shadows;
        float passes, within;
    } cases[] = {
        {"wall", wall, ShadowMode::On, 0, .01f},
        {"wall that is cut away for the camera", wall, ShadowMode::Only, 0, .01f},
        {"window pane", plate("StandardDoubleSide", .92f, .1f, Material::Blend::Transparent), ShadowMode::Off, .92f,
         .03f},
        {"net", lace, ShadowMode::On, .5f, .03f},
        {"sheer curtain", plate("StandardDoubleSide", 0, .3f, Material::Blend::Fade), ShadowMode::On, .7f, .02f},
        {"linen curtain", linen, ShadowMode::On, .4f, .03f},
        {"view", plate("Unlit/Texture", 0, 1, Material::Blend::Opaque), ShadowMode::Off, 1, .01f},
        {"screen, which shines itself", plate("Unlit/Texture", 0, 1, Material::Blend::Opaque), ShadowMode::On, .4f,
         .01f}};
    Add(Ball(1), Matt(.5f), {0, -1, 0});
    // Gets its material in the loop below, one for each case.
    auto& cover = Add(Mesh::Quad(), nullptr, {0, 50, 0});
    cover.Owner().SetLocalScale(Vec3(1000)), cover.Owner().SetRotation(FromEuler(90, 0, 0));
    Camera& eye = Look({0, 1, 0}, {0, 0, 0}, 5);
    for (const auto& each : cases) {
        cover.SetSharedMaterial(each.material), cover.SetShadows(each.shadows);
        // The top of the ball throws back half of a sky of 2, which is 1 without a cover, so the
        // mean can be compared with the share directly.
        EXPECT_NEAR(Mean(eye, {.sky = Vec3(2)}, 3e5).x, each.passes, each.within) << each.name;
    }
}

TEST_F(LightTest, AMirrorShowsTheWallThatIsCutAwayForTheCamera) {
    const auto tile = [&](const char* shader, Color color, Vec3 place, float turn) -> MeshRenderer& {
        auto material = Make<Material>(shader);
        material->SetMainColor(color);
        auto& tile = Add(Mesh::Quad(), material, place);
        tile.Owner().SetLocalScale(Vec3(9)), tile.Owner().SetRotation(FromEuler(0, turn, 0));
        return tile;
    };
    tile("FX/MirrorReflection", {}, {0, 0, 1}, 0);
    // Stands between the eye at -3 and the mirror at 1, turned towards the mirror. The eye looks
    // through it, but its reflection has to be there. Any green in the picture would be white sky
    // that got into the mirror.
    tile("Unlit/Color", {1, 0, 0}, {0, 0, -1}, 180).SetShadows(ShadowMode::Only);
    const Vec3 seen = Mean(Look({0, 0, -3}, {0, 0, 0}), {.sky = Vec3(1)}, 1e4);
    EXPECT_GT(seen.x, .75f);
    EXPECT_EQ(seen.y, 0);
}

// It stands in the other one, where no light comes. What hangs there is no body, and what is behind the eye isn't in
// the way.
TEST_F(LightTest, TheEndOfAWallAtOneThatIsCutAwayIsAsBrightAsItsColour) {
    constexpr int kWalls = 5;
    Add(Ball(1), Matt(.5f));
    MeshRenderer& around = Add(Ball(2), Matt(.8f));
    around.SetShadows(ShadowMode::Only);
    // The outer ball encloses the inner one and keeps the sky away from it. `layer` decides
    // whether the mask given to the picture includes that outer ball.
    const auto seen = [&](Vec3 from, int layer) {
        around.Owner().SetLayer(layer);
        return Mean(Look(from, {0, 0, 0}, 10), {.sky = Vec3(1)}, 1e5, 1 << kWalls).x;
    };
    // From 5 metres away the enclosing wall lies between the eye and the ball, which then shows
    // half of the sky's light as if it stood in the open.
    EXPECT_NEAR(seen({0, 0, -5}, kWalls), .5f, .005f);
    EXPECT_LT(seen({0, 0, -5}, kWalls + 1), .01f);
    // At 1.5 metres the eye is already inside the wall of radius 2, so nothing was cut away before
    // it and the ball stays dark.
    EXPECT_LT(seen({0, 0, -1.5f}, kWalls), .01f);
}

TEST_F(LightTest, WhatOnlyGivesLightIsSeenInNoMirror) {
    const auto mirror = Make<Material>("FX/MirrorReflection"), white = Matt(0, 1);
    Add(Mesh::Quad(), mirror, {0, 0, 1}).Owner().SetLocalScale(Vec3(9));
    // Behind the eye, so that it can be seen in the mirror alone.
    auto& lamp = Add(Mesh::Quad(), white, {0, 0, -4});
    lamp.Owner().SetLocalScale(Vec3(30)), lamp.Owner().SetRotation(FromEuler(0, 180, 0));
    lamp.SetShadows(ShadowMode::Only);
    // A black sky leaves the lamp as the sole source of light, which is why the mirror can be
    // expected to show exactly 0.
    const Illumination light{.horizon = Vec3(0), .zenith = Vec3(0)};
    Camera& eye = Look({0, 0, -3}, {0, 0, 0}, 20);
    EXPECT_GT(Mean(eye, light, 1e4).x, .5f);
    white->SetFloat("_OnlyLight", 1);
    EXPECT_EQ(Mean(eye, light, 1e4).x, 0);
    // A matt plate before the mirror proves that the lamp still shines and has only vanished from
    // the reflection.
    Add(Mesh::Quad(), Matt(.5f), {0, 0, .5f}).Owner().SetLocalScale(Vec3(9));
    EXPECT_GT(Mean(eye, light, 1e4).x, .2f);
}

TEST_F(LightTest, TheSameOrderGivesTheSamePicture) {
    Add(Ball(2), Matt(.8f));
    Add(Ball(.2f), Matt(0, 1));
    const LitScene scene(Look({.5f, .5f, -.5f}, {0, 0, 0}));
    const Illumination light{.lamps = 9};
    const auto take = [&] {
        // The fixture's one eye in this test, so the first camera is the right one.
        Photograph photo(scene, light, Lens::AllAround(*Camera::All()[0]), 40, 20);
        photo.Expose(2e5, kSoon);
        return photo.Develop()->Pixels();
    };
    // Compares every byte, so chance may depend neither on the clock nor on which ray happens to
    // be finished first.
    EXPECT_EQ(take(), take());
}

// Its shade fills a seventh of the rows, but hardly a twentieth of what one sees around oneself.
TEST_F(LightTest, ALampOverheadLeavesAPanoramaAsBrightAsAPhoto) {
    Add(Ball(2), Matt(.6f));
    const auto shade = Matt(.8f);
    shade->SetFloat("_Translucency", .5f);
    // Seen from the middle, the shade reaches asin(.25 / .6), about 24.6 degrees, from straight
    // up. That is a seventh of 180 degrees, but its part of the full sphere is (1 - cos 24.6) / 2,
    // about .045.
    Add(Ball(.25f), shade, {0, .6f, 0});
    Add(Ball(.05f), Matt(0, 1), {0, .6f, 0});
    const Camera& eye = Look({0, 0, 0}, {1, 0, 0});
    const LitScene scene(eye);
    const auto ahead = [&](const Lens& lens, int width, int height) {
        Photograph photo(scene, {.lamps = 8}, lens, width, height);
        photo.Expose(1e6, kSoon);
        // Red of the middle pixel, four bytes to a pixel. In both pictures it lies straight ahead
        // on the same wall, so the two values can be compared.
        return int(photo.Develop()->Pixels()[size_t(height / 2 * width + width / 2) * 4]);
    };
    EXPECT_NEAR(ahead(Lens::AllAround(eye), 80, 40), ahead(Lens::Of(eye, 1), 40, 40), 30);
}

// A dark plate in the sun before a white wall on which it hardly shines.
TEST_F(LightTest, NoEdgeIsBrighterOrDarkerThanWhatMeetsThere) {
    // The tilt of 20 degrees makes the plate's edges cross the rows and columns of pixels at a
    // slant, where many pixels hold a bit of both sides.
    const auto add = [](float share, Vec3 place, float size, float turn) {
        auto& plate = Add(Mesh::Quad(), Matt(share), place);
        plate.Owner().SetLocalScale(Vec3(size)), plate.Owner().SetRotation(FromEuler(0, turn, 20));
    };
    add(.8f, {0, 0, 2}, 20, 0), add(.03f, {0, 0, 0}, .5f, 30);
    constexpr int kSize = 64;
    const Camera& eye = Look({0, 0, -3}, {0, 0, 0}, 40);
    const LitScene scene(eye);
    Photograph photo(
        scene, {.sky = Vec3(.5f), .ground = Vec3(.5f), .sun = Vec3(400), .toSun = glm::normalize(Vec3(-1, 0, -.002f))},
        Lens::Of(eye, 1), kSize, kSize);
    photo.Expose(2e5, kSoon);
    const auto picture = photo.Develop();
    const auto red = [&](int x, int y) { return int(picture->Pixels()[size_t(y * kSize + x) * 4]); };
    // A pixel near the corner shows plain wall, the middle one the plate, which takes up less than
    // a quarter of the picture's width: .5 of about 2.2 metres.
    const int wall = red(4, 4), plate = red(kSize / 2, kSize / 2);
    // Without a clear contrast the loop below would prove nothing.
    ASSERT_GT(wall, 2 * plate);
    // A pixel on an edge may hold any mixture of the two, but nothing beyond either of them, apart
    // from a few steps of noise.
    for (int y = 0; y < kSize; y++)
        for (int x = 0; x < kSize; x++)
            EXPECT_TRUE(red(x, y) > plate - 5 && red(x, y) < wall + 8) << x << ", " << y << ": " << red(x, y);
}

TEST_F(LightTest, TheSkyBehindAPaneIsEven) {
    auto glass = Make<Material>("StandardDoubleSide");
    glass->SetMainColor(Grey(.8f).WithAlpha(.1f)), glass->SetFloat("_Glossiness", .92f);
    glass->SetBlendMode(Material::Blend::Transparent);
    Add(Mesh::Quad(), glass).Owner().SetLocalScale(Vec3(20));
    Add(Mesh::Quad(), Matt(0), {0, 0, -5}).Owner().SetLocalScale(Vec3(90));  // which it reflects a little
    // The sky is the same at horizon and zenith, so any difference between pixels would come from
    // the picture itself.
    const LitScene scene(Look({0, 0, -3}, {0, 0, 0}));
    Photograph photo(scene, {.horizon = Vec3(.4f), .zenith = Vec3(.4f)}, Lens::Of(*Camera::All()[0], 1), 32, 32);
    photo.Expose(4e5, kSoon);
    const auto picture = photo.Develop();
    int least = 255, most = 0;
    for (size_t i = 0; i < 32 * 32; i++)
        least = std::min<int>(least, picture->Pixels()[i * 4]), most = std::max<int>(most, picture->Pixels()[i * 4]);
    // Brightest and darkest pixel may be at most 2 of 255 steps apart.
    EXPECT_LT(most - least, 3);
}

// A slanted window reflects more than it lets through, and what one sees behind it is smoothed all the same.
TEST_F(LightTest, AWallBehindSlantedGlassIsEven) {
    auto glass = Make<Material>("StandardDoubleSide");
    glass->SetMainColor(Grey(.8f).WithAlpha(.1f)), glass->SetFloat("_Glossiness", .92f);
    glass->SetBlendMode(Material::Blend::Transparent);
    // Two panes 2 centimetres apart, so the view passes glass twice.
    for (const float behind : {0.f, .02f}) Add(Mesh::Quad(), glass, {0, 0, behind}).Owner().SetLocalScale(Vec3(9));
    auto& wall = Add(Mesh::Quad(), Matt(.6f), {8, 0, 0});
    wall.Owner().SetLocalScale(Vec3(9)), wall.Owner().SetRotation(FromEuler(0, 90, 0));
    constexpr int kSize = 48;
    // Looks along the glass at about 12 degrees to its surface. The line of sight goes on to z = 8
    // * .85 / 4 = 1.7 at the wall, which is therefore seen through the panes.
    const Camera& eye = Look({-4, 0, -.85f}, {0, 0, 0}, 4);
    const LitScene scene(eye);
    Photograph photo(scene, {.sky = Vec3(1)}, Lens::Of(eye, 1), kSize, kSize);
    photo.Expose(8e5, kSoon);
    const auto picture = photo.Develop();
    int least = 255, most = 0;
    for (size_t i = 0; i < kSize * kSize; i++)
        least = std::min<int>(least, picture->Pixels()[i * 4]), most = std::max<int>(most, picture->Pixels()[i * 4]);
    // Far looser than for the sky, as the wall has to be lit by random rays first.
    EXPECT_LT(most - least, 40);
}

// ---- The filter ------------------------------------------------------------------------------------------------

TEST(SmoothingTest, TakesTheNoiseAndLeavesShadowsAndFolds) {
    // So wide that it is smoothed at half the size, too, where the shadow's edge runs through the middle of pixels.
    constexpr int kWide = 480, kHigh = 60, kEdge = 241;
    constexpr float kNoise = .2f;
    std::vector<Smoothing::Thing> things;
    std::vector<Vec3> clean, noisy;
    for (int y = 0; y < kHigh; y++)
        for (int x = 0; x < kWide; x++) {
            // The right half lies in a shadow, the upper half in folds.
            const float fold = y >= kHigh / 2 ? std::sin(float(x)) * .5f : 0,
                        light = (x < kEdge ? 1.f : .2f) * (1 + fold);
            // The normal leans with the fold, which lets the filter tell folds from noise. A
            // shadow leaves no trace here, so its edge can be found in the light alone.
            things.push_back({glm::normalize(Vec3(fold, 0, -1)), Vec3(x, y, 0) * .01f, .01f});
            // Started from the pixel's place, so that each run gets the same noise.
            Chance chance{uint32_t(x), uint32_t(y)};
            // A number between 0 and 1 less .5 has a spread of 1 / sqrt(12). The factor makes that
            // 1, so the noise spreads by kNoise, a fifth of the light.
            clean.push_back(Vec3(light)),
                noisy.push_back(Vec3(light + kNoise * light * (chance.One() - .5f) * std::sqrt(12.f)));
        }
    for (const int x : {100, 101}) noisy[size_t(12 * kWide + x)] *= 30;  // found a lamp by luck
    std::vector<float> doubts;
    // Each pixel's doubt is its true error, which a real picture could only estimate. The two
    // lucky pixels, being 30 times too bright, get one between 18 and 40.
    for (size_t i = 0; i < clean.size(); i++) doubts.push_back(noisy[i].x - clean[i].x);
    const auto found = Smoothing(kWide, kHigh, false, things).Smooth(noisy, doubts);
    // Mean deviation from the clean picture as a share of its light, without the right column and
    // the high row. Before smoothing it is about .17.
    const auto error = [&](int left, int right, int low, int high) {
        float sum = 0;
        for (int y = low; y < high; y++)
            for (int x = left; x < right; x++) {
                const size_t at = size_t(y * kWide + x);
                sum += std::abs(found[at].x / clean[at].x - 1);
            }
        return sum / float((right - left) * (high - low));
    };
    // Rows up to 25 keep clear of the folds that begin at 30, and the columns end 5 before the
    // shadow. The lucky pixels do lie within.
    EXPECT_LT(error(0, kEdge - 5, 0, 25), .01f) << "a plain wall";
    EXPECT_LT(error(98, 104, 10, 15), .05f) << "lucky pixels";
    // Just the two columns that meet at the edge. Blurred into one another, both would be .6
    // instead of 1 and .2, an error of (.4 + 2) / 2 = 1.2.
    EXPECT_LT(error(kEdge - 1, kEdge + 1, 0, 25), .1f) << "the shadow's edge";
    EXPECT_LT(error(0, kEdge - 5, 35, 60), .08f) << "folds";
}

}  // namespace
}  // namespace engine
