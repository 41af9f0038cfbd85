// The questions by which a new room is furnished.
#include "app/editor/catalog_ui/AddCustomPicture.h"
#include "app/editor/catalog_ui/SheetCommands.h"
#include "app/editor/catalog_ui/StyleLists.h"
#include "app/editor/catalog_ui/ViewedRoom.h"
#include "app/editor/finishes/MaterialsPopup.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture_edit/WallFaceCommands.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/styles/BaseModularStyleController.h"
#include "app/editor/views3d/WalkView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/filters/RoomStylesList.h"
#include "app/onboarding/flow/TutorialActions.h"
#include "app/onboarding/hints/CatalogPromptHints.h"
#include "app/onboarding/hints/ChatPrompt.h"
#include "app/onboarding/hints/RoomChangeStylePromptHint.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/Recommendations.h"
#include "document/core/AppSettingsController.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

// The one list that the whole file works on, handed out by reference: the Ask functions append to
// it, ClearItems empties it, and the selected index counts in it.
std::vector<Ref<BaseCatalogPromptHint>>& Items() {
    static PerRun<std::vector<Ref<BaseCatalogPromptHint>>> items;
    return *items;
}

// Appends at the end, so the order of the calls is the order of the questions. The command's
// factory is only stored here, not called.
void Ask(const char* title, const char* yes, MaterialChangePromptHint::GetCommand command) {
    Items().push_back(Make<MaterialChangePromptHint>(title, yes, std::move(command)));
}

// ---- Windows ----

std::vector<Ref<Opening>> WindowsOf(const Ref<WallSide>& side) {
    // Openings without info or without an item are passed over before anything is read from them.
    return side->Openings().FindAll([](const Opening& opening) {
        return opening.Info() && opening.Info()->item && opening.Info()->item->IsWindow();
    });
}

// Empty when no room is viewed, so callers need no test of their own.
std::vector<Ref<WallSide>> ViewedSides() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room ? room->WallSides() : std::vector<Ref<WallSide>>();
}

bool HasWindows() {
    return std::ranges::any_of(ViewedSides(), [](const auto& side) { return !WindowsOf(side).empty(); });
}

// Turns to the wall of the viewed room that has the most windows, and selects the first of them.
void ShowWindowWall() {
    // Kept in a local because `best` points into it down to the last line.
    const auto sides = ViewedSides();
    // Among equals the first wins: with 1, 2 and 2 windows it is the second side. Without any
    // sides the result is the end, which must be tested before it is read.
    const auto best = std::ranges::max_element(sides, {}, [](const auto& side) { return WindowsOf(side).size(); });
    if (best == sides.end() || WindowsOf(*best).empty()) return;

    // Noted before the switch to the walk view, since it decides afterwards whether to go back.
    const bool wasCircling = EditorHelper::CurrentView() == EditorHelper::View::Panorama;
    // The walk view is left at once: what it is asked while it glides would be forgotten.
    if (wasCircling) App::CurrentScreen()->AddCustomParameter("animate", false);
    App::CurrentScreen()->SetCurrentView<WalkView>();
    // The current view is the walk view by now, and that is the one to be turned. Without a
    // controller for the side the turn is left out, but the window is still selected.
    if (auto* face = AbstractController::For<WallSideController>(best->Get()))
        BaseEditorView::Current()->PanToController(*face, face->Center3(), false);
    if (wasCircling) App::CurrentScreen()->SetCurrentView<PanoramaView>();
    EditorHelper::Selection()->Set(WindowsOf(*best)[0]);
}

// ---- Kitchens ----

bool HasPieces(StyleChoice::Kind kind) {
    // No list and an empty list both count as having no pieces.
    BaseModularStyleController* style = StyleChoice{kind}.Style();
    const auto pieces = style->RequestValue([&] { return style->GetAllFurniture(); }, true);
    return pieces && !pieces->empty();
}

