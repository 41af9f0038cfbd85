#include "engine/native/LinkScheme.h"

#include <chrono>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/native/Process.h"

namespace engine {

namespace {

// As a desktop entry wants it. Quotes only where they are needed: some openers don't know them.
std::string Quoted(std::string argument) {
    argument = Replaced(argument, "%", "%%");
    if (argument.find_first_of(" \t\n\"'\\><~|&;$*?#()`") == std::string::npos) return argument;
    for (const std::string special : {"\\", "\"", "`", "$"}) argument = Replaced(argument, special, "\\" + special);
    return "\"" + Replaced(Replaced(argument, "\\", "\\\\"), "\n", "\\n") + "\"";
}

// It takes a few hundredths of a second, but mustn't hold up the start.
bool Succeeds(const std::vector<std::string>& command) {
    const auto process = Process::Start(command);
    for (int waits = 0; process && waits < 200; ++waits) {
        if (process->HasEnded()) return process->Result() == 0;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return false;
}

}  // namespace

bool LinkScheme::Register(const Path& applicationsFolder) const {
    const std::string type = "x-scheme-handler/" + scheme;
    std::string entry = Concat("[Desktop Entry]\nType=Application\nName=", programName,
                               "\nNoDisplay=true\nMimeType=", type, ";\nExec=");
    for (const std::string& argument : command) entry += Quoted(argument) + " ";
    entry += "%u\n";

    const Path file = applicationsFolder / (scheme + ".desktop");
    if (ReadFile(file) == entry) return true;
    if (WriteFile(file, entry) && Succeeds({"xdg-mime", "default", file.filename(), type})) return true;
    DeleteFileOrFolder(file);
    Log::Warning("The desktop wasn't told of the links that begin with " + scheme + "://");
    return false;
}

}  // namespace engine
