#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/base/Routine.h"

namespace app {

// Lets a routine wait for a call that answers by a callback.
//
//     Answer<int> count;
//     Count(count.Callback());
//     co_await count.Wait();
//     Show(*count);
template <class T>
class Answer {
public:
    std::function<void(const T&)> Callback() const {
        return [value = value_](const T& given) { value->emplace(given); };
    }
    engine::Routine Wait() const {
        while (!value_->has_value()) co_await engine::NextFrame();
    }
    const T& operator*() const { return **value_; }

private:
    std::shared_ptr<std::optional<T>> value_ = std::make_shared<std::optional<T>>();
};

}  // namespace app
