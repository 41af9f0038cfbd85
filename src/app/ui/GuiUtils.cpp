/*
 * Connects the interface kit to the document layer and offers helpers for units, icons, texts and
 * a white flash. Start fills the hooks for translation, units and errors, and follows the window's
 * scale and safe area at the input phase of a frame. The unit in use is read from the settings
 * when first asked for and then kept; SetUsedUnit passes a change on to the settings, the
 * listeners and the open project.
 */
#include "app/ui/GuiUtils.h"

#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/FileDialog.h"
#include "app/ui/popups/Background.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/widgets/TemplateParts.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

PerRun<Ref<UnitBase>> usedUnit;

Routine Flash(std::function<void()> callback) {
    const auto background = Background::Show(0, Colors::kWhite);
    co_await EndOfFrame();
    co_await Seconds(0.1f);
    background->Hide(0.8f);
    // Slightly longer than the 0.8 given to Hide, so that the callback runs after the flash has
    // gone.
    co_await Seconds(0.81f);
    co_await EndOfFrame();
    if (callback) callback();
}

}  // namespace

void GuiUtils::Start() {
    RegisterTemplateParts();
    Templates::Translate.Set([](const std::string& key) { return I18n::Translate(key); });
    UnitsList::UsedUnit().Set(UsedUnit);
    // Technical, and of no use to most: it doesn't stay until it is read.
    ErrorHelper::ShowError.Set([](const std::string& text) {
        NotificationBox::Show(Caption::Key(text), true, nullptr, NotificationBox::kSeconds);
    });
    // Static, so the subscription lasts as long as the program and a second call of Start adds no
    // other.
    static const auto* following = new Subscription(Frame::On(Frame::Phase::Input).Subscribe([] {
        // Scale and insets keep their last values while a file dialog is being opened.
        if (FileDialog::DebugIgnoreEditorResolutionChange) return;
        Device::Update();
        Canvas::SetScale(Device::DpiScale());
        const Rect safe = Device::SafeArea();
        // Insets are distances from the edges: with a width of 2400 and a safe area from 100 to
        // 2300, the left one is 100 and the right one 2400 - 2300 = 100.
        SafeArea::SetInsets(
            {safe.x, safe.y, float(Device::Width()) - safe.Right(), float(Device::Height()) - safe.Top()});
    }));
    (void)following;
}

Vec2 GuiUtils::ScreenSize() { return Vec2(Device::Width(), Device::Height()) / Device::DpiScale(); }

int GuiUtils::ToPixelFactor(int tablet, int phone) {
    // Sizes grow with the screen from a width of 1024 on tablets and 668 on phones: on a tablet
    // 1536 wide, 20 becomes 1536 / 1024 * 20 = 30.
    const float width = ScreenSize().x;
    return Device::IsTablet() ? Round(width / 1024 * float(tablet)) : Round(width / 668 * float(phone));
}

// ---- Unit ----

Ref<UnitBase> GuiUtils::UsedUnit() {
    if (!*usedUnit) usedUnit = Settings::GetUnit("Units");
    return usedUnit;
}

void GuiUtils::SetUsedUnit(Ref<UnitBase> unit) {
    if (!unit || unit == UsedUnit()) return;
    usedUnit = unit;
    Settings::SetUnit("Units", *unit);
    Settings::SetBool("UseInches", UseInches());
    UseInchesChanged.Raise();
    // The project follows last, so listeners of UseInchesChanged still find its former unit.
    if (const auto project = EditorHelper::OpenProject()) project->units = unit;
}

void GuiUtils::SetUseInches(bool use) {
    // Does nothing when the kind already matches, so a unit other than the first of its list isn't
    // replaced.
    if (use != UseInches()) SetUsedUnit((use ? UnitsList::Feets() : UnitsList::Meters()).front());
}

// ---- Icons ----

void GuiUtils::SetIcon(Image& image, const std::string& iconPath, std::optional<Color> color) {
    // An image with children stays active, since hiding its object would hide them too.
    if (image.Owner().Children().empty()) image.Owner().SetActive(!iconPath.empty());
    if (iconPath.empty()) return;
    Ref<Sprite> sprite;
    for (const char* folder : {"Gui/Icons/", "Gui/Icons2/"})
        if (!sprite) sprite = Sprite::Load(folder + iconPath);
    if (!sprite) ErrorHelper::LogError("unable load texture \"" + iconPath + "\" at: Gui/Icons2, Gui/Icons");
    if (sprite && color && sprite->IsIcon()) sprite = Make<Sprite>(sprite->Icon(), *color);
    image.SetOverrideSprite(sprite);
    image.SetEnabled(bool(sprite));
}

void GuiUtils::SetIcon(Image& image, const Ref<Texture>& texture) {
    if (!texture) ErrorHelper::LogError("unable load texture");
    image.SetOverrideSprite(texture ? Make<Sprite>(texture) : nullptr);
    image.SetEnabled(bool(texture));
}

Ref<Sprite> GuiUtils::GetIconTexture(const std::string& iconPath, const std::string& prefix) {
    return Sprite::Load("Gui/Icons2/" + prefix + iconPath);
}

// ---- Texts ----

void GuiUtils::BalanceLines(Label& label, float width) {
    const auto lines = [&](float within) { return TextLayout(label.Text(), label.Style(), within).LineCount(); };
    const int count = lines(width);
    // A search by halves for the narrowest width that needs no more lines: enough holds the text
    // in count lines, less moves up wherever it takes more. From 200 and 100 the gap is halved six
    // times, to about 1.6.
    float enough = std::min(width, label.PreferredWidth() + 1), less = enough / 2;
    while (count > 1 && enough - less > 2) {
        const float middle = (enough + less) / 2;
        (lines(middle) > count ? less : enough) = middle;
    }
    label.Owner().GetOrAdd<LayoutElement>()->SetPreferredWidth(std::ceil(enough));
}

std::string GuiUtils::GetTruncatedTitle(const std::string& title, int maxTitleLength) {
    if (maxTitleLength == 0) return title;
    // Below 3, maxTitleLength - 2 would leave no character of the title; 0 means no limit.
    if (maxTitleLength < 3) {
        ErrorHelper::LogError("maxTitleLength(<3) is invalid");
        return title;
    }
    if (CharacterCount(title) <= maxTitleLength) return title;
    // A right-to-left text that is in drawing order already has its end on the left.
    const std::string read = ToReadingOrder(title), cut = Trimmed(Characters(read, 0, maxTitleLength - 2)) + "...";
    // Equal texts were not reordered, so the cut can be shown as it is; otherwise it must be put
    // back into drawing order.
    return read == title ? cut : I18n::Drawn(cut);
}

// Climbs from the object itself to the nearest name that ends in (Clone): in a view Home, a label
// inside Cell(Clone) gives Home::Cell. Without such a name the view's name stands alone.
std::string GuiUtils::GetEventCategory(const SceneObject& object) {
    constexpr std::string_view kClone = "(Clone)";
    for (const SceneObject* each = &object; each; each = each->Parent())
        if (each->Name().ends_with(kClone))
            return AppHooks::CurrentViewName() + "::" + each->Name().substr(0, each->Name().size() - kClone.size());
    return AppHooks::CurrentViewName();
}

void GuiUtils::MakePhotoAnimation(std::function<void()> callback) {
    StartRoutine(RoutineHost(), Flash(std::move(callback)));
}

}  // namespace app
