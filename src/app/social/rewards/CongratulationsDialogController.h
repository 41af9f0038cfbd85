#pragma once

#include "app/social/rewards/Reward.h"
#include "app/ui/popups/CloseOnEscOrBackPopup.h"

namespace app {

// Celebrates an achievement over the whole screen, and offers to tell others of it. It keeps itself until it is closed.
class CongratulationsDialogController final : public Object {
public:
    // Texts are already translated.
    struct Content {
        std::string value;  // a level, a place or a number
        std::string message, buttonText;
        std::string shareText, shareMessage;  // without either, nothing is offered
        std::function<void()> buttonCallback = nullptr;
        Ref<Reward> reward;
    };

    // The large picture; and the small one, for when no reward brings its own.
    explicit CongratulationsDialogController(std::string iconPath, std::string starIconPath = "")
        : iconPath_(std::move(iconPath)), starIconPath_(std::move(starIconPath)) {}

    void Show(Content content);
    void Dispose();

private:
    bool CanShare() const { return !content_.shareText.empty() && !content_.shareMessage.empty(); }
    void ShowStar() const;
    void UpdateLayout() const;
    void Close();
    void ShareOnFacebook() const;
    void ShareOnTwitter() const;
    // Logs the event, and gives what is to follow the sharing.
    std::function<void()> BeginSharing(const std::string& event) const;

    std::string iconPath_, starIconPath_;
    Content content_;
    WeakRef<SceneObject> instance_;
    WeakRef<CloseOnEscOrBackPopup> backKey_;
};

}  // namespace app
