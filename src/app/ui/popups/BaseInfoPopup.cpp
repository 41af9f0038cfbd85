/*
 * Builds the rows of an information sheet out of templates and fills in their values. A subclass
 * calls Init() to make the sheet, adds blocks, puts rows into them and calls Show() last. The
 * functions that add rows mostly return the row's root object; the Update functions take that
 * object again and find its parts by name, so a template has to keep names such as ValueText,
 * Image and Several. Width and height limits are worked out in Show() and again when the screen's
 * resolution changes.
 */
#include "app/ui/popups/BaseInfoPopup.h"

#include "app/ui/ContentView.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/widgets/RotationSliderController.h"
#include "document/core/Distance.h"
#include "document/core/WebAddress.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/Toggle.h"
#include "engine/native/Native.h"
#include "engine/resources/Pictures.h"

namespace app {

namespace {

// The part must exist in the row and lead to a Label, as neither lookup is tested for null.
Label& TextIn(const SceneObject& row, const char* part) { return *row.Find(part)->GetBelow<Label>(); }

// The caption's name becomes the object's name, its text is what the user reads. DescText is
// switched on only when there is a description; otherwise it stays as the template has it.
SceneObject& AddRow(const char* templateName, SceneObject& block, const Caption& name, const Caption& desc) {
    SceneObject& row = *Templates::Instantiate(templateName, &block);
    row.SetName(name.Name());
    TextIn(row, "NameText").SetText(name.Text());
    if (!desc.IsEmpty()) {
        TextIn(row, "DescText").SetText(desc.Text());
        row.Find("DescText")->SetActive(true);
    }
    return row;
}

}  // namespace

BaseInfoPopup::BaseInfoPopup() : BottomSheetPopup({.destroyLastPopup = true}) {}

void BaseInfoPopup::Init() {
    BottomSheetPopup::Init();
    // The base answers the same event with UpdateSize(), which takes the width from its options,
    // so this sheet needs a handler of its own for its preferred width.
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { RecalculateToolbarHeight(); });
}

void BaseInfoPopup::Show() {
    BottomSheetPopup::Show(Behind::Dimmed);
    // Has to follow the base's Show(): that one runs UpdateSize(), which sets the width from the
    // options, 420 by default. This replaces it by PreferredWidth() and limits the content's
    // height.
    RecalculateToolbarHeight();
}

void BaseInfoPopup::DestroyPopup() {
    // Keeps the popup alive to the end of this method, even if its removal from the PopupsManager
    // drops the last other reference.
    const Ref<BaseInfoPopup> self = this;
    // The button rows from AddButton() have controllers of their own. They are disposed of while
    // the content still exists, before the base destroys the sheet.
    if (Instance())
        for (auto* buttons : ContentContainer().GetAllBelow<ToolbarCanvasController>()) buttons->Dispose();
    BottomSheetPopup::DestroyPopup();
}

// With a screen 800 units high, offsets of 40 and 20 and a bar of 50, the room is 800 - 60 - 50 -
// 40 = 650. Upright that gives the preferred 500; in landscape with fullscreenOnLandscape it gives
// all 650.
float BaseInfoPopup::ContentHeight() const {
    const float room =
        GuiUtils::ScreenSize().y - float(Device::TopOffset() + Device::BottomOffset()) - Toolbar::kHeight - 40;
    return Device::IsLandscape() && fullscreenOnLandscape ? room : std::min(room, PreferredHeight());
}

void BaseInfoPopup::RecalculateToolbarHeight() {
    // The resolution handler is tied to the popup object and not to the sheet, so it can run when
    // there is no sheet.
    if (!Instance()) return;
    const float screen = GuiUtils::ScreenSize().x;
    Rectangle::Of(Instance())->SetWidth(Device::IsPortraitPhone() ? screen : std::min(screen, PreferredWidth()));
    Instance()->Find("View")->GetOrAdd<ContentView>()->SetMaxHeight(ContentHeight());
}

// ---- Blocks and rows ----

SceneObject& BaseInfoPopup::InitBlock(const Caption& title) {
    SceneObject& block = *Templates::Instantiate("Popup/info-block", &ContentContainer());
    TextIn(block, "Title").SetText(ToUpper(title.Text()));
    return block;
}

SceneObject& BaseInfoPopup::InitToolbar(SceneObject& block, const Caption& name, Action action, bool hasIcon,
                                        const Caption& desc) {
    SceneObject& row = AddRow("Popup/info-row", block, name, desc);
    row.Find("Mask")->SetActive(hasIcon);
    // A row without an action ends here: its value keeps the template's colour and it gets no
    // button.
    if (!action) return row;
    TextIn(row, "ValueText").SetColor(Colors::kAccent);
    // The button sits on the whole row or just on the value, as the subclass decides. In both
    // cases it is the row's Glow image that it tints.
    auto* button = (UseAllToolbarAsButton() ? &row : row.Find("ValueText").Get())->Add<Button>();
    button->SetTarget(row.Find("Glow")->Get<Image>());
    button->SetTints(Control::Glow());
    row.Find("Glow")->SetActive(true);
    button->Clicked.Subscribe(*this, std::move(action));
    return row;
}

