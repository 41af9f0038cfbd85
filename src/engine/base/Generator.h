#pragma once

#include <coroutine>
#include <exception>
#include <optional>
#include <utility>

namespace engine {

// A sequence whose values are worked out one by one, when they are asked for: a coroutine that returns Generator<T>.
//
//     Generator<int> Squares(int count) {
//         for (int i = 0; i < count; ++i) co_yield i * i;
//     }
//     for (auto squares = Squares(9); squares.Next();) Use(squares.Value());
//
// Parameters must be values, as with a Routine. An exception reaches the caller of Next() and ends the sequence.
template <class T>
class Generator {
public:
    struct promise_type {
        std::optional<T> value;
        std::exception_ptr exception;

        Generator get_return_object() { return Generator(Coroutine::from_promise(*this)); }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        std::suspend_always yield_value(T next) {
            value.emplace(std::move(next));
            return {};
        }
        void return_void() const {}
        void unhandled_exception() { exception = std::current_exception(); }
    };
    using Coroutine = std::coroutine_handle<promise_type>;

    Generator() = default;
    Generator(Generator&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}
    Generator& operator=(Generator&& other) noexcept {
        std::swap(coroutine_, other.coroutine_);
        return *this;
    }
    ~Generator() {
        if (coroutine_) coroutine_.destroy();
    }

    // Works out the next value; false at the end.
    bool Next() {
        if (!coroutine_ || coroutine_.done()) return false;
        coroutine_.resume();
        if (const auto exception = std::exchange(coroutine_.promise().exception, nullptr))
            std::rethrow_exception(exception);
        return !coroutine_.done();
    }
    T& Value() const { return *coroutine_.promise().value; }

private:
    explicit Generator(Coroutine coroutine) : coroutine_(coroutine) {}

    Coroutine coroutine_;
};

}  // namespace engine
