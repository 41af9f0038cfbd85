#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/base/Event.h"

namespace document {

using namespace engine;

// The feature switches. Each is an attribute of the settings document, of the same name; an absent one has the value
// here.
struct AppSettingsInfo {
    std::string id;  // the variant that this install drew

    // ---- Editor ----
    bool editRoomModeAllowed = false;  // attribute "editRoomMode": a mode of its own for editing rooms
    bool simpleUIOnFirstRun = false;
    bool enableResizeMarkers = false;
    bool enableResizeMarkersFor2D = false;
    bool enableResizeMarkersForDialog = false;  // with the rotate markers, while the resize sheet is open
    bool enableResizeMarkersForOpenings = false;
    bool enableRotateMarkers = false;
    bool enableMoveMarkers = false;
    bool showFurnitureSizesMarker = false;
    bool showMagnifier = false;  // while dragging on phones and tablets
    bool numericKeypad = false;  // instead of the scroll picker
    bool showContextToolbarCaptions = false;
    bool enableFurniturePropertiesPopup = false;
    bool enableFurnitureInfoAsIcon = false;
    bool enableCabinetSwapping = false;  // by dragging one wall cabinet onto another
    bool explosionDelete = false;        // deleted furniture flies apart
    bool praiseUser = false;
    bool enableStreetView = false;  // a choice of views through windows
    bool uploadImportedFloorplans = false;

    // ---- 3D views ----
    bool enableOcclusion = false;
    bool allowChangePersonHeightDuringWalk = true;  // by pinching while looking down
    bool walkJoystickRotate = false;
    bool disableAutonavigateToPanorama = false;
    bool disableReverseOnDoubleTap = false;

    // ---- Catalog and finishes ----
    bool allowCustomColors = false;
    bool newTexturesGallery = false;
    bool furnitureCatalogGridLayout = false;
    bool furnitureCatalogPhotoIcons = true;
    bool enableCategoryPositionIndex = false;
    bool enableCategoryRecommendations = false;
    bool useCollabFilter = false;  // recommends what goes with the room's furniture
    bool newLabel = false;
    bool recommendedLabel = false;
    bool inStockLabel = false;
    bool hideBranding = false;
    int houzzProductsCount = -1;

    // ---- New projects, tutorials, prompts ----
    std::string firstRunCreateProjectOption;  // "onlineonly", "dialog", else a blank project
    bool showMeasureWithCameraButton = false;
    bool roomStylesType = false;  // a chosen style leads on to the room shapes
    bool enableLayoutTips = false;
    bool tutorialSuggestFurniture = false;
    int enableTipsForBlankByDefault = 1;  // 2 or 3: a new project's tutorial suggests furniture
    bool doNotStartWizardOnFloorplan = true;
    bool enableTutorialVideo = false;
    bool askPreferencesDialog = false;
    bool disableSignInDialogOnStart = false;

    // ---- Online ----
    bool sendsScenes = false;  // the backend sends projects as 3D scenes by e-mail
    bool enableOnlineFilterPreset = false;
    bool hideKitchen = false;  // in the gallery's list of room types
    bool nearProjects = false;
    bool reportFrequentErrors = false;  // "true", or the version whose errors are wanted; for a day
};

// The feature switches of this run: from the backend's document when it is there before they are first read, else from
// the package's. Reading never waits.
class AppSettingsController {
public:
    static const AppSettingsInfo& AppSettingsData();
    // The shell calls it once at start-up; from then on Applied can be told. Fetches a document when none is cached.
    static void Load();
    static bool IsLoaded();
    // Runs `action` in a later frame, once the switches are there and that many seconds have passed.
    static void RunAfterLoad(std::function<void()> action, float minWaitSeconds = 0);
    // Takes a document. A new download draws one of its variants and serves the next start when this run has its
    // switches.
    static void SetAppSettingsData(const std::string& xml, bool isDownload);
    // Takes switches from a link such as "...?appsettings&enableLayoutTips=true", for this run.
    static void ApplyStartupAppSettings(const std::string& link);

    // Filled by the shell: the first switches of this run are there. It may adapt them to the edition.
    static inline auto& Applied = *new Hook<void(AppSettingsInfo&)>("AppSettingsController::Applied");
    // Filled by the backend's client.
    static inline auto& BackendUrl = *new Hook<std::string()>("AppSettingsController::BackendUrl");
};

}  // namespace document
