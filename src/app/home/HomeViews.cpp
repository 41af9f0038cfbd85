#include "app/home/HomeViews.h"

#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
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
    roomType_ = GetText(parameters, "room_type");
    const auto list = Make<MyProjectList>(roomType_);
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
    AppScreen::ShowTitle(RoomTypes::Get(roomType_).TitleManyMy());
    AddBackButton();
    const auto list = List().As<ProjectList>();
    auto& right = AppScreen::RightToolbar();
    right.AddButton(Make<ToolbarButton>(Make<DeleteProject>(list), "",
                                          "icon_3d_editor/edit_furniture/delete_red@2x.png"));
    right.AddButton(Make<ToolbarButton>(Make<SelectAllMyProjects>(list), "#SelectAll"));
    for (const auto& button : right.ToolbarButtons())
        button->GetCommand()->visibilityCommand = Make<VisibilityCommand>([list] { return list->SelectableMode(); });
    right.AddButton(Make<ToolbarButton>(Make<SelectableModeChange>(list, true), "Edit"));
    right.AddButton(Make<ToolbarButton>(Make<SelectableModeChange>(list, false), "Cancel"));
}

Parameters MyProjectsView::GetBackParameters() const {
    return std::make_shared<Parameters::element_type>(Parameters::element_type{{"room_type", roomType_}});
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
