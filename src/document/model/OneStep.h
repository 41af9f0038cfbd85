#pragma once

#include "document/model/HistoryManager.h"

namespace document {

// All that changes while it lives is one undo step, or part of the one that is open.
class OneStep {
public:
    explicit OneStep(HistoryManager& history, HistoryManager::Place place = HistoryManager::Place::current())
        : OneStep(&history, place) {}
    ~OneStep() {
        if (history_ && !history_->TransactionClosed()) history_->CommitTransaction();
    }
    OneStep(const OneStep&) = delete;

    // Takes back its own changes, and no earlier ones.
    void RollBack() {
        if (history_) history_->RollBack(mark_);
    }

protected:
    // Without a history it does nothing.
    OneStep(Ref<HistoryManager> history, HistoryManager::Place place) : history_(std::move(history)) {
        if (history_) history_->OpenTransaction(false, false, place), mark_ = history_->Mark();
    }

private:
    const Ref<HistoryManager> history_;
    int mark_ = 0;
};

}  // namespace document
