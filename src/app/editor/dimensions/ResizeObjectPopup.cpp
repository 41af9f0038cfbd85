/*
 * Puts every length of the sheet on one picker, which is given other content when a tab is chosen.
 * Init gathers the distinct lengths in dims_; the strip's index is an index into that list, so
 * captions and dims_ must grow together. The sheet disposes of itself when the picker can't show a
 * length, when the close button is clicked, or when a menu touch begins off the handles while it
 * is the active popup.
 */
#include "app/editor/dimensions/ResizeObjectPopup.h"

#include <algorithm>

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/input/InputController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallLengths.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/pickers/ScrollablePickerController.h"
#include "app/ui/pickers/UnitsPopup.h"

namespace app {

ResizeObjectPopup::ResizeObjectPopup(SizeSheetOptions sheet)
    : SizeSheet(std::move(sheet), {.destroyLastPopup = true}) {}

ResizeObjectPopup::~ResizeObjectPopup() = default;

void ResizeObjectPopup::Init() {
    SizeSheet::Init();
    // What the tabs share comes once; what only one of them has is named after that.
    std::vector<Caption> captions;
    for (const SizePickerTab& tab : sheet.tabs)
        for (const auto& dim : tab.dims) {
            // Tabs A {w, h} and B {w, d} give w, h, d, captioned with w's own title, "A" and "B".
            // With a single tab each length is in all tabs, so each goes by its own title.
            if (std::ranges::count(dims_, dim) > 0) continue;
            const auto hasIt = [&](const SizePickerTab& each) { return std::ranges::count(each.dims, dim) > 0; };
            dims_.push_back(dim);
            captions.push_back(std::ranges::all_of(sheet.tabs, hasIt) ? dim->Title() : tab.title);
        }
    picker_ = ScrollablePickerController::Create(ContentContainer());
    if (!picker_ || dims_.empty() || !picker_->SetContent(*dims_[0])) return Dispose();

    AddUnitsButton(Make<ChangeInchCm>(false));
    const auto close = Make<CustomActionCommand>([this] { Dispose(); }, "ResizeObjectPopup");
    GetToolbar().Right().AddButton(Make<ToolbarButton>(close, "", "icon_3d_editor/edit_furniture/close@2x.png"));
    AddTabs(captions, [this](int index) {
        if (!picker_->SetContent(*dims_[size_t(index)])) Dispose();
    });
    Closing.Subscribe(*this, [this] {
        DraggableFurnitureController::isResizeDialogOpen = false;
        if (picker_) picker_->Destroy();  // a wheel that still turns changes nothing any more
    });
    InputController::MenuTouchBegan.Subscribe(*this, [this] {
        if (IsOpen() && PopupsManager::GetActivePopup() == this) DisposeIfNotClicked();
    });
    ProjectController::SelectionChanged.Subscribe(*this, [this](const SelectionChange&) {
        const AbstractController* now = ActiveController();
        // Only a sheet whose first length is a ChangeDimension gives way to newly selected
        // furniture.
        if (IsOpen() && dims_[0].As<ChangeDimension>() && now && now->Domain().As<Furniture>()) Dispose();
    });

    if (!sheet.isBalloon && ShowFromTop()) SetFromTop(true);
    DraggableFurnitureController::isResizeDialogOpen = true;
    Open(HasItem() ? Behind::Open : Behind::Covered);
}

void ResizeObjectPopup::ItemResized() {
    if (picker_) picker_->Rebuild();
}

// Where it leaves more of the selection in sight.
bool ResizeObjectPopup::ShowFromTop() {
    const AbstractController* selected = ActiveController();
    if (!selected || dynamic_cast<const IWallInPlan*>(selected)) return false;
    const Rect bounds = selected->GetScreenBounds();
    // Compares the room above the selection, less the top offset, with the room below it. On a
    // screen 1000 high without an offset, bounds from 600 to 800 leave 600 above and 200 below, so
    // the sheet comes from the top.
    return bounds.y - float(Device::TopOffset()) * Device::DpiScale() > float(Device::Height()) - bounds.Top();
}

}  // namespace app
