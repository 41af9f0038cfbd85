/*
 * Converts, measures, cuts, compares and encodes UTF-8 text without keeping any state. Work that
 * counts characters steps from one code point to the next, while splitting, joining and replacing
 * search plain bytes. Case and blank handling take a short path when the text is pure ASCII and
 * otherwise go through ICU, so both paths must agree on what they return. Hashes and Base64 come
 * from OpenSSL and treat their input as raw bytes.
 */
#include "engine/base/Text.h"

#include <openssl/evp.h>
#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/utf8.h>

#include <algorithm>

namespace engine {

namespace {

icu::UnicodeString Unicode(std::string_view text) {
    // ICU puts U+FFFD in place of ill-formed sequences here, which is all that MakeValidUtf8
    // relies on.
    return icu::UnicodeString::fromUTF8(icu::StringPiece(text.data(), int32_t(text.size())));
}

std::string Utf8(const icu::UnicodeString& text) {
    std::string result;
    text.toUTF8String(result);
    return result;
}

// Most texts are plain English; those need no tables.
bool IsAscii(std::string_view text) {
    // Every byte of a multi-byte UTF-8 sequence has its top bit set, so one mask is enough,
    // whether char is signed or not. Empty text counts as ASCII.
    return std::none_of(text.begin(), text.end(), [](char c) { return c & 0x80; });
}

char AsciiLower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }

// Where the character after the one at `position` begins.
size_t Next(std::string_view text, size_t position) {
    // `position` must lie inside the text, since the macro reads that byte unasked. It moves on by
    // at least one byte even in ill-formed text, so loops built on this end.
    int32_t next = int32_t(position);
    U8_FWD_1(text.data(), next, int32_t(text.size()));
    return size_t(next);
}

template <class Change>
std::string ChangeFirst(std::string_view text, Change change) {
    if (text.empty()) return {};
    // The first character may take several bytes and may change its length: "ßa" is cut after two
    // bytes and becomes "SSa" with ToUpper.
    const size_t second = Next(text, 0);
    return change(text.substr(0, second)) + std::string(text.substr(second));
}

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, kind, nullptr);
    std::string hex;
    for (unsigned int i = 0; i < size; i++) {
        // High half first, so the byte 0xAF gives "af" and a 16-byte digest gives 32 digits.
        hex += "0123456789abcdef"[digest[i] >> 4];
        hex += "0123456789abcdef"[digest[i] & 15];
    }
    return hex;
}

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

}  // namespace

std::u32string ToCharacters(std::string_view text) {
    std::u32string characters;
    for (int32_t i = 0; i < int32_t(text.size());) {
        UChar32 character;
        // The macro advances `i` itself, hence the loop header without a step. An ill-formed
        // sequence yields U+FFFD.
        U8_NEXT_OR_FFFD(text.data(), i, int32_t(text.size()), character);
        characters += char32_t(character);
    }
    return characters;
}

std::string FromCharacters(std::u32string_view characters) {
    return Utf8(
        icu::UnicodeString::fromUTF32(reinterpret_cast<const UChar32*>(characters.data()), int32_t(characters.size())));
}

std::u16string ToUtf16(std::string_view text) {
    const auto unicode = Unicode(text);
    // The buffer need not end with a zero, so the length goes along.
    return {unicode.getBuffer(), size_t(unicode.length())};
}

std::string FromUtf16(std::u16string_view units) {
    return Utf8(icu::UnicodeString(units.data(), int32_t(units.size())));
}

std::string MakeValidUtf8(std::string_view bytes) { return Utf8(Unicode(bytes)); }

int CharacterCount(std::string_view text) {
    int count = 0;
    for (size_t i = 0; i < text.size(); i = Next(text, i)) ++count;
    return count;
}

std::string Characters(std::string_view text, int start, int count) {
    size_t from = 0;
    // A negative start acts like 0, and a start past the end leaves `from` at the end, which gives
    // an empty result. For "aéb" with start 1 and count 1, `from` is 1 and `to` becomes 3, as é
    // takes two bytes.
    for (; start > 0 && from < text.size(); --start) from = Next(text, from);
    if (count < 0) return std::string(text.substr(from));
    size_t to = from;
    for (; count > 0 && to < text.size(); --count) to = Next(text, to);
    return std::string(text.substr(from, to - from));
}

