#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/ui/pickers/OnboardingTypesList.h"

namespace app {

// A slide of the welcome, or a page of its questions. Texts are translated.
struct OnboardingSlideInfo {
    std::string background, backgroundPortrait;  // packaged pictures
    bool backgroundBottomAligned = false;
    std::string title;
    std::vector<std::string> texts;       // the first is shown
    std::vector<std::string> splitTexts;  // short ones, side by side
    bool visible = true;

    // ---- Only of a page ----
    enum Page { Start, RoomType, Look, SecondLook, Size, End };
    int index = Start;
    bool showNextBtn = true;
    std::vector<OnboardingSlideGalleryItemData> galleryItems;
    std::string logId;  // the preference that keeps the answer
};

// One variant of the welcome.
struct OnboardingInfo {
    std::string id = "default_new_class";
    std::vector<OnboardingSlideInfo> slides;
    bool slidesEnabled = false;
    bool tutorialEnabled = false;  // the editor's hints
    int preferences = 0;           // 0: slides only; 1: questions only; from 2 on: slides, then questions
};

// Reads App/onboarding.xml. One of its variants is drawn for each start.
class OnboardingController {
public:
    // The empty variant when the file can't be read.
    static const OnboardingInfo& OnboardingData();
    static int OnboardingPreferences() { return OnboardingData().preferences; }
    // None, with the reason in the log, for what can't be read.
    static std::optional<OnboardingInfo> ParseXml(const std::string& text);
};

// Reads App/onboarding_pref.xml: the questions. Only its first variant counts.
class OnboardingPrefController {
public:
    static const OnboardingInfo& OnboardingData();
    static std::optional<OnboardingInfo> ParseXml(const std::string& text);
};

}  // namespace app
