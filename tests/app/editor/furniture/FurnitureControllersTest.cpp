/*
 * Checks how furniture controllers turn what the plan says of an item into a model in the scene:
 * its place, turn, size and mirroring on floor, wall and ceiling, and when it is shown, hidden or
 * marked. Items come from a catalog made in memory, are added to a list of the plan and get their
 * models by home->Load(). Later changes of the plan reach the scene with
 * SceneUpdates::DomainUpdate(), so a test calls that before it measures again. Many measurements
 * are world bounds of the mark or the body, compared with numbers worked out from the edges of the
 * room.
 */
#include <gtest/gtest.h>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/TestCatalog.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Primitives.h"

namespace app {
namespace {

// A room with items of a small catalog. Each model is a block with a mark at its right front corner, on top: where the
// mark is tells how the item is placed, turned, sized and mirrored.
class FurnitureTest : public testing::Test {
protected:
    // Connect() comes before the first home is built. The wall is found by its normal, not by its
    // index: of the room's sides it is the one whose normal points to greater z, out of the room.
    FurnitureTest() {
        OpenHome::Connect();
        home = std::make_unique<OpenHome>(PlanOfRooms());
        room = home->FirstLevel().Rooms()[0];
        home->viewedRoom = room;
        for (const auto& side : AbstractController::For<AbstractRoomController>(room.Get())->WallSides())
            if (AbstractController::For<WallSideController>(side.Get())->Normal().z > .9f) wall = side;
    }
    // Lets the home go while room and wall still hold their references; by the order of the
    // members alone those two would go first.
    ~FurnitureTest() override { home = nullptr; }

