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

void TextIndex::ForEach(std::string_view key, const std::function<void(std::string_view)>& use) const {
    if (const auto added = added_.find(std::string(key)); added != added_.end()) {
        for (const std::string& file : added->second) use(file);
    } else if (const auto found = lists_.find(key); found != lists_.end()) {
        for (std::string_view list = found->second; !list.empty();) {
            const std::string_view file = list.substr(0, list.find(';'));
            if (!file.empty()) use(file);
            list.remove_prefix(std::min(list.size(), file.size() + 1));
        }
    }
}

std::vector<std::string> TextIndex::Find(std::string_view key) const {
    std::vector<std::string> files;
    ForEach(key, [&](std::string_view file) { files.emplace_back(file); });
    return files;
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
