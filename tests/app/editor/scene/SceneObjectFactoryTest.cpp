/*
 * Checks how items of furniture get their models: a placeholder stands in until the file is
 * loaded, and stays if none comes. The models are built from cubes, saved into strings and served
 * by a small test catalog, so the whole way from catalog entry to scene object is taken. A test
 * adds items to the first room of an open home and then lets the home load, after which the item's
 * controller tells sizes, bounds and the asset in use. The last test needs neither catalog nor
 * home and looks only at the choice of colliders.
 */
#include "app/editor/scene/SceneObjectFactory.h"

#include <gtest/gtest.h>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "document/catalog/TestCatalog.h"
#include "engine/base/Log.h"
#include "engine/physics/Primitives.h"

namespace app {
namespace {

// A model whose part "box" has that size and stands on the ground.
std::string ModelOf(const std::string& id, Vec3 size, Vec3 turn = Vec3(0), bool hasShadow = false) {
    // The cube's centre is lifted by half its height, so its underside lies at zero. The turn is
    // applied to the root and takes the part with it. Once saved, the objects are destroyed, and
    // only the file's contents are handed back.
    const auto root = SceneObject::Create(id);
    root->SetEuler(turn);
    const auto part = CreatePrimitive(Primitive::Cube, "box", root.Get());
    part->SetLocalPosition({0, size.y / 2, 0});
    part->SetLocalScale(size);
    std::vector<Asset> assets{{id, root}};
    // The shadow is a texture beside the model in the same file, known by its name: the model's id
    // with "_shadow" after it.
    if (hasShadow) assets.push_back({id + "_shadow", Texture::Of(Color())});
    std::string file = Models::Save(assets);
    root->Destroy();
    return file;
}

class ModelsTest : public testing::Test {
protected:
    // The catalog is a member, so it is already complete when this body runs.
    ModelsTest() {
        OpenHome::Connect();
        RegisterControllers();
    }
    static std::string ItemOf(const std::string& id, const std::string& more) {
        return Concat("<Item Tags='Chair' Caption='Chair' Model='Model/", id,
                      ".glb' Width='100' Height='100' Depth='100' ", more, "/>");
    }
    // The id must be in the catalog. The item goes to the floor of the first room, and its model
    // is there only after the home's next Load().
    Ref<Furniture> Add(OpenHome& home, const std::string& id) {
        const auto item = FurnitureCatalog::GetFurnitureById(id)->DefaultVariation()->CreateFurniture();
        home.FirstLevel().Rooms()[0]->Floor()->Furniture().Add(item);
        return item;
    }

