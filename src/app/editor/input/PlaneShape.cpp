#include "app/editor/input/PlaneShape.h"

#include "document/core/VectorUtils.h"

namespace app {
}  // namespace app