    // Its origin as the catalog has it: on the floor in the middle, on the wall's surface at the foot, at the ceiling.
    static std::string ModelOf(Vec3 size, Vec3 middle, const char* name = "model") {
        // Builds the model in the scene, saves it to bytes and destroys it again, so that nothing
        // of it is left for a test to find.
        const auto model = SceneObject::Create("model");
        const auto add = [&](const char* name, Vec3 at, Vec3 extent) {
            const auto mesh = Mesh::Cube();
            // Size and place go into the points of the mesh, and the object's own transform stays
            // as it was created. The points of a unit cube become a block of the given extent
            // around the given middle.
            for (Vec3& point : mesh->positions) point = at + point * extent;
            mesh->Changed();
            auto material = Make<Material>();
            material->name = name;
            SceneObject::Create(name, model.Get())->Add<MeshRenderer>(mesh, material);
        };
        add("body", middle, size);
        // The mark is 2 cm wide and its center lies 1 cm inside the corner, so its outer faces are
        // flush with the body. For a size of .4, 1, .2 around 0, .5, 0 the center is at .19, .99,
        // .09, the numbers the tests count with.
        add("mark", middle + size * .5f - .01f, Vec3(.02f));
        std::string bytes = Models::Save({{name, model}});
        model->Destroy();
        return bytes;
    }
    static std::string FlatModel() {
        const auto model = SceneObject::Create("model");
        CreatePrimitive(Primitive::Plane, "sheet", model.Get());
        std::string bytes = Models::Save({{"model", model}});
        model->Destroy();
        return bytes;
    }
    static std::string Item(const char* tags, const char* more = "", int depth = 20) {
        // The catalog counts in centimeters and the models in meters: 40 by 100 by 20 here belongs
        // to a block of .4 by 1 by .2.
        return Concat("<Item Tags=\"", tags, "\" Caption=\"Thing\" Width=\"40\" Height=\"100\" Depth=\"", depth, "\" ",
                      more, "/>");
    }
    static const std::map<std::string, std::string>& Files() {
        constexpr Vec3 kSize(.4f, 1, .2f);
        // Built once, at the first call, as each model needs objects in the scene. Items 7 and 10
        // name no model at all, the bytes of 8 are none that can be read, and 9 and 9-tall share a
        // folder.
        static const std::map<std::string, std::string> files = {
            {"Config.xml",
             "<Config WallFurniture=\"Shelf\" CeilingFurniture=\"CeilingLamp\" "
             "OpeningFurniture=\"Window,Door,Arch,Niche,Gap\" "
             "AutorotateVerticalToHorizontal=\"Cube\" SupportsTiltX=\"Cube\" AlwaysVisibleIn3dFurniture=\"Window\"/>"},
            {"Models/a/1/1.xml", Item("Chair", "Model=\"Model/1.glb\"")},
            {"Models/a/1/Model/1.glb", ModelOf(kSize, {0, .5f, 0})},
            {"Models/a/2/2.xml", Item("Shelf", "Model=\"Model/2.glb\"")},
            {"Models/a/2/Model/2.glb", ModelOf(kSize, {0, .5f, .1f})},
            {"Models/a/3/3.xml", Item("CeilingLamp", "Model=\"Model/3.glb\"")},
            {"Models/a/3/Model/3.glb", ModelOf(kSize, {0, -.5f, 0})},
            {"Models/a/4/4.xml", Item("Primitives,Cube,Floor,Wall,Ceiling", "Model=\"Model/4.glb\"")},
            {"Models/a/4/Model/4.glb", ModelOf(kSize, {0, .5f, 0})},
            {"Models/a/5/5.xml", Item("Window", "Model=\"Model/5.glb\"", 8)},
            {"Models/a/5/Model/5.glb", ModelOf({.4f, 1, .08f}, {0, .5f, 0})},
            {"Models/a/6/6.xml", Item("Arch", "Model=\"Model/6.glb\"")},
            {"Models/a/6/Model/6.glb", ModelOf({.4f, 1, .1f}, {0, .5f, 0})},
            {"Models/a/7/7.xml", Item("Niche,Gap")},
            {"Models/a/9/9.xml", Item("Chair", "Model=\"Model/9.glb\"")},
            {"Models/a/9/9-tall.xml", Item("Chair", "Model=\"Model/9-tall.glb\"")},
            {"Models/a/9/Model/9.glb", ModelOf(kSize, {0, .5f, 0}, "9")},
            {"Models/a/9/Model/9-tall.glb", ModelOf({.4f, 2, .2f}, {0, 1, 0}, "9-tall")},
            {"Models/a/10/10.xml", Item("Chair")},
            {"Models/a/11/11.xml", Item("Chair", "Model=\"Model/11.glb\"")},
            {"Models/a/11/Model/11.glb", FlatModel()},
            {"Models/a/8/8.xml", Item("Chair", "Model=\"Model/8.glb\"")},
            {"Models/a/8/Model/8.glb", "no model"},
        };
        return files;
    }

    template <class T>
    Ref<T> Add(DomainCollection<T>& list, const char* id, Point at, float rotation = 0, Vec3 scale = Vec3(1)) {
        // Place, turn and size are set before the list gets the item, so it joins the plan as a
        // whole. The item comes back to the test, which can change it later and look up its
        // controller.
        const Ref<T> item =
            FurnitureCatalog::GetFurnitureById(id)->DefaultVariation()->CreateFurniture().template As<T>();
        item->SetPosition(at), item->SetRotation(rotation), item->SetScale(scale);
        list.Add(item);
        return item;
    }
    template <class T = DraggableFurnitureController>
    static T& Of(const Ref<Furniture>& item) {
        // There must be a controller already: the result is dereferenced without a check, so the
        // item has to be in the plan of the open home.
        return *AbstractController::For<T>(item.Get());
    }
    static Vec3 MarkOf(const Ref<Furniture>& item) {
        // Measured in the world, after all parents have had their say. It needs the loaded model,
        // as a placeholder has no mark; hence home->Load() comes first.
        return Of(item).Owner().Find("mark")->template Get<MeshRenderer>()->WorldBounds().Center();
    }

