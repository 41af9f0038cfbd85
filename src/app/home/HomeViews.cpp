/*
 * Implements the views that fill the home screen's middle. ListView asks its subclass for a list,
 * lets it fill the toolbars, then shows the list in a tile gallery through a controller. The
 * scroll position leaves with GetBackParameters and returns through EnterView. RoomShapesView
 * supplies such a list for a kind of room, while HomeView only puts up a container from a
 * template.
 */
#include "app/home/HomeViews.h"

#include "app/home/NavigationCommands.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

// ---- ListView ----------------------------------------------------------------------------------------------------

void ListView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    // The list comes first, since the toolbars of a subclass and the gallery both draw on it.
    list_ = CreateList(parameters);
    FillToolbars(parameters);
    ShowGallery();
    place_ = GetValue<float>(parameters, "scrollPos");
    ScrollToPlace();
    list_->ItemsChanged.Subscribe(*this, [this] { ScrollToPlace(); });
}

// Some lists come page by page.
void ListView::ScrollToPlace() {
    if (!gallery_ || place_ <= 0) return;
    // A position other than the one the last attempt reached means that the person has scrolled,
    // so the old place is given up. Say the place is 900 and the gallery stops at 400: 400 is
    // remembered and 900 stays wanted. When more items arrive and 900 is reached, the place
    // becomes 0 and later pages move nothing.
    if (gallery_->ScrollPos() != reached_) {
        place_ = 0;
        return;
    }
    gallery_->SetScrollPos(place_);
    reached_ = gallery_->ScrollPos();
    if (reached_ >= place_) place_ = 0;
}

Parameters ListView::GetBackParameters() const {
    return std::make_shared<Parameters::element_type>(
        Parameters::element_type{{"scrollPos", gallery_ ? gallery_->ScrollPos() : 0.f}});
}

void ListView::ShowGallery() {
    auto* gallery = UIGalleryBase::Create<UITileGallery>(Canvas::BackgroundLayer().Owner(),
                                                         {.hasHandle = true, .top = GalleryTop()});
    gallery_ = gallery;
    controller_ = Make<GalleryController>(*gallery, list_);
}

void ListView::ExitView() {
    ScreenView::ExitView();
    // The controller goes before the gallery and the list it was made from. A list that was left
    // to the next screen is spared.
    if (controller_) controller_->Dispose();
    if (gallery_) gallery_->Dispose();
    if (list_ && !isListLeft_) list_->Dispose();
}

void ListView::ScreenResolutionChanged() {
    // Read before the gallery is disposed, because a new one is built for the new measures. The
    // list stays, so nothing is loaded again here.
    const float position = gallery_ ? gallery_->ScrollPos() : 0;
    if (controller_) controller_->Dispose();
    if (gallery_) gallery_->Dispose();
    ShowGallery();
    gallery_->SetScrollPos(position);
}

float ListView::GalleryTop() const { return float(GuiUtils::TopMenuHeight()); }

void ListView::AddBackButton() {
    AppScreen::LeftToolbar().AddButton(
        Make<ToolbarButton>(Make<NavigateBack>(), Device::IsPortraitPhone() ? "" : "Back", "other/back"));
}

// ---- The views ---------------------------------------------------------------------------------------------------

void HomeView::ShowTitle() { AppScreen::ShowTitle("#HomeTab"); }

void HomeView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    ShowTitle();
    instance_ = Templates::Instantiate("Galleries/horizontal-galleries-container", &Canvas::BackgroundLayer().Owner());
    // Leaves the height of the top menu free above the container.
    instance_->Get<Rectangle>()->SetOffsets({0, 0}, {0, -float(GuiUtils::TopMenuHeight())});
}

void HomeView::ExitView() {
    ScreenView::ExitView();
    if (instance_) instance_->Destroy();
}

Ref<ListCommand> RoomShapesView::CreateList(const Parameters& parameters) {
    roomType_ = GetText(parameters, "roomType");
    return Make<NewProjectList>(roomType_);
}

void RoomShapesView::FillToolbars(const Parameters&) {
    AppScreen::ShowTitle("#RoomShapeTitle");
    if (App::CanNavigateBack()) AddBackButton();
}

Parameters RoomShapesView::GetBackParameters() const {
    // The kind of room is saved under the key that CreateList reads, so coming back makes the same
    // list beside restoring the scroll position.
    const Parameters parameters = ListView::GetBackParameters();
    (*parameters)["roomType"] = roomType_;
    return parameters;
}

}  // namespace app
