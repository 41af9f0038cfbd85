/*
 * Builds small scenes, has them drawn and checks colours at chosen places of the result. A
 * camera's TakePicture gives a picture of a size one asks for, while Frame::Run and
 * Graphics::TakeScreenshot go through the window; several tests look both ways. Places are mostly
 * fractions of width and height, and the numbers fit a plan view 2 units high, so that in a 64 by
 * 48 picture 24 pixels make a unit. Daylight, the mouse and the running renderer are reached
 * through global calls, so a change to them reaches beyond the objects a test holds.
 */
#include <malloc.h>

#include <algorithm>
#include <ctime>
#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Drawing.h"
#include "engine/render/Gpu.h"
#include "engine/render/GpuCamera.h"
#include "engine/render/GpuCrowd.h"
#include "engine/render/GpuMirror.h"
#include "engine/render/Lighting.h"

namespace engine {
namespace {

// Limits further down rest on these values: red is .78 in r and .12 in g, paper is .63 in all
// three channels, and the wall is dark, .26 on average.
const Color kWall = Color::Bytes(57, 67, 77), kRed = Color::Bytes(200, 30, 40), kPaper = Color::Bytes(160, 160, 160);

TEST_F(Drawing, UnlitMaterialsShowTheirExactColours) {
    Camera& camera = PlanCamera();
    Tile({0, 0, 0}, 3, Painted("Unlit/Color", kWall.WithAlpha(0)));  // its alpha means nothing
    Tile({.6f, 1, .5f}, .5f, Painted("StandardDoubleSide", kRed));
    // Two texels, dark on the left and yellow on the right; without blending each half of the tile
    // is one flat colour. The tile's middle at x = -.5 falls at .5 - .5 / 2.667 = .31 of the
    // width, so the places .25 and .38 below lie in different halves.
    auto striped = Make<Texture>(2, 1, std::vector<uint8_t>{10, 20, 30, 255, 240, 250, 5, 255});
    striped->filter = Texture::Filter::Point;
    auto material = Make<Material>("Unlit/Texture");
    material->SetMainTexture(striped);
    Tile({-.5f, 1, 0}, .5f, material);
    const auto picture = camera.TakePicture(64, 48);
    EXPECT_TRUE(Shows(*picture, .5f, .1f, Color::Bytes(57, 67, 77)));
    EXPECT_TRUE(Shows(*picture, .25f, .5f, Color::Bytes(10, 20, 30)));
    EXPECT_TRUE(Shows(*picture, .38f, .5f, Color::Bytes(240, 250, 5)));
    // The window shows the same.
    Frame::Run();
    EXPECT_TRUE(Shows(*Graphics::TakeScreenshot(), .5f, .1f, Color::Bytes(57, 67, 77)));
}

TEST_F(Drawing, CamerasSeeTheirLayersOnly) {
    // More masks than the graphics library has bits for.
    Camera& camera = PlanCamera();
    for (int layer = 0; layer < 12; layer++) {
        // Each tile lies .1 higher than the one before and would cover it, so a low layer's colour
        // shows only if the higher tiles were left out.
        auto& tile = Tile({0, float(layer) * .1f, 0}, 3, Painted("Unlit/Color", Color::Bytes(layer * 10, 0, 0)));
        tile.Owner().SetLayer(layer);
    }
    for (int layer = 0; layer < 12; layer++) {
        // No tile is on layer 31, so its bit changes nothing in the picture, but it gives each of
        // the twelve masks a second bit.
        camera.mask = 1u << layer | 1u << 31;
        EXPECT_TRUE(Shows(*camera.TakePicture(4, 4), .5f, .5f, Color::Bytes(layer * 10, 0, 0)));
    }
}

// Twenty rounds add ten tiles each. All lie in the same place, so the picture that is due stays
// the same: red in the middle, background in the corner.
TEST_F(Drawing, GrowingScenesKeepTheirBackground) {
    Camera& camera = PlanCamera();
    camera.background = kWall, camera.isSmooth = false;
    const auto material = Painted("Unlit/Color", kRed);
    for (int count = 0; count < 200; count += 10) {
        for (int i = 0; i < 10; i++) Tile({0, 0, 0}, .5f, material);
        const auto picture = camera.TakePicture(8, 6);
        EXPECT_TRUE(Shows(*picture, .1f, .1f, kWall)) << count;
        EXPECT_TRUE(Shows(*picture, .5f, .5f, kRed)) << count;
    }
}

// Each with a material of its own, which is all that the graphics library could bear of so many.
TEST_F(Drawing, ThousandsOfThingsAreDrawn) {
    Camera& camera = PlanCamera();
    camera.isSmooth = false, camera.hasAmbientOcclusion = true;
    // A hundred columns from x = -1 to .98 and sixty rows from z = -.9 to .87, so all of them are
    // in view and none can be left out for lying outside.
    for (int i = 0; i < 6000; i++)
        Tile({float(i % 100 - 50) * .02f, 0, float(i / 100 - 30) * .03f}, .02f, Painted("Unlit/Color", kWall));
    // Starts once the six thousand stand, so it covers the last tile and the picture: not one line
    // may be logged there.
    const LogCapture log;
    Tile({0, 1, 0}, .5f, Painted("Unlit/Color", kRed));
    EXPECT_TRUE(Shows(*camera.TakePicture(64, 48), .5f, .5f, kRed));
    EXPECT_TRUE(log.Lines().empty());
}

// Which parts are left out beyond Gpu::MostParts() depends on how large they appear to the camera.
// The paper tile is added last, yet it is the largest, so it must be among the chosen and cover
// the wall tiles, which lie lower.
TEST_F(Drawing, OfMoreThanThereIsRoomForTheLargestAreDrawn) {
    Camera& camera = PlanCamera();
    camera.isSmooth = false;
    const auto material = Painted("Unlit/Color", kWall);
    for (int i = 0; i < Gpu::MostParts() + 100; i++) Tile({0, -1, 0}, 1, material);
    MeshRenderer& small = Tile({100, 0, 0}, .01f, Painted("Unlit/Color", kRed));
    Tile({0, 0, .5f}, 1.5f, Painted("Unlit/Color", kPaper));
    const LogCapture log;
    EXPECT_TRUE(Shows(*camera.TakePicture(64, 48), .5f, .7f, kPaper));
    EXPECT_EQ(log.Count(Log::Channel::Warning), 1);
    // From near, the small one is large.
    camera.Owner().SetPosition({100, 10, 0}), camera.orthographicSize = .004f;
    // The view is now .008 high and the tile .01 wide, so it fills the middle although the first
    // picture had no use for it. The choice must follow the camera.
    EXPECT_TRUE(Shows(*camera.TakePicture(64, 48), .5f, .5f, kRed));
    small.SetSharedMaterial(Painted("Unlit/Color", kPaper));
    EXPECT_TRUE(Shows(*camera.TakePicture(64, 48), .5f, .5f, kPaper));
    // Three pictures were taken with too many parts, and the warning is still the one from the
    // first.
    EXPECT_EQ(log.Count(Log::Channel::Warning), 1);
}

TEST_F(Drawing, OfTooMuchASlowWindowShowsLessThanAPicture) {
    Camera& camera = PlanCamera();
    camera.isSmooth = false;
    const auto material = Painted("Unlit/Color", kWall);
    std::vector<const GpuObject*> tiles;
    for (int i = 0; i < Gpu::MostParts() + 100; i++)
        tiles.push_back(static_cast<GpuObject*>(Tile({0, -1, 0}, i == 0 ? 2 : 1, material).mirror.Get()));
    // Counts the tiles whose group is that of the first. The first is twice as large as the
    // others, so it is among the chosen at either limit, and its group stands for being shown.
    const auto shown = [&] { return std::ranges::count(tiles, tiles[0]->group, &GpuObject::group); };
    // GpuCrowd::Show is called here without a frame or a picture around it, so the new tiles must
    // first be brought up to date by hand.
    Kept::UpdateAll();
    GpuCrowd::Show({&camera}, .5);
    EXPECT_EQ(shown(), Gpu::MostParts());
    std::this_thread::sleep_for(std::chrono::milliseconds(600));  // for so long a choice holds
    // With .5 the full number was shown, with 2 it is half: a low value doesn't raise the limit, a
    // high one lowers it.
    GpuCrowd::Show({&camera}, 2);
    EXPECT_EQ(shown(), Gpu::MostParts() / 2);
    // A picture that code asks for isn't held to the window's smaller number, and it gets the full
    // choice at once, without the wait above.
    camera.TakePicture(8, 6);
    EXPECT_EQ(shown(), Gpu::MostParts());
}

TEST_F(Drawing, ABackgroundKeepsItsAlpha) {
    Camera& camera = PlanCamera();
    Tile({0, 0, 0}, 1, Painted("Unlit/Color", kRed));
    Tile({1, 0, 0}, .5f, Painted("Sprites/Default", kRed.WithAlpha(.5f)));
    // Over a background of alpha 0 the half transparent sprite keeps its full red and gives alpha
    // .5; it isn't darkened towards the black beneath. Over opaque white the result is halfway
    // between red and white, which is what an empty Color stands for.
    const struct {
        Color background, blended;
    } cases[] = {{{0, 0, 0, 0}, kRed.WithAlpha(.5f)}, {{1, 1, 1, 1}, Mix(kRed, {}, .5f)}};
    for (const auto& each : cases) {
        camera.background = each.background;
        const auto picture = camera.TakePicture(64, 48);
        EXPECT_TRUE(Shows(*picture, .1f, .1f, each.background));
        EXPECT_TRUE(Shows(*picture, .5f, .5f, kRed));
        // The sprite's middle at x = 1 falls at .5 + 1 / 2.667 = .875 of the width.
        EXPECT_TRUE(Shows(*picture, .87f, .5f, each.blended));
    }
}

// Mean of the three colour channels, without alpha. The fractions must stay below 1: .98 of 64
// pixels is column 62, but 1 would be column 64, one past the last.
float Brightness(const Texture& picture, float x, float y) {
    const Color color = picture.PixelAt(int(x * float(picture.Width())), int(y * float(picture.Height())));
    return (color.r + color.g + color.b) / 3;
}

TEST_F(Drawing, SurfacesShowTheRightSideHoweverTheyAreMirrored) {
    Camera& camera = PlanCamera();
    camera.background = kWall;
    const auto paper = Painted("Standard", kPaper);  // one side only
    // The sun stands in the east: what leans that way is brighter.
    Daylight::OfScene().sunDirection = {-1, -1, 0};
    // The last four scales mirror an odd number of axes, which reverses the order in which a
    // triangle's corners are seen. With a one-sided material, a renderer that ignored this would
    // drop the tiles.
    for (const Vec3 scale : {Vec3(1), Vec3(-1, 1, 1), Vec3(1, -1, 1), Vec3(1, 1, -1), Vec3(-1, -1, -1)}) {
        auto mirrored = SceneObject::Create("Mirrored");
        mirrored->SetLocalScale(scale);
        const auto add = [&](Vec3 place, Vec3 lean) {
            MeshRenderer& tile = Tile(place, .6f, paper);
            // Place and lean were multiplied by the scale beforehand and the parent multiplies by
            // it again. As each factor is 1 or -1, the two cancel: for (-1, 1, 1) the place -.7
            // becomes .7 locally and -.7 in the world. So the same picture is due for every scale.
            tile.Owner().SetParent(mirrored.Get(), false);
            tile.Owner().SetLocalRotation(LookRotation(-lean * scale, {0, 0, 1}));  // the quad looks along -z
        };
        add(Vec3(-.7f, 0, 0) * scale, {-1, 1, 0});
        add(Vec3(.7f, 0, 0) * scale, {1, 1, 0});
        const auto picture = camera.TakePicture(64, 48);
        const float west = Brightness(*picture, .24f, .5f), east = Brightness(*picture, .76f, .5f);
        // The background has a brightness of (57 + 67 + 77) / 3 / 255 = .26, so a missing tile
        // fails here. The next check fails if the tile is there but is lit as if it leaned the
        // other way.
        EXPECT_GT(west, .3f) << "for scale " << scale.x << ' ' << scale.y << ' ' << scale.z;
        EXPECT_GT(east, west + .1f) << "for scale " << scale.x << ' ' << scale.y << ' ' << scale.z;
        // The tiles are its children and go with it; otherwise they would still lie in the next
        // round's picture.
        mirrored->Destroy();
    }
}

TEST_F(Drawing, LightComesFromWhereItShould) {
    Camera& camera = PlanCamera();
    // Two tiles that lean away from each other, as a roof does.
    auto roof = SceneObject::Create("Roof");
    for (const float side : {-1.f, 1.f}) {
        SceneObject& tile = Tile({side * .6f, 0, 0}, .5f, Painted("StandardDoubleSide", kPaper)).Owner();
        // The quad faces its own -z, so looking towards (-side, -1, 0) makes the tile face up and
        // outwards.
        tile.SetRotation(LookRotation({-side, -1, 0}, {0, 0, 1}));
        tile.SetParent(roof.Get());
    }
    auto object = SceneObject::Create("Lamp");
    auto* lamp = object->Add<Light>();
    lamp->color = Color::Bytes(255, 190, 190), lamp->intensity = 2;
    Daylight& daylight = Daylight::OfScene();
    const auto picture = [&] { return camera.TakePicture(64, 48); };
    for (const float turn : {0.f, 90.f, 180.f, 270.f}) {
        roof->SetRotation(FromEuler(0, turn, 0));
        const Vec3 to = roof->Rotation() * kRight;
        const auto contrast = [&] {
            // The tiles stand .6 from the middle of a view 2.667 wide and 2 high: .6 / 2.667 =
            // .225 and .6 / 2 = .3. One sample hits the tile that leans the way of "to", the other
            // its opposite, so the difference is positive when the light comes from there.
            const Vec2 at = Vec2(to.x, to.z) * Vec2(.225f, .3f);
            const auto taken = picture();
            return Brightness(*taken, .5f + at.x, .5f + at.y) - Brightness(*taken, .5f - at.x, .5f - at.y);
        };
        // The sun, and the bright side of the sky behind it.
        lamp->SetEnabled(false);
        // Assigned through a reference, so the scene's own daylight is reset, with the sun and the
        // surroundings that the turn before has changed. sunDirection is the way the light
        // travels, hence the minus: the sun stands on the side of "to".
        daylight = {}, daylight.sunDirection = -to - kUp * .6f;
        EXPECT_GT(contrast(), .1f) << turn;
        // The sky alone makes a far weaker difference, so .02 is enough here. The sun stays at 0
        // for the lamps below.
        daylight.sun = 0;
        EXPECT_GT(contrast(), .02f) << turn;
        // A lamp, whatever the sky does.
        lamp->SetEnabled(true);
        // Place matters to a point light and direction to a directional one, so both are set
        // before the loop over the kinds. The lamp stands over the side it is to light and looks
        // down at the roof.
        object->SetPosition(to * 2.f + kUp * 2.f);
        object->SetRotation(LookRotation(-to - kUp));
        daylight.around = {.05f, .05f, .05f};
        for (const auto kind : {Light::Kind::Directional, Light::Kind::Point})
            for (const Vec3 sun : {to, -to, Vec3(to.z, 0, to.x)}) {
                // This moves the bright part of the sky opposite to the lamp, then to its side,
                // then across. The lamp must outweigh each.
                lamp->kind = kind, daylight.sunDirection = sun - kUp;
                EXPECT_GT(contrast(), .1f) << "lamp " << int(kind) << ", " << turn << ", sun " << sun.x << ' ' << sun.z;
            }
    }
}

TEST_F(Drawing, AProbeShowsMetalWhatStandsAroundIt) {
    // Four coloured walls, and in the middle a mirror that leans towards one after the other.
    const Color walls[] = {kRed, Color::Bytes(30, 180, 40), Color::Bytes(40, 60, 200), Color::Bytes(220, 200, 30)};
    Camera& camera = PlanCamera();
    for (int i = 0; i < 4; i++) {
        // Eight wide and four from the middle, the walls close into a square. Each faces its own
        // -z, back to the middle it was moved away from.
        MeshRenderer& wall = Tile({0, 0, 0}, 8, Painted("Unlit/Color", walls[i]));
        wall.Owner().SetRotation(FromEuler(0, float(i) * 90, 0));
        wall.Owner().SetPosition(wall.Owner().Forward() * 4.f);
    }
    auto metal = Painted("StandardDoubleSide", {});
    // White, fully metallic and fully smooth, the tile has no colour of its own and gives back
    // what it reflects.
    metal->SetFloat("_Metallic", 1), metal->SetFloat("_Glossiness", 1);
    SceneObject& mirror = Tile({0, 0, 0}, 1, metal).Owner();
    auto* probe = SceneObject::Create("Probe")->Add<ReflectionProbe>();
    Daylight::OfScene().sun = 0;
    for (const Vec3 sun : {Vec3(1, -1, 0), Vec3(.3f, -1, .8f)}) {
        Daylight::OfScene().sunDirection = sun;
        probe->Request();
        Graphics::TakeScreenshot();  // waits for them
        for (int i = 0; i < 4; i++) {
            // The tile's normal is halfway between up and the direction d of wall i. A view
            // straight down is thrown to the side by it: -up + (d + up) = d, so the middle pixel
            // shows that wall.
            mirror.SetRotation(LookRotation(-(FromEuler(0, float(i) * 90, 0) * kForward) - kUp));
            const Color seen = camera.TakePicture(16, 12)->PixelAt(8, 6);
            const auto difference = [&](Color wall) {
                return glm::length(Vec3(seen.r - wall.r, seen.g - wall.g, seen.b - wall.b));
            };
            // The two closest colours, red and yellow, are .67 apart, so being within .2 of one
            // wall rules out the others.
            EXPECT_LT(difference(walls[i]), .2f)
                << i << ": " << seen.r * 255 << ' ' << seen.g * 255 << ' ' << seen.b * 255;
        }
    }
}

// The second probe is made after the first was destroyed and the walls were repainted. If it were
// given the pictures kept for the first, the metal would still show red, which is .89 away from
// the green that is due.
TEST_F(Drawing, AProbeInPlaceOfAnotherTakesItsOwnPictures) {
    const auto paint = Painted("Unlit/Color", kRed), metal = Painted("StandardDoubleSide", {});
    metal->SetFloat("_Metallic", 1), metal->SetFloat("_Glossiness", 1);
    Camera& camera = PlanCamera();
    for (int i = 0; i < 4; i++) {
        SceneObject& wall = Tile({0, 0, 0}, 8, paint).Owner();
        wall.SetRotation(FromEuler(0, float(i) * 90, 0));
        wall.SetPosition(wall.Forward() * 4.f);
    }
    Tile({0, 0, 0}, 1, metal).Owner().SetRotation(LookRotation(-kForward - kUp));
    for (const Color color : {kRed, Color::Bytes(30, 180, 40)}) {
        paint->SetMainColor(color);
        const auto probe = SceneObject::Create("Probe");
        probe->Add<ReflectionProbe>()->Request();
        Graphics::TakeScreenshot();
        const Color seen = camera.TakePicture(16, 12)->PixelAt(8, 6);
        EXPECT_LT(glm::length(Vec3(seen.r - color.r, seen.g - color.g, seen.b - color.b)), .25f);
        probe->Destroy();
    }
}

TEST_F(Drawing, AScreenshotIsFineAlsoWhenItWaitedForReflections) {
    auto eye = SceneObject::Create("Eye");
    eye->SetTag("MainCamera");
    auto* camera = eye->Add<Camera>();
    for (int i = 0; i < 4; i++) {  // while pictures are slow and all moves, they are coarse
        eye->SetPosition({float(i), 0, 0});
        Frame::Run(.1f);
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    }
    SceneObject::Create("Probe")->Add<ReflectionProbe>()->Request();
    const auto picture = Graphics::TakeScreenshot();
    // Equal widths mean that the camera's picture was drawn at the full size of the window. The
    // wait for reflections comes between the coarse frames and the screenshot, and must not let a
    // coarse picture through.
    EXPECT_EQ(Kept::Of<GpuCamera>(*camera).Shown().Width(), picture->Width());
}

TEST_F(Drawing, APlanWaitsForNoReflections) {
    auto eye = SceneObject::Create("Eye");
    eye->SetTag("MainCamera");
    auto* camera = eye->Add<Camera>();
    SceneObject::Create("Probe")->Add<ReflectionProbe>()->Request();
    Lighting::UpdateProbe(0);  // one is on its way now
    camera->isOrthographic = true;
    // The request is still unfinished, yet the answer is false while the main camera is
    // orthographic. Setting it back lets the screenshot finish the work, after which nothing is
    // left to do.
    EXPECT_FALSE(Lighting::UpdateProbe(0));
    camera->isOrthographic = false;
    Graphics::TakeScreenshot();
    EXPECT_FALSE(Lighting::UpdateProbe(0)) << "taken after it";
}

TEST_F(Drawing, AMirrorShowsWhatStandsBehindTheViewer) {
    auto eye = SceneObject::Create("Eye");
    auto* camera = eye->Add<Camera>();
    camera->clear = Camera::Clear::Color, camera->background = kPaper;
    auto add = [](Vec3 place, Vec3 size, Ref<Material> material) {
        auto box = SceneObject::Create("Box");
        box->SetPosition(place);
        box->SetLocalScale(size);
        box->Add<MeshRenderer>(Mesh::Cube(), std::move(material));
        return box;
    };
    add({0, 0, 2.1f}, {8, 8, .1f}, Painted("Unlit/Color", kWall));  // what the mirror hangs on isn't in the way
    // With the glass at z = 2 the eye at 0 has its reflection at 4, looking back through the wall
    // at 2.1. That wall must be cut from the mirror's picture, or it would cover all that the
    // glass should show.
    const auto glass = add({0, 0, 2}, {2, 1.5f, .02f}, Painted("FX/MirrorReflection", {}));
    add({-1, .5f, -1}, Vec3(.6f), Painted("Unlit/Color", kRed));
    const auto isRed = [](Color color) { return color.r > .7f && color.g < .2f; };
    // Behind the glass it stands at z = 5: up and to the left, as it does behind the viewer.
    for (const float turn : {0.f, 90.f, 180.f}) {  // however the glass itself is turned
        glass->SetRotation(FromEuler(0, 0, turn));
        const auto picture = camera->TakePicture(64, 48);
        // Half the field of view is 30 degrees, so at distance 5 the picture spans 5 * 2 * .577 =
        // 5.77 in height and 64 / 48 of that in width. The box, 1 to the left and .5 up, comes .13
        // and .087 from the middle: pixel 23, 28.
        const float x = 1 / 5.f / (2 * std::tan(ToRadians(30)) * 64 / 48), y = .5f / 5 / (2 * std::tan(ToRadians(30)));
        const auto at = [&](float right, float up) {
            return picture->PixelAt(int(64 * (.5f + right)), int(48 * (.5f + up)));
        };
        EXPECT_TRUE(isRed(at(-x, y))) << turn;
        // The other three corners catch a picture that is flipped or that turns with the glass.
        EXPECT_FALSE(isRed(at(x, y)) || isRed(at(-x, -y)) || isRed(at(x, -y))) << turn;
        EXPECT_GT(at(x, y).r, .5f) << "the background, not the wall";
    }
}

TEST_F(Drawing, SmallMirrorsAreRightWhenAllIsStill) {
    auto* camera = SceneObject::Create("Eye")->Add<Camera>();
    camera->clear = Camera::Clear::Color, camera->background = kPaper;
    const auto add = [](Vec3 place, Vec3 size, Ref<Material> material) {
        auto box = SceneObject::Create("Box");
        box->SetPosition(place);
        box->SetLocalScale(size);
        box->Add<MeshRenderer>(Mesh::Cube(), std::move(material));
    };
    // Two large mirrors at the sides and a small one in the middle. The largest are served first,
    // so the small one is what can lag behind.
    for (const float x : {-1.f, 0.f, 1.f})
        add({x, 0, 2}, {x == 0 ? .3f : .9f, x == 0 ? .3f : 2.f, .02f}, Painted("FX/MirrorReflection", {}));
    const auto behind = Painted("Unlit/Color", kWall);
    add({0, 0, -2}, {20, 20, .1f}, behind);
    for (const Color color : {kWall, kPaper, kRed}) {  // one change after the other, as while something moves
        behind->SetMainColor(color);
        Frame::Run();
    }
    // Nothing has changed since the last frame, which left the wall red. The middle pixel lies on
    // the small mirror, so an older picture of it would show there as wall or paper; paper has .63
    // in r and fails the limit of .7.
    const Color seen = Graphics::TakeScreenshot()->PixelAt(32, 24);
    EXPECT_GT(seen.r, .7f);
    EXPECT_LT(seen.g, .2f);
}

TEST_F(Drawing, HiddenMirrorsTakeNoPictures) {
    auto* camera = SceneObject::Create("Eye")->Add<Camera>();
    MeshRenderer* last = nullptr;
    for (const float x : {-.5f, .5f}) {
        auto glass = SceneObject::Create("Glass");
        glass->SetPosition({x, 0, 2});
        glass->SetLocalScale({.4f, .4f, .01f});
        last = glass->Add<MeshRenderer>(Mesh::Cube(), Painted("FX/MirrorReflection", {}));
    }
    for (const ShadowMode mode : {ShadowMode::Only, ShadowMode::On}) {
        last->SetShadows(mode);
        camera->TakePicture(64, 48);
        // Given 1 as its last argument, DrawSome is to answer kMost while one glass is visible,
        // and something else once both are. A glass that is there for its shadow alone doesn't
        // count.
        const bool isOneAll = GpuMirror::DrawSome(*camera, 48, 0, 1) == GpuMirror::kMost;
        EXPECT_EQ(isOneAll, mode == ShadowMode::Only);
    }
}

// Measured in processor time, so that other programs don't count.
TEST_F(Drawing, SlowPicturesKeepNobodyWaiting) {
    auto* camera = SceneObject::Create("Eye")->Add<Camera>();
    camera->isSmooth = false;
    // Many triangles, each too small to cost anything but its corners.
    auto fine = Make<Mesh>();
    fine->parts.resize(1);
    // Every three corners start from one point of a 200 by 200 grid and are moved by .0001 along
    // x, y and z in turn, which makes 50,000 tiny triangles. A row takes 600 corners and there are
    // 250 rows, so the last 50 fall on the first ones again.
    for (uint32_t i = 0; i < 150'000; i++) {
        fine->positions.push_back(Vec3(float(i / 3 % 200) / 200, float(i / 600 % 200) / 200, 0) - .5f);
        fine->positions.back()[int(i % 3)] += .0001f;
        fine->parts[0].push_back(i);
    }
    fine->normals.assign(fine->positions.size(), -kForward);
    const auto material = Painted("Unlit/Color", kWall);
    // Sets a colour before each frame and gives two amounts of processor time: until the frames
    // returned, and until the engine had also drawn all it was handed. The wait at the start keeps
    // the work of earlier calls out of both.
    const auto workOf = [&](int changes) {
        Gpu::Engine().flushAndWait();
        const clock_t begin = std::clock();
        for (int i = 0; i < changes; i++) {
            material->SetMainColor(i % 2 ? kWall : kRed);
            Frame::Run();
        }
        const clock_t end = std::clock();
        Gpu::Engine().flushAndWait();
        return std::pair(double(end - begin), double(std::clock() - begin));
    };
    // As many as make a picture take far longer than a frame waits for it.
    const double slow = .2 * CLOCKS_PER_SEC;
    double picture = 0;
    // Things stand by turns before and behind the eye, so that the reflections and mirrors added
    // later have much to draw as well. The cost is measured after every sixteen.
    for (int i = 1; i <= 512 && picture < slow; i++) {
        auto thing = SceneObject::Create("Thing");
        thing->SetPosition({0, 0, i % 2 ? 4 : -4});
        thing->SetLocalScale(Vec3(20, 20, 1));
        thing->Add<MeshRenderer>(fine, material);
        // The result of the first run is dropped, so that what new things cost once doesn't count
        // as the price of a picture.
        if (i % 16 == 0) workOf(1), picture = workOf(1).second;
    }
    if (picture < slow) GTEST_SKIP() << "A graphics card draws them";
    // Ten frames that each waited for their picture would cost about ten of them, far above the
    // limit of 4.
    EXPECT_LT(workOf(10).first, 4 * picture) << "frames go on while a picture is drawn";
    SceneObject::Create("Probe")->Add<ReflectionProbe>()->Request();
    EXPECT_LT(workOf(10).first, 4.5 * picture) << "and while reflections are taken";
    for (int i = 0; i < 12; i++) {
        auto glass = SceneObject::Create("Glass");
        glass->SetPosition({float(i % 4) * .5f - .75f, float(i / 4) * .5f - .5f, 3});
        glass->SetLocalScale({.4f, .4f, .01f});
        glass->Add<MeshRenderer>(Mesh::Cube(), Painted("FX/MirrorReflection", {}));
    }
    for (int i = 0; i < 10; i++) workOf(0), Frame::Run();  // until all is still
    // The view and all twelve mirrors could cost up to 13 pictures. The second value is the one to
    // compare, as it includes the drawing that goes on after the frame has returned.
    EXPECT_LT(workOf(1).second, 6 * picture) << "of many mirrors only the largest are right at once";
}

TEST_F(Drawing, APictureGrowsFinerOnceTheHandRestsThoughItStillHoldsTheButton) {
    Camera& camera = PlanCamera();
    Tile({0, 0, 0}, 1, Painted("Unlit/Color", kWall));
    const auto samples = [&] { return Kept::Of<GpuCamera>(camera).Shown().Samples(); };
    Input::MouseDown(MouseButton::Left);
    for (int i = 0; i < 20; i++) {
        // Each frame finds the mouse one pixel further, so the hand isn't at rest.
        Input::MouseMove(Vec2(i + 1, 0));
        Frame::Run();
        Gpu::Engine().flushAndWait();
        ASSERT_LE(samples(), 1) << "what the hand does next would wait for it";
    }
    // The button is still down but nothing moves. At least 2 seconds pass before this gives up:
    // 200 rounds of 10 ms or more.
    for (int i = 0; i < 200 && samples() < 16; i++) {
        Frame::Run();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(samples(), 16);
    // Input is global: without this the button would stay down for whatever runs next in the
    // process.
    Input::Reset();
}

TEST_F(Drawing, ShadowsOnOffOrOnly) {
    Camera& camera = PlanCamera();
    Tile({0, 0, 0}, 3, Painted("StandardDoubleSide", kPaper));
    MeshRenderer& cover = Tile({0, 1, 0}, .5f, Painted("StandardDoubleSide", Color::Bytes(200, 30, 40)));
    Daylight::OfScene().sunDirection = {.8f, -1, 0};  // its shadow falls beside it, to the east
    const auto look = [&](ShadowMode mode) {
        cover.SetShadows(mode);
        const auto picture = camera.TakePicture(64, 48);
        const bool isSeen = picture->PixelAt(32, 24).g < .5f;
        // The light goes .8 east for each unit down and the cover is 1 above the ground, so the
        // shadow's middle is at x = .8, which is .5 + .8 / 2.667 = .8 of the width. The place .2
        // is as far off on the other side, where no shadow falls.
        return std::pair(isSeen, Brightness(*picture, .8f, .5f) < Brightness(*picture, .2f, .5f) - .05f);
    };
    EXPECT_EQ(look(ShadowMode::On), std::pair(true, true));
    EXPECT_EQ(look(ShadowMode::Off), std::pair(true, false));
    EXPECT_EQ(look(ShadowMode::Only), std::pair(false, true));
    // A disabled renderer casts nothing either, whatever its mode says.
    cover.SetEnabled(false);
    EXPECT_EQ(look(ShadowMode::On), std::pair(false, false));
}

TEST_F(Drawing, OnlyWhatIsSeenHasARim) {
    PlanCamera();
    Tile({0, 0, 0}, 3, Painted("Unlit/Color", kRed));
    MeshRenderer& tile = Tile({0, 1, 0}, 1, Painted("Unlit/Color", kWall));
    const Color blue = tile.Owner().Add<Outline>()->color;
    for (const ShadowMode mode : {ShadowMode::On, ShadowMode::Only}) {
        tile.SetShadows(mode);
        for (int i = 0; i < 3; i++) Frame::Run();
        const auto shown = Graphics::TakeScreenshot();
        int rim = 0;
        // Row 24 runs through the middle of the tile and so crosses two of its sides, where a rim
        // would be.
        for (int x = 0; x < 64; x++) rim += std::abs(shown->PixelAt(x, 24).b - blue.b) < .2f;
        EXPECT_EQ(rim > 0, mode == ShadowMode::On) << rim;
    }
}

TEST_F(Drawing, ChangesShowInTheNextPicture) {
    Camera& camera = PlanCamera();
    const auto material = Painted("Unlit/Color", kRed);
    MeshRenderer& tile = Tile({0, 0, 0}, 1, material);
    // Looks at the window and then at a picture of the camera's own, with no Frame::Run by the
    // test, so a change has to reach both by itself. The commas below matter: the change on the
    // left is made before the look on the right.
    const auto expect = [&](Color color) {
        EXPECT_TRUE(Shows(*Graphics::TakeScreenshot(), .5f, .5f, color)) << "in the window";
        EXPECT_TRUE(Shows(*camera.TakePicture(8, 6), .5f, .5f, color));
    };
    expect(kRed);
    material->SetMainColor(kWall), expect(kWall);
    auto picture = Texture::Of(kRed);
    // Colour and texture are multiplied, so the colour becomes white to let the texture's red
    // through.
    material->SetMainColor({}), material->SetMainTexture(picture), expect(kRed);
    picture->SetPixel(0, 0, kWall), expect(kWall);
    picture->Reset(2, 2, std::vector<uint8_t>(16, 255)), expect({});
    // Without its texture the material shows its colour alone, which is still white.
    picture->Destroy(), expect({});
    material->SetMainColor(kRed);
    tile.Owner().SetPosition({5, 0, 0}), expect({0, 0, 0});
    tile.Owner().SetPosition({0, 0, 0}), expect(kRed);
    tile.Owner().SetActive(false), expect({0, 0, 0});
    tile.Owner().SetActive(true), expect(kRed);
    // At a hundredth of its size the tile is .01 wide, while a pixel of a picture 48 high covers 2
    // / 48 = .04, so the middle shows the background. The positions are written directly, which is
    // why Changed() has to follow.
    for (Vec3& position : tile.OwnMesh()->positions) position *= .01f;
    tile.OwnMesh()->Changed(), expect({0, 0, 0});
    tile.SetSharedMesh(Mesh::Quad()), expect(kRed);
    // Mask 2 is the bit of layer 1; the tile comes back when it moves to that layer.
    camera.mask = 2, expect({0, 0, 0});
    tile.Owner().SetLayer(1), expect(kRed);
    tile.Owner().Destroy(), expect({0, 0, 0});
}

TEST_F(Drawing, LinesHaveOneWidthFromEverySide) {
    Camera& camera = PlanCamera();
    auto object = SceneObject::Create("Line");
    auto* line = object->Add<LineRenderer>();
    line->SetSharedMaterial(Painted("Sprites/Default", {}));
    line->SetPoints({{-1, 0, -.5f}, {1, 0, -.5f}, {1, 0, .5f}});
    line->SetWidth(.2f);
    line->SetColors(kRed, kRed);
    for (const float roll : {0.f, 70.f}) {  // about itself
        object->SetRotation(FromEuler(roll, 0, 0));
        // Turning about the object's origin would carry the first stretch of the line away. The
        // shift brings its point (0, 0, -.5) back, so the line turns about that stretch.
        object->SetPosition(Vec3(0, 0, -.5f) - object->Rotation() * Vec3(0, 0, -.5f));
        const auto picture = camera.TakePicture(160, 120);
        int across = 0;
        // Column 60 crosses the first stretch, and stopping at row 60 leaves out the upper half.
        // With 120 pixels for 2 units, a width of .2 makes 12.
        for (int y = 0; y < 60; y++) across += picture->PixelAt(60, y).r > .4f;
        EXPECT_NEAR(across, 12, 1) << roll;
    }
}

TEST_F(Drawing, RenderTexturesServeAsPictures) {
    Camera& camera = PlanCamera();
    MeshRenderer& tile = Tile({0, 0, 0}, 3, Painted("Unlit/Color", kRed));
    camera.target = Make<RenderTexture>(16, 12);
    EXPECT_TRUE(camera.Render());
    EXPECT_TRUE(Shows(*Camera::ReadBack(*camera.target), .5f, .5f, kRed));
    // Seen by another camera, and again after a change, within one frame.
    auto screen = Make<Material>("Unlit/Texture");
    screen->SetMainTexture(camera.target);
    Tile({0, 20, 0}, 3, screen);
    Camera& other = PlanCamera();
    other.Owner().SetPosition({0, 30, 0});
    EXPECT_TRUE(Shows(*other.TakePicture(8, 6), .5f, .5f, kRed));
    tile.OwnMaterial()->SetMainColor(kWall);
    // The test runs no frame between the two pictures, so the second must show the target as just
    // drawn, not as it was read before.
    camera.Render();
    EXPECT_TRUE(Shows(*other.TakePicture(8, 6), .5f, .5f, kWall));
}

TEST_F(Drawing, SeveralCamerasShareTheWindow) {
    Tile({0, 0, 0}, 10, Painted("Unlit/Color", kWall));
    Tile({0, 1, 0}, .5f, Painted("Unlit/Color", kRed)).Owner().SetLayer(3);
    Camera &left = PlanCamera(), &right = PlanCamera(), &over = PlanCamera();
    // Mask 1 is layer 0, the large tile; mask 2 is layer 1, where nothing is, so the right half
    // shows its background. The third camera clears nothing and its depth puts it after the
    // others, so its red tile lies over both halves.
    left.viewport = {0, 0, .5f, 1}, left.mask = 1;
    right.viewport = {.5f, 0, .5f, 1}, right.mask = 2, right.background = kPaper;
    over.mask = 1 << 3, over.clear = Camera::Clear::Nothing, over.depth = 1;
    const auto shown = Graphics::TakeScreenshot();
    EXPECT_TRUE(Shows(*shown, .25f, .1f, kWall));
    EXPECT_TRUE(Shows(*shown, .75f, .1f, kPaper));
    EXPECT_TRUE(Shows(*shown, .5f, .5f, kRed));
    over.SetEnabled(false);
    // The place .48 lies just left of the border, where the red tile was.
    EXPECT_TRUE(Shows(*Graphics::TakeScreenshot(), .48f, .5f, kWall));
}

// What was asked for and not given back. The pages of the process would also grow with a buffer of the graphics
// library, which is asked for once and touched from end to end only after a hundred scenes.
int64_t MegabytesInUse() {
    // uordblks counts blocks within the heap and hblkhd those mapped on their own, as large
    // requests are, so either alone would miss some. The shift by 20 gives whole mebibytes,
    // rounded down.
    const auto memory = mallinfo2();
    return int64_t(memory.uordblks + memory.hblkhd) >> 20;
}

TEST_F(Drawing, AClosedSceneLeavesNoMemoryBehind) {
    int64_t early = 0;
    for (int round = 0; round < 100; round++) {
        Camera& camera = PlanCamera();
        camera.isSmooth = false;
        for (int i = 0; i < 10; i++) {
            auto material = Painted(i % 2 ? "Unlit/Texture" : "StandardDoubleSide", kRed);
            // 256 * 256 pixels of 4 bytes are .25 MB, so ten of them make up most of what a scene
            // holds.
            material->SetMainTexture(Make<Texture>(256, 256));
            MeshRenderer& tile = Tile({float(i), 0, 0}, 1, material);
            tile.Owner().Add<LineRenderer>()->SetPoints({{0, 0, 0}, {1, 1, 1}});
            tile.Owner().Add<Light>();
            if (i == 0) tile.Owner().Add<Outline>();
        }
        Frame::Run();
        camera.TakePicture(16, 12);
        SceneObject::DestroyAll();
        // Taken after DestroyAll and only in the 21st round, so that what is asked for once and
        // kept doesn't count. 79 scenes follow, at 3 MB each.
        if (round == 20) early = MegabytesInUse();
    }
    EXPECT_LT(MegabytesInUse() - early, 10);  // one scene holds 3, so a leak would show as 240
}

// Also: the renderer starts and stops as often as one likes, with the scene standing.
TEST_F(Drawing, AWindowShowsWhatTheCamerasSee) {
    PlanCamera();
    Tile({0, 0, 0}, 10, Painted("Unlit/Color", kWall));
    Graphics::Stop();
    EXPECT_EQ(Graphics::TakeScreenshot(), nullptr);
    auto window = Window::Open("Window", 80, 60);
    ASSERT_TRUE(window);
    ASSERT_TRUE(Graphics::Start(*window));
    for (const int width : {80, 100}) {
        window->Resize(width, 60);
        // This frame lets the renderer follow the new size. The places near the edges show that
        // the picture fills it: at 100 wide, .98 is column 98, which the first size didn't have.
        Frame::Run();
        const auto shown = Graphics::TakeScreenshot();
        EXPECT_EQ(shown->Width(), width);
        EXPECT_TRUE(Shows(*shown, .02f, .5f, kWall));
        EXPECT_TRUE(Shows(*shown, .98f, .98f, kWall));
    }
    // Stopped while the window it draws to still exists, as that one closes with the end of the
    // test. The scene made before the first stop must then show in theWindow again.
    Graphics::Stop();
    theWindow->Update();
    ASSERT_TRUE(Graphics::Start(*theWindow));
    EXPECT_TRUE(Shows(*Graphics::TakeScreenshot(), .5f, .5f, kWall));
}

}  // namespace
}  // namespace engine
