/*
 * Changes the list first and then raises one event, so that listeners see the new state and can
 * replay the step from the event alone.
 */
#include "document/model/DomainCollection.h"

#include <algorithm>

#include "document/core/ErrorHelper.h"
#include "engine/base/Numbers.h"

namespace document {

int DomainCollectionBase::IndexOf(const Object* item) const {
    // Compares by identity: an equal copy isn't found.
    const auto found = std::find_if(items_.begin(), items_.end(), [&](const auto& each) { return each.Raw() == item; });
    return found == items_.end() ? -1 : int(found - items_.begin());
}

void DomainCollectionBase::AddItem(Ref<Object> item) {
    items_.push_back(item);
    CollectionChanged.Raise(*this, {true, {std::move(item)}, -1});
}

void DomainCollectionBase::InsertItem(int index, Ref<Object> item) {
    // Going through AddItem makes the event carry -1, as for any addition at the end.
    if (index >= Count()) return AddItem(std::move(item));
    items_.insert(items_.begin() + index, item);
    CollectionChanged.Raise(*this, {true, {std::move(item)}, index});
}

bool DomainCollectionBase::RemoveItem(const Object* item) {
    const int index = IndexOf(item);
    if (index < 0) return false;
    RemoveAt(index);
    return true;
}

void DomainCollectionBase::RemoveAt(int index) {
    if (index < 0 || index >= Count()) {
        ErrorHelper::LogError(Concat("item index is greater than items count(RemoveAt), i:", index, ",c:", Count(),
                                     ",type: ", ClassName(*this)));
        return;
    }
    // This reference keeps the item alive past the erase, for the listeners.
    const Ref<Object> item = items_[size_t(index)];
    items_.erase(items_.begin() + index);
    CollectionChanged.Raise(*this, {false, {item}, index});
}

void DomainCollectionBase::Clear() {
    auto items = std::move(items_);
    // A vector that was moved from needn't be empty, and listeners must find it so. The event is
    // raised for an empty list too.
    items_.clear();
    CollectionChanged.Raise(*this, {false, std::move(items), -1});
}

}  // namespace document
