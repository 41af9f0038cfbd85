#include "document/catalog/TextIndex.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace document {

TextIndex::TextIndex(std::string text, std::string_view name) : text_(std::move(text)) {
    lists_.reserve(size_t(std::count(text_.begin(), text_.end(), '\n')) + 1);
    std::string_view rest = text_;
    while (!rest.empty()) {
        std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        if (line.empty()) continue;
        const size_t colon = line.find(':');
        const std::string_view list = colon == line.npos ? "" : line.substr(colon + 1);
        if (colon == line.npos) Log::Error(Concat(name, ": no ':' in the line ", line));
        else if (!lists_.emplace(line.substr(0, colon), list.substr(0, list.find(':'))).second)
            Log::Error(Concat(name, ": the key ", line.substr(0, colon), " comes twice"));
    }
}

std::vector<std::string> TextIndex::Find(std::string_view key) const {
    if (const auto added = added_.find(std::string(key)); added != added_.end()) return added->second;
    const auto list = lists_.find(key);
    return list == lists_.end() ? std::vector<std::string>() : Split(list->second, ";");
}

void TextIndex::Add(const std::string& key, const std::string& file) {
    std::vector<std::string> files = Find(key);
    if (std::find(files.begin(), files.end(), file) != files.end()) return;
    files.push_back(file);
    added_[key] = std::move(files);
}

void TextIndex::Remove(const std::string& key, const std::string& file) {
    if (!Has(key)) return;
    std::vector<std::string> files = Find(key);
    std::erase(files, file);
    lists_.erase(key);
    if (files.empty()) added_.erase(key);
    else added_[key] = std::move(files);
}

}  // namespace document
