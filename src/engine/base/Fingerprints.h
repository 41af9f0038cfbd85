#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

// Remembers which texts it has met, in eight bytes each where a set of strings takes over a hundred. It can't give them
// back, and takes two for the same when their 64-bit hashes are: among 50,000 texts, once in ten billion sets. So it
// serves for "was this shown already?", and never for rights or secrets.
class Fingerprints {
public:
    // Whether it is new.
    bool Insert(std::string_view text);
    bool Contains(std::string_view text) const;
    void Erase(std::string_view text);
    void Clear() { sorted_.clear(); }

private:
    std::vector<uint64_t> sorted_;
};

}  // namespace engine
