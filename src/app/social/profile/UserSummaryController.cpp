/*
 * Shows the text about a person and picks the form by whose it is: an input field for the user's
 * own, a shortened single line with buttons for anybody else's. Edits go from the field's
 * EditEnded to Save and on to the profile, while translations come back through OnTranslate.
 * SetText is the common way to the screen; it also voids the measurement from which LateStep
 * decides between the buttons for more and for translating.
 */
#include "app/social/profile/UserSummaryController.h"

#include "app/server/account/UserProfile.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/InputField.h"

namespace app {

using document::I18n;
using namespace social;

namespace {

constexpr float kTranslateButton = 110;  // the room that it needs beside the text

}  // namespace

UserSummaryController* UserSummaryController::Create(SceneObject& parent, const std::string& placeholderKey,
                                                     const Ref<UserTopInfo>& user) {
    auto* summary = parent.Find("Desc")->Add<UserSummaryController>();
    // This has to come before Start, which reads `user_` for the text and for whose it is.
    summary->user_ = UserTopInfo::FixCurrent(user);
    summary->Start(placeholderKey);
    return summary;
}

void UserSummaryController::Start(const std::string& placeholderKey) {
    const bool isOwn = user_->IsCurrent();
    translate_ = Make<TranslateTextCommand>(user_->about, "auto", [self = WeakRef(this)](const std::string& text) {
        if (self) self->OnTranslate(text);
    });
    InputField& input = *Owner().GetBelow<InputField>();
    input.SetCharacterLimit(CharacterLimit);
    input.Placeholder()->SetText(I18n::Translate(placeholderKey));
    input.EditEnded.Subscribe(*this, [this](const std::string& text) { Save(text); });
    input.Owner().SetActive(isOwn);
    ShowPart(Owner(), "TruncatedText", !isOwn);
    if (!isOwn) AddButtons();
    SetText(user_->about);
    UserProfile::UserIdChanged.Subscribe(*this, [this] { Owner().SetActive(!user_->IsCurrentUnsigned()); });
}

// At most one of the two buttons is visible: the one for more while the text doesn't fit, the one
// for translating when it does. A text that is too long is translated from the box instead. Both
// ask about the stored text, so a blank one has neither.
void UserSummaryController::AddButtons() {
    const auto more = Make<CustomActionCommand>([this] { ShowMore(); }, "ShowAbout");
    more->visibilityCommand = Make<VisibilityCommand>([this] { return HasText() && canShowMore_; });
    translate_->visibilityCommand =
        Make<VisibilityCommand>([self = WeakRef(this)] { return self && self->HasText() && !self->canShowMore_; });
    auto& buttons = ToolbarCanvasController::Create(Owner());
    buttons.AddButton(Make<ToolbarButton>(more, "#ShowMore", "", "Social/text-button"));
    buttons.AddButton(Make<ToolbarButton>(translate_, "", "", "Social/text-button"));
}

bool UserSummaryController::HasText() const { return !IsBlank(user_->about); }

void UserSummaryController::SetText(const std::string& text) {
    // The blank that stands for no text is shown as an empty field, which lets the placeholder
    // appear.
    const std::string shown = text == EmptyAbout ? "" : text;
    Owner().GetBelow<InputField>()->SetText(shown);
    SetPlainText(Owner(), "TruncatedText", Replaced(Characters(shown, 0, 500), "\n", " "));
    Owner().SetActive(true);
    // No measured width is 0, so the next LateStep measures the new text even though the width is
    // the same.
    measuredAt_ = 0;
}

// Measures again only when the width has changed or SetText has put it back to 0. With a width of
// 300 and translation supported, 300 - 110 leaves 190, so a text 200 wide gets the button for
// more; without translation it has all 300 and fits.
void UserSummaryController::LateStep() {
    const float width = Rectangle::Of(&Owner())->Width();
    if (std::exchange(measuredAt_, width) == width) return;
    const float room = width - (GoogleTranslateApi::Supported() ? kTranslateButton : 0);
    canShowMore_ = Part<Label>(Owner(), "TruncatedText")->PreferredWidth() > room;
}

void UserSummaryController::Destroyed() {
    // OnTranslate can't end the waiting popup once this component has gone, so it must be ended
    // here.
    if (isBoxWaiting_) PleaseWaitPopup::End();
}

void UserSummaryController::UpdateText(const std::string& text) {
    // While the field has the focus the whole update is dropped, the stored text included, so Save
    // still compares with the text from before.
    if (Owner().GetBelow<InputField>()->IsFocused()) return;
    user_->about = text;
    translate_->UpdateOriginText(text);
    SetText(text);
}

void UserSummaryController::Save(const std::string& text) {
    // Blanks at the ends don't count as a change. An empty field over a stored " " is equal too,
    // both being "" when trimmed, so nothing is sent.
    if (Trimmed(text) == Trimmed(user_->about)) return;
    user_->about = text.empty() ? EmptyAbout : text;
    UserProfile::Current().SetAboutText(user_->about);
}

void UserSummaryController::ShowMore() {
    DialogParameters box;
    box.isVertical = true;
    box.title = I18n::Drawn(ShortName(*user_, 60));
    box.text = I18n::Drawn(Characters(translate_->GetText(), 0, 1000));
    box.cancelButton = DialogButton("Done");
    if (translate_->IsEnabled() && GoogleTranslateApi::Supported())
        box.buttons.emplace_back(translate_->Caption(), [self = WeakRef(this)] {
            if (!self) return;
            PleaseWaitPopup::Begin(true);
            // Set before the click, so that even an answer that comes at once finds it and opens
            // the box again.
            self->isBoxWaiting_ = true;
            self->translate_->Click();
        });
    MessageBox::Show(std::move(box));
}

void UserSummaryController::OnTranslate(const std::string& text) {
    SetText(text);
    // A translation asked for by the button in the line ends here. One asked for in the box clears
    // the flag, ends the waiting and shows the box anew, now with the command's current text.
    if (!std::exchange(isBoxWaiting_, false)) return;
    PleaseWaitPopup::End();
    ShowMore();
}

}  // namespace app
