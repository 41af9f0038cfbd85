#include "engine/render/CanvasBatches.h"

namespace engine {

// For programs without an interface; the canvases' own answer takes its place.
__attribute__((weak)) std::vector<const CanvasBatches*> CanvasBatches::All() { return {}; }

}  // namespace engine
