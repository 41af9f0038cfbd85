/*
 * Shows a profile as one header above up to three pages: posts, and for the user themselves drafts
 * and rewards. EnterView builds the header first, since the grids take their start padding from
 * its height, then the pages, and asks the server for the full record last. Choosing a tab only
 * switches which page is active, and LateStep passes that page's scroll position to the header.
 * The callbacks kept in listening_ use the grids and the header, so ExitView ends them before it
 * takes the rest down.
 */
#include "app/social/profile/ProfileView.h"

#include "app/gallery/data/NonPublishedProjectList.h"
#include "app/gallery/data/PublishedProjectList.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/home/NavigationCommands.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Screens.h"
#include "app/social/notifications/NotificationController.h"
#include "app/social/notifications/NotificationPopup.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/RectTools.h"
#include "document/core/I18n.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace social;

namespace {

// Between the cards and around them: their round corners and shadows need some room.
int CardGap() { return Device::IsTablet() ? 12 : 6; }

}  // namespace

// Late answers compare with this to find out whether their view is still shown.
ProfileView* ProfileView::Current() {
    const AppScreen* screen = App::CurrentScreen();
    return screen ? dynamic_cast<ProfileView*>(screen->CurrentView()) : nullptr;
}

std::vector<std::vector<int>> ProfileView::CardRowsPattern() {
    std::vector<std::vector<int>> pattern;
    // Each entry holds a single lane number: a portrait phone gets 1 to 3, a landscape tablet 1 to
    // 5.
    for (int lane = 1; lane <= 3 + Device::IsTablet() + Device::IsLandscape(); lane++) pattern.push_back({lane});
    return pattern;
}

// ---- Coming and going ----

void ProfileView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    AppScreen::ShowTitle("");
    const auto given = GetValue<Ref<UserTopInfo>>(parameters, "userTopInfo");
    // Without a person given, as after FollowSignIn clears the parameters, it is the user's own
    // profile.
    const auto user = given ? UserTopInfo::FixCurrent(given) : UserProfile::Current().UserTopInfo();
    root_ = Templates::Instantiate("Social/profile", &Canvas::BackgroundLayer().Owner());
    tabs_ = Make<ProfileTabs>([this](const std::string& id) { OnTabClick(id); }, !user->IsCurrent());
    header_ = Make<ProfileHeader>(*root_, user, tabs_);
    FillToolbars();

    const auto posts = GetValue<Ref<Object>>(parameters, "command").As<ProjectList>();
    // A list handed in is shown again unless it was disposed of; then, or with none, a new one is
    // made.
    InitGrid(posts_, posts && !posts->IsDisposed() ? posts : Ref<ProjectList>(Make<PublishedProjectList>(user)),
             "PhotosGallery");
    if (const auto own = posts_.list.As<PublishedProjectList>())
        listening_.push_back(own->StartPublishing.Subscribe([this] { OnClickDraft(); }));
    if (user->IsCurrent()) {
        InitGrid(drafts_, Make<NonPublishedProjectList>(false), "DraftsGallery");
        if (Settings::App() != Settings::AppType::Kitchen) InitRewards();
        FollowSignIn();
    }
    // Runs once everything exists, because it also pads the rewards page and updates the top list.
    ScreenResolutionChanged();

    const std::string tab = GetText(parameters, "currentTabId");
    tabs_->SetTab(tab);
    // SetTab reports nothing when the tab is already selected, so the page is switched here in any
    // case.
    OnTabClick(tab.empty() ? ProfileTabs::PublishedPhotosTabId : tab);
    if (const float position = GetValue<float>(parameters, "scrollPos"); position > 1 && rewardsPage_) {
        // The position is set only after the layout is up to date; the grids' positions are not
        // restored here.
        Layout::Now();
        SetPosY(*Part<Rectangle>(*rewardsPage_, "Content"), position);
    }
    if (!user->IsCurrentUnsigned()) RequestFullProfile();
}

void ProfileView::ExitView() {
    ScreenView::ExitView();
    if (!root_) return;
    listening_.clear();
    DisposeGrid(posts_);
    DisposeGrid(drafts_);
    if (rewardsList_) {
        rewardsController_->Dispose();
        rewardsList_->Dispose();
        topList_->Dispose();
    }
    // Emptied first, so that LateStep and UpdateFollowingOnLogin find no header from here on.
    std::exchange(header_, nullptr)->Dispose();
    root_->Destroy();
}

Parameters ProfileView::GetBackParameters() const {
    const auto parameters = std::make_shared<Parameters::element_type>(
        Parameters::element_type{{"currentTabId", currentTabId_}, {"scrollPos", RewardsScroll()}});
    if (IsOtherUser()) (*parameters)["userTopInfo"] = header_->User();  // the user may sign in on the way
    return parameters;
}

