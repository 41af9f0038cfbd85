#pragma once

namespace app {

// The way through the first run: slides, questions, signing in, and on to the first room. Until its end has been
// reached, every start begins it anew.
class Welcome {
public:
    // False, and nothing happens, once it has been seen.
    static bool Begin();
    // To the home page, and on from there.
    static void NavigateOnboardingComplete();
    // For the room that RoomBuilderState describes, during the first run: gives the first one the size that was
    // answered, and asks for its style. False where that isn't asked.
    static bool AskForStyle();

private:
    static void OnOnboardingComplete();
    static void CreateNewRoomByOnboardingPreferences();
};

}  // namespace app
