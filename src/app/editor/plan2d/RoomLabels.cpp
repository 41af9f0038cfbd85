#include "app/editor/plan2d/RoomLabels.h"

#include "app/editor/plan2d/PlanDrawing.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Device.h"
#include "document/core/Distance.h"
#include "document/core/PolyLabel.h"
#include "document/core/VectorUtils.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"

namespace app {

namespace {

constexpr Vec2 kMargin{12, 6};  // around a text, interface units
constexpr float kLine = 17;
constexpr float kFlat = .03f;   // metres; a rug is no higher, and one writes on it

FreeSpace::Polygon FootprintOf(const AbstractController& item) {
    const auto corners = item.GetBoxVertices();
    FreeSpace::Polygon footprint;
    for (const size_t corner : {0, 1, 2, 3}) footprint.emplace_back(corners[corner].x, corners[corner].z);
    return footprint;
}

void AddItems(const CollectionController& items, std::vector<FreeSpace::Polygon>& drawn) {
    for (const auto* item : items.All())
        if (item->GetDimensions().Size().y > kFlat) drawn.push_back(FootprintOf(*item));
}

// The floor that a door sweeps.
void AddDoors(const WallSideController& face, std::vector<FreeSpace::Polygon>& drawn) {
    for (const Opening* opening : face.Side().Openings()) {
        const auto* variation = opening->Info();
        if (!variation || !variation->item || !variation->item->IsDoor()) continue;
        const WallHole hole = WallSideController::HoleOf(*opening);
        const Vec3 left = face.ProjectTo3D({hole.left, 0}), right = face.ProjectTo3D({hole.right, 0});
        const Vec3 inwards = -face.Normal() * (hole.right - hole.left);
        FreeSpace::Polygon swept;
        for (const Vec3 corner : {left, right, right + inwards, left + inwards}) swept.emplace_back(corner.x, corner.z);
        drawn.push_back(std::move(swept));
    }
}

// Where a name looks best in an empty room.
Vec2 MiddleOf(const FreeSpace::Polygon& outline) {
    const Vec2 middle = VectorUtils::GetPolygonCenter(outline, VectorUtils::PolygonCenterFormula::CenterOfMass);
    const bool isSimple = outline.size() <= 4 && VectorUtils::PolygonContainsPoint(outline, middle);
    return isSimple ? middle : PolyLabel::GetPolyLabel(outline, .01f);
}

Ref<Label> Text(const char* name, const Rectangle& parent, Color color, float size, FontWeight weight) {
    auto* place = Rectangle::Create(name, &parent.Owner());
    place->SetAnchoredPosition({0, -kLine / 2});
    auto* label = place->Owner().Add<Label>();
    label->SetCatchesTouches(false);
    label->SetWraps(false);
    label->SetColor(color);
    label->SetFontSize(size);
    label->SetWeight(weight);
    label->SetAlignment(Align::Center);
    return label;
}

}  // namespace

void RoomLabels::Hide() {
    for (auto& [room, entry] : entries_)
        if (entry.area) entry.area->Owner().Destroy();
    entries_.clear();
    isPlanNew_ = true;
}

void RoomLabels::Show(const Camera& camera, const LevelController& level) {
    const float unit = PlanDrawing::Unit();
    const bool isScaleNew = unit != std::exchange(unit_, unit), isPlanNew = std::exchange(isPlanNew_, false);
    if (isPlanNew) {
        for (auto& [room, entry] : entries_) entry.isUsed = false;
        for (const auto* room : level.Rooms().All<AbstractRoomController>()) Read(*room, entries_[&room->GetRoom()]);
        std::erase_if(entries_, [](auto& each) {
            if (!each.second.isUsed && each.second.area) each.second.area->Owner().Destroy();
            return !each.second.isUsed;
        });
    }
    for (auto& [room, entry] : entries_) {
        if (isPlanNew || isScaleNew) Place(entry, unit);
        if (!entry.place) continue;
        const Vec3 pixels = camera.WorldToScreen({entry.place->x, 0, entry.place->y});
        // On whole pixels, so that letters stay sharp.
        entry.area->SetAnchoredPosition(glm::round(Vec2(pixels)) / Device::DpiScale());
    }
}

void RoomLabels::Read(const AbstractRoomController& room, Entry& entry) {
    entry.isUsed = true;
    std::vector<FreeSpace::Polygon> drawn{room.Shape()};
    AddItems(room.Floor()->Furniture(), drawn);
    for (const auto& side : room.WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get())) {
            AddItems(face->Furniture(), drawn);
            AddDoors(*face, drawn);
        }
    if (drawn != entry.drawn) {
        entry.drawn = std::move(drawn);
        entry.space.emplace(entry.drawn[0], std::vector(entry.drawn.begin() + 1, entry.drawn.end()));
        entry.wish = MiddleOf(entry.drawn[0]);
        entry.place = {};
    }

    if (!entry.area) {
        entry.area = Rectangle::Create("RoomInfoMarker", &Canvas::BackgroundLayer().Owner());
        entry.area->SetAnchors({0, 0}, {0, 0});
        entry.name = Text("Name", *entry.area, Colors::kText, 13, FontWeight::Semibold);
        entry.size = Text("Area", *entry.area, Colors::kSecondText, 12, FontWeight::Regular);
    }
    entry.name->SetText(room.RoomName());
    entry.size->SetText(Distance::FromMeters(room.GetArea()).ToAreaString());
}

void RoomLabels::Place(Entry& entry, float unit) {
    const auto before = std::exchange(entry.place, {});
    const Vec2 name(entry.name->PreferredWidth(), kLine);
    for (const bool hasSize : {true, false}) {
        const Vec2 both(std::max(name.x, entry.size->PreferredWidth()), 2 * kLine);
        const Vec2 size = ((hasSize ? both : name) + kMargin) * unit;
        // A text stays where it is as long as it can.
        entry.place = before && entry.space->IsFree(*before, size) ? before : entry.space->Nearest(entry.wish, size);
        if (!entry.place) continue;
        entry.size->Owner().SetActive(hasSize);
        entry.name->Area().SetAnchoredPosition({0, hasSize ? kLine / 2 : 0});
        break;
    }
    entry.area->Owner().SetActive(bool(entry.place));
}

}  // namespace app
