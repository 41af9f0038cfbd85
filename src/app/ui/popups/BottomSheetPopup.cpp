/*
 * Runs the life of a sheet. Init() creates it inactive and registers it, Show() activates, sizes
 * and slides it in, and Dispose() slides it out and leaves the rest to DestroyPopup() once the
 * animator reports that it has closed. SetFromTop(), SetAtSide() and PlaceAsBalloon() need the
 * sheet from Init() and belong before Show(), as they decide where the movement starts. Once
 * isClosing_ is set it is never cleared, which keeps drags and StepAside() away from a sheet on
 * its way out.
 */
#include "app/ui/popups/BottomSheetPopup.h"

#include <algorithm>

#include "app/ui/AppHooks.h"
#include "app/ui/ContentView.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/WhiteBalloon.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

void BottomSheetPopup::Init() {
    // Comes before this sheet is added to the PopupsManager, so that the last popup is the one
    // opened before it.
    if (options_.destroyLastPopup) Dialog::HideLastPopup();
    SceneObject& parent = options_.parent ? *options_.parent : Canvas::PopupLayer().Owner();
    Ref<SceneObject> sheet = Templates::Instantiate(options_.itemTemplate, &parent);
    // Without the template a bare rectangle serves as the sheet. It has no ContentContainer, so
    // the content goes straight into it.
    if (!sheet) sheet = &Rectangle::Create("", &parent)->Owner();
    sheet->SetName(ClassName(*this));
    sheet->SetActive(false);
    sheet_ = sheet;
    // Has to follow the assignment of sheet_ and precede InitializeToolbar():
    // CreateCloseButtonToolbar() searches for a popup whose Instance() is this panel, and would
    // otherwise register a second one for the back key.
    PopupsManager::AddPopup(this);
    const auto content = sheet->Find("ContentContainer");
    content_ = content ? content : sheet;
    toolbar_ = &InitializeToolbar();
    const auto handle = sheet->Find("Handle");
    // The bar is the first child, or the second where a handle stays above it.
    toolbar_->Owner().SetSiblingIndex(handle ? 1 : 0);
    if (handle && options_.isFullScreen) handle->SetActive(false);
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { UpdateSize(); });
    FollowDrag();
}

Toolbar& BottomSheetPopup::InitializeToolbar() {
    return CreateCloseButtonToolbar(*sheet_, [this] { Dispose(); });
}

void BottomSheetPopup::SetFromTop(bool fromTop) {
    isFromTop_ = fromTop;
    side_.reset();
    Rectangle& area = *Rectangle::Of(sheet_.Get());
    // Anchor and pivot share the middle of one screen edge, so position 0 is the resting place and
    // HiddenPosition() can count from there.
    const Vec2 edge(.5f, fromTop ? 1 : 0);
    area.SetAnchors(edge, edge);
    area.SetPivot(edge);
    if (auto* ground = sheet_->Get<Image>())
        ground->SetCorners({ground->GetCorners().radius, !fromTop, !fromTop, fromTop, fromTop});
    if (const auto handle = sheet_->Find("Handle")) handle->SetActive(!fromTop && !options_.isFullScreen);
}

void BottomSheetPopup::SetAtSide(Side side) {
    // While side_ is set it takes precedence over isFromTop_ in HiddenPosition(), and FollowDrag()
    // ignores drags.
    side_ = side;
    const bool isLeft = side == Side::Left;
    Rectangle& area = *Rectangle::Of(sheet_.Get());
    const Vec2 corner(isLeft ? 0 : 1, 0);
    area.SetAnchors(corner, corner);
    area.SetPivot(corner);
    if (auto* ground = sheet_->Get<Image>())
        ground->SetCorners({ground->GetCorners().radius, false, false, false, false});
    if (const auto handle = sheet_->Find("Handle")) handle->SetActive(false);
}

