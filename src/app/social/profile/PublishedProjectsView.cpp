/*
 * Shows a list of posts as cards in a tiled gallery and opens the details screen for the one
 * chosen. EnterView settles whose posts and which list, builds toolbars and gallery, then listens
 * to the list, whose signals end in OnItemsChanged and OnChosen. The list can come from another
 * screen and be handed on to the next, so GetBackParameters has to run before ExitView if the list
 * is to outlive this view.
 */
#include "app/social/profile/PublishedProjectsView.h"

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/NonPublishedProjectList.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/data/PublishedProjectList.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/home/NavigationCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/notifications/NotificationController.h"
#include "app/social/profile/FollowCommand.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// The index may come as text or as a number: "3" gives 3, and where the text doesn't parse, the
// int under the same key is taken.
int StartIndex(const Parameters& parameters) {
    return ParseInt(GetText(parameters, "id")).value_or(GetValue<int>(parameters, "id"));
}

}  // namespace

// Defined here because the header merely declares OnlineProjectList, while building and releasing
// the Ref to it belongs where the list's headers are included.
PublishedProjectsView::PublishedProjectsView() = default;
PublishedProjectsView::~PublishedProjectsView() = default;

void PublishedProjectsView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    // The person is settled before TakeList, which makes a list for them when none was handed
    // over.
    if (const auto user = GetValue<Ref<UserTopInfo>>(parameters, "userTopInfo"))
        currentUser_ = UserTopInfo::FixCurrent(user);
    currentTabId_ = GetText(parameters, "currentTabId");
    // Not again on the way back.
    showsComments_ = GetText(parameters, "showComment") == "True" && !parameters->contains("scrollPos");
    TakeList(parameters);
    FillToolbars();

    gallery_ = UIGalleryBase::Create<UITileGallery>(Canvas::BackgroundLayer().Owner());
    gallery_->tapSupport = true;
    // Called by hand for the first layout. It writes to title_ and gallery_, so both must exist by
    // now.
    ScreenResolutionChanged();
    controller_ = Make<GalleryController>(*gallery_, projectList_);
    const auto& cards = projectList_->Items();
    // A remembered position wins over a starting card. Card 0 scrolls to 0 rather than to its own
    // rect.y, which keeps the space above it in view; an index outside the list leaves the scroll
    // alone.
    if (const float position = GetValue<float>(parameters, "scrollPos"); position > 1) gallery_->SetScrollPos(position);
    else if (const int index = StartIndex(parameters); index >= 0 && index < int(cards.size()))
        gallery_->SetScrollPos(index == 0 ? 0 : cards[size_t(index)]->rect.y);

    projectList_->forceSelectionChanged = true;  // it comes with the card chosen that led here
    listening_.push_back(projectList_->SelectionChanged.Subscribe([this] { OnChosen(); }));
    listening_.push_back(projectList_->ItemsChanged.Subscribe([this] { OnItemsChanged(); }));
    // A list that was handed over may be loaded already and have no change to announce, so its
    // present cards are looked at once here.
    OnItemsChanged();
}

void PublishedProjectsView::TakeList(const Parameters& parameters) {
    projectList_ = GetValue<Ref<Object>>(parameters, "command").As<OnlineProjectList>();
    // A disposed list is logged and then treated as if none had been passed.
    if (projectList_ && projectList_->IsDisposed()) {
        ErrorHelper::LogError("Disposed command " + ClassName(projectList_) + " passed to " + ClassName(*this) +
                              " at " + App::Path());
        projectList_ = nullptr;
    }
    if (!projectList_) projectList_ = Make<PublishedProjectList>(currentUser_);
    // The map is shared with whoever else holds it, so they too find the list in use instead of a
    // missing or disposed one.
    if (parameters) (*parameters)["command"] = Ref<Object>(projectList_);
    if (projectList_.As<NonPublishedProjectList>()) projectList_->SetOnlyImage(true);
}

