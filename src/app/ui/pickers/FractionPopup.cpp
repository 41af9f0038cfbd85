/*
 * Fills the picker with the multiples of one fraction that are below 1 and hands the chosen text
 * to the callback.
 */
#include "app/ui/pickers/FractionPopup.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "document/core/Fraction.h"

namespace app {

void FractionPopup::Init() {
    BaseUnitsPopup::Init();
    GetToolbar().Owner().SetActive(false);
    const int precision = std::clamp(GuiUtils::UsedUnit()->Delimeter(), 1, 64);
    for (int steps = 0; steps < precision; steps++) fractions_.push_back(Fraction(steps, precision).ToString());
    // Compared as text; a current value that isn't in the list starts the wheel at the first
    // entry.
    const auto found = std::ranges::find(fractions_, current_);
    Picker().SetContent(fractions_, found == fractions_.end() ? 0 : int(found - fractions_.begin()));
    Open();
}

void FractionPopup::OnApply() {
    if (onApply_) onApply_(fractions_[size_t(Picker().CurrentIndex())]);
    Dispose();
}

}  // namespace app
