/*
 * Makes captions from computed keys and gives their text, translated for keys and only prepared by
 * I18n::Drawn otherwise.
 */
#include "document/core/Caption.h"

#include "document/core/I18n.h"

namespace document {

Caption Caption::Key(std::string key) {
    Caption caption;
    caption.text_ = std::move(key);
    caption.isKey_ = true;
    return caption;
}

std::string Caption::Text() const { return isKey_ ? I18n::Translate(text_) : I18n::Drawn(text_); }

}  // namespace document
