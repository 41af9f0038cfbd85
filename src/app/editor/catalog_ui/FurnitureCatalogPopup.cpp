/*
 * Slides the catalog's panel in over the editor, fits it to the device and takes it away again.
 * Init shows the panel, moves the plan beside it and lays a clear background below, where a tap
 * leads to Leave. Closing has two stages, guarded by isClosing_ and isGone_: Dispose gives the
 * room back at once and starts the slide, and DestroyPopup tears the popup down when the slide has
 * ended. Going back and searching are passed on to FurnitureCatalogController.
 */
#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/TileParts.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "document/core/AppSettingsController.h"
#include "engine/canvas/Animator.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// On an upright phone enough of the room stays in sight to drag something there.
constexpr float kWide = 360, kNarrow = 265;

FurnitureCatalogController& Catalog() { return FurnitureCatalogController::Instance(); }

// A layout may lack one of these parts, or its Button: nothing is subscribed then, and nothing
// fails.
void OnClick(SceneObject& panel, const char* name, std::function<void()> action) {
    const auto part = panel.Find(name);
    if (Button* button = part ? part->Get<Button>() : nullptr) button->Clicked.Subscribe(*button, std::move(action));
}

// What was dragged out of the catalog is put down first.
Routine MovingBack(WeakRef<Plan2DView> plan) {
    while (Input::IsAnythingHeld()) co_await NextFrame();
    // The plan can be gone after the wait, which the weak reference shows. If the catalog was
    // opened again meanwhile, the plan has to stay beside it.
    if (plan && !Catalog().IsOpen()) plan->MoveBack();
}

}  // namespace

// ---- FurnitureCatalogMain ----

FurnitureCatalogMain::FurnitureCatalogMain(Rectangle& panel)
    : panel_(&panel), gallery_(Rectangle::Of(panel.Owner().Find("Gallery").Get())) {
    OnClick(panel.Owner(), "BackButton", [] { Catalog().NavigateBack(); });
    OnClick(panel.Owner(), "SearchButton", [] { Catalog().Search(); });
    OnClick(panel.Owner(), "BasicButton", [] { Catalog().SwitchBasicOrFullCatalog(); });
    OnClick(panel.Owner(), "CloseButton", [] {
        Input::SkipSecondPress();  // it isn't meant for what lies behind
        if (const auto popup = PopupsManager::GetActive<FurnitureCatalogPopup>()) popup->Leave();
    });
    ShowText(panel.Owner(), "SearchTitle", I18n::Translate("Search Furniture"));
    ShowText(panel.Owner(), "CatalogButtonTitle", I18n::Translate("#BasicItem"));
}

void FurnitureCatalogMain::ToggleSearch(bool isShown) { ShowPart(panel_->Owner(), "Search", isShown); }

void FurnitureCatalogMain::UpdatePanel(const std::string& title) {
    ShowText(panel_->Owner(), "Title", title);
    // The way back is read at this moment, so the breadcrumbs have to be up to date before this is
    // called.
    ShowPart(panel_->Owner(), "BackButton", Catalog().AllowBack());
}

UIGalleryBase* FurnitureCatalogMain::GetUITileGallery() const {
    const auto items = gallery_ ? gallery_->Owner().Find("Items") : nullptr;
    return items ? items->GetBelow<UIGalleryBase>() : nullptr;
}

// ---- FurnitureCatalogPopup ----

FurnitureCatalogPopup::FurnitureCatalogPopup()
    : Popup(AppSettingsController::AppSettingsData().furnitureCatalogGridLayout
                ? "Popup/furniture-catalog-popup-special"
                : "Popup/furniture-catalog-popup",
            nullptr, true) {}

bool FurnitureCatalogPopup::IsWide() { return !Device::IsPortraitPhone(); }

void FurnitureCatalogPopup::Init() {
    Popup::Init();
    main_.emplace(Panel());
    AppHooks::HideContextToolbar();
    AppHooks::ShowEditorToolbars(false);
    Place();
    // The order counts: Place sets the panel's width, and KeepPlanInSight then reads its size.
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) {
        Place();
        KeepPlanInSight();
    });
    GestureSystem::Swipe.Subscribe(*this, [this](const SwipeEvent& swipe) { OnSwipe(swipe); });

    Animator* slide = Panel().Owner().Get<Animator>();
    // The slide starts from the closed position that Place has set, so Place has to run before
    // this.
    slide->ShowClosed(), slide->Open();
    KeepPlanInSight();
    beside_ = Background::Show(0, Background::kClear);
    beside_->PutUnder(*Instance());
    beside_->OnTap([this] { Leave(); });
}

