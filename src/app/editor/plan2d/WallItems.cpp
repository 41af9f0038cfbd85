/*
 * Keeps doors, windows and hung furniture in place while walls are moved, split or removed. The
 * constructor records where each item is; every later placement is worked out from that record,
 * not from the previous result. Follow sets the items on the changed walls, LeaveBeyond and Leave
 * list walls whose items must go elsewhere, HandOver moves these, KeepWithin checks the fit, and
 * Settle arranges the rows and puts back what stood on shelves. FollowAnew shows this order whole.
 * Within a record, index 0 is the front face and 1 the back, hence the many [!isFront].
 */
#include "app/editor/plan2d/WallItems.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

namespace {

constexpr float kNone = 1e-5f;  // metres

Ref<WallSide> FaceOf(const Wall& wall, bool isFront) { return isFront ? wall.Front() : wall.Back(); }

// Null both when the wall lacks that face and when the face shows no view.
Ref<MaterialData> StreetOf(const Wall& wall, bool isFront) {
    const auto face = FaceOf(wall, isFront);
    return face ? face->View() : nullptr;
}

// X on the front face grows towards the wall's start, on the back towards its end.
float TowardsEnd(bool isFront) { return isFront ? -1 : 1; }

// The order of the face is kept, because front and back openings are paired by their rank in these
// lists.
std::vector<Ref<Opening>> Mirrored(const Ref<WallSide>& face) {
    return face ? face->Openings().FindAll(std::not_fn(HungRow::Hangs)) : std::vector<Ref<Opening>>();
}

// How far what stays in its place now lies nearer to the wall's end, counted from the middle.
float ShiftOf(const Wall& wall, Vec2 start, Vec2 end) {
    // If a wall from 0 to 4 now starts at -1, growth is 1, atStart 1 and atEnd 0, which gives .5:
    // the middle went from 2 to 1.5, so a door at 3 lies 1.5 from it instead of 1.
    const float atStart = std::abs(glm::dot(wall.Start() - start, wall.Vector())),
                atEnd = std::abs(glm::dot(wall.End() - end, wall.Vector()));
    const float growth = wall.Length() - glm::distance(start, end);
    // A wall that kept its length takes its items along, so nothing shifts. The second test also
    // keeps the division below from dividing by zero.
    if (std::abs(growth) < kNone || atStart + atEnd < kNone) return 0;
    return growth / 2 * (atStart - atEnd) / (atStart + atEnd);
}

// The sign of the scale is dropped, so that a mirrored item has a positive width too.
float WidthOf(const Furniture& item) { return item.Width() * std::abs(item.Scale().x); }

std::vector<const WallSideController*> FacesOf(const Wall& wall) {
    std::vector<const WallSideController*> faces;
    for (const auto& side : {wall.Front(), wall.Back()})
        if (const auto* face = AbstractController::For<WallSideController>(side.Get())) faces.push_back(face);
    return faces;
}

// None for a face that looks outside, or belongs to a wall within a room.
const Room* RoomBoundBy(const WallSideController& face) {
    // The first room that the plan gives for this face without marking it as behind.
    for (const auto& each : face.ParentLevel()->Plan().Around(&face.Side()))
        if (!each.isBehind) return each.room.Get();
    return nullptr;
}

// Of its width: a door rather becomes so much narrower than to lead from another room.
constexpr float kKept = .9f;

// What its corners leave for a door or window.
float RoomOn(const Wall& wall) {
    // Without a shown front face, half a thickness is taken off at each end: a wall 3 long and .2
    // thick leaves 2.8.
    const auto* shown = AbstractController::For<WallController>(&wall);
    if (!shown || !shown->Front()) return wall.Length() - wall.Depth();
    const WallStretch room = shown->Front()->HoleExtent();
    return room.right - room.left;
}

// Measured to the nearest point of the wall's middle line; beyond an end, that is the end itself.
float DistanceTo(const Wall& wall, Vec2 point) {
    const float half = wall.Length() / 2, along = glm::dot(point - wall.Center(), wall.Vector());
    return glm::distance(point, wall.Center() + wall.Vector() * std::clamp(along, -half, half));
}

}  // namespace

// ---- On a wall whose ends move ---------------------------------------------------------------------------------

