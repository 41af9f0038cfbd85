#pragma once

#include "app/ui/popups/PopupsManager.h"

namespace app {

// Lets the device's back key (or Escape) close a panel that is no popup of its own, and Return confirm it.
class CloseOnEscOrBackPopup final : public IPopup {
public:
    using Action = std::function<void()>;

    // Takes effect after half a second, so that the key press that opened the panel doesn't close it.
    static Ref<CloseOnEscOrBackPopup> Register(SceneObject& panel, Action onClose, bool isModal = false,
                                               Action onEnter = nullptr);
    // The panel is closed in another way.
    void Unregister();

    bool IsModal() const override { return isModal_; }
    SceneObject* Instance() const override { return panel_.Get(); }
    // Runs the closing action, once.
    void DestroyPopup() override;

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    CloseOnEscOrBackPopup(SceneObject& panel, Action onClose, bool isModal, Action onEnter)
        : panel_(&panel), onClose_(std::move(onClose)), onEnter_(std::move(onEnter)), isModal_(isModal) {}

    WeakRef<SceneObject> panel_;
    Action onClose_, onEnter_;
    bool isModal_, isClosed_ = false;
};

}  // namespace app
