/*
 * Turns key presses into lengths in metres for rows of sizes on tabs, and sets them in the plan on
 * request. A key extends the text from Typed() and hands it to Write, which spreads it over the
 * row's fields and reads them back into values_. Leaving a field runs LoseFocus, which corrects
 * the length through Meant and tidies what is shown. Typing leaves the dimensions alone: until
 * Apply or Reset their Value() is still the length in the plan, against which guesses, proportions
 * and limits are measured.
 */
#include "app/editor/dimensions/KeypadValues.h"

#include <algorithm>
#include <cmath>

#include "app/editor/scene/AbstractController.h"
#include "app/state/EditStep.h"
#include "app/state/SelectionManager.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Distance.h"
#include "document/core/Fraction.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

namespace {

constexpr double kSame = ChangeDimensionBase::kSame;
constexpr double kSlack = .001;   // by which a length may be below its least
constexpr double kLargest = 1e7;  // beyond every length in every unit, and still countable in inches

bool Uses(const char* unit) { return GuiUtils::UsedUnit()->Unit() == unit; }

// The keys write nothing but digits and one point, and a fraction behind inches, "7 3/8", or feet before them, "12'7".
double Number(const std::string& text) {
    // "12'7" gives 12 * 12 + 7 = 151 inches.
    if (const size_t feet = text.find('\''); feet != text.npos)
        return 12 * Number(text.substr(0, feet)) + Number(text.substr(feet + 1));
    if (const size_t slash = text.find('/'); slash != text.npos) {
        // In "7 3/8" the top begins behind the space, which gives 7 + 3 / 8 = 7.375. Without a
        // space rfind finds nothing, the sum wraps to 0 and the whole part is empty.
        const size_t top = text.rfind(' ', slash) + 1;
        const double bottom = Number(text.substr(slash + 1));
        // A bottom that is zero or not typed yet adds nothing: "7 3/" is still 7.
        return Number(text.substr(0, top)) + (bottom > 0 ? Number(text.substr(top, slash - top)) / bottom : 0);
    }
    const std::string whole = text.substr(0, text.find(' '));
    // "5." is read as "5.0", and what can't be read counts as 0.
    return std::min(ParseDouble(whole.ends_with('.') ? whole + "0" : whole).value_or(0), kLargest);
}

// "1 200" has a space for the thousands, "7 1/2" one before its fraction.
std::string WithoutSpaces(std::string text) {
    if (!Contains(text, "/")) std::erase(text, ' ');
    return text;
}

// Metres, where it says so itself and the user works in other units: "380 cm", "12'7".
std::optional<double> WrittenLength(const std::string& typed) {
    const size_t end = typed.find_first_of("mc");
    const std::string unit = end == typed.npos ? "" : typed.substr(end);
    // "380 cm" gives 380 / 100 = 3.8. The unit has to match as a whole, so a half written "c" is
    // no length yet.
    for (const auto& [name, perMetre] : {std::pair("m", 1), {"cm", 100}, {"mm", 1000}})
        if (unit == name) return Number(WithoutSpaces(typed.substr(0, end))) / perMetre;
    if (unit.size() > 1 && unit[1] >= '0' && unit[1] <= '9') {  // "3m60", "3m5cm"
        const std::string metres = WithoutSpaces(typed.substr(0, end)),
                          rest = unit.substr(1, unit.find_first_of("mc", 1) - 1);
        // Digits behind the "m" are decimals unless "cm" closes them: "3m60" is 3.60 and "3m5" is
        // 3.5, but "3m5cm" is 3.05.
        return unit.ends_with("cm") ? Number(metres) + Number(rest) / 100 : Number(metres + "." + rest);
    }
    const bool hasMark = unit.empty() && typed.find_first_of("'\"") != typed.npos;
    // Who works in inches has fields for these marks, and FillIn spreads the text over them; only
    // for metric users is it converted here.
    if (GuiUtils::UseInches() || !hasMark) return {};
    return Distance::FromFootAndInches(0, Number(typed.substr(0, typed.find('"')))).TotalMeters();
}

std::string MetricText(double metres, bool trim) {
    // Always a point, whatever the user's decimal sign, because Number reads this text again.
    return Distance(metres).ToStringMeters({.trim = trim, .decimalPoint = '.'});
}

}  // namespace

