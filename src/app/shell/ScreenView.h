#pragma once

#include "app/shell/Parameters.h"
#include "engine/base/Clock.h"
#include "engine/scene/Component.h"

namespace app {

using namespace engine;

// What a screen shows, on the camera's object: moving the view's object moves the camera.
class ScreenView : public Component {
public:
    // Its camera is at rest.
    virtual bool Stopped() const { return true; }
    // Seconds for which it has been so.
    float StoppedTime() const;

    // Before it takes the place of another view: it may note in the parameters what it will be entered with.
    virtual void TakeOver(const ScreenView& /*before*/, const Parameters& /*parameters*/) const {}
    // Subclasses call these first.
    virtual void EnterView(const Parameters& parameters);
    virtual void ExitView();
    virtual void ScreenResolutionChanged() {}
    // What brings this view back when the person comes back to it; may be none.
    virtual Parameters GetBackParameters() const { return nullptr; }

    void Step() override;

private:
    Subscription resolution_;
    double movedAt_ = 0;
};

}  // namespace app
