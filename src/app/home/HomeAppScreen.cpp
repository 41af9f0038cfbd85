/*
 * Runs the home screen and the strip of tabs below it. Selection goes two ways: a tap enters
 * SetSelectedItem, which resets navigation and switches the view, while Enabled looks up the view
 * that is shown and only moves the highlight. Both end in Select, which sets the base class's
 * selection without navigating. The screen makes the tabs after its first view is settled, and
 * reserves room for the panel in the background layer, which it gives back in Dispose.
 */
#include "app/home/HomeAppScreen.h"

#include <algorithm>

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/screens/OnlineProjectsView.h"
#include "app/retail/affiliate/HouzzCatalog.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/App.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/profile/ProfileView.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// Views that count as the first tab, whichever of them is shown.
constexpr std::string_view kFirstTab[] = {"RoomTypesView",  "MyPhotosView",   "SavedIdeasView",
                                          "MyProjectsView", "RoomShapesView", "RoomStylesView"};

constexpr std::string_view kIdeasTab = "OnlineProjectsView";

// With one kind of room there is nothing to choose between.
const char* FirstView() { return Settings::App() == Settings::AppType::Kitchen ? "MyProjectsView" : "RoomTypesView"; }

// "MyPhotosView" gives "RoomTypesView", or "MyProjectsView" in the kitchen edition; a view outside
// the group, such as "ProfileView", gives itself.
std::string TabOf(const std::string& view) {
    return std::find(std::begin(kFirstTab), std::end(kFirstTab), view) != std::end(kFirstTab) ? FirstView() : view;
}

// It counts as no tab, and that of the user's own profile leads away from it.
bool IsOtherUserProfile() { return ProfileView::Current() && ProfileView::Current()->IsOtherUser(); }

// Only the first hit counts, with the scroll view found above it. Where nothing is hit the answer
// is no.
bool ScrollsSideways(Vec2 pixels) {
    const auto hits = EventSystem::HitsAt(pixels);
    const auto* view = hits.empty() ? nullptr : hits.front().object->GetAbove<ScrollView>();
    return view && view->ScrollsHorizontally();
}

}  // namespace

void HomeTabs::Init() {
    ListCommand::Init();
    forceSelectionChanged = true;
    struct Tab {
        const char *view, *caption, *icon;
    };
    ItemList items;
    // Each of these needs its view to exist, and those after the first need a backend as well. The
    // ideas tab starts with a dot until it has been visited.
    for (const Tab& tab :
         {Tab{FirstView(), "#HomeTab", "icon_3d_editor/homepage_updated/home@2x.png"},
          Tab{kIdeasTab.data(), "#FindIdeasTab", "icon_3d_editor/homepage_updated/design_ideas@2x.png"},
          Tab{"ProfileView", "#MyPortfolio", "icon_3d_editor/homepage_updated/profile@2x.png"}})
        if (AppScreen::HasView(tab.view) && (ServerApi::HasBackend() || std::string_view(tab.view) == FirstView()))
            items.push_back(Make<TabsPanelItem>(tab.view, tab.caption, tab.icon,
                                                tab.view == kIdeasTab && !Settings::HasVisitedFindIdeas));
    if (HouzzCatalog::IsOpen())
        items.push_back(Make<TabsPanelItem>("FurnitureShopView", "#ShopTab", "icon_3d_editor/homepage_updated/shop"));
    SetItems(std::move(items));
    // The dot for notifications belongs to the first item, so the items have to be set before this
    // runs.
    const auto showDot = [this] {
        Items().front().As<TabsPanelItem>()->EnableNotificationIcon(NotificationStorage::HasNewNotifications());
    };
    NotificationStorage::NotificationsUpdated.Subscribe(*this, showDot);
    // The subscription reports later changes only; this call shows the present state.
    showDot();
}

bool HomeTabs::Enabled() const {
    const AppScreen* screen = App::CurrentScreen();
    // Being asked whether the tabs are enabled is also what keeps the highlight up to date, hence
    // the cast in a const method. Follow returns early when the right tab is already selected.
    const_cast<HomeTabs*>(this)->Follow(screen ? TabOf(screen->CurrentViewName()) : "");
    return ListCommand::Enabled();
}

void HomeTabs::Follow(const std::string& view) {
    if (IsOtherUserProfile()) return BaseGetSelectedItem() ? BaseSetSelectedItem(nullptr) : void();
    if (BaseGetSelectedItem() && BaseGetSelectedItem()->id == view) return;
    // A view that matches no tab leaves the highlight where it was.
    for (const auto& item : Items())
        if (item->id == view) Select(item);
}

