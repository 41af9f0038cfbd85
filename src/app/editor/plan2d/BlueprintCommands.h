#pragma once

#include <functional>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "document/model/Blueprint.h"

// The picture under the plan: picked, straightened and laid down 7 m long; scaled by one known length with the tape
// measure (MeasuringModeController); then traced. EditorHelper's flags say how far that has come.
namespace app {

// Of the viewed level, or none.
Ref<Blueprint> ViewedBlueprint();

// Lets the person pick a picture. One that can't be read is refused with a message, and nothing has changed.
class AddBlueprint final : public Command {
public:
    static constexpr int BlueprintTextureMaxSize = 2048;  // pixels
    static constexpr float LongerSide = 7;                // metres
    using Picked = std::function<void(Ref<Blueprint>)>;

    // It goes under the viewed level, in place of the one there, and is to be scaled.
    AddBlueprint() = default;
    // It is handed over, for a project that is still to be opened.
    explicit AddBlueprint(Picked picked) : picked_(std::move(picked)) {}
    void Click() override;

    // From a stored picture of that many pixels.
    static Ref<Blueprint> CreateBlueprint(const std::string& path, int width, int height);

private:
    Picked picked_;
};

// From the editor: adds a picture, or replaces it.
class ChangeBlueprint final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

// The same given up before the picture has its scale: the one before is back.
class CancelAddBlueprint final : public Command {
public:
    void Click() override;
};

// A new project from a picture given up.
class NavigateBackFromBlueprint final : public Command {
public:
    void Click() override;
};

// Selects the picture that is being laid down, which gives it the handle that turns it.
class SelectBlueprintForRotate final : public Command {
public:
    void Click() override;
};

// Asks for the real length of what was measured on the picture.
class BlueprintSize final : public Command {
public:
    BlueprintSize(Ref<ChangeDimensionBase> dim, std::function<void()> onCancel)
        : dim_(std::move(dim)), onCancel_(std::move(onCancel)) {}
    void Click() override;

private:
    Ref<ChangeDimensionBase> dim_;
    std::function<void()> onCancel_;
};

// Shows or hides it; offered while it is the other way.
class BlueprintVisibility final : public Command {
public:
    explicit BlueprintVisibility(bool show) : show_(show) {}
    bool Visible() const override;
    void Click() override;
    // Who begins to draw walls sees the picture.
    static void FollowDrawWallsMode();

private:
    bool show_;
};

class RemoveBlueprint final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

// The same while it is selected.
class RemoveBlueprintInContextMenu final : public Command {
public:
    bool Visible() const override;
    bool Enabled() const override { return Command::Enabled() && Visible(); }
    void Click() override;
};

}  // namespace app
