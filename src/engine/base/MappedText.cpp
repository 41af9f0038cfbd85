/*
 * Backs one string_view with either a read-only mapping or a heap copy; isOwn_ tells the
 * destructor which of the two to release.
 */
#include "engine/base/MappedText.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <utility>

namespace engine {

MappedText::MappedText(const Path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return;
    struct stat status;
    // mmap() refuses a length of 0, so an empty file simply leaves the text empty.
    if (fstat(file, &status) == 0 && status.st_size > 0) {
        void* start = mmap(nullptr, size_t(status.st_size), PROT_READ, MAP_PRIVATE, file, 0);
        if (start != MAP_FAILED) text_ = {static_cast<const char*>(start), size_t(status.st_size)};
    }
    // The mapping outlives the handle.
    close(file);
}

// Not kept as a std::string, whose short texts move with the object and would leave earlier views
// dangling.
MappedText::MappedText(std::string text) : isOwn_(true) {
    char* copy = new char[text.size()];
    std::memcpy(copy, text.data(), text.size());
    text_ = {copy, text.size()};
}

MappedText::MappedText(MappedText&& other) noexcept
    : text_(std::exchange(other.text_, {})), isOwn_(std::exchange(other.isOwn_, false)) {}

MappedText& MappedText::operator=(MappedText&& other) noexcept {
    // The former text goes to `other`, whose destructor releases it.
    std::swap(text_, other.text_);
    std::swap(isOwn_, other.isOwn_);
    return *this;
}

MappedText::~MappedText() {
    if (isOwn_) delete[] text_.data();
    else if (!text_.empty()) munmap(const_cast<char*>(text_.data()), text_.size());
}

}  // namespace engine
