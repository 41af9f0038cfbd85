/*
 * Wraps PCRE2 for UTF-8 texts. The constructor compiles the pattern once; Find runs a single match
 * from a byte offset, FindAll repeats it along the text, and Replace stitches the result together
 * from the gaps between those matches.
 */
#include "engine/base/Regex.h"

// Must stand before the include: it makes the plain pcre2 names mean the 8-bit functions, so
// lengths and offsets are in bytes.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace engine {

namespace {

constexpr uint32_t kMatchLimit = 1'000'000;

std::string Message(int error) {
    PCRE2_UCHAR buffer[200];
    pcre2_get_error_message(error, buffer, sizeof buffer);
    return reinterpret_cast<const char*>(buffer);
}

}  // namespace

Regex::Regex(std::string_view pattern, int options) {
    // With the last flag, invalid UTF-8 in the text is something no match can contain, not an
    // error.
    uint32_t flags = PCRE2_UTF | PCRE2_UCP | PCRE2_MATCH_INVALID_UTF;
    if (options & IgnoreCase) flags |= PCRE2_CASELESS;
    if (options & MultiLine) flags |= PCRE2_MULTILINE;
    if (options & DotMatchesAll) flags |= PCRE2_DOTALL;
    int error = 0;
    PCRE2_SIZE offset = 0;
    auto* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern.data()), pattern.size(), flags, &error, &offset, nullptr);
    if (!code) {
        Log::Error(Concat("Regex: \"", pattern, "\" at ", offset, ": ", Message(error)));
        return;
    }
    // The result doesn't matter: without JIT code pcre2_match interprets the pattern.
    pcre2_jit_compile(code, PCRE2_JIT_COMPLETE);
    // Copies of a Regex share the compiled code, and the last one frees it.
    code_ = std::shared_ptr<void>(code, [](void* each) { pcre2_code_free(static_cast<pcre2_code*>(each)); });
}

std::optional<Regex::Match> Regex::Find(std::string_view text, size_t from) const {
    if (!code_ || from > text.size()) return {};
    const auto* code = static_cast<const pcre2_code*>(code_.get());
    const std::unique_ptr<pcre2_match_context, decltype(&pcre2_match_context_free)> context(
        pcre2_match_context_create(nullptr), pcre2_match_context_free);
    pcre2_set_match_limit(context.get(), kMatchLimit);
    const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> data(
        pcre2_match_data_create_from_pattern(code, nullptr), pcre2_match_data_free);
    // Gets the whole text and an offset, not a shortened text, so that \b, ^ and lookbehinds see
    // what stands before `from`.
    const int count = pcre2_match(code, reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), from, 0, data.get(), context.get());
    if (count < 0) {
        if (count != PCRE2_ERROR_NOMATCH) Log::Error("Regex: " + Message(count));
        return {};
    }
    const PCRE2_SIZE* ends = pcre2_get_ovector_pointer(data.get());
    Match match;
    match.position = ends[0];
    for (uint32_t i = 0; i < pcre2_get_ovector_count(data.get()); i++) {
        // The count is one more than the highest group that matched. For (a)|(b)|(c) on "b" it is
        // 3: group 1 is unset, group 3 lies beyond the count, and both are absent.
        if (int(i) >= count || ends[2 * i] == PCRE2_UNSET) match.groups.emplace_back();
        else match.groups.emplace_back(text.substr(ends[2 * i], ends[2 * i + 1] - ends[2 * i]));
    }
    return match;
}

std::vector<Regex::Match> Regex::FindAll(std::string_view text) const {
    std::vector<Match> matches;
    size_t from = 0;
    while (auto match = Find(text, from)) {
        from = match->position + match->Text().size();
        // An empty match would be found again at the same place forever. Bytes of the form
        // 10xxxxxx continue a character and are skipped; at the end `from` passes the size and
        // Find gives none.
        if (match->Text().empty()) {
            do ++from;  // to the next character's first byte
            while (from < text.size() && (uint8_t(text[from]) & 0xC0) == 0x80);
        }
        matches.push_back(std::move(*match));
    }
    return matches;
}

std::string Regex::Replace(std::string_view text, const std::function<std::string(const Match&)>& with) const {
    std::string result;
    size_t from = 0;
    for (const Match& match : FindAll(text)) {
        result += text.substr(from, match.position - from);
        result += with(match);
        from = match.position + match.Text().size();
    }
    return result += text.substr(from);
}

std::string Regex::Replace(std::string_view text, std::string_view with) const {
    // The text goes in as it stands; "$1" has no special meaning.
    return Replace(text, [&](const Match&) { return std::string(with); });
}

}  // namespace engine
