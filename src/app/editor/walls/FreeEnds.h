#pragma once

#include <vector>

#include "document/model/Wall.h"

namespace app {

// A wall that stands in a room is seen from all sides: to those of whose wall both faces are there come its ends.
std::vector<engine::Ref<document::WallSide>> WithFreeEnds(std::vector<engine::Ref<document::WallSide>> faces);

}  // namespace app
