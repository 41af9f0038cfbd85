/*
 * Turns XML templates into trees of rectangles in two stages, so that a file is read once and can
 * be made many times. Find has ReadElement turn a template into Elements, whose attributes are
 * already parsed into functions, and keeps the result under its normalized path; Build then runs
 * these functions on new objects. Both stages draw on one store, from All, which also holds the
 * styles and the registered component kinds. A kind has to be registered before a template that
 * uses it is read, since unknown settings are logged and dropped at that time.
 */
#include "engine/canvas/Templates.h"

#include <pugixml.hpp>

#include <map>
#include <memory>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/TemplateSettings.h"
#include "engine/resources/Resources.h"

namespace engine {

namespace {

// Looked at once per Instantiate, so a change leaves existing instances as they are.
bool isMirrored = false;
// The root counts as 0, so levels 0 to 63 are read and an element at level 64 spoils its template.
// Build looks up other templates under the same limit, which is what ends one that holds itself.
constexpr int kDeepest = 64;  // elements in one another, other templates included

// An element, read once and ready to be made any number of times.
struct Element {
    struct Part {
        std::function<Component*(SceneObject&)> add;
        std::vector<Templates::Setter> settings;
    };
    std::string name;
    std::string other;  // another template that is made in its place
    bool isActive = true;
    // Run in the order read, styles before own attributes. The order counts, because "at" clears
    // the size of a stretched axis.
    std::vector<std::function<void(Rectangle&)>> place;
    std::vector<Part> parts;
    std::vector<Element> children;
};

struct Kind {
    std::function<Component*(SceneObject&)> add;
    std::map<std::string, Templates::Setting, std::less<>> settings;
};

struct Store {
    std::map<std::string, std::unique_ptr<Element>, std::less<>>
        templates;  // by normalized path; none for a damaged one
    std::map<std::string, Kind, std::less<>> kinds;
    // Kept as written and parsed again for each element that names the style.
    std::map<std::string, std::vector<std::pair<std::string, std::string>>, std::less<>> styles;
    bool areStylesRead = false;
};

// The pointer is set before RegisterCanvasParts runs, because a Register call made from there
// comes back here and has to find the store. Making both steps the initializer of the static would
// enter that initializer a second time.
Store& All() {
    static Store* store = nullptr;
    if (!store) {
        store = new Store();
        RegisterCanvasParts();
    }
    return *store;
}

void ReadStyles() {
    Store& store = All();
    // Set before reading, so that a missing or damaged file is not tried again until Forget.
    if (std::exchange(store.areStylesRead, true)) return;
    const auto text = Resources::Read("styles.xml");
    pugi::xml_document document;
    if (text && !document.load_buffer(text->data(), text->size())) Log::Error("Templates: styles.xml is damaged");
    for (const auto style : document.document_element().children())
        for (const auto attribute : style.attributes())
            store.styles[style.name()].emplace_back(attribute.name(), attribute.value());
}

// ---- Reading ----

struct Anchoring {
    Vec2 min, max, pivot;
};

// "center", "top-left", ... stand at that point of the parent; "fill" covers it; "across-top", "along-left", ... reach
// from side to side there.
Anchoring ParseAnchoring(const std::string& text) {
    static const std::map<std::string, Vec2> points = {
        {"top-left", {0, 1}},    {"top", {.5f, 1}},      {"top-right", {1, 1}},
        {"left", {0, .5f}},      {"center", {.5f, .5f}}, {"right", {1, .5f}},
        {"bottom-left", {0, 0}}, {"bottom", {.5f, 0}},   {"bottom-right", {1, 0}}};
    if (text == "fill") return {{0, 0}, {1, 1}, {.5f, .5f}};
    const bool isAcross = text.starts_with("across-"), isAlong = text.starts_with("along-");
    const auto found = points.find(isAcross ? text.substr(7) : isAlong ? text.substr(6) : text);
    if (found == points.end()) throw std::invalid_argument("\"" + text + "\" is no place");
    // y runs upwards. "across-top" looks up "top", (.5, 1), and is then widened to min (0, 1) and
    // max (1, 1), while the pivot stays at (.5, 1).
    Anchoring anchoring{found->second, found->second, found->second};
    if (isAcross) anchoring.min.x = 0, anchoring.max.x = 1;
    if (isAlong) anchoring.min.y = 0, anchoring.max.y = 1;
    return anchoring;
}

using Place = std::function<void(Rectangle&)>;

// The settings of the rectangle and its object.
Place ReadPlace(std::string_view name, const std::string& text) {
    using T = Templates;
    if (name == "at")
        return [a = ParseAnchoring(text)](Rectangle& area) {
            area.SetAnchors(a.min, a.max), area.SetPivot(a.pivot);
            // Where it reaches from side to side, it has no size of its own until one is given.
            const Vec2 size = area.SizeDelta();
            // An axis is stretched where its anchors differ. "across-top" differs in x only, so a
            // size of 300 by 40 becomes 0 by 40. A size read before this loses its stretched axis,
            // one read after it stays.
            area.SetSizeDelta({a.min.x == a.max.x ? size.x : 0, a.min.y == a.max.y ? size.y : 0});
        };
    if (name == "anchors")
        return [a = T::Parse<Vec4>(text)](Rectangle& area) { area.SetAnchors({a.x, a.y}, {a.z, a.w}); };
    if (name == "pivot") return [v = T::Parse<Vec2>(text)](Rectangle& area) { area.SetPivot(v); };
    if (name == "position") return [v = T::Parse<Vec2>(text)](Rectangle& area) { area.SetAnchoredPosition(v); };
    if (name == "size") return [v = T::Parse<Vec2>(text)](Rectangle& area) { area.SetSizeDelta(v); };
    // All four are written as positive insets: "10 20 30 40" gives the offsets (10, 20) and (-30,
    // -40).
    if (name == "margins")
        return [v = T::Parse<Vec4>(text)](Rectangle& area) { area.SetOffsets({v.x, v.y}, {-v.z, -v.w}); };
    if (name == "depth") return [v = T::Parse<float>(text)](Rectangle& area) { area.SetDepth(v); };
    if (name == "scale") return [v = T::Parse<float>(text)](Rectangle& area) { area.Owner().SetLocalScale({v, v, 1}); };
    if (name == "turn") return [v = T::Parse<float>(text)](Rectangle& area) { area.Owner().SetLocalEuler({0, 0, v}); };
    // A number out of range is not refused but moved to the nearest end: 40 becomes 31.
    if (name == "layer")
        return [v = T::Parse<int>(text)](Rectangle& area) { area.Owner().SetLayer(std::clamp(v, 0, 31)); };
    if (name == "tag") return [text](Rectangle& area) { area.Owner().SetTag(text); };
    // An empty function tells ReadAttribute to look among the component kinds instead.
    return nullptr;
}

void ReadAttribute(Element& element, std::map<std::string, size_t>& parts, const std::string& name,
                   const std::string& text) {
    if (name == "name") {
        element.name = text;
    } else if (name == "active") {
        element.isActive = Templates::Parse<bool>(text);
    } else if (name == "template") {
        element.other = text;
    } else if (Place place = ReadPlace(name, text)) {
        element.place.push_back(std::move(place));
    } else {
        const size_t dot = name.find('.');
        // "scroll.axes" gives the kind "scroll" and the setting "axes". Without a dot the whole
        // name is the kind, and its component is added with no settings.
        const auto kind = All().kinds.find(name.substr(0, dot));
        if (kind == All().kinds.end()) throw std::invalid_argument("there is no such setting");
        // The first attribute of a kind adds its part; later ones, whether from a style or the
        // element, find its index and share that component. As this comes before the setting is
        // looked up, an unknown setting still leaves the component in place.
        const auto [part, isNew] = parts.try_emplace(kind->first, element.parts.size());
        if (isNew) element.parts.push_back({kind->second.add, {}});
        if (dot == std::string::npos) return;
        const auto setting = kind->second.settings.find(name.substr(dot + 1));
        if (setting == kind->second.settings.end()) throw std::invalid_argument("there is no such setting");
        element.parts[part->second].settings.push_back(setting->second.read(text));
    }
}

// Reads the node and all below it. A bad attribute is logged and skipped alone, but nesting that
// is too deep throws up to Find, which gives up the whole template.
Element ReadElement(const pugi::xml_node& node, const std::string& path, int depth) {
    Element element;
    element.name = node.name();
    std::map<std::string, size_t> parts;
    const auto read = [&](const std::string& name, const std::string& text) {
        try {
            ReadAttribute(element, parts, name, text);
        } catch (const std::invalid_argument& problem) {
            Log::Error("Templates: " + path + ", " + element.name + ", " + name + ": " + problem.what());
        }
    };
    // The element's own settings come after those of its styles.
    for (const std::string& style : Split(node.attribute("style").value(), " ", false)) {
        const auto found = All().styles.find(style);
        if (found == All().styles.end()) Log::Error("Templates: " + path + ": there is no style " + style);
        else
            for (const auto& [name, text] : found->second) read(name, text);
    }
    for (const auto attribute : node.attributes())
        if (std::string_view(attribute.name()) != "style") read(attribute.name(), attribute.value());
    if (depth >= kDeepest) throw std::invalid_argument("its elements stand too deep in one another");
    for (const auto child : node.children())
        if (child.type() == pugi::node_element) element.children.push_back(ReadElement(child, path, depth + 1));
    return element;
}

// The template as it was read, or none.
const Element* Find(std::string_view path) {
    const std::string normalized = Resources::Normalized(path);
    // The entry starts out null and stays so when reading fails, which keeps a damaged file from
    // being read again until Forget. A pointer returned from here holds until then, too.
    const auto [entry, isNew] = All().templates.try_emplace(normalized);
    if (!isNew) return entry->second.get();
    const auto text = Resources::Read("templates/" + normalized);
    if (!text) {
        All().templates.erase(entry);  // it may come later
        return nullptr;
    }
    // Has to come before ReadElement, which looks the styles up.
    ReadStyles();
    pugi::xml_document document;
    if (const auto result = document.load_buffer(text->data(), text->size()); !result || !document.document_element()) {
        Log::Error("Templates: " + normalized + " is damaged: " + result.description());
        return nullptr;
    }
    try {
        auto element = std::make_unique<Element>(ReadElement(document.document_element(), normalized, 0));
        return (All().templates[normalized] = std::move(element)).get();
    } catch (const std::invalid_argument& problem) {
        Log::Error("Templates: " + normalized + ": " + problem.what());
        return nullptr;
    }
}

// ---- Making ----

Rectangle* Build(const Element& element, SceneObject* parent, int depth) {
    Rectangle* area = nullptr;
    if (!element.other.empty()) {
        const Element* other = depth < kDeepest ? Find(element.other) : nullptr;
        if (other) area = Build(*other, parent, depth + 1);
        else Log::Error("Templates: there is no template " + element.other + ", or it holds itself");
    }
    // The element keeps its own name. From here on its place, children and parts come on top of
    // what the other template made.
    if (area) area->Owner().SetName(element.name);
    else area = Rectangle::Create(element.name, parent);
    SceneObject& object = area->Owner();
    for (const auto& place : element.place) place(*area);
    for (const Element& child : element.children) Build(child, &object, depth + 1);
    // Settings come when all components are there: some concern another one.
    std::vector<Component*> components;
    // A kind registered by its class uses GetOrAdd, so settings given here reach a component that
    // the other template has already put on the object.
    for (const auto& part : element.parts) components.push_back(part.add(object));
    for (size_t i = 0; i < components.size(); ++i)
        for (const auto& set : element.parts[i].settings) Guarded("Templates", [&] { set(*components[i]); });
    // Only switching off is applied: active="1" does not wake a root that the other template left
    // inactive.
    if (!element.isActive) object.SetActive(false);
    return area;
}

}  // namespace

Hook<std::string(std::string)> Templates::Translate("Templates::Translate", [](std::string text) { return text; });

Ref<SceneObject> Templates::Instantiate(std::string_view path, SceneObject* parent) {
    const Element* element = Find(path);
    if (!element) {
        Log::Error(std::string("Templates: no template ") + std::string(path));
        return nullptr;
    }
    Rectangle& area = *Build(*element, parent, 0);
    // Done on the outermost root only. Build knows nothing of mirroring, so a template within a
    // template is not turned twice.
    if (isMirrored) area.Mirror();
    SceneObject& object = area.Owner();
    // Taken from the path as given, in place of the root's own name: "menus/Start" becomes
    // "Start(Clone)".
    const size_t slash = path.find_last_of("/\\");
    object.SetName(std::string(slash == std::string_view::npos ? path : path.substr(slash + 1)) + "(Clone)");
    return &object;
}

void Templates::SetMirrored(bool mirrored) { isMirrored = mirrored; }
bool Templates::IsMirrored() { return isMirrored; }

std::vector<std::string> Templates::List() {
    auto names = Resources::List("templates", Resources::Kind::Text);
    // What remains can be given to Instantiate, as Find puts the folder in front again.
    for (std::string& name : names) name.erase(0, std::string_view("templates/").size());
    return names;
}

// The kinds stay, since RegisterCanvasParts runs only once, when the store is made. This must not
// be called while Build runs, which still refers to the Elements that are deleted here.
void Templates::Forget() {
    All().templates.clear(), All().styles.clear();
    All().areStylesRead = false;
}

// Registering a name again replaces its maker and the settings of the same names, and keeps its
// other settings. Templates already read hold copies of the old functions until Forget.
void Templates::Register(std::string name, std::function<Component*(SceneObject&)> add, std::vector<Setting> settings) {
    Kind& kind = All().kinds[std::move(name)];
    kind.add = std::move(add);
    for (Setting& setting : settings) kind.settings[setting.name] = std::move(setting);
}

}  // namespace engine
