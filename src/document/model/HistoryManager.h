#pragma once

#include <memory>
#include <source_location>
#include <span>
#include <vector>

#include "document/model/HistoryCommand.h"
#include "engine/base/Event.h"
#include "engine/base/Routine.h"

namespace document {

// A project's undo history. Each change is recorded by itself (see EventListener); code that changes several things
// opens a transaction, so that one action of the user is one undo step. Transactions nest; the outermost one makes the
// step.
class HistoryManager final : public Object {
public:
    using Place = std::source_location;

    // The plan has settled after a change, an undo, a redo, a cancel or a clear.
    Event<> TransactionsFinished;
    // For its listeners: since it was last raised, nothing but finishes has changed. All sizes are as they were.
    bool HasOnlyRepainted() const { return hasOnlyRepainted_; }

    // Opened: each change inside raises TransactionsFinished, so that a long drag is seen as it goes.
    // Fragile: it is closed by itself soon after the user's finger lifts.
    // The place is for the log, when somebody forgets to close; an empty one isn't kept.
    void OpenTransaction(bool isOpened = false, bool isFragile = false, Place place = Place::current());
    void CommitTransaction(Place place = Place::current());
    // Closes one level and undoes everything recorded so far, also what outer levels did before. To undo only a part of
    // an open transaction, take a Mark before it.
    void CancelTransaction();

    // A place within the open transaction, and the way back to it. The transaction stays open.
    //
    //     const int mark = history.Mark();
    //     if (!wall->TrySetLength(length)) history.RollBack(mark);
    int Mark();
    // `isKept` may say of some changes that they stay.
    void RollBack(int mark, const HistoryCommand::IsKept& isKept = {});

    // The steps that can be undone, the oldest first, and the one that is open, if any.
    const std::vector<std::shared_ptr<HistoryCommand>>& Steps() const { return undo_; }
    // Those that can be redone, the next one last.
    const std::vector<std::shared_ptr<HistoryCommand>>& UndoneSteps() const { return redo_; }
    const std::shared_ptr<HistoryCommand>& OpenStep() const { return current_; }
    // Undoes some of them, given from the newest on, as a part of the open step. They stay steps before that one. The
    // open one itself may be the first: then what it has done so far is undone, too.
    void TakeBack(std::span<const std::shared_ptr<HistoryCommand>> steps, const HistoryCommand::IsKept& isKept = {});

    void Add(PropertyChangeInfo info);

    // For what nobody may undo, such as the size that comes with a model: `change` is no step. Before it, `correct`
    // gets all that the steps hold of a property whose values from before mean something else afterwards. Where a step
    // would bring back another value that `change` replaced, it brings the new one.
    void ChangeForGood(const Object& object, std::string_view property,
                       const std::function<void(PropertyValue&)>& correct, const std::function<void()>& change);

    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    // What is still open is closed first, so that the newest change is undone.
    void Undo();
    void Redo();
    void Clear();
    // How many steps can be undone.
    int Count() const { return int(undo_.size()); }
    // How often a step was undone or redone.
    int Replays() const { return replays_; }
    // Makes one step of those that came when there were that many. Nothing is open.
    void JoinSince(int count);
    // Undoes them for good.
    void GiveUpSince(int count);

    bool TransactionClosed() const { return level_ == 0; }
    // A step is being replayed; nothing is recorded.
    bool IsLocked() const { return lockLevel_ > 0; }

    // Closes what somebody left open; with `needLog` that is logged as an error, with the places that opened it.
    void CheckAndLogLastTransaction(bool needLog);

    // To be called whenever a finger lifts.
    void TouchEnded();
    // A question to the user will decide about the open transaction: its next closing by itself is left out.
    void WaitForTransactionClose() { isCloseAwaited_ = true; }

private:
    using Step = std::shared_ptr<HistoryCommand>;

    // Nothing is recorded meanwhile. Raises TransactionsFinished afterwards.
    template <class Action>
    void Locked(Action&& replay);
    void Announce();
    void Push(Step step);
    void Replay(std::vector<Step>& from, std::vector<Step>& to, void (HistoryCommand::*replay)());
    Routine CloseFragile(Step step);

    Step current_;
    HistoryCommand* forGood_ = nullptr;
    std::vector<Step> undo_, redo_;
    int lockLevel_ = 0, level_ = 0, replays_ = 0;
    bool isOpened_ = false, isFragile_ = false, isCloseAwaited_ = false;
    bool hasReshaped_ = false, hasOnlyRepainted_ = false;
};

}  // namespace document
