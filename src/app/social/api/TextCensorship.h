#pragma once

#include <string>

namespace app {

// The words that keep a comment from being sent: those of `resources/BadWords` in English and in the interface's
// language, a word or a regular expression a line. They are read at the first check of a run.
class TextCensorship {
public:
    // Whole words count; in Russian also those within a longer one.
    static bool HasBadWord(const std::string& text);
};

}  // namespace app
