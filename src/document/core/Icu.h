#pragma once

#include <unicode/locid.h>
#include <unicode/unistr.h>

#include <string>

// To and from the library of cultures.
namespace document {

inline icu::Locale ToLocale(const std::string& name) {
    UErrorCode status = U_ZERO_ERROR;
    icu::Locale locale = icu::Locale::forLanguageTag(name, status);
    locale.setUnicodeKeywordValue("nu", "latn", status);  // the same digits as everywhere in the interface
    return locale;
}

inline std::string ToUtf8(const icu::UnicodeString& text) {
    std::string utf8;
    text.toUTF8String(utf8);
    return utf8;
}

}  // namespace document
