/*
 * Answers questions about the device from two sources: the facts and kind kept in one shared
 * State, and the camera's current screen size. ScreenDpi is the base of most measures; DpiScale,
 * the size classes and the finger sizes derive from it. Because it depends on the kind, SetKind
 * and SetFacts should come before anything is laid out. Update watches for a new size, and the
 * reports at the end gather the facts as text.
 */
#include "document/core/Device.h"

#include <algorithm>

#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/scene/Camera.h"

namespace document {

namespace {

struct State {
    Device::Kind kind = Device::Kind::Desktop;
    Device::Facts facts;
    // Starts at zero, so the first Update with a real size counts as a change.
    Vec2 lastSize{0};
};

State& Get() {
    // Never freed, so it can still be used while other static objects are destroyed.
    static auto* state = new State();
    return *state;
}

float ShortSide() { return float(std::min(Device::Width(), Device::Height())); }
float LongSide() { return float(std::max(Device::Width(), Device::Height())); }

// Offsets up to this many units are rounded corners, not a bar or a notch.
constexpr int kMaxScreenMargin = 16;

// At a scale of 2, 32 pixels are 16 units and become 0, while 60 pixels stay 30 units: a larger
// offset is kept whole.
int Offset(float pixels) {
    const int units = Round(pixels / Device::DpiScale());
    return units <= kMaxScreenMargin ? 0 : units;
}

}  // namespace

void Device::SetKind(Kind kind) { Get().kind = kind; }

bool Device::SetKind(std::string_view name) {
    // In the order of Kind, since the position found becomes the value.
    static constexpr std::string_view kNames[] = {"desktop", "tablet", "phone"};
    const auto found = std::ranges::find(kNames, name);
    if (found != std::end(kNames)) Get().kind = Kind(found - kNames);
    return found != std::end(kNames);
}

bool Device::IsMobile() { return Get().kind != Kind::Desktop; }

// Replaces all facts at once; a field left at its default counts as unknown again.
void Device::SetFacts(Facts facts) { Get().facts = std::move(facts); }

int Device::Width() { return int(Camera::ScreenSize().x); }

int Device::Height() { return int(Camera::ScreenSize().y); }

float Device::ScreenDpi() {
    const auto& [kind, facts] = std::tie(Get().kind, Get().facts);
    if (kind == Kind::Desktop) {
        // Linux reports nothing useful for some screens; the usual one has 96.
        const float dpi = facts.dpi > 0 ? facts.dpi : 96;
        // At a lower resolution the same screen has larger pixels: 96 dpi at 1280 of 2560 pixels
        // gives 48.
        return facts.fullScreenWidth > 0 ? dpi * Width() / facts.fullScreenWidth : dpi;
    }
    const float dpi = facts.dpi > 0 ? facts.dpi : 264;
    // On a desktop's screen the window would be a huge phone: take the density that fits.
    const float inches = ShortSide() / dpi;
    // The density is chosen so that the short side measures 2.7 inches, or 5.8 for a tablet. These
    // fall on either side of the 3.5 in IsTablet, so kind and size agree. A short side of 1080
    // pixels gives a phone 400 dpi.
    if (kind == Kind::Phone && inches > 3.5f) return ShortSide() / 2.7f;
    if (kind == Kind::Tablet && (inches <= 3.5f || inches > 9)) return ShortSide() / 5.8f;
    return dpi;
}

float Device::DpiScale() {
    // A phone of 400 dpi gets about 2.44 pixels a unit, a desktop of 96 dpi about 0.88. The larger
    // divisor makes units smaller on tiny screens, so more of them fit.
    const float scale = ScreenDpi() / (IsSmallScreenPhone() ? 192 : 164) * (IsDesktop() ? 1.5f : 1);
    // Without a screen size the density can be 0; Offset divides by this result.
    return scale > 0 ? scale : 1;
}

float Device::AspectRatio() { return LongSide() / std::max(ShortSide(), 1.f); }

bool Device::IsTablet() { return ShortSide() / ScreenDpi() > 3.5f; }

bool Device::IsSmallScreenPhone() { return ShortSide() / ScreenDpi() < 2.1f; }

Rect Device::SafeArea() { return Get().facts.safeArea.value_or(Rect{0, 0, float(Width()), float(Height())}); }

// As y runs up, the bottom offset is the area's own y, and the top one is what remains above its
// upper edge.
int Device::LeftOffset() { return Offset(SafeArea().x); }
int Device::RightOffset() { return Offset(Width() - SafeArea().Right()); }
int Device::TopOffset() { return Offset(Height() - SafeArea().Top()); }
int Device::BottomOffset() { return Offset(SafeArea().y); }

// Half an inch at 400 dpi would be 200 pixels; on a short side of 800 it is held to 160.
float Device::InchesToPixels(float inches) { return std::min(ScreenDpi() * inches, ShortSide() * inches / 2.5f); }

float Device::InchesToMeters(float inches) {
    const Camera* camera = Camera::Main();
    if (!camera) return 0;
    // Projects two points a metre apart to see how many pixels lie between them. In a perspective
    // view the scale therefore holds only around the origin.
    const Vec3 origin = camera->WorldToScreen({0, 0, 0}), oneMetre = camera->WorldToScreen({1, 0, 0});
    const float pixelsPerMetre = glm::distance(Vec2(origin), Vec2(oneMetre));
    // Both points may land on the same pixel, which would mean dividing by zero.
    return pixelsPerMetre > 1e-6f ? InchesToPixels(inches) / pixelsPerMetre : 0;
}

bool Device::IsFast() {
    // Of the phones' graphics chips, these are quick enough.
    static constexpr std::string_view kFast[] = {"Adreno (TM) 530", "Adreno (TM) 540", "Adreno (TM) 616",
                                                 "Adreno (TM) 618", "Adreno (TM) 630", "Adreno (TM) 640",
                                                 "Mali-G52 MC2",    "Mali-G76"};
    // Names must match exactly: an Adreno or Mali chip that is not listed counts as slow, and any
    // other graphics as fast.
    const std::string& graphics = Get().facts.system.graphics;
    const bool isPhoneChip = graphics.starts_with("Adreno") || graphics.starts_with("Mali");
    return !isPhoneChip || std::ranges::find(kFast, graphics) != std::end(kFast);
}

void Device::Update() {
    const Vec2 size = Camera::ScreenSize(), before = Get().lastSize;
    if (size == before) return;
    // Stored before the event is queued, so one change is announced once. The lambda holds the old
    // size by value, because the stored one is overwritten by then. An empty size is remembered
    // but not announced.
    Get().lastSize = size;
    if (size.x > 0 && size.y > 0) RunAsync([before] { ScreenResolutionChanged.Raise(before); }, 0, true);
}

std::string Device::UniqueIdentifier() {
    static constexpr Setting<std::string> kDeviceId{"DeviceId"};
    // Made on first request and saved, so later starts read the same one.
    if (kDeviceId().empty()) kDeviceId.Set(NewGuid());
    return kDeviceId();
}

std::string Device::GetResolutionInfo() { return Concat(Width(), "x", Height(), " ", int(ScreenDpi()), "dpi"); }

std::string Device::GetSystemInfo(bool isPublic) {
    const SystemFacts& facts = Get().facts.system;
    std::string text;
    const auto add = [&](std::string_view name, const std::string& value) {
        text += Concat("- ", name, ": ", value, "\n");
    };
    if (Settings::IsDebug()) text += "- DEBUG BUILD\n";
    add("App", Settings::AppId());
    add("Build", Settings::AppId());  // a build is named after its edition
    add("Version", Settings::Version());
    if (!isPublic) {
        // Added as it comes, so the hook has to end its own lines.
        text += UserLines();
        add("Device", facts.name);
        add("Device ID", UniqueIdentifier());
    }
    add("Units", Settings::GetBool("UseInches", I18n::UseInchesDefault()) ? "Inches" : "Meters");
    add("Graphics", facts.graphics);
    add("Graphics Shader Level", facts.shaderLevel);
    add("Graphics Memory", Concat(facts.graphicsMemory, "Mb"));
    if (const std::string location = Location(); !location.empty()) add("IpLocation", location);
    add("Screen", GetResolutionInfo());
    add("Locale", I18n::CultureName());
    add("OS", facts.system);
    add("Model", facts.model);
    return text + "\n";
}

std::string Device::GetSystemSimpleInfo() {
    const SystemFacts& facts = Get().facts.system;
    std::vector<std::string> parts = {facts.system,        facts.model,        facts.graphics, GetResolutionInfo(),
                                      I18n::CultureName(), UniqueIdentifier(), UserId(),       Settings::Version()};
    // Unknown facts are dropped, or the separators would stand next to each other.
    std::erase(parts, "");
    return Join(parts, " / ");
}

}  // namespace document