    // Item 13 has an entry but no model file, which is how a failed load is brought about. The
    // model of the rug measures 1 by .1 by 1, quite unlike the size in its entry.
    TestCatalog catalog_{
        {{"Models/chairs/11/11.xml", ItemOf("11", "")},
         {"Models/chairs/11/Model/11.glb", ModelOf("11", {.5f, .8f, .6f}, Vec3(0), true)},
         {"Models/chairs/12/12.xml", ItemOf("12", "")},
         {"Models/chairs/12/Model/12.glb", ModelOf("12", {1, 2, 3}, {90, 0, 0})},
         {"Models/chairs/13/13.xml", ItemOf("13", "")},
         {"Models/carpets/14/14.xml",
          "<Item Tags='Carpet' Caption='Rug' Model='Model/14.glb' Width='200' Height='1' Depth='300'/>"},
         {"Models/carpets/14/Model/14.glb", ModelOf("14", {1, .1f, 1})}}};
};

TEST_F(ModelsTest, AModelTakesThePlaceholdersPlace) {
    OpenHome home(PlanOfRooms());
    home.Load();
    const auto chair = Add(home, "11");
    // Fetched before the model is loaded and held across it: the same controller must change from
    // the placeholder to the real object.
    const Ref<AbstractController> controller = AbstractController::For<AbstractController>(chair.Get());
    home.Load();
    EXPECT_EQ(controller->Asset()->Name(), SceneObjectFactory::RealObjectName);
    EXPECT_FALSE(controller->Owner().Find(SceneObjectFactory::TempObjectName));
    EXPECT_TRUE(AlmostEqual(controller->InitialBounds().Size(), Vec3(.5f, .8f, .6f)));
    // Half the height of .8, since the model stands on the ground and its origin is at its foot.
    EXPECT_TRUE(AlmostEqual(controller->InitialBounds().Center(), Vec3(0, .4f, 0)));
    const auto shadow = controller->Owner().Find("11_shadow");
    ASSERT_TRUE(shadow);
    EXPECT_FALSE(shadow->Get<Collider>());
    // A flat picture a tenth larger than the model: .5 * 1.1 = .55 and .6 * 1.1 = .66.
    EXPECT_TRUE(AlmostEqual(shadow->Get<MeshRenderer>()->WorldBounds().Size(), Vec3(.55f, 0, .66f)));
    // The catalog calls it a metre wide; the user reads what the model measures, for the two are quite different.
    EXPECT_TRUE(AlmostEqual(controller->GetUserDimensions(), Vec3(.5f, .8f, .6f)));
}

TEST_F(ModelsTest, TurnsAndSizesOfModels) {
    OpenHome home(PlanOfRooms());
    const auto turned = Add(home, "12"), rug = Add(home, "14");
    home.Load();
    const auto sizeOf = [](const Ref<Furniture>& item) {
        return AbstractController::For<AbstractController>(item.Get())->GetInitialSize();
    };
    // Saved as 1 by 2 by 3 with a quarter turn about x, which swaps height and depth.
    EXPECT_TRUE(AlmostEqual(sizeOf(turned), Vec3(1, 3, 2))) << "a model that lies on its back in its file";
    // The entry's 200, 1 and 300 are centimetres, so 2, .01 and 3 metres, whatever the model
    // measures.
    EXPECT_TRUE(AlmostEqual(sizeOf(rug), Vec3(2, .01f, 3))) << "a rug is as large as its variation says";
}

TEST_F(ModelsTest, NobodyWaitsForAModelThatDoesNotCome) {
    const LogCapture log;
    OpenHome home(PlanOfRooms());
    // Two items want the same absent file, so that one can be taken away while the other still
    // waits for later tries.
    const auto missing = Add(home, "13"), gone = Add(home, "13");
    home.Load();
    // A load that failed must leave the count again, or whoever waits for it to reach zero would
    // wait for ever.
    EXPECT_EQ(SceneObjectFactory::AllLoadingAssetObjectsCount(), 0);
    const auto* controller = AbstractController::For<AbstractController>(missing.Get());
    EXPECT_EQ(controller->Asset()->Name(), SceneObjectFactory::TempObjectName);
    EXPECT_TRUE(controller->Asset()->IsActive()) << "the placeholder is seen";
    home.FirstLevel().Rooms()[0]->Floor()->Furniture().Remove(gone);
    for (int i = 0; i < 3; i++) Frame::Run(11);  // later tries, one without its item
    EXPECT_EQ(SceneObjectFactory::AllLoadingAssetObjectsCount(), 0);
}

TEST(SceneObjectFactory, CollidersAreBoxesWhereThatIsNearEnough) {
    const auto item = Make<FurnitureInfo>();
    const auto variation = Make<FurnitureVariationInfo>(item);
    const struct {
        const char* name;
        Vec3 size;
        Vec3 turn;
        bool isBox;
    } cases[] = {{"part", {1, 1, 1}, {}, true},          {"part", {2, .5f, 1}, {}, false},
                 {"Line7", {2, .5f, 1}, {}, true},       {"part", {2, 2, .1f}, {}, false},
                 {"BoxFrame", {2, 2, .1f}, {}, true},    {"part", {-1, 1, 1}, {}, false},
                 {"part", {1, 1, 1}, {0, 30, 0}, false}, {"part", {2, .3f, 1}, {}, true}};
    for (const auto& [name, size, turn, isBox] : cases) {
        const auto part = CreatePrimitive(Primitive::Cube, name);
        part->SetLocalScale(size);
        part->SetLocalEuler(turn);
        const Collider& collider = SceneObjectFactory::AddCollider(*part, *variation);
        EXPECT_EQ(dynamic_cast<const BoxCollider*>(&collider) != nullptr, isBox)
            << name << " " << size.x << " " << turn.y;
        // One collider in all, on the part and below it, whichever kind was chosen.
        EXPECT_EQ(part->GetAllBelow<Collider>().size(), 1u);
        part->Destroy();
    }
}

}  // namespace
}  // namespace app