WallItems::WallItems(const Level& level)
    : level_(level), places_(std::make_shared<HungRow::Places>(HungRow::PlacesOn(level))) {
    for (Wall* wall : level.Walls()) {
        Before before{wall, wall->Start(), wall->End()};
        for (const bool isFront : {true, false})
            for (const auto& item : HungRow::ItemsOn(FaceOf(*wall, isFront).Get())) {
                // Position and scale are those at the start. Later steps set both from here, so a
                // narrowed door gets its width back once there is room again.
                before.faces[!isFront].items.push_back({item, item->Position().X, item->Scale()});
                if (item.As<Opening>()) openings_.push_back(FitNotice::Narrower(item));
            }
        // Walls without items get no record. Note then only looks at their shelves, and the other
        // methods must expect to find no entry.
        if (before.faces[0].items.empty() && before.faces[1].items.empty()) continue;
        if (const auto* shown = AbstractController::For<WallController>(wall))
            for (const bool atStart : {true, false})
                for (Wall* met : shown->Map().EndingNear(atStart ? wall->Start() : wall->End(), *wall))
                    before.met[!atStart].emplace_back(met);
        // A face is a piece if it bounds a room and continues in line on a neighbouring wall.
        // Follow lets what hangs on such a face stay with the room instead of with the wall.
        for (const bool isFront : {true, false})
            if (const auto* face = AbstractController::For<WallSideController>(FaceOf(*wall, isFront).Get()))
                before.faces[!isFront].extent = face->Extent(),
                before.faces[!isFront].isPiece =
                    RoomBoundBy(*face) && (face->NextInLine(true) || face->NextInLine(false));
        before_.emplace(wall, std::move(before));
    }
}

WallItems::~WallItems() = default;

// The flag is exchanged, so a wall enters concerned_ once however often it is noted. Shelves are
// picked up on every call, and that method skips those it already has.
void WallItems::Note(const Wall& wall) {
    const auto found = before_.find(&wall);
    if (found != before_.end() && !std::exchange(found->second.isConcerned, true)) concerned_.push_back(&found->second);
    PickUpFromShelves(wall);
}

// Zero means that the room behind this face does not slide. The empty case is settled first, which
// spares the search for the room.
Vec2 WallItems::SlideOf(const WallSideController& face) const {
    const auto slide = slides_.empty() ? slides_.end() : slides_.find(RoomBoundBy(face));
    return slide == slides_.end() ? Vec2(0) : slide->second;
}

void WallItems::Follow(const std::vector<Ref<Wall>>& changed, const WallCrossings& crossings, RoomSlides slides) {
    slides_ = std::move(slides);
    // A sliding room moves what hangs on its faces even if the walls themselves are not among the
    // changed ones.
    if (!slides_.empty())
        for (Wall* wall : level_.Walls())
            for (const auto* face : FacesOf(*wall))
                if (SlideOf(*face) != Vec2(0)) Note(*wall);
    for (const auto& wall : changed) {
        Note(*wall);
        // Their corners are others now.
        if (const auto* controller = AbstractController::For<WallController>(wall.Get()))
            for (const Wall* neighbour : controller->Map().Touching(*wall)) Note(*neighbour);
    }
    for (const auto& [wall, points] : crossings.cuts) Note(*wall);
    std::vector<const Wall*> rows;
    // An heir is sought only for a wall that has become too short for its items. With an heir they
    // keep their places in the plan, otherwise they follow the ends of their wall.
    for (Before* before : concerned_) {
        before->heir = IsCrowded(*before) ? HeirOf(*before, changed) : nullptr;
        before->heir ? Stay(*before) : Follow(*before, crossings);
        // A wall that lies on another one has no row of its own.
        if (!crossings.IsCovered(before->wall.Get()))
            rows.push_back((before->heir ? before->heir : before->wall).Get());
    }
    // A second pass, so that every concerned wall has its heir chosen and its items placed before
    // openings are kept between walls.
    for (const Before* before : concerned_)
        if (!crossings.IsCovered(before->wall.Get())) KeepBetweenWalls(*before);
    // The wall on top takes the covered one's place in the rows.
    for (const auto& [wall, by] : crossings.covered) rows.push_back(by.Get());
    // First those that take back what a wall has just passed: it pushes nothing in the next room meanwhile.
    std::ranges::stable_partition(rows, [&](const Wall* wall) {
        // A wall shortened from 4 to 3 is thus arranged before one that grew from 3 to 4. Walls
        // without a record count as not shortened, and within both groups the order stays.
        const auto found = before_.find(wall);
        return found != before_.end() && wall->Length() < glm::distance(found->second.start, found->second.end) - kNone;
    });
    // This runs over rows and not over concerned_, because Arrange can add to concerned_ through
    // Note.
    for (const Wall* wall : rows) Arrange(*wall);
}

