#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Text.h"

namespace document {

using namespace engine;

// Says which definition files belong to a key (an id, a tag or a search word). Its text has one line a key:
// "Sofa:Models/sofas/021/021.xml;Models/sofas/022/022.xml". A list is cut up only when it is asked for.
class TextIndex {
public:
    TextIndex() = default;
    // Lines without ':' and keys that come again are logged under `name` and left out.
    TextIndex(std::string text, std::string_view name);
    TextIndex(const TextIndex&) = delete;
    TextIndex& operator=(const TextIndex&) = delete;

    bool Has(std::string_view key) const { return added_.contains(std::string(key)) || lists_.contains(key); }
    // In the order of the index; empty for an unknown key.
    std::vector<std::string> Find(std::string_view key) const;
    void ForEach(std::string_view key, const std::function<void(std::string_view file)>& use) const;

    // Changes in memory. A file is listed once a key; a key without files is gone.
    void Add(const std::string& key, const std::string& file);
    void Remove(const std::string& key, const std::string& file);

private:
    const std::string text_;
    std::unordered_map<std::string_view, std::string_view> lists_;
    std::unordered_map<std::string, std::vector<std::string>> added_;  // the lists that were changed
};

}  // namespace document
