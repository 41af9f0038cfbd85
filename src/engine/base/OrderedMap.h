/*
 * Keeps text keys and values as pairs in one vector and finds a key by walking it from the front,
 * so a lookup takes longer with each entry. Set looks first and then replaces in place or appends,
 * which keeps keys unique as long as nobody changes one while iterating.
 */
#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// A small dictionary by text that keeps the order in which its keys came. A replaced value keeps its place.
template <class Value>
class OrderedMap {
public:
    using Entry = std::pair<std::string, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) {
        // For a key given twice the later value wins at the first one's place: a=1, b=2, a=3 gives
        // a=3, b=2.
        for (const Entry& entry : entries) Set(entry.first, entry.second);
    }

    // nullptr for an unknown key.
    const Value* Find(std::string_view key) const {
        const auto found =
            std::find_if(entries_.begin(), entries_.end(), [&](const Entry& e) { return e.first == key; });
        // The pointer leads into the vector: adding or removing entries can invalidate it.
        return found == entries_.end() ? nullptr : &found->second;
    }
    // Without as_const this would call itself.
    Value* Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    // A default value for an unknown key.
    Value Get(std::string_view key) const {
        const Value* value = Find(key);
        return value ? *value : Value();
    }

    void Set(std::string_view key, Value value) {
        if (Value* old = Find(key)) *old = std::move(value);
        else entries_.emplace_back(std::string(key), std::move(value));
    }
    void Remove(std::string_view key) {
        std::erase_if(entries_, [&](const Entry& entry) { return entry.first == key; });
    }
    void Clear() { entries_.clear(); }

    int Count() const { return int(entries_.size()); }
    bool IsEmpty() const { return entries_.empty(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }
    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }

    // Order counts: the same pairs in another order are not equal.
    friend bool operator==(const OrderedMap&, const OrderedMap&) = default;

private:
    std::vector<Entry> entries_;
};

}  // namespace engine
