#pragma once

#include "app/state/EditorHelper.h"
#include "document/model/HistoryManager.h"

namespace app {

// All that changes in the open project while it lives is one undo step, or a part of the step that is open already.
class OneStep {
public:
    OneStep() {
        if (const auto project = EditorHelper::OpenProject()) history_ = project->history;
        if (history_) history_->OpenTransaction(), mark_ = history_->Mark();
    }
    ~OneStep() {
        if (history_) history_->CommitTransaction();
    }
    OneStep(const OneStep&) = delete;

    // Takes back its own changes, and no earlier ones.
    void RollBack() {
        if (history_) history_->RollBack(mark_);
    }

private:
    Ref<HistoryManager> history_;
    int mark_ = 0;
};

}  // namespace app
