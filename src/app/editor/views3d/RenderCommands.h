#pragma once

#include "app/server/api/ExportParameters.h"
#include "app/ui/commands/Command.h"

namespace app {

// The buttons of render mode, in which a person frames a photo or a panorama in a 3D view and orders it.

// Enters or leaves it. Before a first photo of a nearly empty home it suggests furniture.
class RenderModeState final : public Command {
public:
    // Somebody went into the mode.
    static inline auto& Entered = *new Event<>();

    explicit RenderModeState(bool state) : state_(state) {}
    bool Visible() const override;
    void Click() override;

    // What follows EditorHelper::RenderModeChanged, whoever set the mode.
    static void FollowMode();
    // So many items make the viewed room worth a photo.
    static int FurnitureAddedRichedToShowRenderHint();

private:
    bool state_;
};

// The shutter. Render mode ends when the order is answered.
class MakePhoto final : public Command, public ICaptionCommand {
public:
    static inline auto& Ordered = *new Event<>();

    bool Visible() const override;
    document::Caption Caption() const override;
    void Click() override;
};

// Shown while its quality is the chosen one; asks for another.
class RenderQualityState final : public Command, public ICaptionCommand {
public:
    explicit RenderQualityState(RenderQualityType state) : state_(state) {}
    bool Visible() const override;
    document::Caption Caption() const override;
    void Click() override;

private:
    RenderQualityType state_;
};

class AdjustBrightness final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
