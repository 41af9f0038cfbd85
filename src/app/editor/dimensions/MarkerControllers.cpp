/*
 * Lets a tap on a measure open the keypad with a command for the length it shows. The base class
 * binds the tap when it is created and switches the tap area on or off from the marker's size on
 * the screen, the kind of view and the virtual IsClickable, which the subclasses narrow; they also
 * supply the command. A distance beside an item goes through UpdateMarker, which stores the
 * measured length, may replace it in 3D by a gap along the wall, and then sets the colour. It
 * reads the marker's position, so the marker has to be placed first.
 */
#include "app/editor/dimensions/MarkerControllers.h"

#include <algorithm>
#include <cmath>

#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/furniture/MarkersHelper.h"
#include "app/state/EditorHelper.h"
#include "document/core/Device.h"
#include "document/core/VectorUtils.h"
#include "engine/canvas/Button.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

// What an item covers of a face.
WallHole AreaOn(const WallSideController& face, const AbstractController& item) {
    WallHole area{};
    // Inverted bounds, so that the first corner sets all four sides and no separate first case is
    // needed.
    area.left = area.foot = INFINITY, area.right = area.top = -INFINITY;
    for (const Vec3 corner : item.GetBoxVertices()) {
        const Point point = face.ProjectTo2D(corner);
        area.left = std::min(area.left, point.X), area.right = std::max(area.right, point.X);
        area.foot = std::min(area.foot, point.Y), area.top = std::max(area.top, point.Y);
    }
    return area;
}

// Looks at corners only, so EnableClickArea asks both ways round: a small text within a large item
// has its corners in the item, while a large text around a small item is found by the item's
// corners.
bool HasCornerIn(const std::vector<Vec2>& corners, const std::vector<Vec2>& outline) {
    return std::ranges::any_of(corners, [&](Vec2 each) { return VectorUtils::PolygonContainsPoint(outline, each); });
}

}  // namespace

// ---- All kinds -------------------------------------------------------------------------------------------------

void MarkerBaseController::Created() {
    marker_ = Owner().Get<DimensionMarker>();
    marker_->ClickArea().Owner().Get<Button>()->Clicked.Subscribe(*this, [this] {
        // Asked again at the tap, as the mode may have changed since the area was last switched.
        if (IsClickable()) ShowPopup();
    });
    marker_->Fitted.Subscribe(*this, [this] { ClickAreaSwitcher(); });
    ClickAreaSwitcher();
}

bool MarkerBaseController::IsClickable() const { return hasProperScale_ && !EditorHelper::IsVisitRoomMode(); }

void MarkerBaseController::ClickAreaSwitcher() {
    const Camera* camera = DimensionMarker::Viewer();
    // In 3D, or without a viewer, hasProperScale_ keeps its last value, which is true at first. In
    // 2D the click area's extent from corner 0 to corner 2 counts: for a finger of 50 pixels it
    // must reach 40.
    if (camera && EditorHelper::Is2D()) {
        const auto corners = marker_->ClickArea().WorldCorners();
        const float pixels =
            glm::distance(Vec2(camera->WorldToScreen(corners[0])), Vec2(camera->WorldToScreen(corners[2])));
        hasProperScale_ = pixels >= .8f * Device::FingerSizeInPixels();
    }
    // Hands the remembered state back, since UpdateColor overwrites it with its argument; a plain
    // call would make a thumbnail tappable at the next fitting.
    UpdateColor(isThumbnail_);
}

void MarkerBaseController::UpdateColor(bool forceThumbnail) {
    isThumbnail_ = forceThumbnail;
    // Only forceThumbnail is remembered. The design project and a viewer other than the main
    // camera are asked about at each call.
    const bool isPicture =
        forceThumbnail || EditorHelper::isDesignProject2D || DimensionMarker::Viewer() != Camera::Main();
    const bool isActive = !isPicture && IsClickable();
    marker_->ClickArea().Owner().SetActive(isActive);
    marker_->Text().SetColor(isActive ? MarkersHelper::SizeMarkerColorActive
                                      : MarkersHelper::SizeMarkerColorOnBlueprint);
}

Caption MarkerBaseController::PopupTitle() const { return Device::IsPortraitPhone() ? "Length" : "Change Length"; }

void MarkerBaseController::ShowPopup() {
    // While the keypad of this marker is open, further taps do nothing.
    if (closing_.IsActive()) return;
    const Ref<MarkerBaseController> self = this;
    const auto popup = Make<NumericKeypadPopup>(
        SizeSheetOptions{.title = PopupTitle(), .tabs = {{"", {MakeCommand()}}}}, KeypadOptions{.showLock = HasLock()});
    // Building the popup runs much other code, so self is checked before marker_ is used. A popup
    // without a keypad has given up; then no frame is shown and closing_ stays free for the next
    // tap.
    if (!self || !popup->KeypadController()) return;
    marker_->ShowFrame(true);
    // Weak, because the marker may be gone before the popup closes. Ending closing_ is what lets
    // the next tap open a keypad again.
    closing_ = popup->Closing.Subscribe([marker = WeakRef(this)] {
        if (marker) marker->marker_->ShowFrame(false), marker->closing_.End();
    });
}

