/*
 * Runs a size sheet from Init and Open through a step in each late frame phase to Close. The
 * subscription made in Open holds a reference to the sheet until Close ends it. Dispose and
 * DestroyPopup both go through Close, which does its work once. DestroyPopup leaves a held sheet
 * open, and Step then lists it again, or destroys it when nothing holds it any more.
 */
#include "app/editor/dimensions/SizeSheet.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/toolbars/TabItem.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"

namespace app {

namespace {

const AbstractMarkers* HandlesOf(const WeakRef<DraggableFurnitureController>& item) {
    return item && !item->IsDisposed() ? item->Markers(AbstractMarkers::Resize) : nullptr;
}

// Also in the frame in which it ends.
std::optional<Vec2> TouchPosition() {
    if (!Input::Touches().empty()) return Input::Touches()[0].position;
    if (Input::IsHeld(MouseButton::Left) || Input::WentUp(MouseButton::Left)) return Input::MousePosition();
    return {};
}

}  // namespace

// The parameter has been moved from when item_ is set, hence this->sheet; that member must stay
// declared before item_.
SizeSheet::SizeSheet(SizeSheetOptions sheet, Options options)
    : BottomSheetPopup(std::move(options)), sheet(std::move(sheet)), item_(this->sheet.item) {}

SizeSheet::~SizeSheet() = default;

void SizeSheet::Init() {
    BottomSheetPopup::Init();
    InitTitle(sheet.title.Text());
    // Remembered so that Step closes the sheet when its project goes, but not one that was opened
    // without a project.
    wasInEditor_ = bool(EditorHelper::OpenProject());
}

Toolbar& SizeSheet::InitializeToolbar() {
    Toolbar& toolbar = Toolbar::Create(*Instance(), "UnitsButtonToolbar");
    toolbar.SetGround(Toolbar::Ground::None);
    toolbar.SetOffsets(false, false);
    return toolbar;
}

void SizeSheet::AddUnitsButton(Ref<Command> command) {
    const auto button = Make<ToolbarButton>(std::move(command), "Units");
    button->color = Colors::kAccent;
    GetToolbar().Left().AddButton(button);
}

void SizeSheet::AddTabs(const std::vector<Caption>& captions, std::function<void(int)> onChosen) {
    if (captions.size() < 2) return;
    ListCommand::ItemList items;
    for (const Caption& caption : captions) items.push_back(Make<TabItem>(caption.Name(), caption));
    const auto list = Make<ListCommand>();
    list->SetItems(items);
    list->SetSelectedItem(items[0]);
    strip_ = TabCanvasController::Create(list, GetToolbar().Panel("MiddleBottomToolbar"));
    // Subscribed after the first item is selected, so that selection doesn't call onChosen; the
    // caller shows the first content itself.
    list->SelectionChanged.Subscribe(*this, [this, onChosen = std::move(onChosen)] {
        if (IsOpen()) onChosen(strip_->SelectedIndex());
    });
}

void SizeSheet::Open(Behind behind) {
    AppHooks::HideContextToolbar();
    AppHooks::ShowEditorToolbars(false);
    if (sheet.isBalloon) PlaceAsBalloon(sheet.target);
    Input::SkipSecondPress();  // it isn't meant for a key that comes below the finger
    Show(behind);
    stepping_ = Frame::On(Frame::Phase::Late).Subscribe([self = Ref(this)] { self->Step(); });
    if (auto* item = dynamic_cast<DraggableFurnitureController*>(ActiveController())) item->UpdateMarkers();
}

bool SizeSheet::AreHandlesTouched() const {
    const AbstractMarkers* handles = HandlesOf(item_);
    const auto touch = TouchPosition();
    return handles && (handles->IsDragging() || (touch && handles->ContainPoint(*touch)));
}

void SizeSheet::Step() {
    // Close ends the subscription, whose reference may be the last one, so this one keeps the
    // object until the method returns.
    const Ref<SizeSheet> self = this;
    const bool isListed = PopupsManager::Any([this](IPopup& popup) { return &popup == this; });
    if (!IsOpen()) return;  // the list has found its object gone
    // Close comes first: DestroyPopup would turn back if the sheet were still open and held.
    if (wasInEditor_ && !EditorHelper::OpenProject()) return Close(), DestroyPopup();
    if (!isListed && !IsHeld()) return DestroyPopup();  // what held it when all were closed has gone with them
    if (!isListed) PopupsManager::AddPopup(this);
    AppHooks::ShowEditorToolbars(false);  // a sheet above it brings them back when it goes

    const AbstractMarkers* handles = HandlesOf(item_);
    const bool isDragged = handles && handles->IsDragging();
    // The exchange stands first so that it runs in every frame. A drag seen in three frames calls
    // ItemResized in each of them and once more in the next, which catches the final size.
    if (std::exchange(wasDragged_, isDragged) || isDragged) ItemResized();
}

void SizeSheet::OnTapOutside() {
    if (!AreHandlesTouched()) Dispose();
}

void SizeSheet::Close() {
    // Set before Closing is raised, so a subscriber that disposes of the sheet doesn't start all
    // this again.
    if (std::exchange(isClosed_, true)) return;
    stepping_.End();
    PopupsManager::RemovePopup(*this);
    RestoreEditorToolbars();
    Guarded("SizeSheet", [this] { Closing.Raise(); });
    if (auto* item = dynamic_cast<DraggableFurnitureController*>(ActiveController())) item->UpdateMarkers();
}

// Doesn't ask IsHeld, so it closes the sheet even during a drag.
void SizeSheet::Dispose() {
    const Ref<SizeSheet> self = this;
    Close();
    BottomSheetPopup::Dispose();
}

void SizeSheet::DestroyPopup() {
    const Ref<SizeSheet> self = this;
    // A sheet that has closed already passes, held or not.
    if (IsOpen() && IsHeld()) return;
    Close();
    if (strip_) strip_->Dispose();
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
