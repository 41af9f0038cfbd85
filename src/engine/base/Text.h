#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8. Lengths, positions and cases count characters (code points), never bytes.
namespace engine {

std::u32string ToCharacters(std::string_view text);
std::string FromCharacters(std::u32string_view characters);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units);
// Bytes that are no UTF-8 become U+FFFD.
std::string MakeValidUtf8(std::string_view bytes);

int CharacterCount(std::string_view text);
// `count` characters from `start`; -1 means all the rest. What lies outside the text is left out.
std::string Characters(std::string_view text, int start, int count = -1);
std::string Reversed(std::string_view text);

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
std::string UpperFirst(std::string_view text);
bool EqualIgnoringCase(std::string_view a, std::string_view b);
bool ContainsIgnoringCase(std::string_view text, std::string_view part);
inline bool Contains(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

// Without the blanks (also the non-breaking ones) at both ends.
std::string Trimmed(std::string_view text);
bool IsBlank(std::string_view text);
std::vector<std::string> Split(std::string_view text, std::string_view separator, bool keepEmpty = true);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replaced(std::string_view text, std::string_view what, std::string_view with);
// "{0}", "{1}", ... become the arguments; anything else stays as it stands.
std::string Filled(std::string_view pattern, const std::vector<std::string>& arguments);

// Everything but letters, digits and -_.~ becomes %XX.
std::string UriEscaped(std::string_view text);
// "+" is a blank.
std::string UriUnescaped(std::string_view text);

std::string Md5Hex(std::string_view bytes);
std::string Sha256Hex(std::string_view bytes);
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);

}  // namespace engine
