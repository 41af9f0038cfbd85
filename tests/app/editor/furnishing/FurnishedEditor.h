/*
 * Opens generated rooms in the plan or in 3D and gives tests short ways to furnish them and to
 * measure the result. A test first opens a project and, in 3D, places the camera; the lookups of
 * rooms, faces and items then go through the controllers of what is open. Items get into the home
 * by Put() or Add(), both of which go through Change(), so each is one step of the history and has
 * its model on return. Face(), ShortPiece() and Shown() throw where they find nothing, so a wrong
 * setup ends the test at once.
 */
#pragma once

#include "app/editor/OpenEditor.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/core/XmlWriter.h"

namespace app {

// The editor with the packaged catalog, on rooms of 4 m x 4 m beside each other from (0, 0) on. Their walls are 0.2 m
// thick and 3 m high.
class FurnishedEditor : public test::EditorTest {
protected:
    // Registered before a test's body runs, since OpenPlan() asks for this view by its name.
    FurnishedEditor() { AppScreen::RegisterView<Plan2DView>(); }

    // The default argument is evaluated at each call, so every call without a project gets fresh
    // rooms.
    void OpenPlan(const Ref<Project>& project = PlanOfRooms()) { Open(project, "ScreenView=Plan2DView"); }
    // The camera stays where Look() puts it.
    void Open3D(const Ref<Project>& project = PlanOfRooms()) { Open(project, "ScreenView=PanoramaView"); }
    // The two points must differ, or there is no direction to look in. PixelsOf() uses the camera
    // as it is, so pixels that were computed before this call are out of date.
    void Look(Vec3 from, Vec3 at) {
        BaseEditorView::Current()->SetCamera(from, LookRotation(at - from));
        driver.Frames(3);
    }

    // The index is one into the level's list. Tests that need the left room of two look at its
    // centre.
    static Room& RoomNumber(int index = 0) { return *FirstLevel().Rooms()[index]; }
    static AbstractRoomController& RoomShown(int index = 0) {
        return *AbstractController::For<AbstractRoomController>(&RoomNumber(index));
    }
    // The face that one sees when looking that way.
    static WallSideController& Face(Vec3 direction, int room = 0) {
        // The normal points from the room into the wall, so kForward finds the wall at z = 4. A
        // cosine above 0.9 allows about 25 degrees.
        for (const auto& side : RoomShown(room).WallSides())
            if (auto* face = AbstractController::For<WallSideController>(side.Get());
                glm::dot(face->Normal(), direction) > .9f)
                return *face;
        throw std::logic_error("no such face");
    }
    // The room's far wall is two in line, of 3 m and 1 m.
    static Ref<Project> PlanWithWallInPieces() {
        const auto plan = PlanOfRooms();
        auto& walls = plan->building->Levels()[0]->Walls();
        // The far wall's ends both have y = 4, which makes 8; a side wall makes 4.
        const auto wall = walls.FindAll([](const Wall& each) { return each.Start().y + each.End().y > 7.9f; }).at(0);
        const auto next = Make<Wall>(1.f, 3.f, .2f);
        next->SetInfo(wall->Info<SerializableObjectBase>());
        // Both pieces end at (3, 4), so the room's outline stays closed.
        wall->SetStartEnd({0, 4}, {3, 4}), next->SetStartEnd({3, 4}, {4, 4});
        walls.Add(next);
        return plan;
    }
    static WallSideController& ShortPiece() {
        for (const auto& side : RoomShown().WallSides())
            if (auto* face = AbstractController::For<WallSideController>(side.Get()); face && side->Length() < 1.1f)
                return *face;
        throw std::logic_error("no wall is in pieces");
    }
    static DraggableFurnitureController& Shown(const Ref<Furniture>& item) {
        auto* controller = AbstractController::For<DraggableFurnitureController>(item.Get());
        if (!controller) throw std::logic_error("nothing shows the item");
        return *controller;
    }
    // The box lies along the world's axes, so that of a turned item is larger than the item.
    static Box BoxOf(const Ref<Furniture>& item) {
        Box box;
        for (const Vec3 corner : Shown(item).GetBoxVertices()) box.Grow(corner);
        return box;
    }
    static Vec2 PixelsOf(Vec3 world) { return Main::MainCamera().WorldToScreen(world); }
    // All that is saved of the home.
    static std::string Text() {
        XmlWriter writer;
        Session().project->building->Serialize(writer, "Building");
        return writer.Result();
    }

    static Ref<Furniture> New(const std::string& id) {
        const auto item = FurnitureCatalog::GetFurnitureById(id);
        if (!item) throw std::logic_error("the catalog lacks " + id);
        const VariationFilters anyStyle;
        const auto variations = item->GetVariations(&anyStyle);
        return (variations.empty() ? item->DefaultVariation() : variations[0])->CreateFurniture();
    }
    // One step of the history; the models have come when it returns.
    void Change(const std::function<void()>& change) {
        // What `change` does becomes one step. Boxes are measured from the models, hence the wait
        // until none is loading.
        Session().History().OpenTransaction();
        change();
        Session().History().CommitTransaction();
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        driver.Frames(3);
    }
    Ref<Furniture> Add(const std::string& id) {
        Ref<Furniture> added;
        Change([&] { added = ProjectHelper::AddFurniture(New(id)); });
        return added;
    }
    // The place is in the surface's own coordinates: on a wall x counts from the middle and y is
    // the height, on a ceiling x is negative. It is set before the item is added, so nobody
    // searches for one.
    Ref<Furniture> Put(const std::string& id, AbstractPlain& surface, Point place, float rotation = 0,
                       float offset = 0) {
        const auto item = New(id);
        item->SetPosition(place), item->SetRotation(rotation), item->SetPlaneOffset(offset);
        Change(
            [&] { item.As<Opening>() ? surface.Openings().Add(item.As<Opening>()) : surface.Furniture().Add(item); });
        return item;
    }
};

#define EXPECT_AT(point, x, y) \
    EXPECT_LT(glm::distance(Vec2(point), Vec2(x, y)), .012f) << "it is at " << Point(point).ToString()

}  // namespace app
