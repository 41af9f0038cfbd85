/*
 * Lets the user pick a style for a new room and then goes on to the RoomShapesView on the home
 * screen. Entering keeps the room type and builds the page; a choice in the list and the page's
 * button both end in OnSelectionChanged. Leaving takes the page down, and a new resolution has it
 * built again from the kept type.
 */
#include "app/onboarding/welcome/RoomStylesView.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/filters/RoomStylesList.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Screens.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

void RoomStylesView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    currentRoomType_ = GetText(parameters, "roomType");
    AppScreen::ShowTitle("#OnboardingPref4Title");
    if (App::CanNavigateBack())
        AppScreen::LeftToolbar().AddButton(Make<ToolbarButton>(
            Make<CustomActionCommand>([] { App::NavigateBack(); }, "NavigateBack"), "", "other/back@2x.png"));
    Show();
}

void RoomStylesView::Show() {
    page_ = Templates::Instantiate("Dialogs/RoomStyles/page", &Canvas::BackgroundLayer().Owner());
    if (!page_) return;
    Rectangle::Of(page_.Get())->Fill(0, 0, 0, float(GuiUtils::TopMenuHeight()));
    page_->Find("button-next")->Get<Button>()->Clicked.Subscribe(*page_, [this] {
        AppAnalytics::LogEvent("RoomStylesView", "RoomStyleList", "Skip");
        OnSelectionChanged();
    });

    // The fallback to the builder's current type is for the list only; currentRoomType_ stays
    // empty.
    const auto list = Make<RoomStylesList>(currentRoomType_.empty() ? RoomBuilderState::Current().RoomTypeFilter()
                                                                    : currentRoomType_);
    list->SelectionChanged.Subscribe(*page_, [this] { OnSelectionChanged(); });
    // As large as the screen allows, in its middle.
    const auto styles = page_->Find("Styles");
    if (!RoomStylesList::IsOneColGallery()) {
        const float room = Rectangle::Of(styles.Get())->Height();
        // On a screen 1280 wide this is 1200 / 3 * 1.1 + 110 = 550. With room for 700 the margins
        // become 75 each; with room for 500 the list takes all of it.
        const float height = std::min(room, (GuiUtils::ScreenSize().x - 80) / 3 * 1.1f + 110);
        Rectangle::Of(styles.Get())->Fill(20, (room - height) / 2, 20, (room - height) / 2);
    }
    controller_ = Make<GalleryController>(*UIGalleryBase::Create<UITileGallery>(*styles), list);
}

// Can be called with nothing shown, as after a Show that got no page.
void RoomStylesView::Hide() {
    if (const auto controller = std::exchange(controller_, nullptr)) {
        controller->Command()->Dispose();
        controller->Dispose();
    }
    if (page_) page_->Destroy();
}

void RoomStylesView::OnSelectionChanged() const {
    // With this setting off, neither a choice nor the button leads anywhere.
    if (!AppSettingsController::AppSettingsData().roomStylesType) return;
    // A new map on each call, so the entry added below stays out of later results.
    const Parameters parameters = GetBackParameters();
    (*parameters)["ScreenView"] = std::string("RoomShapesView");
    App::Navigate(Screens::Home, parameters);
}

void RoomStylesView::ExitView() {
    ScreenView::ExitView();
    Hide();
}

// Sizes are worked out in Show alone, so the page is rebuilt rather than adjusted.
void RoomStylesView::ScreenResolutionChanged() { Hide(), Show(); }

Parameters RoomStylesView::GetBackParameters() const {
    return std::make_shared<Parameters::element_type>(Parameters::element_type{{"roomType", currentRoomType_}});
}

}  // namespace app
