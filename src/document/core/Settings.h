#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/base/Object.h"
#include "engine/base/PerRun.h"

namespace document {

using namespace engine;

class UnitBase;

// One fact that survives a restart, under a fixed key. Reading it is a call: `if (!Settings::CameraHintShowed())`.
// T is bool, int or std::string. Who needs a key of their own declares one beside their code.
template <class T>
class Setting {
public:
    using Fallback = std::conditional_t<std::is_same_v<T, std::string>, const char*, T>;

    explicit constexpr Setting(const char* key, Fallback fallback = {}) : key_(key), fallback_(fallback) {}

    T operator()() const;
    void Set(const T& value) const;
    const char* Key() const { return key_; }

private:
    const char* key_;
    Fallback fallback_;
};

// The application's small memory, and what is fixed for this build: edition, colours, addresses.
//
// A value is read from the store once; a write is on disk when it returns.
class Settings {
public:
    // ---- Values by key, for keys that are put together at run time ----
    static bool HasKey(const std::string& key);
    // The first answer stays until the key is written, also when it was the fallback.
    static int GetInt(const std::string& key, int fallback = 0);
    static std::string GetString(const std::string& key, const std::string& fallback = "");
    static bool GetBool(const std::string& key, bool fallback = false);
    // A date in ticks (see Clock).
    static int64_t GetDateTime(const std::string& key, int64_t fallback, bool setIfEmpty = false);
    static void SetInt(const std::string& key, int value);
    static void SetString(const std::string& key, const std::string& value);
    static void SetBool(const std::string& key, bool value) { SetInt(key, value); }
    static void SetDateTime(const std::string& key, int64_t ticks) { SetString(key, std::to_string(ticks)); }
    // A display unit; the default one of the user's culture while none is stored. The unit in use has the key "Units".
    static Ref<UnitBase> GetUnit(const std::string& key);
    static void SetUnit(const std::string& key, const UnitBase& unit);
    static void ResetSetting(const std::string& key);
    // Forgets everything.
    static void Clean();
    // The next reads go to the store again: for tests, as at a start.
    static void Reload();

    // ---- Hints and tutorials that need not be shown again ----
    static constexpr Setting<bool> Room2d3dHintShowed{"Room2d3dHintShowed"};
    static constexpr Setting<bool> VideoTutorialShowed{"VideoTutorialShowed"};
    static constexpr Setting<bool> CameraHintShowed{"CameraHintShowed"};
    static constexpr Setting<bool> EditRoomModeHintShowed{"EditRoomModeHintShowed"};
    static constexpr Setting<bool> Joystick3DHintShowed{"Joystick3DHintShowed"};
    static constexpr Setting<bool> AddFurnitureHintShowed{"AddFurnitureHintShowed"};
    static constexpr Setting<bool> MoveWallHintShowed{"MoveWallHintShowed"};
    static constexpr Setting<bool> FindIdeasHintShowed{"FindIdeasHintShowed"};
    static constexpr Setting<bool> HelpRenderPhotoShown{"HelpRenderPhotoShown"};
    static constexpr Setting<bool> OnboardingIsShowed{"OnboardingIsShowed"};
    static constexpr Setting<bool> JoystickHintHintShowed{"JoystickHintHintShowed"};
    static constexpr Setting<bool> MakePhotoHintShowed{"MakePhotoHintShowed"};
    static constexpr Setting<bool> EditRoomSizeTutorialShowed{"EditRoomSizeTutorialShowed"};
    static constexpr Setting<bool> FurnitureAddInCatalogTutorialShowed{"FurnitureAddInCatalogTutorialShowed"};
    static constexpr Setting<bool> FurnitureAddPanelInCatalogTutorialShowed{"FurnitureAddPanelInCatalogTutorialShowed"};
    static constexpr Setting<bool> ApplyAllWindowHintShowed{"ApplyAllWindowHintShowed"};
    static constexpr Setting<bool> ApplyAllWallHintShowed{"ApplyAllWallHintShowed"};
    static constexpr Setting<bool> CopyNightstandHintShowed{"CopyNightstandHintShowed"};
    static constexpr Setting<bool> RenderingCompeteNotificationShowed{"RenderingCompeteNotificationShowed"};
    static constexpr Setting<bool> DrawWallsHintShowed{"DrawWallsHintShowed"};

