/*
 * Keeps the doors and windows of one wall face in order along it, as a row in which stretches of
 * bare wall and openings alternate. Row reads that row from the model, the editing methods try a
 * change on a copy, and Apply writes positions and widths back. Where openings stand above one
 * another, they are handled as one stack. Locks that an edit would break are only noted at first;
 * FinalizeFragments then asks the user, and either releases them and commits or cancels the
 * transaction.
 */
#include "app/editor/walls/WallFragmentsController.h"

#include <algorithm>
#include <numeric>
#include <ranges>

#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Distance.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

constexpr float kSame = 1e-3f;  // metres

// It reaches along all of a room whose length there was typed.
bool IsHeldByRoom(const WallSideController& face) {
    const Wall& wall = face.ParentWall()->GetWall();
    const Vec2 along = glm::abs(wall.Vector());
    // Picks the coordinate, 0 for x and 1 for y, along which the wall mainly runs, so that the
    // typed and the shown size are compared on that same axis.
    const int axis = along.y > along.x;
    return std::ranges::any_of(face.ParentLevel()->Plan().Around(&face.Side()), [&](const auto& each) {
        const auto* shown = AbstractController::For<AbstractRoomController>(each.room.Get());
        // A size of zero or less doesn't hold the wall. Nor does a typed size that the shown room
        // misses by half a millimetre or more.
        const float typed = each.room->TypedSize()[axis];
        return shown && typed > 0 && along[axis] > .9999f && wall.Length() > typed &&
               std::abs(Vec2(shown->Size())[axis] - typed) < 5e-4f;
    });
}

// And none in another.
bool AreWithin(WallStretch room, const std::vector<OpeningRow::Item>& openings) {
    // The room is a copy whose left end moves on to the right end of each opening, so the list
    // must run from left to right. In a room from 0 to 3, openings at .5 to 1.5 and 1.4 to 2 fail,
    // as the second begins before 1.5.
    return std::ranges::all_of(openings, [&](const OpeningRow::Item& each) {
        const bool isWithin = each.Left() > room.left - kSame && each.Right() < room.right + kSame;
        room.left = each.Right();
        return isWithin;
    });
}

// Beside each other in their order, narrower if need be.
OpeningRow SharedOut(WallStretch room, const std::vector<OpeningRow::Item>& openings) {
    // Each opening first gets the least length, then the same share of what it wants beyond that.
    // If the least were .1 m, openings of 1.5 and .9 m in a room of 2 m would leave 1.8 m for the
    // 2.2 m wanted. The share is then about .82, which gives 1.245 and .755 m with no gaps. If all
    // fits, the remainder is spread evenly as gaps.
    constexpr float kLeast = ModelSettings::WallMinLength();
    float spare = room.right - room.left, wanted = 0;
    for (const auto& each : openings) spare -= kLeast, wanted += each.length - kLeast;
    const float share = wanted > spare ? spare / wanted : 1,
                gap = (spare - wanted * share) / float(openings.size() + 1);
    std::vector<float> lengths{gap};
    for (const auto& each : openings) lengths.insert(lengths.end(), {kLeast + (each.length - kLeast) * share, gap});
    OpeningRow row(room.left, room.right, openings, {});
    row.SetLengths(lengths);
    return row;
}

