/*
 * Keeps the measures of the viewed plan up to date and decides which of their texts can be read.
 * Events only mark walls, or everything, as due; Update then reads the due walls, joins their
 * measures into lines, matches these with the markers that exist and hides texts that would
 * overlap. ofWalls_ holds the measures by wall, shown_ the joined ones with their markers, and
 * texts_ the outlines that other drawing must avoid. For a picture, SeenBy remakes all of it for
 * another camera and layer, and again for the screen when it ends.
 */
#include "app/editor/plan2d/MarkersController.h"

#include <algorithm>

#include "app/editor/plan2d/MarkerFacesController.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/session/Screenshot.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"

namespace app {

namespace {

using Outline = MarkersController::Outline;

// From the wall's face to the line. Interface units, like the texts, which so leave their wall free at every zoom.
constexpr float kNear = 22, kHigh = 54;
// Metres. Where a thick wall goes on as a thin one, a shorter piece parts their faces.
constexpr float kLeastInPicture = .3f;

WeakRef<MarkersController>& Current() {
    static auto* current = new WeakRef<MarkersController>();
    return *current;
}

Outline TextOf(const DimensionMarker& marker) {
    Outline outline;
    // The plan lies in x and z, so the height is dropped.
    std::ranges::transform(marker.TextCorners(), outline.begin(), [](Vec3 corner) { return Vec2(corner.x, corner.z); });
    return outline;
}

// A measure's line, as a narrow strip.
Outline LineOf(const SizeMarkerData& data, float unit) {
    const Vec2 away = data.normal * (data.thickness / 2 + (data.isHigh ? kHigh : kNear) * unit);
    // Three units to each side of the line, so the strip is six wide.
    const Vec2 half = data.normal * 3.f * unit;
    return {data.start + away - half, data.start + away + half, data.end + away + half, data.end + away - half};
}

// An edge of `a` has all of `b` beyond it.
bool Separates(const Outline& a, const Outline& b) {
    for (size_t i = 0; i < 4; i++) {
        // In an outline with right angles, the way from the next corner to this one is square to
        // the edge that ends here. With corners (0,0) and (1,0) it is (-1,0), and a text with all
        // its points at x 0 or less is apart. Texts that only touch count as apart.
        const Vec2 corner = a[i], outwards = corner - a[(i + 1) % 4];
        if (std::ranges::all_of(b, [&](Vec2 point) { return glm::dot(point - corner, outwards) >= 0; })) return true;
    }
    return false;
}

// The texts that have their place, found by the squares of a grid.
class TakenPlaces {
public:
    explicit TakenPlaces(float cell) : cell_(cell) {}

    // Two texts no longer than a cell can overlap only if their middles lie in the same or in
    // neighbouring squares, so nine squares are enough.
    bool IsFree(const Outline& text) const {
        const auto [x, y] = CellOf(text);
        // The map is sorted by column, then row, so one search finds the three rows of a column in
        // one run.
        for (int column = x - 1; column <= x + 1; column++)
            for (auto each = texts_.lower_bound({column, y - 1});
                 each != texts_.end() && each->first <= Cell(column, y + 1); ++each)
                if (!Separates(text, *each->second) && !Separates(*each->second, text)) return false;
        return true;
    }
    // Only the address is kept. The outline must stay where it is as long as this object is used.
    void Take(const Outline& text) { texts_.emplace(CellOf(text), &text); }

private:
    using Cell = std::pair<int, int>;
    Cell CellOf(const Outline& text) const {
        // Rounds down on both sides of zero: -0.5 falls in square -1. A plain cast would make the
        // squares around zero twice as wide.
        return {int(std::floor((text[0].x + text[2].x) / 2 / cell_)),
                int(std::floor((text[0].y + text[2].y) / 2 / cell_))};
    }

