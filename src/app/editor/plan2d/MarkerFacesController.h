#pragma once

#include "app/editor/dimensions/MarkerControllers.h"

namespace app {

// Makes the measure of whole faces tappable: of one, or of several that go on in one line. The keypad shows their sum,
// and one wall at an end of the line takes up the difference.
class MarkerFacesController final : public MarkerSizeController {
public:
    explicit MarkerFacesController(const std::vector<WallSideController*>& faces);
    ~MarkerFacesController() override;

private:
    Ref<ChangeDimensionBase> MakeCommand() override;

    std::vector<WeakRef<WallSideController>> faces_;
};

}  // namespace app
