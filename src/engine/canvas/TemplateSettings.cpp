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

// Reads the blank-separated numbers behind the numeric settings. Throws std::invalid_argument for
// a part that isn't a finite number, so "inf" and "nan" are refused, and for a count outside
// `least` to `most`, both included: "1 2 3" fails where two are wanted.
std::vector<float> Numbers(const std::string& text, size_t least, size_t most) {
    std::vector<float> numbers;
    for (const std::string& part : Split(text, " ", false)) {
        const auto number = ParseFloat(part);
        if (!number || !std::isfinite(*number)) throw std::invalid_argument("\"" + part + "\" is no number");
        numbers.push_back(*number);
    }
    if (numbers.size() < least || numbers.size() > most)
        throw std::invalid_argument("\"" + text + "\" has the wrong number of parts");
    return numbers;
}

// What the texts of some settings stand for.
template <class T>
using Names = std::initializer_list<std::pair<const char*, T>>;

constexpr Names<Align> kAlignments = {{"top-left", Align::TopLeft},        {"top", Align::Top},
                                      {"top-right", Align::TopRight},      {"left", Align::Left},
                                      {"center", Align::Center},           {"right", Align::Right},
                                      {"bottom-left", Align::BottomLeft},  {"bottom", Align::Bottom},
                                      {"bottom-right", Align::BottomRight}};
// The word is the way the value grows: "right" runs from left to right.
constexpr Names<Direction> kDirections = {{"right", Direction::LeftToRight},
                                          {"left", Direction::RightToLeft},
                                          {"up", Direction::BottomToTop},
                                          {"down", Direction::TopToBottom}};
constexpr Names<Control::Transition> kTransitions = {{"none", Control::Transition::None},
                                                     {"tint", Control::Transition::Tint}};
const Names<Control::Tints> kTints = {{"solid", {}}, {"glow", Control::Glow()}};
constexpr Names<Image::Kind> kKinds = {{"simple", Image::Kind::Simple}, {"filled", Image::Kind::Filled}};
// Here the word is the side where filling starts, the opposite of kDirections: "left" means
// LeftToRight here and RightToLeft there.
constexpr Names<Image::Fill> kFills = {{"left", Image::Fill::LeftToRight},
                                       {"right", Image::Fill::RightToLeft},
                                       {"bottom", Image::Fill::BottomToTop},
                                       {"top", Image::Fill::TopToBottom},
                                       {"clock", Image::Fill::Clockwise}};
constexpr Names<FontWeight> kWeights = {{"regular", FontWeight::Regular},
                                        {"medium", FontWeight::Medium},
                                        {"semibold", FontWeight::Semibold},
                                        {"bold", FontWeight::Bold}};
constexpr Names<TextOrder> kOrders = {{"natural", TextOrder::Natural}, {"prepared", TextOrder::Prepared}};
constexpr Names<TextOverflow> kOverflows = {
    {"show", TextOverflow::Show}, {"cut", TextOverflow::Cut}, {"ellipsis", TextOverflow::Ellipsis}};
constexpr Names<Keyboard> kKeyboards = {{"text", Keyboard::Text},       {"whole", Keyboard::Whole},
                                        {"decimal", Keyboard::Decimal}, {"email", Keyboard::Email},
                                        {"url", Keyboard::Url},         {"phone", Keyboard::Phone}};
constexpr Names<ScrollView::Ends> kEnds = {
    {"elastic", ScrollView::Ends::Elastic}, {"hard", ScrollView::Ends::Hard}, {"open", ScrollView::Ends::Open}};
constexpr Names<SizeFitter::Fit> kFits = {
    {"free", SizeFitter::Fit::Free}, {"min", SizeFitter::Fit::Min}, {"preferred", SizeFitter::Fit::Preferred}};
constexpr Names<AspectFitter::Mode> kModes = {{"width", AspectFitter::Mode::WidthControlsHeight},
                                              {"height", AspectFitter::Mode::HeightControlsWidth},
                                              {"fit", AspectFitter::Mode::FitInParent},
                                              {"envelope", AspectFitter::Mode::EnvelopeParent}};

