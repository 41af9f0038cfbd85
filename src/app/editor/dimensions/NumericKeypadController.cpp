/*
 * Builds the rows of the keypad and brings taps, typed characters and editing keys to values_,
 * which holds what has been entered. Created binds everything once; afterwards Arrange moves the
 * same keys about when the screen changes, and ShowUnit adapts the fields when the unit does.
 * Handlers change values_ without redrawing anything, because LateStep writes all texts, marks and
 * the caret anew. Parts are found by name, so the names given in BindRow have to agree with those
 * looked up elsewhere.
 */
#include "app/editor/dimensions/NumericKeypadController.h"

#include <cmath>

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/scene/AbstractController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/pickers/FractionPopup.h"
#include "document/core/I18n.h"
#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/Toggle.h"
#include "engine/input/Input.h"

namespace app {

namespace {

using Field = KeypadValues::Field;

constexpr Field kFields[] = {Field::Plain, Field::Feet, Field::Inches, Field::Part};
// Indexed by the Field itself, so the order must follow that enum's values. The row number is
// appended, as in "input-feet-0".
constexpr const char* kFieldNames[] = {"input-", "input-feet-", "input-inches-", "input-fraction-"};
constexpr double kBlink = .5;  // seconds
// In seconds too: the second tap must come sooner than this after the first.
constexpr double kDoubleTap = .5;

// Among the fields of its row.
float WidthOf(Field field) {
    // Fields shown together fill about the same width in each case: feet, inches and fraction take
    // 60 + 60 + 76 = 196, feet and inches 95 + 95 = 190, inches and fraction 95 + 90 = 185, and a
    // single field 200.
    const bool hasFeet = KeypadValues::IsShown(Field::Feet), hasPart = KeypadValues::IsShown(Field::Part);
    if (field == Field::Part) return hasFeet ? 76 : 90;
    if (field == Field::Plain) return 200;
    return hasFeet ? (hasPart ? 60 : 95) : (hasPart ? 95 : 200);
}

// Numbers and their keys read from the left in every language.
void Unmirror(const SceneObject& object) {
    if (Rectangle* area = Rectangle::Of(&object); area->IsMirrored()) area->Mirror();
}

}  // namespace

// ---- Building --------------------------------------------------------------------------------------------------

Button& NumericKeypadController::ButtonOf(const std::string& name) const { return *Part(name).Get<Button>(); }

Label& NumericKeypadController::TitleOf(int row) const { return *Part(Concat("row-", row)).GetBelow<Label>(); }

void NumericKeypadController::Created() {
    for (const auto& [name, caption] :
         {std::pair{"done-button", "Apply"}, {"cancel-button", "Cancel"}, {"reset-button", "Reset button"}})
        Part(name).GetBelow<Label>()->SetText(I18n::Translate(caption));
    Unmirror(Part("num-group"));
    for (int digit = 0; digit <= 9; digit++) {
        Part(Concat(digit, "-button")).GetBelow<Label>()->SetText(ToText(digit));
        BindKey(Concat(digit, "-button"), [this, digit] { values_.Digit(digit); });
    }
    BindKey("point-button", [this] { values_.Point(); });
    BindKey("clear-button", [this] { values_.Clear(); });
    // Has to come before ShowUnit and ShowTexts, which use fields_ and the row titles made here.
    for (int row = 0; row < KeypadValues::kRows; row++) BindRow(row);

    Part("keepAR-button").SetActive(showAR_);
    auto* keep = Part("keepAR-button").GetBelow<Toggle>();
    // Set before subscribing and without an event, so that showing the present state isn't taken
    // for a change by the user.
    keep->SetOnSilently(values_.KeepsAspectRatio());
    keep->Changed.Subscribe(*this, [this](bool isOn) { values_.SetKeepAspectRatio(isOn); });
    // A tap anywhere on the button flips the switch, and its Changed event then carries the state
    // to values_.
    ButtonOf("keepAR-button").Clicked.Subscribe(*this, [keep] { keep->SetOn(!keep->IsOn()); });
    Part("reset-button").SetActive(CanShowResetButton());

    // Who has typed a length before seeing the unit types it again.
    GuiUtils::UseInchesChanged.Subscribe(*this, [this] { values_.ShowValues(), values_.SelectRow(), ShowUnit(); });
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { Arrange(); });
    Arrange();
    ShowUnit();
    ShowTexts();
}

void NumericKeypadController::Destroyed() {
    // Gives up the focus only if it is still held here; another holder keeps it. Left alone, the
    // event system would go on pointing to an object that is going away.
    if (EventSystem::Focused() == &Owner()) EventSystem::SetFocused(nullptr);
}

// Keys answer when they go down.
void NumericKeypadController::BindKey(const std::string& name, std::function<void()> action) {
    Part(name).GetOrAdd<EventTrigger>()->On(PointerAction::Down).Subscribe(*this, [this, action](PointerEvent&) {
        action();
        blinkStart_ = Frame::Now();
    });
}

