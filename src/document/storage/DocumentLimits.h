#pragma once

#include <cstddef>

#include <pugixml.hpp>

// A document may come from anybody. This is the one place that says how large its numbers, its lists and its texts can
// be; whoever works with a project that was read may rely on it. The limits lie far beyond every real home.
namespace document::DocumentLimits {

// A longer text is no project.
inline constexpr size_t kMostBytes = 256 << 20;

// Before anything is read from it: a number beyond its range becomes the nearest one within, what is no number a
// harmless one, and a list or text that is too long loses its end. The log says so. A sound document stays as it is.
void Apply(pugi::xml_node project);

}  // namespace document::DocumentLimits
