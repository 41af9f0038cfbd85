/*
 * Keeps an original, its translation and a flag for which of them is shown. Click flips the flag
 * if a translation is held; otherwise it starts a request whose answer arrives in Take. Both ways
 * end in Deliver, which gives the owner the current text.
 */
#include "app/social/api/TranslateTextCommand.h"

#include "app/server/services/GoogleTranslateApi.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"

namespace app {

using document::I18n;

TranslateTextCommand::TranslateTextCommand(const std::string& originalText, std::string originalLangCode,
                                           Show onTranslate)
    : originalText_(Trimmed(originalText)),
      originalLangCode_(std::move(originalLangCode)),
      onTranslate_(std::move(onTranslate)) {}

bool TranslateTextCommand::Visible() const {
    // A translation already held keeps the command visible even where the service isn't supported,
    // so the person can still switch back.
    return Command::Visible() && !originalText_.empty() && originalLangCode_ != I18n::LanguageCodeUI() &&
           (!translatedText_.empty() || GoogleTranslateApi::Supported()) && originalLangCode_ != I18n::LanguageCode();
}

document::Caption TranslateTextCommand::Caption() const {
    return isProcess_ ? "#Loading" : isTranslated_ ? "#ToOriginal" : "#Translate";
}

void TranslateTextCommand::Click() {
    if (isProcess_) return;
    if (!translatedText_.empty()) {
        isTranslated_ = !isTranslated_;
        return Deliver();
    }
    isProcess_ = true;
    // The weak reference lets the command go away before the answer comes.
    GoogleTranslateApi::Translate(originalText_, "auto", I18n::LanguageCodeUI(),
                                  [self = WeakRef(this), original = originalText_](const std::string& translation) {
                                      if (self) self->Take(original, translation);
                                  });
}

// The service answers with the original when it can't translate.
void TranslateTextCommand::Take(const std::string& original, const std::string& translation) {
    isProcess_ = false;
    // If UpdateOriginText replaced the text meanwhile, the late translation is dropped and the new
    // original is delivered.
    isTranslated_ = original == originalText_ && !translation.empty() && translation != original;
    if (isTranslated_) translatedText_ = translation;
    Deliver();
}

void TranslateTextCommand::Deliver() const {
    // The callback and the text are copied first, since the callback may replace either.
    if (const Show show = onTranslate_; show && !IsDisposed()) show(std::string(GetText()));
}

void TranslateTextCommand::UpdateOriginText(const std::string& text) {
    if (text.empty()) return;
    originalText_ = Trimmed(text);
    translatedText_.clear();
    isTranslated_ = false;
}

}  // namespace app