// Tries the mildest change first: leave them, move them, let the row squeeze them, share the room
// out. The openings must be in order from left to right. Moving alone keeps the widths: in a room
// from 0 to 4, two of 1 m at 3.4 and 3.6 are pushed to 3.4 and 4.4, then back to 2.5 and 3.5.
std::vector<OpeningRow::Item> PlacedWithin(WallStretch room, std::vector<OpeningRow::Item> openings) {
    if (AreWithin(room, openings)) return openings;
    // They push each other, first to the right, then to the left.
    float edge = room.left;
    for (auto& each : openings) each.x = std::max(each.x, edge + each.length / 2), edge = each.Right();
    edge = room.right;
    for (auto& each : openings | std::views::reverse)
        each.x = std::min(each.x, edge - each.length / 2), edge = each.Left();
    if (AreWithin(room, openings)) return openings;
    // The row must start wide enough to hold what was pushed out of the room; only then are its
    // ends drawn in to the room's.
    WallStretch reached = room;
    for (const auto& each : openings)
        reached = {std::min(reached.left, each.Left()), std::max(reached.right, each.Right())};
    OpeningRow row(reached.left, reached.right, openings, {});
    row.SetEnds(room.left, room.right);
    // They came from several walls and lie in each other's way: they share what there is.
    if (!AreWithin(room, row.Openings())) row = SharedOut(room, openings);
    return row.Openings();
}

}  // namespace

// None if the opening has no controller at present or its parent isn't a wall's face.
WallFragmentsController* WallFragmentsController::Of(const Opening& opening) {
    const auto* shown = AbstractController::For<AbstractController>(&opening);
    auto* face = shown ? dynamic_cast<WallSideController*>(shown->Parent()) : nullptr;
    return face ? &face->Fragments() : nullptr;
}

// Indices into this order are shared by Row, LockedStretches and the methods that take an index,
// so they must not be kept once an opening has moved past another.
std::vector<Opening*> WallFragmentsController::InOrder() const {
    std::vector<Opening*> openings;
    for (Opening* opening : face_.Side().Openings()) openings.push_back(opening);
    std::sort(openings.begin(), openings.end(),
              [](const Opening* a, const Opening* b) { return a->Position().X < b->Position().X; });
    return openings;
}

int WallFragmentsController::IndexOf(const Opening& opening) const {
    const auto openings = InOrder();
    const auto found = std::find(openings.begin(), openings.end(), &opening);
    return found == openings.end() ? -1 : int(found - openings.begin());
}

// One more entry than there are openings, or none at all on a bare wall. The stretch between two
// is read from the left one's right lock, which works because SetLock sets both flags together.
std::vector<bool> WallFragmentsController::LockedStretches() const {
    std::vector<bool> locked;
    for (const Opening* opening : InOrder()) {
        if (locked.empty()) locked.push_back(opening->LockedLeft());
        locked.push_back(opening->LockedRight());
    }
    return locked;
}

// Its items stand in the same order as InOrder, which Apply depends on to match them up. The width
// is that of the hole, not of the item.
OpeningRow WallFragmentsController::Row() const {
    std::vector<OpeningRow::Item> items;
    for (const Opening* opening : InOrder()) {
        const WallHole hole = WallSideController::HoleOf(*opening);
        items.push_back({opening->Position().X, hole.right - hole.left, opening->Locked()});
    }
    WallStretch ends = face_.ExtentToCorner();
    // A door may also stand in the place of a hidden wall, beyond what one measures.
    if (const WallStretch seen = face_.Extent(); !items.empty()) {
        // The ends reach out only as far as the outermost opening, and no farther than what is
        // seen. With a corner at 0 and the face seen from -.5, a door that begins at -.3 moves the
        // left end to -.3, and one that begins at -.8 moves it to -.5.
        ends.left = std::min(ends.left, std::max(seen.left, items.front().Left()));
        ends.right = std::max(ends.right, std::min(seen.right, items.back().Right()));
    }
    return {ends.left, ends.right, std::move(items), LockedStretches()};
}

// Both lists must match entry by entry. Differences up to 1e-5 are not written, so that untouched
// openings don't change in the model.
void WallFragmentsController::Apply(const std::vector<Opening*>& openings, const std::vector<OpeningRow::Item>& items) {
    for (size_t i = 0; i < openings.size(); i++) {
        Opening& opening = *openings[i];
        const auto& item = items[i];
        const WallHole hole = WallSideController::HoleOf(opening);
        // The present scale is multiplied rather than replaced: a hole that goes from .8 to 1 m
        // gets 1.25 times its x scale, and a mirrored one stays mirrored. A hole without length is
        // skipped, as it can't be divided by.
        if (const float length = hole.right - hole.left; length > 0 && std::abs(length - item.length) > 1e-5f)
            opening.SetScale(opening.Scale() * Vec3(item.length / length, 1, 1));
        if (std::abs(opening.Position().X - item.x) > 1e-5f) opening.SetPosition({item.x, opening.Position().Y});
    }
}

