#pragma once

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

// Shows one room of a level.
class RoomController : public AbstractRoomController {
public:
    const RoomTypeInfo& Info() const override;
    std::string RoomName() const override;
    void SetRoomName(const std::string& name) override;
    // The room was given another type, whose old title is `oldTitle`: a name made of it follows.
    void CheckResetRoomName(const std::string& oldTitle);

    std::vector<Ref<WallSide>> WallSides() const override;
    std::vector<Ref<Wall>> GetBoundingWalls() const override;
    bool IsInscribedRoom() const override;
    // Without what the rooms that stand within it take.
    float GetArea() const override;

protected:
    void RoomSizeChanged() override;
};

}  // namespace app
