#include "engine/render/CanvasBatches.h"
namespace engine { __attribute__((weak)) std::vector<const CanvasBatches*> CanvasBatches::All() { return {}; } }
