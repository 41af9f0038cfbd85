#pragma once

#include "app/ui/pickers/BaseUnitsPopup.h"

namespace app {

// Chooses a fraction of an inch, as fine as the user's unit has them: "0", "1/16", "1/8", ...
class FractionPopup final : public BaseUnitsPopup {
public:
    FractionPopup(std::string current, std::function<void(const std::string&)> onApply)
        : current_(std::move(current)), onApply_(std::move(onApply)) {}

private:
    void Init() override;
    void OnApply() override;

    std::string current_;
    std::function<void(const std::string&)> onApply_;
    std::vector<std::string> fractions_;
};

}  // namespace app
