#include "app/gallery/screens/DetailsView.h"

#include "app/gallery/data/OnlineProjectData.h"
#include "app/home/ProjectStorageCommandProvider.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/notifications/NotificationController.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/popups/ViewPanelController.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"

namespace app {

namespace {

constexpr Color kNoColor = Color::Bytes(71, 71, 71);

// Each step goes on from the one before, so it slows down towards the end.
Routine ChangeColor(WeakRef<Image> ground, Color target, float seconds) {
    for (float elapsed = 0; ground && elapsed <= seconds; elapsed += Frame::Time()) {
        const float share = seconds > 0 ? elapsed / seconds : 1;
        const Color from = ground->GetColor();
        ground->SetColor({glm::mix(from.r, target.r, share), glm::mix(from.g, target.g, share),
                          glm::mix(from.b, target.b, share), glm::mix(from.a, target.a, share)});
        co_await NextFrame();
    }
}

// It ends with the view: who is leaving anyway doesn't go back twice.
Routine Closing() {
    while (App::IsNavigating()) co_await NextFrame();
    App::CanNavigateBack() ? App::NavigateBack() : App::Navigate(App::HomePage);
}

void SelectAgain(ProjectList& list, const std::string& id) {
    for (const auto& item : list.Items())
        if (const auto card = item.As<ProjectGalleryItem>(); card && card->Record()->Id() == id)
            return list.ListCommand::SetSelectedItem(card);  // also during the navigation
}

}  // namespace

DetailsView* DetailsView::Current() {
    return App::CurrentScreen() ? dynamic_cast<DetailsView*>(App::CurrentScreen()->CurrentView()) : nullptr;
}

Ref<ProjectGalleryItem> DetailsView::GetProjectItem() const {
    return projectList_ ? projectList_->SelectedItem().As<ProjectGalleryItem>() : nullptr;
}

void DetailsView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    ProjectStorageCommandProvider::CreateProjectCommand(parameters,
                                                        [view = WeakRef(this)](Ref<Object> list, const std::string&) {
                                                            if (view) view->projectList_ = list.As<ProjectList>();
                                                        });
    if (projectList_ && projectList_->IsDisposed())
        Log::Error("Disposed command " + ClassName(projectList_) + " passed to DetailsView at " + App::Path());
    // While the person was elsewhere or on their way here the list may have been made anew, or have lost their project.
    const std::string seenId = GetText(parameters, "seenId");
    if (projectList_ && !seenId.empty() && !GetProjectItem()) SelectAgain(*projectList_, seenId);
    const Ref<ProjectGalleryItem> shown = GetProjectItem();
    if (!shown) {
        if (seenId.empty())
            ErrorHelper::LogError(projectList_ ? "projectItem is null in DetailsView"
                                               : "_projectList is null in DetailsView");
        return App::ForceNavigateBack();
    }
    ShowGrounds();
    AddButtons();
    InitGraphicButtons();

    slides_ = UIGalleryBase::Create<UISlideShow>(Canvas::BackgroundLayer().Owner());
    slides_->SetFullScreen(true);
    slides_->Owner().GetOrAdd<Image>()->SetColor({0, 0, 0, 0.7f});
    slides_->Scroll().Viewport().Owner().GetOrAdd<Image>()->SetColor(kNoColor);
    controller_ = Make<GalleryController>(*slides_, projectList_);
    listening_.push_back(slides_->SelectionChange.Subscribe([this](int, int) { OnSelectionChanged(); }));
    listening_.push_back(projectList_->ItemsChanged.Subscribe([this] { OnItemsChanged(); }));
    OnItemsChanged();
    ScreenResolutionChanged();
    NoteSeen();
    if (GetText(parameters, "showComment") == "True" && shown->OnlineData()) CommentsPopup::Create(shown);
    UpdateBackgroundOnCreate();
}

void DetailsView::ExitView() {
    if (const auto shown = GetProjectItem()) shown->ResetControlMode();
    ScreenView::ExitView();
    ViewPanelController::HideViewPanel();
    waiting_.Stop(), fading_.Stop();
    listening_.clear();
    RestoreBars();
    if (slides_) slides_->Dispose();
    if (controller_) controller_.As<GalleryController>()->Dispose();
}

Parameters DetailsView::ParametersFor(const Ref<ListCommand>& list) {
    const auto chosen = list ? list->SelectedItem().As<ProjectGalleryItem>() : nullptr;
    return std::make_shared<Parameters::element_type>(Parameters::element_type{
        {"command", Ref<Object>(list)}, {"seenId", chosen ? chosen->Record()->Id() : std::string()}});
}

Parameters DetailsView::GetBackParameters() const { return ParametersFor(projectList_); }

void DetailsView::ScreenResolutionChanged() {
    if (slides_) slides_->ignoreGesture = false;
    PlaceSecondToolbar();
}

void DetailsView::OnItemsChanged() {
    const auto& items = projectList_->Items();
    const int first = slides_->GetFirstItemIndex();
    if (first < int(items.size())) {
        // With nothing selected there would be no button and no sliding. Where the seen one went, its neighbour comes.
        const auto seen = std::ranges::find(items, seen_.Lock());
        const int index = seen != items.end() ? int(seen - items.begin()) : seenIndex_;
        if (slides_->SelectionIndex() < 0) slides_->SetSelectionIndex(std::clamp(index, first, int(items.size()) - 1));
    } else if (!closing_.IsRunning()) {
        closing_ = StartRoutine(*this, Closing());
    }
}

void DetailsView::OnSelectionChanged() {
    SetBackgroundColor(2);
    ShowGrounds();
    NoteSeen();
}

void DetailsView::NoteSeen() {
    const auto shown = GetProjectItem();
    if (!shown) return;
    seen_ = shown, seenIndex_ = projectList_->SelectedIndex();
    NotificationController::OnProjectViewed(shown->Record());
}

// ---- The ground takes the picture's colour -----------------------------------------------------------------------

void DetailsView::SetBackgroundColor(float seconds) {
    Image& ground = *slides_->Scroll().Viewport().Owner().Get<Image>();
    const int index = slides_->SelectionIndex();
    if (index < 0 || index >= int(slides_->Contents().size())) return ground.SetColor(kNoColor);
    const auto card = slides_->Contents()[size_t(index)].As<ProjectGalleryItem>();
    if (!card) return;
    if (!card->GetTexture()) return UpdateBackgroundOnCreate();
    const Color target = card->GetAverageColor(kNoColor);
    fading_.Stop();
    fading_ = StartRoutine(*this, ChangeColor(&ground, target, seconds));
    slides_->Owner().Get<Image>()->SetColor(target);
}

void DetailsView::UpdateBackgroundOnCreate() {
    if (projectList_->SelectedItem() && !waiting_.IsRunning()) waiting_ = StartRoutine(*this, WaitLoadTexture(this));
}

Routine DetailsView::WaitLoadTexture(WeakRef<DetailsView> view) {
    do co_await EndOfFrame();
    while (view->GetProjectItem() && !view->GetProjectItem()->GetTexture());
    if (view->GetProjectItem()) view->SetBackgroundColor(0);
}

}  // namespace app
