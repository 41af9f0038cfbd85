/*
 * Settles the feature switches of a run from an XML document that holds several variants of them.
 * AppSettingsData tries the cached document, then the package's, then the plain defaults; Load can
 * start a download besides. The first document that parses supplies the switches, and a download
 * that comes after it is only cached for a later start. Applied is called once, when Load has run
 * and the switches exist; that also sets isLoaded, for which RunAfterLoad waits.
 */
#include "document/core/AppSettingsController.h"

#include <optional>

#include "document/core/AppAnalytics.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/net/WebRequest.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

constexpr Setting<int> kSelectedItemIndex{"AppSettingsSelectedItemIndex"};
constexpr char kReportErrorsSince[] = "ReportFrequentErrorsParamTime";
constexpr char kPackagedPath[] = "App/appsettings.xml";

struct State {
    std::optional<AppSettingsInfo> current;
    // Kept so that a link that comes later can be laid over the same document by parsing it again.
    std::string xml;  // the document behind it
    std::map<std::string, std::string> fromLink;
    // needsDownload stays set when the package's document has filled `current`, so Load still
    // fetches one if the switches were read before it was called.
    bool needsDownload = false, isShellThere = false, isLoaded = false;
};

State& Get() {
    static PerRun<State> state;
    return *state;
}

struct Switch {
    const char* attribute;
    bool AppSettingsInfo::*field;
};
// clang-format off
#define SWITCH(name) {#name, &AppSettingsInfo::name}
// Parse fills the listed fields in one loop; a bool field that is neither here nor handled there
// keeps its default. The first entry is written out because its attribute and field have different
// names.
constexpr Switch kSwitches[] = {
    {"editRoomMode", &AppSettingsInfo::editRoomModeAllowed},
    SWITCH(simpleUIOnFirstRun), SWITCH(enableResizeMarkers), SWITCH(enableResizeMarkersFor2D),
    SWITCH(enableResizeMarkersForDialog), SWITCH(enableResizeMarkersForOpenings), SWITCH(enableRotateMarkers),
    SWITCH(enableMoveMarkers), SWITCH(showFurnitureSizesMarker), SWITCH(showMagnifier), SWITCH(numericKeypad),
    SWITCH(showContextToolbarCaptions), SWITCH(enableFurniturePropertiesPopup), SWITCH(enableFurnitureInfoAsIcon),
    SWITCH(enableCabinetSwapping), SWITCH(explosionDelete), SWITCH(praiseUser), SWITCH(enableStreetView),
    SWITCH(uploadImportedFloorplans), SWITCH(enableOcclusion), SWITCH(allowChangePersonHeightDuringWalk),
    SWITCH(walkJoystickRotate), SWITCH(disableAutonavigateToPanorama), SWITCH(disableReverseOnDoubleTap),
    SWITCH(allowCustomColors), SWITCH(newTexturesGallery), SWITCH(furnitureCatalogGridLayout),
    SWITCH(furnitureCatalogPhotoIcons), SWITCH(enableCategoryPositionIndex), SWITCH(enableCategoryRecommendations),
    SWITCH(useCollabFilter), SWITCH(newLabel), SWITCH(recommendedLabel), SWITCH(inStockLabel), SWITCH(hideBranding),
    SWITCH(showMeasureWithCameraButton), SWITCH(roomStylesType),
    SWITCH(enableLayoutTips), SWITCH(tutorialSuggestFurniture), SWITCH(doNotStartWizardOnFloorplan),
    SWITCH(enableTutorialVideo), SWITCH(askPreferencesDialog), SWITCH(disableSignInDialogOnStart),
    SWITCH(sendsScenes), SWITCH(enableOnlineFilterPreset), SWITCH(hideKitchen), SWITCH(nearProjects),
};
#undef SWITCH
// clang-format on

struct Variant {
    AppSettingsInfo info;
    int index = 0;
};

