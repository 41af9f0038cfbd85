#pragma once

#include <string>

namespace app {

// Shows the designs of that kind of room that others may change, to begin one's own from. Where none comes within some
// seconds it says so, and goes on to the shapes of an empty room.
void StartFromDesign(const std::string& roomType);

}  // namespace app