// "14", or "14 top" for a sheet that has no lower corners.
Corners ParseCorners(const std::string& text) {
    // Without a blank, substr(0, npos) takes the whole text as the radius. "14 top" gives radius
    // 14 and clears the two lower flags. What follows the first blank must match a side exactly,
    // so a second blank makes it throw.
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

// One number for all sides, two for the sides and above and below, or left, bottom, right, top.
Padding ParsePadding(const std::string& text) {
    const auto numbers = Numbers(text, 1, 4);
    // The order is left, bottom, right, top: "8" gives 8 all round, and "8 4" gives 8 left and
    // right, 4 below and above.
    if (numbers.size() == 1) return {numbers[0], numbers[0], numbers[0], numbers[0]};
    if (numbers.size() == 2) return {numbers[0], numbers[1], numbers[0], numbers[1]};
    if (numbers.size() == 4) return {numbers[0], numbers[1], numbers[2], numbers[3]};
    throw std::invalid_argument("a padding has 1, 2 or 4 numbers");
}

// The settings of one component, a line each.
template <class C>
class Of {
public:
    // A value as Templates::Parse reads it.
    template <class T, class Set>
    Of& Take(std::string name, Set set) {
        // Adds one setting and returns the builder, so calls can be chained; `set` may be a member
        // function, a free function or a lambda taking the component first.
        settings_.push_back(Templates::Take<C, T>(std::move(name), set));
        return *this;
    }
    // Two or four numbers that become the function's arguments.
    Of& Pair(std::string name, void (C::*set)(float, float)) {
        return Take<Vec2>(std::move(name), [set](C& component, Vec2 value) { (component.*set)(value.x, value.y); });
    }
    Of& Flags(std::string name, void (C::*set)(bool, bool)) {
        // Any number but 0 switches a flag on: "0 1" for a scroll view's axes calls SetAxes(false,
        // true), vertical only.
        return Take<Vec2>(std::move(name), [set](C& component, Vec2 on) { (component.*set)(on.x != 0, on.y != 0); });
    }
    // A value that `read` makes of the text.
    template <class Read, class Set>
    Of& With(std::string name, Read read, Set set) {
        // Works in two steps. The outer function reads the text and throws if it is bad, before a
        // component is touched; the setter it returns keeps the finished value and can serve many
        // components without reading again. The cast isn't checked, so the setter must only be
        // given a C. std::invoke lets `set` be a member function or a plain callable.
        settings_.push_back({std::move(name), [read, set](const std::string& text) -> Templates::Setter {
                                 return [set, value = read(text)](Component& component) {
                                     std::invoke(set, static_cast<C&>(component), value);
                                 };
                             }});
        return *this;
    }
    template <class T, class Set>
    Of& Choice(std::string name, Set set, Names<T> names) {
        // The lambda copies the initializer_list, which copies only a pointer to its pairs. The
        // table must therefore live as long as the settings do, like the constants at the top; a
        // list written in the call itself would leave the pointer dangling.
        const auto read = [names](const std::string& text) {
            for (const auto& [known, value] : names)
                if (known == text) return value;
            throw std::invalid_argument("\"" + text + "\" is not one of its choices");
        };
        return With(std::move(name), read, set);
    }
    // A part below the element, by name.
    template <class P>
    Of& Part(std::string name, void (C::*set)(PartBelow<P>)) {
        // Makes a reference from the name alone, with no element at hand: owners such as Slider
        // ask for the part with In(Owner()), so one setting can serve many elements.
        return With(
            std::move(name), [](const std::string& part) { return PartBelow<P>(part); }, set);
    }

    // Members of a class template are compiled only when used, so a C without SetColor can still
    // have an Of as long as nobody calls this.
    Of& Graphic() { return Take<Color>("color", &C::SetColor).template Take<bool>("touches", &C::SetCatchesTouches); }
    // The target's type is written engine::Graphic because plain Graphic would mean the member
    // function above.
    Of& Control() {
        return Take<bool>("interactable", &C::SetInteractable)
            .template Part<engine::Graphic>("target", &C::SetTarget)
            .Choice("transition", &C::SetTransition, kTransitions)
            .Choice("tints", &C::SetTints, kTints);
    }
    Of& Group() { return With("padding", ParsePadding, &C::SetPadding).Choice("align", &C::SetAlignment, kAlignments); }
    Of& Line() {
        return Group()
            .template Take<float>("spacing", &C::SetSpacing)
            .template Take<bool>("reversed", &C::SetReversed)
            .Flags("control", &C::SetControl)
            .Flags("expand", &C::SetExpand);
    }

    // Ends the chain by handing the collected settings to Templates under the element's name. It
    // moves settings_ away and returns nothing, so it comes last; a chain without it registers
    // nothing.
    void Called(std::string name) { Templates::Register<C>(std::move(name), std::move(settings_)); }

private:
    std::vector<Templates::Setting> settings_;
};

// Loads when the setting is applied, not when the text is read; repeated paths are answered from
// Sprite's store. An unknown path gives the image a null sprite.
void SetSprite(Image& image, const std::string& path) { image.SetSprite(Sprite::Load(path)); }

void SetShadow(Image& image, const std::string& kind) {
    // Unlike a Choice, a text other than "card" and "bar" doesn't throw but gives an empty list of
    // shadows.
    image.SetShadows(kind == "card" ? Image::CardShadow() : kind == "bar" ? Image::BarShadow() : std::vector<Shadow>());
}

// "1", or "1 accent".
void SetOutline(Image& image, const std::string& text) {
    const size_t blank = text.find(' ');
    // With no blank the colour is the hairline; "1 accent" passes 1 and the accent colour. After
    // the blank stands a name or hex code as Parse<Color> takes it.
    image.SetOutline(Templates::Parse<float>(text.substr(0, blank)),
                     blank == text.npos ? Colors::kHairline : Templates::Parse<Color>(text.substr(blank + 1)));
}

void SetText(Label& label, const std::string& text) {
    label.SetText(text.starts_with('#') ? Templates::Translate(text) : text);
}

void SetToggleColors(Toggle& toggle, const std::string& text) {
    const auto colors = Split(text, " ", false);
    // The on colour comes first: "accent field" is accent when on, field when off.
    if (colors.size() != 2) throw std::invalid_argument("colors are those of on and off");
    toggle.SetColors(Templates::Parse<Color>(colors[0]), Templates::Parse<Color>(colors[1]));
}

void RegisterGraphics() {
    Of<Image>()
        .Graphic()
        .Take<std::string>("sprite", SetSprite)
        .Choice("kind", &Image::SetKind, kKinds)
        .Choice("from", &Image::SetFillFrom, kFills)
        .Take<float>("fill", &Image::SetFillAmount)
        .Take<bool>("aspect", &Image::SetPreserveAspect)
        .With("radius", ParseCorners, &Image::SetCorners)
        .Take<std::string>("outline", SetOutline)
        .Take<std::string>("shadow", SetShadow)
        .Called("image");
    // The texture goes through With, so the picture is fetched as the text is read and the same
    // reference is given to each raw image the setter serves. An image's sprite, in contrast, is
    // looked up at each application.
    Of<RawImage>()
        .Graphic()
        .With("radius", ParseCorners, &RawImage::SetCorners)
        .Take<Vec4>("uv",
                    [](RawImage& image, Vec4 uv) {
                        image.SetUvRect({uv.x, uv.y, uv.z, uv.w});
                    })
        .With("texture", Pictures::Packaged, &RawImage::SetTexture)
        .Called("raw");
    Of<Label>()
        .Graphic()
        .Take<std::string>("text", SetText)
        .Take<float>("size", &Label::SetFontSize)
        .Choice("weight", &Label::SetWeight, kWeights)
        .Choice("align", &Label::SetAlignment, kAlignments)
        .Take<bool>("wrap", &Label::SetWraps)
        .Choice("overflow", &Label::SetOverflow, kOverflows)
        .Take<float>("line", &Label::SetLineSpacing)
        .Pair("fit", &Label::SetBestFit)
        .Take<std::string>("markup", &Label::SetMarkup)
        .Choice("order", &Label::SetOrder, kOrders)
        .Called("label");
    Of<Mask>().Take<float>("radius", &Mask::SetRadius).Called("mask");
    Of<TransparencyGroup>()
        .Take<float>("alpha", &TransparencyGroup::SetAlpha)
        .Take<bool>("touches", &TransparencyGroup::SetTakesTouches)
        .Called("fade");
    Of<Animator>()
        .Take<float>("seconds", &Animator::SetDuration)
        .Take<bool>("deactivates", &Animator::SetDeactivates)
        .Take<Vec4>("slide",
                    [](Animator& animator, Vec4 way) {
                        // Four numbers make two vectors: "0 -40 0 40" passes (0, -40) and then (0,
                        // 40).
                        animator.SetSlide({way.x, way.y}, {way.z, way.w});
                    })
        .Pair("fade", &Animator::SetFade)
        .Pair("grow", &Animator::SetGrow)
        .Take<bool>("open", [](Animator& animator, bool open) { open ? animator.ShowOpen() : animator.ShowClosed(); })
        .Called("animator");
}

// Values of toggles, sliders and input fields go through the silent setters. For the slider this
// means listeners aren't told of a value from the template; range and whole can still raise
// Changed, as both end in SetValue.
void RegisterControls() {
    Of<Button>().Control().Called("button");
    Of<ToggleGroup>().Take<bool>("all-off", &ToggleGroup::SetAllowAllOff).Called("toggles");
    Of<Toggle>()
        .Control()
        .Take<bool>("on", &Toggle::SetOnSilently)
        .Part("mark", &Toggle::SetMark)
        .Part("off-mark", &Toggle::SetOffMark)
        .Part("knob", &Toggle::SetKnob)
        .Take<std::string>("colors", SetToggleColors)
        .Called("toggle");
    // Order matters for range and value: the value is limited by the range in force at that
    // moment. With the default 0 to 1, a value of 5 applied first becomes 1, and a later "0 10"
    // leaves it at 1.
    Of<Slider>()
        .Control()
        .Pair("range", &Slider::SetRange)
        .Take<float>("value", &Slider::SetValueSilently)
        .Take<bool>("whole", &Slider::SetWholeNumbers)
        .Choice("direction", &Slider::SetDirection, kDirections)
        .Part("handle", &Slider::SetHandle)
        .Part("fill", &Slider::SetFill)
        .Called("slider");
    Of<ScrollBar>()
        .Control()
        .Choice("direction", &ScrollBar::SetDirection, kDirections)
        .Part("handle", &ScrollBar::SetHandle)
        .Called("scrollbar");
    Of<InputField>()
        .Control()
        .Part("label", &InputField::SetLabel)
        .Part("placeholder", &InputField::SetPlaceholder)
        .Take<std::string>("text", &InputField::SetTextSilently)
        .Take<int>("limit", &InputField::SetCharacterLimit)
        .Take<bool>("lines", &InputField::SetManyLines)
        .Take<bool>("masked", &InputField::SetMasked)
        .Take<bool>("readonly", &InputField::SetReadOnly)
        .Choice("keyboard", &InputField::SetKeyboard, kKeyboards)
        .Called("input");
    // "bar" is the vertical one and "bar-below" the horizontal one. The axes are given horizontal
    // first; "0 1" equals the default.
    Of<ScrollView>()
        .Part("content", &ScrollView::SetContent)
        .Part("viewport", &ScrollView::SetViewport)
        .Part("bar", &ScrollView::SetVerticalBar)
        .Part("bar-below", &ScrollView::SetHorizontalBar)
        .Flags("axes", &ScrollView::SetAxes)
        .Choice("ends", &ScrollView::SetEnds, kEnds)
        .Take<bool>("inertia", &ScrollView::SetInertia)
        .Take<bool>("passes-on", &ScrollView::SetPassesOnDrags)
        .Called("scroll");
}

// Rows and columns share Line(), with one number as spacing. Grid and flow call only Group(), as
// their spacing is two numbers.
void RegisterLayout() {
    Of<HorizontalGroup>().Line().Called("row");
    Of<VerticalGroup>().Line().Called("column");
    Of<GridGroup>()
        .Group()
        .Take<Vec2>("cell", &GridGroup::SetCellSize)
        .Take<Vec2>("spacing", &GridGroup::SetSpacing)
        .Take<int>("columns", &GridGroup::SetColumns)
        .Called("grid");
    Of<FlowGroup>().Group().Take<Vec2>("spacing", &FlowGroup::SetSpacing).Called("flow");
    Of<LayoutElement>()
        .Take<Vec2>("min", &LayoutElement::SetMinSize)
        .Take<Vec2>("size", &LayoutElement::SetPreferredSize)
        .Take<float>("width", &LayoutElement::SetPreferredWidth)
        .Take<float>("height", &LayoutElement::SetPreferredHeight)
        .Take<Vec2>("flexible", &LayoutElement::SetFlexibleSize)
        .Take<bool>("ignored", &LayoutElement::SetIgnored)
        .Called("layout");
    using Fit = SizeFitter::Fit;
    // Each setting changes one axis and passes the other's present fit back, so width and height
    // can come in either order without undoing each other.
    Of<SizeFitter>()
        .Choice(
            "width", [](SizeFitter& fitter, Fit fit) { fitter.SetFit(fit, fitter.VerticalFit()); }, kFits)
        .Choice(
            "height", [](SizeFitter& fitter, Fit fit) { fitter.SetFit(fitter.HorizontalFit(), fit); }, kFits)
        .Called("fit");
    Of<AspectFitter>()
        .Take<float>("ratio", &AspectFitter::SetRatio)
        .Choice("mode", &AspectFitter::SetMode, kModes)
        .Called("aspect");
    Of<SafeArea>()
        .Take<Vec4>("sides",
                    [](SafeArea& area, Vec4 on) {
                        area.SetSides({on.x != 0, on.y != 0, on.z != 0, on.w != 0});
                    })
        .Called("safe");
}

}  // namespace

