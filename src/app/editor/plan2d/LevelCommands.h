#pragma once

#include <functional>

#include "app/ui/commands/Command.h"

namespace app {

// Names the viewed level and opens the list of all, in a building that has several.
class Levels final : public Command, public ICaptionCommand, public IIconCommand {
public:
    bool Visible() const override;
    document::Caption Caption() const override;
    std::string Icon() const override { return "furniturecatalog/categories/add_level"; }
    void Click() override;
};

// After a question. The level that takes its place is viewed then, else the lowest.
class RemoveLevel final : public Command {
public:
    // `index`: 0 for the lowest.
    RemoveLevel(int index, std::function<void()> onLevelRemoved)
        : index_(index), onLevelRemoved_(std::move(onLevelRemoved)) {}
    static void StaticClick(int index, std::function<void()> onLevelRemoved);
    void Click() override;

private:
    int index_;
    std::function<void()> onLevelRemoved_;
};

}  // namespace app
