#pragma once

#include "app/ui/commands/Command.h"

// The small commands of the side menu's debug group.
namespace app {

class ToolbarCanvasController;

// All rows of that group.
void AddDebugRows(ToolbarCanvasController& rows, bool isEditor);

// Seen in debug mode only; some not on phones and tablets.
class DebugCommand : public Command {
public:
    explicit DebugCommand(bool needsDesktop = false) : needsDesktop_(needsDesktop) {}
    bool Visible() const override;

private:
    bool needsDesktop_;
};

class DebugOpenOnlineProjectByLink final : public DebugCommand {
public:
    static bool IsAccepted(const std::string& link);
    void Click() override;
};

// As if the application went to the background, and came back.
class DebugPause final : public DebugCommand, public ICaptionCommand {
public:
    DebugPause() : DebugCommand(true) {}
    document::Caption Caption() const override;
    void Click() override;
};

// What a photo would be drawn from, to the clipboard and the log.
class DebugGenerateRenderXml final : public DebugCommand {
public:
    void Click() override;
};

// Tries the system's file dialog.
class DebugBitmap final : public DebugCommand {
public:
    DebugBitmap() : DebugCommand(true) {}
    void Click() override;
};

}  // namespace app
