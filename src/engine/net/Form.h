#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct HeaderOrder {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};
// By name without regard to letter case: a later value replaces an earlier one.
using Headers = std::map<std::string, std::string, HeaderOrder>;

// Named texts and files for a server. Texts alone are sent like the query of an address, with files as "multipart".
class Form {
public:
    void Add(std::string name, std::string text) { parts_.push_back({std::move(name), std::move(text)}); }
    // Without a file name or type they follow from the name and the content.
    void AddFile(std::string name, std::string bytes, std::string fileName = "", std::string type = "");

    bool IsEmpty() const { return parts_.empty(); }
    bool HasFiles() const { return !boundary_.empty(); }
    std::string ContentType() const;
    std::string Body() const;

private:
    struct Part {
        std::string name, content, fileName = {}, type = {};
    };
    std::vector<Part> parts_;
    std::string boundary_;  // between the parts; none of them holds it
};

// RFC 1952.
std::string Gzip(std::string_view bytes);
// Empty, after a logged error, for what isn't whole or would be longer than `limit`.
std::string Gunzip(std::string_view bytes, size_t limit = 512u << 20);

}  // namespace engine
