/*
 * Shows a floor, a ceiling or a wall face through an orthographic camera, and moves that camera.
 * The place it should have is held in position, rotation and zoom_.value: Frame sets them, and
 * MoveCamera then jumps or glides there, ending in ApplyCamera, which also hands the place to the
 * two inertias. Fingers work the other way round: they change the inertias, and position is read
 * back from these. EnterView has to find the camera before any of this has an effect, and ExitView
 * gives it back as it was.
 */
#include "app/editor/plan2d/Plan2DView.h"

#include <algorithm>

#include "app/editor/input/InputController.h"
#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/Pictured.h"
#include "app/ui/GuiUtils.h"
#include "document/core/Device.h"
#include "document/core/Easing.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

// A camera that stands this much above the room's ceiling sees all of it.
float HeightAbove(const AbstractRoomController& room) {
    // For a height of 2.7 m this is 3 m, unless Altitude is more. Cutting off and adding one keeps
    // the camera above the ceiling even when the height is a whole number.
    return std::max(Plan2DView::Altitude, std::trunc(room.GetRoom().Height()) + 1);
}

// Metres for an interface unit, so that it fits.
float UnitFor(const Rect& subject, const Rect& area) {
    // The tighter side decides: 10 by 6 m in 500 by 400 units need .02 and .015, so .02 is taken
    // and the height has room to spare.
    return std::max(subject.width / area.width, subject.height / area.height);
}

float ZoomFor(const Rect& subject, const Rect& area) {
    // The camera's size is half the height of the screen in metres, hence the division: .02 m for
    // a unit on a screen of 800 units gives 8.
    return std::max(Plan2DView::ZoomMinValue, UnitFor(subject, area) * GuiUtils::ScreenSize().y / 2);
}

// What the bar and the buttons leave of the screen, and a margin; interface units from the lower left. The buttons
// stand in the lower corners: the plan finds its place above them or between them, wherever it is larger.
Rect FreeAreaFor(const Rect& subject) {
    constexpr float kButtons = 440, kLengths = 50;  // the latter: what walls and their lengths need around the floor
    constexpr float kSecondRow = 30;                // of lengths, which the bar would cover
    const Vec2 screen = GuiUtils::ScreenSize();
    // The margin is 7.5% of the shorter side, but at least kLengths: 50 on a screen 400 units
    // wide, 75 on one of 1000.
    const float margin = std::max(std::min(screen.x, screen.y) * .075f, kLengths),
                top = float(GuiUtils::TopMenuHeight()) + margin + kSecondRow;
    const auto area = [&](float side, float bottom) {
        const float left = float(Device::LeftOffset()) + side, right = float(Device::RightOffset()) + side;
        // Never less than one unit, as UnitFor divides by both sides, and a small window may have
        // nothing left.
        return Rect{left, bottom, std::max(screen.x - left - right, 1.f), std::max(screen.y - bottom - top, 1.f)};
    };
    const Rect above = area(margin, float(GuiUtils::BottomMenuHeight()) + margin);
    const Rect between = area(kButtons, float(Device::BottomOffset()) + margin);
    // Fewer metres for a unit mean a larger picture. If both are equal, the place above the
    // buttons is taken.
    return UnitFor(subject, above) <= UnitFor(subject, between) ? above : between;
}

bool IsFloor(BasePlainController* plain) { return dynamic_cast<FloorController*>(plain); }
bool IsCeiling(BasePlainController* plain) { return dynamic_cast<CeilingController*>(plain); }

}  // namespace

Plan2DView::Plan2DView()
    : across_(std::make_unique<Plan2DInput>(InertiaInput::Axis::Horizontal)),
      along_(std::make_unique<Plan2DInput>(InertiaInput::Axis::Vertical)) {}

// ---- What it shows ---------------------------------------------------------------------------------------------

BasePlainController* Plan2DView::ActivePlain() {
    // The surface that was asked for, else the floor of the viewed room. It is null when there is
    // neither, which the callers have to check.
    if (auto* plain = AbstractController::For<BasePlainController>(target_.Get())) return plain;
    const AbstractRoomController* room = ViewRoom();
    return room ? room->Floor() : nullptr;
}

WallSideController* Plan2DView::ViewWallSide() {
    if (auto* face = dynamic_cast<WallSideController*>(ActivePlain())) return face;
    const AbstractRoomController* room = ViewRoom();
    WallSideController* longest = room ? EditingContext::GetLongestWall(*room) : nullptr;
    return longest ? longest : BaseEditorView::ViewWallSide();
}

void Plan2DView::UpdateMask() {
    // Begins each time from the mask that the camera had before this view, so that layers of an
    // earlier surface don't pile up.
    if (camera_ && ActivePlain()) camera_->mask = GetCullingMask(maskBefore_);
}

