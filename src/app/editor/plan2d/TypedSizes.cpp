#include "app/editor/plan2d/TypedSizes.h"

#include <algorithm>
#include <ranges>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/state/EditorHelper.h"

namespace app {

namespace {

bool IsSame(const TypedSizes::Size& a, const TypedSizes::Size& b) { return a.of == b.of && a.which == b.which; }

// No size depends on how a room is called.
bool OnlyNames(const HistoryCommand& step) {
    return std::ranges::all_of(step.Changes(), [](const PropertyChangeInfo& info) {
        const auto* change = std::get_if<PropertyChange>(&info.change);
        return !info.object || (change && (change->name == "RoomName" || change->name == "RoomType"));
    });
}

// On it no other size depends, and it moves no wall.
bool IsHeight(const TypedSizes::Size& size, const LevelController& level) { return size.of.Get() == &level.GetLevel(); }

bool Set(const TypedSizes::Size& size, LevelController& level, Ref<Room>& against) {
    const auto set = [&] { return size.set(against); };
    return IsHeight(size, level) ? set() : PlanLayout::TryTyped(level, set);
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
        for (const auto& step : history.Steps() | std::views::reverse)
            if (!isOpenTyped || (!add(step) && !OnlyNames(*step))) break;
        sizes.push_back(&none);
    }

    const Ref<Object> open;  // which that step forgets with its next change
    bool isOpenTyped;        // nothing else is in it
    const std::vector<Size> none;
    std::vector<std::shared_ptr<HistoryCommand>> steps;
    std::vector<const std::vector<Size>*> sizes;  // after each, and before all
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
        const bool isMistyped = old != sizes.end() && old->metres != size.metres && !IsHeight(size, level);
        std::vector<Size> corrected = sizes;
        if (old != sizes.end()) corrected[size_t(old - sizes.begin())] = size, sizes.erase(old);
        sizes.push_back(size);
        if (isMistyped && Correct(level, steps, corrected, size)) sizes = std::move(corrected);
        else if (!Set(size, level, against)) return false;
        if (steps.isOpenTyped) history.OpenStep()->SetOrigin(new TypedSizes(level.GetLevel(), std::move(sizes)));
        return true;
    });
    if (!isDone && history.OpenStep()) history.OpenStep()->SetOrigin(before);  // it holds what it held
    return isDone;
}

// Goes back to the last step before the mistake, and on from there.
bool TypedSizes::Correct(LevelController& level, const Steps& steps, const std::vector<Size>& sizes, const Size& size) {
    const auto isBefore = [&](const std::vector<Size>* each) {
        return each->size() < sizes.size() &&
               std::ranges::equal(*each, sizes | std::views::take(each->size()),
                                  [](const Size& a, const Size& b) { return IsSame(a, b) && a.metres == b.metres; });
    };
    const auto from = std::ranges::find_if(steps.sizes, isBefore);
    return PlanEdit::Try([&, corners = CornersOf(level)] {
        EditorHelper::OpenProject()->history->TakeBack({steps.steps.data(), size_t(from - steps.sizes.begin())});
        const size_t cornersBefore = CornersOf(level);
        const auto type = [&](const Size& each) {
            Ref<Room> against;
            return Set(each, level, against);
        };
        return std::ranges::all_of(sizes | std::views::drop((*from)->size()), type) &&
               std::abs(size.now() - size.metres) < PlanLayout::Exact &&
               // As long as others are wrong, too, a room may get a notch by it.
               CornersOf(level) <= std::max(corners, cornersBefore);
    });
}

}  // namespace app
