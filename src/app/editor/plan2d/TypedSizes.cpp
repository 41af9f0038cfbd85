#include "app/editor/plan2d/TypedSizes.h"

#include <algorithm>
#include <ranges>

#include "app/editor/plan2d/LaterChanges.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/state/EditorHelper.h"

namespace app {

namespace {

bool IsSame(const TypedSizes::Size& a, const TypedSizes::Size& b) { return a.of == b.of && a.which == b.which; }
bool Has(const std::vector<TypedSizes::Size>& sizes, const TypedSizes::Size& size) {
    return std::ranges::any_of(sizes,
                               [&](const auto& each) { return IsSame(each, size) && each.metres == size.metres; });
}

// It is nearer to what was there before than the first one. Else it is another wish.
bool IsMistake(const TypedSizes::Size& typed, float now) {
    return std::abs(now - typed.before) < std::abs(typed.metres - typed.before);
}

// What was typed at a wall is its room's size, too, which may be all that has held: then a step has parted the wall
// from the room's other end. Rather both hold. False when they can't, though they miss each other by more than
// rounding.
bool RestoreWalls(const std::vector<PlanSpan>& typed, LevelController& level, Ref<Room>& against) {
    std::vector<PlanSpan> held = PlanSpan::Typed(level);
    const auto isHeld = [&](const PlanSpan& other) { return other.IsHeld(level); };
    for (const PlanSpan& each : typed) {
        if (!each.face || each.face->TypedLength() != each.typed ||
            std::ranges::count(held, each.face, &PlanSpan::face) > 0)
            continue;
        const auto now = each.Anew(level);
        // Of a wall that a step has cut, a short piece may be left.
        if (!now || now->typed != each.typed || std::abs(now->SettledLength() - each.typed) > PlanLayout::LongestStep)
            continue;
        const auto restore = [&] { return WallSizes::Restore({*now}) && std::ranges::all_of(held, isHeld); };
        if (PlanEdit::Try(restore)) {
            held = PlanSpan::Typed(level);
            continue;
        }
        const auto isRooms = [&](const PlanSpan& other) {
            return !other.face && other.room == each.room && other.typed == each.typed;
        };
        if (std::ranges::any_of(held, isRooms) && std::abs(now->SettledLength() - each.typed) > PlanLayout::Rounded)
            return against = each.room, false;
    }
    return true;
}

bool Set(const TypedSizes::Size& size, LevelController& level, Ref<Room>& against) {
    if (!size.isLength) return size.set(against);
    return PlanLayout::TryTyped(level, [&] {
        const std::vector<PlanSpan> typed = PlanSpan::Typed(level);
        return size.set(against) && RestoreWalls(typed, level, against);
    });
}

size_t CornersOf(const LevelController& level) {
    size_t corners = 0;
    for (const Room* room : level.GetLevel().Rooms())
        if (const auto* shown = AbstractController::For<AbstractRoomController>(room)) corners += shown->Shape().size();
    return corners;
}

}  // namespace

// Those at the end of the history that typed sizes of the level have made, the newest first. The open one may have got
// some before, such as a room's width before its length.
struct TypedSizes::Steps {
    using Step = std::shared_ptr<HistoryCommand>;

    Steps(const Level& level, const HistoryManager& history) : open(history.OpenStep()->Origin()) {
        const auto add = [&](const Step& step) {
            const auto* typed = dynamic_cast<const TypedSizes*>(step->Origin().Get());
            if (!typed || typed->level_ != &level) return false;
            steps.push_back(step), all.push_back(step), sizes.push_back(&typed->sizes_);
            return true;
        };
        isOpenTyped = history.OpenStep()->IsEmpty() || add(history.OpenStep());
        for (const auto& step : history.Steps() | std::views::reverse) {
            if (!isOpenTyped) break;
            if (add(step)) continue;
            if (!LaterChanges::AreAll(*step)) break;
            all.push_back(step);
        }
        sizes.push_back(&none);
    }

    // How many have to be taken back for these sizes.
    size_t CountSince(const std::vector<Size>& wanted) const {
        const auto areWanted = [&](const std::vector<Size>* typed) {
            return std::ranges::all_of(*typed, [&](const Size& each) { return Has(wanted, each); });
        };
        return size_t(std::ranges::find_if(sizes, areWanted) - sizes.begin());
    }
    // So many of them, and what came in between.
    std::span<const Step> AllOf(size_t count) const {
        if (count == 0) return {};
        return {all.begin(), std::ranges::find(all, steps[count - 1]) + 1};
    }
    // Something else was done before the next size was typed.
    bool IsFollowedByOthers(size_t step) const {
        return step == 0 || std::ranges::find(all, steps[step]) - std::ranges::find(all, steps[step - 1]) > 1;
    }
    LaterChanges LaterThan(size_t count) const {
        LaterChanges later;
        for (const Step& step : AllOf(count) | std::views::reverse)
            if (!std::ranges::count(steps, step)) later.Add(*step);
        return later;
    }

