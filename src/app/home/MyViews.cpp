/*
 * Shows the user's own rooms, projects, photos and saved ideas as lists under a shared strip of
 * tabs. MyItemsView adds the strip, the toolbars and the step to the details screen to what
 * ListView does; its subclasses choose the list and react to its selection. Choosing a tab
 * replaces the view, and with it the strip. Parameters tell MyProjectsView which list to make, and
 * GetBackParameters writes them again for the way back. A list opened in the details is handed
 * over rather than disposed.
 */
#include "app/home/MyViews.h"

#include "app/gallery/data/NonPublishedProjectList.h"
#include "app/gallery/data/SavedIdeasProjectList.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/home/NavigationCommands.h"
#include "app/home/ProjectCommands.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/social/notifications/NotificationPopup.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/toolbars/TabItem.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// Added to the gallery's top while the strip is shown, in interface units.
constexpr float kTabsHeight = 52;

bool IsKitchenEdition() { return Settings::App() == Settings::AppType::Kitchen; }

void AddSyncButtons() {
    // Without a backend there is nothing to sync with, so neither button appears.
    if (!ServerApi::HasBackend()) return;
    const auto state = Make<ToolbarButton>(Make<Sync>(), "Sync");
    state->color = Color(.5f, .5f, .5f);
    AppScreen::LeftToolbar().AddButton(state);
    AppScreen::LeftToolbar().AddButton(Make<ToolbarButton>(Make<SyncEnable>(), "#SyncDisabled"));
}

}  // namespace

void MyTabs::Init() {
    ItemList tabs;
    const auto add = [&](const char* view, const char* caption) {
        tabs.push_back(Make<TabItem>(view, caption, "", "", "Tabs/tabs-panel-my-item"));
    };
    IsKitchenEdition() ? add("MyProjectsView", "#RoomKitchenManyMy") : add("RoomTypesView", "RoomManyMy");
    add("MyPhotosView", "#MyPhotosTab");
    if (ServerApi::HasBackend()) add("SavedIdeasView", "#SavedIdeasTab");
    SetItems(tabs);
    // The present tab is selected before the subscription below, so that this doesn't count as a
    // choice of the person's. A view without a tab here selects none.
    for (const auto& tab : tabs)
        if (tab->id == currentView_) SetSelectedItem(tab);
    SelectionChanged.Subscribe(*this, [this] {
        AppScreen* screen = App::CurrentScreen();
        // A cleared selection or the tab of the present view must not start the view anew.
        if (!screen || !SelectedItem() || SelectedItem()->id == currentView_) return;
        const Ref<MyTabs> self = this;  // it goes with its view
        screen->parameters->clear();
        screen->SetCurrentView(SelectedItem()->id);
    });
}

// ---- MyItemsView -------------------------------------------------------------------------------------------------

void MyItemsView::EnterView(const Parameters& parameters) {
    // The strip has to be there before the base class enters: that builds the gallery, and
    // GalleryTop leaves room for the strip only if the panel exists. ShowTabs therefore has to
    // decide by the parameters, as there is no list yet.
    if (ShowTabs(parameters)) {
        tabsPanel_ = Templates::Instantiate("Toolbar/MyTabsPanel", &Canvas::ToolbarLayer().Owner());
        tabsPanel_->SetSiblingIndex(0);  // notices come over it
        // The name of the view's class is compared with the ids of the tabs to find the present
        // one.
        tabs_ = TabCanvasController::Create(Make<MyTabs>(ClassName(*this)), *tabsPanel_->Find("ButtonsPanel"));
        PlaceTabs();
    }
    ListView::EnterView(parameters);
}

void MyItemsView::FillToolbars(const Parameters&) {
    const bool isAtRoot = !App::CanNavigateBack();
    UpdateTitle();
    // The left toolbar holds either the sync buttons or the way back. The main menu, on the right,
    // is likewise kept for the root.
    isAtRoot ? AddSyncButtons() : AddBackButton();
    AddOwnButtons();
    if (HasBell() && ServerApi::HasBackend())
        AppScreen::RightToolbar().AddButton(Make<ToolbarButton>(Make<SocialNotificationCommand>()));
    if (isAtRoot) AppScreen::RightToolbar().AddButton(Make<ToolbarButton>(Make<NavigateMainMenu>(), "", "other/menu"));
}