// None for a document that can't be read or whose chosen variant is incomplete.
std::optional<Variant> Parse(const std::string& xml, bool atRandom) {
    pugi::xml_document document;
    // The path begins with the root element itself, so it is selected from the node above that.
    const auto items = XmlHelper::Parse(document, xml, "feature settings").parent().select_nodes("Items/Item");
    if (items.empty()) {
        Log::Error("Feature settings: Items not found");
        return {};
    }
    Variant variant;
    // A download draws a variant; other documents use the stored index, so that an install keeps
    // the one it drew. An index that doesn't fit falls back to the first: a stored 4 in a document
    // of three items becomes 0.
    variant.index = atRandom ? Random::Next(int(items.size())) : kSelectedItemIndex();
    if (variant.index < 0 || variant.index >= int(items.size())) variant.index = 0;
    const pugi::xml_node item = items[variant.index].node();
    // Only the chosen variant is checked, so an incomplete one elsewhere in the document doesn't
    // matter.
    if (!item.child("RenderInfo")) {
        Log::Error("Feature settings: RenderInfo not found");
        return {};
    }

    // A switch from a link goes before the attribute, even when its value is empty; an empty value
    // then leaves the field at its default.
    const auto text = [&](const std::string& name) {
        const auto fromLink = Get().fromLink.find(name);
        return fromLink != Get().fromLink.end() ? fromLink->second : item.attribute(name.c_str()).value();
    };
    AppSettingsInfo& info = variant.info;
    // Any text other than "true" switches off, so "1" gives false even where the default is true.
    for (const Switch& each : kSwitches)
        if (const std::string value = text(each.attribute); !value.empty())
            info.*each.field = EqualIgnoringCase(value, "true");
    // Read from the document alone: a link can't change which variant is reported.
    info.id = item.attribute("id").value();
    info.firstRunCreateProjectOption = text("firstRunCreateProjectOption");
    info.houzzProductsCount = ParseInt(text("houzzProductsCount")).value_or(info.houzzProductsCount);
    info.enableTipsForBlankByDefault =
        ParseInt(text("enableTipsForBlankByDefault")).value_or(info.enableTipsForBlankByDefault);

    // Wanted from every version or from one. A day after they were first wanted they end, until the next start.
    const std::string reports = ToLower(text("reportFrequentErrors"));
    info.reportFrequentErrors = reports == "true" || reports == Settings::AppVersion;
    if (info.reportFrequentErrors) {
        const int64_t now = Clock::LocalNow();
        if (now - Settings::GetDateTime(kReportErrorsSince, now, true) > Clock::kTicksPerDay) {
            info.reportFrequentErrors = false;
            Settings::ResetSetting(kReportErrorsSince);
        }
    }
    return variant;
}

// Empty when no backend is known, which keeps Load from starting a download.
std::string Address() {
    const std::string backend = AppSettingsController::BackendUrl();
    return backend.empty() ? "" : backend + "/assets/app/appsettings.xml";
}
// With the version in the key, an updated application doesn't find the document of the former one
// and fetches its own.
std::string CacheKey() { return Address() + Settings::AppVersion; }

// Debug mode draws another variant at each start, until the first run is over.
void TakeCached() {
    if (Settings::OnboardingIsShowed() || !Settings::IsDebug())
        if (const auto cached = CacheProvider::GetItem(CacheKey()))
            AppSettingsController::SetAppSettingsData(*cached, false);
    // Judged by the switches and not by the cache, so a cached document that Parse refuses is
    // fetched again as well.
    Get().needsDownload = !Get().current;
}

// Once, when both it and the switches are there.
void TellShell() {
    State& state = Get();
    // The exchange comes last, so that the flag is set only when the other two conditions hold. It
    // is set before the call, so Applied can't be entered twice.
    if (state.current && state.isShellThere && !std::exchange(state.isLoaded, true))
        AppSettingsController::Applied(*state.current);
}

