#pragma once

#include <functional>

#include "engine/base/Object.h"

namespace app {

using namespace engine;

// What a server is asked for, and opens something when it comes. Until then the person sees that it is on its way and
// can stop it. Nothing else can be used meanwhile, so it never opens over what they have begun since; and once another
// way has led them elsewhere, it opens nothing.
//
//     const auto answer = LateAnswer::Await();
//     ServerApi::GetUserFullData(id, [answer](Ref<UserInfo> user) {
//         if (user) answer->Open([user] { ShowProfile(user); });
//         else if (answer->Take()) NotificationBox::Show("#ErrorNavigating404", true);
//     });
//
// The wait ends with the last Ref, however the request does.
class LateAnswer final : public Object {
public:
    // There is one at a time: of two, the later one counts. `stopped`: nobody waits any more, without an answer.
    static Ref<LateAnswer> Await(std::function<void()> stopped = nullptr);
    // The person is going elsewhere.
    static void Drop();

    bool IsAwaited() const;
    // Ends the wait. False when nobody waits any more.
    bool Take();
    // Ends the wait, saves what is open, and does it. Nothing happens when nobody waits any more.
    void Open(std::function<void()> action);
    // Above what has been shown since.
    void BringToFront();

    ~LateAnswer() override;

private:
    void OnDestroy() override;

    class Box;
    Ref<Box> box_;
};

}  // namespace app