uint32_t Plan2DView::GetCullingMask(uint32_t currentMask) {
    BasePlainController* plain = ActivePlain();
    using L = Layers;
    constexpr uint32_t kDrawn = L::Mask(L::Floor2D, L::Wall2D, L::SizeMarkersNew, L::WireFurniture);
    constexpr uint32_t kSolid = L::Mask(L::Floor3D, L::FloorFurniture, L::CeilingFurniture, L::Ceiling3D,
                                        L::WallFurniture, L::Wall3D, L::Floor2DEdit);
    uint32_t on = 0, off = 0;
    if (IsFloor(plain)) {
        on = kDrawn, off = kSolid;
        // These layers are taken out of off as well, because off wins over on in the last step.
        // Layers that are named in neither stay as they were.
        if (EditorHelper::EditRoomMode()) on |= L::Mask(L::Floor2DEdit), off &= ~L::Mask(L::Floor2DEdit);
    } else if (IsCeiling(plain)) {
        on = L::Mask(L::FloorFurniture, L::CeilingFurniture, L::Ceiling3D, L::WallFurniture, L::Wall2D);
        off = L::Mask(L::Floor2D, L::Wall3D, L::WireFurniture);
    } else {
        on = L::Mask(L::FloorFurniture, L::WallFurniture, L::Wall2D, L::Wall3D);
        off = L::Mask(L::Floor2D, L::Floor3D, L::CeilingFurniture, L::Ceiling3D, L::WireFurniture);
    }
    return (currentMask | on | L::Mask(L::Background2D)) & ~off;
}

void Plan2DView::UpdateGrid() {
    // While a picture has no scale yet, a grid of lengths would say nothing about it, so it is
    // hidden.
    const bool awaitsScale = EditorHelper::IsOpeningBlueprint() && IsFloor(ActivePlain());
    if (!camera_ || !ActivePlain() || EditorHelper::IsRealEstate2D() || awaitsScale) return grid_.Hide();
    // Searched once and then kept until the plan or the viewed room changes, since this runs with
    // each step.
    if (!gridCorner_) gridCorner_ = FindGridCorner();
    grid_.Show(*camera_, *gridCorner_);
}

// Lines run through the leftmost and the uppermost corner of what is viewed.
Vec3 Plan2DView::FindGridCorner() {
    BasePlainController* plain = ActivePlain();
    const SceneObject& eye = camera_->Owner();
    float left = std::numeric_limits<float>::max(), top = std::numeric_limits<float>::lowest();
    const auto include = [&](const BasePlainController* surface) {
        for (const Vec3 corner : surface ? surface->Shape() : std::vector<Vec3>())
            left = std::min(left, glm::dot(corner, eye.Right())), top = std::max(top, glm::dot(corner, eye.Up()));
    };
    LevelController* level = plain->ParentLevel();
    // For a whole level the floors of its rooms are measured, as its own floor reaches far beyond
    // them.
    if (IsFloor(plain) && plain->ParentRoom() == level && level->Rooms().Count() > 0)
        for (const auto* room : level->Rooms().All<AbstractRoomController>()) include(room->Floor());
    else include(plain);
    // Still the starting value: no corner was found, and the grid begins at zero.
    if (left > 1e6f) left = top = 0;
    // Puts a point together from the camera's axes: the two corners give its place in the picture,
    // and the surface its depth.
    return eye.Right() * left + eye.Up() * top + eye.Forward() * glm::dot(plain->Center3(), eye.Forward());
}

void Plan2DView::UpdateLabels() {
    if (camera_ && IsFloor(ActivePlain()) && ViewLevel()) labels_.Show(*ViewLevel(), camera_);
    else labels_.Hide();
}

void Plan2DView::UpdateCorners() {
    const float size = Wall2DController::CornerSize();
    // The level is asked for first: without one, the new size isn't noted, and the corners are
    // still updated when a level appears.
    if (!ViewLevel() || std::exchange(cornerSize_, size) == size) return;
    for (const Wall* wall : ViewLevel()->GetLevel().Walls())
        if (auto* shown = AbstractController::For<Wall2DController>(wall)) shown->UpdateCorners();
}

// ---- The camera ------------------------------------------------------------------------------------------------

bool Plan2DView::Stopped() const {
    // The two inertias are made and dropped together, so asking for one is enough. Without them
    // only the zoom can be in motion.
    return (!across_ || (across_->inertia->IsStopped() && along_->inertia->IsStopped())) && zoom_.IsStopped();
}

float Plan2DView::Distance() {
    const AbstractRoomController* room = ViewRoom();
    if (!room) return Altitude;
    BasePlainController* plain = ActivePlain();
    return IsFloor(plain) || IsCeiling(plain) ? HeightAbove(*room) : room->Size().Width;
}

Vec3 Plan2DView::PannedPosition() {
    if (!across_ || !camera_) return camera_ ? Owner().Position() : Vec3(0);
    const BasePlainController* plain = ActivePlain();
    // Depth is measured along the view. For a floor at height 0 seen from above, the surface is at
    // 0, and with a distance of 10 the camera stands at -10 along Forward, which is 10 m up.
    const float surface = plain ? glm::dot(plain->Center3(), Owner().Forward()) : 0;
    return Owner().Right() * across_->inertia->value + Owner().Up() * along_->inertia->value +
           Owner().Forward() * (surface - Distance());
}

