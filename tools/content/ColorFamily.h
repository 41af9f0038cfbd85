#pragma once

#include <map>
#include <string>

#include "content/Finish.h"
#include "content/Shape.h"

// What colour a person would call an item: the catalog's filters ask for it.
namespace content {

// The slot with the largest surface.
std::string LargestSlot(const std::map<std::string, Shape>& slots);

// "White", "Grey", "Black", "Wood", "Beige", "Red", "Green" or "Blue". `finish` may be a colour such as "#d8c9ae".
std::string ColorFamilyOf(const std::string& finish, const FinishBook& finishes);

}  // namespace content
