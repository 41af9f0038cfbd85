/*
 * Turns two packaged XML files, the welcome's slides and its questions, into OnboardingInfo. Both
 * take the same path: Load reads the text, Parse picks an item, ParseSlide fills what slides and
 * pages share, and ParsePage adds what only a page has. Bad content is thrown as invalid_argument
 * and caught at the end of Parse, which logs it and returns nothing. Load keeps the result in
 * Loaded, so the draw and the analytics event aren't repeated while it is kept.
 */
#include "app/onboarding/welcome/OnboardingController.h"

#include <pugixml.hpp>

#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace app {

using namespace document;

namespace {

// Two separate places, so that reading the slides doesn't load the questions, nor the other way
// round.
struct Loaded {
    std::optional<OnboardingInfo> slides, questions;
};

Loaded& Now() {
    static PerRun<Loaded> loaded;
    return *loaded;
}

// Only a missing or empty attribute takes the default. Other text than "true" means false, even
// where the default is true: Visible="1" hides a slide.
bool Flag(pugi::xml_node node, const char* name, bool otherwise) {
    const std::string value = node.attribute(name).value();
    return value.empty() ? otherwise : EqualIgnoringCase(value, "true");
}

// An edition needs pictures of its own only where they differ.
std::string Picture(pugi::xml_node slide, const char* attribute) {
    // A picture a.png that isn't in the edition's own folder comes from
    // "Gui/Icons2/onBoarding/all/a.png". An empty name stays empty, which ParseSlide relies on for
    // its portrait fallback.
    const std::string name = slide.attribute(attribute).value(), folder = "Gui/Icons2/onBoarding/";
    const std::string own = folder + Settings::AppId() + "/" + name;
    return name.empty() ? name : Resources::Find(own, Resources::Kind::Texture) ? own : folder + "all/" + name;
}

OnboardingSlideInfo ParseSlide(pugi::xml_node node, const TranslationModel& own) {
    // A key passes through the item's own translations first, and what they give goes on to I18n.
    const auto translate = [&](const std::string& key) { return I18n::Translate(own.Translate(key)); };
    OnboardingSlideInfo slide{.background = Picture(node, "Background"),
                              .backgroundPortrait = Picture(node, "BackgroundPortrait"),
                              .backgroundBottomAligned = Flag(node, "BackgroundBottomAligned", false),
                              .title = translate(node.attribute("Title").value()),
                              .visible = Flag(node, "Visible", true)};
    // Copies the path that is already resolved, so the edition's own picture is kept here too.
    if (slide.backgroundPortrait.empty()) slide.backgroundPortrait = slide.background;
    for (const auto& key : Split(Trimmed(node.attribute("Texts").value()), ",")) slide.texts.push_back(translate(key));
    // Leaves at least one entry, so the first text can be read without a test.
    if (slide.texts.empty()) slide.texts.emplace_back();
    for (const auto& key : Split(Trimmed(node.attribute("SplitTexts").value()), ",", false))
        slide.splitTexts.push_back(translate(key));
    return slide;
}

void ParsePage(pugi::xml_node node, OnboardingSlideInfo& page) {
    const auto index = ParseInt(node.attribute("Index").value());
    // This gives up the whole parse, not just the page: the exception passes through to the end of
    // Parse.
    if (!index) throw std::invalid_argument("a page has no Index");
    page.index = int(*index);
    page.showNextBtn = Flag(node, "ShowNextBtn", true);
    page.logId = node.attribute("LogId").value();
    // Child nodes count as choices whatever their name. The caption is taken as it stands, while
    // the subtext is translated here.
    for (const auto& choice : node.children())
        page.galleryItems.push_back({.iconPath = Concat("Gui/Icons/onboarding/", choice.attribute("Image").value()),
                                     .text = choice.attribute("Caption").value(),
                                     .subtext = I18n::Translate(choice.attribute("Subtext").value())});
}

std::optional<OnboardingInfo> Parse(const std::string& text, bool isQuestions) try {
    pugi::xml_document document;
    if (const auto result = document.load_string(text.c_str()); !result)
        throw std::invalid_argument(result.description());
    const auto items = document.select_nodes("Items/Item");
    if (items.empty()) throw std::invalid_argument("items not found");
    // Drawn before its slides are looked at: an item without slides fails the parse even if others
    // have some. The test for an empty list has to come first, or there would be nothing to draw
    // from.
    const pugi::xml_node item = items[isQuestions ? 0 : size_t(Random::Next(int(items.size())))].node();
    if (!item.child("Slides").child("Slide")) throw std::invalid_argument("slides not found");

    const TranslationModel own = I18n::GetTranslationsFromXmlNode(item, "OnboardingController");
    // A missing "slides" attribute means enabled, unlike the default in OnboardingInfo, so only
    // the empty variant has slides off without being told. A missing id likewise becomes empty
    // here, not "default_new_class"; missing preferences give 0.
    OnboardingInfo info{.id = item.attribute("id").value(),
                        .slidesEnabled = Flag(item, "slides", true),
                        .tutorialEnabled = Flag(item, "tutorial", false),
                        .preferences = item.attribute("preferences").as_int()};
    for (const auto& node : item.child("Slides").children("Slide")) {
        // The name has to match the edition's id exactly, case included. If this leaves no slide
        // at all, the item still counts as read.
        if (const std::string only = node.attribute("OnlyInApp").value(); !only.empty() && only != Settings::AppId())
            continue;
        info.slides.push_back(ParseSlide(node, own));
        // Works on the slide just stored, so ParseSlide's part is already filled in.
        if (isQuestions) ParsePage(node, info.slides.back());
    }
    return info;
} catch (const std::invalid_argument& error) {
    ErrorHelper::LogError(error.what());
    return {};
}

const OnboardingInfo& Load(std::optional<OnboardingInfo>& kept, const std::string& path, bool isQuestions) {
    // Later calls end here, with the same variant and without another event.
    if (kept) return *kept;
    const auto text = Resources::Read(path);
    if (!text) ErrorHelper::LogError("unable to load xml: " + path);
    else if (kept = Parse(*text, isQuestions); !kept) ErrorHelper::LogError("onboarding xml parse error");
    // An empty variant is kept after a failure too, so the file isn't read again. It is logged
    // under its default id, "default_new_class".
    if (!kept) kept.emplace();
    AppAnalytics::LogEvent("Onboarding", "OnboardingId", kept->id);
    return *kept;
}

}  // namespace

const OnboardingInfo& OnboardingController::OnboardingData() { return Load(Now().slides, "App/onboarding.xml", false); }
// Leaves the kept variant alone, and draws anew at each call if the text has several items.
std::optional<OnboardingInfo> OnboardingController::ParseXml(const std::string& text) { return Parse(text, false); }

const OnboardingInfo& OnboardingPrefController::OnboardingData() {
    return Load(Now().questions, "App/onboarding_pref.xml", true);
}

std::optional<OnboardingInfo> OnboardingPrefController::ParseXml(const std::string& text) { return Parse(text, true); }

}  // namespace app