KeypadValues::KeypadValues(std::vector<SizePickerTab> tabs, bool keepAspectRatio)
    : tabs_(std::move(tabs)), keepsRatio_(keepAspectRatio) {
    // One empty tab replaces none, since tabs_[0] is used without a check.
    if (tabs_.empty()) tabs_.emplace_back();
    for (SizePickerTab& tab : tabs_) tab.dims.resize(std::min(tab.dims.size(), size_t(kRows)));
    ReadValues();
}

// ---- Showing ---------------------------------------------------------------------------------------------------

int KeypadValues::RowCount() const { return int(tabs_[0].dims.size()); }

Caption KeypadValues::RowTitle(int row) const { return row < Count() ? Dims()[size_t(row)]->Title() : Caption(); }

bool KeypadValues::IsShown(Field field) {
    if (!GuiUtils::UseInches()) return field == Plain;
    // Inches show with every unit of that system, feet only with "ft", and fractions only if the
    // unit is divided.
    return field == Inches || (field == Feet && Uses("ft")) || (field == Part && GuiUtils::UsedUnit()->Delimeter() > 1);
}

KeypadValues::Field KeypadValues::ActiveField() const {
    if (!GuiUtils::UseInches()) return Plain;
    // Never Part: fractions come in through SetFraction or are typed behind the inches.
    return Uses("ft") && !isInch_ ? Feet : Inches;
}

void KeypadValues::ReadValues() {
    // Forgets what was typed on all tabs, not only on the one that is shown.
    values_.clear(), isTyped_.assign(tabs_.size(), {});
    for (const SizePickerTab& tab : tabs_) {
        values_.emplace_back();
        for (const auto& dim : tab.dims) values_.back().push_back(dim->Value());
    }
    ShowValues();
}

void KeypadValues::ShowValues() {
    // Only with feet are there two fields to tell apart.
    isInch_ = isInch_ && Uses("ft");
    texts_ = {};
    typed_.clear();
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
    // The whole inches are taken after rounding, so that a fraction rounded up to a full inch
    // carries into inches and feet. 75 inches become 6' 3".
    const int whole =
        precision > 1 ? Fraction::RoundToMixedFraction(inches, precision).whole : int(std::nearbyint(inches));
    // Feet get "0" where they aren't shown, because TypedLength adds all three fields.
    texts[Feet] = ToText(Uses("ft") ? whole / 12 : 0);
    texts[Inches] = ToText(Uses("ft") ? whole % 12 : whole);
    texts[Part] = Fraction::ToFractions(inches, precision, false);
}

// ---- Typing ----------------------------------------------------------------------------------------------------

std::string KeypadValues::Typed() const {
    // A selected field is replaced by the next key, so its own text is left out.
    if (isSelected_) return Before();
    // Behind a unit one goes on with what that has made of the number.
    const bool hasUnit = typed_.ends_with("cm") || typed_.ends_with("mm") || typed_.ends_with('"');
    return typed_.empty() || hasUnit ? Before() + ActiveText() : typed_;
}

void KeypadValues::Digit(int digit) {
    std::string text = Typed();
    // A lone zero gives way: "0" and 5 make "5", "12'0" and 5 make "12'5". "10" and "0." stay as
    // they are.
    if (text == "0" || text.ends_with("'0") || (GuiUtils::UseInches() && text.ends_with(" 0"))) text.pop_back();
    Write(text + ToText(digit));
}

void KeypadValues::Point() {
    // One point for each number: the search starts behind the last foot mark or space, so inches
    // may have a point of their own.
    const std::string text = Typed();
    if (isSelected_) Write(text + "0.");
    else if (text.find('.', text.find_last_of("' ") + 1) == text.npos) Write(text + ".");
}