void ProfileView::FillToolbars() const {
    const auto button = [](Ref<Command> command, const char* icon) { return Make<ToolbarButton>(command, "", icon); };
    constexpr char kMenuIcon[] = "icon_3d_editor/more_black@2x.png";
    if (App::CanNavigateBack()) AppScreen::LeftToolbar().AddButton(button(Make<NavigateBack>(), "other/back@2x.png"));
    if (IsOtherUser()) {
        const auto menu = Make<ShowProfileMenu>(header_->User(), header_->FollowHandler());
        return AppScreen::RightToolbar().AddButton(button(menu, kMenuIcon));
    }
    AppScreen::LeftToolbar().AddButton(button(Make<SocialNotificationCommand>(), ""));
    AppScreen::RightToolbar().AddButton(button(Make<NavigateMainMenu>(), kMenuIcon));
}

void ProfileView::ScreenResolutionChanged() {
    header_->UpdateLayout();
    RefreshGrid(posts_);
    RefreshGrid(drafts_);
    if (rewardsPage_) {
        // The top padding keeps the content clear of the header: at a height of 280 it starts at
        // 290.
        Part<LayoutGroup>(*rewardsPage_, "Content")
            ->SetPadding({.left = float(Device::LeftOffset() + 16),
                          .bottom = 24,
                          .right = float(Device::RightOffset() + 16),
                          .top = header_->GalleryTopOffset() + 10});
        topList_->UpdateUserTop();
    }
}

// ---- The whole profile ----

void ProfileView::RequestFullProfile() {
    if (!ServerApi::HasBackend()) return;
    ServerApi::GetUserFullData(header_->User()->id, [header = WeakRef(header_.Get())](const Ref<UserInfo>& full) {
        // The answer may come after the user has left or opened another profile; a header that is
        // no longer the shown one is not filled.
        if (!full || !header || !Current() || Current()->header_ != header.Get()) return;
        header->TakeFullProfile(full);
        NotificationController::OnProfileVisited(full);
    });
}

// After a sign-in or a sign-out the view is made anew; not when a device merely learns its id.
void ProfileView::FollowSignIn() {
    const auto account = [] { return UserProfile::Current().IsAuthenticated() ? UserProfile::Current().UserId() : ""; };
    const auto renew = [view = WeakRef(this), account, shown = account()] {
        // Asked again because the app may have become ready only after the view was left or the
        // account had changed back.
        if (!view || view != Current() || account() == shown) return;
        App::NavigateReset();
        // An old userTopInfo left here would make the new view show the former person.
        App::CurrentScreen()->parameters->clear();
        App::CurrentScreen()->SetCurrentView<ProfileView>(true);
    };
    listening_.push_back(UserProfile::UserIdChanged.Subscribe([renew] { App::CheckIsReadyForNavigate(renew); }));
}

void ProfileView::UpdateFollowingOnLogin() {
    if (header_ && header_->User()->IsCurrentSigned()) RequestFullProfile();
}

// ---- Tabs ----

void ProfileView::OnClickDraft() { tabs_->SetTab(ProfileTabs::AllPhotosTabId); }

void ProfileView::OnTabClick(const std::string& tabId) {
    currentTabId_ = tabId;
    // Ticking drafts ends with any change of tab, so that it isn't still on when they are shown
    // again.
    if (drafts_.list) drafts_.list->SetSelectableMode(false);
    posts_.gallery->Owner().SetActive(tabId == ProfileTabs::PublishedPhotosTabId);
    if (drafts_.gallery) drafts_.gallery->Owner().SetActive(tabId == ProfileTabs::AllPhotosTabId);
    if (rewardsPage_) rewardsPage_->SetActive(tabId == ProfileTabs::RewardsTabId);
}

bool ProfileView::CanScroll(const Grid& grid) {
    if (!grid.gallery || !grid.gallery->Owner().IsActive()) return false;
    // Up to 4 cards in portrait, or 6 on a landscape tablet, leave the header in place; on a
    // landscape phone a single one lets it slide.
    const size_t fitting = Device::IsPortrait() ? 4 : Device::IsTablet() ? 6 : 0;
    return grid.list->Items().size() > fitting;
}

// Beside the rewards it stays, unless it would leave them no room.
void ProfileView::LateStep() {
    if (!header_) return;
    const Grid* grid = CanScroll(posts_) ? &posts_ : CanScroll(drafts_) ? &drafts_ : nullptr;
    const bool givesWay = currentTabId_ == ProfileTabs::RewardsTabId && Device::IsLandscapePhone();
    // A pull past the rewards' upper edge gives a negative position, which is taken as 0.
    header_->Slide(grid ? grid->gallery->ScrollPos() : givesWay ? std::max(RewardsScroll(), 0.f) : 0);
}

