/*
 * Turns the command line into a StartValues and puts part of it into effect at once. Apply walks
 * the arguments in order: switches and links fill fields, while edition, device and language go
 * straight to Settings, Device and I18n. The startup settings follow at the end, when the link is
 * known. A bad argument doesn't stop the walk but leaves a message in error.
 */
#include "document/core/StartValues.h"

#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

namespace {

bool IsServer(const std::string& text) {
    return text == "none" || text.starts_with("http://") || text.starts_with("https://");
}

// Only the language: units and prices stay those of the system's country, unless the name brings its own.
void Speak(const std::string& language) {
    const std::string country = CultureInfoHelper::GetCountryCode(CultureInfoHelper::SystemCultureName());
    const bool isWhole = country.empty() || !CultureInfoHelper::GetCountryCode(language).empty();
    // With AT as the system's country, "de" becomes "de-AT", while "de-CH" stays as it is.
    I18n::SetCultureName(isWhole ? language : Concat(language, "-", country));
    StartValues::HasLanguage = true;
}

}  // namespace

StartValues StartValues::Apply(const std::vector<std::string>& arguments) {
    StartValues values;
    // It is static, so a language from an earlier call would otherwise still count.
    HasLanguage = false;
    for (size_t i = 0; i < arguments.size(); ++i) {
        if (arguments[i] == "--help") {
            values.wantsHelp = true;
            continue;
        }
        if (arguments[i] == "--no-first-steps") {
            values.skipsFirstSteps = true;
            continue;
        }
        if (arguments[i] == "--authoring") {
            values.isAuthoring = true;
            continue;
        }
        if (!arguments[i].starts_with("--")) {
            values.link = arguments[i];
            continue;
        }
        const size_t equals = arguments[i].find('=');
        const std::string name = arguments[i].substr(0, equals);
        // Both "--edition=x" and "--edition x" work. The second form uses up the next argument,
        // even if that begins with dashes or the name is unknown.
        const std::string value = equals != std::string::npos ? arguments[i].substr(equals + 1)
                                  : i + 1 < arguments.size()  ? arguments[++i]
                                                              : "";
        // The server is stored before it is checked, so a refused one still stands in its field.
        const bool isKnown = name == "--edition"    ? Settings::SetAppId(value)
                             : name == "--device"   ? Device::SetKind(value)
                             : name == "--picture"  ? !(values.picture = value).empty()
                             : name == "--server"   ? IsServer(*(values.server = value))
                             : name == "--language" ? !value.empty() && (Speak(value), true)
                                                    : false;
        // A later message replaces an earlier one.
        if (!isKnown) values.error = Concat("Not understood: ", name, value.empty() ? "" : " ", value);
    }
    AppSettingsController::ApplyStartupAppSettings(values.link);
    return values;
}

}  // namespace document