    TestCatalog catalog{Files()};
    std::unique_ptr<OpenHome> home;
    Ref<Room> room;      // 0.1 to 3.9 m each way, 3 m high
    Ref<WallSide> wall;  // at z = 3.9; its X grows with x
};

// Each row adds its item while the table is being filled, and one Load() then serves them all. On
// the floor a turn by 90 takes the mark's .19, .09 to .09, -.19, so it lands at 1.09, 1.81; on the
// ceiling the same angle turns the other way, to .91, 2.19. On the wall X = .5 is x = 2.5, and as
// the item looks into the room, its right is towards smaller x: 2.5 - .19 = 2.31. The solid has
// its origin in its middle and still comes out with its back at z = 3.9.
TEST_F(FurnitureTest, StandsHangsAndFits) {
    auto& floor = room->Floor()->Furniture();
    auto& ceiling = room->Ceiling()->Furniture();
    auto& face = wall->Furniture();
    const struct {
        const char* what;
        Ref<Furniture> item;
        Vec3 mark;
    } cases[] = {
        {"on the floor", Add(floor, "1", {1, 2}), {1.19f, .99f, 2.09f}},
        {"turned to the right", Add(floor, "1", {1, 2}, 90), {1.09f, .99f, 1.81f}},
        {"mirrored and twice as large", Add(floor, "1", {1, 2}, 0, {-2, 2, 2}), {.62f, 1.98f, 2.18f}},
        {"from the ceiling, whose x runs the other way", Add(ceiling, "3", {-1, 2}), {1.19f, 2.99f, 2.09f}},
        {"turned on the ceiling", Add(ceiling, "3", {-1, 2}, 90), {.91f, 2.99f, 2.19f}},
        // An item on a wall looks into the room.
        {"on a wall", Add(face, "2", {.5f, 1}), {2.31f, 1.99f, 3.71f}},
        {"turned on a wall", Add(face, "2", {.5f, 1}, 180), {2.69f, .01f, 3.71f}},
        {"a solid on the floor", Add(floor, "4", {1, 2}), {1.19f, .99f, 2.09f}},
        {"a solid with its back to the wall", Add(face, "4", {.5f, 1}), {2.31f, 1.99f, 3.71f}},
        {"a solid under the ceiling, upside down", Add(ceiling, "4", {-1, 2}), {.81f, 2.01f, 2.09f}},
    };
    home->Load();
    for (const auto& each : cases)
        EXPECT_LT(glm::distance(MarkOf(each.item), each.mark), .004f)
            << each.what << ": " << MarkOf(each.item).x << " " << MarkOf(each.item).y << " " << MarkOf(each.item).z;
}

TEST_F(FurnitureTest, AChangeRedrawsOnlyItsItem) {
    auto& floor = room->Floor()->Furniture();
    const auto chair = Add(floor, "1", {1, 2}), other = Add(floor, "1", {3, 2});
    home->Load();
    // Work that is left from adding the items is done first. Otherwise the next update could
    // redraw the other chair for that reason alone.
    SceneUpdates::DomainUpdate();
    // Moved behind the plan's back: if the update redrew this chair too, it would jump back from
    // 9, 9, 9 to its place.
    Of(other).Owner().SetPosition({9, 9, 9});
    // The offset lifts the foot and is not scaled itself: the mark comes to .5 + .99 * .5 = .995.
    chair->SetPlaneOffset(.5f), chair->SetScale({1, .5f, 1});
    SceneUpdates::DomainUpdate();
    EXPECT_LT(glm::distance(MarkOf(chair), {1.19f, .995f, 2.09f}), .004f);
    EXPECT_EQ(Of(other).Owner().Position(), Vec3(9));

    // Sizes that are only shown leave the plan as it is.
    Of(chair).SetTemporarySize(Vec3(.8f, 1, .2f));
    // The size is given in meters, not as a factor. At .8 m wide the mark is at 1 + .4 - .02 =
    // 1.38, and at the full height of 1 m it is at .5 + .99 = 1.49, although the plan still says
    // half the height.
    EXPECT_LT(glm::distance(MarkOf(chair), {1.38f, 1.49f, 2.09f}), .004f);
    EXPECT_EQ(chair->Scale(), Vec3(1, .5f, 1));
    Of(chair).SetTemporarySize({});
    EXPECT_LT(glm::distance(MarkOf(chair), {1.19f, .995f, 2.09f}), .004f);
    // Unlike the temporary size this one is written to the plan. The catalog's height is 1 m, so 2
    // m is a scale of 2, and the offset from the floor stays.
    EXPECT_TRUE(Of(chair).SetLength(2, IChangeLengthController::Height));
    EXPECT_NEAR(chair->Scale().y, 2, .01f);
    EXPECT_NEAR(Of(chair).GetLength(IChangeLengthController::Height), 2, .01f);
    EXPECT_EQ(Of(chair).GetLength(IChangeLengthController::PlaneOffset), .5f);
}

// The two models differ in height only, 1 m and 2 m, so the height of the mark tells which of them
// an item got.
TEST_F(FurnitureTest, ItemsOfOneFolderHaveTheirOwnModels) {
    auto& floor = room->Floor()->Furniture();
    const auto low = Add(floor, "9", {1, 2}), tall = Add(floor, "9-tall", {3, 2});
    home->Load();
    EXPECT_NEAR(MarkOf(low).y, .99f, .002f);
    EXPECT_NEAR(MarkOf(tall).y, 1.99f, .002f);
}

// One item has a model that cannot be read, the other is not in the catalog at all. Both must keep
// a visible placeholder of their own height, 1 m, that stands on the floor with its center at .5,
// and neither may drop out of the plan.
TEST_F(FurnitureTest, WhatHasNoModelKeepsItsPlace) {
    auto& floor = room->Floor()->Furniture();
    const auto broken = Add(floor, "8", {1, 2});
    const auto unknown = Make<Furniture>(.5f, 1.f, .5f);
    unknown->SetPosition({3, 2}), unknown->SetUnknownInfo("<Info/>");
    floor.Add(unknown);
    for (int i = 0; i < 5; i++) Frame::Run();
    for (const auto& each : {broken, unknown}) {
        ASSERT_TRUE(AbstractController::For<FurnitureController>(each.Get()));
        const SceneObject& placeholder = *Of(each).Asset();
        EXPECT_EQ(placeholder.Name(), SceneObjectFactory::TempObjectName);
        EXPECT_TRUE(placeholder.IsActiveInHierarchy());
        const Box box = placeholder.GetBelow<MeshRenderer>()->WorldBounds();
        EXPECT_LT(glm::distance(box.Center(), Vec3(each->Position().X, .5f, 2)), .004f);
        EXPECT_NEAR(box.Size().y, 1, 1e-4f);
    }
    EXPECT_EQ(floor.Count(), 2);
}

TEST_F(FurnitureTest, FlatThingsHaveABodyAndABox) {
    const auto plain = Add(room->Floor()->Furniture(), "10", {1, 2}),
               sheet = Add(room->Floor()->Furniture(), "11", {3, 2});
    home->Load();
    // The ray runs towards smaller z through x = 1.15 and y = .9, just inside the upper right edge
    // of a block that reaches from .8 to 1.2 and up to 1. It hits only if the body of an item
    // without a model has the full size the catalog gives.
    const auto hit = Physics::Nearest({{1.15f, .9f, 3}, -kForward});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Object().GetAbove<DraggableFurnitureController>(), &Of(plain));
    // A sheet has no thickness of its own. The controller reports 5 mm, so its box is never empty
    // and a scale can be worked out from it.
    EXPECT_FLOAT_EQ(Of(sheet).GetInitialSize().y, .005f);
}

TEST_F(FurnitureTest, AWindowFillsItsHoleFromBothSides) {
    const auto window = Add(wall->Openings(), "5", {.5f, 1}, 0, {2, 1, 1});
    home->Load();
    const auto& own = Of<OpeningFurnitureController>(window);
    // Nobody added anything to the other side: its only opening is the copy that came with the
    // window.
    const WallSideController& behind = *own.ParentWallSide()->Opposite();
    ASSERT_EQ(behind.Side().Openings().Count(), 1);
    const Ref<Opening> mirror = behind.Side().Openings()[0];
    // The wall is 0.2 m thick: each copy ends in its middle, at z = 4, and both have the mark in the same corner.
    EXPECT_LT(glm::distance(MarkOf(window), {2.12f, 1.99f, 3.93f}), .001f);
    // The same x on both sides means the copy is mirrored, not turned. The window is twice as
    // wide, so the mark is .38 from the middle: 2.5 - .38 = 2.12; a turned copy would have it at
    // 2.88.
    EXPECT_LT(glm::distance(MarkOf(mirror), {2.12f, 1.99f, 4.07f}), .001f);

    // One sees the copy on one's own side.
    const auto areShown = [&](Vec3 from) {
        home->Look(from, {2.5f, 1.5f, 4});
        return std::pair(own.IsShown(), Of(mirror).IsShown());
    };
    EXPECT_EQ(areShown({2, 1.5f, 1}), std::pair(true, false));
    home->view = EditorHelper::View::Walk;
    EXPECT_EQ(areShown({2, 1.5f, 8}), std::pair(false, true));
    // What is hidden from the eye still throws its shadow.
    EXPECT_EQ(own.Owner().Find("mark")->Get<MeshRenderer>()->Shadows(), ShadowMode::Only);

    // An arch goes through the whole wall.
    const auto arch = Add(wall->Openings(), "6", {-1, 0});
    home->Load();
    const Box box = Of(arch).Asset()->Find("body")->Get<MeshRenderer>()->WorldBounds();
    // The arch's model is only .1 m deep, yet its body spans the .2 m from one surface of the wall
    // to the other.
    EXPECT_NEAR(box.min.z, 3.9f, .001f);
    EXPECT_NEAR(box.max.z, 4.1f, .001f);

    // It is cut away with its wall, also when the camera passes close by or through that.
    const Ref<Opening> archBehind = behind.Side().Openings()[1];
    home->view = EditorHelper::View::Panorama;
    // The first camera is in the middle of the wall, the others are behind it, and all look into
    // the room. Neither of the two sides nor either copy of the arch may stand in the way.
    for (const float z : {4.f, 4.2f, 4.4f}) {
        home->Look({2.5f, 1.5f, z}, {2.5f, 1.5f, 1});
        EXPECT_FALSE(own.ParentWallSide()->IsShown() || behind.IsShown()) << z;
        EXPECT_FALSE(Of(arch).IsShown() || Of(archBehind).IsShown()) << z;
    }
    home->Look({2.5f, 1.5f, 1}, {2.5f, 1.5f, 4});
    EXPECT_TRUE(Of(arch).IsShown());
}

// Else a house that is seen from above has a bright spot where no lamp hangs.
TEST_F(FurnitureTest, TheLightOfAWholeFloorIsFarFromItsWalls) {
    // The first home must be gone before the next is built; a plain assignment would build the new
    // one beside the old. From here on room and wall belong to the old home and are not to be
    // used.
    home = nullptr;
    home = std::make_unique<OpenHome>(PlanOfRooms(2));  // with a wall in the middle, 3 m high
    const auto* floor = AbstractController::For<LevelController>(&home->FirstLevel());
    // The walls end at 3 m, so the light hangs more than 2 m above them.
    EXPECT_GT(floor->Owner().Find("DefaultLight")->Position().y, 3 + 2);
}

// The plan asks for four times the catalog's 20 cm, the wall has just 20 cm. What is drawn is a
// flat back .199 m behind the face, a millimeter before the other surface, and the length that is
// told is .2. The scale in the plan stays 4, and unlike a window a niche makes no copy on the
// other side.
TEST_F(FurnitureTest, ANicheIsNeverDeeperThanItsWall) {
    const auto niche = Add(wall->Openings(), "7", {.5f, 1.5f}, 0, {1, 1, 4});
    home->Load();
    const Box back = Of(niche).Asset()->Get<MeshRenderer>()->WorldBounds();
    EXPECT_LT(glm::distance(back.Center(), Vec3(2.5f, 1.5f, 4.099f)), .001f);
    EXPECT_LT(glm::distance(back.Size(), Vec3(.4f, 1, 0)), .001f);
    EXPECT_EQ(niche->Scale().z, 4);
    EXPECT_FLOAT_EQ(Of(niche).GetLength(IChangeLengthController::Depth), .2f);
    EXPECT_TRUE(Of<OpeningFurnitureController>(niche).ParentWallSide()->Opposite()->Side().Openings().IsEmpty());
}

// The curtain is 3 m long and its model hangs down from its origin. The window's upper edge is at
// .5 + 1 = 1.5 m, so only 1.5 m of it fit above the floor; with the window at 1 m it starts at 2 m
// and grows accordingly.
TEST_F(FurnitureTest, ACurtainEndsAtTheFloorAndGoesWithItsWindow) {
    const auto window = Add(wall->Openings(), "5", {0, .5f});
    const auto curtain = FurnitureCatalog::GetFurnitureById("3")->DefaultVariation()->CreateFurniture();
    curtain->SetScale({1, 3, 1});
    window->SetCurtain(curtain);
    SceneUpdates::DomainUpdate();
    home->Load();
    const auto bounds = [&] { return Of(curtain).Asset()->Find("body")->Get<MeshRenderer>()->WorldBounds(); };
    EXPECT_NEAR(bounds().max.y, 1.5f, .002f);  // from the window's upper edge
    EXPECT_NEAR(bounds().min.y, 0, .002f);
    window->SetPosition({.5f, 1});
    SceneUpdates::DomainUpdate();
    EXPECT_NEAR(bounds().Center().x, 2.5f, .001f);
    EXPECT_NEAR(bounds().max.y, 2, .002f);

    home->view = EditorHelper::View::Walk;
    // From outside the house the room's curtain is not seen, even with a window before it.
    home->Look({2, 1.5f, 8}, {2, 1.5f, 4});
    EXPECT_FALSE(Of(curtain).IsShown());
    window->SetCurtain(nullptr);
    SceneUpdates::DomainUpdate();
    // A curtain is in no list of the plan; its window alone holds it, and its controller goes once
    // the window lets go of it.
    EXPECT_FALSE(AbstractController::For<AbstractController>(curtain.Get()));
}

// The window's middle is at x = 3.5 and the curtain would be 1.2 m wide, from 2.9 to 4.1. It ends
// at the corner, at 3.9, and gives up as much on the other side, so that it stays centered on its
// window.
TEST_F(FurnitureTest, ACurtainThatIsWiderThanItsWindowEndsAtTheCorner) {
    const auto window = Add(wall->Openings(), "5", {1.5f, .5f});
    const auto curtain = FurnitureCatalog::GetFurnitureById("3")->DefaultVariation()->CreateFurniture();
    curtain->SetScale({3, 1, 1});
    window->SetCurtain(curtain);
    SceneUpdates::DomainUpdate();
    home->Load();
    const auto bounds = [&] { return Of(curtain).Asset()->Find("body")->Get<MeshRenderer>()->WorldBounds(); };
    EXPECT_NEAR(bounds().max.x, 3.9f, .002f);
    EXPECT_NEAR(bounds().Center().x, 3.5f, .002f);
    window->SetPosition({.7f, .5f});
    SceneUpdates::DomainUpdate();
    // Around x = 2.7 the curtain reaches from 2.1 to 3.3 and has its full width again.
    EXPECT_NEAR(bounds().Size().x, 1.2f, .002f);
    for (Wall* each : home->FirstLevel().Walls())  // the right wall comes nearer
        each->SetStartEnd(glm::min(each->Start(), Vec2(2.5f, 4)), glm::min(each->End(), Vec2(2.5f, 4)));
    SceneUpdates::DomainUpdate();
    EXPECT_NEAR(bounds().Size().x, .9f, .002f);
}

// Both items are .4 m from the camera, but only the one that is 2 m high is hidden; the chair of 1
// m stays. From 1.2 m away the tall one is seen again. Being selected also keeps it visible, and
// so does walking through the room.
TEST_F(FurnitureTest, HidesWhatIsInFrontOfTheCamera) {
    auto& floor = room->Floor()->Furniture();
    const auto chair = Add(floor, "1", {1, 2}), wardrobe = Add(floor, "1", {3, 2});
    wardrobe->SetHeight(2);
    home->Load();
    const auto isShown = [&](const Ref<Furniture>& item, Vec3 from) {
        home->Look(from, {2, 1, 3.9f});
        return Of(item).IsShown();
    };
    EXPECT_TRUE(isShown(chair, {1, .8f, 1.6f}));
    EXPECT_FALSE(isShown(wardrobe, {3, .8f, 1.6f}));
    EXPECT_TRUE(isShown(wardrobe, {3, .8f, .8f}));
    home->selection->Set(wardrobe);
    EXPECT_TRUE(SelectionView::IsShown(*Of(wardrobe).Asset()));
    EXPECT_TRUE(isShown(wardrobe, {3, .8f, 1.5f}));
    home->selection->Set(nullptr);
    EXPECT_FALSE(SelectionView::IsShown(*Of(wardrobe).Asset()));
    home->view = EditorHelper::View::Walk;
    EXPECT_TRUE(isShown(wardrobe, {3, .8f, 1.6f}));
}

// Counts what its controller asks of it.
struct FakeMarkers : AbstractMarkers {
    // The controllers own their markers, so the counts are shared by all instances. Show adds and
    // Hide takes away: zero means that each marker that came has gone.
    static inline int shown = 0, updates = 0;
    void Show() override { ++shown; }
    void Update(BasePlainController*) override { ++updates; }
    void Hide() override { --shown; }
};

TEST_F(FurnitureTest, MarkersComeAndGoWithTheSelection) {
    // One kind for resizing and one for moving, so a selected item has two markers.
    for (const auto kind : {AbstractMarkers::Resize, AbstractMarkers::Move})
        AbstractMarkers::Use(kind, [](DraggableFurnitureController&) { return std::make_unique<FakeMarkers>(); });
    const auto chair = Add(room->Floor()->Furniture(), "1", {1, 2});
    home->Load();
    EXPECT_EQ(FakeMarkers::shown, 0);
    home->selection->Set(chair);
    Frame::Run();
    EXPECT_EQ(FakeMarkers::shown, 2);
    const int before = FakeMarkers::updates;
    chair->SetRotation(20);
    SceneUpdates::DomainUpdate();
    Frame::Run();
    EXPECT_GT(FakeMarkers::updates, before);
    // The chair is removed while it is still selected, and its markers must not outlive it.
    room->Floor()->Furniture().Clear();
    EXPECT_EQ(FakeMarkers::shown, 0);
    // The makers are registered for the whole program; an empty one keeps later tests from getting
    // fakes.
    for (const auto kind : {AbstractMarkers::Resize, AbstractMarkers::Move}) AbstractMarkers::Use(kind, {});
}

// Angles near a multiple of 45 snap to it: 93 is 3 away from 90 and 41 is 4 away from 45, while 20
// is left alone. What passes zero comes back into the circle, so 357 and -2 both become 0.
TEST_F(FurnitureTest, TurnsStopAtWallsAndEighths) {
    for (const auto [angle, expected] : {std::pair(93.f, 90.f), {357.f, 0.f}, {20.f, 20.f}, {41.f, 45.f}, {-2.f, 0.f}})
        EXPECT_EQ(DraggableFurnitureController::FixRotateAngle(angle), expected) << angle;
}

}  // namespace
}  // namespace app
