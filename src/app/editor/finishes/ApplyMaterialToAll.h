#pragma once

#include "app/ui/commands/DomainCommand.h"
#include "document/model/MaterialData.h"

// Commands that give the clicked object's finish to all of its kind, as one undo step.
namespace app {

class BaseModularStyleController;

// Gives a wall's finish to the other faces of the room, to the whole outside of the house, or along walls that stand
// free.
class ApplyMaterialToAllWalls final : public DomainCommand {
public:
    // Without a material that of the face; without a face the clicked one. Without any face, the edited room is meant.
    explicit ApplyMaterialToAllWalls(Ref<MaterialData> material = nullptr, Ref<DomainObject> face = nullptr)
        : material_(std::move(material)), face_(std::move(face)) {}
    void Click() override;

private:
    void OnSelectionChanged() override;

    Ref<MaterialData> material_;
    Ref<DomainObject> face_;
};

// Fronts, frame and worktop, to the cabinets of the viewed room.
class ApplyMaterialToAllCabinets final : public DomainCommand {
public:
    // What the selected item has of this style.
    static void ApplyStyleToAll(BaseModularStyleController& style);
    // A few frames later, under the wait indicator.
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// The very curtains, wherever the viewed room has some.
class ApplyMaterialToAllCurtains final : public DomainCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Gives a plinth's finish to the plinths of the viewed room and all around the clicked one's wall; a moulding's to the
// mouldings.
class ApplyMaterialToPlinthOrCeilingMolding final : public DomainCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

}  // namespace app