// Seeing the ideas tab selected, by tap or by any other way there, puts out its dot.
void HomeTabs::Select(const Ref<GalleryItem>& tab) {
    if (tab->id == kIdeasTab) tab.As<TabsPanelItem>()->EnableNotificationIcon(false);
    BaseSetSelectedItem(tab);
}

void HomeTabs::SetSelectedItem(Ref<GalleryItem> item) {
    AppScreen* screen = App::CurrentScreen();
    // A tap on the tab of the view already shown does nothing, except on another user's profile:
    // that has the same view name as one's own, and the tap has to lead there. From "MyPhotosView"
    // the first tab does work, as its id is another view's.
    if (!item || !screen || (item->id == screen->CurrentViewName() && !IsOtherUserProfile())) return;
    Select(item);
    App::NavigateReset();
    if (item->id == kIdeasTab) OnlineProjectsView::ResetIdeas();
    // Emptied before the switch, so that nothing the last view was opened with, such as a
    // "roomType", stays behind for the next one.
    screen->parameters->clear();
    screen->SetCurrentView(item->id, true);
}

bool HomeAppScreen::IsCurrent() { return dynamic_cast<HomeAppScreen*>(App::CurrentScreen()); }

void HomeAppScreen::Started() {
    // The parameter has to be there before the base class starts.
    AddCustomParameter("ScreenView", std::string(FirstView()), true);
    // Screens on the way back may still go by the kind that was chosen.
    if (!parameters->contains("roomType") && !App::CanNavigateBack())
        RoomBuilderState::Current().SetRoomType(RoomBuilderStorage::DefaultRoomTypeInfo());
    AppScreen::Started();
    if (!CurrentView()) SetCurrentView(FirstView());  // a link has named one that can't be shown here
    tabs_ = Make<HomeTabs>();
    // One tab alone leads nowhere.
    if (tabs_->Items().size() > 1) {
        panel_ = Templates::Instantiate("tabs-panel-bottom", &Canvas::ToolbarLayer().Owner());
        tabStrip_ = TabCanvasController::Create(tabs_, *panel_->Find("ButtonsPanel"));
        // Gives the new panel its size and the background layer its inset at once, without waiting
        // for a change of resolution.
        OnScreenResolutionChanged();
    }
    RunAsync([] { BigLoadingImage::Hide(); });
    GestureSystem::Swipe.Subscribe(*this, [](const SwipeEvent& swipe) {
        // Back is a swipe to the right, or to the left where the language is written from right to
        // left.
        const auto back = I18n::IsRtl() ? SwipeEvent::Type::Left : SwipeEvent::Type::Right;
        // Who marks words of a text goes nowhere, nor who scrolls a strip.
        if (swipe.type == back && !Dialog::IsShownModal() && !EventSystem::Focused() && !ScrollsSideways(swipe.start))
            App::NavigateBack();
    });
}

void HomeAppScreen::OnScreenResolutionChanged() {
    if (!panel_) return;
    // The offset of the device's lower edge is added to the panel's height, and the buttons are
    // moved up by as much. With an offset of 20 the background layer ends 20 units higher, too.
    const float below = float(Device::BottomOffset());
    panel_->Get<Rectangle>()->SetHeight(GuiUtils::TabsPanelHeight + below);
    auto* buttons = panel_->Find("ButtonsPanel")->Get<Rectangle>();
    buttons->SetOffsets({float(Device::LeftOffset()), below}, {-float(Device::RightOffset()), 0});
    Canvas::BackgroundLayer().SetOffsets({0, GuiUtils::TabsPanelHeight + below}, {0, 0});
}

void HomeAppScreen::OnBackKey() {
    if (App::CanNavigateBack() || CurrentViewName() == FirstView()) return AppScreen::OnBackKey();
    // Takes the same path as a tap, so navigation and parameters are reset as well. The tabs exist
    // even when a single one has no panel.
    tabs_->SetSelectedItem(tabs_->Items().front());
}

void HomeAppScreen::Dispose() {
    if (tabStrip_) tabStrip_->Dispose();
    if (panel_) {
        panel_->Destroy();
        // The layer isn't this screen's own, so the inset made for the panel has to be taken back.
        Canvas::BackgroundLayer().SetOffsets({0, 0}, {0, 0});
    }
    if (tabs_) tabs_->Dispose();
    AppScreen::Dispose();
}

}  // namespace app
