/*
 * Asks the platform for an invitation dialog, and shares a link when it offers none. The dialog's
 * answer goes to OnFacebookCallback(), which logs it, tells the caller and then rewards an
 * invitation that reached somebody.
 */
#include "app/gallery/cards/InviteFromFacebook.h"

#include "app/server/account/UserProfile.h"
#include "app/social/profile/InviteFriendController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

bool InviteFromFacebook::Visible() const { return Command::Visible() && UserProfile::Current().IsFacebookUser(); }

void InviteFromFacebook::Click() {
    const std::string text = ToReadingOrder(I18n::Translate("#JoinMeAsDesigner")),
                      title = ToReadingOrder(I18n::Translate("#InviteFriends"));
    // Holding a Ref keeps this command alive until the dialog answers.
    const auto answered = [self = Ref(this)](const SignInAnswer& result) { self->OnFacebookCallback(result); };
    if (!Native::Get().InviteFriends("facebook", title, text, answered))
        Share(ServerApi::GetInviteUrl("facebook", "#JoinMeAsDesigner"), text);
}

void InviteFromFacebook::OnFacebookCallback(const SignInAnswer& result) {
    const bool isSent = result.error.empty() && !result.isCancelled;
    const auto to = result.values.find("to");
    // The ids stand in one value, parted by commas: "12,34" is two friends.
    const auto friends = Split(to == result.values.end() ? "" : to->second, ",", false);
    if (!result.error.empty()) ErrorHelper::LogError("Facebook Invite: " + result.error);
    else Log::Info(isSent ? "Facebook Invite was successful" : "Facebook Invite cancelled");
    if (isSent) AppAnalytics::LogEvent("FacebookInvite", "InviteUsersCount", "Value=", int64_t(friends.size()));
    if (callback_) callback_(isSent);
    if (!isSent || friends.empty()) return;
    for (const std::string& id : friends) InviteFriendController::AddInvitedFriend(id);
    // Points are given once for an invitation, so three friends earn 5, not 15.
    UserProfile::Current().AddSkills(kPoints, true);
}

}  // namespace app
