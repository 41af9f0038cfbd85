/*
 * Builds a project from an XML recipe: first the walls, then the rooms that these walls enclose,
 * then what stands, hangs or is painted in each room. Rooms aren't drawn in the recipe but found,
 * by a point that lies inside a loop of walls. Things on a wall are likewise given by a point of
 * the plan, which is matched to the nearest wall face of the room and turned into a position on
 * that face. Whatever can't be followed ends the work with a RecipeError, so a project is returned
 * whole or not at all.
 */
#include "content/Home.h"

#include <algorithm>

#include "content/Recipe.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace content {

using namespace document;

namespace {

// The list in which a finish is looked up when its text names none.
constexpr char kPaints[] = "Textures/colors/colors.glidden";

// "x,y x,y ..."
std::vector<Vec2> Points(const std::string& text) {
    std::vector<Vec2> points;
    for (const auto& each : Split(text, " ", false)) {
        const auto parts = Split(each, ",");
        // Anything but two numbers is refused: "3" and "1,2,3" both leave y empty and so throw.
        const auto x = ParseFloat(parts[0]), y = parts.size() == 2 ? ParseFloat(parts[1]) : std::nullopt;
        if (!x || !y) throw RecipeError("No point: " + each);
        points.emplace_back(*x, *y);
    }
    return points;
}

// In the look of that name, else the first.
template <class T>
Ref<T> ItemOf(pugi::xml_node element) {
    const std::string id = element.attribute("id").value(), look = element.attribute("look").value();
    const auto item = FurnitureCatalog::GetFurnitureById(id);
    if (!item) throw RecipeError("No such item: " + id);
    const auto variations = item->GetVariations();
    // Without a look the first variation matches at once; a look that is given has to equal a
    // caption exactly. An item without variations ends in the error below too.
    const auto wanted =
        std::ranges::find_if(variations, [&](const auto& each) { return look.empty() || each->caption == look; });
    if (wanted == variations.end()) throw RecipeError(Concat("Item ", id, " has no look ", look));
    const auto furniture = (*wanted)->CreateFurniture().template As<T>();
    if (!furniture) throw RecipeError("No " + ClassName<T>() + ": " + id);
    // The recipes place cabinets by their sizes in the catalog, not by those of a country.
    if (item->IsBaseCabinet() || item->IsWallCabinet()) furniture->SetScale(Vec3(1));
    // Multiplies the scale it finds, so the reset for cabinets has to come before it. An item 0.8
    // wide with width="1.2" is stretched by 1.5 in x only; without the attribute the width reads
    // as 0 and nothing changes.
    if (const float width = element.attribute("width").as_float(); width > 0)
        furniture->SetScale(furniture->Scale() * Vec3(width / item->width, 1, 1));
    return furniture;
}

// One straight leg of a path, before it is cut where others touch it.
struct Segment {
    Vec2 start, end;
    float thickness;
};

// Walls meet only at their ends.
void AddWalls(Level& level, pugi::xml_node recipe) {
    // Collects all paths before making any wall, because a later path may end in the middle of an
    // earlier one. A leg from 0,0 to 10,0 that another path touches with its corner 4,0 becomes
    // two walls, 0 to 4 and 4 to 10. Only corners cut, so a crossing needs a corner there. A
    // closed outline has to repeat its first point at the end.
    std::vector<Segment> segments;
    std::vector<Vec2> corners;
    for (const auto element : recipe.children("Walls")) {
        const auto path = Points(element.attribute("path").value());
        const float thickness = element.attribute("thickness").as_float(0.2f);
        for (size_t i = 1; i < path.size(); ++i) segments.push_back({path[i - 1], path[i], thickness});
        corners.insert(corners.end(), path.begin(), path.end());
    }
    for (const Segment& segment : segments) {
        std::vector<Vec2> stops{segment.start, segment.end};
        for (const Vec2 corner : corners)
            if (VectorUtils::IsPointOnSegment(corner, segment.start, segment.end)) stops.push_back(corner);
        // In order from the start, each pair of neighbours is one piece of wall.
        std::ranges::sort(stops, {}, [&](Vec2 stop) { return glm::distance(stop, segment.start); });
        for (size_t i = 1; i < stops.size(); ++i) {
            // A corner that several paths share is in the list more than once; this skips the
            // pieces without length between its copies.
            if (AlmostEqual(stops[i - 1], stops[i])) continue;
            const auto item = FurnitureCatalog::GetFurnitureById(ModelSettings::DefaultWallId);
            const Ref<Wall> wall = item ? item->GetVariations()[0]->CreateFurniture().As<Wall>() : nullptr;
            if (!wall) throw RecipeError("The catalog has no wall");
            wall->SetDepth(segment.thickness);
            wall->SetHeight(level.Height());
            wall->SetStartEnd(stops[i - 1], stops[i]);
            level.Walls().Add(wall);
        }
    }
}

// A wall together with the one of its sides that looks into the room.
struct Face {
    const Wall* wall = nullptr;
    WallSide* side = nullptr;
};

// Of the room's walls, the one that is nearest to a point of the plan.
Face FaceAt(const Level& level, const Room& room, Vec2 at) {
    const auto shape = level.GetRoomShape(room);
    // Also the limit of the search: a wall whose centre line is 0.5 or more away doesn't count.
    float nearest = 0.5f;
    Face face;
    for (size_t i = 0; i < shape.walls.size(); ++i) {
        const Wall& wall = *shape.walls[i];
        // Splits the offset from the wall's middle into a part along the wall and one across it.
        // Both are compared with lengths, so the two vectors have to be of unit length.
        const float along = glm::dot(at - wall.Center(), wall.Vector());
        const float away = std::abs(glm::dot(at - wall.Center(), wall.Normal()));
        // The point must lie beside the wall, not beyond its ends. Of two walls equally near, the
        // first one stays.
        if (away >= nearest || std::abs(along) > wall.Length() / 2) continue;
        nearest = away;
        face = {&wall, shape.wallSides[i].Get()};
    }
    if (!face.side) throw RecipeError(Concat("No wall at ", at.x, ",", at.y));
    return face;
}

template <class T>
void Hang(const Level& level, const Room& room, pugi::xml_node element, const Ref<T>& item,
          DomainCollection<T>& (AbstractPlain::*list)() const) {
    // `list` picks the collection of the face that takes the item, so that openings and furniture
    // share the same placing and the same check.
    const Vec2 at = PlaceOf(element);
    const auto [wall, side] = FaceAt(level, room, at);
    // A face runs along its wall or against it; its x grows towards its own start.
    const bool runsAlong = side == wall->Back().Get();
    const float along = glm::dot(at - wall->Center(), wall->Vector()), x = runsAlong ? along : -along;
    // Keeps 0.05 free at both ends. On a wall 4 long, an item 0.9 wide fits at 1.4 from the middle
    // (1.85 of 1.95) but not at 1.6 (2.05). So an item narrower than its wall is refused too when
    // it is too near an end.
    if (std::abs(x) + item->Width() * item->Scale().x / 2 > wall->Length() / 2 - 0.05f)
        throw RecipeError(
            Concat("Item ", element.attribute("id").value(), " is wider than its wall at ", at.x, ",", at.y));
    item->SetPosition({x, element.attribute("up").as_float()});
    // Doors open into the room that they are listed in.
    if constexpr (std::is_same_v<T, Opening>) item->SetOpenOutside(runsAlong);
    (side->*list)().Add(item);
}

// "list#name", or the name of a paint.
Ref<MaterialData> FinishOf(const std::string& text, const ModelSettings::MaterialPath& usual = {}) {
    // "a#b" is the finish b of the list a, while a plain "b" is looked up among the paints. An
    // empty text means the usual finish.
    const auto parts = Split(text, "#");
    if (text.empty()) return MaterialCatalog::FindMaterial(usual);
    const auto finish = MaterialCatalog::FindMaterial({parts.size() == 2 ? parts[0] : kPaints, parts.back()});
    if (!finish) throw RecipeError("No such finish: " + text);
    return finish;
}

// Kitchen cabinets are put together from parts: all of a room wear the same fronts and frames.
void ChooseCabinets(const std::string& looks) {
    // The first word chooses the fronts, the last one the frames; a single word serves for both.
    const auto ids = Split(looks, " ");
    const VariationFilters filters{{{"KitchenCabinetFacade"}, "#" + ids.front()},
                                   {{"KitchenCabinetFrame"}, "#" + ids.back()}};
    // This setting is shared and stays until the next call, so each room sets it anew. The
    // function keeps its own copy of the filters, which it needs once this call has returned.
    CatalogServices::Instance().modularFilter.Set([=](Ref<FurnitureInfo>) { return std::optional(filters); });
}

void Furnish(const Level& level, Room& room, pugi::xml_node recipe) {
    // Comes before any item of the room is created, and has a default so that the choice of the
    // room before doesn't carry over.
    ChooseCabinets(recipe.attribute("cabinets").as_string("smooth-white white-frame"));
    const RoomTypeInfo& type = RoomBuilderStorage::GetRoomTypeInfo(room.RoomType());
    // What the recipe names wins over what is usual for the type of room.
    const auto finish = [&](const char* part, const ModelSettings::MaterialPath& usual) {
        return FinishOf(recipe.attribute(part).value(), usual);
    };
    room.Floor()->SetMaterial(finish("floor", type.floorMaterial));
    room.Ceiling()->SetMaterial(finish("ceiling", type.ceilingMaterial));
    // All walls first; a Paint element further down then replaces the finish of a single face.
    for (const auto& side : level.GetAllWalls(&room)) side->SetMaterial(finish("wall", type.wallMaterial));

    for (const auto element : recipe.children()) {
        const std::string_view kind = element.name();
        if (kind == "Opening") {
            const auto opening = ItemOf<Opening>(element);
            if (const auto curtain = element.child("Curtain")) opening->SetCurtain(ItemOf<Furniture>(curtain));
            Hang(level, room, element, opening, &AbstractPlain::Openings);
        } else if (kind == "Paint") {
            FaceAt(level, room, PlaceOf(element)).side->SetMaterial(FinishOf(element.attribute("wall").value()));
        } else if (kind == "OnWall") {
            Hang(level, room, element, ItemOf<Furniture>(element), &AbstractPlain::Furniture);
        } else {
            const auto item = ItemOf<Furniture>(element);
            const Vec2 at = PlaceOf(element);
            const bool hangs = kind == "Lamp";
            // On the ceiling x runs the other way than on the plan: a lamp at 2,3 is put at -2,3.
            item->SetPosition({hangs ? -at.x : at.x, at.y});
            item->SetRotation(element.attribute("turn").as_float());
            item->SetPlaneOffset(element.attribute("up").as_float());
            if (hangs) Project::CalculateCeilingLight(*item);
            (hangs ? room.Ceiling()->Furniture() : room.Floor()->Furniture()).Add(item);
        }
    }
}

}  // namespace