// The elements above reach Templates only through this call, so it has to come before the first
// template that uses them.
void RegisterCanvasParts() {
    RegisterGraphics();
    RegisterControls();
    RegisterLayout();
}

// ---- Values ----

template <>
float Templates::Parse(const std::string& text) {
    return Numbers(text, 1, 1)[0];
}
template <>
int Templates::Parse(const std::string& text) {
    // Limited before the cast, because turning a float beyond int's range into an int is
    // undefined. The fraction is cut off, 2.9 to 2, and whole numbers above 16777216 may be
    // rounded on the way through float.
    return int(std::clamp(Numbers(text, 1, 1)[0], -1e9f, 1e9f));
}
template <>
std::string Templates::Parse(const std::string& text) {
    return text;
}

template <>
bool Templates::Parse(const std::string& text) {
    // Other spellings, such as "true" or "1.0", throw.
    if (text != "1" && text != "0") throw std::invalid_argument("\"" + text + "\" is neither 1 nor 0");
    return text == "1";
}

template <>
Vec2 Templates::Parse(const std::string& text) {
    const auto numbers = Numbers(text, 2, 2);
    return {numbers[0], numbers[1]};
}

template <>
Vec4 Templates::Parse(const std::string& text) {
    const auto numbers = Numbers(text, 4, 4);
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

template <>
Color Templates::Parse(const std::string& text) {
    // Built at the first call and kept until the program ends. Names are tried first; other text
    // must be "#" with six digits, or eight with the opacity last.
    static const auto* names = new std::map<std::string, Color>{
        {"accent", Colors::kAccent},   {"text", Colors::kText},           {"secondText", Colors::kSecondText},
        {"icon", Colors::kIcon},       {"selection", Colors::kSelection}, {"danger", Colors::kDanger},
        {"success", Colors::kSuccess}, {"canvas", Colors::kCanvas},       {"hairline", Colors::kHairline},
        {"field", Colors::kField},     {"white", Colors::kWhite},         {"black", Colors::kBlack},
        {"clear", Colors::kClear}};
    if (const auto found = names->find(text); found != names->end()) return found->second;
    uint32_t value = 0;
    const bool hasForm = text.starts_with('#') && (text.size() == 7 || text.size() == 9);
    // hasForm counts as 1 here and steps over the "#". Without the form the result doesn't matter,
    // since the check below throws first.
    const auto [end, error] = std::from_chars(text.data() + hasForm, text.data() + text.size(), value, 16);
    // The end check refuses digits followed by something else: "#12345g" has the right length, but
    // reading stops at the "g".
    if (!hasForm || error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("\"" + text + "\" is no colour");
    // Six digits get full opacity: 0x3366cc becomes 0x3366ccff, which splits into 51, 102, 204 and
    // 255.
    if (text.size() == 7) value = value << 8 | 0xff;
    return Color::Bytes(int(value >> 24), int(value >> 16 & 255), int(value >> 8 & 255), int(value & 255));
}

}  // namespace engine
