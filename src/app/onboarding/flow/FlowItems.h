#pragma once

#include <functional>
#include <optional>

#include "app/ui/commands/Command.h"
#include "engine/base/Event.h"

namespace app {

using namespace engine;

// One step of a hint script: something that is shown, or waited for. A runner starts it, asks now and then whether it
// is still active, and ends it, at the latest when it is no longer; it may be ended at any moment before.
//
// One that isn't active before its start waits aside until it is.
class BaseOnboardingFlowItem : public Object {
public:
    // `innerItem` is started, drawn and ended with this one, and keeps it active.
    explicit BaseOnboardingFlowItem(Ref<BaseOnboardingFlowItem> innerItem = nullptr)
        : innerItem_(std::move(innerItem)) {}

    virtual bool IsActive();
    virtual void StartHint();
    virtual void EndHint();
    // Once a frame while it is a runner's item: what it shows follows what it speaks of.
    virtual void GuiRepaint();
    bool Visible() const { return isActiveState_ == true; }

protected:
    std::optional<bool> isActiveState_;  // none before the start

private:
    Ref<BaseOnboardingFlowItem> innerItem_;
};

// Waits for as long as the condition has held whenever it was asked.
class WaitCustomCondition : public BaseOnboardingFlowItem {
public:
    explicit WaitCustomCondition(std::function<bool()> waitCondition) : waitCondition_(std::move(waitCondition)) {}
    bool IsActive() override;

private:
    std::function<bool()> waitCondition_;
    bool isOver_ = false;
};

// Until nothing floats above the screen.
class WaitPopupClosed final : public WaitCustomCondition {
public:
    WaitPopupClosed();
};

// Until the plan is left; with `inverse`, until it is shown.
class WaitExitCameraViewFlowItem final : public WaitCustomCondition {
public:
    explicit WaitExitCameraViewFlowItem(bool inverse = false);
};

class TimerFlowItem final : public WaitCustomCondition {
public:
    explicit TimerFlowItem(int milliseconds);
    void StartHint() override;

private:
    std::optional<double> startedAt_;
};

// Until a finger comes down.
class WaitTouchBeganFlowItem final : public WaitCustomCondition {
public:
    WaitTouchBeganFlowItem() : WaitCustomCondition([this] { return !hasCome_; }) {}
    void StartHint() override;

private:
    bool hasCome_ = false;
};

// Until a finger is lifted. Without `touchRequired` it only waits for one that is down.
class WaitTouchEndedFlowItem final : public WaitCustomCondition {
public:
    explicit WaitTouchEndedFlowItem(bool touchRequired)
        : WaitCustomCondition([this] { return !hasCome_; }), touchRequired_(touchRequired) {}
    void StartHint() override;

private:
    bool touchRequired_, hasCome_ = false;
};

// Clicks a command, and lasts as long as `waitUntil`.
class CommandFlowItem final : public BaseOnboardingFlowItem {
public:
    explicit CommandFlowItem(Ref<Command> command, Ref<BaseOnboardingFlowItem> waitUntil = nullptr)
        : BaseOnboardingFlowItem(std::move(waitUntil)), command_(std::move(command)) {}
    void StartHint() override;

private:
    Ref<Command> command_;
};

}  // namespace app
