#pragma once

#include "service/Call.h"

namespace backend {

// So that a text stands in a page, or in one of its attributes, as that text.
std::string HtmlEscaped(std::string_view text);
// A page for a browser in the application's look. `title` is a text, `content` is markup.
Answer Page(const std::string& title, const std::string& content);

}  // namespace backend