    // ---- What the user has done so far ----
    static constexpr Setting<bool> Room2d3dClicked{"Room2d3dClicked"};  // pressed the switch between plan and 3D
    // The catalog opens in its basic form.
    static constexpr Setting<bool> BasicCatalogShowed{"BasicCatalogShowed", true};
    // A developer's view of catalog and editor.
    static constexpr Setting<bool> DebugFurnitureMode{"DebugFurnitureMode"};
    static constexpr Setting<int> AddedFurnitureCount{"AddedFurnitureCount"};
    static constexpr Setting<int> RenderedProjectCount{"RenderedProjectCount"};
    static constexpr Setting<int> RenderedPanoramaProjectCount{"RenderedPanoramaProjectCount"};
    static constexpr Setting<std::string> LastUsedRoomStyle{"LastUsedRoomStyle"};
    static constexpr Setting<std::string> SavedAppVersion{"SavedAppVersion"};  // at the start before this one
    static constexpr Setting<std::string> LastAppQuitTime{"LastAppQuitTime"};  // ticks
    // File names of the custom pictures that the server has.
    static std::vector<std::string> PublishedCustomImages();
    static void SetPublishedCustomImages(const std::vector<std::string>& names);
    // Local time of the first use, in ticks. Asked for the first time, it is now.
    static int64_t StartedUsing();
    static void SetStartedUsing(int64_t ticks);

    // ---- The edition: the kinds of room that this application is for ----
    enum class AppType { All, LivingRoom, Bedroom, Kitchen, Bathroom, Kids };
    static AppType App();
    // "all", "livingroom", "bedroom", "kitchen", "bathroom" or "kids".
    static std::string AppId();
    // False, and nothing changes, for a text that names no edition.
    static bool SetAppId(std::string_view id);
    static std::optional<AppType> FindAppType(std::string_view id);
    static std::string AppName();
    // The application's name in the stores; it travels with every uploaded project.
    static std::string BundleId();
    static bool RewardsSupport() { return App() == AppType::All; }
    static constexpr char AppVersion[] = "1039";  // counts releases; servers and stored settings know it
    static std::string Version();                 // for people, from the package

    // ---- This run ----
    // Shows the debug commands and the log's debug lines. Only the start-up link turns it on.
    static bool IsDebug() { return isDebug_; }
    static void SetIsDebug(bool on);
    static inline bool IsDebugDMode = false;  // dragged furniture shows its box
    static inline bool IsDebugAdmin = false;
    static inline PerRun<bool> HasVisitedFindIdeas;

    // ---- Colours of the interface ----
    static constexpr Color BlueBgColor = Color::Bytes(18, 139, 240), SelectionColor = Color::Bytes(60, 145, 200),
                           IconColor = Color::Bytes(93, 105, 118), Plan2DTextColor = Color::Bytes(69, 81, 94);

private:
    static inline bool isDebug_ = false;
};

template <class T>
T Setting<T>::operator()() const {
    if constexpr (std::is_same_v<T, bool>) return Settings::GetBool(key_, fallback_);
    else if constexpr (std::is_same_v<T, int>) return Settings::GetInt(key_, fallback_);
    else return Settings::GetString(key_, fallback_ ? fallback_ : "");
}

template <class T>
void Setting<T>::Set(const T& value) const {
    if constexpr (std::is_same_v<T, bool>) Settings::SetBool(key_, value);
    else if constexpr (std::is_same_v<T, int>) Settings::SetInt(key_, value);
    else Settings::SetString(key_, value);
}

}  // namespace document
