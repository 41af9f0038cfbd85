#pragma once

#include <unordered_map>

#include "document/model/Building.h"
#include "document/model/HistoryManager.h"

namespace document {

// Writes every change of a building, and of everything in it, into the undo history. It follows objects that come and
// go.
class EventListener final : public Object {
public:
    EventListener(Ref<Building> building, Ref<HistoryManager> history);

private:
    struct Watch {
        int count = 0;  // an object that moves is for a moment in two places
        Subscription first, second;
    };

    // Domain objects and collections, with all their parts. Materials and other records are replaced as a whole.
    void Attach(const Ref<Object>& object);
    void Detach(const Ref<Object>& object);
    void Record(DomainObject& sender, const PropertyChange& change);
    void Record(DomainCollectionBase& sender, const CollectionChange& change);

    Ref<HistoryManager> history_;
    std::unordered_map<const Object*, Watch> watched_;
};

}  // namespace document
