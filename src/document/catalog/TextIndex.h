#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/MappedText.h"

namespace document {

using namespace engine;

// Says which definition files belong to a key (an id, a tag or a search word). Its text has one line a key:
// "Sofa:Models/sofas/021/021.xml;Models/sofas/022/022.xml".
class TextIndex {
public:
    TextIndex() = default;
    // Lines without ':' and keys that come again are logged under `name` and left out.
    TextIndex(MappedText text, std::string_view name);
    TextIndex(const TextIndex&) = delete;
    TextIndex& operator=(const TextIndex&) = delete;

    bool Has(std::string_view key) const { return lists_.contains(key); }
    // The files as they stand in the index, separated by ';'; empty for an unknown key.
    std::string_view List(std::string_view key) const;
    std::vector<std::string> Find(std::string_view key) const;
    std::vector<std::string_view> Keys() const;
    // Takes the next file off a list; empty at its end.
    static std::string_view TakeFile(std::string_view& list);

    // Changes in memory. A file is listed once a key; a key without files is gone.
    void Add(const std::string& key, const std::string& file);
    void Remove(const std::string& key, const std::string& file);

private:
    void Set(const std::string& key, const std::vector<std::string>& files);

    MappedText text_;
    std::unordered_map<std::string_view, std::string_view> lists_;
    std::unordered_map<std::string, std::string> changed_;  // lists that the text doesn't hold
};

}  // namespace document
