/*
 * Maps keys to file lists by views into a text, so that loading copies no strings. Add and Remove
 * read a list with Find and hand the new one to Set, which stores it in changed_ and points lists_
 * there. Every view in lists_ therefore points into text_ or changed_ and must go before the
 * string behind it does.
 */
#include "document/catalog/TextIndex.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

TextIndex::TextIndex(MappedText text, std::string_view name) : text_(std::move(text)) {
    for (std::string_view rest = text_.Get(); !rest.empty();) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        // The last line may lack its '\n'; the limit keeps the cut within the text.
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.empty()) continue;
        const size_t colon = line.find(':');
        if (colon == line.npos) Log::Error(Concat(name, ": no ':' in the line ", line));
        else if (!lists_.emplace(line.substr(0, colon), line.substr(colon + 1)).second)
            Log::Error(Concat(name, ": the key ", line.substr(0, colon), " comes twice"));
    }
}

std::string_view TextIndex::List(std::string_view key) const {
    const auto found = lists_.find(key);
    return found == lists_.end() ? std::string_view() : found->second;
}

std::string_view TextIndex::TakeFile(std::string_view& list) {
    // With ";a;b" the first call returns "a" and leaves ";b", the next returns "b" and leaves
    // nothing.
    list.remove_prefix(std::min(list.size(), list.find_first_not_of(';')));
    const std::string_view file = list.substr(0, list.find(';'));
    list.remove_prefix(file.size());
    return file;
}

std::vector<std::string> TextIndex::Find(std::string_view key) const { return Split(List(key), ";", false); }

void TextIndex::Set(const std::string& key, const std::vector<std::string>& files) {
    // The key in lists_ may be a view of the string in changed_, so it has to be erased first.
    // Views of an earlier changed list end here.
    lists_.erase(key);
    changed_.erase(key);
    if (files.empty()) return;
    // Elements of an unordered_map keep their address when it grows, so views of this key and list
    // last until the entry is erased.
    const auto& [ownKey, list] = *changed_.emplace(key, Join(files, ";")).first;
    lists_.emplace(ownKey, list);
}

std::vector<std::string_view> TextIndex::Keys() const {
    std::vector<std::string_view> keys;
    for (const auto& [key, list] : lists_) keys.push_back(key);
    return keys;
}

void TextIndex::Add(const std::string& key, const std::string& file) {
    std::vector<std::string> files = Find(key);
    if (std::find(files.begin(), files.end(), file) != files.end()) return;
    files.push_back(file);
    Set(key, files);
}

void TextIndex::Remove(const std::string& key, const std::string& file) {
    std::vector<std::string> files = Find(key);
    std::erase(files, file);
    Set(key, files);
}

}  // namespace document
