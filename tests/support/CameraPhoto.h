#pragma once

#include <string>

// The JPEG with a camera's note on how it was held: 1 to 8, as Exif numbers them.
inline std::string HeldAs(int orientation, std::string jpeg) {
    using namespace std::string_literals;
    const std::string note = "Exif\0\0MM\0*\0\0\0\x08\0\1\1\x12\0\3\0\0\0\1\0"s + char(orientation) + "\0\0\0\0\0\0"s;
    return jpeg.insert(2, "\xff\xe1\0"s + char(note.size() + 2) + note);
}