// Collects the stretches that are free on both faces at once, on the wall and on its heir, all
// measured on this wall's front face. Openings pierce both faces, so a stretch free on one side
// only is no use to them.
void WallItems::KeepBetweenWalls(const Before& before) {
    const auto* shown = AbstractController::For<WallController>(before.wall.Get());
    if (!shown || !shown->Front()) return;
    std::vector<WallStretch> spaces;
    for (const Wall* wall : {before.wall.Get(), before.heir.Get()}) {
        const auto* there = AbstractController::For<WallController>(wall);
        if (!there || !there->Front() || !there->Back()) continue;
        const auto placeOf = [&](float x) {
            return shown->Front()->ProjectTo2D(there->Front()->ProjectTo3D({x, 0})).X;
        };
        const WallStretch all = there->Front()->HoleExtent();
        for (const WallStretch front : HungRow::SpacesOn(*there->Front()))
            for (const WallStretch back : HungRow::SpacesOn(*there->Back())) {
                // X runs the other way on the back: a space from -1 to 2 there is one from -2 to 1
                // on the front.
                const float left = std::max({all.left, front.left, -back.right}),
                            right = std::min({all.right, front.right, -back.left});
                if (left >= right) continue;
                const float from = placeOf(left), to = placeOf(right);
                // An heir may run the opposite way, which swaps the two ends.
                spaces.push_back({std::min(from, to), std::max(from, to)});
            }
    }
    if (!spaces.empty()) shown->Front()->Fragments().KeepBetween(spaces);
}

void WallItems::Arrange(const Wall& wall) {
    for (const auto* face : FacesOf(wall)) {
        if (SlideOf(*face) != Vec2(0)) continue;  // what stands there has yet to come
        for (const auto& [item, on, x] : HungRow(*face, *places_).Arrange()) {
            // It has to come before the new position is set, since Note also records where a shelf
            // stands and what it carries.
            Note(*on);  // so that it returns when the wall does
            item->SetPosition({x, item->Position().Y});
        }
    }
}

// The one that now runs over the place that an end of this wall has left.
Ref<Wall> WallItems::HeirOf(const Before& before, const std::vector<Ref<Wall>>& changed) {
    // An end counts only if it moved along the wall's old line. If a wall from 0 to 4 now ends at
    // 3 and a changed one in line runs from 3 to 6, that one covers the point 4 and is the heir.
    // The start is tried first.
    for (const auto& [was, now] : {std::pair(before.start, before.wall->Start()), {before.end, before.wall->End()}}) {
        if (VectorUtils::Equal(was, now) || !VectorUtils::IsPointOnLine(now, before.start, before.end)) continue;
        const auto heir = std::ranges::find_if(changed, [&](const auto& each) {
            // The product is taken without its sign, so the heir may run either way.
            return each != before.wall && std::abs(glm::dot(each->Vector(), before.Vector())) > .999f &&
                   VectorUtils::IsPointOnSegment(was, each->Start(), each->End());
        });
        if (heir != changed.end()) return *heir;
    }
    return nullptr;
}

// What hangs on it no longer fits.
bool WallItems::IsCrowded(const Before& before) {
    // Openings share a wall, so their widths add up; hung items are judged one by one, by the
    // widest. Two doors of 1 need 2 * .9 = 1.8. The recorded scales count, not those a former step
    // may have left.
    const float room = RoomOn(*before.wall);
    return std::ranges::any_of(before.faces, [&](const Face& face) {
        float widest = 0, openings = 0;
        for (const auto& [item, x, scale] : face.items) {
            const float width = item->Width() * std::abs(scale.x);
            if (item.As<Opening>()) openings += width;
            else widest = std::max(widest, width);
        }
        return std::max(widest, openings * kKept) > room + kNone;
    });
}