// ---- Walls and openings ----------------------------------------------------------------------------------------

bool MarkerSizeController::IsClickable() const {
    return MarkerBaseController::IsClickable() && !EditorHelper::IsRealEstate2D() && EditorHelper::EditRoomMode();
}

MarkerWallController::MarkerWallController(WallController* wall) : wall_(wall) {}
MarkerWallController::~MarkerWallController() = default;

Ref<ChangeDimensionBase> MarkerWallController::MakeCommand() {
    return Make<ChangeByMarkerWallLength>("Length", wall_.Get());
}

MarkerOpeningController::MarkerOpeningController(OpeningFurnitureController* opening) : opening_(opening) {}
MarkerOpeningController::~MarkerOpeningController() = default;

void MarkerOpeningController::ShowIcon() { Marker().ShowLock(opening_ && opening_->GetOpening().Locked()); }

Ref<ChangeDimensionBase> MarkerOpeningController::MakeCommand() {
    return Make<ChangeByMarkerOpeningLength>("Length", opening_.Get());
}

MarkerWallFragmentController::MarkerWallFragmentController(WallSideController* wallSide, float segmentSize)
    : wallSide_(wallSide), segmentSize_(segmentSize) {}
MarkerWallFragmentController::~MarkerWallFragmentController() = default;

MarkerWallFragmentController::Neighbour MarkerWallFragmentController::DetectOpeningForMove() const {
    if (!wallSide_ || wallSide_->IsDisposed()) return {};
    const float x = wallSide_->ProjectTo2D(Owner().Position()).X;
    const auto offset = [x](const OpeningFurnitureController* each) { return each->GetOpening().Position().X - x; };
    const auto openings = wallSide_->Openings().All<OpeningFurnitureController>();
    // False sorts before true, so any opening on the left beats all on the right, and distance
    // decides only within a side. With x = 3 and openings at 1, 2.5 and 3.2, the offsets are -2,
    // -.5 and .2: the one at 2.5 is taken, with side 1. An offset of exactly 0 counts as right.
    const auto nearest = std::ranges::min_element(
        openings, {}, [&](const auto* each) { return std::pair(offset(each) >= 0, std::abs(offset(each))); });
    if (nearest == openings.end()) return {};
    return {*nearest, offset(*nearest) < 0 ? 1 : -1};
}

void MarkerWallFragmentController::ShowIcon() {
    const auto [opening, side] = DetectOpeningForMove();
    // An opening is found only on a living wall side, so this check also guards wallSide_.
    Marker().ShowLock(opening && wallSide_->Fragments().IsLocked(opening->GetOpening(), side));
}

Ref<ChangeDimensionBase> MarkerWallFragmentController::MakeCommand() {
    // Found anew at the tap, so it follows openings moved since ShowIcon. The opening may be null
    // here.
    const auto [opening, side] = DetectOpeningForMove();
    return Make<ChangeByMarkerOpeningPos>("Length", opening, segmentSize_, side);
}

// ---- Distances -------------------------------------------------------------------------------------------------

bool MarkerFurnitureController::IsFurnitureMarkersClickable() {
    return EditorHelper::Is3D() || EditorHelper::IsFloor2D() || EditorHelper::IsWall2D() || EditorHelper::IsCeiling2D();
}

bool MarkerFurnitureController::IsClickable() const {
    return MarkerBaseController::IsClickable() && IsFurnitureMarkersClickable() && EnableClickArea();
}

bool MarkerFurnitureController::EnableClickArea() const {
    const auto* item = dynamic_cast<DraggableFurnitureController*>(ActiveController());
    // Doors and windows skip the overlap tests below. Without a selected draggable item, or
    // without a surface under it, there is no plane to compare in and the answer is no.
    if (dynamic_cast<const OpeningFurnitureController*>(item)) return true;
    const BasePlainController* plain = item ? item->ParentPlain() : nullptr;
    if (!plain || (EditorHelper::Is3D() && IsBehind(*item))) return false;
    std::vector<Vec2> outline, text;
    for (const Vec3 corner : item->GetBoxVertices()) {
        const Vec2 point(plain->ProjectTo2D(corner));
        // Corners that coincide in the projection are kept once: a box standing square on a floor
        // has eight corners but gives an outline of four.
        if (std::ranges::none_of(outline, [&](Vec2 each) { return VectorUtils::Equal(each, point); }))
            outline.push_back(point);
    }
    for (const Vec3 corner : Marker().TextCorners()) text.emplace_back(plain->ProjectTo2D(corner));
    // From far away, the tap area would leave nothing of the item to be dragged by.
    std::vector<Vec2> area;
    for (const Vec3 corner : Marker().ClickArea().WorldCorners()) area.emplace_back(plain->ProjectTo2D(corner));
    return !HasCornerIn(outline, text) && !HasCornerIn(text, outline) &&
           !HasCornerIn({Vec2(plain->ProjectTo2D(item->GetBoxCenter()))}, area);
}

