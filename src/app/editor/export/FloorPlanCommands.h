#pragma once

#include "app/ui/commands/Command.h"

// The commands that lead to a picture of the plan.
namespace app {

// Asks for a style, and shares the plan in it.
class ShareFloorplanFromEditor : public Command {
public:
    bool isShare = true;
    bool Visible() const override;
    void Click() override;
};

// The photo button of the plan: the picture is kept among the user's photos.
class MakePhoto2D final : public ShareFloorplanFromEditor {
public:
    MakePhoto2D() { isShare = false; }
    bool Visible() const override;
};

// ---- For the debug menu: each writes its pictures into the cache folder and opens that ----

// "0.png" is the strip, then one for each wall of the viewed room.
class ExportScreenshotAllWalls final : public Command {
public:
    explicit ExportScreenshotAllWalls(bool showOnlyElectricity) : showOnlyElectricity_(showOnlyElectricity) {}
    void Click() override;

private:
    bool showOnlyElectricity_;
};

// "ceiling.png", of the viewed room.
class ExportScreenshotCeiling final : public Command {
public:
    void Click() override;
};

// "floor.png"
class ExportScreenshotFloor final : public Command {
public:
    void Click() override;
};

// "floorplan.png", in perspective.
class ExportScreenshotFloorPlan final : public Command {
public:
    void Click() override;
};

}  // namespace app