// Works out each position anew, relative to the wall's present middle, so that the item stays
// where it was in the plan. It may then lie beyond the wall's end; LeaveBeyond sees to that.
void WallItems::Stay(const Before& before) const {
    // If the end goes back from 4 to 3, the middle goes from 2 to 1.5 and moved is .5. An item
    // that was 1 from the middle towards the end is now 1.5 from it, at the same point.
    const float moved = glm::dot(before.Center() - before.wall->Center(), before.Vector());
    for (const bool isFront : {true, false}) {
        const auto* face = AbstractController::For<WallSideController>(FaceOf(*before.wall, isFront).Get());
        if (!face) continue;
        const auto placeOf = [&](Vec2 end) { return face->ProjectTo2D({end.x, 0, end.y}).X; };
        const float slide = glm::dot(SlideOf(*face), before.Vector());
        const WallStretch own = face->ExtentInLine();
        const float start = placeOf(before.heir->Start()), end = placeOf(before.heir->End()),
                    corner = before.heir->Depth() / 2;
        // The heir's stretch without half its thickness at each end, in this face's coordinates.
        // It may run either way, hence min and max.
        const WallStretch next{std::min(start, end) + corner, std::max(start, end) - corner};
        for (const auto& [item, oldX, scale] : before.faces[!isFront].items) {
            const float way = HungRow::Hangs(*item) ? moved + slide : moved;
            const float x = oldX + way * TowardsEnd(isFront), half = WidthOf(*item) / 2;
            // A wall that has passed all of it leaves it there; else it is pushed along, if there is room for it.
            float aside = 0;
            for (const WallStretch space : {next, own})
                if (HungRow::Hangs(*item) && space.right - space.left > 2 * half) {
                    // The heir's stretch is tried first, and an item that fits there unmoved
                    // stays. Otherwise the wall's own stretch decides, if the item fits into it; a
                    // stretch too narrow for it is skipped, which also keeps the bounds of clamp
                    // in order.
                    aside = std::clamp(x, space.left + half, space.right - half) - x;
                    if (aside == 0) break;
                }
            // Openings always keep aside at 0 here; only hung items are pushed.
            item->SetScale(scale), item->SetPosition({x + aside, item->Position().Y});
        }
    }
}

WallStretch WallItems::ExtentOf(const WallSideController& face, const Before& before, const WallCrossings& crossings) {
    // Not to the corner that one sees: while walls are laid out, the strips there come and go.
    const WallStretch whole = face.Extent();
    // Starts from the whole face and is only ever made narrower, by each corner at which a wall
    // met this one when the record was made.
    WallStretch own = whole;
    const auto cutAt = [&](Vec2 point, bool atStart) {
        const auto endsThere = [&](const Ref<Wall>& wall) {
            return VectorUtils::Equal(wall->Start(), point, .001f) || VectorUtils::Equal(wall->End(), point, .001f);
        };
        // A cut counts only where a wall that met this end then still ends at the point, within a
        // millimetre. Other crossings leave the extent as it is.
        if (std::ranges::none_of(before.met[!atStart], endsThere)) return;
        // On the other wall's side it ends at that one's face.
        const float x = face.ProjectTo2D({point.x, 0, point.y}).X;
        // The starting values are the opposite ends, so that the extent becomes empty if no free
        // space is found on that side. The last line of the method deals with this when there are
        // openings.
        float left = whole.right, right = whole.left;
        for (const WallStretch space : HungRow::SpacesOn(face)) {
            if (space.right > x) left = std::min(left, std::max(space.left, x));
            if (space.left < x) right = std::max(right, std::min(space.right, x));
        }
        // On the front the wall's start lies at the right, on the back at the left, so this one
        // comparison picks the side to cut.
        if (face.IsFront() == atStart) own.right = std::min(own.right, right);
        else own.left = std::max(own.left, left);
    };
    for (const auto& [wall, points] : crossings.cuts)
        if (wall == before.wall)
            for (const Vec2 point : points) cutAt(point, true), cutAt(point, false);
    // It may have left a corner by less than the thickness of the wall that stays there.
    if (glm::dot(before.wall->Start() - before.start, before.Vector()) > 0) cutAt(before.start, true);
    // Only an end that was drawn back is cut: from 4 to 3.95 the product is -.05, while for one
    // that grew it is positive.
    if (glm::dot(before.wall->End() - before.end, before.Vector()) < 0) cutAt(before.end, false);
    float openings = 0;
    for (const auto& [item, x, scale] : before.faces[!face.IsFront()].items)
        if (item.As<Opening>()) openings += item->Width() * std::abs(scale.x);
    // A stretch too narrow for the openings at their recorded widths is given up for the whole
    // face.
    return own.right - own.left < openings ? whole : own;
}

