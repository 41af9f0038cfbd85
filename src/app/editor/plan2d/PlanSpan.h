#pragma once

#include <functional>
#include <optional>

#include "app/editor/scene/LevelController.h"

namespace app {

// A length of the plan that a person can type: from face to face between two of its corners.
struct PlanSpan {
    Ref<Room> room;                   // in which it is measured; none outside
    Ref<WallSide> face;               // that it measures; none for a room
    std::vector<Ref<WallSide>> line;  // from `from` on, where it sums up several; `face` is one of them
    Vec2 along{0}, from{0}, to{0};    // the corners on the walls' middle lines
    std::function<float()> length;    // while walls are moved
    float typed = 0;                  // what was typed for it last

    // Of a room's width (axis 0) or length (1). None for a room that no walls enclose.
    static std::optional<PlanSpan> Of(const Room& room, LevelController& level, int axis);
    // The same one after its walls have changed.
    std::optional<PlanSpan> Anew(LevelController& level) const;
    // Then it still has what was typed for it before.
    bool IsHeld(LevelController& level) const;
    // Of the face of a wall.
    static std::optional<PlanSpan> Of(const WallSide& face);
    // Of all faces that go on in its line in the same room. None when it is the only one.
    static std::optional<PlanSpan> OfLine(const WallSide& face);
    // All that were typed and that the plan still reads.
    static std::vector<PlanSpan> Typed(LevelController& level);
    // A room and a wall in it that were typed to the same length can't both keep it when only one of the walls in line
    // at its end gets another thickness: the first one does.
    static std::vector<PlanSpan> WithoutRepeats(const std::vector<PlanSpan>& typed);
    // The walls that still have the size typed for their room, which has got another one since, by a niche or a bay.
    static std::vector<PlanSpan> LeftOfTyped(const Room& room, LevelController& level);

    // Its faces are in one line no longer: then their sum is no length that one reads.
    bool HasBent() const;
    // While none are: rooms agree with their walls.
    float SettledLength() const;
    void SetTyped(float metres) const;
    // One reads the same of both lengths, which are less than half an inch apart; also when the first one is another
    // `spare` away.
    static bool IsReadAs(float metres, float typed, float spare = 0);
    // The length nearest to `now` that reads as typed.
    static float NearestRead(float typed, float now, float spare);
    // What is to be held of a length that was typed: about what it is now, if it only reads so.
    static float Held(float now, float typed);
    bool IsAsTyped() const { return std::abs(SettledLength() - typed) < 5e-4f && !HasBent(); }
    // Or what is held of it since then reads as typed.
    bool IsSetAsTyped() const;
    // In the same room from the same wall to the same wall.
    bool Repeats(const PlanSpan& other) const;
};

}  // namespace app