void KeypadValues::Mark(char mark) {
    if (isSelected_ || !hasActive_ || row_ >= Count() || typed_.find_first_of("mc") != typed_.npos) return;
    std::string text = Typed();
    const auto marks = std::ranges::count_if(text, [](char each) { return each == '\'' || each == ' '; });
    // Allows one mark before the fraction, or two with feet: "12'7" takes a space for its
    // fraction, "12'7 3" takes no further one.
    const bool hasFeet = Uses("ft") || Contains(text, "'"), isFraction = Contains(text, "/"),
               isBehindDigit = !text.ends_with(' ') && !text.ends_with('\'');
    if (mark == '\'' || mark == '"') {
        if (text.ends_with(' ')) text.pop_back();
        // The foot mark has to come before inches and fraction. Where plain inches are in use the
        // inch mark says nothing new.
        if (mark == '"' ? Uses("in") : text.find_first_of("' /") != text.npos) return;
    } else if (!isBehindDigit || isFraction || (mark == ' ' ? marks > int(hasFeet) : Uses("ft") && marks == 0)) {
        return;
    }
    // TypedLength would still add the old fraction to what the mark begins.
    if (!isInch_) texts_[size_t(row_)][Part] = "0";
    Write(text + mark);
}

void KeypadValues::UnitLetter(char letter) {
    if (isSelected_ || !hasActive_) return;
    // Not Typed(), which puts the converted number in place of a finished unit: a further letter
    // would then begin a second unit instead of being ignored.
    const std::string text = typed_.empty() ? Before() + ActiveText() : typed_;
    if (!text.ends_with("cm") && !text.ends_with("mm") && !text.ends_with('"')) Write(text + letter);
}

void KeypadValues::Clear() {
    const std::string& text = ActiveText();
    if (isSelected_) return Write(Before() + "0");
    std::string typed = Typed();
    // After a unit the field shows a converted number, and that one is shortened: in centimetres
    // "3.8m" shows 380 and becomes "38".
    if (!typed.ends_with(text)) typed = Before() + text;
    typed.pop_back();
    // The last character is replaced by a zero, so the field isn't left empty.
    Write(text.size() < 2 ? typed + "0" : typed);
}

double KeypadValues::TypedLength(int row) const {
    // For metric units Delimeter() is the number of them in a metre: 380 cm give 3.8.
    if (!GuiUtils::UseInches()) return Number(Text(row, Plain)) / GuiUtils::UsedUnit()->Delimeter();
    const double inches = Number(Text(row, Inches)) + Fraction(Text(row, Part)).ToDouble();
    return Distance::FromFootAndInches(Number(Text(row, Feet)), inches).TotalMeters();
}

// Plans are in centimetres or metres: who types "380" or "3.80" from one may not look at the keypad's unit. The other
// one is meant where this one can't be, or would change the length beyond belief.
double KeypadValues::Meant(int row) const {
    // inMetres is the typed number taken as metres. It equals value exactly when the user works in
    // metres.
    const double value = values_[tab_][size_t(row)], inMetres = value * GuiUtils::UsedUnit()->Delimeter();
    // A guess is made only for a bare metric number in the active row. With a written unit there
    // is nothing to guess, and with kept proportions the other rows already follow this one.
    if (GuiUtils::UseInches() || keepsRatio_ || row != row_ || !isTyped_[tab_][size_t(row)] || isUnitWritten_)
        return value;
    const ChangeDimensionBase& dim = *Dims()[size_t(row)];
    const double most = dim.LikelyMost();
    const auto fits = [&](double length) { return length >= dim.MinValue() - kSlack && length <= most; };
    // "380" typed in metres could mean 3.8, and "3.80" typed in centimetres could mean 3.8 as
    // well.
    const double other = inMetres == value ? value / 100 : inMetres;
    if (other < dim.MinValue() - kSlack || other > dim.MaxValue()) return value;
    // A size that may be zero is a gap, for which a present length of 0 is real and not unknown.
    const bool isGap = dim.MinValue() <= 0;
    constexpr double kRoom = 4;  // where nothing was known before, as on a plan's picture
    const double before = dim.Value() > 0 || isGap ? dim.Value() : kRoom;
    if (inMetres == value) {
        // "10" is a thin wall; but "4" is no window of 4 cm where there is only room for one of 2 m.
        const double usual = dim.LargestUsual();
        // Too long but near enough counts as meant and is capped later: 60 where 4 m stood passes
        // 60 < 64, if it is also below 4 * most. 380 fails and becomes 3.8.
        const bool isMeant = fits(value) ? value < usual || value < before * usual * .6
                                         : value < 5 || (!isGap && value < before * 16 && value < 4 * most);
        // Except for gaps, 30 times the former length is beyond belief: 4 where .1 m stood becomes
        // .04, if that is allowed.
        return isMeant && (isGap || value < before * 30) ? value : other;
    }
    // Too long stays and is capped by the caller; too short can only have been metres.
    if (!fits(value)) return value > most ? value : other;
    if (other > most + 3) return value;  // no wall grows by so much
    const std::string& text = Text(row, Plain);
    const size_t point = text.find('.');
    // A whole number of centimetres is taken at its word.
    if (point == text.npos) return value;
    // Few type tenths of a millimetre, or less than a centimetre.
    const bool isFine = text.starts_with("0.") || (text.size() > point + 2 && (isGap || value < before / 3));
    // "2.5" where 1 m stood: .025 is below 1 / 28, so 2.5 m are meant, if both lengths passed the
    // tests above.
    return isFine || value < before / 28 ? other : value;
}