bool MarkerFurnitureController::IsBehind(const AbstractController& item) const {
    const Camera* camera = DimensionMarker::Viewer();
    if (!camera) return false;
    const auto text = Marker().TextCorners();
    const Vec3 eye = camera->Owner().Position(), way = (text[0] + text[2]) / 2.f - eye;
    // The ray ends at the middle of the text, so only what lies before it is hit, and only hits on
    // the item's own objects count. Other things in the way don't make it untappable.
    return std::ranges::any_of(Physics::RayCast({eye, Normalized(way)}, glm::length(way), Layers::In3D),
                               [&](const RayHit& hit) { return hit.Object().IsBelow(item.Owner()); });
}

void MarkerFurnitureController::SetLength(float metres) {
    // Stored before the event, so that handlers reading Length() get the new value.
    length_ = metres;
    OnUpdateLength.Raise();
}

void MarkerFurnitureController::UpdateMarker(float length) {
    SetLength(length);
    // In 3D the listeners of OnUpdateLength may hear twice, first the measured length and then the
    // corrected one.
    if (EditorHelper::Is3D()) CorrectLengthValue();
    UpdateColor();
}

// Measured from the hole in the wall, not from the frame around it.
void MarkerFurnitureController::CorrectLengthValue() {
    const auto* opening = dynamic_cast<OpeningFurnitureController*>(ActiveController());
    const WallSideController* face = opening ? opening->ParentWallSide() : nullptr;
    if (!face) return;
    // The box, with the frame, decides which heights and neighbours matter; the hole gives the
    // edge from which the gap is measured.
    const WallHole box = AreaOn(*face, *opening), hole = WallSideController::HoleOf(opening->GetOpening());
    const Point at = face->ProjectTo2D(Owner().Position());
    // A measure above or below the item doesn't run sideways along the wall and keeps its length.
    if (at.Y <= box.foot || at.Y >= box.top) return;

    const float x = opening->GetOpening().Position().X, y = (box.foot + box.top) / 2;
    const bool isLeft = at.X < x;
    // Of those at its height and on the measure's side: the gap to the one whose middle is nearest.
    const auto nearestGap = [&](const std::vector<WallHole>& areas) {
        std::optional<float> gap;
        float least = INFINITY;
        for (const WallHole& area : areas) {
            // Positive on the measure's side, whichever that is. With x = 2, a hole from 1.5 to
            // 2.5 and the measure on the left, an area from .2 to .8 has its middle at .5, so away
            // is 1.5 and the gap is 1.5 - .8 = .7.
            const float away = ((area.left + area.right) / 2 - x) * (isLeft ? -1.f : 1.f);
            if (y < area.foot || y >= area.top || away <= 0 || away >= least) continue;
            least = away, gap = isLeft ? hole.left - area.right : area.left - hole.right;
        }
        return gap;
    };
    std::vector<WallHole> holes, items;
    for (const Opening* other : face->Side().Openings())
        if (other != &opening->GetOpening()) holes.push_back(WallSideController::HoleOf(*other));
    for (const AbstractController* item : face->Furniture().All()) {
        const WallHole area = AreaOn(*face, *item);
        const auto covers = [&](float edge) { return area.left < edge && edge < area.right; };
        // What reaches over an edge of the box has no gap to it. For a box from 1 to 2, an item
        // from .5 to 1.2 is left out; one from .3 to 1 just touches and counts.
        if (!covers(box.left) && !covers(box.right)) items.push_back(area);
    }

    const auto toHole = nearestGap(holes), toItem = nearestGap(items);
    // With an item but no other hole on that side, the measured length stands. Otherwise the
    // smaller gap wins, say .5 to an item against .7 to a hole, and with neither the length runs
    // to the end of the wall.
    if (toItem && !toHole) return;
    const WallStretch ends = face->ExtentToCorner();
    SetLength(toHole   ? std::min(*toHole, toItem.value_or(*toHole))
              : isLeft ? hole.left - ends.left
                       : ends.right - hole.right);
    // SetLength of this class only stores and raises the event; the marker's own length has to be
    // set too.
    Marker().SetLength(length_);
}

Ref<ChangeDimensionBase> MarkerFurnitureController::MakeCommand() {
    return Make<ChangeByMarkerFurniturePos>("#Distance", length_, Owner().Position(), direction_);
}

}  // namespace app
