/*
 * Writes the name and area of a room, or of each room of a level, flat above the plan where the
 * text covers as little as possible. Read gathers what is drawn in a room and turns it into two
 * FreeSpace objects; Place asks these for a spot, trying ever smaller ways of writing. Show drives
 * both on each call: it reads when the plan is new, then places the labels that are due and in
 * sight, within a budget of searches. The entries, keyed by room, keep outlines, place and label
 * between calls. Read must come before Place, which needs the spaces and the area text set there.
 */
#include "app/editor/plan2d/RoomLabels.h"

#include <set>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/Pictured.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/Wire2DFurnitureHelper.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "document/core/PolyLabel.h"
#include "document/core/ReadingOrder.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"

namespace app {

namespace {

constexpr Vec2 kMargin{20, 10};  // around a text, interface units
constexpr float kLine = 17;
constexpr float kAbove = .1f;  // the walls, metres
// Place needs at most eight of these searches per name, so twelve finish at least one name per
// frame, and the large number is enough for 1250 rooms when the plan is new.
constexpr int kSearchesPerFrame = 12, kMany = 10'000;

// Where it belongs: a copy still slides there.
FreeSpace::Polygon FootprintOf(const AbstractController& item) {
    const auto* own = dynamic_cast<const DraggableFurnitureController*>(&item);
    const auto corners = own ? own->CornersAt(own->DomainPlacement()) : item.GetBoxVertices();
    FreeSpace::Polygon footprint;
    // Corners 0 to 3 are taken in order around the item: Rounded halves neighbouring ones, and
    // AddItems finds the middle between 0 and 2.
    for (const size_t corner : {0, 1, 2, 3}) footprint.emplace_back(corners[corner].x, corners[corner].z);
    return footprint;
}

bool IsRound(const AbstractController& item) {
    const auto* variation = item.Domain<Furniture>().Info();
    return variation && variation->item && Wire2DFurnitureHelper::GetSymbol(*variation->item) == "furniture/circle";
}

// The ellipse that touches all four sides.
FreeSpace::Polygon Rounded(const FreeSpace::Polygon& box, Vec2 middle) {
    FreeSpace::Polygon points;
    // Half axes, from the middle to the middles of two neighbouring sides, so a turned or oblong
    // box gives a turned or oblong ellipse. Steps of 20 degrees make 18 corners, and the last
    // isn't a repeat of the first.
    const Vec2 x = (box[0] + box[1]) / 2.f - middle, y = (box[1] + box[2]) / 2.f - middle;
    for (float turn = 0; turn < 360; turn += 20)
        points.push_back(middle + x * std::cos(ToRadians(turn)) + y * std::sin(ToRadians(turn)));
    return points;
}

// One writes on a rug, but rather not over its edge.
void AddItems(const CollectionController& items, std::vector<FreeSpace::Polygon>& drawn,
              std::vector<FreeSpace::Polygon>& edges) {
    for (const auto* item : items.All()) {
        const FreeSpace::Polygon footprint = FootprintOf(*item);
        // What is at least this high blocks a text with its whole footprint; anything flatter only
        // with its border.
        if (item->GetDimensions().Size().y >= PlanLook::RugHeight) {
            drawn.push_back(footprint);
            continue;
        }
        const Vec2 middle = (footprint[0] + footprint[2]) / 2.f;
        const auto edge = IsRound(*item) ? Rounded(footprint, middle) : footprint;
        for (size_t i = 0; i < edge.size(); i++) {
            // Each side becomes a strip a tenth of a metre wide, towards the middle. The modulo
            // joins the last corner to the first; without it one side of the rug would stay open.
            const Vec2 a = edge[i], b = edge[(i + 1) % edge.size()], inwards = Normalized(middle - (a + b) / 2.f) * .1f;
            edges.push_back({a, b, b + inwards, a + inwards});
        }
    }
}

// The floor that a door sweeps.
void AddDoors(const WallSideController& face, std::vector<FreeSpace::Polygon>& drawn) {
    for (const Opening* opening : face.Side().Openings()) {
        const auto* variation = opening->Info();
        if (!variation || !variation->item || !variation->item->IsDoor()) continue;
        const WallHole hole = WallSideController::HoleOf(*opening);
        const Vec3 left = face.ProjectTo3D({hole.left, 0}), right = face.ProjectTo3D({hole.right, 0});
        // As deep as the hole is wide: a door from 1.0 to 1.9 along its wall keeps a square of 0.9
        // by 0.9 metres free, on whichever side it is hinged.
        const Vec3 inwards = -face.Normal() * (hole.right - hole.left);
        FreeSpace::Polygon swept;
        for (const Vec3 corner : {left, right, right + inwards, left + inwards}) swept.emplace_back(corner.x, corner.z);
        drawn.push_back(std::move(swept));
    }
}

// Those that stand within the room, and the floors of smaller rooms between them.
void AddWalls(const AbstractRoomController& room, std::vector<FreeSpace::Polygon>& drawn) {
    LevelPlan& plan = room.ParentLevel()->Plan();
    std::set<const Room*> rooms;
    for (const auto& side : plan.Of(room.GetRoom()).innerFaces) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        // A wall within the room can have both its faces here; taking the front one alone adds its
        // outline once.
        if (!face || !face->IsFront()) continue;
        for (const auto& each : plan.Around(side.Raw()))
            if (const auto* smaller = AbstractController::For<AbstractRoomController>(each.room.Get());
                smaller && rooms.insert(each.room.Get()).second)
                drawn.push_back(smaller->Shape());
        const WallFrame frame(face->ParentWall()->GetWall());
        FreeSpace::Polygon& outline = drawn.emplace_back();
        for (const FootprintPoint point : face->ParentWall()->Footprint().Outline())
            outline.push_back(frame.ToPlan(point));
    }
}

// Where a name looks best in an empty room.
Vec2 MiddleOf(const FreeSpace::Polygon& outline) {
    const Vec2 middle = VectorUtils::GetPolygonCenter(outline, VectorUtils::PolygonCenterFormula::CenterOfMass);
    // The centre of mass can lie outside a bent outline, and near a wall in an L-shaped one with
    // its six corners. Such rooms get the inner point that is farthest from the outline, to within
    // a centimetre.
    const bool isSimple = outline.size() <= 4 && VectorUtils::PolygonContainsPoint(outline, middle);
    return isSimple ? middle : PolyLabel::GetPolyLabel(outline, .01f);
}

// The lowest of the leftmost corners.
Vec2 CornerOf(const FreeSpace::Polygon& outline) {
    if (outline.empty()) return Vec2(0);  // a damaged room
    return *std::ranges::min_element(outline, {}, [](Vec2 each) { return std::pair(each.x, each.y); });
}

// Broken at the blank nearest to its middle.
std::string InTwoLines(std::string text) {
    size_t best = std::string::npos;
    // Doubled to do without halves, and signed because the difference can be negative. In "Guest
    // bath room", 15 long, the blanks at 5 and 10 are both 5 away, and the first wins. Without a
    // blank the text comes back unchanged, by which Place knows to skip that way.
    const auto away = [&](size_t at) { return std::abs(int(at) * 2 - int(text.size())); };
    for (size_t at = text.find(' '); at != std::string::npos; at = text.find(' ', at + 1))
        if (best == std::string::npos || away(at) < away(best)) best = at;
    if (best != std::string::npos) text[best] = '\n';
    return text;
}

// The texts of measures that reach into that part of the plan.
std::vector<FreeSpace::Polygon> MeasuresIn(Vec2 low, Vec2 high) {
    std::vector<FreeSpace::Polygon> found;
    const MarkersController* markers = MarkersController::Instance();
    if (!markers) return found;
    for (const auto& text : markers->Texts()) {
        // Compares upright boxes, so a slanted text counts with its whole bounding box. The y of
        // the plan is the z of the world.
        const auto [left, right] = std::minmax({text[0].x, text[1].x, text[2].x, text[3].x});
        if (left > high.x || right < low.x) continue;
        const auto [bottom, top] = std::minmax({text[0].y, text[1].y, text[2].y, text[3].y});
        if (bottom < high.y && top > low.y) found.emplace_back(text.begin(), text.end());
    }
    return found;
}

bool IsMeasured(Vec2 place, Vec2 size) { return !MeasuresIn(place - size / 2.f, place + size / 2.f).empty(); }

Ref<Label> Text(const char* name, const Rectangle& parent, Color color, float size, FontWeight weight) {
    auto* place = Rectangle::Create(name, &parent.Owner());
    auto* label = place->Owner().Add<Label>();
    label->SetCatchesTouches(false);
    // Place breaks the lines itself and reckons with their number, so the label mustn't add any.
    label->SetWraps(false);
    label->SetColor(color);
    label->SetFontSize(size);
    label->SetWeight(weight);
    label->SetAlignment(Align::Center);
    return label;
}

}  // namespace