void WallItems::Follow(const Before& before, const WallCrossings& crossings) const {
    const Wall& wall = *before.wall;
    std::array<WallStretch, 2> now{};
    std::array<float, 2> widths{};
    for (const bool isFront : {true, false}) {
        const WallStretch was = before.faces[!isFront].extent;
        const auto* face = AbstractController::For<WallSideController>(FaceOf(wall, isFront).Get());
        now[!isFront] = face ? ExtentOf(*face, before, crossings) : was;
        // Old and new width are added up, so the sum is the same when the wall goes back, and with
        // it the choice of the leading face.
        widths[!isFront] = was.right - was.left + now[!isFront].right - now[!isFront].left;
    }
    // Doors and windows have to fit the shorter face, and the same one on the way back; the other one mirrors it.
    const bool isFrontLeading = !wall.Back() || (wall.Front() && widths[0] < widths[1] + kNone);
    const float towardsEnd = ShiftOf(wall, before.start, before.end);

    // The leading face comes last; by then the hung items of the other face have their places.
    // Openings are set on the leading face alone.
    for (const bool isFront : {!isFrontLeading, isFrontLeading}) {
        auto* controller = AbstractController::For<WallSideController>(FaceOf(wall, isFront).Get());
        if (!controller) continue;
        const Face& face = before.faces[!isFront];
        const bool isLeading = isFront == isFrontLeading;
        const float shift = towardsEnd * TowardsEnd(isFront);
        const Vec2 slide = SlideOf(*controller);
        // A piece may have moved along with the room behind it.
        const bool keepsToRoom = (face.isPiece && glm::dot(before.Vector(), wall.Vector()) > .9999f) ||
                                 std::abs(glm::dot(slide, wall.Vector())) > kNone;
        // Keeping to the room means keeping the place in the plan, plus the room's slide: the way
        // is that from the wall's new middle to the old one. Otherwise the item shifts just as the
        // openings do.
        const float way = keepsToRoom ? glm::dot(before.Center() + slide - wall.Center(), wall.Vector()) : towardsEnd;
        for (const auto& [item, x, scale] : face.items) {
            const bool hangs = HungRow::Hangs(*item);
            if (!isLeading && !hangs) continue;
            // The recorded width comes back first, so that narrowing does not add up from step to
            // step.
            if (item.As<Opening>()) item->SetScale(scale);
            item->SetPosition({x + (hangs ? way : towardsEnd) * TowardsEnd(isFront), item->Position().Y});
        }
        if (!isLeading) continue;
        // The old extent in the new coordinates. Say it was -1.9 to 1.9 and the start moved out by
        // 1: the shift on the front is -.5, which gives -2.4 to 1.4. Against the new -2.4 to 2.4,
        // only the right end has moved.
        WallStretch was{face.extent.left + shift, face.extent.right + shift};
        // A door that has come since is where it belongs. Beside it only typed distances to a corner hold.
        const auto isOld = [&](const Ref<Opening>& door) {
            return std::ranges::count(face.items, door, &Hung::item) > 0;
        };
        auto doors = controller->Side().Openings().FindAll([](const Opening&) { return true; });
        std::ranges::sort(doors, {}, [](const auto& door) { return door->Position().X; });
        // True for a face without doors, so front() and back() below are reached only with at
        // least one door.
        if (!std::ranges::all_of(doors, isOld)) {
            // Taking the new end as the old one makes this side count as unmoved, unless the
            // outermost door was there before and has a typed distance to the corner.
            if (!isOld(doors.front()) || !doors.front()->LockedLeft()) was.left = now[!isFront].left;
            if (!isOld(doors.back()) || !doors.back()->LockedRight()) was.right = now[!isFront].right;
        }
        controller->Fragments().FollowEnds(was, now[!isFront]);
    }
}

// ---- To other walls --------------------------------------------------------------------------------------------

struct WallItems::Parcel {
    // All that Deliver needs is gathered beforehand, because the walls can no longer be asked once
    // the first items have changed places.
    Ref<Furniture> item;
    Ref<WallSide> from;
    Ref<Furniture> curtainBehind;              // before the same window, in the other room
    std::array<Ref<MaterialData>, 2> streets;  // that this face and the other one show
    Ref<Wall> to;
    bool wasFront, isFront;
    // Counted from the middle of the receiving wall, already in the direction of the receiving
    // face.
    float x;
};

void WallItems::Leave(const Ref<Wall>& wall, const Ref<Wall>& heir) {
    // A wall is listed once, with the middle and direction it has at the first call; later calls
    // only add heirs. Items are located by these two, even if the wall is gone by the time of
    // HandOver.
    auto found = std::ranges::find(leaving_, wall, &Leaving::wall);
    if (found == leaving_.end()) found = leaving_.insert(found, {wall, wall->Center(), wall->Vector(), {}});
    found->heirs.push_back(heir);
}

