/*
 * Builds the HTML pages that a browser sees, with PageTexts supplying the words and Page the frame
 * around them. PageTexts reads one language file per call and looks its keys up there. Its results
 * are plain text, so callers put them through HtmlEscaped before joining them into `content`,
 * while a title goes to Page unescaped.
 */
#include "paths/Page.h"

#include "document/core/I18n.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace backend {

namespace {

constexpr char kHead[] = R"(<!doctype html><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1"><meta name="referrer" content="same-origin">
<style>
body { margin: 0; background: #f6f7f9; color: #282e33; font: 15px/1.5 Inter, sans-serif }
main { max-width: 560px; margin: 64px auto; padding: 32px; background: white; border-radius: 14px;
       box-shadow: 0 4px 24px #0001; overflow-wrap: anywhere }
h1 { margin: 0 0 16px; font-size: 22px; font-weight: 600 }
small { color: #8d8d8d; font-size: 13px }
img { width: 100%; border-radius: 10px }
input, button, a { display: block; box-sizing: border-box; width: 100%; margin: 12px 0; padding: 12px 16px;
                   border: 1px solid #e1e4e8; border-radius: 10px; font: inherit }
button, a { border: 0; background: #128bf0; color: white; font-weight: 600; text-align: center; text-decoration: none }
</style>)";

}  // namespace

std::string HtmlEscaped(std::string_view text) {
    std::string escaped;
    // Only these five ASCII characters change, so "<" becomes "&#60;" and the bytes of UTF-8
    // letters pass through untouched.
    for (const char each : text)
        escaped += Contains("&<>\"'", {&each, 1}) ? "&#" + std::to_string(int(each)) + ";" : std::string(1, each);
    return escaped;
}

PageTexts::PageTexts(const Call& call) {
    const std::string file = "Langs/" + document::I18n::GetLanguageCodeUI(call.Field("lang")) + ".xml";
    pugi::xml_document parsed;
    texts_ = {document::XmlHelper::Parse(parsed, Resources::Read(file).value_or(""), file), file};
}

std::string PageTexts::operator()(const std::string& key, const std::vector<std::string>& arguments) const {
    const std::string* text = texts_.Find(key);
    // A key without an entry is itself the text, with the arguments filled in all the same.
    return Filled(text ? *text : key, arguments);
}

Answer Page(const std::string& title, const std::string& content) {
    // Escaped here once for both places; `content` goes in as it stands.
    const std::string text = HtmlEscaped(title);
    return {Concat(kHead, "<title>", text, "</title><main dir=\"auto\"><h1 dir=\"auto\">", text, "</h1>", content,
                   "</main>"),
            "text/html; charset=utf-8"};
}

}  // namespace backend