void Plan2DView::ApplyCamera() {
    SetCamera(position, rotation);
    SetZoom(zoom_.value);
    if (!across_ || !camera_) return;
    // The inertias take over the place, or the next drag would begin from where they last were.
    // The camera has to be turned first, as they count along its axes.
    across_->inertia->value = glm::dot(position, Owner().Right());
    along_->inertia->value = glm::dot(position, Owner().Up());
}

void Plan2DView::FollowHand() {
    const Vec3 before = std::exchange(position, PannedPosition());
    // A touch that moves the plan by less than a millimetre leaves it framed, so a later change of
    // the window still fits it anew.
    isFramed_ = isFramed_ && glm::distance(position, before) < 1e-3f;
    ApplyCamera();
}

void Plan2DView::KeepInSight() {
    across_->KeepInSight(), along_->KeepInSight();
    position = PannedPosition();
    ApplyCamera();
}

void Plan2DView::SetZoom(float size) {
    if (!camera_) return;
    if (size < ZoomMinValue) {
        ErrorHelper::LogError(Concat("orthographicSize less then MinValue:", size));
        size = ZoomMinValue;
    }
    zoom_.value = camera_->orthographicSize = size;
    // Metres for one interface unit: with a size of 5, a picture 1000 pixels high and 2 pixels to
    // a unit, 2 * 5 * 2 / 1000 = .02.
    PlanDrawing::SetUnit(2 * size * Device::DpiScale() / camera_->PixelSize().y);
}

void Plan2DView::ZoomAround(Vec2 pixels, float size) {
    isFramed_ = false;
    // The same pixels are asked before and after the change of size. The camera moves by the
    // difference, so that what lies under the fingers stays there.
    const Vec3 before = camera_->ScreenToWorld({pixels, 1});
    SetZoom(size);
    const Vec3 shift = before - camera_->ScreenToWorld({pixels, 1});
    across_->inertia->value += glm::dot(shift, Owner().Right());
    along_->inertia->value += glm::dot(shift, Owner().Up());
    across_->KeepInSight(), along_->KeepInSight();
    position = PannedPosition();
    SetCamera(position, rotation);
}

void Plan2DView::Step() {
    if (!IsEnabled() || !ProjectController::Instance()) return;
    if (!isAnimationInProgress && across_) {
        const auto isGliding = [&] { return !across_->inertia->IsStopped() || !along_->inertia->IsStopped(); };
        // Asked before the update as well as after it: a glide that ends within this frame still
        // has a last stretch to go. isReleased_ adds the frame after the finger was lifted.
        const bool wasGliding = std::exchange(isReleased_, false) || isGliding();
        across_->OnUpdate(), along_->OnUpdate();
        if (wasGliding || isGliding()) FollowHand();  // a slow frame holds all of it
        if (!zoom_.IsStopped()) {
            zoom_.OnInertia();
            // A zoom that runs on keeps to the pixels where the last pinch or wheel turn left it.
            if (zoomCenter_) ZoomAround(*zoomCenter_, zoom_.value);
            else SetZoom(zoom_.value);
        }
    }
    UpdateGrid();
    UpdateLabels();
    UpdateCorners();
    BaseEditorView::Step();
}

// ---- What fits the screen --------------------------------------------------------------------------------------

Rect Plan2DView::Subject(const AbstractController* item, bool isWhole) {
    BasePlainController* plain = ActivePlain();
    // Taken from the surface and not from the camera, which may still be looking at another one.
    // Frame uses the same rotation, so both count along the same axes.
    const Quat turn = LookRotation(plain->Normal());
    Box box;
    const auto include = [&](Vec3 point) {
        box.Grow({glm::dot(point, turn * kRight), glm::dot(point, turn * kUp), 0});
    };
    LevelController* level = plain->ParentLevel();
    if (item) {
        for (const Vec3 corner : item->GetBoxVertices()) include(corner);
    } else if (IsFloor(plain) && (isWhole || plain->ParentRoom() == level)) {
        // The ground itself is much larger than the house.
        for (const Vec2 corner : isWhole ? level->PicturedShape() : level->Shape()) include(plain->ProjectTo3D(corner));
    } else {
        for (const Vec3 corner : plain->Shape()) include(corner);
    }
    // A measured segment may reach beyond the walls, and it has to stay in the picture when the
    // plan is fitted.
    if (!item && !isWhole && IsFloor(plain))
        for (const Vec2 point : MeasuringModeController::GetPoints()) include(plain->ProjectTo3D(point));
    const Vec3 size = box.Size(), center = box.Center();
    // An item gets twice its size, so that its surroundings are seen: 1.2 by .6 m become 2.4 by
    // 1.2 around the same centre.
    const float factor = item ? 2 : 1;
    return {center.x - size.x * factor / 2, center.y - size.y * factor / 2, size.x * factor, size.y * factor};
}

