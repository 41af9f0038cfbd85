#pragma once

#include <functional>
#include <utility>

namespace engine {

// The application has ended: what it kept in PerRun goes, the newest first.
void EndRun();
// Once, when the run ends.
void WhenRunEnds(std::function<void()> end);

// A variable of the program whose value lives as long as one run of the application: made when it is first asked for,
// and made anew in the next run.
//
//     PerRun<std::map<std::string, Json>> pages;
//     if (pages->contains(address)) ...
template <class T>
class PerRun {
public:
    constexpr PerRun() = default;
    PerRun(const PerRun&) = delete;
    PerRun& operator=(T value) { return **this = std::move(value), *this; }

    T& operator*() {
        if (!value_) {
            value_ = new T();
            WhenRunEnds([this] { delete std::exchange(value_, nullptr); });
        }
        return *value_;
    }
    T* operator->() { return &**this; }
    operator T&() { return **this; }

private:
    T* value_ = nullptr;  // nobody takes it away when the program ends: others may still ask for it
};

}  // namespace engine