// Joins openings that overlap along the wall but not in height, such as a window above a door, so
// that neither pushes the other aside. Those that really overlap remain separate and can be pushed
// apart.
std::vector<WallFragmentsController::Stack> WallFragmentsController::Stacks() const {
    std::vector<Stack> stacks;
    const auto openings = InOrder();
    const auto items = Row().Openings();
    for (size_t i = 0; i < items.size(); i++) {
        const auto isApart = [hole = WallSideController::HoleOf(*openings[i])](const Opening* other) {
            const WallHole its = WallSideController::HoleOf(*other);
            return hole.left > its.right - kSame || hole.right < its.left + kSame || hole.foot > its.top - kSame ||
                   hole.top < its.foot + kSame;
        };
        Stack* last = stacks.empty() ? nullptr : &stacks.back();
        // The new one must be clear of every member of the stack, not just of the last one added.
        if (!last || items[i].Left() > last->item.Right() - kSame || !std::ranges::all_of(last->openings, isApart)) {
            stacks.push_back({items[i], {openings[i]}});
            continue;
        }
        const float left = std::min(last->item.Left(), items[i].Left()),
                    right = std::max(last->item.Right(), items[i].Right());
        // The stack spans all its members and counts as locked as soon as one of them is.
        last->item = {(left + right) / 2, right - left, last->item.isLocked || items[i].isLocked};
        last->openings.push_back(openings[i]);
    }
    return stacks;
}

std::vector<OpeningRow::Item> WallFragmentsController::ItemsOf(const std::vector<Stack>& stacks) {
    std::vector<OpeningRow::Item> items;
    for (const Stack& each : stacks) items.push_back(each.item);
    return items;
}

// Members keep their places relative to the stack. If a stack of 2 m at x = 2 becomes 1 m at x =
// 3, an opening of 1 m at 1.5 comes to 3 - .5 * .5 = 2.75 and is .5 m wide.
void WallFragmentsController::Apply(const std::vector<Stack>& stacks, const std::vector<OpeningRow::Item>& items) {
    for (size_t i = 0; i < stacks.size(); i++) {
        const auto& [before, openings] = stacks[i];
        const float scale = before.length > 0 ? items[i].length / before.length : 1;
        std::vector<OpeningRow::Item> own;
        for (const Opening* opening : openings) {
            const WallHole hole = WallSideController::HoleOf(*opening);
            own.push_back({items[i].x + (opening->Position().X - before.x) * scale, (hole.right - hole.left) * scale});
        }
        Apply(openings, own);
    }
}

// The farthest that an opening reaches over either end, or 0 if all are inside. It measures
// against HoleExtent, which can end earlier than the row does.
float WallFragmentsController::BeyondWall(const OpeningRow& row) const {
    const WallStretch ends = face_.HoleExtent();
    float beyond = 0;
    for (const auto& each : row.Openings())
        beyond = std::max({beyond, ends.left - each.Left(), each.Right() - ends.right});
    return beyond;
}

// Tries the move on a copy and changes nothing, so callers can test several moves one after
// another.
bool WallFragmentsController::CanDragOpening(const Opening& opening, OpeningRow::Edges edges) const {
    const int index = IndexOf(opening);
    if (index < 0 || !Row().CanMove(index, edges)) return false;
    // At a corner the wall, or its opposite face, may end earlier. What reaches over that moves no farther out.
    OpeningRow row = Row();
    row.Move(index, edges);
    return BeyondWall(row) < kSame || (row.IsBroken() && BeyondWall(row) <= BeyondWall(Row()));
}

