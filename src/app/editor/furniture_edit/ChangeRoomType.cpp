/*
 * Offers the room types in a gallery and gives the chosen one to the room that is active or
 * viewed. The change of type and name forms one undo step; only after it is closed does the
 * project's folder come into play. A project of one room may move along to the new type's folder,
 * while one of several rooms may bring up a question about the floor plan folder.
 */
#include "app/editor/furniture_edit/ChangeRoomType.h"

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"

namespace app {

namespace {

// An active floor stands for its room. With anything else active, or nothing, the viewed room is
// taken; that can be null too, so callers must test.
AbstractRoomController* ChosenRoom() {
    if (const auto* floor = dynamic_cast<FloorController*>(ActiveController())) return floor->ParentRoom();
    auto* room = dynamic_cast<AbstractRoomController*>(ActiveController());
    return room ? room : BaseEditorView::ViewRoom();
}

// With rooms of several kinds it has become a floor plan. Asked once while the project is open.
void OfferFloorPlanFolder(ProjectController& session) {
    // The flag is set last in the chain, so a project that is skipped for its folder or for the
    // app doesn't use up its one question.
    if (session.project->roomType == RoomTypes::FloorPlan || Settings::App() == Settings::AppType::Kitchen ||
        std::exchange(session.info.moveToFloorplanAsked, true))
        return;
    const std::function<void()> move = [] {
        ProjectController::MoveToFolder(RoomBuilderStorage::GetRoomTypeInfo(RoomTypes::FloorPlan));
    };
    MessageBox::Show(
        {.title = I18n::Translate("#AskMoveToFloorplan",
                                  {RoomBuilderStorage::GetRoomTypeInfo(RoomTypes::FloorPlan).TitleManyMy()}),
         .buttons = {DialogButton("Move", move)},
         .cancelButton = DialogButton("No, thanks"),
         .activeButton = 1});
}

}  // namespace

bool ChangeRoomType::Visible() const {
    const SelectionManager* selection = EditorHelper::Selection();
    const Ref<DomainObject> clicked = selection ? selection->GetClicked() : nullptr;
    // A level also passes as a room here, so it has to be ruled out by itself.
    return (clicked.As<Room>() && !clicked.As<Level>()) || clicked.As<Floor>();
}

void ChangeRoomType::HighlightOnShow() {
    if (const AbstractRoomController* room = ChosenRoom()) HighlightSelection(room->GetRoom().RoomType());
}

ListCommand::ItemList ChangeRoomType::GetGalleryItems() const {
    ItemList items = RoomTypesList::GetGalleryItems();
    for (const auto& item : items)
        if (item->id.empty()) item->caption = I18n::Translate("Other Rooms");
    return items;
}

void ChangeRoomType::OnSelectionChanged(const RoomTypeInfo& type) {
    ProjectController* session = ProjectController::Instance();
    const Ref<AbstractRoomController> shown = session ? ChosenRoom() : nullptr;
    // Choosing the type it already has leaves no empty undo step.
    if (!shown || shown->GetRoom().RoomType() == type.type) return;
    Room& room = shown->GetRoom();
    int rooms = 0;  // of all floors
    for (const Level* level : session->project->building->Levels()) rooms += level->Rooms().Count();
    // After an undo the project still lies where the room's kind has taken it.
    const std::string& folder = session->project->roomType;
    // Must be worked out before the type changes, as it compares the folder with the old one. Say
    // a bedroom became a kitchen and was undone: the folder is still the kitchen's, which
    // folderOfOnlyRoom remembers, so the next choice moves the project again. A single room in
    // some other folder stays there.
    const bool isWholeProject = rooms == 1 && (folder == room.RoomType() || folder == session->info.folderOfOnlyRoom);
    {
        const EditStep step;
        // Taken before the type changes, since the name is checked against the old title.
        const std::string oldTitle = shown->Info().Title();
        room.SetRoomType(type.type);
        if (const auto named = shown.As<RoomController>()) named->CheckResetRoomName(oldTitle);
    }
    ContextToolbar::Hide();
    if (isWholeProject) session->info.folderOfOnlyRoom = type.type, ProjectController::MoveToFolder(type);
    else if (rooms > 1) OfferFloorPlanFolder(*session);
}

}  // namespace app
