/*
 * Keeps files in step with the database's transaction: Add writes at once, Remove only makes a
 * note, and EndTransaction deletes the removed files after a commit or the added ones after a
 * failure.
 */
#include "service/FileStore.h"

#include "service/Values.h"

namespace backend {

std::string FileStore::Add(std::string_view bytes, std::string_view extension) {
    const std::string name = NewSecret() + std::string(extension);
    if (!WriteFile(folder_ / name, bytes, true)) throw std::runtime_error("A file can't be written");
    // Noted only once it is written, for a rollback to delete.
    return added_.emplace_back(name);
}

void FileStore::Remove(const std::string& name) {
    if (IsPlainName(name)) removed_.push_back(name);
}

std::optional<std::string> FileStore::Read(const std::string& name) const {
    return IsPlainName(name) ? ReadFile(folder_ / name) : std::nullopt;
}

void FileStore::EndTransaction(bool isCommitted) {
    for (const std::string& name : isCommitted ? removed_ : added_) DeleteFileOrFolder(folder_ / name);
    added_.clear();
    removed_.clear();
}

}  // namespace backend