void MyItemsView::PlaceTabs() {
    if (!tabsPanel_) return;
    tabsPanel_->Get<Rectangle>()->SetAnchoredPosition({0, -float(GuiUtils::TopMenuHeight())});
    auto* buttons = tabsPanel_->Find("ButtonsPanel")->Get<Rectangle>();
    buttons->SetOffsets({float(Device::LeftOffset()) + 10, 0}, {-float(Device::RightOffset()) - 10, 0});
}

float MyItemsView::GalleryTop() const { return ListView::GalleryTop() + (tabsPanel_ ? kTabsHeight : 0); }

void MyItemsView::ScreenResolutionChanged() {
    // The strip is moved, not made anew; only the gallery is rebuilt, by the base class.
    PlaceTabs();
    UpdateTitle();
    ListView::ScreenResolutionChanged();
}

void MyItemsView::OpenDetails(const std::string& id) {
    // Has to come before navigating: leaving this view calls ExitView, which would otherwise
    // dispose the list that the details go on using.
    LeaveList();
    const auto parameters = DetailsView::ParametersFor(List());
    // An empty id adds no entry, so the details get the list's parameters alone.
    if (!id.empty()) (*parameters)["id"] = id;
    App::Navigate(Screens::Details, parameters);
}

void MyItemsView::ExitView() {
    ListView::ExitView();
    // The member is emptied before the strip is disposed, and the strip goes before the panel that
    // holds its buttons.
    if (tabs_) std::exchange(tabs_, nullptr)->Dispose();
    if (tabsPanel_) tabsPanel_->Destroy();
}

Ref<ListCommand> RoomTypesView::CreateList(const Parameters&) { return Make<RoomTypeShortcutsList>(); }

// ---- MyProjectsView ----------------------------------------------------------------------------------------------

bool MyProjectsView::ShowTabs(const Parameters& parameters) const {
    // At the root the kitchen edition has the strip for projects and photos alike, other editions
    // for photos only.
    return !App::CanNavigateBack() && (GetText(parameters, "photos") == "true" || IsKitchenEdition());
}

Ref<ListCommand> MyProjectsView::CreateList(const Parameters& parameters) {
    // Without the parameter the kind stays unset, which is not the same as an empty one:
    // GetBackParameters saves it only if it was set.
    if (parameters && parameters->contains("room_type")) roomType_ = GetText(parameters, "room_type");
    // The tabs for kinds of room must be asked for: "no_tabs" has to be present with a value other
    // than "true". If it is missing there are none.
    hasTypeTabs_ = parameters && parameters->contains("no_tabs") && GetText(parameters, "no_tabs") != "true";
    Ref<ProjectList> list;
    if (GetText(parameters, "photos") == "true") list = Make<NonPublishedProjectList>(true);
    else list = Make<MyProjectList>(false, roomType_);
    // Entering or leaving selectable mode changes what the title bar shows.
    list->SelectableModeChange.Subscribe(*this, [this] { UpdateTitle(); });
    list->SelectionChanged.Subscribe(*this, [this] { OnChosen(); });
    return list;
}

// A list that isn't a MyProjectList holds photos; a MyProjectList counts as photos while it shows
// snapshots.
bool MyProjectsView::ShowsPhotos() const {
    const auto local = List().As<MyProjectList>();
    return !local || local->ShowSnapshots();
}

void MyProjectsView::OnChosen() {
    const auto list = List().As<ProjectList>();
    const Ref<GalleryItem> item = list->SelectedItem();
    // The selection may also change to nothing, or while the view is disabled; neither opens
    // anything.
    if (!item || !IsEnabled()) return;
    auto* card = dynamic_cast<IProjectCard*>(item.Get());
    if (list->SelectableMode()) {
        // In selectable mode a choice flips the tick, and nothing opens. A card whose IsTicked
        // holds no value can't be ticked and is passed over.
        if (card && card->IsTicked()) card->SetTicked(!*card->IsTicked());
    } else if (card && ShowsPhotos()) {
        OpenDetails(item->id);
    } else if (const auto open = list->GetOpenCommand()) {
        const auto own = item.As<CardGalleryItem>();
        // The event is named after the card's own command where it has one, otherwise after the
        // list's open command. What runs is the open command in both cases.
        AppAnalytics::LogEvent(ClassName(*this), (own && own->command ? own->command : open)->GetLogEventId(),
                               item->id);
        open->Click();
        open->Dispose();
    }
}

