#pragma once

#include <unordered_map>

#include "app/editor/scene/Controllers.h"

namespace app {

// Keeps one controller for each item of a collection of the plan: it is there when the statement that adds the item
// ends, and disposed when the item is removed. Nobody adds or removes controllers by hand; change the collection.
//
//     openings_ = std::make_unique<CollectionController>(side.Openings(), Shown::Opening, *this);
//     for (OpeningController* each : openings_->All<OpeningController>()) ...
//
// AbstractController::For() finds the controller of one item without it.
class CollectionController {
public:
    // The controllers stand below `place`, or below their parent's wrapper.
    CollectionController(DomainCollectionBase& collection, Shown what, AbstractController& parent,
                         SceneObject* place = nullptr);
    // Disposes the controllers.
    ~CollectionController();
    CollectionController(const CollectionController&) = delete;

    // Raised when the controllers are in step again.
    Event<const CollectionChange&> CollectionChanged;

    int Count() const { return int(controllers_.size()); }
    // In the collection's order, without items whose controller couldn't be made.
    template <class T = AbstractController>
    std::vector<T*> All() const {
        std::vector<T*> all;
        for (const auto& item : collection_->Items())
            if (T* controller = Find<T>(item.Raw())) all.push_back(controller);
        return all;
    }
    // None for an item without a controller.
    template <class T = AbstractController>
    T* Find(const Object* item) const {
        const auto found = controllers_.find(item);
        return found == controllers_.end() ? nullptr : dynamic_cast<T*>(found->second.Get());
    }

private:
    void Add(const Ref<Object>& item);
    void Remove(const Object* item);

    Ref<DomainCollectionBase> collection_;
    Shown what_;
    WeakRef<AbstractController> parent_;
    WeakRef<SceneObject> place_;
    std::unordered_map<const Object*, Ref<AbstractController>> controllers_;
    Subscription changes_;
};

}  // namespace app
