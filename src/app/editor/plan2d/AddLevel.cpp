/*
 * Asks for a name and adds a level at the top or bottom of the building. The level next to that
 * place is cloned and stripped of loose furniture and typed sizes; once it is inserted, its
 * open-air rooms may go as well, and the view moves to it. Stripping works on the clone before it
 * joins the project, while removing rooms needs the controllers and so comes after the insertion.
 */
#include "app/editor/plan2d/AddLevel.h"

#include <algorithm>

#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditStep.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/InputBox.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/base/Text.h"

namespace app {

namespace {

void CleanFurniture(DomainCollection<Furniture>& list, bool isOnWall) {
    // Primitives and wall electricity stay everywhere, lamps only on walls: a lamp standing on the
    // floor goes. So does an item that the catalog doesn't know.
    const auto isLoose = [isOnWall](const Furniture& item) {
        const FurnitureInfo* kind = CatalogItemOf(item);
        if (!kind) return true;
        const bool isLamp = std::ranges::any_of(kind->Tags(), [](const auto& tag) { return Contains(tag, "Lamp"); });
        return !kind->IsPrimitive() && !kind->IsWallElectricity() && !(isOnWall && isLamp);
    };
    for (const auto& item : list.FindAll(isLoose)) list.Remove(item);
}

Ref<Level> EmptyCopyOf(const Level* source) {
    if (!source) {
        const auto level = Make<Level>();
        level->Rooms().Clear();
        return level;
    }
    const auto level = Clone(*source);
    for (Room* room : LevelFurniture::RoomsOf(*level)) {
        CleanFurniture(room->Floor()->Furniture(), false);
        room->SetTypedSize(Vec2(0));  // nobody has typed it here
    }
    for (const auto& side : level->GetAllWalls()) {
        CleanFurniture(side->Furniture(), true);
        side->SetTypedLength(0);
        for (Opening* opening : side->Openings()) opening->SetLockedLeft(false), opening->SetLockedRight(false);
    }
    return level;
}

// Nothing of it is in the air, nor below the ground. What lies under a roof may be a loggia.
void RemoveGardens(const LevelController& level) {
    const auto rooms = level.Rooms().All<AbstractRoomController>();
    std::vector<Ref<AbstractRoomController>> gardens;
    for (AbstractRoomController* room : rooms)
        if (CeilingController::IsOpenAir(*room)) gardens.emplace_back(room);
    // If every room is open to the sky, all of them stay, as the level would otherwise have none.
    // With one garden among three rooms, the garden goes.
    if (gardens.size() < rooms.size())
        for (const auto& garden : gardens) garden->Remove();
}

void Add(ProjectController& session, bool isBelow, const std::string& typed) {
    DomainCollection<Level>& levels = session.project->building->Levels();
    const int source = isBelow ? 0 : levels.Count() - 1;
    const auto level = EmptyCopyOf(levels[source]);
    // True if the copied level stands on one that isn't a lower level. With a ground floor and one
    // above it, open-air rooms of the upper one are kept; with a cellar and a ground floor, those
    // of the latter go. Worked out before the insertion, which shifts the indices.
    const bool isUpstairs = source > 0 && !levels[source - 1]->IsLowerLevel();  // there it is a balcony
    // Without a name of its own it is called by its place, wherever that will be.
    const std::string title(Trimmed(typed));
    const auto isOf = [&](int index) { return title == ToReadingOrder(session.building->GetLevelTitleByIndex(index)); };
    // The box offers the title of the next level on top, whichever button is pressed. Left
    // unchanged, it counts as no name for a level below, too.
    const bool isUsual = isOf(levels.Count()) || (isBelow && isOf(-1));
    level->SetLevelName(isUsual ? "" : title);
    level->SetIsLowerLevel(isBelow);
    {
        // Insertion and removal of the gardens belong to one step, which ends before the view
        // changes.
        const EditStep step;
        levels.Insert(isBelow ? 0 : levels.Count(), level);
        if (const auto* shown = AbstractController::For<LevelController>(level.Get()); shown && !isUpstairs)
            RemoveGardens(*shown);
    }
    AppAnalytics::LogEvent("BuildingLevels", "AddLevelToBuilding", std::to_string(levels.Count()));
    if (auto* shown = AbstractController::For<LevelController>(level.Get())) BaseEditorView::SetViewLevel(*shown);
}

}  // namespace

bool AddLevel::IsAllowed() {
    const ProjectController* session = ProjectController::Instance();
    if (Settings::App() == Settings::AppType::Kitchen || EditorHelper::IsVisitRoomMode()) return false;
    const int count = session && session->building ? session->building->Levels().Count() : 0;
    // Without a session or building the count is 0, so the answer is no.
    return count >= 1 && count < MostLevels;
}

void AddLevel::StaticClick(std::function<void()> onLevelAdded) {
    const WeakRef<ProjectController> session = ProjectController::Instance();
    if (!session) return;
    AppHooks::HideSideMenu();
    const auto adding = [&](bool isBelow) -> DialogButton::Handler {
        return [=](const std::string& typed) {
            // The box may outlast the project it was opened for. Then nothing is added, and the
            // callback isn't called.
            if (!session || session.Get() != ProjectController::Instance()) return;
            Add(*session, isBelow, typed);
            if (onLevelAdded) onLevelAdded();
        };
    };
    InputBoxParameters box;
    box.title = "#EnterFloorName";
    box.inputValue = session->building->GetLevelTitleByIndex(session->project->building->Levels().Count());
    box.buttons = {DialogButton("#AddLevel", adding(false)), DialogButton("#AddLowerLevel", adding(true))};
    box.cancelButton = DialogButton("Cancel");
    box.activeButton = 1;
    box.validate = [](const std::string& text) { return !text.empty(); };
    box.validationErrorMessage = "#FloorNameValidationMessage";
    InputBox::Show(std::move(box));
}

}  // namespace app
