#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Event.h"
#include "engine/base/Maths.h"
#include "engine/native/SystemFacts.h"

namespace document {

using namespace engine;

// What the application runs on: the kind of device, its screen, how fast it is.
//
// Screen sizes are pixels, y up from the bottom left; offsets are interface units (pixels / DpiScale).
class Device {
public:
    // A phone or a tablet follows Android's rules, a desktop those of a Windows player. A touch device that is chosen
    // on a desktop gets the density that such a device would have.
    enum class Kind { Desktop, Tablet, Phone };
    static void SetKind(Kind kind);
    // "desktop", "tablet" or "phone". False, and nothing changes, for any other text.
    static bool SetKind(std::string_view name);
    static bool IsMobile();
    static bool IsDesktop() { return !IsMobile(); }

    // What the platform reports about the device. The shell hands it in at start-up and when something changes.
    struct Facts {
        float dpi = 0;                 // 0: unknown
        std::optional<Rect> safeArea;  // none: the whole window
        int fullScreenWidth = 0;       // the widest that the screen can be, while the window fills it; else 0
        SystemFacts system;
    };
    static void SetFacts(Facts facts);

    // ---- Screen ----
    static int Width();
    static int Height();
    static float ScreenDpi();
    // Pixels for one interface unit.
    static float DpiScale();
    static float AspectRatio();  // long side / short side
    static bool IsWideAspectRatio() { return AspectRatio() > 1.4f; }
    static bool IsTablet();  // by its size; so is a desktop
    static bool IsPhone() { return !IsTablet(); }
    static bool IsSmallScreenPhone();
    static bool IsPortrait() { return Width() < Height(); }
    static bool IsLandscape() { return Height() < Width(); }
    static bool IsPortraitPhone() { return IsPhone() && !IsLandscape(); }
    static bool IsLandscapePhone() { return IsPhone() && IsLandscape(); }

    // ---- The part of the screen that nothing covers: no notch, no rounded corner ----
    static Rect SafeArea();
    static int LeftOffset();
    static int RightOffset();
    static int TopOffset();
    static int BottomOffset();

    // ---- Fingers ----
    static constexpr float FingerSizeInInch = 0.5f, TapToleranceSizeInInch = 0.1496063f;
    // At most so much that 2.5 inches fit the screen's short side.
    static float InchesToPixels(float inches);
    // Metres of the plan under the main camera; 0 without one.
    static float InchesToMeters(float inches);
    static float FingerSizeInPixels() { return InchesToPixels(FingerSizeInInch); }
    // How far a touch may move and still be a tap.
    static float TapPositionTolerance() { return InchesToPixels(TapToleranceSizeInInch); }
    static float TapPositionToleranceMeters() { return InchesToMeters(TapToleranceSizeInInch); }

    // ---- What it can draw ----
    static bool IsFast();
    static int TargetFrameRate() { return IsDesktop() ? 60 : IsFast() ? 45 : 30; }
    static bool SupportsPointLights() { return false; }
    static bool SupportsScreenOcclusion() { return IsDesktop(); }
    static bool SupportsAntialiasing() { return IsFast() && (IsDesktop() || ScreenDpi() < 500); }
    static bool SupportsRealtimeReflectionProbes() { return IsDesktop(); }

    // ---- Changes ----
    // The screen has another size than the one given, for one frame already. Raised after drawing.
    static inline auto& ScreenResolutionChanged = *new Event<Vec2>();
    // Once a frame.
    static void Update();

    // ---- Reports ----
    // The same on every start, without telling who or where the device is.
    static std::string UniqueIdentifier();
    static std::string GetResolutionInfo();
    // Goes into error reports and feedback, a fact a line. A public one says nothing about the user.
    static std::string GetSystemInfo(bool isPublic);
    // One line for support mails.
    static std::string GetSystemSimpleInfo();
    // Lines about who is signed in; the user's id; where the network says that the device is.
    static inline auto &UserLines = *new Hook<std::string()>("Device::UserLines"),
                       &UserId = *new Hook<std::string()>("Device::UserId"),
                       &Location = *new Hook<std::string()>("Device::Location");
};

}  // namespace document
