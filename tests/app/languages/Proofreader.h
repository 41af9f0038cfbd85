#pragma once

#include <string>
#include <vector>

// Reads all texts of the interface as it stands, and says what a person would stumble over: a key, a letter without a
// glyph, a text that is cut, torn inside a word, larger than its place, off the screen or on top of another, and Arabic
// that is drawn backwards.
std::vector<std::string> Proofread();
