/*
 * Lists the languages in a bottom sheet and switches the interface to the one tapped. The choice
 * is stored in Chosen, which UseChosen reads back at a start, while the language in force is held
 * by I18n. A switch rebuilds the home screen, and what outlives the screens is brought up to date
 * by hand in Choose.
 */
#include "app/home/menu/LanguagePopup.h"

#include "app/home/menu/MenuGroup.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/social/notifications/LocalNotificationController.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"
#include "document/core/StartValues.h"

namespace app {

namespace {

// The rows appear in this order. The codes are also what Chosen stores, so changing one would
// orphan choices saved under it.
constexpr std::pair<const char*, const char*> kLanguages[] = {
    {"id", "Bahasa Indonesia"}, {"cs", "Čeština"},    {"da", "Dansk"},         {"de", "Deutsch"},
    {"en", "English"},          {"es", "Español"},    {"fr", "Français"},      {"it", "Italiano"},
    {"hu", "Magyar"},           {"nl", "Nederlands"}, {"nb", "Norsk"},         {"pl", "Polski"},
    {"pt", "Português"},        {"ro", "Română"},     {"sv", "Svenska"},       {"tr", "Türkçe"},
    {"ru", "Русский"},          {"he", "עברית"},      {"ar", "العربية"},       {"th", "ไทย"},
    {"ko", "한국어"},           {"ja", "日本語"},     {"zh-hans", "简体中文"}, {"zh-hant", "繁體中文"}};

void Choose(const std::string& language) {
    Dialog::HideAll(false);
    // Stored before the comparison, so that tapping the current language also fixes it where the
    // system's was followed until then.
    LanguagePopup::Chosen.Set(language);
    if (language == I18n::LanguageCodeUI()) return;
    // Has to come before the steps below, which read the new language and its direction. From
    // English to Arabic the toolbars are mirrored, from Arabic to Hebrew they stay as they are.
    I18n::SetLanguageCodeUI(language);
    // The desktop has the reminders' texts.
    LocalNotificationController::ScheduleLocalNotifications(
        LocalNotificationController::LoadPendingLocalNotifications());
    // These two outlast the screens; all else is made anew.
    for (const Toolbar* bar : {&Main::TopToolbar(), &Main::BottomToolbar()})
        if (Rectangle& area = *bar->Owner().Get<Rectangle>(); area.IsMirrored() != I18n::IsRtl()) area.Mirror();
    App::Navigate(App::HomePage);
}

}  // namespace

std::string LanguagePopup::CurrentName() {
    for (const auto& [code, name] : kLanguages)
        if (code == I18n::LanguageCodeUI()) return name;
    // The language in force may be one that the table lacks.
    return "";
}

void LanguagePopup::UseChosen() {
    if (!Chosen().empty() && !StartValues::HasLanguage) I18n::SetLanguageCodeUI(Chosen());
}

void LanguagePopup::Init() {
    BottomSheetPopup::Init();
    InitTitle(I18n::Translate("Language"));
    MenuGroup& rows = MenuGroup::Create(ContentContainer());
    for (const auto& [code, name] : kLanguages)
        rows.Add(name, code == I18n::LanguageCodeUI() ? "other/chosen" : "", "Language", [code] { Choose(code); });
    Show(Behind::Dimmed);
}

}  // namespace app
