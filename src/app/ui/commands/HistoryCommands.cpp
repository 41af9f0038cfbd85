/*
 * Undo and Redo share Init() and Click(), while virtual methods supply the test, the step and the
 * direction. The test runs at the start and whenever transactions finish, so Enabled() only reads
 * a stored answer.
 */
#include "app/ui/commands/HistoryCommands.h"

#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/Device.h"

namespace app {

void Undo::Init() {
    const Ref<Project> project = EditorHelper::OpenProject();
    SetEnabled(project && CanStep(*project->history));
    if (!project) return;
    // Weak, so that the handler does not itself keep the history alive.
    const WeakRef<HistoryManager> history = project->history;
    history->TransactionsFinished.Subscribe(*this, [this, history] { SetEnabled(history && CanStep(*history)); });
}

bool Undo::Visible() const {
    return Command::Visible() && !EditorHelper::RenderMode() &&
           (!EditorHelper::IsMeasuringMode() || EditorHelper::IsOpeningBlueprint());
}

bool Redo::Visible() const {
    return Command::Visible() && !EditorHelper::RenderMode() && (Device::IsTablet() || Enabled());
}

void Undo::Click() {
    if (Device::IsPortraitPhone()) Dialog::HideAllPopups();
    // The step captures `project` by reference, so it must run before Shown returns.
    if (const Ref<Project> project = EditorHelper::OpenProject()) Shown([&] { Step(*project->history); }, IsBack());
}

}  // namespace app