// Tries four ways in turn: move the opening whole, move it with its far edge stopped by the wall's
// end, move only the edge at the given side, and finally change the stretch on that side, which
// may need a longer or shorter wall. A negative side means the left edge.
void WallFragmentsController::DragOpening(Opening& opening, float by, int side) {
    const int index = IndexOf(opening);
    if (by == 0 || index < 0) return;
    OpeningRow row = Row();
    // The other edge goes along as far as there is wall.
    const WallStretch ends = face_.HoleExtent();
    const OpeningRow::Item& item = row.Openings()[size_t(index)];
    // How much of the way the wall leaves for the far edge. If the left edge goes .3 m to the
    // right and there is .1 m of wall beyond the right edge, that one moves .1 m and the opening
    // becomes .2 m narrower.
    const float free =
        by > 0 ? std::clamp(ends.right - item.Right(), 0.f, by) : std::clamp(ends.left - item.Left(), by, 0.f);
    const OpeningRow::Edges stretched{side < 0 ? by : 0, side > 0 ? by : 0},
        moved{side < 0 ? by : free, side > 0 ? by : free};
    const auto keepsWidths = [&] {
        OpeningRow next = row;
        next.Move(index, moved);
        return next.KeepsWidthsOf(row);
    };
    const bool isMoved = CanDragOpening(opening, moved) && keepsWidths();
    if (CanDragOpening(opening, {by, by})) {
        row.Move(index, {by, by});
    } else if (isMoved || CanDragOpening(opening, stretched)) {
        // Here the width may change, so its lock is noted for release. Side 0 stands for the
        // width, 1 and -1 for the stretches to the right and left.
        if (opening.Locked()) toRelease_.push_back({&opening, 0});
        row.Move(index, isMoved ? moved : stretched);
    } else {
        auto lengths = row.Lengths();
        // Stretches have even places in the list and openings odd ones: the opening with index 1
        // is at 3, with its left stretch at 2 and its right one at 4. Moving to the right
        // lengthens the left stretch but shortens the right one, hence the sign.
        const size_t stretch = size_t(side < 0 ? 2 * index : 2 * index + 2);
        lengths[stretch] = std::max(0.f, lengths[stretch] + (side < 0 ? by : -by));
        SetLengths(lengths);
        return;
    }
    Apply(row);
}

// Turns the new width and middle into the way that each edge goes. From 1 m at x = 2 to 1.4 m at
// 2.2, half and shift are both .2, so the left edge stays and the right one moves by .4. If that
// is impossible, the row looks for room by itself, and after that the wall is asked for another
// length.
bool WallFragmentsController::ResizeOpening(Opening& opening, float length, float x) {
    const int index = IndexOf(opening);
    if (index < 0) return false;
    OpeningRow row = Row();
    const OpeningRow::Item before = row.Openings()[size_t(index)];
    // Rounding can leave a tiny remainder for an edge that should stay; without this it would
    // count as moved.
    const auto exact = [](float by) { return std::abs(by) < 1e-4f ? 0 : by; };
    const float half = (length - before.length) / 2, shift = x - before.x;
    std::optional<OpeningRow::Edges> edges{{exact(shift - half), exact(shift + half)}};
    if (!CanDragOpening(opening, *edges)) {
        const WallStretch room = face_.HoleExtent();  // it may end before the corner
        row = OpeningRow(room.left, room.right, PlacedWithin(room, row.Openings()), LockedStretches());
        edges = row.Widened(index, length - before.length);
    }
    if (!edges) {
        // Starts again from the present row, because the one above may already hold shifted
        // openings.
        auto lengths = Row().Lengths();
        lengths[size_t(2 * index + 1)] = length;
        return SetLengths(lengths);
    }
    row.Move(index, *edges);
    // The other openings must not pay for this one with their widths.
    if (!row.KeepsWidthsOf(Row(), index)) return false;
    if (opening.Locked()) toRelease_.push_back({&opening, 0});
    Apply(row);
    return true;
}

