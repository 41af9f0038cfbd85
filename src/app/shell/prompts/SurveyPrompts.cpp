/*
 * Opens the survey's two kinds of dialog and passes on what was picked or typed. Both Show methods
 * build a prompt and open it; the one for a reason then swaps its button's answer for the field's
 * text.
 */
#include "app/shell/prompts/SurveyPrompts.h"

#include "document/core/I18n.h"
#include "engine/canvas/InputField.h"

namespace app {

void AskPreferencesScale::Show(const std::string& question, Answer answer, std::function<void()> skipped) {
    const std::vector<std::string> scores{"1", "2", "3", "4", "5"};
    Make<AskPreferencesScale>(question, scores, std::move(answer), std::move(skipped))->Open();
}

void AskPreferencesReason::Show(const std::string& question, Answer answer, std::function<void()> skipped) {
    const std::vector<std::string> submit{document::I18n::Translate("Submit")};
    Make<AskPreferencesReason>(question, submit, std::move(answer), std::move(skipped))->Open();
}

void AskPreferencesReason::SubscribeButtons(SceneObject& panel) {
    // The field is gone when the answer is given.
    const auto typed = std::make_shared<std::string>();
    if (auto* field = panel.GetBelow<InputField>())
        field->Changed.Subscribe(*field, [typed](const std::string& text) { *typed = text; });
    // The capture keeps the former onClick_ before it is replaced. The button's own caption is
    // dropped; with nothing typed, or no field, the answer is empty.
    onClick_ = [typed, answer = onClick_](const std::string&) { answer(*typed); };
    options_.activeButton = 1;
    SurveyPrompt::SubscribeButtons(panel);
}

}  // namespace app
