#pragma once

#include <map>

#include "engine/base/Object.h"

namespace engine {

// Objects that are made once for each key, and serve everybody as long as somebody holds them.
template <class Key, class T>
class SharedObjects {
public:
    template <class Make>
    Ref<T> Get(const Key& key, const Make& make) {
        if (const auto known = objects_.find(key); known != objects_.end() && known->second)
            return known->second.Lock();
        // Those that nobody holds any more are forgotten, whenever the list has doubled.
        if (objects_.size() >= sweepAt_) {
            std::erase_if(objects_, [](const auto& each) { return !each.second; });
            sweepAt_ = 2 * objects_.size() + 64;
        }
        const Ref<T> made = make();
        objects_[key] = made;
        return made;
    }

private:
    std::map<Key, WeakRef<T>> objects_;
    size_t sweepAt_ = 64;
};

}  // namespace engine
