/*
 * Spreads a length over two wheels as whole inches or centimetres and reads it back from them.
 * SetContent fills the wheels, a stop of either calls ApplyLength, and that goes back through
 * Rebuild when the length ends up at another value than the wheels show. length_ is null while
 * plain texts are shown, so a change of unit then rebuilds nothing. Created finds the wheels and
 * has to run before any content is set.
 */
#include "app/ui/pickers/ScrollablePickerController.h"

#include <algorithm>
#include <cmath>

#include "app/ui/GuiUtils.h"
#include "document/core/Distance.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Numbers.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// The large wheel goes up to 6 even for a shorter maximum. ApplyLength cuts down what is too long.
constexpr int kLeastOnLargeWheel = 6;  // metres or feet

double InSmallUnit(double metres) {
    return GuiUtils::UseInches() ? Distance(metres).TotalInches() : Distance(metres).TotalCentimeters();
}
int SmallPerLarge() { return GuiUtils::UseInches() ? 12 : 100; }

std::string WithUnit(const std::string& number, const char* sign, const char* metric) {
    // The inch and foot signs follow the number directly, the metric units after a space: 5' but 5
    // m.
    return GuiUtils::UseInches() ? number + sign : I18n::Concat({number, " ", I18n::Translate(metric)});
}
std::string LargeText(int value) { return WithUnit(ToText(value), "'", "m"); }
std::string SmallText(int value) { return WithUnit(Concat(value < 10 ? "0" : "", value), "\"", "cm"); }

}  // namespace

ScrollablePickerController* ScrollablePickerController::Create(SceneObject& parent) {
    const auto object = Templates::Instantiate("Popup/resize-picker", &parent);
    return object ? object->Add<ScrollablePickerController>() : nullptr;
}

void ScrollablePickerController::Created() {
    if (Rectangle* area = Rectangle::Of(&Owner()); area->IsMirrored()) area->Mirror();  // numbers read from the left
    primary_ = Owner().Find("left-container")->Add<InfiniteVerticalScrollController>();
    secondary_ = Owner().Find("right-container")->Add<InfiniteVerticalScrollController>();
    GuiUtils::UseInchesChanged.Subscribe(*this, [this] { Rebuild(); });
}

void ScrollablePickerController::Destroyed() {
    if (primary_) primary_->Destroy();
    if (secondary_) secondary_->Destroy();
}

void ScrollablePickerController::SetContent(std::vector<std::string> texts, int currentIndex) {
    // Forgets the length, or the next change of unit would put it in place of the texts.
    length_ = nullptr;
    primary_->Owner().SetActive(true);
    secondary_->Owner().SetActive(false);
    // Counted before the texts are moved into the callback, which owns them from then on.
    const int count = int(texts.size());
    primary_->SetValues(currentIndex, count, [texts = std::move(texts)](int index) { return texts[size_t(index)]; });
    primary_->SetAlignment(Align::Center);
}

bool ScrollablePickerController::SetContent(IPickedLength& length) {
    // Written as a negation so that NaN is refused as well. What was shown before stays.
    if (!(length.Value() >= 0 && length.MaxValue() > 0)) {
        ErrorHelper::LogError("The resize picker has no length to show");
        return false;
    }
    length_ = &length;
    // 1.75 m is 175 cm, so the wheels get 1 and 75. In inches it is 68.9, rounded to 69, which
    // gives 5 and 9.
    const int value = int(std::nearbyint(InSmallUnit(length.Value()))), per = SmallPerLarge();
    const double most = InSmallUnit(length.MaxValue());
    const auto apply = [this](int) { ApplyLength(); };
    const bool isSingle = length.OnlyInches();
    primary_->Owner().SetActive(!isSingle);
    secondary_->Owner().SetActive(true);
    if (isSingle) {
        // A single wheel begins at 1, so its index is one less than the value. ApplyLength adds
        // the one again.
        const auto text = [](int index) { return SmallText(index + 1); };
        secondary_->SetValues(value - 1, std::max(1, int(std::nearbyint(most))), text, apply);
    } else {
        // A maximum of 7.2 m is rounded up to 8, and one more entry for the zero makes nine. The
        // small subtraction keeps a tiny excess over a whole number from adding an entry.
        primary_->SetValues(value / per, std::max(kLeastOnLargeWheel, int(std::ceil(most / per - 1e-6))) + 1, LargeText,
                            apply);
        secondary_->SetValues(value % per, per, SmallText, apply);
    }
    primary_->SetAlignment(Align::Right);
    secondary_->SetAlignment(isSingle ? Align::Center : Align::Left);
    return true;
}

void ScrollablePickerController::Rebuild() {
    if (length_) SetContent(*length_);
}

void ScrollablePickerController::ApplyLength() {
    const Ref<ScrollablePickerController> self = this;
    const int small = primary_->Owner().IsActive()
                          ? primary_->CurrentIndex() * SmallPerLarge() + secondary_->CurrentIndex()
                          : secondary_->CurrentIndex() + 1;
    const Distance chosen = GuiUtils::UseInches() ? Distance::FromInches(small) : Distance::FromCentimeters(small);
    const float metres = float(chosen.TotalMeters());
    // Zero and anything below the least length are not passed on, and anything above the maximum
    // becomes the maximum.
    if (small > 0 && metres >= length_->LeastPicked()) length_->SetValue(std::min(metres, length_->MaxValue()));
    // With a maximum of 8.5 m, wheels at 9 m 00 set 8.5. That is 850 and not 900, so they turn
    // back to 8 m 50. SetValue may have led to the end of this picker, hence the test of self
    // first.
    if (self && std::nearbyint(InSmallUnit(length_->Value())) != small) Rebuild();
}

}  // namespace app
