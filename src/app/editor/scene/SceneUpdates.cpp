#include "app/editor/scene/SceneUpdates.h"

#include <algorithm>
#include <map>

#include "app/editor/scene/AbstractController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

using List = std::vector<Ref<AbstractController>>;

}  // namespace

struct SceneUpdates::State {
    std::map<int64_t, AbstractController*> all;  // by their number: parents before their children
    List dirty, toCheck, toMark;                 // a destroyed one reads as none
    bool hasViewChanged = false, isOrthographic = false;
    EditorHelper::View view = EditorHelper::View::None;
    WeakRef<SelectionManager> selection;
    Subscription selectionChanges, shownChanges, cameraMoves, roomMarkers, frames;

    State() {
        shownChanges = EditorHelper::ShownChanged.Subscribe([this] { hasViewChanged = true; });
        // In the plan one sees the same from everywhere.
        cameraMoves = EditorHelper::CameraMoved.Subscribe([this] { hasViewChanged |= !EditorHelper::Is2D(); });
        roomMarkers =
            EditorHelper::RoomMarkersChanged.Subscribe([this] { Mark(AbstractController::RoomMarkersChange); });
        frames = Frame::On(Frame::Phase::Late).Subscribe([this] {
            for (const auto& each : std::exchange(toMark, {}))
                if (each && std::exchange(each->isMarkerRefreshDue_, false) && EditorHelper::IsLoaded())
                    each->UpdateMarkers();
            Look();
        });
    }

    // Those that `applies` to, in order; they may come and go while the list is used.
    template <class Predicate>
    List Choose(const Predicate& applies) const {
        List chosen;
        for (const auto& [number, each] : all)
            if (applies(*each)) chosen.emplace_back(each);
        return chosen;
    }

    void Mark(int reasons) {
        if (!EditorHelper::IsLoaded()) return;
        for (const auto& each : Choose([=](const auto& c) { return (c.RefreshesMarkersWhen() & reasons) == reasons; }))
            if (each) each->UpdateMarkers();
    }

    void Look() {
        const Camera* camera = Camera::Main();
        hasViewChanged |= std::exchange(view, EditorHelper::CurrentView()) != view;
        if (camera) hasViewChanged |= std::exchange(isOrthographic, camera->isOrthographic) != isOrthographic;
        for (const auto& each : std::exchange(toCheck, {}))
            if (each && std::exchange(each->isCheckDue_, false)) each->UpdateVisibleState(true);
        if (std::exchange(hasViewChanged, false))
            for (const auto& each : Choose([](const auto&) { return true; }))
                if (each) each->UpdateVisibleState();
    }

    // Concerns only those that show what was or is selected.
    void Select(const SelectionChange& change) {
        const auto concerned = Choose([&](const AbstractController& each) {
            const auto domain = each.Domain();
            return each.IsSelected() ||
                   (domain && (domain == change.oldValue || domain == change.newValue || domain == change.clicked));
        });
        for (const auto& each :
             Choose([](const auto& c) { return c.RefreshesMarkersWhen() & AbstractController::SelectionChanges; }))
            each->UpdateMarkersLater();
        for (const auto& each : concerned)
            if (each && !each->IsDisposed()) each->SelectionChanged(change);
    }
};

SceneUpdates::State& SceneUpdates::Get() {
    static auto* state = new State();
    return *state;
}

void SceneUpdates::Add(AbstractController& controller) {
    State& state = Get();
    state.all[controller.number_] = &controller;
    if (SelectionManager* selection = EditorHelper::Selection(); selection != state.selection.Get()) {
        state.selection = selection;
        state.selectionChanges = selection ? selection->SelectionChanged.Subscribe(
                                                 [&state](const SelectionChange& change) { state.Select(change); })
                                           : Subscription();
    }
}

void SceneUpdates::Remove(AbstractController& controller) {
    Get().all.erase(controller.number_);
    if (controller.isDirty_) std::erase(Get().dirty, &controller);
}

void SceneUpdates::SetDirty(AbstractController& controller) { Get().dirty.emplace_back(&controller); }
void SceneUpdates::CheckVisibility(AbstractController& controller) { Get().toCheck.emplace_back(&controller); }
void SceneUpdates::RefreshMarkers(AbstractController& controller) { Get().toMark.emplace_back(&controller); }

void SceneUpdates::DomainUpdate() {
    // A redraw may make others dirty; the limit is for two that do so to each other for ever.
    for (int round = 0; round < 10 && !Get().dirty.empty(); round++) {
        List dirty = std::exchange(Get().dirty, {});
        std::sort(dirty.begin(), dirty.end(), [](const auto& a, const auto& b) { return a->number_ < b->number_; });
        for (const auto& each : dirty)
            if (each && std::exchange(each->isDirty_, false)) Guarded(ClassName(each), [&] { each->OnDomainUpdate(); });
    }
}

void SceneUpdates::UnitsChanged() { Get().Mark(AbstractController::SizesChange); }
void SceneUpdates::UpdateVisibility() { Get().Look(); }
int SceneUpdates::DirtyCount() { return int(Get().dirty.size()); }

}  // namespace app
