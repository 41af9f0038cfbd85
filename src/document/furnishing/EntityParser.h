#pragma once

#include "document/furnishing/LayoutArea.h"

namespace document {

class Entity;

// What a catalog entity says of its place in a layout. Lengths are centimetres there:
//
//     Width="120" Height="60" SpacingFront="80" BackSides="Bottom" Position="Left, Center" Angle="90"
//
// Without a Depth the Height is one: the entity lies flat.
namespace EntityParser {

// A container lays itself out once, at the end. Throws when a value can't be read; what stood before it holds.
void Parse(const Entity& entity, LayoutArea& area);

}  // namespace EntityParser

}  // namespace document
