#pragma once

namespace app {

// A class of sizes: of a gallery's cell, or of a room.
enum class ItemTypeEnum { Small, Medium, Large, SmallMedium, Any };

}  // namespace app