void KeypadValues::Write(const std::string& typed) {
    if (row_ >= Count()) return;
    // With the whole row selected, the new number replaces its inches and fraction too, not only
    // the active field.
    if (isSelected_ && isRowSelected_) texts_[size_t(row_)][Inches] = texts_[size_t(row_)][Part] = "0";
    typed_ = typed;
    // From here on Meant takes the row's number literally.
    isUnitWritten_ = typed.find_first_of("mc'\"") != typed.npos;
    hasActive_ = isTyped_[tab_][size_t(row_)] = true, isSelected_ = false;
    if (const auto length = WrittenLength(typed); length && GuiUtils::UseInches()) {
        // A metric length typed by a user of inches is converted at once, so the row shows it in
        // feet and inches.
        Value(row_) = std::min(*length, double(Dims()[size_t(row_)]->MaxValue())), isInch_ = false;
        ShowValue(row_);
    } else {
        FillIn();
        // Not held within the limits yet, since a number may pass through lengths that are too
        // short while it is typed. LoseFocus and Apply see to that.
        Value(row_) = TypedLength(row_);
    }
    if (!keepsRatio_ || !HasProportions()) return;

    auto& texts = texts_[size_t(row_)];
    // Scale rewrites all rows, this one too, and would turn a half typed "3." into a finished
    // number.
    const auto shown = texts;
    // Measured from the plan and not from the last key, so errors don't add up: for 2 by 1 m,
    // typing 3 gives 1.5 and the other side becomes 1.5 m.
    const double factor = Value(row_) / tabs_[0].dims[size_t(row_)]->Value();
    Scale(std::min(factor, MaxFactor()));
    // If the factor was cut, the row keeps the largest length that Scale has written, not what was
    // typed.
    if (factor <= MaxFactor()) texts = shown;
    else if (!GuiUtils::UseInches()) texts[Plain] = MetricText(Value(row_), false);
}

// What was typed, into the fields of its row.
void KeypadValues::FillIn() {
    auto& texts = texts_[size_t(row_)];
    const std::string number = typed_.substr(0, typed_.find_first_of("mc"));  // a unit may be half written
    if (!GuiUtils::UseInches()) {
        const auto length = WrittenLength(typed_);
        texts[Plain] = length ? ToGeneralText(*length * GuiUtils::UsedUnit()->Delimeter(), 9) : number;
        // Number would stop at a space and divide at a slash.
        std::erase_if(texts[Plain], [](char each) { return each == ' ' || each == '/'; });
        return;
    }
    std::string inches = number;
    if (Uses("ft")) {
        const bool hasMark = inches.ends_with('"');
        if (hasMark) inches.pop_back();
        // Without a separator this is the whole text: only feet were typed.
        const size_t end = std::min(inches.find_first_of("' "), inches.size());
        const std::string rest = inches.substr(std::min(end + 1, inches.size()));
        // 32" and 35 3/4", but neither 12' 7" nor 12 7".
        const bool isAlone =
            hasMark && !Contains(inches, "'") && (rest.empty() || (Contains(rest, "/") && !Contains(rest, " ")));
        // For 35 3/4" the rest is a bare fraction, so all of it goes to the inches. In 12 7" the
        // 12 are feet.
        texts[Feet] = isAlone ? "0" : inches.substr(0, end);
        isInch_ = isAlone || end < inches.size();
        if (isAlone || Contains(texts[Feet], ".")) texts[Inches] = texts[Part] = "0";  // 5.5 feet are 5' 6"
        // Feet alone leave the inches that are shown as they were.
        if (!isInch_) return;
        // "12'" has nothing behind its mark, which means zero inches and not the former ones.
        if (!isAlone) inches = rest.empty() ? "0" : rest;
    }
    texts[Inches] = inches;
    // The inches now hold their own fraction or decimals; the separate field would be added on
    // top.
    if (inches.find_first_of("./ '") != inches.npos) texts[Part] = "0";
}

