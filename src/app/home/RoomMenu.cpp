/*
 * Carries out what the menu for one chosen project offers. ShowRoomMenu gathers the buttons, and
 * each makes its command for the same list when pressed. Copying, renaming and moving fetch the
 * record anew through ProjectOf, so they work on the storage's present one and not on the card's.
 * Renaming and moving then save through Change, which puts the record back if that fails.
 */
#include "app/home/RoomMenu.h"

#include "app/editor/export/share/ShareProject.h"
#include "app/home/ProjectCommands.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/ViewPanelController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"

namespace app {

namespace {

// The one that the storage has now: a sync may have replaced it while a question was open. None when it is gone.
Ref<ProjectData> ProjectOf(const Ref<GalleryItem>& item) {
    // An item that isn't a project's card, such as the one for adding a room, gives null as well.
    const auto card = item.As<MyProjectsGalleryItem>();
    const auto record = card ? MyProjectsStorage::Instance().LookupProjectData(card->project->directoryPath) : nullptr;
    return record && !record->isDeleted ? record : nullptr;
}

void TellNotSaved() { NotificationBox::Show("#ChangesNotSaved", true); }

// Changes a field of the record, for good and for the user's other devices. After a failure it is as before.
bool Change(const Ref<ProjectData>& record, std::string ProjectData::*field, std::string value) {
    const std::string before = std::exchange((*record).*field, std::move(value));
    // The tuple copies the three values, so they survive the new time and ProjectChanges, both of
    // which come before the save. A failure puts them back along with the field.
    const auto [updated, id, waitsFor] = std::tuple(record->updated, record->remoteId, record->waitsFor);
    record->updated = Clock::UtcNow();
    MyProjectsStorage::ProjectChanges(*record);
    if (!ProjectStorage::SaveMetadata(*record)) {
        (*record).*field = before;
        std::tie(record->updated, record->remoteId, record->waitsFor) = std::tie(updated, id, waitsFor);
        return TellNotSaved(), false;
    }
    // The record has a new time, so its place in the order may have changed. This and the notice
    // of the save come only after the file is written.
    MyProjectsStorage::Instance().Resort(record);
    MyProjectsStorage::ProjectSaved(record);
    return true;
}

// The document names its kind too: that is what the editor and other devices go by. The rest of its text stays.
bool WriteRoomType(const ProjectData& record, const std::string& type) {
    auto text = record.LoadFile(ProjectStorage::ProjectFileName);
    const size_t start = text ? text->find("<Project") : std::string::npos;
    if (start == std::string::npos) return false;
    // The range runs from just after "<Project" to the next ">". With the type "Kitchen", <Project
    // Version="2" RoomType="Bath"> becomes <Project RoomType="Kitchen" Version="2">: the old
    // attribute is cut out along with the space before it, and the new one goes first, even where
    // there was none.
    const size_t attributes = start + std::string_view("<Project").size(), length = text->find('>', start) - attributes;
    const std::string others = Regex(R"(\sRoomType="[^"]*")").Replace(text->substr(attributes, length), "");
    text->replace(attributes, length, " RoomType=\"" + type + "\"" + others);
    return WriteFile(record.GetProjectPath(), *text);
}

void ChooseFolder(const Ref<ProjectList>& list, const Ref<MoveRoomToFolder>& folders) {
    // The sheet takes the place of the selection's bar.
    list->SetSelectableMode(false);
    const auto picker = Make<NavigateSelectRoomType>(folders);
    picker->Click();
    // The picker is a parameter and not a capture: the routine outlives this lambda, and captures
    // would go with it, while parameters are kept in the coroutine itself. The picker is disposed
    // of once no panel is shown.
    const auto waiting = [](Ref<Command> picker) -> Routine {
        while (ViewPanelController::IsShown()) co_await NextFrame();
        picker->Dispose();
    };
    StartRoutine(*list, waiting(picker));
}

}  // namespace

void ShowRoomMenu::Click() {
    const auto card = list_->GetSelectedItem().As<MyProjectsGalleryItem>();
    if (!card) return;
    DialogParameters menu{.cancelButton = DialogButton("Cancel"), .hidePopups = false, .isVertical = true};
    // The buttons are pressed after Click has returned, so each holds its own copies of the action
    // and the list and doesn't depend on this command.
    const auto offer = [&](const char* caption, std::function<void(const Ref<ProjectList>&)> action) {
        menu.buttons.emplace_back(caption, [=, list = list_] { action(list); });
    };
    offer("#ChangeRoom", [card](const auto&) { card->Open(false); });
    if (ShareProjectBase::HasShareSite())
        offer("#ExportProjectTitle", [](const auto& list) { Make<ShareProject>(list, true)->Click(); });
    offer("Copy", [](const auto& list) { Make<CopyMyProject>(list)->Click(); });
    offer("Rename", [](const auto& list) { Make<RenameMyProject>(list)->Click(); });
    if (Settings::App() == Settings::AppType::All)
        offer("Move", [](const auto& list) { ChooseFolder(list, Make<MoveRoomToFolder>(list)); });
    // The card from when the menu was opened is deleted, whatever is selected by then. Calling
    // Delete directly passes by Click, and the event is logged here.
    offer("Delete", [card](const auto& list) {
        const auto command = Make<DeleteProject>(list);
        AppAnalytics::LogEvent("ShowRoomMenu", command->GetLogEventId());
        command->Delete({card});
    });
    // Marks the last button, so "Delete" has to remain the last one offered.
    menu.buttons.back().isDelete = true;
    MessageBoxCanvas::Show(std::move(menu), false, "", false, true);
}

// A project that is gone, can't be cloned or can't be saved brings the same notice, and the loop
// goes on with the next. The mode ends either way.
void CopyMyProject::Click() {
    auto& storage = MyProjectsStorage::Instance();
    for (const auto& item : list_->GetSelectedItems()) {
        const auto original = ProjectOf(item);
        const auto copy = original ? original->Clone() : nullptr;
        if (copy) copy->title = storage.GetAvailableProjectTitle(original->title);
        if (!copy || !storage.SaveProjectData(copy, false, true)) TellNotSaved();
        else MyProjectsStorage::ProjectSaved(copy);
    }
    list_->SetSelectableMode(false);
}

void RenameMyProject::Click() {
    const auto card = list_->GetSelectedItem().As<MyProjectsGalleryItem>();
    // Each way out must call this: no card, cancelling, and renaming whether it succeeded or not.
    const auto end = [list = list_] { list->SetSelectableMode(false); };
    if (!card) return end();
    InputBoxParameters question;
    question.title = "#EnterRoomName";
    question.inputValue = card->project->title;
    question.validate = [](const std::string& text) { return !text.empty(); };
    question.validationErrorMessage = "#RoomNameValidationMessage";
    question.cancelButton = DialogButton("Cancel", end);
    // Validation sees the text before it is trimmed, so the title is checked again here. An empty
    // or unchanged one saves nothing, and the card's caption changes only after a successful save.
    question.buttons = {DialogButton("Rename", [card, end](const std::string& typed) {
        const std::string title = Trimmed(typed);
        const auto record = ProjectOf(card);
        if (record && !title.empty() && title != record->title && Change(record, &ProjectData::title, title)) {
            card->caption = title;
            card->UpdateCaption();
        }
        end();
    })};
    question.activeButton = 1;
    InputBox::Show(std::move(question));
}

void MoveRoomToFolder::Init() {
    RoomTypesList::Init();
    // Kept for later, as ChooseFolder ends the selection mode and the ticks are gone when a kind
    // is chosen.
    card_ = list_->GetSelectedItem();
    if (const auto record = ProjectOf(card_)) HighlightSelection(record->roomType);
}

// The kind is stored twice, in the document and in the record, and both must agree. The document
// is written first; if the record then can't be saved, the text read beforehand is written back.
void MoveRoomToFolder::OnSelectionChanged(const RoomTypeInfo& type) {
    const auto record = ProjectOf(card_);
    if (!record || record->roomType == type.type) return;
    const auto document = record->LoadFile(ProjectStorage::ProjectFileName);
    if (!WriteRoomType(*record, type.type)) return TellNotSaved();
    if (!Change(record, &ProjectData::roomType, type.type)) {
        WriteFile(record->GetProjectPath(), *document);
        return;
    }
    // Lists that follow the storage rebuild on this, so the card leaves a list filtered for its
    // former kind.
    MyProjectsStorage::Instance().Changed.Raise(record);
    NotificationBox::Show(I18n::Translate("#YourProjectMoved", {type.TitleMany()}), false, nullptr, 2);
}

}  // namespace app
