#pragma once

#include <functional>

#include "engine/base/Routine.h"
#include "engine/canvas/Rectangle.h"

namespace app {

using namespace engine;

// The dimmed screen behind a box or a sheet. It lies on the popup layer, above what was there, and takes all touches.
class Background final : public Object {
public:
    static constexpr Color kDim{0, 0, 0, 0.725f}, kClear{0, 0, 0, 0};

    // Fades in.
    static Ref<Background> Show(float seconds, Color color = kDim);
    // Any is there.
    static bool Shown();

    SceneObject* Panel() const { return panel_.Get(); }
    // Moves it directly under `panel`.
    void PutUnder(const SceneObject& panel);
    // A tap beside what was opened. Right after the opening it does nothing.
    void OnTap(std::function<void()> action);

    // Until it has faded out it still counts as shown and takes touches.
    void Hide(float seconds = 0);
    // Hides it at the latest in that many seconds, also when its owner forgets to.
    void EnableTimeout(float seconds = 14);

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    explicit Background(Color color);
    static Routine Fading(Ref<Background> background, float seconds);

    WeakRef<SceneObject> panel_;
};

}  // namespace app