void BottomSheetPopup::PlaceAsBalloon(std::optional<Rect> target) {
    // SlideFrom() goes by this flag and then expects a WhiteBalloon on the sheet, so the two
    // belong together.
    isBalloon_ = true;
    if (const auto handle = sheet_->Find("Handle")) handle->SetActive(false);
    sheet_->Add<WhiteBalloon>(target);
    auto* animator = sheet_->GetOrAdd<Animator>();
    animator->SetFade(0, 1);
    animator->SetDuration(.15f);
}

void BottomSheetPopup::UpdateSize() {
    if (!sheet_) return;
    const Vec2 screen = GuiUtils::ScreenSize();
    const float height = screen.y - float(Device::TopOffset());
    Rectangle& area = *Rectangle::Of(sheet_.Get());
    area.SetWidth(options_.isFullScreen ? screen.x : std::min(options_.width, screen.x));
    if (const auto view = sheet_->Find("View")) {
        // Its rows stay clear of the screen's edge.
        if (auto* group = sheet_->Get<LinearGroup>(); group && !isBalloon_)
            group->SetPadding(isFromTop_ ? Padding{.top = float(Device::TopOffset())}
                                         : Padding{.bottom = float(Device::BottomOffset())});
        // A sheet that isn't full screen leaves 24 units free: with a screen of 800 and a top
        // offset of 40 it may be 736 high.
        view->GetOrAdd<ContentView>()->FitInto(area, options_.isFullScreen ? height : height - 24);
    }
    if (!options_.isFullScreen) return;
    area.SetHeight(height);
    // One that doesn't follow its content leaves it all below the bar.
    if (auto* view = sheet_->GetBelow<ContentView>(); view && !sheet_->Get<SizeFitter>())
        view->SetMaxHeight(height - Toolbar::kHeight - float(Device::BottomOffset()));
}

void BottomSheetPopup::Show(Behind behind, bool closeOnTapOutside) {
    if (!sheet_) return;
    sheet_->SetActive(true);
    // Must come before SlideIn(), which takes its starting point from the sheet's current size.
    UpdateSize();
    if (behind != Behind::Open) {
        background_ = Background::Show(0.35f, behind == Behind::Dimmed ? Background::kDim : Background::kClear);
        background_->PutUnder(*sheet_);
        if (closeOnTapOutside) background_->OnTap([this] { OnTapOutside(); });
    }
    SlideIn();
}

// One whole sheet away from its resting place, towards its own edge. A sheet 300 high hides at (0,
// -300), or at (0, 300) if it hangs from the top; a left panel 200 wide hides at (-200, 0).
Vec2 BottomSheetPopup::HiddenPosition() const {
    const Vec2 way = side_ ? Vec2(side_ == Side::Left ? -1 : 1, 0) : Vec2(0, isFromTop_ ? 1 : -1);
    return Rectangle::Of(sheet_.Get())->Size() * way;
}

void BottomSheetPopup::StepAside(bool isAside) {
    if (!sheet_ || isClosing_) return;
    sheet_->SetActive(!isAside);
    if (background_ && background_->Panel()) background_->Panel()->SetActive(!isAside);
}

// SetSlide() gets the closed place first and the open one second. Opening runs from `position` to
// 0, closing from `position` to HiddenPosition(), so a sheet that was dragged part of the way goes
// on from there.
void BottomSheetPopup::SlideFrom(Vec2 position, bool open) {
    auto* animator = sheet_->GetOrAdd<Animator>();
    const Vec2 way(Rectangle::Of(sheet_.Get())->IsMirrored() ? -1 : 1, 1);  // the animator mirrors it, too
    if (isBalloon_) sheet_->Get<WhiteBalloon>()->Place();
    else animator->SetSlide(way * (open ? position : HiddenPosition()), open ? Vec2(0) : way * position);
    if (open) animator->ShowClosed(), animator->Open();
    else animator->ShowOpen(), animator->Close();
}

