/*
 * Shows one list at a time as a row of tiles in a bottom sheet, and moves the sheet to the top
 * when it would hide the selection. Init makes the area for the tiles, LoadGalleryTab fills it and
 * can be called again for another list, and ShowBesideSelection picks the side before opening.
 * Closing takes two steps: Dispose brings the toolbars back, DestroyPopup releases the gallery and
 * then its list.
 */
#include "app/editor/finishes/MaterialsPopupBase.h"

#include "app/editor/scene/AbstractController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/AppHooks.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Templates.h"

namespace app {

void MaterialsPopupBase::Init() {
    BottomSheetPopup::Init();
    AppHooks::HideContextToolbar();
    AppHooks::ShowEditorToolbars(false);
    if (auto* column = ContentContainer().Get<LinearGroup>()) column->SetPadding({.bottom = 8});
    galleryArea_ = &Rectangle::Create("Items", &ContentContainer())->Owner();
    // Needs the area made just above. It is virtual, so a derived sheet can choose another height.
    SetSize();
}

void MaterialsPopupBase::SetSize() { galleryArea_->GetOrAdd<LayoutElement>()->SetPreferredHeight(90); }

void MaterialsPopupBase::AddApplyToAll(Ref<Command> command) {
    GetToolbar().Left().AddButton(Make<ToolbarButton>(std::move(command), "#ApplyToAllShort"));
}

void MaterialsPopupBase::AddRemoveButton(Ref<Command> command) {
    const auto button = Make<ToolbarButton>(std::move(command), "Remove");
    button->color = Colors::kDanger;
    GetToolbar().Left().AddButton(button);
}

void MaterialsPopupBase::AddBackButton(const Caption& caption, Ref<Command> command) {
    // Among letters that read from the right it is turned with them.
    const char* alone = Templates::IsMirrored() ? ">" : "<";
    const std::string shown = caption.IsEmpty() ? alone : I18n::Concat({"<", " ", caption});
    GetToolbar().Left().AddButton(Make<ToolbarButton>(std::move(command), shown));
}

void MaterialsPopupBase::LoadGalleryTab(const Ref<ListCommand>& command, bool isTexture) {
    DisposeGallery();
    // Null only clears the row; `command_` then still names the earlier list.
    if (!command) return;
    command_ = command;
    const auto filtered = command.As<TagsFilter>();
    // The layout belongs to the list inside, since a TagsFilter merely wraps it.
    ListCommand& list = filtered ? *filtered->InnerCommand() : *command;
    list.SetRowsPattern({{1}});
    list.SetRowsPadding(0), list.SetCellMargin(isTexture ? 15 : 0), list.SetStartPadding(isTexture ? 15 : 0);

    // Tiles are measured by the room that there is.
    Instance()->SetActive(true);
    UpdateSize();
    // A single tile has nowhere to scroll to.
    gallery_ = UIGalleryBase::Create<UITileGallery>(*galleryArea_,
                                                    {.isVertical = false, .scrolls = command->Items().size() != 1});
    gallery_->centersFewItems = true;
    galleryController_ = Make<GalleryController>(*gallery_, command);
    // Half of the tile before the chosen one shows that there are more.
    gallery_->SetScrollPos(gallery_->ScrollPos() - float(gallery_->ItemWidth()) / 2);
}

void MaterialsPopupBase::ShowBesideSelection() {
    // The side is settled first, so the sheet opens where it will stay.
    LeaveSelectionInSight();
    Show();
}

// None also when what is active isn't an AbstractController.
std::optional<Rect> MaterialsPopupBase::SelectionOnScreen() {
    SelectionManager* selection = EditorHelper::Selection();
    const auto controller = selection ? selection->ActiveController().As<AbstractController>() : nullptr;
    return controller ? std::optional(controller->GetScreenBounds()) : std::nullopt;
}

void MaterialsPopupBase::LeaveSelectionInSight() {
    const std::optional<Rect> selection = SelectionOnScreen();
    if (!selection) return;
    const Rect& bounds = *selection;
    const float height = Rectangle::Of(Instance())->ScreenRect().height, screen = float(Device::Height());
    // The height that the sheet, with its top at `from`, shares with the selection. On a screen of
    // 1000, a sheet of 300 and an item from 600 to 900 share 200 at the bottom and 0 at the top.
    const auto covered = [&](float from) {
        return std::max(0.f, std::min(bounds.y + bounds.height, from + height) - std::max(bounds.y, from));
    };
    const float atBottom = covered(screen - height), atTop = covered(0);
    // It changes sides only if that uncovers more than a fifth of the item. In the example 200 is
    // more than 60, so a sheet at the bottom goes to the top; a small gain leaves it in place.
    if ((FromTop() ? atTop - atBottom : atBottom - atTop) > bounds.height / 5) SetFromTop(!FromTop());
}

void MaterialsPopupBase::DisposeGallery() {
    // The controller goes before the gallery it was made for.
    if (galleryController_) std::exchange(galleryController_, nullptr)->Dispose();
    if (gallery_) std::exchange(gallery_, nullptr)->Dispose();
}

void MaterialsPopupBase::Dispose() {
    // Keeps the sheet alive until the toolbars are back, even if the base lets go of the last
    // other reference.
    const Ref<MaterialsPopupBase> self = this;
    // Asked before the base begins to close, so a Dispose while it is closing doesn't restore the
    // toolbars again.
    const bool wasOpen = !IsClosing();
    BottomSheetPopup::Dispose();
    if (wasOpen) RestoreEditorToolbars();
}

void MaterialsPopupBase::DestroyPopup() {
    const Ref<MaterialsPopupBase> self = this;
    DisposeGallery();
    // The list goes after the gallery that shows it. Something else may have disposed of it
    // already, hence the test.
    if (const auto list = std::exchange(command_, nullptr); list && !list->IsDisposed()) list->Dispose();
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