    const Ref<Object> open;  // which that step forgets with its next change
    bool isOpenTyped;        // nothing else is in it
    const std::vector<Size> none;
    std::vector<Step> steps, all;                 // with others between them
    std::vector<const std::vector<Size>*> sizes;  // after each, and before all
};

bool TypedSizes::Try(LevelController& level, const Size& size, Ref<Room>& against) {
    return EditorHelper::OpenProject() &&
           (PlanEdit::Try([&] { return TypeInstead(level, size, against); }) || Type(level, size, against));
}

bool TypedSizes::IsTyped(const LevelController& level, const Ref<Object>& of, int which) {
    return PlanEdit::Try([&] {  // within a step
        const Steps steps(level.GetLevel(), *EditorHelper::OpenProject()->history);
        return std::ranges::any_of(*steps.sizes.front(),
                                   [&](const Size& each) { return each.of == of && each.which == which; });
    });
}

// From how the plan was before the last size, whose furniture then is where it was, too: a correction would leave what
// was there, or came since, where that size has pushed it.
bool TypedSizes::TypeInstead(LevelController& level, const Size& size, Ref<Room>& against) {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const Steps steps(level.GetLevel(), history);
    std::vector<Size> sizes = *steps.sizes.front();
    const auto find = [&](auto& in) {
        return std::ranges::find_if(in, [&](const Size& each) { return IsSame(each, size); });
    };
    const auto last = find(sizes);
    if (last == sizes.end() || last->metres == size.metres || !size.isLength) return false;
    std::optional<Size> first;  // typed before that one, and no mistake
    for (size_t i = 0; i < steps.steps.size(); i++) {
        const auto found = find(*steps.sizes[i]);
        if (found == steps.sizes[i]->end()) break;
        if (found->metres == last->metres || !steps.IsFollowedByOthers(i) || IsMistake(*found, last->metres)) continue;
        first = *found;
        break;
    }
    if (first ? first->metres == size.metres : IsMistake(*last, size.metres)) return false;  // a correction is exact
    *last = size;
    if (!steps.LaterThan(steps.CountSince(sizes)).IsFurnishing()) return false;
    if (first) *last = *first;
    else sizes.erase(last);
    Ref<Object> origin;  // which the step forgets when things are moved along
    const auto type = [&] {
        if (steps.isOpenTyped) history.OpenStep()->SetOrigin(new TypedSizes(level.GetLevel(), sizes));
        if (!Type(level, size, against)) return false;
        origin = history.OpenStep()->Origin();
        return true;
    };
    if (!Correct(level, steps, sizes, size, type)) return false;
    if (steps.isOpenTyped) history.OpenStep()->SetOrigin(origin);
    return true;
}

bool TypedSizes::Type(LevelController& level, const Size& size, Ref<Room>& against) {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    return PlanEdit::Try([&] {
        const Steps steps(level.GetLevel(), history);
        std::vector<Size> sizes = *steps.sizes.front();
        const auto old = std::ranges::find_if(sizes, [&](const Size& each) { return IsSame(each, size); });
        const bool isAnother = old != sizes.end() && old->metres != size.metres && size.isLength;
        const bool isMistake = isAnother && IsMistake(*old, size.metres);
        Size typed = size;
        typed.before = old == sizes.end() ? size.now() : old->before;
        std::vector<Size> corrected = sizes;
        if (old != sizes.end()) corrected[size_t(old - sizes.begin())] = typed, sizes.erase(old);
        sizes.push_back(typed);
        const auto set = [&] { return Set(size, level, against); };
        const auto correct = [&] {
            if (!isAnother || !Correct(level, steps, corrected, size)) return false;
            sizes = corrected;
            return true;
        };
        const LaterChanges later = isAnother ? steps.LaterThan(steps.CountSince(corrected)) : LaterChanges();
        const bool isWish = later.IsFurnishing() && !isMistake;
        if (isWish ? !set() && !correct() : !correct() && !set()) return false;
        if (steps.isOpenTyped) history.OpenStep()->SetOrigin(new TypedSizes(level.GetLevel(), std::move(sizes)));
        return true;
    });
}

// Goes back to the last step before the mistake, and on from there. What else was changed since then stays.
bool TypedSizes::Correct(LevelController& level, const Steps& steps, std::vector<Size>& sizes, const Size& size,
                         const std::function<bool()>& finish) {
    const size_t count = steps.CountSince(sizes);
    return PlanEdit::Try([&, corners = CornersOf(level)] {
        LaterChanges later = steps.LaterThan(count);
        later.TakeBack({steps.steps.data(), count}, steps.AllOf(count), level);
        const size_t cornersBefore = CornersOf(level);
        const auto type = [&](const Size& each) {
            Ref<Room> against;
            return Set(each, level, against);
        };
        const auto isSet = [&](const Size& each) {
            return std::ranges::any_of(*steps.sizes[count], [&](const Size& was) {
                return IsSame(was, each) && was.metres == each.metres && was.at == each.at;
            });
        };
        // Thicknesses first: then no length has to be looked after meanwhile.
        const std::ranges::subrange anew = std::ranges::stable_partition(sizes, isSet);
        std::ranges::stable_partition(anew, std::logical_not(), &Size::isLength);
        if (!std::ranges::all_of(anew, type)) return false;
        // As long as others are wrong, too, a room may get a notch by it. Thicknesses may need some.
        const bool hasNotch = CornersOf(level) > std::max(corners, cornersBefore);
        if ((hasNotch && std::ranges::all_of(anew, &Size::isLength)) || (finish && !finish())) return false;
        later.MoveItemsAlong(level);
        const float now = size.now();
        return std::abs(now - size.metres) < PlanLayout::Exact ||
               (size.isLength && PlanSpan::IsReadAs(now, size.metres));
    });
}

}  // namespace app
