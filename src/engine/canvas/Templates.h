#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/Rectangle.h"

namespace engine {

// Interface parts described as XML under resources/templates. Each element is one rectangle; README.md shows the form.
class Templates {
public:
    // A new instance, named like the last part of the path with "(Clone)". None, and a logged error, when there is no such
    // template or it is damaged.
    static Ref<SceneObject> Instantiate(std::string_view path, SceneObject* parent = nullptr);
    static bool Has(std::string_view path);
    // All that are packaged, as they are written.
    static std::vector<std::string> List();
    // Drops what was read, so that files are read anew.
    static void Forget();

    // ---- For components of higher storeys ----
    // Reads one attribute of a component; an exception of type std::invalid_argument tells what is wrong with the text.
    using Setter = std::function<void(Component&)>;
    using Reader = std::function<Setter(const std::string& text)>;
    struct Setting {
        std::string name;
        Reader read;
    };
    // `name` is what templates write before the dot: "scroll" in scroll.axes="1 1".
    static void Register(std::string name, std::function<Component*(SceneObject&)> add, std::vector<Setting> settings = {});

    // Settings in one line: Take<Label, float>("size", &Label::SetFontSize).
    template <class C, class T, class Set>
    static Setting Take(std::string name, Set set) {
        return {std::move(name), [set](const std::string& text) -> Setter {
                    return [set, value = Parse<T>(text)](Component& component) { std::invoke(set, static_cast<C&>(component), value); };
                }};
    }
    // A field of the component that becomes the part of that name: Bind<MyView>("title", &MyView::title_). The part is
    // looked for at or below the component's object once the whole template stands.
    template <class C, class P>
    static Setting Bind(std::string name, WeakRef<P> C::* field) {
        return {std::move(name), [field](const std::string& part) -> Setter {
                    return [field, part](Component& component) {
                        if (const auto found = component.Owner().Find(part)) static_cast<C&>(component).*field = found->template Get<P>();
                    };
                }};
    }
    template <class T>
    static T Parse(const std::string& text);
};

// Numbers are separated by blanks; colours are #RRGGBB, #RRGGBBAA or a name of Colors.
template <> float Templates::Parse(const std::string& text);
template <> int Templates::Parse(const std::string& text);
template <> bool Templates::Parse(const std::string& text);
template <> std::string Templates::Parse(const std::string& text);
template <> Vec2 Templates::Parse(const std::string& text);
template <> Vec4 Templates::Parse(const std::string& text);
template <> Color Templates::Parse(const std::string& text);

}  // namespace engine
