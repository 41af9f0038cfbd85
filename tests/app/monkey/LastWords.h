#pragma once

#include <string>

// While one lives, a process that crashes or hangs first prints what it was last told to, and where it is.
class LastWords {
public:
    LastWords();
    ~LastWords();
    LastWords(const LastWords&) = delete;

    // Also a sign of life: two minutes without one are a hang.
    void Set(const std::string& text);
};