float Plan2DView::FittingZoom() {
    const Rect subject = Subject(nullptr);
    return ZoomFor(subject, FreeAreaFor(subject));
}

// Only the zoom is compared, not the place. The exact comparison works because Frame gets its zoom
// from the same steps.
bool Plan2DView::CanNormalize() { return camera_ && ActivePlain() && zoom_.value != FittingZoom(); }

// 1 means that the plan fits. With a fitting size of 8 and a present one of 4 it is 2, twice as
// large as what fits.
float Plan2DView::Fill() { return camera_ && ActivePlain() ? FittingZoom() / zoom_.value : 1; }

// It has its own names of rooms, of that size: those in the plan stay where they are.
void Plan2DView::Picture(const std::function<void(Vec2)>& take) {
    if (!camera_ || !ActivePlain()) return BaseEditorView::Picture(take);
    // Cards show the middle of it. They are between 1.3 (in a wide window) and 1.9 times (on an upright phone) as wide
    // as high: what lies within that part of it, to both sides, is whole on all of them.
    constexpr float kShape = 1.55f, kPart = .81f;
    // The largest piece of that shape within the screen: 1920 by 1080 pixels give 1674 by 1080,
    // and 1080 by 1920 give 1080 by about 697.
    const Vec2 screen = Camera::ScreenSize(), size = glm::min(screen, Vec2(screen.y * kShape, screen.x / kShape));
    const Vec2 seen = size * kPart / Device::DpiScale(), corner = (GuiUtils::ScreenSize() - seen) / 2.f;
    const Place before{position, zoom_.value};
    const auto show = [this] { ApplyCamera(), UpdateGrid(); };
    // Frame is called directly and not through NormalizeCamera, so that isFramed_ stays what it
    // was for the person's own view.
    Frame(Subject(nullptr, true), {corner.x, corner.y, seen.x, seen.y}), show();
    labels_.SetLayer(Layers::UI);  // which no picture shows
    {
        // The inner block removes these names before the plan's own ones return to the layer.
        RoomLabels names(Layers::Floor2D, false);
        if (IsFloor(ActivePlain())) names.Show(*ViewLevel());
        take(size);
    }
    labels_.SetLayer(Layers::Floor2D);
    // The place is put back only after take has returned, since the camera has to stand still for
    // the picture.
    position = before.position, zoom_.value = before.zoom;
    show();
}

void Plan2DView::UpdateCameraZoomAndPosition(bool animate) {
    if (!camera_ || !ActivePlain()) return;
    NormalizeCamera(nullptr);
    MoveCamera(animate);
}

// Only sets the target: the camera itself moves with the MoveCamera that follows. Framing a single
// item doesn't make the whole plan count as framed.
void Plan2DView::NormalizeCamera(const AbstractController* item) {
    if (!camera_ || !ActivePlain()) return;
    if (!item) isFramed_ = true;
    const Rect subject = Subject(item);
    Frame(subject, FreeAreaFor(subject));
}

void Plan2DView::Frame(const Rect& subject, const Rect& area) {
    BasePlainController* plain = ActivePlain();
    zoom_.value = ZoomFor(subject, area);
    rotation = LookRotation(plain->Normal());
    const float unit = 2 * zoom_.value / GuiUtils::ScreenSize().y;
    // The middle of the free area isn't that of the screen. If it lies 100 units higher, at .02 m
    // for a unit, the camera aims 2 m lower and the subject appears higher up.
    const Vec2 center = subject.Center() - (area.Center() - GuiUtils::ScreenSize() / 2.f) * unit;
    // The rotation turns the picture's axes into those of the plan; the third number is the depth,
    // in front of the surface.
    position = rotation * Vec3(center, glm::dot(plain->Center3(), plain->Normal()) - Distance());
}

