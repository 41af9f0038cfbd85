#include "app/home/ProjectLists.h"

#include <algorithm>

#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/storage/NewProjectsStorage.h"

namespace app {

namespace {

std::vector<std::vector<int>> Columns(int count) {
    std::vector<std::vector<int>> pattern;
    for (int i = 1; i <= count; i++) pattern.push_back({i});
    return pattern;
}

}  // namespace

std::vector<std::vector<int>> CardList::RowsPattern() const {
    if (Device::IsPortraitPhone()) return Columns(2);
    return Columns(Device::IsPortrait() ? 3 : 4);
}

int CardList::RowsPadding() const { return 20 + std::max(Device::LeftOffset(), Device::RightOffset()); }

// ---- MyProjectList -----------------------------------------------------------------------------------------------

void MyProjectList::Init() {
    ProjectList::Init();
    forceSelectionChanged = true;
    RestartGallery(nullptr);
    auto& storage = MyProjectsStorage::Instance();
    storage.Changed.Subscribe(*this, [this](const Ref<ProjectData>& changed) { RestartGallery(changed); });
}

void MyProjectList::RestartGallery(const Ref<ProjectData>& changed) {
    if (changed && changed->IsPhoto()) return;
    if (changed && changed->isDeleted) {
        for (const auto& item : Items()) {
            const auto card = item.As<MyProjectsGalleryItem>();
            if (!card || card->project != changed) continue;
            if (SelectedItem() == item) BaseSetSelectedItem(nullptr);
            return RemoveItems({item});
        }
        return;
    }
    const RoomTypeInfo& type = RoomTypes::Get(roomType_);
    ItemList items{Make<CreateProjectGalleryItem>(Make<NavigateCreateProject>(roomType_), type.TitleAdd())};
    const auto filter = roomType_.empty() ? std::nullopt : std::optional(roomType_);
    for (const auto& project : MyProjectsStorage::Instance().GetProjects(MyProjectType::Room, filter))
        items.push_back(Make<MyProjectsGalleryItem>(project));
    SetItems(std::move(items));
}

ListCommand::ItemList MyProjectList::GetSelectedItems() const {
    if (SelectableMode()) return ProjectList::GetSelectedItems();
    const auto& selected = BaseGetSelectedItem();
    return selected.As<MyProjectsGalleryItem>() ? ItemList{selected} : ItemList();
}

Ref<Command> MyProjectList::GetOpenCommand() { return Make<OpenMyProject>(this); }
void MyProjectList::OnSelectableModeChange() {
    for (const auto& item : Items())
        if (const auto card = item.As<MyProjectsGalleryItem>())
            card->SetTicked(SelectableMode() ? std::optional(false) : std::nullopt);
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
    for (const RoomTypeInfo& type : RoomTypes::Table()) {
        const auto thumbnails = storage.GetProjectsThumbnailsByType(type.type, RenderingStatus::None, 0);
        // Rooms of no kind come from elsewhere: they get a folder, but nobody begins one.
        if (type.type.empty() && thumbnails.empty()) continue;
        Ref<Command> command = Make<NavigateCreateProject>(type.type);
        if (!thumbnails.empty())
            command = Make<CustomActionCommand>([key = type.type] { NavigateMyProjects(key); }, "ViewProjects_" + type.type);
        cards.push_back(Make<CreateProjectByTypeGalleryItem>(
            type, command, thumbnails, storage.GetProjectsUpdatedByType(type.type, RenderingStatus::None)));
    }
    std::stable_sort(cards.begin(), cards.end(), [](const auto& a, const auto& b) { return a->updated > b->updated; });
    SetItems({cards.begin(), cards.end()});
}

// ---- NewProjectList ----------------------------------------------------------------------------------------------

void NewProjectList::Init() {
    ProjectList::Init();
    forceSelectionChanged = true;
    ItemList items;
    const auto add = [&](const Ref<ProjectData>& project, const std::string& roomType, const char* note) {
        const auto card = Make<NewProjectsGalleryItem>(project);
        card->command = Make<OpenNewProject>(project, roomType);
        if (*note) card->note = I18n::Translate(note);
        items.push_back(card);
    };
    // A furnished room of that kind comes first, or the furnished home where there is none.
    for (const char* name : {"BayWindow1", "Square"})
        if (const auto home = NewProjectsStorage::GetProject(name); home->roomType == roomType_)
            add(home, roomType_, "#Furnished");
    if (items.empty()) add(NewProjectsStorage::GetProject("Tutorial"), RoomTypes::FloorPlan, "#Furnished");
    for (const std::string_view name : NewProjectsStorage::ProjectNamesToView)
        if (name != NewProjectsStorage::MeasureWithCamera)  // needs a camera
            add(NewProjectsStorage::GetProject(name), roomType_, "");
    SetItems(std::move(items));
    SelectionChanged.Subscribe(*this, [this] {
        if (const auto card = SelectedItem().As<CardGalleryItem>()) card->command->Click();
    });
}

}  // namespace app