// Takes stretches and openings alternately, from left to right. If they add up to another length
// than the row has, the wall must change first, and only then are the openings placed.
bool WallFragmentsController::SetLengths(const std::vector<float>& lengths) {
    const Ref<WallSide> side = &face_.Side();
    const OpeningRow before = Row();
    // The sum starts at minus the row's length, so only the difference is left: lengths of 4.5 m
    // in all for a row from 0 to 4 give .5.
    const float more = std::accumulate(lengths.begin(), lengths.end(), before.Left() - before.Right());
    const float own = face_.GetLength(WallSideController::Length);
    if (std::abs(more) > 1e-4f &&
        (IsHeldByRoom(face_) ||
         !WallController::TrySetLength(&face_.ParentWall()->GetWall(), own + more, face_.IsPrimaryLength(), nullptr)))
        return false;
    // The face is looked up again through its model, as another controller may show it after the
    // wall has changed. Without one the call fails.
    auto* now = AbstractController::For<WallSideController>(side.Get());
    return now && now->Fragments().Place(lengths);
}

// All checks come before Apply, so a refusal leaves the openings as they were. The number of
// lengths has to match the present row, or they would be assigned to the wrong parts.
bool WallFragmentsController::Place(const std::vector<float>& lengths) {
    OpeningRow row = Row();
    if (lengths.size() != row.Lengths().size()) return false;
    row.SetLengths(lengths);
    if (BeyondWall(row) >= kSame) return false;
    Apply(row);
    return true;
}

// Lets the openings follow when the ends of the face move, as if the row had been stretched or
// pressed together between them. The list of squeezed openings is emptied even if nothing moved,
// so it tells only about the latest call.
void WallFragmentsController::FollowEnds(WallStretch before, WallStretch now) {
    squeezed_.clear();
    const auto stacks = Stacks();
    if (stacks.empty() || (std::abs(now.left - before.left) < 1e-5f && std::abs(now.right - before.right) < 1e-5f))
        return;
    // Between stacks just the outer locks count: the left one of the first member, and the right
    // one of the last member of each stack.
    std::vector<bool> locked{stacks[0].openings.front()->LockedLeft()};
    for (const Stack& each : stacks) locked.push_back(each.openings.back()->LockedRight());
    // Towards a stretch that wasn't typed they also make way for the other face's corner.
    const WallStretch room = face_.HoleExtent();
    if (!locked.front()) now.left = std::max(now.left, room.left);
    if (!locked.back()) now.right = std::min(now.right, room.right);
    OpeningRow row(before.left, before.right, ItemsOf(stacks), std::move(locked));
    row.SetEnds(now.left, now.right);
    // Remembers locked openings whose stack changed its width, as their typed width no longer
    // holds. ReleaseLocks unlocks them if the user agrees.
    for (size_t i = 0; i < stacks.size(); i++)
        for (Opening* opening : stacks[i].openings)
            if (opening->Locked() && std::abs(row.Openings()[i].length - stacks[i].item.length) > 1e-4f)
                squeezed_.emplace_back(opening);
    Apply(stacks, row.Openings());
}

// True if they already fit, even when some are narrower than the least length. Otherwise each
// stack needs that length, since squeezing starts from it.
bool WallFragmentsController::HasRoom() const {
    const WallStretch room = face_.HoleExtent();
    const std::vector<OpeningRow::Item> openings = ItemsOf(Stacks());
    return AreWithin(room, openings) ||
           room.right - room.left >= ModelSettings::WallMinLength() * float(openings.size());
}

// On false nothing has been moved, and the caller has to deal with the lack of room.
bool WallFragmentsController::KeepWithin() {
    const WallStretch room = face_.HoleExtent();
    if (!HasRoom()) return false;
    const auto stacks = Stacks();
    Apply(stacks, PlacedWithin(room, ItemsOf(stacks)));
    return true;
}