// Base and wall cabinets in one list, so that a single question can cover the fronts of both.
class CabinetFrontsList final : public ModularFurnitureVariationList {
public:
    CabinetFrontsList()
        : ModularFurnitureVariationList({StyleChoice::BaseCabinets, true, StyleChoice::WallCabinets}, true) {}
    document::Caption Caption() const override { return "#CabinetFrontsChangeButton"; }
};

// Gives none, one or two questions: either kind of cabinet is enough for the fronts, and the
// countertop is judged by itself.
void AskAboutKitchen() {
    if (HasPieces(StyleChoice::BaseCabinets) || HasPieces(StyleChoice::WallCabinets))
        Ask("#AskForCabinetFrontsChange", "#CabinetFrontsChangeButton", [] {
            // The popup is made inside the command's action, so neither listing the question nor
            // making its command opens anything.
            return Make<CustomActionCommand>([] { Make<MaterialsPopup>(true)->Show(Make<CabinetFrontsList>()); },
                                             "ExpandReplaceCabinetFront");
        });
    if (HasPieces(StyleChoice::Countertop))
        Ask("#AskForCountertopChange", "#CountertopChangeButton", [] {
            return Make<CustomActionCommand>(
                [] { Make<MaterialsPopup>(true)->Show(Make<CountertopVariationList>(true)); }, "ReplaceCountertop");
        });
}

// ---- Furniture ----

bool IsLargeEnough(const AbstractRoomController& room, std::string_view minSize) {
    // A text that yields no size sets no limit. Otherwise the room's area is turned into a size of
    // the same scale, and an equal size is enough.
    const auto wanted = RoomBuilderState::GetSizeFromString(minSize);
    return !wanted || *wanted <= RoomBuilderState::GetSizeFromArea(room.Info(), room.GetArea());
}

void AskForFurniture(const AbstractRoomController& room) {
    // Only pieces that are asked for count against this number. With 2 lacking and the second of
    // four usual pieces too large for the room, the first and third are asked for and the fourth
    // isn't reached.
    int lacking = ProjectHelper::AvailableFurnitureCount(EditorHelper::ViewedLevel().Get(), room, 4);
    const auto& usual = room.Info().furniture;
    for (size_t i = 0; i < usual.size() && lacking > 0; i++)
        if (IsLargeEnough(room, usual[i].minSize)) Items().push_back(Make<AddFurniturePromptHint>(usual[i])), lacking--;
}

// It may have come to the room since the questions were written down.
bool IsAnswered(const Ref<BaseCatalogPromptHint>& hint) {
    // Only furniture questions have a category to look for; for the others this stays null, so
    // they never count as answered. For furniture one piece in the room is enough, if any of its
    // categories has the same name.
    const auto category =
        hint.As<AddFurniturePromptHint>() ? FurnitureCategoriesStorage::GetCategory(hint->promptTitleKey) : nullptr;
    return category && std::ranges::any_of(ViewedRoom::Variations(), [&](const auto& variation) {
               return std::ranges::any_of(Recommendations::GetCategoriesByFurniture(*variation->item, false),
                                          [&](const auto& own) { return own->name == category->name; });
           });
}

// The kitchen comes first and the custom picture last, which is asked for in any case. Windows are
// looked for now, and once more by ShowWindowWall when a command is made, as they may be gone by
// then.
void FillOldFurnitureTutorial(const AbstractRoomController& room) {
    if (room.Info().type == RoomTypes::Kitchen) AskAboutKitchen();
    if (AppSettingsController::AppSettingsData().tutorialSuggestFurniture) AskForFurniture(room);
    if (HasWindows()) {
        // The comma matters: the view is turned and the window selected before the command is
        // made.
        Ask("#AskForWindowView", "#WindowViewButton", [] { return ShowWindowWall(), Make<ReplaceStreetView>(); });
        const auto curtains = [] {
            ShowWindowWall();
            const auto command = Make<ReplaceSimilarFurniture>();
            command->activeTabIndex = 1;
            return command;
        };
        Ask("#AskForCurtainsChange", "#CurtainsChangeButton", curtains);
    }
    Ask("#AskForCustomPicture", "#CustomPictureButton",
        [] { return Make<CustomActionCommand>([] { AddCustomPicture(); }, "AddCustomPicture"); });
}

}  // namespace

