#pragma once

#include <string>

namespace document {

// What a button, a tile or a box says: a text of the tables, which has a key, or one that stands as it is, such as a
// name that somebody typed.
//
// What code spells out is a key ("Done", "#SelectView"); any other text stands as it is, unless one says Key().
class Caption {
public:
    Caption() = default;
    Caption(const char* key) : text_(key), isKey_(true) {}
    Caption(std::string text) : text_(std::move(text)) {}
    // One that was put together, or that the package names.
    static Caption Key(std::string key);

    bool IsEmpty() const { return text_.empty(); }
    bool IsKey() const { return isKey_; }
    // In the user's language, ready to be drawn.
    std::string Text() const;
    // The key, or the text as it was given: for what nobody reads, such as names of elements and usage events.
    const std::string& Name() const { return text_; }

    friend bool operator==(const Caption&, const Caption&) = default;

private:
    std::string text_;
    bool isKey_ = false;
};

}  // namespace document