// Distributes the openings over the given stretches of wall. Long openings above doors of several
// stretches are cut to one stretch first, then the openings that they met are settled, and finally
// all stacks choose a stretch. Once there are openings, at least one stretch must be given.
void WallFragmentsController::KeepBetween(const std::vector<WallStretch>& spaces) {
    // Doors on both sides of a partition stay there, and the long window above them ends at it.
    const auto itemIn = [](const Opening& opening, WallStretch space) {
        // The part of the opening inside the space. Without overlap its length is negative and
        // tells the distance: a hole from 2 to 3 and a space up to 1.5 give -.5. So spaceOf finds
        // the nearest space when none overlaps.
        const WallHole hole = WallSideController::HoleOf(opening);
        const float left = std::max(hole.left, space.left), right = std::min(hole.right, space.right);
        return OpeningRow::Item{(left + right) / 2, right - left};
    };
    const auto spaceOf = [&](const Opening* opening) {
        return std::ranges::max_element(spaces, {}, [&](WallStretch space) { return itemIn(*opening, space).length; });
    };
    const auto isAbove = [](const Opening* one, const Opening* other) {
        return WallSideController::HoleOf(*one).foot > WallSideController::HoleOf(*other).top - kSame;
    };
    const auto meets = [&](const Opening* one, const Opening* other) {
        const WallHole hole = WallSideController::HoleOf(*other);
        return (isAbove(one, other) || isAbove(other, one)) && itemIn(*one, {hole.left, hole.right}).length > kSame;
    };
    const auto openings = InOrder();
    // It spans a partition if, in more than one space, it lies above or below an opening that is
    // wholly inside that space.
    const auto isAcross = [&](const Opening* opening) {
        return std::ranges::count_if(spaces, [&](WallStretch space) {
                   return std::ranges::any_of(openings, [&](const Opening* other) {
                       const WallHole hole = WallSideController::HoleOf(*other);
                       return hole.left > space.left - kSame && hole.right < space.right + kSame &&
                              meets(opening, other);
                   });
               }) > 1;
    };
    // Both lists are complete before anything is moved, because the tests read the holes from the
    // model and would answer differently after the first Apply.
    std::vector<Opening*> across, below;
    std::ranges::copy_if(openings, std::back_inserter(across), isAcross);
    std::ranges::copy_if(openings, std::back_inserter(below), [&](const Opening* each) {
        return !isAcross(each) && std::ranges::any_of(across, [&](const Opening* other) { return meets(each, other); });
    });
    for (Opening* opening : across)
        if (const auto part = itemIn(*opening, *spaceOf(opening)); part.length >= ModelSettings::WallMinLength())
            Apply({opening}, {part});
    // A door at the partition itself comes beside it.
    for (auto space = spaces.begin(); space != spaces.end(); ++space) {
        std::vector<Opening*> own;
        std::vector<OpeningRow::Item> items;
        // The endless space makes itemIn return the whole hole, so the width is kept unless
        // PlacedWithin has to reduce it.
        for (Opening* each : below)
            if (spaceOf(each) == space) own.push_back(each), items.push_back(itemIn(*each, {-INFINITY, INFINITY}));
        if (!own.empty()) Apply(own, PlacedWithin(*space, items));
    }
    struct Group {
        float free;
        std::vector<Stack> stacks;
    };
    std::vector<Group> groups;
    for (const WallStretch space : spaces) groups.push_back({space.right - space.left});
    // Read anew, as the steps above have moved openings and may have changed which ones form a
    // stack.
    const auto stacks = Stacks();
    const auto items = ItemsOf(stacks);
    const auto groupOf = [&](const OpeningRow::Item& item) {
        const auto rank = [&](size_t i) {
            const float aside = std::max({spaces[i].left - item.x, item.x - spaces[i].right, 0.f});
            // Pairs compare their first part first and false sorts before true, so a space with
            // enough free length wins over a nearer one without. Among equals the smaller distance
            // counts: for a middle at 2.04, a space that ends at 2 is .04 away and one that begins
            // at 2.1 is .06 away.
            return std::pair(item.length > groups[i].free + kSame, aside);
        };
        size_t best = 0;
        for (size_t i = 1; i < spaces.size(); i++)
            if (rank(i) < rank(best)) best = i;
        return best;
    };
    // Those at the outer ends have the first choice: the others are nearer to the next stretch.
    std::vector<size_t> order(items.size()), chosen(items.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return std::abs(items[i].x); });
    for (const size_t i : order) chosen[i] = groupOf(items[i]), groups[chosen[i]].free -= items[i].length;
    // Goes through the stacks in wall order, not in the order of choice, because PlacedWithin
    // needs each group from left to right.
    for (size_t i = 0; i < stacks.size(); i++) groups[chosen[i]].stacks.push_back(stacks[i]);
    // A space too short for its stacks at their least length is left alone.
    for (size_t i = 0; i < spaces.size(); i++)
        if (spaces[i].right - spaces[i].left >= ModelSettings::WallMinLength() * float(groups[i].stacks.size()))
            Apply(groups[i].stacks, PlacedWithin(spaces[i], ItemsOf(groups[i].stacks)));
}

