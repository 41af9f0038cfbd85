#include "app/home/HomeViews.h"

#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "engine/canvas/Canvas.h"

namespace app {

namespace {

void AddBackButton() {
    if (!App::CanNavigateBack()) return;
    AppScreen::LeftToolbar().AddButton(Make<ToolbarButton>(
        Make<CustomActionCommand>([] { App::NavigateBack(); }, "NavigateBack"), "", "icon_3d_editor/back_grey@2x.png"));
}

}  // namespace

// ---- ListView ----------------------------------------------------------------------------------------------------

void ListView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    list_ = CreateList(parameters);
    FillToolbars(parameters);
    ShowGallery();
}

void ListView::ShowGallery() {
    auto* gallery = UIGalleryBase::Create<UITileGallery>(Canvas::BackgroundLayer().Owner(),
                                                         {.hasHandle = true, .top = float(GuiUtils::TopMenuHeight())});
    gallery_ = gallery;
    controller_ = Make<GalleryController>(*gallery, list_);
}

void ListView::ExitView() {
    ScreenView::ExitView();
    if (controller_) controller_->Dispose();
    if (gallery_) gallery_->Dispose();
    if (list_) list_->Dispose();
}

void ListView::ScreenResolutionChanged() {
    if (controller_) controller_->Dispose();
    if (gallery_) gallery_->Dispose();
    ShowGallery();
}

// ---- The views ---------------------------------------------------------------------------------------------------

Ref<ListCommand> RoomTypesView::CreateList(const Parameters&) { return Make<RoomTypeShortcutsList>(); }
void RoomTypesView::FillToolbars(const Parameters&) { AppScreen::ShowTitle("RoomManyMy"); }

Ref<ListCommand> MyProjectsView::CreateList(const Parameters& parameters) {
    if (parameters && parameters->contains("room_type")) roomType_ = GetText(parameters, "room_type");
    hasTypeTabs_ = parameters && parameters->contains("no_tabs") && GetText(parameters, "no_tabs") != "true";
    const auto list = Make<MyProjectList>(GetText(parameters, "photos") == "true", roomType_);
    list->SelectableModeChange.Subscribe(*this, [this] { ShowTitleOrTabs(); });
    list->SelectionChanged.Subscribe(*list, [list = WeakRef(list.Get())] {
        const auto card = list->SelectedItem().As<MyProjectsGalleryItem>();
        if (!list->SelectableMode()) {
            if (list->SelectedItem()) list->GetOpenCommand()->Click();
        } else if (card) {
            card->SetTicked(!card->IsTicked().value_or(false));
        }
    });
    return list;
}

void MyProjectsView::FillToolbars(const Parameters&) {
    ShowTitleOrTabs();
    AddBackButton();
    const auto list = List().As<ProjectList>();
    auto& right = AppScreen::RightToolbar();
    right.AddButton(Make<ToolbarButton>(Make<SelectableModeChange>(list, true), "Edit"));
    right.AddButton(Make<ToolbarButton>(Make<SelectableModeChange>(list, false), "Cancel"));
}

void MyProjectsView::ShowTitleOrTabs() {
    if (typeTabs_) std::exchange(typeTabs_, nullptr)->Dispose();
    if (!IsEnabled()) return;
    const auto list = List().As<MyProjectList>();
    const bool showsTabs = hasTypeTabs_ && !list->SelectableMode();
    AppScreen::ShowTitle(showsTabs ? "" : list->Title(), "Edit");
    if (showsTabs)
        typeTabs_ = TabCanvasController::Create(Make<MyProjectTypes>(list), Main::TopToolbar().Panel("MiddleToolbar"));
}

void MyProjectsView::ExitView() {
    if (typeTabs_) std::exchange(typeTabs_, nullptr)->Dispose();
    ListView::ExitView();
}

Parameters MyProjectsView::GetBackParameters() const {
    const auto parameters = std::make_shared<Parameters::element_type>();
    if (roomType_) (*parameters)["room_type"] = *roomType_;
    (*parameters)["photos"] = std::string(List().As<MyProjectList>()->ShowSnapshots() ? "true" : "false");
    (*parameters)["no_tabs"] = std::string(hasTypeTabs_ ? "false" : "true");
    return parameters;
}

Ref<ListCommand> RoomShapesView::CreateList(const Parameters& parameters) {
    roomType_ = GetText(parameters, "roomType");
    return Make<NewProjectList>(roomType_);
}

void RoomShapesView::FillToolbars(const Parameters&) {
    AppScreen::ShowTitle("#RoomShapeTitle");
    AddBackButton();
}

Parameters RoomShapesView::GetBackParameters() const {
    return std::make_shared<Parameters::element_type>(Parameters::element_type{{"roomType", roomType_}});
}

}  // namespace app
