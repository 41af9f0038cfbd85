#pragma once

#include <string>

// The bytes of an MP4 video of two seconds, 64 x 48, with a tone. Its lower half is black; its upper half is red in the
// first second and blue in the second.
std::string MakeClip();
