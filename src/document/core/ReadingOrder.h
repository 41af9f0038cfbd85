#pragma once

#include <string>

namespace document {

// A text from I18n as other programs and file names want it: Arabic and Hebrew in the order in which they are read.
std::string ToReadingOrder(const std::string& drawn);

}  // namespace document
