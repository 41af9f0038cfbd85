/*
 * Asks the questions about a room and carries out the answers. StartHint puts the question into
 * the ChatPrompt, and its buttons call OnYes, OnNo or OnSkipAll on the same hint. An answer is
 * logged first. Then a yes to an active hint runs the subclass's YesFunc, and OnSkip either moves
 * TutorialActions on to the next question or takes the panel away. The session's skipAllHints flag
 * links them all: SkipFunc sets it, and IsActive is false from then on.
 */
#include "app/onboarding/hints/CatalogPromptHints.h"

#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/furniture/drag/FurnitureDrag.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/walls/WallSideController.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/flow/SuggestPraiseController.h"
#include "app/onboarding/flow/TutorialActions.h"
#include "app/onboarding/hints/ChatPrompt.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// Without a session there is nothing to mark, and the call does nothing.
void SkipFunc() {
    if (SessionInfo* session = EditorHelper::Session()) session->skipAllHints = true;
}

// The command is made for this one click, so it is disposed of right after it. An empty reference
// is passed over, which lets a GetCommand return none.
void ClickOnce(const Ref<Command>& command) {
    if (!command) return;
    command->Click();
    command->Dispose();
}

// Within a sentence.
std::string CaptionOf(const RoomTypeInfo::RoomFurnitureInfo& furniture) {
    // German writes nouns with a capital within a sentence too, and Chinese and the right-to-left
    // scripts have no capitals to lower, so these titles stay as they are.
    const std::string title = I18n::Translate(furniture.title), language = I18n::LanguageCodeUI();
    if (language == "de" || Contains(language, "zh") || I18n::IsRtl()) return title;
    std::string text;
    for (const std::string& word : Split(title, " ")) {
        if (!text.empty()) text += " ";
        std::vector<std::string> parts = Split(word, "-");
        // Hyphenated parts are judged one by one: "Corner TV-Stand" becomes "corner TV-stand". A
        // single letter such as "A" equals its own upper case and would pass for an abbreviation,
        // hence the test of its length.
        for (std::string& part : parts)
            if (CharacterCount(part) == 1 || part != ToUpper(part)) part = ToLower(part);  // "TV" stays
        text += Join(parts, "-");
    }
    return text;
}

}  // namespace

// ---- BaseCatalogPromptHint ---------------------------------------------------------------------------------------

bool BaseCatalogPromptHint::IsActive() {
    // IsLoaded has to come first, since the session is dereferenced without a test of its own.
    return EditorHelper::IsLoaded() && !EditorHelper::Session()->skipAllHints && EditorHelper::Is3D();
}

void BaseCatalogPromptHint::StartHint() {
    if (!EditorHelper::IsLoaded()) return;
    BaseOnboardingFlowItem::StartHint();
    ShowPrompt();
}

// Leaves the panel alone: OnSkip disposes of it, or the next question refills it.
void BaseCatalogPromptHint::EndHint() { isActiveState_.reset(); }

void BaseCatalogPromptHint::ShowPrompt() { ShowPrompt(false); }

void BaseCatalogPromptHint::ShowPrompt(bool isSingle) {
    // Makes a button that calls one of the three answers. The function holds a reference to the
    // hint, so the hint lives as long as the button can be pressed.
    const auto button = [self = Ref(this)](const Caption& caption, void (BaseCatalogPromptHint::*answer)()) {
        return DialogButton(caption, [self, answer] {
            Input::SkipSecondPress();  // it isn't meant for the next question, or the wall behind
            // An answer can bring up the next question, and ChatPrompt::Show then clears the
            // subscription that holds this very function. The second reference keeps the hint
            // alive until the answer is through.
            if (const auto hint = self) (hint.Get()->*answer)();
        });
    };
    ChatPrompt::Show({.title = GetTitle(),
                      .buttons = {button(yesButton_, &BaseCatalogPromptHint::OnYes),
                                  button(isSingle ? "Skip" : "#Skip", &BaseCatalogPromptHint::OnNo),
                                  button("#SkipAll", &BaseCatalogPromptHint::OnSkipAll)}},
                     isSingle);
}

void BaseCatalogPromptHint::Log(const char* answer) const {
    // With no room in view the event goes out with an empty room type.
    const auto room = EditorHelper::ViewedRoom();
    AppAnalytics::LogEvent(room ? room->RoomType() : "", ClassName(*this), Concat(answer, " ", promptTitleKey));
}

