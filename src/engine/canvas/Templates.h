#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/canvas/Rectangle.h"

namespace engine {

// Interface parts described as XML under resources/templates. Each element is one rectangle; README.md shows the form.
class Templates {
public:
    // A new instance, named like the last part of the path with "(Clone)". None, and a logged error, when there is no
    // such template or its XML is damaged. A setting that can't be read is logged and left out.
    static Ref<SceneObject> Instantiate(std::string_view path, SceneObject* parent = nullptr);
    // All that are packaged, as they are written.
    static std::vector<std::string> List();
    // Drops what was read, so that files are read anew.
    static void Forget();
    // For languages that are read from right to left: new instances are mirror images (see Rectangle::Mirror).
    static void SetMirrored(bool mirrored);
    static bool IsMirrored();
    // Asked for texts that begin with "#". Filled by whoever knows the languages.
    static Hook<std::string(std::string)> Translate;

    // ---- For components of higher storeys ----
    // Reads the text of one setting and returns what puts it on a component. Throws std::invalid_argument for a bad
    // one.
    using Setter = std::function<void(Component&)>;
    struct Setting {
        std::string name;
        std::function<Setter(const std::string& text)> read;
    };
    // `name` is what templates write before the dot: "scroll" in scroll.axes="1 1". An element's components are added,
    // with their Created(), when its children stand; then they get their settings.
    static void Register(std::string name, std::function<Component*(SceneObject&)> add,
                         std::vector<Setting> settings = {});
    template <class C>
    static void Register(std::string name, std::vector<Setting> settings = {}) {
        Register(
            std::move(name), [](SceneObject& object) -> Component* { return object.GetOrAdd<C>(); },
            std::move(settings));
    }

    // A setting that calls a function, or fills a field: Take<Label, float>("size", &Label::SetFontSize).
    template <class C, class T, class Set>
    static Setting Take(std::string name, Set set) {
        return {std::move(name), [set](const std::string& text) -> Setter {
                    return [set, value = Parse<T>(text)](Component& component) {
                        if constexpr (std::is_member_object_pointer_v<Set>) static_cast<C&>(component).*set = value;
                        else std::invoke(set, static_cast<C&>(component), value);
                    };
                }};
    }
    // A setting that fills a field with the part of the written name: Bind("title", &MyView::title_). The part is
    // looked for at or below the component's object.
    template <class C, class P>
    static Setting Bind(std::string name, WeakRef<P> C::*field) {
        return {std::move(name), [field](const std::string& part) -> Setter {
                    return [field, part](Component& component) {
                        const auto found = component.Owner().Find(part);
                        if (!found) return;
                        if constexpr (std::is_same_v<P, SceneObject>) static_cast<C&>(component).*field = found;
                        else static_cast<C&>(component).*field = found->template Get<P>();
                    };
                }};
    }
    // Numbers are separated by blanks, flags are 1 or 0, colours #RRGGBB, #RRGGBBAA or a name from Colors.h.
    template <class T>
    static T Parse(const std::string& text);
};

template <>
float Templates::Parse(const std::string& text);
template <>
int Templates::Parse(const std::string& text);
template <>
bool Templates::Parse(const std::string& text);
template <>
std::string Templates::Parse(const std::string& text);
template <>
Vec2 Templates::Parse(const std::string& text);
template <>
Vec4 Templates::Parse(const std::string& text);
template <>
Color Templates::Parse(const std::string& text);

}  // namespace engine
