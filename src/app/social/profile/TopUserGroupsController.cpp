/*
 * Draws the rankings held in the current user's profile as groups of rows, in one column or two.
 * UpdateUserTop throws the old groups away and builds new ones through AddGroup, which adds a row
 * for each person. The controller doesn't listen for new rankings itself: its owner has to call
 * UpdateUserTop, as TopUsersView does whenever TopUpdated fires.
 */
#include "app/social/profile/TopUserGroupsController.h"

#include "app/gallery/cards/InviteFromFacebook.h"
#include "app/server/account/SignInCommand.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/AppScreen.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/CityNames.h"
#include "document/core/I18n.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace social;

namespace {

constexpr char kFacebookIcon[] = "icon_3d_editor/top/fb@2x.png";

// Asked anew at each update, so a turned tablet gets its other layout when the rankings are next
// rebuilt.
bool HasTwoColumns() { return Device::IsTablet() && Device::IsLandscape(); }

// `position` is the place shown, counted from 1. The row is named after the user's id, and the tap
// is registered under that same name.
void AddRow(SceneObject& group, const Ref<UserTopInfo>& user, int position) {
    const auto row = Templates::Instantiate("Social/top-menu-user-info", &group);
    if (!row) return;
    row->SetName(user->id);
    SetText(*row, "PositionOnTop", std::to_string(position));
    if (user->IsCurrent()) SetText(*row, "Username", I18n::Translate("#Me"));
    else SetPlainText(*row, "Username", ShortName(*user));
    SetPlainText(*row, "Location", user->location);
    ShowPart(*row, "Location", !user->location.empty());
    ShowPart(*row, "StarIcon", user->skillLevel > 0);
    SetText(*row, "StarLevelCount", std::to_string(user->skillLevel));
    // The total is worked out from the level and the skills together, as the skills alone count
    // towards the current level. A total of 0 leaves the text empty.
    const int64_t score = SkillValues::GetTotalSkills(user->skillLevel, user->skills);
    SetText(*row, "TotalScore", score > 0 ? std::to_string(score) : "");
    ShowAvatar(Part<Image>(*row, "Avatar"), *user);
    OnTap(*row, row->Name(), [user] { NavigateUserProfile(user); });
}

// `holder` must have a part named "Toolbar", which is dereferenced unchecked; it is shown here
// because it now has a button.
void AddButton(const SceneObject& holder, Ref<Command> command, const char* caption) {
    ShowPart(holder, "Toolbar", true);
    ToolbarCanvasController::Create(*holder.Find("Toolbar"))
        .AddButton(Make<FBToolbarButton>(std::move(command), caption, kFacebookIcon, false));
}

}  // namespace

void TopUserGroupsController::Init() {
    instance_ = Templates::Instantiate("Social/top-groups-container", parent_.Get());
    SetText(*instance_, "ViewTitle", I18n::Translate(title_));
    ShowPart(*instance_, "ViewTitle", !title_.empty());
    // The panel goes in ahead of the rankings and isn't kept in groups_, so updates leave it
    // standing at the top of the left column.
    if (showFacebook_ && !UserProfile::Current().IsFacebookUser() && ServerApi::HasBackend()) {
        const auto panel = Templates::Instantiate("Social/login-facebook-panel", instance_->Find("LeftContent").Get());
        AddButton(*panel, Make<SignInCommand>(SignInType::Facebook), "#JoinWithFacebook");
    }
    UpdateUserTop();
}

