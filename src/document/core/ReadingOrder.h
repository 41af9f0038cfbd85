#pragma once

#include <string>
#include <vector>

namespace document {

// A text from I18n as other programs and file names want it: Arabic and Hebrew in the order in which they are read.
std::string ToReadingOrder(const std::string& drawn);

// Texts from I18n one behind the other as they are read, ready to be drawn; empty ones are left out.
std::string JoinInReadingOrder(const std::vector<std::string>& drawn, const std::string& separator);

// A key's text as a person would type it, to be compared with what they did type.
std::string AsTyped(const std::string& key);

}  // namespace document
