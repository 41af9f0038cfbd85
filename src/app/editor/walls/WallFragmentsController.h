#pragma once

#include "app/editor/walls/OpeningRow.h"
#include "app/editor/walls/WallMeshes.h"
#include "document/model/Opening.h"

namespace app {

using namespace document;

class LevelController;
class WallSideController;

// Moves and resizes the doors and windows of a face by typed values and by hand: see OpeningRow for what gives way to
// what. The stretches of wall between them can be locked; a lock is kept on the openings beside it, and so on both
// faces.
//
// A side is -1 for the stretch on the left of an opening, 1 for that on its right. All of it is meant for an open
// transaction.
class WallFragmentsController {
public:
    explicit WallFragmentsController(WallSideController& face) : face_(face) {}
    // Those of the face that an opening is on now. A wall that grows for it may be shown by another controller then.
    static WallFragmentsController* Of(const Opening& opening);

    OpeningRow Row() const;
    bool CanDragOpening(const Opening& opening, OpeningRow::Edges edges) const;
    // Along the face. Where there isn't enough wall for that it becomes narrower; else the wall grows.
    void DragOpening(Opening& opening, float by, int side);
    // As far as there is room; else the wall grows. False when it can't, or when too little would be left of another
    // opening: the caller takes back what has changed.
    bool ResizeOpening(Opening& opening, float length, float x);
    // Of stretches and openings in turn, as in OpeningRow: the wall gets the length that they need. False when it
    // can't.
    bool SetLengths(const std::vector<float>& lengths);
    // The face has other ends than before. Locked stretches keep their length, and an end pushes what is in its way.
    void FollowEnds(WallStretch before, WallStretch now);
    // What reaches over a corner of the wall, on whichever face, moves inwards or becomes narrower. False when the wall
    // is too short for its doors and windows.
    bool KeepWithin();
    bool HasRoom() const;
    // The same for one that other walls part into these stretches: each goes to the nearest with enough room.
    void KeepBetween(const std::vector<WallStretch>& spaces);

    bool IsLocked(const Opening& opening, int side) const {
        return side > 0 ? opening.LockedRight() : opening.LockedLeft();
    }
    void SetLock(Opening& opening, int side, bool isLocked);
    // Says that an opening can't be moved or widened by so much: for the lengths typed beside it, if it could without
    // them, else just `text`. `side`: the stretch that it was moved for.
    void TellRefused(const Opening& opening, float by, float wider, int side, const char* text) const;
    // The next door or window on that side.
    Opening* Beside(const Opening& opening, int side) const;

    // ---- Locks in the way of a change that the user has made: they are released once the user agrees ----
    void Removed(float x);
    void Added(const Opening& opening);
    void Resizing(const Opening& opening, float x, float length);
    bool HasLocksToRelease() const { return !toRelease_.empty() || !squeezed_.empty(); }
    void ReleaseLocks();
    // Also when the change is over without a question, or was taken back.
    void KeepLocks() { toRelease_.clear(), squeezed_.clear(); }
    // Closes the open transaction of a finished change of walls, doors or windows. When locked lengths stand in its
    // way the person is asked first, and it stays open until the answer: they are unlocked, or all is taken back.
    // `isNew`: a door or window has come from the catalog, and nothing was moved.
    static void FinalizeFragments(const LevelController& level, bool isNew = false);

private:
    struct Lock {
        WeakRef<Opening> opening;
        int side;  // 0: of its own length
    };
    // Those above each other, as a transom and its door: ends push them as one.
    struct Stack {
        OpeningRow::Item item;
        std::vector<Opening*> openings;
    };
    std::vector<Opening*> InOrder() const;
    std::vector<Stack> Stacks() const;
    static std::vector<OpeningRow::Item> ItemsOf(const std::vector<Stack>& stacks);
    std::vector<bool> LockedStretches() const;
    int IndexOf(const Opening& opening) const;
    // How far its openings reach over the wall's ends.
    float BeyondWall(const OpeningRow& row) const;
    bool Place(const std::vector<float>& lengths);
    void Apply(const OpeningRow& row) { Apply(InOrder(), row.Openings()); }
    static void Apply(const std::vector<Opening*>& openings, const std::vector<OpeningRow::Item>& items);
    static void Apply(const std::vector<Stack>& stacks, const std::vector<OpeningRow::Item>& items);
    void Release(int stretch);

    WallSideController& face_;
    std::vector<Lock> toRelease_;
    std::vector<WeakRef<Opening>> squeezed_;  // by the ends, though their length is locked
};

}  // namespace app
