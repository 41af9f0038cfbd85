#pragma once

#include "app/ui/popups/NotificationPrompt.h"

namespace app {

// A step of the survey. `skipped` runs when it goes without an answer: by its close button, or a swipe.
class SurveyPrompt : public NotificationPrompt {
public:
    SurveyPrompt(std::string question, std::vector<std::string> buttons, Answer answer, std::function<void()> skipped)
        : NotificationPrompt(std::move(question), std::move(buttons), true, std::move(answer), {}),
          skipped_(std::move(skipped)) {}

private:
    bool HidesOnSwipe() const override { return true; }
    void Gone() override { skipped_(); }

    std::function<void()> skipped_;
};

// Answers "1" to "5".
class AskPreferencesScale final : public SurveyPrompt {
public:
    using SurveyPrompt::SurveyPrompt;
    static void Show(const std::string& question, Answer answer, std::function<void()> skipped);

private:
    std::string GetTemplateName() const override { return "Dialogs/AskPreferencesScale"; }
};

// Answers what was typed.
class AskPreferencesReason final : public SurveyPrompt {
public:
    using SurveyPrompt::SurveyPrompt;
    static void Show(const std::string& question, Answer answer, std::function<void()> skipped);

private:
    std::string GetTemplateName() const override { return "Dialogs/AskPreferencesReason"; }
    void SubscribeButtons(SceneObject& panel) override;
};

}  // namespace app