void Plan2DView::MoveBeside(const Rect& panel) {
    if (!camera_ || !ActivePlain()) return;
    constexpr float kMargin = 60, kSmallest = .5f;  // for walls and their lengths; of the size that it has now
    const float screen = GuiUtils::ScreenSize().x;
    const bool isLeft = panel.Center().x < screen / 2;
    // The strip that the panel leaves free, which lies on the side away from the panel's middle,
    // less a margin at both ends.
    const float left = (isLeft ? panel.Right() : 0) + kMargin, right = (isLeft ? screen : panel.x) - kMargin;
    float unit = 2 * zoom_.value / GuiUtils::ScreenSize().y;

    // Of a plan that was enlarged only what is in sight counts.
    const Rect subject = Subject(nullptr);
    const float middle = glm::dot(position, rotation * kRight), half = screen / 2 * unit;
    const float begin = std::max(subject.x, middle - half), end = std::min(subject.Right(), middle + half);
    const auto onScreen = [&](float x) { return (x - middle) / unit + screen / 2; };
    // Nothing to do when no part of the plan is in sight, or when what is seen already lies within
    // the strip.
    if (end <= begin || (onScreen(begin) >= left && onScreen(end) <= right)) return;

    // Noted only when the plan really gives way, for MoveBack.
    beforePanel_ = {position, zoom_.value};
    const bool isWhole = end - begin >= subject.width - 1e-3f;
    const float wanted = (end - begin) / std::max(right - left, 1.f);
    // Only a plan that is seen in its full width is made smaller, and at most to half: from .02 m
    // for a unit to a wanted .05 would be 2.5 times, so it stops at 2 and .04.
    if (isWhole && wanted > unit) {
        const float larger = std::min(wanted / unit, 1 / kSmallest);
        zoom_.value *= larger, unit *= larger;
    }
    const float width = (end - begin) / unit, free = right - left;
    // onScreen refers to unit itself, so from here on it counts with the new zoom.
    const float now = (begin + end) / 2, place = onScreen(now);
    // What is wider than the strip is centred in it, and the rest moves only as far as needed.
    // Between 460 and 1340, something 400 wide whose middle is at 500 goes to 660. The first case
    // also keeps the limits of the clamp in order.
    const float center = width >= free ? (left + right) / 2 : std::clamp(place, left + width / 2, right - width / 2);
    // The plan's middle has to appear at center. For 3 m at 660 on a screen of 1400 units, .01 m
    // each, the camera aims at 3 + 40 * .01 = 3.4 m.
    position += rotation * kRight * (now - (center - screen / 2) * unit - middle);
    besidePanel_ = {position, zoom_.value};
    MoveCamera();
}

void Plan2DView::MoveBack() {
    const auto before = std::exchange(beforePanel_, {});
    // Who has moved or zoomed the plan beside the panel keeps it that way. The note is used up
    // even then, so it can't take effect later.
    if (!camera_ || !before || !IsAt(besidePanel_)) return;
    position = before->position, zoom_.value = before->zoom;
    const auto selected = EditorHelper::Selection()->ActiveController().As<AbstractController>();
    // The old place may leave the chosen furniture outside the screen, so the target is corrected
    // before the camera sets out.
    if (selected && !selected->IsDisposed() && selected->Domain().As<Furniture>()) KeepInSight(Subject(selected.Get()));
    MoveCamera();
}

bool Plan2DView::IsAt(const Place& place) const {
    // Within a millimetre, because the position may have been put together again from the inertias
    // and then differs by rounding.
    return glm::distance(position, place.position) < 1e-3f && std::abs(zoom_.value - place.zoom) < 1e-3f;
}

void Plan2DView::BringIntoSight(const AbstractController& item) {
    if (!camera_ || !ActivePlain()) return;
    const Vec3 before = position;
    KeepInSight(Subject(&item));
    // KeepInSight leaves the target untouched when all of it is in sight, and then no motion
    // begins.
    if (position != before) MoveCamera();
}

void Plan2DView::BringIntoSight(Vec3 point) {
    if (!camera_ || !ActivePlain()) return;
    constexpr float kAround = 1;  // metre
    const Vec3 before = position;
    KeepInSight({glm::dot(point, rotation * kRight) - kAround / 2, glm::dot(point, rotation * kUp) - kAround / 2,
                 kAround, kAround});
    if (position != before) MoveCamera();
}

void Plan2DView::KeepInSight(const Rect& around) {
    const Rect free = FreeAreaFor(around);
    const Vec2 screen = GuiUtils::ScreenSize(), size = around.Size() / 2.f;
    const float unit = 2 * zoom_.value / screen.y;
    const Vec2 middle(glm::dot(position, rotation * kRight), glm::dot(position, rotation * kUp));
    const Vec2 place = (around.Center() - middle) / unit + screen / 2.f, half = size / unit / 2.f;
    const auto bottom = float(GuiUtils::BottomMenuHeight()), top = screen.y - float(GuiUtils::TopMenuHeight());
    // Two limits: what lies between the bars is left alone, but what has to move goes into the
    // narrower free area, well away from the edge.
    if (place.x - half.x >= 0 && place.x + half.x <= screen.x && place.y - half.y >= bottom && place.y + half.y <= top)
        return;
    // How far the middle may be from that of the free area. It is zero for something larger than
    // the area, which is then centred.
    const Vec2 room = glm::max(free.Size() / 2.f - half, Vec2(0));
    // With a free area from 75 to 1325 and a half width of 50, the middle may go up to 1275. One
    // at 1390 is 115 units too far, and the camera follows by that much.
    const Vec2 way = place - glm::clamp(place, free.Center() - room, free.Center() + room);
    position += rotation * Vec3(way * unit, 0);
}

