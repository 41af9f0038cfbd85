#pragma once

#include <functional>
#include <map>
#include <queue>
#include <stdexcept>

namespace document {

// Values by priority, the lowest first; within one priority first in, first out.
template <class Priority, class Value, class Compare = std::less<Priority>>
class PriorityQueue {
public:
    explicit PriorityQueue(Compare compare = {}) : queues_(compare) {}

    void Enqueue(const Priority& priority, Value value) {
        queues_[priority].push(std::move(value));
        ++count_;
    }
    // The next one. Throws when the queue is empty.
    Value Dequeue() {
        const auto first = First(queues_);
        Value value = std::move(first->second.front());
        first->second.pop();
        if (first->second.empty()) queues_.erase(first);
        --count_;
        return value;
    }

    bool HasItems() const { return count_ > 0; }
    int Count() const { return count_; }

private:
    template <class Queues>
    static auto First(Queues& queues) {
        if (queues.empty()) throw std::logic_error("The queue is empty");
        return queues.begin();
    }

    std::map<Priority, std::queue<Value>, Compare> queues_;
    int count_ = 0;
};

}  // namespace document
