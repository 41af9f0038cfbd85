#pragma once

#include "engine/scene/Renderers.h"

namespace app {

using namespace engine;

enum class SelectionType {
    HighlightOnce,        // lights up for a moment: there it is
    ConstantWithFade,     // until it is hidden
    ConstantWithoutFade,  // the same, at once
    Flashing              // wants attention, until it is hidden
};

// The outline around a selected object and all below it. It is a component of that object, so it goes away with it.
class SelectionView final : public Component {
public:
    // In place of the one before.
    static void Show(SceneObject& object, SelectionType type);
    static void Hide(SceneObject& object);
    static bool IsShown(const SceneObject& object) { return object.Get<SelectionView>() != nullptr; }

    void Step() override;
    void Destroyed() override;

private:
    SelectionType type_ = SelectionType::ConstantWithFade;
    double start_ = 0;
    WeakRef<engine::Outline> outline_;
};

}  // namespace app
