/*
 * Fills the hooks through which other code reaches the server, the account and the translation,
 * then starts what has to wait. ConnectServer stores the addresses before it fills any hook. Two
 * routines run on the server host: one sets up services a frame later, the other is started once
 * the app has loaded and waits for a screen to settle before it touches the profile.
 */
#include "app/editor/export/ShowExportMenu.h"
#include "app/editor/export/share/ShareCommands.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/Connection.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/services/DeepLinkListener.h"
#include "app/server/services/FirebaseController.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/server/services/IpLocationController.h"
#include "app/server/services/ServerDirectLinksController.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "app/ui/AppHooks.h"
#include "document/catalog/CatalogServices.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/WebWatch.h"
#include "document/storage/ProjectData.h"
#include "engine/native/Native.h"

namespace app {

namespace {

std::string UserLines() {
    const UserProfile& user = UserProfile::Current();
    // Each detail ends with a newline, and a user with none of them yields an empty string, so the
    // result can be joined to other text as it is.
    std::string lines = user.email.empty() ? "" : "- Email: " + user.email + "\n";
    if (user.IsFacebookUser())
        lines += Concat("- FacebookUserId: ", user.facebookUserId, "\n- FacebookUrl: https://www.facebook.com/",
                        user.facebookUserId, "\n");
    if (user.IsGoogleUser()) lines += "- GoogleUserId: " + user.googleUserId + "\n";
    if (user.IsAppleUser()) lines += "- AppleUserId: " + user.appleUserId + "\n";
    return lines;
}

void ConnectRequests() {
    AppSettingsController::BackendUrl.Set(ServerApi::BackendUrl);
    ResourcesHelper::AssetBundlesUrl.Set(ServerApi::AssetBundlesUrl);
    App::ShareUrl.Set(ServerApi::ShareUrl);
    ShareImageBase::GetShareUrl.Set(ServerApi::GetShareUrl);
    ShareImageBase::AllowLink.Set([](const std::string& id, ShareImageBase::LinkAllowed done) {
        // One callback serves both handlers: the first calls it with an empty string, the second
        // passes on its own text.
        StartRoutine(ServerApi::Host(), ProjectsApi::AllowLink(
                                            id, [done] { done(""); }, done));
    });
    ErrorHelper::ReportError.Set(ServerApi::SendErrorReport);
    WebWatch::Judged.Set(Connection::Judge);
    CatalogServices::Instance().translateToEnglish.Set([](std::string text, std::function<void(std::string)> done) {
        // The interface language is read at each call, so a change of language is followed.
        GoogleTranslateApi::Translate(text, I18n::LanguageCodeUI(), "en", std::move(done));
    });
}

void ConnectAccount() {
    Device::UserLines.Set(UserLines);
    // Asked at each call, so the hook follows a change of user rather than keeping the one at
    // start.
    Device::UserId.Set([] { return UserProfile::Current().UserId(); });
    Device::Location.Set([] { return IpLocationController::LocationString(); });
    ShowExportMenu::IsAdmin.Set([] { return UserProfile::Current().IsAdmin(); });
    AppHooks::SignIn.Set([](const Caption& title) { SignInDialogController::CheckAuthorised(nullptr, false, title); });
    CatalogServices::Instance().user.Set([] {
        return CatalogServices::User{UserProfile::Current().fullName, UserProfile::Current().AvatarPath()};
    });
    ProjectData::ResolveOwner.Set([](Ref<Object> owner) -> Ref<Object> {
        // No owner means the current user; one that is given goes through FixCurrent.
        return owner ? UserTopInfo::FixCurrent(owner.As<UserTopInfo>()) : UserProfile::Current().UserTopInfo();
    });
}

// In the first frame, when the language is known and every room has filled its hooks.
Routine StartingServices() {
    co_await NextFrame();
    ServerDirectLinksController::Init();
    IpLocationController::Load();
    FirebaseController::Init();
}

Routine LoadingProfile(bool versionUpdated) {
    // The app may count as loaded while a screen is still being opened, so the profile waits until
    // one is there and no navigation runs.
    co_await Until([] { return App::CurrentScreen() && !App::IsNavigating(); });
    UserProfile::Current().AppLoaded(versionUpdated);
    // Without a backend the routine ends here.
    if (ServerApi::HasBackend()) co_await UserProfile::KeepUserTopFresh();
}

}  // namespace

void ConnectServer(const ServerAddresses& addresses) {
    ServerAddresses::Current() = addresses;
    ConnectRequests();
    ConnectAccount();
    Object& host = ServerApi::Host();
    Native::LinkActivated.Subscribe(host, DeepLinkListener::LinkActivated);
    // The routine takes the flag by value, so it does not depend on the event's arguments once it
    // resumes.
    Main::AppLoaded.Subscribe(
        host, [&host](const AppLoadedEventArgs& start) { StartRoutine(host, LoadingProfile(start.versionUpdated)); });
    StartRoutine(host, StartingServices());
}

}  // namespace app
