#pragma once

#include <string>

// While one lives, a process that crashes or hangs first prints what it was last told to, and where it is.
class LastWords {
public:
    static constexpr unsigned kSecondsOfAHang = 600;  // a busy machine has its pauses

    LastWords();
    ~LastWords();
    LastWords(const LastWords&) = delete;

    // Also a sign of life; without one for so long, it hangs.
    void Set(const std::string& text);
};
