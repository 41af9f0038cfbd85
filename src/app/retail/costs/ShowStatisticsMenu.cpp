#include "app/retail/costs/ShowStatisticsMenu.h"

#include "app/editor/dimensions/RoomStatisticsPopup.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/retail/costs/RoomCostData.h"
#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/I18n.h"
#include "document/retail/CurrencyController.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

template <class Entry>
DialogButton EntryFor(const char* caption) {
    return DialogButton(caption, [] {
        const auto command = Make<Entry>();
        command->Click();
        command->Dispose();
    });
}

}  // namespace

void ShowStatisticsMenu::Click() {
    Dialog::HideAll(false);
    MessageBoxCanvas::Show({.title = "#StatisticButton",
                            .buttons = {EntryFor<RoomStatistics>("#RoomStatistics"),
                                        EntryFor<RoomDecorationCosts>("#GetRoomDecorationCosts")},
                            .cancelButton = DialogButton("Cancel"),
                            .isVertical = true},
                           false, "", false, true);
}

bool RoomDecorationCosts::Visible() const { return Command::Visible() && EditorHelper::HasRooms(); }

void RoomDecorationCostsPopup::Init() {
    fullscreenOnLandscape = false;
    AppHooks::HideSideMenu();
    BaseInfoPopup::Init();
    const auto* room = AbstractController::For<AbstractRoomController>(EditorHelper::ViewedRoom().Get());
    InitTitle(I18n::Translate("#RoomDecorationCostsWithTitle", {room ? room->RoomName() : ""}));

    const RoomCostData costs(room);
    const auto rows = Templates::Instantiate("RoomCostToolbar", &ContentContainer());
    // What is written adds up, though each price is rounded as a shop would.
    float total = 0;
    for (const auto& [row, dollars] :
         {std::pair("InfoItem", costs.furnituresPrice), {"FinishItem", costs.floorPrice + costs.wallsPrice}}) {
        const PriceInfo price = CurrencyController::GetPriceInfo(dollars);
        UpdateText(*rows->Find(row), price.localizedPrice);
        total += price.price;
    }
    UpdateText(*rows->Find("TotalItem"), CurrencyController::GetLocalPriceString(total));
    Show();
}

}  // namespace app
