/*
 * Builds the lists of length units to choose from, and stores and reads a single unit. Each list
 * is made on first use and then shared, and a unit is known by its family name and its place in
 * that list. GetUnit() goes from name and place to the unit, ToInt() from the unit back to its
 * place.
 */
#include "document/core/UnitBase.h"

#include "document/core/I18n.h"
#include "document/core/SerializationHelper.h"

namespace document {

namespace {

using Units = std::vector<Ref<UnitBase>>;

Ref<UnitBase> Unit(int delimeter, const char* format, const char* unit, std::string text) {
    return Make<UnitBase>(delimeter, format, unit, std::move(text));
}

// In whole inches, then in halves, quarters and so on down to 1/64.
const Units* Imperial(const char* unit, const std::string& sample, const char* beforeFraction) {
    // Gives seven units, for 1, 2, 4 and so on to 64. The samples for halves read 1'6 1/2" in feet
    // and 18" 1/2" in inches.
    auto* units = new Units{Unit(1, "", unit, sample + "\"")};
    for (int delimeter = 2; delimeter <= 64; delimeter *= 2)
        units->push_back(Unit(delimeter, "", unit, sample + beforeFraction + Concat(" 1/", delimeter, "\"")));
    return units;
}

// The user's own unit where none is named.
Ref<UnitBase> DefaultUnit() { return (I18n::UseInchesDefault() ? UnitsList::Feets() : UnitsList::Meters())[0]; }

// Centimetres and millimetres share one list, so "mm" with place 0 means the first centimetre
// unit; millimetres stand at place 2. A missing or unknown name gives an empty list.
const Units& FamilyOf(const std::optional<std::string>& unit) {
    static const Units kNone;
    if (unit == "m") return UnitsList::Meters();
    if (unit == "cm" || unit == "mm") return UnitsList::Centimeters();
    if (unit == "ft") return UnitsList::Feets();
    return unit == "in" ? UnitsList::Inches() : kNone;
}

}  // namespace

UnitBase::UnitBase() : UnitBase(*DefaultUnit()) {}

UnitBase::UnitBase(int delimeter, std::string format, std::string unit, std::string text)
    : text(std::move(text)), delimeter_(delimeter), format_(std::move(format)), unit_(std::move(unit)) {}

// Compares objects, not values: a copy of a listed unit isn't found.
int UnitBase::ToInt() const {
    const Units& family = FamilyOf(unit_);
    for (size_t i = 0; i < family.size(); ++i)
        if (family[i] == this) return int(i);
    return 0;
}

// Deserialize() looks for these same names, spelling included, so a change here must be made there
// too.
void UnitBase::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Delimeter", delimeter_);
    SerializeProperty(writer, "Format", format_);
    SerializeProperty(writer, "Unit", unit_);
    SerializeProperty(writer, "Text", text);
}

// Without a node the unit keeps its values. With one, each missing property is reset: the
// delimiter to 0, the others to none.
bool UnitBase::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    const std::optional<std::string> none;
    delimeter_ = DeserializeProperty(node, "Delimeter", 0);
    format_ = DeserializeProperty(node, "Format", none);
    unit_ = DeserializeProperty(node, "Unit", none);
    text = DeserializeProperty(node, "Text", none);
    return true;
}

// The order counts here and in the other lists, because GetUnit() and ToInt() work with places.
const Units& UnitsList::Meters() {
    static const auto* units = new Units{Unit(1, "0.00", "m", "2.50 m"), Unit(1, "0.000", "m", "2.500 m")};
    return *units;
}

// The "с" in these two samples is the Cyrillic letter: so they stand in stored projects.
const Units& UnitsList::Centimeters() {
    static const auto* units = new Units{Unit(100, "0", "cm", "250 \u0441m"), Unit(100, "0.0", "cm", "250.0 \u0441m"),
                                         Unit(1000, "0", "mm", "2500 mm")};
    return *units;
}

const Units& UnitsList::Feets() {
    static const auto* units = Imperial("ft", "1'6", "");
    return *units;
}

const Units& UnitsList::Inches() {
    static const auto* units = Imperial("in", "18", "\"");
    return *units;
}

// ("m", 1) gives the shared unit with three decimals; ("m", 2) is past the end and gives a new
// copy of the default unit.
Ref<UnitBase> UnitsList::GetUnit(std::string_view unit, int index) {
    const Units& family = FamilyOf(std::string(unit));
    return index >= 0 && index < int(family.size()) ? family[size_t(index)] : Make<UnitBase>();
}

Hook<Ref<UnitBase>()>& UnitsList::UsedUnit() {
    static auto* hook = new Hook<Ref<UnitBase>()>("UnitsList::UsedUnit", DefaultUnit);
    return *hook;
}

}  // namespace document
