#pragma once

#include <functional>
#include <vector>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/editor/furniture/FurnitureCommand.h"

// What changes the selected item with one tap, each as one undo step.
namespace app {

// Adds a copy beside it and selects that. The copy is seen sliding out of its original.
class CloneFurniture final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Mirrors it: a corner sofa, a flat figure.
class Flip final : public FurnitureCommand {
public:
    static void StaticClick(Furniture& item);
    // A mirrored item is the left-handed one.
    static void ChangeDirection(Furniture* item, bool isLeftHand);

    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Puts a door's hinges on its other side. The plan also shows where it swings to: there four taps go through all ways.
class DoorDirection final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Brings up the handles for its size.
class EnterResizeMode final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Back to the catalog's sizes; shown while one of them differs. It owns `dims`. `onClick` runs afterwards.
class ResetSizeFurniture final : public DomainCommand {
public:
    explicit ResetSizeFurniture(std::vector<Ref<ChangeDimensionBase>> dims, std::function<void()> onClick = nullptr)
        : dims_(std::move(dims)), onClick_(std::move(onClick)) {}

    bool Visible() const override;
    void Click() override;
    void Dispose() override;

private:
    std::vector<Ref<ChangeDimensionBase>> dims_;
    std::function<void()> onClick_;
};

}  // namespace app
