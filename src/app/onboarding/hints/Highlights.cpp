/*
 * Draws the moving pointers that show a gesture: pulsing dots on a wall of the plan, with a
 * balloon beside them, and a hand over the catalog. Each repaint works out the place again from
 * the present scene and hides the pointer if there is none, so it follows scrolling and resizing.
 * The wall found for the dots is also written into the balloon's position, from which the balloon
 * makes its target. The dots and the hand are held weakly, and repainting does nothing before they
 * exist or after they are gone.
 */
#include "app/onboarding/hints/Highlights.h"

#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"
#include "app/editor/plan2d/WallDrag.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/flow/UserActionsController.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Easing.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// Half the side of the square around the point that the balloon has to keep clear of.
constexpr float kDotRadius = 20;

// From 0 to 1, again and again.
float Phase(double since, float period) { return float(std::fmod((Frame::Now() - since) / period, 1)); }

// With both anchors at zero, the position counts from the lower left corner of the parent.
void PutAt(SceneObject& element, Vec2 point) {
    Rectangle::Of(&element)->SetAnchors(Vec2(0), Vec2(0));
    Rectangle::Of(&element)->SetAnchoredPosition(point);
}

}  // namespace

// ---- MoveWallBalloon ---------------------------------------------------------------------------------------------

void MoveWallBalloon::SetContent(SceneObject& panel) {
    BalloonHint::SetContent(panel);
    // Tied to the panel, so a wall moved after the balloon has gone isn't praised.
    WallDrag::Finished.Subscribe(panel, [this](bool hasMoved) {
        if (!hasMoved || EditorHelper::DrawWallsMode()) return;  // a drawn one isn't meant
        // EndHint may let go of the balloon, and this reference keeps it until the handler is
        // through.
        const Ref<MoveWallBalloon> self(this);
        EndHint();
        NotificationBox::Show("Great");
        OnboardingFlowController::ShowNextEditorHints();
    });
}

bool MoveWallBalloon::SetPosition(Rectangle& panel) {
    // A balloon on the right of the wall has its icon turned by a quarter.
    panel.Owner().Find("Icon")->SetLocalEuler({0, 0, Side() == BalloonSide::Right ? -90.f : 0.f});
    return BalloonHint::SetPosition(panel);
}

std::optional<Rect> MoveWallBalloon::Target() const {
    // The position is empty while no wall suits, and the balloon then has no target.
    if (!position || Dialog::IsShown()) return {};
    return Rect{position->x - kDotRadius, position->y - kDotRadius, 2 * kDotRadius, 2 * kDotRadius};
}

// Takes the place of the side given to the constructor, so the balloon follows a turn of the
// device.
BalloonSide MoveWallBalloon::Side() const { return Device::IsPortrait() ? BalloonSide::Below : BalloonSide::Right; }
bool MoveWallBalloon::CloseConditionsMatched() {
    return !EditorHelper::EditRoomMode() || !EditorHelper::HasRooms() || UserActionsController::RoomResizedByDrag();
}

// ---- Dots --------------------------------------------------------------------------------------------------------

void BaseHighlightFlowItem::StartHint() {
    dots_ = Templates::Instantiate("Hints/Highlight", &Canvas::BackgroundLayer().Owner());
    // The phase of the pulse is measured from here, so it is set before the first repaint.
    startedAt_ = Frame::Now();
    BaseOnboardingFlowItem::StartHint();
    // Puts the dots in their place at once, so that they aren't seen where the template has them.
    GuiRepaint();
}

void BaseHighlightFlowItem::EndHint() {
    BaseOnboardingFlowItem::EndHint();
    if (dots_) dots_->Destroy();
}

void BaseHighlightFlowItem::GuiRepaint() {
    if (!dots_) return;
    // Has to precede the base class's repaint: GetPosition may also update the balloon, which
    // would otherwise work with the point of the repaint before.
    const auto point = GetPosition();
    BaseOnboardingFlowItem::GuiRepaint();
    dots_->SetActive(point && !Dialog::IsShown() && IsActive());
    if (!point) return;
    PutAt(*dots_, *point);
    // The second dot takes 1.1 where the first takes 1, so they drift apart and meet again after
    // 11, when they have pulsed 10 and 11 times.
    float period = 1;
    for (const auto& dot : dots_->Children()) {
        dot->SetLocalScale(Vec3(Easing::InOut(Easing::Quint, .25f, 1, Phase(startedAt_, period))));
        period += .1f;
    }
}

// Only begins the wait. Until the routine starts the hint there are no dots, and repainting
// returns at once.
void HighlightPlanWallFlowItem::StartHint() { waiting_ = StartRoutine(*this, StartingWhenIdle(this)); }

Routine HighlightPlanWallFlowItem::StartingWhenIdle(WeakRef<HighlightPlanWallFlowItem> hint) {
    // Leaving the room mode ends the wait as well, so the routine can't linger there.
    while (!App::IsReadyForPopups(HintBlueCircleFlowItem::kDelayBeforeShowing) && EditorHelper::EditRoomMode())
        co_await NextFrame();
    // Names the base class on purpose: the override would begin another wait.
    hint->BaseHighlightFlowItem::StartHint();
}