void TopUserGroupsController::UpdateUserTop() {
    const UserProfile& user = UserProfile::Current();
    if (!instance_) return;
    SceneObject &left = *instance_->Find("LeftContent"), &right = *instance_->Find("RightContent");
    right.SetActive(HasTwoColumns());
    // The member is emptied before the old groups are destroyed, so AddGroup starts from an empty
    // vector. If the profile holds no rankings, the groups simply go.
    for (const auto& group : std::exchange(groups_, {})) group->Destroy();
    if (const Ref<UserTopResponse> top = user.userTop) {
        const auto in = [](const std::string& place) {
            return I18n::Translate("#HighScoreCountry", {GetCityLocationText(place)});
        };
        // Friends are listed whatever their number, while the other rankings must also pass
        // IsRanking. AddGroup gives null for an empty list, and then there is no invitation
        // either.
        if (SceneObject* friends = AddGroup(left, I18n::Translate("#MyFriends"), top->friends, top->friendsPosition);
            friends && user.IsFacebookUser())
            AddButton(*friends, Make<InviteFromFacebook>([](bool) { Log::Debug("Invite success callback"); }),
                      "#InviteFriends");
        const auto add = [this](SceneObject& column, const std::string& title, const UserTopInfo::List& people,
                                int position, int total) {
            if (UserTopResponse::IsRanking(total)) AddGroup(column, title, people, position);
        };
        add(left, in(user.City()), top->cityTop, top->cityTopPosition, top->cityTopTotal);
        add(left, in(user.Country()), top->countryTop, top->countryTopPosition, top->countryTopTotal);
        add(left, I18n::Translate("#HighScoreWeek"), top->weekTop, top->weekTopPosition, top->weekTopTotal);
        // The world ranking moves to the right column when there are two, else it closes the left
        // one.
        add(HasTwoColumns() ? right : left, I18n::Translate("#HighScore"), top->top, top->topPosition, top->topTotal);
    }
    // Hidden when both columns are empty. The sign-in panel counts as a child, so it keeps the
    // container visible without any ranking.
    instance_->SetActive(!left.Children().empty() || !right.Children().empty());
}

// The pointer returned is to a group owned by groups_, so it is good until the next update.
SceneObject* TopUserGroupsController::AddGroup(SceneObject& column, const std::string& title,
                                               const UserTopInfo::List& topList, int positionOnTop) {
    if (topList.empty()) return nullptr;
    const auto group = Templates::Instantiate("Social/top-users-group", &column);
    groups_.push_back(group);
    SetText(*group, "Title", title);
    const auto separator = group->Find("Separator"), toolbar = group->Find("Toolbar");
    bool isListed = false;
    int position = 0;
    for (const auto& entry : topList) {
        const auto user = UserTopInfo::FixCurrent(entry);
        // One match anywhere in the list is enough to suppress the extra row below.
        isListed |= user->IsCurrent();
        AddRow(*group, user, ++position);
    }
    separator->SetAsLastSibling();
    // With ten people listed and the user in place 57, rows 1 to 10 are followed by the separator
    // and a row numbered 57. If the user is among the ten, or positionOnTop is 0, both are left
    // out.
    separator->SetActive(positionOnTop > 0 && !isListed);
    if (positionOnTop > 0 && !isListed) AddRow(*group, UserProfile::Current().UserTopInfo(), positionOnTop);
    // Moved last after the user's own row has been added, else that row would stand below the
    // buttons.
    toolbar->SetAsLastSibling();
    return group.Get();
}

void TopUserGroupsController::Dispose() {
    // The groups are merely let go of here, since they stand inside the container and are
    // destroyed with it.
    groups_.clear();
    if (instance_) instance_->Destroy();
}

void TopUsersView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    AppScreen::ShowTitle("");
    page_ = Templates::Instantiate("Social/scrolling-page", &Canvas::BackgroundLayer().Owner());
    Rectangle::Of(page_.Get())->Fill(0, 0, 0, float(GuiUtils::TopMenuHeight()));
    topUserGroups_ = Make<TopUserGroupsController>("#TopUsers", *page_->Find("Content"), true);
    // Subscribed after the controller is made, because the callback uses it unchecked.
    top_ = UserProfile::TopUpdated.Subscribe([this] { topUserGroups_->UpdateUserTop(); });
}

void TopUsersView::ExitView() {
    ScreenView::ExitView();
    // Ended before the controller is disposed, so that no new ranking reaches it during the
    // teardown.
    top_.End();
    if (topUserGroups_) topUserGroups_->Dispose();
    if (page_) page_->Destroy();
}

}  // namespace app
