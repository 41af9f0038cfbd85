/*
 * Mirrors a collection of the plan as a map from item to controller. The constructor subscribes
 * and then adds the items already there; after that each change updates the map before
 * CollectionChanged is raised, so listeners find both in step.
 */
#include "app/editor/scene/CollectionController.h"

#include "document/core/ErrorHelper.h"

namespace app {

CollectionController::CollectionController(DomainCollectionBase& collection, Shown what, AbstractController& parent,
                                           SceneObject* place)
    : collection_(&collection), what_(what), parent_(&parent), place_(place ? place : &parent.Owner()) {
    changes_ = collection.CollectionChanged.Subscribe([this](DomainCollectionBase&, const CollectionChange& change) {
        for (const auto& item : change.items) change.isAddition ? Add(item) : Remove(item.Raw());
        CollectionChanged.Raise(change);
    });
    const auto items = collection.Items();
    for (const auto& item : items) Add(item);
}

CollectionController::~CollectionController() {
    changes_.End();
    // The map is emptied before the first Dispose(), so a lookup made meanwhile finds nothing.
    for (const auto& [item, controller] : std::exchange(controllers_, {}))
        if (controller) controller->Dispose();
}

void CollectionController::Add(const Ref<Object>& item) {
    if (controllers_.contains(item.Raw())) {
        ErrorHelper::LogError(Concat("Two controllers for one ", ClassName(item)));
        return;
    }
    // An item that gets no controller has no entry, and Count() leaves it out.
    if (auto controller = Controllers::Create(what_, item.As<DomainObject>(), place_.Get(), parent_.Get()))
        controllers_[item.Raw()] = std::move(controller);
}

void CollectionController::Remove(const Object* item) {
    const auto found = controllers_.find(item);
    if (found == controllers_.end()) return;
    // Keeps the controller alive past the erase, so it is already out of the map when disposed.
    const Ref<AbstractController> controller = std::move(found->second);
    controllers_.erase(found);
    if (controller) controller->Dispose();
}

}  // namespace app
