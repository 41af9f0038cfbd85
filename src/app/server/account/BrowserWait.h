#pragma once

#include <functional>

#include "app/ui/popups/MessageBox.h"

namespace app {

// The box that stands while the person signs in in the browser. It keeps the callback of whoever asked for the
// sign-in, so that what they wanted to do goes on afterwards. There is at most one.
class BrowserWait final : public MessageBoxCanvas {
public:
    using Done = std::function<void(bool success)>;

    // Opens the page. The box takes the place of a wait indicator; closed by the person, it gives `callback` false.
    static void Begin(const std::string& page, Done callback);
    static void Cancel();
    // Closes it and hands over the callback, uncalled; none when nobody waits.
    static Done End();

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    BrowserWait(const std::string& page, Done callback);
    void Answer(const DialogButton* button) override;

    Done callback_;
};

}  // namespace app
