// The rows that the sheet of comments shares with project cards.

#include <algorithm>

#include "app/server/account/UserProfile.h"
#include "app/social/api/SocialApi.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/TextMarkup.h"

namespace app {

using namespace social;

namespace {

// A name in bold and a text behind it, within a number of characters.
class CommentLine {
public:
    // Without a name the head is empty, so no lone space or line break stands before the text.
    CommentLine(const UserTopInfo& sender, bool breaksLine)
        : head_(sender.Name().empty() ? "" : BoldName(sender) + (breaksLine ? "\n" : " ")) {}

    int Length(const std::string& text) const { return CharacterCount(head_) + CharacterCount(text); }
    std::string Whole(const std::string& text) const { return head_ + Literal(text); }
    // The name is never cut, so that its tag is closed.
    std::string Cut(const std::string& text, int limit) const {
        // Line breaks would take up lines that the character limit doesn't count, so they become
        // spaces. The text keeps at least 3 characters: a limit of 10 with a head of 12 gives -2,
        // which is raised to 3.
        const std::string oneLine = Replaced(text, "\n", " ");
        return Whole(GuiUtils::GetTruncatedTitle(oneLine, std::max(limit - CharacterCount(head_), 3)));
    }
    // With what a tap will do behind it, where there is room for that.
    std::string WithDeed(const std::string& text, const std::string& deedKey, int limit) const {
        const std::string deed = Typed(deedKey);
        // With a limit of 105 and a deed of 9 characters, 105 - 9 - 15 leaves 81 for name and
        // text. With a limit of 20 the result is -4, so the text is cut at 20 instead and the deed
        // comes on top of that.
        const int room = limit - CharacterCount(deed) - 15;
        return Cut(text, room > 3 ? room : limit) + " <color=#128BF0>" + deed + "</color>";
    }
    std::string WithMore(const std::string& text, int limit) const {
        const std::string more = Typed("#ShowMore");
        return Cut(text, limit - CharacterCount(more)) + " <color=#8D8D8D>" + more + "</color>";
    }

private:
    // It stands among what people typed, which is ordered when it is drawn; a translation is in that order already.
    static std::string Typed(const std::string& key) {
        // U+202D forces left-to-right order up to U+202C, so the natural order that ShowMarkup
        // sets doesn't turn the translated letters around again.
        return I18n::IsRtl() ? "\u202D" + I18n::Translate(key) + "\u202C" : I18n::Translate(key);
    }

