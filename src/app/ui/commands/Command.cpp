/*
 * Decides whether a command shows and reacts by joining its own switches with the answers of two
 * optional helper commands, and runs clicks that are made of plain functions. Disposing a command
 * passes on to its helpers; in debug mode, asking it afterwards throws.
 */
#include "app/ui/commands/Command.h"

#include <stdexcept>

#include "document/core/RunAsync.h"
#include "document/core/Settings.h"

namespace app {

using namespace document;

void Command::CheckDisposed() const {
    if (isDisposed_ && Settings::IsDebug()) throw std::logic_error(ClassName(*this) + " command is already disposed.");
}

bool Command::Visible() const {
    CheckDisposed();
    return visible_ && (!visibilityCommand || visibilityCommand->Visible());
}

bool Command::Enabled() const {
    CheckDisposed();
    // The helper's Visible() is asked, not its Enabled(), because that is where a
    // VisibilityCommand calls its function.
    return enabled_ && (!enabledStateCommand || enabledStateCommand->Visible());
}

void Command::Dispose() {
    isDisposed_ = true;
    if (visibilityCommand) visibilityCommand->Dispose();
    if (enabledStateCommand) enabledStateCommand->Dispose();
}

CustomActionCommand::CustomActionCommand(Action action, std::string logEventId, Action deleteAction, Action asyncAction)
    : logEventId_(std::move(logEventId)),
      action_(std::move(action)),
      deleteAction_(std::move(deleteAction)),
      asyncAction_(std::move(asyncAction)) {}

void CustomActionCommand::Click() {
    const Ref<CustomActionCommand> self = this;  // the action may end its button
    if (action_) action_();
    if (asyncAction_) StartRoutine(RoutineHost(), RunLater(self));
}

// The command is taken by value, so the routine's own reference keeps it alive until
// `asyncAction_` has run.
Routine CustomActionCommand::RunLater(Ref<CustomActionCommand> command) {
    for (int i = 0; i < 3; ++i) co_await EndOfFrame();
    command->asyncAction_();
}

void CustomActionCommand::Dispose() {
    if (deleteAction_) deleteAction_();
    Command::Dispose();
}

std::string CustomActionCommand::GetLogEventId() const {
    return logEventId_.empty() ? Command::GetLogEventId() : logEventId_;
}

}  // namespace app
