#pragma once

#include <algorithm>

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// Colours and line widths of the plan; widths are interface units.
struct PlanLook {
    static constexpr Color Background = Color::Bytes(246, 247, 249), Grid = Color::Bytes(230, 233, 237);
    static constexpr Color Wall = Color::Bytes(57, 67, 77);
    static constexpr Color OtherWall = Color::Bytes(152, 162, 173);  // while another room is viewed
    static constexpr Color LowWall = Color::Bytes(255, 255, 255), Corner = LowWall;
    static constexpr Color Active = Color::Bytes(8, 123, 218), Bad = Color::Bytes(255, 92, 92);
    static constexpr Color OtherFloor = Color::Bytes(237, 239, 241);
    static constexpr Color PlainFloor = Color::Bytes(243, 243, 243);         // in black and white
    static constexpr Color DrawingFloor = Color::Bytes(237, 237, 237, 128);  // while walls are drawn
    static constexpr float EditingVeil = 50.f / 255;                         // over floors, while only rooms are edited
    // How much of a floor's finish, whose mean light is that, gives way to white: all look nearly as light.
    static float FloorPaleness(float light) {
        return std::max(.5f, 1 - (.16f - .08f * light) / std::max(1 - light, .01f));
    }
    static constexpr Color FurnitureLine = Color::Bytes(154, 165, 177), OpeningLine = Color::Bytes(93, 105, 118);
    // What is no higher is a rug, metres.
    static constexpr float RugHeight = .03f;
    // One sees the floor through a rug, and through the way that a door swings.
    static constexpr Color Rug{1, 1, 1, .5f}, Swept{1, 1, 1, .6f};
    static constexpr float WallLine = 1.5f, GridLine = 1, SymbolLine = 1.3f;
};

}  // namespace app
