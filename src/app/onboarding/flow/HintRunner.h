#pragma once

#include <deque>
#include <vector>

#include "app/onboarding/flow/FlowItems.h"
#include "engine/base/Generator.h"

namespace app {

// Flow items, each worked out when its turn has come: so its conditions are those of that moment.
using Hints = Generator<Ref<BaseOnboardingFlowItem>>;

// Sequences of hints, to be played one after the other.
struct HintScript {
    std::deque<Hints> actions;

    HintScript& Add(Hints hints, bool first = false);
    HintScript& Add(Ref<BaseOnboardingFlowItem> hint, bool first = false);
};

// Plays scripts, one item at a time. A sequence that has begun is always played to its end.
class HintRunner {
public:
    // It comes before all that hasn't begun, and the item at hand is ended.
    void Run(HintScript script);
    // It comes last, and disturbs nothing.
    void Append(Hints hints);
    // Ends the item at hand, and forgets the sequences that haven't begun.
    void Stop();
    // Also forgets the one that has, and the items that wait aside.
    void Clear();

    // Goes on to the next item when this one has finished. At most one is started.
    void Update();
    const Ref<BaseOnboardingFlowItem>& ActiveItem() const { return activeItem_; }

private:
    void SetActiveItem(Ref<BaseOnboardingFlowItem> item);
    // None at the script's end.
    Ref<BaseOnboardingFlowItem> TakeNext();

    Ref<BaseOnboardingFlowItem> activeItem_;
    Hints begun_;
    std::deque<Hints> actions_;
    std::vector<Ref<BaseOnboardingFlowItem>> inactiveItems_;
};

}  // namespace app
