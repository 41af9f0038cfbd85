#pragma once

#include <functional>

#include "app/ui/popups/MessageBox.h"

namespace app {

// The box that stands while the person signs in in the browser. It keeps the callback of whoever asked for the
// sign-in, so that what they wanted to do goes on afterwards. There is at most one.
class BrowserWait final : public MessageBoxCanvas {
public:
    using Done = std::function<void(bool success)>;

    // It takes the place of a wait indicator. Closed by the person, it gives `callback` false.
    static void Begin(Done callback);
    static void Cancel();
    // Closes it and hands over the callback, uncalled; none when nobody waits.
    static Done End();

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    explicit BrowserWait(Done callback);
    void Answer(const DialogButton*) override { Cancel(); }

    Done callback_;
};

}  // namespace app
