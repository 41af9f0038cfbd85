#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Files.h"
#include "engine/base/Maths.h"

namespace engine {

struct FileQuestion {
    struct Kind {
        std::string name;                   // "Pictures"
        std::vector<std::string> patterns;  // "*.png"
    };
    std::string title;
    std::vector<Kind> kinds = {};
    bool isFolder = false, isMany = false;
};

// How a person signed in with another service: an error, or what the service tells of them ("token", "id", "name").
struct SignInAnswer {
    bool isCancelled = false;
    std::string error;
    std::map<std::string, std::string> values;
};

// What the desktop or the phone around the application can do for it. Everything answers "not available" (false, none,
// an empty text) unless a platform has it; callers then go another way. Questions to the person answer by a callback on
// the main thread, exactly once, if the call returned true.
//
// The application starts with Native::Use(MakeDesktopNative()); tests bring a recording one.
class Native {
public:
    static Native& Get();
    // None brings back the one that has nothing.
    static void Use(std::unique_ptr<Native> native);
    virtual ~Native() = default;

    // ---- Addresses and files ----
    // In the browser or the mail program. Others than http, https and mailto are refused.
    bool OpenAddress(const std::string& address);
    virtual bool OpenFolder(const Path& /*folder*/) { return false; }
    // The answer is empty when the person cancelled.
    virtual bool PickFiles(const FileQuestion& /*question*/, std::function<void(std::vector<Path>)> /*picked*/) {
        return false;
    }
    bool PickPicture(const std::string& title, std::function<void(std::optional<Path>)> picked);
    // Where the person keeps pictures; empty where applications may not write there.
    virtual Path PicturesFolder() { return {}; }
    // Into an album of the person's pictures, named with the albums around it. A file that is there stays, and the new
    // one gets a number. None when it wasn't saved.
    std::optional<Path> SavePicture(const std::vector<std::string>& album, const std::string& name,
                                    std::string_view bytes);

    // ---- Words ----
    virtual std::string ReadClipboard() { return ""; }
    virtual bool WriteClipboard(const std::string& /*text*/) { return false; }
    // `target` names an application, or is empty for the person to choose. True in the callback: it was shared.
    virtual bool Share(const std::string& /*text*/, const std::vector<Path>& /*files*/, const std::string& /*target*/,
                       std::function<void(bool)> /*shared*/) {
        return false;
    }
    // Whether that target is there.
    virtual bool CanShare(const std::string& /*target*/) { return false; }

    // ---- Notifications and messages ----
    // At a local time (see Clock), also while the application doesn't run. Answers with an id.
    virtual std::string ScheduleNotification(int64_t /*ticks*/, const std::string& /*text*/) { return ""; }
    virtual void CancelNotification(const std::string& /*id*/) {}
    virtual bool StartPush() { return false; }

    // ---- The device ----
    virtual bool SignIn(const std::string& /*service*/, std::function<void(SignInAnswer)> /*answered*/) {
        return false;
    }
    // By that service's own dialog. The value "to" has the ids of those who were invited, joined by ",".
    virtual bool InviteFriends(const std::string& /*service*/, const std::string& /*title*/,
                               const std::string& /*text*/, std::function<void(SignInAnswer)> /*answered*/) {
        return false;
    }
    virtual std::optional<Quat> Attitude() { return {}; }
    enum class Orientation { Any, Portrait, Landscape };
    virtual void LockOrientation(Orientation /*orientation*/) {}

    // ---- What comes from outside ----
    // One of the application's own links was followed.
    static inline auto& LinkActivated = *new Event<std::string>();
    // A notification with that id came up, or, when `isLaunch`, was tapped.
    static inline auto& NotificationReceived = *new Event<std::string, bool>();
    static inline auto& PushTokenReceived = *new Event<std::string>();
    // What it says, and whether it was tapped.
    static inline auto& PushReceived = *new Event<std::map<std::string, std::string>, bool>();

protected:
    virtual bool Open(const std::string& /*address*/) { return false; }
};

// The Linux desktop. Picking files takes zenity or kdialog, opening takes xdg-open; where they are missing, so is the
// service.
std::unique_ptr<Native> MakeDesktopNative();

}  // namespace engine
