/*
 * Turns the viewed room's tips into buttons that float over the scene. There is at most one such
 * component, which the static methods reach through TheOne(). LoadNext() starts Loading(), which
 * goes through the similar projects until one yields a usable tip; CreateButtons() then replaces
 * the old buttons. Hiding switches off the whole area but keeps its buttons, so showing them again
 * needs no loading. UpdatePositions() places each button anew and decides whether it is seen.
 */
#include "app/editor/layout_tips/LayoutTipButtons.h"

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "app/state/SelectionManager.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ErrorHelper.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

// Allocated once and not freed, so no destructor runs on it at exit. It reads as empty once the
// component is gone, which lets Create() make a new one.
WeakRef<LayoutTipButtons>& TheOne() {
    static auto* buttons = new WeakRef<LayoutTipButtons>();
    return *buttons;
}

bool ModeAllowsTips() {
    return LayoutTipButtons::AllowLayoutTips() && !EditorHelper::RenderMode() && !EditorHelper::EditRoomModeStrict() &&
           !EditorHelper::IsMeasuringMode();
}

// The menu of an item has the screen for itself; that of a surface, a wall or a room doesn't.
bool IsShownDialogs() {
    if (!ContextToolbar::IsShown() || NotificationBox::IsShown()) return false;
    const auto selected = EditorHelper::Selection()->Get();
    return !selected.As<Floor>() && !selected.As<WallSide>() && !selected.As<Room>() && !selected.As<Wall>();
}

bool IsTargetVisible(const Camera& camera, Vec3 pixels) {
    const Vec2 size = Camera::ScreenSize();
    // A point behind the camera still projects to some pixel, so in 3D the depth is tested before
    // the rectangle.
    return EditorHelper::Is2D() || (pixels.z > camera.nearClip && Rect{0, 0, size.x, size.y}.Contains(Vec2(pixels)));
}

// In the plan: another face lies between the camera and the tip's own.
bool IsBehindWall(const Camera& camera, const AddFurnitureByTip& tip, Vec3 pixels) {
    if (!EditorHelper::Is2D() || !tip.plain.As<WallSideController>()) return false;
    const Ray ray = camera.ScreenRay(Vec2(pixels));
    const auto hits = Physics::RayCast(ray, glm::distance(ray.origin, tip.Position()));
    // The ray ends at the tip, so nothing beyond it is hit. The tip's own face and faces that
    // aren't shown don't count as cover.
    return std::ranges::any_of(hits, [&](const RayHit& hit) {
        const auto* face = hit.Object().GetAbove<WallSideController>();
        return face && face != tip.plain.Get() && face->IsShown();
    });
}

}  // namespace

bool LayoutTipButtons::AllowLayoutTips() {
    return AppSettingsController::AppSettingsData().enableLayoutTips && EditorHelper::IsLoaded() &&
           !EditorHelper::IsVisitRoomMode();
}

void LayoutTipButtons::Create() {
    if (TheOne() || !AllowLayoutTips()) return;
    Rectangle* area = Rectangle::Create("LayoutTipsToolbar", &Canvas::BackgroundLayer().Owner());
    area->Fill();
    TheOne() = area->Owner().Add<LayoutTipButtons>();
}

void LayoutTipButtons::Dispose() {
    if (TheOne()) TheOne()->Owner().Destroy();
}

void LayoutTipButtons::Created() {
    auto* fade = Owner().Add<Animator>();
    fade->SetDuration(FadeDuration);
    fade->SetFade(0, 1);
    // Clears the buttons but leaves loading_ running: the new list may come from the Preload()
    // that Loading() is waiting for, and stopping here would end the very load that is to fill the
    // buttons.
    LayoutTipsController::CollectionChanged.Subscribe(*this, [this] { HideTips(), DisposeButtons(); });
    BaseEditorView::ViewRoomChanged.Subscribe(*this, [this] { OnChangeRoom(); });
    // True isn't an order to show: UpdateVisibility() looks at the mode first, so the same call
    // hides the tips in render mode and brings them back outside it.
    EditorHelper::RenderModeChanged.Subscribe(*this, [] { UpdateVisibility(true); });
    EditorHelper::EditRoomModeChanged.Subscribe(*this, [] { UpdateVisibility(true); });
    OnChangeRoom();
}

// ---- Loading -----------------------------------------------------------------------------------------------------

void LayoutTipButtons::OnChangeRoom() {
    loading_.Stop();
    HideTips(), DisposeButtons();
    const LayoutTipsController* tips = LayoutTipsController::Viewed();
    if (tips && tips->IsLoaded() && tips->isActiveTips) LoadNext(false, tips->isVisibleTips);
}

void LayoutTipButtons::LoadNext(bool showNotification, bool showTips) {
    LayoutTipsController* tips = TheOne() ? LayoutTipsController::Viewed() : nullptr;
    if (!tips) return;
    ContextToolbar::Hide();
    TheOne()->HideTips();
    TheOne()->loading_.Stop();
    TheOne()->loading_ = StartRoutine(*tips, Loading(tips, showNotification, showTips));
}