void MyProjectsView::AddOwnButtons() {
    const auto list = List().As<ProjectList>();
    // Both buttons are added at once, one to enter selectable mode and one to leave it.
    AppScreen::RightToolbar().AddButton(Make<ToolbarButton>(Make<SelectableModeChange>(list, true), "Edit"));
    AppScreen::RightToolbar().AddButton(Make<ToolbarButton>(Make<SelectableModeChange>(list, false), "Cancel"));
}

bool MyProjectsView::HasBell() const { return IsKitchenEdition() || ShowsPhotos(); }

void MyProjectsView::UpdateTitle() {
    // Each call starts from no type tabs and makes them again if they are due, so repeated calls
    // don't pile up strips.
    if (typeTabs_) std::exchange(typeTabs_, nullptr)->Dispose();
    if (!IsEnabled()) return;
    const auto local = List().As<MyProjectList>();
    // While projects are being selected the type tabs give way to a plain title, and return with
    // the next call after that mode ends.
    if (hasTypeTabs_ && local && !local->SelectableMode()) {
        AppScreen::ShowTitle("");
        typeTabs_ = TabCanvasController::Create(Make<MyProjectTypes>(local), Main::TopToolbar().Panel("MiddleToolbar"));
    } else if (IsKitchenEdition()) {
        HomeView::ShowTitle();
    } else {
        AppScreen::ShowTitle(local ? Caption(local->Title()) : "#MyPhotosTab");
    }
}

void MyProjectsView::ExitView() {
    // These tabs were made from the list, so they go before the base class disposes it.
    if (typeTabs_) std::exchange(typeTabs_, nullptr)->Dispose();
    MyItemsView::ExitView();
}

Parameters MyProjectsView::GetBackParameters() const {
    const Parameters parameters = MyItemsView::GetBackParameters();
    // The keys are those CreateList reads. With type tabs "no_tabs" is saved as "false", which
    // reads back as wanting them; leaving the key out would lose them.
    if (roomType_) (*parameters)["room_type"] = *roomType_;
    (*parameters)["photos"] = std::string(ShowsPhotos() ? "true" : "false");
    (*parameters)["no_tabs"] = std::string(hasTypeTabs_ ? "false" : "true");
    return parameters;
}

// ---- MyPhotosView ------------------------------------------------------------------------------------------------

void MyPhotosView::EnterView(const Parameters& parameters) {
    (*parameters)["photos"] = std::string("true");
    // The entry has to be set before this call, since both ShowTabs and CreateList look at it. It
    // is written into the map that was passed in, which therefore must not be null.
    MyProjectsView::EnterView(parameters);
}

// Without the strip nothing else says what these are.
void MyPhotosView::UpdateTitle() {
    if (IsEnabled()) App::CanNavigateBack() ? AppScreen::ShowTitle("#MyPhotosTab") : HomeView::ShowTitle();
}

// ---- SavedIdeasView ----------------------------------------------------------------------------------------------

Ref<ListCommand> SavedIdeasView::CreateList(const Parameters&) {
    const auto list = Make<SavedIdeasProjectList>();
    list->SelectionChanged.Subscribe(*this, [this] {
        // Only project cards lead to the details; a cleared selection or another kind of item is
        // ignored. No id is given, as the list goes along.
        if (IsEnabled() && List()->SelectedItem().As<ProjectGalleryItem>()) OpenDetails("");
    });
    // Not the list itself: over the whole screen one goes on looking at a design while signing in. Who does so to
    // comment on one of these cards keeps them, too.
    UserProfile::UserIdChanged.Subscribe(*this, [this] {
        if (!IsEnabled()) return;
        const auto ideas = List().As<SavedIdeasProjectList>();
        // Signed in with cards on view, the list is extended and keeps them. Signed out, or with
        // an empty list, it starts over.
        if (UserProfile::Current().IsAuthenticated() && !ideas->Items().empty()) ideas->ExtendItems();
        else ideas->RestartGallery();
    });
    return list;
}

}  // namespace app
