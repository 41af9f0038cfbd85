/*
 * Plays items from a queue of sequences that are worked out lazily. Update keeps the active item
 * while it lasts, then prefers one that was set aside and has become active, then goes on with the
 * sequence begun, and last with the queue. SetActiveItem does all starting and ending.
 */
#include "app/onboarding/flow/HintRunner.h"

namespace app {

namespace {

Hints Only(Ref<BaseOnboardingFlowItem> hint) { co_yield hint; }

}  // namespace

HintScript& HintScript::Add(Hints hints, bool first) {
    actions.insert(first ? actions.begin() : actions.end(), std::move(hints));
    return *this;
}

HintScript& HintScript::Add(Ref<BaseOnboardingFlowItem> hint, bool first) { return Add(Only(std::move(hint)), first); }

void HintRunner::Run(HintScript script) {
    // The script goes in as a block and keeps its order: [A, B] before a queue of [C] gives [A, B,
    // C]. A sequence already begun still goes first.
    actions_.insert(actions_.begin(), std::move_iterator(script.actions.begin()),
                    std::move_iterator(script.actions.end()));
    SetActiveItem(nullptr);
}

void HintRunner::Append(Hints hints) { actions_.push_back(std::move(hints)); }

void HintRunner::Stop() {
    SetActiveItem(nullptr);
    actions_.clear();
}

void HintRunner::Clear() {
    Stop();
    begun_ = {};
    inactiveItems_.clear();
}

void HintRunner::SetActiveItem(Ref<BaseOnboardingFlowItem> item) {
    // The member is emptied before EndHint and filled before StartHint, so a call back into the
    // runner doesn't meet the old item.
    if (const auto before = std::exchange(activeItem_, nullptr)) before->EndHint();
    activeItem_ = item;
    if (item) item->StartHint();
}

Ref<BaseOnboardingFlowItem> HintRunner::TakeNext() {
    while (true) {
        // A sequence may yield null for a hint that doesn't apply; it is skipped.
        while (begun_.Next())
            if (begun_.Value()) return begun_.Value();
        begun_ = {};
        if (actions_.empty()) return nullptr;
        begun_ = std::move(actions_.front());
        actions_.pop_front();
    }
}

void HintRunner::Update() {
    if (const auto item = activeItem_; item && item->IsActive()) return;
    std::erase(inactiveItems_, nullptr);
    // Walks over a copy, because the list itself is changed inside the loop.
    for (const auto& item : std::vector(inactiveItems_)) {
        if (!item->IsActive()) continue;
        std::erase(inactiveItems_, item);
        return SetActiveItem(item);
    }
    while (const auto item = TakeNext()) {
        if (item->IsActive()) return SetActiveItem(item);
        inactiveItems_.push_back(item);
    }
    SetActiveItem(nullptr);
}

}  // namespace app
