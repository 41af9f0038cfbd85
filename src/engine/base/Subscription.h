#pragma once

#include <memory>
#include <utility>

namespace engine {

// A place in an event, or a running routine, that ends with its Subscription.
class Subscription {
public:
    struct Link {
        virtual ~Link() = default;
        virtual void End() { active = false; }
        bool active = true;
    };

    Subscription() = default;
    explicit Subscription(std::shared_ptr<Link> link) : link_(std::move(link)) {}
    Subscription(Subscription&&) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept {
        std::swap(link_, other.link_);
        other.End();
        return *this;
    }
    ~Subscription() { End(); }

    void End() {
        if (const auto link = std::move(link_); link && link->active) link->End();
    }
    bool IsActive() const { return link_ && link_->active; }

private:
    std::shared_ptr<Link> link_;
};

}  // namespace engine
