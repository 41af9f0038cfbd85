/*
 * Opens, sizes and closes the one panel at the lower part of the screen. ShowViewPanel closes the
 * current panel and makes a new ViewPanel, whose constructor builds the background, the root and
 * the bar. Init then sets the height, adds the gallery if there is a list, starts the slide and
 * registers with PopupsManager. The ways to close it, by button, background tap or HideViewPanel,
 * go through PopupsManager and end in DestroyPopup.
 */
#include "app/ui/popups/ViewPanelController.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/Background.h"
#include "app/ui/popups/PopupsManager.h"
#include "app/ui/toolbars/Toolbar.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kBarOnlyDuration = 0.07f;

// For a list whose owner names no height. On a wide screen its tiles are large, and the first row is to be seen whole.
float UsualGalleryHeight() {
    // In landscape the width decides: 1600 gives 384 - 44 = 340, while at 1500 the lower bound of
    // 370 holds and gives 326.
    if (Device::IsWideAspectRatio())
        return (Device::IsLandscape() ? std::max(370.f, GuiUtils::ScreenSize().x * .24f) : 600) - 44;
    return (Device::IsLandscape() ? 674 : 530) - 44;
}

// The list in PopupsManager holds the reference that keeps an open panel alive, as ShowViewPanel
// keeps none.
class ViewPanel final : public IPopup {
public:
    ViewPanel(const ToolBarData& data, Ref<ListCommand> list, ViewPanelController::Options options)
        : options_(std::move(options)), list_(std::move(list)) {
        if (options_.showBg) {
            background_ = Background::Show(ViewPanelController::AnimationDuration);
            background_->OnTap(ViewPanelController::HideViewPanel);
        }
        panel_ = Templates::Instantiate("ViewPanel", &Canvas::PopupLayer().Owner());
        InitToolbar(data);
    }

    SceneObject* Instance() const override { return panel_.Get(); }

    void DestroyPopup() override {
        const Ref<ViewPanel> self = this;
        // Closing runs foreign code, which may ask to close again; a second call ends here.
        if (std::exchange(isClosed_, true)) return;
        PopupsManager::RemovePopup(*this);
        Input::SkipSecondPress();  // the tap that chose may be the first of two
        if (background_) background_->Hide();
        // The list belongs to the caller when disposeCommands is off, so then only the controller
        // goes.
        if (controller_ && options_.disposeCommands) list_->Dispose();
        if (controller_) controller_->Dispose();
        if (toolbar_)
            for (auto* buttons : toolbar_->Owner().GetAllBelow<ToolbarCanvasController>())
                buttons->Dispose(options_.disposeCommands);
        if (panel_) panel_->Destroy();
        // Comes last, when this panel is off the list, so the action can show another panel
        // without closing this one again.
        if (const auto action = std::exchange(options_.onCloseAction, nullptr)) action();
    }

private:
    void Init() override {
        SetPanelHeight();
        if (list_) {
            auto* gallery = UIGalleryBase::Create<UITileGallery>(*panel_->Find("Content"), {.hasHandle = true});
            gallery->Scroll().SetEnds(ScrollView::Ends::Hard);
            controller_ = Make<GalleryController>(*gallery, list_);
        }
        auto* animator = panel_->GetOrAdd<Animator>();
        animator->SetDuration(list_ ? ViewPanelController::AnimationDuration : kBarOnlyDuration);
        // It rises from one screen height below its place, so it starts out of sight whatever its
        // own height.
        animator->SetSlide({0, -GuiUtils::ScreenSize().y}, {0, 0});
        animator->ShowClosed();
        animator->Open();
        Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { SetPanelHeight(); });
        PopupsManager::AddPopup(this);
    }

    void InitToolbar(const ToolBarData& data) {
        toolbar_ = &Toolbar::Create(*panel_);
        toolbar_->SetGround(Toolbar::Ground::None);
        toolbar_->SetOffsets(false, true);
        toolbar_->SetTitle(data.title);
        for (const auto& button : data.middleButtons) toolbar_->Middle().AddButton(button);
        for (const auto& button : data.leftButtons) toolbar_->Left().AddButton(button);
        if (!data.text.empty())
            Templates::Instantiate("Toolbar/second-line", &toolbar_->Panel("MiddleBottomToolbar"))
                ->GetBelow<Label>()
                ->SetText(data.text);
        // Added before the caller's right buttons. It closes the panel by the same way as a tap on
        // the background.
        if (!data.closeEventId.empty())
            toolbar_->Right().AddButton(
                Make<ToolbarButton>(Make<CustomActionCommand>(ViewPanelController::HideViewPanel, data.closeEventId),
                                    "", "icon_3d_editor/edit_furniture/close@2x.png"));
        for (const auto& button : data.rightButtons) toolbar_->Right().AddButton(button);
    }

    void SetPanelHeight() {
        if (!panel_ || !toolbar_) return;
        const float band = GuiUtils::TabsPanelHeight, bottom = float(Device::BottomOffset());
        // The caller's function wins even when there is a list. With neither, the panel is only as
        // high as the band and the bottom offset.
        const float wanted = options_.getExtraPanelHeight ? options_.getExtraPanelHeight()
                             : list_                      ? UsualGalleryHeight()
                                                          : 0;
        // Keeps the panel below the top offset: with a screen height of 800, offsets of 20 above
        // and 0 below and a band of 60, extra is at most 720.
        const float extra = std::min(wanted, GuiUtils::ScreenSize().y - float(Device::TopOffset()) - band - bottom);
        Rectangle::Of(panel_.Get())->SetHeight(extra + band + bottom);

        // Without a list the bar stands in the middle of the panel.
        Rectangle& bar = *Rectangle::Of(&toolbar_->Owner());
        // Centers the bar in the band, or without a list in band and extra together. For a band of
        // 60, a bar of 40 and an extra of 100, top is 10 + 50 = 60, which leaves 60 above and
        // below.
        const float top = (band - Toolbar::kHeight) / 2 + (list_ ? 0 : extra / 2);
        bar.SetAnchoredPosition({0, -top});
        // The bar's height is read just below and must already include a second line of text.
        Layout::Now(bar);
        // The content begins under the band, or under the bar where that reaches lower.
        Rectangle::Of(panel_->Find("Content").Get())
            ->Fill(float(Device::LeftOffset()), bottom, float(Device::RightOffset()),
                   std::max(band, top + bar.Height()));
    }

    ViewPanelController::Options options_;
    Ref<ListCommand> list_;
    Ref<Background> background_;
    Ref<GalleryController> controller_;
    // Weak, so that Instance gives none once the scene has destroyed the root, and PopupsManager
    // can drop the popup.
    WeakRef<SceneObject> panel_;
    WeakRef<Toolbar> toolbar_;
    bool isClosed_ = false;
};

}  // namespace

void ViewPanelController::ShowViewPanel(const ToolBarData& toolbar, Ref<ListCommand> list, Options options) {
    // The old panel's onCloseAction runs in here, before the new panel exists.
    HideViewPanel();
    Make<ViewPanel>(toolbar, std::move(list), std::move(options));
}

void ViewPanelController::HideViewPanel() { PopupsManager::DisposePopup<ViewPanel>(); }

bool ViewPanelController::IsShown() { return PopupsManager::IsShown<ViewPanel>(); }

}  // namespace app
