#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Object.h"

namespace engine {

// Calls its handlers in the order they were added. A handler may add, remove or destroy anything meanwhile: one that
// was added during a raise waits for the next, one that was removed is no longer called. An exception reaches the
// raiser.
template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    [[nodiscard]] Subscription Subscribe(Handler handler) {
        auto entry = std::make_shared<Entry>();
        entry->handler = std::move(handler);
        if (handlers_.size() == handlers_.capacity()) Tidy();  // an event that is never raised mustn't grow for ever
        handlers_.push_back(entry);
        return Subscription(std::move(entry));
    }
    // The handler is removed when `owner` is destroyed.
    void Subscribe(Object& owner, Handler handler) { owner.Own(Subscribe(std::move(handler))); }

    void Raise(Args... args) {
        Tidy();
        if (handlers_.empty()) return;
        const auto snapshot = handlers_;
        for (const auto& entry : snapshot)
            if (entry->active) entry->handler(args...);
    }

    // Removes every handler.
    void Clear() {
        for (const auto& entry : handlers_) entry->active = false;
        handlers_.clear();
    }

    bool HasHandlers() const {
        for (const auto& entry : handlers_)
            if (entry->active) return true;
        return false;
    }

private:
    struct Entry : Subscription::Link {
        Handler handler;
    };
    void Tidy() {
        std::erase_if(handlers_, [](const auto& entry) { return !entry->active; });
    }
    std::vector<std::shared_ptr<Entry>> handlers_;
};

// What all hooks have in common: they are known by name, so that one can ask which of them nobody has filled.
class HookBase {
public:
    HookBase(const HookBase&) = delete;
    // The names of those that still give their harmless answer, sorted.
    static std::vector<std::string> Empty();

protected:
    explicit HookBase(const char* name);
    ~HookBase();

    bool isFilled_ = false;

private:
    const char* name_;
};

template <class Signature>
class Hook;

// Something that a lower storey asks of a higher one. Until the higher one fills it, it gives a harmless answer.
//
//     static inline auto& IsNavigating = *new Hook<bool()>("AppHooks::IsNavigating");
template <class Result, class... Args>
class Hook<Result(Args...)> : public HookBase {
public:
    using Function = std::function<Result(Args...)>;

    explicit Hook(const char* name) requires std::is_void_v<Result> || std::is_default_constructible_v<Result>
        : Hook(name, [](Args...) -> Result { return Result(); }) {}
    Hook(const char* name, Function harmless) : HookBase(name), harmless_(harmless), function_(std::move(harmless)) {}

    // An empty function brings back the harmless answer.
    void Set(Function function) {
        isFilled_ = bool(function);
        function_ = function ? std::move(function) : harmless_;
    }
    void Reset() { Set({}); }
    Result operator()(Args... args) const {
        const Function function = function_;  // it may be replaced while it runs
        return function(std::forward<Args>(args)...);
    }

private:
    Function harmless_, function_;
};

}  // namespace engine
