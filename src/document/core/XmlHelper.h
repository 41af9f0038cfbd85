#pragma once

#include <optional>
#include <string>
#include <string_view>

#include <pugixml.hpp>

namespace document {

// Reading the XML files that people or a server write: settings, lists, templates.
class XmlHelper {
public:
    // Parses text from anywhere: blanks and a byte-order mark in front don't matter, document types and entities of
    // their own are never followed. A text that can't be parsed is logged under `source`; the answer is then the empty
    // node.
    static pugi::xml_node Parse(pugi::xml_document& document, std::string_view text, std::string_view source);

    static std::optional<std::string> GetAttribute(pugi::xml_node node, const char* name);
    // Replaces one of the same name or adds it at the end. Nothing for an empty node.
    static void SetAttribute(pugi::xml_node node, const char* name, std::string_view value);
    // Without the blanks at both ends, then without one byte-order mark.
    static std::string CleanXmlText(std::string_view text);
};

}  // namespace document