// ---- Locks -----------------------------------------------------------------------------------------------------

// The opposite face follows by itself (WallSyncController).
void WallFragmentsController::SetLock(Opening& opening, int side, bool isLocked) {
    const auto set = [isLocked](Opening& each, int where) {
        where > 0 ? each.SetLockedRight(isLocked) : each.SetLockedLeft(isLocked);
    };
    set(opening, side);
    // A stretch between two openings is stored in both, as the right lock of one and the left lock
    // of the other. Setting only one would leave them in disagreement.
    if (Opening* next = Beside(opening, side)) set(*next, -side);
}

// On a small screen the measures of short ones are hidden.
void WallFragmentsController::TellRefused(const Opening& opening, float by, float wider, int side,
                                          const char* text) const {
    // The second row is the same but without locked stretches, to find out whether the typed
    // lengths alone prevent the change. The stretch being edited is left out of the list; with
    // side 0 there is none, hence -1.
    const OpeningRow row = Row(), free(row.Left(), row.Right(), row.Openings(), {});
    const int index = IndexOf(opening), own = side == 0 ? -1 : index + (side > 0);
    std::vector<Caption> typed{"Wall"};
    const auto openings = InOrder();
    for (int i = 0; i <= row.Count(); i++)
        if (i != own && (i > 0 ? openings[size_t(i - 1)]->LockedRight() : openings[0]->LockedLeft()))
            typed.insert(typed.end(), {", ", Distance(row.StretchLength(i)).ToStringMeters({.full = true})});
    // The list begins with a caption, so it names a length only from the second entry on. If the
    // change would fail without locks too, the given text is shown instead.
    const bool isHeld = typed.size() > 1 && free.CanMove(index, {by, by}) && free.Widened(index, wider);
    NotificationBox::Show(isHeld ? I18n::Translate("#RoomSizeHeldBy", {I18n::Concat(typed)}) : Caption(text), true);
}

// None at either end of the row, and none for an opening that isn't on this face.
Opening* WallFragmentsController::Beside(const Opening& opening, int side) const {
    const auto openings = InOrder();
    const int index = IndexOf(opening), next = index + (side > 0 ? 1 : -1);
    return index < 0 || next < 0 || next >= int(openings.size()) ? nullptr : openings[size_t(next)];
}

// Stretch i lies between the openings i - 1 and i, so 0 and the number of openings are the outer
// ones. One entry is enough for both neighbours, since SetLock clears the other flag as well.
void WallFragmentsController::Release(int stretch) {
    const auto openings = InOrder();
    if (stretch > 0 && openings[size_t(stretch - 1)]->LockedRight())
        toRelease_.push_back({openings[size_t(stretch - 1)], 1});
    else if (stretch < int(openings.size()) && openings[size_t(stretch)]->LockedLeft())
        toRelease_.push_back({openings[size_t(stretch)], -1});
}

