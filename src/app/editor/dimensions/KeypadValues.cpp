#include "app/editor/dimensions/KeypadValues.h"

#include <algorithm>
#include <cmath>

#include "app/state/EditStep.h"
#include "app/ui/GuiUtils.h"
#include "document/core/Distance.h"
#include "document/core/Fraction.h"
#include "engine/base/Numbers.h"

namespace app {

namespace {

constexpr double kSame = ChangeDimensionBase::kSame;
constexpr double kSlack = .001;   // by which a length may be below its least
constexpr double kLargest = 1e7;  // beyond every length in every unit, and still countable in inches

bool Uses(const char* unit) { return GuiUtils::UsedUnit()->Unit() == unit; }

// The keys write nothing but digits and one point, and a fraction behind inches: "7 3/8".
double Number(const std::string& text) {
    if (const size_t slash = text.find('/'); slash != text.npos) {
        const size_t top = text.rfind(' ', slash) + 1;
        const double bottom = Number(text.substr(slash + 1));
        return Number(text.substr(0, top)) + (bottom > 0 ? Number(text.substr(top, slash - top)) / bottom : 0);
    }
    const std::string whole = text.substr(0, text.find(' '));
    return std::min(ParseDouble(whole.ends_with('.') ? whole + "0" : whole).value_or(0), kLargest);
}

std::string MetricText(double metres, bool trim) {
    return Distance(metres).ToStringMeters({.trim = trim, .decimalPoint = '.'});
}

}  // namespace

KeypadValues::KeypadValues(std::vector<SizePickerTab> tabs, bool keepAspectRatio)
    : tabs_(std::move(tabs)), keepsRatio_(keepAspectRatio) {
    if (tabs_.empty()) tabs_.emplace_back();
    for (SizePickerTab& tab : tabs_) tab.dims.resize(std::min(tab.dims.size(), size_t(kRows)));
    ReadValues();
}

// ---- Showing ---------------------------------------------------------------------------------------------------

int KeypadValues::RowCount() const { return int(tabs_[0].dims.size()); }

Caption KeypadValues::RowTitle(int row) const { return row < Count() ? Dims()[size_t(row)]->Title() : Caption(); }

bool KeypadValues::IsShown(Field field) {
    if (!GuiUtils::UseInches()) return field == Plain;
    return field == Inches || (field == Feet && Uses("ft")) || (field == Part && GuiUtils::UsedUnit()->Delimeter() > 1);
}

KeypadValues::Field KeypadValues::ActiveField() const {
    if (!GuiUtils::UseInches()) return Plain;
    return Uses("ft") && !isInch_ ? Feet : Inches;
}

void KeypadValues::ReadValues() {
    values_.clear(), isTyped_.assign(tabs_.size(), {});
    for (const SizePickerTab& tab : tabs_) {
        values_.emplace_back();
        for (const auto& dim : tab.dims) values_.back().push_back(dim->Value());
    }
    ShowValues();
}

void KeypadValues::ShowValues() {
    isInch_ = isInch_ && Uses("ft");
    texts_ = {};
    letters_.clear(), beyond_.clear();
    for (int row = 0; row < Count(); row++) ShowValue(row);
}

void KeypadValues::ShowValue(int row) {
    auto& texts = texts_[size_t(row)];
    if (!GuiUtils::UseInches()) {
        texts[Plain] = MetricText(Value(row), true);
        return;
    }
    const double inches = Distance(Value(row)).TotalInches();
    const int precision = GuiUtils::UsedUnit()->Delimeter();
    const int whole =
        precision > 1 ? Fraction::RoundToMixedFraction(inches, precision).whole : int(std::nearbyint(inches));
    texts[Feet] = ToText(Uses("ft") ? whole / 12 : 0);
    texts[Inches] = ToText(Uses("ft") ? whole % 12 : whole);
    texts[Part] = Fraction::ToFractions(inches, precision, false);
}

// ---- Typing ----------------------------------------------------------------------------------------------------

void KeypadValues::Digit(int digit) { Write((isSelected_ || ActiveText() == "0" ? "" : Typed()) + ToText(digit)); }

void KeypadValues::Point() {
    if (isSelected_) Write("0.");
    else if (Typed().find('.') == std::string::npos) Write(Typed() + ".");
}

void KeypadValues::Mark(char mark) {
    if (!GuiUtils::UseInches() || isSelected_ || !hasActive_) return;
    const std::string text = ActiveText();
    if (ActiveField() == Feet) {
        if (mark == '/' || row_ >= Count()) return;
        texts_[size_t(row_)][Inches] = texts_[size_t(row_)][Part] = "0";
        Write(text);
        Activate(row_, Inches);
    } else if (mark == '/' ? text.find('/') == text.npos && !text.ends_with(' ')
                           : mark == ' ' && text.find_first_of("/ ") == text.npos) {
        Write(text + mark);
    }
}

void KeypadValues::UnitLetter(char letter) {
    if (GuiUtils::UseInches() || isSelected_ || !hasActive_) return;
    if (letters_.empty()) written_ = Typed();
    const std::string letters = letters_ + letter;
    const int perMetre = letters == "m" ? 1 : letters == "cm" ? 100 : letters == "mm" ? 1000 : 0;
    if (perMetre) Write(ToGeneralText(Number(written_) * GuiUtils::UsedUnit()->Delimeter() / perMetre, 9));
    letters_ = letters;
}

void KeypadValues::Clear() {
    const std::string& text = ActiveText();
    Write(isSelected_ || text.size() < 2 ? "0" : text.substr(0, text.size() - 1));
}

double KeypadValues::TypedLength(int row) const {
    if (!GuiUtils::UseInches()) return Number(Text(row, Plain)) / GuiUtils::UsedUnit()->Delimeter();
    const double inches = Number(Text(row, Inches)) + Fraction(Text(row, Part)).ToDouble();
    return Distance::FromFootAndInches(Number(Text(row, Feet)), inches).TotalMeters();
}

void KeypadValues::Write(const std::string& text) {
    letters_.clear(), beyond_.clear();
    if (row_ >= Count()) return;
    auto& texts = texts_[size_t(row_)];
    texts[ActiveField()] = text;
    if (ActiveField() == Feet && text.ends_with('.')) texts[Inches] = texts[Part] = "0";  // 5.5 feet are 5' 6"
    if (ActiveField() == Inches && text.find_first_of("./ ") != text.npos) texts[Part] = "0";
    hasActive_ = isTyped_[tab_][size_t(row_)] = true, isSelected_ = false;
    Value(row_) = TypedLength(row_);
    if (!keepsRatio_ || !HasProportions()) return;

    const auto typed = texts;
    const double factor = Value(row_) / tabs_[0].dims[size_t(row_)]->Value();
    Scale(std::min(factor, MaxFactor()));
    if (factor <= MaxFactor()) texts = typed;
    else if (!GuiUtils::UseInches()) texts[Plain] = MetricText(Value(row_), false), beyond_ = text;
}

void KeypadValues::Activate(int row, Field field) {
    const bool isInch = field == Inches && Uses("ft");
    if (row >= Count()) return;
    if (hasActive_ && row == row_ && isInch == isInch_) {
        isSelected_ = false;
        return;
    }
    if (hasActive_) LoseFocus(row_, row);
    row_ = row, isInch_ = isInch;
    hasActive_ = isSelected_ = true;
    letters_.clear(), beyond_.clear();
}

void KeypadValues::NextField() {
    if (ActiveField() == Feet) Activate(row_, Inches);
    else Activate(row_ + 1 < Count() ? row_ + 1 : 0, Plain);
}

void KeypadValues::BeginFraction(int row) {
    if (std::exchange(hasActive_, false)) LoseFocus(row_, row);
}

void KeypadValues::LoseFocus(int row, int nextRow) {
    if (row >= Count()) return;
    const ChangeDimensionBase& dim = *Dims()[size_t(row)];
    double value = Value(row);
    // Zero feet are no mistake while the inches are still to come.
    if (nextRow != row && value < dim.MinValue() - kSlack) value = dim.Value();
    value = std::min(value, double(dim.MaxValue()));
    if (isInch_ && Number(Text(row, Inches)) >= 12)
        value = Distance::FromFootAndInches(Number(Text(row, Feet)), 11).TotalMeters();
    const bool isTidy = Text(row, Feet).find('.') == std::string::npos &&
                        (!IsShown(Part) || Text(row, Inches).find_first_of("/ ") == std::string::npos);
    if (std::abs(value - Value(row)) <= kSame && isTidy) return;
    Value(row) = value;
    ShowValue(row);
}

void KeypadValues::SetFraction(int row, const std::string& fraction) {
    if (row >= Count()) return;
    texts_[size_t(row)][Part] = fraction.empty() ? "0" : fraction;
    LoseFocus(row, row);
    Value(row) = TypedLength(row);
}

void KeypadValues::ClearRow(int row) {
    if (row >= Count()) return;
    const Field field = ActiveField();
    Activate(row, field);
    texts_[size_t(row)][Part] = texts_[size_t(row)][Inches] = "0";
    Write("0");
    Activate(row, Plain);
}

// ---- Tabs ------------------------------------------------------------------------------------------------------

void KeypadValues::CarryOver(size_t to) {
    const auto& other = tabs_[to].dims;
    for (size_t row = 0; row < std::min(Dims().size(), other.size()); row++)
        if (Dims()[row]->Dim() == other[row]->Dim())
            values_[to][row] = values_[tab_][row], isTyped_[to][row] = isTyped_[tab_][row];
}

void KeypadValues::ChangeTab(int index) {
    if (index < 0 || index >= int(tabs_.size())) return;
    CarryOver(size_t(index));
    tab_ = size_t(index);
    if (row_ >= Count()) row_ = 0;
    ShowValues();
}

// ---- Proportions: those of the first tab as they are in the plan -----------------------------------------------

bool KeypadValues::HasProportions() const {
    return Count() <= RowCount() &&
           std::ranges::all_of(tabs_[0].dims, [](const auto& dim) { return dim->Value() > 0; });
}

double KeypadValues::MaxFactor() const {
    double factor = INFINITY;
    for (const auto& dim : tabs_[0].dims) factor = std::min(factor, double(dim->MaxValue()) / dim->Value());
    return factor;
}

void KeypadValues::Scale(double factor) {
    for (int row = 0; row < Count(); row++) {
        Value(row) = factor * tabs_[0].dims[size_t(row)]->Value();
        ShowValue(row);
    }
}

void KeypadValues::SetKeepAspectRatio(bool keep) {
    keepsRatio_ = keep, beyond_.clear();
    if (!keep || Count() == 0 || !HasProportions()) return;
    Scale(std::min(std::max(Value(0), kSame) / tabs_[0].dims[0]->Value(), MaxFactor()));
    isSelected_ = false;
}

// ---- Applying --------------------------------------------------------------------------------------------------

bool KeypadValues::Apply(bool alsoUnchanged) {
    for (size_t tab = 0; tab < tabs_.size(); tab++) CarryOver(tab);
    // Before the first one is set: with a slanted wall that changes others, which nobody has typed.
    std::vector<std::pair<Ref<ChangeDimensionBase>, float>> wanted;
    bool isComplete = true;
    for (int row = 0; row < Count(); row++) {
        const auto& dim = Dims()[size_t(row)];
        const float value = float(std::min(Value(row), double(dim->MaxValue())));
        if (Value(row) < dim->MinValue() - kSlack) isComplete &= std::abs(Value(row)) >= kSame;
        else if (alsoUnchanged || isTyped_[tab_][size_t(row)] || dim->IsOnlySuggested() ||
                 std::abs(dim->Value() - value) > kSame)
            wanted.emplace_back(dim, value);
    }
    const EditStep step;
    for (const auto& [dim, value] : wanted) dim->SetValue(value);
    for (const SizePickerTab& tab : tabs_)
        for (const auto& dim : tab.dims) dim->SetOnlyInches(Uses("cm") || Uses("in"));
    return isComplete;
}

void KeypadValues::Reset() {
    {
        const EditStep step;
        for (const SizePickerTab& tab : tabs_)
            for (const auto& dim : tab.dims) dim->SetValue(dim->OriginalValue());
    }
    ReadValues();
}

bool KeypadValues::IsOriginalSize() const {
    for (size_t row = 0; row < Dims().size(); row++)
        if (std::abs(Dims()[row]->OriginalValue() - values_[tab_][row]) > kSame) return false;
    return true;
}

}  // namespace app
