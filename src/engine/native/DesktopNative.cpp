/*
 * Serves the application's requests with the desktop's own tools: zenity or kdialog to pick files,
 * xdg-open to open things, SDL for the clipboard. A request that needs another program starts it
 * and returns at once; the process waits in a list with its callback. Once a frame that list is
 * checked, ended programs leave it and their answers are handed on, so callbacks run within a
 * frame and not within the call that asked.
 */
#include <SDL2/SDL.h>
#include <glib.h>

#include <algorithm>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/InputField.h"
#include "engine/native/DesktopReminders.h"
#include "engine/native/Native.h"
#include "engine/native/Process.h"

namespace engine {

namespace {

class DesktopNative : public Native {
public:
    DesktopNative() {
        frame_ = Frame::On(Frame::Phase::Input).Subscribe([this] { FinishDialogs(), reminders_.ShowDue(); });
        InputField::ReadClipboard.Set([] { return Native::Get().ReadClipboard(); });
        InputField::WriteClipboard.Set([](const std::string& text) { Native::Get().WriteClipboard(text); });
    }
    ~DesktopNative() override { InputField::ReadClipboard.Reset(), InputField::WriteClipboard.Reset(); }

    bool OpenFolder(const Path& folder) override {
        // Goes straight to Open, since OpenAddress would refuse a path. Made absolute, it begins
        // with "/" and can't be taken for an option.
        return FolderExists(folder) && Open(std::filesystem::absolute(folder).string());
    }

    bool PickFiles(const FileQuestion& question, std::function<void(std::vector<Path>)> picked) override {
        // Both programs are told to print one path per line, so FinishDialogs can read either
        // answer alike. A kind "Pictures" with "*.png" and "*.jpg" becomes "Pictures | *.png
        // *.jpg" here and "Pictures (*.png *.jpg)" for kdialog.
        std::vector<std::string> zenity{"zenity", "--file-selection", "--separator=\n", "--title=" + question.title};
        if (question.isFolder) zenity.push_back("--directory");
        if (question.isMany) zenity.push_back("--multiple");
        std::vector<std::string> filters;
        for (const auto& kind : question.kinds) {
            const std::string patterns = Join(kind.patterns, " ");
            zenity.push_back("--file-filter=" + kind.name + " | " + patterns);
            filters.push_back(kind.name + " (" + patterns + ")");
        }
        std::vector<std::string> kdialog{"kdialog", "--title", question.title, "--separate-output"};
        if (question.isMany) kdialog.push_back("--multiple");
        kdialog.push_back(question.isFolder ? "--getexistingdirectory" : "--getopenfilename");
        kdialog.push_back(".");
        // kdialog goes by position: the filters must follow the folder to start in.
        if (!filters.empty() && !question.isFolder) kdialog.push_back(Join(filters, "\n"));

        auto process = Process::Start(zenity);
        if (!process) process = Process::Start(kdialog);
        return Keep(std::move(process), "Neither zenity nor kdialog is there to ask for a file", std::move(picked));
    }

    Path PicturesFolder() override {
        // Null when the desktop has no such folder set. GLib owns the text, so it isn't freed.
        const char* folder = g_get_user_special_dir(G_USER_DIRECTORY_PICTURES);
        return folder ? Path(folder) : Path(g_get_home_dir()) / "Pictures";
    }

    std::string ReadClipboard() override {
        // SDL hands over a buffer of its own, which has to be copied before it goes back to
        // SDL_free.
        char* text = SDL_GetClipboardText();
        std::string copy = text ? text : "";
        SDL_free(text);
        return copy;
    }
    bool WriteClipboard(const std::string& text) override { return SDL_SetClipboardText(text.c_str()) == 0; }

    std::string ScheduleNotification(int64_t ticks, const std::string& text) override {
        return reminders_.Schedule(ticks, text);
    }
    void CancelNotification(const std::string& id) override { reminders_.Cancel(id); }

protected:
    bool Open(const std::string& address) override {
        return Keep(Process::Start({"xdg-open", address}), "xdg-open isn't there to open addresses");
    }

private:
    struct Dialog {
        std::unique_ptr<Process> process;
        std::function<void(std::vector<Path>)> picked;  // none: nobody waits for it
    };

    bool Keep(std::unique_ptr<Process> process, const char* otherwise,
              std::function<void(std::vector<Path>)> picked = nullptr) {
        // Without a process `picked` is dropped uncalled, and the false answer tells the caller
        // so.
        if (!process) {
            Log::Warning(otherwise);
            return false;
        }
        dialogs_.push_back({std::move(process), std::move(picked)});
        return true;
    }

    void FinishDialogs() {
        for (size_t i = 0; i < dialogs_.size();) {
            if (!dialogs_[i].process->HasEnded()) {
                i++;
                continue;
            }
            // Taken out of the list before its callback runs, because that may ask for another
            // file and so make the vector grow. `i` stays: with two ended dialogs, the second
            // moves to place 0 and is looked at next.
            const Dialog dialog = std::move(dialogs_[i]);
            dialogs_.erase(dialogs_.begin() + std::ptrdiff_t(i));
            if (!dialog.picked) continue;
            std::vector<Path> files;
            // Any other result, such as after a cancel, leaves `files` empty, and the callback
            // still gets its one call.
            if (dialog.process->Result() == 0)
                for (const auto& line : Split(dialog.process->Output(), "\n", false)) files.emplace_back(line);
            Guarded("A file was picked", [&] { dialog.picked(files); });
        }
    }

    std::vector<Dialog> dialogs_;
    DesktopReminders reminders_;
    // Declared last, so it is destroyed first, ahead of the lists that its callback uses.
    Subscription frame_;
};

}  // namespace

std::unique_ptr<Native> MakeDesktopNative() { return std::make_unique<DesktopNative>(); }

}  // namespace engine
