/*
 * Turns a web page into an XML document. DownloadAsXhtml has a remote service fetch and tidy the
 * page and cuts the result out of its answer; ConvertToXml does the tidying locally with the Tidy
 * library and loads the result into pugixml. The local path runs in a fixed order: size check,
 * scripts out, depth check, Tidy with its ampersands masked, named references to characters,
 * scripts and comments out, parse. ReplaceHtmlTokens can also be used by itself.
 */
#include "app/retail/ikea/HtmlParseHelper.h"

#include <algorithm>
#include <map>

#include <tidy/tidy.h>
#include <tidy/tidybuffio.h>

#include "document/retail/ShopAddresses.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/net/WebRequest.h"

namespace app {

using namespace engine;

namespace {

// In bytes: 4 << 20 is 4194304. The page is measured before anything is removed from it.
constexpr size_t kLargestPage = 4 << 20;
constexpr int kDeepestPage = 300;
constexpr float kCleanerSeconds = 10;

constexpr char kCleanerQuery[] =
    "/tidy/tidy.pl?_function=tidy&_url={0}&_html=&_file=&alt-text=&doctype=auto&drop-empty-paras=y&fix-backslash=y"
    "&fix-bad-comments=y&fix-uri=y&join-styles=y&lower-literals=y&ncr=y&new-blocklevel-tags=&new-empty-tags="
    "&new-inline-tags=&new-pre-tags=&output-xml=y&indent=auto&indent-spaces=2&tab-size=4&wrap=90&wrap-asp=y&wrap-jste=y"
    "&wrap-php=y&wrap-script-literals=y&wrap-sections=y&ascii-chars=y&char-encoding=utf8&input-encoding=utf8"
    "&output-bom=yes&output-encoding=utf8&_output=warn";
constexpr char kUserAgent[] =
    "Mozilla/5.0 (Windows NT 6.1) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/41.0.2228.0 Safari/537.36";

// From U+00A1 on.
constexpr char kLatinNames[] =
    "iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 acute mu para "
    "middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil "
    "Egrave "
    "Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute "
    "Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave "
    "iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn "
    "yuml";

// 0 for an unknown name.
char32_t CharacterNamed(const std::string& name) {
    static const auto* characters = [] {
        auto* all = new std::map<std::string, char32_t>{
            {"nbsp", U' '},  {"hellip", U'…'}, {"rarr", U'→'},  {"rsaquo", U'›'}, {"radic", U'√'},
            {"OElig", U'Œ'}, {"oelig", U'œ'},  {"euro", U'€'},  {"bull", U'•'},   {"dagger", U'†'},
            {"trade", U'™'}, {"permil", U'‰'}, {"micro", U'µ'}, {"ndash", U'–'},  {"mdash", U'—'}};
        // The list must stay complete and in code point order, since a name's place is its value:
        // iexcl is U+00A1, cent U+00A2, and so on to yuml at U+00FF. A word left out would shift
        // all that follow.
        char32_t next = 0xA1;
        for (const std::string& latin : Split(kLatinNames, " ")) all->emplace(latin, next++);
        return all;
    }();
    const auto found = characters->find(name);
    return found == characters->end() ? 0 : found->second;
}

std::string AsText(char32_t character) { return FromCharacters({&character, 1}); }

// The cleaner calls itself for every level. This errs on the deep side.
bool IsTooDeep(std::string_view html) {
    // The spaces around the names, and around the one looked up, make it a match of whole words:
    // "b" isn't taken for "br".
    static constexpr std::string_view kNeverDeep =
        " area base br col dd dt embed hr img input li link meta option p param path source td th tr track use wbr ";
    // Counted by name, so that an end tag lowers the depth only if a tag of that name is open. In
    // "<div><b></i>" the stray end changes nothing and the depth stays 2.
    std::map<std::string, int> open;
    int depth = 0;
    for (size_t at = html.find('<'); at != std::string_view::npos && depth <= kDeepestPage;
         at = html.find('<', at + 1)) {
        const bool isEnd = html.substr(at + 1).starts_with('/');
        std::string name;
        // Names are cut after 16 characters, in start and end tags alike, so long ones still pair
        // up. Comments and the doctype give an empty name, because "!" is no letter, and are
        // passed over.
        for (const unsigned char letter : html.substr(at + 1 + isEnd, 16)) {
            if (!std::isalnum(letter)) break;
            name += char(std::tolower(letter));
        }
        if (name.empty() || Contains(kNeverDeep, " " + name + " ")) continue;
        if (!isEnd) open[name]++, depth++;
        else if (open[name] > 0) open[name]--, depth--;
    }
    return depth > kDeepestPage;
}

// Returns an empty string if Tidy fails at one of its three steps. The text goes in as a C string,
// so it ends at the first zero byte.
std::string Tidied(const std::string& html) {
    const TidyDoc cleaner = tidyCreate();
    TidyBuffer output, complaints;
    tidyBufInit(&output), tidyBufInit(&complaints);
    // Messages go to this buffer instead of the standard error stream. It has to live until the
    // document is released.
    tidySetErrorBuffer(cleaner, &complaints);
    tidySetCharEncoding(cleaner, "utf8");
    for (const auto& [name, value] :
         std::initializer_list<std::pair<const char*, const char*>>{{"doctype", "strict"},
                                                                    {"logical-emphasis", "yes"},
                                                                    {"output-xhtml", "yes"},
                                                                    {"clean", "yes"},
                                                                    {"tidy-mark", "no"},
                                                                    {"force-output", "yes"},
                                                                    {"quiet", "yes"},
                                                                    {"show-warnings", "no"},
                                                                    {"wrap", "0"},
                                                                    // What is asked for later must stay where it is.
                                                                    {"merge-divs", "no"},
                                                                    {"merge-spans", "no"},
                                                                    {"drop-empty-elements", "no"},
                                                                    {"fix-uri", "no"}})
        tidyOptParseValue(cleaner, name, value);
    // Tidy answers 1 for warnings and 2 for errors, and real pages have both. Only a negative
    // number means that it gave up.
    const bool isDone = tidyParseString(cleaner, html.c_str()) >= 0 && tidyCleanAndRepair(cleaner) >= 0 &&
                        tidySaveBuffer(cleaner, &output) >= 0;
    // Copied before the buffer is freed below. The pointer is null if nothing was written.
    std::string text = isDone && output.bp ? std::string(reinterpret_cast<const char*>(output.bp), output.size) : "";
    tidyRelease(cleaner);
    tidyBufFree(&output), tidyBufFree(&complaints);
    return text;
}

// One that doesn't end takes the rest along.
std::string Without(std::string_view text, std::string_view begin, std::string_view end) {
    std::string rest;
    while (!text.empty()) {
        // If there is no beginning, both positions are npos: the whole text is added and the loop
        // ends. With comment marks, "a<!--b-->c" becomes "ac".
        const size_t from = text.find(begin), to = from == std::string_view::npos ? from : text.find(end, from);
        rest += text.substr(0, from);
        text = to == std::string_view::npos ? "" : text.substr(to + end.size());
    }
    return rest;
}

}  // namespace

// The callback is called once on either path, with an empty string after a failure. The parameters
// are taken by value because they are needed after the wait, when the caller's own may be gone.
Routine HtmlParseHelper::DownloadAsXhtml(std::string url, std::function<void(std::string)> callback) {
    const auto request =
        WebRequest::Get(document::ShopAddresses::Current().pageCleaner + Filled(kCleanerQuery, {UriEscaped(url)}));
    request->headers["user-agent"] = kUserAgent;
    request->timeout = kCleanerSeconds;
    // More than a page may have, since the page comes escaped, "<" as "&lt;", and with the
    // service's own page around it.
    request->largestAnswer = 2 * kLargestPage;
    co_await request->Send();

    static const auto* dataArea = new Regex(R"(<textarea[^<>]*\bid=["']?data\b[^<>]*>)");
    const std::string& answer = request->Answer();
    const auto opening = request->IsOk() ? dataArea->Find(answer) : std::nullopt;
    // The last closing tag ends the text. One that stands before the opening tag is refused below,
    // as the length would wrap around.
    const size_t from = opening ? opening->position + opening->Text().size() : 0, to = answer.rfind("</textarea>");
    if (!opening || to == std::string::npos || to < from) {
        Log::Debug("The page wasn't cleaned: " + url + " " + request->Error());
        co_return callback("");
    }
    // The ampersand goes last. Done first, "&amp;lt;" would become "&lt;" and then "<", and text
    // that the page shows would turn into markup.
    callback(Replaced(Replaced(Replaced(answer.substr(from, to - from), "&lt;", "<"), "&gt;", ">"), "&amp;", "&"));
}

bool HtmlParseHelper::ConvertToXml(const std::string& html, pugi::xml_document& document) {
    if (html.size() > kLargestPage) return Log::Debug("The page is too large"), false;
    // Scripts go before the depth is measured, as markup inside their strings would count as open
    // tags.
    std::string text = Without(MakeValidUtf8(html), "<script", "</script>");
    if (IsTooDeep(text)) return Log::Debug("The page is nested too deeply"), false;
    // The cleaner is to see no references.
    text = Tidied(Replaced(Replaced(Replaced(text, "“", "&quot;"), "”", "&quot;"), "&", "$%^&*"));
    // Tidy escapes the lone ampersand in the mark, so both forms are turned back. "&nbsp;" goes in
    // as "$%^&*nbsp;", comes out as "$%^&amp;*nbsp;" and is "&nbsp;" again.
    text = Replaced(Replaced(text, "$%^&*", "&"), "$%^&amp;*", "&");
    // Drops the doctype and whatever else precedes the first meta of the head, and puts a bare
    // opening there. Without a meta the position is npos, the comparison fails and the text stays.
    if (const size_t meta = text.find("<meta"); meta < text.find("</head>")) text = "<html><head>" + text.substr(meta);
    // Tidy writes tag names in lower case, so a "<SCRIPT" that the first pass didn't match is
    // found now.
    text = Without(Without(ReplaceHtmlTokens(std::move(text)), "<script", "</script>"), "<!--", "-->");

    // Text of nothing but white space is kept, or the words of neighbouring elements would run
    // together: "<b>a</b> <b>c</b>" has to read "a c".
    const auto loaded = document.load_string(text.c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
    if (!loaded) Log::Debug(Concat("Unable to convert to XML:\n\n", loaded.description()));
    return loaded;
}

// The order matters: the pairs that stand for one misread character are joined first, since the
// last step would turn "&Atilde;" into a letter of its own.
std::string HtmlParseHelper::ReplaceHtmlTokens(std::string html) {
    static const auto *misread = new Regex(R"(&(Acirc|Atilde);&([a-z0-9]{2,6});)"),
                      *rawSecondByte = new Regex(R"((?:&Atilde;)?([\x{80}-\x{9F}]))"),
                      *reference = new Regex(R"(&([A-Za-z0-9]{2,6});)");
    html = Replaced(Replaced(html, "&lrm;", ""), "&rlm;", "");
    html = misread->Replace(html, [](const Regex::Match& match) {
        // In UTF-8, U+00A1 to U+00BF are the byte C2 and then their own value, and U+00E1 to
        // U+00FF are C3 and a value lower by 0x40. So "&Acirc;&pound;" is "£", and
        // "&Atilde;&copy;" is 0xA9 + 0x40 = 0xE9, "é".
        const char32_t second = match.Group(2) == "micro" ? 0 : CharacterNamed(match.Group(2));
        const bool isLetter = match.Group(1) == "Atilde";
        if (second < 0xA1 || second > 0xBF || (second == 0xAD && !isLetter)) return std::string(match.Text());
        return AsText(second + (isLetter ? 0x40 : 0));
    });
    // The second bytes 80 to 9F have no names and come as raw control characters, with or without
    // the first byte before them. U+0089 becomes 0x89 + 0x40 = 0xC9, "É".
    html = rawSecondByte->Replace(
        html, [](const Regex::Match& match) { return AsText(ToCharacters(match.Group(1))[0] + 0x40); });
    return reference->Replace(html, [](const Regex::Match& match) {
        // A soft hyphen by itself is what was left of this letter.
        const char32_t character = match.Group(1) == "shy" ? U'í' : CharacterNamed(match.Group(1));
        // Unknown names stay as written. That keeps "&amp;", "&lt;" and "&quot;" for the XML
        // parser, which would take the bare characters for markup.
        return character ? AsText(character) : std::string(match.Text());
    });
}

}  // namespace app
