#include "document/storage/DamagedMetadata.h"

#include <algorithm>

#include "document/core/XmlHelper.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"

namespace document::DamagedMetadata {

using namespace engine;

namespace {

std::string Unescaped(const std::string& value) {
    pugi::xml_document document;
    document.load_string(("<a v=\"" + Replaced(value, "<", "&lt;") + "\"/>").c_str());
    return document.child("a").attribute("v").value();
}

// Expressions read whole characters: what is none becomes a question mark, as does a control character.
std::string Readable(std::string_view text) {
    std::string readable;
    for (size_t i = 0; i < text.size();) {
        const auto first = uint8_t(text[i]);
        const size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
        const std::string_view character = text.substr(i, length);
        const bool isWhole = first >= ' ' && (length == 1 || (first >= 0xC2 && first <= 0xF4)) &&
                             character.size() == length &&
                             std::ranges::all_of(character.substr(1), [](char c) { return (c & 0xC0) == 0x80; });
        readable += isWhole ? character : "?";
        i += isWhole ? length : 1;
    }
    return readable;
}

}  // namespace

// Every file that is written begins with id, title and room type.
bool IsDamaged(pugi::xml_node metadata) {
    const bool wasWhole =
        metadata.first_attribute().next_attribute().next_attribute() == metadata.attribute("roomType");
    return std::string_view(metadata.name()) != "metadata" ||
           (metadata.attribute("roomType") && wasWhole && !(metadata.attribute("id") && metadata.attribute("title")));
}

pugi::xml_node Salvage(std::string_view text, pugi::xml_document& document) {
    const std::string readable = Readable(text);
    document.reset();
    const pugi::xml_node metadata = document.append_child("metadata");
    const auto set = [&](const std::string& name, const std::string& value) {
        if (!metadata.attribute(name.c_str())) XmlHelper::SetAttribute(metadata, name.c_str(), Unescaped(value));
    };
    // With their quotes whole, the first two values are known by their places, whatever became of their names.
    if (const auto first = Regex(R"re(^[^"]*"([^"]*)"[^"]*"([^"]*)" roomType=)re").Find(readable))
        set("id", first->Group(1)), set("title", first->Group(2));
    // Else by their names. One of the signs around a value may be lost; a wrong one stays with the value.
    for (const char* name :
         {"id", "title", "roomType", "styles", "renderingStatus", "updatedTicks", "IsHdRender", "IsUltraHDRender",
          "IsPanoramaRender", "RoomWidth", "RoomLength", "RoomArea", "published", "roomShapeIndex"})
        if (const auto match =
                Regex(std::string(name) + R"re((?:="?|.?")([^"]*?)(?:"| [A-Za-z]+="|$))re").Find(readable))
            set(name, match->Group(1));
    return metadata;
}

}  // namespace document::DamagedMetadata