void WallItems::LeaveBeyond() {
    for (const Before* before : concerned_) {
        const float half = before->wall->Length() / 2;
        // Judged by the item's middle: one that merely sticks out over the end stays with its
        // wall.
        const auto isBeyond = [&](const Hung& each) { return std::abs(each.item->Position().X) > half; };
        if (before->heir) Leave(before->wall, before->heir);
        // What a wall has passed lies between other walls now: nobody typed how far it is from these.
        auto* front = AbstractController::For<WallSideController>(before->wall->Front().Get());
        for (const Hung& each : before->faces[0].items)
            if (const auto opening = each.item.As<Opening>(); opening && front && before->heir && isBeyond(each))
                for (const int side : {-1, 1}) front->Fragments().SetLock(*opening, side, false);
        // Naming a wall as its own heir only puts it on the list. HandOver then seeks the nearest
        // wall for each of its items, and this one remains a candidate.
        if (before->heir || std::ranges::any_of(before->faces, [&](const Face& face) {
                return std::ranges::any_of(face.items, isBeyond);
            }))
            Leave(before->wall, before->wall);
    }
}

void WallItems::CollectHeirs(const Ref<Wall>& wall, std::vector<Ref<Wall>>& heirs) const {
    // Ends the recursion where walls are heirs of each other or of themselves.
    if (std::ranges::find(heirs, wall) != heirs.end()) return;
    heirs.push_back(wall);
    if (const auto found = std::ranges::find(leaving_, wall, &Leaving::wall); found != leaving_.end())
        for (const auto& heir : found->heirs) CollectHeirs(heir, heirs);
}

void WallItems::HandOver(const std::vector<Ref<Wall>>& gone) {
    // All are packed before the first is delivered: an heir may have to pass on its own.
    std::vector<Parcel> parcels;
    for (const Leaving& old : leaving_) {
        std::vector<Ref<Wall>> heirs;
        CollectHeirs(old.wall, heirs);
        // Taken out only after collecting, so that a chain of heirs leads on through walls that
        // are gone.
        for (const auto& wall : gone) std::erase(heirs, wall);
        // Nobody is left to take the items, so they stay on the old wall.
        if (heirs.empty()) continue;
        const auto pack = [&](const Ref<Furniture>& item, bool wasFront, const Opening* mirror) {
            const float offset = item->Position().X * TowardsEnd(wasFront);
            const Vec2 place = old.center + old.vector * offset;
            const float width = WidthOf(*item);
            // Or to whichever is now in line there.
            std::vector<Ref<Wall>> there = heirs;
            // Besides the heirs, each wall qualifies that lies on the same line, is at least as
            // high, is not gone and comes nearer to the item's middle than half its width.
            for (Wall* wall : level_.Walls())
                if (std::abs(glm::dot(wall->Vector(), old.vector)) > .9999f && wall->Height() >= old.wall->Height() &&
                    std::abs(glm::dot(place - wall->Center(), wall->Normal())) < .001f &&
                    DistanceTo(*wall, place) < width / 2 &&
                    std::ranges::find(gone, wall, &Ref<Wall>::Get) == gone.end())
                    there.emplace_back(wall);
            // Compared in pairs: a wall long enough wins over one too short for the opening, and
            // only then does the distance count. Among equals the first wins, which is the old
            // wall unless it is gone, so an item does not move without need.
            const Ref<Wall> heir = std::ranges::min(there, {}, [&](const auto& each) {
                const bool isShort = !HungRow::Hangs(*item) && width * kKept > RoomOn(*each) + .001f;
                return std::pair(isShort, DistanceTo(*each, place));
            });
            const float turn = glm::dot(old.vector, heir->Vector()), half = heir->Length() / 2;
            const float center = glm::dot(old.center - heir->Center(), heir->Vector());
            // If the old middle lies 2 along the heir and the item .5 from it, the item goes to
            // 2.5, or to 1.5 where the heir runs the opposite way.
            float along = center + (turn < 0 ? -offset : offset);
            // A wall that runs another way has no such place: the items keep their distances from each other.
            if (std::abs(turn) < .9999f) along = std::abs(center) > half ? 0 : std::clamp(along, -half, half);
            // Where the heir runs the opposite way its front looks to the other side, so the item
            // changes faces and keeps to its room.
            const bool isFront = wasFront == (turn >= 0);
            parcels.push_back({item,
                               FaceOf(*old.wall, wasFront),
                               mirror ? mirror->Curtain() : nullptr,
                               {StreetOf(*old.wall, wasFront), StreetOf(*old.wall, !wasFront)},
                               heir,
                               wasFront,
                               isFront,
                               along * TowardsEnd(isFront)});
        };
        // Who moves a door of one face moves that of the other.
        const auto front = Mirrored(old.wall->Front()), back = Mirrored(old.wall->Back());
        // The i-th front opening and the i-th back one are the same hole and make one parcel. Back
        // openings without a partner are packed by themselves.
        for (size_t i = 0; i < std::max(front.size(), back.size()); i++) {
            if (i < front.size()) pack(front[i], true, i < back.size() ? back[i].Get() : nullptr);
            else pack(back[i], false, nullptr);
        }
        // Hung items belong to one face only, so both faces are gone through.
        for (const bool isFront : {true, false})
            for (const auto& item : HungRow::ItemsOn(FaceOf(*old.wall, isFront).Get()))
                if (HungRow::Hangs(*item)) pack(item, isFront, nullptr);
    }
    for (const Parcel& parcel : parcels) Deliver(parcel);
    // concerned_ points into before_, so they are cleared together. The record is used up now, and
    // another Follow would find nothing to place.
    leaving_.clear(), concerned_.clear(), before_.clear();
}