void KeypadValues::Activate(int row, Field field) {
    const bool isInch = field == Inches && Uses("ft");
    if (row >= Count()) return;
    // Activating the same field again only drops the selection, so that typing goes on behind its
    // text.
    if (hasActive_ && row == row_ && isInch == isInch_) {
        isSelected_ = false;
        return;
    }
    // Has to come before row_ changes, because Meant guesses only for the active row.
    if (hasActive_) LoseFocus(row_, row);
    // Entering another row by its first field selects all of it, so that typing a few feet doesn't
    // keep old inches.
    isRowSelected_ = row != row_ && !isInch;
    row_ = row, isInch_ = isInch;
    hasActive_ = isSelected_ = true;
    typed_.clear();
}

void KeypadValues::SelectRow() {
    if (!hasActive_) return;
    Activate(row_, Plain);
    isSelected_ = isRowSelected_ = true;
}

void KeypadValues::NextField(bool isBack) {
    if (Count() == 0) return;
    // Forward from feet and back from inches stay in the row.
    if (Uses("ft") && isInch_ == isBack) Activate(row_, isBack ? Feet : Inches);
    else Activate((row_ + (isBack ? Count() - 1 : 1)) % Count(), isBack ? Inches : Plain);
    isSelected_ = true;  // also where it is the only field
}

void KeypadValues::BeginFraction(int row) {
    if (std::exchange(hasActive_, false)) LoseFocus(row_, row);
    row_ = row, isRowSelected_ = false, isSelected_ = true;  // what is typed next leaves the fraction
}

void KeypadValues::LoseFocus(int row, int nextRow) {
    typed_.clear();
    if (row >= Count()) return;
    const ChangeDimensionBase& dim = *Dims()[size_t(row)];
    double value = Meant(row);
    // Zero feet are no mistake while the inches are still to come.
    if (nextRow != row && value < dim.MinValue() - kSlack) value = dim.Value();
    value = std::min(value, double(dim.MaxValue()));
    const std::string& inches = Text(row, Inches);
    // Tidy fields have no decimal feet, less than 12 inches beside feet, and no fraction among the
    // inches. A typed 32" has 32 there and is shown again as 2' 8".
    const bool isTidy = !Contains(Text(row, Feet), ".") && !Contains(inches, "'") &&
                        (!Uses("ft") || Number(inches) < 12) &&
                        (!IsShown(Part) || inches.find_first_of("/ ") == inches.npos);
    // An unchanged, tidy row keeps the text as it was typed.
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
    // Done by hand, because a "0" written into the feet leaves the inches alone.
    texts_[size_t(row)][Part] = texts_[size_t(row)][Inches] = "0";
    Write(Before() + "0");
    Activate(row, Plain);
}

// ---- Tabs ------------------------------------------------------------------------------------------------------

void KeypadValues::CarryOver(size_t to) {
    const auto& other = tabs_[to].dims;
    // A length is carried only where the same row holds the same kind of size on both tabs.
    // Whether it was typed goes along, so Meant and Apply treat it alike there.
    for (size_t row = 0; row < std::min(Dims().size(), other.size()); row++)
        if (Dims()[row]->Dim() == other[row]->Dim())
            values_[to][row] = values_[tab_][row], isTyped_[to][row] = isTyped_[tab_][row];
}

void KeypadValues::ChangeTab(int index) {
    if (index < 0 || index >= int(tabs_.size())) return;
    // Before tab_ changes, as it copies from the current tab.
    CarryOver(size_t(index));
    tab_ = size_t(index);
    if (row_ >= Count()) row_ = 0;
    ShowValues();
}

// ---- Proportions: those of the first tab as they are in the plan -----------------------------------------------