float ProfileView::RewardsScroll() const {
    return rewardsPage_ ? GetPosY(*Part<Rectangle>(*rewardsPage_, "Content")) : 0;
}

// ---- Posts and drafts ----

void ProfileView::InitGrid(Grid& grid, Ref<ProjectList> list, const char* name) {
    grid.list = std::move(list);
    grid.gallery = UIGalleryBase::Create<UITileGallery>(*root_->Find("Galleries"), {.hasHandle = true});
    grid.list->SetRowsPadding(CardGap());
    grid.list->SetCellMargin(CardGap());
    RefreshGrid(grid);
    grid.controller = Make<GalleryController>(*grid.gallery, grid.list);
    grid.gallery->Owner().SetName(name);
    // Capturing the grid by reference works because posts_ and drafts_ are members and are reset
    // in place.
    listening_.push_back(grid.list->SelectionChanged.Subscribe([this, &grid] { OnChosen(grid); }));
}

// The gallery takes it over from its controller, which hears of another screen after this view.
void ProfileView::RefreshGrid(const Grid& grid) const {
    if (!grid.list) return;
    if (const auto posts = grid.list.As<PublishedProjectList>()) posts->SetRowsPattern(CardRowsPattern());
    else grid.list->SetRowsPattern(CardRowsPattern());
    // The first row starts below the header: 280 and a tablet's gap of 12 make 292.
    grid.list->SetStartPadding(int(header_->GalleryTopOffset()) + CardGap());
    grid.list->SetEndPadding(0);
    SetPosY(*Part<Rectangle>(grid.gallery->Owner(), "Empty"), -header_->GalleryTopOffset() / 2);
}

void ProfileView::OnChosen(Grid& grid) {
    const Ref<GalleryItem> item = grid.list->SelectedItem();
    if (!item) return;
    auto* card = dynamic_cast<IProjectCard*>(item.Get());
    if (grid.list->SelectableMode()) {
        // IsTicked gives nothing for a card that can't be ticked, which is then left alone.
        if (card && card->IsTicked()) card->SetTicked(!*card->IsTicked());
        return;
    }

    // The next screen goes on using this list, so DisposeGrid must not dispose of it.
    grid.isHandedOn = true;
    const auto parameters = DetailsView::ParametersFor(grid.list);
    (*parameters)["userTopInfo"] = header_->User();
    // Posts open as a stream at the chosen index; drafts open in the details screen by the
    // record's id.
    if (&grid == &posts_) {
        (*parameters)["ScreenView"] = std::string("PublishedProjectsView");
        (*parameters)["id"] = grid.list->SelectedIndex();
    } else {
        (*parameters)["id"] = card && card->Record() ? card->Record()->Id() : "";
    }
    App::Navigate(&grid == &posts_ ? Screens::Home : Screens::Details, parameters);
}

void ProfileView::DisposeGrid(Grid& grid) {
    // An empty grid, such as another person's drafts, was never built; after the reset below a
    // second call returns here too.
    if (!grid.list) return;
    grid.controller->Dispose();
    grid.gallery->Dispose();
    if (!grid.isHandedOn) grid.list->Dispose();
    grid = {};
}

// ---- Rewards ----

void ProfileView::InitRewards() {
    rewardsPage_ = Templates::Instantiate("Social/scrolling-page", root_->Find("Galleries").Get());
    rewardsPage_->Get<Image>()->SetColor(Colors::kCanvas);
    SceneObject& column = *rewardsPage_->Find("Content");
    const auto strip = Templates::Instantiate("Social/rewards-strip", &column);
    SetText(*strip, "ViewTitle", I18n::Translate("Rewards"));
    // Only the strip is hidden without rewards; the rest is made all the same, since ExitView and
    // OnTopUpdated use these parts together.
    strip->SetActive(Settings::RewardsSupport());

    rewardsList_ = Make<RewardsList>();
    rewardsList_->SetCellMargin(10);
    auto* gallery = UIGalleryBase::Create<UITileGallery>(*strip->Find("RewardsGallery"), {.isVertical = false});
    rewardsController_ = Make<GalleryController>(*gallery, rewardsList_);
    topList_ = Make<TopUserGroupsController>("#TopUsers", column, true);
    header_->SetRewardCount(rewardsList_->ReceivedRewardCount());
    // Subscribed last, as OnTopUpdated uses the list, the top groups and the header.
    listening_.push_back(UserProfile::TopUpdated.Subscribe([this] { OnTopUpdated(); }));
}

void ProfileView::OnTopUpdated() const {
    topList_->UpdateUserTop();
    header_->SetRewardCount(rewardsList_->ReceivedRewardCount());
}

}  // namespace app