// Labels are destroyed here, and the next Show reads all rooms anew because the plan counts as new
// again.
void RoomLabels::Hide() {
    for (auto& [room, entry] : entries_)
        if (entry.area) entry.area->Owner().Destroy();
    entries_.clear();
    isPlanNew_ = true;
}

void RoomLabels::SetLayer(int layer) {
    // Kept for labels that Read creates later.
    layer_ = layer;
    for (const auto& [room, entry] : entries_) entry.area->Owner().SetLayer(layer, true);
}

void RoomLabels::Show(const AbstractRoomController& subject, const Camera* camera) {
    if (!EditorCanvas::Get()) return;
    const float unit = PlanDrawing::Unit();
    // Exchanged only after the canvas is known to exist; a call without one leaves the plan new
    // for the next.
    const bool isScaleNew = unit != std::exchange(unit_, unit), isPlanNew = std::exchange(isPlanNew_, false);
    if (isPlanNew) {
        // Read marks the entries of rooms that still exist; what stays unmarked is removed below
        // together with its label.
        for (auto& [room, entry] : entries_) entry.isUsed = false;
        if (!subject.IsLevel()) Read(subject, entries_[&subject.GetRoom()]);
        else
            for (const auto* room : subject.ParentLevel()->Rooms().All<AbstractRoomController>())
                Read(*room, entries_[&room->GetRoom()]);
        std::erase_if(entries_, [](auto& each) {
            if (!each.second.isUsed && each.second.area) each.second.area->Owner().Destroy();
            return !each.second.isUsed;
        });
    }
    const int measures = MarkersController::Instance() ? MarkersController::Instance()->TextsVersion() : 0;
    const bool haveMeasuresMoved = std::exchange(measuresSeen_, measures) != measures;
    // A name doesn't flee from the measures of a dragged item: it is away until they stand still.
    const bool areMeasuresMoving = std::exchange(hadMeasuresMoved_, haveMeasuresMoved) && haveMeasuresMoved;
    int searches = isPlanNew ? kMany : kSearchesPerFrame;
    // While nothing has changed and every name in sight has its place, a frame costs the same in every home.
    const auto sight =
        camera ? std::pair(camera->ScreenToWorld(Vec3(0)), camera->ScreenToWorld(Vec3(camera->PixelSize(), 1)))
               : std::pair(Vec3(0), Vec3(0));
    const bool isSightNew = std::exchange(corners_, sight) != sight;
    if (!isPlanNew && !isScaleNew && !haveMeasuresMoved && !isSightNew && areAllPlaced_) return;
    areAllPlaced_ = true;
    for (auto& [room, entry] : entries_) {
        entry.isDue |= isPlanNew || isScaleNew;
        const auto inWorld = [&](Vec2 place) { return Vec3(place.x, entry.height, place.y); };
        // The sight is widened up and down around the label's own height, so only the position in
        // the plan decides.
        const bool isSeen = !camera || Box{inWorld(entry.low), inWorld(entry.high)}.Overlaps(
                                           {inWorld({sight.first.x, sight.first.z}) - kUp,
                                            inWorld({sight.second.x, sight.second.z}) + kUp});
        SceneObject& object = entry.area->Owner();
        // Whether a name out of sight is touched isn't worked out; it waits, and is placed again
        // once it is seen.
        if (haveMeasuresMoved) entry.waits = !isSeen || FeelsMeasures(entry);
        entry.isDue |= entry.waits && !areMeasuresMoving;
        if (isSeen && entry.isDue) {
            entry.waits = false;
            Place(entry, unit, searches);
            if (entry.place) object.SetPosition(inWorld(*entry.place));
        }
        object.SetActive(isSeen && entry.place && !entry.waits);
        // Names out of sight don't count, as a change of sight gets past the early return anyway.
        // A name for which no way fits counts as placed.
        areAllPlaced_ &= !(isSeen && (entry.isDue || entry.waits));
    }
}

