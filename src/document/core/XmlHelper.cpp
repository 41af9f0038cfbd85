/*
 * Puts pugixml behind a few calls; the caller owns the document, and the node that Parse returns
 * points into it, so it is of use only while that document lives.
 */
#include "document/core/XmlHelper.h"

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

namespace {

// Readers follow the nesting, each level deeper on the stack. Real files stay below 30.
struct Nesting : pugi::xml_tree_walker {
    // False ends the walk and makes traverse() return false. The root element has depth 0, so a
    // node at depth 500 is the first to be refused.
    bool for_each(pugi::xml_node&) override { return depth() < 500; }
};

}  // namespace

pugi::xml_node XmlHelper::Parse(pugi::xml_document& document, std::string_view text, std::string_view source) {
    const auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (Nesting nesting; result && document.traverse(nesting)) return document.document_element();
    Log::Error(Concat("Unreadable XML, ", source, ": ", result ? "nested too deeply" : result.description(), " at ",
                      int64_t(result.offset)));
    // After an error the document can hold what was read so far, and a tree that is too deep is
    // there in full.
    document.reset();
    return {};
}

std::optional<std::string> XmlHelper::GetAttribute(pugi::xml_node node, const char* name) {
    const auto attribute = node.attribute(name);
    // An attribute that is there but empty gives an empty string, not none.
    return attribute ? std::optional<std::string>(attribute.value()) : std::nullopt;
}

void XmlHelper::SetAttribute(pugi::xml_node node, const char* name, std::string_view value) {
    auto attribute = node.attribute(name);
    if (!attribute) attribute = node.append_attribute(name);
    // pugixml wants a terminated string, which a view needn't be.
    attribute.set_value(std::string(value).c_str());
}

std::string XmlHelper::CleanXmlText(std::string_view text) {
    std::string clean = Trimmed(text);
    if (clean.starts_with("\uFEFF")) clean.erase(0, 3);
    return clean;
}

}  // namespace document
