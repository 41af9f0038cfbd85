/*
 * Takes the pictures that are exported, shared or kept of a home and checks their size, their
 * content and that taking them leaves no trace. Tests open a home, change it if need be, and ask
 * ScreenshotController, Screenshot or PlanPicture for textures. These are then compared byte by
 * byte, or by counting pixels of some kind where small differences are allowed. What is on screen
 * matters throughout: many of the calls take no level or room and show the one in view, so
 * GoUpstairs changes what they return.
 */
#include <malloc.h>

#include <cstdlib>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/RunningHome.h"
#include "app/editor/export/PlanPicture.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/scene/Layers.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/session/Screenshot.h"
#include "app/shell/AppScreen.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Regex.h"
#include "engine/render/Drawing.h"
#include "support/KeepPicture.h"
#include "support/Wished.h"

namespace app {
namespace {

using Shots = ScreenshotController;

class PlanPictures : public Drawing {
protected:
    // Asks for the level in view at each call, so the same index means another room after
    // GoUpstairs. An index beyond the level's rooms throws.
    static AbstractRoomController& Shown(int index) {
        return *BaseEditorView::ViewLevel()->Rooms().All<AbstractRoomController>().at(size_t(index));
    }
    // The flat of five rooms, and a smaller storey on it.
    static Ref<Project> House() {
        const auto house = PackagedHome("Tutorial");
        const Ref<Level> upper = PackagedHome("Corner1")->building->Levels()[0];
        house->building->Levels().Add(upper);
        return house;
    }
    static void GoUpstairs() {
        const auto& levels = ProjectController::Instance()->project->building->Levels();
        BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(levels[1]));
        // Until this has run, the scene may still be that of the storey below.
        RunningHome::Load();
    }
    // No picture counts as 0 x 0, so that a check of the size fails with numbers instead of
    // crashing.
    static glm::ivec2 SizeOf(const Ref<Texture>& picture) {
        return picture ? glm::ivec2(picture->Width(), picture->Height()) : glm::ivec2(0);
    }
    // How many pixels are such.
    static int Count(const Texture& picture, bool (*is)(const uint8_t* rgb)) {
        // A pixel takes four bytes, and the test gets a pointer to its red one. It is a plain
        // function pointer, so a lambda given here can't capture anything.
        int count = 0;
        for (size_t at = 0; at < picture.Pixels().size(); at += 4) count += is(&picture.Pixels()[at]);
        return count;
    }
    // Greys have as much red as blue and give 0, while pure red gives 255.
    static bool IsColourful(const uint8_t* c) { return std::abs(c[0] - c[2]) > 40; }
    static bool HasWhiteEdge(const Texture& picture) {
        const int right = picture.Width() - 1, top = picture.Height() - 1;
        bool isWhite = true;
        // Opposite edges are added up: two white pixels give 2, and a sum above 1.98 needs both
        // above .98. A white one facing one of .9 gives 1.9 and fails.
        for (int x = 0; x <= right; x++) isWhite &= picture.PixelAt(x, 0).r + picture.PixelAt(x, top).r > 1.98f;
        for (int y = 0; y <= top; y++) isWhite &= picture.PixelAt(0, y).r + picture.PixelAt(right, y).r > 1.98f;
        return isWhite;
    }
    // All that is seen of the home, and on which layer it lies.
    static std::vector<std::pair<std::string, int>> Drawn() {
        std::vector<std::pair<std::string, int>> all;
        for (const Renderer* each : ProjectController::Instance()->building->Owner().GetAllBelow<Renderer>(false))
            if (each->IsActive() && each->Shadows() != ShadowMode::Only)
                all.emplace_back(each->Owner().Name(), each->Owner().Layer());
        // The order of the scene's objects doesn't count, and the comparison of two such lists
        // needs them sorted.
        std::ranges::sort(all);
        return all;
    }
};

TEST_F(PlanPictures, ThePlanIsTheSameFromEveryViewWhichStaysAsItWas) {
    RunningHome home("Tutorial");
    home.View(Shown(1).GetRoom());
    const auto drawn = Drawn();
    const auto from3D = Shots::GetFloorPlan2DScreenshotWithFurniture();
    ASSERT_EQ(SizeOf(from3D).y, 1296);
    EXPECT_TRUE(HasWhiteEdge(*from3D));
    // The picture in feet may have to change the unit of the whole app while it is drawn, so the
    // user's own unit is noted first.
    const auto unit = GuiUtils::UsedUnit();
    const auto measured = Shots::GetArchitecturalScreenshotFeets();
    ASSERT_EQ(SizeOf(measured).y, 1620);
    EXPECT_EQ(Count(*measured, IsColourful), 0);
    EXPECT_EQ(GuiUtils::UsedUnit(), unit);
    EXPECT_FALSE(*EditorHelper::isDesignProject2D);
    decltype(Drawn()) changed;
    // Collects what is only in one of the two lists, so a failure names just the objects that
    // appeared, vanished or changed their layer.
    std::ranges::set_symmetric_difference(Drawn(), drawn, std::back_inserter(changed));
    EXPECT_EQ(changed, decltype(changed)());

    App::CurrentScreen()->SetCurrentView("Plan2DView");
    home.View(Shown(2).GetRoom());
    // The second picture is taken under conditions as unlike the first as possible: from the plan,
    // with another room in view and while walls are being drawn. It must still be the same to the
    // byte, and the width of the plan's lines and the room in view must stay.
    EditorHelper::SetDrawWallsMode(true);
    const float line = PlanDrawing::Unit();
    const auto from2D = Shots::GetFloorPlan2DScreenshotWithFurniture();
    EXPECT_TRUE(from2D->Pixels() == from3D->Pixels());
    EXPECT_EQ(PlanDrawing::Unit(), line);
    EXPECT_EQ(BaseEditorView::ViewRoom(), &Shown(2));
}

TEST_F(PlanPictures, ALayoutHasDoorsAndWindowsButNoFurniture) {
    Ref<Texture> whole, furnished, closed;
    {
        const RunningHome home("Corner1");
        whole = Shots::GetFloorPlan2DScreenshot();
        home.Change([&] {
            // Cabinets from another home are cloned onto one wall, as the originals belong to that
            // home. They would show up in the layout if it drew furniture.
            for (const auto& side : PackagedHome("Tutorial")->building->Levels()[0]->GetAllWalls())
                for (const Ref<Furniture>& cabinet : side->Furniture())
                    home.FirstLevel().GetAllWalls()[0]->Furniture().Add(Clone(cabinet));
        });
        RunningHome::Load();
        furnished = Shots::GetFloorPlan2DScreenshot();
        home.Change([&] {
            for (const auto& side : home.FirstLevel().GetAllWalls())
                while (side->Openings().Count() > 0) side->Openings().Remove(side->Openings()[0]);
        });
        closed = Shots::GetFloorPlan2DScreenshot();
    }
    EXPECT_TRUE(whole->Pixels() == furnished->Pixels());
    // Without this, the check above would also pass if the layout left out the openings along with
    // the furniture.
    EXPECT_FALSE(whole->Pixels() == closed->Pixels());
}

TEST_F(PlanPictures, AnUpperStoreyIsShownAlone) {
    Ref<Texture> alone, ceiling;
    {
        // The same storey in a home of its own serves as the model. Only the numbers of dark
        // pixels are compared, with some slack.
        const RunningHome home("Corner1");
        alone = Shots::GetRealEstateScreenshot(), ceiling = Shots::GetCeilingScreenshot();
    }
    RunningHome home;
    home.Open(House());
    GoUpstairs();
    const auto dark = [](const uint8_t* c) { return c[0] < 100; };
    EXPECT_NEAR(Count(*Shots::GetRealEstateScreenshot(), dark), Count(*alone, dark), 200);
    EXPECT_NEAR(Count(*Shots::GetCeilingScreenshot(), dark), Count(*ceiling, dark), 500);
    // Two nearly empty pictures would also agree, so the model must show plenty of dark.
    EXPECT_GT(Count(*ceiling, dark), 50'000) << "its walls";
    // This room is on the first storey while the second is in view, so there is no picture of it.
    EXPECT_EQ(Shots::GetCeilingScreenshot(*home.FirstLevel().Rooms()[0]), nullptr);
}

TEST_F(PlanPictures, TheMeasuresOfASmallRoomAreNotCutOff) {
    RunningHome home("Tutorial");
    const auto rooms = BaseEditorView::ViewLevel()->Rooms().All<AbstractRoomController>();
    // The search gives an iterator to a pointer, hence the two stars.
    const auto& hall = **std::ranges::min_element(rooms, {}, [](const auto* room) { return room->GetArea(); });
    const auto plain = Shots::GetRealEstateScreenshot(hall), measured = Shots::GetArchitecturalScreenshot(hall);
    EXPECT_TRUE(HasWhiteEdge(*plain));
    EXPECT_TRUE(HasWhiteEdge(*measured));
    const auto inked = [](const uint8_t* c) { return c[0] < 200; };
    // The measures must add ink to the picture, and the white edges above show that none of it
    // runs out of the sheet.
    EXPECT_GT(Count(*measured, inked), Count(*plain, inked) + 10'000);
}

TEST_F(PlanPictures, EachWallHasAPictureAndAllAStrip) {
    RunningHome home;
    const auto project = PlanOfRooms();
    home.Open(project);
    const auto sides = Shown(0).ContourWallSides();
    home.Change([&] { sides[0]->SetMaterial(Make<MaterialData>(Color(1, 0, 0))); });
    // The first picture is the strip of the walls and the others are single walls, so four walls
    // make five.
    const auto pictures = Shots::GetAllWallsScreenshot(Shown(0).GetRoom(), false);
    ASSERT_EQ(pictures.size(), 5u);
    EXPECT_EQ(Shots::GetAllWallsScreenshotsCount(Shown(0)), 5);
    // Both sides come to 360 pixels a metre: 3.8 * 360 = 1368 and 3 * 360 = 1080.
    EXPECT_EQ(SizeOf(pictures[1]), glm::ivec2(1368, 1080)) << "3.8 m x 3 m";
    EXPECT_EQ(SizeOf(pictures[0]), glm::ivec2(4 * 1368, 1080));
    EXPECT_NEAR(Count(*pictures[1], IsColourful), 1368 * 1080, 100'000) << "all but the plinth";
    // The strip has the same scale and shows the red wall once, so it has as many red pixels as
    // that wall's own picture.
    EXPECT_EQ(Count(*pictures[0], IsColourful), Count(*pictures[1], IsColourful));
    const auto inked = [](const uint8_t* c) { return c[0] < 170; };
    // The edge is 2 * (1368 + 1080) = 4896 pixels long. Twice that stands for a frame two pixels
    // wide, and the last 1000 for the plinth.
    EXPECT_GT(Count(*pictures[2], inked), 4 * (1368 + 1080) + 1000) << "the frame, and the line of the plinth";
}

// The living room's long wall is in two pieces, with a room behind each.
TEST_F(PlanPictures, WallsInOneLineShareAPicture) {
    const RunningHome home("Tutorial");
    size_t most = 0;
    for (int i = 0; i < 5; i++) {
        EXPECT_EQ(Shots::GetAllWallsScreenshotsCount(Shown(i)), 5);
        most = std::max(most, Shown(i).ContourWallSides().size());
    }
    // Proves that some room really has more than four pieces of wall, else five pictures each
    // would say nothing about sharing.
    EXPECT_GT(most, 4u);
}

TEST_F(PlanPictures, APieceOfWallWithinACornerSpoilsNoPicture) {
    RunningHome home;
    home.Open(PlanOfRooms(2));
    Ref<Room> against;
    // The assertion leaves only the lambda when it fails, not the test.
    home.Change([&] { ASSERT_TRUE(RoomSizes::TrySet(Shown(0).GetRoom(), 1, 3.82f, against)); });
    EXPECT_EQ(Shots::GetAllWallsScreenshot(Shown(0).GetRoom(), false).size(), 5u);
}

TEST_F(PlanPictures, EveryRequestForTheViewIsAnswered) {
    RunningHome home("Square");
    std::vector<glm::ivec2> sizes;
    const auto keep = [&](Ref<Texture> picture) { sizes.push_back(SizeOf(picture)); };
    // Broken sizes are cut, not rounded: 100.7 x 50.2 becomes 100 x 50.
    Screenshot::TakeShot(keep, {100.7f, 50.2f}, false);
    Screenshot::TakeShot(
        [&](Ref<Texture> picture) {
            // This request is made while another is being answered and must not get lost. It comes
            // last in the list, after the one without a size, which gets that of the screen, 64 x
            // 48.
            keep(picture), Screenshot::TakeShot(keep, {30, 20}, false);
        },
        true);
    for (int i = 0; i < 3; i++) Frame::Run();
    EXPECT_EQ(sizes, (std::vector<glm::ivec2>{{100, 50}, {64, 48}, {30, 20}}));

    const auto card = Screenshot::TakeTemplateSnapshot("Galleries/floorplan-gallery-item", 200, 100, "Hello");
    EXPECT_TRUE(Shows(*card, .02f, .5f, {0, 0, 0, 0}));
    EXPECT_EQ(card->PixelAt(100, 5).a, 1);
    EXPECT_FALSE(SceneObject::FindInScene("MainPanel"));
}

// An item that was just added is still chosen, with its measures and its handle.
TEST_F(PlanPictures, WhatIsSharedHasNoHandles) {
    RunningHome home("Square");
    // A copy of the room stands in for a handle. It is shifted so that it doesn't coincide with
    // the room, and the whole of it goes to the UI layer.
    const auto handle = Shown(0).Owner().Clone();
    handle->SetPosition(handle->Position() + Vec3(.5f, .5f, .5f));
    handle->SetLayer(Layers::UI, true);
    Ref<Texture> shared;
    Screenshot::TakeShot([&](Ref<Texture> picture) { shared = picture; }, false);
    Frame::Run();
    const auto seen = [](uint32_t hidden) {
        return Screenshot::TakeViewPicture(Camera::ScreenSize(), hidden)->Pixels();
    };
    EXPECT_TRUE(shared->Pixels() == seen(Layers::Mask(Layers::UI)));
    // With nothing hidden the picture differs, which proves that the copy was in view and was
    // really left out above.
    EXPECT_FALSE(shared->Pixels() == seen(0));
}

TEST_F(PlanPictures, APhotoOfALargeHomeHasNoSteps) {
    RunningHome home("Square");
    // The items are made from blank information: they raise the number of pieces of furniture,
    // which is what this test is about.
    const auto unseen = Make<FurnitureVariationInfo>(Make<FurnitureInfo>());
    home.Change([&] {
        for (int i = 0; i < 501; i++) Shown(0).GetRoom().Floor()->Furniture().Add(unseen->CreateFurniture());
    });
    Ref<Texture> photo;
    // No frame runs before the photo is read, so the answer has to come without one.
    ProjectController::Instance()->TakeShot([&](Ref<Texture> picture) { photo = picture; }, true);
    const auto fine = Screenshot::TakeViewPicture(Camera::ScreenSize(), Layers::Mask(Layers::UI));
    const auto rough = Screenshot::TakeViewPicture(Camera::ScreenSize(), Layers::Mask(Layers::UI), true);
    // If fine and rough looked alike here, the check below couldn't tell which of them the photo
    // is.
    EXPECT_NE(fine->Pixels(), rough->Pixels());
    EXPECT_EQ(photo->Pixels(), fine->Pixels());
}

TEST_F(PlanPictures, OnlyTheKeptPictureOfMuchFurnitureIsRough) {
    RunningHome home;
    home.Open(PlanOfRooms(6, 5));  // hundreds of skirting boards don't count
    const auto isFine = [] {
        Ref<Texture> kept;
        ProjectController::Instance()->TakeShot([&](Ref<Texture> picture) { kept = picture; }, false);
        // The kept picture leaves out the size markers as well as the UI, so the fine one to
        // compare it with must hide both.
        const uint32_t hidden = Layers::Mask(Layers::UI, Layers::SizeMarkersNew);
        return kept->Pixels() == Screenshot::TakeViewPicture(Camera::ScreenSize(), hidden)->Pixels();
    };
    EXPECT_TRUE(isFine());
    const auto unseen = Make<FurnitureVariationInfo>(Make<FurnitureInfo>());
    home.Change([&] {
        for (int i = 0; i < 501; i++) Shown(0).GetRoom().Floor()->Furniture().Add(unseen->CreateFurniture());
    });
    EXPECT_FALSE(isFine());
}

// EXPORT_TIMES=20 is a longer look.
TEST_F(PlanPictures, LeaveTheMemoryAsItWas) {
    const auto wanted = Wished("EXPORT_TIMES");
    RunningHome home("Square");
    std::vector<size_t> used;
    for (int i = 0; i < wanted.value_or(5); i++) {
        ASSERT_TRUE(Shots::GetArchitecturalScreenshot());
        // The longer look takes two more kinds of pictures in each round and prints the count
        // after it.
        if (wanted) Shots::GetFloorPlan2DScreenshotWithFurniture(), Shots::GetCeilingScreenshot();
        for (int frame = 0; frame < 3; frame++) Frame::Run();
        Graphics::TakeScreenshot();  // waits until the renderer has let go of everything
        // Bytes in use on the heap, plus blocks mapped on their own, as large ones like pixels
        // usually are. Memory that was freed but not yet returned to the system isn't counted.
        const auto memory = mallinfo2();
        used.push_back(memory.uordblks + memory.hblkhd);
        if (wanted) std::printf("%d: %zu bytes\n", i + 1, used.back());
    }
    // Now and then the renderer still holds one picture of 5 MB.
    EXPECT_LT(used.back(), used[1] + 5'500'000) << "bytes kept";
}

TEST_F(PlanPictures, OnASheetTheRoomsOfALargeFloorKeepTheirNames) {
    const auto floor = PlanOfRooms(12, 3);
    for (Room* room : floor->building->Levels()[0]->Rooms()) room->SetRoomName("Administration");
    RunningHome home;
    home.Open(floor);
    const auto sheet = PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::RealEstate);
    ASSERT_TRUE(sheet);
    if (std::getenv("PICTURES")) KeepPicture(*sheet, "large-floor");
    // Half a metre around the middle of the middle row's rooms: nothing but a name is dark there.
    int left = sheet->Width(), right = 0;
    // Along the middle row the first and the last dark pixel are the outer faces of the outer
    // walls.
    for (int x = 0; x < sheet->Width(); x++)
        if (sheet->PixelAt(x, sheet->Height() / 2).r < .1f) left = std::min(left, x), right = x;
    // Twelve rooms of 4 m and half a wall of .1 m at either end make 48.2 m, which gives the
    // pixels of a metre without knowing the sheet's scale or margin.
    const float metre = float(right - left) / 48.2f;
    for (int i = 0; i < 12; i++) {
        // The first room's middle is .1 + 2 = 2.1 m from the left face and the last one's .1 + 44
        // + 2 = 46.1 m.
        const int middle = int(float(left) + (.1f + 4 * float(i) + 2) * metre);
        int dark = 0;
        for (int x = middle - int(metre / 2); x < middle + int(metre / 2); x++)
            for (int y = -int(metre / 2); y < int(metre / 2); y++)
                dark += sheet->PixelAt(x, sheet->Height() / 2 + y).r < .4f;
        EXPECT_GT(dark, 50) << i;
    }
}

// With PICTURES=folder, every picture of a house is written there; PICTURES_OF="walls" chooses some.
TEST_F(PlanPictures, ToBeLookedAt) {
    if (!std::getenv("PICTURES")) GTEST_SKIP() << "nobody looks";
    RunningHome home;
    home.Open(House());
    const char* only = std::getenv("PICTURES_OF");
    const auto write = [&](const std::string& name, const std::function<Ref<Texture>()>& take) {
        // A name that isn't wanted returns before its picture is taken, so choosing a few also
        // saves the time of the others.
        if (only && !Regex(only).Matches(name)) return;
        const Ref<Texture> picture = take();
        ASSERT_TRUE(picture) << name;
        KeepPicture(*picture, name);
    };
    for (const std::string storey : {"lower-", "upper-"}) {
        write(storey + "layout", Shots::GetFloorPlan2DScreenshot);
        write(storey + "colour", Shots::GetFloorPlan2DScreenshotWithFurniture);
        write(storey + "estate", [] { return Shots::GetRealEstateScreenshot(); });
        write(storey + "measured", Shots::GetArchitecturalScreenshotMeters);
        write(storey + "ceiling", [] { return Shots::GetCeilingScreenshot(); });
        write(storey + "perspective", Shots::GetFloorPlan3DScreenshot);
        for (int i = 0; i < BaseEditorView::ViewLevel()->Rooms().Count(); i++) {
            const std::string room = Concat(storey, i, "-");
            // The lambda runs at once inside write, so Shown(i) still means the storey of this
            // round.
            write(room + "colour", [=] { return Shots::GetRoom2DScreenshotWithFurniture(Shown(i)); });
            write(room + "estate", [=] { return Shots::GetRealEstateScreenshot(Shown(i)); });
            write(room + "measured", [=] { return Shots::GetArchitecturalScreenshot(Shown(i)); });
            write(room + "ceiling", [=] { return Shots::GetCeilingScreenshot(Shown(i).GetRoom()); });
            write(room + "walls", [=] { return Shots::GetAllWallsScreenshot(Shown(i).GetRoom(), false).at(0); });
        }
        // Moves up after the lower storey, so that the second round finds the upper one in view.
        GoUpstairs();
    }
}

}  // namespace
}  // namespace app
