/*
 * Takes furniture through saving or opening and looks at what comes out: a ceiling lamp is
 * compared with its copy read back from the session's project data, and recoloured items are
 * judged by the materials they are drawn with.
 */
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/scene/CeilingController.h"
#include "document/catalog/FurnitureVariationInfo.h"

using namespace app;

using StoredItems = FurnishedEditor;

TEST_F(StoredItems, TheDefaultLampIsReadAsItWasSaved) {
    OpenPlan();
    Change([] { AbstractController::For<CeilingController>(RoomNumber().Ceiling().Get())->AddDefaultLight(); });
    const auto& lamps = RoomNumber().Ceiling()->Furniture();
    // Stops the test unless there is exactly one lamp, as index 0 is read below.
    ASSERT_EQ(lamps.Count(), 1);
    const auto read = Project::Open(Session().CreateProjectData()->project);
    const auto* again = read->building->Levels()[0]->Rooms()[0]->Ceiling()->Furniture()[0]->Info();
    EXPECT_EQ(std::pair(again->id, again->caption), std::pair(lamps[0]->Info()->id, lamps[0]->Info()->caption));
}

TEST_F(StoredItems, OneOldFinishCoversAllPartsAndIsNoChangeOfTheUser) {
    const auto project = PlanOfRooms();
    std::vector<Ref<Furniture>> items;
    for (const auto& [id, slot] : {std::pair("1496", "1"), {"273", "CustomMaterial"}}) {
        const auto item = items.emplace_back(New(id));
        item->SetInfo(Clone(*item->Info()));
        // The assignment drops all former entries, leaving one slot to colour every part.
        item->Info()->MaterialInfo().Materials() = {{slot, Make<MaterialData>(Color{1, 0, 0, 1})}};
        item->SetPosition({2, 2});
        project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().Add(item);
    }
    Open3D(project);
    ASSERT_TRUE(driver.WaitFor([] { return Session().info.allFurnitureDownloaded; }));
    // Red passes with 1 > 0 + 0.5; a part left white would fail with 1 > 1 + 0.5.
    for (const auto& item : items)
        for (const auto* renderer : Shown(item).Asset()->GetAllBelow<MeshRenderer>())
            for (const auto& material : renderer->SharedMaterials())
                if (!material->name.empty())  // not its shadow
                    EXPECT_GT(material->MainColor().r, material->MainColor().g + 0.5f) << material->name;
    // Asked only after loading, so that a change made meanwhile counts too.
    EXPECT_FALSE(Session().IsModified());
}
