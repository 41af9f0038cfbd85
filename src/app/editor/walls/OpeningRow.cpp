/*
 * Keeps the openings of a wall in a row between two ends and works out how they give way when one
 * is moved, widened or the wall changes its ends. Stretch i lies left of opening i, and one more
 * follows the last. Callers ask CanMove or Widened before Move, which pushes the neighbours: first
 * the free stretches shrink, then the openings that aren't locked.
 */
#include "app/editor/walls/OpeningRow.h"

#include <algorithm>
#include <cmath>

#include "document/model/ModelSettings.h"

namespace app {

namespace {

constexpr float kTolerance = 1e-4f, kMinLength = document::ModelSettings::WallMinLength();

}  // namespace

OpeningRow::OpeningRow(float left, float right, std::vector<Item> openings, std::vector<bool> lockedStretches)
    : left_(left), right_(right), openings_(std::move(openings)), isLocked_(std::move(lockedStretches)) {
    // One more stretch than openings; those not given are free.
    isLocked_.resize(openings_.size() + 1);
}

// Negative where two openings overlap or one reaches beyond an end.
float OpeningRow::StretchLength(int index) const {
    const float from = index > 0 ? openings_[size_t(index - 1)].Right() : left_;
    return (index < Count() ? openings_[size_t(index)].Left() : right_) - from;
}

bool OpeningRow::IsBroken() const {
    for (int i = 0; i <= Count(); i++)
        if (StretchLength(i) < -kTolerance) return true;
    return false;
}

// Adds up what can give way on either side: free stretches, and what other unlocked openings have
// above the least length. A side counts as free even if its stretch has length 0, since it may
// still grow.
OpeningRow::Room OpeningRow::RoomAround(int index) const {
    Room room;
    for (int i = 0; i <= Count(); i++) {
        const bool isOnLeft = i <= index;
        float& length = isOnLeft ? room.left : room.right;
        bool& isFree = isOnLeft ? room.isLeftFree : room.isRightFree;
        if (!isLocked_[size_t(i)]) length += StretchLength(i), isFree = true;
        if (i < Count() && i != index && !openings_[size_t(i)].isLocked)
            length += openings_[size_t(i)].length - kMinLength, isFree = true;
    }
    return room;
}

bool OpeningRow::CanMove(int index, Edges edges) const {
    // A broken row takes any move, or it could never be put right.
    if (IsBroken()) return true;
    if (edges.left > edges.right && openings_[size_t(index)].length + edges.right - edges.left < kMinLength)
        return false;
    const Room room = RoomAround(index);
    // On a side where all is locked the edge may not move at all, not even inwards.
    return (room.isLeftFree || edges.left == 0) && (room.isRightFree || edges.right == 0) &&
           edges.right <= room.right + kTolerance && edges.left >= -room.left - kTolerance;
}

std::optional<OpeningRow::Edges> OpeningRow::Widened(int index, float by) const {
    const Room room = RoomAround(index);
    if (by < 0) {
        if (room.isLeftFree && room.isRightFree) return Edges{-by / 2, by / 2};
        if (room.isRightFree) return Edges{0, by};
        if (room.isLeftFree) return Edges{-by, 0};
        return {};
    }
    if (room.left + room.right < by - kTolerance) return {};
    // Half goes to each side unless one lacks room. For 1 with 0.2 free on the right and 2 on the
    // left, 0.8 goes left and 0.2 right.
    const float toLeft = std::min(std::max(by / 2, by - room.right), room.left);
    return Edges{-toLeft, by - toLeft};
}

void OpeningRow::Move(int index, Edges edges) {
    // Both are measured before the opening changes, as the pushes reckon with the old stretches.
    const bool isBroken = IsBroken();
    std::vector<float> stretches;
    for (int i = 0; i <= Count(); i++) stretches.push_back(StretchLength(i));
    Item& opening = openings_[size_t(index)];
    opening.x += (edges.left + edges.right) / 2;
    opening.length += edges.right - edges.left;
    // In a broken row the neighbours stay where they are.
    if (isBroken) return;
    PushRight(index, edges.right, stretches);
    PushLeft(index, edges.left, stretches);
}

bool OpeningRow::KeepsWidthsOf(const OpeningRow& before, int except) const {
    constexpr float kNarrowest = .3f, kSame = 1e-3f;
    if (Count() != before.Count()) return false;
    // An opening may shrink to 0.3 but not below; one that was narrower before has to keep its
    // width.
    for (int i = 0; i < Count(); i++)
        if (i != except &&
            openings_[size_t(i)].length < std::min(before.openings_[size_t(i)].length, kNarrowest) - kSame)
            return false;
    return true;
}

// The stretches have their lengths from before.
void OpeningRow::PushRight(int index, float by, const std::vector<float>& stretches) {
    for (int i = index + 1; i <= Count(); i++) {
        if (!isLocked_[size_t(i)]) {
            // The push ends in the first stretch that can hold it. A push of 0.5 against 0.3 moves
            // the next opening by 0.2. Locked stretches take nothing, so what lies behind them
            // moves along in full.
            if (by <= stretches[size_t(i)]) return;  // also when it grows
            by -= stretches[size_t(i)];
        }
        if (i < Count()) openings_[size_t(i)].x += by;
    }
    // There is no stretch left: openings give way.
    float edge = openings_[size_t(index)].Right();
    // Free stretches are now 0 and locked ones keep their length. Each unlocked opening gives what
    // it can down to the least length, and the rest of the push goes on to the next.
    for (int i = index + 1; i < Count(); i++) {
        Item& next = openings_[size_t(i)];
        if (isLocked_[size_t(i)]) edge += stretches[size_t(i)];
        const float length =
            next.isLocked ? next.length : std::max(std::min(kMinLength, next.length), next.length - by);
        by -= next.length - length;
        next.length = length, next.x = edge + length / 2;
        edge += length;
    }
}

void OpeningRow::PushLeft(int index, float by, const std::vector<float>& stretches) {
    // As in PushRight but mirrored: a push outwards is negative here, so lengths are added to
    // `by`.
    for (int i = index; i >= 0; i--) {
        if (!isLocked_[size_t(i)]) {
            if (-by <= stretches[size_t(i)]) return;
            by += stretches[size_t(i)];
        }
        if (i > 0) openings_[size_t(i - 1)].x += by;
    }
    float edge = openings_[size_t(index)].Left();
    for (int i = index - 1; i >= 0; i--) {
        Item& next = openings_[size_t(i)];
        if (isLocked_[size_t(i + 1)]) edge -= stretches[size_t(i + 1)];
        const float length =
            next.isLocked ? next.length : std::max(std::min(kMinLength, next.length), next.length + by);
        by += next.length - length;
        next.length = length, next.x = edge - length / 2;
        edge -= length;
    }
}

void OpeningRow::SetEnds(float left, float right) {
    if (Count() > 0) {
        const int last = Count() - 1;
        // Behind a locked stretch the opening follows its end all the way, behind a free one only
        // if the end would cut into it. With the end going from 0 to 1 and an opening from 0.6 on,
        // that is 1 or 0.4.
        const float byLeft = isLocked_.front() ? left - left_ : std::max(0.f, left - openings_.front().Left());
        const float byRight = isLocked_.back() ? right - right_ : std::min(0.f, right - openings_.back().Right());
        // For the time being the row spans old and new ends, so it isn't broken while the openings
        // follow.
        left_ = std::min(left_, left), right_ = std::max(right_, right);
        // As far as there is room it moves; for the rest it gets another length. `side`: which of its edges is pushed.
        const auto follow = [&](int index, float by, int side, std::vector<bool>::reference lock) {
            if (by == 0) return;
            const bool wasLocked = lock;
            // The outer stretch has to give way for this one move; its lock is put back below.
            lock = false;
            const Room room = RoomAround(index);
            const float way = IsBroken() ? by : std::min(std::max(by, -room.left), room.right);
            if (CanMove(index, {way, way})) Move(index, {way, way}), by -= way;
            // On the left a rest of 0.2 makes growth -0.2: the left edge goes in by 0.2, but never
            // so far that less than the least length remains.
            const float growth = std::max(by * float(side), kMinLength + kTolerance - openings_[size_t(index)].length);
            const Edges stretched = side < 0 ? Edges{-growth, 0} : Edges{0, growth};
            if (by != 0 && CanMove(index, stretched)) Move(index, stretched);
            lock = wasLocked;
        };
        follow(0, byLeft, -1, isLocked_.front());
        // From the other end it isn't pushed out again.
        if (openings_.front().Left() > left - kTolerance) left_ = left;
        follow(last, byRight, 1, isLocked_.back());
    }
    // The ends hold even if an opening couldn't follow; IsBroken then tells of it.
    left_ = left, right_ = right;
}

// Stretches and openings take turns, beginning and ending with a stretch: 2n + 1 values for n
// openings.
std::vector<float> OpeningRow::Lengths() const {
    std::vector<float> lengths;
    for (int i = 0; i <= Count(); i++) {
        lengths.push_back(StretchLength(i));
        if (i < Count()) lengths.push_back(openings_[size_t(i)].length);
    }
    return lengths;
}

void OpeningRow::SetLengths(const std::vector<float>& lengths) {
    // Lays the row out from the left end. The last stretch isn't read, as it follows from the
    // right end.
    float edge = left_;
    for (size_t i = 0; i < openings_.size(); i++) {
        openings_[i].length = lengths[2 * i + 1];
        openings_[i].x = edge + lengths[2 * i] + openings_[i].length / 2;
        edge = openings_[i].Right();
    }
}

}  // namespace app
