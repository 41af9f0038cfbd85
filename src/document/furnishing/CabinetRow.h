#pragma once

#include <optional>
#include <vector>

#include "engine/base/Maths.h"

namespace document {

using namespace engine;

// The cabinets along a wall while one is dragged past them. Each that it passes goes to its other side, so that the two
// change places; when it is dragged back, or on beyond those that touch each other, they return.
//
// All rectangles are the cabinets as seen from the front, in the frame of the wall's face; metres.
class CabinetRow {
public:
    enum Kind {
        GivesWay,
        Stays,      // only takes up its place
        IsAvoided,  // it stays, too, but a hand may put a cabinet there
        IsFlat      // a cabinet can stand before it, as before a socket
    };
    // The face reaches from `left` to `right`.
    CabinetRow(float left, float right) : left_(left), right_(right) {}
    void Add(Rect home, Kind kind) { cabinets_.push_back({home, kind}); }

    void Follow(Rect dragged);
    // The dragged one has left this wall.
    void Leave();
    // How far from its home the cabinet belongs now, in the order of Add().
    float ShiftOf(size_t index) const { return cabinets_[index].shift; }
    // The way along the wall to the nearest place where the dragged one is in no other. 0 if it is there; none if the
    // row is full.
    std::optional<float> WayOut(Rect dragged) const;
    // For one that is let go: WayOut(), but rather than to go past others it lets them move along, if that is plainly
    // less.
    std::optional<float> ComeIn(Rect dragged);
    // For one that nobody drags: as few of the others as can be move along, and it comes the way that is returned. None
    // if there is no room. A hand has put it where it is, so nothing is avoided.
    std::optional<float> MakeRoomFor(Rect added);
    // On which side a cabinet, else a corner, touches that place: left (-1) or right (1); 0 if none does. A corner
    // cabinet belongs to its corner first.
    int TouchedSideOf(Rect place, bool isCorner) const;

private:
    struct Cabinet {
        Rect home;
        Kind kind;
        float shift = 0;
        // The dragged one comes from its left (-1) or right (1); 0 when it came from above or below, or not yet.
        int side = 0;
        bool isPassed = false;
    };
    Cabinet* LastPassed();
    // None of the others should move further than `most`.
    std::optional<float> Insert(Rect added, float most);
    // The row anew with `added` in it, its left edge as near to `wanted` as there is room. The way there; none if the
    // row is full, and then all are at home.
    std::optional<float> LayOut(Rect added, float wanted);
    bool IsBeyondGroup(const Cabinet& cabinet, Rect dragged) const;

    float left_, right_;
    std::vector<Cabinet> cabinets_;
};

}  // namespace document