std::string Reversed(std::string_view text) {
    // Turning the bytes around would tear multi-byte characters apart. Code points stay whole, but
    // a combining mark ends up before its letter.
    auto characters = ToCharacters(text);
    std::reverse(characters.begin(), characters.end());
    return FromCharacters(characters);
}

std::string ToUpper(std::string_view text) {
    // The root locale keeps the result independent of the device's language; under Turkish rules
    // "i" would become a dotted capital.
    if (!IsAscii(text)) return Utf8(Unicode(text).toUpper(icu::Locale::getRoot()));
    std::string upper(text);
    for (char& c : upper) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
    return upper;
}
std::string ToLower(std::string_view text) {
    if (!IsAscii(text)) return Utf8(Unicode(text).toLower(icu::Locale::getRoot()));
    std::string lower(text);
    std::transform(text.begin(), text.end(), lower.begin(), AsciiLower);
    return lower;
}
std::string UpperFirst(std::string_view text) { return ChangeFirst(text, ToUpper); }

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    if (IsAscii(a) && IsAscii(b))
        return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                          [](char x, char y) { return AsciiLower(x) == AsciiLower(y); });
    // Folding can change lengths, so "STRASSE" equals "straße". One non-ASCII side is enough to
    // need it: the Kelvin sign equals "k".
    return Unicode(a).caseCompare(Unicode(b), U_FOLD_CASE_DEFAULT) == 0;
}

bool ContainsIgnoringCase(std::string_view text, std::string_view part) {
    if (IsAscii(text) && IsAscii(part)) {
        const auto isSame = [](char a, char b) { return AsciiLower(a) == AsciiLower(b); };
        // An empty part is contained in any text. It is asked for separately because in an empty
        // text the search returns the end, which otherwise means not found.
        return part.empty() || std::search(text.begin(), text.end(), part.begin(), part.end(), isSame) != text.end();
    }
    return Unicode(text).foldCase().indexOf(Unicode(part).foldCase()) >= 0 || part.empty();
}

std::string Trimmed(std::string_view text) {
    if (IsAscii(text)) {
        constexpr std::string_view kBlanks = " \t\n\v\f\r";
        const size_t begin = std::min(text.size(), text.find_first_not_of(kBlanks));
        // In " ab " the first kept position is 1 and the last 2, so the length is 2 + 1 - 1 = 2.
        // With blanks only, `begin` is the size, and npos + 1 wraps to 0; the substring at the end
        // is empty whatever the length.
        return std::string(text.substr(begin, text.find_last_not_of(kBlanks) + 1 - begin));
    }
    auto characters = ToCharacters(text);
    // U+FEFF has no White_Space property in Unicode, so it is named here.
    const auto isBlank = [](char32_t c) { return u_isUWhiteSpace(UChar32(c)) || c == 0xFEFF; };
    const auto begin = std::find_if_not(characters.begin(), characters.end(), isBlank);
    // The backward search stops at `begin`, so text of blanks only gives an empty range instead of
    // a reversed one.
    const auto end = std::find_if_not(characters.rbegin(), std::make_reverse_iterator(begin), isBlank).base();
    return FromCharacters({begin, end});
}

bool IsBlank(std::string_view text) { return Trimmed(text).empty(); }

std::vector<std::string> Split(std::string_view text, std::string_view separator, bool keepEmpty) {
    std::vector<std::string> parts;
    const auto add = [&](std::string_view part) {
        if (keepEmpty || !part.empty()) parts.emplace_back(part);
    };
    size_t from = 0;
    // An empty separator skips the loop and leaves the whole text as one part. "a,,b" gives "a",
    // "" and "b", or just "a" and "b" without keepEmpty.
    for (size_t at; !separator.empty() && (at = text.find(separator, from)) != std::string_view::npos;
         from = at + separator.size())
        add(text.substr(from, at - from));
    add(text.substr(from));
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string joined;
    for (size_t i = 0; i < parts.size(); i++) {
        if (i) joined += separator;
        joined += parts[i];
    }
    return joined;
}

