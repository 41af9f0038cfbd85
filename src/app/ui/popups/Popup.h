#pragma once

#include <string>

#include "app/ui/popups/Background.h"
#include "app/ui/popups/PopupsManager.h"

namespace app {

// The base of popups that are one template. It is open, and registered, from the moment it is made.
class Popup : public IPopup {
public:
    SceneObject* Instance() const override { return instance_.Get(); }
    void DestroyPopup() override;
    void HidePopup() override;

protected:
    // Below `parent`, or on the popup layer. It may close all others first, modal ones too.
    explicit Popup(std::string templateName, SceneObject* parent = nullptr, bool destroyAllActivePopups = false)
        : templateName_(std::move(templateName)), parent_(parent), destroysOthers_(destroyAllActivePopups) {}
    void Init() override;
    // Covers what is behind it.
    void InitBackgroundPanel(bool showBlackout, std::function<void()> onClickAction = nullptr);

private:
    std::string templateName_;
    WeakRef<SceneObject> parent_, instance_;
    bool destroysOthers_;
    Ref<Background> background_;
};

}  // namespace app
