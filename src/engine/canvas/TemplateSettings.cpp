// What templates can say about the elements of this folder.
#include <charconv>
#include <map>
#include <stdexcept>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/TemplateSettings.h"
#include "engine/canvas/Toggle.h"
#include "engine/resources/Pictures.h"

namespace engine {

namespace {

std::vector<float> Numbers(const std::string& text, size_t least, size_t most) {
    std::vector<float> numbers;
    for (const std::string& part : Split(text, " ", false)) {
        const auto number = ParseFloat(part);
        if (!number || !std::isfinite(*number)) throw std::invalid_argument("\"" + part + "\" is no number");
        numbers.push_back(*number);
    }
    if (numbers.size() < least || numbers.size() > most) throw std::invalid_argument("\"" + text + "\" has the wrong number of parts");
    return numbers;
}

// A setting whose texts stand for values.
template <class C, class T, class Set>
Templates::Setting Choice(std::string name, Set set, std::map<std::string, T> choices) {
    return {std::move(name), [set, choices](const std::string& text) -> Templates::Setter {
                const auto found = choices.find(text);
                if (found == choices.end()) throw std::invalid_argument("\"" + text + "\" is not one of its choices");
                return [set, value = found->second](Component& component) { std::invoke(set, static_cast<C&>(component), value); };
            }};
}

const std::map<std::string, Align>& Alignments() {
    static const auto* names = new std::map<std::string, Align>{
        {"top-left", Align::TopLeft}, {"top", Align::Top}, {"top-right", Align::TopRight}, {"left", Align::Left}, {"center", Align::Center},
        {"right", Align::Right}, {"bottom-left", Align::BottomLeft}, {"bottom", Align::Bottom}, {"bottom-right", Align::BottomRight}};
    return *names;
}

const std::map<std::string, Direction>& Directions() {
    static const auto* names = new std::map<std::string, Direction>{
        {"right", Direction::LeftToRight}, {"left", Direction::RightToLeft}, {"up", Direction::BottomToTop}, {"down", Direction::TopToBottom}};
    return *names;
}

// "14", or "14 top" for a sheet that has no lower corners.
Corners ParseCorners(const std::string& text) {
    const size_t blank = text.find(' ');
    Corners corners{Templates::Parse<float>(text.substr(0, blank))};
    if (blank == std::string::npos) return corners;
    const std::string side = text.substr(blank + 1);
    if (side == "top") corners.bottomLeft = corners.bottomRight = false;
    else if (side == "bottom") corners.topLeft = corners.topRight = false;
    else if (side == "left") corners.topRight = corners.bottomRight = false;
    else if (side == "right") corners.topLeft = corners.bottomLeft = false;
    else throw std::invalid_argument("\"" + side + "\" is no side");
    return corners;
}

Padding ParsePadding(const std::string& text) {
    const auto numbers = Numbers(text, 1, 4);
    if (numbers.size() == 1) return {numbers[0], numbers[0], numbers[0], numbers[0]};
    if (numbers.size() == 2) return {numbers[0], numbers[1], numbers[0], numbers[1]};
    if (numbers.size() == 4) return {numbers[0], numbers[1], numbers[2], numbers[3]};
    throw std::invalid_argument("a padding has 1, 2 or 4 numbers");
}

template <class C, class T, class Read, class Set>
Templates::Setting With(std::string name, Read read, Set set) {
    return {std::move(name), [read, set](const std::string& text) -> Templates::Setter {
                return [set, value = T(read(text))](Component& component) { std::invoke(set, static_cast<C&>(component), value); };
            }};
}

// A part below the element, by name.
template <class C, class P, class Set>
Templates::Setting Part(std::string name, Set set) {
    return Templates::Take<C, std::string>(std::move(name), [set](C& component, const std::string& part) { std::invoke(set, component, PartBelow<P>(part)); });
}

using Settings = std::vector<Templates::Setting>;

Settings operator+(Settings a, const Settings& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

template <class C>
Settings GraphicSettings() {
    return {Templates::Take<C, Color>("color", &C::SetColor), Templates::Take<C, bool>("touches", &C::SetCatchesTouches)};
}

template <class C>
Settings ControlSettings() {
    return {Templates::Take<C, bool>("interactable", &C::SetInteractable), Part<C, Graphic>("target", &C::SetTarget),
            Choice<C, Control::Transition>("transition", &C::SetTransition, {{"none", Control::Transition::None}, {"tint", Control::Transition::Tint}})};
}

template <class C>
Settings GroupSettings() {
    return {With<C, Padding>("padding", ParsePadding, &C::SetPadding), Choice<C, Align>("align", &C::SetAlignment, Alignments())};
}

template <class C>
Settings LinearSettings() {
    return GroupSettings<C>() + Settings{Templates::Take<C, float>("spacing", &C::SetSpacing), Templates::Take<C, bool>("reversed", &C::SetReversed),
                                         Templates::Take<C, Vec2>("control", [](C& group, Vec2 on) { group.SetControl(on.x != 0, on.y != 0); }),
                                         Templates::Take<C, Vec2>("expand", [](C& group, Vec2 on) { group.SetExpand(on.x != 0, on.y != 0); })};
}

}  // namespace

void RegisterCanvasParts() {
    using T = Templates;
    T::Register<Image>("image", GraphicSettings<Image>() + Settings{
        T::Take<Image, std::string>("sprite", [](Image& image, const std::string& path) { image.SetSprite(Sprite::Load(path)); }),
        Choice<Image, Image::Kind>("kind", &Image::SetKind, {{"simple", Image::Kind::Simple}, {"sliced", Image::Kind::Sliced}, {"filled", Image::Kind::Filled}}),
        Choice<Image, Image::Fill>("from", &Image::SetFillFrom, {{"left", Image::Fill::LeftToRight}, {"right", Image::Fill::RightToLeft},
            {"bottom", Image::Fill::BottomToTop}, {"top", Image::Fill::TopToBottom}, {"clock", Image::Fill::Clockwise}}),
        T::Take<Image, float>("fill", &Image::SetFillAmount), T::Take<Image, bool>("aspect", &Image::SetPreserveAspect),
        With<Image, Corners>("radius", ParseCorners, &Image::SetCorners),
        T::Take<Image, std::string>("outline", [](Image& image, const std::string& text) {
            const size_t blank = text.find(' ');
            image.SetOutline(T::Parse<float>(text.substr(0, blank)), blank == text.npos ? Colors::kHairline : T::Parse<Color>(text.substr(blank + 1)));
        }),
        Choice<Image, std::vector<Shadow>>("shadow", &Image::SetShadows, {{"none", {}}, {"card", Image::CardShadow()}, {"bar", Image::BarShadow()}})});
    T::Register<RawImage>("raw", GraphicSettings<RawImage>() + Settings{
        With<RawImage, Corners>("radius", ParseCorners, &RawImage::SetCorners),
        T::Take<RawImage, Vec4>("uv", [](RawImage& image, Vec4 uv) { image.SetUvRect({uv.x, uv.y, uv.z, uv.w}); }),
        T::Take<RawImage, std::string>("texture", [](RawImage& image, const std::string& path) { image.SetTexture(Pictures::Packaged(path)); })});
    T::Register<Label>("label", GraphicSettings<Label>() + Settings{
        T::Take<Label, std::string>("text", [](Label& label, const std::string& text) { label.SetText(text.starts_with('#') ? T::Translate(text) : text); }),
        T::Take<Label, float>("size", &Label::SetFontSize), T::Take<Label, bool>("wrap", &Label::SetWraps), T::Take<Label, bool>("markup", &Label::SetHasMarkup),
        T::Take<Label, float>("line", &Label::SetLineSpacing), T::Take<Label, Vec2>("fit", [](Label& label, Vec2 sizes) { label.SetBestFit(sizes.x, sizes.y); }),
        Choice<Label, FontWeight>("weight", &Label::SetWeight, {{"regular", FontWeight::Regular}, {"medium", FontWeight::Medium}, {"semibold", FontWeight::Semibold}, {"bold", FontWeight::Bold}}),
        Choice<Label, Align>("align", &Label::SetAlignment, Alignments()),
        Choice<Label, TextOrder>("order", &Label::SetOrder, {{"natural", TextOrder::Natural}, {"prepared", TextOrder::Prepared}}),
        Choice<Label, TextOverflow>("overflow", &Label::SetOverflow, {{"show", TextOverflow::Show}, {"cut", TextOverflow::Cut}, {"ellipsis", TextOverflow::Ellipsis}})});
    T::Register<Mask>("mask", {T::Take<Mask, float>("radius", &Mask::SetRadius)});
    T::Register<TransparencyGroup>("fade", {T::Take<TransparencyGroup, float>("alpha", &TransparencyGroup::SetAlpha),
                                            T::Take<TransparencyGroup, bool>("touches", &TransparencyGroup::SetTakesTouches)});

    T::Register<Button>("button", ControlSettings<Button>());
    T::Register<ToggleGroup>("toggles", {T::Take<ToggleGroup, bool>("all-off", &ToggleGroup::SetAllowAllOff)});
    T::Register<Toggle>("toggle", ControlSettings<Toggle>() + Settings{
        T::Take<Toggle, bool>("on", &Toggle::SetOnSilently), Part<Toggle, Graphic>("mark", &Toggle::SetMark), Part<Toggle, Rectangle>("knob", &Toggle::SetKnob),
        T::Take<Toggle, std::string>("colors", [](Toggle& toggle, const std::string& text) {
            const auto colors = Split(text, " ", false);
            if (colors.size() != 2) throw std::invalid_argument("colors are those of on and off");
            toggle.SetColors(T::Parse<Color>(colors[0]), T::Parse<Color>(colors[1]));
        })});
    T::Register<Slider>("slider", ControlSettings<Slider>() + Settings{
        T::Take<Slider, Vec2>("range", [](Slider& slider, Vec2 range) { slider.SetRange(range.x, range.y); }), T::Take<Slider, float>("value", &Slider::SetValueSilently),
        T::Take<Slider, bool>("whole", &Slider::SetWholeNumbers), Choice<Slider, Direction>("direction", &Slider::SetDirection, Directions()),
        Part<Slider, Rectangle>("handle", &Slider::SetHandle), Part<Slider, Rectangle>("fill", &Slider::SetFill)});
    T::Register<ScrollBar>("scrollbar", ControlSettings<ScrollBar>() + Settings{
        Choice<ScrollBar, Direction>("direction", &ScrollBar::SetDirection, Directions()), Part<ScrollBar, Rectangle>("handle", &ScrollBar::SetHandle)});
    T::Register<InputField>("input", ControlSettings<InputField>() + Settings{
        Part<InputField, Label>("label", &InputField::SetLabel), Part<InputField, Label>("placeholder", &InputField::SetPlaceholder),
        T::Take<InputField, std::string>("text", &InputField::SetTextSilently), T::Take<InputField, int>("limit", &InputField::SetCharacterLimit),
        T::Take<InputField, bool>("lines", &InputField::SetManyLines), T::Take<InputField, bool>("masked", &InputField::SetMasked),
        T::Take<InputField, bool>("readonly", &InputField::SetReadOnly),
        Choice<InputField, Keyboard>("keyboard", &InputField::SetKeyboard, {{"text", Keyboard::Text}, {"whole", Keyboard::Whole}, {"decimal", Keyboard::Decimal},
            {"email", Keyboard::Email}, {"url", Keyboard::Url}, {"phone", Keyboard::Phone}})});
    T::Register<ScrollView>("scroll", {
        Part<ScrollView, Rectangle>("content", &ScrollView::SetContent), Part<ScrollView, Rectangle>("viewport", &ScrollView::SetViewport),
        T::Take<ScrollView, Vec2>("axes", [](ScrollView& view, Vec2 on) { view.SetAxes(on.x != 0, on.y != 0); }),
        Choice<ScrollView, ScrollView::Ends>("ends", &ScrollView::SetEnds, {{"elastic", ScrollView::Ends::Elastic}, {"hard", ScrollView::Ends::Hard}, {"open", ScrollView::Ends::Open}}),
        T::Take<ScrollView, bool>("inertia", &ScrollView::SetInertia), T::Take<ScrollView, bool>("passes-on", &ScrollView::SetPassesOnDrags),
        T::Take<ScrollView, std::string>("bar", [](ScrollView& view, const std::string& name) { view.SetVerticalBar(PartBelow<ScrollBar>(name)); }),
        T::Take<ScrollView, std::string>("bar-below", [](ScrollView& view, const std::string& name) { view.SetHorizontalBar(PartBelow<ScrollBar>(name)); })});

    T::Register<HorizontalGroup>("row", LinearSettings<HorizontalGroup>());
    T::Register<VerticalGroup>("column", LinearSettings<VerticalGroup>());
    T::Register<GridGroup>("grid", GroupSettings<GridGroup>() + Settings{T::Take<GridGroup, Vec2>("cell", &GridGroup::SetCellSize),
        T::Take<GridGroup, Vec2>("spacing", &GridGroup::SetSpacing), T::Take<GridGroup, int>("columns", &GridGroup::SetColumns)});
    T::Register<FlowGroup>("flow", GroupSettings<FlowGroup>() + Settings{T::Take<FlowGroup, Vec2>("spacing", &FlowGroup::SetSpacing)});
    T::Register<LayoutElement>("layout", {
        T::Take<LayoutElement, Vec2>("min", &LayoutElement::SetMinSize), T::Take<LayoutElement, Vec2>("size", &LayoutElement::SetPreferredSize),
        T::Take<LayoutElement, Vec2>("flexible", &LayoutElement::SetFlexibleSize), T::Take<LayoutElement, bool>("ignored", &LayoutElement::SetIgnored),
        T::Take<LayoutElement, float>("width", &LayoutElement::SetPreferredWidth), T::Take<LayoutElement, float>("height", &LayoutElement::SetPreferredHeight)});
    const auto fit = [](const std::string& text) {
        const std::map<std::string, SizeFitter::Fit> names = {{"free", SizeFitter::Fit::Free}, {"min", SizeFitter::Fit::Min}, {"preferred", SizeFitter::Fit::Preferred}};
        const auto found = names.find(text);
        if (found == names.end()) throw std::invalid_argument("\"" + text + "\" is no way to fit");
        return found->second;
    };
    T::Register<SizeFitter>("fit", {
        With<SizeFitter, SizeFitter::Fit>("width", fit, [](SizeFitter& fitter, SizeFitter::Fit value) { fitter.SetFit(value, fitter.VerticalFit()); }),
        With<SizeFitter, SizeFitter::Fit>("height", fit, [](SizeFitter& fitter, SizeFitter::Fit value) { fitter.SetFit(fitter.HorizontalFit(), value); })});
    T::Register<AspectFitter>("aspect", {T::Take<AspectFitter, float>("ratio", &AspectFitter::SetRatio),
        Choice<AspectFitter, AspectFitter::Mode>("mode", &AspectFitter::SetMode, {{"width", AspectFitter::Mode::WidthControlsHeight},
            {"height", AspectFitter::Mode::HeightControlsWidth}, {"fit", AspectFitter::Mode::FitInParent}, {"envelope", AspectFitter::Mode::EnvelopeParent}})});
    T::Register<SafeArea>("safe", {T::Take<SafeArea, Vec4>("sides", [](SafeArea& area, Vec4 on) { area.SetSides({on.x != 0, on.y != 0, on.z != 0, on.w != 0}); })});
    T::Register<Animator>("animator", {
        T::Take<Animator, float>("seconds", &Animator::SetDuration), T::Take<Animator, bool>("deactivates", &Animator::SetDeactivates),
        T::Take<Animator, Vec4>("slide", [](Animator& animator, Vec4 way) { animator.SetSlide({way.x, way.y}, {way.z, way.w}); }),
        T::Take<Animator, Vec2>("fade", [](Animator& animator, Vec2 way) { animator.SetFade(way.x, way.y); }),
        T::Take<Animator, Vec2>("grow", [](Animator& animator, Vec2 way) { animator.SetGrow(way.x, way.y); }),
        T::Take<Animator, bool>("open", [](Animator& animator, bool open) { open ? animator.ShowOpen() : animator.ShowClosed(); })});
}

// ---- Values ----

template <> float Templates::Parse(const std::string& text) { return Numbers(text, 1, 1)[0]; }
template <> int Templates::Parse(const std::string& text) { return int(std::clamp(Numbers(text, 1, 1)[0], -1e9f, 1e9f)); }
template <> std::string Templates::Parse(const std::string& text) { return text; }

template <> bool Templates::Parse(const std::string& text) {
    if (text != "1" && text != "0") throw std::invalid_argument("\"" + text + "\" is neither 1 nor 0");
    return text == "1";
}

template <> Vec2 Templates::Parse(const std::string& text) {
    const auto numbers = Numbers(text, 2, 2);
    return {numbers[0], numbers[1]};
}

template <> Vec4 Templates::Parse(const std::string& text) {
    const auto numbers = Numbers(text, 4, 4);
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

template <> Color Templates::Parse(const std::string& text) {
    static const auto* names = new std::map<std::string, Color>{
        {"accent", Colors::kAccent}, {"text", Colors::kText}, {"secondText", Colors::kSecondText}, {"icon", Colors::kIcon}, {"selection", Colors::kSelection},
        {"danger", Colors::kDanger}, {"success", Colors::kSuccess}, {"canvas", Colors::kCanvas}, {"hairline", Colors::kHairline}, {"field", Colors::kField},
        {"white", Colors::kWhite}, {"black", Colors::kBlack}, {"clear", Colors::kClear}};
    if (const auto found = names->find(text); found != names->end()) return found->second;
    uint32_t value = 0;
    const bool hasForm = text.starts_with('#') && (text.size() == 7 || text.size() == 9);
    const auto [end, error] = std::from_chars(text.data() + hasForm, text.data() + text.size(), value, 16);
    if (!hasForm || error != std::errc() || end != text.data() + text.size()) throw std::invalid_argument("\"" + text + "\" is no colour");
    if (text.size() == 7) value = value << 8 | 0xff;
    return Color::Bytes(int(value >> 24), int(value >> 16 & 255), int(value >> 8 & 255), int(value & 255));
}

}  // namespace engine