void Plan2DView::ScreenResolutionChanged() {
    // Taken before the base class handles the change, and put back after it when the person had
    // chosen the place.
    const Place before{position, zoom_.value};
    // Phones and tablets are turned: then all of it is wanted.
    const bool isKept = camera_ && !isFramed_ && Device::IsDesktop();
    BaseEditorView::ScreenResolutionChanged();
    if (isKept) position = before.position, zoom_.value = before.zoom, isFramed_ = false;
    MoveCamera(false);
    if (isKept) KeepInSight();
}

void Plan2DView::MoveCamera(bool animate) {
    if (!camera_) return;
    // What a flick has set in motion would go on afterwards, from the new place.
    across_->inertia->StopInertia(), along_->inertia->StopInertia(), zoom_.StopInertia();
    if (!animate) return ApplyCamera();
    // A glide that is under way isn't started again: it reads the target in each frame, and so
    // turns towards the new one within the time it has left.
    if (!isAnimationInProgress) StartRoutine(*this, Gliding(this));
}

Routine Plan2DView::Gliding(WeakRef<Plan2DView> view) {
    view->isAnimationInProgress = true;
    const float size = view->camera_->orthographicSize;
    const Vec3 from = view->Owner().Position();
    const double start = Frame::Now();
    for (float seconds = 0; seconds < CameraHelper::CameraAnimationTime; seconds = float(Frame::Now() - start)) {
        // The target may change on the way.
        const float share = Easing::InOut(Easing::Quint, 0, 1, seconds / CameraHelper::CameraAnimationTime);
        // zoom_.value holds the target, but SetZoom writes the momentary size into it. It is
        // therefore saved and put back, or the glide would lose its aim.
        const float target = view->zoom_.value;
        view->SetZoom(size + (target - size) * share);
        view->zoom_.value = target;
        view->SetCamera(from + (view->position - from) * share, view->rotation);
        co_await NextFrame();
        // While the routine waited, the view may have been destroyed or left, so both are checked
        // before anything else is touched.
        if (!view || !view->camera_) co_return;
    }
    view->isAnimationInProgress = false;
    // Lands exactly on the target, since the last share in the loop was below 1, and gives the
    // place to the inertias.
    view->ApplyCamera();
    EditorHelper::UpdateRoomSizeMarkers();
}

void Plan2DView::SetFloorplanActive() {
    BaseEditorView::SetFloorplanActive();
    NormalizeCamera();
    MoveCamera();
}

Ref<CameraPosition> Plan2DView::SavePosition() {
    const LevelController* level = ViewLevel();
    auto saved = Make<CameraPosition>();
    saved->viewLevelIndex = level ? level->LevelIndex() : -1;  // who worked upstairs goes on there
    // Without a camera it is 0, which SetInitialCamera takes as no stored place.
    saved->orthographicSize = camera_ ? camera_->orthographicSize : 0;
    saved->cameraViewPosition = Owner().Position();
    return saved;
}

void Plan2DView::SetInitialCamera(const Ref<CameraPosition>& stored) {
    BaseEditorView::SetInitialCamera(stored);
    // The stored place is only where the way begins: the plan is framed afterwards, and the camera
    // moves there from it. The height isn't taken over, and the size is held within the limits.
    if (stored && stored->orthographicSize > 0) {
        position = {stored->cameraViewPosition.x, Altitude, stored->cameraViewPosition.z};
        zoom_.value = std::clamp(stored->orthographicSize, ZoomMinValue, ZoomMaxValue);
        ApplyCamera();
    }
    NormalizeCamera();
    MoveCamera();
}

// ---- Entering and leaving --------------------------------------------------------------------------------------

