/*
 * Fills the social parts of a gallery card, which are likes, the saved mark, comments and the
 * field for writing one, and sends what the person does there. Refresh draws them from the card's
 * online record; the actions change or send something and then call the Update methods again.
 * Parts are looked up by name in the template that the card has at that moment, because it can
 * change while a request is under way. Answers to requests check a weak reference to the card
 * before they touch this object, which relies on the object living as long as its card.
 */
#include "app/gallery/cards/CardSocial.h"

#include <algorithm>

#include "app/gallery/cards/CardParts.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/social/api/SocialApi.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/profile/UserListPopups.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/DateTimeHelper.h"
#include "document/core/Device.h"
#include "document/core/Easing.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Colors.h"
#include "engine/input/Input.h"

namespace app {

using namespace document;
using namespace parts;

namespace {

constexpr Color kLiked = Color::Bytes(255, 84, 74);
// The heart grows for 0.35 s, stands for 0.35 s and shrinks in half that time, 0.875 s in all.
constexpr float kHeartSeconds = 0.35f;

std::string Icon(const char* name) { return Concat("filter/dialog/icon/", name, "@2x.png"); }

// Goes by the time that has passed, not by a number of steps, so a slow frame doesn't make it last
// longer.
Routine Scaling(WeakRef<SceneObject> heart, float from, float to, float seconds) {
    for (const double start = Frame::Now(); Frame::Now() - start <= seconds;) {
        heart->SetLocalScale(Vec3(Easing::Spring(from, to, float(Frame::Now() - start) / seconds)));
        co_await NextFixedStep();
    }
    // The last step of the loop falls somewhat before the end, so the exact size is set here.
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

// The list is kept in a local so that both iterators compared belong to the same one.
bool IsSaved(const std::string& id) {
    const auto saved = UserProfile::Current().FavoritesProjectsIds();
    return std::ranges::find(saved, id) != saved.end();
}

// The translated name of the tab is put into the translated sentence. The card's label and the
// notice in full screen both use it.
std::string AddedText() { return I18n::Translate("#AddedTo", {I18n::Translate("#SavedIdeasTab")}); }

// Only where the order of cards goes by it.
bool ShowDate() {
    const auto& filter = RoomBuilderState::Current().Filter();
    return filter.UseRecentlyDesign() || filter.ShowOnlyFollowing() ||
           AppHooks::CurrentViewName() == "PublishedProjectsView";
}

}  // namespace

// Null while the card has no template; the helpers of CardParts then do nothing.
SceneObject* CardSocial::Part(std::string_view name) const {
    return card_.ItemTemplate() ? Find(&card_.ItemTemplate()->Owner(), name) : nullptr;
}

// The order matters. UpdateCommentPanel drops some comments, so the button with their number comes
// after it. ShowPanels is last because in a list it decides anew about parts that the calls before
// it have shown; in full screen it returns at once and their choice stands.
void CardSocial::Refresh() {
    RefreshLikeButtons();
    RefreshFavoritesButton();
    UpdateCommentPanel();
    UpdateAllCommentButton();
    if (!card_.IsFullScreen()) InitCommentInput();
    if (const auto online = card_.OnlineData()) SetText(Part("DateText"), GetDateCaption(*online));

    Show(Part("LikePanel"), card_.IsPublished());
    Show(Part("MyComment"), card_.IsPublished());
    Show(Part("FavoritesButton"), card_.CanShowEditPanel());
    ShowPanels(card_.CanShowEditPanel() && card_.IsPublished());
}

void CardSocial::Dispose() {
    // The first comment is the one that UpdateCommentPanel shows on the card. A count above zero
    // also means that there is a record.
    if (CommentCount() > 0) card_.OnlineData()->comments.front()->Dispose();
}

// ---- Likes -------------------------------------------------------------------------------------------------------

void CardSocial::RefreshLikeButtons() {
    UpdateLikeButton();
    // The picture toggles the like. The number does the same on other people's cards, but on one's
    // own it opens the list of those who liked it.
    OnClick(Part("LikeButtonImage"), card_, [this] { Like(false); });
    OnClick(Part("LikeButtonText"), card_, [this] {
        if (!card_.IsMine()) Like(false);
        else if (const auto record = card_.OnlineData()) LikesListPopup::Create(record);
    });
}

// Copies the like and the count from another record of the project into the card's own. The saved
// mark and the draft are brought up to date as well, as both depend on who is signed in.
void CardSocial::TakeLikes(const OnlineProjectData& newer) {
    const Ref<OnlineProjectData> record = card_.OnlineData();
    if (!record) return;
    record->SetLiked(newer.Liked()), record->SetLikesCount(newer.LikesCount());
    UpdateLikeButton();
    UpdateFavoritesButton(IsSaved(card_.id));
    ForgetOthersDraft();
}

// Without a record the number is empty and the heart counts as not liked. A like has its own
// colour everywhere; otherwise the colour is white in full screen and that of text in a list.
void CardSocial::UpdateLikeButton() {
    const Ref<OnlineProjectData> record = card_.OnlineData();
    const bool liked = record && record->Liked();
    SetText(Part("LikeButtonText"), record ? std::to_string(record->LikesCount()) : "",
            liked                  ? kLiked
            : card_.IsFullScreen() ? Colors::kWhite
                                   : Colors::kText);
    SetIcon(Find(Part("LikeButtonImage"), "Image"), Icon(liked                  ? "like_activ"
                                                         : card_.IsFullScreen() ? "like_white"
                                                                                : "like_black"));
    // Locked while a like is being sent, so whoever changes isLikeOnItsWay_ has to call this
    // method afterwards.
    SetInteractable(Part("LikePanel"), !isLikeOnItsWay_);
}

// Can only add a like: Like would take an existing one back, so that case is stopped here.
void CardSocial::LikeOnce() {
    if (card_.IsPublishedOnline() && !card_.OnlineData()->Liked()) Like(true);
}

void CardSocial::Like(bool showsHeart) {
    const Ref<OnlineProjectData> record = card_.OnlineData();
    // The record is tested first on purpose. Without one the flag stays unset; the other way round
    // it would be set with no answer to clear it, and the buttons would stay locked.
    if (!record || std::exchange(isLikeOnItsWay_, true)) return;
    // Read before sending, since SendLike gets the record itself and may change it.
    const bool wasLiked = record->Liked();
    AppAnalytics::LogEvent("Likes", "SocialLike", wasLiked ? "dislike" : "like");
    if (SceneObject* heart = Part("LikeIcon"); heart && showsHeart && !wasLiked)
        StartRoutine(*heart, StartAnimLike(heart));
    // The flag is cleared whether or not the sending succeeded, so the person can try again.
    SocialApi::SendLike(record, !wasLiked, [this, card = WeakRef(&card_)](bool) {
        if (card) isLikeOnItsWay_ = false, UpdateLikeButton();
    });
    UpdateLikeButton();
}

// ---- Saved ideas -------------------------------------------------------------------------------------------------

void CardSocial::RefreshFavoritesButton() {
    SetText(Part("FavouritesText"), AddedText());
    UpdateFavoritesButton(IsSaved(card_.id));
    OnClick(Part("FavoritesButton"), card_, [this] { ToggleFavorite(); });
}

// Four pictures: added in full screen, for example, gives "add_favorites_activ_white", not added
// in a list "add_favorites".
void CardSocial::UpdateFavoritesButton(bool added) {
    const char* icon = added ? (card_.IsFullScreen() ? "add_favorites_activ_white" : "add_favorites_activ")
                             : (card_.IsFullScreen() ? "add_favorites_white" : "add_favorites");
    SetIcon(Find(Part("FavoritesButton"), "Image"), Icon(icon));
    Show(Part("FavouritesText"), added && card_.CanShowEditPanel());
}

void CardSocial::ToggleFavorite() {
    Input::SkipSecondPress();  // the picture comes to that place
    // Read once before the change; the event and the button below both go by this value.
    const bool wasAdded = IsSaved(card_.id);
    if (wasAdded) {
        UserProfile::Current().RemoveFromFavorites(card_.id);
    } else {
        UserProfile::Current().AddToFavorites(card_.id);
        if (card_.IsFullScreen()) NotificationBox::Show(AddedText(), false, nullptr, 1);
        RateAppController::ShowReviewNotification("AddToFavorites", 1);
    }
    AppAnalytics::LogEvent("Favorites", "Favorites click", wasAdded ? "remove" : "add");
    UpdateFavoritesButton(!wasAdded);
}

// ---- Comments ----------------------------------------------------------------------------------------------------

size_t CardSocial::CommentCount() const { return card_.OnlineData() ? card_.OnlineData()->comments.size() : 0; }

// Oldest first, without those in scripts that the person is unlikely to read.
void CardSocial::SortComments() {
    // The caller must have made sure that there is a record. It is the record's own list that is
    // sorted and thinned out, so comments dropped here are missing from CommentCount too. Those
    // made at the same moment keep their order.
    auto& comments = card_.OnlineData()->comments;
    std::ranges::stable_sort(comments, {}, [](const Ref<CommentInfo>& comment) { return comment->created; });
    // With the interface in "ja", Japanese comments stay and the other five languages of the list
    // go. Languages that aren't listed stay in any case.
    for (const std::string_view language : {"ar", "he", "zh-hans", "zh-hant", "ja", "ko"})
        if (language != I18n::LanguageCodeUI())
            std::erase_if(comments, [&](const Ref<CommentInfo>& comment) { return comment->lang == language; });
}

void CardSocial::UpdateCommentPanel() {
    if (card_.OnlineData()) SortComments();
    // Taken after the sorting, so this is the oldest comment left.
    const Ref<CommentInfo> first = CommentCount() > 0 ? card_.OnlineData()->comments.front() : nullptr;
    const bool isShown = card_.IsPublished() && !card_.IsImageOnly() && first && !first->text.empty();
    Show(Part("Comments"), isShown);
    SceneObject* row = Find(Part("Comments"), "Item");
    if (!isShown || !row) return;
    CommentsPopup::InitCommentTemplate(first, *row, false, true, false, [this, card = WeakRef(&card_)] {
        if (card) ShowComments();
    });
}

void CardSocial::UpdateAllCommentButton() {
    const bool isFullScreen = card_.IsFullScreen();
    // On such a phone in full screen a small counter takes the place of the button, so the two are
    // never shown together.
    const bool hasCounter =
        (Settings::IsDebug() || Device::IsMobile()) && Device::IsPhone() && isFullScreen && card_.IsPublished();
    // With 5 comments a list offers the 4 others and full screen names all 5. The max below keeps
    // the unsigned subtraction from wrapping round when there are none.
    const size_t count = CommentCount();
    SceneObject *button = Part("ShowAllCommentButton"), *counter = Part("CommentPanel");
    Show(button, card_.IsPublished() && !card_.IsImageOnly() && (isFullScreen || count > 1) && !hasCounter);
    // In a list the first one is seen already.
    SetText(button, isFullScreen ? I18n::Translate("#Comments", {std::to_string(count)})
                                 : I18n::Translate("#AllComments", {std::to_string(std::max<size_t>(count, 1) - 1)}));
    Show(counter, hasCounter);
    SetText(counter, std::to_string(count));
    SetIcon(Find(counter, "Image"), "Toolbar/chat_passive.png", Colors::kWhite);
    for (SceneObject* part : {button, counter}) OnClick(part, card_, [this] { ShowComments(); });
}

void CardSocial::ShowComments() {
    if (!card_.IsPublishedOnline() || card_.IsControlMode()) return;
    AppAnalytics::LogEvent(ClassName(card_), "ShowAllComment");
    CommentsPopup::Create(&card_);
}

// Full screen keeps what the Update methods chose. In a list one comment shows the panel, and the
// button for all of them needs at least two.
void CardSocial::ShowPanels(bool visible) {
    if (card_.IsFullScreen()) return;
    Show(Part("Comments"), visible && CommentCount() > 0);
    Show(Part("ShowAllCommentButton"), visible && CommentCount() > 1);
    Show(Part("MyComment"), visible);
    Show(Part("DateItem"), visible && ShowDate());
}

std::string CardSocial::GetDateCaption(const OnlineProjectData& record) {
    // The later of the two dates counts. Up to five minutes old is "just now", and so is a date
    // ahead of this device's clock, as the difference is then negative.
    const int64_t date = std::max(record.created, record.updated), now = Clock::LocalNow();
    if (now - date <= 5 * 60 * Clock::kTicksPerSecond) return I18n::Translate("#JustNow");
    // The calendar year decides, not the distance: a project of 30 December seen on 2 January gets
    // the long date.
    return Clock::Split(date).year == Clock::Split(now).year ? DateTimeHelper::GetRelativeDate(date, true, true)
                                                             : DateTimeHelper::ToLongDateWithoutWeekDayString(date);
}

void CardSocial::SendComment(const std::string& text, std::function<void(Ref<CommentInfo>)> callback) {
    // Only the test uses the trimmed text; what is sent is the text as typed. The callback gets
    // null at once when there is nothing to send or no record to send it to.
    if (Trimmed(text).empty() || !card_.OnlineData()) return callback(nullptr);
    const auto comment = Make<CommentInfo>(UserProfile::Current().UserTopInfo());
    comment->text = text;
    SocialApi::SendComment(card_.OnlineData(), comment,
                           [this, weak = WeakRef(&card_), comment, callback](bool success) {
                               // Called before the card is checked, so the sender hears of the
                               // result even if the card has gone. It may also open the comments
                               // popup, which the lines below then find and scroll.
                               callback(success ? comment : nullptr);
                               const Ref<ProjectGalleryItem> card = weak.Lock();
                               if (!success || !card || card->IsDisposed()) return;
                               UpdateCommentPanel();
                               UpdateAllCommentButton();
                               if (const auto popup = PopupsManager::GetActive<CommentsPopup>())
                                   popup->ScrollToComment(comment);
                           });
}

// Removes this very object from the record's list, and the comment from the cached project, so
// that it doesn't come back from there.
void CardSocial::DeleteComment(const Ref<CommentInfo>& comment) {
    const Ref<OnlineProjectData> record = card_.OnlineData();
    if (!record) return;
    std::erase(record->comments, comment);
    record->DeleteCommentFromCacheProject(*comment);
    UpdateCommentPanel();
    UpdateAllCommentButton();
}

void CardSocial::ForgetUnsentComments() {
    const Ref<OnlineProjectData> record = card_.OnlineData();
    // Goes through a copy, because DeleteComment erases from the record's list during the loop. An
    // empty id marks a comment as not sent.
    for (const auto& comment : record ? CommentInfo::List(record->comments) : CommentInfo::List())
        if (comment->id.empty()) DeleteComment(comment);
}

// The edited comment may be the one on the card, so the panel is drawn again. The number stays the
// same, and the button is left alone.
void CardSocial::EditComment(const Ref<CommentInfo>& comment) {
    if (const auto record = card_.OnlineData()) record->EditCommentFromCacheProject(*comment);
    UpdateCommentPanel();
}

// ---- Writing one -------------------------------------------------------------------------------------------------

void CardSocial::InitCommentInput() {
    SceneObject *row = Part("MyComment"), *send = Part("Send");
    auto* input = PartWith<InputField>("InputField");
    // Existing subscriptions mean that the field is set up already; a second round would handle
    // each change twice.
    if (!row || !send || !input || !card_.IsPublished() || card_.IsImageOnly() || !inputEvents_.empty()) return;
    // Before the draft goes into the field, so that text from before a sign-out doesn't appear
    // there.
    ForgetOthersDraft();
    input->SetTextSilently(draft_);
    // The draft is kept here and not just in the field, so it can be put into another one later.
    inputEvents_.push_back(input->Changed.Subscribe([this](const std::string& text) {
        draft_ = text;
        ExpandMyComment(true);
    }));
    inputEvents_.push_back(input->EditEnded.Subscribe([this](const std::string&) { ExpandMyComment(false); }));
    const auto sendTyped = [this, card = WeakRef(&card_)] {
        if (card) SendTypedComment();
    };
    CommentsPopup::InitInputComment(*row, sendTyped, Find(send, "Icon")->Get<Image>(), true, false);
    OnClick(send, card_, sendTyped);
    ExpandMyComment(false);
}

void CardSocial::ForgetOthersDraft() {
    // Stores the present number of sign-outs and compares the one before. With 2 stored and 3 now
    // the draft is cleared; the next call finds 3 and 3 and leaves it.
    if (std::exchange(signOuts_, UserProfile::SignOuts()) == UserProfile::SignOuts()) return;
    draft_.clear();
    if (auto* input = PartWith<InputField>("InputField")) input->SetTextSilently("");
    ExpandMyComment(false);
}

void CardSocial::ExpandMyComment(bool expand) {
    const auto* input = PartWith<InputField>("InputField");
    // Closing hides the Send button only when the field is empty, so typed text can still be sent
    // after the field loses focus.
    if (input && !card_.IsDisposed()) Show(Part("Send"), expand || !input->Text().empty());
}

void CardSocial::SendTypedComment() {
    const auto* input = PartWith<InputField>("InputField");
    const WeakRef<Button> send = PartWith<Button>("Send");
    // A locked button means that a comment is on its way. As the field's own way of sending also
    // ends here, the same text can't go out twice meanwhile.
    if (!input || !send || !send->IsInteractable()) return;
    send->SetInteractable(false);
    const std::string text = input->Text();
    SendComment(text, [=, this, card = WeakRef(&card_),
                       screen = WeakRef(App::CurrentScreen())](const Ref<CommentInfo>& comment) {
        AppAnalytics::LogEvent("Comment", "SocialComment", text);
        // Unlocked after a failure too, and before the card is checked, as the button has a weak
        // reference of its own.
        if (send) send->SetInteractable(true);
        if (!card) return;
        // If the person has typed on while it was being sent, the draft differs and the new text
        // is left alone.
        if (comment && draft_ == text) {
            draft_.clear();
            if (auto* field = PartWith<InputField>("InputField")) field->SetText("");  // of the cell that it has now
        }
        ExpandMyComment(false);
        // A notice, such as that they have signed in for this, covers nothing.
        const bool isCovered = MessageBox::IsDialogShown() ||
                               PopupsManager::Any([](IPopup& popup) { return !dynamic_cast<TopNotice*>(&popup); });
        // Opens the whole conversation only if there is more than the new comment, nothing covers
        // the card, and the person is still on the screen where they sent it.
        if (comment && CommentCount() > 1 && !isCovered && screen.Get() == App::CurrentScreen())
            CommentsPopup::Create(card.Lock());
    });
}

// Turns the field off and lets its parent take the press instead. A press turns it on and starts
// Typing, which turns it off again when the focus is gone.
void CardSocial::SuspendInput() {
    auto* input = PartWith<InputField>("InputField");
    if (!input) return;
    input->SetEnabled(false);
    OnClick(input->Owner().Parent(), card_, [this, input = WeakRef(input)] {
        // A press while the field is already on must not start a second Typing.
        if (!input || input->IsEnabled()) return;
        input->SetEnabled(true);
        input->Activate();
        StartRoutine(card_, Typing(input));
    });
}

// Ends with the card.
Routine CardSocial::Typing(WeakRef<InputField> input) {
    isTyping_ = true;
    // Waits a frame before asking for the focus the first time, to give Activate time to take
    // effect.
    do co_await EndOfFrame();
    while (input && input->IsFocused());
    if (input) input->SetEnabled(false);
    // isTyping_ stays true for five more frames after the field is off, and only then is the
    // card's transition released.
    for (int i = 0; i < 5; i++) co_await EndOfFrame();
    isTyping_ = false;
    card_.SuspendTransition(false);
}

}  // namespace app
