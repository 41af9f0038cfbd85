/*
 * Builds a person's card from one of two templates and keeps it up to date. Changes of the screen
 * or of the record lead to UpdateData, which rewrites the whole card, so it can be called at any
 * time and does nothing without a card. AvatarClickController, which UpdateAvatar attaches,
 * handles taps on the picture.
 */
#include "app/social/profile/UserInfoController.h"

#include "app/server/account/UserProfile.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/commands/ImportTexture.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;
using namespace social;

void UserInfoController::Init() {
    // A height of 139 gives the small card, 140 the large one.
    const auto card =
        Templates::Instantiate(IsSmall() ? "Toolbar/UserInfoSmall" : "Toolbar/MainMenuUserInfoReworked", parent_.Get());
    if (!card) return;
    instance_ = card;
    card->SetName("UserInfo");
    card->SetAsFirstSibling();
    card->Get<Rectangle>()->SetHeight(height_);
    // The height is given to the layout as well, so a parent that arranges its children by
    // preferred height keeps to it.
    card->GetOrAdd<LayoutElement>()->SetPreferredHeight(height_);
    UpdateData();

    // The card keeps this alive for as long as it is shown.
    const Ref<UserInfoController> self = this;
    Device::ScreenResolutionChanged.Subscribe(*card, [self](Vec2) { self->UpdateData(); });
    // Someone else's card takes no part in the updates below, which would put the user's own
    // record on it.
    if (!profile_->IsCurrent()) return;
    const auto takeOwn = [self] { self->OnUserProfileUpdated(UserProfile::Current().UserTopInfo()); };
    UserProfile::Updated.Subscribe(*card, takeOwn);
    UserProfile::CustomAvatarLoaded.Subscribe(*card, takeOwn);
}

void UserInfoController::OnUserProfileUpdated(const Ref<UserTopInfo>& profile) {
    profile_ = UserTopInfo::FixCurrent(profile);
    UpdateData();
}

void UserInfoController::UpdateData() {
    if (!instance_) return;
    const SceneObject& card = *instance_;
    SetPlainText(card, "Username", TitleName(*profile_));
    // This has to follow the name written above, since it replaces it with a caption while nobody
    // is signed in.
    if (profile_->IsCurrentUnsigned()) {
        Part<Label>(card, "Username")->SetOrder(TextOrder::Default);
        SetText(card, "Username", I18n::Translate("#MyPortfolio"));
    }
    if (IsSmall()) OnTap(card, "Username", [] { NavigateMyProfile(); });
    UpdateAvatar();
    UpdateSkill();
    SetPlainText(card, "PhotoLabel", profile_->location);
}

void UserInfoController::UpdateAvatar() const {
    Image* avatar = Part<Image>(*instance_, "Avatar");
    ShowAvatar(avatar, *profile_);
    // Updates repeat, so the handler is fetched or added rather than added each time. On the large
    // card it is attached for the signed-in user's own picture, as a tap there uploads a new one.
    if (IsSmall() || profile_->IsCurrentSigned())
        avatar->Owner().GetOrAdd<AvatarClickController>()->isMainMenu = IsSmall();
}

void UserInfoController::UpdateSkill() const {
    const SceneObject& card = *instance_;
    const int quota = SkillValues::GetSkillPerLevel(profile_->skillLevel);
    ShowPart(card, "HorizonalLayout", profile_->IsCurrent());
    Slider& bar = *Part<Slider>(card, "SkillProgressBar");
    // The bar covers the current level: with a quota of 120 and 30 skills it is a quarter full and
    // the counter reads "30/120".
    bar.SetRange(0, float(quota));
    bar.SetValue(float(profile_->skills));
    SetText(card, "SkillLabelCounter", Filled("{0}/{1}", {std::to_string(profile_->skills), std::to_string(quota)}));
    SetText(card, "LevelCount", std::to_string(profile_->skillLevel));
    ShowPart(card, "LevelIcon", profile_->skillLevel > 0);
}

void UserInfoController::Dispose() {
    // The card's subscriptions may hold the last references to this object, so one is kept here
    // until the method ends.
    const Ref<UserInfoController> self = this;
    if (instance_) instance_->Destroy();
}

void AvatarClickController::OnPointer(PointerAction, PointerEvent&) {
    if (isMainMenu) return NavigateMyProfile();
    // Somebody else may have signed in while the file was being chosen.
    const auto upload = [asked = UserProfile::SignOuts()](const Texture2DData& picked) {
        // If the count was 2 when the picker opened and is 3 now, the picture is dropped, as it
        // would otherwise go to another account.
        if (asked != UserProfile::SignOuts()) return;
        UserProfile::Current().UploadCustomAvatar(TextureUtils::ResizeLargeTexture(picked.Texture, MaxSize), true);
    };
    ImportTexture(upload, nullptr, MaxSize);
}

}  // namespace app
