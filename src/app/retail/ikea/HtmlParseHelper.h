#pragma once

#include <functional>
#include <string>

#include <pugixml.hpp>

#include "engine/base/Routine.h"

namespace app {

// Brings a web page into a form that XPath can ask.
class HtmlParseHelper {
public:
    // The page as the cleaning service (ShopAddresses) has fetched and tidied it; empty after a failure.
    static engine::Routine DownloadAsXhtml(std::string url, std::function<void(std::string)> callback);
    // Without scripts and comments. False, logged, for what can't be made XML, or is larger or deeper than a real page.
    static bool ConvertToXml(const std::string& html, pugi::xml_document& document);
    // Named references become characters, and UTF-8 that was taken for Latin-1 is mended.
    static std::string ReplaceHtmlTokens(std::string html);
};

}  // namespace app
