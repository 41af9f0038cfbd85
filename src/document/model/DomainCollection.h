#pragma once

#include <vector>

#include "document/core/SerializableObjectBase.h"
#include "engine/base/Event.h"

namespace document {

// What happened to a collection. There are only additions and removals; clearing is one removal of all items.
struct CollectionChange {
    bool isAddition;
    std::vector<Ref<Object>> items;
    int index;  // of the first item; -1: added at the end, or everything removed
    friend bool operator==(const CollectionChange&, const CollectionChange&) = default;
};

// The untyped side of a collection, for those who follow or replay its changes.
class DomainCollectionBase : public Object {
public:
    // Raised after the items have changed.
    Event<DomainCollectionBase&, const CollectionChange&> CollectionChanged;

    int Count() const { return int(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    const std::vector<Ref<Object>>& Items() const { return items_; }
    // -1 when absent.
    int IndexOf(const Object* item) const;

    void AddItem(Ref<Object> item);
    // At or past the end it is added there.
    void InsertItem(int index, Ref<Object> item);
    // Takes out the first occurrence. False when there is none.
    bool RemoveItem(const Object* item);
    void RemoveAt(int index);
    void Clear();

protected:
    std::vector<Ref<Object>> items_;
};

// An observable list, such as the walls of a level. It may change while somebody walks over it.
template <class T>
class DomainCollection final : public DomainCollectionBase {
public:
    class Iterator {
    public:
        Iterator(const DomainCollection& collection, int index) : collection_(&collection), index_(index) {}
        T* operator*() const { return (*collection_)[index_]; }
        Iterator& operator++() {
            ++index_;
            return *this;
        }
        // The end moves with the list.
        bool operator!=(const Iterator&) const { return index_ < collection_->Count(); }

    private:
        const DomainCollection* collection_;
        int index_;
    };

    DomainCollection() = default;

    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, Count()}; }
    // nullptr beyond the ends.
    T* operator[](int index) const {
        return index >= 0 && index < Count() ? static_cast<T*>(items_[size_t(index)].Raw()) : nullptr;
    }

    void Add(const Ref<T>& item) { AddItem(item); }
    void Insert(int index, const Ref<T>& item) { InsertItem(index, item); }
    bool Remove(const Ref<T>& item) { return RemoveItem(item.Raw()); }
    // A removal, then an addition.
    void Replace(int index, const Ref<T>& item) {
        RemoveAt(index);
        InsertItem(index, item);
    }
    bool Contains(const Ref<T>& item) const { return IndexOf(item.Raw()) >= 0; }

    template <class Predicate>
    std::vector<Ref<T>> FindAll(Predicate&& predicate) const {
        std::vector<Ref<T>> found;
        for (T* item : *this)
            if (predicate(*item)) found.push_back(item);
        return found;
    }
};

// With a copy of each item.
template <class T>
Ref<DomainCollection<T>> Clone(const DomainCollection<T>& collection) {
    auto copy = Make<DomainCollection<T>>();
    for (T* item : collection) copy->Add(Clone(*item));
    return copy;
}

}  // namespace document
