// The card's likes, its heart for saved ideas, and its comments.

#include <algorithm>

#include "app/gallery/cards/CardParts.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/Main.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/social/api/SocialApi.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/profile/UserListPopups.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/DateTimeHelper.h"
#include "document/core/Device.h"
#include "document/core/Easing.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/InputField.h"

namespace app {

using namespace document;
using namespace parts;

namespace {

constexpr Color kLiked = Color::Bytes(255, 84, 74);
constexpr float kHeartSeconds = 0.35f;

std::string Icon(const char* name) { return Concat("filter/dialog/icon/", name, "@2x.png"); }

Routine Scaling(WeakRef<SceneObject> heart, float from, float to, float seconds) {
    for (const double start = Frame::Now(); Frame::Now() - start <= seconds;) {
        heart->SetLocalScale(Vec3(Easing::Spring(from, to, float(Frame::Now() - start) / seconds)));
        co_await NextFixedStep();
    }
    // The loop's last step rarely falls exactly on the end of the time, so the final size is set
    // outright.
    heart->SetLocalScale(Vec3(to));
}

Routine StartAnimLike(WeakRef<SceneObject> heart) {
    heart->SetActive(true);
    co_await Scaling(heart, 0, 1, kHeartSeconds);
    co_await Seconds(kHeartSeconds);
    co_await Scaling(heart, 1, 0, kHeartSeconds / 2);
    heart->SetActive(false);
}

void SetInteractable(SceneObject* part, bool interactable) {
    if (!part) return;
    for (Button* button : part->GetAllBelow<Button>()) button->SetInteractable(interactable);
}

// By a button, or by something that lies over its gallery: two taps there are meant for that.
bool IsCoveredAt(SceneObject& cell, Vec2 pixels) {
    const auto hits = EventSystem::HitsAt(pixels);
    if (hits.empty()) return false;
    // Only the frontmost hit counts. The cell may itself be a button, which doesn't count as
    // cover; a button within it does, and so does anything that belongs to another gallery or to
    // none.
    SceneObject& front = *hits.front().object;
    const Button* button = front.GetAbove<Button>();
    return (button && &button->Owner() != &cell) || front.GetAbove<UIGalleryBase>() != cell.GetAbove<UIGalleryBase>();
}

bool IsSaved(const std::string& id) {
    // Kept in a local so that the search and end() go over one and the same list.
    const auto saved = UserProfile::Current().FavoritesProjectsIds();
    return std::ranges::find(saved, id) != saved.end();
}

std::string AddedText() { return I18n::Translate("#AddedTo", {I18n::Translate("#SavedIdeasTab")}); }

// Only where the order of cards goes by it.
bool ShowDate() {
    const auto& filter = RoomBuilderState::Current().Filter();
    return filter.UseRecentlyDesign() || filter.ShowOnlyFollowing() ||
           AppHooks::CurrentViewName() == "PublishedProjectsView";
}

}  // namespace

// ---- Likes -------------------------------------------------------------------------------------------------------

void ProjectGalleryItem::RefreshLikeButtons() {
    UpdateLikeButton();
    OnClick(Part("LikeButtonImage"), *this, [this] { LikeButtonAction(false, false); });
    // On one's own project the number opens the list of people who liked it, on others it works
    // like the heart. IsMine is asked at the tap, not when the handler is set.
    OnClick(Part("LikeButtonText"), *this, [this] { LikeButtonAction(IsMine(), false); });
}

// Copies the likes into the card's own record instead of replacing the record, so its comments and
// other data stay. The ids aren't compared: the caller must pass a record of the same project.
void ProjectGalleryItem::TakeLikes(const OnlineProjectData& newer) {
    const Ref<OnlineProjectData> record = OnlineData();
    if (!record) return;
    record->SetLiked(newer.Liked()), record->SetLikesCount(newer.LikesCount());
    UpdateLikeButton();
}

// Draws the number and the heart from the record; without one the number is empty and the heart
// plain. LikeButtonAction calls it both when a request starts and when it ends, as the buttons are
// locked in between.
void ProjectGalleryItem::UpdateLikeButton() {
    const Ref<OnlineProjectData> record = OnlineData();
    const bool liked = record && record->Liked();
    SetText(Part("LikeButtonText"), record ? std::to_string(record->LikesCount()) : "",
            liked            ? kLiked
            : IsFullScreen() ? Colors::kWhite
                             : Colors::kText);
    SetIcon(Find(Part("LikeButtonImage"), "Image"), Icon(liked            ? "like_activ"
                                                         : IsFullScreen() ? "like_white"
                                                                          : "like_black"));
    SetInteractable(Part("LikePanel"), !isLikeOnItsWay_);
}

void ProjectGalleryItem::LikeButtonAction(bool showLikesList, bool showLikeAnim) {
    const Ref<OnlineProjectData> record = OnlineData();
    if (!record) return;
    // Showing the list takes precedence and sends nothing, so it works even while a like is on its
    // way.
    if (showLikesList) return LikesListPopup::Create(record);
    // Tests and sets the flag in one step. The locked buttons alone wouldn't do, since a double
    // tap comes here without touching them.
    if (std::exchange(isLikeOnItsWay_, true)) return;
    // Read once, so that the logged event, the animation and the request agree on the direction.
    const bool wasLiked = record->Liked();
    AppAnalytics::LogEvent("Likes", "SocialLike", wasLiked ? "dislike" : "like");
    if (SceneObject* heart = Part("LikeIcon"); heart && showLikeAnim && !wasLiked)
        StartRoutine(*heart, StartAnimLike(heart));
    // The result isn't looked at: success or failure, the flag must be cleared, or this card could
    // send no further like. The card is then drawn from whatever the record says.
    SocialApi::SendLike(record, !wasLiked, [card = WeakRef(this)](bool) {
        if (card) card->isLikeOnItsWay_ = false, card->UpdateLikeButton();
    });
    // Locks the buttons at once instead of waiting for the answer.
    UpdateLikeButton();
}

void ProjectGalleryItem::DoubleTapAction(const TouchInfo& touch) {
    if (IsControlMode()) return;  // two taps there turn the view, or were two on the button that began it
    const Rectangle* picture = Rectangle::Of(GetMainItemTemplate());
    // A double tap only gives a like and doesn't take one back. IsPublishedOnline is asked before
    // the record is read, which keeps Liked() from being called on a card without one.
    if (!IsPublishedOnline() || OnlineData()->Liked() || !picture || !picture->ContainsScreenPoint(touch.position))
        return;
    // The whole rectangle of a toolbar is left out, even between its buttons.
    for (const Toolbar* bar : {&Main::TopToolbar(), &Main::BottomToolbar()})
        if (Rectangle::Of(&bar->Owner())->ContainsScreenPoint(touch.position)) return;
    if (IsCoveredAt(ItemTemplate()->Owner(), touch.position)) return;
    LikeButtonAction(false, true);
}

// ---- Saved ideas -------------------------------------------------------------------------------------------------

void ProjectGalleryItem::RefreshFavoritesButton() {
    SetText(Part("FavouritesText"), AddedText());
    UpdateFavoritesButton(IsSaved(id));
    OnClick(Part("FavoritesButton"), *this, [this] { ToggleFavorite(); });
}

// Takes the state from the caller and doesn't ask the profile. An added project in a list gets
// "add_favorites_activ", full screen "add_favorites_activ_white"; the text beside it also needs a
// visible edit panel.
void ProjectGalleryItem::UpdateFavoritesButton(bool added) {
    const char* icon = added ? (IsFullScreen() ? "add_favorites_activ_white" : "add_favorites_activ")
                             : (IsFullScreen() ? "add_favorites_white" : "add_favorites");
    SetIcon(Find(Part("FavoritesButton"), "Image"), Icon(icon));
    Show(Part("FavouritesText"), added && CanShowEditPanel());
}

void ProjectGalleryItem::ToggleFavorite() {
    // Asked afresh from the profile, not taken from the icon, so a change made elsewhere since the
    // last refresh is respected.
    const bool wasAdded = IsSaved(id);
    if (wasAdded) {
        UserProfile::Current().RemoveFromFavorites(id);
    } else {
        UserProfile::Current().AddToFavorites(id);
        if (IsFullScreen()) NotificationBox::Show(AddedText(), false, nullptr, 1);
        RateAppController::ShowReviewNotification("AddToFavorites", 1);
    }
    AppAnalytics::LogEvent("Favorites", "Favorites click", wasAdded ? "remove" : "add");
    UpdateFavoritesButton(!wasAdded);
}

// ---- Comments ----------------------------------------------------------------------------------------------------

size_t ProjectGalleryItem::CommentCount() const { return OnlineData() ? OnlineData()->comments.size() : 0; }

// Oldest first, without those in scripts that the person is unlikely to read.
void ProjectGalleryItem::SortComments() {
    // The caller must have checked that there is a record. Its own list is sorted and thinned out,
    // so dropped comments no longer count in CommentCount either.
    auto& comments = OnlineData()->comments;
    // Being stable, the sort keeps comments with the same time in the order they had.
    std::ranges::stable_sort(comments, {}, [](const Ref<CommentInfo>& comment) { return comment->created; });
    // With the interface in "ja", comments marked ar, he, zh-hans, zh-hant and ko go, while those
    // in ja or in a language not named here stay.
    for (const std::string_view language : {"ar", "he", "zh-hans", "zh-hant", "ja", "ko"})
        if (language != I18n::LanguageCodeUI())
            std::erase_if(comments, [&](const Ref<CommentInfo>& comment) { return comment->lang == language; });
}

void ProjectGalleryItem::UpdateCommentPanel() {
    // Has to come first: the sorting decides which comment is at the front and whether any is
    // left.
    if (OnlineData()) SortComments();
    const Ref<CommentInfo> first = CommentCount() > 0 ? OnlineData()->comments.front() : nullptr;
    const bool isShown = IsPublished() && !isImageOnly_ && first && !first->text.empty();
    Show(Part("Comments"), isShown);
    SceneObject* row = Find(Part("Comments"), "Item");
    if (!isShown || !row) return;
    CommentsPopup::InitCommentTemplate(first, *row, false, true, false, [card = WeakRef(this)] {
        if (card) card->AllCommentButtonAction();
    });
}

void ProjectGalleryItem::UpdateAllCommentButton() {
    const bool isFullScreen = IsFullScreen();
    // Where the counter is shown, on a phone full screen, it takes the place of the button; the
    // two aren't seen together.
    const bool hasCounter =
        (Settings::IsDebug() || Device::IsMobile()) && Device::IsPhone() && isFullScreen && IsPublished();
    // With 4 comments the button says 4 full screen and 3 in a list. The count is unsigned, so it
    // is raised to at least 1 before the subtraction; 0 would otherwise wrap round to a huge
    // number.
    const size_t count = CommentCount();
    SceneObject *button = Part("ShowAllCommentButton"), *counter = Part("CommentPanel");
    Show(button, IsPublished() && !isImageOnly_ && (isFullScreen || count > 1) && !hasCounter);
    // In a list the first one is seen already.
    SetText(button, isFullScreen ? I18n::Translate("#Comments", {std::to_string(count)})
                                 : I18n::Translate("#AllComments", {std::to_string(std::max<size_t>(count, 1) - 1)}));
    Show(counter, hasCounter);
    SetText(counter, std::to_string(count));
    SetIcon(Find(counter, "Image"), "Toolbar/chat_passive.png", Colors::kWhite);
    for (SceneObject* part : {button, counter}) OnClick(part, *this, [this] { AllCommentButtonAction(); });
}

void ProjectGalleryItem::AllCommentButtonAction() {
    if (!IsPublishedOnline() || IsControlMode()) return;
    AppAnalytics::LogEvent(ClassName(*this), "ShowAllComment");
    CommentsPopup::Create(this);
}

void ProjectGalleryItem::SwipeUpAction() {
    // A swipe can come while the comments are open already, so it is checked that no second popup
    // is made.
    if (IsPublishedOnline() && !IsControlMode() && !PopupsManager::IsShown<CommentsPopup>())
        CommentsPopup::Create(this);
}

// Header and edit panel follow their own rules whatever is passed in; the argument governs
// comments, input row and date. Full screen nothing changes.
void ProjectGalleryItem::SetVisibleSocialPanels(bool visible) {
    if (IsFullScreen()) return;
    Show(Part("Header"), CanShowHeaderPanel());
    Show(Part("EditPanel"), CanShowEditPanel());
    Show(Part("Comments"), visible && CommentCount() > 0);
    Show(Part("ShowAllCommentButton"), visible && CommentCount() > 1);
    Show(Part("MyComment"), visible);
    Show(Part("DateItem"), visible && ShowDate());
}

// The later of the two dates counts. Up to and including 5 minutes it is "just now", as is a date
// ahead of this clock, since the difference is negative. After that the year decides: on 2 January
// a date of 30 December is written out in full, though it is only days old.
std::string ProjectGalleryItem::GetDateCaption(const OnlineProjectData& record) {
    const int64_t date = std::max(record.created, record.updated), now = Clock::LocalNow();
    if (now - date <= 5 * 60 * Clock::kTicksPerSecond) return I18n::Translate("#JustNow");
    return Clock::Split(date).year == Clock::Split(now).year ? DateTimeHelper::GetRelativeDate(date, true, true)
                                                             : DateTimeHelper::ToLongDateWithoutWeekDayString(date);
}

// The callback gets the comment on success and null on failure, for blank text or without a
// record. Trimming serves the test alone; the text is sent as typed.
void ProjectGalleryItem::SendComment(const std::string& text, std::function<void(Ref<CommentInfo>)> callback) {
    if (Trimmed(text).empty() || !OnlineData()) return callback(nullptr);
    const auto comment = Make<CommentInfo>(UserProfile::Current().UserTopInfo());
    comment->text = text;
    SocialApi::SendComment(OnlineData(), comment, [weak = WeakRef(this), comment, callback](bool success) {
        // Comes before the test of the card, so the caller hears the outcome even if the card is
        // gone by then.
        callback(success ? comment : nullptr);
        const Ref<ProjectGalleryItem> card = weak.Lock();
        if (!success || !card || card->IsDisposed()) return;
        card->UpdateCommentPanel();
        card->UpdateAllCommentButton();
        // The card itself shows just the first comment, so with more than one the popup is opened
        // to make the new one visible.
        if (!PopupsManager::IsShown<CommentsPopup>() && card->CommentCount() > 1) CommentsPopup::Create(card);
        if (const auto popup = PopupsManager::GetActive<CommentsPopup>()) popup->ScrollToComment(comment);
    });
}

void ProjectGalleryItem::DeleteComment(const Ref<CommentInfo>& comment) {
    const Ref<OnlineProjectData> record = OnlineData();
    if (!record) return;
    // Panel and button both read this list, so it is changed before they are. If the first of two
    // goes, the other moves into the panel and a list's button disappears, as the count is 1.
    std::erase(record->comments, comment);
    record->DeleteCommentFromCacheProject(*comment);
    UpdateCommentPanel();
    UpdateAllCommentButton();
}

void ProjectGalleryItem::EditComment(const Ref<CommentInfo>& comment) {
    // An edit adds and removes no entry, so the button with the number is left as it is.
    if (const auto record = OnlineData()) record->EditCommentFromCacheProject(*comment);
    UpdateCommentPanel();
}

// ---- Writing one -------------------------------------------------------------------------------------------------

void ProjectGalleryItem::InitCommentInput() {
    SceneObject *row = Part("MyComment"), *send = Part("Send");
    auto* input = PartWith<InputField>("InputField");
    // Stored subscriptions mean the row is set up already; a second round would run each handler
    // twice.
    if (!row || !send || !input || !IsPublished() || isImageOnly_ || !Work().inputEvents.empty()) return;
    // These handlers hold a plain pointer to the card, so the subscriptions kept in Work() must
    // end before the card does.
    Work().inputEvents.push_back(input->Changed.Subscribe([this](const std::string&) { ExpandMyComment(true); }));
    Work().inputEvents.push_back(input->EditEnded.Subscribe([this](const std::string&) { ExpandMyComment(false); }));
    const auto sendTyped = [card = WeakRef(this)] {
        if (card) card->SendTypedComment();
    };
    CommentsPopup::InitInputComment(*row, sendTyped, Find(send, "Icon")->Get<Image>(), true, false);
    OnClick(send, *this, sendTyped);
    ExpandMyComment(false);
}

void ProjectGalleryItem::ExpandMyComment(bool expand) {
    const auto* input = PartWith<InputField>("InputField");
    // Send stays while there is text, so a draft can still be sent after the field has lost its
    // focus.
    if (input && !IsDisposed()) Show(Part("Send"), expand || !input->Text().empty());
}

void ProjectGalleryItem::SendTypedComment() {
    const WeakRef<InputField> input = PartWith<InputField>("InputField");
    const WeakRef<Button> send = PartWith<Button>("Send");
    // A locked button means a comment is on its way. The test is needed because the input row was
    // given the same action and can call it without the button.
    if (!input || !send || !send->IsInteractable()) return;
    send->SetInteractable(false);
    // The field is emptied only on success, so after a failure the text is there for another try.
    // The button is unlocked in either case, and then hidden if nothing is left in the field.
    SendComment(input->Text(), [card = WeakRef(this), input, send](const Ref<CommentInfo>& comment) {
        if (input) AppAnalytics::LogEvent("Comment", "SocialComment", input->Text());
        if (input && comment) input->SetText("");
        if (send) send->SetInteractable(true);
        if (card) card->ExpandMyComment(false);
    });
}

// The field takes no touches until a tap on its place wakes it: so scrolling over a card opens no keyboard.
void ProjectGalleryItem::SuspendInput() {
    auto* input = PartWith<InputField>("InputField");
    if (!input) return;
    input->SetEnabled(false);
    // The parent listens, as the disabled field gets no touches itself. A field already awake is
    // left alone, which also keeps a second Typing routine from starting.
    OnClick(input->Owner().Parent(), *this, [this, input = WeakRef(input)] {
        if (!input || input->IsEnabled()) return;
        input->SetEnabled(true);
        input->Activate();
        StartRoutine(*this, Typing(this, input));
    });
}

Routine ProjectGalleryItem::Typing(WeakRef<ProjectGalleryItem> card, WeakRef<InputField> input) {
    // Raised for the whole time of typing and lowered near the end; any way out added in between
    // would have to lower it, too.
    card->forceSuspendButtons_ = true;
    // Waits a frame before the first look, as a field just activated may not have the focus yet.
    do co_await EndOfFrame();
    while (input && input->IsFocused());
    if (input) input->SetEnabled(false);
    // The buttons are held back for five more frames after the focus is lost, so the tap that
    // ended the typing has passed by then.
    for (int i = 0; i < 5; i++) co_await EndOfFrame();
    card->forceSuspendButtons_ = false;
    card->SuspendTransition(false);
}

}  // namespace app
