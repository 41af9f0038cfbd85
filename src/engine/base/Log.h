#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The log has separate channels. What is written goes to standard error until somebody sets another sink.
class Log {
public:
    enum class Channel { Debug, Info, Warning, Error, Exception };
    using Sink = std::function<void(Channel, std::string_view)>;

    static void Debug(std::string_view text) { Write(Channel::Debug, text); }
    static void Info(std::string_view text) { Write(Channel::Info, text); }
    static void Warning(std::string_view text) { Write(Channel::Warning, text); }
    static void Error(std::string_view text) { Write(Channel::Error, text); }
    // With the call stack of the place that logs it.
    static void Exception(const std::exception& exception, std::string_view where);

    static void Write(Channel channel, std::string_view text);
    // Returns the sink that was set before. An empty one brings back standard error.
    static Sink SetSink(Sink sink);
    // Debug texts are dropped unless this is on.
    static void ShowDebug(bool on);
};

// The function names above the caller, a line each.
std::string CallStack();

// Runs `action`. An exception is logged and ends only this action; the answer is then false.
template <class Action>
bool Guarded(std::string_view where, Action&& action) {
    try {
        action();
        return true;
    } catch (const std::exception& exception) {
        Log::Exception(exception, where);
    }
    return false;
}

// Collects what is logged while it lives.
class LogCapture {
public:
    struct Line {
        Log::Channel channel;
        std::string text;
    };

    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;

    const std::vector<Line>& Lines() const { return lines_; }
    int Count(Log::Channel channel) const;
    bool Contains(std::string_view part) const;

private:
    std::vector<Line> lines_;
    Log::Sink before_;
};

}  // namespace engine