void NumericKeypadController::BindRow(int row) {
    const Ref<SceneObject> line = Templates::Instantiate("Popup/keypad-row", &Part("input-group"));
    line->SetName(Concat("row-", row));
    // Puts the rows in order before whatever else the group contains.
    line->SetSiblingIndex(row);
    line->SetActive(row < values_.RowCount());
    // Every row comes from the same template and lookups go by name through the whole keypad, so
    // the button must get its own name before ButtonOf asks for it.
    line->Find("reset-input-button")->SetName(Concat("reset-input-button-", row));
    ButtonOf(Concat("reset-input-button-", row)).Clicked.Subscribe(*this, [this, row] { values_.ClearRow(row); });

    const Ref<SceneObject> fields = line->Find("Fields");
    for (const Field field : kFields) {
        const Ref<SceneObject> object = Templates::Instantiate("Popup/keypad-field", fields.Get());
        object->SetName(Concat(kFieldNames[field], row));
        object->Get<Button>()->Clicked.Subscribe(*this, [this, row, field] {
            // The exchange yields the previous tap's time and stores the present one. Taps at 10.0
            // and 10.3 are .3 apart and select the text. The time is shared by all fields, which
            // is why the field must also be active already: a quick tap on another one just
            // activates it.
            const bool isSecond = Frame::Now() - std::exchange(tapTime_, Frame::Now()) < kDoubleTap;
            if (field == Field::Part) ChooseFraction(row);
            else if (isSecond && values_.IsActive(row, field)) values_.Select();  // as in a text field
            else values_.Activate(row, field);
        });
        fields_[size_t(row)][field] = object;
    }
    Unmirror(*fields);
}

void NumericKeypadController::Arrange() {
    const bool isStacked = Device::IsPortraitPhone() || (Device::IsWideAspectRatio() && Device::IsPortrait());
    SceneObject& content = Part("keypad-content");
    // The old group is removed before one of the other direction is added, so that a single group
    // lays out the content.
    if (auto* before = content.Get<LinearGroup>()) before->Destroy();
    LinearGroup* group =
        isStacked ? static_cast<LinearGroup*>(content.Add<VerticalGroup>()) : content.Add<HorizontalGroup>();
    group->SetSpacing(isStacked ? 16 : 28);
    group->SetExpand(isStacked, false);

    // Four rows as on a telephone, or three where the screen is low.
    const std::vector<std::vector<std::string>> rows =
        isStacked ? decltype(rows){{"1", "2", "3"}, {"4", "5", "6"}, {"7", "8", "9"}, {"point", "0", "clear"}}
                  : decltype(rows){{"1", "2", "3", "clear"}, {"4", "5", "6", "point"}, {"7", "8", "9", "0"}, {}};
    for (size_t row = 0; row < rows.size(); row++) {
        SceneObject& line = Part(Concat("keys-", row));
        // The last row is empty when the keys stand beside the fields; its keys have moved to the
        // rows before it by then.
        line.SetActive(!rows[row].empty());
        for (const std::string& key : rows[row]) {
            Part(key + "-button").SetParent(&line);
            // Needed besides the parent: a key that was already in this row would otherwise keep
            // its old place. Moving each to the end in turn gives the order of the list.
            Part(key + "-button").SetAsLastSibling();
        }
    }
    Part("num-group").Get<LayoutElement>()->SetFlexibleWidth(isStacked ? 1 : 0);

    // Beside the keys there is no room for a fourth row.
    Part("keepAR-button").SetParent(&Part(isStacked ? "input-group" : "button-content"));
    if (!isStacked) Part("keepAR-button").SetAsFirstSibling();
}

// ---- Showing ---------------------------------------------------------------------------------------------------

void NumericKeypadController::ShowUnit() {
    const std::string metric = GuiUtils::UsedUnit()->Unit().value_or("");
    // Goes through hidden rows as well, so that they have the right fields too.
    for (const auto& row : fields_)
        for (const Field field : kFields) {
            SceneObject& object = *row[field];
            object.SetActive(KeypadValues::IsShown(field));
            object.Get<LayoutElement>()->SetPreferredWidth(WidthOf(field));
            const std::string unit = field == Field::Plain ? metric : field == Field::Feet ? "ft" : "in";
            object.Find("UnitText")->Get<Label>()->SetText(I18n::Translate(unit));
        }
    // Three fields need some of the titles' room.
    const bool isTight = KeypadValues::IsShown(Field::Feet) && KeypadValues::IsShown(Field::Part);
    for (int row = 0; row < KeypadValues::kRows; row++)
        TitleOf(row).Owner().Get<LayoutElement>()->SetPreferredWidth(isTight ? 92 : 112);
    // It leaves its gap, so that the other keys stay where they are.
    auto* point = Part("point-button").Get<TransparencyGroup>();
    // Transparency alone would leave an unseen key that still answers, so touches are turned off
    // as well. A point typed on a real keyboard still reaches values_.
    point->SetAlpha(GuiUtils::UseInches() ? 0 : 1);
    point->SetTakesTouches(!GuiUtils::UseInches());
}

