#pragma once

#include "app/ui/commands/Command.h"

// The buttons that turn the viewed room's tips on, hide them, and ask for others.
namespace app {

// There once similar rooms are known; in a new project, only when its questions are over.
class LayoutTipsBaseCommand : public Command {
public:
    bool Visible() const override;
};

class ShowLayoutTips final : public LayoutTipsBaseCommand, public ICaptionCommand {
public:
    bool Visible() const override;
    document::Caption Caption() const override { return "#ShowTips"; }
    void Click() override;
};

class MoreTips final : public LayoutTipsBaseCommand, public ICaptionCommand {
public:
    bool Visible() const override;
    document::Caption Caption() const override { return "#MoreTips"; }
    void Click() override;
};

class HideShowLayoutTips final : public LayoutTipsBaseCommand, public IIconCommand {
public:
    bool Visible() const override;
    std::string Icon() const override;
    void Click() override;
};

}  // namespace app