// Taken at its bar, the sheet follows the finger; let go far enough out, or after a quick stroke, it closes.
void BottomSheetPopup::FollowDrag() {
    auto* trigger = sheet_->GetOrAdd<EventTrigger>();
    // Holds the time the drag began and is empty while no drag counts. It is shared because the
    // three handlers outlive this call.
    const auto start = std::make_shared<std::optional<double>>();
    // Counts only movement towards the sheet's own edge, in the parent's units: on a bottom sheet
    // 80 units down give -80, and a pull upwards gives 0.
    const auto way = [this](const PointerEvent& event) {
        const Rectangle& layer = *Rectangle::Of(sheet_->Parent());
        const float up = layer.FromScreen(event.position).y - layer.FromScreen(event.pressPosition).y;
        return isFromTop_ ? std::max(0.f, up) : std::min(0.f, up);
    };
    trigger->On(PointerAction::BeginDrag).Subscribe(*trigger, [this, start](PointerEvent& event) {
        const Rect bar = Rectangle::Of(&toolbar_->Owner())->ScreenRect();
        // Forgets the previous drag first; a new one counts only if it was pressed level with the
        // bar or above it, and not on a balloon or side panel.
        start->reset();
        if (!isClosing_ && !isBalloon_ && !side_ && event.pressPosition.y >= bar.y) *start = Frame::Now();
    });
    trigger->On(PointerAction::Drag).Subscribe(*trigger, [this, way, start](PointerEvent& event) {
        if (*start && !isClosing_) Rectangle::Of(sheet_.Get())->SetAnchoredPosition({0, way(event)});
    });
    trigger->On(PointerAction::EndDrag).Subscribe(*trigger, [this, way, start](PointerEvent& event) {
        if (!*start || isClosing_) return;
        const float moved = way(event), height = Rectangle::Of(sheet_.Get())->Height();
        // A stroke takes less than half a second and covers more than 0.3 of a finger's size. That
        // size is in pixels, hence the scaling of `moved`.
        const bool isStroke =
            Frame::Now() - **start < 0.5 && std::abs(moved) * Device::DpiScale() > 0.3f * Device::FingerSizeInPixels();
        // A slower drag closes the sheet beyond a third of its height: past 100 units where it is
        // 300 high.
        if (isStroke || std::abs(moved) > height / 3) Leave();
        // Reached with isClosing_ unset when the drag was too short or Leave() didn't close the
        // sheet; it then slides back to rest.
        if (!isClosing_) SlideFrom({0, moved}, true);
    });
}

void BottomSheetPopup::Dispose() {
    const Ref<BottomSheetPopup> self = this;
    PopupsManager::RemovePopup(*this);
    // A second call during the slide ends here, so the closing animation and its handler are set
    // up once.
    if (std::exchange(isClosing_, true)) return;
    if (background_) background_->Hide(0.2f);
    // A sheet that was never shown, or has stepped aside, is inactive and is destroyed without a
    // slide.
    if (!sheet_ || !sheet_->IsActive()) return DestroyPopup();
    SlideFrom(Rectangle::Of(sheet_.Get())->AnchoredPosition(), false);
    // The captured reference keeps the popup alive until the slide is over.
    sheet_->Get<Animator>()->Closed.Subscribe(*sheet_, [self] { self->DestroyPopup(); });
}

void BottomSheetPopup::RestoreEditorToolbars() {
    const auto hidesThem = [](IPopup& popup) {
        const auto* sheet = dynamic_cast<BottomSheetPopup*>(&popup);
        return sheet && sheet->HidesEditorToolbars();
    };
    if (!PopupsManager::Any(hidesThem)) AppHooks::ShowEditorToolbars(true);
}

void BottomSheetPopup::DestroyPopup() {
    const Ref<BottomSheetPopup> self = this;
    isClosing_ = true;
    // Must come before RestoreEditorToolbars(), which asks the popups still registered and would
    // otherwise count this one.
    PopupsManager::RemovePopup(*this);
    if (background_) background_->Hide();
    RestoreEditorToolbars();
    if (!sheet_) return;
    if (toolbar_) toolbar_->Dispose();
    sheet_->Destroy();
}

}  // namespace app