// Nothing will be added where something was selected before the catalog opened.
void FurnitureCatalogPopup::Leave() {
    // An item that is selected by now stays so; Set is called only where there is none.
    Dispose();
    SelectionManager* selection = EditorHelper::Selection();
    if (selection && !selection->Get()) selection->Set(nullptr);
}

void FurnitureCatalogPopup::Place() {
    if (!Instance()) return;
    Rectangle& panel = Panel();
    const bool isLeft = panel.IsMirrored();
    const auto edge = float(isLeft ? Device::LeftOffset() : Device::RightOffset());
    // The device's inset widens the panel and is handed on as padding, so the content keeps its
    // 360 or 265. With an inset of 44 on a wide device the panel gets 404, and it slides from 404
    // to 0.
    const float width = (IsWide() ? kWide : kNarrow) + edge;
    panel.SetWidth(width);
    panel.Owner().Get<LinearGroup>()->SetPadding({0, 0, edge, float(Device::TopOffset())});
    panel.Owner().Get<Animator>()->SetSlide({width, 0}, {0, 0});
}

// The room that is furnished stays beside the catalog, also when the device is turned.
void FurnitureCatalogPopup::KeepPlanInSight() {
    auto* plan = dynamic_cast<Plan2DView*>(BaseEditorView::Current());
    if (!plan || !Instance() || isClosing_) return;
    const Vec2 screen = GuiUtils::ScreenSize();
    const float width = Panel().Size().x;
    // This is the area the panel covers. On a screen 1000 wide, a panel of 360 begins at 640, or
    // at 0 when mirrored.
    plan->MoveBeside({Panel().IsMirrored() ? 0 : screen.x - width, 0, width, screen.y});
}

void FurnitureCatalogPopup::OnSwipe(const SwipeEvent& swipe) const {
    if (isClosing_ || !Instance() || PopupsManager::GetActivePopup().Get() != this) return;
    const auto beganOn = [&](const char* name) {
        const auto part = Instance()->Find(name);
        return part && part->IsActiveInHierarchy() && Rectangle::Of(part.Get())->ScreenRect().Contains(swipe.start);
    };
    const auto back = Panel().IsMirrored() ? SwipeEvent::Type::Left : SwipeEvent::Type::Right;
    // Strokes that begin on the filters or tabs don't count, so moving those sideways doesn't
    // leave the page.
    if (swipe.type == back && beganOn("PopupRect") && !beganOn("Filters") && !beganOn("TabHorizontal"))
        Catalog().NavigateBack();
}

// At once: an item that was dragged out goes on in the room.
void FurnitureCatalogPopup::GiveWay() {
    // Dispose and DestroyPopup both come here; whichever is first does the work, and the second
    // call returns at once.
    if (std::exchange(isClosing_, true)) return;
    if (beside_) beside_->Hide();
    if (auto* plan = dynamic_cast<Plan2DView*>(BaseEditorView::Current())) StartRoutine(*plan, MovingBack(plan));
}

void FurnitureCatalogPopup::Dispose() {
    if (isClosing_) return;
    const Ref<FurnitureCatalogPopup> self = this;
    PopupsManager::RemovePopup(*this);
    GiveWay();
    Animator* slide = Instance() ? Panel().Owner().Get<Animator>() : nullptr;
    // Without a panel or its animator no slide would ever report its end, so the popup is
    // destroyed directly.
    if (!slide) return DestroyPopup();
    Panel().Owner().GetOrAdd<TransparencyGroup>()->SetTakesTouches(false);
    // The captured reference keeps the popup alive during the slide. It is subscribed before
    // Close, so that the end can't be missed.
    slide->Closed.Subscribe(*slide, [self] { self->DestroyPopup(); });
    slide->Close();
}

void FurnitureCatalogPopup::DestroyPopup() {
    if (std::exchange(isGone_, true)) return;
    // The calls below may let go of other references to this popup; this one holds it until the
    // last line has run.
    const Ref<FurnitureCatalogPopup> self = this;
    GiveWay();
    AppHooks::ShowEditorToolbars(true);
    Catalog().ResetView();
    Popup::DestroyPopup();
}

}  // namespace app
