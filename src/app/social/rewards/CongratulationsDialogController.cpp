/*
 * Builds the congratulations from a template, fills in the given content and hangs the close and
 * share handlers on it. Show must come first, since the layout, the star and the sharing read the
 * content and the dialog that it stores. The dialog itself is held only weakly, while its handlers
 * hold the controller strongly. Closing takes the dialog away before it runs the caller's
 * callback; sharing logs an event and hands on a prompt for a review as what follows.
 */
#include "app/social/rewards/CongratulationsDialogController.h"

#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/share/SocialActions.h"
#include "app/editor/session/Screenshot.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/social/rewards/RewardsList.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/RectTools.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ReadingOrder.h"
#include "document/core/TextureUtils.h"
#include "document/core/WebAddress.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace social;

namespace {

constexpr char kName[] = "CongratulationsDialogController";
constexpr int kShareWidth = 1200, kShareHeight = 630;  // as the template "Social/share-picture" is

}  // namespace

void CongratulationsDialogController::Show(Content content) {
    content_ = std::move(content);
    // Logged before the template is made, so it counts even when no dialog comes of it.
    AppAnalytics::LogEvent(kName, kName, content_.value);
    const auto dialog = Templates::Instantiate("Dialogs/congratulations-dialog", &Canvas::PopupLayer().Owner());
    if (!dialog) return;
    instance_ = dialog;
    SetText(*dialog, "MessageText", content_.message);
    SetText(*dialog, "ValueText", content_.value);
    SetText(*dialog, "ButtonText", content_.buttonText);
    SetText(*dialog, "ShareText", content_.shareText);
    // This hides the parent of the text, and with it everything below that parent.
    dialog->Find("ShareText")->Parent()->SetActive(CanShare());
    ShowPart(*dialog, "ShareLevelFbButton", FacebookAction::IsPossible());
    if (!iconPath_.empty()) GuiUtils::SetIcon(*Part<Image>(*dialog, "Icon"), iconPath_);
    ShowStar();

    // A caller may drop its reference right after Show, as Reward does. These copies in the
    // handlers then keep the controller alive, and there is no ring, because `instance_` is weak.
    const Ref<CongratulationsDialogController> self = this;
    OnTap(*dialog, "CloseButton", [self] { self->Close(); });
    OnTap(*dialog, "ShareLevelFbButton", [self] { self->ShareOnFacebook(); });
    OnTap(*dialog, "ShareLevelTwitterButton", [self] { self->ShareOnTwitter(); });
    backKey_ = CloseOnEscOrBackPopup::Register(
        *dialog, [self] { self->Close(); }, true);
    // UpdateLayout dereferences `instance_`, so the subscription is made for the dialog and not
    // for the controller.
    Device::ScreenResolutionChanged.Subscribe(*dialog, [self](Vec2) { self->UpdateLayout(); });
    UpdateLayout();
}

// The reward's own icon goes before the path given to the constructor. With neither, the
// template's star stays as it is, but is shown only if there is a value to go with it. Without a
// value the star can still appear, with the "Value" part hidden.
void CongratulationsDialogController::ShowStar() const {
    Image& star = *Part<Image>(*instance_, "StarIcon");
    const bool hasOwn = content_.reward && !content_.reward->icon.empty();
    const std::string path = hasOwn ? RewardsListItem::IMAGES_FOLDER + content_.reward->icon : starIconPath_;
    if (!path.empty()) GuiUtils::SetIcon(star, path);
    star.Owner().SetActive(!path.empty() || !content_.value.empty());
    ShowPart(*instance_, "Value", !content_.value.empty());
}

// A phone on its side has no room for both the picture's glow and the offer to share.
void CongratulationsDialogController::UpdateLayout() const {
    const SceneObject& dialog = *instance_;
    // Nine tenths of the screen, at most 680: a screen 400 wide gives 360, one 1000 wide gives
    // 680.
    Part<LayoutElement>(dialog, "MessageText")->SetPreferredWidth(std::min(GuiUtils::ScreenSize().x * 0.9f, 680.f));
    Rectangle& button = *Part<Rectangle>(dialog, "CloseButton");
    SetPosY(button, float((Device::IsLandscape() ? 20 : 40) + Device::BottomOffset()));
    // The content ends where the button begins. Upright, with no bottom offset and a button 50
    // high, that is 40 + 50 = 90. The button has to be placed first, as its position is read back
    // here.
    SetBottom(*Part<Rectangle>(dialog, "main-content"), GetPosY(button) + button.Height());

    const bool isFlat = Device::IsLandscapePhone();
    // Only the alpha changes, so an invisible icon still takes its height of 150 in the column.
    Part<Image>(dialog, "Icon")->SetAlpha(isFlat && CanShare() ? 0 : 1);
    Part<LayoutElement>(dialog, "Icon")->SetPreferredHeight(isFlat ? 150 : 200);
    LinearGroup& column = *Part<LinearGroup>(dialog, "main-content");
    column.SetPadding({.top = isFlat && !CanShare() ? 30.f : 0.f});
    column.SetSpacing(isFlat ? 10 : CanShare() ? 28 : 40);
}

// Destroying the dialog can release the handlers and with them the last other reference to this
// object, yet `content_` is needed afterwards; hence `self`. The callback comes last, so it may
// open another dialog in place of this one. A call that finds no dialog returns without running
// it.
void CongratulationsDialogController::Close() {
    const Ref<CongratulationsDialogController> self = this;
    if (!instance_) return;
    Dispose();
    if (content_.buttonCallback) content_.buttonCallback();
}

// Takes the dialog away without the button's callback, for callers who only want it gone. It holds
// itself for the same reason as Close.
void CongratulationsDialogController::Dispose() {
    const Ref<CongratulationsDialogController> self = this;
    if (backKey_) backKey_->Unregister();
    if (instance_) instance_->Destroy();
}

// ---- Sharing ----

std::function<void()> CongratulationsDialogController::BeginSharing(const std::string& event) const {
    // The label ends in the level: with a reward whose key is "3" it is
    // "CongratulationsDialogController::3", without a reward it stops after the colons.
    AppAnalytics::LogEvent(kName, event,
                           std::string(kName) + "::" + (content_.reward ? content_.reward->DialogLevelKey() : ""));
    // It captures a copy of the name and not the controller, so it can run after the dialog has
    // closed.
    return [event] { RateAppController::ShowReviewNotification(event, 1); };
}

void CongratulationsDialogController::ShareOnFacebook() const {
    const auto then = BeginSharing("ShareLevelOnFacebook");
    const auto picture =
        Screenshot::TakeTemplateSnapshot("Social/share-picture", kShareWidth, kShareHeight, content_.shareMessage);
    FacebookAction::Run(TextureUtils::SaveAsJpeg(picture), ExportFactory::SocialShareTags, then);
}

void CongratulationsDialogController::ShareOnTwitter() const {
    // A local address is of no use to other people, so the message then goes without one. The
    // blank belongs to the address, so that none is left at the end of the message.
    const std::string address = IsLocalAddress(ServerApi::BackendUrl()) ? "" : " " + ServerApi::BackendUrl();
    TwitterAction::Run(ToReadingOrder(content_.shareMessage) + address, BeginSharing("ShareLevelOnTwitter"));
}

}  // namespace app
