/*
 * Matches the loops that a level's full-height walls form with the rooms that were there before,
 * then reshapes, adds or removes rooms accordingly. The constructor records faces, walls and
 * outlines while the walls are untouched; NoteMoves() then notes where the walls have gone,
 * NotePiece() hands a cut wall's faces on to its pieces, and OriginsOf() weighs both to tell which
 * loop is which room. Follow() and FollowAcross() only lend rooms other outlines through Show(),
 * which remembers the borrowers in shown_. Apply() takes these back before it changes the level
 * for good. The record isn't renewed afterwards, so a later change needs a new object.
 */
#include "app/editor/plan2d/RoomOutlines.h"

#include <algorithm>
#include <climits>
#include <set>

#include "app/editor/scene/LevelController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/CommonArea.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Lists.h"

namespace app {

namespace {

std::vector<RoomShape> LoopsOf(const Level& level) { return Level::GetRoomShapes(level.GetFullHeightWalls(level)); }

// False when it has that one already, from whichever corner.
bool SetOutline(Room& room, const std::vector<Vec2>& outline) {
    const std::vector<Vec2> own = room.Shape();
    std::vector<Vec2> turned = outline;
    // Tries each corner as the first: A B C D matches C D A B after two turns. The same corners in
    // the opposite direction count as another outline, and so does another number of corners,
    // which skips the loop.
    for (size_t i = 0; i < outline.size() && outline.size() == own.size(); i++) {
        if (VectorUtils::Equal(own, turned)) return false;
        std::rotate(turned.begin(), turned.begin() + 1, turned.end());
    }
    room.Floor()->SetShape(outline);
    room.Ceiling()->SetShape(outline);
    return true;
}

std::string ProjectRoomType() {
    const Ref<Project> project = EditorHelper::OpenProject();
    return project ? project->roomType : "";
}

const RoomTypeInfo& ProjectKind() {
    return ProjectRoomType().empty() ? RoomBuilderStorage::DefaultRoomTypeInfo()
                                     : RoomBuilderStorage::GetRoomTypeInfo(ProjectRoomType());
}

Ref<MaterialData> FinishLike(const AbstractPlain* plain, const ModelSettings::MaterialPath& otherwise) {
    // A copy, so that the finish of one room can be changed without that of the other.
    return plain && plain->Material() ? Clone(*plain->Material()) : MaterialCatalog::FindMaterial(otherwise);
}

std::vector<Vec2> FloorOf(const RoomShape& loop) { return FloorOutline(loop.shape, DepthsOf(loop.walls)).Corners(); }

// From whichever corner.
bool AreSame(const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    // Order plays no part here, so unlike in SetOutline() neither does the direction.
    return std::ranges::is_permutation(a, b, [](Vec2 one, Vec2 other) { return VectorUtils::Equal(one, other); });
}

// Nearly the same floor.
bool AreAlike(const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    if (AreSame(a, b)) return true;
    // Both tests have to pass: 20 and 19.9 square metres are near enough, as 19.9 > 19.8, but the
    // two must also share more than 19.8, or a room of the same size elsewhere would do.
    const float one = VectorUtils::GetPolygonArea(a), other = VectorUtils::GetPolygonArea(b), least = .99f;
    return std::min(one, other) > least * std::max(one, other) && CommonArea(a, b) > least * std::max(one, other);
}

// More than what a wall beside it may have moved by.
bool HoldsPartOf(const std::vector<Vec2>& outline, const std::vector<Vec2>& shape) {
    // A tenth of the smaller one: outlines of 20 and 4 square metres must share more than 0.4.
    return CommonArea(outline, shape) >
           .1f * std::min(VectorUtils::GetPolygonArea(outline), VectorUtils::GetPolygonArea(shape));
}

// Outlines run clockwise, until their walls have passed each other.
bool IsTurnedOver(const std::vector<Vec2>& outline) {
    // Twice the signed area. The corners (0,0), (0,3), (4,3), (4,0) run clockwise and give -12 -
    // 12 = -24. An outline that has collapsed to a line, or has no corners, gives 0 and counts as
    // turned over.
    float doubled = 0;
    for (size_t i = 0; i < outline.size(); i++) {
        const Vec2 here = outline[i], next = outline[(i + 1) % outline.size()];
        doubled += here.x * next.y - here.y * next.x;
    }
    return doubled >= 0;
}

}  // namespace

RoomOutlines::RoomOutlines(LevelController& level) : level_(level.GetLevel()) {
    level.Plan().Settle();
    for (Room* room : level_.Rooms()) {
        RoomShape shape = level.Plan().Of(*room).shape;
        if (shape.walls.empty()) shape = {};  // nothing encloses it
        known_.push_back({room, shape.wallSides, shape.walls, shape.shape, FloorOf(shape), room->Size().Square()});
        // Only enclosed rooms count. FollowAcross() and Apply() refuse a change when it leaves
        // more loops without a floor than this, so a plan that already has some can still be
        // edited.
        floorless_ += !shape.walls.empty() && known_.back().floor.empty();
    }
    // Filled in once known_ is complete, because it points into that vector, whose elements may
    // move while it grows. A face found a second time gets a null entry, which OwnerOf() returns
    // just as for an unknown face: it can't tell whose loop it is in.
    for (const Known& known : known_)
        for (const auto& face : known.faces)
            if (const auto [entry, isNew] = byFace_.try_emplace(face.Raw(), &known); !isNew) entry->second = nullptr;
}

Ref<Room> RoomOutlines::Largest() const {
    const Known* largest = nullptr;
    // Rooms that no walls enclosed are passed over, and of equal sizes the first stays.
    for (const Known& known : known_)
        if (!known.walls.empty() && (!largest || known.size > largest->size)) largest = &known;
    return largest ? largest->room : nullptr;
}

Ref<Room> RoomOutlines::RoomBefore(Vec2 point) const {
    const Known* smallest = nullptr;
    // Where rooms lie within each other the smallest is meant: a point in a closet of 3 square
    // metres inside a hall of 30 gives the closet.
    for (const Known& known : known_)
        if ((!smallest || known.size < smallest->size) && VectorUtils::PolygonContainsPoint(known.outline, point))
            smallest = &known;
    return smallest ? smallest->room : nullptr;
}

Ref<Room> RoomOutlines::RoomBefore(const WallSide* face) const {
    // Also none when the face looked into more than one room.
    const Known* known = OwnerOf(face);
    return known ? known->room : nullptr;
}

Ref<MaterialData> RoomOutlines::NewFloorFinish() const {
    const Ref<Room> largest = Largest();
    return FinishLike(largest ? largest->Floor().Get() : nullptr, ProjectKind().floorMaterial);
}

const RoomOutlines::Known* RoomOutlines::OwnerOf(const WallSide* face) const {
    const auto found = byFace_.find(face);
    return found == byFace_.end() ? nullptr : found->second;
}

// The first of the rooms that have faces in it.
const RoomOutlines::Known* RoomOutlines::OwnerOf(const RoomShape& loop) const {
    const Known* owner = nullptr;
    for (const auto& face : loop.wallSides) {
        const Known* known = OwnerOf(face.Raw());
        // The pointers all lead into known_, so comparing them compares the rooms' places there.
        if (known && (!owner || known < owner)) owner = known;
    }
    return owner;
}

void RoomOutlines::NoteMoves() {
    for (Known& known : known_) {
        known.moved.clear();
        // Walls that meet give their common corner once; where they have come apart, both ends
        // stay. Walls around A B C D give A B C D A, and the repeated last corner adds nothing to
        // the area.
        const auto add = [&](Vec2 corner) {
            if (known.moved.empty() || known.moved.back() != corner) known.moved.push_back(corner);
        };
        for (size_t i = 0; i < known.walls.size(); i++) {
            const Wall& wall = *known.walls[i];
            // The face that looks into the room tells which way the walk goes along its wall: from
            // the start when it is the back, from the end when it is the front.
            const bool isForward = known.faces[i] == wall.Back();
            add(isForward ? wall.Start() : wall.End()), add(isForward ? wall.End() : wall.Start());
        }
    }
}

RoomSlides RoomOutlines::Slides() const {
    RoomSlides slides;
    // The outlines in moved are empty until NoteMoves() has run.
    for (const Known& known : known_)
        if (!known.walls.empty()) slides[known.room.Get()] = RoomItems::SlideOf(known.outline, known.moved);
    return slides;
}

void RoomOutlines::NotePiece(const Wall& wall, const Wall& piece) {
    // Only the look-up learns of the pieces, which is enough for a piece that is cut again; the
    // faces and walls in known_ stay those from before. A face without a single owner passes
    // nothing on.
    for (const auto& [face, other] : {std::pair(wall.Front(), piece.Front()), {wall.Back(), piece.Back()}})
        if (const Known* known = OwnerOf(face.Raw())) byFace_[other.Raw()] = known;
}

// A room that its walls still enclose is known by them. For the others it counts which loop has the floor that was
// theirs.
std::vector<RoomOutlines::Origin> RoomOutlines::OriginsOf(const std::vector<RoomShape>& loops) const {
    // A loop that isn't settled yet, and the rooms that it may turn out to be. The lowest rank
    // chooses first; largest is in hundredths of a square metre.
    struct Open {
        size_t loop;
        std::set<const Known*> beside;  // those that have faces in it
        int rank = 0;
        long largest = 0;  // of its parts that were theirs
    };
    // Rounded, so that of equal ones the first comes first.
    const auto common = [&](const Known* known, const Open& each) {
        return std::lround(100 * CommonArea(known->outline, loops[each.loop].shape));
    };
    std::vector<Origin> origins(loops.size());
    std::vector<Open> open;
    std::set<const Known*> found;
    for (size_t i = 0; i < loops.size(); i++) {
        Open each{i};
        // A loop into which no known face looks keeps its empty origin and so becomes a new room.
        for (const auto& face : loops[i].wallSides)
            if (const Known* known = OwnerOf(face.Raw())) each.beside.insert(known);
        const auto same = std::ranges::find_if(each.beside, [&](const Known* known) {
            return !found.contains(known) && AreAlike(known->moved, loops[i].shape);
        });
        if (same != each.beside.end()) origins[i] = {*same, true}, found.insert(*same);
        else if (!each.beside.empty()) open.push_back(std::move(each));
    }
    // Where walls have passed each other, their room lies between them again.
    for (const Known& known : known_) {
        if (found.contains(&known) || !IsTurnedOver(known.moved)) continue;
        const auto between = std::ranges::find_if(open, [&](const Open& each) {
            const std::vector<Vec2>& shape = loops[each.loop].shape;
            // An outline that runs the other way is expected to give a negative common area, hence
            // the sign. It must cover more than half of the loop.
            return -CommonArea(known.moved, shape) > .5f * VectorUtils::GetPolygonArea(shape);
        });
        if (between == open.end()) continue;
        origins[between->loop] = {&known, true}, found.insert(&known);
        open.erase(between);
    }
    for (Open& each : open) {
        const std::vector<Vec2>& shape = loops[each.loop].shape;
        // Narrows the choice to the rooms that pass, but only if there are any. So beside never
        // runs empty, and its first room can be taken below.
        const auto keep = [&](const auto& isMeant) {
            const bool hasAny = std::ranges::any_of(each.beside, isMeant);
            if (hasAny) std::erase_if(each.beside, [&](const Known* known) { return !isMeant(known); });
            return hasAny;
        };
        keep([&](const Known* known) { return !IsTurnedOver(known->moved); });
        const bool hasFloor = keep([&](const Known* known) { return HoldsPartOf(known->outline, shape); });
        // The rank is the number of rooms to choose from; loops that hold none of the old floor
        // come last. Say one loop has 3 square metres of A, and another 7 of A and 4 of B. The
        // first takes A and leaves B to the second; the other way round, the second would take A,
        // and B would be lost.
        each.rank = hasFloor ? int(each.beside.size()) : INT_MAX;
        for (const Known* known : each.beside) each.largest = std::max(each.largest, common(known, each));
    }
    // Those without a choice come first, then the largest: a bedroom that is divided isn't the closet.
    std::ranges::stable_sort(open, {}, [](const Open& each) { return std::pair(each.rank, -each.largest); });
    // A bedroom of 12 square metres divided into 9.5 and 2.5 gives two loops of rank 1, with 950
    // and 250. The larger one takes the room; the smaller finds it taken and is marked as cut from
    // it.
    for (const Open& each : open) {
        const Known* own = nullptr;
        for (const Known* known : each.beside)
            if (!found.contains(known) && (!own || common(known, each) > common(own, each))) own = known;
        const bool isItself = own;
        origins[each.loop] = {isItself ? own : *each.beside.begin(), isItself};
        found.insert(origins[each.loop].known);
    }
    return origins;
}

std::optional<RoomOutlines::Preview> RoomOutlines::Follow(const std::vector<Ref<Wall>>& changed) {
    std::vector<const Known*> beside;
    std::vector<Ref<Wall>> walls;
    const auto add = [&](const Ref<Wall>& wall) {
        // Lower walls enclose nothing, so they are left out here as in LoopsOf().
        if (!Holds(walls, wall) && wall->Height() >= level_.Height()) walls.push_back(wall);
    };
    for (const auto& wall : changed) {
        add(wall);
        for (const auto& face : {wall->Front(), wall->Back()})
            if (const Known* known = OwnerOf(face.Raw()); known && !Holds(beside, known)) beside.push_back(known);
    }
    // The other walls of these rooms are needed to close their loops; the rest of the level isn't
    // looked at.
    for (const Known* known : beside) std::ranges::for_each(known->walls, add);

    // A room that a wall now cuts stays whole for the time being.
    std::unordered_map<const Known*, std::vector<RoomShape>> loops;
    for (const RoomShape& loop : Level::GetRoomShapes(walls)) loops[OwnerOf(loop)].push_back(loop);
    // Two loops mean that the room is cut, none that it is open. Either way it is left out, and
    // Show() gives it its old outline if it had borrowed one.
    std::erase_if(beside, [&](const Known* known) { return loops[known].size() != 1; });
    Outlines outlines;
    for (const Known* known : beside) {
        // Leaves before Show(), so that the rooms keep what they have.
        if (!known->floor.empty() && FloorOf(loops[known][0]).empty()) return {};
        outlines.emplace_back(known, std::move(loops[known][0].shape));
    }
    return Preview{Show(std::move(outlines)), {}};
}

std::optional<RoomOutlines::Preview> RoomOutlines::FollowAcross() {
    // OriginsOf() compares with the moved outlines, so they have to be noted first.
    NoteMoves();
    const std::vector<RoomShape> loops = LoopsOf(level_);
    if (std::ranges::count_if(loops, [](const auto& loop) { return FloorOf(loop).empty(); }) > floorless_) return {};
    const std::vector<Origin> origins = OriginsOf(loops);
    Preview preview;
    Outlines outlines;
    for (size_t i = 0; i < loops.size(); i++) {
        const auto& [known, isItself] = origins[i];
        if (isItself) outlines.emplace_back(known, loops[i].shape);
        else preview.parts.push_back({loops[i].shape, known ? known->room : nullptr});
    }
    preview.followed = Show(std::move(outlines));
    return preview;
}

// The others have their own again.
std::vector<Ref<Room>> RoomOutlines::Show(Outlines outlines) {
    // A room that had borrowed an outline and isn't in this step's list is added with its own.
    // With an empty list, all of them are put back.
    for (const Known* known : std::exchange(shown_, {}))
        if (std::ranges::find(outlines, known, &Outlines::value_type::first) == outlines.end())
            outlines.emplace_back(known, known->outline);
    std::vector<Ref<Room>> changed;
    for (const auto& [known, outline] : outlines) {
        if (SetOutline(*known->room, outline)) changed.push_back(known->room);
        if (outline != known->outline) shown_.push_back(known);
    }
    return changed;
}

std::vector<RoomOutlines::Part> RoomOutlines::WithoutRoom() const {
    std::vector<Part> parts;
    for (const RoomShape& loop : LoopsOf(level_))
        if (!OwnerOf(loop)) parts.push_back({loop.shape, nullptr});
    return parts;
}

RoomOutlines::Result RoomOutlines::Apply(const std::vector<std::pair<Ref<Furniture>, Vec3>>& onWalls) {
    // From here on rooms are compared with their state before the change, so no borrowed outline
    // may remain: it could pass for the old one, and the change would go unreported.
    Show({});
    const std::vector<RoomShape> loops = LoopsOf(level_);
    const std::vector<Origin> origins = OriginsOf(loops);
    const Ref<Room> largest = Largest();
    Result result{.isChanged = loops.size() != known_.size()};
    // Runs parallel to loops and origins, by index. It mustn't grow after it is filled, because
    // others points into it.
    std::vector<RoomItems::Place> rooms;  // of the loops
    for (const RoomShape& loop : loops) rooms.push_back({nullptr, FloorOf(loop)});
    const auto floorless = std::ranges::count_if(rooms, [](const auto& each) { return each.floor.empty(); });
    if (floorless > floorless_) return {.isValid = false};

    RoomItems items;
    const auto hasRoom = [&](const Ref<Room>& room) {
        return std::ranges::find(rooms, room, &RoomItems::Place::room) != rooms.end();
    };
    for (size_t i = 0; i < loops.size(); i++)
        if (origins[i].isItself) rooms[i].room = origins[i].known->room;
    std::vector<const RoomItems::Place*> others;  // than they were, if only where no floor is
    for (size_t i = 0; i < loops.size(); i++) {
        const auto before = std::ranges::find(known_, rooms[i].room, &Known::room);
        if (before == known_.end() || !AreSame(rooms[i].floor, before->floor) ||
            !AreSame(loops[i].shape, before->outline))
            others.push_back(&rooms[i]);
    }
    for (const Known& known : known_) {
        // Also when only a room within it is another one.
        const auto isConcerned = [&, outline = known.room->Shape()](const RoomItems::Place* each) {
            return each->room == known.room ||
                   (!each->floor.empty() && VectorUtils::PolygonContainsPoint(outline, each->floor[0]));
        };
        // This has to happen before the outlines are set below, as the test reads the rooms' old
        // shapes. Rooms that lose their place, change, or hold the first floor corner of a changed
        // loop are picked up; the rest keep their things untouched.
        if (!hasRoom(known.room) || std::ranges::any_of(others, isConcerned)) items.PickUp({known.room, known.floor});
    }
    if (!items.IsEmpty() || result.isChanged) items.PickUp({&level_});

    for (size_t i = 0; i < loops.size(); i++) {
        const RoomShape& loop = loops[i];
        const Known* owner = origins[i].known;
        if (rooms[i].room) {
            result.isChanged |= SetOutline(*rooms[i].room, loop.shape);
            continue;
        }
        if (!owner && IsAroundOutsideOf(loop)) return {.isValid = false};
        // A part that was cut off takes its finishes from its room, a new one from the largest,
        // which was found before any room was added.
        rooms[i].room = AddRoom(loop.shape, owner ? owner->room.Get() : largest.Get());
        rooms[i].isNew = result.isChanged = true;
        if (owner) {
            rooms[i].room->SetRoomType(owner->room->RoomType());
            rooms[i].room->SetTypedSize(owner->room->TypedSize());  // the wall across leaves one of them as it was
        } else if (!largest && ProjectRoomType() != RoomTypes::FloorPlan) {
            // With no enclosed room before, two loops that close at once both get this kind.
            rooms[i].room->SetRoomType(ProjectRoomType());
        }
        if (owner) continue;
        // Within a room there is the ceiling of that one. What is built in a garden, or beside it, has a roof.
        const Ref<Room> around = RoomBefore(loop.shape[0]), like = around ? around : largest;
        // Replaces the ceiling that AddRoom() took from the largest room. With no room to go by,
        // the one of the project's kind stays.
        if (like)
            rooms[i].room->Ceiling()->SetMaterial(
                FinishLike(like->RoomType() == RoomTypes::Outdoor ? nullptr : like->Ceiling().Get(),
                           RoomBuilderStorage::DefaultRoomTypeInfo().ceilingMaterial));
        result.enclosed.push_back(rooms[i].room);
    }
    // Waits until each loop has its room and outline, since the things are placed by these.
    items.PutDown(rooms, level_, onWalls);
    for (auto known = known_.rbegin(); known != known_.rend(); ++known)
        if (!hasRoom(known->room)) level_.Rooms().Remove(known->room);
    return result;
}

// It runs along all walls of a room, on their other faces.
bool RoomOutlines::IsAroundOutsideOf(const RoomShape& loop) const {
    return std::any_of(known_.begin(), known_.end(), [&](const Known& known) {
        // A room of four walls is compared only with loops of four faces; with a fifth wall the
        // loop encloses something more. Which side it runs on isn't tested here: Apply() asks only
        // about loops without an owner.
        if (known.faces.size() != loop.wallSides.size()) return false;
        return std::all_of(known.faces.begin(), known.faces.end(), [&](const auto& face) {
            return std::any_of(loop.walls.begin(), loop.walls.end(),
                               [&](const auto& wall) { return wall->Front() == face || wall->Back() == face; });
        });
    });
}

Ref<Room> RoomOutlines::AddRoom(const std::vector<Vec2>& outline, const Room* like) {
    const auto room = Make<Room>(level_.Height());
    SetOutline(*room, outline);
    // Without a room to follow, or where that one has no material, the project's kind decides.
    room->Floor()->SetMaterial(FinishLike(like ? like->Floor().Get() : nullptr, ProjectKind().floorMaterial));
    room->Ceiling()->SetMaterial(FinishLike(like ? like->Ceiling().Get() : nullptr, ProjectKind().ceilingMaterial));
    level_.Rooms().Add(room);
    return room;
}

}  // namespace app