void PublishedProjectsView::FillToolbars() {
    if (App::CanNavigateBack())
        AppScreen::LeftToolbar().AddButton(Make<ToolbarButton>(Make<NavigateBack>(), "", "other/back@2x.png"));
    for (const bool isFollow : {true, false})
        AppScreen::RightToolbar().AddButton(
            Make<ToolbarButton>(Make<FollowCommand>(currentUser_, isFollow), isFollow ? "#Follow" : "#Unfollow"));
    AppScreen::ShowTitle("");
    title_ = Templates::Instantiate("Social/stream-title", &Main::TopToolbar().Panel("MiddleToolbar"));
    ShowPart(*title_, "Name", bool(currentUser_));
}

void PublishedProjectsView::ScreenResolutionChanged() {
    if (currentUser_) social::SetPlainText(*title_, "Name", ToUpper(social::TitleName(*currentUser_)));
    // Without a pattern of its own, a list has as many cards in a row as suit the device.
    if (const auto posts = projectList_.As<PublishedProjectList>()) posts->SetRowsPattern({});
    else projectList_->SetRowsPattern({});
    projectList_->SetCellMargin(12);
    projectList_->SetStartPadding(12);
    gallery_->SetForm({.hasHandle = true, .top = float(GuiUtils::TopMenuHeight())});
}

void PublishedProjectsView::ExitView() {
    ScreenView::ExitView();
    if (!gallery_) return;
    // Listening ends first, so that taking the rest down can't call back into this view.
    listening_.clear();
    title_->Destroy();
    controller_->Dispose();
    gallery_->Dispose();
    // After GetBackParameters the list belongs to those parameters, and disposing it would hand a
    // dead list to the way back.
    if (!leaveProjectList_) projectList_->Dispose();
}

// Whatever screen comes next, the way back needs the list.
Parameters PublishedProjectsView::GetBackParameters() const {
    leaveProjectList_ = true;
    const auto parameters = std::make_shared<Parameters::element_type>(Parameters::element_type{
        {"command", Ref<Object>(projectList_)}, {"scrollPos", gallery_->ScrollPos()}, {"currentTabId", currentTabId_}});
    if (currentUser_ && !currentUser_->IsCurrent()) (*parameters)["userTopInfo"] = currentUser_;
    return parameters;
}

void PublishedProjectsView::OnItemsChanged() {
    const auto& cards = projectList_->Items();
    const auto first = cards.empty() ? nullptr : cards[0].As<ProjectGalleryItem>();
    const Ref<OnlineProjectData> project = first ? first->OnlineData() : nullptr;
    // A post counts as viewed when it stands alone in the list, and its comments along with it
    // when there is exactly one.
    if (project && cards.size() == 1) {
        NotificationController::OnProjectViewed(project);
        if (project->comments.size() == 1) NotificationController::OnProjectCommentsViewed(project);
    }
    // The request is used up by the first non-empty list, even if no popup opens, so later changes
    // can't bring one up. With a single comment there is no popup.
    if (!cards.empty() && std::exchange(showsComments_, false) && project && project->comments.size() > 1)
        CommentsPopup::Create(first);
    // An empty list is a reason to leave once loading has finished, not while it still runs.
    // isLeaving_ stays set, so repeated changes ask for one step back.
    if (cards.empty() && projectList_->LoadStatus() == OnlineProjectList::LoadStatusTypes::Ready &&
        !std::exchange(isLeaving_, true))
        App::CheckIsReadyForNavigate([view = WeakRef(this)] {
            // The go-ahead may come when the view is already gone or disabled; going back then
            // would leave some other screen.
            if (view && view->IsEnabled()) App::NavigateBack();
        });
}

void PublishedProjectsView::OnChosen() {
    const Ref<GalleryItem> item = projectList_->SelectedItem();
    if (!item) return;
    const auto card = item.As<ProjectGalleryItem>();
    // The "id" passed on is the record's, unlike this view's own "id", which is an index. It is
    // empty for a card that isn't a project.
    const auto parameters = DetailsView::ParametersFor(projectList_);
    (*parameters)["userTopInfo"] = currentUser_;
    (*parameters)["id"] = card ? card->Record()->Id() : "";
    (*parameters)["currentTabId"] = currentTabId_;
    App::Navigate(Screens::Details, parameters);
}

}  // namespace app
