#pragma once

#include "document/core/TranslationModel.h"
#include "service/Call.h"

namespace backend {

// So that a text stands in a page, or in one of its attributes, as that text.
std::string HtmlEscaped(std::string_view text);
// What pages say, in the interface's language that the call's "lang" names.
class PageTexts {
public:
    explicit PageTexts(const Call& call);
    std::string operator()(const std::string& key, const std::vector<std::string>& arguments = {}) const;

private:
    document::TranslationTable texts_;
};

// A page for a browser in the application's look. `title` is a text, `content` is markup.
Answer Page(const std::string& title, const std::string& content);

}  // namespace backend
