/*
 * Turns a typed length for one or more wall faces into a change of the walls. SetValue tries the
 * most fitting way first: the room's own dimension, then the line as a whole, then one wall at
 * either end. An attempt at an end that misses the typed value is rolled back before the next, and
 * if none succeeds the user is told. The controller holds faces weakly and builds the command from
 * those that are left; the command holds the sides themselves and looks up their controllers at
 * each use.
 */
#include "app/editor/plan2d/MarkerFacesController.h"

#include <algorithm>

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/plan2d/TypedSizes.h"
#include "app/editor/plan2d/WallMeasures.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditStep.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

class ChangeFacesLength final : public ChangeDimensionBase {
public:
    ChangeFacesLength(std::vector<Ref<WallSide>> faces, bool isRoomsSide)
        : ChangeDimensionBase("Length"), faces_(std::move(faces)), isRoomsSide_(isRoomsSide) {}

    float Value() const override {
        // The room is asked only for a measure of its whole side. Any other shows the sum, even if
        // SetValue then goes through the room.
        const auto side = isRoomsSide_ ? SideOfRoom() : nullptr;
        return side ? side->Value() : Sum();
    }
    float Sum() const {
        float sum = 0;
        // A side whose controller is gone adds nothing.
        for (const auto& side : faces_)
            if (const auto* face = Shown(side)) sum += face->GetLength(IChangeLengthController::Length);
        return sum;
    }
    float MinValue() const override { return .1f; }
    float MaxValue() const override { return float(ModelSettings::WallMaxLength()); }

    void SetValue(float metres) override {
        if (faces_.empty()) return;
        if (const auto side = SideOfRoom()) return side->SetValue(metres);
        const auto line = PlanSpan::OfLine(*faces_.front());
        // The line found in the plan must consist of as many walls as there are faces and be as
        // long as the shown value. Otherwise typing would change a longer or shorter line than the
        // one that was tapped.
        const bool isLine = line && line->line.size() == faces_.size() && std::abs(line->length() - Value()) < kSame;
        Ref<Room> against;
        if (isLine && TryTypeLine(metres, against)) return;
        // Several walls that already add up to the typed length are left alone.
        if (faces_.size() > 1 && std::abs(metres - Value()) < kSame) return;
        // The last wall is tried before the first. Each try has its own step, kept only if the new
        // value comes within ten times kSame of the typed one; a wall that changed by some other
        // amount is put back.
        for (const bool isLast : {true, false}) {
            EditStep step;
            if (Grow(isLast, metres - Value(), against) && std::abs(metres - Value()) < 10 * kSame) return;
            step.RollBack();
        }
        // Names the room that stood in the way, if an attempt has set one.
        AbstractRoomController::TellRefused("#CannotChangeWallLength", against);
    }

private:
    static WallSideController* Shown(const Ref<WallSide>& side) {
        return AbstractController::For<WallSideController>(side.Get());
    }
    // Several walls along a whole room: their length is the room's, and holds as that. None for any others.
    Ref<ChangeRoomDimension> SideOfRoom() const {
        // Needs at least one face.
        const WallSideController* face = Shown(faces_.front());
        // A single face counts as the room's side only when it was marked so; several are checked
        // against the room's length below.
        AbstractRoomController* room = face && (isRoomsSide_ || faces_.size() > 1) ? face->ParentRoom() : nullptr;
        if (!room || room->IsLevel() || face->IsExternalWallSide()) return nullptr;
        const Vec2 along = glm::abs(face->ParentWall()->GetWall().Vector());
        // Only walls parallel to an axis can stand for a room's width or length, so a slanting one
        // is left to the other ways.
        if (std::min(along.x, along.y) > 1e-3f) return nullptr;
        const auto which = along.x > along.y ? ChangeRoomDimension::Width : ChangeRoomDimension::Length;
        auto side = Make<ChangeRoomDimension>(which, "Length", room, faces_.size() == 1 ? faces_.front() : nullptr);
        // Unmarked faces must add up to the room's dimension. If they cover 3 of its 5 metres,
        // typing must not resize the room.
        return isRoomsSide_ || std::abs(side->Value() - Sum()) < kSame ? side : nullptr;
    }
    bool TryTypeLine(float metres, Ref<Room>& against) const {
        const Ref<WallSide> face = faces_.front();
        // Looks the controller up again at each call instead of keeping a pointer from before the
        // change.
        const auto set = [=](Ref<Room>& why) {
            return Shown(face) && WallSizes::TrySetLineLength(*face, metres, &why);
        };
        const auto lengthNow = [=] {
            const auto line = PlanSpan::OfLine(*face);
            return line ? line->length() : 0;
        };
        return TypedSizes::Try(*Shown(face)->ParentLevel(), {face, 0, metres, set, lengthNow}, against);
    }
    // The first or the last wall, at the end of the whole line.
    bool Grow(bool isLast, float metres, Ref<Room>& against) const {
        const WallSideController *face = Shown(faces_.back()), *other = Shown(faces_.front());
        if (!isLast) std::swap(face, other);
        if (!face || !other) return false;
        const Ref<Wall> wall = &face->ParentWall()->GetWall();
        // One wall takes the whole difference. For walls of 2, 3 and 4 metres and a typed 10, the
        // last becomes 5, or failing that the first becomes 3. For a typed 4 they would need -1
        // and -3, so both are refused.
        const float length = face->GetLength(IChangeLengthController::Length) + metres;
        if (length < MinValue()) return false;
        if (face == other) return WallSizes::TryTypeLength(wall, length, face->IsPrimaryLength(), &against);
        // Finds the end that points away from the other walls, whichever way this wall runs, so
        // that the length is set at the outer end of the line.
        const bool isEndOuter = glm::dot(wall->Center() - other->ParentWall()->GetWall().Center(), wall->Vector()) > 0;
        return WallSizes::TrySetLengthAt(wall, isEndOuter ? ClickZone::End : ClickZone::Start, length,
                                         face->IsPrimaryLength());
    }

    std::vector<Ref<WallSide>> faces_;
    bool isRoomsSide_;
};

Ref<ChangeDimensionBase> LengthOf(const auto& faces, bool isRoomsSide) {
    std::vector<Ref<WallSide>> sides;
    for (const auto& face : faces)
        if (face) sides.emplace_back(&face->Side());
    return Make<ChangeFacesLength>(std::move(sides), isRoomsSide);
}

}  // namespace

MarkerFacesController::MarkerFacesController(const std::vector<WallSideController*>& faces, bool isRoomsSide)
    : faces_(faces.begin(), faces.end()), isRoomsSide_(isRoomsSide) {}
MarkerFacesController::~MarkerFacesController() = default;

Ref<ChangeDimensionBase> MarkerFacesController::RoomsSideOf(const WallController& wall) {
    const auto measures = WallMeasures::Of(wall);
    // The first measure marked as the room's side is taken; a wall without one gives null.
    const auto whole = std::ranges::find_if(measures, &SizeMarkerData::isRoomsSide);
    return whole == measures.end() ? nullptr : LengthOf(whole->faces, true);
}

Ref<ChangeDimensionBase> MarkerFacesController::MakeCommand() { return LengthOf(faces_, isRoomsSide_); }

}  // namespace app
