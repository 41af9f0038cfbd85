#pragma once

#include <optional>
#include <utility>
#include <vector>

namespace app {

// The doors and windows of a face as a row of numbers: between two of them, and beside the outer ones, lies a stretch
// of wall. Moving one pushes the others where there is no room; what is locked keeps its length and is pushed along as
// it is. Metres along the face, from its middle to the right.
class OpeningRow {
public:
    struct Item {
        float x, length;  // its middle and its width
        bool isLocked = false;
        float Left() const { return x - length / 2; }
        float Right() const { return x + length / 2; }
        friend bool operator==(const Item&, const Item&) = default;
    };
    // One stretch more than openings.
    OpeningRow(float left, float right, std::vector<Item> openings, std::vector<bool> lockedStretches);

    const std::vector<Item>& Openings() const { return openings_; }
    int Count() const { return int(openings_.size()); }
    float Left() const { return left_; }
    float Right() const { return right_; }
    // Of the stretch on the left of opening `index`; that of Count() lies on the right of the last one. Negative where
    // openings overlap.
    float StretchLength(int index) const;
    // Openings overlap, or reach over the end: until they don't, each moves freely.
    bool IsBroken() const;

    // How far an edge moves: to the right when positive.
    struct Edges {
        float left = 0, right = 0;
    };
    bool CanMove(int index, Edges edges) const;
    void Move(int index, Edges edges);
    // The edges that make an opening so much wider, evenly on both sides where there is room. None when there isn't
    // enough.
    std::optional<Edges> Widened(int index, float by) const;

    // All openings, but for one, are as wide as before, or 0.3 m at least.
    bool KeepsWidthsOf(const OpeningRow& before, int except = -1) const;

    // The face has other ends now. Locked stretches at them keep their length, others make room.
    void SetEnds(float left, float right);

    // Of stretches and openings in turn, from left to right.
    std::vector<float> Lengths() const;
    void SetLengths(const std::vector<float>& lengths);

private:
    struct Room {
        float left = 0, right = 0;
        bool isLeftFree = false, isRightFree = false;
    };
    Room RoomAround(int index) const;
    void PushRight(int index, float by, const std::vector<float>& stretches);
    void PushLeft(int index, float by, const std::vector<float>& stretches);

    float left_, right_;
    std::vector<Item> openings_;
    std::vector<bool> isLocked_;  // the stretches
};

}  // namespace app
