#include "app/server/account/SignInDialogController.h"

#include "app/server/account/SignInCommand.h"
#include "app/server/account/SignInProviders.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/Connection.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/toolbars/ButtonController.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

namespace {

bool IsSignedIn() { return UserProfile::Current().IsAuthenticated(); }

template <class Part>
Part* PartOf(const SceneObject& dialog, const char* name) {
    const auto object = dialog.Find(name);
    return object ? object->GetBelow<Part>() : nullptr;
}

}  // namespace

void SignInDialogController::Create(SceneObject* parent, const std::string& templateName,
                                    std::function<void()> dialogClosedCallback) {
    if (!dialogClosedCallback) dialogClosedCallback = [] {};
    if (IsSignedIn() || !ServerApi::HasBackend()) return dialogClosedCallback();
    const auto object =
        Templates::Instantiate(templateName.empty() ? "Dialogs/join-with-facebook-dialog" : templateName,
                               parent ? parent : &Canvas::PopupLayer().Owner());
    if (!object) return dialogClosedCallback();
    auto* dialog = object->Add<SignInDialogController>();
    dialog->closed_ = std::move(dialogClosedCallback);
    dialog->Show();
}

void SignInDialogController::Show() {
    const auto notNow = [this] {
        if (const auto closed = HideAsync()) (*closed)();
    };
    if (const auto button = Owner().Find("NotNowButton"))
        ButtonController::Create(*button, Make<CustomActionCommand>(notNow, "FBSignInNotNow"));
    backKey_ = CloseOnEscOrBackPopup::Register(Owner(), notNow, true);

    ChangeBackgroundImageAspectRatio();
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { ChangeBackgroundImageAspectRatio(); });
    if (const auto container = Owner().Find("SocialButtonsContainer")) AddProviderButtons(*container);
    for (const auto& [part, key] :
         {std::pair{"PermissionNoticeText", "#FacebookPermissionNotice"}, {"NotNowButton", "#NotNow"}})
        if (auto* label = PartOf<Label>(Owner(), part)) label->SetText(I18n::Translate(key));

    if (auto* content = PartOf<VerticalGroup>(Owner(), "content")) {
        Padding padding = content->GetPadding();
        padding.bottom += float(Device::BottomOffset());
        content->SetPadding(padding);
    }
    if (auto* bottom = PartOf<VerticalGroup>(Owner(), "BottomContainer"); bottom && Device::IsTablet()) {
        Padding padding = bottom->GetPadding();
        padding.bottom = 20;
        bottom->SetPadding(padding);
        bottom->SetSpacing(7);
    }
    UserProfile::Updated.Subscribe(*this, [this] {
        if (IsSignedIn()) HideAsync();
    });
}

void SignInDialogController::AddProviderButtons(SceneObject& container) {
    const auto signIn = [this](SignInType type) {
        const auto click = [this, type] {
            if (const auto closed = HideAsync()) SignIn(type, [closed](bool) { (*closed)(); });
        };
        return Make<CustomActionCommand>(click, "SignInCommand");
    };
    ButtonController::Create(container, Make<FBToolbarButton>(signIn(SignInType::Facebook), "#JoinWithFacebook",
                                                              "icon_3d_editor/top/fb@2x.png", false));
    ButtonController::Create(container, Make<GmailToolbarButton>(signIn(SignInType::Google), "#JoinWithGmail",
                                                                 "icon_3d_editor/top/gmail@2x.png"));
    if (AppleController::IsSupported())
        ButtonController::Create(container, Make<AppleToolbarButton>(signIn(SignInType::Apple), "#JoinWithApple",
                                                                     "icon_3d_editor/top/apple@2x.png"));

    // The widest gets room at both sides, as far as the screen has it; the container makes the others as wide.
    Layout::Now();
    HorizontalGroup* widest = nullptr;
    const auto widthOf = [](HorizontalGroup* row) { return Layout::PreferredSize(row->Area()).x; };
    for (auto* row : container.GetAllBelow<HorizontalGroup>())
        if (!widest || widthOf(row) > widthOf(widest)) widest = row;
    if (!widest) return;
    Padding padding = widest->GetPadding();
    const float spare = (Rectangle::Of(&Owner())->Width() - 48 - widthOf(widest)) / 2;
    padding.left = padding.right = std::clamp(padding.left + spare, padding.left, 70.f);
    widest->SetPadding(padding);
}

void SignInDialogController::ChangeBackgroundImageAspectRatio() {
    if (auto* picture = PartOf<AspectFitter>(Owner(), "BackgroundImage"))
        picture->SetRatio(Device::IsLandscapePhone() ? 1.5f : 1.7f);
    if (const auto reason = Owner().Find("Reason")) reason->SetActive(!Device::IsLandscapePhone());  // no room
}

std::optional<std::function<void()>> SignInDialogController::HideAsync() {
    if (std::exchange(isLeaving_, true)) return {};
    RunAsync([dialog = WeakRef<SceneObject>(&Owner())] {
        if (dialog) dialog->Destroy();
    });
    return closed_;
}

void SignInDialogController::Destroyed() {
    if (backKey_) backKey_->Unregister();
}

void SignInDialogController::SignIn(SignInType signInType, Done callback) {
    PleaseWaitPopup::Begin(true, 0.25f);  // the command ends it
    const auto command = Make<SignInCommand>(signInType, std::move(callback));
    command->Click();
    command->Dispose();
}

void SignInDialogController::CheckAuthorised(Done callback, bool fullScreen, const Caption& title) {
    if (!callback) callback = [](bool) {};
    if (IsSignedIn()) return callback(true);
    if (!Connection::Require()) return callback(false);
    if (fullScreen) return Create(nullptr, "", [callback] { callback(IsSignedIn()); });

    const auto decline = [callback] {
        AppAnalytics::LogEvent("CheckAuthorised", "SignInCommand", "Cancel");
        callback(IsSignedIn());
    };
    MessageBox::Show({.title = title,
                      .text = "#SyncDisabledLoginNotificationText",
                      .buttons = ProviderButtons(callback),
                      .cancelButton = DialogButton("No, thanks", decline),
                      .activeButton = 1,
                      .hidePopups = false},  // a sheet may hold what was typed
                     true);
}

std::vector<DialogButton> SignInDialogController::ProviderButtons(Done callback) {
    const auto button = [&](const char* caption, const char* label, SignInType type) {
        return DialogButton(caption, [=] {
            AppAnalytics::LogEvent("CheckAuthorised", "SignInCommand", label);
            SignIn(type, callback);
        });
    };
    std::vector buttons{button("#JoinWithFacebook", "Facebook", SignInType::Facebook),
                        button("#JoinWithGmail", "Gmail", SignInType::Google)};
    if (AppleController::IsSupported()) buttons.push_back(button("#JoinWithApple", "Apple", SignInType::Apple));
    return buttons;
}

}  // namespace app
