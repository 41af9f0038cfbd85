#pragma once

#include "app/ui/popups/PopupsManager.h"
#include "engine/base/Routine.h"

namespace app {

// Something that slides in at the screen's upper edge without getting in the way, and out again: by itself, or when it
// is swiped up.
class TopNotice : public IPopup {
public:
    static constexpr float kSlideSeconds = 0.35f;

    SceneObject* Instance() const override { return panel_.Get(); }
    // Slides it out.
    void DestroyPopup() final { Hide(); }
    void Hide(float delaySeconds = 0);
    bool IsHiding() const { return isHiding_; }

protected:
    // Makes it from its template and slides it in. With `seconds` it leaves by itself after that time.
    void Open(Rectangle& layer, const std::string& templateName, const std::string& name, float seconds);
    virtual void Fill(SceneObject& panel) = 0;
    virtual bool HidesOnSwipe() const { return true; }
    // It begins to leave; it has gone.
    virtual void Hiding() {}
    virtual void Gone() {}
    // At once, without a way out.
    void Remove();

private:
    void Place(bool isOpen);
    static Routine Leaving(Ref<TopNotice> notice, float delay);

    WeakRef<SceneObject> panel_;
    float width_ = 0;  // as the template has it
    bool isHiding_ = false;
};

}  // namespace app