// The place where the opening stood tells which stretch is affected: with others at 1 and 4, one
// removed at 2.5 leaves stretch 1 between them.
void WallFragmentsController::Removed(float x) {
    const auto openings = InOrder();
    const auto next =
        std::find_if(openings.begin(), openings.end(), [x](const Opening* each) { return each->Position().X >= x; });
    Release(int(next - openings.begin()));
}

// The new opening divides a stretch, so a length typed for the whole no longer fits either part.
void WallFragmentsController::Added(const Opening& opening) {
    const int index = IndexOf(opening);
    if (index >= 0) Release(index), Release(index + 1);
}

// Must be called while the model still has the old size, as the new one is compared with it.
void WallFragmentsController::Resizing(const Opening& opening, float x, float length) {
    const int index = IndexOf(opening);
    if (index < 0) return;
    if (opening.Locked()) toRelease_.push_back({const_cast<Opening*>(&opening), 0});
    const OpeningRow::Item now = Row().Openings()[size_t(index)];
    // Assumes that one edge stays. Wider with the middle going left, or narrower with it going
    // right, means the left edge: from 1 m at 2 to .8 m at 2.1 the left edge goes from 1.5 to 1.7
    // and the right one stays at 2.5.
    const bool isLeftEdge = (x < now.x) != (length < now.length);
    Release(isLeftEdge ? index : index + 1);
}

// Each list is emptied as it is taken over, so a second call finds nothing to do. An opening may
// be gone by the time the user answers, hence the checks.
void WallFragmentsController::ReleaseLocks() {
    for (const auto& opening : std::exchange(squeezed_, {}))
        if (opening) opening->SetLocked(false);
    for (const Lock& lock : std::exchange(toRelease_, {})) {
        if (!lock.opening) continue;
        if (lock.side == 0) lock.opening->SetLocked(false);
        else SetLock(*lock.opening, lock.side, false);
    }
}

// Ends an edit of the level's walls. Without locks to release it commits at once; otherwise the
// transaction stays open until the user answers.
void WallFragmentsController::FinalizeFragments(const LevelController& level, bool isNew) {
    const Ref<HistoryManager> history = EditorHelper::OpenProject()->history;
    // Held weakly, because faces can disappear while the question is on the screen.
    std::vector<WeakRef<WallSideController>> locked;
    for (const Wall* wall : level.GetLevel().Walls())
        if (const auto* shown = AbstractController::For<WallController>(wall))
            for (WallSideController* face : {shown->Front(), shown->Back()})
                if (face && face->Fragments().HasLocksToRelease()) locked.emplace_back(face);
    if (locked.empty()) return history->CommitTransaction();

    // The number of steps is taken now, before the question appears, so that a refusal can tell
    // whether the edit has become a step since. Locks are released before the commit, which puts
    // both into one step.
    const auto answer = [=, steps = history->Count()](bool isAgreed) {
        return std::function<void()>([=] {
            // Whatever has closed it meanwhile has made a step of it, if it changes anything and wasn't undone.
            const bool isOpen = !history->TransactionClosed();
            for (const auto& face : locked)
                if (face) isAgreed ? face->Fragments().ReleaseLocks() : face->Fragments().KeepLocks();
            if (isOpen) isAgreed ? history->CommitTransaction() : history->CancelTransaction();
            else if (!isAgreed && history->Count() > steps) history->Undo();
        });
    };
    history->WaitForTransactionClose();
    const Caption question =
        isNew ? Caption(I18n::Translate("#RoomSizeHeldBy", {I18n::Translate("Wall")})) : "#UnlockOpening";
    MessageBox::Show({.title = question,
                      .buttons = {DialogButton("Continue", answer(true))},
                      .cancelButton = DialogButton("Cancel", answer(false))});
}

}  // namespace app
