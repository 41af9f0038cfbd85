#pragma once

#include "document/model/HistoryManager.h"

namespace document {

// All that changes while it lives is one undo step, or part of the one that is open.
class OneStep {
public:
    explicit OneStep(HistoryManager& history, HistoryManager::Place place = HistoryManager::Place::current())
        : history_(&history) {
        history.OpenTransaction(false, false, place);
    }
    ~OneStep() {
        if (!history_->TransactionClosed()) history_->CommitTransaction();
    }
    OneStep(const OneStep&) = delete;

private:
    const Ref<HistoryManager> history_;
};

}  // namespace document