void WallItems::Deliver(const Parcel& parcel) {
    const Ref<WallSide> face = FaceOf(*parcel.to, parcel.isFront), behind = FaceOf(*parcel.to, !parcel.isFront);
    // The receiving wall has no such face, and the item stays where it is.
    if (!face) return;
    const auto opening = parcel.item.As<Opening>();
    if (face != parcel.from && !opening) {
        parcel.from->Furniture().Remove(parcel.item);
        face->Furniture().Add(parcel.item);
    } else if (face != parcel.from) {
        parcel.from->Openings().Remove(opening);
        face->Openings().Add(opening);
        for (const auto& [side, street] : {std::pair(face, parcel.streets[0]), std::pair(behind, parcel.streets[1])})
            if (side && street && !side->View()) side->SetView(Clone(*street));
        // "Outside" is said of the wall's faces, and these have changed places.
        if (parcel.isFront != parcel.wasFront) opening->SetOpenOutside(!opening->OpenOutside());
        // The new wall has made a mirror image by itself.
        const auto mirrors = Mirrored(behind);
        // The door just added is taken for the last of its face, and its mirror image for the one
        // of the same rank: with three doors that is rank 2.
        const size_t rank = Mirrored(face).size() - 1;
        if (parcel.curtainBehind && rank < mirrors.size()) mirrors[rank]->SetCurtain(Clone(*parcel.curtainBehind));
    }
    // Set even if the face is the same, since the item may have been measured from a different
    // middle.
    parcel.item->SetPosition({parcel.x, parcel.item->Position().Y});
}

// ---- On shelves ------------------------------------------------------------------------------------------------

void WallItems::PickUpFromShelves(const Wall& wall) {
    // Has to run before a shelf moves: its place and what it carries are recorded at the first
    // call, and later calls leave them alone.
    for (const bool isFront : {true, false})
        for (const auto& item : HungRow::ItemsOn(FaceOf(wall, isFront).Get()))
            if (const auto* shelf = AbstractController::For<DraggableFurnitureController>(item.Get());
                shelf && std::ranges::find(shelves_, item, &Shelf::item) == shelves_.end())
                shelves_.push_back({item, shelf->DomainPosition(), std::make_unique<CarriedItems>(*shelf)});
}

std::vector<std::pair<Ref<Furniture>, Vec3>> WallItems::Moved() const {
    std::vector<std::pair<Ref<Furniture>, Vec3>> moved;
    // Gives the way each shelf has gone since it was picked up, leaving out those no longer shown
    // on a wall and those moved by a millimetre or less.
    for (const Shelf& each : shelves_)
        if (const auto* shown = AbstractController::For<DraggableFurnitureController>(each.item.Get());
            shown && shown->ParentPlain() && glm::distance(shown->DomainPosition(), each.place) > .001f)
            moved.emplace_back(each.item, shown->DomainPosition() - each.place);
    return moved;
}

void WallItems::PutBackOnShelves() {
    for (const auto& [item, place, carried] : shelves_) {
        const auto* shelf = AbstractController::For<DraggableFurnitureController>(item.Get());
        // The items settle without a shelf here. Below, they follow it first and are then put
        // down; for a shelf that has not moved nothing is done.
        if (!shelf || !shelf->ParentPlain()) carried->SettleOn(nullptr);  // it went with its wall
        else if (glm::distance(shelf->DomainPosition(), place) > .001f) carried->Follow(*shelf), carried->PutDown();
    }
}

