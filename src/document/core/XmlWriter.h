#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace document {

// Builds XML text from front to back: no declaration, no indentation, attributes in the order of the calls.
class XmlWriter {
public:
    void Begin(std::string_view name);
    // Only before the element's first child or text; later it throws, since the text would be lost.
    void Attribute(std::string_view name, std::string_view value);
    void Text(std::string_view text);
    // Whole elements that are XML already.
    void Raw(std::string_view xml);
    void End();

    const std::string& Result() const { return text_; }

private:
    void CloseTag();
    void Escape(std::string_view text);

    std::string text_;
    std::vector<std::string> open_;
    bool isInTag_ = false;
};

}  // namespace document
