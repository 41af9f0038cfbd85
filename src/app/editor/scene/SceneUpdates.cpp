/*
 * Keeps a registry of the live controllers and passes each kind of change on to those it may
 * concern. Redraws, visibility checks and marker refreshes are collected in lists: DomainUpdate
 * empties the first, the late phase of the frame the other two. After a camera movement Look asks
 * just the controllers whose distance is used up, plus the watchers; if the view, the room, the
 * level or the plan has changed too, it asks all. The state holds plain pointers, so Remove has to
 * come before a controller is gone.
 */
#include "app/editor/scene/SceneUpdates.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include "app/editor/scene/AbstractController.h"
#include "app/editor/scene/FloorController.h"
#include "app/editor/scene/RoomLight.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

using List = std::vector<Ref<AbstractController>>;

// Controllers that wait until the camera has travelled so far.
class Waiting {
public:
    void Remove(const AbstractController& controller) {
        // The stored iterator leads straight to the entry in the queue, without a search. A
        // controller that doesn't wait is left alone.
        if (const auto entry = places_.extract(&controller)) queue_.erase(entry.mapped());
    }
    void Set(AbstractController& controller, double due) {
        Remove(controller);
        // An endless distance leaves the controller out of the queue, so its old entry is gone and
        // no new one takes its place.
        if (std::isfinite(due)) places_[&controller] = queue_.emplace(due, &controller);
    }
    // Entries stay in the queue: a controller is due again at each movement until it sets a new
    // distance or is removed. With entries at 2.5 and 4, a way of 3 finds only the first.
    void AddDue(double travelled, List& due) const {
        for (auto each = queue_.begin(); each != queue_.end() && each->first <= travelled + 1e-4; ++each)
            due.emplace_back(each->second);
    }

private:
    using Queue = std::multimap<double, AbstractController*>;
    Queue queue_;
    std::unordered_map<const AbstractController*, Queue::iterator> places_;
};

}  // namespace

struct SceneUpdates::State {
    std::map<int64_t, AbstractController*> all;       // by their number: parents before their children
    List dirty, toCheck, toMark;                      // a destroyed one reads as none
    std::map<int64_t, AbstractController*> watchers;  // of the camera itself: asked after each of its movements
    Waiting forAnyWay, forUprightWay;                 // the others
    bool hasViewChanged = false, hasCameraMoved = false, hasPlanChanged = false, isOrthographic = false;
    int changes = 0;
    WeakRef<Room> room, level;  // viewed when the camera last moved
    EditorHelper::View view = EditorHelper::View::None;
    WeakRef<SelectionManager> selection;
    Subscription selectionChanges, shownChanges, cameraMoves, roomMarkers, frames;

    State() {
        shownChanges = EditorHelper::ShownChanged.Subscribe([this] { hasViewChanged = true; });
        // In the plan one sees the same from everywhere.
        cameraMoves = EditorHelper::CameraMoved.Subscribe([this] { hasCameraMoved |= !EditorHelper::Is2D(); });
        roomMarkers =
            EditorHelper::RoomMarkersChanged.Subscribe([this] { Mark(AbstractController::RoomMarkersChange); });
        // The list is swapped out first, so a refresh that is requested during the loop waits for
        // the next frame. One that comes up while nothing is loaded is dropped, as its flag is
        // cleared before that test.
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
        // A copy, because the calls made on its members may add to `all` or erase from it.
        List chosen;
        for (const auto& [number, each] : all)
            if (applies(*each)) chosen.emplace_back(each);
        return chosen;
    }

    void Mark(int reasons) {
        if (!EditorHelper::IsLoaded()) return;
        // The mask must contain all bits of `reasons`, not just one of them.
        List due = Choose([=](const auto& c) { return (c.RefreshesMarkersWhen() & reasons) == reasons; });
        // Doorways take on their floors' finish.
        std::ranges::stable_partition(
            due, [](const auto& each) { return dynamic_cast<const FloorController*>(each.Get()) != nullptr; });
        for (const auto& each : due)
            if (each) each->UpdateMarkers();
    }

    void Look() {
        const Camera* camera = Camera::Main();
        hasViewChanged |= std::exchange(view, EditorHelper::CurrentView()) != view;
        if (camera) hasViewChanged |= std::exchange(isOrthographic, camera->isOrthographic) != isOrthographic;
        // Requested checks are done even if neither the view nor the camera has changed.
        for (const auto& each : std::exchange(toCheck, {}))
            if (each && std::exchange(each->isCheckDue_, false)) each->UpdateVisibleState(true);
        if (std::exchange(hasCameraMoved, false)) {
            const Ref<Room> viewedRoom = EditorHelper::ViewedRoom(), viewedLevel = EditorHelper::ViewedLevel();
            // A settled plan alone asks nobody here. It is remembered until the next camera
            // movement, which then asks all instead of relying on the distances.
            hasViewChanged |= hasPlanChanged || room.Get() != viewedRoom.Get() || level.Get() != viewedLevel.Get();
            room = viewedRoom.Get(), level = viewedLevel.Get();
            if (!hasViewChanged) return Ask(ConcernedByCamera());
        }
        if (!std::exchange(hasViewChanged, false)) return;
        hasPlanChanged = false;
        Ask(Choose([](const auto&) { return true; }));
    }

