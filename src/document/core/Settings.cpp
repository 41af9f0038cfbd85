/*
 * Keeps small values under text keys in Preferences, with a cache for each stored type in front,
 * and knows the edition of the running application. Reads ask the store only for a key that the
 * cache lacks; writes change the cache and the store together. Flags are stored as the ints 0 and
 * 1, dates and lists as texts, so the int and the text cache hold everything, and whatever forgets
 * values must clear both.
 */
#include "document/core/Settings.h"

#include <array>
#include <map>

#include "document/core/Device.h"
#include "document/core/UnitBase.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/resources/Preferences.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

// What was read or written in this run.
template <class T>
std::map<std::string, T>& Cache() {
    // Never destroyed, so settings can still be used while other static objects are being
    // destroyed at exit.
    static auto* cache = new std::map<std::string, T>();
    return *cache;
}

template <class T>
T Read(const std::string& key, const T& fallback, T (*fromStore)(const std::string&, const T&)) {
    const auto known = Cache<T>().find(key);
    // The fallback is cached too: with nothing stored, GetInt("A", 5) followed by GetInt("A", 9)
    // gives 5 twice.
    return known != Cache<T>().end() ? known->second : Cache<T>()[key] = fromStore(key, fallback);
}

struct Edition {
    const char *id, *name, *mobileId;
};
// In the order of AppType.
constexpr std::array<Edition, 6> kEditions{{{"all", "Marbelvine", "all"},
                                            {"livingroom", "Marbelvine Living Room", "living"},
                                            {"bedroom", "Marbelvine Bedroom", "bed"},
                                            {"kitchen", "Marbelvine Kitchen", "kitchen"},
                                            {"bathroom", "Marbelvine Bathroom", "bathroom"},
                                            {"kids", "Marbelvine Kids", "kids"}}};

Settings::AppType& CurrentApp() {
    // The edition set at build time is only the start value. SetAppId changes it through the
    // returned reference.
    static Settings::AppType app = Settings::FindAppType(MARBELVINE_EDITION).value_or(Settings::AppType::All);
    return app;
}

const Edition& CurrentEdition() { return kEditions[size_t(CurrentApp())]; }

std::string SortableDate(int64_t ticks) {
    const DateParts date = Clock::Split(ticks);
    char text[80];
    // Fixed widths make the order of the texts the order in time for years of four digits.
    // StartedUsing relies on this exact form.
    std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d:%02d:%02d", date.year, date.month, date.day, date.hour,
                  date.minute, date.second);
    return text;
}

}  // namespace

bool Settings::HasKey(const std::string& key) { return Preferences::Has(key); }

int Settings::GetInt(const std::string& key, int fallback) { return Read<int>(key, fallback, Preferences::GetInt); }

std::string Settings::GetString(const std::string& key, const std::string& fallback) {
    return Read<std::string>(key, fallback, Preferences::GetText);
}

bool Settings::GetBool(const std::string& key, bool fallback) {
    // The smallest int marks a missing value, so the caller's own fallback never enters the cache
    // and each call may bring a different one. Keep such a key to GetBool, since the mark stays in
    // the int cache.
    const int value = GetInt(key, std::numeric_limits<int>::min());
    return value == 0 ? false : value == 1 ? true : fallback;
}

int64_t Settings::GetDateTime(const std::string& key, int64_t fallback, bool setIfEmpty) {
    // Ticks need 64 bits, so they are kept as text and not as an int.
    if (const auto ticks = ParseInt64(GetString(key))) return *ticks;
    if (setIfEmpty) SetDateTime(key, fallback);
    return fallback;
}

void Settings::SetInt(const std::string& key, int value) {
    Cache<int>()[key] = value;
    Preferences::SetInt(key, value);
}

void Settings::SetString(const std::string& key, const std::string& value) {
    Cache<std::string>()[key] = value;
    Preferences::SetText(key, value);
}

Ref<UnitBase> Settings::GetUnit(const std::string& key) {
    // A unit takes two keys: "Units" becomes "UnitsIndex" and "UnitsUnit". Only the index is
    // looked for, so SetUnit has to write both.
    return HasKey(key + "Index") ? UnitsList::GetUnit(GetString(key + "Unit"), GetInt(key + "Index"))
                                 : UnitsList::GetUnit("", 0);
}

void Settings::SetUnit(const std::string& key, const UnitBase& unit) {
    SetInt(key + "Index", unit.ToInt());
    SetString(key + "Unit", unit.Unit().value_or(""));
}

void Settings::ResetSetting(const std::string& key) {
    // The key doesn't tell its type, so both caches must let go of it.
    Cache<int>().erase(key), Cache<std::string>().erase(key);
    Preferences::Delete(key);
}

void Settings::Reload() { Cache<int>().clear(), Cache<std::string>().clear(); }

void Settings::Clean() {
    // Without this, values already read would still be answered after the store is empty.
    Reload();
    Preferences::DeleteAll();
}

std::vector<std::string> Settings::PublishedCustomImages() {
    auto names = Split(GetString("PublishedCustomImages"), ",", false);
    // Names without an extension count as JPEG pictures: "sofa,lamp.png" gives "sofa.jpg" and
    // "lamp.png". As the comma separates them, no name may contain one.
    for (auto& name : names)
        if (!Path(name).has_extension()) name += ".jpg";
    return names;
}

void Settings::SetPublishedCustomImages(const std::vector<std::string>& names) {
    SetString("PublishedCustomImages", Join(names, ","));
}

int64_t Settings::StartedUsing() {
    const std::string text = GetString("StartedUsing");
    DateParts date;
    // sscanf also accepts looser texts, so the date is written out again and compared.
    // "2024-1-5T0:0:0" yields six numbers but comes back as "2024-01-05T00:00:00"; it is refused,
    // and the present time is stored instead.
    if (std::sscanf(text.c_str(), "%d-%d-%dT%d:%d:%d", &date.year, &date.month, &date.day, &date.hour, &date.minute,
                    &date.second) == 6 &&
        SortableDate(Clock::Join(date)) == text)
        return Clock::Join(date);
    const int64_t now = Clock::LocalNow();
    SetStartedUsing(now);
    return now;
}

void Settings::SetStartedUsing(int64_t ticks) { SetString("StartedUsing", SortableDate(ticks)); }

Settings::AppType Settings::App() { return CurrentApp(); }

std::string Settings::AppId() { return CurrentEdition().id; }

bool Settings::SetAppId(std::string_view id) {
    const auto app = FindAppType(id);
    if (app) CurrentApp() = *app;
    return app.has_value();
}

std::optional<Settings::AppType> Settings::FindAppType(std::string_view id) {
    // The position in the table becomes the enum value. The comparison is exact, so "Kitchen" and
    // the mobile id "bed" find nothing.
    for (size_t i = 0; i < kEditions.size(); ++i)
        if (id == kEditions[i].id) return AppType(i);
    return {};
}

std::string Settings::AppName() { return CurrentEdition().name; }

std::string Settings::Version() { return Trimmed(Resources::Read("Version").value_or("")); }

std::string Settings::BundleId() {
    // The ids differ for some editions: the living room's ends in "living" on a mobile device and
    // in "livingroom" elsewhere.
    return Concat("com.marbelvineapp.", Device::IsMobile() ? CurrentEdition().mobileId : CurrentEdition().id);
}

void Settings::SetIsDebug(bool on) {
    // Tested before the flag changes, so that turning it on twice registers the reset at the run's
    // end only once.
    if (on && !isDebug_) WhenRunEnds([] { SetIsDebug(false); });
    isDebug_ = on;
    Log::ShowDebug(on);
}

}  // namespace document