void Plan2DView::EnterView(const Parameters& parameters) {
    BaseEditorView::EnterView(parameters);
    ProjectController* session = ProjectController::Instance();
    if (!session) return;
    target_ = GetValue<Ref<AbstractPlain>>(parameters, TargetPlainParamName);
    // A surface brings its room with it, so that the view doesn't show the wall of one room while
    // another counts as viewed.
    if (auto* plain = AbstractController::For<BasePlainController>(target_.Get()))
        SetViewRoom(RoomSearch::GetRoomByController(plain));
    EditorHelper::editRoomModeMixedSupportedForce = session->info.isNewProject && !session->info.roomShapeChanged;
    EditorHelper::SetDrawWallsMode(false);
    if (EditorHelper::IsFloor2D() && !EditorHelper::HasRooms()) EditorHelper::SetEditRoomMode(true);

    camera_ = Owner().Get<Camera>();
    if (camera_) {
        // Has to be read before UpdateMask changes it: it is the base for each later mask, and
        // what ExitView gives back.
        maskBefore_ = camera_->mask;
        camera_->isOrthographic = true;
        camera_->clear = Camera::Clear::Color;
        camera_->background = PlanLook::Background;
        camera_->nearClip = .1f, camera_->farClip = 200;
    }
    UpdateMask();
    NormalizeCamera();
    MoveCamera(GetValue<bool>(parameters, "animate"));

    // Names and grid are worked out from the walls, so both are forgotten together whenever the
    // plan or its units change.
    const auto planChanged = [this] { labels_.PlanChanged(), gridCorner_.reset(); };
    subscriptions_.push_back(session->Reshaped.Subscribe(planChanged));
    subscriptions_.push_back(GuiUtils::UseInchesChanged.Subscribe(planChanged));
    subscriptions_.push_back(
        EditorHelper::RoomMarkersChanged.Subscribe([this, planChanged] { UpdateMask(), planChanged(); }));
    subscriptions_.push_back(EditorHelper::ResizeModeChanged.Subscribe([this] {
        if (!EditorHelper::ResizeMode()) LeaveResized();
    }));
    subscriptions_.push_back(PlanEdit::RoomFollowed.Subscribe([this](const Room& room) { labels_.RoomChanged(room); }));
    subscriptions_.push_back(LevelController::FirstRoomAdded.Subscribe([this](LevelController& level) {
        if (&level == ViewLevel()) SetViewRoom(level.Rooms().Find<AbstractRoomController>(level.GetLevel().Rooms()[0]));
    }));
    // Nobody has chosen one of them: what is added next may be meant for any.
    subscriptions_.push_back(LevelController::OnlyRoomJoined.Subscribe([this](LevelController& level) {
        if (&level == ViewLevel()) SetViewRoom(&level);
    }));
    subscriptions_.push_back(session->selection->SelectionChanged.Subscribe([this](const SelectionChange& change) {
        // In a single room, what is selected leads to the next one.
        const auto active = EditorHelper::Selection()->ActiveController();
        // Applies to the floor plan of a single room. A view of the whole level stays whole
        // whatever is selected, and an opening that was clicked doesn't lead away either.
        if (!IsFloor(ActivePlain()) || change.clicked.As<Opening>() || !active || !ViewRoom() || ViewRoom()->IsLevel())
            return;
        if (ViewLevel()->drawNewWall) return;  // wherever it begins
        if (Pictured::now) return;
        if (EditorHelper::OpenProject()->history->IsLocked()) return;  // the rooms around what comes back aren't known
        if (AbstractRoomController* room = RoomSearch::GetRoomByController(active.Get()); room && room != ViewRoom())
            SetViewRoom(room);
    }));
}

void Plan2DView::ExitView() {
    // The subscriptions end first, so that what is switched off below doesn't call back into a
    // view that is being left.
    subscriptions_.clear();
    BaseEditorView::ExitView();
    EditorHelper::SetDrawWallsMode(false);
    grid_.Hide(), labels_.Hide();
    if (camera_) {
        camera_->isOrthographic = false;
        camera_->mask = maskBefore_;
        camera_ = nullptr;
    }
    // From here on the inertias are null, which ApplyCamera, PannedPosition and Stopped allow for.
    across_.reset(), along_.reset();
}

// ---- Which room ------------------------------------------------------------------------------------------------

void Plan2DView::OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room) {
    if (const auto* plain = AbstractController::For<BasePlainController>(target_.Get());
        plain && plain->ParentRoom() != room) {
        // The same kind of surface is shown in the new room: a ceiling for a ceiling, a floor for
        // a floor. A wall face has no counterpart there, so the target is dropped and ActivePlain
        // falls back to the floor.
        const bool isCeiling = bool(target_.As<Ceiling>());
        if (!room) target_ = nullptr;
        else if (isCeiling) target_ = room->GetRoom().Ceiling();
        else target_ = target_.As<Floor>() ? room->GetRoom().Floor().As<AbstractPlain>() : nullptr;
    }
    gridCorner_.reset();
    BaseEditorView::OnViewRoomChanged(before, room);
}

// There it may be smaller, and it lies higher.
void Plan2DView::OnViewLevelChanged(LevelController* before, LevelController* level) {
    BaseEditorView::OnViewLevelChanged(before, level);
    if (!camera_ || !ActivePlain()) return;
    ApplyCamera();  // what counts is where it glides to
    // Limits the inertias that ApplyCamera has just loaded, and reads position back from them, now
    // with the depth of the new level.
    KeepInSight();
}

void Plan2DView::TouchEnded() {
    BaseEditorView::TouchEnded();
    SelectionManager* selection = EditorHelper::Selection();
    const auto active = selection ? selection->ActiveController() : nullptr;
    if (!active) return;
    if (const auto level = active.As<LevelController>()) return SetViewRoom(level.Get());
    // Furniture isn't among them: selecting it here doesn't change the viewed room.
    const bool leadsToRoom = active.As<AbstractRoomController>() || active.As<FloorController>() ||
                             active.As<WallSideController>() || active->Domain().As<Opening>();
    AbstractRoomController* room = leadsToRoom ? RoomSearch::GetRoomByController(active.Get()) : nullptr;
    // Only while the camera stands above the room's ceiling.
    if (room && room != ViewRoom() && Owner().Position().y > room->GetRoom().Height()) SetViewRoom(room);
}