Routine LayoutTipButtons::Loading(WeakRef<LayoutTipsController> tips, bool showNotification, bool showTips) {
    // Closes the popup on every way out: each co_return, the normal end, and the destruction of
    // the suspended coroutine, which destroys its locals too.
    struct Waiting {
        Waiting() { PleaseWaitPopup::Begin(); }
        ~Waiting() { PleaseWaitPopup::End(); }
    } waiting;
    co_await tips->Preload();
    // A copy, not a reference, or the comparison after the wait would hold the list against
    // itself.
    const auto similar = tips->SimilarProjects();
    // Until one of the similar rooms has something that this one lacks.
    for (int left = tips->SimilarProjectsCount(); left > 0; left--) {
        Ref<Project> project;
        co_await tips->LoadNextTemplate(project);
        // The room may have changed meanwhile: then others are similar.
        if (!TheOne() || tips->SimilarProjects() != similar) co_return;
        // This project couldn't be had, so the next is tried. Each turn uses up one of `left`, so
        // a list of failing projects ends after one round.
        if (!project) {
            ErrorHelper::LogError("LayoutTips project is null");
            continue;
        }
        const auto found = tips->ParseTemplate(*project);
        // One tip with an icon and a free place is enough. CreateButtons() then gets the full list
        // and checks only the icon.
        if (std::ranges::none_of(found, [](const auto& tip) { return !tip->icon.empty() && tip->IsPlaceFree(); }))
            continue;
        TheOne()->CreateButtons(found);
        if (showTips) TheOne()->ShowTips();
        co_return;
    }
    if (showNotification) NotificationBox::Show("#NoTipsMessage", true);
}

// ---- The buttons -------------------------------------------------------------------------------------------------

void LayoutTipButtons::CreateButtons(const std::vector<Ref<AddFurnitureByTip>>& tips) {
    DisposeButtons();
    for (const auto& tip : tips) {
        if (tip->icon.empty()) continue;
        const auto button = Make<LayoutTipsToolbarButton>(tip, tip->caption, tip->icon, tip->IsDecoration());
        Button* made = button->Instantiate(Owner());
        if (!made) continue;
        button->UpdateState();
        button->ItemTemplate()->SetAnchors(Vec2(0), Vec2(0));
        made->Clicked.Subscribe(*made, [tip] {
            AppAnalytics::LogEvent("LayoutTipsToolbar", tip->GetLogEventId());
            tip->Click();
        });
        buttons_.push_back({tip, button});
    }
}

void LayoutTipButtons::DisposeButtons() {
    // The list is emptied before the first button goes, so a further call, as from Destroyed(),
    // disposes nothing twice.
    for (const auto& info : std::exchange(buttons_, {})) info.button->DisposeObject();
}

void LayoutTipButtons::UpdateVisibility(std::optional<bool> forceShowOrHide) {
    if (!TheOne()) return;
    const LayoutTipsController* tips = ModeAllowsTips() ? LayoutTipsController::Viewed() : nullptr;
    // An optional without a value isn't equal to false: such a call hides tips that the mode or
    // the person doesn't want, but otherwise leaves things as they are.
    if (!tips || !tips->isVisibleTips || forceShowOrHide == false) TheOne()->HideTips();
    else if (forceShowOrHide) TheOne()->ShowTips();
}

void LayoutTipButtons::ShowTips() {
    if (!ModeAllowsTips()) return;
    if (!Owner().IsActive()) Owner().Get<Animator>()->ShowClosed(), Owner().Get<Animator>()->Open();
    UpdatePositions();
}

void LayoutTipButtons::UpdatePositions() {
    if (buttons_.empty() || !EditorHelper::IsLoaded()) return;
    const Camera& camera = Main::MainCamera();
    const bool isCovered = IsShownDialogs() || !ModeAllowsTips();
    // Earlier tips claim their place first, and ParseTemplate() has sorted the most fitting to the
    // front. A hidden button claims nothing.
    std::vector<Rect> placed;
    for (const auto& [tip, button] : buttons_) {
        bool isSeen = !isCovered && tip->Visible();
        if (isSeen) {
            const Vec3 pixels = camera.WorldToScreen(tip->Position());
            // Must come before ItemRect() is read, which has to give the new place. Pixels become
            // canvas units: (800, 600) at a scale of 2 gives (400, 300).
            button->ItemTemplate()->SetAnchoredPosition(Vec2(pixels) / Canvas::Scale());
            // Its caption is wider than its circle.
            Rect place = button->ItemRect();
            const float more =
                std::max(0.f, button->ItemTemplate()->Owner().GetBelow<Label>()->PreferredWidth() - place.width);
            // Widened evenly to both sides: a circle 60 wide with a caption of 100 has more = 40,
            // so x moves 20 to the left and the width becomes 100. A shorter caption changes
            // nothing.
            place.x -= more / 2, place.width += more;
            isSeen = IsTargetVisible(camera, pixels) && !IsBehindWall(camera, *tip, pixels) &&
                     std::ranges::none_of(placed, [&](const Rect& other) { return other.Overlaps(place); });
            if (isSeen) placed.push_back(place);
        }
        button->ItemTemplate()->Owner().SetActive(isSeen);
    }
}

}  // namespace app
