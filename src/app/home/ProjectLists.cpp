/*
 * Fills the card lists of the home screens: the user's projects or photos, the kinds of rooms as
 * folders, and the shapes for a new room. Each list builds its cards in Init. The first two read
 * them from MyProjectsStorage and subscribe to its Changed event, so a save leads to a fresh set
 * of cards, while the shapes are built once. As a rebuild replaces the card objects, MyProjectList
 * carries selection and ticks over by id and directory path. Folders and shapes act as soon as
 * they are selected, by running the command that their card holds.
 */
#include "app/home/ProjectLists.h"

#include <algorithm>
#include <set>

#include "app/editor/export/share/ShareProject.h"
#include "app/gallery/screens/ShowPhotoMenu.h"
#include "app/home/ProjectCommands.h"
#include "app/home/RoomMenu.h"
#include "app/shell/App.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/ViewPanelController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/base/Text.h"

namespace app {

namespace {

// One group for each column, numbered from 1: Columns(3) gives {{1}, {2}, {3}}.
std::vector<std::vector<int>> Columns(int count) {
    std::vector<std::vector<int>> pattern;
    for (int i = 1; i <= count; i++) pattern.push_back({i});
    return pattern;
}

// A title "Kitchens" with 3 projects gives the parts "Kitchens" and "(3)". Their order is left to
// JoinInReadingOrder, so don't concatenate them here.
std::string WithCount(const std::string& title, size_t count) {
    return JoinInReadingOrder({title, Concat("(", count, ")")}, " ");
}

}  // namespace

// A phone held upright gets 2 columns, another upright device 3, and whatever lies in landscape 4,
// phones included.
std::vector<std::vector<int>> CardList::RowsPattern() const {
    if (Device::IsPortraitPhone()) return Columns(2);
    return Columns(Device::IsPortrait() ? 3 : 4);
}

// There is one number for the padding, so the larger offset decides: 44 on the left and 0 on the
// right give 64.
int CardList::RowsPadding() const { return 20 + std::max(Device::LeftOffset(), Device::RightOffset()); }

// ---- MyProjectList -----------------------------------------------------------------------------------------------

MyProjectList::MyProjectList(bool showSnapshots, std::optional<std::string> roomType) : showSnapshots_(showSnapshots) {
    // The empty type counts as a filter only in the edition with all kinds. Elsewhere it leaves
    // roomType_ null, which means no filter. The pointer borrows the entry that GetRoomTypeInfo
    // refers to and doesn't own it.
    if (roomType && (!roomType->empty() || Settings::App() == Settings::AppType::All))
        roomType_ = &RoomBuilderStorage::GetRoomTypeInfo(*roomType);
}

std::string MyProjectList::TitleOf(const RoomTypeInfo& type) {
    return type.type.empty() ? I18n::Translate("Other Rooms") : type.TitleManyMy();
}

std::string MyProjectList::Title() const {
    if (showSnapshots_) return I18n::Translate("#MyPhotosTab");
    return roomType_ ? TitleOf(*roomType_) : RoomBuilderStorage::DefaultRoomTypeInfo().TitleManyMy();
}

std::vector<std::vector<int>> MyProjectList::RowsPattern() const {
    return showSnapshots_ ? Columns(Device::IsPortrait() ? 2 : 3) : CardList::RowsPattern();
}

// The selection mode ends before the rebuild, as RestartGallery would otherwise try to carry ticks
// over from projects to photos or back.
void MyProjectList::SetShowSnapshots(bool show) {
    showSnapshots_ = show;
    SetSelectableMode(false);
    RestartGallery(nullptr);
}

// Catches up on a rebuild that was put off while a details screen was up. Passing null forces it
// and clears the flag on the way.
void MyProjectList::Shown() {
    if (hasMissedSome_) RestartGallery(nullptr);
    CardList::Shown();
}

void MyProjectList::Dispose() {
    SetSelectableMode(false);
    CardList::Dispose();
}

void MyProjectList::Init() {
    ProjectList::Init();
    forceSelectionChanged = true;
    RestartGallery(nullptr);
    auto& storage = MyProjectsStorage::Instance();
    storage.Changed.Subscribe(*this, [this](const Ref<ProjectData>& changed) { RestartGallery(changed); });
}

// Null rebuilds the list whatever has happened. With a record there are four outcomes: one of the
// other sort (photo or project) is ignored, a deleted one costs just its own card, a change under
// a details screen is put off until Shown, and the rest lead to a full rebuild.
void MyProjectList::RestartGallery(const Ref<ProjectData>& changed) {
    if (changed && changed->IsPhoto() != showSnapshots_) return;
    if (changed && changed->isDeleted) {
        for (const auto& item : Items()) {
            const auto card = item.As<MyProjectsGalleryItem>();
            if (!card || card->project != changed) continue;
            // The selection is let go before its card leaves the list. While a details screen is
            // up it stays, as that screen may still be showing the card.
            if (SelectedItem() == item && !AppHooks::IsDetailsScreen()) BaseSetSelectedItem(nullptr);
            return RemoveItems({item});
        }
        // A deleted record without a card here changes nothing, so the other cards are kept as
        // they are.
        return;
    }
    // With new cards, a picture that is steered or zoomed would begin anew.
    if ((hasMissedSome_ = changed && AppHooks::IsDetailsScreen())) return;
    // The condition above also assigns hasMissedSome_, so whoever gets here has cleared it.
    ItemList items;
    // No value asks for projects of all kinds, whereas an empty string asks for the rooms of no
    // kind. The two must stay distinct.
    const auto filter = roomType_ ? std::optional(roomType_->type) : std::nullopt;
    if (!showSnapshots_) {
        const char* any = Settings::App() == Settings::AppType::Kitchen ? "#RoomKitchenAdd" : "Add Room";
        items.push_back(Make<CreateProjectGalleryItem>(Make<NavigateCreateProject>(filter),
                                                       roomType_ ? roomType_->TitleAdd() : I18n::Translate(any)));
    }
    // One set of actions is shared by the cards of this build, which is why the handler receives
    // its card as an argument. The downcast relies on the set being given to MyProjectsGalleryItem
    // cards alone, in the loop below.
    const auto actions = std::make_shared<ProjectGalleryItem::Actions>();
    actions->editButtonAction = [](ProjectGalleryItem& own, bool) {
        AppAnalytics::LogEvent("MyProjectList", "EditButtonClick");
        OpenMyProject::PerformOpen(static_cast<MyProjectsGalleryItem*>(&own));
    };
    const auto kind = showSnapshots_ ? MyProjectType::Render : MyProjectType::Room;
    for (const auto& project : MyProjectsStorage::Instance().GetProjects(kind, filter)) {
        const auto card = Make<MyProjectsGalleryItem>(project);
        card->actions = actions;
        items.push_back(card);
    }

    // Paths are remembered instead of cards, because the cards are about to be replaced. Outside
    // the selection mode the selected card's path lands here too, but the early return below
    // leaves it unused.
    std::set<std::string> ticked;  // the sync brings projects meanwhile
    for (const auto& item : GetSelectedItems())
        if (const auto card = item.As<MyProjectsGalleryItem>()) ticked.insert(card->project->directoryPath);
    // A copy of the Ref, as the loop still compares with the old card after KeepSelected has been
    // called. A card with an empty id can't be recognised again and isn't carried over.
    const Ref<GalleryItem> selected = BaseGetSelectedItem();
    for (const auto& item : items)
        if (selected && !selected->id.empty() && item->id == selected->id) KeepSelected(item);
    SetItems(std::move(items));
    if (!SelectableMode()) return;
    // This gives each new project card an empty tick first. After the loop below it would wipe the
    // ticks just restored.
    ShowTicks();
    for (const auto& item : Items())
        if (const auto card = item.As<MyProjectsGalleryItem>(); card && ticked.contains(card->project->directoryPath))
            card->SetTicked(true);
}

// In the selection mode these are the ticked cards. Otherwise it is the selected one, or nothing
// when that is the card for adding a room, so commands such as deleting work in both modes.
ListCommand::ItemList MyProjectList::GetSelectedItems() const {
    if (SelectableMode()) return ProjectList::GetSelectedItems();
    const auto& selected = BaseGetSelectedItem();
    return selected.As<MyProjectsGalleryItem>() ? ItemList{selected} : ItemList();
}

Ref<Command> MyProjectList::GetOpenCommand() { return Make<OpenMyProject>(this); }

// A tick has three states: none at all outside the mode, and empty or set within it. Calling this
// within the mode resets all project cards to empty.
void MyProjectList::ShowTicks() {
    for (const auto& item : Items())
        if (const auto card = item.As<MyProjectsGalleryItem>())
            card->SetTicked(SelectableMode() ? std::optional(false) : std::nullopt);
        else if (const auto add = item.As<CreateProjectGalleryItem>()) add->SetIsSelectableMode(SelectableMode());
}

void MyProjectList::OnSelectableModeChange() {
    ShowTicks();
    if (!SelectableMode()) return ViewPanelController::HideViewPanel();
    ToolBarData bar;
    bar.leftButtons = {Make<ToolbarButton>(Make<SelectAllMyProjects>(this), "#SelectAll")};
    // Sharing goes in front of "select all". Photos offer it regardless, projects only where there
    // is a share site.
    if (showSnapshots_ || ShareProjectBase::HasShareSite())
        bar.leftButtons.insert(bar.leftButtons.begin(),
                               Make<ToolbarButton>(Make<ShareProject>(this, true), "", "other/share_blue@2x.png"));
    bar.rightButtons = {
        Make<ToolbarButton>(Make<DeleteProject>(this), "", "icon_3d_editor/edit_furniture/delete_red@2x.png")};
    const auto more = showSnapshots_ ? Ref<Command>(Make<ShowPhotoMenu>(this)) : Ref<Command>(Make<ShowRoomMenu>(this));
    bar.rightButtons.push_back(Make<ToolbarButton>(more, "", "icon_3d_editor/more_black@2x.png"));
    ViewPanelController::Options options;
    // The panel can also be closed by itself, and the mode has to end with it. The weak reference
    // keeps the panel from holding the list alive.
    options.onCloseAction = [list = WeakRef(this)] {
        if (list) list->SetSelectableMode(false);
    };
    ViewPanelController::ShowViewPanel(bar, nullptr, std::move(options));
}

// ---- RoomTypeShortcutsList ---------------------------------------------------------------------------------------

void RoomTypeShortcutsList::Init() {
    ProjectList::Init();
    forceSelectionChanged = true;
    LoadGallery();
    // Several saves within a second lead to one new list.
    MyProjectsStorage::Instance().Changed.Subscribe(*this, [this](const Ref<ProjectData>&) {
        if (!std::exchange(isReloading_, true)) StartRoutine(*this, ReloadGallery(this));
    });
    SelectionChanged.Subscribe(*this, [this] {
        const auto card = SelectedItem().As<CardGalleryItem>();
        if (!card) return;
        AppAnalytics::LogEvent("RoomTypeShortcutsList", card->command->GetLogEventId());
        card->command->Click();
    });
}

Routine RoomTypeShortcutsList::ReloadGallery(WeakRef<RoomTypeShortcutsList> list) {
    co_await Seconds(1);
    if (!list) co_return;
    list->isReloading_ = false;
    list->LoadGallery();
}

void RoomTypeShortcutsList::LoadGallery() {
    const auto& storage = MyProjectsStorage::Instance();
    std::vector<Ref<CreateProjectByTypeGalleryItem>> cards;
    for (const RoomTypeInfo& type : RoomBuilderStorage::RoomTypesInfo()) {
        // The number of thumbnails serves as the number of projects: none makes the card begin a
        // room of that kind, some make it open the folder and show the count in its title.
        const auto thumbnails = storage.GetProjectsThumbnailsByType(type.type, RenderingStatus::None, 0);
        Ref<Command> command = Make<NavigateCreateProject>(type.type);
        if (!thumbnails.empty())
            command =
                Make<CustomActionCommand>([key = type.type] { NavigateMyProjects(key); }, "ViewProjects_" + type.type);
        cards.push_back(Make<CreateProjectByTypeGalleryItem>(
            type, command,
            thumbnails.empty() ? type.TitleAdd() : WithCount(MyProjectList::TitleOf(type), thumbnails.size()),
            thumbnails, storage.GetProjectsUpdatedByType(type.type, RenderingStatus::None)));
    }
    // Stable, so that kinds with equal times keep the table's order: times of 0, 50, 0 and 90 come
    // out as 90, 50, then the first 0 and the second.
    std::stable_sort(cards.begin(), cards.end(), [](const auto& a, const auto& b) { return a->updated > b->updated; });
    SetItems({cards.begin(), cards.end()});
}

// ---- NewProjectList ----------------------------------------------------------------------------------------------

std::vector<std::vector<int>> NewProjectList::RowsPattern() const {
    // An upright phone gets 3 columns, a larger device in landscape 5, and both a phone in
    // landscape and a larger upright device 4.
    return Columns(Device::IsPortraitPhone() ? 3 : Device::IsLandscape() && !Device::IsPhone() ? 5 : 4);
}

void NewProjectList::Init() {
    ProjectList::Init();
    forceSelectionChanged = true;
    ItemList items;
    // The kind of room is handed to the command separately from the shape, so the same bare shape
    // can start a room of whatever kind this list is for. An empty note leaves the card without
    // one.
    const auto add = [&](const Ref<ProjectData>& project, const std::string& roomType, const char* note) {
        const auto card = Make<NewProjectsGalleryItem>(project);
        card->command = Make<OpenNewProject>(project, roomType);
        if (*note) card->note = I18n::Translate(note);
        items.push_back(card);
    };
    // What is furnished comes first: a room of that kind, or for who plans more than a room, a home.
    for (const char* name : {"BayWindow1", "Square"})
        if (const auto home = NewProjectsStorage::GetProject(name); home->roomType == roomType_)
            add(home, roomType_, "#Furnished");
    if (roomType_ == RoomTypes::FloorPlan)
        add(NewProjectsStorage::GetProject("Tutorial"), RoomTypes::FloorPlan, "#Furnished");
    // The bare shapes follow the furnished ones, in the order of the table. Measuring with the
    // camera is left out unless the settings turn it on.
    for (const std::string_view name : NewProjectsStorage::ProjectNamesToView)
        if (name != NewProjectsStorage::MeasureWithCamera ||
            AppSettingsController::AppSettingsData().showMeasureWithCameraButton)
            add(NewProjectsStorage::GetProject(name), roomType_, "");
    SetItems(std::move(items));
    SelectionChanged.Subscribe(*this, [this] {
        const auto card = SelectedItem().As<CardGalleryItem>();
        if (!card) return;
        AppAnalytics::LogEvent("RoomShape", ClassName(card->command));
        card->command->Click();
    });
}

}  // namespace app