// Reads one room without making the whole plan new. The label is due even if no outline differs,
// since a new name or area changes the size of the text. Without resetting areAllPlaced_, Show
// could return before reaching it.
void RoomLabels::RoomChanged(const Room& room) {
    const auto entry = entries_.find(&room);
    const auto* controller = AbstractController::For<AbstractRoomController>(&room);
    if (entry == entries_.end() || !controller) return;
    Read(*controller, entry->second);
    entry->second.isDue = true;
    areAllPlaced_ = false;
}

void RoomLabels::Read(const AbstractRoomController& room, Entry& entry) {
    entry.isUsed = true;
    // The room's own outline must stay first: it bounds the search, and what follows are
    // obstacles.
    std::vector<FreeSpace::Polygon> drawn{room.Shape()}, edges;
    AddWalls(room, drawn);
    AddItems(room.Floor()->Furniture(), drawn, edges);
    for (const auto& side : room.WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get())) {
            AddItems(face->Furniture(), drawn, edges);
            AddDoors(*face, drawn);
        }
    // The spaces are built again only if something drawn differs. A new entry has no outlines yet
    // and so always gets here, which is why Place can rely on both spaces.
    if (drawn != entry.drawn || edges != entry.edges) {
        entry.drawn = drawn, entry.edges = std::move(edges);
        drawn.erase(drawn.begin());
        // At this point the obstacles lack the rug edges; the stricter space below is built after
        // those have been added.
        entry.overEdges.emplace(entry.drawn[0], drawn);
        drawn.insert(drawn.end(), entry.edges.begin(), entry.edges.end());
        entry.space.emplace(entry.drawn[0], drawn);
        entry.low = entry.high = entry.middle = MiddleOf(entry.drawn[0]);
        for (const Vec2 corner : entry.drawn[0])
            entry.low = glm::min(entry.low, corner), entry.high = glm::max(entry.high, corner);
        entry.place = {};
    }
    // A plan that is traced has its own texts in the middle of its rooms.
    const auto picture = room.ParentLevel()->GetLevel().Blueprint();
    const bool isOverPicture = picture && picture->Visible() && !Pictured::now;
    const Vec2 wish = isOverPicture ? CornerOf(entry.drawn[0]) : entry.middle;
    // Place would keep the old spot as long as it is free, so a new wish has to clear it.
    if (std::exchange(entry.wish, wish) != wish) entry.place = {};

    if (!entry.area) {
        entry.area = Rectangle::Create("RoomInfoMarker", EditorCanvas::Get());
        if (entry.area->IsMirrored()) entry.area->Mirror();
        // Lies flat, to be read from above.
        entry.area->Owner().SetRotation(LookRotation(-kUp, kForward));
        entry.name = Text("Name", *entry.area, Colors::kText, 13, FontWeight::Semibold);
        entry.size = Text("Area", *entry.area, Colors::kSecondText, 12, FontWeight::Regular);
        entry.area->Owner().SetLayer(layer_, true);
    }
    entry.height = room.ParentLevel()->GetAltitude() + room.GetRoom().Height() + kAbove;
    entry.text = ToReadingOrder(room.RoomName());
    // Set already here because Place measures the width of this label; the name is set there, once
    // its line break is known.
    entry.size->SetText(Distance::FromMeters(room.GetArea()).ToAreaString());
}