std::string Replaced(std::string_view text, std::string_view what, std::string_view with) {
    // An empty `what` would be found at `from` again and again without moving on.
    if (what.empty()) return std::string(text);
    std::string result;
    size_t from = 0;
    for (size_t at; (at = text.find(what, from)) != std::string_view::npos; from = at + what.size()) {
        result += text.substr(from, at - from);
        result += with;
    }
    return result += text.substr(from);
}

std::string Filled(std::string_view pattern, const std::vector<std::string>& arguments) {
    std::string result;
    for (size_t i = 0; i < pattern.size();) {
        const size_t close = pattern[i] == '{' ? pattern.find('}', i) : std::string_view::npos;
        const std::string_view number = close == std::string_view::npos ? "" : pattern.substr(i + 1, close - i - 1);
        // At most three digits, so std::stoi can't overflow.
        const bool isNumber = !number.empty() && number.size() < 4 &&
                              std::all_of(number.begin(), number.end(), [](char c) { return c >= '0' && c <= '9'; });
        // arguments.size() stands for "no placeholder"; it fails the test below just as a number
        // without an argument does.
        const size_t index = isNumber ? size_t(std::stoi(std::string(number))) : arguments.size();
        if (index < arguments.size()) {
            result += arguments[index];
            i = close + 1;
        } else {
            // Only the brace itself is copied, so a placeholder right behind it is still found:
            // "{{0}" with "x" becomes "{x". Inserted arguments are not searched again.
            result += pattern[i++];
        }
    }
    return result;
}

std::string UriEscaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        const bool stays = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                           std::string_view("-_.~").find(c) != std::string_view::npos;
        // Escaping goes byte by byte, so "é" becomes "%C3%A9". The cast to uint8_t keeps bytes
        // above 127 from giving a negative index.
        if (stays) escaped += c;
        else (escaped += '%') += {"0123456789ABCDEF"[uint8_t(c) >> 4], "0123456789ABCDEF"[uint8_t(c) & 15]};
    }
    return escaped;
}

std::string UriUnescaped(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        // Both digits must lie within the text. "%41" becomes "A", while "%4" and "%zz" stay as
        // they are.
        const int high = i + 2 < text.size() && text[i] == '%' ? HexDigit(text[i + 1]) : -1;
        const int low = high >= 0 ? HexDigit(text[i + 2]) : -1;
        if (low >= 0) {
            plain += char(high * 16 + low);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    // Unescaped bytes can be anything, so they are made valid only once all are joined.
    return MakeValidUtf8(plain);
}

std::string Md5Hex(std::string_view bytes) { return Digest(EVP_md5(), bytes); }
std::string Sha256Hex(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }

std::string ToBase64(std::string_view bytes) {
    // Four characters for each started group of three bytes, and one for the zero that
    // EVP_EncodeBlock appends. Four bytes need 9; the resize then drops the zero and leaves 8.
    std::string text(4 * ((bytes.size() + 2) / 3) + 1, '\0');
    text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                       reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()))));
    return text;
}

std::string FromBase64(std::string_view text) {
    const std::string trimmed = Trimmed(text);
    std::string bytes(trimmed.size() / 4 * 3 + 3, '\0');
    const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                     reinterpret_cast<const unsigned char*>(trimmed.data()), int(trimmed.size()));
    // Malformed input gives an empty result, the same as empty input does.
    if (size < 0) return {};
    // The decoder counts padding as zero bytes: "QQ==" reports 3, of which 2 are cut off, leaving
    // "A".
    const size_t padding = trimmed.ends_with("==") ? 2 : trimmed.ends_with("=") ? 1 : 0;
    bytes.resize(size_t(size) - std::min(padding, size_t(size)));
    return bytes;
}

}  // namespace engine
