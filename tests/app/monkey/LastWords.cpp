/*
 * Keeps the latest text in a static buffer and writes it to stderr when a fatal signal or the
 * alarm arrives, or when a sanitizer ends the process. The constructor saves the handlers that
 * were there, Set fills the buffer and starts the alarm anew, and the destructor puts the handlers
 * back. Buffer and saved handlers belong to the whole process, so two of these must not overlap in
 * time.
 */
#include "app/monkey/LastWords.h"

#include <execinfo.h>
#include <signal.h>
#include <unistd.h>

#include <cstring>

// The sanitizers end the process without a signal.
extern "C" __attribute__((weak)) void __sanitizer_set_death_callback(void (*)());

namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGABRT, SIGALRM};
struct sigaction before[NSIG];
char words[8192];
char ownStack[1 << 17];  // the usual one may be what has run out

// Plain write, as a signal handler may neither allocate nor wait for the locks of stdio.
void Say(const char* text) { [[maybe_unused]] const auto written = write(STDERR_FILENO, text, std::strlen(text)); }

void SayWords() {
    Say(words);
    // Emptied so that the words aren't printed twice if both the sanitizer's callback and a signal
    // come.
    words[0] = 0;
}

void OnSignal(int signal) {
    Say(signal == SIGALRM ? "\nIt hangs.\n" : "\nIt crashed.\n");
    SayWords();
    void* addresses[48];
    backtrace_symbols_fd(addresses, backtrace(addresses, 48), STDERR_FILENO);
    sigaction(signal, &before[signal], nullptr);
    // A bad access happens again, for whoever was there before.
    if (signal != SIGSEGV && signal != SIGBUS) raise(signal);
}

}  // namespace

LastWords::LastWords() {
    if (stack_t present; sigaltstack(nullptr, &present) == 0 && (present.ss_flags & SS_DISABLE)) {
        const stack_t stack{.ss_sp = ownStack, .ss_flags = 0, .ss_size = sizeof ownStack};
        sigaltstack(&stack, nullptr);
    }
    struct sigaction action = {};
    action.sa_handler = OnSignal;
    action.sa_flags = SA_ONSTACK;
    for (const int signal : kSignals) sigaction(signal, &action, &before[signal]);
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(SayWords);
}

LastWords::~LastWords() {
    alarm(0);
    words[0] = 0;
    for (const int signal : kSignals) sigaction(signal, &before[signal], nullptr);
}

void LastWords::Set(const std::string& text) {
    words[text.copy(words, sizeof words - 1)] = 0;
    alarm(kSecondsOfAHang);
}