const std::vector<Ref<BaseCatalogPromptHint>>& TutorialActions::TutorialItems() { return Items(); }

void TutorialActions::FillTutorialItems(bool alsoStyle) {
    const AppSettingsInfo& switches = AppSettingsController::AppSettingsData();
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // A list that has questions is left as it is, even with alsoStyle; to get the style question
    // into it, ClearItems has to come first.
    if (!Items().empty() || !room || (switches.doNotStartWizardOnFloorplan && room->IsLevel())) return;

    // Put first, ahead of the questions about single surfaces. Without alsoStyle it is left out
    // once the project has a style.
    if (RoomStylesList::IsAvailableType(room->Info().type) &&
        (alsoStyle || EditorHelper::OpenProject()->styles.empty()))
        Items().push_back(Make<RoomChangeStylePromptHint>());
    Items().push_back(Make<WallChangePromptHint>());
    if (EditorHelper::OpenProject()->roomType != RoomTypes::Outdoor)
        Ask("#AskForPlinth", "#AddPlinths", [] { return Make<AddPlinthsToRoom>(EditingContext::EditingRoom()); });
    Ask("#AskForFloorChange", "#FloorChangeButton", [] {
        // The floor is selected before the command is made. If no room is viewed any more, the
        // selection stays as it was and the command is made all the same.
        if (const auto viewed = EditorHelper::ViewedRoom()) EditorHelper::Selection()->Set(viewed->Floor());
        return Make<ReplaceColor<Floor>>();
    });
    // In a new project a value of 2 or 3 brings the further questions for every type of room,
    // while with 0 or 1 only a kitchen gets them. Projects that aren't new never do.
    const int tips = switches.enableTipsForBlankByDefault;
    if (EditorHelper::IsNewProject() && (tips == 2 || tips == 3 || room->Info().type == RoomTypes::Kitchen))
        FillOldFurnitureTutorial(*room);
}

// The list is emptied before the first hint ends, so whatever reacts to that already finds no
// questions and no current hint.
void TutorialActions::ClearItems() {
    // A runner may still hold one.
    for (const auto& item : std::exchange(Items(), {})) item->EndHint(), item->Destroy();
    ChatPrompt::Dispose();
    // The next list starts at its first question.
    tutorialSelectedIndex = 0;
}

// Only the upper end needs a test, as MovePrev stops at 0. An empty list gives null, since 0 is
// not below 0.
Ref<BaseCatalogPromptHint> TutorialActions::CurrentHint() {
    return tutorialSelectedIndex < TutorialProgressCount() ? Items()[size_t(tutorialSelectedIndex)] : nullptr;
}

void TutorialActions::StartCurrentHint() {
    if (const auto hint = CurrentHint()) hint->StartHint();
}

// Steps on by one, then past questions that the room has answered meanwhile, but stops at the last
// even if that is answered. Of five questions, standing at index 1 with 2 and 3 answered, it goes
// to 4. In an empty list `last` is -1 and nothing moves.
void TutorialActions::MoveNext() {
    const int last = TutorialProgressCount() - 1;
    if (tutorialSelectedIndex < last) ++*tutorialSelectedIndex;
    while (tutorialSelectedIndex < last && IsAnswered(CurrentHint())) ++*tutorialSelectedIndex;
}

// Goes back one step without passing over answered questions, so these can be seen again.
void TutorialActions::MovePrev() {
    if (tutorialSelectedIndex > 0) --*tutorialSelectedIndex;
}

}  // namespace app