    float cell_;
    std::multimap<Cell, const Outline*> texts_;
};

LevelController* ViewedLevel() { return AbstractController::For<LevelController>(EditorHelper::ViewedLevel().Get()); }

bool IsPlanMeasured() {
    return EditorHelper::isDesignProject2D || (EditorHelper::IsFloor2D() && !EditorHelper::IsRealEstate2D());
}

}  // namespace

MarkersController* MarkersController::Instance() {
    // Made at the first call that finds a canvas and an open project. Until then callers get null.
    if (!Current() && EditorCanvas::Get() && ProjectController::Instance())
        Current() = Rectangle::Create("SizeMarkersPanelNew", EditorCanvas::Get())->Owner().Add<MarkersController>();
    return Current().Get();
}

void MarkersController::Created() {
    // Only notes the change. However many events come before the next Update, the work is done
    // once.
    const auto allChanged = [this] { isAllDue_ = true; };
    EditorHelper::RoomMarkersChanged.Subscribe(*this, allChanged);
    EditorHelper::ShownChanged.Subscribe(*this, allChanged);
    // No real scale is 0, so the next Update places every marker again.
    GuiUtils::UseInchesChanged.Subscribe(*this, [this] { unit_ = 0; });
    ProjectController::Instance()->Reshaped.Subscribe(*this, allChanged);
    ProjectController::SelectionChanged.Subscribe(*this, [this](const SelectionChange&) { isAllDue_ = true; });
    // What is written only on the screen takes no place in a picture of the view.
    Screenshot::Taking.Subscribe(*this, [this] {
        // Without those texts more measures may find room. The next Update reads all texts again,
        // sees the difference and restores the layout of the screen. A unit of 0 means that no
        // layout exists yet.
        if (unit_ > 0 && ReadOtherTexts(Layers::Mask(Layers::UI))) KeepTextsApart();
    });
}

void MarkersController::WallChanged(const Wall& wall) {
    // When everything is due, a single wall needs no note.
    if (MarkersController* markers = Instance(); markers && !markers->isAllDue_) markers->changed_.insert(&wall);
}

// ---- Which there are -------------------------------------------------------------------------------------------

void MarkersController::Update() {
    const LevelController* level = ViewedLevel();
    if (!level || !DimensionMarker::Viewer()) return;
    // Stays due, so the measures are built in full once the plan is measured again. If markers are
    // still shown, the work goes on instead, since that is what removes them.
    if (!IsPlanMeasured() && shown_.empty()) return void(isAllDue_ = true);

    // The flag is read first, because ReadWalls clears it.
    const bool isAllNew = isAllDue_, isPlanNew = ReadWalls();
    const float height = level->GetAltitude() + level->GetLevel().Height() + .2f, unit = DimensionMarker::Unit(Vec3(0));
    const bool isScaleNew = unit != unit_ || height != height_;
    // Set before Show, which places new markers by these two values.
    unit_ = unit, height_ = height;
    if (isPlanNew) {
        WallMeasures::List all;
        // Even if one wall changed, all measures are joined again, because a line may run over
        // several walls.
        for (const auto& [wall, measures] : ofWalls_) all.insert(all.end(), measures.begin(), measures.end());
        all = WallMeasures::Joined(std::move(all), EditorHelper::isDesignProject2D);
        if (EditorHelper::isDesignProject2D) WallMeasures::RemoveInnerDubles(all);
        Show(std::move(all), isAllNew);
    }
    if (isScaleNew)
        for (Shown& each : shown_) Place(each);
    // The other texts are read first in the condition, so that otherTexts_ is fresh whichever of
    // the three calls for a new layout.
    if (ReadOtherTexts() || isPlanNew || isScaleNew) KeepTextsApart();
}

// False when all is as it was.
bool MarkersController::ReadWalls() {
    const LevelController& level = *ViewedLevel();
    // A door or window is moved without a word to its wall.
    if (const auto opening = EditorHelper::Selection()->ActiveController().As<OpeningFurnitureController>())
        if (const WallSideController* face = opening->ParentWallSide()) changed_.insert(&face->ParentWall()->GetWall());

    bool isNew = std::exchange(isAllDue_, false);
    // In a plan without measures no wall is noted here, but the result is still new. Show then
    // gets an empty list and takes the old markers away.
    if (isNew) {
        ofWalls_.clear(), changed_.clear();
        if (IsPlanMeasured())
            for (const Wall* wall : level.GetLevel().Walls()) changed_.insert(wall);
    }
    for (const Wall* wall : std::exchange(changed_, {})) {
        const auto* shown = AbstractController::For<WallController>(wall);
        // A wall that is gone or belongs to another level counts as one without measures, and so
        // loses its entry below.
        auto measures = shown && shown->ParentLevel() == &level ? WallMeasures::Of(*shown) : WallMeasures::List();
        const auto before = ofWalls_.find(wall);
        // An unchanged wall costs only this comparison. Without it, each wall that is noted would
        // lead to new markers and a new layout.
        if (before == ofWalls_.end() ? measures.empty() : before->second == measures) continue;
        isNew = true;
        if (measures.empty()) ofWalls_.erase(wall);
        else ofWalls_[wall] = std::move(measures);
    }
    return isNew;
}

// Those that say the same as before are left alone; the others are used again.
void MarkersController::Show(WallMeasures::List measures, bool isAllNew) {
    // Grouped by first face, so that a measure is compared only with the few that start at the
    // same one. The pointers lead into `old`, which must not change its size while they are used.
    std::multimap<const WallSideController*, Shown*> before;
    std::vector<Shown> old = std::exchange(shown_, {});
    for (Shown& each : old)
        if (each.marker) before.emplace(each.data.faces[0], &each);

    std::vector<size_t> fresh;
    for (SizeMarkerData& data : measures) {
        const auto [first, last] = before.equal_range(data.faces[0]);
        const auto same = std::find_if(first, last, [&](const auto& each) { return each.second->data == data; });
        if (same == last) {
            // An index, because shown_ may move its elements as it grows.
            fresh.push_back(shown_.size());
            shown_.push_back({std::move(data)});
            continue;
        }
        shown_.push_back(std::move(*same->second));
        // What stays in `before` after this loop are markers that no measure claims any more.
        before.erase(same);
    }
    for (const size_t index : fresh) {
        Shown& each = shown_[index];
        // Takes any marker that is left over, whichever wall it stood at, and creates one only
        // when none remains. With five old markers, three unchanged and four new measures, two are
        // used again and two are created.
        each.marker = before.empty() ? DimensionMarker::Create(Owner(), DimensionMarker::Size, layer_)
                                     : before.extract(before.begin()).mapped()->marker.Get();
        if (!each.marker) continue;
        Place(each);
        if (!isAllNew) MakeTappable(each);
    }
    // Those that no new measure needed. With five old markers, three unchanged and one new
    // measure, one goes.
    for (const auto& [face, each] : before) each->marker->Owner().Destroy();
    std::erase_if(shown_, [](const Shown& each) { return !each.marker; });
    if (!isAllNew) return;
    // When all was due, the mode may have changed as well, so even markers with unchanged data get
    // a new controller.
    for (Shown& each : shown_) {
        MakeTappable(each);
        each.marker->TurnTextOnShortLine(EditorHelper::isDesignProject2D);
        // Turning the text moves its corners, so the outline is read again.
        each.text = TextOf(*each.marker);
    }
}

// ---- How they are drawn ----------------------------------------------------------------------------------------

void MarkersController::Place(Shown& shown) const {
    const SizeMarkerData& data = shown.data;
    const float away = (data.isHigh ? kHigh : kNear) * unit_;
    // Measured from the middle of the wall: a wall 0.2 thick at a unit of 0.01 has its near line
    // at 0.1 + 0.22 = 0.32 and its high one at 0.1 + 0.54 = 0.64.
    const Vec2 offset = data.normal * (data.thickness / 2 + away), from = data.start + offset, to = data.end + offset;
    shown.marker->Place({from.x, height_, from.y}, {to.x, height_, to.y}, -kUp);
    // Over several faces the text gives the measure's own length, not the distance between the two
    // ends.
    if (data.faces.size() > 1) shown.marker->SetLength(data.length);
    shown.text = TextOf(*shown.marker);
}

void MarkersController::MakeTappable(const Shown& shown) const {
    const SizeMarkerData& data = shown.data;
    SceneObject& object = shown.marker->Owner();
    // A marker that is used again still has the controller, lock and frame of its former measure.
    if (auto* before = object.Get<MarkerBaseController>()) before->Destroy();
    shown.marker->ShowLock(false), shown.marker->ShowFrame(false);
    MarkerBaseController* controller = nullptr;
    // The order matters: openings and stretches are settled by their kind, and only then does the
    // number of faces count. A single face goes to its wall if it carries the primary length and
    // isn't the room's side; everything else is typed as faces.
    if (data.kind == SizeMarkerData::Opening) controller = object.Add<MarkerOpeningController>(data.opening);
    else if (data.kind == SizeMarkerData::Stretch)
        controller = object.Add<MarkerWallFragmentController>(data.faces[0], data.length);
    else if (data.faces.size() == 1 && data.faces[0]->IsPrimaryLength() && !data.isRoomsSide)
        controller = object.Add<MarkerWallController>(data.faces[0]->ParentWall());
    else controller = object.Add<MarkerFacesController>(data.faces, data.isRoomsSide);
    // Icons are for the screen only, not for a picture taken through another camera.
    if (EditorHelper::EditRoomMode() && !EditorHelper::isDesignProject2D && DimensionMarker::Viewer() == Camera::Main())
        controller->ShowIcon();
}

// Those of the selected item and of the tools. False when they are where they were.
bool MarkersController::ReadOtherTexts(uint32_t hiddenLayers) {
    std::vector<Outline> texts;
    // A picture leaves these texts out, so there the list stays empty and they take no place.
    if (DimensionMarker::Viewer() == Camera::Main())
        for (const DimensionMarker* marker : DimensionMarker::All())
            if (marker->Owner().Parent() != &Owner() && marker->Text().IsActive() &&
                !(Layers::Mask(marker->Owner().Layer()) & hiddenLayers))
                texts.push_back(TextOf(*marker));
    // The new list is stored in any case, and the old one that comes back is compared with it.
    return std::exchange(otherTexts_, texts) != texts;
}

std::vector<const SceneObject*> MarkersController::TextsOfSelection() const {
    const auto* active = EditorHelper::Selection()->ActiveController().As<AbstractController>().Get();
    const auto* floor = dynamic_cast<const FloorController*>(active);
    // A selected floor stands for its room. With neither floor nor room selected, only measures
    // marked as selected are found.
    const auto* room = floor ? floor->ParentRoom() : dynamic_cast<const AbstractRoomController*>(active);
    const auto isOfRoom = [=](const WallSideController* face) { return room && face->ParentRoom() == room; };
    std::vector<const SceneObject*> texts;
    for (const Shown& each : shown_)
        if ((each.data.isSelected || std::ranges::any_of(each.data.faces, isOfRoom)) && each.marker &&
            each.marker->Text().IsActive())
            texts.push_back(&each.marker->Text().Owner());
    return texts;
}

// The selected wall's come first, then the longer ones.
void MarkersController::KeepTextsApart() {
    std::vector<const Shown*> order;
    for (const Shown& each : shown_) order.push_back(&each);
    // The start point only settles ties. Without it, two measures of equal length could change
    // places from one layout to the next, and their texts would flicker.
    std::ranges::sort(order, [](const Shown* a, const Shown* b) {
        return std::tie(a->data.isSelected, a->data.length, a->data.start.x, a->data.start.y) >
               std::tie(b->data.isSelected, b->data.length, b->data.start.x, b->data.start.y);
    });
    TakenPlaces taken(200 * unit_);  // no text is longer
    std::vector<Outline> texts = otherTexts_;
    // Goes through the member, not the copy: `texts` grows below and may move its outlines, while
    // the grid keeps their addresses.
    for (const Outline& text : otherTexts_) taken.Take(text);
    for (const Shown* each : order) {
        // A step in a wall has no room beside it: its text would lie on the next wall.
        const SizeMarkerData& data = each->data;
        // On the screen, a piece 0.1 long in a wall 0.3 thick is a step, as it is under 0.15,
        // unless it is selected. In the design picture a whole measure under 0.3 is one, and the
        // thickness doesn't count.
        const bool isStep = EditorHelper::isDesignProject2D
                                ? data.kind == SizeMarkerData::Whole && data.length < kLeastInPicture
                                : data.length < data.thickness / 2 && !data.isSelected;
        const bool fits = !isStep && (!EditorHelper::isDesignProject2D || each->marker->TextFits());
        const bool isSeen = fits && taken.IsFree(each->text);
        each->marker->ShowText(isSeen);
        if (EditorHelper::isDesignProject2D) {
            each->marker->Owner().SetAsLastSibling();    // over the lines of longer ones
            texts.push_back(LineOf(each->data, unit_));  // a room's name keeps off it, too
        }
        // A hidden text takes no place, so a shorter measure after it may still use the spot.
        if (isSeen) taken.Take(each->text), texts.push_back(each->text);
    }
    // The version rises only when the outlines differ, so an equal number means that nothing has
    // moved.
    if (std::exchange(texts_, texts) != texts) textsVersion_++;
}

// ---- Pictures --------------------------------------------------------------------------------------------------

void MarkersController::Remake(int layer) {
    // The layer is also kept for markers that are created later.
    Owner().SetLayer(layer_ = layer, true);
    // All due brings new measures and controllers, and the unit of 0 makes the unchanged markers
    // be placed again too.
    isAllDue_ = true, unit_ = 0;
    Update();
}

MarkersController::SeenBy::SeenBy(Camera& camera, float pixelsPerUnit, std::optional<float> pictureHeight, int layer)
    : seen_(std::in_place, camera, pixelsPerUnit, pictureHeight) {
    // Runs after seen_ is set up in the initializer, so the markers are remade for the picture's
    // camera.
    if (MarkersController* markers = Instance()) markers->Remake(layer);
}

MarkersController::SeenBy::~SeenBy() {
    // Ended by hand, since a member would otherwise outlive this body and the markers would be
    // remade for the picture once more.
    seen_.reset();
    if (MarkersController* markers = Instance()) {
        markers->Remake(Layers::SizeMarkersNew);
        markers->isAllDue_ = true;  // the picture's style may end after this
    }
}

}  // namespace app