bool KeypadValues::HasProportions() const {
    // The plan's lengths are divisors in MaxFactor and Scale, so each has to be above zero.
    return Count() <= RowCount() &&
           std::ranges::all_of(tabs_[0].dims, [](const auto& dim) { return dim->Value() > 0; });
}

double KeypadValues::MaxFactor() const {
    // The size that reaches its limit first decides: 2 by 1 m with limits of 5 and 2 m give
    // min(2.5, 2) = 2.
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
    keepsRatio_ = keep, typed_.clear();
    if (!keep || Count() == 0 || !HasProportions()) return;
    // The first row leads and the others follow it. A length of zero is raised to kSame, since a
    // factor of 0 would flatten all of them.
    Scale(std::min(std::max(Value(0), kSame) / tabs_[0].dims[0]->Value(), MaxFactor()));
}

// ---- Applying --------------------------------------------------------------------------------------------------

namespace {

// What is tried may take the selected wall out of the plan and put it back: the next length is still meant for it.
void Set(ChangeDimensionBase& dim, float metres) {
    // Held by a Ref, so that the object outlives being taken out of the plan.
    const Ref<SelectionManager> selection = EditorHelper::Selection();
    const Ref<DomainObject> clicked = selection ? selection->GetClicked() : nullptr;
    dim.SetValue(metres);
    // Selected again only if nothing else was selected meanwhile and the object still has a
    // controller.
    if (clicked && !selection->GetClicked() && AbstractController::For<AbstractController>(clicked.Get()))
        selection->Set(clicked);
}

}  // namespace

bool KeypadValues::Apply(bool alsoUnchanged) {
    // Brings the other tabs up to date; only the rows of the current one are set below.
    for (size_t tab = 0; tab < tabs_.size(); tab++) CarryOver(tab);
    // Before the first one is set: with a slanted wall that changes others, which nobody has typed.
    std::vector<std::pair<Ref<ChangeDimensionBase>, float>> wanted, refused;
    bool isComplete = true;
    for (int row = 0; row < Count(); row++) {
        const auto& dim = Dims()[size_t(row)];
        const float value = float(std::min(Meant(row), double(dim->MaxValue())));
        // Too short a length is left out, but only one of about zero makes the result false.
        if (value < dim->MinValue() - kSlack) isComplete &= std::abs(Value(row)) >= kSame;
        else if (alsoUnchanged || isTyped_[tab_][size_t(row)] || dim->IsOnlySuggested() ||
                 std::abs(dim->Value() - value) > kSame)
            wanted.emplace_back(dim, value);
    }
    // One step around all lengths, so that RollBack takes back those already set too.
    EditStep step;
    for (const auto& [dim, value] : wanted) {
        const float before = dim->Value();
        Set(*dim, value);
        // Refused means that a real change was asked for and the plan's length has hardly moved.
        if (std::abs(value - before) <= kSame || std::abs(dim->Value() - before) > kSame) continue;
        refused.emplace_back(dim, value);
        if (!keepsRatio_) continue;
        // The proportions are kept only if none changes.
        step.RollBack();
        NotificationBox::Show("#NoRoomThere", true);
        break;
    }
    // Of two that were mistyped together, the first may have needed the second.
    if (!keepsRatio_ && !refused.empty() && refused.size() < wanted.size()) {
        // The notice of the first try goes, as the second may succeed now that the other lengths
        // are set.
        PopupsManager::DisposePopup<NotificationBox>();
        for (const auto& [dim, value] : refused) Set(*dim, value);
    }
    // Each size on all tabs remembers whether the small unit was in use, also those that were not
    // changed.
    for (const SizePickerTab& tab : tabs_)
        for (const auto& dim : tab.dims) dim->SetOnlyInches(Uses("cm") || Uses("in"));
    return isComplete;
}

void KeypadValues::Reset() {
    {
        const EditStep step;
        for (const SizePickerTab& tab : tabs_)
            for (const auto& dim : tab.dims) dim->Reset();
    }
    // After the step has ended, so that the fields show the lengths that the reset has left.
    ReadValues();
}

bool KeypadValues::IsOriginalSize() const {
    for (size_t row = 0; row < Dims().size(); row++)
        if (std::abs(Dims()[row]->OriginalValue() - values_[tab_][row]) > kSame) return false;
    return true;
}

}  // namespace app
