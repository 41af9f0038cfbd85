#pragma once

#include <functional>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "document/model/Blueprint.h"

// The picture under the plan: picked, straightened and laid down 7 m long; scaled by one known length with the tape
// measure (MeasuringModeController); then traced. EditorHelper::blueprintStep says how far that has come; it is changed
// here alone.
namespace app {

// Of the viewed level, or none.
Ref<Blueprint> ViewedBlueprint();

// Lets the person pick a picture. One that can't be read is refused with a message, and nothing has changed. It goes
// under the viewed level, in place of the one there, and is to be scaled.
void AddBlueprint();
// The same for a project that is still to be opened.
void PickBlueprint(std::function<void(Ref<Blueprint>)> picked);
// From a stored picture of that many pixels; its longer side is 7 m.
Ref<Blueprint> CreateBlueprint(const std::string& path, int width, int height);
// Asks for the real length of what was measured on the picture.
void AskForBlueprintSize(Ref<ChangeDimensionBase> length, std::function<void()> onCancel);

// A new project opens with its picture.
void BeginWithBlueprint();
// A new picture has its scale: on to drawing walls over it.
void EditRoomsOverBlueprint();
inline auto& BlueprintScaled = *new Event<>();
// Begins to correct the scale of the viewed level's picture; it ends with the measuring.
void RescaleBlueprint();
void EndRescaling();
// The editor closes, or no picture was picked.
void ForgetBlueprintStep();

// Adds a picture under the plan of an open project, or replaces it.
class ChangeBlueprint final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

// Gives up a picture that was added before it has its scale: the one before is back.
class CancelAddBlueprint final : public Command {
public:
    void Click() override;
};

// Takes back the length that is being marked on a new project's picture; without one, the project is given up.
class NavigateBackFromBlueprint final : public Command {
public:
    void Click() override;
};

// Selects the picture that is being laid down, which gives it the handle that turns it.
class SelectBlueprintForRotate final : public Command {
public:
    void Click() override;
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

// Removes the picture under the plan while it is selected.
class RemoveBlueprintInContextMenu final : public Command {
public:
    bool Visible() const override;
    bool Enabled() const override { return Command::Enabled() && Visible(); }
    void Click() override;
};

}  // namespace app
