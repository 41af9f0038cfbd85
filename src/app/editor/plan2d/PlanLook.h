#pragma once

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// Colours and line widths of the plan; widths are interface units.
struct PlanLook {
    static constexpr Color Background = Color::Bytes(246, 247, 249), Grid = Color::Bytes(230, 233, 237);
    static constexpr Color Wall = Color::Bytes(57, 67, 77);
    static constexpr Color OtherWall = Color::Bytes(152, 162, 173);  // while another room is viewed
    static constexpr Color LowWall = Color::Bytes(255, 255, 255);
    static constexpr Color Active = Color::Bytes(8, 123, 218), Bad = Color::Bytes(255, 92, 92);
    static constexpr Color OtherFloor = Color::Bytes(237, 239, 241);
    // How much of a floor's finish gives way to white.
    static constexpr float FloorPaleness = .5f;
    static constexpr float WallLine = 1.5f, GridLine = 1;
};

}  // namespace app
