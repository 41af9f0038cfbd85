#pragma once

namespace engine {
class WebRequest;
}

namespace app {

// The backend doesn't know the person's token: its data is new, or it is another backend than the one they signed in
// at. They stay signed in here, with all that they have, and a notice offers to sign in again or to sign out.
class EndedSignIn {
public:
    // By a finished request to one of our own hosts.
    static bool IsShownBy(const engine::WebRequest& request);
    // The present token is such a one.
    static bool IsTold();
    // Once for a token, however many calls fail; again when it is still in use after Connection::kQuietSeconds.
    static void Tell();
};

}  // namespace app
