#pragma once

#include "app/editor/dimensions/MarkerControllers.h"

namespace app {

// Makes the measure of whole faces tappable: of one, or of several that go on in one line. The keypad shows their sum,
// and one wall at an end of the line takes up the difference. `isRoomsSide`: they stand for the whole side of their
// room.
class MarkerFacesController final : public MarkerSizeController {
public:
    explicit MarkerFacesController(const std::vector<WallSideController*>& faces, bool isRoomsSide = false);
    ~MarkerFacesController() override;

    // The length that the plan shows for that wall, where this is the whole side of its room. Else none.
    static Ref<ChangeDimensionBase> RoomsSideOf(const WallController& wall);

private:
    Ref<ChangeDimensionBase> MakeCommand() override;

    std::vector<WeakRef<WallSideController>> faces_;
    bool isRoomsSide_;
};

}  // namespace app