SceneObject& BaseInfoPopup::InitToggle(SceneObject& block, const Caption& title, bool currentValue,
                                       std::function<void(bool)> onToggle, const Caption& desc) {
    SceneObject& row = AddRow("Popup/info-row", block, title, desc);
    // The switch takes the place of the value, so UpdateText() changes nothing visible on such a
    // row.
    row.Find("ValueText")->SetActive(false);
    const auto object = Templates::Instantiate("Widgets/switch", &row);
    object->SetName("Toggle");
    auto* toggle = object->Get<Toggle>();
    // Set silently and before the handler is subscribed, so onToggle hears of changes but not of
    // the starting value.
    toggle->SetOnSilently(currentValue);
    toggle->Changed.Subscribe(*this, std::move(onToggle));
    // The switch alone is a small thing to hit.
    row.Add<Button>()->Clicked.Subscribe(*toggle, [toggle] { toggle->SetOn(!toggle->IsOn()); });
    return row;
}

InputField& BaseInfoPopup::CreateInputField(SceneObject& block, const Caption& title, const std::string& value,
                                            std::function<void(const std::string&)> onEndInput,
                                            const Caption& placeholder, int characterLimit) {
    SceneObject& row = AddRow("InputField", block, title, "");
    // Replaces the name AddRow() took from the caption, so input rows share one object name and
    // can't be told apart by it.
    row.SetName("InputBlock");
    InputField& input = *row.GetBelow<InputField>();
    input.SetText(value);
    input.SetCharacterLimit(characterLimit);
    if (!placeholder.IsEmpty()) input.Placeholder()->SetText(placeholder.Text());
    input.EditEnded.Subscribe(*this, std::move(onEndInput));
    return input;
}

// The ground image is only made transparent; it stays in place and enabled.
void BaseInfoPopup::SetInvisibleInput(InputField& input) {
    input.Owner().Get<Image>()->SetAlpha(0);
    Rectangle::Of(input.Owner().Find("View").Get())->Fill(0, 7, 0, 7);
}

Ref<RotationSliderController> BaseInfoPopup::CreateRotationSlider(SceneObject& block, float startValue,
                                                                  std::function<void(int)> onSliderValueChange,
                                                                  std::function<void(const std::string&)> onEndInput,
                                                                  const Caption& title, float maxValue) {
    const auto slider = Make<RotationSliderController>(block, std::move(onSliderValueChange), startValue,
                                                       std::move(onEndInput), maxValue);
    slider->SetTitle(title);
    // Works whether or not the slider already has a LayoutElement, and asks the block's layout for
    // a height of 44 units.
    slider->Instance()->GetOrAdd<LayoutElement>()->SetPreferredHeight(44);
    return slider;
}

// The block must lie within ContentContainer(), because DestroyPopup() looks there for the
// controllers it disposes of.
SceneObject& BaseInfoPopup::AddButton(SceneObject& block, Ref<Command> command, const Caption& title, bool isDelete) {
    SceneObject& row = Rectangle::Create("ButtonRow", &block)->Owner();
    row.Add<VerticalGroup>()->SetExpand(true, false);
    const auto button = Make<ToolbarButton>(std::move(command), title, "", "Popup/info-button");
    button->color = isDelete ? Colors::kDanger : Colors::kAccent;
    ToolbarCanvasController::Create(row).AddButton(button);
    return row;
}

// Returns null when there is no web address to open, so callers have to test the result. The
// command holds its own copy of the address and doesn't need the material later.
SceneObject* BaseInfoPopup::AddMaterialOpenProductButton(const Ref<MaterialData>& material, SceneObject& insertAfter) {
    const std::string address = material ? TextOf(material->url) : "";
    if (!document::IsWebAddress(address)) return nullptr;
    const auto open =
        Make<CustomActionCommand>([address] { Native::Get().OpenAddress(address); }, "MaterialOpenProductUrl");
    SceneObject& row = AddButton(*insertAfter.Parent(), open, "#ViewFullProductDetails");
    // AddButton() appends the row at the end of the parent, so it is moved up: with insertAfter at
    // index 2 it goes to 3, and the rows behind it shift by one.
    row.SetSiblingIndex(insertAfter.SiblingIndex() + 1);
    return &row;
}

// ---- Values ----

void BaseInfoPopup::UpdateText(SceneObject& row, const std::string& text) { TextIn(row, "ValueText").SetText(text); }

// Zero is tested before the measure, so "-" stands for a zero length, area and volume alike. The
// comparison is exact: 0.0001 is still formatted as a number.
void BaseInfoPopup::UpdateValue(SceneObject& row, float value, Measure measure, bool ignoreZeroValue) {
    const Distance amount(value);
    UpdateText(row, value == 0 && !ignoreZeroValue ? "-"
                    : measure == Measure::Area     ? amount.ToAreaString()
                    : measure == Measure::Volume   ? amount.ToVolumeString()
                                                   : amount.ToStringMeters({.full = true}));
}

// When the colours differ, the text is emptied and the Several mark is shown, while the sample
// still shows the material that was passed in.
void BaseInfoPopup::UpdateIcon(SceneObject& row, const Ref<MaterialData>& material, bool isEqualColor) {
    UpdateText(row, material && isEqualColor ? material->ColorCaption() : "");
    const Ref<Texture> picture =
        material && material->HasTexture() ? Pictures::Packaged(*material->texturePath) : nullptr;
    Image& sample = *row.Find("Image")->Get<Image>();
    // A picture that is null or empty counts as none, and the sample falls back to a plain colour.
    const bool hasPicture = picture && !picture->IsEmpty();
    sample.SetSprite(hasPicture ? Make<Sprite>(picture) : nullptr);
    // With a picture the material's colour tints it, and white, used when it has no colour, leaves
    // it as it is.
    sample.SetColor(!material    ? Colors::kWhite
                    : hasPicture ? material->color.value_or(Colors::kWhite)
                                 : material->ThumbnailColor());
    row.Find("Several")->SetActive(!isEqualColor);
}

}  // namespace app
