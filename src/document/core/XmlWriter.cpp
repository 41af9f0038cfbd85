/*
 * Appends to one string as the calls come and keeps a stack of the open names for the end tags. A
 * start tag stays unfinished after Begin so that attributes can follow; the next child, text or
 * raw XML finishes it through CloseTag. End needs an element that is still open. Names go in as
 * they are, values and text are escaped.
 */
#include "document/core/XmlWriter.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Text.h"

namespace document {

void XmlWriter::Begin(std::string_view name) {
    CloseTag();
    text_ += '<';
    text_ += name;
    open_.emplace_back(name);
    isInTag_ = true;
}

void XmlWriter::Attribute(std::string_view name, std::string_view value) {
    if (!isInTag_) throw std::logic_error("The attribute " + std::string(name) + " comes after a child element");
    text_ += ' ';
    text_ += name;
    text_ += "=\"";
    Escape(value);
    text_ += '"';
}

void XmlWriter::Text(std::string_view text) {
    CloseTag();
    Escape(text);
}

void XmlWriter::Raw(std::string_view xml) {
    CloseTag();
    text_ += xml;
}

void XmlWriter::End() {
    // Nothing came after the start tag, so the element closes itself; even an empty Text() leads
    // to a separate end tag.
    if (isInTag_) {
        text_ += "/>";
    } else {
        text_ += "</";
        text_ += open_.back();
        text_ += '>';
    }
    open_.pop_back();
    isInTag_ = false;
}

void XmlWriter::CloseTag() {
    if (isInTag_) text_ += '>';
    isInTag_ = false;
}

void XmlWriter::Escape(std::string_view text) {
    // Where char is signed, the bytes of non-ASCII characters are negative and so not plain: they
    // take the slow way through MakeValidUtf8.
    const auto isPlain = [](char c) { return c >= ' ' && c != '&' && c != '<' && c != '>' && c != '"'; };
    if (std::all_of(text.begin(), text.end(), isPlain)) {
        text_ += text;
        return;
    }
    for (const char c : engine::MakeValidUtf8(text)) {
        switch (c) {
            case '&': text_ += "&amp;"; break;
            case '<': text_ += "&lt;"; break;
            case '>': text_ += "&gt;"; break;
            case '"': text_ += "&quot;"; break;
            // As references, since a reader turns literal ones in an attribute into spaces.
            case '\t': text_ += "&#09;"; break;
            case '\n': text_ += "&#10;"; break;
            case '\r': text_ += "&#13;"; break;
            default:
                // The other control characters have no place in XML: a reader would refuse the whole document.
                if (c < 0 || c >= ' ') text_ += c;
        }
    }
}

}  // namespace document