    List ConcernedByCamera() const {
        const Viewpoint::Way way = Viewpoint::Travelled();
        List due;
        forAnyWay.AddDue(way.any, due), forUprightWay.AddDue(way.upright, due);
        // A controller may be due in both queues. `unique` drops only neighbours, so the sort has
        // to come first; it also puts parents before their children.
        std::ranges::sort(due, {}, [](const auto& each) { return each->number_; });
        due.erase(std::unique(due.begin(), due.end()), due.end());
        // After those: what they show depends on their walls and ceilings.
        for (const auto& [number, each] : watchers) due.emplace_back(each);
        return due;
    }

    static void Ask(const List& controllers) {
        for (const auto& each : controllers)
            if (each) each->UpdateVisibleState();
    }

    // Concerns only those that show what was or is selected.
    void Select(const SelectionChange& change) {
        // Picked before anybody is told, so that IsSelected is read for all at the same moment.
        // The loop at the end passes over those disposed of meanwhile.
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
    // Made at first use, which also sets up the subscriptions, and never deleted: controllers can
    // still be removed while the program exits.
    static auto* state = new State();
    return *state;
}

void SceneUpdates::Add(AbstractController& controller) {
    State& state = Get();
    state.all[controller.number_] = &controller;
    if (!controller.AsksOnlyViewpoint()) state.watchers[controller.number_] = &controller;
    // A different selection manager is noticed when the next controller is added.
    if (SelectionManager* selection = EditorHelper::Selection(); selection != state.selection.Get()) {
        state.selection = selection;
        state.selectionChanges = selection ? selection->SelectionChanged.Subscribe(
                                                 [&state](const SelectionChange& change) { state.Select(change); })
                                           : Subscription();
    }
}

void SceneUpdates::Remove(AbstractController& controller) {
    Get().all.erase(controller.number_), Get().watchers.erase(controller.number_);
    Get().forAnyWay.Remove(controller), Get().forUprightWay.Remove(controller);
    // The sort in DomainUpdate reads number_ without a test, so a removed controller must not stay
    // in `dirty`. The loops over the other two lists test each entry.
    if (controller.isDirty_) std::erase(Get().dirty, &controller);
}

// These three don't look for duplicates. The loops clear the controller's flag at its first entry
// and skip entries without a flag, so it has to be set along with the call.
void SceneUpdates::SetDirty(AbstractController& controller) { Get().dirty.emplace_back(&controller); }
void SceneUpdates::CheckVisibility(AbstractController& controller) { Get().toCheck.emplace_back(&controller); }
void SceneUpdates::RefreshMarkers(AbstractController& controller) { Get().toMark.emplace_back(&controller); }

// Replaces both earlier limits. With 2 travelled and a slack of .5 the controller is due at 2.5;
// an infinite slack means that this way never makes it due.
void SceneUpdates::AskAgainAfter(AbstractController& controller, Viewpoint::Way slack) {
    const bool isEver = std::isfinite(slack.any) || std::isfinite(slack.upright);
    const Viewpoint::Way now = isEver ? Viewpoint::Travelled() : Viewpoint::Way();
    Get().forAnyWay.Set(controller, now.any + slack.any);
    Get().forUprightWay.Set(controller, now.upright + slack.upright);
}

void SceneUpdates::DomainUpdate() {
    Get().hasPlanChanged = true, Get().changes++;
    // A redraw may make others dirty; the limit is for two that do so to each other for ever.
    for (int round = 0; round < 10 && !Get().dirty.empty(); round++) {
        // Controllers that a redraw makes dirty land in the new list and get their turn in the
        // next round. What is left after ten rounds stays for the next DomainUpdate.
        List dirty = std::exchange(Get().dirty, {});
        std::sort(dirty.begin(), dirty.end(), [](const auto& a, const auto& b) { return a->number_ < b->number_; });
        for (const auto& each : dirty)
            if (each && std::exchange(each->isDirty_, false)) Guarded(ClassName(each), [&] { each->OnDomainUpdate(); });
    }
    // Once for all rounds, after the last redraw.
    RoomLight::UpdateReflections();
}

void SceneUpdates::UpdateVisibility() { Get().Look(); }
void SceneUpdates::UpdateAllVisibility() { Get().hasViewChanged = true, Get().Look(); }
void SceneUpdates::UpdateAllVisibilityLater() { Get().hasViewChanged = true; }
int SceneUpdates::Changes() { return Get().changes; }
int SceneUpdates::DirtyCount() { return int(Get().dirty.size()); }

}  // namespace app
