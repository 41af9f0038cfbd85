/*
 * Sends each text through Write(), which drops unwanted debug texts, masks secrets and hands the
 * rest to the one current sink. LogCapture puts its own sink there and gives the former one back
 * at its end, so nested captures must end in the reverse order of their beginning.
 */
#include "engine/base/Log.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/base/Masking.h"
#include "engine/base/Object.h"

namespace engine {

namespace {

bool showDebug = false;

void ToStandardError(Log::Channel channel, std::string_view text) {
    static constexpr const char* kNames[] = {"debug", "info", "warning", "error", "exception"};
    // A string_view needn't end in a zero byte, so its length is passed along.
    std::fprintf(stderr, "[%s] %.*s\n", kNames[int(channel)], int(text.size()), text.data());
}

Log::Sink& CurrentSink() {
    static auto* sink = new Log::Sink(ToStandardError);
    return *sink;
}

}  // namespace

void Log::Write(Channel channel, std::string_view text) {
    if (channel == Channel::Debug && !showDebug) return;
    // A copy, so that a sink may call SetSink() without destroying the function that is still
    // running.
    const Sink sink = CurrentSink();
    sink(channel, WithoutSecrets(text));
}

void Log::Exception(const std::exception& exception, std::string_view where) {
    std::string text(where);
    text += ": " + ClassName(typeid(exception)) + ": " + exception.what() + "\n" + CallStack();
    Write(Channel::Exception, text);
}

Log::Sink Log::SetSink(Sink sink) { return std::exchange(CurrentSink(), sink ? std::move(sink) : ToStandardError); }

void Log::ShowDebug(bool on) { showDebug = on; }

std::string CallStack() {
    void* addresses[32];
    const int count = backtrace(addresses, 32);
    char** symbols = backtrace_symbols(addresses, count);
    std::string stack;
    // Starts at 1 to leave out CallStack() itself.
    for (int i = 1; symbols && i < count; i++) {
        std::string line = symbols[i];
        // The function's name stands between the bracket and the plus: "app(_Z3runv+0x1a)" gives
        // "_Z3runv", which becomes "run()". With no name there, as in "app(+0x1a)", the line stays
        // as it is.
        const size_t open = line.find('('), end = line.find_first_of("+)", open);
        if (open != std::string::npos && end != std::string::npos && end > open + 1) {
            int status = 0;
            const std::string mangled = line.substr(open + 1, end - open - 1);
            char* readable = abi::__cxa_demangle(mangled.c_str(), nullptr, nullptr, &status);
            // Names that aren't mangled, such as those of C functions, fail to convert and are
            // shown unchanged.
            line = status == 0 ? readable : mangled;
            std::free(readable);
        }
        stack += "  " + line + "\n";
    }
    std::free(symbols);
    return stack;
}

// The sink holds `this`, so the object must stay where it is. lines_ is declared before before_
// and thus exists once the sink is set.
LogCapture::LogCapture()
    : before_(Log::SetSink([this](Log::Channel channel, std::string_view text) {
          lines_.push_back({channel, std::string(text)});
      })) {}

LogCapture::~LogCapture() { Log::SetSink(std::move(before_)); }

int LogCapture::Count(Log::Channel channel) const {
    return int(std::count_if(lines_.begin(), lines_.end(), [&](const Line& line) { return line.channel == channel; }));
}

bool LogCapture::Contains(std::string_view part) const {
    return std::any_of(lines_.begin(), lines_.end(),
                       [&](const Line& line) { return line.text.find(part) != std::string::npos; });
}

}  // namespace engine
