#pragma once

#include <functional>
#include <string>

#include "document/core/Caption.h"
#include "engine/base/Routine.h"

namespace app {

using namespace engine;

// What stands behind a button, a menu row, a tab or a list.
//
// Whoever shows it asks Visible() and Enabled() once a frame, so both must be cheap and change nothing. On a click it
// logs GetLogEventId() and then calls Click(). Its owner calls Dispose() when it goes away.
class Command : public Object {
public:
    // The command's own switch, and `visibilityCommand` when there is one.
    virtual bool Visible() const;
    virtual void SetVisible(bool visible) { visible_ = visible; }
    // The command's own switch, and whether `enabledStateCommand` is visible.
    virtual bool Enabled() const;
    virtual void SetEnabled(bool enabled) { enabled_ = enabled; }
    virtual void Click() {}

    // In usage events: what was done, by default the class's name, and with what.
    virtual std::string GetLogEventId() const { return ClassName(*this); }
    virtual std::string GetLogEventLabel() const { return ""; }

    // Also disposes the two commands below.
    virtual void Dispose();
    bool IsDisposed() const { return isDisposed_; }

    Ref<Command> visibilityCommand, enabledStateCommand;

private:
    // In debug mode, whoever still asks a disposed command is told so.
    void CheckDisposed() const;

    bool visible_ = true, enabled_ = true, isDisposed_ = false;
};

// What a command can say about its button besides. Asked once a frame.
class ICaptionCommand {
public:
    virtual ~ICaptionCommand() = default;
    virtual document::Caption Caption() const = 0;
};
class IIconCommand {
public:
    virtual ~IIconCommand() = default;
    virtual std::string Icon() const = 0;  // empty: none
    virtual bool IconRotatingAnimation() const { return false; }
};
class ISelectableCommand {
public:
    virtual ~ISelectableCommand() = default;
    virtual bool Selected() const = 0;
};

// A command made of functions, each of which may be missing.
class CustomActionCommand : public Command {
public:
    using Action = std::function<void()>;

    explicit CustomActionCommand(Action action, std::string logEventId = "", Action deleteAction = nullptr,
                                 Action asyncAction = nullptr);
    // `action` at once; `asyncAction` when three more frames are drawn, so that the button's answer is seen before it.
    void Click() override;
    void Dispose() override;
    std::string GetLogEventId() const override;

private:
    static Routine RunLater(Ref<CustomActionCommand> command);

    std::string logEventId_;
    Action action_, deleteAction_, asyncAction_;
};

class SelectableActionCommand : public CustomActionCommand, public ISelectableCommand {
public:
    SelectableActionCommand(Action action, std::function<bool()> isSelected, std::string logEventId = "",
                            Action deleteAction = nullptr, Action asyncAction = nullptr)
        : CustomActionCommand(std::move(action), std::move(logEventId), std::move(deleteAction),
                              std::move(asyncAction)),
          isSelected_(std::move(isSelected)) {}
    bool Selected() const override { return isSelected_(); }

private:
    std::function<bool()> isSelected_;
};

// A question put in the place of another command's `visibilityCommand` or `enabledStateCommand`. Only the function
// counts.
class VisibilityCommand : public Command {
public:
    explicit VisibilityCommand(std::function<bool()> visible, bool enable = true) : visible_(std::move(visible)) {
        SetEnabled(enable);
    }
    bool Visible() const override { return visible_(); }

private:
    std::function<bool()> visible_;
};

}  // namespace app
