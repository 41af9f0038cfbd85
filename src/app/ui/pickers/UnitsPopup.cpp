/*
 * Runs both sheets for choosing the unit, told apart by isCustom_. On the plain one a tab sets the
 * first unit of its family at once, and the button opens the custom one. There the wheel lists the
 * units of the used family, and applying sets the one at its index. onClosed_ moves from the first
 * sheet to the second, so it is told only when the chain ends.
 */
#include "app/ui/pickers/UnitsPopup.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "app/ui/toolbars/TabItem.h"
#include "document/core/I18n.h"

namespace app {

namespace {

struct Family {
    const char *id, *name;
    const std::vector<Ref<UnitBase>>& (*units)();
};
// The tabs are made in this order, and a tab's index is used as an index here.
constexpr Family kFamilies[] = {{"m", "Meters", UnitsList::Meters},
                                {"cm", "Centimeters", UnitsList::Centimeters},
                                {"ft", "Feet", UnitsList::Feets},
                                {"in", "Inches", UnitsList::Inches}};

// None for a unit that this application doesn't know.
const Family* UsedFamily() {
    // Millimetres belong to the centimetre family. A missing unit becomes an empty text, which
    // matches none.
    const std::string unit = GuiUtils::UsedUnit()->Unit().value_or("");
    const auto found = std::ranges::find(kFamilies, unit == "mm" ? "cm" : unit, &Family::id);
    return found == std::end(kFamilies) ? nullptr : found;
}

}  // namespace

void UnitsPopup::Init() {
    BaseUnitsPopup::Init();
    InitTitle(I18n::Translate("Units"));
    if (!isCustom_) return AddTabs(), Open("Custom", "Close");

    // A unit that was read from a project is equal to one of the list, but not the same object.
    const Ref<UnitBase> used = GuiUtils::UsedUnit();
    // One sample for each unit, even one without text, because OnApply hands the wheel's index to
    // GetUnit.
    std::vector<std::string> samples;
    int current = 0;
    // An unknown unit shows the metres, and OnApply falls back to the same family.
    for (const auto& unit : (UsedFamily() ? UsedFamily() : kFamilies)->units()) {
        if (unit->Delimeter() == used->Delimeter() && unit->Format() == used->Format()) current = int(samples.size());
        samples.push_back(unit->text.value_or(""));
    }
    Picker().SetContent(std::move(samples), current);
    Open();
}

void UnitsPopup::AddTabs() {
    ListCommand::ItemList items;
    for (const Family& family : kFamilies) items.push_back(Make<TabItem>(family.id, family.name));
    const auto list = Make<ListCommand>();
    list->SetItems(items);
    if (UsedFamily()) list->SetSelectedItem(items[size_t(UsedFamily() - kFamilies)]);
    Header().SetActive(true);
    tabs_ = TabCanvasController::Create(list, Header());
    list->SelectionChanged.Subscribe(*this, [this] {
        // Choosing the family already in use changes nothing, so a precision picked on the custom
        // sheet isn't reset to the first.
        if (const int index = tabs_->SelectedIndex(); index >= 0 && &kFamilies[index] != UsedFamily())
            GuiUtils::SetUsedUnit(kFamilies[index].units().front());
    });
}

void UnitsPopup::OnApply() {
    if (isCustom_) {
        const Family& family = UsedFamily() ? *UsedFamily() : kFamilies[0];
        GuiUtils::SetUsedUnit(UnitsList::GetUnit(family.id, Picker().CurrentIndex()));
    } else {
        // Takes the callback out of this sheet, so the Dispose below has nothing to tell.
        Make<UnitsPopup>(true, std::exchange(onClosed_, nullptr));
    }
    Dispose();
}

void UnitsPopup::TellClosed() {
    // Emptied before the call, so it runs once even when both Dispose and DestroyPopup come by or
    // the callback closes the sheet again.
    if (const auto onClosed = std::exchange(onClosed_, nullptr)) onClosed();
}

void UnitsPopup::Dispose() {
    TellClosed();
    BaseUnitsPopup::Dispose();
}

void UnitsPopup::DestroyPopup() {
    TellClosed();
    if (tabs_) tabs_->Dispose();
    BaseUnitsPopup::DestroyPopup();
}

Caption ChangeInchCm::Caption() const {
    if (!showsCurrent_) return "Units";
    // Named here because UsedFamily would give centimetres for it. An unknown unit leaves the name
    // empty.
    const char* name = GuiUtils::UsedUnit()->Unit() == "mm" ? "Millimeters" : UsedFamily() ? UsedFamily()->name : "";
    return I18n::Concat({"Units", ":", " ", name});
}

}  // namespace app
