/*
 * Gathers the priced furniture of a room or level into rows, one for each variation, and sums
 * those that are ticked. The constructor counts and sorts the pieces, and Init listens to the
 * rows. An edit in a cell changes its row, which raises Changed, and the list passes that on as
 * CurrentFurnitureListChanged. The rows share one set of unticked ids, held by the session if
 * there is one, so ticks outlive the list.
 */
#include "app/retail/costs/FurnitureShoppingList.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/retail/costs/RoomCostData.h"
#include "app/state/EditorHelper.h"
#include "app/ui/gallery/TileParts.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/model/Opening.h"
#include "document/model/Plinth.h"
#include "document/retail/CurrencyController.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Toggle.h"

namespace app {

namespace {

// What was unticked there before.
std::shared_ptr<std::set<std::string>> NotToBuyFor(Room& room) {
    SessionInfo* session = EditorHelper::Session();
    // Without a session the set lives only as long as the rows that share it.
    if (!session) return std::make_shared<std::set<std::string>>();
    auto& all = session->shoppingTicks;
    auto ticks = std::ranges::find(all, &room, [](const auto& each) { return each.room.Get(); });
    // The first list for a room adds its entry; insert returns the new entry's place, which the
    // old end iterator can't be relied on to give.
    if (ticks == all.end()) ticks = all.insert(ticks, {&room});
    return ticks->notToBuy;
}

}  // namespace

// ---- A row ----

FurnitureShoppingListItem::FurnitureShoppingListItem(Ref<FurnitureVariationInfo> shown, int amount,
                                                     std::shared_ptr<std::set<std::string>> notToBuy)
    : FurnitureListItem(std::move(shown)), amount_(amount), notToBuy_(std::move(notToBuy)) {}

void FurnitureShoppingListItem::SetAmount(int amount) {
    // The test for negatives comes first, so -1 never reaches the exchange. Setting 3 over 3
    // raises nothing. 0 is accepted and adds nothing to the total.
    if (amount >= 0 && std::exchange(amount_, amount) != amount) Changed.Raise();
}

void FurnitureShoppingListItem::SetTicked(bool isTicked) {
    // The set holds the exceptions, so ticking erases and unticking inserts. Leaving early keeps
    // Changed for real changes.
    if (IsTicked() == isTicked) return;
    if (isTicked) notToBuy_->erase(variation->UniqueId());
    else notToBuy_->insert(variation->UniqueId());
    Changed.Raise();
}

// One in the user's own colours has no price on its tile, but counts here: so its price is told.
std::string FurnitureShoppingListItem::GetUIPriceText() const {
    return CurrencyController::GetLocalPriceString(variation->LocalPrice());
}

void FurnitureShoppingListItem::Load(Rectangle* itemTemplate) {
    FurnitureListItem::Load(itemTemplate);
    // The handlers below hold raw pointers to the former cell's controls, so they go before
    // anything else, also when there is no new cell.
    controls_.clear();
    if (!itemTemplate) return;
    SceneObject& cell = itemTemplate->Owner();
    // Of a rug, the bold part is only its colour.
    const bool needsBoth = variation->item->IsCarpet() && !caption.IsEmpty();
    ShowText(cell, "title", needsBoth ? I18n::Concat({caption, ",", " ", captionBold}) : captionBold);
    ShowPart(cell, "instock", variation->InStock());
    Toggle* tick = cell.GetBelow<Toggle>();
    InputField* amount = cell.GetBelow<InputField>();
    // The values go in before the handlers are subscribed, so filling a cell can't change the row.
    tick->SetOnSilently(IsTicked());
    amount->SetTextSilently(ToText(amount_));
    amount->SetSelectsOnEntry(true);

    const auto clicks = [&](const char* part) -> auto& { return cell.Find(part)->Get<Button>()->Clicked; };
    controls_.push_back(tick->Changed.Subscribe([this](bool isOn) { SetTicked(isOn); }));
    // Flips the toggle rather than the row, so that the tick mark and the row change together
    // through the subscription above.
    controls_.push_back(clicks("select-button").Subscribe([tick] { tick->SetOn(!tick->IsOn()); }));
    controls_.push_back(clicks("buy-button").Subscribe([shown = Ref(variation.Get())] {
        FurnitureCatalogController::Instance().FurnitureDetails(shown);
    }));
    // Text that is no number, as while the field is being retyped, leaves the amount as it was.
    controls_.push_back(
        amount->Changed.Subscribe([this](const std::string& text) { SetAmount(ParseInt(text).value_or(amount_)); }));
    // Brings the field back to what the row holds: after "-5" over an amount of 3, it reads 3
    // again.
    controls_.push_back(
        amount->EditEnded.Subscribe([this, amount](const std::string&) { amount->SetTextSilently(ToText(amount_)); }));
}

// ---- The list ----

FurnitureShoppingList::FurnitureShoppingList(const AbstractRoomController& room) {
    const std::string name = room.IsLevel() ? RoomCostData::StoreyName(&room) : room.Info().Title();
    // The name of a storey is empty when the building has only one, and the general title is used
    // then.
    title_ = name.empty() ? I18n::Translate("#ShoppingList") : I18n::Translate("#RoomShoppingList", {name});
    const auto notToBuy = NotToBuyFor(room.GetRoom());
    std::vector<Ref<FurnitureVariationInfo>> variations;
    std::unordered_map<std::string, int> amounts;
    for (const Ref<Furniture>& placed : ProjectHelper::FindAllFurniture(&room)) {
        // Counted under the variation it is priced as, so a piece with one's own photo can share a
        // row with the one that is sold.
        const auto variation = RoomCostData::PricedAs(*placed);
        if (!variation || variation->Price() <= 0 || placed.As<Opening>() || placed.As<Plinth>() ||
            variation->item->IsCurtains())
            continue;
        // The count starts at 0 and the old value is compared, so a variation is listed only when
        // first met: three equal chairs make one row with amount 3.
        if (amounts[variation->UniqueId()]++ == 0) variations.push_back(variation);
    }
    if (Settings::DebugFurnitureMode())
        std::ranges::stable_sort(variations, {}, [](const auto& each) { return Path(each->item->id).stem().string(); });
    else FurnitureSortingHelper::Sort(SortType::InStock, variations);
    for (const auto& variation : variations)
        rows_.push_back(Make<FurnitureShoppingListItem>(variation, amounts[variation->UniqueId()], notToBuy));
}

void FurnitureShoppingList::Init() {
    SetRowsPattern({{1}});
    for (const auto& row : rows_) row->Changed.Subscribe(*this, [this] { CurrentFurnitureListChanged.Raise(); });
    SetItems({rows_.begin(), rows_.end()});
}

float FurnitureShoppingList::TotalPrice() const {
    // Each price is rounded before it is multiplied, to agree with the rows: three at 10.4 count
    // as 30, not 31.
    double total = 0;
    for (const auto& row : rows_)
        if (row->IsTicked()) total += std::round(double(row->variation->LocalPrice())) * row->Amount();
    return float(total);
}

}  // namespace app
