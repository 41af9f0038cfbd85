#pragma once

#include "app/editor/furniture/FurnitureCommand.h"

// What opens a sheet for the selected item. None of them changes the plan.
namespace app {

// Opens the catalog's page about the selected item.
class FurnitureDetailsInfo final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Opens the sheet for the selected item's finish, place and sizes.
class FurnitureProperties final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Opens the catalog on the selected item's category; a tap there replaces the item.
class ReplaceFurniture : public FurnitureCommand {
public:
    void Click() override;

protected:
    void OnSelectionChanged() override;
};

// Opens a strip of items like the selected one.
class ReplaceSimilarFurniture final : public FurnitureCommand {
public:
    int activeTabIndex = -1;  // the sheet's own choice
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Lets the person type the selected item's sizes.
class ResizeFurniture final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

}  // namespace app