    std::string head_;
};

void ShowMarkup(Label& label, std::string markup) {
    label.SetOrder(TextOrder::Natural);
    label.SetMarkup(std::move(markup));
}

void FillShortText(SceneObject& field, const Ref<CommentInfo>& comment, const CommentLine& line,
                   std::function<void()> showCommentsAction) {
    Label& label = *field.GetBelow<Label>();
    // The limit below comes from the field's width, so the layout has to be up to date before it
    // is read.
    Layout::Now();
    // A width of 378 gives 105 characters, and 400 gives 111, as the fraction is dropped.
    const int limit = CommentsPopup::GetCharacterCountInLines(Rectangle::Of(&field)->Width());
    // A text that is too long isn't offered for translation here: its tap leads to the comments.
    // Without an action the tap gets a function that does nothing rather than an empty one.
    if (line.Length(comment->text) > limit) {
        ShowMarkup(label, line.WithMore(comment->text, limit));
        return OnTap(
            field, field.Name(), showCommentsAction ? std::move(showCommentsAction) : [] {});
    }

    const Ref<TranslateTextCommand> command = comment->GetTranslateCommand(nullptr);
    // The command keeps this function as its translate action, so a Ref to the command in here
    // would be a cycle. The label may also be gone by the time a translation arrives.
    const auto show = [label = WeakRef(&label), command = WeakRef(command.Get()), line,
                       limit](const std::string& text) {
        if (!label || !command) return;
        // While the command is visible, its caption follows the text as a hint of what a tap does.
        // Otherwise the limit of 32767 leaves the text practically uncut, though its line breaks
        // still become spaces.
        ShowMarkup(*label,
                   command->Visible() ? line.WithDeed(text, command->Caption().Name(), limit) : line.Cut(text, 0x7fff));
    };
    command->SetOnTranslateAction(show);
    show(command->GetText());
    // This handler holds the command itself, which `show` refers to only weakly. The text is drawn
    // again right after the click, without waiting for the translate action.
    OnTap(field, field.Name(), [command, show] {
        if (command->IsDisposed() || !command->Visible() || !command->Enabled()) return;
        command->Click();
        show(command->GetText());
    });
}

}  // namespace

void CommentsPopup::InitCommentTemplate(const Ref<CommentInfo>& commentData, SceneObject& row, bool showAvatar,
                                        bool enablePadding, bool isInput, std::function<void()> showCommentsAction) {
    const Ref<UserTopInfo> sender = commentData->Sender();
    const auto openProfile = [sender] { NavigateUserProfile(sender); };
    if (const auto avatar = row.Find("Avatar")) {
        avatar->SetActive(showAvatar);
        if (showAvatar) ShowAvatar(avatar->Get<Image>(), *sender);
        // The tap belongs to the avatar's parent, which is the button around it. In an input row
        // the avatar opens no profile.
        if (showAvatar && !isInput) OnTap(*avatar->Parent(), avatar->Parent()->Name(), openProfile);
    }
    if (auto* group = row.Get<LayoutGroup>(); group && enablePadding) {
        Padding padding = group->GetPadding();
        // The text starts behind the avatar. CommentRow.cpp has the same 72 in kBesideText, so the
        // measured height fits only while both agree.
        padding.left = showAvatar ? 72 : 10;
        group->SetPadding(padding);
    }
    // An input row needs no more than avatar and padding; its comment has no text to show.
    if (isInput) return;

    // Beside an avatar the name gets a line of its own, otherwise the text follows it after a
    // space.
    const CommentLine line(*sender, showAvatar);
    // Tested first because such a row has a "Text" as well, which would otherwise get name and
    // text together.
    if (row.Find("Name")) {
        SetPlainText(row, "Name", ShortName(*sender, 100));
        ShowPart(row, "Name", !sender->Name().empty());
        OnTap(row, "Name", openProfile);
        SetPlainText(row, "Text", commentData->text);
    } else if (const auto field = row.Find("TextInput")) {
        FillShortText(*field, commentData, line, std::move(showCommentsAction));
    } else if (Label* text = Part<Label>(row, "Text")) {
        ShowMarkup(*text, line.Whole(commentData->text));
        if (!sender->Name().empty()) OnTap(row, "Text", openProfile);
    }
}

void CommentsPopup::InitInputComment(SceneObject& row, std::function<void()> onInputDone, Image* sendButton,
                                     bool showBorder, bool enablePadding) {
    // A comment without a text, made only to carry the current user to the avatar code.
    InitCommentTemplate(Make<CommentInfo>(UserProfile::Current().UserTopInfo()), row, true, enablePadding, true);
    InputField* input = row.GetBelow<InputField>();
    if (!input) return;
    input->SetCharacterLimit(SocialApi::MaxCommentLength);
    if (Label* placeholder = input->Placeholder()) placeholder->SetText(I18n::Translate("#AddComment"));
    if (Image* border = input->Owner().Get<Image>()) border->SetOutline(showBorder ? 1 : 0, Colors::kHairline);

    // A card fills its row again and again: each filling takes the place of the one before.
    struct Listening final : Component {
        Subscription changed, submitted;
    };
    // Filling the row again finds the same component, and assigning to its fields ends the earlier
    // subscriptions. If they piled up, a row filled three times would run `onInputDone` three
    // times for one Return.
    auto* listening = input->Owner().GetOrAdd<Listening>();
    const auto showSend = [icon = WeakRef(sendButton)](const std::string& text) {
        if (icon) GuiUtils::SetIcon(*icon, text.empty() ? "send_disable@2x.png" : "send@2x.png");
    };
    // Changed only tells of later input, so the icon is set once for what the field already holds.
    showSend(input->Text());
    listening->changed = input->Changed.Subscribe(showSend);
    listening->submitted = input->Submitted.Subscribe([onInputDone](const std::string&) {
        if (onInputDone) onInputDone();
    });
}

}  // namespace app
