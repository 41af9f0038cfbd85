#include "app/editor/plan2d/MarkerFacesController.h"

#include "app/editor/walls/WallController.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

class ChangeFacesLength final : public ChangeDimensionBase {
public:
    explicit ChangeFacesLength(std::vector<Ref<WallSide>> faces)
        : ChangeDimensionBase("Length"), faces_(std::move(faces)) {}

    float Value() const override {
        float sum = 0;
        for (const auto& side : faces_)
            if (const auto* face = Shown(side)) sum += face->GetLength(ISizedController::Length);
        return sum;
    }
    float MinValue() const override { return .1f; }
    float MaxValue() const override { return float(ModelSettings::WallMaxLength()); }

    void SetValue(float metres) override {
        if (std::abs(metres - Value()) < kSame) return;
        // A wall may grow into its neighbour, which leaves the sum as it was.
        for (auto side = faces_.rbegin(); side != faces_.rend(); ++side) {
            EditStep step;
            if (Grow(Shown(*side), metres - Value()) && std::abs(metres - Value()) < 10 * kSame) return;
            step.RollBack();
        }
        NotificationBox::Show("#CannotChangeWallLength", true);
    }

private:
    static WallSideController* Shown(const Ref<WallSide>& side) {
        return AbstractController::For<WallSideController>(side.Get());
    }
    bool Grow(const WallSideController* face, float metres) const {
        const float length = face ? face->GetLength(ISizedController::Length) + metres : 0;
        return length >= MinValue() &&
               WallController::TrySetLength(&face->ParentWall()->GetWall(), length, face->IsPrimaryLength());
    }

    std::vector<Ref<WallSide>> faces_;
};

}  // namespace

MarkerFacesController::MarkerFacesController(const std::vector<WallSideController*>& faces)
    : faces_(faces.begin(), faces.end()) {}
MarkerFacesController::~MarkerFacesController() = default;

Ref<ChangeDimensionBase> MarkerFacesController::MakeCommand() {
    std::vector<Ref<WallSide>> sides;
    for (const auto& face : faces_)
        if (face) sides.emplace_back(&face->Side());
    return Make<ChangeFacesLength>(std::move(sides));
}

}  // namespace app
