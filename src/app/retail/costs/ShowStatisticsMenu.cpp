/*
 * Offers a choice between the rooms' measures and the costs, and fills the sheet with the costs of
 * the viewed room. A button makes its command only when pressed. The cost command creates the
 * popup, whose Init takes the viewed room, has RoomCostData sum it up and writes three rows:
 * furniture, finish and total. Furniture arrives in the user's currency, while the finish is in
 * dollars and is converted here.
 */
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

// The command is made on the press, clicked once and disposed of at once, so the open dialog holds
// no command, only its type.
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
    // A storey's name wins over the room's, because the costs then cover that level. Without a
    // room the title takes whatever StoreyName gives, and the costs are 0.
    const std::string storey = RoomCostData::StoreyName(room);
    const std::string name = room && storey.empty() ? room->RoomName() : storey;
    InitTitle(I18n::Translate("#RoomDecorationCostsWithTitle", {name}));

    const RoomCostData costs(room);
    const auto rows = Templates::Instantiate("RoomCostToolbar", &ContentContainer());
    // Each price counts as the shopping list writes it, rounded, so what is written adds up.
    const PriceInfo finish = CurrencyController::GetPriceInfo(costs.floorPrice + costs.wallsPrice);
    UpdateText(*rows->Find("InfoItem"), CurrencyController::GetLocalPriceString(costs.furnituresLocalPrice));
    UpdateText(*rows->Find("FinishItem"), finish.localizedPrice);
    UpdateText(*rows->Find("TotalItem"),
               CurrencyController::GetLocalPriceString(costs.furnituresLocalPrice + finish.price));
    Show();
}

}  // namespace app
