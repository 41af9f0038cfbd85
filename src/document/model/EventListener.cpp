/*
 * Feeds the undo history from the document's own events. The constructor stores the history, then
 * walks down from the building and subscribes to each object it reaches; from then on the events
 * drive the work. A property change opens its transaction before the value changes and is added
 * and committed after it, while a collection reports once and Record does all three steps. Both
 * Record methods also move the subscriptions along with what came or went.
 */
#include "document/model/EventListener.h"

namespace document {

EventListener::EventListener(Ref<Building> building, Ref<HistoryManager> history) : history_(std::move(history)) {
    Attach(building);
}

void EventListener::Attach(const Ref<Object>& object) {
    if (auto* changing = dynamic_cast<DomainObject*>(object.Get())) {
        Watch& watch = watched_[changing];
        // An object reached again only raises its count, so its changes are not recorded twice.
        // With two holders it stands at 2, and one Detach leaves it subscribed at 1.
        if (watch.count++) return;
        watch.first = changing->PropertyChanging.Subscribe(
            [this](DomainObject&, std::string_view) { history_->OpenTransaction(false, false, {}); });
        watch.second = changing->PropertyChanged.Subscribe(
            [this](DomainObject& sender, const PropertyChange& change) { Record(sender, change); });
        for (const Property& property : changing->Properties())
            if (property.isPart) Attach(std::get<Ref<Object>>(property.get(*changing)));
    } else if (auto* collection = dynamic_cast<DomainCollectionBase*>(object.Get())) {
        Watch& watch = watched_[collection];
        if (watch.count++) return;
        watch.first = collection->CollectionChanged.Subscribe(
            [this](DomainCollectionBase& sender, const CollectionChange& change) { Record(sender, change); });
        for (const auto& item : collection->Items()) Attach(item);
    }
}

void EventListener::Detach(const Ref<Object>& object) {
    const auto watch = watched_.find(object.Raw());
    // Parts are let go only with the object's last holder, as Attach counts them only for the
    // first.
    if (watch == watched_.end() || --watch->second.count > 0) return;
    watched_.erase(watch);
    if (const auto* changing = dynamic_cast<const DomainObject*>(object.Raw())) {
        for (const Property& property : changing->Properties())
            if (property.isPart) Detach(std::get<Ref<Object>>(property.get(*changing)));
    } else if (const auto* collection = dynamic_cast<const DomainCollectionBase*>(object.Raw())) {
        for (const auto& item : collection->Items()) Detach(item);
    }
}

void EventListener::Record(DomainObject& sender, const PropertyChange& change) {
    history_->Add({&sender, change});
    if (const auto* before = std::get_if<Ref<Object>>(&change.oldValue)) Detach(*before);
    if (const auto* after = std::get_if<Ref<Object>>(&change.newValue)) Attach(*after);
    history_->CommitTransaction({});
}

void EventListener::Record(DomainCollectionBase& sender, const CollectionChange& change) {
    history_->OpenTransaction(false, false, {});
    history_->Add({&sender, change});
    for (const auto& item : change.items) change.isAddition ? Attach(item) : Detach(item);
    history_->CommitTransaction({});
}

}  // namespace document