bool RoomLabels::FeelsMeasures(const Entry& entry) {
    // The extent is without margins: a measure may reach into the margin without driving the name
    // away.
    if (entry.place) return IsMeasured(*entry.place, entry.extent);
    // Without a place, another try is worthwhile only if measures were in the way last time and
    // have changed since.
    return !entry.measures.empty() && entry.measures != MeasuresIn(entry.low, entry.high);
}

// The first way of writing it that finds a place.
void RoomLabels::Place(Entry& entry, float unit, int& searches) {
    static constexpr struct {
        bool wraps, hasSize;
        float scale;
        bool isOverEdges;
    } kWays[] = {{0, 1, 1}, {1, 1, 1}, {0, 0, 1}, {1, 0, 1}, {0, 0, .8f}, {1, 0, .8f}, {0, 0, .8f, 1}, {1, 0, .8f, 1}};
    const auto before = std::exchange(entry.place, {});
    entry.measures.clear();
    for (const auto& [wraps, hasSize, scale, isOverEdges] : kWays) {
        const std::string name = I18n::Drawn(wraps ? InTwoLines(entry.text) : entry.text);
        if (wraps && !Contains(name, "\n")) continue;
        const int lines = 1 + wraps + hasSize;
        const float width = std::max(entry.name->PreferredWidth(name), hasSize ? entry.size->PreferredWidth() : 0);
        // Two lines of name and one of area are 3 * 17 + 10 = 61 units high; the unit turns that
        // into plan measures.
        const Vec2 size = (Vec2(width, float(lines) * kLine) + kMargin) * scale * unit;
        // A text stays where it is as long as it can.
        const FreeSpace& space = *(isOverEdges ? entry.overEdges : entry.space);
        // Staying costs no search, so names that fit where they are get done even when the budget
        // is spent. Running out leaves the label due and without a place, hidden until the next
        // call starts again at the first way.
        if (before && space.IsFree(*before, size)) entry.place = before;
        else if (searches-- > 0) entry.place = space.Nearest(entry.wish, size);
        else return;  // goes on in the next frame
        if (!entry.place) continue;
        if (!before) {
            // A little further there may be more room around it.
            const auto wider = space.Nearest(*entry.place, size + kMargin * 1.5f * unit);
            if (wider && glm::distance(*wider, *entry.place) < kMargin.x * 2 * unit) entry.place = wider;
        }
        if (hasMeasures_ && IsMeasured(*entry.place, size)) {
            // Takes the measures of the whole room, so that the name doesn't move from one onto
            // another. They are kept even if nothing is found, for FeelsMeasures to compare.
            auto taken = entry.measures = MeasuresIn(entry.low, entry.high);
            taken.insert(taken.end(), entry.drawn.begin() + 1, entry.drawn.end());
            entry.place = FreeSpace(entry.drawn[0], taken).Nearest(*entry.place, size);
            if (!entry.place) continue;
        }
        entry.extent = size - kMargin * scale * unit;
        entry.name->SetText(name);
        entry.name->Area().SetAnchoredPosition({0, hasSize ? kLine / 2 : 0});
        entry.size->Owner().SetActive(hasSize);
        // With three lines the name's middle is at 8.5 and the area's at -17, so the block is
        // centred on the place.
        entry.size->Area().SetAnchoredPosition({0, -float(lines - 1) * kLine / 2});
        entry.area->Owner().SetLocalScale(Vec3(scale * unit));
        break;
    }
    // Also reached when no way fits: the name stays hidden and isn't tried again until something
    // changes.
    entry.isDue = false;
}

}  // namespace app
