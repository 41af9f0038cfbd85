/*
 * Runs the two full-screen shows of the welcome, the slides and the questions, on one shared base
 * screen. The base creates the show, asks the derived screen for its list and its buttons, and
 * rebuilds all of it at the same index when the resolution changes. The commands move the show's
 * selection; going on from the last slide leads to the questions or completes the welcome. They
 * refer to the show weakly, since it is replaced during the screen's life.
 */
#include "app/onboarding/welcome/OnboardingScreens.h"

#include "app/onboarding/welcome/OnboardingItems.h"
#include "app/onboarding/welcome/Welcome.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr char kCardButton[] = "Toolbar/toolbar-bottom-button";  // is seen over any picture

}  // namespace

// ---- Commands ----------------------------------------------------------------------------------------------------

void NextSlide::Click() {
    Input::SkipSecondPress();  // it isn't meant for the next question
    // IsLast is also true when the show is gone or empty, so slides_ can be used in this branch.
    // Of four slides, index 3 is the last.
    if (!IsLast()) slides_->SetSelectionIndex(slides_->SelectionIndex() + 1);
    else if (questionsFollow_) App::Navigate(Screens::OnboardingPref);
    else Welcome::NavigateOnboardingComplete();
}

void PrevSlide::Click() {
    // The qualified call passes over the override in PrefBack, so a click is judged by the plain
    // rule: any index above 0 can go back.
    if (PrevSlide::Visible()) slides_->SetSelectionIndex(slides_->SelectionIndex() - 1);
}

// In mode 2 CreateList has removed the greeting page, so index 0 is a question and going back
// works from 1 on. Otherwise the greeting is at 0, and it works from 2 on.
bool PrefBack::Visible() const {
    return slides_ && slides_->SelectionIndex() > (OnboardingController::OnboardingPreferences() == 2 ? 0 : 1);
}

// ---- SlidesScreen ------------------------------------------------------------------------------------------------

void SlidesScreen::Started() {
    AppScreen::Started();
    ShowTitle("");
    Main::TopToolbar().SetGround(Toolbar::Ground::None);
    LoadGallery(0);
    RunAsync([] { BigLoadingImage::Hide(); });
    // Without a slide there would be no way on.
    if (show_->Contents().empty()) App::CheckIsReadyForNavigate(Welcome::NavigateOnboardingComplete);
}

// The show has to exist before the list, because CreateList may set it up and bind commands to it.
void SlidesScreen::LoadGallery(int index) {
    show_ = UIGalleryBase::Create<UISlideShow>(Canvas::BackgroundLayer().Owner());
    show_->SetFullScreen(true);
    controller_ = Make<GalleryController>(*show_, CreateList(*show_));
    // Index 0 needs no call, as the list selects its first item itself.
    if (index > 0) show_->SetSelectionIndex(index);
    AddToolbarButtons(*show_);
}

// Undoes LoadGallery in reverse: the buttons, the list with its controller, then the show. The
// checks let it run when some of these are already gone.
void SlidesScreen::DisposeGallery() {
    DisposeToolbars();
    if (const auto controller = std::exchange(controller_, nullptr)) {
        controller->Command()->Dispose();
        controller->Dispose();
    }
    if (show_) show_->Dispose();
}

// An upright screen has other pictures.
void SlidesScreen::OnScreenResolutionChanged() {
    if (!show_) return;
    // Read before the show is disposed, as the index is kept nowhere else.
    const int index = show_->SelectionIndex();
    DisposeGallery();
    LoadGallery(index);
}

void SlidesScreen::OnBackKey() {
    // Uses PrevSlide on the questions too, so this key can reach a greeting page that PrefBack's
    // button doesn't offer.
    if (show_ && show_->SelectionIndex() > 0) Make<PrevSlide>(*show_)->Click();
    else AppScreen::OnBackKey();
}

void SlidesScreen::Dispose() {
    DisposeGallery();
    // Takes back the ground that Started removed.
    Main::TopToolbar().SetGround(Toolbar::Ground::Plain);
    AppScreen::Dispose();
}

void SlidesScreen::Destroyed() {
    if (show_) show_->Dispose();
}

// ---- The slides --------------------------------------------------------------------------------------------------

Ref<ListCommand> OnboardingAppScreen::CreateList(UISlideShow&) {
    return Make<OnboardingItemList>(OnboardingController::OnboardingData().slides, nullptr);
}

void OnboardingAppScreen::AddToolbarButtons(UISlideShow& show) {
    navigatorPanel_ = Templates::Instantiate("OnboardingNavigatorPanel", &Main::BottomToolbar().Owner());
    auto* dots = UIGalleryBase::Create<UITileGallery>(*navigatorPanel_->Find("Dots"), {.isVertical = false});
    dots->centersFewItems = true;
    navigator_ = Make<SlidesNavigatorController>(*dots, show, false);

    // Welcome::Begin sends mode 1 straight to the questions, so they follow the slides only from 2
    // on.
    const bool questionsFollow = OnboardingController::OnboardingPreferences() > 1;
    BottomLeftToolbar().AddButton(Make<ToolbarButton>(Make<PrevSlide>(show), "BACK", "", kCardButton));
    BottomRightToolbar().AddButton(
        Make<ToolbarButton>(Make<NextSlide>(show, questionsFollow), "NEXT", "", "Buttons/blue-button"));
}

void OnboardingAppScreen::DisposeGallery() {
    // The navigator works on the dots inside the panel and on the show, so it goes before both.
    if (navigator_) std::exchange(navigator_, nullptr)->Dispose();
    if (navigatorPanel_) navigatorPanel_->Destroy();
    SlidesScreen::DisposeGallery();
}

// ---- The questions -----------------------------------------------------------------------------------------------

Ref<ListCommand> OnboardingPrefAppScreen::CreateList(UISlideShow& show) {
    // With scrolling off, the pages are changed through commands.
    show.isScrollDisabled = true;
    // A copy, so that erasing a page below leaves the controller's data as it is.
    auto pages = OnboardingPrefController::OnboardingData().slides;
    // The slides have greeted already.
    if (OnboardingController::OnboardingPreferences() == 2 && !pages.empty()) pages.erase(pages.begin());
    // Nothing follows the questions, so the last page completes the welcome.
    return Make<OnboardingItemList>(pages, Make<NextSlide>(show, false));
}

void OnboardingPrefAppScreen::AddToolbarButtons(UISlideShow& show) {
    LeftToolbar().AddButton(Make<ToolbarButton>(Make<PrefBack>(show), "", "onboarding/back@2x.png", kCardButton));
}

}  // namespace app
