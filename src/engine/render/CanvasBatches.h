#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/scene/Texture.h"

namespace engine {

struct CanvasVertex {
    Vec3 position;
    Vec2 uv;         // (0, 0) is the texture's lower left corner
    uint32_t color;  // red in the lowest byte, then green, blue, alpha; alpha isn't multiplied in
};

// Triangles that share a texture.
struct CanvasBatch {
    Ref<Texture> texture;  // never none
    int layer = 0;         // the scene layer of the elements, for the cameras' masks
    uint32_t firstIndex = 0, indexCount = 0;
};

// What one canvas looks like, ready to be drawn in this order, later triangles over earlier ones, both sides visible.
// A pixel is the texture's pixel times the vertex colour, laid over what is there by its alpha. The numbers are sRGB as
// they stand: no light, no tone mapping, and the mixing happens in sRGB too, so that colours and text come out exact.
// Clipping, shadows and rounded corners are in the triangles and textures already.
struct CanvasBatches {
    std::vector<CanvasVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<CanvasBatch> batches;
    // False: positions are window pixels from the bottom left, drawn over everything else (z is 0).
    // True: positions are metres in the world, drawn by each camera whose mask holds the layer, behind what is nearer.
    bool isInWorld = false;
    // Grows with every change of the above.
    int version = 0;

    // Those of all active canvases in drawing order. Each call first brings them, and their layout, up to date; where
    // nothing changed that costs nothing.
    static std::vector<const CanvasBatches*> All();
};

}  // namespace engine