// ---- Within their walls ----------------------------------------------------------------------------------------

bool WallItems::HaveRoom(const std::vector<Ref<Wall>>& leaving) const {
    // Walls whose items are about to go elsewhere are passed over, for what crowds them now will
    // not stay.
    return std::ranges::all_of(concerned_, [&](const Before* before) {
        const auto* shown = AbstractController::For<WallController>(before->wall.Get());
        return !shown || !shown->Front() || before->heir || std::ranges::find(leaving, before->wall) != leaving.end() ||
               shown->Front()->Fragments().HasRoom();
    });
}

bool WallItems::KeepWithin(std::vector<Ref<Wall>> walls, const Wall* heir) {
    // Adds a wall only once. It lengthens the list that is being gone through, so the loops below
    // use an index and a count taken before each round.
    const auto add = [&](Wall* wall) {
        if (std::ranges::find(walls, wall, &Ref<Wall>::Get) == walls.end()) walls.emplace_back(wall);
    };
    // Twice, for the corner at which a face ends may lie beyond a short wall.
    for (int round = 0; round < 2; round++)
        for (size_t i = 0, count = walls.size(); i < count; i++)
            if (const auto* shown = AbstractController::For<WallController>(walls[i].Get()))
                std::ranges::for_each(shown->Map().Touching(*walls[i]), add);
    std::vector<Ref<Furniture>> dropped;
    for (const auto& wall : walls) {
        const auto* shown = AbstractController::For<WallController>(wall.Get());
        if (!shown || !shown->Front() || !shown->Back() || shown->Front()->Fragments().KeepWithin()) continue;
        // Only the heir may lose its openings to make the change possible. For another wall the
        // answer is no, and near_ stays as it was.
        if (wall != heir) return false;
        for (const auto& face : {wall->Front(), wall->Back()}) {
            // Both faces are emptied, since an opening goes through both; the references in
            // dropped are taken first, for the notice.
            for (Opening* opening : face->Openings()) dropped.emplace_back(opening);
            face->Openings().Clear();
        }
    }
    FitNotice::Show(dropped);
    // Settle works on these walls, so it belongs after a call that returned true.
    near_ = std::move(walls);
    return true;
}

void WallItems::Settle() {
    // Arrange passes over faces with a slide, so the slides have to go before the rows are
    // arranged for good.
    slides_.clear();
    // The rows come before the shelves: arranging can still move a shelf, and what it carries must
    // follow to its final place.
    for (const auto& wall : near_) Arrange(*wall);
    PutBackOnShelves();
    std::vector<FitNotice::Conflict> conflicts;
    for (const auto& wall : near_)
        for (const auto* face : FacesOf(*wall))
            for (const auto& item : HungRow(*face, *places_).NoLongerFit())
                conflicts.push_back({item, [item, places = places_] { return HungRow::NoLongerFits(item, *places); }});
    // Of the openings watched from the start, only those whose conflict still lasts are reported.
    std::ranges::copy_if(openings_, std::back_inserter(conflicts), [](const auto& each) { return each.lasts(); });
    FitNotice::ShowLater(std::move(conflicts));
}

bool WallItems::FollowAnew(RoomSlides slides) {
    // A record is of use only while its wall is in the level and each recorded item still hangs on
    // the same face.
    std::erase_if(before_, [&](const auto& each) {
        return !level_.Walls().Contains(each.second.wall) || !HasItsItems(each.second);
    });
    std::vector<Ref<Wall>> walls;
    for (Wall* wall : level_.Walls())
        if (before_.contains(wall)) walls.emplace_back(wall);
    // Every wall with a record counts as changed, and there are no crossings to heed.
    Follow(walls, {}, std::move(slides));
    LeaveBeyond();
    HandOver({});
    // Without an heir no wall may drop its openings, so the first one that does not fit ends this
    // with false, before Settle.
    if (!KeepWithin(walls, nullptr)) return false;
    Settle();
    return true;
}

bool WallItems::HasItsItems(const Before& before) {
    // Items added since do not matter; a recorded one that has gone, or changed to the other face,
    // does.
    return std::ranges::all_of(std::array{true, false}, [&](bool isFront) {
        const auto now = HungRow::ItemsOn(FaceOf(*before.wall, isFront).Get());
        return std::ranges::all_of(before.faces[!isFront].items,
                                   [&](const Hung& each) { return std::ranges::count(now, each.item) > 0; });
    });
}

}  // namespace app
