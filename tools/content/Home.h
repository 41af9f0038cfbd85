#pragma once

#include <string>

#include <pugixml.hpp>

#include "document/model/Project.h"

// The projects that the package holds: shapes to start from, and furnished homes. `homes.xml` says how they are
// written.
namespace content {

// Throws a RecipeError when the recipe can't be followed: an unknown item, an opening wider than its wall, ...
document::Ref<document::Project> ProjectOf(pugi::xml_node recipe);

// "x,y".
document::Vec2 PlaceOf(pugi::xml_node element, const char* attribute = "at");

// The plan as a PNG of that size: dark walls, pale floors, doors and windows, outlines of what stands there. The ground
// around it is transparent.
std::string PictureOf(const document::Project& project, int size);

}  // namespace content