void Plan2DView::PanToController(IDomainController& tapped, Vec3, bool) {
    if (isAnimationInProgress || IsCeiling(ActivePlain())) return;
    const Ref<Room> roomBefore(ViewRoom() ? &ViewRoom()->GetRoom() : nullptr);
    // Taken before another room is viewed, as this is the place that LeaveResized returns to.
    const Place before{position, zoom_.value};
    AbstractRoomController* room = RoomSearch::GetRoomByController(&tapped);
    const bool isOther = room && room != ViewRoom();
    if (isOther) SetViewRoom(room);
    else if (dynamic_cast<Wall2DController*>(&tapped)) return;
    // An item is framed by itself only in the room that is already viewed. In another room, that
    // room is shown first.
    const bool isItem = !isOther && tapped.Domain().As<Furniture>();
    NormalizeCamera(isItem ? dynamic_cast<AbstractController*>(&tapped) : nullptr);
    MoveCamera();
    // The last entry is the target just set. LeaveResized compares it with the present place to
    // find out whether the person has moved the plan since.
    if (EditorHelper::ResizeMode()) beforeResizing_ = {tapped.Domain(), roomBefore, before, {position, zoom_.value}};
}

void Plan2DView::LeaveResized() {
    // Emptied as it is read, so the way back is taken once. It is given up when the room is no
    // longer shown or the plan was moved.
    const auto [item, room, before, closer] = std::exchange(beforeResizing_, {});
    auto* shown = AbstractController::For<AbstractRoomController>(room.Get());
    if (!camera_ || !shown || !IsAt(closer)) return;
    const Ref<DomainObject> selected = EditorHelper::Selection()->Get();
    if (selected != item && selected.As<Furniture>()) return;  // the next one would fly away as it is tapped
    if (shown != ViewRoom()) SetViewRoom(shown);
    position = before.position, zoom_.value = before.zoom;
    MoveCamera();
}

// ---- Fingers ---------------------------------------------------------------------------------------------------

void Plan2DView::StartDrag(const TouchInfo&) {
    if (!camera_) return;
    beforeResizing_ = {};  // it would fly away under the finger
    BasePlainController* plain = ActivePlain();
    if (InputController::AllowCameraDrag() && plain) EditorHelper::Selection()->Set(plain->Domain(), plain);
    zoom_.OnTouchBegan(camera_->orthographicSize);
}

void Plan2DView::EndDrag() {
    // A slow frame may have brought the last of the way together with the end.
    if (!isAnimationInProgress) FollowHand();
    // Makes the next Step follow the inertias once more, even if they have come to rest by then.
    isReleased_ = true;
}

void Plan2DView::DoDrag(const TouchInfo&) {
    if (!isAnimationInProgress) FollowHand();
}

void Plan2DView::OnPinch(const PinchEvent& event) {
    if (!camera_ || isAnimationInProgress || GestureSystem::IsOverScreenCanvas(GestureSystem::PointerPosition()))
        return;
    if (const auto& fingers = event.fingers) {
        const float before = glm::distance(fingers->firstBefore.position, fingers->secondBefore.position);
        const float now = glm::distance(fingers->first.position, fingers->second.position);
        // Fingers less than a pixel apart would make the ratio below meaningless, or divide by
        // zero.
        if (before < 1 || now < 1) return;
        // The plan goes with the fingers, too.
        const Vec3 way =
            camera_->ScreenToWorld({fingers->CenterBefore(), 1}) - camera_->ScreenToWorld({fingers->Center(), 1});
        // The camera goes against the fingers, from where their middle is now to where it was, so
        // the plan seems to move with them.
        across_->inertia->value += glm::dot(way, Owner().Right());
        along_->inertia->value += glm::dot(way, Owner().Up());
        zoomCenter_ = fingers->Center();
        // Fingers that go from 200 to 250 pixels apart give 200 / 250 - 1 = -.2: a fifth less of
        // the size, and a larger plan.
        zoom_.OnDrag((before / now - 1) * zoom_.value);
    } else {
        zoomCenter_ = GestureSystem::PointerPosition();
        // A turn of the wheel has no beginning or end of its own, so all three steps are made at
        // once, and the zoom may run on afterwards. A delta of 50 asks for a tenth less.
        zoom_.OnTouchBegan(camera_->orthographicSize);
        zoom_.OnDrag(event.delta * -.002f * zoom_.value);
        zoom_.OnTouchEnded();
    }
    // Also applies the shift that the fingers gave to the inertias above, and keeps the plan in
    // sight.
    ZoomAround(*zoomCenter_, zoom_.value);
}

void Plan2DView::EndPinch(bool isAtRest) {
    // Fingers that rested before they were lifted leave no motion behind; otherwise the zoom runs
    // out in Step.
    if (isAtRest) zoom_.StopInertia();
    else zoom_.OnTouchEnded();
}

}  // namespace app
