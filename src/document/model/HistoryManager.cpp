/*
 * Gathers recorded changes into steps and moves these between an undo and a redo stack. Changes
 * arrive through Add and go to the open step while level_ is above zero, or else become a step of
 * their own; the outermost commit pushes the open one. What replays or takes back changes runs
 * inside Locked, where transactions can't be opened or closed and Add drops what it gets, unless
 * forGood_ is set. Announce then tells the listeners.
 */
#include "document/model/HistoryManager.h"

#include "document/core/ErrorHelper.h"

namespace document {

void HistoryManager::OpenTransaction(bool isOpened, bool isFragile, Place place) {
    if (IsLocked()) return;
    isOpened_ |= isOpened;
    isFragile_ |= isFragile;
    if (!current_) current_ = std::make_shared<HistoryCommand>();
    ++level_;
    if (!isFragile_ && place.line()) current_->whereOpen.push_back(place);
}

void HistoryManager::CommitTransaction(Place place) {
    if (IsLocked()) return;
    if (level_ == 0) return ErrorHelper::LogError("transaction is already committed");
    if (!isFragile_ && place.line()) current_->whereCommit.push_back(place);
    if (--level_ > 0) {
        if (isOpened_) Announce();
        return;
    }
    isOpened_ = isFragile_ = false;
    // Taken out before anybody is told, so that a listener that changes more starts a new step
    // instead of adding to this finished one.
    const Step step = std::exchange(current_, nullptr);
    if (step->IsEmpty()) return;
    if (!step->ChangesNothing()) Push(step);
    Announce();
}

void HistoryManager::CancelTransaction() {
    if (IsLocked()) return;
    if (level_ == 0) return ErrorHelper::LogError("transaction is already canceled");
    --level_;
    isOpened_ = isFragile_ = false;
    // With outer levels still open, the same step stays current and goes on recording for them.
    const Step step = level_ > 0 ? current_ : std::exchange(current_, nullptr);
    if (step->IsEmpty()) return;
    Locked([&] { step->Cancel(); });
}

int HistoryManager::Mark() { return current_ ? current_->Mark() : 0; }

void HistoryManager::RollBack(int mark, const HistoryCommand::IsKept& isKept) {
    if (IsLocked() || !current_ || !current_->HasChangesSince(mark)) return;
    Locked([&] { current_->UndoTo(mark, isKept); });
}

void HistoryManager::TakeBack(std::span<const Step> steps, const HistoryCommand::IsKept& isKept) {
    if (IsLocked() || !current_ || steps.empty()) return;
    Locked([&] { current_->TakeBack(steps, isKept); });
}

void HistoryManager::Add(PropertyChangeInfo info) {
    // Must come before the lock check: ChangeForGood makes its change inside Locked, where it
    // would be dropped.
    if (forGood_) return forGood_->Add(std::move(info));
    if (IsLocked()) return;
    const auto* change = std::get_if<PropertyChange>(&info.change);
    hasReshaped_ |= !change || change->name != "Material";
    if (level_ > 0) return current_->Add(std::move(info));
    const auto step = std::make_shared<HistoryCommand>();
    step->Add(std::move(info));
    Push(step);
}

void HistoryManager::ChangeForGood(const Object& object, std::string_view property,
                                   const std::function<void(PropertyValue&)>& correct,
                                   const std::function<void()>& change) {
    const auto correctAll = [&](const Object& changed, std::string_view name, const auto& each) {
        for (const auto* steps : {&undo_, &redo_})
            for (const Step& step : *steps) step->Correct(changed, name, each);
        if (current_) current_->Correct(changed, name, each);
    };
    correctAll(object, property, correct);
    Locked([&] {
        HistoryCommand changes;
        {
            // Ends the recording even when `change` throws; otherwise forGood_ would point at a
            // destroyed local.
            const struct Recording {
                HistoryCommand*& to;
                ~Recording() { to = nullptr; }
            } recording{forGood_ = &changes};
            change();
        }
        // If another property went from 2 to 3 here, a step that took it from 1 to 2 now takes it
        // from 1 to 3. The property that `correct` has dealt with is left out, and merged entries
        // have no object.
        for (const PropertyChangeInfo& info : changes.Changes())
            if (const auto* now = std::get_if<PropertyChange>(&info.change);
                now && info.object && (info.object != &object || now->name != property))
                correctAll(*info.object, now->name, [&](PropertyValue& value) {
                    if (value == now->oldValue) value = now->newValue;
                });
    });
}

// hasReshaped_ is cleared before the event, so that what listeners change counts for the next one.
void HistoryManager::Announce() {
    // A listener may change more, and be told of that in between.
    const bool before = std::exchange(hasOnlyRepainted_, !std::exchange(hasReshaped_, false));
    TransactionsFinished.Raise();
    hasOnlyRepainted_ = before;
}

void HistoryManager::Push(Step step) {
    undo_.push_back(std::move(step));
    redo_.clear();
}

void HistoryManager::Undo() { Replay(undo_, redo_, &HistoryCommand::Undo); }
void HistoryManager::Redo() { Replay(redo_, undo_, &HistoryCommand::Do); }

void HistoryManager::Replay(std::vector<Step>& from, std::vector<Step>& to, void (HistoryCommand::*replay)()) {
    if (IsLocked()) return;
    // Closing may push a step and so clear redo_: a Redo with changes still open then finds
    // nothing to redo.
    CheckAndLogLastTransaction(false);
    if (from.empty()) return;
    const Step step = from.back();
    from.pop_back();
    ++replays_;
    Locked([&] {
        (*step.*replay)();
        to.push_back(step);
    });
}

template <class Action>
void HistoryManager::Locked(Action&& replay) {
    struct Lock {
        int& level;
        explicit Lock(int& lockLevel) : level(lockLevel) { ++level; }
        ~Lock() { --level; }
    };
    {
        // Released before Announce, so that listeners can record again unless an outer lock is
        // held.
        const Lock lock(lockLevel_);
        replay();
    }
    hasReshaped_ = true;
    Announce();
}

void HistoryManager::Clear() {
    undo_.clear();
    redo_.clear();
    hasReshaped_ = true;
    Announce();
}

void HistoryManager::JoinSince(int count) {
    const auto first = undo_.begin() + std::min(count, Count());
    if (first == undo_.end()) return;
    for (auto next = first + 1; next != undo_.end(); ++next) (*first)->Add(**next);
    undo_.erase(first + 1, undo_.end());
}

void HistoryManager::GiveUpSince(int count) {
    // While locked, Undo returns at once and the loop below would never end.
    if (IsLocked()) return;
    CheckAndLogLastTransaction(false);
    while (Count() > count) Undo();
    // Steps that were already undone before the call and lie within the count stay redoable. With
    // a count of 5 and 3 steps left, the last two of redo_ are the fourth and fifth, and stay; the
    // rest goes.
    redo_.erase(redo_.begin(), redo_.end() - std::min(count - Count(), int(redo_.size())));
    Announce();
}

void HistoryManager::CheckAndLogLastTransaction(bool needLog) {
    if (level_ == 0) return;
    while (level_ > 0) CommitTransaction();
    if (!needLog || undo_.empty()) return;
    std::string report;
    const auto add = [&](const char* what, const std::vector<Place>& places) {
        report += what;
        for (const Place& place : places) report += Concat(place.function_name(), ":", place.line(), "\n");
    };
    add("OpenTransaction: \n", undo_.back()->whereOpen);
    add("\nCommitTransaction: \n", undo_.back()->whereCommit);
    ErrorHelper::LogError("Transaction not closed", report);
}

void HistoryManager::TouchEnded() {
    if (isFragile_) StartRoutine(*this, CloseFragile(current_));
}

// Holds on to the step that was open when the finger lifted, and leaves things alone if another
// one, or none, is open two frames later.
Routine HistoryManager::CloseFragile(Step step) {
    co_await EndOfFrame();
    co_await EndOfFrame();
    if (std::exchange(isCloseAwaited_, false)) co_return;
    if (level_ == 0 || step != current_ || step->IsEmpty()) co_return;
    // The caller's later commits still find their levels open, and record into a new step.
    const bool wasOpened = isOpened_;
    CommitTransaction();
    // From level 3, the first commit leaves 2, the loop goes to 0 and pushes the step, and two
    // openings restore level 2.
    const int levels = level_;
    while (level_ > 0) CommitTransaction();
    while (level_ < levels) OpenTransaction(wasOpened, true);
}

}  // namespace document