void HighlightPlanWallFlowItem::EndHint() {
    // Stopped first, or the routine could still bring up dots for a hint that has ended.
    waiting_.Stop();
    BaseHighlightFlowItem::EndHint();
}

// Of the walls in sight that can be moved along the screen's longer side: a long one, low or far to the right. A
// slanting one, such as a piece of a bow, only where no other is.
std::optional<Vec2> HighlightPlanWallFlowItem::GetPosition() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    // Cleared before any early return, so the balloon doesn't keep pointing at a wall from an
    // earlier repaint.
    moveWall_->position = {};
    if (!room || !EditorHelper::IsFloor2D() || EditorHelper::DrawWallsMode() ||
        WallDrag::Of(*BaseEditorView::ViewLevel()).Dragged())
        return {};
    const float bottom = float(GuiUtils::BottomMenuHeight());
    // The strip between the two menus: 800 high with menus of 60 below and 50 above gives 690,
    // starting at 60.
    const Rect seen{0, bottom, GuiUtils::ScreenSize().x,
                    GuiUtils::ScreenSize().y - bottom - float(GuiUtils::TopMenuHeight())};
    std::optional<Vec2> best;
    float bestLength = 0;
    bool isBestStraight = false;
    for (const auto& side : room->WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || !(face->IsFront() || face->IsBack())) continue;
        // In portrait this keeps walls whose normal runs mainly along z, otherwise those along x.
        // An exact diagonal counts as z.
        if ((std::abs(face->Normal().z) >= std::abs(face->Normal().x)) != Device::IsPortrait()) continue;
        const bool isStraight = IsOrthogonal(face->ParentWall()->GetWall());
        if (isBestStraight && !isStraight) continue;
        // Halfway between the two faces, so the dots sit in the thickness of the wall.
        const Vec3 middle = (face->Center3() + face->Opposite()->Center3()) / 2.f;
        const Vec2 point = Vec2(Main::MainCamera().WorldToScreen(middle)) / Canvas::Scale();
        if (!seen.Contains(point)) continue;
        const float longer = side->Length() - bestLength;
        // Opposite walls of a room can differ by rounding, so lengths within 1e-4 count as equal.
        const bool isAsLong = std::abs(longer) < 1e-4f;
        // A straight wall displaces a slanting one at once. Among equals in portrait the lower one
        // wins. Otherwise it is enough to be clearly longer or to lie further right: with a best
        // of 4 at x 100, a wall of 3 at x 300 takes over, and its length becomes the one to beat.
        if (!best || isStraight != isBestStraight ||
            (isAsLong && Device::IsPortrait() ? point.y < best->y : (longer > 0 && !isAsLong) || point.x > best->x))
            best = point, bestLength = side->Length(), isBestStraight = isStraight;
    }
    // One assignment serves both: the dots get the point returned, the balloon the point stored.
    return moveWall_->position = best;
}

// ---- The hand ----------------------------------------------------------------------------------------------------

bool HintCatalogImageFlowItem::IsActive() {
    return PopupsManager::IsShown<FurnitureCatalogPopup>() && BaseOnboardingFlowItem::IsActive();
}

void HintCatalogImageFlowItem::StartHint() {
    BaseOnboardingFlowItem::StartHint();
    hand_ = Templates::Instantiate("Hints/Hand", &Canvas::PopupLayer().Owner());
    if (hand_) GuiUtils::SetIcon(*hand_->Find("Image")->Get<Image>(), imagePath_);
    startedAt_ = Frame::Now();
    // Places the hand straight away; with no tile in sight yet it is hidden.
    GuiRepaint();
}

void HintCatalogImageFlowItem::EndHint() {
    BaseOnboardingFlowItem::EndHint();
    if (hand_) hand_->Destroy();
}

void HintCatalogImageFlowItem::GuiRepaint() {
    if (!hand_) return;
    // The popup, its instance, the list and its tiles may each be missing, for instance while the
    // catalog loads. The hand is then hidden, not destroyed, and returns with the tiles.
    const auto catalog = PopupsManager::GetActive<FurnitureCatalogPopup>();
    const auto items = catalog && catalog->Instance() ? catalog->Instance()->Find("Items") : nullptr;
    const UIGalleryBase* list = items ? items->GetBelow<UIGalleryBase>() : nullptr;
    const auto tiles = list ? list->VisibleItems() : std::vector<UIGalleryBase::VisibleItem>();
    const Rectangle* tile = tiles.empty() ? nullptr : tiles[0].item->ItemTemplate();
    hand_->SetActive(tile && IsActive());
    if (!tile) return;
    // The tile's rectangle is in pixels, while the hand is placed in interface units.
    const Vec2 from = tile->ScreenRect().Center() / Canvas::Scale();
    // The hand moves away from the nearer edge: on a screen 1000 wide, a tile at 800 sends it to
    // 710, one at 200 to 290. It starts over every 1.6.
    const float sideways = from.x > GuiUtils::ScreenSize().x / 2 ? -90 : 90;
    PutAt(*hand_, from + Vec2(Easing::InOut(Easing::Quint, 0, sideways, Phase(startedAt_, 1.6f)), 0));
}

}  // namespace app
