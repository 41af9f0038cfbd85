/*
 * Measures the light in rendered rooms: how bright walls, corners, the floor under a table and the
 * top of a wall come out, and whether a moving camera agrees with a resting one. The fixture opens
 * a furnished room before each test, and most checks aim the camera and read pixels from a small
 * picture. Two tests look instead at the camera's effects and at the updates that reflections ask
 * for.
 */
#include "app/editor/PlanOfRooms.h"
#include "app/editor/RunningHome.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Device.h"
#include "engine/render/Drawing.h"

namespace app {
namespace {

// A white room of 4 m x 4 m with a grey floor and a dining table in its middle.
class LightOfHomes : public Drawing {
protected:
    LightOfHomes() {
        home.emplace();
        home->Open(PlanOfRooms());
        home->Change([] {
            TheRoom().Floor()->SetMaterial(Make<MaterialData>(Color(.6f, .6f, .6f)));
            const auto table = FurnitureCatalog::GetFurnitureById("761")->DefaultVariation()->CreateFurniture();
            table->SetPosition({2, 2});
            TheRoom().Floor()->Furniture().Add(table);
        });
    }
    // The home has to be closed before the base class takes down what it was drawn with; as a
    // plain member it would live until after that.
    void TearDown() override {
        home.reset();
        Drawing::TearDown();
    }

    static Room& TheRoom() { return *RunningHome::FirstLevel().Rooms()[0]; }
    // Of 255, in a picture from there.
    float Brightness(Vec3 from, Vec3 at) {
        home->Look(from, at);
        const Color color = home->Eye().TakePicture(96, 96)->PixelAt(48, 48);
        // The middle pixel shows the point looked at. Three channels of 1 give 3 * 85 = 255, so
        // this is their mean on a scale of 255.
        return (color.r + color.g + color.b) * 85;
    }

    std::optional<RunningHome> home;
};

TEST_F(LightOfHomes, WallsAreWhiteCornersReadAndFurnitureStandsOnItsShadow) {
    const Vec3 eye{2, 1.6f, 2};
    for (const Vec3 way : {kForward, -kForward, kRight, -kRight}) {
        const float wall = Brightness(eye, eye + way);
        EXPECT_GT(wall, 222) << way.x << " " << way.z;
        // Adding the direction to the side turns the view by 45 degrees, from the middle of a
        // square room straight into a corner.
        EXPECT_LT(Brightness(eye, eye + way + glm::cross(kUp, way)), wall - 6) << way.x << " " << way.z;
    }
    // From the same place, the floor under the table must be at least 15% darker than the open
    // floor in front of it.
    EXPECT_LT(Brightness({2, .5f, .4f}, {2, 0, 2}), Brightness({2, .5f, .4f}, {2, 0, .7f}) * .85f);
    EXPECT_LT(Brightness({2, 9, .1f}, {2, 3, 0}), 140) << "the top of a wall";
}

TEST_F(LightOfHomes, AMovingCameraSeesItAsBright) {
    home->Look({.5f, 1.6f, .5f}, {3, .8f, 3});
    const auto mean = [&](bool isResting) {
        home->Eye().isSmooth = isResting;  // else only the first sample is taken
        const auto picture = home->Eye().TakePicture(256, 192);
        float sum = 0;
        for (int y = 0; y < 192; y++)
            for (int x = 0; x < 256; x++) sum += picture->PixelAt(x, y).g;
        return sum * 255 / (256 * 192);
    };
    EXPECT_NEAR(mean(false), mean(true), 2.5f);
}

// As when the whole home is turned on a slow machine, which then draws coarser pictures.
TEST_F(LightOfHomes, WallsHaveNoSpecklesWhileTheCameraMoves) {
    home->Look({3.5f, 8, -1.5f}, {2, 0, 2});
    const auto take = [&](bool isResting) {
        home->Eye().isSmooth = isResting;
        return home->Eye().TakePicture(400, 300);
    };
    const auto moving = take(false), resting = take(true);
    int darker = 0;
    for (int y = 0; y < 300; y++)
        for (int x = 0; x < 400; x++) {
            const float white = resting->PixelAt(x, y).g;
            // Only pixels that are nearly white at rest count, and only if they are more than .04,
            // about 10 of 255, darker in motion. The limit of 300 is a quarter of a percent of the
            // 120,000 pixels.
            darker += white > .86f && moving->PixelAt(x, y).g < white - .04f;
        }
    EXPECT_LT(darker, 300);
}

TEST_F(LightOfHomes, TheCameraHasTheEffectsThatTheDeviceBears) {
    EXPECT_TRUE(home->Eye().hasAmbientOcclusion && home->Eye().isSmooth);
    // The home is closed before the kind changes and opened anew after it, so that its camera is
    // set up for a phone. The kind outlives the test, hence the way back to a desktop at the end.
    home.reset();
    Device::SetKind(Device::Kind::Phone);
    home.emplace();
    home->Open(PlanOfRooms());
    EXPECT_FALSE(home->Eye().hasAmbientOcclusion);
    Device::SetKind(Device::Kind::Desktop);
}

TEST_F(LightOfHomes, ANewFinishIsReflected) {
    // Summed over the probes, because it doesn't matter which of them asks for a new picture.
    const auto requests = [] {
        int sum = 0;
        for (const ReflectionProbe* probe : ReflectionProbe::All()) sum += probe->Requests();
        return sum;
    };
    const int before = requests();
    home->Change(
        [] { RunningHome::FirstLevel().Walls()[0]->Front()->SetMaterial(Make<MaterialData>(Color(1, 0, 0))); });
    EXPECT_GT(requests(), before);
}

}  // namespace
}  // namespace app
