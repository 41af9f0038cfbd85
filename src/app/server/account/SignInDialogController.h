#pragma once

#include <functional>
#include <optional>
#include <string>

#include "app/server/api/ServerApi.h"
#include "app/ui/popups/CloseOnEscOrBackPopup.h"
#include "engine/scene/SceneObject.h"

namespace app {

struct DialogButton;

// The two ways of asking the person to sign in: a dialog over the whole screen, and a small question for features that
// need an account. Without a backend neither opens.
class SignInDialogController final : public Component {
public:
    using Done = std::function<void(bool isSignedIn)>;

    // The dialog, below `parent` or among the popups. `dialogClosedCallback` runs after "Not now" or when the sign-in
    // has ended, and at once for somebody who is signed in.
    static void Create(SceneObject* parent = nullptr, const std::string& templateName = "",
                       std::function<void()> dialogClosedCallback = nullptr);
    // Answers at once for somebody who is signed in, else when they have been asked.
    static void CheckAuthorised(Done callback, bool fullScreen = false, const document::Caption& title = "Sign in");
    // With that provider, under the wait indicator.
    static void SignIn(SignInType signInType, Done callback);
    // For a message box: one for each provider that is offered.
    static std::vector<DialogButton> ProviderButtons(Done callback);

    void Destroyed() override;

private:
    void Show();
    void AddProviderButtons(SceneObject& container);
    void ChangeBackgroundImageAspectRatio();
    // Only the first call gets the callback.
    std::optional<std::function<void()>> HideAsync();

    std::function<void()> closed_;
    bool isLeaving_ = false;
    Ref<CloseOnEscOrBackPopup> backKey_;
};

}  // namespace app
