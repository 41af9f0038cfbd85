#pragma once

#include <cstdint>

namespace app {

// What scene objects are put on; cameras draw and rays hit a choice of them.
struct Layers {
    enum : int {
        Default = 0,  // in the plan: the floors whose finish is shown
        UI = 5,
        FloorFurniture = 8,  // and walls lower than their room
        Floor2D = 9,         // the plan's fill under the rooms
        Floor3D = 10,
        CeilingFurniture = 11,
        Ceiling3D = 12,
        WallFurniture = 13,
        Wall2D = 14,
        Wall3D = 15,
        Background2D = 16,
        WalkPerson = 17,
        Floor2DEdit = 19,
        SizeMarkersNew = 21,
        WireFurniture = 22,  // the plan's symbols of furniture
        Screenshot = 23,
        ModelPreview = 24  // what the asset editor shows of one model
    };

    template <class... Each>
    static constexpr uint32_t Mask(Each... layers) {
        return ((1u << layers) | ... | 0u);
    }
    // What the 3D views draw: all but what stands only in the plan.
    static constexpr uint32_t In3D =
        ~(1u << Floor2D | 1u << Wall2D | 1u << Background2D | 1u << Floor2DEdit | 1u << SizeMarkersNew |
          1u << WireFurniture | 1u << Screenshot | 1u << ModelPreview);
};

}  // namespace app
