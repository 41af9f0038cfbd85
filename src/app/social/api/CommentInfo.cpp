/*
 * Makes the translation command on demand and keeps it; after Dispose, the next
 * GetTranslateCommand builds a new one from the current text.
 */
#include "app/social/api/CommentInfo.h"

namespace app {

const Ref<TranslateTextCommand>& CommentInfo::GetTranslateCommand(TranslateTextCommand::Show onTranslate) {
    if (!translateCommand_) translateCommand_ = Make<TranslateTextCommand>(text, lang, std::move(onTranslate));
    return translateCommand_;
}

void CommentInfo::Dispose() {
    if (translateCommand_) std::exchange(translateCommand_, nullptr)->Dispose();
}

}  // namespace app