Routine Download() {
    const double start = Clock::Steady();
    const auto request = WebRequest::Get(Address());
    co_await request->Send();
    // Must come before AppSettingsData below, which would otherwise settle on the package's
    // document and leave the download for a later start.
    if (!ErrorHelper::ProcessWebError(*request, "AppSettingsXml load error.", {}, false))
        AppSettingsController::SetAppSettingsData(request->Answer(), true);
    AppSettingsController::AppSettingsData();  // the package's, when it brought none
    AppAnalytics::LogEvent("AppSettings", "AppSettingsLoadTime", ToText(Round(Clock::Steady() - start)));
}

// The parameters are taken by value because the coroutine goes on after its caller has returned.
Routine RunWhenLoaded(std::function<void()> action, float seconds) {
    if (seconds > 0) co_await Seconds(seconds);
    co_await Until(AppSettingsController::IsLoaded);
    if (action) action();
}

}  // namespace

const AppSettingsInfo& AppSettingsController::AppSettingsData() {
    State& state = Get();
    if (state.current) return *state.current;
    TakeCached();
    // The package is read only when the cache brought no switches.
    if (const auto packaged = state.current ? std::nullopt : Resources::Read(kPackagedPath))
        SetAppSettingsData(*packaged, false);
    if (!state.current) {
        state.current.emplace();  // first, since the report asks for the settings itself
        ErrorHelper::LogError(Concat("No feature settings: ", kPackagedPath));
        // The defaults don't pass through SetAppSettingsData, which tells the shell in the other
        // cases.
        TellShell();
    }
    return *state.current;
}

bool AppSettingsController::IsLoaded() { return Get().isLoaded; }

void AppSettingsController::RunAfterLoad(std::function<void()> action, float minWaitSeconds) {
    StartRoutine(RoutineHost(), RunWhenLoaded(std::move(action), minWaitSeconds));
}

void AppSettingsController::Load() {
    State& state = Get();
    state.isShellThere = true;
    if (!state.current) TakeCached();
    // While the download runs, a reader gets the package's switches at once, and these then stay
    // for the run.
    if (state.needsDownload && !Address().empty()) StartRoutine(RoutineHost(), Download());
    else AppSettingsData();
    // Needed when the switches were read before Load: the shell wasn't there yet, so nothing was
    // told then.
    TellShell();
}

void AppSettingsController::SetAppSettingsData(const std::string& xml, bool isDownload) {
    State& state = Get();
    const auto variant = Parse(xml, isDownload);
    if (!variant) return;
    // The index is stored only together with its document, as it means nothing for another one.
    // The copy goes to the temporary cache, so it expires and a new variant is drawn.
    if (isDownload && CacheProvider::SaveItem(CacheKey(), xml, false)) {
        kSelectedItemIndex.Set(variant->index);
        AppAnalytics::LogEvent("AppSettings", "AppSettingsId", variant->info.id);
    }
    if (state.current) return;
    state.current = variant->info;
    state.xml = xml;
    TellShell();
}

void AppSettingsController::ApplyStartupAppSettings(const std::string& link) {
    const size_t query = link.find('?');
    if (query == std::string::npos || !Contains(link, "appsettings")) return;
    std::map<std::string, std::string> given;
    // Semicolons separate like ampersands, and a repeated name collects its values: "a=1;a=2"
    // gives "1,2" for a.
    for (const std::string& part : Split(Replaced(link.substr(query + 1), ";", "&"), "&", false)) {
        // Both positions are held within the part, so one without "=", such as "appsettings",
        // becomes a name with an empty value.
        const size_t equals = std::min(part.find('='), part.size());
        const std::string value = part.substr(std::min(equals + 1, part.size()));
        const auto [place, isNew] = given.try_emplace(part.substr(0, equals), value);
        if (!isNew) place->second += "," + value;
    }
    State& state = Get();
    // merge leaves names that are already in `given` alone, so the newer link wins while other
    // switches of earlier links stay.
    given.merge(state.fromLink);
    state.fromLink = std::move(given);
    // Without switches there is nothing to redo: the next Parse looks into fromLink by itself.
    if (!state.current) return;
    if (const auto variant = Parse(state.xml, false)) state.current = variant->info;
}

}  // namespace document
