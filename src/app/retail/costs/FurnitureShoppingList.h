#pragma once

#include <memory>
#include <set>

#include "app/editor/catalog_ui/FurnitureListItem.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

class AbstractRoomController;

// One variation, how many of it are to be bought, and whether it counts.
class FurnitureShoppingListItem final : public FurnitureListItem {
public:
    // It counts unless that names its variation.
    FurnitureShoppingListItem(Ref<FurnitureVariationInfo> shown, int amount,
                              std::shared_ptr<std::set<std::string>> notToBuy);

    Event<> Changed;
    int Amount() const { return amount_; }
    void SetAmount(int amount);  // a negative one is refused
    bool IsTicked() const { return !notToBuy_->contains(variation->UniqueId()); }
    void SetTicked(bool isTicked);

    std::string ItemTemplateName() const override { return "Dialogs/furniture-shopping-list-item"; }
    Vec2 Size() const override { return {390, 80}; }
    void Load(Rectangle* itemTemplate) override;
    // Without the sign for an estimate.
    std::string GetUIPriceText() const override;

private:
    int amount_;
    std::shared_ptr<std::set<std::string>> notToBuy_;
    std::vector<Subscription> controls_;  // of the present cell
};

// The furniture with a price that stands in a room or on a level when the list is made, a row for each variation. What
// belongs to the building is left out: doors, windows, their curtains, plinths and mouldings. Nothing of it is stored;
// what was unticked stays so while the project is open.
class FurnitureShoppingList final : public ListCommand {
public:
    explicit FurnitureShoppingList(const AbstractRoomController& room);

    const std::string& Title() const { return title_; }  // translated
    // The sum of the ticked rows as they are written, in the user's currency.
    float TotalPrice() const;
    // A row was ticked or unticked, or has another amount.
    Event<> CurrentFurnitureListChanged;

private:
    void Init() override;

    std::string title_;
    std::vector<Ref<FurnitureShoppingListItem>> rows_;
};

}  // namespace app