// Exactly one point is allowed: a missing attribute is an error, and so is a whole path.
Vec2 PlaceOf(pugi::xml_node element, const char* attribute) {
    const auto points = Points(element.attribute(attribute).value());
    if (points.size() != 1) throw RecipeError(Concat("<", element.name(), "> needs one point \"", attribute, "\""));
    return points[0];
}

Ref<Project> ProjectOf(pugi::xml_node recipe) {
    const auto project = Make<Project>(Make<Building>());
    project->roomType = recipe.attribute("type").value();
    project->initialViewName = recipe.attribute("view").as_string("Plan2DView");
    const auto level = Make<Level>();
    // Leaves the level with no rooms but those of the recipe.
    level->Rooms().Clear();
    project->building->Levels().Add(level);
    AddWalls(*level, recipe);

    // Needs all walls in place, as the loops are found once and serve every room.
    const auto loops = Level::GetRoomShapes(level->Walls().FindAll([](const Wall&) { return true; }));
    for (const auto element : recipe.children("Room")) {
        const Vec2 at = PlaceOf(element);
        const auto loop = std::ranges::find_if(
            loops, [&](const RoomShape& each) { return VectorUtils::PolygonContainsPoint(each.shape, at); });
        if (loop == loops.end()) throw RecipeError(Concat("No walls around ", at.x, ",", at.y));
        const auto room = Make<Room>();
        room->SetRoomType(element.attribute("type").value());
        // The outline is set and the room added before Furnish runs, because that asks the level
        // for this room's walls.
        room->Floor()->SetShape(loop->shape);
        room->Ceiling()->SetShape(room->Floor()->Shape());
        level->Rooms().Add(room);
        Furnish(*level, *room, element);
    }
    return project;
}

}  // namespace content
