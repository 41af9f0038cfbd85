#include "app/editor/plan2d/TypedSizes.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/WallsBefore.h"
#include "app/state/EditorHelper.h"

namespace app {

namespace {

bool IsSame(const TypedSizes::Size& a, const TypedSizes::Size& b) { return a.of == b.of && a.which == b.which; }
bool IsEqual(const TypedSizes::Size& a, const TypedSizes::Size& b) { return IsSame(a, b) && a.metres == b.metres; }

// Nobody wants a furnished room to be twice as long, or half.
bool IsSlip(float before, float now) { return std::max(before, now) > 2 * std::min(before, now); }

// Of furniture, a door or a window.
bool IsItems(const PropertyChangeInfo& info) {
    const auto isItem = [](const Ref<Object>& each) {
        return each.As<Furniture>() && !each.As<Wall>() && !each.As<Plinth>();
    };
    const auto* change = std::get_if<CollectionChange>(&info.change);
    return change ? std::ranges::all_of(change->items, isItem) : isItem(info.object);
}

// No size depends on it.
bool IsAside(const PropertyChangeInfo& info) {
    const auto* change = std::get_if<PropertyChange>(&info.change);
    return !info.object || IsItems(info) ||
           (change && (change->name == "RoomName" || change->name == "RoomType" || change->name == "Material"));
}

bool Set(const TypedSizes::Size& size, LevelController& level, Ref<Room>& against) {
    const auto set = [&] { return size.set(against); };
    return size.isLength ? PlanLayout::TryTyped(level, set) : set();
}

// Changes between typed sizes, which stay when these are taken back.
struct Others {
    void Add(const HistoryCommand& step) {
        for (const PropertyChangeInfo& info : step.Changes()) {
            haveItems |= info.object && IsItems(info), havePaint |= bool(info.object.As<WallSide>());
            if (const auto* change = std::get_if<PropertyChange>(&info.change))
                properties.emplace(info.object.Raw(), change->name);
        }
    }
    bool Hold(const PropertyChangeInfo& info) const {
        const auto* change = std::get_if<PropertyChange>(&info.change);
        return (haveItems && IsItems(info)) || (change && properties.contains({info.object.Raw(), change->name}));
    }

    bool haveItems = false, havePaint = false;  // of furniture; on walls
    std::set<std::pair<const Object*, std::string_view>> properties;
};

size_t ItemsOn(const Level& level) {
    const auto isPlinth = [](const Ref<Furniture>& each) { return bool(each.As<Plinth>()); };
    const auto all = ProjectHelper::FindAllFurniture(level);
    return all.size() - size_t(std::ranges::count_if(all, isPlinth));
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
    Steps(const Level& level, const HistoryManager& history) : open(history.OpenStep()->Origin()) {
        const auto add = [&](const std::shared_ptr<HistoryCommand>& step) {
            const auto* typed = dynamic_cast<const TypedSizes*>(step->Origin().Get());
            if (!typed || typed->level_ != &level) return false;
            steps.push_back(step), sizes.push_back(&typed->sizes_);
            return true;
        };
        isOpenTyped = history.OpenStep()->IsEmpty() || add(history.OpenStep());
        for (const auto& step : history.Steps() | std::views::reverse) {
            if (!isOpenTyped) break;
            if (add(step)) continue;
            if (!std::ranges::all_of(step->Changes(), IsAside)) break;
            between.emplace_back(steps.size(), step);
        }
        sizes.push_back(&none);
    }

    // How many have to be taken back for these sizes.
    size_t CountSince(const std::vector<Size>& wanted) const {
        const auto areFirst = [&](const std::vector<Size>* each) {
            return each->size() < wanted.size() &&
                   std::ranges::equal(*each, wanted | std::views::take(each->size()), IsEqual);
        };
        return size_t(std::ranges::find_if(sizes, areFirst) - sizes.begin());
    }
    Others OthersSince(size_t count) const {
        Others others;
        for (const auto& [after, step] : between)
            if (after < count) others.Add(*step);
        return others;
    }

    const Ref<Object> open;  // which that step forgets with its next change
    bool isOpenTyped;        // nothing else is in it
    const std::vector<Size> none;
    std::vector<std::shared_ptr<HistoryCommand>> steps;
    std::vector<const std::vector<Size>*> sizes;  // after each, and before all
    // Others that came after all but so many of them.
    std::vector<std::pair<size_t, std::shared_ptr<HistoryCommand>>> between;
};

bool TypedSizes::Try(LevelController& level, const Size& size, Ref<Room>& against) {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project) return false;
    HistoryManager& history = *project->history;
    const Ref<Object> before = history.OpenStep() ? history.OpenStep()->Origin() : nullptr;
    const bool isDone = PlanEdit::Try([&] {
        const Steps steps(level.GetLevel(), history);
        std::vector<Size> sizes = *steps.sizes.front();
        const auto old = std::ranges::find_if(sizes, [&](const Size& each) { return IsSame(each, size); });
        const bool isMistyped = old != sizes.end() && old->metres != size.metres && size.isLength;
        const bool isSlip = isMistyped && IsSlip(old->metres, size.metres);
        std::vector<Size> corrected = sizes;
        if (old != sizes.end()) corrected[size_t(old - sizes.begin())] = size, sizes.erase(old);
        sizes.push_back(size);
        const auto set = [&] { return Set(size, level, against); };
        const auto correct = [&] {
            if (!isMistyped || !Correct(level, steps, corrected, size)) return false;
            sizes = corrected;
            return true;
        };
        const bool isWish = isMistyped && !isSlip && steps.OthersSince(steps.CountSince(corrected)).haveItems;
        if (isWish ? !set() && !correct() : !correct() && !set()) return false;
        if (steps.isOpenTyped) history.OpenStep()->SetOrigin(new TypedSizes(level.GetLevel(), std::move(sizes)));
        return true;
    });
    if (!isDone && history.OpenStep()) history.OpenStep()->SetOrigin(before);  // it holds what it held
    return isDone;
}

// Goes back to the last step before the mistake, and on from there. What else was changed since then stays.
bool TypedSizes::Correct(LevelController& level, const Steps& steps, const std::vector<Size>& sizes, const Size& size) {
    const size_t count = steps.CountSince(sizes);
    const Others others = steps.OthersSince(count);
    return PlanEdit::Try([&, corners = CornersOf(level)] {
        // Its furniture follows to where the walls had been, and then goes to where they are at last.
        std::optional<WallsBefore> first, last;
        if (others.haveItems) first.emplace(level), last.emplace(level);
        const auto& walls = level.GetLevel().Walls();
        const auto wallsBefore = walls.Items();
        const size_t items = ItemsOn(level.GetLevel());
        EditorHelper::OpenProject()->history->TakeBack({steps.steps.data(), count},
                                                       [&](const auto& info) { return others.Hold(info); });
        // Some were on walls that only the mistake has made.
        if (ItemsOn(level.GetLevel()) != items || (others.havePaint && walls.Items() != wallsBefore)) return false;
        if (first) first->MoveFurniture(true);
        const size_t cornersBefore = CornersOf(level);
        const auto type = [&](const Size& each) {
            Ref<Room> against;
            return Set(each, level, against);
        };
        if (!std::ranges::all_of(sizes | std::views::drop(steps.sizes[count]->size()), type)) return false;
        if (last) last->MoveFurniture();
        return std::abs(size.now() - size.metres) < PlanLayout::Exact &&
               // As long as others are wrong, too, a room may get a notch by it.
               CornersOf(level) <= std::max(corners, cornersBefore);
    });
}

}  // namespace app
