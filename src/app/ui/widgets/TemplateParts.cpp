/*
 * Ties names that templates use to the components of this folder and their fields, so that a
 * template can build a spinner, a range slider or a joystick without code of its own.
 */
#include "app/ui/widgets/TemplateParts.h"

#include "app/ui/widgets/Spinner.h"
#include "app/ui/widgets/UIRangeSlider.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

template <class C, class T, class Field>
Templates::Setting Take(const char* name, Field field) {
    return Templates::Take<C, T>(name, field);
}

// A part of the element, by its name.
template <class C, class P>
Templates::Setting Part(const char* name, PartBelow<P> C::*field) {
    // Only the part's name is stored; the component looks the part up later, through In(Owner()).
    return Templates::Take<C, std::string>(
        name, [field](C& component, const std::string& part) { component.*field = PartBelow<P>(part); });
}

}  // namespace

void RegisterTemplateParts() {
    Templates::Register<Spinner>("spinner", {Take<Spinner, float>("speed", &Spinner::speed)});
    using Range = UIRangeSlider;
    Templates::Register<Range>(
        "range", {Part("lower", &Range::lowerHandle), Part("upper", &Range::upperHandle), Part("band", &Range::band),
                  Take<Range, bool>("whole", &Range::useWholeNumbers)});
    using Stick = UISimpleJoystick;
    // The axes are read as a number with the values of UISimpleJoystick::Axes: 1 for horizontal, 2
    // for vertical, 3 for both.
    Templates::Register<Stick>(
        "joystick",
        {Part("base", &Stick::base), Part("stick", &Stick::stick), Take<Stick, float>("reach", &Stick::movementRange),
         Take<Stick, int>("axes", &Stick::moveAxes), Take<Stick, bool>("hides", &Stick::hideOnRelease),
         Take<Stick, bool>("follows", &Stick::moveBase), Take<Stick, bool>("snaps", &Stick::snapsToFinger)});
}

}  // namespace app
