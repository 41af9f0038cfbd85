#pragma once

#include "app/editor/furniture/FurnitureCommand.h"

// What opens a sheet for the selected item. None of them changes the plan.
namespace app {

// The catalog's page about it.
class FurnitureDetailsInfo final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Its finish, place and sizes.
class FurnitureProperties final : public FurnitureCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// The catalog, on the category of the item; a tap there replaces it.
class ReplaceFurniture : public FurnitureCommand {
public:
    void Click() override;

protected:
    void OnSelectionChanged() override;
};

// A strip of items like it.
class ReplaceSimilarFurniture final : public FurnitureCommand {
public:
    int activeTabIndex = -1;  // the sheet's own choice
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Its sizes, to be typed.
class ResizeFurniture final : public FurnitureCommand {
public:
    void Click() override;
};

}  // namespace app
