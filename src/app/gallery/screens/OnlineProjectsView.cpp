/*
 * Shows online designs as tiles under a filter strip and opens the one that is selected. One
 * project list ties it together: the strip and the gallery's controller both work on it, and its
 * selection event leads to the details screen. The filters live in the shared RoomBuilderState, so
 * they are written to the parameters on the way out and restored from them on entering. The list
 * itself travels the same way, and ExitView decides whether it survives.
 */
#include "app/gallery/screens/OnlineProjectsView.h"

#include "app/gallery/filters/DesignFilterStrip.h"
#include "app/gallery/filters/OnlineProjectPresetCommand.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/home/HomeAppScreen.h"
#include "app/home/NavigationCommands.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"

namespace app {

namespace {

// Types and sizes are set whenever their key is present, even to an empty text. An area that
// doesn't read as a number leaves its filter as it was.
void RestoreFilters(const Parameters& parameters) {
    if (!parameters) return;
    RoomBuilderState& state = RoomBuilderState::Current();
    if (parameters->contains("roomType")) state.SetRoomTypeFilter(GetText(parameters, "roomType"));
    if (parameters->contains("roomSize")) state.SetRoomSizeFilter(GetText(parameters, "roomSize"));
    if (const auto from = ParseFloat(GetText(parameters, "areaFrom"))) state.Filter().SetAreaFrom(*from);
    if (const auto to = ParseFloat(GetText(parameters, "areaTo"))) state.Filter().SetAreaTo(*to);
}

bool IsAllVersion() { return Settings::App() == Settings::AppType::All; }

}  // namespace

void OnlineProjectsView::ResetIdeas() {
    // The reset comes first, as the choice below must fall on the new state.
    RoomBuilderState::Reset(RoomBuilderStorage::DefaultRoomTypeFilter());
    // Who is new here sees the best liked first.
    RoomBuilderState::Current().Filter().SetUseRecentlyDesign(!FirstSteps::isUserFirstRun);
    Settings::HasVisitedFindIdeas = true;
}

void OnlineProjectsView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    Settings::HasVisitedFindIdeas = true;
    isIdeasTab_ = HomeAppScreen::IsCurrent();
    RestoreFilters(parameters);
    projectList_ = GetValue<Ref<Object>>(parameters, "command").As<OnlineProjectList>();
    // A list handed over may have been disposed of meanwhile; then a new one takes its place. It
    // is written back to the shared parameters, so whoever holds them finds the list in use.
    if (!projectList_ || projectList_->IsDisposed()) projectList_ = Make<OnlineProjectList>();
    if (parameters) (*parameters)["command"] = Ref<Object>(projectList_);
    // Undoes what OpenSelected asked for when the person left for a design.
    projectList_->KeepCards(false);
    projectList_->isIdeasList = isIdeasTab_;
    projectList_->SetIs2DViewMode(GetText(parameters, "viewMode") == "2d");
    FillToolbars();

    SceneObject& layer = Canvas::BackgroundLayer().Owner();
    auto* gallery = UIGalleryBase::Create<UITileGallery>(layer, {.hasHandle = true, .top = Top()});
    gallery->tapSupport = true;
    gallery_ = gallery;
    strip_ = &DesignFilterStrip::Create(layer, projectList_, isIdeasTab_ && IsAllVersion());
    // This uses the list, the gallery and the strip, so all three must be set by now. It also sets
    // the start padding before the controller is made.
    ScreenResolutionChanged();
    controller_ = Make<GalleryController>(*gallery, projectList_);
    // The layout is brought up to date before scrolling, because a position can only be reached
    // once the gallery has its size.
    Layout::Now();
    if (const auto position = GetValue<float>(parameters, "scrollPos"); position > 1) gallery->SetScrollPos(position);
    strip_->Follow(*gallery);

    listening_.push_back(projectList_->SelectionChanged.Subscribe([this] { OpenSelected(); }));
    listening_.push_back(RoomBuilderState::RoomTypeChanged.Subscribe([this] { ShowTitle(); }));
    StartRoutine(*this, OnlineProjectPresetCommand::FindEmpty());
    if (!isIdeasTab_) FirstSteps::FindIdeasShown.Raise();
}

void OnlineProjectsView::FillToolbars() {
    ShowTitle();
    // True just for the ideas tab of the "All" app, where the gallery reaches up under the bar.
    // ExitView gives the ground back.
    if (Top() < float(GuiUtils::TopMenuHeight())) Main::TopToolbar().SetGround(Toolbar::Ground::None);
    if (isIdeasTab_) return;
    AppScreen::LeftToolbar().AddButton(
        Make<ToolbarButton>(Make<NavigateBack>([this] { leaveProjectList_ = false; }), "Back", "other/back@2x.png"));
    AppScreen::RightToolbar().AddButton(Make<ToolbarButton>(Make<BlankProject>(), "", "other/add@2x.png"));
}

void OnlineProjectsView::ShowTitle() const {
    if (isIdeasTab_) AppScreen::ShowTitle(IsAllVersion() ? "" : "#DesignIdeasBottomTab");
    else AppScreen::ShowTitle(RoomBuilderState::Current().RoomType().TitleMany());
}

float OnlineProjectsView::Top() const {
    return float(isIdeasTab_ && IsAllVersion() ? Device::TopOffset() : GuiUtils::TopMenuHeight());
}

void OnlineProjectsView::ScreenResolutionChanged() {
    gallery_->SetForm({.hasHandle = true, .top = Top()});
    // The strip is placed first, as the padding derives from what that returns: 96.5 becomes 96 +
    // 8 = 104. The event then makes listeners take up the new padding.
    projectList_->SetStartPadding(int(strip_->Place(Top())) + 8);
    projectList_->ItemsChanged.Raise();
}

void OnlineProjectsView::OpenSelected() {
    // The event also comes when a selection is cleared, and then there is nothing to open.
    if (!projectList_->SelectedItem()) return;
    projectList_->KeepCards(true);
    App::Navigate(Screens::Details, DetailsView::ParametersFor(projectList_));
}

// Keys and types must match what EnterView reads: the scroll position, for one, is asked for as a
// float, hence 0.f when the gallery is gone.
Parameters OnlineProjectsView::GetBackParameters() const {
    const RoomBuilderState& state = RoomBuilderState::Current();
    return std::make_shared<Parameters::element_type>(
        Parameters::element_type{{"roomType", state.RoomTypeFilter()},
                                 {"roomSize", state.RoomSizeFilter()},
                                 {"areaFrom", ToText(state.Filter().AreaFrom())},
                                 {"areaTo", ToText(state.Filter().AreaTo())},
                                 {"command", Ref<Object>(projectList_)},
                                 {"viewMode", std::string(projectList_->Is2DViewMode() ? "2d" : "3d")},
                                 {"scrollPos", gallery_ ? gallery_->ScrollPos() : 0.f}});
}

// The list lives on only if the app is navigating and Back wasn't pressed: opening a design keeps
// it, for the details view and the return. Back clears leaveProjectList_, and a mere change of tab
// isn't navigation, so both dispose of it.
void OnlineProjectsView::ExitView() {
    Main::TopToolbar().SetGround(Toolbar::Ground::Plain);
    ScreenView::ExitView();
    // Listening ends before the parts are taken down, so that nothing they raise calls into a view
    // being left.
    listening_.clear();
    if (strip_) strip_->Owner().Destroy();
    if (controller_) controller_->Dispose();
    if (gallery_) gallery_->Dispose();
    // From another tab there is no way back to it.
    if (projectList_ && (!leaveProjectList_ || !App::IsNavigating())) projectList_->Dispose();
}

}  // namespace app
