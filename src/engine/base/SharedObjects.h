#pragma once

#include <map>

#include "engine/base/Object.h"

namespace engine {

// Objects that are made once for each key, and serve everybody as long as somebody holds them.
template <class Key, class T>
class SharedObjects {
public:
    // None when nobody holds it.
    Ref<T> Find(const Key& key) const {
        const auto known = objects_.find(key);
        return known == objects_.end() ? nullptr : known->second.Lock();
    }
    void Add(const Key& key, const Ref<T>& object) {
        // Those that nobody holds any more are forgotten, whenever the list has doubled.
        if (objects_.size() >= sweepAt_) {
            std::erase_if(objects_, [](const auto& each) { return !each.second; });
            sweepAt_ = 2 * objects_.size() + 64;
        }
        objects_[key] = object;
    }
    template <class Make>
    Ref<T> Get(const Key& key, const Make& make) {
        Ref<T> object = Find(key);
        if (!object) Add(key, object = make());
        return object;
    }

private:
    std::map<Key, WeakRef<T>> objects_;
    size_t sweepAt_ = 64;
};

}  // namespace engine
