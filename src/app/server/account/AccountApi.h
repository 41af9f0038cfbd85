#pragma once

#include "app/server/api/ServerApi.h"
#include "document/core/Settings.h"

namespace app {

// Takes the user's profile to the backend and back. No two changes of the account are under way at once: each waits
// until the answer to the one before has been taken in.
class AccountApi {
public:
    using Done = std::function<void(bool success)>;

    // The whole profile; what the backend answers replaces it, but for what the user changed meanwhile.
    static Routine SubmitCurrentUserProfileChanges(Done callback);
    // Points and level alone, once the backend has had the whole profile.
    static Routine SubmitCurrentUserSkillsChanges(Done callback);
    // The backend forgets this device. What it hasn't heard of the account yet goes there first, as the profile is when
    // the routine starts.
    static Routine LogOutDevice(Done callback);
    // `body`: a JPEG.
    static void UploadAvatar(const std::string& body, bool isSocialAvatar, ServerApi::AnswerCallback callback);
    // A list whose entries are all objects, or null.
    static void RequestProfileNotifications(ServerApi::JsonCallback callback);

    // Whether the whole profile was sent since this device was last logged out.
    static constexpr document::Setting<bool> AccountSubmitIsRequested{"AccountSubmitIsRequested"};
    // The profile here is ahead of the backend's, until the next upload.
    static void NoteUnsentChanges();
};

}  // namespace app
