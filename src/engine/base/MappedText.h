#pragma once

#include <string>
#include <string_view>

#include "engine/base/Files.h"

namespace engine {

// The text of a file that may be large: only the parts that somebody looks at are read from the disk. Empty when it
// can't be opened.
class MappedText {
public:
    MappedText() = default;
    explicit MappedText(const Path& path);
    // A text of one's own.
    explicit MappedText(std::string text);
    MappedText(MappedText&& other) noexcept;
    MappedText& operator=(MappedText&& other) noexcept;
    ~MappedText();

    // Stays valid while this object, or the one that it was moved to, lives.
    std::string_view Get() const { return text_; }

private:
    std::string_view text_;
    bool isOwn_ = false;
};

}  // namespace engine