void NumericKeypadController::ShowTexts() {
    // One period is 1 second, lit in its first half. At .3 seconds after a key the caret shows, at
    // .7 it doesn't, at 1.2 it does again. Keys reset blinkStart_, so it is lit right after each.
    const bool isLit = std::fmod(Frame::Now() - blinkStart_, 2 * kBlink) < kBlink;
    for (int row = 0; row < values_.RowCount(); row++) {
        const Caption title = values_.RowTitle(row);
        TitleOf(row).SetText(title.IsEmpty() ? "" : I18n::Concat({title, ":"}));
        for (const Field field : kFields) {
            const SceneObject& object = *fields_[size_t(row)][field];
            const bool isActive = values_.IsActive(row, field), isSelected = values_.IsSelected(row, field);
            object.Find("Text")->Get<Label>()->SetText(values_.Text(row, field));
            object.Get<Image>()->SetColor(isActive ? Colors::kWhite : Colors::kField);
            object.Get<Image>()->SetOutline(isActive ? 1.5f : 0, Colors::kAccent);
            object.Find("Selection")->Get<Image>()->SetAlpha(isSelected ? .2f : 0);
            object.Find("Caret")->Get<Image>()->SetAlpha(isActive && !isSelected && isLit ? 1 : 0);
        }
    }
}

bool NumericKeypadController::CanShowResetButton() const {
    const AbstractController* selected = ActiveController();
    return selected && selected->Domain().As<Furniture>() && !EditorHelper::IsOpeningBlueprint() &&
           !values_.KeepsAspectRatio() && !values_.IsOriginalSize();
}

// ---- Keys ------------------------------------------------------------------------------------------------------

// Notices don't count: they take no keys.
bool NumericKeypadController::IsUppermost() const { return !PopupsManager::IsShown<BaseUnitsPopup>(); }

void NumericKeypadController::LateStep() {
    if (IsUppermost()) {
        // Taken only when nobody has the focus, so a text field in use isn't robbed of it. Under a
        // units popup neither focus nor the clear key is taken, but the texts are still refreshed.
        if (!EventSystem::Focused()) EventSystem::SetFocused(&Owner());
        if (Input::WentDown(Key::Clear)) values_.Clear();
    }
    ShowTexts();
}

namespace {

// Also of the Hebrew and Arabic names of metres and centimetres.
char32_t UnitLetter(char32_t typed) {
    if (typed == U'\u05de' || typed == U'\u0645') return 'm';
    if (typed == U'\u05e1' || typed == U'\u0633') return 'c';
    return ToAscii(typed);
}

}  // namespace

void NumericKeypadController::OnText(std::string_view text) {
    // The focus may still be here while a units popup lies on top, and typing then must not change
    // the values beneath.
    if (!IsUppermost()) return;
    for (const char32_t typed : ToCharacters(text)) {
        // Looks at the raw character typed before, which is kept between calls because text may
        // arrive one character at a time. In the Hebrew for centimetres the first letter becomes
        // 'c', the quote after it is skipped instead of marking inches, and the last letter
        // becomes 'm'.
        const bool isAfterLetter = typedBefore_ >= U'\u05d0' && typedBefore_ <= U'\u05ea';
        const char32_t character = UnitLetter(typed);
        typedBefore_ = typed;
        if (isAfterLetter && (character == '\'' || character == '"')) continue;  // Hebrew writes short words with one
        // Characters that fit no branch are dropped. "12 ft 7 in" gives the digits 1 and 2, a
        // space, a foot mark for the f, nothing for the t, a space, 7, a space and an inch mark
        // for the i.
        if (character >= '0' && character <= '9') values_.Digit(int(character - '0'));
        else if (character == '.' || character == ',') values_.Point();
        else if (character == '\'' || character == '"' || character == ' ' || character == '/')
            values_.Mark(char(character));
        else if (character == '-') values_.Mark(' ');
        else if (character == 'f') values_.Mark('\'');  // as in "12 ft 7 in"
        else if (character == 'i') values_.Mark('"');
        else if (character == 'm' || character == 'c') values_.UnitLetter(char(character));
    }
    blinkStart_ = Frame::Now();
}

void NumericKeypadController::OnKey(EditKey key, bool withShift, bool) {
    if (!IsUppermost()) return;
    if (key == EditKey::Backspace) values_.Clear();
    else if (key == EditKey::SelectAll) values_.SelectRow();
    else if (key == EditKey::Tab) values_.NextField(withShift);
    else if (key == EditKey::Enter) DoneButton().Click();
}

void NumericKeypadController::ChooseFraction(int row) {
    values_.BeginFraction(row);
    Make<FractionPopup>(values_.Text(row, Field::Part), [self = WeakRef(this), row](const std::string& fraction) {
        // The fraction popup may outlast the keypad, hence the weak reference. The row is
        // captured, so the choice goes to the row that was tapped.
        if (self) self->values_.SetFraction(row, fraction);
    });
}

}  // namespace app
