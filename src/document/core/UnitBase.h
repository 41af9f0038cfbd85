#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/core/SerializableObjectBase.h"
#include "engine/base/Event.h"

namespace document {

// A unit in which lengths are shown, with its precision. Stored in the preferences and in the project.
class UnitBase final : public SerializableObjectBase {
public:
    // The first foot or metre unit, by the user's culture.
    UnitBase();
    UnitBase(int delimeter, std::string format, std::string unit, std::string text);

    // Metric: how many of it make a metre. Feet and inches: the smallest fraction of an inch is 1 / this.
    int Delimeter() const { return delimeter_; }
    // How a metric number is written, such as "0.00".
    const std::optional<std::string>& Format() const { return format_; }
    // "m", "cm", "mm", "ft" or "in".
    const std::optional<std::string>& Unit() const { return unit_; }
    bool IsImperial() const { return unit_ == "ft" || unit_ == "in"; }
    // A sample for the list of units.
    std::optional<std::string> text;

    // Its place in its family's list; 0 for a unit that isn't one of UnitsList's own objects.
    int ToInt() const;

    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new UnitBase(*this); }

    int delimeter_ = 0;
    std::optional<std::string> format_, unit_;
};

// The units to choose from. The same objects for the whole run.
class UnitsList {
public:
    static const std::vector<Ref<UnitBase>>& Meters();
    static const std::vector<Ref<UnitBase>>& Centimeters();  // and millimetres
    static const std::vector<Ref<UnitBase>>& Feets();
    static const std::vector<Ref<UnitBase>>& Inches();
    // The default unit for an unknown unit or index.
    static Ref<UnitBase> GetUnit(std::string_view unit, int index);

    // The unit that the user works in. The default unit until the owner of that setting fills it.
    static Hook<Ref<UnitBase>()>& UsedUnit();
    // The user works in feet or inches.
    static bool UseInches() { return UsedUnit()()->IsImperial(); }
};

}  // namespace document
