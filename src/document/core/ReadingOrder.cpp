#include "document/core/ReadingOrder.h"

#include "document/core/I18n.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

// ToReadingOrder stands in TranslationModel.cpp, with the record of what was drawn.

std::string JoinInReadingOrder(const std::vector<std::string>& drawn, const std::string& separator) {
    std::vector<std::string> texts;
    for (const std::string& text : drawn)
        if (!text.empty()) texts.push_back(ToReadingOrder(text));
    return I18n::Drawn(Join(texts, separator));
}

std::string AsTyped(const std::string& key) {
    // A Turkish capital I with a dot would keep that dot on top of its own.
    return ToLower(Replaced(ToReadingOrder(I18n::Translate(key)), "İ", "i"));
}

}  // namespace document
