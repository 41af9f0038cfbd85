#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// Switches somebody else's text between their wording and a machine translation into the interface's language. Its
// owner gets the text to show after each switch. A translation is asked for once; one that failed, again at the next
// tap.
class TranslateTextCommand final : public Command, public ICaptionCommand {
public:
    using Show = std::function<void(const std::string& text)>;

    // `originalLangCode`: "auto" when it isn't known.
    TranslateTextCommand(const std::string& originalText, std::string originalLangCode, Show onTranslate);

    bool Visible() const override;
    bool Enabled() const override { return IsEnabled() && Command::Enabled(); }
    // Not while it waits for the translation.
    bool IsEnabled() const { return !isProcess_; }
    document::Caption Caption() const override;
    void Click() override;

    // What is shown now.
    const std::string& GetText() const { return isTranslated_ ? translatedText_ : originalText_; }
    // Back to the original, which is this one now. An empty text changes nothing.
    void UpdateOriginText(const std::string& text);
    void SetOnTranslateAction(Show onTranslate) { onTranslate_ = std::move(onTranslate); }

private:
    void Take(const std::string& original, const std::string& translation);
    void Deliver() const;

    std::string originalText_, originalLangCode_, translatedText_;
    bool isProcess_ = false, isTranslated_ = false;
    Show onTranslate_;
};

}  // namespace app