void BaseCatalogPromptHint::OnYes() {
    Log("Add");
    // The view may have changed since the question was asked. Such a yes opens nothing, stops
    // further hints and ends the list.
    if (!IsActive()) return SkipFunc(), OnSkip(true, false);
    if (FastSkipYesFunc()) return YesFunc(), OnSkip(ChatPrompt::IsLastItem(), false);
    // Hidden, not disposed of, so the next question finds the same panel.
    ChatPrompt::Hide();
    YesFunc();
    if (ChatPrompt::IsLastItem()) return OnSkip(true, false), SkipFunc();
    // Unlike OnSkip, this moves the position on without starting the next hint, which would bring
    // the panel back over what yes has just opened.
    TutorialActions::MoveNext();
    OnboardingFlowController::ShowRoom3DHint(true);
}

void BaseCatalogPromptHint::OnNo() {
    Log("Skip");
    // The flag is set and IsLastItem read again before OnSkip, because MoveNext in there changes
    // the index both depend on.
    if (ChatPrompt::IsLastItem()) SkipFunc();
    OnSkip(ChatPrompt::IsLastItem(), false);
}

void BaseCatalogPromptHint::OnSkipAll() {
    Log("SkipAll");
    SkipFunc();
    // Ends the list wherever it stands, without the congratulations.
    OnSkip(true, true);
}

void BaseCatalogPromptHint::OnSkip(bool isLastItem, bool isSkipAll) {
    // The hint is ended before MoveNext makes another one current.
    EndHint();
    if (!isLastItem) return TutorialActions::MoveNext(), TutorialActions::StartCurrentHint();
    ChatPrompt::Dispose();
    if (!isSkipAll) OnboardingFlowController::ShowCongratsAfterWizard();
}

// ---- Furniture ---------------------------------------------------------------------------------------------------

AddFurniturePromptHint::AddFurniturePromptHint(const RoomTypeInfo::RoomFurnitureInfo& furnitureInfo)
    : BaseCatalogPromptHint(furnitureInfo.category, I18n::Translate("#AddFurnitureButton", {CaptionOf(furnitureInfo)})),
      caption_(CaptionOf(furnitureInfo)) {}

Caption AddFurniturePromptHint::GetTitle() const { return I18n::Translate("#AskForAddFurniture", {caption_}); }

void AddFurniturePromptHint::YesFunc() {
    // The catalog is opened on a different category here, while usage events keep the question's
    // own key.
    const std::string category = promptTitleKey == "All sofas" ? "Sofas, Armchairs" : promptTitleKey;
    ClickOnce(Make<AddFurniture>(category, SortType::PriceLow, true));
    if (!AppSettingsController::AppSettingsData().praiseUser) return;
    // The count is taken now and compared when the next drag ends: 3 before and 4 after brings
    // praise, 3 and 3 doesn't. Either way the subscription ends with that first drag.
    dragging_ = FurnitureDrag::Ended.Subscribe([this, before = Settings::AddedFurnitureCount()](auto&, bool) {
        if (Settings::AddedFurnitureCount() != before) SuggestPraiseController::ShowPraise(true);
        dragging_.End();
    });
}

// ---- Finishes ----------------------------------------------------------------------------------------------------

void MaterialChangePromptHint::YesFunc() {
    const Ref<Command> command = getCommand_();
    // Set before the click, so that whatever the click starts already finds it.
    SuggestPraiseController::fromTutorial = true;
    ClickOnce(command);
}

WallChangePromptHint::WallChangePromptHint()
    : MaterialChangePromptHint("#AskForWallChange", "#WallChangeButton", [] {
          // Runs at the yes, not when the hint is built, so it sees the wall side being edited at
          // that moment. That side is selected before the command is made; with none, the
          // selection stays as it was.
          if (const WallSideController* face = EditingContext::EditingWallSide())
              EditorHelper::Selection()->Set(&face->Side());
          return Make<ReplaceColor<WallSide>>();
      }) {}

// ---- Somebody else's design --------------------------------------------------------------------------------------

void EditRoomSizeOnlineProjectHint::YesFunc() {
    if (EditorHelper::EditRoomModeMixedSupported()) ClickOnce(Make<BackTo2D>());
    else ClickOnce(Make<EditRoomModeSwitch>(true));
}

void EditRoomSizeOnlineProjectHint::OnYes() {
    Log("Add");
    // This question stands outside the list, so neither path moves TutorialActions, and an
    // inactive hint leaves it at the log entry.
    if (!IsActive()) return;
    ChatPrompt::Hide();
    YesFunc();
}

// If a list is waiting, its current hint is started without MoveNext, which would pass over it.
// Without a list, OnSkip disposes of the panel and shows the congratulations.
void EditRoomSizeOnlineProjectHint::OnNo() {
    Log("Skip");
    // It isn't one of the list, whose first question is still to come.
    if (TutorialActions::CurrentHint()) EndHint(), TutorialActions::StartCurrentHint();
    else OnSkip(true, false);
    OnboardingFlowController::ShowRoom3DHint(true);
}

}  // namespace app
